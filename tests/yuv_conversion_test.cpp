/*
 * Runs the YUV conversions on made-up frames and compares the pictures with those of a separate
 * model, byte by byte. Adapters give all entry points one signature, so a single table of
 * conversions can drive the tests. The fixture places the buffers, predicts which code path will
 * run, and checks sources, guard bytes and the frame count besides the picture. Fixed checksums
 * and hand-worked colours back this up where model and code could share a mistake. Each test has
 * its own context, whose size, decimation and mirrors must be set to match the model before a
 * conversion.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <string>
#include <vector>

#include "model/yuv_model.h"
#include "ppl.h"
#include "support/crc32.h"
#include "support/guarded_buffer.h"
#include "support/random.h"
#include "yuv/process.h"

namespace {

namespace engine = ppl::yuv;
using engine::MotionTest;
using model::yuv::Fields;
using model::yuv::Input;
using model::yuv::Output;

// What the caller asks for, which need not be what is written: the size table below turns a
// request of 640x480 to 352x288 into a picture of 640x480.
struct Sizes {
  int input_width;
  int input_height;
  int output_width;
  int output_height;
};

using Entry = uint8_t (*)(ppl_context*, const Fields&, uint8_t* destination, const Sizes&);

// A progressive frame travels in the even field; the other two pointers are not used.
template <auto process>
uint8_t packed(ppl_context* context, const Fields& frame, uint8_t* destination, const Sizes& s) {
  return process(context, frame.even, destination, s.input_width, s.input_height, s.output_width, s.output_height);
}

// Keeps the argument order of the entry points in one place: the reference comes first, then the
// even and the odd field.
template <auto process>
uint8_t fields(ppl_context* context, const Fields& frame, uint8_t* destination, const Sizes& s) {
  return process(context, frame.reference, frame.even, frame.odd, destination, s.input_width, s.input_height,
                 s.output_width, s.output_height);
}

/// What only the convenience conversions call.
template <engine::Input input, MotionTest motion_test, engine::Output output>
uint8_t unnamed(ppl_context* context, const Fields& frame, uint8_t* destination, const Sizes& s) {
  return engine::process_fields(*context, input, {frame.reference, frame.even, frame.odd}, motion_test, output,
                                destination, {s.input_width, s.input_height, s.output_width, s.output_height});
}

// The values index the kinds in `name`, so their order must match the strings there.
enum Kind { progressive, woven, motion };

// Ties an entry point to the formats that the model is told to use for it.
struct Conversion {
  Input input;
  Kind kind;
  Output output;
  Entry entry;
};

// The strings are picked by enumerator value, so they have to stand in the order in which the
// model declares its inputs and outputs.
std::string name(const Conversion& c) {
  const char* const inputs[] = {"YUYV", "UYVY", "12-bit"};
  const char* const kinds[] = {"", " fields without motion test", " fields"};
  const char* const outputs[] = {"YUYV", "UYVY", "I420", "RGB24"};
  return inputs[static_cast<int>(c.input)] + std::string(kinds[c.kind]) + " to " + outputs[static_cast<int>(c.output)];
}

// Two entry points share the 12-bit input and must give the same picture in spite of their
// different names. The size table test picks rows 0 and 10 by position, so a new row belongs
// behind those.
const Conversion conversions[] = {
    {Input::yuyv, progressive, Output::i420, packed<ppl_process_yuyvtoi420>},
    {Input::uyvy, progressive, Output::i420, packed<ppl_process_uyvytoi420>},
    {Input::yuyv, progressive, Output::rgb24, packed<ppl_process_yuyvtorgb24>},
    {Input::uyvy, progressive, Output::rgb24, packed<ppl_process_uyvytorgb24>},
    {Input::uyvyyyyy, progressive, Output::i420, packed<ppl_process_uyvyyyyytoi420>},
    {Input::uyvyyyyy, progressive, Output::i420, packed<ppl_process_yuyvyyyytoi420>},
    {Input::yuyv, motion, Output::yuyv, fields<ppl_process_intlyuyvtoyuyv>},
    {Input::uyvy, motion, Output::uyvy, fields<ppl_process_intluyvytouyvy>},
    {Input::yuyv, motion, Output::i420, fields<ppl_process_intlyuyvtoi420>},
    {Input::uyvy, motion, Output::i420, fields<ppl_process_intluyvytoi420>},
    {Input::yuyv, motion, Output::rgb24, fields<ppl_process_intlyuyvtorgb24>},
    {Input::uyvy, motion, Output::rgb24, fields<ppl_process_intluyvytorgb24>},
    {Input::yuyv, motion, Output::uyvy, unnamed<engine::Input::yuyv, MotionTest::on, engine::Output::uyvy>},
    {Input::uyvy, motion, Output::yuyv, unnamed<engine::Input::uyvy, MotionTest::on, engine::Output::yuyv>},
    {Input::yuyv, woven, Output::yuyv, unnamed<engine::Input::yuyv, MotionTest::off, engine::Output::yuyv>},
    {Input::yuyv, woven, Output::uyvy, unnamed<engine::Input::yuyv, MotionTest::off, engine::Output::uyvy>},
    {Input::uyvy, woven, Output::yuyv, unnamed<engine::Input::uyvy, MotionTest::off, engine::Output::yuyv>},
    {Input::yuyv, woven, Output::i420, unnamed<engine::Input::yuyv, MotionTest::off, engine::Output::i420>},
    {Input::yuyv, woven, Output::rgb24, unnamed<engine::Input::yuyv, MotionTest::off, engine::Output::rgb24>},
    {Input::uyvy, woven, Output::uyvy, unnamed<engine::Input::uyvy, MotionTest::off, engine::Output::uyvy>},
    {Input::uyvy, woven, Output::i420, unnamed<engine::Input::uyvy, MotionTest::off, engine::Output::i420>},
    {Input::uyvy, woven, Output::rgb24, unnamed<engine::Input::uyvy, MotionTest::off, engine::Output::rgb24>},
};

size_t picture_bytes(Output output, int width, int height) {
  const size_t pixels = static_cast<size_t>(width) * static_cast<size_t>(height);
  switch (output) {
    // Each chroma plane is rounded down by itself: 5x3 pixels take 15 + 2 * 3 = 21 bytes.
    case Output::i420: return pixels + 2 * (pixels / 4);
    case Output::rgb24: return 3 * pixels;
    default: return 2 * pixels;
  }
}

// The bytes of one source buffer. For interlaced input that is one field, and an odd height loses
// its last row: 90x17 gives 2 * 90 * 8 = 1440 bytes.
size_t input_bytes(const model::yuv::Conversion& c) {
  if (c.input == Input::uyvyyyyy) return static_cast<size_t>(3 * c.width * c.height / 2);
  return static_cast<size_t>(c.interlaced ? 2 * c.width * (c.height / 2) : 2 * c.width * c.height);
}

bool processor_has_sse2() { return __builtin_cpu_supports("sse2"); }

std::vector<uint8_t> copy(const GuardedBuffer& buffer) { return {buffer.bytes().begin(), buffer.bytes().end()}; }

class YuvConversion : public testing::Test {
 protected:
  ~YuvConversion() override { ppl_free(context); }

  /// Where the next buffers lie: on a 16-byte boundary, with their end against a page that cannot be touched, or
  /// anywhere.
  enum class Place { aligned, up_to_page, anywhere };

  GuardedBuffer buffer(size_t size) {
    if (place == Place::up_to_page) return GuardedBuffer::up_to_page(size);
    // The region begins on a page boundary, so the lead alone decides the alignment. Leads of 0,
    // 16 and 32 are aligned, and one from 0 to 40 can be so by chance.
    return {size, static_cast<size_t>(place == Place::aligned ? 16 * random.between(0, 2) : random.between(0, 40))};
  }

  void fill(const GuardedBuffer& buffer, bool extreme) {
    // Extreme frames hold nothing but 0 and 255, which drives sums and differences to the limits
    // where clamping or overflow would show.
    for (uint8_t& byte : buffer.bytes()) byte = extreme ? (random.one_in(2) ? 0 : 255) : random.byte();
  }

  /// Converts a random frame with the settings of `expected`, which the context must be ready for, and compares every
  /// byte that the entry could reach.
  void expect_model_picture(Entry entry, model::yuv::Conversion expected, const Sizes& sizes) {
    const bool extreme = random.one_in(4);
    const GuardedBuffer even = buffer(input_bytes(expected));
    // Progressive input gets empty buffers here, and the loops over them do nothing.
    const GuardedBuffer odd = buffer(expected.interlaced ? input_bytes(expected) : 0);
    const GuardedBuffer reference = buffer(odd.size());
    // Sized by what the model expects to be written, not by the sizes passed to the entry, so
    // writing more than that hits a guard byte or a page.
    const GuardedBuffer destination = buffer(picture_bytes(expected.output, expected.out_width, expected.out_height));
    fill(even, extreme);
    fill(odd, extreme);
    fill(reference, extreme);
    fill(destination, false);
    // Most of a real picture stands still.
    const bool still = random.one_in(2);
    for (size_t i = 0; still && i < odd.size(); ++i) {
      // About one byte in eight keeps its own random value, so still and moving places mix within
      // a line.
      if (!random.one_in(8)) reference.data()[i] = odd.data()[i];
    }

    const Fields fields = {reference.data(), even.data(), odd.data()};
    // The low four bits of the combined addresses are zero only if they are zero in every one:
    // 0x10 | 0x08 = 0x18, which is no multiple of 16.
    uintptr_t addresses = reinterpret_cast<uintptr_t>(even.data()) | reinterpret_cast<uintptr_t>(destination.data());
    if (expected.interlaced)
      addresses |= reinterpret_cast<uintptr_t>(odd.data()) | reinterpret_cast<uintptr_t>(reference.data());
    // Worked out from the real addresses rather than from `place`, because a buffer that ends at a
    // page is aligned too when its size is a multiple of 16. The model has to know the path, since
    // the two do not give equal pictures at 4:1.
    expected.sse2 = addresses % 16 == 0 && !ppl_P3_only(context) && processor_has_sse2();
    // The model starts from the same random bytes as the destination, so a byte that it leaves
    // alone must be left alone by the conversion as well.
    std::vector<uint8_t> picture = copy(destination);
    model::yuv::convert(expected, fields, picture.data());
    // Guard bytes show only writes outside the buffers; these copies show writes into the sources
    // themselves.
    const std::vector<uint8_t> sources[] = {copy(even), copy(odd), copy(reference)};

    const uint32_t frames = ppl_n_frame(context);
    EXPECT_EQ(entry(context, fields, destination.data(), sizes), 1);
    EXPECT_EQ(ppl_n_frame(context), frames + 1);
    const std::vector<uint8_t> result = copy(destination);
    // The index of the first byte that differs, or the full size if none does, so a failure prints
    // where the picture goes wrong.
    const auto difference = std::mismatch(result.begin(), result.end(), picture.begin()).first - result.begin();
    EXPECT_EQ(difference, static_cast<ptrdiff_t>(result.size())) << "first wrong byte";
    EXPECT_TRUE(sources[0] == copy(even) && sources[1] == copy(odd) && sources[2] == copy(reference))
        << "a source has changed";
    for (const GuardedBuffer* b : {&even, &odd, &reference, &destination}) EXPECT_EQ(b->damage(), "");
  }

  ppl_context* const context = ppl_init();
  // The seed is fixed and the fixture is made anew for each test, so a failing run comes up again
  // at the same place.
  Random random{5};
  Place place = Place::aligned;
};

// Decimation -1 doubles, 0 keeps, and 1 and 2 halve and quarter, rounding down: 90 at 2 gives 22,
// and a height of 2 at 2 gives no rows.
int scaled(int size, int decimation) { return decimation < 0 ? 2 * size : size >> decimation; }

/// Every conversion at every decimation on both paths, with sizes that callers set directly.
TEST_F(YuvConversion, WritesTheModelsPicture) {
  for (const Conversion& conversion : conversions) {
    // A failure ends the runs of all later conversions too, because HasFailure covers the whole
    // test.
    for (int run = 0; run < 200 && !HasFailure(); ++run) {
      model::yuv::Conversion c = {};
      c.input = conversion.input;
      c.output = conversion.output;
      c.interlaced = conversion.kind != progressive;
      c.motion_test = conversion.kind == motion;
      c.width = random.between(2, 90);
      // Multiples of 16 would be rare among the random widths, so a third of the runs ask for
      // them; the other widths may be odd and leave a remainder at the end of a line.
      if (random.one_in(3)) c.width = 16 * random.between(1, 5);
      if (random.one_in(40)) c.width = random.one_in(2) ? 720 : 1280;
      c.height = random.between(2, 18);
      // Goes through -1, 0, 1 and 2 in turn, 50 runs each.
      c.decimation = run % 4 - 1;
      c.out_width = scaled(c.width, c.decimation);
      c.out_height = scaled(c.height, c.decimation);
      c.threshold = random.between(0, 765);
      c.h_mirror = random.one_in(2);
      c.v_mirror = random.one_in(2);

      // The decimation of the previous run has to go before the new size is set, as the frame may
      // now be much smaller.
      ppl_reset_decimation(context);
      ASSERT_TRUE(ppl_new_frame_size(context, c.width, c.height, c.width));
      const int top = random.one_in(2) ? 0 : random.between(-2, 5);
      const int bottom = random.one_in(2) ? 0 : random.between(-2, 5);
      // Negative counts take rows away: height 10 at decimation 1 with -2 and 3 gives 5 + 1 = 6
      // rows. If the context refuses the counts, the run goes on without black lines, which has to
      // work for each size.
      if (ppl_set_decimation(context, c.decimation, top, bottom)) {
        c.top_black_lines = top;
        c.bottom_black_lines = bottom;
        c.out_height += top + bottom;
      } else {
        ASSERT_TRUE(ppl_set_decimation(context, c.decimation, 0, 0));
      }
      // A new size keeps the counts, but makes no room for them.
      if (random.one_in(8)) {
        ASSERT_TRUE(ppl_new_frame_size(context, c.width, c.height, c.width));
        c.out_height = scaled(c.height, c.decimation);
      }
      ppl_set_intl_3T_threshold(context, c.threshold);
      ppl_set_h_mirror(context, c.h_mirror);
      ppl_set_v_mirror(context, c.v_mirror);
      ppl_set_P3_only(context, random.one_in(3));
      // Relies on `Place` having exactly three enumerators, numbered from 0.
      place = static_cast<Place>(random.between(0, 2));

      SCOPED_TRACE(testing::Message() << name(conversion) << ", " << c.width << "x" << c.height << ", decimation "
                                      << c.decimation << ", black lines " << c.top_black_lines << " and "
                                      << c.bottom_black_lines << ", P3 only " << +ppl_P3_only(context) << ", mirrors "
                                      << c.h_mirror << c.v_mirror);
      expect_model_picture(conversion.entry, c, {c.width, c.height, c.out_width, c.out_height});
    }
  }
}

struct Checksums {
  int decimation;
  int black_lines;
  bool P3_only;
  uint32_t yuyv;
  uint32_t i420;
  uint32_t rgb24;
};

/// Pictures whose checksums have been worked out independently of this code and of the model.
TEST_F(YuvConversion, HasKnownChecksums) {
  // 512 bytes hold one field of 64 columns and 4 rows, or a progressive frame of 32 columns and 8
  // rows, at 2 bytes a pixel. The alignment leaves the choice of path to `P3_only` and the
  // processor.
  alignas(16) uint8_t reference[512], even[512], odd[512];
  for (int i = 0; i < 512; ++i) {
    reference[i] = static_cast<uint8_t>(7 * i + 3 + i * i / 7);
    even[i] = static_cast<uint8_t>(5 * i + 90 + 2 * i * i / 7);
    // The odd field equals the reference except for every ninth byte, which is 40 higher modulo
    // 256, so the motion test finds both moved and still places.
    odd[i] = static_cast<uint8_t>(reference[i] + (i % 9 == 0 ? 40 : 0));
  }
  // Room for the largest picture here, RGB24 at 1:2: 64x8 becomes 128x16.
  alignas(16) uint8_t picture[3 * 128 * 16];
  const auto checksum = [&](Entry entry, Output output, int width, int decimation, int black_lines) {
    ppl_reset_decimation(context);
    EXPECT_TRUE(ppl_new_frame_size(context, width, 8, width));
    EXPECT_TRUE(ppl_set_decimation(context, decimation, black_lines, black_lines));
    // The black lines are set alike above and below, so 8 rows at decimation 0 with 2 of them make
    // 12.
    const Sizes sizes = {width, 8, scaled(width, decimation), scaled(8, decimation) + 2 * black_lines};
    EXPECT_TRUE(entry(context, {reference, even, odd}, picture, sizes));
    return crc32({picture, picture_bytes(output, sizes.output_width, sizes.output_height)});
  };

  const Checksums with_motion_test[] = {
      {0, 0, false, 0xd3fa1dcf, 0xbd94e889, 0x6ae024da},
      {0, 2, false, 0xb67edf91, 0xbfd6a7a6, 0xeea9a47b},
      {1, 0, false, 0x5efc3f12, 0x0cc8e2bb, 0xe469201f},
      // 4:1, where the paths differ.
      {2, 0, true, 0x81891907, 0xbd476fb4, 0x18cb1a69},
      {2, 0, false, 0xb7cd1029, 0x5c600df1, 0x3c56ca44},
      // 1:2.
      {-1, 0, false, 0x2d09ebca, 0xb0957313, 0x0b188b42},
  };
  for (const Checksums& c : with_motion_test) {
    // This row belongs to the SSE2 path alone; without SSE2 the other path would run and give the
    // checksums of the row before it.
    if (c.decimation == 2 && !c.P3_only && !processor_has_sse2()) continue;
    SCOPED_TRACE(testing::Message() << "decimation " << c.decimation << ", black lines " << c.black_lines
                                    << ", P3 only " << c.P3_only);
    ppl_set_P3_only(context, c.P3_only);
    EXPECT_EQ(checksum(fields<ppl_process_intlyuyvtoyuyv>, Output::yuyv, 64, c.decimation, c.black_lines), c.yuyv);
    EXPECT_EQ(checksum(fields<ppl_process_intlyuyvtoi420>, Output::i420, 64, c.decimation, c.black_lines), c.i420);
    EXPECT_EQ(checksum(fields<ppl_process_intlyuyvtorgb24>, Output::rgb24, 64, c.decimation, c.black_lines), c.rgb24);
  }

  const Checksums without[] = {
      {0, 0, false, 0x5aa97271, 0x6f323b66, 0x0ab40f64},
      {-1, 0, false, 0xf145bf21, 0x3333eda5, 0x00ad238d},
  };
  const Entry to_yuyv = unnamed<engine::Input::yuyv, MotionTest::off, engine::Output::yuyv>;
  const Entry to_i420 = unnamed<engine::Input::yuyv, MotionTest::off, engine::Output::i420>;
  const Entry to_rgb24 = unnamed<engine::Input::yuyv, MotionTest::off, engine::Output::rgb24>;
  for (const Checksums& c : without) {
    SCOPED_TRACE(testing::Message() << "without motion test, decimation " << c.decimation);
    EXPECT_EQ(checksum(to_yuyv, Output::yuyv, 64, c.decimation, 0), c.yuyv);
    EXPECT_EQ(checksum(to_i420, Output::i420, 64, c.decimation, 0), c.i420);
    EXPECT_EQ(checksum(to_rgb24, Output::rgb24, 64, c.decimation, 0), c.rgb24);
  }

  // The even field as a progressive frame of 32 columns.
  const auto packed_12_bit = [&](int decimation) {
    return checksum(packed<ppl_process_uyvyyyyytoi420>, Output::i420, 32, decimation, 0);
  };
  EXPECT_EQ(packed_12_bit(0), 0x607b489f);
  EXPECT_EQ(packed_12_bit(1), 0xe5c724d7);
  EXPECT_EQ(packed_12_bit(-1), 0x59a3a8a0);
  const auto mirrored_yuyv = [&](int decimation) {
    return checksum(packed<ppl_process_yuyvtoi420>, Output::i420, 32, decimation, 0);
  };
  // The mirrors stay on from here, so checksums of unmirrored pictures have to come before this.
  ppl_set_h_mirror(context, 1);
  ppl_set_v_mirror(context, 1);
  EXPECT_EQ(mirrored_yuyv(0), 0xb876f54c);
  EXPECT_EQ(mirrored_yuyv(1), 0x478ce378);
  EXPECT_EQ(mirrored_yuyv(-1), 0x28233532);
}

TEST_F(YuvConversion, TurnsYuvIntoRgb) {
  struct {
    uint8_t y, u, v;
    std::array<uint8_t, 3> bgr;
  } const colours[] = {
      {16, 128, 128, {0, 0, 0}}, {235, 128, 128, {253, 253, 253}}, {255, 255, 128, {255, 226, 255}},
      {0, 0, 0, {0, 154, 0}},    {81, 90, 240, {0, 0, 253}},       {50, 200, 20, {184, 98, 0}},
  };
  ASSERT_TRUE(ppl_new_frame_size(context, 2, 2, 2));
  for (const auto& colour : colours) {
    // Both pixels of the upper row share one u and one v. The lower row is all zero, so it cannot
    // pass for the upper one except with the all-zero colour.
    const uint8_t frame[] = {colour.y, colour.u, colour.y, colour.v, 0, 0, 0, 0};
    uint8_t picture[12];
    EXPECT_TRUE(ppl_process_yuyvtorgb24(context, frame, picture, 2, 2, 2, 2));
    // The picture is stored bottom row first: each row takes 6 bytes, so the two upper pixels
    // begin at 6 and 9. Their bytes run blue, green, red.
    for (const int upper_row : {6, 9})
      EXPECT_TRUE(std::equal(colour.bgr.begin(), colour.bgr.end(), picture + upper_row)) << +colour.y;
  }
}

/// A lone change moves with its neighbours, and a change of the whole line only at its ends.
TEST_F(YuvConversion, FindsMotionInUnevenChanges) {
  constexpr int width = 40;
  constexpr int line = 2 * width;
  uint8_t reference[2 * line] = {}, even[2 * line], odd[2 * line] = {}, picture[4 * line];
  // The even field is 200 throughout and the odd field never is, so 200 in a row of the odd field
  // marks a column that was filled in from the even one.
  std::fill(std::begin(even), std::end(even), 200);
  ASSERT_TRUE(ppl_new_frame_size(context, width, 4, width));
  const auto moved_columns = [&](int threshold) {
    std::vector<int> moved;
    EXPECT_TRUE(ppl_set_intl_3T_threshold(context, threshold));
    EXPECT_TRUE(ppl_process_intlyuyvtoyuyv(context, reference, even, odd, picture, width, 4, width, 4));
    for (int x = 0; x < width; ++x) {
      // Looks at the second output row, the first that belongs to the odd field, at the second
      // byte of each column.
      if (picture[line + 2 * x + 1] == 200) moved.push_back(x);
    }
    return moved;
  };

  odd[2 * 17 + 1] = 10;
  // A change of 10 in column 17 takes its neighbours 16 and 18 along at threshold 39, and nothing
  // moves at 40.
  EXPECT_EQ(moved_columns(39), (std::vector<int>{16, 17, 18}));
  EXPECT_EQ(moved_columns(40), std::vector<int>{});
  // Overwrites the lone change as well, so the whole line now differs from the reference by an
  // even 30.
  for (int x = 0; x < width; ++x) odd[2 * x + 1] = 30;
  EXPECT_EQ(moved_columns(50), (std::vector<int>{0, width - 1}));
}

/// One context converts one size after the other, as the size table has them.
TEST_F(YuvConversion, FollowsTheSizeTable) {
  // Requested sizes, then the decimation and black lines expected from them, then the size
  // actually written. For 704x480 to 176x121 the height is 480 / 4 + 0 + 1 = 121. All steps share
  // one context, so anything left over from the step before would show.
  struct {
    Sizes sizes;
    int decimation, top_black_lines, bottom_black_lines;
    int out_width, out_height;
  } const steps[] = {
      {{704, 480, 704, 576}, 0, 48, 48, 704, 576},
      {{720, 480, 720, 576}, 0, 48, 48, 720, 576},
      {{320, 240, 160, 120}, 1, 0, 0, 160, 120},
      {{640, 480, 1280, 960}, -1, 0, 0, 1280, 960},
      {{704, 480, 176, 121}, 2, 0, 1, 176, 121},
      {{640, 480, 352, 288}, 0, 0, 0, 640, 480},
      // Each differs in one number only from the one before it.
      {{704, 480, 704, 576}, 0, 48, 48, 704, 576},
      {{704, 576, 704, 576}, 0, 0, 0, 704, 576},
      {{704, 576, 352, 576}, 1, 144, 144, 352, 576},
      {{704, 480, 352, 240}, 1, 0, 0, 352, 240},
      {{640, 480, 352, 240}, 0, 0, 0, 640, 480},
  };
  ppl_set_v_mirror(context, 1);
  ppl_set_h_mirror(context, 1);
  for (const auto& step : steps) {
    // One progressive and one interlaced conversion, to I420 and to RGB24, stand for the rest.
    for (const auto& [input, kind, output, entry] : {conversions[0], conversions[10]}) {
      SCOPED_TRACE(testing::Message() << step.sizes.input_width << "x" << step.sizes.input_height << " to "
                                      << step.sizes.output_width << "x" << step.sizes.output_height
                                      << (kind == progressive ? ", progressive" : ", interlaced"));
      // No threshold is set on either side: the model's stays 0, and the comparison relies on a
      // new context starting with the same.
      model::yuv::Conversion c = {};
      c.input = input;
      c.output = output;
      c.interlaced = c.motion_test = kind != progressive;
      c.width = step.sizes.input_width;
      c.height = step.sizes.input_height;
      c.decimation = step.decimation;
      c.top_black_lines = step.top_black_lines;
      c.bottom_black_lines = step.bottom_black_lines;
      c.out_width = step.out_width;
      c.out_height = step.out_height;
      c.h_mirror = c.v_mirror = true;
      expect_model_picture(entry, c, step.sizes);
    }
  }
}

TEST_F(YuvConversion, RefusesSizesThatTheTableLacks) {
  // `frames` is read when the lambda is made, before any conversion, while the count on the left
  // is read when it is called.
  const auto everything_as_before = [&, frames = ppl_n_frame(context)] {
    return ppl_n_frame(context) == frames && ppl_decimation(context) == 0;
  };
  // These include a picture one row short, a height whose product with the width exceeds 32 bits,
  // and two negative factors whose product looks valid.
  const Sizes refused[] = {
      {0, 0, 0, 0}, {800, 600, 800, 600}, {720, 480, 720, 479}, {640, 480, 640, 480 << 20}, {-640, -480, -640, -480}};
  for (const Conversion& conversion : conversions) {
    // Nothing is read or written, so there need be no buffers.
    for (const Sizes& sizes : refused)
      EXPECT_FALSE(conversion.entry(context, {}, nullptr, sizes)) << name(conversion) << ", " << sizes.input_width;
  }
  EXPECT_TRUE(everything_as_before());
}

/// It takes over the sizes and counts the frame, and that is all.
TEST_F(YuvConversion, Rgb24ToRgb32ConvertsNothing) {
  const uint32_t frames = ppl_n_frame(context);
  EXPECT_FALSE(ppl_process_rgb24torgb32(context, nullptr, nullptr, 320, 240, 320, 241));
  EXPECT_EQ(ppl_n_frame(context), frames);
  // The result is 0 for an accepted size too, so only the frame count and the decimation tell this
  // call from the refused one above.
  EXPECT_FALSE(ppl_process_rgb24torgb32(context, nullptr, nullptr, 320, 240, 160, 120));
  EXPECT_EQ(ppl_n_frame(context), frames + 1);
  EXPECT_EQ(ppl_decimation(context), 1);
}

}  // namespace
