/*
 * Sets black levels, gains, deltas and tone tables through the public setters and reads the lookup
 * tables that the context derives from them. No frame is converted: the tables must be up to date
 * as soon as a setter returns. Colour tables exist for each of the four sites and end in the RGB
 * gamma, while the grey ones checked here follow contrast and YUV gamma.
 */
#include <gtest/gtest.h>

#include <functional>
#include <numeric>

#include "context/context.h"
#include "support/named.h"

namespace {

class Correction : public testing::Test {
 protected:
  // An RGB gamma that changes nothing lets the colour tables show black level, gain and delta
  // alone.
  Correction() { ppl_copy_rgb_gamma_table(ctx_, identity().data()); }
  ~Correction() override { ppl_free(ctx_); }

  static std::array<uint8_t, 256> identity() {
    std::array<uint8_t, 256> table;
    std::iota(table.begin(), table.end(), uint8_t{0});
    return table;
  }

  ppl_context* const ctx_ = ppl_init();
};

TEST_F(Correction, BlackLevelThenGainThenDelta) {
  struct Case {
    int sample;
    uint32_t black_level;
    int32_t gain, delta;
    int corrected;
  };
  // A gain of 256 is a factor of 1. First row: (100 - 4) * 320 / 256 = 120, less 4 is 116. The
  // second gives 94, though a plain 84 * 300 / 256 rounded down, less 3, would be 95, so the exact
  // rounding counts. A sample below the black level becomes 0 before the delta: 10 - 16 gives 0,
  // then 5. The product is not cut to 255 before the delta, or 200 at gain 2047 less 1000 would
  // end at 0.
  const Case cases[] = {
      {100, 4, 320, -4, 116},
      {100, 16, 300, -3, 94},
      {3, 0, 320, 0, 3},
      {10, 16, 256, 5, 5},
      {200, 0, 2047, -1000, 255},
      // Sums around the limits of 16 bits.
      {255, 0, 2047, 30736, 255},
      {1, 0, 256, 32767, 255},
      {255, 0, 256, -32768, 0},
  };
  for (const Case& c : cases) {
    ppl_set_optical_black_b_gb_gr_r(ctx_, c.black_level, c.black_level, c.black_level, c.black_level);
    ppl_set_rgb_gain(ctx_, c.gain, c.gain, c.gain);
    ppl_set_rgb_delta(ctx_, c.delta, c.delta, c.delta);
    for (const ppl::ToneTable& table : ctx_->correction.colour)
      EXPECT_EQ(table[c.sample], c.corrected) << c.sample << ", gain " << c.gain;
  }
}

TEST_F(Correction, EverySiteHasItsBlackLevelAndItsColour) {
  ppl_set_optical_black_b_gb_gr_r(ctx_, 10, 20, 30, 40);
  ppl_set_rgb_gain(ctx_, 512, 256, 128);
  ppl_set_rgb_delta(ctx_, 1, 2, 3);
  const auto& tables = ctx_->correction.colour;
  // Black levels are passed as b, gb, gr, r, but gains and deltas as r, g, b. For b: (100 - 10) *
  // 128 / 256 = 45, plus 3.
  EXPECT_EQ(tables[ppl::site_b][100], 45 + 3);
  EXPECT_EQ(tables[ppl::site_gb][100], 80 + 2);
  EXPECT_EQ(tables[ppl::site_gr][100], 70 + 2);
  EXPECT_EQ(tables[ppl::site_r][100], 120 + 1);
}

TEST_F(Correction, FollowsEachSetterAlone) {
  const struct {
    const char* name;
    decltype(&ppl_set_r_gain) set;
    int32_t value;
    ppl::Site site;
    int corrected;
  } cases[] = {
      {NAMED(ppl_set_r_gain), 512, ppl::site_r, 200}, {NAMED(ppl_set_g_gain), 384, ppl::site_gb, 150},
      {NAMED(ppl_set_b_gain), 128, ppl::site_b, 50},  {NAMED(ppl_set_r_delta), 1, ppl::site_r, 201},
      {NAMED(ppl_set_g_delta), 2, ppl::site_gr, 152}, {NAMED(ppl_set_b_delta), 3, ppl::site_b, 53},
  };
  // The order matters, since settings add up: the red gain of 512 gives 200, and the later red
  // delta of 1 makes it 201.
  for (const auto& c : cases) {
    EXPECT_TRUE(c.set(ctx_, c.value));
    EXPECT_EQ(ctx_->correction.colour[c.site][100], c.corrected) << c.name;
  }
}

TEST_F(Correction, FollowsEveryChangeOfTone) {
  std::array<uint8_t, 256> falling;
  // Filled from the back, so that falling[i] is 255 - i.
  std::iota(falling.rbegin(), falling.rend(), uint8_t{0});
  const std::pair<const char*, std::function<void()>> changes[] = {
      {"gamma", [&] { ppl_set_gamma(ctx_, 20); }},
      {"RGB gamma table", [&] { ppl_copy_rgb_gamma_table(ctx_, falling.data()); }},
      {"YUV gamma table", [&] { ppl_copy_yuv_gamma_table(ctx_, falling.data()); }},
      {"contrast", [&] { ppl_set_contrast_c(ctx_, 30, nullptr, nullptr); }},
      {"contrast curve", [&] { ppl_set_contrast_xy(ctx_, 30, 40); }},
      {"contrast table", [&] { ppl_copy_contrast_table(ctx_, falling.data()); }},
      {"reset of gamma", [&] { ppl_reset_gamma(ctx_); }},
      {"reset of contrast", [&] { ppl_reset_contrast(ctx_); }},
  };
  // The changes build on each other, and the resets come last so that they have something to undo.
  for (const auto& [name, change] : changes) {
    SCOPED_TRACE(name);
    change();
    for (int i = 0; i < 256; ++i) {
      // Contrast is applied first and gamma to its result; the other order would give different
      // tables.
      const uint8_t contrast = ppl_contrast_table(ctx_)[i];
      ASSERT_EQ(ppl_rgb_contrast_gamma_table(ctx_)[i], ppl_rgb_gamma_table(ctx_)[contrast]);
      ASSERT_EQ(ppl_yuv_contrast_gamma_table(ctx_)[i], ppl_yuv_gamma_table(ctx_)[contrast]);
      // Black levels, gains and deltas are neutral.
      ASSERT_EQ(ctx_->correction.colour[ppl::site_gr][i], ppl_rgb_gamma_table(ctx_)[i]);
      ASSERT_EQ(ctx_->correction.grey[ppl::site_b][i], ppl_yuv_contrast_gamma_table(ctx_)[i]);
    }
  }
}

}  // namespace
