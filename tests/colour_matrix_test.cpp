#include <gtest/gtest.h>

#include "context/context.h"

namespace {

class ColourMatrices : public testing::Test {
 protected:
  ~ColourMatrices() override { ppl_free(ctx_); }
  ppl_context* const ctx_ = ppl_init();
};

using ppl::ColourMatrix;

TEST_F(ColourMatrices, FollowSaturationHueAndContrast) {
  struct Case {
    int32_t saturation, hue, contrast;
    ColourMatrix yuv_matrix, yuv_full_matrix, rgb_matrix;
    int32_t offset;
  };
  const Case cases[] = {
      {400,
       -30,
       20,
       {{{14, 53, -4}, {20, -93, 74}, {89, -23, -66}}},
       {{{16, 62, -4}, {23, -109, 86}, {103, -27, -77}}},
       {{{158, 25, -109}, {-64, 117, 20}, {56, -126, 145}}},
       -1248},
      {256,
       0,
       0,
       {{{12, 46, -3}, {-17, -44, 62}, {55, -43, -13}}},
       {{{14, 54, -4}, {-20, -52, 72}, {65, -50, -15}}},
       {{{103, -14, -24}, {-24, 106, -18}, {-21, -36, 122}}},
       32},
  };
  for (const Case& c : cases) {
    ASSERT_TRUE(ppl_set_sat_hue(ctx_, c.saturation, c.hue));
    ASSERT_TRUE(ppl_set_contrast_c(ctx_, c.contrast, nullptr, nullptr));
    EXPECT_EQ(ctx_->yuv_matrix, c.yuv_matrix);
    EXPECT_EQ(ctx_->yuv_full_matrix, c.yuv_full_matrix);
    EXPECT_EQ(ctx_->rgb_matrix, c.rgb_matrix);
    EXPECT_EQ(ctx_->matrix_offset, c.offset);
  }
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
  const Case cases[] = {
      {512, 90, 64, {{{99, 194, 38}, {-225, 188, 36}, {-76, -149, 225}}}, -4064},
      {300, 200, -100, {{{40, 79, 15}, {87, 44, -131}, {-109, 134, -25}}}, 3232},
  };
  for (const Case& c : cases) {
    ppl_set_sat_hue(ctx_, c.saturation, c.hue);
    ppl_set_contrast_c(ctx_, c.contrast, nullptr, nullptr);
    EXPECT_EQ(ctx_->yuv_matrix, c.yuv_matrix);
    EXPECT_EQ(ctx_->matrix_offset, c.offset);
  }
}

TEST_F(ColourMatrices, TakeAnySensorMatrix) {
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
  EXPECT_FALSE(ppl_set_sat_hue(ctx_, 513, 90));
  EXPECT_FALSE(ppl_set_sat(ctx_, -1));
  EXPECT_EQ(ppl_hue_degree(ctx_), 330);
  EXPECT_EQ(ppl_nf88_sat(ctx_), 512);
  EXPECT_TRUE(ppl_set_hue(ctx_, INT32_MIN));
  EXPECT_EQ(ppl_hue_degree(ctx_), 232);
}

}  // namespace
