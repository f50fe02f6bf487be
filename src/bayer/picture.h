#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

#include "bayer/colours.h"
#include "bayer/frame.h"
#include "bayer/studio.h"
#include "output/format.h"
#include "output/mirror.h"
#include "output/pack.h"
#include "output/plane.h"
#include "output/resize.h"
#include "rows/row_ring.h"

/// The end of every chain: its rows, brought to the size and the direction of the picture, go into the caller's frame.
namespace ppl {

/// How a picture grows at 1:2.
struct Growth {
  Between luma;  ///< and the colours of an RGB picture
  Between chroma;
  /// One row has no second neighbour to average with and stands twice: the first one, or else the last.
  bool first_row_twice;
};

/// Rows of a chain as rows of a picture: some of them at 2:1 and 4:1, averages between them at 1:2. `unit` is 1 for
/// bytes, 2 for pairs of U and V.
template <class P, int unit>
class FittedRows {
 public:
  /// `bytes` is the length of the new rows. The chain's rows are those of the pattern, `rows` of them.
  FittedRows(const Frame<P>& frame, RowPattern pattern, int rows, int bytes, Between between, bool first_row_twice)
      : pattern_(pattern),
        rows_(rows),
        bytes_(bytes),
        decimation_(frame.context.decimation),
        mirrors_(frame.context.h_mirror != 0),
        between_(between),
        first_row_twice_(first_row_twice),
        doubled_(frame.workspace, bytes),
        halfway_(frame.workspace.take_row(std::max(bytes, frame.width))),
        result_(frame.workspace.take_row(bytes)) {}

  /// `chain(y)` gives row `y` of the chain.
  template <class Chain>
  const uint8_t* row(int r, Chain chain) {
    if (decimation_ >= 0) return sample(chain(pattern_.row(r)));

    const int place = first_row_twice_ ? r - 1 : r;
    const auto nearest = [&](int row) {
      const int inside = std::clamp(row, 0, rows_ - 1);
      return doubled_.get(inside, [&](const auto& to) { enlarge(chain(pattern_.row(inside)), to[0]); })[0];
    };
    const uint8_t* const above = nearest(place >> 1);
    const uint8_t* const below = nearest((place + 1) >> 1);
    if (above == below) return above;
    average_rows<P>(above, below, bytes_, result_);
    return result_;
  }

 private:
  const uint8_t* sample(const uint8_t* from) {
    for (int halvings = decimation_; halvings > 0; --halvings) {
      halve_row<P, unit>(from, bytes_ << (halvings - 1), halfway_);
      from = halfway_;
    }
    if (!mirrors_) return from;
    mirror_row<P, unit>(from, bytes_, result_);
    return result_;
  }

  void enlarge(const uint8_t* from, uint8_t* to) {
    if (!mirrors_) {
      stretch(from, to);
    } else if (between_ == Between::after) {
      mirror_row<P, unit>(from, bytes_ / 2, halfway_);
      stretch(halfway_, to);
    } else {
      stretch(from, halfway_);
      mirror_row<P, unit>(halfway_, bytes_, to);
    }
  }

  void stretch(const uint8_t* from, uint8_t* to) {
    switch (between_) {
      case Between::repeat: return double_row<P, unit, Between::repeat>(from, bytes_ / 2, to);
      case Between::before: return double_row<P, unit, Between::before>(from, bytes_ / 2, to);
      case Between::after: return double_row<P, unit, Between::after>(from, bytes_ / 2, to);
    }
  }

