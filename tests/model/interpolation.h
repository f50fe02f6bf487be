#pragma once

#include "model/plane.h"

namespace model {

/// Every function takes a mosaic and gives the colour of each of its pixels.

/// Qualities 0 and 1: greens along the direction in which they change least, red and blue from their difference to
/// green.
Plane<Rgb> interpolate_by_gradient(const Plane<int>& mosaic, int CFA_T1_threshold);

/// Qualities 10 and 11: the same, with one smoothed colour for every flat cell. They differ in which row the first cell
/// begins at: 1 and 0.
Plane<Rgb> interpolate_with_flat_cells(const Plane<int>& mosaic, int CFA_T1_threshold, int CFA_T0_threshold,
                                       int first_row);

/// Qualities 2 and 14 average the nearest samples. Quality 14 takes its greens from one direction only.
Plane<Rgb> interpolate_by_average(const Plane<int>& mosaic, bool directional_green);

/// Quality 3: every pixel has the red and blue of its cell, and its own green where it has one.
Plane<Rgb> cell_colours(const Plane<int>& mosaic);

/// Quality 3: the same with the mean of both greens for all four pixels.
Plane<Rgb> mean_cell_colours(const Plane<int>& mosaic);

}  // namespace model
