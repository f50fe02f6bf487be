/*
 * Runs the controls of a context through their limits and checks what is stored, what is reported
 * and what frames will use. Tables of function pointers let one loop treat many controls alike:
 * new value, refused value, reset. Some controls ignore a refused value altogether, while others
 * report it from their getter and keep the last accepted one in force, which the tests read from
 * the context's fields. The last test compares a reset context with a new one byte by byte.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <string_view>

#include "context/context.h"

namespace {

using Get = int32_t (*)(ppl_context*);
using Set = uint8_t (*)(ppl_context*, int32_t);
using Reset = void (*)(ppl_context*);
using SetWindow = uint8_t (*)(ppl_context*, int32_t, int32_t);

class Controls : public testing::Test {
 protected:
  ~Controls() override { DriverEntry(nullptr, nullptr); }
  ppl_context* const ctx_ = ppl_init();
};

// The limits are inclusive, and `standard` is the value of a new context as well as that after a
// reset.
struct Control {
  const char* name;
  Get get;
  Set set;
  Reset reset;
  int32_t least, most, standard;
};
// The getter, setter and reset are found by their names, so a control fits this macro only if it
// has all three in this pattern.
#define CONTROL(name, least, most, standard) \
  { #name, ppl_##name, ppl_set_##name, ppl_reset_##name, least, most, standard }

const Control controls[] = {
    CONTROL(quality, 0, 14, 3),
    CONTROL(edge_threshold, 0, 1530, 100),
    CONTROL(edge_threshold2, 0, 1530, 1530),
    CONTROL(nf88_edge_enhance_factor, 0, 256, 32),
    CONTROL(CFA_T0_threshold, 0, 255, 10),
    CONTROL(CFA_T1_threshold, 0, 63, 15),
    CONTROL(intl_3T_threshold, 0, 765, 50),
    CONTROL(noise_filter_G_12T_threshold, 0, 3060, 60),
    CONTROL(noise_filter_R_8T_threshold, 0, 2040, 40),
    CONTROL(noise_filter_B_8T_threshold, 0, 2040, 40),
    CONTROL(sensor_matrix_index_upper_bound, INT32_MIN, INT32_MAX, 12),
};

TEST_F(Controls, RefusedValuesAreNotStored) {
  for (const Control& c : controls) {
    SCOPED_TRACE(c.name);
    EXPECT_EQ(c.get(ctx_), c.standard);
    EXPECT_TRUE(c.set(ctx_, c.most));
    EXPECT_EQ(c.get(ctx_), c.most);
    EXPECT_TRUE(c.set(ctx_, c.least));
    // A control that accepts the whole range has no value to refuse, and `least - 1` would
    // overflow.
    if (c.least != INT32_MIN) {
      EXPECT_FALSE(c.set(ctx_, c.least - 1));
      EXPECT_FALSE(c.set(ctx_, c.most + 1));
    }
    // The last accepted value was the lower limit, so a refused value that was stored or cut to
    // the upper limit would show.
    EXPECT_EQ(c.get(ctx_), c.least);
    c.reset(ctx_);
    EXPECT_EQ(c.get(ctx_), c.standard);
  }
}

/// Controls whose getters also show values that frames cannot use.
struct KeepingControl {
  const char* name;
  // Points to the field itself, because no getter tells which value is in force.
  ppl::Setting<int32_t> ppl_context::*setting;
  Get get;
  Set set;
  Reset reset;
  int32_t least, most, standard;
};
// These controls share one reset, which is why it is not built from the name.
#define MEDIUM_FILTER_CONTROL(name, least, most, standard) \
  { #name, &ppl_context::name, ppl_##name, ppl_set_##name, ppl_reset_medium_filter, least, most, standard }

const KeepingControl keeping_controls[] = {
    MEDIUM_FILTER_CONTROL(medium_filter_diff_threshold, -32768, 32767, 24),
    MEDIUM_FILTER_CONTROL(medium_filter_hot_pixel_threshold, -32768, 32767, 240),
    MEDIUM_FILTER_CONTROL(medium_filter_dead_pixel_threshold, -32768, 32767, 16),
    MEDIUM_FILTER_CONTROL(nf88_medium_filter_hot_pixel_threshold_percentage, -65536, 65535, 80),
    MEDIUM_FILTER_CONTROL(nf88_medium_filter_dead_pixel_threshold_percentage, -65536, 65535, 48),
    {"r_gain", &ppl_context::nf88_r_gain, ppl_nf88_r_gain, ppl_set_r_gain, ppl_reset_rgb_gain, 0, 2047, 256},
    {"g_gain", &ppl_context::nf88_g_gain, ppl_nf88_g_gain, ppl_set_g_gain, ppl_reset_rgb_gain, 0, 2047, 256},
    {"b_gain", &ppl_context::nf88_b_gain, ppl_nf88_b_gain, ppl_set_b_gain, ppl_reset_rgb_gain, 0, 2047, 256},
    {"r_delta", &ppl_context::r_delta, ppl_r_delta, ppl_set_r_delta, ppl_reset_rgb_delta, -32768, 32767, 0},
    {"g_delta", &ppl_context::g_delta, ppl_g_delta, ppl_set_g_delta, ppl_reset_rgb_delta, -32768, 32767, 0},
    {"b_delta", &ppl_context::b_delta, ppl_b_delta, ppl_set_b_delta, ppl_reset_rgb_delta, -32768, 32767, 0},
};

TEST_F(Controls, RefusedValuesAreReportedButNotInForce) {
  for (const KeepingControl& c : keeping_controls) {
    SCOPED_TRACE(c.name);
    // Checks both halves of a setting: what the caller is told and what frames use.
    const auto expect = [&](int32_t reported, int32_t in_force) {
      EXPECT_EQ(c.get(ctx_), reported);
      EXPECT_EQ((ctx_->*c.setting).in_force, in_force);
    };
    expect(c.standard, c.standard);
    EXPECT_TRUE(c.set(ctx_, c.most));
    expect(c.most, c.most);
    EXPECT_TRUE(c.set(ctx_, c.least));
    // From here on the two values part: for `r_gain`, 2048 is reported while 0 stays in force, and
    // then -1 is reported with 0 still in force.
    EXPECT_FALSE(c.set(ctx_, c.most + 1));
    expect(c.most + 1, c.least);
    EXPECT_FALSE(c.set(ctx_, c.least - 1));
    expect(c.least - 1, c.least);
    c.reset(ctx_);
    expect(c.standard, c.standard);
  }
}

TEST_F(Controls, ColoursThatAreSetTogetherComeIntoForceTogether) {
  const auto gains_in_force = [&] {
    return std::array{ctx_->nf88_r_gain.in_force, ctx_->nf88_g_gain.in_force, ctx_->nf88_b_gain.in_force};
  };
  EXPECT_TRUE(ppl_set_rgb_gain(ctx_, 100, 200, 300));
  // 400 and 500 are valid, but the 2048 holds them back: they are reported and not used.
  EXPECT_FALSE(ppl_set_rgb_gain(ctx_, 400, 500, 2048));
  EXPECT_EQ(ppl_nf88_r_gain(ctx_), 400);
  EXPECT_EQ(gains_in_force(), (std::array{100, 200, 300}));
  // A neighbouring colour does not bring the others along.
  EXPECT_TRUE(ppl_set_g_gain(ctx_, 600));
  // The red gain of 400 is still waiting at this point and must go on waiting.
  EXPECT_EQ(gains_in_force(), (std::array{100, 600, 300}));

  // The bad value stands in the middle, so the blue delta after it must still be stored for the
  // getter but not come into force.
  EXPECT_FALSE(ppl_set_rgb_delta(ctx_, 1, 40000, 2));
  EXPECT_EQ(ppl_b_delta(ctx_), 2);
  EXPECT_EQ(ctx_->b_delta.in_force, 0);

  EXPECT_TRUE(ppl_set_optical_black_b_gb_gr_r(ctx_, 1, 2, 3, 255));
  EXPECT_FALSE(ppl_set_optical_black_b_gb_gr_r(ctx_, 4, 5, 256, 6));
  uint32_t b, gb, gr, r;
  ppl_optical_black_b_gb_gr_r(ctx_, &b, &gb, &gr, &r);
  EXPECT_EQ((std::array{b, gb, gr, r}), (std::array{4u, 5u, 256u, 6u}));
  EXPECT_EQ(ctx_->optical_black_b_gb_gr_r.in_force, (std::array{1u, 2u, 3u, 255u}));
}

// Two kinds of windows are tested, which differ in what their getters show after a refusal.
TEST_F(Controls, WindowsOfTheStatistics) {
  struct Case {
    const char* name;
    Get min, max;
    SetWindow set;
    Reset reset;
    int32_t standard_min, standard_max;
  };
// The reset is a parameter because several windows share one.
#define WINDOW(name, reset, min, max) \
  { #name, ppl_##name##_min, ppl_##name##_max, ppl_set_##name##_min_max, reset, min, max }
  const Case difference_windows[] = {
      WINDOW(qual_BmGb, ppl_reset_qual_min_max, -25, 25),
      WINDOW(qual_GrmR, ppl_reset_qual_min_max, -25, 25),
      WINDOW(qual_BmGb_p_GrmR, ppl_reset_qual_min_max, -30, 30),
      WINDOW(qual_BmGb_m_GrmR, ppl_reset_qual_min_max, -30, 30),
  };
  const Case colour_windows[] = {
      WINDOW(qual_R, ppl_reset_qual_min_max, 0, 255),
      WINDOW(qual_G, ppl_reset_qual_min_max, 0, 255),
      WINDOW(qual_B, ppl_reset_qual_min_max, 0, 255),
      WINDOW(qAE_RGB, ppl_reset_qAE_min_max, 0, 255),
  };
  const auto window = [&](const Case& c) { return std::pair(c.min(ctx_), c.max(ctx_)); };
  const auto expect_reset = [&](const Case& c) {
    c.reset(ctx_);
    EXPECT_EQ(window(c), std::pair(c.standard_min, c.standard_max));
  };

  for (const Case& c : difference_windows) {
    SCOPED_TRACE(c.name);
    EXPECT_TRUE(c.set(ctx_, -32767, 32766));
    // A reversed window leaves no trace, not even in the getters. One that is out of range is
    // refused as well but reported, so the getters end up with the last one, 0 to 32767.
    EXPECT_FALSE(c.set(ctx_, 6, 5));
    EXPECT_EQ(window(c), std::pair(-32767, 32766));
    EXPECT_FALSE(c.set(ctx_, -32768, 0));
    EXPECT_FALSE(c.set(ctx_, 0, 32767));
    EXPECT_EQ(window(c), std::pair(0, 32767));
    expect_reset(c);
  }
  for (const Case& c : colour_windows) {
    SCOPED_TRACE(c.name);
    // A window of a single value is valid. None of the three refusals below may replace it in the
    // getters.
    EXPECT_TRUE(c.set(ctx_, 7, 7));
    EXPECT_FALSE(c.set(ctx_, -1, 10));
    EXPECT_FALSE(c.set(ctx_, 10, 256));
    EXPECT_FALSE(c.set(ctx_, 20, 10));
    EXPECT_EQ(window(c), std::pair(7, 7));
    expect_reset(c);
  }

  // The loop has reset this window, so -25 must still be the minimum in force.
  EXPECT_FALSE(ppl_set_qual_BmGb_min_max(ctx_, -40000, 0));
  EXPECT_EQ(ctx_->qual_BmGb.in_force.min, -25);
  // Only the window of blue is reversed, yet that of red must not change either.
  EXPECT_FALSE(ppl_set_qual_RGB_min_max(ctx_, 1, 2, 3, 4, 6, 5));
  EXPECT_EQ(ppl_qual_R_min(ctx_), 0);
  EXPECT_TRUE(ppl_set_qual_RGB_min_max(ctx_, 1, 2, 3, 4, 5, 6));
  EXPECT_EQ(ppl_qual_B_max(ctx_), 6);
}

TEST_F(Controls, SwitchesReportTheByteThatTheyWereGiven) {
  // The byte is reported as it was given, so 200 does not become 1.
  const struct {
    const char* name;
    uint8_t (*get)(ppl_context*);
    uint8_t (*set)(ppl_context*, uint8_t);
    Reset reset;
    uint8_t standard;
  } cases[] = {
      {"mean_collection", ppl_mean_collection, ppl_set_mean_collection, ppl_reset_mean_collection, 1},
      {"P3_only", ppl_P3_only, ppl_set_P3_only, ppl_reset_P3_only, 0},
      {"h_mirror", ppl_h_mirror, ppl_set_h_mirror, ppl_reset_mirrors, 0},
      {"v_mirror", ppl_v_mirror, ppl_set_v_mirror, ppl_reset_mirrors, 0},
  };
  for (const auto& c : cases) {
    SCOPED_TRACE(c.name);
    EXPECT_EQ(c.get(ctx_), c.standard);
    EXPECT_TRUE(c.set(ctx_, 0));
    EXPECT_EQ(c.get(ctx_), 0);
    EXPECT_TRUE(c.set(ctx_, 200));
    EXPECT_EQ(c.get(ctx_), 200);
    c.reset(ctx_);
    EXPECT_EQ(c.get(ctx_), c.standard);
  }
  EXPECT_TRUE(ppl_enable_medium_filter(ctx_));
  EXPECT_TRUE(ppl_medium_filter_enabled(ctx_));
  EXPECT_TRUE(ppl_disable_medium_filter(ctx_));
  EXPECT_FALSE(ppl_medium_filter_enabled(ctx_));
}

TEST_F(Controls, KeptForTheCallerOnly) {
  // These setters return false and store the values all the same. There is no range either: the -5
  // is reported as it is.
  EXPECT_FALSE(ppl_set_quals_rgb_gain(ctx_, 1, 2, 3));
  EXPECT_FALSE(ppl_set_quals_g_gain(ctx_, -5));
  EXPECT_EQ((std::array{ppl_nf88_quals_r_gain(ctx_), ppl_nf88_quals_g_gain(ctx_), ppl_nf88_quals_b_gain(ctx_)}),
            (std::array{1, -5, 3}));

  // A code is accepted only if it matches exactly, and its refused neighbour must not replace it.
  for (const uint32_t code : {0x5754u, 0x5948u, 0x42564Fu, 0x7544F4Du}) {
    SCOPED_TRACE(code);
    EXPECT_TRUE(ppl_set_sensor_type(ctx_, code));
    EXPECT_FALSE(ppl_set_sensor_type(ctx_, code + 1));
    EXPECT_EQ(ppl_sensor_type(ctx_), code);
  }
}

TEST_F(Controls, ResetOfAllControlsMakesAContextLikeNew) {
  // Everything from the first control on, with all that is derived, up to what frames leave behind.
  const auto controls_of = [](const ppl_context* context) {
    // The range depends on the order of the fields in the context: a control declared before
    // `quality` or after `n_frame` would not be compared. The bytes are compared raw, including
    // any padding between fields.
    return std::string_view(reinterpret_cast<const char*>(&context->quality),
                            reinterpret_cast<const char*>(&context->n_frame));
  };
  ppl_context* const fresh = ppl_init();
  // The string owns a copy, as the view ends with the context that is freed next.
  const std::string defaults(controls_of(fresh));
  ppl_free(fresh);

  const int32_t matrix[9] = {1, 2, 3, 4, 5, 6, 7, 8, 9};
  const uint8_t table[256] = {1};
  // 1 lies within the limits of all the controls in both tables and is the standard of none, so
  // each of them really changes. Mean collection has 1 as its standard and is therefore set to 0.
  for (const Control& c : controls) c.set(ctx_, 1);
  for (const KeepingControl& c : keeping_controls) c.set(ctx_, 1);
  ppl_enable_medium_filter(ctx_);
  ppl_set_mean_collection(ctx_, 0);
  ppl_set_P3_only(ctx_, 1);
  ppl_set_h_mirror(ctx_, 1);
  ppl_set_v_mirror(ctx_, 1);
  ppl_set_optical_black_b_gb_gr_r(ctx_, 1, 1, 1, 1);
  ppl_set_quals_rgb_gain(ctx_, 1, 1, 1);
  ppl_set_qual_BmGb_min_max(ctx_, 1, 1);
  ppl_set_qual_GrmR_min_max(ctx_, 1, 1);
  ppl_set_qual_BmGb_p_GrmR_min_max(ctx_, 1, 1);
  ppl_set_qual_BmGb_m_GrmR_min_max(ctx_, 1, 1);
  ppl_set_qual_RGB_min_max(ctx_, 1, 1, 1, 1, 1, 1);
  ppl_set_qAE_RGB_min_max(ctx_, 1, 1);
  ppl_copy_sensor_matrix(ctx_, matrix);
  ppl_set_sat_hue(ctx_, 1, 1);
  ppl_set_contrast_c(ctx_, 1, nullptr, nullptr);
  ppl_copy_r_dekneel_table(ctx_, table);
  ppl_copy_g_dekneel_table(ctx_, table);
  ppl_copy_b_dekneel_table(ctx_, table);
  ppl_copy_rgb_gamma_table(ctx_, table);
  ppl_copy_yuv_gamma_table(ctx_, table);
  ppl_new_frame_size(ctx_, 640, 480, 640);
  ppl_set_decimation(ctx_, 1, 2, 3);

  ppl_reset_all_controls(ctx_);
  const std::string_view controls_now = controls_of(ctx_);
  // The position of the first difference is counted in bytes from `quality`, which leads to the
  // field that was forgotten.
  const auto difference = std::mismatch(defaults.begin(), defaults.end(), controls_now.begin()).first;
  EXPECT_EQ(difference - defaults.begin(), std::ssize(defaults)) << "a control keeps its old value";
  // The frame size is no control and outlives the reset. The output height is again that of the
  // whole frame, since decimation and black lines are gone.
  EXPECT_EQ(ctx_->width, 640);
  EXPECT_EQ(ctx_->out_height, 480);
}

}  // namespace
