#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>

#include "context/context.h"
#include "output/format.h"
#include "output/plane.h"

/// The picture of the qualities that have no chain: raw samples in grey, at full size and at 2:1. It leaves the source
/// as it is and knows no mirrors.
namespace ppl {

/// `put(pixel, sample)` writes one pixel.
template <int pixel_bytes, class Put>
void draw_samples(const ppl_context& context, const uint8_t* source, uint8_t* destination, Plane::Direction direction,
                  Put put) {
  const int step = 1 << context.decimation;
  const int group = pixel_bytes == 2 ? 2 : 1;  // UYVY and YUYV show pixels two by two
  const int width = context.width / 2 * 2 / step / group * group;
  const Plane plane(destination, pixel_bytes * context.out_width, context.out_height, direction);
  for (int r = 0; r < context.height / 2 * 2 / step; ++r) {
    uint8_t* const to = plane.row(r);
    if (!to) continue;
    const uint8_t* const from = source + static_cast<ptrdiff_t>(r) * step * context.stride;
    for (int c = 0; c < width; ++c) put(to + c * pixel_bytes, from + c * step);
  }
}

inline void draw_raw_samples(const ppl_context& context, const uint8_t* source, uint8_t* destination, Format format) {
  const bool full_size = context.decimation == 0;
  if (!full_size && context.decimation != 1) return;
  switch (format) {
    case Format::i420:
      draw_samples<1>(context, source, destination, Plane::top_down,
                      [](uint8_t* pixel, const uint8_t* sample) { *pixel = *sample; });
      std::memset(destination + context.out_pixels, 128, 2 * static_cast<size_t>(context.out_pixels_div4));
      return;
    case Format::yuyv:
      return draw_samples<2>(context, source, destination, Plane::top_down, [](uint8_t* pixel, const uint8_t* sample) {
        pixel[0] = *sample;
        pixel[1] = 128;
      });
    case Format::uyvy:
      // At 2:1 this format shows the odd columns.
      return draw_samples<2>(context, source + context.decimation, destination, Plane::top_down,
                             [](uint8_t* pixel, const uint8_t* sample) {
                               pixel[0] = 128;
                               pixel[1] = *sample;
                             });
    case Format::rgb24:
      if (!full_size) return;
      return draw_samples<3>(context, source, destination, Plane::bottom_up,
                             [](uint8_t* pixel, const uint8_t* sample) { std::memset(pixel, *sample, 3); });
    case Format::rgb32:
      return draw_samples<4>(context, source, destination, Plane::bottom_up, [](uint8_t* pixel, const uint8_t* sample) {
        std::memset(pixel, *sample, 3);
        pixel[3] = 0;
      });
  }
}

/// A block in the V plane that takes another place with each frame, so that one sees the camera run. It is there only
/// if its width is a multiple of `block`. `place` is the next of its 30 places.
inline void draw_moving_block(const ppl_context& context, uint8_t* v_plane, int block, int32_t& place) {
  const int columns = 5;
  const int rows = 6;
  const int width = context.out_width / (2 * columns);
  const int height = context.out_height / (2 * rows);
  if (width % block != 0) return;
  for (int row = 0; row < height; ++row) {
    const ptrdiff_t start =
        static_cast<ptrdiff_t>(height * (place / columns) + row) * (context.out_width / 2) + width * (place % columns);
    std::memset(v_plane + start, 255, width);
  }
  place = (place + 1) % (columns * rows);
}

}  // namespace ppl
