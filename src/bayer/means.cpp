#include "bayer/means.h"

namespace ppl {
namespace {

/// 2^20 divided by the samples of each colour in a sub-window; 0 where the frame is too small to have any.
Triple sub_window_norm(const ppl_context& context, int block) {
  const uint32_t columns = context.width / block / sub_window_columns * block;
  const uint32_t rows = context.height / 2 / sub_window_rows * 2;
  const uint32_t pixels = columns * rows;
  if (pixels == 0) return {0, 0, 0};
  const uint32_t one = 1 << 20;
  return {one / (pixels / 4), one / (pixels / 2), one / (pixels / 4)};
}

/// The mean times 256. No sum reaches 2^30, however much its scale makes of it, and no remainder 2^20. So 32 bits do in
/// two steps, while 32-bit compilers call a function for a quotient of 64 bits, which a kernel lacks.
uint32_t rounded_mean(uint32_t sum, uint32_t samples) {
  return sum / samples * 256 + (sum % samples * 256 + samples / 2) / samples;
}

/// Red, green and blue samples of a number of cells.
Triple samples_in(uint32_t cells) { return {cells, 2 * cells, cells}; }

void finish_cells(Triple& means, uint32_t& cells, uint32_t scale) {
  if (cells == 0) return;
  const Triple samples = samples_in(cells);
  for (int colour = 0; colour < 3; ++colour) means[colour] = rounded_mean(means[colour], samples[colour]);
  cells = cells * scale >> 8;
}

}  // namespace

void ppl_stats_post_pass(ppl_context& context, uint32_t scale, int block) {
  Statistics& s = context.statistics;
  const Triple norm = sub_window_norm(context, block);
  const uint32_t pixels = context.width * context.height;
  const Triple samples{pixels / 4, pixels / 2, pixels / 4};

  for (int colour = 0; colour < 3; ++colour) {
    uint32_t whole_frame = s.rgb_means_whole_frame[colour];
    uint32_t all_windows = 0;
    for (int window = 0; window <= sub_windows; ++window) {
      uint32_t& record = s.rgb_means_sub_windows[window][colour];
      const uint64_t scaled = static_cast<uint64_t>(record) * scale >> 8;
      whole_frame += static_cast<uint32_t>(scaled);
      // The product keeps its low 32 bits: what lies outside the windows can exceed them, as can the windows of frames
      // with fewer than 24 rows.
      record = static_cast<uint32_t>(norm[colour] * scaled) >> 12;
      if (window < sub_windows) all_windows += record;
    }
    s.rgb_means_all_sub_windows[colour] = all_windows * 341 >> 14;  // a 48th
    s.rgb_means_whole_frame[colour] = rounded_mean(whole_frame, samples[colour]);
  }
  finish_cells(s.qAE_rgb_means_whole_frame, s.n_qAE_2x2_whole_frame, scale);
  finish_cells(s.qual_rgb_means_whole_frame, s.n_qual_2x2_whole_frame, scale);
}

}  // namespace ppl
