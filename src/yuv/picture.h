#pragma once

#include <cstdint>
#include <cstring>

#include "context/context.h"
#include "output/mirror.h"
#include "output/pack.h"
#include "output/plane.h"
#include "rows/workspace.h"
#include "yuv/colour.h"
#include "yuv/line.h"
#include "yuv/process.h"
#include "yuv/scale.h"

/// The caller's frame in each format. It takes the lines of the picture from the top down and leaves out those that it has no place for.
namespace ppl::yuv {

template <class P>
class PackedPicture {
 public:
  PackedPicture(const ppl_context& context, Output order, uint8_t* memory)
      : rows_(memory, 2 * context.out_width, context.out_height, Plane::top_down), luma_first_(order == Output::yuyv) {}

  void write(int row, const Line& line) {
    uint8_t* const to = rows_.row(row);
    if (!to) return;
    if (luma_first_) {
      pack_yuyv<P>(line.luma, line.chroma, line.pixels, to);
    } else {
      pack_uyvy<P>(line.luma, line.chroma, line.pixels, to);
    }
  }

 private:
  Plane rows_;
  bool luma_first_;
};

template <class P>
class Rgb24Picture {
 public:
  Rgb24Picture(const ppl_context& context, Workspace& workspace, uint8_t* memory)
      : rows_(memory, 3 * context.out_width, context.out_height, Plane::bottom_up),
        blue_(workspace.take_row(context.out_width)),
        green_(workspace.take_row(context.out_width)),
        red_(workspace.take_row(context.out_width)) {}

  void write(int row, const Line& line) {
    uint8_t* const to = rows_.row(row);
    if (!to) return;
    to_rgb<P>(line, blue_, green_, red_);
    pack_rgb24<P>(blue_, green_, red_, line.pixels, to);
  }

 private:
  Plane rows_;
  uint8_t* blue_;
  uint8_t* green_;
  uint8_t* red_;
};

/// A row of U and V is the mean of two lines.
template <class P>
class I420Picture {
 public:
  I420Picture(const ppl_context& context, bool h_mirror, bool v_mirror, Workspace& workspace, uint8_t* memory)
      : luma_(memory, context.out_width, context.out_height, v_mirror ? Plane::bottom_up : Plane::top_down),
        u_(memory + context.out_pixels, context.out_width / 2, context.out_height / 2, v_mirror ? Plane::bottom_up : Plane::top_down),
        v_(memory + context.out_pixels + context.out_pixels_div4, context.out_width / 2, context.out_height / 2, v_mirror ? Plane::bottom_up : Plane::top_down),
        h_mirror_(h_mirror),
        chroma_(workspace.take_row(context.out_width)),
        mirrored_(workspace.take_row(context.out_width)) {}

  void write(int row, const Line& line) {
    if (uint8_t* const to = luma_.row(row)) {
      if (h_mirror_) mirror_bytes<P>(line.luma, line.pixels, mirrored_);
      std::memcpy(to, h_mirror_ ? mirrored_ : line.luma, line.pixels);
    }
    if (row % 2 == 0) {
      std::memcpy(chroma_, line.chroma, line.pixels);
    } else if (uint8_t* const u = u_.row(row / 2)) {
      average_rows<P>(chroma_, line.chroma, line.pixels, chroma_);
      if (h_mirror_) mirror_pairs<P>(chroma_, line.pixels, mirrored_);
      split_chroma<P>(h_mirror_ ? mirrored_ : chroma_, line.pixels / 2, u, v_.row(row / 2));
    }
  }

 private:
  Plane luma_;
  Plane u_;
  Plane v_;
  bool h_mirror_;
  uint8_t* chroma_;  ///< of the upper line
  uint8_t* mirrored_;
};

}  // namespace ppl::yuv
