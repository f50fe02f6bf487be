#pragma once

#include <algorithm>
#include <cstdint>

namespace ppl {

/// What part of a frame the statistics of a quality sample, and how far their sums stand for the whole frame. Exposure
/// loops are tuned to these figures.
///
/// Most qualities sample a grid: every second row pair i, and in it every second block j. What lies there counts for
/// the sub-window of (i, j), but is sampled a little further down and right.
struct Coverage {
  int quality;
  bool median;  ///< with the median filter

  bool has_windows;  ///< or else the whole frame is sampled, and its means are the only plain ones
  bool has_tests;    ///< gathers the qual and qAE means and the histograms, too

  int row_pairs_down;
  int blocks_right;
  int blocks_left_out;  ///< at the right end of a row

  // The border that the scale makes up for. Twice as many columns on the SSE2 path.
  int border_columns;
  int border_rows;
};

// clang-format off
inline constexpr Coverage coverages[] = {
  //                              further   left    border
  // quality  windows  tests    down right  out   columns rows
  { 0, false,    true,  true,      2,  2,    3,       32,  12},
  { 0, true,     true,  true,      3,  3,    4,       40,  16},
  { 1, false,    true,  true,      2,  1,    2,       24,  12},
  { 1, true,     true,  true,      3,  2,    3,       32,  16},
  { 2, false,    true,  true,      1,  1,    1,       16,   8},
  { 2, true,     true,  true,      2,  2,    2,       24,  12},
  { 3, false,   false,  true,      0,  0,    0,        0,   0},
  {10, false,    true,  true,      2,  2,    3,       32,  12},
  {11, false,    true,  true,      2,  1,    2,       24,  12},
  {12, false,    true, false,      1,  1,    1,        0,   0},
  {13, false,   false, false,      0,  0,    0,        0,   0},
  {14, false,    true,  true,      2,  2,    2,       24,  12},
};
// clang-format on
static_assert(std::ranges::all_of(coverages, [](const Coverage& c) { return c.blocks_right <= c.blocks_left_out; }),
              "else the last blocks of a row lie behind its end");

/// A quality without a line has plain means of the whole frame, like 13.
constexpr Coverage coverage_of(int quality, bool median) {
  for (const Coverage& line : coverages) {
    if (line.quality == quality && line.median == median) return line;
  }
  return {};
}

/// What sums of the sampled cells have to be multiplied with, 256 = 1.0. `width` and `height` are the sizes as set,
/// `block` is the width of a block in the grid.
inline uint32_t chain_stats_scale(const Coverage& coverage, int width, int height, int block) {
  const uint32_t every_fourth_cell = 1024;
  if (coverage.border_columns == 0) return every_fourth_cell;
  const int covered_columns = width - coverage.border_columns * block / 8;
  const int covered_rows = height - coverage.border_rows;
  if (covered_columns <= 0 || covered_rows <= 0) return every_fourth_cell;
  const int covered_cells = covered_columns * covered_rows / 4;
  return covered_cells == 0 ? every_fourth_cell : width * height * 256 / covered_cells;
}

}  // namespace ppl