  RowPattern pattern_;
  int rows_;
  int bytes_;
  int decimation_;
  bool mirrors_;
  Between between_;
  bool first_row_twice_;
  RowRing<2> doubled_;
  uint8_t* halfway_;
  uint8_t* result_;
};

/// The rows of the chain that a picture without enlargement shows.
inline RowPattern shown_rows(int decimation) { return {0, 1 << std::max(decimation, 0)}; }

template <class P, class Source>
void draw_i420(Source& source, uint8_t* destination, const Growth& growth) {
  const Frame<P>& frame = source.frame;
  const ppl_context& context = frame.context;
  const int width = scaled(frame.width, context.decimation);
  const int height = scaled(frame.height, context.decimation);
  const auto direction = context.v_mirror ? Plane::bottom_up : Plane::top_down;
  const Plane y_plane(destination, context.out_width, context.out_height, direction);
  const Plane u_plane(destination + context.out_pixels, context.out_width / 2, context.out_height / 2, direction);
  const Plane v_plane(destination + context.out_pixels + context.out_pixels_div4, context.out_width / 2,
                      context.out_height / 2, direction);
  FittedRows<P, 1> luma(frame, shown_rows(context.decimation), frame.height, width, growth.luma,
                        growth.first_row_twice);
  FittedRows<P, 2> chroma(frame, frame.chroma_rows, frame.height / 2, width / 2 * 2, growth.chroma,
                          growth.first_row_twice);

  // Each chroma row is drawn together with the luma row that is made of the same row of the chain.
  const int with_chroma = frame.chroma_rows.first == 0 ? 0 : 1;
  for (int r = 0; r < height; ++r) {
    const uint8_t* const y = luma.row(r, [&](int row) { return source.line(row).luma; });
    if (uint8_t* const to = y_plane.row(r)) std::memcpy(to, y, width);
    const int q = r / 2;
    if (r % 2 != with_chroma || q >= height / 2) continue;
    const uint8_t* const uv = chroma.row(q, [&](int row) { return source.line(row).chroma; });
    if (uint8_t* const u = u_plane.row(q)) split_chroma<P>(uv, width / 2, u, v_plane.row(q));
  }
}

/// UYVY and YUYV, which show pixels two by two.
template <class P, class Source>
void draw_packed(Source& source, uint8_t* destination, Format format, const Growth& growth) {
  const Frame<P>& frame = source.frame;
  const ppl_context& context = frame.context;
  const int width = scaled(frame.width, context.decimation) / 2 * 2;
  const int height = scaled(frame.height, context.decimation);
  const Plane plane(destination, 2 * context.out_width, context.out_height,
                    context.v_mirror ? Plane::bottom_up : Plane::top_down);
  const RowPattern rows = shown_rows(context.decimation);
  FittedRows<P, 1> luma(frame, rows, frame.height, width, growth.luma, growth.first_row_twice);
  FittedRows<P, 2> chroma(frame, rows, frame.height, width, growth.chroma, growth.first_row_twice);
  const auto pack_row = format == Format::yuyv ? pack_yuyv<P> : pack_uyvy<P>;

  for (int r = 0; r < height; ++r) {
    const uint8_t* const y = luma.row(r, [&](int row) { return source.line(row).luma; });
    const uint8_t* const uv = chroma.row(r, [&](int row) { return source.line(row).chroma; });
    if (uint8_t* const to = plane.row(r)) pack_row(y, uv, width, to);
  }
}

/// RGB24 and RGB32, whose first row in memory is the lowest of the picture.
template <class P, class Source>
void draw_rgb(Source& source, uint8_t* destination, Format format, const Growth& growth) {
  const Frame<P>& frame = source.frame;
  const ppl_context& context = frame.context;
  const int width = scaled(frame.width, context.decimation);
  const int height = scaled(frame.height, context.decimation);
  const int pixel_bytes = format == Format::rgb24 ? 3 : 4;
  const Plane plane(destination, pixel_bytes * context.out_width, context.out_height,
                    context.v_mirror ? Plane::top_down : Plane::bottom_up);
  const RowPattern rows = shown_rows(context.decimation);
  FittedRows<P, 1> blue(frame, rows, frame.height, width, growth.luma, growth.first_row_twice);
  FittedRows<P, 1> green(frame, rows, frame.height, width, growth.luma, growth.first_row_twice);
  FittedRows<P, 1> red(frame, rows, frame.height, width, growth.luma, growth.first_row_twice);
  const auto pack_row = format == Format::rgb24 ? pack_rgb24<P> : pack_rgb32<P>;

  for (int r = 0; r < height; ++r) {
    const uint8_t* const b = blue.row(r, [&](int row) { return source.colours(row).blue; });
    const uint8_t* const g = green.row(r, [&](int row) { return source.colours(row).green; });
    const uint8_t* const rd = red.row(r, [&](int row) { return source.colours(row).red; });
    if (uint8_t* const to = plane.row(r)) pack_row(b, g, rd, width, to);
  }
}

}  // namespace ppl
