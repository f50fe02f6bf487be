/*
 * Checks the picture that a short form leaves behind when the real conversion does not run: input
 * bytes as luma with black after them, grey chroma, or plain white for RGB. The platform's save
 * and restore of the floating-point state are defined here, so save_works decides whether a
 * conversion can run at all, and states_to_restore keeps the balance of saves and restores. The
 * form returns false even though it has filled the destination.
 */
#include <gtest/gtest.h>

#include <cstdint>
#include <numeric>
#include <vector>

#include "platform/floating_point_state.h"
#include "ppl.h"
#include "support/guarded_buffer.h"
#include "support/named.h"

// A platform that can save the floating-point state only while a test says so.
static bool save_works = false;
// Successful saves less restores. Nothing resets it between tests, so an imbalance left by an
// earlier test in the same process shows up as well.
static int states_to_restore = 0;

bool ppl::KeSaveFloatingPointState(KFLOATING_SAVE&) {
  states_to_restore += save_works;
  return save_works;
}

void ppl::KeRestoreFloatingPointState(const KFLOATING_SAVE&) { --states_to_restore; }

namespace {

using Bytes = std::vector<uint8_t>;

Bytes operator+(Bytes a, const Bytes& b) {
  a.insert(a.end(), b.begin(), b.end());
  return a;
}

Bytes operator*(int count, const Bytes& pattern) {
  Bytes all;
  for (int i = 0; i < count; ++i) all = all + pattern;
  return all;
}

Bytes count_from(int first, int count) {
  Bytes all(count);
  std::iota(all.begin(), all.end(), static_cast<uint8_t>(first));
  return all;
}

/// Nothing can be read behind it.
GuardedBuffer input(int first, int count) {
  GuardedBuffer buffer = GuardedBuffer::up_to_page(count);
  std::iota(buffer.bytes().begin(), buffer.bytes().end(), static_cast<uint8_t>(first));
  return buffer;
}

/// Samples 1, 2, ... as pixels.
Bytes pixels(int count, bool luma_first) {
  Bytes all;
  for (int i = 1; i <= count; ++i)
    all = all + (luma_first ? Bytes{static_cast<uint8_t>(i), 128} : Bytes{128, static_cast<uint8_t>(i)});
  return all;
}

class ConvenienceStandIn : public testing::Test {
 protected:
  // The flag is global, and some tests end with it true.
  ConvenienceStandIn() { save_works = false; }
  ~ConvenienceStandIn() override { ppl_free(ctx_); }

  /// Lets the context take small YUV frames, whose pictures get black lines.
  void take_sizes(int width, int height, int black_lines) {
    // The last argument 0 admits sizes outside the table of known pairs. Black lines have to come
    // second, because a new frame size takes them out of the output height; 4 of them become 2
    // above and 2 below.
    ASSERT_TRUE(ppl_new_frame_sizes(ctx_, width, height, width, height, 0));
    ASSERT_TRUE(ppl_set_decimation(ctx_, 0, black_lines / 2, black_lines / 2));
  }

  /// What `convert(destination)` writes when the state cannot be saved, and the same when it can but the destination is
  /// off its boundary.
  template <class Convert>
  void expect(const Bytes& picture, Convert convert) {
    const uint32_t frames = ppl_n_frame(ctx_);
    for (const bool aligned : {true, false}) {
      save_works = !aligned;
      const GuardedBuffer destination(picture.size(), aligned ? 8 : 4);
      EXPECT_FALSE(convert(destination.data()));
      EXPECT_EQ(Bytes(destination.bytes().begin(), destination.bytes().end()), picture);
      EXPECT_EQ(destination.damage(), "");
    }
    EXPECT_EQ(ppl_n_frame(ctx_), frames);
    EXPECT_EQ(ppl_decimation(ctx_), 0);
  }

