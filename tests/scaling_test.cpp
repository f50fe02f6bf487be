/*
 * Compares each conversion that takes a work buffer with the plain conversion of the same frame.
 * For I420, the slow `scale` enlarges or shrinks the plain picture into the expected one; packed
 * and RGB pictures have to arrive unscaled. Sources, work buffers and destinations start as
 * repeatable noise in most places, so bytes that should stay as they were are checked too. Each
 * test runs once per path, with a context taken in `SetUp`.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <vector>

#include "ppl.h"
#include "support/guarded_buffer.h"
#include "support/random.h"

namespace {

using Bytes = std::vector<uint8_t>;

Bytes bytes_of(const GuardedBuffer& buffer) { return {buffer.bytes().begin(), buffer.bytes().end()}; }

/// The same bytes for the same size.
GuardedBuffer noise(size_t size, size_t lead = 0) {
  GuardedBuffer buffer(size, lead);
  // Seeding with the size lets a later call rebuild the first contents, which is how unchanged
  // buffers are recognised.
  Random random(size);
  for (uint8_t& byte : buffer.bytes()) byte = random.byte();
  return buffer;
}

// Each chroma plane has a quarter of the pixels, rounded down: 33x21 has 693 pixels, two planes of
// 173 and 1039 bytes in all.
size_t i420_bytes(int width, int height) {
  const size_t pixels = static_cast<size_t>(width) * height;
  return pixels + 2 * (pixels / 4);
}

/// Where a plane holds the picture.
struct Part {
  int first_row;
  int columns;
  int rows;
};

// `place` has 20 fractional bits, of which the upper eight are the weight of `b`. Between 10 and
// 20 at place 1.5 the weight is 128, and (1280 + 2560 + 128) >> 8 gives 15.
int blend(int a, int b, int64_t place) {
  const int f = place >> 12 & 255;
  return (a * (256 - f) + b * f + 128) >> 8;
}

// Reference scaler for one plane: bilinear, in fixed point. It reads only the given part, although
// `pitch` spans the whole row.
void scale(const uint8_t* plane, int pitch, const Part& part, uint8_t* to, int width, int height) {
  // The neighbour of the last row or column would lie outside the part, so the edge is repeated.
  const auto at = [&](int64_t row, int64_t column) -> int {
    return plane[(part.first_row + std::min<int64_t>(row, part.rows - 1)) * pitch +
                 std::min<int64_t>(column, part.columns - 1)];
  };
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      // The step is rounded down before it is multiplied, and the expected bytes depend on that
      // order. For 64 columns to 150 it is 447392, so column 149 reads from source column 63. A
      // part of 2560 columns shifted by 20 no longer fits 32 bits.
      const int64_t across = x * ((int64_t{part.columns} << 20) / width);
      const int64_t down = y * ((int64_t{part.rows} << 20) / height);
      const auto in_row = [&](int64_t row) {
        return blend(at(row, across >> 20), at(row, (across >> 20) + 1), across);
      };
      // Blends along both rows first and then between them. Each blend rounds to a whole number,
      // so the other order could give different bytes.
      to[y * width + x] = static_cast<uint8_t>(blend(in_row(down >> 20), in_row((down >> 20) + 1), down));
    }
  }
}

/// On the SSE2 path, and on the P3 path alone.
class Scaling : public testing::TestWithParam<uint8_t> {
 protected:
  void SetUp() override {
    ctx_ = ppl_init();
    ppl_set_P3_only(ctx_, GetParam());
  }
  // The pool is limited, so a context kept here would be missing in later tests.
  void TearDown() override { ppl_free(ctx_); }

  ppl_context* ctx_ = nullptr;
};
INSTANTIATE_TEST_SUITE_P(Paths, Scaling, testing::Values(0, 1));

TEST_P(Scaling, ScalesThePictureThatTheConversionWrote) {
  struct Case {
    const char* what;
    int width, height, stride;
    // A decimation of 1 halves both sides and -1 doubles them. The lines are added to the height,
    // and a negative count cuts rows off: 16 + 3 + 4 makes 23, and 16 - 5 makes 11.
    int quality, decimation, top_lines, bottom_lines;
    bool v_mirror;
    int work_width, work_height;
    // The rows and columns that scaling may read, which can be fewer than the work picture has. Of
    // 33x21 only 32x20 count; upside down, the left-over row comes first, so luma starts at row 1.
    // With 3 and 4 black lines upside down, luma starts at row 7 and chroma at row 3.
    Part luma, chroma;
    int output_width, output_height;
  };
  const Case cases[] = {
      {"equal sizes", 64, 48, 64, 3, 0, 0, 0, false, 64, 48, {0, 64, 48}, {0, 32, 24}, 64, 48},
      {"larger", 64, 48, 64, 3, 0, 0, 0, false, 64, 48, {0, 64, 48}, {0, 32, 24}, 150, 130},
      {"smaller and odd", 64, 48, 80, 3, 0, 0, 0, false, 64, 48, {0, 64, 48}, {0, 32, 24}, 37, 9},
      {"smallest", 64, 48, 64, 3, 0, 0, 0, false, 64, 48, {0, 64, 48}, {0, 32, 24}, 2, 2},
      {"widest", 1280, 4, 1280, 3, 0, 0, 0, false, 1280, 4, {0, 1280, 4}, {0, 640, 2}, 4096, 5},
      {"left-over row and column", 33, 21, 40, 3, 0, 0, 0, false, 33, 21, {0, 32, 20}, {0, 16, 10}, 33, 21},
      {"the same upside down", 33, 21, 40, 3, 0, 0, 0, true, 33, 21, {1, 32, 20}, {0, 16, 10}, 48, 30},
      {"2:1", 64, 48, 64, 3, 1, 0, 0, false, 32, 24, {0, 32, 24}, {0, 16, 12}, 64, 48},
      {"1:2", 1280, 6, 1280, 0, -1, 0, 0, false, 2560, 12, {0, 2560, 12}, {0, 1280, 6}, 1000, 9},
      {"black lines", 32, 16, 32, 3, 0, 3, 4, true, 32, 23, {7, 32, 16}, {3, 16, 8}, 40, 40},
      {"rows cut off", 32, 16, 32, 3, 0, 0, -5, false, 32, 11, {0, 32, 11}, {0, 16, 5}, 40, 40},
      {"raw samples, never upside down", 32, 17, 32, 4, 0, 0, 0, true, 32, 17, {0, 32, 16}, {0, 16, 8}, 40, 40},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(c.what);
    ASSERT_TRUE(ppl_new_frame_size(ctx_, c.width, c.height, c.stride));
    ASSERT_TRUE(ppl_set_decimation(ctx_, c.decimation, c.top_lines, c.bottom_lines));
    ppl_set_quality(ctx_, c.quality);
    ppl_set_v_mirror(ctx_, c.v_mirror);

    const size_t source_bytes = static_cast<size_t>(c.stride) * c.height;
    const GuardedBuffer plain_source = noise(source_bytes);
    const GuardedBuffer plain = noise(i420_bytes(c.work_width, c.work_height));
    const uint8_t result = ppl_process_blrtoi420(ctx_, plain_source.data(), plain.data(), c.width, c.height, c.stride);

    // Both calls get their own equal source and equal noise to write over, so neither depends on
    // what the other did, and bytes that no conversion writes still compare equal.
    const GuardedBuffer source = noise(source_bytes);
    const GuardedBuffer work = noise(plain.size());
    const GuardedBuffer destination = noise(i420_bytes(c.output_width, c.output_height), 5);
    // Starts from the destination's own noise, because scaling may leave bytes unwritten. A 37x9
    // picture has 83 bytes per chroma plane but only 18 x 4 = 72 samples, so 11 must stay as they
    // were.
    Bytes expected = bytes_of(destination);
    const size_t pixels = static_cast<size_t>(c.output_width) * c.output_height;
    const int work_pixels = c.work_width * c.work_height;
    scale(plain.data(), c.work_width, c.luma, expected.data(), c.output_width, c.output_height);
    for (const int plane : {0, 1}) {
      // Planes start at offsets taken from the pixel count, not from rows times pitch: with 33x21
      // the second chroma plane begins at 693 + 173 = 866, while its rows are 16 bytes apart.
      scale(plain.data() + work_pixels + plane * (work_pixels / 4), c.work_width / 2, c.chroma,
            expected.data() + pixels + plane * (pixels / 4), c.output_width / 2, c.output_height / 2);
    }

    // Compared with the plain result rather than with true, since raw samples can arrive while the
    // call reports false.
    EXPECT_EQ(ppl_process_blrtoi420_scaling_stride(ctx_, source.data(), c.width, c.height, c.stride, destination.data(),
                                                   c.output_width, c.output_height, work.data()),
              result);
    EXPECT_TRUE(bytes_of(destination) == expected);
    EXPECT_TRUE(bytes_of(work) == bytes_of(plain));
    EXPECT_EQ(source.damage() + work.damage() + destination.damage(), "");
  }
}

TEST_P(Scaling, APictureWithoutSamplesIsBlack) {
  const GuardedBuffer source = noise(2 * 2);
  // A 2x2 frame halved leaves one luma sample and, as 1 / 4 is 0, no chroma at all.
  const GuardedBuffer work = noise(1);
  const GuardedBuffer destination = noise(6 * 4 * 3 / 2);
  ppl_set_decimation(ctx_, 1, 0, 0);
  EXPECT_TRUE(
      ppl_process_blrtoi420_scaling_stride(ctx_, source.data(), 2, 2, 2, destination.data(), 6, 4, work.data()));
  // Chroma without samples becomes 128, which is no colour, while the single luma sample fills all
  // 24 pixels.
  Bytes expected(destination.size(), 128);
  std::fill_n(expected.begin(), 6 * 4, *work.data());
  EXPECT_EQ(bytes_of(destination), expected);

  // Now not even one luma sample is left, so luma becomes 16, the black of video levels.
  ppl_set_decimation(ctx_, 2, 0, 0);
  EXPECT_TRUE(
      ppl_process_blrtoi420_scaling_stride(ctx_, source.data(), 2, 2, 2, destination.data(), 6, 4, work.data()));
  std::fill_n(expected.begin(), 6 * 4, 16);
  EXPECT_EQ(bytes_of(destination), expected);
}

TEST_P(Scaling, PackedAndRgbPicturesAreCopied) {
  using Plain = decltype(&ppl_process_blrtoyuyv);
  using WithWork = decltype(&ppl_process_blrtoyuyv_scaling_stride);
  struct Case {
    const char* format;
    Plain plain;
    WithWork with_work;
    int pixel_bytes;
  };
  const Case cases[] = {
      {"YUYV", ppl_process_blrtoyuyv, ppl_process_blrtoyuyv_scaling_stride, 2},
      {"UYVY", ppl_process_blrtouyvy, ppl_process_blrtouyvy_scaling_stride, 2},
      {"RGB24", ppl_process_blrtorgb24, ppl_process_blrtorgb24_scaling_stride, 3},
      {"RGB32", ppl_process_blrtorgb32, ppl_process_blrtorgb32_scaling_stride, 4},
  };
  const int width = 34, height = 6, stride = 40;
  for (const Case& c : cases) {
    // Quality 4 shows raw samples and reports false, but they arrive as well.
    for (const int quality : {3, 4}) {
      SCOPED_TRACE(testing::Message() << c.format << ", quality " << quality);
      ppl_set_quality(ctx_, quality);
      const GuardedBuffer plain_source = noise(stride * height);
      const GuardedBuffer plain = noise(width * height * c.pixel_bytes);
      const GuardedBuffer source = noise(stride * height);
      const GuardedBuffer work = noise(plain.size());
      const GuardedBuffer destination(plain.size(), 1);
      EXPECT_EQ(c.plain(ctx_, plain_source.data(), plain.data(), width, height, stride), quality == 3);
      // The output size is 0x0 and the call still succeeds: these formats keep the frame's size
      // and take no notice of it.
      EXPECT_EQ(c.with_work(ctx_, source.data(), width, height, stride, destination.data(), 0, 0, work.data()),
                quality == 3);
      EXPECT_TRUE(bytes_of(destination) == bytes_of(plain));
      EXPECT_EQ(destination.damage(), "");
    }
  }
}

TEST_P(Scaling, RefusedSizesLeaveEverythingAlone) {
  struct Case {
    const char* what;
    int width, height, stride, output_width, output_height;
  };
  const Case cases[] = {
      {"overlapping rows", 64, 64, 63, 32, 32},
      {"frame too wide", 1281, 2, 1281, 32, 32},
      // Pictures have 2 to 4096 columns and at least 2 rows.
      {"picture too narrow", 64, 64, 64, 1, 32},
      {"picture too low", 64, 64, 64, 32, 1},
      {"picture too wide", 64, 64, 64, 4097, 2},
  };
  // Large enough for each case, even 4097x2 with its 12290 bytes, so a size accepted by mistake
  // shows up as changed bytes and not as a write out of bounds.
  const GuardedBuffer source = noise(64 * 64);
  const GuardedBuffer work = noise(64 * 64 * 4);
  const GuardedBuffer destination = noise(64 * 64 * 4);
  const auto untouched = [&] {
    const auto same = [](const GuardedBuffer& buffer) { return bytes_of(buffer) == bytes_of(noise(buffer.size())); };
    return same(source) && same(work) && same(destination);
  };
  // A refused call must not count as a frame either; the count is compared after all cases.
  const uint32_t frames = ppl_n_frame(ctx_);
  for (const auto& [what, width, height, stride, output_width, output_height] : cases) {
    SCOPED_TRACE(what);
    EXPECT_FALSE(ppl_process_blrtoi420_scaling_stride(ctx_, source.data(), width, height, stride, destination.data(),
                                                      output_width, output_height, work.data()));
    EXPECT_TRUE(untouched());
  }
  // Formats that are only copied refuse overlapping rows as well: a stride of 63 is less than the
  // width of 64.
  EXPECT_FALSE(
      ppl_process_blrtorgb24_scaling_stride(ctx_, source.data(), 64, 64, 63, destination.data(), 64, 64, work.data()));
  EXPECT_TRUE(untouched());
  EXPECT_EQ(ppl_n_frame(ctx_), frames);
}

}  // namespace
