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

template <class P>
struct NarrowSums {
  using Path = P;

  struct Pixels {
    Words<P> red, green, blue;

    static PPL_INLINE Pixels of(Words<P> red, Words<P> green, Words<P> blue) { return {red, green, blue}; }
  };

  /// One row of a matrix: the sum of products and a constant, in 1/64.
  class Row {
   public:
    Row(const std::array<int16_t, 3>& row, int constant)
        : red_(Words<P>::all(row[0])),
          green_(Words<P>::all(row[1])),
          blue_(Words<P>::all(row[2])),
          constant_(Words<P>::all(constant)) {}

    PPL_INLINE Words<P> operator()(const Pixels& pixels) const {
      return (pixels.red * red_ + pixels.blue * blue_ + pixels.green * green_ + constant_) >> 6;
    }

   private:
    Words<P> red_, green_, blue_, constant_;
  };
};

template <class P>
struct WideSums {
  using Path = P;

  struct Pixels {
    Pairs<P> red_blue;
    Pairs<P> green_one;

    static PPL_INLINE Pixels of(Words<P> red, Words<P> green, Words<P> blue) {
      return {pair(red, blue), pair(green, Words<P>::all(1))};
    }
  };

  /// The same; results beyond 16 bits are limited to them.
  class Row {
   public:
    Row(const std::array<int16_t, 3>& row, int constant)
        : red_blue_(Factors<P>::all(row[0], row[2])), green_one_(Factors<P>::all(row[1], constant)) {}

    PPL_INLINE Words<P> operator()(const Pixels& pixels) const {
      return narrow(products(pixels.red_blue, red_blue_) + products(pixels.green_one, green_one_), 6);
    }

   private:
    Factors<P> red_blue_;
    Factors<P> green_one_;
  };
};

/// Whether no sum of a row leaves 16 bits, whatever the pixel.
inline bool fits_narrow_sums(const std::array<int16_t, 3>& row, int constant) {
  int most = constant;
  int least = constant;
  for (const int factor : row) (factor > 0 ? most : least) += 255 * factor;
  return most <= INT16_MAX && least >= INT16_MIN;
}

inline bool fits_narrow_sums(const ColourMatrix& matrix, const std::array<int, 3>& constants) {
  return fits_narrow_sums(matrix[0], constants[0]) && fits_narrow_sums(matrix[1], constants[1]) &&
         fits_narrow_sums(matrix[2], constants[2]);
}

/// The pixels of a block, those at even and those at odd columns.
template <class Sums>
struct PixelBlock {
  typename Sums::Pixels even_columns;
  typename Sums::Pixels odd_columns;

  static PPL_INLINE PixelBlock load(Colours row, int x) {
    using P = typename Sums::Path;
    const auto red = Bytes<P>::load(row.red + x);
    const auto green = Bytes<P>::load(row.green + x);
    const auto blue = Bytes<P>::load(row.blue + x);
    return {Sums::Pixels::of(even(red), even(green), even(blue)), Sums::Pixels::of(odd(red), odd(green), odd(blue))};
  }
};

}  // namespace ppl
