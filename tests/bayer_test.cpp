// Random frames with random settings go through the library and through its plain model, and every byte must agree.
//
// There is one test for each quality: --gtest_filter='*/3' runs that of quality 3.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <climits>
#include <cstdint>
#include <functional>
#include <iterator>
#include <span>
#include <sstream>
#include <string>
#include <vector>

#include "model/frame.h"
#include "ppl.h"
#include "support/guarded_buffer.h"
#include "support/random.h"

namespace {

using model::Format;
using model::Path;
using model::Settings;
using model::Statistics;
using model::Table;
using model::Triple;
using model::Window;

// The text labels a failing case through SCOPED_TRACE, so it names the settings that decide a
// result. The two tone tables are left out; the seed brings them back.
std::string describe(const Settings& s) {
  // The names stand in the order of the Format values, which index them after a cast.
  // `random_settings`, `process` and `expect_picture` count on the same order.
  constexpr const char* formats[]{"I420", "UYVY", "YUYV", "RGB24", "RGB32"};
  const auto colours = [](const model::Rgb& c) {
    return std::to_string(c.r) + ' ' + std::to_string(c.g) + ' ' + std::to_string(c.b);
  };
  const auto window = [](const Window& w) { return std::to_string(w.min) + ".." + std::to_string(w.max); };
  std::ostringstream out;
  out << "quality " << s.quality << ", " << formats[static_cast<int>(s.format)] << ", "
      << (s.path == Path::p3 ? "P3" : "SSE2") << " path";
  out << ", " << s.width << 'x' << s.height << ", stride " << s.stride << ", decimation " << s.decimation
      << ", black lines " << s.black_lines;
  // The mirrors are printed without a space, the horizontal one first: "mirrors 10" is a frame
  // mirrored horizontally only.
  out << ", mirrors " << s.h_mirror << s.v_mirror << ", statistics " << s.mean_collection;
  out << "\nblack levels " << testing::PrintToString(s.black_levels) << ", gains " << colours(s.gains) << ", deltas "
      << colours(s.deltas);
  out << "\nmedian filter " << s.medium_filter_enabled << ", hot " << s.hot_pixel_threshold << ' '
      << s.hot_pixel_threshold_percentage;
  out << ", dead " << s.dead_pixel_threshold << ' ' << s.dead_pixel_threshold_percentage << ", diff "
      << s.medium_filter_diff_threshold;
  out << "\nCFA " << s.CFA_T0_threshold << ' ' << s.CFA_T1_threshold;
  out << ", edges " << s.edge_threshold << ' ' << s.edge_threshold2 << ' ' << s.edge_enhance_factor;
  out << "\nsensor matrix " << testing::PrintToString(s.sensor_matrix);
  out << ", saturation " << s.saturation << ", hue " << s.hue << ", contrast " << s.contrast;
  out << "\nqual BmGb " << window(s.qual_BmGb) << ", GrmR " << window(s.qual_GrmR);
  out << ", p " << window(s.qual_BmGb_p_GrmR) << ", m " << window(s.qual_BmGb_m_GrmR);
  out << ", R " << window(s.qual_R) << ", G " << window(s.qual_G) << ", B " << window(s.qual_B) << ", qAE "
      << window(s.qAE_RGB);
  return out.str();
}

// Random cases.

/// Mostly a usual value, else one of the limits or anything between them.
int control(Random& random, int usual, int min, int max) {
  // The draws 0, 1 and 2 pick the lower limit, the upper limit and a value between them; 3 to 7
  // keep the usual value. A usual value that is itself random has been drawn before this switch,
  // since arguments are evaluated before the call, so it uses up random numbers even when it is
  // thrown away.
  switch (random.between(0, 7)) {
    case 0: return min;
    case 1: return max;
    case 2: return random.between(min, max);
    default: return usual;
  }
}

// Keeps the usual window unless `one_in(4)` strikes, and then makes one from two draws.
Window window(Random& random, Window usual, int min, int max) {
  if (!random.one_in(4)) return usual;
  // The two draws come in either order and are sorted afterwards, because the setters refuse a
  // window whose minimum lies above its maximum. Draws of 40 and -7 give {-7, 40}; two equal draws
  // give a window of one value, which is allowed.
  const int a = random.between(min, max);
  const int b = random.between(min, max);
  return {std::min(a, b), std::max(a, b)};
}

// Kind 0 is a table of random bytes, 1 a falling one, 2 a doubling one that stops at 255, and 3
// and 4 leave values as they are. Entry 200 becomes 55 for kind 1, 255 for kind 2 and 200 for the
// last two.
Table tone_table(Random& random) {
  const int kind = random.between(0, 4);
  Table table{};
  for (int i = 0; i < 256; ++i) {
    table[static_cast<size_t>(i)] = kind == 0 ? random.byte()
                                              : static_cast<uint8_t>(kind == 1   ? 255 - i
                                                                     : kind == 2 ? std::min(2 * i, 255)
                                                                                 : i);
  }
  return table;
}

/// Most frames are small, since borders are where faults are. Some are large enough for sub-windows, a few have the
/// longest rows that there are.
void choose_size(Random& random, Settings& s) {
  // One number decides both dimensions: 0 gives a row of 1280 and up to 1024 rows, 1 to 24 give up
  // to 400 by 80, and the rest up to 72 by 24.
  const int kind = random.between(0, 119);
  s.width = kind == 0 ? 1280 : random.between(2, kind < 25 ? 400 : 72);
  s.height = random.between(2, kind == 0 ? 1024 : kind < 25 ? 80 : 24);
  // Half of the frames have no gap between rows. The others get up to 40 bytes more, but no more
  // than 1280 in all, since a longer stride is refused: a width of 1270 with 40 extra bytes is cut
  // to 1280.
  s.stride = random.one_in(2) ? s.width : std::min(s.width + random.between(0, 40), 1280);
  s.decimation = random.between(-1, 2);
  // The lower limit is computed from the settings made so far, so this draw has to follow those of
  // size and decimation.
  if (random.one_in(6)) s.black_lines = random.between(-s.out_height(), 12);
}

// The order of the draws is part of what a seed means. `compare` goes on with the same generator
// for buffers, pixels and the order of setters, so a draw that is added or moved here turns every
// known seed into another case. All values must stay within what the setters accept, because
// `apply` expects each of them to succeed.
Settings random_settings(Random& random, int quality) {
  Settings s;
  s.quality = quality;
  s.format = static_cast<Format>(random.between(0, 4));
  choose_size(random, s);
  s.h_mirror = random.one_in(2);
  s.v_mirror = random.one_in(2);
  s.mean_collection = !random.one_in(8);

  // The usual level is drawn anew for each of the sites, so they differ from each other in nearly
  // every frame.
  for (int& level : s.black_levels) level = control(random, random.between(0, 30), 0, 255);
  // 2047 is the highest gain that is accepted; `offer_values_out_of_range` tries 2048.
  for (int* gain : {&s.gains.r, &s.gains.g, &s.gains.b}) *gain = control(random, random.between(128, 600), 0, 2047);
  for (int* delta : {&s.deltas.r, &s.deltas.g, &s.deltas.b})
    *delta = control(random, random.between(-20, 20), -32768, 32767);
  s.rgb_gamma_table = tone_table(random);
  s.yuv_contrast_gamma_table = tone_table(random);

  s.medium_filter_enabled = random.one_in(2);
  s.medium_filter_diff_threshold = control(random, random.between(-30, 30), -32768, 32767);
  s.hot_pixel_threshold = control(random, random.between(0, 255), -32768, 32767);
  s.dead_pixel_threshold = control(random, random.between(0, 255), -32768, 32767);
  s.hot_pixel_threshold_percentage = control(random, random.between(60, 300), -65536, 65535);
  s.dead_pixel_threshold_percentage = control(random, random.between(0, 70), -65536, 65535);

  s.CFA_T0_threshold = control(random, random.between(0, 30), 0, 255);
  s.CFA_T1_threshold = control(random, random.between(0, 30), 0, 63);
  s.edge_threshold = control(random, random.between(0, 200), 0, 1530);
  s.edge_threshold2 = control(random, random.between(0, 1530), 0, 1530);
  s.edge_enhance_factor = control(random, random.between(0, 256), 0, 256);

  // Elements that are not drawn keep the value that Settings starts with, so a frame usually has a
  // plausible matrix with an odd factor or two. The limits are those of the type, as the setter
  // takes any 32-bit number.
  for (int& element : s.sensor_matrix) {
    if (random.one_in(8)) element = control(random, random.between(-1024, 1024), INT32_MIN, INT32_MAX);
  }
  s.saturation = control(random, 256, 0, 512);
  s.hue = control(random, 0, 0, 359);
  s.contrast = control(random, 0, -127, 127);

  s.qual_BmGb = window(random, s.qual_BmGb, -300, 300);
  // The usual window here is the widest that the setter accepts, as -32768 and 32767 are both
  // refused. The limits for a random window are much closer to 0, so that it divides the cells of
  // a frame instead of taking or leaving all of them.
  s.qual_GrmR = window(random, {-32767, 32766}, -300, 300);
  s.qual_BmGb_p_GrmR = window(random, {-300, 300}, -600, 600);
  s.qual_BmGb_m_GrmR = window(random, {-300, 300}, -600, 600);
  s.qual_R = window(random, s.qual_R, 0, 255);
  s.qual_G = window(random, s.qual_G, 0, 255);
  s.qual_B = window(random, s.qual_B, 0, 255);
  s.qAE_RGB = window(random, s.qAE_RGB, 0, 255);
  return s;
}

/// A flat colour or a gradient, more or less noisy, with thin lines and with single and neighbouring hot and dead
/// pixels.
void draw_raw_frame(Random& random, int stride, std::span<uint8_t> raw) {
  // There is one colour for each site of the 2 by 2 cell, found by 2 * (y % 2) + x % 2. Row 3,
  // column 2 takes the third one.
  const std::array<int, 4> colour{random.byte(), random.byte(), random.byte(), random.byte()};
  // Slopes count in quarters of a level per pixel. With 4 down and -2 across, the pixel in row 3
  // and column 2 is raised by (12 - 4) / 4 = 2.
  const int down = random.one_in(2) ? 0 : random.between(-12, 12);
  const int across = random.one_in(2) ? 0 : random.between(-12, 12);
  // A noise of 0 leaves flat areas in which neighbours are equal, while 255 drowns everything
  // else.
  const int noise = std::array{0, 1, 4, 20, 255}[static_cast<size_t>(random.between(0, 4))];
  const int lines = random.one_in(2) ? 0 : random.between(3, 20);
  const int specks = random.one_in(2) ? 0 : random.between(5, 100);
  // The loop runs over the bytes between the rows too, so a kernel that reads past the width meets
  // picture-like values there, not a constant. Row and column follow from the stride, which must
  // be above 0.
  for (size_t i = 0; i < raw.size(); ++i) {
    const int y = static_cast<int>(i) / stride;
    const int x = static_cast<int>(i) % stride;
    int value =
        colour[static_cast<size_t>(2 * (y % 2) + x % 2)] + (down * y + across * x) / 4 + random.between(-noise, noise);
    // The first condition draws upright lines and the second slanted ones. With `lines` at 5,
    // columns 1, 6 and 11 are dark, and so is each pixel whose x + 2 * y is a multiple of 15,
    // which moves two columns to the left from one row to the next.
    if (lines != 0 && (x % lines == 1 || (x + 2 * y) % (3 * lines) == 0)) value = colour[0] / 2;
    // Specks come last, so that they also hit pixels on the lines.
    if (specks != 0 && random.one_in(specks)) value = random.one_in(2) ? 0 : 255;
    // Without the clamp, a sum outside the range would wrap: 250 with noise of 20 is 270 and would
    // be stored as 14.
    raw[i] = static_cast<uint8_t>(std::clamp(value, 0, 255));
  }
}

/// At the end or the beginning of accessible memory, or at any address in it. About half of all buffers are aligned for
/// the SSE2 path.
GuardedBuffer place_buffer(Random& random, size_t size) {
  // What has been chosen is not passed on. `path_of` looks at the final addresses, so an offset
  // that happens to be a multiple of 16, or a size that ends on one, is still judged correctly.
  switch (random.between(0, 4)) {
    case 0: return GuardedBuffer::up_to_page(size);
    case 1: return {size, static_cast<size_t>(random.between(1, 100))};
    case 2: return {size, 0};
    default: return {size, 64};
  }
}

// The library, by way of its public interface.

void apply(Random& random, ppl_context* ctx, const Settings& s) {
  // Without black lines, the frame brings its size itself.
  ppl_reset_decimation(ctx);
  // The context has been used by earlier frames, so their decimation is reset before this size is
  // announced.
  if (s.black_lines != 0) {
    EXPECT_TRUE(ppl_new_frame_size(ctx, s.width, s.height, s.stride));
  }
  // The second part is the rest after a halving that rounds towards zero, so the parts always add
  // up to the total: 5 becomes 2 and 3, and -5 becomes -2 and -3.
  EXPECT_TRUE(ppl_set_decimation(ctx, s.decimation, s.black_lines / 2, s.black_lines - s.black_lines / 2));

  EXPECT_TRUE(ppl_set_quality(ctx, s.quality));
  ppl_set_h_mirror(ctx, s.h_mirror);
  ppl_set_v_mirror(ctx, s.v_mirror);
  ppl_set_mean_collection(ctx, s.mean_collection);

  s.medium_filter_enabled ? ppl_enable_medium_filter(ctx) : ppl_disable_medium_filter(ctx);
  EXPECT_TRUE(ppl_set_medium_filter_diff_threshold(ctx, s.medium_filter_diff_threshold));
  EXPECT_TRUE(ppl_set_medium_filter_hot_pixel_threshold(ctx, s.hot_pixel_threshold));
  EXPECT_TRUE(ppl_set_medium_filter_dead_pixel_threshold(ctx, s.dead_pixel_threshold));
  EXPECT_TRUE(ppl_set_nf88_medium_filter_hot_pixel_threshold_percentage(ctx, s.hot_pixel_threshold_percentage));
  EXPECT_TRUE(ppl_set_nf88_medium_filter_dead_pixel_threshold_percentage(ctx, s.dead_pixel_threshold_percentage));

  EXPECT_TRUE(ppl_set_CFA_T0_threshold(ctx, s.CFA_T0_threshold));
  EXPECT_TRUE(ppl_set_CFA_T1_threshold(ctx, s.CFA_T1_threshold));
  EXPECT_TRUE(ppl_set_edge_threshold(ctx, s.edge_threshold));
  EXPECT_TRUE(ppl_set_edge_threshold2(ctx, s.edge_threshold2));
  EXPECT_TRUE(ppl_set_nf88_edge_enhance_factor(ctx, s.edge_enhance_factor));

  EXPECT_TRUE(ppl_set_qual_BmGb_min_max(ctx, s.qual_BmGb.min, s.qual_BmGb.max));
  EXPECT_TRUE(ppl_set_qual_GrmR_min_max(ctx, s.qual_GrmR.min, s.qual_GrmR.max));
  EXPECT_TRUE(ppl_set_qual_BmGb_p_GrmR_min_max(ctx, s.qual_BmGb_p_GrmR.min, s.qual_BmGb_p_GrmR.max));
  EXPECT_TRUE(ppl_set_qual_BmGb_m_GrmR_min_max(ctx, s.qual_BmGb_m_GrmR.min, s.qual_BmGb_m_GrmR.max));
  EXPECT_TRUE(ppl_set_qual_RGB_min_max(ctx, s.qual_R.min, s.qual_R.max, s.qual_G.min, s.qual_G.max, s.qual_B.min,
                                       s.qual_B.max));
  EXPECT_TRUE(ppl_set_qAE_RGB_min_max(ctx, s.qAE_RGB.min, s.qAE_RGB.max));

  // Tables are made of several of these. Each takes its turn as the last, and must bring its values into force alone.
  const auto level = [&](size_t site) { return static_cast<uint32_t>(s.black_levels[site]); };
  // Each entry returns whether its setter accepted the values. The order of the black levels is
  // that in the setter's name: b, gb, gr, r.
  const std::function<bool()> setters[]{
      [&] { return ppl_set_optical_black_b_gb_gr_r(ctx, level(0), level(1), level(2), level(3)); },
      [&] { return ppl_set_rgb_gain(ctx, s.gains.r, s.gains.g, s.gains.b); },
      [&] { return ppl_set_rgb_delta(ctx, s.deltas.r, s.deltas.g, s.deltas.b); },
      [&] { return ppl_copy_sensor_matrix(ctx, s.sensor_matrix.data()); },
      [&] { return ppl_set_sat_hue(ctx, s.saturation, s.hue); },
      [&] {
        // Settings has a single table for contrast and gamma, which goes in as the YUV gamma table
        // below. The contrast table is therefore replaced by the identity, after the contrast
        // itself has been accepted.
        return ppl_set_contrast_c(ctx, s.contrast, nullptr, nullptr) &&
               ppl_copy_contrast_table(ctx, model::identity_table().data());
      },
      [&] { return ppl_copy_rgb_gamma_table(ctx, s.rgb_gamma_table.data()); },
      [&] { return ppl_copy_yuv_gamma_table(ctx, s.yuv_contrast_gamma_table.data()); },
  };
  // The list is walked in a circle from a random start, so each setter runs once and the one
  // before the start runs last. With a start of 6 the order is 6, 7, 0 and so on up to 5.
  const size_t first = random.next() % std::size(setters);
  for (size_t i = 0; i < std::size(setters); ++i) EXPECT_TRUE(setters[(first + i) % std::size(setters)]());
}

/// Values that the setters must refuse. Frames go on with those that `apply` has set.
void offer_values_out_of_range(ppl_context* ctx) {
  // Values that share a call with a bad one are valid themselves and differ from the usual
  // settings. If a setter brought them into force in spite of its refusal, the frame that follows
  // would differ from the model's.
  EXPECT_FALSE(ppl_set_optical_black_b_gb_gr_r(ctx, 1, 256, 2, 3));
  EXPECT_FALSE(ppl_set_rgb_gain(ctx, 400, 2048, 300));
  EXPECT_FALSE(ppl_set_rgb_delta(ctx, 5, 6, 32768));
  EXPECT_FALSE(ppl_set_medium_filter_diff_threshold(ctx, -32769));
  EXPECT_FALSE(ppl_set_medium_filter_hot_pixel_threshold(ctx, 32768));
  EXPECT_FALSE(ppl_set_medium_filter_dead_pixel_threshold(ctx, -32769));
  EXPECT_FALSE(ppl_set_nf88_medium_filter_hot_pixel_threshold_percentage(ctx, -65537));
  EXPECT_FALSE(ppl_set_nf88_medium_filter_dead_pixel_threshold_percentage(ctx, 65536));
  EXPECT_FALSE(ppl_set_qual_BmGb_min_max(ctx, -32768, 0));
  EXPECT_FALSE(ppl_set_qual_GrmR_min_max(ctx, 0, 32767));
  EXPECT_FALSE(ppl_set_qual_BmGb_p_GrmR_min_max(ctx, -32768, 0));
  EXPECT_FALSE(ppl_set_qual_BmGb_m_GrmR_min_max(ctx, 0, 32767));
  // Only the last of the six numbers is out of range, so the windows of red and green must be
  // refused along with that of blue.
  EXPECT_FALSE(ppl_set_qual_RGB_min_max(ctx, 100, 100, 100, 100, 100, 256));
  // Both limits are valid by themselves; the window is refused because it is reversed.
  EXPECT_FALSE(ppl_set_qAE_RGB_min_max(ctx, 100, 99));
}

// Picks the entry point by the format and turns its byte into a bool that can be compared with the
// model's result.
bool process(ppl_context* ctx, const Settings& s, uint8_t* source, uint8_t* destination) {
  // The type is taken from the first function, so the compiler rejects an entry with other
  // parameters. The order must be that of the Format values.
  constexpr decltype(&ppl_process_blrtoi420) entries[]{
      ppl_process_blrtoi420,  ppl_process_blrtouyvy,  ppl_process_blrtoyuyv,
      ppl_process_blrtorgb24, ppl_process_blrtorgb32,
  };
  return entries[static_cast<int>(s.format)](ctx, source, destination, s.width, s.height, s.stride) != 0;
}

// Comparison.

Triple triple(const uint32_t* means) { return {means[0], means[1], means[2]}; }

// Runs after frames without statistics and after refused ones too. `expected` must then hold what
// the last measured frame left, so the caller has to keep the model's state from frame to frame.
void expect_statistics(ppl_context* ctx, const Settings& s, const Statistics& expected) {
  for (size_t i = 0; i < 48; ++i)
    EXPECT_EQ(triple(ppl_rgb_means_sub_windows(ctx) + 3 * i), expected.rgb_means_sub_windows[i]) << "sub-window " << i;
  // The model keeps the remainder of the frame behind the 48 sub-windows, at index 48, where the
  // library has a separate getter.
  EXPECT_EQ(triple(ppl_rgb_means_outside_all_sub_windows(ctx)), expected.rgb_means_sub_windows[48]);
  EXPECT_EQ(triple(ppl_rgb_means_all_sub_windows(ctx)), expected.rgb_means_all_sub_windows);
  EXPECT_EQ(triple(ppl_rgb_means_whole_frame(ctx)), expected.rgb_means_whole_frame);
  EXPECT_EQ(triple(ppl_qAE_rgb_means_whole_frame(ctx)), expected.qAE_rgb_means_whole_frame);
  EXPECT_EQ(triple(ppl_qual_rgb_means_whole_frame(ctx)), expected.qual_rgb_means_whole_frame);
  EXPECT_EQ(ppl_n_qAE_2x2_whole_frame(ctx), expected.n_qAE_2x2_whole_frame);
  EXPECT_EQ(ppl_n_qual_2x2_whole_frame(ctx), expected.n_qual_2x2_whole_frame);
  // The means of a few points or of the centre are not stored in Statistics. The model derives
  // them from the settings and the other results, so `s` must have the size of the frame that was
  // measured.
  EXPECT_EQ(triple(ppl_rgb_means_whole_frame_4pts(ctx)), model::means_4pts(s, expected));
  EXPECT_EQ(triple(ppl_rgb_means_whole_frame_central4(ctx)), model::means_central(s, expected, 3));
  EXPECT_EQ(triple(ppl_rgb_means_whole_frame_central8(ctx)), model::means_central(s, expected, 7));
  EXPECT_EQ(triple(ppl_rgb_means_whole_frame_central16(ctx)), model::means_central(s, expected, 15));
  for (size_t bin = 0; bin < 256; ++bin) {
    // The three counts of a bin are compared as one, so a failure shows all colours side by side.
    const Triple counts{ppl_r_histogram(ctx)[bin], ppl_g_histogram(ctx)[bin], ppl_b_histogram(ctx)[bin]};
    EXPECT_EQ(counts, (Triple{expected.r_histogram[bin], expected.g_histogram[bin], expected.b_histogram[bin]}))
        << "histogram bin " << bin;
  }
}

/// Compares images, or planes of them. A failure tells where in the image the differences lie.
void expect_image(std::span<const uint8_t> actual, std::span<const uint8_t> expected, int columns, int pixel_bytes,
                  const char* name) {
  // Both spans must have the same length, as the loop below uses one index for both. `columns` and
  // `pixel_bytes` are divisors and must be above 0.
  const auto [a, e] = std::mismatch(actual.begin(), actual.end(), expected.begin(), expected.end());
  if (a == actual.end()) return;
  int top = INT_MAX, bottom = 0, left = INT_MAX, right = 0;
  for (size_t i = 0; i < actual.size(); ++i) {
    if (actual[i] == expected[i]) continue;
    // With 3 bytes per pixel and 10 columns, byte 95 belongs to pixel 31, which is row 3, column
    // 1.
    const int pixel = static_cast<int>(i) / pixel_bytes;
    top = std::min(top, pixel / columns);
    bottom = std::max(bottom, pixel / columns);
    left = std::min(left, pixel % columns);
    right = std::max(right, pixel % columns);
  }
  // The braces turn the bytes into numbers; a uint8_t would be printed as a character.
  ADD_FAILURE() << name << " differs in rows " << top << " to " << bottom << " and columns " << left << " to " << right
                << "; the first byte is " << int{*a} << " in place of " << int{*e};
}

void expect_picture(const Settings& s, std::span<const uint8_t> actual, std::span<const uint8_t> expected) {
  // The entry for I420 only fills its place, since planes are compared separately with one byte
  // per sample.
  constexpr int pixel_bytes[]{1, 2, 2, 3, 4};
  const int columns = s.out_width();
  if (s.format != Format::i420)
    return expect_image(actual, expected, columns, pixel_bytes[static_cast<int>(s.format)], "picture");

  // A picture of 64 by 24 has 1536 bytes of Y, then 384 of U, and V is what remains.
  const size_t y = static_cast<size_t>(columns * s.out_height()), u = y / 4;
  // A picture one pixel wide would have 0 columns of chroma, and `expect_image` divides by the
  // number of columns.
  const int chroma_columns = std::max(columns / 2, 1);
  expect_image(actual.first(y), expected.first(y), columns, 1, "plane Y");
  expect_image(actual.subspan(y, u), expected.subspan(y, u), chroma_columns, 1, "plane U");
  expect_image(actual.subspan(y + u), expected.subspan(y + u), chroma_columns, 1, "plane V");
}

/// The path that a call takes.
Path path_of(const GuardedBuffer& source, const GuardedBuffer& destination, bool P3_only) {
  // A low bit that is set in either address is set in their union, so one test covers both: the
  // result is 0 only if both are multiples of 16.
  const bool aligned =
      ((reinterpret_cast<uintptr_t>(source.data()) | reinterpret_cast<uintptr_t>(destination.data())) & 15) == 0;
  // The model is given this path with the settings. If the library's conditions for choosing a
  // path change, these must change with them.
  return aligned && !P3_only && __builtin_cpu_supports("sse2") ? Path::sse2 : Path::p3;
}

// Holds a context and the model's state, which must see the same frames in the same order, since
// counters and statistics carry over from one to the next. Each test starts with a new pair.
class Bayer : public testing::Test {
 protected:
  Bayer() {
    // This call and `ppl_init` belong together wherever a test wants to start from nothing; the
    // test of refused frames repeats both along with a new model state.
    DriverEntry(nullptr, nullptr);
    ctx = ppl_init();
  }
  ~Bayer() override { ppl_free(ctx); }

