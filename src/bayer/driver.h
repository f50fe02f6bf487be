#pragma once

#include <cstdint>

#include "bayer/chains.h"
#include "bayer/coverage.h"
#include "bayer/frame.h"
#include "bayer/means.h"
#include "bayer/picture.h"
#include "bayer/raw_samples.h"
#include "bayer/statistics.h"
#include "output/format.h"

/// What surrounds the chains: which of them runs, on what, and what a frame leaves in the context.
namespace ppl {

/// Qualities 3 and 13 work on single cells. Their pictures differ from the others' in which chroma they show and in how
/// they grow.
inline bool works_on_cells(int quality) { return quality == 3 || quality == 13; }

/// The rows of the chain whose chroma the picture shows.
inline RowPattern chroma_rows(const ppl_context& context, Format format) {
  const RowPattern shown = shown_rows(context.decimation);
  if (is_packed(format)) return shown;
  const bool from_second_row = context.decimation > 0 && !works_on_cells(context.quality);
  return {from_second_row ? shown.step : 0, 2 * shown.step};
}

inline Growth growth(const ppl_context& context, Format format) {
  if (!works_on_cells(context.quality)) return {Between::before, Between::repeat, false};
  // The row that stands twice is always the lowest in memory.
  const bool bottom_up = is_rgb(format) != (context.v_mirror != 0);
  const Between between = is_packed(format) ? Between::after : Between::before;
  return {between, between, bottom_up};
}

template <class P>
void run_chain(ppl_context& context, uint8_t* source, uint8_t* destination, Format format) {
  const int quality = context.quality;
  const int width = context.width / 2 * 2;
  const int height = context.height / 2 * 2;
  const bool median = context.medium_filter_enabled && quality <= 2;
  const auto& correction = quality == 13 ? context.correction.grey : context.correction.colour;
  const Coverage coverage = coverage_of(quality, median);

  Workspace workspace = Workspace::for_path<P>(context);
  StatisticsCollector<P> statistics(context, coverage, width, height);
  CorrectedRows<P> samples(context, workspace, source, width, height, correction, statistics);
  Frame<P> frame{context, workspace, samples, width, height, chroma_rows(context, format)};
  Mosaic<P> mosaic(frame, median);

  const Growth how = growth(context, format);
  // A function of its own for each quality: one for all would take the stack of all, and kernels have little.
  const auto draw = [&](auto&& stage) __attribute__((noinline)) {
    if constexpr (requires { stage.colours(0); }) {
      draw_rgb<P>(stage, destination, format, how);
    } else if (is_packed(format)) {
      draw_packed<P>(stage, destination, format, how);
    } else {
      draw_i420<P>(stage, destination, how);
    }
    return true;
  };
  const bool exists =
      is_rgb(format) ? run_rgb_chain(quality, format, mosaic, draw) : run_yuv_chain(quality, format, mosaic, draw);
  if (!exists) return;
  mosaic.finish();
  const uint32_t scale = chain_stats_scale(coverage, context.width, context.height, P::visible_block);
  ppl_stats_post_pass(context, scale, P::visible_block);
}

/// The frame driver: a raw frame of the size that the context holds becomes a picture, and its statistics are gathered.
/// False for the raw samples that two qualities show.
template <class P>
bool process_frame(ppl_context& context, uint8_t* source, uint8_t* destination, Format format) {
  const bool shows_raw_samples = context.quality == 4 || context.quality == 9;
  if (shows_raw_samples) {
    draw_raw_samples(context, source, destination, format);
    int32_t& place = context.fallback_anim[P::visible_block == 8 ? 0 : 1];
    uint8_t* const v_plane = destination + context.out_pixels + context.out_pixels_div4;
    if (format == Format::i420) draw_moving_block(context, v_plane, P::visible_block, place);
  } else {
    run_chain<P>(context, source, destination, format);
    P::finish();
  }
  ++context.n_frame;
  return !shows_raw_samples;
}

}  // namespace ppl
