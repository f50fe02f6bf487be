/*
 * Checks how the context works out its output size from frame size, decimation and black lines,
 * and which values it refuses. A frame size can be set alone, with decimation and black lines to
 * follow, or as a pair of input and output sizes from which the context finds both. The tests
 * compare a snapshot of eight stored values, so a refused call that changed only one of them is
 * noticed.
 */
#include <gtest/gtest.h>

#include "context/context.h"

namespace {

class Geometry : public testing::Test {
 protected:
  ~Geometry() override { DriverEntry(nullptr, nullptr); }

  using Sizes = std::array<int32_t, 8>;
  /// Everything that a refused call must leave alone.
  Sizes sizes() const {
    const ppl_context& c = *ctx_;
    const int32_t top = c.decimation_top_black_lines;
    const int32_t bottom = c.decimation_bottom_black_lines;
    return {c.width, c.height, c.stride, c.decimation, top, bottom, c.out_width, c.out_height};
  }

  ppl_context* const ctx_ = ppl_init();
};

TEST_F(Geometry, OutputSizeFollowsDecimationAndBlackLines) {
  struct Case {
    int32_t decimation, top, bottom;
    int32_t out_width, out_height;
  };
  ASSERT_TRUE(ppl_new_frame_size(ctx_, 641, 481, 700));
  // Each halving rounds down, and black lines are added after scaling: at decimation 2, 481 lines
  // become 120, plus 3 and 4 is 127. A negative count takes lines away, as 481 - 1 = 480.
  const Case cases[] = {
      {0, 0, 0, 641, 481}, {1, 0, 0, 320, 240}, {2, 3, 4, 160, 127}, {-1, 0, 0, 1282, 962}, {0, -1, 0, 641, 480},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(testing::Message() << "decimation " << c.decimation << ", black lines " << c.top << ", " << c.bottom);
    ASSERT_TRUE(ppl_set_decimation(ctx_, c.decimation, c.top, c.bottom));
    EXPECT_EQ(sizes(), (Sizes{641, 481, 700, c.decimation, c.top, c.bottom, c.out_width, c.out_height}));
    EXPECT_EQ(ctx_->out_pixels, c.out_width * c.out_height);
    EXPECT_EQ(ctx_->out_pixels_div4, c.out_width * c.out_height / 4);
  }
}

TEST_F(Geometry, BlackLinesStayStoredButLeaveTheOutputWithTheNextSize) {
  ppl_new_frame_size(ctx_, 800, 600, 800);
  ppl_set_decimation(ctx_, 0, 10, 10);
  EXPECT_EQ(ctx_->out_height, 620);
  ppl_new_frame_size(ctx_, 800, 600, 800);
  EXPECT_EQ(ctx_->out_height, 600);
  EXPECT_TRUE(ppl_set_decimation(ctx_, 0, 10, 10));
  // Repeating the stored values succeeds but does not work out the output again, so the 20 lines
  // stay out of it. Other values are needed to bring black lines back.
  EXPECT_EQ(ctx_->out_height, 600);
  EXPECT_EQ(ppl_decimation_top_black_lines(ctx_), 10);
}

/// Each pair with its least output height. Where that is the scaled input height, there are no black lines.
TEST_F(Geometry, SizeTable) {
  struct Pair {
    int32_t input_width, input_height, output_width, output_height, decimation;
  };
  // clang-format off
  const Pair pairs[] = {
    {1280, 1024,  1280, 1024,  0},
    { 720,  576,   720,  576,  0},
    { 720,  480,   720,  480,  0},
    { 704,  576,   704,  576,  0},
    { 704,  576,   352,  288,  1},
    { 704,  576,   176,  144,  2},
    { 704,  480,   704,  480,  0},
    { 704,  480,   352,  240,  1},
    { 704,  480,   176,  120,  2},
    { 640,  480,   640,  480,  0},
    { 640,  480,  1280,  960, -1},
    { 640,  480,   320,  240,  1},
    { 640,  480,   160,  120,  2},
    { 480,  576,   480,  576,  0},
    { 480,  480,   480,  480,  0},
    { 320,  240,   320,  240,  0},
    { 320,  240,   160,  120,  1},
  };
  // clang-format on
  for (const Pair& p : pairs) {
    SCOPED_TRACE(testing::Message() << p.input_width << "x" << p.input_height << " to " << p.output_width);
    EXPECT_TRUE(ppl_new_frame_sizes(ctx_, p.input_width, p.input_height, p.output_width, p.output_height, 1));
    const Sizes expected = {p.input_width,  p.input_height, p.input_width, p.decimation, 0, 0,
                            p.output_width, p.output_height};
    EXPECT_EQ(sizes(), expected);
    // One line less than the scaled input is refused for every pair, and must leave the sizes just
    // set.
    EXPECT_FALSE(ppl_new_frame_sizes(ctx_, p.input_width, p.input_height, p.output_width, p.output_height - 1, 1));
    EXPECT_EQ(sizes(), expected);
    // Only these input widths take any number of extra lines; the others refuse even one.
    const bool takes_black_lines = p.input_width == 720 || p.input_width == 704;
    EXPECT_EQ(ppl_new_frame_sizes(ctx_, p.input_width, p.input_height, p.output_width, p.output_height + 1, 1),
              takes_black_lines);
  }
}

TEST_F(Geometry, SizesWithBlackLinesOrOfTheirOwn) {
  struct Case {
    int32_t input_width, input_height, output_width, output_height;
    int32_t decimation, top, bottom;
    int32_t out_width, out_height;
  };
  // One context for all, so each case also meets what the one before it left behind.
  const Case cases[] = {
      {704, 480, 704, 576, 0, 48, 48, 704, 576},
      {720, 480, 720, 576, 0, 48, 48, 720, 576},
      {704, 576, 352, 300, 1, 6, 6, 352, 300},
      {704, 480, 176, 121, 2, 0, 1, 176, 121},
      {480, 480, 480, 576, 0, 48, 48, 480, 576},
      // Pairs that convert the whole frame.
      {640, 480, 352, 288, 0, 0, 0, 640, 480},
      {640, 480, 352, 240, 0, 0, 0, 640, 480},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(testing::Message() << c.input_width << "x" << c.input_height << " to " << c.output_width << "x"
                                    << c.output_height);
    EXPECT_TRUE(ppl_new_frame_sizes(ctx_, c.input_width, c.input_height, c.output_width, c.output_height, 1));
    EXPECT_EQ(sizes(), (Sizes{c.input_width, c.input_height, c.input_width, c.decimation, c.top, c.bottom, c.out_width,
                              c.out_height}));
  }
  // With 0 as the last argument the output size is not looked up: 1 x 1 is accepted, and the frame
  // keeps its own 800 x 600.
  EXPECT_TRUE(ppl_new_frame_sizes(ctx_, 800, 600, 1, 1, 0));
  EXPECT_EQ(sizes(), (Sizes{800, 600, 800, 0, 0, 0, 800, 600}));
}

TEST_F(Geometry, RefusalChangesNothing) {
  ppl_new_frame_size(ctx_, 640, 480, 700);
  ppl_set_decimation(ctx_, 1, 2, 3);
  const Sizes before = sizes();

  const int32_t frame_sizes[][3] = {
      {1, 2, 2}, {2, 1, 2}, {1281, 2, 2}, {2, 1025, 2}, {2, 2, 1281}, {-2, 2, 2}, {2, 2, -1},
  };
  for (const auto& [width, height, stride] : frame_sizes) {
    EXPECT_FALSE(ppl_new_frame_size(ctx_, width, height, stride)) << width << ", " << height << ", " << stride;
  }
  // Too many black lines are those that make a negative height, or a frame of 2 GB.
  const int32_t decimations[][3] = {
      {-2, 0, 0}, {3, 0, 0}, {0, -481, 0}, {0, INT32_MIN, INT32_MIN}, {0, 838381, 0}, {0, INT32_MAX, INT32_MAX},
  };
  for (const auto& [decimation, top, bottom] : decimations) {
    EXPECT_FALSE(ppl_set_decimation(ctx_, decimation, top, bottom)) << decimation << ", " << top << ", " << bottom;
  }
  // Width 480 takes 480 or 576 lines but nothing between, 640 to 352 just 288 or 240, and 800 x
  // 600 is no known pair.
  const int32_t pairs[][4] = {
      {480, 576, 480, 480}, {480, 480, 480, 500},       {480, 480, 480, 575},
      {640, 480, 352, 287}, {640, 480, 352, 239},       {720, 480, 720, 479},
      {720, 480, 720, -1},  {720, 480, 720, INT32_MAX}, {800, 600, 800, 600},
  };
  for (const auto& [input_width, input_height, output_width, output_height] : pairs) {
    EXPECT_FALSE(ppl_new_frame_sizes(ctx_, input_width, input_height, output_width, output_height, 1))
        << input_width << "x" << input_height << " to " << output_width << "x" << output_height;
  }
  // The input limits hold even when the pair is not looked up.
  EXPECT_FALSE(ppl_new_frame_sizes(ctx_, 1281, 600, 0, 0, 0));
  EXPECT_EQ(sizes(), before);
  // One line below the refused count. It comes after the comparison because it changes the
  // context.
  EXPECT_TRUE(ppl_set_decimation(ctx_, 0, 838380, 0));
}

TEST_F(Geometry, SmallestAndLargestFrames) {
  // A stride of 0 is accepted, although a negative one is not.
  EXPECT_TRUE(ppl_new_frame_size(ctx_, 2, 2, 0));
  EXPECT_TRUE(ppl_new_frame_size(ctx_, 1280, 1024, 1280));
  EXPECT_TRUE(ppl_set_decimation(ctx_, -1, 0, 0));
  // The largest output, 2560 x 2048, is the largest frame doubled both ways.
  EXPECT_EQ(ctx_->out_pixels, 2560 * 2048);
}

TEST_F(Geometry, AbsurdBlackLinesBeforeTheFirstFrame) {
  // No frame size has been set yet, so even one line less is refused, which a frame of 481 lines
  // accepts.
  EXPECT_FALSE(ppl_set_decimation(ctx_, 0, INT32_MAX, INT32_MAX));
  EXPECT_FALSE(ppl_set_decimation(ctx_, 0, -1, 0));
}

}  // namespace
