/*
 * Folds black level, gain, offset and gamma into one lookup table for each site of the Bayer cell,
 * once for colour and once for grey. Every setter here stores first and then calls
 * update_correction, which reads only the values in force and the gamma tables. After a refused
 * value the rebuild therefore gives the same tables as before. Code that changes rgb_gamma_table
 * or yuv_contrast_gamma_table has to call update_correction as well, since the results are copied
 * into `correction`.
 */
#include "context/correction.h"

#include <algorithm>

#include "context/setting.h"

namespace {

using ppl::NewValue;

uint8_t set_gains(ppl_context& ctx, std::initializer_list<NewValue> gains) {
  // The result is kept in a variable because the rebuild has to come after the store and before
  // the return.
  const uint8_t accepted = ppl::store(gains, 0, 2047);
  ppl::update_correction(ctx);
  return accepted;
}

uint8_t set_deltas(ppl_context& ctx, std::initializer_list<NewValue> deltas) {
  const uint8_t accepted = ppl::store(deltas, -32768, 32767);
  ppl::update_correction(ctx);
  return accepted;
}

}  // namespace

void ppl::update_correction(ppl_context& context) {
  const std::array<uint32_t, 4>& black_levels = context.optical_black_b_gb_gr_r.in_force;
  const int32_t r_gain = context.nf88_r_gain.in_force, g_gain = context.nf88_g_gain.in_force,
                b_gain = context.nf88_b_gain.in_force;
  const int32_t r_delta = context.r_delta.in_force, g_delta = context.g_delta.in_force,
                b_delta = context.b_delta.in_force;
  // In the order of Site, by which both arrays are indexed; the two green sites share one gain and
  // one offset.
  const int32_t gains[] = {b_gain, g_gain, g_gain, r_gain};
  const int32_t deltas[] = {b_delta, g_delta, g_delta, r_delta};

  for (const int site : {site_b, site_gb, site_gr, site_r}) {
    for (int sample = 0; sample < 256; ++sample) {
      // The cast keeps the subtraction signed. Unsigned, a sample of 10 at a black level of 16
      // would wrap to a huge number instead of stopping at 0.
      const int32_t above_black = std::max(sample - static_cast<int32_t>(black_levels[site]), 0);
      // A gain of 256 is 1.0. Its lowest three bits are dropped, so 256 to 263 act alike. Sample
      // 100, black level 16, gain 384 and offset -6 give 84 * 48 >> 5 = 126, then 120.
      const int32_t corrected = ((above_black * (gains[site] >> 3)) >> 5) + deltas[site];
      // The level is an index into tables of 256 entries, and offsets may push it far outside
      // them.
      const uint8_t level = static_cast<uint8_t>(std::clamp(corrected, 0, 255));
      context.correction.colour[site][sample] = context.rgb_gamma_table[level];
      context.correction.grey[site][sample] = context.yuv_contrast_gamma_table[level];
    }
  }
}

void ppl_optical_black_b_gb_gr_r(ppl_context* ctx, uint32_t* b, uint32_t* gb, uint32_t* gr, uint32_t* r) {
  const std::array<uint32_t, 4>& levels = ctx->optical_black_b_gb_gr_r.value;
  *b = levels[ppl::site_b];
  *gb = levels[ppl::site_gb];
  *gr = levels[ppl::site_gr];
  *r = levels[ppl::site_r];
}
uint8_t ppl_set_optical_black_b_gb_gr_r(ppl_context* ctx, uint32_t b, uint32_t gb, uint32_t gr, uint32_t r) {
  // The four levels are accepted together: a single one above 255 keeps the whole set out of
  // force.
  const uint8_t accepted = ppl::store(ctx->optical_black_b_gb_gr_r, {b, gb, gr, r}, std::max({b, gb, gr, r}) <= 255);
  ppl::update_correction(*ctx);
  return accepted;
}
void ppl_reset_optical_black_b_gb_gr_r(ppl_context* ctx) { ppl_set_optical_black_b_gb_gr_r(ctx, 0, 0, 0, 0); }

// Shows the gain last set, even one that is not in force.
int32_t ppl_nf88_r_gain(ppl_context* ctx) { return ctx->nf88_r_gain.value; }
int32_t ppl_nf88_g_gain(ppl_context* ctx) { return ctx->nf88_g_gain.value; }
int32_t ppl_nf88_b_gain(ppl_context* ctx) { return ctx->nf88_b_gain.value; }
uint8_t ppl_set_r_gain(ppl_context* ctx, int32_t gain) { return set_gains(*ctx, {{ctx->nf88_r_gain, gain}}); }
uint8_t ppl_set_g_gain(ppl_context* ctx, int32_t gain) { return set_gains(*ctx, {{ctx->nf88_g_gain, gain}}); }
uint8_t ppl_set_b_gain(ppl_context* ctx, int32_t gain) { return set_gains(*ctx, {{ctx->nf88_b_gain, gain}}); }
uint8_t ppl_set_rgb_gain(ppl_context* ctx, int32_t r, int32_t g, int32_t b) {
  // One list for three gains means one rebuild of the tables instead of three.
  return set_gains(*ctx, {{ctx->nf88_r_gain, r}, {ctx->nf88_g_gain, g}, {ctx->nf88_b_gain, b}});
}
void ppl_reset_rgb_gain(ppl_context* ctx) { ppl_set_rgb_gain(ctx, 256, 256, 256); }

int32_t ppl_r_delta(ppl_context* ctx) { return ctx->r_delta.value; }
int32_t ppl_g_delta(ppl_context* ctx) { return ctx->g_delta.value; }
int32_t ppl_b_delta(ppl_context* ctx) { return ctx->b_delta.value; }
// The offset is added after the gain, so it is in steps of the output level and is not multiplied.
uint8_t ppl_set_r_delta(ppl_context* ctx, int32_t delta) { return set_deltas(*ctx, {{ctx->r_delta, delta}}); }
uint8_t ppl_set_g_delta(ppl_context* ctx, int32_t delta) { return set_deltas(*ctx, {{ctx->g_delta, delta}}); }
uint8_t ppl_set_b_delta(ppl_context* ctx, int32_t delta) { return set_deltas(*ctx, {{ctx->b_delta, delta}}); }
uint8_t ppl_set_rgb_delta(ppl_context* ctx, int32_t r, int32_t g, int32_t b) {
  return set_deltas(*ctx, {{ctx->r_delta, r}, {ctx->g_delta, g}, {ctx->b_delta, b}});
}
void ppl_reset_rgb_delta(ppl_context* ctx) { ppl_set_rgb_delta(ctx, 0, 0, 0); }
