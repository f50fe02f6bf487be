/*
 * Checks the accessors of the window means by writing a context's statistics directly and reading
 * them back through the C functions, with no frame converted. The fixture gives each test a
 * context at quality 0 with zeroed statistics. Weighted means are compared as numbers, while plain
 * accessors are compared as addresses, since they have to hand out the context's own storage.
 */
#include <gtest/gtest.h>

#include "context/context.h"

namespace {

using ppl::Triple;

class CentreMeans : public testing::Test {
 protected:
  CentreMeans() {
    ppl_set_quality(ctx_, 0);
    ctx_->statistics = {};
  }
  ~CentreMeans() override { ppl_free(ctx_); }

  ppl_context* const ctx_ = ppl_init();
};

Triple triple(const uint32_t* means) { return {means[0], means[1], means[2]}; }

TEST_F(CentreMeans, WeightTheWindows) {
  // Red and blue are linear in w, so any weighting symmetric about the centre gives 2350 and 167;
  // only the squares in green tell the four functions apart. 568 is what windows 19, 20, 27 and 28
  // give: 2274 / 4 = 568.5, cut off.
  for (uint32_t w = 0; w < 48; ++w) ctx_->statistics.rgb_means_sub_windows[w] = {100 * w, w * w, 7 * w + 3};
  ctx_->statistics.rgb_means_all_sub_windows = {2350, 752, 167};
  EXPECT_EQ(triple(ppl_rgb_means_whole_frame_4pts(ctx_)), (Triple{2350, 568, 167}));
  EXPECT_EQ(triple(ppl_rgb_means_whole_frame_central4(ctx_)), (Triple{2350, 698, 167}));
  EXPECT_EQ(triple(ppl_rgb_means_whole_frame_central8(ctx_)), (Triple{2350, 676, 167}));
  EXPECT_EQ(triple(ppl_rgb_means_whole_frame_central16(ctx_)), (Triple{2350, 649, 167}));

  ctx_->statistics = {};
  // All other statistics are zero, so whatever the results hold comes from these three windows
  // right of the centre.
  for (const int w : {14, 15, 22}) ctx_->statistics.rgb_means_sub_windows[w][0] = 9600;
  EXPECT_EQ(ppl_rgb_means_whole_frame_4pts(ctx_)[0], 0u);
  EXPECT_EQ(ppl_rgb_means_whole_frame_central4(ctx_)[0], 240u);
  EXPECT_EQ(ppl_rgb_means_whole_frame_central8(ctx_)[0], 200u);
  EXPECT_EQ(ppl_rgb_means_whole_frame_central16(ctx_)[0], 150u);
}

TEST_F(CentreMeans, AreThoseOfTheWholeFrameInQuality3) {
  ppl_set_quality(ctx_, 3);
  // These are pointers, so equality means the same storage, not just equal numbers.
  EXPECT_EQ(ppl_rgb_means_whole_frame_4pts(ctx_), ppl_rgb_means_whole_frame(ctx_));
  EXPECT_EQ(ppl_rgb_means_whole_frame_central4(ctx_), ppl_rgb_means_whole_frame(ctx_));
  EXPECT_EQ(ppl_rgb_means_whole_frame_central8(ctx_), ppl_rgb_means_whole_frame(ctx_));
  EXPECT_EQ(ppl_rgb_means_whole_frame_central16(ctx_), ppl_rgb_means_whole_frame(ctx_));
}

TEST_F(CentreMeans, PlainAccessorsReadTheirOwnFields) {
  ppl::Statistics& s = ctx_->statistics;
  EXPECT_EQ(ppl_rgb_means_sub_windows(ctx_) + 3 * 47, s.rgb_means_sub_windows[47].data());
  // Entry 48 follows the windows 0 to 47 in the same array.
  EXPECT_EQ(ppl_rgb_means_outside_all_sub_windows(ctx_), s.rgb_means_sub_windows[48].data());
  EXPECT_EQ(ppl_rgb_means_all_sub_windows(ctx_), s.rgb_means_all_sub_windows.data());
  EXPECT_EQ(ppl_qAE_rgb_means_whole_frame(ctx_), s.qAE_rgb_means_whole_frame.data());
  EXPECT_EQ(ppl_qual_rgb_means_whole_frame(ctx_), s.qual_rgb_means_whole_frame.data());
  EXPECT_EQ(ppl_r_histogram(ctx_), s.r_histogram.data());
  EXPECT_EQ(ppl_g_histogram(ctx_), s.g_histogram.data());
  EXPECT_EQ(ppl_b_histogram(ctx_), s.b_histogram.data());
  int32_t columns, rows;
  EXPECT_EQ(ppl_n_sub_windows(ctx_, &columns, &rows), 48);
  EXPECT_EQ(std::pair(columns, rows), std::pair(8, 6));
}

}  // namespace
