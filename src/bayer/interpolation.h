#pragma once

#include <cstdint>

#include "bayer/colours.h"
#include "bayer/frame.h"
#include "bayer/mosaic.h"
#include "lanes/lanes.h"
#include "rows/border.h"
#include "rows/row_ring.h"

/// The colour interpolation of qualities 0 and 1, and under the flat cells of 10 and 11.
///
/// A row starts with a sample of its own colour: even rows at column 0, odd rows one column earlier, in the margin. So
/// even lanes are always coloured sites and odd lanes green ones.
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
/// the site's own colour sharpens the estimate. `difference` gets colour minus green, one number for each coloured
/// site.
template <class P>
void interpolate_green(Neighbourhood rows, int first_column, int width, int threshold, uint8_t* green,
                       int16_t* difference) {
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
    (colour - result).store(difference + (x - first_column) / 2);
  }
}

/// The two missing colours, from the differences to green around them. `up`, `here` and `down` are those differences;
/// the rows above and below have the other colour.
template <class P>
void interpolate_colours(const int16_t* up, const int16_t* here, const int16_t* down, const uint8_t* mosaic,
                         int first_column, int width, ColourRow row) {
  for (int x = first_column; x < width; x += P::block) {
    const int site = (x - first_column) / 2;
    const auto green = Bytes<P>::load(row.green + x);
    const auto own = even(Bytes<P>::load(mosaic + x));
    const auto own_between = odd(green) + ((Words<P>::load(here + site) + Words<P>::load(here + site + 1)) >> 1);

    // An odd row begins a column earlier, so the sites above and below are one number back.
    const int left = site + first_column;
    const auto left_sum = Words<P>::load(up + left) + Words<P>::load(down + left);
    const auto right_sum = Words<P>::load(up + left + 1) + Words<P>::load(down + left + 1);
    const auto other = even(green) + ((left_sum + right_sum) >> 2);
    const auto other_between = odd(green) + (right_sum >> 1);

    join_limited(own, own_between).store(row.own + x);
    join_limited(other, other_between).store(row.other + x);
  }
}

/// A stage: the mosaic with all three colours at every pixel.
template <class P>
class Interpolated {
 public:
  using Path = P;

  explicit Interpolated(Mosaic<P>& mosaic)
      : frame(mosaic.frame),
        mosaic_(mosaic),
        greens_(frame.workspace, frame.width),
        colours_(frame.workspace, frame.width) {}

  Colours colours(int y) {
    const auto& [own, other] = colours_.get(y, [&](const auto& row) {
      interpolate(y, {row[0], green(y).samples, row[1]});
    });
    return ColourRow{own, green(y).samples, other}.colours(y);
  }

  Frame<P>& frame;

 private:
  struct Green {
    uint8_t* samples;
    int16_t* difference;
  };

  static int first_column(int y) { return -(y % 2); }

  void interpolate(int y, ColourRow row) {
    const int16_t* const up = green(reflect(y - 1, frame.height)).difference;
    const int16_t* const here = green(y).difference;
    const int16_t* const down = green(reflect(y + 1, frame.height)).difference;
    interpolate_colours<P>(up, here, down, mosaic_.row(y), first_column(y), frame.width, row);
  }

  Green green(int y) {
    const auto& [samples, difference] = greens_.get(y, [&](const auto& row) {
      make_green(y, {row[0], differences(row[1])});
    });
    return {samples, differences(difference)};
  }

  void make_green(int y, const Green& green) {
    const auto row = [&](int line) { return mosaic_.row(reflect(line, frame.height)); };
    // Reflection would give row 1 itself; the next row with its colour stands in.
    const uint8_t* const up2 = row(y == 1 ? 3 : y - 2);
    const Neighbourhood rows{up2, row(y - 1), row(y), row(y + 1), row(y + 2)};
    interpolate_green<P>(rows, first_column(y), frame.width, frame.context.CFA_T1_threshold, green.samples,
                         green.difference);
    // The reflected neighbour of the first or the last site.
    if (y % 2 == 0) {
      green.difference[frame.width / 2] = green.difference[frame.width / 2 - 1];
    } else {
      green.difference[0] = green.difference[1];
    }
  }

  static int16_t* differences(uint8_t* row) { return reinterpret_cast<int16_t*>(row); }

  Mosaic<P>& mosaic_;
  RowRing<3, 2> greens_;  ///< samples, and the difference of the row's own colour to them
  RowRing<1, 2> colours_;
};

}  // namespace ppl
