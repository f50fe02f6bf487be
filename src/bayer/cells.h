#pragma once

#include <cstdint>

#include "bayer/frame.h"
#include "bayer/matrix.h"
#include "bayer/mosaic.h"
#include "bayer/rgb.h"
#include "bayer/studio.h"
#include "lanes/lanes.h"
#include "rows/row_ring.h"

/// Quality 3 knows no neighbours: the four pixels of a cell share its red and blue. Each green pixel keeps its own
/// sample, the others take the mean of both.
namespace ppl {

/// The colours of a row of cells, with each of the greens that its pixels take.
template <class P>
struct CellPixels {
  Pixels<P> with_mean;
  Pixels<P> with_gb;
  Pixels<P> with_gr;

  static PPL_INLINE CellPixels load(const uint8_t* top, const uint8_t* bottom) {
    const auto even_row = Bytes<P>::load(top);
    const auto odd_row = Bytes<P>::load(bottom);
    const auto blue = even(even_row), gb = odd(even_row), gr = even(odd_row), red = odd(odd_row);
    const auto mean = (gb + gr + Words<P>::all(1)) >> 1;
    return {{red, mean, blue}, {red, gb, blue}, {red, gr, blue}};
  }
};

/// Both rows have the same chroma.
template <class MatrixRow>
void cell_lines(Frame<typename MatrixRow::Path>& frame, const uint8_t* top, const uint8_t* bottom, uint8_t* top_luma,
                uint8_t* bottom_luma, uint8_t* chroma) {
  using P = typename MatrixRow::Path;
  const StudioMatrix<MatrixRow> studio(frame.context, studio_chroma);
  frame.samples.for_each_block([=](ptrdiff_t x) PPL_ALWAYS_INLINE {
    const auto pixels = CellPixels<P>::load(top + x, bottom + x);
    const auto mean = studio.luma(pixels.with_mean);
    studio.finished_luma(mean, studio.luma(pixels.with_gb)).store(top_luma + x);
    studio.finished_luma(studio.luma(pixels.with_gr), mean).store(bottom_luma + x);
    studio.chroma(pixels.with_mean).store(chroma + x);
  });
}

/// A stage: the mosaic as lines.
template <class P>
class CellLines {
 public:
  using Path = P;

  explicit CellLines(Mosaic<P>& mosaic) : frame(mosaic.frame), mosaic_(mosaic), lines_(frame.workspace, frame.width) {
    make_lines_ = studio_fits_narrow_rows(frame.context) ? cell_lines<NarrowRow<P>> : cell_lines<WideRow<P>>;
  }

  StudioLine line(int y) {
    const auto& [top_luma, bottom_luma, chroma] = lines_.get(y / 2, [&](const auto& to) {
      const uint8_t* const bottom = mosaic_.row(y | 1);
      make_lines_(frame, mosaic_.row(y & ~1), bottom, to[0], to[1], to[2]);
    });
    return {y % 2 == 0 ? top_luma : bottom_luma, chroma};
  }

  Frame<P>& frame;

 private:
  Mosaic<P>& mosaic_;
  RowRing<1, 3> lines_;
  decltype(&cell_lines<WideRow<P>>) make_lines_;
};

struct CellRgb {
  uint8_t* red;
  uint8_t* top_green;
  uint8_t* bottom_green;
  uint8_t* blue;
};

/// Both rows have the same red and blue.
template <class MatrixRow>
void cell_rgb(Frame<typename MatrixRow::Path>& frame, const uint8_t* top, const uint8_t* bottom, CellRgb to) {
  using P = typename MatrixRow::Path;
  const RgbMatrix<MatrixRow> matrix(frame.context);
  frame.samples.for_each_block([=](ptrdiff_t x) PPL_ALWAYS_INLINE {
    const auto pixels = CellPixels<P>::load(top + x, bottom + x);
    const auto red = matrix.red(pixels.with_mean);
    const auto green = matrix.green(pixels.with_mean);
    const auto blue = matrix.blue(pixels.with_mean);
    join_limited(red, red).store(to.red + x);
    join_limited(green, matrix.green(pixels.with_gb)).store(to.top_green + x);
    join_limited(matrix.green(pixels.with_gr), green).store(to.bottom_green + x);
    join_limited(blue, blue).store(to.blue + x);
  });
}

/// A stage: the mosaic as finished red, green and blue.
template <class P>
class CellColours {
 public:
  using Path = P;

  explicit CellColours(Mosaic<P>& mosaic) : frame(mosaic.frame), mosaic_(mosaic), rows_(frame.workspace, frame.width) {
    make_rows_ = rgb_fits_narrow_rows(frame.context) ? cell_rgb<NarrowRow<P>> : cell_rgb<WideRow<P>>;
  }

  Colours colours(int y) {
    const auto& [red, top_green, bottom_green, blue] = rows_.get(y / 2, [&](const auto& to) {
      const uint8_t* const bottom = mosaic_.row(y | 1);
      make_rows_(frame, mosaic_.row(y & ~1), bottom, {to[0], to[1], to[2], to[3]});
    });
    return {red, y % 2 == 0 ? top_green : bottom_green, blue};
  }

  Frame<P>& frame;

 private:
  Mosaic<P>& mosaic_;
  RowRing<1, 4> rows_;
  decltype(&cell_rgb<WideRow<P>>) make_rows_;
};

}  // namespace ppl
