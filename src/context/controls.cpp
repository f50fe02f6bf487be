/*
 * Holds the plain controls of a context, for which nothing has to be computed after a change, and
 * the reset of all controls. Macros make a getter and a setter for each numeric control, in two
 * kinds: one drops a value outside the limits, the other keeps it for the getter but out of force.
 * The remaining functions are switches, the sensor type and three gains without limits.
 * ppl_reset_all_controls calls the separate resets one after another, so a new control needs its
 * own call there.
 */
#include "context/setting.h"

using ppl::is_within;
using ppl::store;

// A value outside the limits is not stored.
#define CONTROL(name, least, most, standard)                         \
  int32_t ppl_##name(ppl_context* ctx) { return ctx->name; }         \
  uint8_t ppl_set_##name(ppl_context* ctx, int32_t value) {          \
    return is_within(value, least, most) && store(ctx->name, value); \
  }                                                                  \
  void ppl_reset_##name(ppl_context* ctx) { ctx->name = standard; }

// clang-format off
//      name                                least       most  default
CONTROL(quality,                                0,        14,       3)
CONTROL(edge_threshold,                         0,      1530,     100)
CONTROL(edge_threshold2,                        0,      1530,    1530)
CONTROL(nf88_edge_enhance_factor,               0,       256,      32)
CONTROL(CFA_T0_threshold,                       0,       255,      10)
CONTROL(CFA_T1_threshold,                       0,        63,      15)
CONTROL(intl_3T_threshold,                      0,       765,      50)
CONTROL(noise_filter_G_12T_threshold,           0,      3060,      60)
CONTROL(noise_filter_R_8T_threshold,            0,      2040,      40)
CONTROL(noise_filter_B_8T_threshold,            0,      2040,      40)
CONTROL(sensor_matrix_index_upper_bound, INT32_MIN, INT32_MAX,      12)
// clang-format on

uint8_t ppl_mean_collection(ppl_context* ctx) { return ctx->mean_collection; }
// `on` is passed as it came, without being turned into 0 or 1 here.
uint8_t ppl_set_mean_collection(ppl_context* ctx, uint8_t on) { return store(ctx->mean_collection, on); }
void ppl_reset_mean_collection(ppl_context* ctx) { ctx->mean_collection = 1; }

uint8_t ppl_P3_only(ppl_context* ctx) { return ctx->P3_only; }
uint8_t ppl_set_P3_only(ppl_context* ctx, uint8_t on) { return store(ctx->P3_only, on); }
void ppl_reset_P3_only(ppl_context* ctx) { ctx->P3_only = 0; }

uint8_t ppl_h_mirror(ppl_context* ctx) { return ctx->h_mirror; }
uint8_t ppl_v_mirror(ppl_context* ctx) { return ctx->v_mirror; }
uint8_t ppl_set_h_mirror(ppl_context* ctx, uint8_t on) { return store(ctx->h_mirror, on); }
uint8_t ppl_set_v_mirror(ppl_context* ctx, uint8_t on) { return store(ctx->v_mirror, on); }
// Both directions are reset together, though each has its own setter.
void ppl_reset_mirrors(ppl_context* ctx) { ctx->h_mirror = ctx->v_mirror = 0; }

uint32_t ppl_sensor_type(ppl_context* ctx) { return ctx->sensor_type; }
// Accepts four codes and nothing else. Zero, which a cleared context holds, is not among them, so
// a caller cannot return to that state through this setter.
uint8_t ppl_set_sensor_type(ppl_context* ctx, uint32_t code) {
  const bool known = code == 0x5754 || code == 0x5948 || code == 0x42564F || code == 0x7544F4D;
  // The test stands before the store, so an unknown code leaves the earlier one in place.
  return known && store(ctx->sensor_type, code);
}

// A value outside the limits is stored, but not in force.
#define MEDIUM_FILTER_CONTROL(name, least, most)                   \
  int32_t ppl_##name(ppl_context* ctx) { return ctx->name.value; } \
  uint8_t ppl_set_##name(ppl_context* ctx, int32_t value) { return store({{ctx->name, value}}, least, most); }

// clang-format off
//                    name                                               least   most
MEDIUM_FILTER_CONTROL(medium_filter_diff_threshold,                     -32768, 32767)
MEDIUM_FILTER_CONTROL(medium_filter_hot_pixel_threshold,                -32768, 32767)
MEDIUM_FILTER_CONTROL(medium_filter_dead_pixel_threshold,               -32768, 32767)
MEDIUM_FILTER_CONTROL(nf88_medium_filter_hot_pixel_threshold_percentage,  -65536, 65535)
MEDIUM_FILTER_CONTROL(nf88_medium_filter_dead_pixel_threshold_percentage, -65536, 65535)
// clang-format on

