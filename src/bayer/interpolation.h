#pragma once

#include <cstdint>
#include <cstring>

#include "bayer/colours.h"
#include "bayer/frame.h"
#include "bayer/mosaic.h"
#include "lanes/lanes.h"
#include "rows/border.h"
#include "rows/row_ring.h"

/// The colour interpolation of qualities 0 and 1, and under the flat cells of 10 and 11.
namespace ppl {

/// Rows of the mosaic around the one that is interpolated.
struct Neighbourhood {
  const uint8_t* up2;
  const uint8_t* up;
  const uint8_t* here;
  const uint8_t* down;
  const uint8_t* down2;
};

/// Green at the coloured sites follows the direction in which it changes less, if one direction is clearly smoother;
/// the site's own colour sharpens the estimate. `difference` gets colour minus green: a number of two bytes for each
/// coloured site, and so for two columns.
///
/// The first column is that of a coloured site: 0 in even rows, in odd ones -1, which is in the margin. So even lanes
/// are always coloured sites and odd lanes green ones.
template <class P>
void interpolate_green(Neighbourhood rows, int first_column, int width, int threshold, uint8_t* green,
                       uint8_t* difference) {
  const auto limit = Words<P>::all(threshold);
  for (int x = first_column; x < width; x += P::block) {
    const auto at = [x](const uint8_t* row, int dx) PPL_ALWAYS_INLINE { return even(Bytes<P>::load(row + x + dx)); };
    const auto colour = at(rows.here, 0);
    const auto up = at(rows.up, 0), down = at(rows.down, 0), left = at(rows.here, -1), right = at(rows.here, 1);
    const auto vertical = up + down - ((at(rows.up2, 0) + at(rows.down2, 0)) >> 1);
    const auto horizontal = left + right - ((at(rows.here, -2) + at(rows.here, 2)) >> 1);
    const auto vertical_step = abs(up - down);
    const auto horizontal_step = abs(left - right);

    const auto one_is_smooth =
        (limit > min(vertical_step, horizontal_step)) & (max(vertical_step, horizontal_step) > limit);
    const auto smoother = select(horizontal_step > vertical_step, vertical, horizontal) >> 1;
    const auto estimate = select(one_is_smooth, smoother, (vertical + horizontal) >> 2);
    const auto result = clamp((colour >> 1) + estimate, 0, 255);

    join(result, right).store(green + x);
    (colour - result).store(difference + x - first_column);
  }
}

/// A row with all three colours at every pixel: green, and the others from their differences to green around a pixel.
/// `up`, `here` and `down` are those differences; the rows above and below have the other colour.
template <class P>
struct InterpolatedRow {
  const uint8_t* mosaic;
  const uint8_t* green;
  const uint8_t* up;
  const uint8_t* here;
  const uint8_t* down;
  bool starts_green;  ///< an odd row: green, red, green, red ...

  PPL_INLINE PixelBlock<P> block(ptrdiff_t x) const {
    // The nearest sites to the left and to the right of a pixel that has none itself. In the rows above and below they
    // are those of the pixel's own column, too.
    const auto left = [x](const uint8_t* row) PPL_ALWAYS_INLINE { return Words<P>::load(row + x); };
    const auto right = [x](const uint8_t* row) PPL_ALWAYS_INLINE { return Words<P>::load(row + x + 2); };
    const auto beside = (left(here) + right(here)) >> 1;
    const auto left_column = left(up) + left(down);
    const auto right_column = right(up) + right(down);
    const auto diagonal = (left_column + right_column) >> 2;

    const auto samples = Bytes<P>::load(mosaic + x);
    const auto greens = Bytes<P>::load(green + x);
    const auto even_green = even(greens), odd_green = odd(greens);
    const auto limited = [](Words<P> colour) PPL_ALWAYS_INLINE { return clamp(colour, 0, 255); };
    if (starts_green) {
      return {{limited(even_green + beside), even_green, limited(even_green + (left_column >> 1))},
              {odd(samples), odd_green, limited(odd_green + diagonal)}};
    }
    return {{limited(even_green + diagonal), even_green, even(samples)},
            {limited(odd_green + (right_column >> 1)), odd_green, limited(odd_green + beside)}};
  }
};

/// A stage: the mosaic with all three colours at every pixel.
template <class P>
class Interpolated {
 public:
  using Path = P;

  explicit Interpolated(Mosaic<P>& mosaic)
      : frame(mosaic.frame), mosaic_(mosaic), greens_(frame.workspace, frame.width) {}

  InterpolatedRow<P> pixels(int y) {
    const uint8_t* const up = green(reflect(y - 1, frame.height)).difference;
    const Green here = green(y);
    const uint8_t* const down = green(reflect(y + 1, frame.height)).difference;
    return {mosaic_.row(y), here.samples, up, here.difference, down, y % 2 == 1};
  }

  Frame<P>& frame;

 private:
  struct Green {
    uint8_t* samples;
    uint8_t* difference;
  };

  Green green(int y) {
    const auto& [samples, difference] = greens_.get(y, [&](const auto& row) { make_green(y, {row[0], row[1]}); });
    return {samples, difference};
  }

  void make_green(int y, const Green& green) {
    const auto row = [&](int line) { return mosaic_.row(reflect(line, frame.height)); };
    // Reflection would give row 1 itself; the next row with its colour stands in.
    const uint8_t* const up2 = row(y == 1 ? 3 : y - 2);
    const Neighbourhood rows{up2, row(y - 1), row(y), row(y + 1), row(y + 2)};
    const int first_column = -(y % 2);
    interpolate_green<P>(rows, first_column, frame.width, frame.context.CFA_T1_threshold, green.samples,
                         green.difference);
    // The reflected neighbour of the last or the first site.
    uint8_t* const end = green.difference + frame.width;
    if (y % 2 == 0) {
      std::memcpy(end, end - 2, 2);
    } else {
      std::memcpy(green.difference, green.difference + 2, 2);
    }
  }

  Mosaic<P>& mosaic_;
  /// Samples, and the difference of the row's own colour to them. Red and blue take a row and its neighbours.
  RowRing<3, 2> greens_;
};

}  // namespace ppl
