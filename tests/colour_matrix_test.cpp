/*
 * Checks the integer matrices and the offset that a context derives from saturation, hue, contrast
 * and the sensor matrix. Each test gets a new context, calls public setters and then reads the
 * derived fields directly, so the numbers are compared exactly and without a picture in between.
 * The setters in a test build on each other, since all of them work on the same context. The last
 * two tests deal with the width of the sums: first the rule that decides whether 16 bits are
 * enough, then a white frame for which they are not.
 */
#include <gtest/gtest.h>

#include "bayer/matrix.h"
#include "context/context.h"

namespace {

class ColourMatrices : public testing::Test {
 protected:
  ~ColourMatrices() override { ppl_free(ctx_); }
  ppl_context* const ctx_ = ppl_init();
};

using ppl::ColourMatrix;

TEST_F(ColourMatrices, FollowSaturationHueAndContrast) {
  struct Controls {
    int32_t saturation, hue, contrast;
  };
  struct Case {
    Controls controls;
    ColourMatrix yuv_matrix, yuv_full_matrix, rgb_matrix;
    int32_t offset;
  };
  // The offset starts at 32 and falls by 64 for each step of positive contrast: 20 gives 32 - 1280
  // = -1248.
  const Case cases[] = {
      {{400, -30, 20},
       {{{14, 53, -4}, {20, -93, 74}, {89, -23, -66}}},
       {{{16, 62, -4}, {23, -109, 86}, {103, -27, -77}}},
       {{{158, 25, -109}, {-64, 117, 20}, {56, -126, 145}}},
       -1248},
      {{256, 0, 0},
       {{{12, 46, -3}, {-17, -44, 62}, {55, -43, -13}}},
       {{{14, 54, -4}, {-20, -52, 72}, {65, -50, -15}}},
       {{{103, -14, -24}, {-24, 106, -18}, {-21, -36, 122}}},
       32},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(testing::Message() << "saturation " << c.controls.saturation);
    ASSERT_TRUE(ppl_set_sat_hue(ctx_, c.controls.saturation, c.controls.hue));
    ASSERT_TRUE(ppl_set_contrast_c(ctx_, c.controls.contrast, nullptr, nullptr));
    EXPECT_EQ(ctx_->yuv_matrix, c.yuv_matrix);
    EXPECT_EQ(ctx_->yuv_full_matrix, c.yuv_full_matrix);
    EXPECT_EQ(ctx_->rgb_matrix, c.rgb_matrix);
    EXPECT_EQ(ctx_->matrix_offset, c.offset);
  }
}

TEST_F(ColourMatrices, FollowEachSetterAlone) {
  // Going back to the standard controls must give exactly this matrix again, so each setter has to
  // compute from the controls and not from the previous, rounded matrix.
  const ColourMatrix standard = ctx_->rgb_matrix;
  EXPECT_TRUE(ppl_set_sat(ctx_, 0));
  EXPECT_EQ(ctx_->rgb_matrix[0], ctx_->rgb_matrix[1]);  // all colours become the same grey
  // The saturation is restored first, since a turned hue could not show in a grey picture.
  EXPECT_TRUE(ppl_set_sat(ctx_, 256));
  EXPECT_TRUE(ppl_set_hue(ctx_, 180));
  EXPECT_NE(ctx_->rgb_matrix, standard);
  EXPECT_TRUE(ppl_set_hue(ctx_, 0));
  EXPECT_EQ(ctx_->rgb_matrix, standard);
}

/// A sensor matrix of 4.0 on the diagonal shows the adjustment in full: 256 = 1.0.
TEST_F(ColourMatrices, AdjustmentAlone) {
  const int32_t diagonal[9] = {1024, 0, 0, 0, 1024, 0, 0, 0, 1024};
  ASSERT_TRUE(ppl_copy_sensor_matrix(ctx_, diagonal));
  struct Case {
    int32_t saturation, hue, contrast;
    ColourMatrix yuv_matrix;
    int32_t offset;
  };
  // The last two rows add up to about 0, as grey has no chroma: -225 + 188 + 36 = -1. For negative
  // contrast the offset grows by 32 for each step: 32 + 3200 = 3232.
  const Case cases[] = {
      {512, 90, 64, {{{99, 194, 38}, {-225, 188, 36}, {-76, -149, 225}}}, -4064},
      {300, 200, -100, {{{40, 79, 15}, {87, 44, -131}, {-109, 134, -25}}}, 3232},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(testing::Message() << "saturation " << c.saturation);
    ppl_set_sat_hue(ctx_, c.saturation, c.hue);
    ppl_set_contrast_c(ctx_, c.contrast, nullptr, nullptr);
    EXPECT_EQ(ctx_->yuv_matrix, c.yuv_matrix);
    EXPECT_EQ(ctx_->matrix_offset, c.offset);
  }
}

TEST_F(ColourMatrices, TakeAnySensorMatrix) {
  // The factors are limited to 16 bits in the derived matrix, while the getter returns the numbers
  // as they were given.
  const int32_t huge[9] = {INT32_MAX, 0, 0, 0, INT32_MIN, 0, 0, 0, 1};
  EXPECT_TRUE(ppl_copy_sensor_matrix(ctx_, huge));
  int32_t copied[9];
  ppl_sensor_matrix(ctx_, copied);
  EXPECT_TRUE(std::equal(huge, huge + 9, copied));
  EXPECT_EQ(ctx_->rgb_matrix[0][0], 32767);
  EXPECT_EQ(ctx_->rgb_matrix[1][1], -32768);
  ppl_reset_sensor_matrix(ctx_);
  EXPECT_EQ(ctx_->rgb_matrix[0][0], 103);
}

TEST_F(ColourMatrices, RefuseASaturationAndKeepTheHue) {
  EXPECT_TRUE(ppl_set_hue(ctx_, -30));
  EXPECT_EQ(ppl_hue_degree(ctx_), 330);
  EXPECT_TRUE(ppl_set_sat(ctx_, 512));
  // The hue of 90 is valid but must be dropped with the saturation that came with it.
  EXPECT_FALSE(ppl_set_sat_hue(ctx_, 513, 90));
  EXPECT_FALSE(ppl_set_sat(ctx_, -1));
  EXPECT_EQ(ppl_hue_degree(ctx_), 330);
  EXPECT_EQ(ppl_nf88_sat(ctx_), 512);
  // Degrees are brought into 0 to 359. The remainder of INT32_MIN by 360 is -128, and 360 - 128 =
  // 232.
  EXPECT_TRUE(ppl_set_hue(ctx_, INT32_MIN));
  EXPECT_EQ(ppl_hue_degree(ctx_), 232);
}

/// No pixel's sum lies further out than the constant and 255 times all factors of one sign.
TEST_F(ColourMatrices, AreSummedIn16BitsWhereEverySumFits) {
  struct Case {
    std::array<int16_t, 3> row;
    int constant;
    bool fits;
  };
  // For {100, -128, 28} the positive factors give 128 * 255 = 32640, and 127 more is 32767. With
  // 29 in place of 28 they give 129 * 255 = 32895, which is too much even without a constant.
  const Case cases[] = {
      {{128, 0, 0}, 127, true},     // at most 32767
      {{128, 0, 0}, 128, false},    // 32768
      {{-128, 0, 0}, -128, true},   // at least -32768
      {{-128, 0, 0}, -129, false},  // -32769
      // Factors of the other sign change nothing.
      {{100, -128, 28}, 127, true},
      {{100, -128, 29}, 0, false},
      {{-100, 128, -29}, 0, false},
  };
  for (const auto& [row, constant, fits] : cases)
    EXPECT_EQ(ppl::fits_narrow_row(row, constant), fits) << testing::PrintToString(row) << " and " << constant;
}

/// These controls make a sum of 32768. In 16 bits it would be negative, and the brightest pixel black.
TEST_F(ColourMatrices, KeepWhiteWhereASumNeeds17Bits) {
  const int32_t red_alone[9] = {1724};
  ppl_copy_sensor_matrix(ctx_, red_alone);
  ppl_set_sat(ctx_, 0);
  ppl_set_contrast_c(ctx_, -3, nullptr, nullptr);
  // This makes sure that the case is still the intended one: 128 * 255 + 128 = 32768.
  ASSERT_EQ(ctx_->rgb_matrix[0], (std::array<int16_t, 3>{128, 0, 0}));
  ASSERT_EQ(ctx_->matrix_offset, 128);

  std::array<uint8_t, 3 * 2 * 2> picture = {}, white;
  white.fill(255);
  for (const int quality : {3, 0}) {  // 0 sharpens in between, in colours of its own
    ppl_set_quality(ctx_, quality);
    // The frame is filled anew for each quality, because a conversion may write to its source.
    uint8_t frame[2 * 2] = {255, 255, 255, 255};
    EXPECT_TRUE(ppl_process_blrtorgb24(ctx_, frame, picture.data(), 2, 2, 2));
    EXPECT_EQ(picture, white) << "quality " << quality;
  }
}

}  // namespace