  ppl_context* const ctx_ = ppl_init();
};

const Bytes grey = {128};
const Bytes black = {16};
const Bytes white = {255};
const Bytes black_yuyv = {16, 128};
const Bytes black_uyvy = {128, 16};

TEST_F(ConvenienceStandIn, OfRawFrames) {
  struct Case {
    const char* name;
    decltype(&BaylorToI420MMX) convert;
    int width, height, input_bytes;
    Bytes picture;
  };
  // The output size follows the form. At 6 x 4, intp_1_2 makes 12 x 8 = 96 luma samples: 24 come
  // from the input, 72 are black, and 48 grey bytes are the chroma. With deci_2_1, 8 x 4 becomes 4
  // x 2, filled with the first 8 input bytes and not with every second one. Odd sizes round down:
  // 5 x 3 gives 2 x 1 pixels, 6 bytes of RGB24, and 18 luma samples get 2 * (18 / 4) = 8 grey
  // bytes. In the last row the stride is 4 * 322 = 1288, above the limit of 1280.
  const Case cases[] = {
      {NAMED(BaylorToI420MMX), 6, 4, 24, count_from(1, 24) + 12 * grey},
      {NAMED(BaylorToI420MMX_deci_2_1), 8, 4, 32, count_from(1, 8) + 4 * grey},
      {NAMED(BaylorToI420MMX_intp_1_2), 6, 4, 24, count_from(1, 24) + 72 * black + 48 * grey},
      {NAMED(BaylorToI420MMX_intp_1_2_stride), 6, 4, 48, count_from(1, 48) + 48 * black + 48 * grey},
      {NAMED(BaylorToI420MMX_intp_1_4_stride), 6, 4, 96, count_from(1, 96) + 48 * grey},
      {NAMED(BaylorToYUYVMMX), 6, 4, 24, pixels(24, true)},
      {NAMED(BaylorToYUYVMMX_intp_1_2), 6, 4, 24, pixels(24, true) + 72 * black_yuyv},
      {NAMED(BaylorToUYVYMMX_intp_1_2_stride), 6, 4, 48, pixels(48, false) + 48 * black_uyvy},
      {NAMED(BaylorToRGB24MMX), 6, 4, 24, 72 * white},
      {NAMED(BaylorToRGB32MMX_intp_1_2), 6, 4, 24, 384 * white},
      // No byte more than a destination of such a size has.
      {NAMED(BaylorToI420MMX), 6, 3, 18, count_from(1, 18) + 8 * grey},
      {NAMED(BaylorToRGB24MMX_deci_2_1), 5, 3, 15, 6 * white},
      // The conversion itself refuses rows that lie so far apart.
      {NAMED(BaylorToRGB24MMX_intp_1_4_stride), 322, 2, 4 * 322 * 2, 3 * 644 * 4 * white},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    const GuardedBuffer source = input(1, c.input_bytes);
    expect(c.picture,
           [&](uint8_t* destination) { return c.convert(ctx_, source.data(), destination, c.width, c.height); });
  }
}

TEST_F(ConvenienceStandIn, OfPackedFrames) {
  struct Case {
    const char* name;
    decltype(&YUYVToI420MMX) convert;
    int input_bytes;
    Bytes picture;
  };
  // Each picture has 8 x 6 = 48 pixels. The 32 bytes of an 8 x 2 YUYV frame are taken as luma in
  // their order, chroma bytes included; 16 black samples complete the luma, and 24 grey bytes
  // follow.
  const Case cases[] = {
      {NAMED(YUYVToI420MMX), 32, count_from(1, 32) + 16 * black + 24 * grey},
      {NAMED(UYVYYYYYToI420MMX), 24, count_from(1, 24) + 24 * black + 24 * grey},
      {NAMED(UYVYToRGB24MMX), 32, 144 * white},
      {NAMED(RGB24ToRGB32MMX), 48, 192 * white},
  };
  // A pair of sizes that the conversions themselves refuse.
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    const GuardedBuffer source = input(1, c.input_bytes);
    expect(c.picture, [&](uint8_t* destination) { return c.convert(ctx_, source.data(), destination, 8, 2, 8, 6); });
  }
}

TEST_F(ConvenienceStandIn, OfInterlacedFrames) {
  struct Case {
    const char* name;
    decltype(&IntlYUYVToYUYVMMX) convert;
    Bytes picture;
  };
  // The fields lie one below the other, not row by row: 32 bytes of the even field are two rows, a
  // black row follows, then the same for the odd field. No bytes are swapped for the other order.
  // I420 takes the even field alone.
  const Case cases[] = {
      {NAMED(IntlUYVYToYUYVMMX), count_from(1, 32) + 8 * black_yuyv + count_from(101, 32) + 8 * black_yuyv},
      {NAMED(IntlYUYVToUYVYMMX_no_motion), count_from(1, 32) + 8 * black_uyvy + count_from(101, 32) + 8 * black_uyvy},
      {NAMED(IntlYUYVToI420MMX), count_from(1, 32) + 16 * black + 24 * grey},
      {NAMED(IntlUYVYToRGB24MMX_no_motion), 144 * white},
  };
  const GuardedBuffer reference = input(0, 32);
  const GuardedBuffer even = input(1, 32);
  const GuardedBuffer odd = input(101, 32);
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    expect(c.picture, [&](uint8_t* destination) {
      return c.convert(ctx_, reference.data(), even.data(), odd.data(), destination, 8, 4, 8, 6);
    });
  }
}

