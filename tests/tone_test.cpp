/*
 * Checks the lookup tables for contrast, gamma and dekneeling through the C functions. Whole
 * families of curves are held to one checksum each, and single entries, limits and refused
 * settings are checked by hand. The fixture makes a fresh context for each test, but the 65 gamma
 * curves are shared between contexts, so a test that replaces them has to put them back.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <vector>

#include "context/context.h"
#include "support/crc32.h"

namespace {

using Table = std::array<uint8_t, 256>;

class Tone : public testing::Test {
 protected:
  ~Tone() override { ppl_free(ctx_); }

  // Returns a copy, so that a table taken before a call can be compared with the one after it.
  Table contrast_table() const {
    Table table;
    std::copy_n(ppl_contrast_table(ctx_), 256, table.begin());
    return table;
  }

  ppl_context* const ctx_ = ppl_init();
};

TEST_F(Tone, ContrastCurves) {
  for (int i = 0; i < 256; ++i) ASSERT_EQ(contrast_table()[i], i);

  std::vector<uint8_t> all;
  for (int32_t contrast = -127; contrast <= 127; ++contrast) {
    int32_t x, y;
    ASSERT_TRUE(ppl_set_contrast_c(ctx_, contrast, &x, &y));
    // A contrast becomes a knee on one of the axes: 100 gives (100, 0) and -100 gives (0, 100).
    ASSERT_EQ(std::pair(x, y), std::pair(std::max(contrast, 0), std::max(-contrast, 0)));
    const Table table = contrast_table();
    all.insert(all.end(), table.begin(), table.end());
  }
  EXPECT_EQ(crc32(all), 0x6f62a0d0);

  const Table before = contrast_table();
  int32_t untouched = 5;
  EXPECT_FALSE(ppl_set_contrast_c(ctx_, 128, &untouched, &untouched));
  // INT32_MIN has no positive counterpart in 32 bits, so the range has to be checked before the
  // sign is turned.
  EXPECT_FALSE(ppl_set_contrast_c(ctx_, INT32_MIN, &untouched, &untouched));
  EXPECT_FALSE(ppl_set_contrast_xy(ctx_, 128, 0));
  EXPECT_FALSE(ppl_set_contrast_xy(ctx_, -1, 0));
  EXPECT_EQ(untouched, 5);
  EXPECT_EQ(contrast_table(), before);
}

TEST_F(Tone, ContrastCurveFromAKnee) {
  EXPECT_TRUE(ppl_set_contrast_xy(ctx_, 10, 300));
  const Table table = contrast_table();
  // Up to the knee the curve rises by 300 / 10 = 30 an entry and wraps at 256: entry 8 is 240,
  // entry 9 is 270 - 256 = 14, and entry 10 is 300 - 256 = 44.
  EXPECT_EQ((std::array{table[8], table[9], table[10], table[11]}), (std::array<uint8_t, 4>{240, 14, 44, 42}));
  EXPECT_TRUE(ppl_set_contrast_xy(ctx_, 127, 200));
  // One below y, unlike the knee at 10, which is reached in full.
  EXPECT_EQ(contrast_table()[127], 199);
  // Only x is limited, to 0 to 127; y may be any int32_t.
  EXPECT_TRUE(ppl_set_contrast_xy(ctx_, 127, INT32_MIN));
  EXPECT_TRUE(ppl_set_contrast_xy(ctx_, 0, INT32_MAX));
}

TEST_F(Tone, GammaCurves) {
  // One curve of 256 bytes for each setting from -32 to 32.
  std::vector<uint8_t> rgb(65 * 256), yuv(65 * 256);
  EXPECT_TRUE(ppl_get_gamma_tables65x256(ctx_, rgb.data()));
  EXPECT_TRUE(ppl_get_gamma_tables65x256_16_235(ctx_, yuv.data()));
  EXPECT_EQ(crc32(rgb), 0x657ddc76);
  EXPECT_EQ(crc32(yuv), 0xd63c3af5);

  const auto expect_setting = [&](int32_t exponent, int32_t expected_setting) {
    int32_t setting, min, max;
    EXPECT_EQ(ppl_nf20_12_gamma(ctx_, &setting, &min, &max), exponent);
    EXPECT_EQ((std::array{setting, min, max}), (std::array{expected_setting, -32, 32}));
  };
  expect_setting(1843, 0);
  for (const auto& [setting, exponent] : {std::pair(-32, 8260), {-16, 3902}, {32, 411}}) {
    SCOPED_TRACE(setting);
    EXPECT_TRUE(ppl_set_gamma(ctx_, setting));
    expect_setting(exponent, setting);
    // Setting -32 is row 0, so -16 begins at byte 16 * 256 = 4096.
    const size_t row = (setting + 32) * 256;
    EXPECT_TRUE(std::equal(&rgb[row], &rgb[row] + 256, ppl_rgb_gamma_table(ctx_)));
    EXPECT_TRUE(std::equal(&yuv[row], &yuv[row] + 256, ppl_yuv_gamma_table(ctx_)));
  }
  EXPECT_FALSE(ppl_set_gamma(ctx_, 33));
  EXPECT_FALSE(ppl_set_gamma(ctx_, -33));
  // The refused settings have left the last accepted one in force.
  expect_setting(411, 32);

  // A table of the library itself is a table like any other.
  EXPECT_TRUE(ppl_copy_rgb_gamma_table(ctx_, ppl_yuv_gamma_table(ctx_)));
  Table copied;
  EXPECT_TRUE(ppl_get_rgb_gamma_table(ctx_, copied.data()));
  EXPECT_TRUE(std::equal(copied.begin(), copied.end(), ppl_yuv_gamma_table(ctx_)));
  // A table that was copied in has no exponent, which is reported as 0, while the setting stays at
  // 32.
  expect_setting(0, 32);
  EXPECT_TRUE(ppl_copy_yuv_gamma_table(ctx_, &rgb[0]));
  EXPECT_TRUE(ppl_get_yuv_gamma_table(ctx_, copied.data()));
  EXPECT_TRUE(std::equal(copied.begin(), copied.end(), &rgb[0]));
  // The RGB table still holds the curve copied into it above, so the two tables are replaced
  // independently.
  EXPECT_FALSE(std::equal(copied.begin(), copied.end(), ppl_rgb_gamma_table(ctx_)));
  EXPECT_EQ(ppl_nf20_12_gamma(ctx_, nullptr, nullptr, nullptr), 0);
}

TEST_F(Tone, ReplacedGammaCurvesActOnAllContextsFromTheNextSettingOn) {
  std::vector<uint8_t> built_in(65 * 256), built_in_yuv(65 * 256), curves(65 * 256), yuv_curves(65 * 256);
  ppl_get_gamma_tables65x256(ctx_, built_in.data());
  ppl_get_gamma_tables65x256_16_235(ctx_, built_in_yuv.data());
  for (size_t i = 0; i < curves.size(); ++i) {
    // Each curve is constant and names its own row, so one entry shows which row is in use:
    // setting 0 is row 32, hence 32 and 132 below.
    curves[i] = static_cast<uint8_t>(i / 256);
    yuv_curves[i] = static_cast<uint8_t>(100 + i / 256);
  }

  EXPECT_TRUE(ppl_copy_gamma_tables65x256(ctx_, curves.data()));
  EXPECT_TRUE(ppl_copy_gamma_tables65x256_16_235(ctx_, yuv_curves.data()));
  const auto brightest = [](ppl_context* ctx) {
    return std::pair<int, int>(ppl_rgb_gamma_table(ctx)[255], ppl_yuv_gamma_table(ctx)[255]);
  };
  // An existing context keeps its tables until its gamma is set again; a new one starts with the
  // replaced curves.
  EXPECT_EQ(brightest(ctx_), std::pair(255, 235));
  ppl_context* const other = ppl_init();
  EXPECT_EQ(brightest(other), std::pair(32, 132));
  ppl_free(other);
  ppl_reset_gamma(ctx_);
  EXPECT_EQ(brightest(ctx_), std::pair(32, 132));

  // The curves outlive this context, so later tests in the same process would otherwise see the
  // replaced ones.
  ppl_copy_gamma_tables65x256(ctx_, built_in.data());
  ppl_copy_gamma_tables65x256_16_235(ctx_, built_in_yuv.data());
}

TEST_F(Tone, DekneelTablesAreKeptAndReportARefusal) {
  // The entries that are not named are 0, so reading 200 at entry 200 shows that the default table
  // is back.
  const Table table = {9, 8, 7};
  struct Case {
    const char* colour;
    const uint8_t* (*get)(ppl_context*);
    uint8_t (*copy)(ppl_context*, const uint8_t*);
  };
  const Case cases[] = {
      {"red", ppl_r_dekneel_table, ppl_copy_r_dekneel_table},
      {"green", ppl_g_dekneel_table, ppl_copy_g_dekneel_table},
      {"blue", ppl_b_dekneel_table, ppl_copy_b_dekneel_table},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.colour);
    EXPECT_EQ(c.get(ctx_)[200], 200);
    // The result is 0 although the table has been taken over, as the next line shows.
    EXPECT_FALSE(c.copy(ctx_, table.data()));
    EXPECT_TRUE(std::equal(table.begin(), table.end(), c.get(ctx_)));
    ppl_reset_rgb_dekneel_table(ctx_);
    EXPECT_EQ(c.get(ctx_)[200], 200);
  }
}

}  // namespace
