#include <gtest/gtest.h>

#include <cstdint>
#include <vector>

#include "ppl.h"
#include "support/guarded_buffer.h"
#include "support/random.h"

/// Every convenience conversion gives what the conversion gives that it stands for.
namespace {

using Bytes = std::vector<uint8_t>;

Bytes bytes_of(const GuardedBuffer& buffer) { return {buffer.bytes().begin(), buffer.bytes().end()}; }

GuardedBuffer noise(size_t size, uint64_t seed) {
  GuardedBuffer buffer(size, 0);
  Random random(seed);
  for (uint8_t& byte : buffer.bytes()) byte = random.byte();
  return buffer;
}

class ConvenienceConversions : public testing::Test {
 protected:
  ~ConvenienceConversions() override { ppl_free(ctx_); }
  ppl_context* const ctx_ = ppl_init();
};

TEST_F(ConvenienceConversions, OfRawFrames) {
  using Form = decltype(&BaylorToI420MMX);
  using Entry = decltype(&ppl_process_blrtoi420);
  struct Case {
    Form forms[5];
    Entry entry;
  };
  const Case cases[] = {
      {{BaylorToI420MMX, BaylorToI420MMX_deci_2_1, BaylorToI420MMX_intp_1_2, BaylorToI420MMX_intp_1_2_stride,
        BaylorToI420MMX_intp_1_4_stride},
       ppl_process_blrtoi420},
      {{BaylorToYUYVMMX, BaylorToYUYVMMX_deci_2_1, BaylorToYUYVMMX_intp_1_2, BaylorToYUYVMMX_intp_1_2_stride,
        BaylorToYUYVMMX_intp_1_4_stride},
       ppl_process_blrtoyuyv},
      {{BaylorToUYVYMMX, BaylorToUYVYMMX_deci_2_1, BaylorToUYVYMMX_intp_1_2, BaylorToUYVYMMX_intp_1_2_stride,
        BaylorToUYVYMMX_intp_1_4_stride},
       ppl_process_blrtouyvy},
      {{BaylorToRGB24MMX, BaylorToRGB24MMX_deci_2_1, BaylorToRGB24MMX_intp_1_2, BaylorToRGB24MMX_intp_1_2_stride,
        BaylorToRGB24MMX_intp_1_4_stride},
       ppl_process_blrtorgb24},
      {{BaylorToRGB32MMX, BaylorToRGB32MMX_deci_2_1, BaylorToRGB32MMX_intp_1_2, BaylorToRGB32MMX_intp_1_2_stride,
        BaylorToRGB32MMX_intp_1_4_stride},
       ppl_process_blrtorgb32},
  };
  const int decimations[] = {0, 1, -1, -1, -1};
  const int row_distances[] = {1, 1, 1, 2, 4};
  const int width = 48, height = 16;
  for (const Case& c : cases) {
    for (int i = 0; i < 5; ++i) {
      SCOPED_TRACE(testing::Message() << "format " << &c - cases << ", form " << i);
      const int stride = width * row_distances[i];
      const GuardedBuffer same_source = noise(stride * height, 1);
      const GuardedBuffer expected = noise(width * height * 16, 2);
      ppl_set_decimation(ctx_, decimations[i], 0, 0);
      ASSERT_TRUE(c.entry(ctx_, same_source.data(), expected.data(), width, height, stride));

      const GuardedBuffer source = noise(stride * height, 1);
      const GuardedBuffer destination = noise(expected.size(), 2);
      ppl_set_decimation(ctx_, 2, 1, 1);
      EXPECT_FALSE(c.forms[i](ctx_, source.data(), destination.data(), 1, height));
      EXPECT_EQ(ppl_decimation(ctx_), 2);
      EXPECT_TRUE(c.forms[i](ctx_, source.data(), destination.data(), width, height));
      EXPECT_TRUE(bytes_of(destination) == bytes_of(expected));
      EXPECT_EQ(ppl_decimation(ctx_), decimations[i]);
    }
  }
}

TEST_F(ConvenienceConversions, OfPackedFrames) {
  using Conversion = decltype(&YUYVToI420MMX);
  const std::pair<Conversion, Conversion> cases[] = {
      {YUYVToI420MMX, ppl_process_yuyvtoi420},         {UYVYToI420MMX, ppl_process_uyvytoi420},
      {YUYVToRGB24MMX, ppl_process_yuyvtorgb24},       {UYVYToRGB24MMX, ppl_process_uyvytorgb24},
      {UYVYYYYYToI420MMX, ppl_process_uyvyyyyytoi420}, {YUYVYYYYToI420MMX, ppl_process_yuyvyyyytoi420},
      {RGB24ToRGB32MMX, ppl_process_rgb24torgb32},
  };
  const int width = 320, height = 240;
  const GuardedBuffer source = noise(width * height * 3, 1);
  for (const auto& [form, entry] : cases) {
    SCOPED_TRACE(testing::Message() << "case " << &form - &cases[0].first);
    const GuardedBuffer expected = noise(width * height * 4, 2);
    const uint8_t result = entry(ctx_, source.data(), expected.data(), width, height, width, height);
    const GuardedBuffer destination = noise(expected.size(), 2);
    EXPECT_EQ(form(ctx_, source.data(), destination.data(), width, height, width, height), result);
    EXPECT_TRUE(bytes_of(destination) == bytes_of(expected));
    EXPECT_FALSE(form(ctx_, source.data(), destination.data(), width, height, width, height + 1));
  }
}

TEST_F(ConvenienceConversions, OfInterlacedFrames) {
  struct Case {
    decltype(&IntlYUYVToYUYVMMX) form, form_without_motion_test, entry;
    bool other_order;
  };
  const Case cases[] = {
      {IntlYUYVToYUYVMMX, IntlYUYVToYUYVMMX_no_motion, ppl_process_intlyuyvtoyuyv, false},
      {IntlUYVYToUYVYMMX, IntlUYVYToUYVYMMX_no_motion, ppl_process_intluyvytouyvy, false},
      {IntlUYVYToYUYVMMX, IntlUYVYToYUYVMMX_no_motion, ppl_process_intluyvytouyvy, true},
      {IntlYUYVToUYVYMMX, IntlYUYVToUYVYMMX_no_motion, ppl_process_intlyuyvtoyuyv, true},
      {IntlYUYVToI420MMX, IntlYUYVToI420MMX_no_motion, ppl_process_intlyuyvtoi420, false},
      {IntlUYVYToI420MMX, IntlUYVYToI420MMX_no_motion, ppl_process_intluyvytoi420, false},
      {IntlYUYVToRGB24MMX, IntlYUYVToRGB24MMX_no_motion, ppl_process_intlyuyvtorgb24, false},
      {IntlUYVYToRGB24MMX, IntlUYVYToRGB24MMX_no_motion, ppl_process_intluyvytorgb24, false},
  };
  const int width = 320, height = 240;
  const GuardedBuffer reference = noise(width * height, 1);
  const GuardedBuffer even = noise(width * height, 2);
  const GuardedBuffer odd = noise(width * height, 3);
  for (const Case& c : cases) {
    for (const bool motion_test : {true, false}) {
      SCOPED_TRACE(testing::Message() << "case " << &c - cases << (motion_test ? "" : "without motion test"));
      // A field that equals its reference shows no motion.
      const GuardedBuffer& compared = motion_test ? reference : odd;
      const GuardedBuffer converted = noise(width * height * 3, 4);
      ASSERT_TRUE(
          c.entry(ctx_, compared.data(), even.data(), odd.data(), converted.data(), width, height, width, height));
      Bytes expected = bytes_of(converted);
      if (c.other_order) {
        for (int i = 0; i < 2 * width * height; i += 2) std::swap(expected[i], expected[i + 1]);
      }

      const GuardedBuffer destination = noise(converted.size(), 4);
      const auto form = motion_test ? c.form : c.form_without_motion_test;
      EXPECT_TRUE(
          form(ctx_, reference.data(), even.data(), odd.data(), destination.data(), width, height, width, height));
      EXPECT_TRUE(bytes_of(destination) == expected);
    }
  }
}

}  // namespace
