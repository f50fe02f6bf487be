/*
 * Sums red, green and blue over sampled Bayer cells and turns the sums into means times 256.
 * gather fills one whole-frame total for single passes, and 48 sub-windows plus a remainder for
 * the other qualities. normalise then overwrites the sums in place, using the scale that makes up
 * for unsampled borders, so it must run once and after gathering. means_4pts and means_central
 * read the finished records.
 */
#include "model/statistics.h"

#include <algorithm>
#include <utility>
#include <vector>

namespace model {

namespace {

struct Cell {
  int b;
  int gb;
  int gr;
  int r;
};

// y and x must be even, so that the four samples fall on blue, the two greens and red in this
// order.
Cell cell_at(const Plane<int>& samples, int y, int x) {
  return {samples(y, x), samples(y, x + 1), samples(y + 1, x), samples(y + 1, x + 1)};
}

// Green takes two samples per cell, so its sums are later divided by twice the number of cells.
void add(Triple& sums, const Cell& cell) {
  sums[0] += static_cast<uint32_t>(cell.r);
  sums[1] += static_cast<uint32_t>(cell.gb + cell.gr);
  sums[2] += static_cast<uint32_t>(cell.b);
}

/// How far behind the corrected rows and blocks a chain gathers, how many blocks it leaves out at the right, and what
/// its scale leaves out.
struct Reach {
  int row_pairs;
  int blocks;
  int right_blocks;
  int columns;
  int rows;
};

Reach reach_of(const Settings& s) {
  const bool median = s.filters_hot_and_dead_pixels();
  switch (s.quality) {
    case 0: return median ? Reach{3, 3, 4, 40, 16} : Reach{2, 2, 3, 32, 12};
    case 1: return median ? Reach{3, 2, 3, 32, 16} : Reach{2, 1, 2, 24, 12};
    case 2: return median ? Reach{2, 2, 2, 24, 12} : Reach{1, 1, 1, 16, 8};
    case 10: return {2, 2, 3, 32, 12};
    case 11: return {2, 1, 2, 24, 12};
    case 14: return {2, 2, 2, 24, 12};
    default: return {1, 1, 1, 0, 0};  // quality 12, whose scale is constant
  }
}

bool is_single_pass(const Settings& s) { return s.quality == 3 || s.quality == 13; }

/// Blocks and row pairs in a sub-window.
int window_blocks(const Settings& s) { return s.columns() / s.block() / 8; }
int window_row_pairs(const Settings& s) { return s.rows() / 2 / 6; }

bool qual_accepts(const Settings& s, const Cell& c) {
  const int b_gb = c.b - c.gb;
  const int gr_r = c.gr - c.r;
  return s.qual_B.holds(c.b) && s.qual_G.holds(c.gb) && s.qual_G.holds(c.gr) && s.qual_R.holds(c.r) &&
         s.qual_BmGb.holds(b_gb) && s.qual_GrmR.holds(gr_r) && s.qual_BmGb_p_GrmR.holds(b_gb + gr_r) &&
         s.qual_BmGb_m_GrmR.holds(b_gb - gr_r);
}

// Rejects a cell only when all four samples lie above the window or all lie below it: with 40 to
// 220, the cell 230, 240, 220, 255 passes through its 220.
bool qAE_accepts(const Settings& s, const Cell& c) {
  const auto [darkest, brightest] = std::minmax({c.b, c.gb, c.gr, c.r});
  return darkest <= s.qAE_RGB.max && brightest >= s.qAE_RGB.min;
}

/// The colour test and the histograms of one group of cells.
void gather_qual(const Settings& s, const std::vector<Cell>& cells, Statistics& statistics) {
  Cell sums{};
  for (const Cell& cell : cells) {
    if (!qual_accepts(s, cell)) continue;
    sums = {sums.b + cell.b, sums.gb + cell.gb, sums.gr + cell.gr, sums.r + cell.r};
    ++statistics.n_qual_2x2_whole_frame;
  }
  add(statistics.qual_rgb_means_whole_frame, sums);

  // The divisor is the size of the group, not the number of accepted cells: reds 10, 20, 30 and 41
  // fall in bin 101 / 4 = 25, but in bin 2 if only the 10 is accepted. An empty group would divide
  // by zero, so gather_group returns before it gets here.
  const int n = static_cast<int>(cells.size());
  const auto count = [&](Histogram& histogram, int sum) {
    histogram[static_cast<size_t>(sum / n)] += static_cast<uint32_t>(n);
  };
  count(statistics.r_histogram, sums.r);
  count(statistics.g_histogram, sums.gb);
  count(statistics.g_histogram, sums.gr);
  count(statistics.b_histogram, sums.b);
}

void gather_qAE(const Settings& s, const std::vector<Cell>& cells, Statistics& statistics) {
  for (const Cell& cell : cells) {
    if (!qAE_accepts(s, cell)) continue;
    add(statistics.qAE_rgb_means_whole_frame, cell);
    ++statistics.n_qAE_2x2_whole_frame;
  }
}

/// One group lies in a row pair, two blocks wide; every other cell of it is sampled. `plain_sums` takes all of them.
void gather_group(const Settings& s, const Correction& samples, int row_pair, int first_column, Triple& plain_sums,
                  Statistics& statistics) {
  std::vector<Cell> early;
  std::vector<Cell> mixed;  // finished samples in the left block, samples without the tone table in the right one
  // Offsets 2, 6, 10 and so on: four cells per group on P3, eight on SSE2, fewer where the frame
  // cuts the group off.
  for (int i = 2; i < 2 * s.block() && first_column + i < s.columns(); i += 4) {
    early.push_back(cell_at(samples.after_black_level, 2 * row_pair, first_column + i));
    mixed.push_back(cell_at(i < s.block() ? samples.mosaic : samples.after_gain, 2 * row_pair, first_column + i));
  }
  if (early.empty()) return;

  if (s.quality != 12 && s.quality != 13) gather_qual(s, early, statistics);
  if (s.quality != 12 && s.quality != 13) gather_qAE(s, mixed, statistics);
  for (const Cell& cell : mixed) add(plain_sums, cell);
}

/// Qualities 3 and 13 sample the whole frame.
void gather_whole_frame(const Settings& s, const Correction& samples, Statistics& statistics) {
  Triple sums{};
  for (int row_pair = 1; row_pair < s.rows() / 2; row_pair += 2) {
    for (int x = 0; x < s.columns(); x += 2 * s.block()) gather_group(s, samples, row_pair, x, sums, statistics);
  }
  // Every other row pair is sampled, and every other cell in it. That is a quarter of the cells,
  // which the factor 4 makes up for.
  for (size_t colour = 0; colour < 3; ++colour) statistics.rgb_means_whole_frame[colour] = 4 * sums[colour];
}

void gather_sub_windows(const Settings& s, const Correction& samples, Statistics& statistics) {
  const Reach reach = reach_of(s);
  const int rows = window_row_pairs(s);
  const int columns = window_blocks(s);
  // The bounds keep the shifted group inside the frame. For 640x480 at quality 1 on P3, i = 41 and
  // j = 25 read rows 86 and 87 from column 200 on, but count for window 8 * (41 / 40) + 25 / 10 =
  // 10. Where a window has no rows or columns, the group goes to record 48 without a division.
  for (int i = 1; i <= s.rows() / 2 - 1 - reach.row_pairs; i += 2) {
    for (int j = 1; j <= s.columns() / s.block() - 1 - reach.right_blocks; j += 2) {
      // The window is that of row pair i and block j, where the chain stands, not that of the cells.
      const int window = i < 6 * rows && j < 8 * columns ? 8 * (i / rows) + j / columns : 48;
      gather_group(s, samples, i + reach.row_pairs, (j + reach.blocks - 1) * s.block(),
                   statistics.rgb_means_sub_windows[static_cast<size_t>(window)], statistics);
    }
  }
}

}  // namespace

void gather(const Settings& s, const Correction& samples, Statistics& statistics) {
  if (!s.mean_collection) return;
  if (is_single_pass(s)) {
    gather_whole_frame(s, samples, statistics);
  } else {
    gather_sub_windows(s, samples, statistics);
  }
}

uint32_t chain_stats_scale(const Settings& s) {
  // With 0, normalise clears the window records and both counts.
  if (s.quality == 13) return 0;
  if (s.quality == 3 || s.quality == 12) return 1024;

  const Reach reach = reach_of(s);
  const int width = s.width - reach.columns * (s.path == Path::sse2 ? 2 : 1);
  const int height = s.height - reach.rows;
  if (width <= 0 || height <= 0 || width * height / 4 == 0) return 1024;
  // For 640x480 at quality 0 on P3 without the median filter, 608 * 468 / 4 = 71136, and 640 * 480
  // * 256 / 71136 gives 1105. A chain that left nothing out would get 1024.
  return static_cast<uint32_t>(s.width * s.height * 256 / (width * height / 4));
}

Triple sub_window_norm(const Settings& s) {
  // For 640x480 on P3 this is 2 * 8 * 10 * 40 = 6400, so red and blue get 1048576 / 1600 = 655 and
  // green 327. A count other than 0 is at least 16, so the quotients below never divide by 0.
  const uint32_t pixels = static_cast<uint32_t>(2 * s.block() * window_blocks(s) * window_row_pairs(s));
  if (pixels == 0) return {0, 0, 0};
  return {(1u << 20) / (pixels / 4), (1u << 20) / (pixels / 2), (1u << 20) / (pixels / 4)};
}

void normalise(const Settings& s, uint32_t chain_stats_scale, Statistics& statistics) {
  const auto mean = [](uint64_t sum, uint64_t samples) {
    return samples == 0 ? 0 : static_cast<uint32_t>((sum * 256 + samples / 2) / samples);
  };
  const Triple norm = sub_window_norm(s);
  const uint32_t pixels = static_cast<uint32_t>(s.width * s.height);

  for (size_t colour = 0; colour < 3; ++colour) {
    uint64_t whole_frame = statistics.rgb_means_whole_frame[colour];
    uint32_t windows = 0;
    for (size_t i = 0; i < 49; ++i) {
      uint32_t& record = statistics.rgb_means_sub_windows[i][colour];
      // A sum of 1000 at scale 1105 becomes 4316, and with the norm 655 the record becomes 655 *
      // 4316 >> 12 = 690. The norm holds 20 fractional bits, so the 8 that remain make it a mean
      // times 256.
      const uint64_t scaled = (uint64_t{record} * chain_stats_scale) >> 8;
      whole_frame += scaled;
      record = static_cast<uint32_t>(norm[colour] * scaled) >> 12;
      if (i < 48) windows += record;
    }
    // 341 / 16384 is a little less than 1 / 48: 48 windows of 690 give 689.
    statistics.rgb_means_all_sub_windows[colour] = (windows * 341) >> 14;

    const bool green = colour == 1;  // twice in every cell
    statistics.rgb_means_whole_frame[colour] = mean(whole_frame, green ? pixels / 2 : pixels / 4);
    for (auto [sums, cells] : {std::pair{&statistics.qAE_rgb_means_whole_frame, statistics.n_qAE_2x2_whole_frame},
                               std::pair{&statistics.qual_rgb_means_whole_frame, statistics.n_qual_2x2_whole_frame}}) {
      (*sums)[colour] = mean((*sums)[colour], green ? 2 * cells : cells);
    }
  }
  // Both counts are scaled only now, because the loop above divides by the raw ones.
  for (uint32_t* count : {&statistics.n_qAE_2x2_whole_frame, &statistics.n_qual_2x2_whole_frame}) {
    *count = static_cast<uint32_t>((uint64_t{chain_stats_scale} * *count) >> 8);
  }
}

// Windows 19, 20, 27 and 28 are columns 3 and 4 of rows 2 and 3, the middle of the grid.
Triple means_4pts(const Settings& s, const Statistics& statistics) {
  if (s.quality == 3) return statistics.rgb_means_whole_frame;
  const auto& windows = statistics.rgb_means_sub_windows;
  Triple means{};
  for (size_t colour = 0; colour < 3; ++colour)
    means[colour] = (windows[19][colour] + windows[20][colour] + windows[27][colour] + windows[28][colour]) >> 2;
  return means;
}

Triple means_central(const Settings& s, const Statistics& statistics, uint32_t centre_weight) {
  if (s.quality == 3) return statistics.rgb_means_whole_frame;
  const auto& windows = statistics.rgb_means_sub_windows;
  Triple means{};
  for (size_t colour = 0; colour < 3; ++colour) {
    const uint32_t centre = windows[19][colour] + windows[20][colour] + windows[27][colour] + windows[28][colour];
    uint32_t inner = 0;  // all but the outermost windows
    for (size_t row = 1; row <= 4; ++row) {
      for (size_t column = 1; column <= 6; ++column) inner += windows[8 * row + column][colour];
    }
    // The weights are 4 * centre_weight for the centre, 20 for the rest of the 24 inner windows
    // and 48 for the mean of all windows, hence the divisor 4 * centre_weight + 68.
    const uint32_t sum = centre_weight * centre + (inner - centre) + 48 * statistics.rgb_means_all_sub_windows[colour];
    means[colour] = sum / (4 * centre_weight + 68);
  }
  return means;
}

}  // namespace model
