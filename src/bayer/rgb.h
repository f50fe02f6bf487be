/*
 * Stages hand out finished rows on demand: a caller asks for row `y`, and the stage pulls the same
 * row from its source and keeps the result in a ring. One route applies a single matrix to the
 * sensor's colours. The other makes full-range lines, whose luma a sharpening stage can replace,
 * and then turns them back into red, green and blue. Rows are computed in 16-bit lanes, even and
 * odd columns apart, and limited to bytes when the two are joined.
 */
#pragma once

#include <array>
#include <cstdint>
#include <utility>

#include "bayer/colours.h"
#include "bayer/frame.h"
#include "bayer/matrix.h"
#include "lanes/lanes.h"
#include "rows/border.h"
#include "rows/row_ring.h"

/// The colours of RGB24 and RGB32: straight from the sensor's, or through full-range YCbCr where luma is to be
/// sharpened.
namespace ppl {

// The offsets must be those that `RgbMatrix` uses, or the choice of the narrow arithmetic would
// rest on other sums.
inline bool rgb_fits_narrow_rows(const ppl_context& context) {
  const int offset = context.matrix_offset;
  return fits_narrow_rows(context.rgb_matrix, {offset, offset, offset});
}

template <class MatrixRow>
struct RgbMatrix {
  explicit RgbMatrix(const ppl_context& context)
      : red(context.rgb_matrix[0], context.matrix_offset),
        green(context.rgb_matrix[1], context.matrix_offset),
        blue(context.rgb_matrix[2], context.matrix_offset) {}

  MatrixRow red, green, blue;
};

template <class MatrixRow, class PixelRow>
void rgb_row(Frame<typename MatrixRow::Path>& frame, PixelRow pixels, std::array<uint8_t*, 3> rgb) {
  const RgbMatrix<MatrixRow> matrix(frame.context);
  frame.samples.for_each_block([=](ptrdiff_t x) PPL_ALWAYS_INLINE {
    const auto [even_columns, odd_columns] = pixels.block(x);
    join_limited(matrix.red(even_columns), matrix.red(odd_columns)).store(rgb[0] + x);
    join_limited(matrix.green(even_columns), matrix.green(odd_columns)).store(rgb[1] + x);
    join_limited(matrix.blue(even_columns), matrix.blue(odd_columns)).store(rgb[2] + x);
  });
}

/// A stage: finished red, green and blue from a stage with the sensor's colours.
template <class Source>
class Rgb {
 public:
  using Path = typename Source::Path;
  using P = Path;

  explicit Rgb(Source source) : frame(source.frame), source_(source), rows_(frame.workspace, frame.width) {
    // The choice is made once, but the coefficients are read again for each row, so the matrix
    // must not change while the stage lives.
    make_row_ = rgb_fits_narrow_rows(frame.context) ? rgb_row<NarrowRow<P>, PixelRow> : rgb_row<WideRow<P>, PixelRow>;
  }

  // The ring has room for one row, so use the pointers before asking for another.
  Colours colours(int y) {
    const auto& [red, green, blue] = rows_.get(y, [&](const auto& row) { make_row_(frame, source_.pixels(y), row); });
    return {red, green, blue};
  }

  // Declared before `rows_`, whose construction already reads it.
  Frame<P>& frame;

 private:
  using PixelRow = decltype(std::declval<Source>().pixels(0));

  Source source_;
  RowRing<1, 3> rows_;
  // The signature depends on the path and not on the kind of matrix row, so this type fits the
  // narrow variant too.
  decltype(&rgb_row<WideRow<P>, PixelRow>) make_row_;
};

/// Full-range YCbCr with all three at every pixel. Cb and Cr are 128 for no colour.
struct FullRangeLine {
  // Sharpening swaps this pointer for its own row and leaves the other two as they are.
  const uint8_t* luma;
  const uint8_t* cb;
  const uint8_t* cr;
};

template <class MatrixRow, class PixelRow>
void full_range_row(Frame<typename MatrixRow::Path>& frame, PixelRow pixels, std::array<uint8_t*, 3> line) {
  using P = typename MatrixRow::Path;
  const ppl_context& context = frame.context;
  const MatrixRow luma(context.yuv_full_matrix[0], context.matrix_offset);
  const MatrixRow cb(context.yuv_full_matrix[1], chroma_constant);
  const MatrixRow cr(context.yuv_full_matrix[2], chroma_constant);
  // The matrix gives chroma around 0, and this moves it around 128: -200 becomes -72 and is stored
  // as 0. Saturation matters near the top, where 32700 + 128 would wrap to a negative number and
  // end as 0 instead of 255.
  const auto shifted = [](Words<P> chroma) PPL_ALWAYS_INLINE { return add_saturated(chroma, Words<P>::all(128)); };
  frame.samples.for_each_block([=](ptrdiff_t x) PPL_ALWAYS_INLINE {
    const auto [even_columns, odd_columns] = pixels.block(x);
    join_limited(luma(even_columns), luma(odd_columns)).store(line[0] + x);
    join_limited(shifted(cb(even_columns)), shifted(cb(odd_columns))).store(line[1] + x);
    join_limited(shifted(cr(even_columns)), shifted(cr(odd_columns))).store(line[2] + x);
  });
}

/// A stage: full lines from a stage with the sensor's colours.
template <class Source>
class FullRange {
 public:
  using Path = typename Source::Path;
  using P = Path;
  // Sharpening holds the luma of rows y - 1, y and y + 1 at once, which the ring of three lines
  // makes possible.
  static constexpr bool keeps_neighbours = true;

