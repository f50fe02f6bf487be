/*
 * Rebuilds three colours per pixel from a mosaic that has blue at even rows and columns, red at
 * odd ones, and green elsewhere. The functions range from copying the colours of a cell of two by
 * two sites to following the direction of least change. colour_at sorts the neighbouring values
 * into red and blue for the gradient and average methods, and interpolate_with_flat_cells falls
 * back on the gradient method wherever a cell is not flat.
 */
#include "model/interpolation.h"

#include <algorithm>
#include <cstdlib>

namespace model {

namespace {

// The coordinates must not be negative, as the remainder would then be -1 for a green site.
bool is_green(int y, int x) { return (y + x) % 2 == 1; }

/// A colour from the site's own sample or green, and the two that come from the neighbours: red and blue at a green
/// site depend on the row.
Rgb colour_at(int y, int x, int sample, int green, int horizontal, int vertical, int diagonal) {
  const bool blue_row = y % 2 == 0;
  if (is_green(y, x)) return blue_row ? Rgb{vertical, sample, horizontal} : Rgb{horizontal, sample, vertical};
  return blue_row ? Rgb{diagonal, green, sample} : Rgb{sample, green, diagonal};
}

int clamp_to_byte(int value) { return std::clamp(value, 0, 255); }

Plane<int> green_by_gradient(const Plane<int>& mosaic, int threshold) {
  const auto at = [&](int y, int x) { return mosaic(fold(y, mosaic.rows()), fold(x, mosaic.columns())); };

  return {mosaic.rows(), mosaic.columns(), [&](int y, int x) {
            const int sample = mosaic(y, x);
            if (is_green(y, x)) return sample;

            const int up = at(y - 1, x), down = at(y + 1, x), left = at(y, x - 1), right = at(y, x + 1);
            const int up2 = at(y == 1 ? 3 : y - 2, x);  // not the reflection, which would be row 1 itself
            // This is twice the mean green minus the mean of the same colour two sites away; half
            // of it plus half the sample gives green corrected by the curvature of the sample's
            // own colour. With 120 amid 100s and greens of 80, it is 160 - 100 = 60, and green
            // becomes 60 + 30 = 90.
            const int vertical = up + down - ((up2 + at(y + 2, x)) >> 1);
            const int horizontal = left + right - ((at(y, x - 2) + at(y, x + 2)) >> 1);
            const int vertical_change = std::abs(up - down);
            const int horizontal_change = std::abs(left - right);

            // One direction wins only if the threshold lies strictly between both changes. With a
            // threshold of 20, changes of 5 and 50 choose the first direction, while 30 and 50 use
            // the mean of both.
            const bool directional = std::min(vertical_change, horizontal_change) < threshold &&
                                     threshold < std::max(vertical_change, horizontal_change);
            const int estimate = directional ? (vertical_change < horizontal_change ? vertical : horizontal) >> 1
                                             : (vertical + horizontal) >> 2;
            return clamp_to_byte((sample >> 1) + estimate);
          }};
}

}  // namespace

Plane<Rgb> interpolate_by_gradient(const Plane<int>& mosaic, int CFA_T1_threshold) {
  const Plane<int> green = green_by_gradient(mosaic, CFA_T1_threshold);
  const auto difference = [&](int y, int x) {
    // Folding comes first, so that sample and green are taken from the same site.
    y = fold(y, mosaic.rows());
    x = fold(x, mosaic.columns());
    return mosaic(y, x) - green(y, x);
  };

  return {mosaic.rows(), mosaic.columns(), [&](int y, int x) {
            const int g = green(y, x);
            // Differences to green vary less than the colours themselves. Green 80 with
            // differences 20 and 10 gives 95.
            const int horizontal = (difference(y, x - 1) + difference(y, x + 1)) >> 1;
            const int vertical = (difference(y - 1, x) + difference(y + 1, x)) >> 1;
            const int diagonal = (difference(y - 1, x - 1) + difference(y - 1, x + 1) + difference(y + 1, x - 1) +
                                  difference(y + 1, x + 1)) >>
                                 2;
            return colour_at(y, x, mosaic(y, x), g, clamp_to_byte(g + horizontal), clamp_to_byte(g + vertical),
                             clamp_to_byte(g + diagonal));
          }};
}

Plane<Rgb> interpolate_with_flat_cells(const Plane<int>& mosaic, int CFA_T1_threshold, int CFA_T0_threshold,
                                       int first_row) {
  // With first_row 1, the first and last rows belong to no cell. They keep their gradient colours,
  // and at() never reads them for the cells between.
  const int cell_rows = mosaic.rows() - 2 * first_row;
  const auto at = [&](int y, int x) {
    return mosaic(first_row + fold(y - first_row, cell_rows), x < 0 ? x + 2 : x >= mosaic.columns() ? x - 2 : x);
  };

  const auto is_flat_site = [&](int y, int x) {
    // The direct neighbours of a red or blue site are all green, so flatness is judged by green
    // alone.
    return std::abs(at(y, x - 1) - at(y, x + 1)) <= CFA_T0_threshold &&
           std::abs(at(y - 1, x) - at(y + 1, x)) <= CFA_T0_threshold;
  };
  // The red and blue sites in and around the cell at row t, column x, but for its own two.
  const auto is_flat_cell = [&](int t, int x) {
    for (int i = t - 1; i <= t + 2; ++i) {
      // The window of four by four sites has eight red or blue ones; without the cell's own two,
      // six have to be flat.
      for (int j = x - 1; j <= x + 2; ++j) {
        const bool own = (i == t || i == t + 1) && (j == x || j == x + 1);
        if ((i + j) % 2 == 0 && !own && !is_flat_site(i, j)) return false;
      }
    }
    return true;
  };
  const auto flat_colour = [&](int t, int x) {
    // Rows of equal parity are averaged together, and so are columns, so each of the four means
    // holds one kind of site. Red and blue come from four samples each and green from eight. Which
    // mean is which colour depends on whether the cell begins at an odd row.
    const auto upper = [&](int column) { return average(at(t - 1, column), at(t + 1, column)); };
    const auto lower = [&](int column) { return average(at(t, column), at(t + 2, column)); };
    const int upper_odd = average(upper(x - 1), upper(x + 1)), upper_even = average(upper(x), upper(x + 2));
    const int lower_odd = average(lower(x - 1), lower(x + 1)), lower_even = average(lower(x), lower(x + 2));
    return t % 2 == 1 ? Rgb{lower_odd, average(upper_odd, lower_even), upper_even}
                      : Rgb{upper_odd, average(upper_even, lower_odd), lower_even};
  };

  const Plane<Rgb> colours = interpolate_by_gradient(mosaic, CFA_T1_threshold);
  return {mosaic.rows(), mosaic.columns(), [&](int y, int x) {
            const bool in_cell = y >= first_row && y < first_row + cell_rows;
            // The top row of the cell: with first_row 1, rows 3 and 4 both give 3. All four pixels
            // of a flat cell get the same colour.
            const int t = y - (y - first_row) % 2;
            return in_cell && is_flat_cell(t, x - x % 2) ? flat_colour(t, x - x % 2) : colours(y, x);
          }};
}

Plane<Rgb> interpolate_by_average(const Plane<int>& mosaic, bool directional_green) {
  const auto at = [&](int y, int x) { return mosaic(fold(y, mosaic.rows()), fold(x, mosaic.columns())); };
  const auto vertical = [&](int y, int x) { return average(at(y - 1, x), at(y + 1, x)); };

  return {mosaic.rows(), mosaic.columns(), [&](int y, int x) {
            const int v = vertical(y, x);
            const int h = average(at(y, x - 1), at(y, x + 1));
            // Green comes from the direction with the smaller change, and from the vertical one if
            // they are equal.
            const bool changes_less_across =
                std::abs(at(y - 1, x) - at(y + 1, x)) > std::abs(at(y, x - 1) - at(y, x + 1));
            const int green = directional_green ? (changes_less_across ? h : v) : average(h, v);
            return colour_at(y, x, mosaic(y, x), green, h, v, average(vertical(y, x - 1), vertical(y, x + 1)));
          }};
}

Plane<Rgb> mean_cell_colours(const Plane<int>& mosaic) {
  return {mosaic.rows(), mosaic.columns(), [&](int y, int x) {
            // Every pixel goes to the top left site of its cell. Rows and columns must be even in
            // number, or the reads at y + 1 and x + 1 would leave the mosaic.
            y -= y % 2;
            x -= x % 2;
            return Rgb{mosaic(y + 1, x + 1), average(mosaic(y, x + 1), mosaic(y + 1, x)), mosaic(y, x)};
          }};
}

Plane<Rgb> cell_colours(const Plane<int>& mosaic) {
  const Plane<Rgb> means = mean_cell_colours(mosaic);
  return {mosaic.rows(), mosaic.columns(), [&](int y, int x) {
            const Rgb mean = means(y, x);
            return is_green(y, x) ? Rgb{mean.r, mosaic(y, x), mean.b} : mean;
          }};
}

}  // namespace model
