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

/// What the statistics of a quality cover, or null if the format lacks the quality.
inline const Coverage* coverage_of(int quality, bool median, Format format) {
  switch (quality) {
    case 0: return median ? &coverage_q0_median : &coverage_q0;
    case 1: return median ? &coverage_q1_median : &coverage_q1;
    case 2: return median ? &coverage_q2_median : &coverage_q2;
    case 3: return &coverage_q3;
    case 10: return &coverage_q10;
    case 11: return &coverage_q11;
    case 12: return &coverage_q12;
    case 13: return format == Format::i420 || format == Format::rgb24 ? &coverage_q13 : nullptr;
    case 14: return is_rgb(format) ? nullptr : &coverage_q14;
    default: return nullptr;
  }
}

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
void run_chain(ppl_context& context, uint8_t* source, uint8_t* destination, Format format, const Coverage& coverage,
               bool median) {
  Workspace workspace(context);
  Frame<P> frame{context, workspace, context.width / 2 * 2, context.height / 2 * 2, chroma_rows(context, format)};
  StatisticsCollector<P> statistics(context, coverage, frame.width, frame.height);
  const auto& correction = context.quality == 13 ? context.correction.grey : context.correction.colour;
  Mosaic<P> mosaic(frame, source, correction, statistics, median);

  const Growth how = growth(context, format);
  if (is_rgb(format)) {
    run_rgb_chain(context.quality, mosaic, [&](auto stage) { draw_rgb<P>(stage, destination, format, how); });
  } else if (is_packed(format)) {
    run_yuv_chain(context.quality, mosaic, [&](auto stage) { draw_packed<P>(stage, destination, format, how); });
  } else {
    run_yuv_chain(context.quality, mosaic, [&](auto stage) { draw_i420<P>(stage, destination, how); });
  }
  mosaic.finish();
  P::finish();
  ppl_stats_post_pass(context, chain_stats_scale(coverage, context.width, context.height, P::block), P::block);
}

/// The frame driver: a raw frame of the size that the context holds becomes a picture, and its statistics are gathered.
/// False for the grey picture of a quality that has no chain.
template <class P>
bool process_frame(ppl_context& context, uint8_t* source, uint8_t* destination, Format format) {
  const int quality = context.quality;
  const bool median = context.medium_filter_enabled && quality <= 2;
  const bool has_no_chain = quality == 4 || quality == 9;
  if (has_no_chain) {
    draw_raw_samples(context, source, destination, format);
    int32_t& place = context.fallback_anim[P::block == 8 ? 0 : 1];
    if (format == Format::i420)
      draw_moving_block(context, destination + context.out_pixels + context.out_pixels_div4, P::block, place);
  } else if (const Coverage* const coverage = coverage_of(quality, median, format)) {
    run_chain<P>(context, source, destination, format, *coverage, median);
  }
  ++context.n_frame;
  return !has_no_chain;
}

}  // namespace ppl