TEST_F(ConvenienceStandIn, IsNothingWithoutBuffers) {
  // Sizes that the conversion accepts, so that with a working save the null pointer is what makes
  // the calls fail.
  take_sizes(4, 2, 0);
  const GuardedBuffer buffer = input(1, 32);
  uint8_t* const data = buffer.data();
  for (const bool works : {false, true}) {
    save_works = works;
    EXPECT_FALSE(BaylorToRGB24MMX(ctx_, nullptr, data, 4, 2));
    EXPECT_FALSE(BaylorToI420MMX(ctx_, data, nullptr, 4, 2));
    EXPECT_FALSE(YUYVToRGB24MMX(ctx_, nullptr, data, 4, 2, 4, 2));
    EXPECT_FALSE(IntlYUYVToRGB24MMX(ctx_, nullptr, data, data, data, 4, 2, 4, 2));
    EXPECT_FALSE(IntlYUYVToRGB24MMX(ctx_, data, nullptr, data, data, 4, 2, 4, 2));
    // This form needs no reference, so here the null odd field is the reason.
    EXPECT_FALSE(IntlYUYVToRGB24MMX_no_motion(ctx_, nullptr, data, nullptr, data, 4, 2, 4, 2));
  }
  EXPECT_EQ(Bytes(buffer.bytes().begin(), buffer.bytes().end()), count_from(1, 32));
}

TEST_F(ConvenienceStandIn, HasAnySizeWithinTheLimits) {
  const GuardedBuffer source(1280 * 1024 * 2, 8);
  const GuardedBuffer destination(2560 * 2048 * 3, 8);
  const auto stands_in = [&](int input_width, int input_height, int output_width, int output_height) {
    // White makes the first byte 255, so a byte that is still 0 shows that nothing was written.
    destination.bytes().front() = 0;
    EXPECT_FALSE(YUYVToRGB24MMX(ctx_, source.data(), destination.data(), input_width, input_height, output_width,
                                output_height));
    return destination.bytes().front() != 0;
  };
  // The two ends of the range: input from 2 x 2 to 1280 x 1024, output from 1 x 1 to 2560 x 2048.
  EXPECT_TRUE(stands_in(2, 2, 1, 1));
  EXPECT_TRUE(stands_in(1280, 1024, 2560, 2048));
  // The sides need a check of their own: -2 x -2 has the harmless product 4.
  const struct {
    int input_width, input_height, output_width, output_height;
  } beyond[] = {
      {1, 2, 1, 1}, {2, 1, 1, 1}, {1281, 2, 1, 1}, {2, 1025, 1, 1},      {-2, -2, 1, 1},
      {2, 2, 0, 1}, {2, 2, 1, 0}, {2, 2, 2561, 1}, {2, 2, 1, INT32_MAX}, {2, 2, 1, 2049},
  };
  for (const auto& [input_width, input_height, output_width, output_height] : beyond) {
    EXPECT_FALSE(stands_in(input_width, input_height, output_width, output_height))
        << input_width << 'x' << input_height << " to " << output_width << 'x' << output_height;
  }
  destination.bytes().front() = 0;
  // Four times this width overflows an int, so the limit must apply before the multiplication. In
  // the next call the halved height, 512, is in range, but the input height of 1025 is not.
  EXPECT_FALSE(BaylorToRGB24MMX_intp_1_4_stride(ctx_, source.data(), destination.data(), INT32_MAX, 2));
  EXPECT_FALSE(BaylorToRGB24MMX_deci_2_1(ctx_, source.data(), destination.data(), 2, 1025));
  EXPECT_EQ(destination.bytes().front(), 0);
}

TEST_F(ConvenienceStandIn, LeavesTheSizesOfTheContext) {
  take_sizes(8, 2, 4);
  const GuardedBuffer frame = input(1, 320 * 240 * 2);
  const GuardedBuffer picture(160 * 120 * 3, 0);
  EXPECT_FALSE(BaylorToRGB24MMX(ctx_, frame.data(), picture.data(), 16, 16));
  // This pair is in the table of known sizes, so taking it over into the context would work, and
  // the last call would then fail.
  EXPECT_FALSE(YUYVToRGB24MMX(ctx_, frame.data(), picture.data(), 320, 240, 160, 120));
  save_works = true;
  // 8 x 2 to 8 x 6 is no known pair; it converts because the context still holds the sizes from
  // take_sizes, 2 + 2 + 2 lines.
  EXPECT_TRUE(YUYVToRGB24MMX(ctx_, frame.data(), picture.data(), 8, 2, 8, 6));
}

TEST_F(ConvenienceStandIn, EverySavedStateIsRestored) {
  save_works = true;
  const GuardedBuffer source(16 * 16, 0);
  const GuardedBuffer destination(16 * 16 * 3, 0);
  EXPECT_TRUE(BaylorToRGB24MMX(ctx_, source.data(), destination.data(), 16, 16));
  // The state could be saved, but the width is over the limit; the refusal must leave the count
  // balanced too.
  EXPECT_FALSE(BaylorToRGB24MMX(ctx_, source.data(), destination.data(), 1281, 1));
  EXPECT_EQ(states_to_restore, 0);
}

}  // namespace
