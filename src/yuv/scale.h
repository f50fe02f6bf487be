#pragma once

#include <cstdint>
#include <cstring>

#include "output/resize.h"
#include "rows/workspace.h"
#include "yuv/line.h"
#include "yuv/source.h"
#include "yuv/weave.h"

namespace ppl::yuv {

/// Two pixels become one. U and V are the means of two pairs, so four pixels belong together; fewer at the end give
/// none. It may work in place.
template <class P>
Line halve(const Line& from, const Line& to) {
  average_rows<P>(from.luma, from.luma + 1, from.pixels, to.luma);
  average_rows<P>(from.chroma, from.chroma + 2, from.pixels, to.chroma);
  const int pixels = from.pixels / 4 * 2;
  halve_row<P, 1>(to.luma, pixels, to.luma);
  halve_row<P, 2>(to.chroma, pixels, to.chroma);
  return {to.luma, to.chroma, pixels};
}

/// What 4:1 halves: two pairs of pixels out of every eight. The paths choose different ones, and callers know the
/// pictures of both.
template <class P>
Line keep_half(const Line& from, const Line& to) {
  constexpr int second = P::visible_block == 8 ? 6 : 4;
  const int groups = from.pixels / 8;
  const auto keep = [=](const uint8_t* row, uint8_t* kept) {
    for (int i = 0; i < groups; ++i) {
      std::memcpy(kept + 4 * i, row + 8 * i, 2);
      std::memcpy(kept + 4 * i + 2, row + 8 * i + second, 2);
    }
  };
  keep(from.luma, to.luma);
  keep(from.chroma, to.chroma);
  return {to.luma, to.chroma, 4 * groups};
}

/// A new pixel behind each, and a new pair of U and V behind each pair.
template <class P>
void widen(const Line& from, const Line& to) {
  double_row<P, 1, Between::after>(from.luma, from.pixels, to.luma);
  double_row<P, 2, Between::after>(from.chroma, from.pixels, to.chroma);
  // Behind the last pixel stands the one that is in front of it.
  uint8_t* const end = to.luma + 2 * from.pixels;
  end[-1] = end[-3];
}

/// The lines at the size of the picture.
template <class P>
class ScaledLines {
 public:
  ScaledLines(const Source& source, int threshold, int decimation, Workspace& workspace)
      : lines_(source, threshold, workspace),
        decimation_(decimation),
        wide_(workspace, 2 * source.pixels),
        result_(take_line(workspace, 2 * source.pixels)) {}

  Line line(int t) {
    switch (decimation_) {
      case 0: return lines_.line(t);
      case 1: return halve<P>(lines_.line(2 * t), result_);
      case 2: return halve<P>(keep_half<P>(lines_.line(4 * t), result_), result_);
      default: return enlarged_line(t);
    }
  }

 private:
  /// There is a new line between any two, and a copy above the first one.
  Line enlarged_line(int t) {
    const Line below = wide_line(t / 2);
    if (t == 0 || t % 2 == 1) return below;
    const Line above = wide_line(t / 2 - 1);
    average_rows<P>(above.luma, below.luma, below.pixels, result_.luma);
    average_rows<P>(above.chroma, below.chroma, below.pixels, result_.chroma);
    return result_;
  }

  Line wide_line(int y) {
    return wide_.get(y, [&](const Line& to) { widen<P>(lines_.line(y), to); });
  }

  WovenLines<P> lines_;
  int decimation_;
  LineRing wide_;
  Line result_;
};

}  // namespace ppl::yuv
