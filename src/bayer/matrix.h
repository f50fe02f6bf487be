#pragma once

#include <array>
#include <cstdint>

#include "bayer/colours.h"
#include "context/context.h"
#include "lanes/lanes.h"

/// Products of a colour matrix with pixels. The sums are exact in two ways: in 16 bits where the matrix allows it,
/// which all but strong settings do, else in 32.
namespace ppl {

/// The constant of a chroma row: half of the last place, for rounding.
inline constexpr int chroma_constant = 32;

/// One row of a matrix: the sum of products and a constant, in 1/64.
template <class P>
class NarrowRow {
 public:
  using Path = P;

  NarrowRow(const std::array<int16_t, 3>& row, int constant)
      : red_(Words<P>::all(row[0])),
        green_(Words<P>::all(row[1])),
        blue_(Words<P>::all(row[2])),
        constant_(Words<P>::all(constant)) {}

  PPL_INLINE Words<P> operator()(const Pixels<P>& pixels) const {
    return (pixels.red * red_ + pixels.blue * blue_ + pixels.green * green_ + constant_) >> 6;
  }

 private:
  Words<P> red_, green_, blue_, constant_;
};

/// The same; results beyond 16 bits are limited to them.
template <class P>
class WideRow {
 public:
  using Path = P;

  WideRow(const std::array<int16_t, 3>& row, int constant)
      : red_blue_(Factors<P>::all(row[0], row[2])), green_one_(Factors<P>::all(row[1], constant)) {}

  PPL_INLINE Words<P> operator()(const Pixels<P>& pixels) const {
    const auto red_blue = pair(pixels.red, pixels.blue);
    const auto green_one = pair(pixels.green, Words<P>::all(1));
    return narrow(products(red_blue, red_blue_) + products(green_one, green_one_), 6);
  }

 private:
  Factors<P> red_blue_;
  Factors<P> green_one_;
};

/// Whether no sum of a row leaves 16 bits, whatever the pixel.
inline bool fits_narrow_row(const std::array<int16_t, 3>& row, int constant) {
  int most = constant;
  int least = constant;
  for (const int factor : row) (factor > 0 ? most : least) += 255 * factor;
  return most <= INT16_MAX && least >= INT16_MIN;
}

inline bool fits_narrow_rows(const ColourMatrix& matrix, const std::array<int, 3>& constants) {
  return fits_narrow_row(matrix[0], constants[0]) && fits_narrow_row(matrix[1], constants[1]) &&
         fits_narrow_row(matrix[2], constants[2]);
}

}  // namespace ppl