  /// Converts one frame both ways. Everything but the settings follows from the random numbers.
  void compare(Random& random, Settings s);

  /// The same with random settings. A seed gives the same case each time, but for what earlier frames have left in the
  /// context and in the model's state.
  void compare(uint64_t seed, int quality);

  // A test may free this and put a new context in its place; the destructor frees the current one.
  ppl_context* ctx;
  model::State state;
};

// The trace names the seed, so a failure can be found again from its message.
void Bayer::compare(uint64_t seed, int quality) {
  SCOPED_TRACE("seed " + std::to_string(seed));
  Random random(seed);
  compare(random, random_settings(random, quality));
}

// The model works on copies made before the library runs, because both may change the source as
// well as the destination. The source is no longer than needed: 24 rows with a stride of 64 and 60
// columns take 23 * 64 + 60 = 1532 bytes.
void Bayer::compare(Random& random, Settings s) {
  // Nothing behind the last whole cell takes part, so the source can end there.
  const GuardedBuffer source = place_buffer(random, static_cast<size_t>((s.rows() - 1) * s.stride + s.columns()));
  const GuardedBuffer destination = place_buffer(random, s.output_size());
  const bool P3_only = random.one_in(4);
  // The path depends on the addresses, so it can only be set once both buffers exist, and it must
  // be set before the model reads it.
  s.path = path_of(source, destination, P3_only);
  SCOPED_TRACE(describe(s));

  draw_raw_frame(random, s.stride, source.bytes());
  // Both sides start from the same random bytes, so a byte that the library leaves unwritten or
  // writes without need shows up as a difference.
  for (uint8_t& byte : destination.bytes()) byte = random.byte();
  std::vector<uint8_t> expected_source(source.bytes().begin(), source.bytes().end());
  std::vector<uint8_t> expected_destination(destination.bytes().begin(), destination.bytes().end());
  const bool expected_result = model::process_frame(s, expected_source.data(), expected_destination.data(), state);

  apply(random, ctx, s);
  ppl_set_P3_only(ctx, P3_only);
  // The refused values come after the good ones and before the frame, which must be converted as
  // if they had never been offered.
  if (random.one_in(2)) offer_values_out_of_range(ctx);
  EXPECT_EQ(process(ctx, s, source.data(), destination.data()), expected_result);
  expect_picture(s, destination.bytes(), expected_destination);
  // The whole stride is compared, so a change in the gap between rows is found too.
  expect_image(source.bytes(), expected_source, s.stride, 1, "source");
  EXPECT_EQ(destination.damage(), "") << "of the destination";
  EXPECT_EQ(source.damage(), "") << "of the source";
  EXPECT_EQ(ppl_n_frame(ctx), state.n_frame);
  expect_statistics(ctx, s, state.statistics);
}

// The parameter is the quality.
class BayerQuality : public Bayer, public testing::WithParamInterface<int> {};

TEST_P(BayerQuality, equalsTheModel) {
  // Each quality has its own thousand seeds, of which it uses 400: quality 3 takes 3000 to 3399.
  // The loop ends at the first failing frame, since the later ones build on the same context and
  // state.
  for (uint64_t i = 0; i < 400 && !HasFailure(); ++i) compare(1000 * static_cast<uint64_t>(GetParam()) + i, GetParam());
}

// Range leaves out its end, so the qualities are 0 to 14.
INSTANTIATE_TEST_SUITE_P(Each, BayerQuality, testing::Range(0, 15));

/// A frame meets whatever frames of other qualities, and YUV frames, have left in the context.
TEST_F(Bayer, equalsTheModelInAnyOrder) {
  const std::vector<uint8_t> yuv_frame(320 * 240 * 2, 77);
  std::vector<uint8_t> yuv_picture(160 * 120 * 3);
  Random random(1);
  for (uint64_t i = 0; i < 400 && !HasFailure(); ++i) {
    // These seeds lie above all those of the tests for a single quality, so the cases are new
    // ones.
    compare(100000 + i, random.between(0, 14));
    // The model has no YUV conversion, so only its frame counter is moved, by the library's own
    // result. The next `compare` checks that counter and also that the statistics have stayed as
    // they were.
    if (random.one_in(3))
      state.n_frame += ppl_process_yuyvtorgb24(ctx, yuv_frame.data(), yuv_picture.data(), 320, 240, 160, 120);
  }
}

/// The counter of either path runs through all thirty places.
TEST_F(Bayer, movesTheBlockOfTheGreyPicture) {
  Settings s;
  s.quality = 4;
  s.width = s.stride = 160;
  s.height = 24;
  Random random(1);
  // The settings stay the same, but `compare` still draws the buffers and the P3 switch, so the
  // frames are divided between both paths.
  for (int i = 0; i < 150 && !HasFailure(); ++i) compare(random, s);
}

/// No chain keeps more rows, or longer ones. A build with assertions sees whether they fit the context.
TEST_F(Bayer, hasRoomForTheLongestRows) {
  Settings s;
  s.quality = 10;
  s.format = Format::rgb24;
  s.width = s.stride = 1280;
  s.height = 16;
  s.decimation = -1;
  Random random(1);
  compare(random, s);
}

/// Sums times their scale need more than 32 bits here.
TEST_F(Bayer, measuresTallWhiteFrames) {
  Settings s;
  s.quality = 0;
  s.width = s.stride = 80;
  s.height = 1024;
  // Adding 255 to each colour lifts even dark random frames towards white, which makes the sums
  // large.
  s.deltas = {255, 255, 255};
  Random random(1);
  for (int i = 0; i < 10 && !HasFailure(); ++i) compare(random, s);
}

// A suite of its own, because an instantiation applies to every test of its suite and these need
// fewer qualities.
class BayerMedianFilter : public BayerQuality {};

/// The source that a frame leaves behind is all that the picture was made of: converted as it is, it gives the same
/// picture.
TEST_P(BayerMedianFilter, leavesItsSamplesInTheSource) {
  for (uint64_t seed = 0; seed < 20; ++seed) {
    Random random(seed);
    Settings s = random_settings(random, GetParam());
    s.medium_filter_enabled = true;
    SCOPED_TRACE("seed " + std::to_string(seed) + ": " + describe(s));
    // This source covers full strides, and both conversions use this one buffer, the second
    // reading what the first has written into it.
    const GuardedBuffer source(static_cast<size_t>(s.stride * s.height), 0);
    const GuardedBuffer first(s.output_size(), 0);
    const GuardedBuffer second(s.output_size(), 0);
    draw_raw_frame(random, s.stride, source.bytes());
    // Both pictures start with the same bytes, so places that a conversion does not write cannot
    // differ.
    std::ranges::copy(first.bytes(), second.bytes().begin());

    apply(random, ctx, s);
    EXPECT_TRUE(process(ctx, s, source.data(), first.data()));
    // The steps that the first conversion has already stored in the samples are made neutral, or
    // they would act twice: a delta of 10 would add 20. Matrix, mirrors, decimation and the YUV
    // table stay, since they have to act again for the pictures to match.
    s.medium_filter_enabled = false;
    s.black_levels = {};
    s.gains = {256, 256, 256};
    s.deltas = {0, 0, 0};
    s.rgb_gamma_table = model::identity_table();
    apply(random, ctx, s);
    EXPECT_TRUE(process(ctx, s, source.data(), second.data()));
    expect_picture(s, second.bytes(), first.bytes());
  }
}

// These are the qualities 0, 1 and 2.
INSTANTIATE_TEST_SUITE_P(Each, BayerMedianFilter, testing::Range(0, 3));

TEST_F(Bayer, leavesEverythingWhenItRefusesAFrame) {
  // The entries go just past the limits: at least 2 by 2, at most 1280 by 1024, and a stride from
  // the width up to 1280. The buffers stay those of a frame of 64 by 24, so a refusal has to come
  // before any access to them.
  const struct Size {
    int width, height, stride;
  } refused_sizes[]{
      {0, 0, 0},    {64, 24, 63}, {1, 24, 64},   {64, 1, 64},   {1281, 2, 1281},
      {2, 1025, 2}, {2, 2, 1281}, {-64, 24, 64}, {64, -24, 64}, {64, 24, -64},
  };
  Settings s;
  s.width = s.stride = 64;
  s.height = 24;
  Random random(1);
  for (Format format : {Format::i420, Format::uyvy, Format::yuyv, Format::rgb24, Format::rgb32}) {
    s.format = format;
    // A new context first, then one that has results to lose.
    for (bool used : {false, true}) {
      // Nothing of the previous round may remain, so the context is replaced as a whole.
      ppl_free(ctx);
      DriverEntry(nullptr, nullptr);
      ctx = ppl_init();
      const GuardedBuffer source(64 * 24, 0);
      const GuardedBuffer destination(s.output_size(), 0);
      draw_raw_frame(random, 64, source.bytes());
      s.path = path_of(source, destination, false);
      // Without a good frame, this untouched state is what the getters of a new context must agree
      // with.
      model::State before;
      if (used) {
        std::vector<uint8_t> copy(source.bytes().begin(), source.bytes().end());
        std::vector<uint8_t> picture(s.output_size());
        model::process_frame(s, copy.data(), picture.data(), before);
        apply(random, ctx, s);
        // The picture only has to be kept here, so what the library writes becomes the reference
        // and is not compared with the model's.
        EXPECT_TRUE(process(ctx, s, source.data(), destination.data()));
      }
      const std::vector<uint8_t> source_before(source.bytes().begin(), source.bytes().end());
      const std::vector<uint8_t> destination_before(destination.bytes().begin(), destination.bytes().end());
      for (const Size& size : refused_sizes) {
        // `process` takes nothing but format and size from these settings; the controls in the
        // context stay as they are.
        Settings refused = s;
        refused.width = size.width;
        refused.height = size.height;
        refused.stride = size.stride;
        EXPECT_FALSE(process(ctx, refused, source.data(), destination.data()))
            << size.width << 'x' << size.height << ", stride " << size.stride;
      }
      // One check after all ten refusals is enough, as a change made by any of them would still be
      // there.
      expect_image(source.bytes(), source_before, s.stride, 1, "source");
      expect_picture(s, destination.bytes(), destination_before);
      EXPECT_EQ(ppl_n_frame(ctx), before.n_frame);
      expect_statistics(ctx, s, before.statistics);
    }
  }
}

}  // namespace