  explicit FullRange(Source source) : frame(source.frame), source_(source), lines_(frame.workspace, frame.width) {
    const bool narrow = fits_narrow_rows(frame.context.yuv_full_matrix,
                                         {frame.context.matrix_offset, chroma_constant, chroma_constant});
    make_row_ = narrow ? full_range_row<NarrowRow<P>, PixelRow> : full_range_row<WideRow<P>, PixelRow>;
  }

  FullRangeLine line(int y) {
    const auto& [luma, cb, cr] = lines_.get(y, [&](const auto& row) {
      make_row_(frame, source_.pixels(y), row);
      // Sharpening reads luma one column beyond either edge. Chroma is read just at its own pixel
      // and needs no margins.
      reflect_margins(row[0], frame.width);
    });
    return {luma, cb, cr};
  }

  Frame<P>& frame;

 private:
  using PixelRow = decltype(std::declval<Source>().pixels(0));

  Source source_;
  RowRing<3, 3> lines_;  ///< a line and its neighbours
  decltype(&full_range_row<WideRow<P>, PixelRow>) make_row_;
};

/// Each sum saturates at 16 bits, from left to right; the order shows in strong colours.
template <class P>
void back_to_rgb_row(FullRangeLine line, int width, std::array<uint8_t*, 3> rgb) {
  // The factors count in 128ths, to match the shifts by 7 below: 175 stands for about 1.37.
  const auto cr_in_red = Words<P>::factor(175);
  const auto cr_in_green = Words<P>::factor(-89);
  const auto cb_in_green = Words<P>::factor(-43);
  const auto cb_in_blue = Words<P>::factor(222);

  struct Rgb {
    Words<P> red, green, blue;
  };
  const auto convert = [=](Words<P> luma, Words<P> cb, Words<P> cr) PPL_ALWAYS_INLINE {
    // Adding 32 before the shift lets a remainder of 96 or more round up: 95 gives 0, 96 gives 1.
    const auto finish = [](Words<P> sum) PPL_ALWAYS_INLINE { return add_saturated(sum, Words<P>::all(32)) >> 7; };
    const auto base = luma << 7;
    // Cr must come before Cb. With luma 255, Cr 0 and Cb 255, 32640 + 11392 stops at 32767, then
    // 5461 is taken off, and green is 213. The unsaturated sum, 38571, would give 255.
    const auto green = add_saturated(add_saturated(base, cr * cr_in_green), cb * cb_in_green);
    return Rgb{finish(add_saturated(base, cr * cr_in_red)), finish(green),
               finish(add_saturated(base, cb * cb_in_blue))};
  };
  const auto no_colour = Words<P>::all(128);
  for (int x = 0; x < width; x += P::block) {
    const auto luma = Bytes<P>::load(line.luma + x);
    const auto cb = Bytes<P>::load(line.cb + x);
    const auto cr = Bytes<P>::load(line.cr + x);
    const auto even_pixels = convert(even(luma), even(cb) - no_colour, even(cr) - no_colour);
    const auto odd_pixels = convert(odd(luma), odd(cb) - no_colour, odd(cr) - no_colour);
    join_limited(even_pixels.red, odd_pixels.red).store(rgb[0] + x);
    join_limited(even_pixels.green, odd_pixels.green).store(rgb[1] + x);
    join_limited(even_pixels.blue, odd_pixels.blue).store(rgb[2] + x);
  }
}

/// A stage: finished red, green and blue from a stage with full lines.
template <class Source>
class BackToRgb {
 public:
  using Path = typename Source::Path;
  using P = Path;

  explicit BackToRgb(Source source) : frame(source.frame), source_(source), rows_(frame.workspace, frame.width) {}

  Colours colours(int y) {
    const auto& [red, green, blue] =
        rows_.get(y, [&](const auto& row) { back_to_rgb_row<P>(source_.line(y), frame.width, row); });
    return {red, green, blue};
  }

  Frame<P>& frame;

 private:
  Source source_;
  RowRing<1, 3> rows_;
};

}  // namespace ppl
