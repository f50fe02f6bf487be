#pragma once

#include <cstdint>
#include <cstring>

#include "context/context.h"
#include "output/mirror.h"
#include "output/pack.h"
#include "output/plane.h"
#include "output/resize.h"
#include "rows/workspace.h"
#include "yuv/colour.h"
#include "yuv/line.h"
#include "yuv/process.h"

/// The caller's frame in each format. It takes the lines of the picture from the top down and leaves out those that it
/// has no place for.
namespace ppl::yuv {

template <class P>
class PackedPicture {
 public:
  PackedPicture(const ppl_context& context, Output order, uint8_t* memory)
      : rows_(memory, 2 * context.out_width, context.out_height, Plane::top_down), luma_first_(order == Output::yuyv) {}

  void write(int row, const Line& line) {
    const auto pack_row = luma_first_ ? pack_yuyv<P> : pack_uyvy<P>;
    if (uint8_t* const to = rows_.row(row)) pack_row(line.luma, line.chroma, line.pixels, to);
  }

 private:
  Plane rows_;
  bool luma_first_;
};

template <class P>
class Rgb24Picture {
 public:
  Rgb24Picture(const ppl_context& context, uint8_t* memory)
      : rows_(memory, 3 * context.out_width, context.out_height, Plane::bottom_up) {}

  void write(int row, const Line& line) {
    if (uint8_t* const to = rows_.row(row)) pack_rgb24<P>(line, to);
  }

 private:
  Plane rows_;
};

/// A row of U and V is the mean of two lines. Only here callers may mirror the picture, and only where `mirrors` says
/// so.
template <class P>
class I420Picture {
 public:
  I420Picture(const ppl_context& context, bool mirrors, Workspace& workspace, uint8_t* memory)
      : luma_(memory, context.out_width, context.out_height, direction(context, mirrors)),
        u_(memory + context.out_pixels, context.out_width / 2, context.out_height / 2, direction(context, mirrors)),
        v_(memory + context.out_pixels + context.out_pixels_div4, context.out_width / 2, context.out_height / 2,
           direction(context, mirrors)),
        h_mirror_(mirrors && context.h_mirror),
        chroma_(workspace.take_row(context.out_width)),
        mirrored_(workspace.take_row(context.out_width)) {}

  void write(int row, const Line& line) {
    if (uint8_t* const to = luma_.row(row)) std::memcpy(to, mirror<1>(line.luma, line.pixels), line.pixels);
    if (row % 2 == 0) {
      std::memcpy(chroma_, line.chroma, line.pixels);
    } else if (uint8_t* const u = u_.row(row / 2)) {
      average_rows<P>(chroma_, line.chroma, line.pixels, chroma_);
      split_chroma<P>(mirror<2>(chroma_, line.pixels), line.pixels / 2, u, v_.row(row / 2));
    }
  }

 private:
  static Plane::Direction direction(const ppl_context& context, bool mirrors) {
    return mirrors && context.v_mirror ? Plane::bottom_up : Plane::top_down;
  }

  template <int unit>
  const uint8_t* mirror(const uint8_t* row, int bytes) {
    if (!h_mirror_) return row;
    mirror_row<P, unit>(row, bytes, mirrored_);
    return mirrored_;
  }

  Plane luma_;
  Plane u_;
  Plane v_;
  bool h_mirror_;
  uint8_t* chroma_;  ///< of the upper line
  uint8_t* mirrored_;
};

}  // namespace ppl::yuv
