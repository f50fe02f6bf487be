#pragma once

#include <cstdint>

#include "bayer/colours.h"
#include "bayer/frame.h"
#include "bayer/mosaic.h"
#include "lanes/lanes.h"
#include "rows/border.h"
#include "rows/row_ring.h"

/// Edge enhancement: of luma in qualities 0 and 10, of the mosaic itself in quality 12.
namespace ppl {

/// A pixel moves away from the darker side where the gradient lies between the two thresholds. All numbers fit 16 bits.
template <class P>
void sharpen_row(const ppl_context& context, const uint8_t* up, const uint8_t* here, const uint8_t* down, int width,
                 uint8_t* to) {
  const auto least = Words<P>::all(context.edge_threshold);
  const auto most = Words<P>::all(context.edge_threshold2);
  const bool has_most = context.edge_threshold2 <= 4 * 255;  // no gradient is larger
  const auto factor = Words<P>::all(context.nf88_edge_enhance_factor >> 3);

  /// What a column of three adds to the gradients.
  struct Column {
    Words<P> sum;
    Words<P> step;
  };
  const auto sharpen = [=](Words<P> pixel, Column left, Column middle, Column right) PPL_ALWAYS_INLINE {
    const auto vertical = left.step + middle.step + right.step;
    const auto horizontal = right.sum - left.sum;
    const auto gradient = abs(vertical) + abs(horizontal);
    const auto change = ((vertical + horizontal) * factor) >> 5;
    const auto limited = change & (gradient > least);
    return pixel + (has_most ? limited & (most > gradient) : limited);
  };

  for (int x = 0; x < width; x += P::block) {
    const auto column = [=](Words<P> top, Words<P> middle, Words<P> bottom) PPL_ALWAYS_INLINE {
      return Column{top + middle + bottom, bottom - top};
    };
    const auto at = [x](const uint8_t* row, int offset) PPL_ALWAYS_INLINE { return Bytes<P>::load(row + x + offset); };
    const auto pixels = at(here, 0);
    const auto before = column(even(at(up, -1)), even(at(here, -1)), even(at(down, -1)));
    const auto first = column(even(at(up, 0)), even(pixels), even(at(down, 0)));
    const auto second = column(odd(at(up, 0)), odd(pixels), odd(at(down, 0)));
    const auto after = column(odd(at(up, 1)), odd(at(here, 1)), odd(at(down, 1)));
    join_limited(sharpen(even(pixels), before, first, second), sharpen(odd(pixels), first, second, after))
        .store(to + x);
  }
}

/// A stage: the lines of another stage with their luma sharpened.
template <class Source>
class Sharpened {
 public:
  using Path = typename Source::Path;
  using P = Path;

  explicit Sharpened(Source source) : frame(source.frame), source_(source), luma_(frame.workspace, frame.width) {}

  auto line(int y) {
    const auto& [luma] = luma_.get(y, [&](const auto& row) {
      const uint8_t* const up = source_.line(reflect(y - 1, frame.height)).luma;
      const uint8_t* const here = source_.line(y).luma;
      const uint8_t* const down = source_.line(reflect(y + 1, frame.height)).luma;
      sharpen_row<P>(frame.context, up, here, down, frame.width, row[0]);
    });
    auto line = source_.line(y);
    line.luma = luma;
    return line;
  }

  Frame<P>& frame;

 private:
  Source source_;
  RowRing<1> luma_;
};

/// A stage: the sharpened mosaic as a grey picture.
template <class P>
class SharpenedMosaic {
 public:
  using Path = P;

  explicit SharpenedMosaic(Mosaic<P>& mosaic)
      : frame(mosaic.frame), mosaic_(mosaic), grey_(frame.workspace, frame.width) {}

  Colours colours(int y) {
    const auto& [grey] = grey_.get(y, [&](const auto& row) {
      const uint8_t* const up = mosaic_.row(reflect(y - 1, frame.height));
      const uint8_t* const down = mosaic_.row(reflect(y + 1, frame.height));
      sharpen_row<P>(frame.context, up, mosaic_.row(y), down, frame.width, row[0]);
    });
    return {grey, grey, grey};
  }

  Frame<P>& frame;

 private:
  Mosaic<P>& mosaic_;
  RowRing<1> grey_;
};

}  // namespace ppl
