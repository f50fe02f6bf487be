/*
 * Runs each short conversion form and the ppl_process_ entry point behind it on equal inputs, then
 * compares the whole destination buffers. Buffers are filled with seeded noise, so two of one size
 * and seed start out equal, and bytes that neither call writes still match. The context carries
 * decimation and frame count from call to call, so the direct call comes first and the checks then
 * read what the short form did to that shared state.
 */
#include <gtest/gtest.h>

#include <cstdint>
#include <vector>

#include "ppl.h"
#include "support/guarded_buffer.h"
#include "support/named.h"
#include "support/random.h"

/// Every convenience conversion gives what the conversion gives that it stands for.
namespace {

using Bytes = std::vector<uint8_t>;

Bytes bytes_of(const GuardedBuffer& buffer) { return {buffer.bytes().begin(), buffer.bytes().end()}; }

/// On an 8-byte boundary, which is all that these conversions ask for.
GuardedBuffer noise(size_t size, uint64_t seed) {
  GuardedBuffer buffer(size, 8);
  Random random(seed);
  for (uint8_t& byte : buffer.bytes()) byte = random.byte();
  return buffer;
}

// GoogleTest builds a new fixture for each test, so no decimation or frame count passes from one
// test to the next; the cases within a test share one context.
class ConvenienceConversions : public testing::Test {
 protected:
  ~ConvenienceConversions() override { ppl_free(ctx_); }
  ppl_context* const ctx_ = ppl_init();
};

TEST_F(ConvenienceConversions, OfRawFrames) {
  struct Case {
    const char* name;
    decltype(&BaylorToI420MMX) form;
    decltype(&ppl_process_blrtoi420) entry;
    // row_distance is the step from one source row to the next in widths: 48 samples at 4 give a
    // stride of 192.
    int decimation, row_distance;
  };
  // clang-format off
#define FORMS(name, entry)                       \
  {NAMED(name),                   entry,  0, 1}, \
  {NAMED(name##_deci_2_1),        entry,  1, 1}, \
  {NAMED(name##_intp_1_2),        entry, -1, 1}, \
  {NAMED(name##_intp_1_2_stride), entry, -1, 2}, \
  {NAMED(name##_intp_1_4_stride), entry, -1, 4}
  const Case cases[] = {
    FORMS(BaylorToI420MMX, ppl_process_blrtoi420),
    FORMS(BaylorToYUYVMMX, ppl_process_blrtoyuyv),
    FORMS(BaylorToUYVYMMX, ppl_process_blrtouyvy),
    FORMS(BaylorToRGB24MMX, ppl_process_blrtorgb24),
    FORMS(BaylorToRGB32MMX, ppl_process_blrtorgb32),
  };
  // clang-format on
  const int width = 48, height = 16;
  for (const Case& c : cases) {
    SCOPED_TRACE(c.name);
    const int stride = width * c.row_distance;
    const GuardedBuffer same_source = noise(stride * height, 1);
    // Sixteen bytes a source pixel cover the largest case: RGB32 at decimation -1 has 2 x 2 output
    // pixels of 4 bytes each.
    const GuardedBuffer expected = noise(width * height * 16, 2);
    ppl_set_decimation(ctx_, c.decimation, 0, 0);
    ASSERT_TRUE(c.entry(ctx_, same_source.data(), expected.data(), width, height, stride));

    const GuardedBuffer source = noise(stride * height, 1);
    const GuardedBuffer destination = noise(expected.size(), 2);
    // No case has decimation 2 or black lines, so the checks below can tell whether the form put
    // in its own values.
    ppl_set_decimation(ctx_, 2, 1, 1);
    // A refused width of 1 must leave the 2 in place. The accepted call after it replaces the 2
    // with the decimation of the case, which then stays set.
    EXPECT_FALSE(c.form(ctx_, source.data(), destination.data(), 1, height));
    EXPECT_EQ(ppl_decimation(ctx_), 2);
    EXPECT_TRUE(c.form(ctx_, source.data(), destination.data(), width, height));
    EXPECT_TRUE(bytes_of(destination) == bytes_of(expected));
    EXPECT_EQ(ppl_decimation(ctx_), c.decimation);
  }
}

TEST_F(ConvenienceConversions, OfPackedFrames) {
  struct Case {
    const char* name;
    decltype(&YUYVToI420MMX) form, entry;
  };
  const Case cases[] = {
      {NAMED(YUYVToI420MMX), ppl_process_yuyvtoi420},         {NAMED(UYVYToI420MMX), ppl_process_uyvytoi420},
      {NAMED(YUYVToRGB24MMX), ppl_process_yuyvtorgb24},       {NAMED(UYVYToRGB24MMX), ppl_process_uyvytorgb24},
      {NAMED(UYVYYYYYToI420MMX), ppl_process_uyvyyyyytoi420}, {NAMED(YUYVYYYYToI420MMX), ppl_process_yuyvyyyytoi420},
      {NAMED(RGB24ToRGB32MMX), ppl_process_rgb24torgb32},
  };
  const int width = 320, height = 240;
  const GuardedBuffer source = noise(width * height * 3, 1);
  for (const auto& [name, form, entry] : cases) {
    SCOPED_TRACE(name);
    const GuardedBuffer expected = noise(width * height * 4, 2);
    const uint8_t result = entry(ctx_, source.data(), expected.data(), width, height, width, height);
    // Read between the two calls, so that the rise by one belongs to the short form alone.
    const uint32_t frames = ppl_n_frame(ctx_);
    const GuardedBuffer destination = noise(expected.size(), 2);
    EXPECT_EQ(form(ctx_, source.data(), destination.data(), width, height, width, height), result);
    EXPECT_EQ(ppl_n_frame(ctx_), frames + 1);
    EXPECT_TRUE(bytes_of(destination) == bytes_of(expected));
    EXPECT_FALSE(form(ctx_, source.data(), destination.data(), width, height, width, height + 1));
  }
}

TEST_F(ConvenienceConversions, OfInterlacedFrames) {
  struct Case {
    const char* name;
    decltype(&IntlYUYVToYUYVMMX) form, form_without_motion_test, entry;
    // Set where the form's byte order differs from that of its entry point. The expected picture
    // then has each pair of bytes swapped: U Y V Y becomes Y U Y V.
    bool other_order;
  };
  const Case cases[] = {
      {NAMED(IntlYUYVToYUYVMMX), IntlYUYVToYUYVMMX_no_motion, ppl_process_intlyuyvtoyuyv, false},
      {NAMED(IntlUYVYToUYVYMMX), IntlUYVYToUYVYMMX_no_motion, ppl_process_intluyvytouyvy, false},
      {NAMED(IntlUYVYToYUYVMMX), IntlUYVYToYUYVMMX_no_motion, ppl_process_intluyvytouyvy, true},
      {NAMED(IntlYUYVToUYVYMMX), IntlYUYVToUYVYMMX_no_motion, ppl_process_intlyuyvtoyuyv, true},
      {NAMED(IntlYUYVToI420MMX), IntlYUYVToI420MMX_no_motion, ppl_process_intlyuyvtoi420, false},
      {NAMED(IntlUYVYToI420MMX), IntlUYVYToI420MMX_no_motion, ppl_process_intluyvytoi420, false},
      {NAMED(IntlYUYVToRGB24MMX), IntlYUYVToRGB24MMX_no_motion, ppl_process_intlyuyvtorgb24, false},
      {NAMED(IntlUYVYToRGB24MMX), IntlUYVYToRGB24MMX_no_motion, ppl_process_intluyvytorgb24, false},
  };
  const int width = 320, height = 240;
  // A field has half the lines at 2 bytes a pixel: 320 * 120 * 2 equals width * height.
  const GuardedBuffer reference = noise(width * height, 1);
  const GuardedBuffer even = noise(width * height, 2);
  const GuardedBuffer odd = noise(width * height, 3);
  for (const Case& c : cases) {
    for (const bool motion_test : {true, false}) {
      SCOPED_TRACE(testing::Message() << c.name << (motion_test ? "" : "_no_motion"));
      // A field that equals its reference shows no motion.
      const GuardedBuffer& compared = motion_test ? reference : odd;
      const GuardedBuffer converted = noise(width * height * 3, 4);
      ASSERT_TRUE(
          c.entry(ctx_, compared.data(), even.data(), odd.data(), converted.data(), width, height, width, height));
      Bytes expected = bytes_of(converted);
      if (c.other_order) {
        // Only the 2 bytes a pixel of the picture are swapped. The last third of the buffer keeps
        // its noise, as it must in the form's destination.
        for (int i = 0; i < 2 * width * height; i += 2) std::swap(expected[i], expected[i + 1]);
      }

      const GuardedBuffer destination = noise(converted.size(), 4);
      const auto form = motion_test ? c.form : c.form_without_motion_test;
      // The form with a motion test must refuse a null reference; the one without must convert all
      // the same.
      EXPECT_EQ(form(ctx_, nullptr, even.data(), odd.data(), destination.data(), width, height, width, height),
                !motion_test);
      EXPECT_TRUE(
          form(ctx_, reference.data(), even.data(), odd.data(), destination.data(), width, height, width, height));
      EXPECT_TRUE(bytes_of(destination) == expected);
    }
  }
}

}  // namespace