uint8_t ppl_medium_filter_enabled(ppl_context* ctx) { return ctx->medium_filter_enabled; }
// The type is named because the literal is an int and the field a uint8_t. Switching the filter on
// or off does not touch its thresholds.
uint8_t ppl_enable_medium_filter(ppl_context* ctx) { return store<uint8_t>(ctx->medium_filter_enabled, 1); }
uint8_t ppl_disable_medium_filter(ppl_context* ctx) { return store<uint8_t>(ctx->medium_filter_enabled, 0); }
// Switches the filter off and still sets the thresholds, so that a later ppl_enable_medium_filter
// starts from these values.
void ppl_reset_medium_filter(ppl_context* ctx) {
  ppl_disable_medium_filter(ctx);
  // The thresholds have two copies each, as set and as in force. Going through the setters renews
  // both, since these values are inside the limits; writing `value` alone would leave the old
  // threshold in force.
  ppl_set_medium_filter_diff_threshold(ctx, 24);
  ppl_set_medium_filter_hot_pixel_threshold(ctx, 240);
  ppl_set_medium_filter_dead_pixel_threshold(ctx, 16);
  ppl_set_nf88_medium_filter_hot_pixel_threshold_percentage(ctx, 80);
  ppl_set_nf88_medium_filter_dead_pixel_threshold_percentage(ctx, 48);
}

int32_t ppl_nf88_quals_r_gain(ppl_context* ctx) { return ctx->nf88_quals_r_gain; }
int32_t ppl_nf88_quals_g_gain(ppl_context* ctx) { return ctx->nf88_quals_g_gain; }
int32_t ppl_nf88_quals_b_gain(ppl_context* ctx) { return ctx->nf88_quals_b_gain; }

// They report a refusal although they store every value. Callers may rely on it.
uint8_t ppl_set_quals_rgb_gain(ppl_context* ctx, int32_t r, int32_t g, int32_t b) {
  // There is no check and no second copy: a negative or huge gain is kept as given and read back
  // by the getters.
  ctx->nf88_quals_r_gain = r;
  ctx->nf88_quals_g_gain = g;
  ctx->nf88_quals_b_gain = b;
  return 0;
}
// Passes the other two gains on from the context, so they are written back unchanged. The result
// is that of ppl_set_quals_rgb_gain, 0, and says nothing about whether the gain was stored.
uint8_t ppl_set_quals_r_gain(ppl_context* ctx, int32_t gain) {
  return ppl_set_quals_rgb_gain(ctx, gain, ctx->nf88_quals_g_gain, ctx->nf88_quals_b_gain);
}
uint8_t ppl_set_quals_g_gain(ppl_context* ctx, int32_t gain) {
  return ppl_set_quals_rgb_gain(ctx, ctx->nf88_quals_r_gain, gain, ctx->nf88_quals_b_gain);
}
uint8_t ppl_set_quals_b_gain(ppl_context* ctx, int32_t gain) {
  return ppl_set_quals_rgb_gain(ctx, ctx->nf88_quals_r_gain, ctx->nf88_quals_g_gain, gain);
}
// Drops the 0 that the setter returns; the three gains are stored all the same.
void ppl_reset_quals_rgb_gain(ppl_context* ctx) { ppl_set_quals_rgb_gain(ctx, 256, 256, 256); }

// Has no call for the sensor type or the input size, so both outlive a reset.
void ppl_reset_all_controls(ppl_context* ctx) {
  // Without decimation and black lines the picture has the size of the input. The output size is
  // computed anew only if one of the three values differs from 0.
  ppl_reset_decimation(ctx);
  ppl_reset_quality(ctx);
  ppl_reset_mirrors(ctx);
  ppl_reset_P3_only(ctx);
  // This call and the next two each rebuild the correction tables, the first time still with the
  // former gains and offsets. Only after the third do the tables agree with all three resets.
  ppl_reset_optical_black_b_gb_gr_r(ctx);
  ppl_reset_rgb_gain(ctx);
  ppl_reset_rgb_delta(ctx);
  ppl_reset_quals_rgb_gain(ctx);
  ppl_reset_medium_filter(ctx);
  ppl_reset_edge_threshold(ctx);
  ppl_reset_edge_threshold2(ctx);
  ppl_reset_nf88_edge_enhance_factor(ctx);
  ppl_reset_CFA_T0_threshold(ctx);
  ppl_reset_CFA_T1_threshold(ctx);
  ppl_reset_intl_3T_threshold(ctx);
  ppl_reset_noise_filter_G_12T_threshold(ctx);
  ppl_reset_noise_filter_R_8T_threshold(ctx);
  ppl_reset_noise_filter_B_8T_threshold(ctx);
  // Rebuilds the colour matrices with the saturation and hue that the context still holds;
  // ppl_reset_sat_hue below builds them again from the standard values.
  ppl_reset_sensor_matrix(ctx);
  ppl_reset_sensor_matrix_index_upper_bound(ctx);
  ppl_reset_sat_hue(ctx);
  ppl_reset_contrast(ctx);
  ppl_reset_gamma(ctx);
  ppl_reset_rgb_dekneel_table(ctx);
  ppl_reset_mean_collection(ctx);
  ppl_reset_qual_min_max(ctx);
  ppl_reset_qAE_min_max(ctx);
}
