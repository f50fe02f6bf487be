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
class Sharpener {
 public:
  explicit Sharpener(const ppl_context& context)
      : least_(Words<P>::all(context.edge_threshold)),
        most_(Words<P>::all(context.edge_threshold2)),
        has_most_(context.edge_threshold2 <= 4 * 255),  // no gradient is larger
        factor_(Words<P>::all(context.nf88_edge_enhance_factor >> 3)) {}

  /// The block from column `x` on of the row between `up` and `down`.
  PPL_INLINE Bytes<P> block(const uint8_t* up, const uint8_t* here, const uint8_t* down, ptrdiff_t x) const {
    const auto at = [x](const uint8_t* row, int dx) PPL_ALWAYS_INLINE { return Bytes<P>::load(row + x + dx); };
    const auto pixels = at(here, 0);
    const Column before = column(even(at(up, -1)), even(at(here, -1)), even(at(down, -1)));
    const Column first = column(even(at(up, 0)), even(pixels), even(at(down, 0)));
    const Column second = column(odd(at(up, 0)), odd(pixels), odd(at(down, 0)));
    const Column after = column(odd(at(up, 1)), odd(at(here, 1)), odd(at(down, 1)));
    return join_limited(sharpen(even(pixels), before, first, second), sharpen(odd(pixels), first, second, after));
  }

 private:
  /// What a column of three adds to the gradients.
  struct Column {
    Words<P> sum;
    Words<P> step;
  };

  static PPL_INLINE Column column(Words<P> top, Words<P> middle, Words<P> bottom) {
    return {top + middle + bottom, bottom - top};
  }

  PPL_INLINE Words<P> sharpen(Words<P> pixel, Column left, Column middle, Column right) const {
    const auto vertical = left.step + middle.step + right.step;
    const auto horizontal = right.sum - left.sum;
    const auto gradient = abs(vertical) + abs(horizontal);
    const auto change = ((vertical + horizontal) * factor_) >> 5;
    const auto limited = change & (gradient > least_);
    return pixel + (has_most_ ? limited & (most_ > gradient) : limited);
  }

  Words<P> least_;
  Words<P> most_;
  bool has_most_;
  Words<P> factor_;
};

/// A stage: the lines of another stage with their luma sharpened.
template <KeepsNeighbours Source>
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
      const Sharpener<P> sharpener(frame.context);
      for (int x = 0; x < frame.width; x += P::block) sharpener.block(up, here, down, x).store(row[0] + x);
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

/// A row of grey pixels.
template <class P>
struct SharpenedRow {
  const uint8_t* up;
  const uint8_t* here;
  const uint8_t* down;
  Sharpener<P> sharpener;

  PPL_INLINE PixelBlock<P> block(ptrdiff_t x) const {
    const auto grey = sharpener.block(up, here, down, x);
    return {{even(grey), even(grey), even(grey)}, {odd(grey), odd(grey), odd(grey)}};
  }
};

/// A stage: the sharpened mosaic as a grey picture.
template <class P>
class SharpenedMosaic {
 public:
  using Path = P;

  explicit SharpenedMosaic(Mosaic<P>& mosaic) : frame(mosaic.frame), mosaic_(mosaic) {}

  SharpenedRow<P> pixels(int y) {
    const uint8_t* const up = mosaic_.row(reflect(y - 1, frame.height));
    const uint8_t* const down = mosaic_.row(reflect(y + 1, frame.height));
    return {up, mosaic_.row(y), down, Sharpener<P>(frame.context)};
  }

  Frame<P>& frame;

 private:
  Mosaic<P>& mosaic_;
};

}  // namespace ppl
