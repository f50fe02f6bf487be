/*
 * Reads colour means, histograms and counts out of a context, largely as pointers into the context
 * itself, so the numbers behind them change when the context does. The centre-weighted means are
 * worked out from the sub-windows at each call and left in static memory, so a caller has to copy
 * them before the same accessor runs again. Where the quality has no sub-windows, these accessors
 * return the mean of the whole frame instead.
 */
#include "context/context.h"

namespace {

using ppl::Triple;

// One result for each accessor, shared by all contexts.
Triple ppl_means_4pts_result;
Triple ppl_means_central4_result;
Triple ppl_means_central8_result;
Triple ppl_means_central16_result;

/// It has no sub-windows. Quality 13 has none either, but there the means of the centre are 0.
constexpr int quality_of_whole_frames = 3;

/// Sum over a rectangle of windows.
uint32_t sum(const ppl_context& ctx, int colour, int first_row, int last_row, int first_column, int last_column) {
  uint32_t total = 0;
  // Both ends belong to the rectangle: rows 2 to 3 and columns 3 to 4 make four windows.
  for (int row = first_row; row <= last_row; ++row) {
    for (int column = first_column; column <= last_column; ++column) {
      total += ctx.statistics.rgb_means_sub_windows[row * ppl::sub_window_columns + column][colour];
    }
  }
  return total;
}

uint32_t sum_of_centre(const ppl_context& ctx, int colour) { return sum(ctx, colour, 2, 3, 3, 4); }

/// The mean over all windows, where a central one counts `centre_weight` times and those around the centre twice.
const uint32_t* ppl_rgb_means_central_weighted(ppl_context& ctx, uint32_t centre_weight, Triple& result) {
  // Here the pointer leads into the context, and `result` keeps what an earlier call left in it.
  if (ctx.quality == quality_of_whole_frames) return ctx.statistics.rgb_means_whole_frame.data();
  for (int colour = 0; colour < 3; ++colour) {
    const uint32_t centre = sum_of_centre(ctx, colour);
    // Rows 1 to 4 and columns 1 to 6 are 24 windows; without the four of the centre 20 remain,
    // hence the 20 in the divisor.
    const uint32_t ring = sum(ctx, colour, 1, 4, 1, 6) - centre;
    // The mean times the number of windows stands for their sum, in which each window counts once.
    // The ring is added once more, the centre `centre_weight - 1` times more. With weight 4 the
    // divisor is 3 * 4 + 20 + the number of windows.
    const uint32_t all = ppl::sub_windows * ctx.statistics.rgb_means_all_sub_windows[colour];
    result[colour] = ((centre_weight - 1) * centre + ring + all) / ((centre_weight - 1) * 4 + 20 + ppl::sub_windows);
  }
  return result.data();
}

}  // namespace

const uint32_t* ppl_rgb_means_whole_frame_4pts(ppl_context* ctx) {
  if (ctx->quality == quality_of_whole_frames) return ctx->statistics.rgb_means_whole_frame.data();
  for (int colour = 0; colour < 3; ++colour) ppl_means_4pts_result[colour] = sum_of_centre(*ctx, colour) / 4;
  return ppl_means_4pts_result.data();
}
const uint32_t* ppl_rgb_means_whole_frame_central4(ppl_context* ctx) {
  return ppl_rgb_means_central_weighted(*ctx, 4, ppl_means_central4_result);
}
const uint32_t* ppl_rgb_means_whole_frame_central8(ppl_context* ctx) {
  return ppl_rgb_means_central_weighted(*ctx, 8, ppl_means_central8_result);
}
const uint32_t* ppl_rgb_means_whole_frame_central16(ppl_context* ctx) {
  return ppl_rgb_means_central_weighted(*ctx, 16, ppl_means_central16_result);
}

// The grid is the same for every context. Both pointers are written without a test, so neither may
// be null.
int32_t ppl_n_sub_windows(ppl_context*, int32_t* columns, int32_t* rows) {
  *columns = ppl::sub_window_columns;
  *rows = ppl::sub_window_rows;
  return ppl::sub_windows;
}
const uint32_t* ppl_rgb_means_sub_windows(ppl_context* ctx) {
  return ctx->statistics.rgb_means_sub_windows.front().data();
}
// This mean is the last element of the array that also holds the windows.
const uint32_t* ppl_rgb_means_outside_all_sub_windows(ppl_context* ctx) {
  return ctx->statistics.rgb_means_sub_windows.back().data();
}
const uint32_t* ppl_rgb_means_all_sub_windows(ppl_context* ctx) {
  return ctx->statistics.rgb_means_all_sub_windows.data();
}
const uint32_t* ppl_rgb_means_whole_frame(ppl_context* ctx) { return ctx->statistics.rgb_means_whole_frame.data(); }

const uint32_t* ppl_qAE_rgb_means_whole_frame(ppl_context* ctx) {
  return ctx->statistics.qAE_rgb_means_whole_frame.data();
}
uint32_t ppl_n_qAE_2x2_whole_frame(ppl_context* ctx) { return ctx->statistics.n_qAE_2x2_whole_frame; }
const uint32_t* ppl_qual_rgb_means_whole_frame(ppl_context* ctx) {
  return ctx->statistics.qual_rgb_means_whole_frame.data();
}
uint32_t ppl_n_qual_2x2_whole_frame(ppl_context* ctx) { return ctx->statistics.n_qual_2x2_whole_frame; }

const uint32_t* ppl_r_histogram(ppl_context* ctx) { return ctx->statistics.r_histogram.data(); }
const uint32_t* ppl_g_histogram(ppl_context* ctx) { return ctx->statistics.g_histogram.data(); }
const uint32_t* ppl_b_histogram(ppl_context* ctx) { return ctx->statistics.b_histogram.data(); }

uint32_t ppl_n_frame(ppl_context* ctx) { return ctx->n_frame; }
