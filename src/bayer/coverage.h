#pragma once

#include <cstdint>

namespace ppl {

/// What part of a frame a chain samples for the statistics, and how far the sums stand for the whole frame. Exposure
/// loops are tuned to these figures.
struct Coverage {
  /// Where the sums of all sampled cells go. The other sums, of the cells that pass a test, exist for the whole frame
  /// only.
  enum Target { sub_windows, whole_frame };

  Target target;
  bool tests;  ///< also gathers the qual and qAE means and the histograms

  // For `sub_windows`: the group of the statistics grid at row pair i and block j is sampled this much further down and
  // right ...
  int row_pairs_ahead;
  int blocks_ahead;
  int blocks_left_out;  ///< ... and so many blocks at the right end of the row are none

  // The border that the scale makes up for: columns on the P3 path (twice as many on SSE2) and rows. Without one the
  // scale is fixed.
  int border_columns;
  int border_rows;
  int fixed_scale;
};

inline constexpr Coverage coverage_q0{Coverage::sub_windows, true, 2, 2, 3, 32, 12, 0};
inline constexpr Coverage coverage_q0_median{Coverage::sub_windows, true, 3, 3, 4, 40, 16, 0};
inline constexpr Coverage coverage_q1{Coverage::sub_windows, true, 2, 1, 2, 24, 12, 0};
inline constexpr Coverage coverage_q1_median{Coverage::sub_windows, true, 3, 2, 3, 32, 16, 0};
inline constexpr Coverage coverage_q2{Coverage::sub_windows, true, 1, 1, 1, 16, 8, 0};
inline constexpr Coverage coverage_q2_median{Coverage::sub_windows, true, 2, 2, 2, 24, 12, 0};
inline constexpr Coverage coverage_q3{Coverage::whole_frame, true, 0, 0, 0, 0, 0, 1024};
inline constexpr Coverage coverage_q10 = coverage_q0;
inline constexpr Coverage coverage_q11 = coverage_q1;
inline constexpr Coverage coverage_q12{Coverage::sub_windows, false, 1, 1, 1, 0, 0, 1024};
inline constexpr Coverage coverage_q13{Coverage::whole_frame, false, 0, 0, 0, 0, 0, 0};
inline constexpr Coverage coverage_q14{Coverage::sub_windows, true, 2, 2, 2, 24, 12, 0};

/// What sums of the sampled cells have to be multiplied with, 256 = 1.0. `width` and `height` are the sizes as set.
inline uint32_t chain_stats_scale(const Coverage& coverage, int width, int height, int block) {
  if (coverage.border_columns == 0) return coverage.fixed_scale;
  const int covered_columns = width - coverage.border_columns * block / 8;
  const int covered_rows = height - coverage.border_rows;
  if (covered_columns <= 0 || covered_rows <= 0) return 1024;
  const int covered_cells = covered_columns * covered_rows / 4;
  return covered_cells == 0 ? 1024 : width * height * 256 / covered_cells;
}

}  // namespace ppl
