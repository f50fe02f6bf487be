/*
 * Turns the bytes of a fuzzer run into a series of library calls. Function pointers are grouped
 * into tables by signature, so one drawn index picks a function and one line of code calls it. The
 * conversion tables also hold what is needed to work out buffer sizes. Caller keeps a copy of the
 * context's frame geometry in input_, stride_ and output_, sizes each buffer from it before a
 * conversion and updates it afterwards. That copy must follow the library's rules exactly: if it
 * drifts, a buffer is too small for a correct call, or too large to show an overrun.
 */
#include <fuzzer/FuzzedDataProvider.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <iterator>
#include <memory>

#include "ppl.h"

/// Calls the whole interface in any order and with any values, as a caller may who keeps to the documentation: all
/// buffers are exactly as large as it says.
namespace {

// ---- Everything but conversions and geometry, by its shape ----

constexpr int32_t (*getters[])(ppl_context*) = {
    ppl_decimation,
    ppl_decimation_top_black_lines,
    ppl_decimation_bottom_black_lines,
    ppl_quality,
    ppl_nf88_r_gain,
    ppl_nf88_g_gain,
    ppl_nf88_b_gain,
    ppl_r_delta,
    ppl_g_delta,
    ppl_b_delta,
    ppl_nf88_quals_r_gain,
    ppl_nf88_quals_g_gain,
    ppl_nf88_quals_b_gain,
    ppl_medium_filter_hot_pixel_threshold,
    ppl_nf88_medium_filter_hot_pixel_threshold_percentage,
    ppl_medium_filter_dead_pixel_threshold,
    ppl_nf88_medium_filter_dead_pixel_threshold_percentage,
    ppl_medium_filter_diff_threshold,
    ppl_edge_threshold,
    ppl_edge_threshold2,
    ppl_nf88_edge_enhance_factor,
    ppl_CFA_T0_threshold,
    ppl_CFA_T1_threshold,
    ppl_intl_3T_threshold,
    ppl_noise_filter_G_12T_threshold,
    ppl_noise_filter_R_8T_threshold,
    ppl_noise_filter_B_8T_threshold,
    ppl_sensor_matrix_index_upper_bound,
    ppl_nf88_sat,
    ppl_hue_degree,
    ppl_qual_BmGb_min,
    ppl_qual_BmGb_max,
    ppl_qual_GrmR_min,
    ppl_qual_GrmR_max,
    ppl_qual_BmGb_p_GrmR_min,
    ppl_qual_BmGb_p_GrmR_max,
    ppl_qual_BmGb_m_GrmR_min,
    ppl_qual_BmGb_m_GrmR_max,
    ppl_qual_R_min,
    ppl_qual_R_max,
    ppl_qual_G_min,
    ppl_qual_G_max,
    ppl_qual_B_min,
    ppl_qual_B_max,
    ppl_qAE_RGB_min,
    ppl_qAE_RGB_max,
};
constexpr uint32_t (*unsigned_getters[])(ppl_context*) = {
    ppl_sensor_type,
    ppl_n_qual_2x2_whole_frame,
    ppl_n_qAE_2x2_whole_frame,
    ppl_n_frame,
};
// Grouped by signature, not by effect: the calls that enable and disable the medium filter take no
// value, so they sit among the getters although they change the context.
constexpr uint8_t (*switches[])(ppl_context*) = {
    ppl_h_mirror,
    ppl_v_mirror,
    ppl_P3_only,
    ppl_medium_filter_enabled,
    ppl_enable_medium_filter,
    ppl_disable_medium_filter,
    ppl_mean_collection,
};
// ppl_reset_decimation is kept out of this list because it changes the output size.
// change_geometry calls it and updates output_ with it.
constexpr void (*resets[])(ppl_context*) = {
    ppl_reset_quality,
    ppl_reset_mirrors,
    ppl_reset_P3_only,
    ppl_reset_optical_black_b_gb_gr_r,
    ppl_reset_rgb_gain,
    ppl_reset_rgb_delta,
    ppl_reset_quals_rgb_gain,
    ppl_reset_medium_filter,
    ppl_reset_edge_threshold,
    ppl_reset_edge_threshold2,
    ppl_reset_nf88_edge_enhance_factor,
    ppl_reset_CFA_T0_threshold,
    ppl_reset_CFA_T1_threshold,
    ppl_reset_intl_3T_threshold,
    ppl_reset_noise_filter_G_12T_threshold,
    ppl_reset_noise_filter_R_8T_threshold,
    ppl_reset_noise_filter_B_8T_threshold,
    ppl_reset_sensor_matrix,
    ppl_reset_sensor_matrix_index_upper_bound,
    ppl_reset_sat_hue,
    ppl_reset_contrast,
    ppl_reset_gamma,
    ppl_reset_rgb_dekneel_table,
    ppl_reset_mean_collection,
    ppl_reset_qual_min_max,
    ppl_reset_qAE_min_max,
};
constexpr uint8_t (*setters[])(ppl_context*, int32_t) = {
    ppl_set_quality,
    ppl_set_r_gain,
    ppl_set_g_gain,
    ppl_set_b_gain,
    ppl_set_r_delta,
    ppl_set_g_delta,
    ppl_set_b_delta,
    ppl_set_quals_r_gain,
    ppl_set_quals_g_gain,
    ppl_set_quals_b_gain,
    ppl_set_medium_filter_hot_pixel_threshold,
    ppl_set_nf88_medium_filter_hot_pixel_threshold_percentage,
    ppl_set_medium_filter_dead_pixel_threshold,
    ppl_set_nf88_medium_filter_dead_pixel_threshold_percentage,
    ppl_set_medium_filter_diff_threshold,
    ppl_set_edge_threshold,
    ppl_set_edge_threshold2,
    ppl_set_nf88_edge_enhance_factor,
    ppl_set_CFA_T0_threshold,
    ppl_set_CFA_T1_threshold,
    ppl_set_intl_3T_threshold,
    ppl_set_noise_filter_G_12T_threshold,
    ppl_set_noise_filter_R_8T_threshold,
    ppl_set_noise_filter_B_8T_threshold,
    ppl_set_sensor_matrix_index_upper_bound,
    ppl_set_sat,
    ppl_set_hue,
    ppl_set_gamma,
};
constexpr uint8_t (*switch_setters[])(ppl_context*, uint8_t) = {
    ppl_set_h_mirror,
    ppl_set_v_mirror,
    ppl_set_P3_only,
    ppl_set_mean_collection,
};
constexpr uint8_t (*pair_setters[])(ppl_context*, int32_t, int32_t) = {
    ppl_set_sat_hue,
    ppl_set_contrast_xy,
    ppl_set_qual_BmGb_min_max,
    ppl_set_qual_GrmR_min_max,
    ppl_set_qual_BmGb_p_GrmR_min_max,
    ppl_set_qual_BmGb_m_GrmR_min_max,
    ppl_set_qual_R_min_max,
    ppl_set_qual_G_min_max,
    ppl_set_qual_B_min_max,
    ppl_set_qAE_RGB_min_max,
};
constexpr uint8_t (*triple_setters[])(ppl_context*, int32_t, int32_t, int32_t) = {
    ppl_set_rgb_gain,
    ppl_set_rgb_delta,
    ppl_set_quals_rgb_gain,
};
// Each result points at 256 bytes, so read_everything can read index 255 of any of them.
constexpr const uint8_t* (*tables[])(ppl_context*) = {
    ppl_contrast_table,           ppl_rgb_gamma_table, ppl_yuv_gamma_table, ppl_rgb_contrast_gamma_table,
    ppl_yuv_contrast_gamma_table, ppl_r_dekneel_table, ppl_g_dekneel_table, ppl_b_dekneel_table,
};
// Each result points at three values: red, green and blue. The sub-window means are not listed,
// since they hold 48 such triples and need another last index.
constexpr const uint32_t* (*means[])(ppl_context*) = {
    ppl_rgb_means_whole_frame,           ppl_rgb_means_all_sub_windows,      ppl_rgb_means_outside_all_sub_windows,
    ppl_rgb_means_whole_frame_4pts,      ppl_rgb_means_whole_frame_central4, ppl_rgb_means_whole_frame_central8,
    ppl_rgb_means_whole_frame_central16, ppl_qual_rgb_means_whole_frame,     ppl_qAE_rgb_means_whole_frame,
};
constexpr const uint32_t* (*histograms[])(ppl_context*) = {ppl_r_histogram, ppl_g_histogram, ppl_b_histogram};
constexpr uint8_t (*table_copies_in[])(ppl_context*, const uint8_t*) = {
    ppl_copy_contrast_table,  ppl_copy_rgb_gamma_table, ppl_copy_yuv_gamma_table,
    ppl_copy_r_dekneel_table, ppl_copy_g_dekneel_table, ppl_copy_b_dekneel_table,
};
// These read 65 * 256 bytes, not 256, and so can't share a list with the single tables.
constexpr uint8_t (*curve_copies_in[])(ppl_context*, const uint8_t*) = {
    ppl_copy_gamma_tables65x256,
    ppl_copy_gamma_tables65x256_16_235,
};
constexpr uint8_t (*table_copies_out[])(ppl_context*, uint8_t*) = {ppl_get_rgb_gamma_table, ppl_get_yuv_gamma_table};
constexpr uint8_t (*curve_copies_out[])(ppl_context*, uint8_t*) = {
    ppl_get_gamma_tables65x256,
    ppl_get_gamma_tables65x256_16_235,
};

// ---- Conversions ----

struct Size {
  // 64 bits, so that doubling a size or multiplying its sides can't overflow, even when both sides
  // were drawn from the whole int32_t range.
  int64_t width;
  int64_t height;

  bool operator==(const Size&) const = default;
  /// Beyond all sense it grows no further, so that it can still be multiplied.
  int64_t pixels() const {
    // Two clamped sides multiply to at most 2^56, which leaves room for a factor of 24 bits a
    // pixel. Two negative sides give a positive product, so callers test the signs first where
    // that matters.
    constexpr int64_t limit = 1 << 28;
    return std::clamp(width, -limit, limit) * std::clamp(height, -limit, limit);
  }
  // A negative decimation doubles both sides, others shift right and drop the remainder: 641x481
  // becomes 320x240 at 1 and 160x120 at 2.
  Size scaled(int decimation) const {
    return decimation < 0 ? Size{width * 2, height * 2} : Size{width >> decimation, height >> decimation};
  }
};

enum Format { i420, packed, rgb24, rgb32 };

// The chroma planes of I420 are rounded down one by one. 5x3 has n = 15 and gives 15 + 2 * 3 = 21
// bytes, not 22.
int64_t bytes_of(Format format, Size size) {
  const int64_t n = size.pixels();
  switch (format) {
    case i420: return n + 2 * (n / 4);
    case packed: return 2 * n;
    case rgb24: return 3 * n;
    case rgb32: return 4 * n;
  }
  return 0;
}

// Pairs the direct conversion with the one that goes through a work buffer. Both produce the same
// format, so bytes_of sizes the destination of the first and the work buffer of the second.
constexpr struct {
  decltype(&ppl_process_blrtoi420) process;
  decltype(&ppl_process_blrtoi420_scaling_stride) scale;
  Format format;
} bayer_conversions[] = {
    {ppl_process_blrtoi420, ppl_process_blrtoi420_scaling_stride, i420},
    {ppl_process_blrtoyuyv, ppl_process_blrtoyuyv_scaling_stride, packed},
    {ppl_process_blrtouyvy, ppl_process_blrtouyvy_scaling_stride, packed},
    {ppl_process_blrtorgb24, ppl_process_blrtorgb24_scaling_stride, rgb24},
    {ppl_process_blrtorgb32, ppl_process_blrtorgb32_scaling_stride, rgb32},
};

// clang-format off
#define FIVE_SIZES(name, format)           \
  {name, format, 0, 1},                    \
  {name##_deci_2_1, format, 1, 1},         \
  {name##_intp_1_2, format, -1, 1},        \
  {name##_intp_1_2_stride, format, -1, 2}, \
  {name##_intp_1_4_stride, format, -1, 4}
// clang-format on

constexpr struct {
  decltype(&BaylorToI420MMX) convert;
  Format format;
  // The function sets this scale in the context itself, so Caller takes the output size from here
  // and not from the current decimation.
  int decimation;
  int stride;  ///< in widths
} bayer_conveniences[] = {
    FIVE_SIZES(BaylorToI420MMX, i420),   FIVE_SIZES(BaylorToYUYVMMX, packed), FIVE_SIZES(BaylorToUYVYMMX, packed),
    FIVE_SIZES(BaylorToRGB24MMX, rgb24), FIVE_SIZES(BaylorToRGB32MMX, rgb32),
};

constexpr struct {
  decltype(&YUYVToI420MMX) convert;
  Format format;
  // With 12 bits, 8 pixels take 12 bytes; a 64x32 frame then has 2048 * 12 / 8 = 3072 bytes.
  int source_bits;  ///< of a pixel
  bool convenience;
} packed_conversions[] = {
    {ppl_process_yuyvtoi420, i420, 16, false},
    {ppl_process_uyvytoi420, i420, 16, false},
    {ppl_process_yuyvtorgb24, rgb24, 16, false},
    {ppl_process_uyvytorgb24, rgb24, 16, false},
    {ppl_process_uyvyyyyytoi420, i420, 12, false},
    {ppl_process_yuyvyyyytoi420, i420, 12, false},
    {ppl_process_rgb24torgb32, rgb32, 24, false},
    {YUYVToI420MMX, i420, 16, true},
    {UYVYToI420MMX, i420, 16, true},
    {YUYVToRGB24MMX, rgb24, 16, true},
    {UYVYToRGB24MMX, rgb24, 16, true},
    {UYVYYYYYToI420MMX, i420, 12, true},
    {YUYVYYYYToI420MMX, i420, 12, true},
    {RGB24ToRGB32MMX, rgb32, 24, true},
};

// Both variants get a full reference buffer, so one call fits them all, although the variant
// without motion test doesn't read it.
#define WITH_AND_WITHOUT_MOTION(name, format) \
  {name, format, true}, { name##_no_motion, format, true }

constexpr struct {
  decltype(&IntlYUYVToI420MMX) convert;
  Format format;
  bool convenience;
} interlaced_conversions[] = {
    {ppl_process_intlyuyvtoyuyv, packed, false},        {ppl_process_intluyvytouyvy, packed, false},
    {ppl_process_intlyuyvtoi420, i420, false},          {ppl_process_intluyvytoi420, i420, false},
    {ppl_process_intlyuyvtorgb24, rgb24, false},        {ppl_process_intluyvytorgb24, rgb24, false},
    WITH_AND_WITHOUT_MOTION(IntlYUYVToYUYVMMX, packed), WITH_AND_WITHOUT_MOTION(IntlUYVYToUYVYMMX, packed),
    WITH_AND_WITHOUT_MOTION(IntlUYVYToYUYVMMX, packed), WITH_AND_WITHOUT_MOTION(IntlYUYVToUYVYMMX, packed),
    WITH_AND_WITHOUT_MOTION(IntlYUYVToI420MMX, i420),   WITH_AND_WITHOUT_MOTION(IntlUYVYToI420MMX, i420),
    WITH_AND_WITHOUT_MOTION(IntlYUYVToRGB24MMX, rgb24), WITH_AND_WITHOUT_MOTION(IntlUYVYToRGB24MMX, rgb24),
};

/// Input and output sizes that the table of ppl_new_frame_sizes knows, or nearly.
constexpr int table_columns[] = {1280, 720, 704, 640, 480, 352, 320, 176, 160};
// Some rows fit a pair only with black lines: 704x576 to 352x300 scales to 352x288 and gets 12
// black lines, 6 of them above the picture.
constexpr int table_rows[] = {1024, 960, 576, 480, 300, 288, 240, 144, 120};

/// A buffer that ends where the documentation says, at any alignment. Even an empty one has an address.
class Buffer {
 public:
  // The allocation ends exactly size bytes after data_, so an access past the end leaves the heap
  // block, where a sanitizer can see it. The size must not be negative; Caller::buffer sees to
  // that. The fill gives each byte a defined value.
  Buffer(int64_t size, int misalignment, uint8_t fill)
      : memory_(new uint8_t[static_cast<size_t>(size + misalignment)]), data_(memory_.get() + misalignment) {
    std::fill_n(data_, size, fill);
  }

  uint8_t* data() const { return data_; }

 private:
  // Must stay declared before data_: members are initialised in this order, and data_ is computed
  // from memory_.
  std::unique_ptr<uint8_t[]> memory_;
  // Points into the heap block, so it stays valid when a Buffer is moved, as on return from
  // source().
  uint8_t* data_;
};

/// A caller who knows the sizes that the context holds, and nothing else.
class Caller {
 public:
  // Takes two of the eight contexts. DriverEntry must have run before, since the code doesn't test
  // for null and input_ starts at 0x0, the state of a cleared context.
  explicit Caller(FuzzedDataProvider& data) : data_(data), context_(ppl_init()), probe_(ppl_init()) {}

  void call_something() {
    // Draws at least one byte while any are left, so the loop in LLVMFuzzerTestOneInput ends.
    // Controls and raw conversions have two numbers each and come up twice as often.
    switch (data_.ConsumeIntegralInRange(0, 11)) {
      case 0:
      case 1: return change_control();
      case 2: return copy_tables();
      case 3: return read_everything();
      case 4: return change_geometry();
      case 5:
      case 6: return convert_bayer();
      case 7: return scale_bayer();
      case 8: return convert_bayer_conveniently();
      case 9: return convert_packed();
      case 10: return convert_interlaced();
      case 11: return take_another_context();
    }
  }

 private:
  // The list must not be empty, since the upper bound is its size less one. The result refers to
  // an element, so a local list has to outlive its use.
  template <class List>
  auto& pick(List& list) {
    return list[data_.ConsumeIntegralInRange<size_t>(0, std::size(list) - 1)];
  }

  // Half of the values lie near the documented limits, such as 2047 for gains and 1530 for edge
  // thresholds, and fall on both sides of them. The other half reach the extremes of 32 bits.
  int32_t value() {
    if (data_.ConsumeBool()) return data_.ConsumeIntegralInRange(-300, 2100);
    return data_.ConsumeIntegral<int32_t>();
  }

  // Nothing called here alters frame size, decimation or black lines, so the copied geometry stays
  // as it is. Results are ignored because a refusal is as valid an outcome as success.
  void change_control() {
    switch (data_.ConsumeIntegralInRange(0, 9)) {
      case 0: return pick(resets)(context_);
      case 1: pick(switches)(context_); return;
      case 2: pick(switch_setters)(context_, data_.ConsumeIntegral<uint8_t>()); return;
      case 3: pick(pair_setters)(context_, value(), value()); return;
      case 4: pick(triple_setters)(context_, value(), value(), value()); return;
      // The parameters are unsigned, so a negative value arrives as a huge one: -300 becomes
      // 4294966996, far above the limit of 255.
      case 5: ppl_set_optical_black_b_gb_gr_r(context_, value(), value(), value(), value()); return;
      case 6: {
        const int32_t matrix[9] = {value(), value(), value(), value(), value(), value(), value(), value(), value()};
        ppl_copy_sensor_matrix(context_, matrix);
        return;
      }
      case 7: ppl_set_qual_RGB_min_max(context_, value(), value(), value(), value(), value(), value()); return;
      // Null is allowed for these two pointers and means that the knee is not reported.
      case 8: ppl_set_contrast_c(context_, value(), nullptr, nullptr); return;
      case 9: pick(setters)(context_, value()); return;
    }
  }

  // One array of 16640 bytes serves both kinds of table; the single tables use its first 256
  // bytes. Copying in comes first, while the array still holds the drawn bytes, as copying out
  // overwrites them.
  void copy_tables() {
    const int curves = 65 * 256;
    std::array<uint8_t, curves> bytes;
    // Sets all bytes first, because the next call may deliver fewer than 256 when the input runs
    // short. It also spares the input from having to supply whole curves.
    bytes.fill(data_.ConsumeIntegral<uint8_t>());
    data_.ConsumeData(bytes.data(), 256);
    pick(table_copies_in)(context_, bytes.data());
    pick(curve_copies_in)(context_, bytes.data());
    pick(table_copies_out)(context_, bytes.data());
    pick(curve_copies_out)(context_, bytes.data());
  }

  // Reads the last element behind each pointer, which would show a table that is too short. The
  // sum is unsigned, so that it may wrap around.
  void read_everything() {
    uint32_t sum = 0;
    for (const auto get : getters) sum += get(context_);
    for (const auto get : unsigned_getters) sum += get(context_);
    for (const auto get : tables) sum += get(context_)[255];
    for (const auto get : means) sum += get(context_)[2];
    for (const auto get : histograms) sum += get(context_)[255];
    int32_t a, b, c, matrix[9];
    uint32_t levels[4];
    // The last of 3 * 48 means has index 143. The count comes from the library, which also writes
    // the columns and rows to a and b.
    sum += ppl_rgb_means_sub_windows(context_)[3 * ppl_n_sub_windows(context_, &a, &b) - 1];
    sum += ppl_nf20_12_gamma(context_, &a, &b, &c);
    ppl_sensor_matrix(context_, matrix);
    ppl_optical_black_b_gb_gr_r(context_, &levels[0], &levels[1], &levels[2], &levels[3]);
    // Passing the sum on gives the reads above a visible use, so the compiler can't drop them.
    ppl_set_sensor_type(context_, sum);
  }

  // ---- Sizes ----

  Size any_size() {
    // One size in eight comes from the table values. Of the rest, one in sixteen is arbitrary, and
    // the others, about 82 % of all, are small so that a run stays fast. A side of 1 is included
    // because conversions of raw frames refuse it.
    if (data_.ConsumeIntegralInRange(0, 7) == 0) return {pick(table_columns), pick(table_rows)};
    if (data_.ConsumeIntegralInRange(0, 15) == 0) return {value(), value()};
    return {data_.ConsumeIntegralInRange(1, 100), data_.ConsumeIntegralInRange(1, 40)};
  }

  // Follows what a conversion does to the context when it accepts a raw frame. Call it only after
  // an accepted one.
  void took_size(Size input, int64_t stride) {
    // Black lines last until the frame size changes. With the same size and stride they remain in
    // force, and computing output_ afresh would lose them.
    if (input == input_ && stride == stride_) return;
    input_ = input;
    stride_ = stride;
    output_ = input.scaled(ppl_decimation(context_));
  }

  bool set_decimation(int32_t decimation, int32_t top, int32_t bottom) {
    // Has to be compared before the call, as afterwards the getters show the new values.
    const bool same = decimation == ppl_decimation(context_) && top == ppl_decimation_top_black_lines(context_) &&
                      bottom == ppl_decimation_bottom_black_lines(context_);
    if (!ppl_set_decimation(context_, decimation, top, bottom)) return false;
    // Setting the present values again has no effect, even if a new frame size has dropped the
    // black lines. After 4 and 4 lines on 64x32 the height is 40; a new size of 64x34 makes it 34,
    // and setting 4 and 4 again leaves it at 34.
    if (!same) output_ = with_black_lines(context_, input_);
    return true;
  }

  // Takes the context as a parameter because it serves both context_ and probe_.
  static Size with_black_lines(ppl_context* context, Size input) {
    Size size = input.scaled(ppl_decimation(context));
    // Widened before adding, since two line counts near the int32_t limits would overflow.
    size.height += int64_t{ppl_decimation_top_black_lines(context)} + ppl_decimation_bottom_black_lines(context);
    return size;
  }

  void change_geometry() {
    const Size input = any_size();
    switch (data_.ConsumeIntegralInRange(0, 4)) {
      case 0: {
        const int32_t stride = value();
        if (ppl_new_frame_size(context_, input.width, input.height, stride)) {
          // An explicit new frame size drops the black lines even if it equals the old one. An
          // accepted size is never 0x0, so clearing input_ gets took_size past its early return.
          input_ = {};
          took_size(input, stride);
        }
        return;
      }
      case 1:
        // Small line counts are mostly accepted. The next case draws them from all values and so
        // reaches the refusal of huge pictures. Scales -2 and 3 lie just outside the supported
        // ones.
        set_decimation(data_.ConsumeIntegralInRange(-2, 3), data_.ConsumeIntegralInRange(-30, 30),
                       data_.ConsumeIntegralInRange(-30, 30));
        return;
      case 2: set_decimation(data_.ConsumeIntegralInRange(-2, 3), value(), value()); return;
      case 3: {
        const Size output = any_size();
        take_sizes(input, output, data_.ConsumeBool());
        return;
      }
      case 4:
        ppl_reset_decimation(context_);
        // Recomputed in any case, unlike in set_decimation, from what the getters report after the
        // reset.
        output_ = with_black_lines(context_, input_);
        return;
    }
  }

  bool take_sizes(Size input, Size output, bool use_table) {
    if (!ppl_new_frame_sizes(context_, input.width, input.height, output.width, output.height, use_table)) return false;
    input_ = input;
    // Sizes set this way imply rows without gaps.
    stride_ = input.width;
    // Derived from the resulting decimation and not from the requested output: 640x480 to 352x240
    // converts all 640x480 pixels, so output_ becomes 640x480.
    output_ = with_black_lines(context_, input);
    return true;
  }

  // ---- Frames ----

  static bool is_bayer_size(Size size, int64_t stride) {
    return size.width >= 2 && size.width <= 1280 && size.height >= 2 && size.height <= 1024 && stride >= size.width &&
           stride <= 1280;
  }

  /// What a conversion of raw frames writes. Nothing if it refuses the size.
  Size bayer_output(Size size, int64_t stride) const {
    if (!is_bayer_size(size, stride)) return {};
    // The size in force keeps its black lines, a new one drops them. Must be asked before the
    // conversion, while input_ and stride_ still describe the old state.
    return size == input_ && stride == stride_ ? output_ : size.scaled(ppl_decimation(context_));
  }

  // 16 MiB bounds time and memory. 1280x1024 doubled to RGB32 needs 20971520 bytes and is skipped,
  // while RGB24 with 15728640 still runs. Negative counts pass, and buffer() turns them into 0.
  static bool is_sensible(int64_t bytes) { return bytes <= 16 << 20; }

  Buffer buffer(int64_t size) {
    // Offsets from the address that new returns. If that is a multiple of 16, 0 allows the fast
    // path, 8 rules it out but still suits the convenience functions, and 1 suits neither. 0 is
    // listed twice to favour the fast path.
    const int misalignments[] = {0, 0, 8, 1};
    return Buffer(std::max<int64_t>(size, 0), pick(misalignments), data_.ConsumeIntegral<uint8_t>());
  }

  Buffer source(int64_t size) {
    Buffer result = buffer(size);
    // Takes at most 512 bytes from the input, so a large frame doesn't use it up; the rest keeps
    // the fill value. Without the test, a negative size would turn into a huge unsigned one.
    if (size > 0) data_.ConsumeData(result.data(), static_cast<size_t>(std::min<int64_t>(size, 512)));
    return result;
  }

  void convert_bayer() {
    const auto& conversion = pick(bayer_conversions);
    const Size size = any_size();
    const int64_t stride = data_.ConsumeBool() ? size.width : value();
    const bool accepted = is_bayer_size(size, stride);
    const int64_t bytes = bytes_of(conversion.format, bayer_output(size, stride));
    if (!is_sensible(bytes)) return;
    // A refused call must touch neither buffer, so both are empty then and any access shows.
    const Buffer raw = source(accepted ? stride * size.height : 0);
    const Buffer picture = buffer(bytes);
    // The result is not used to tell acceptance, because qualities 4 and 9 return 0 for frames
    // that they do convert.
    conversion.process(context_, raw.data(), picture.data(), size.width, size.height, stride);
    if (accepted) took_size(size, stride);
  }

  void scale_bayer() {
    const auto& conversion = pick(bayer_conversions);
    const Size size = any_size();
    const Size output = any_size();
    const int64_t stride = data_.ConsumeBool() ? size.width : value();
    const bool scales = conversion.format == i420;
    // Scaling to I420 has limits of its own for the output. If they refuse the call, the frame
    // size is not taken over either. The other formats ignore the output size.
    const bool accepted =
        is_bayer_size(size, stride) && (!scales || (output.width >= 2 && output.width <= 4096 && output.height >= 2));
    const int64_t work_bytes = accepted ? bytes_of(conversion.format, bayer_output(size, stride)) : 0;
    // The I420 destination has the scaled size; for other formats it is a copy of work and equally
    // large.
    const int64_t bytes = !accepted ? 0 : scales ? bytes_of(i420, output) : work_bytes;
    if (!is_sensible(work_bytes) || !is_sensible(bytes)) return;
    const Buffer raw = source(accepted ? stride * size.height : 0);
    const Buffer work = buffer(work_bytes);
    const Buffer picture = buffer(bytes);
    conversion.scale(context_, raw.data(), size.width, size.height, stride, picture.data(), output.width, output.height,
                     work.data());
    if (accepted) took_size(size, stride);
  }

  /// A convenience conversion may write a stand-in of the size that was asked for.
  static bool may_stand_in(Size input, Size output) {
    return input.width >= 2 && input.width <= 1280 && input.height >= 2 && input.height <= 1024 && output.width >= 1 &&
           output.width <= 2560 && output.height >= 1 && output.height <= 2048;
  }

  // Tests the real address rather than the chosen offset, as the library does.
  static bool fits_convenience(const Buffer& buffer) { return reinterpret_cast<uintptr_t>(buffer.data()) % 8 == 0; }

  void convert_bayer_conveniently() {
    const auto& conversion = pick(bayer_conveniences);
    const Size size = any_size();
    const int64_t stride = size.width * conversion.stride;
    const Size output = size.scaled(conversion.decimation);
    const int64_t bytes = may_stand_in(size, output) ? bytes_of(conversion.format, output) : 0;
    if (!is_sensible(bytes)) return;
    const Buffer raw = source(bytes > 0 ? stride * size.height : 0);
    const Buffer picture = buffer(bytes);
    conversion.convert(context_, raw.data(), picture.data(), size.width, size.height);
    if (!is_bayer_size(size, stride) || !fits_convenience(raw) || !fits_convenience(picture)) return;
    took_size(size, stride);
    // Set here even if took_size returned early or used another decimation: the function has
    // applied its own scale, with no black lines.
    output_ = input_.scaled(conversion.decimation);
  }

  /// What a conversion of YUV frames writes. Nothing if it refuses the sizes.
  Size yuv_output(Size input, Size output) const {
    // Sizes that the context already has are converted without a look at the table, even if the
    // table lacks them.
    if (input == input_ && output == output_) return output_;
    // Asks the library through the second context, so that context_ keeps its state until the real
    // call.
    if (!ppl_new_frame_sizes(probe_, input.width, input.height, output.width, output.height, 1)) return {};
    return with_black_lines(probe_, input);
  }

  void took_yuv_sizes(Size input, Size output) {
    if (input == input_ && output == output_) return;
    // Repeats on context_ what the conversion has just done, to bring the copy into line. If the
    // pair is refused, take_sizes leaves the copy alone.
    take_sizes(input, output, true);
  }

  int64_t yuv_bytes(Format format, Size input, Size output, bool convenience) const {
    const int64_t converted = bytes_of(format, yuv_output(input, output));
    return convenience && may_stand_in(input, output) ? std::max(converted, bytes_of(format, output)) : converted;
  }

  // Half of the requests repeat the current sizes, which reaches frames that don't change the
  // geometry and sizes that the table lacks.
  Size yuv_input() { return data_.ConsumeBool() ? input_ : any_size(); }
  Size yuv_output_request() { return data_.ConsumeBool() ? output_ : any_size(); }

  void convert_packed() {
    const auto& conversion = pick(packed_conversions);
    const Size input = yuv_input();
    const Size output = yuv_output_request();
    const int64_t bytes = yuv_bytes(conversion.format, input, output, conversion.convenience);
    // Both sides are tested because two negative ones would give a positive number of pixels.
    const int64_t source_bytes = input.width > 0 && input.height > 0 ? input.pixels() * conversion.source_bits / 8 : 0;
    if (!is_sensible(bytes) || !is_sensible(source_bytes)) return;
    const Buffer from = source(source_bytes);
    const Buffer to = buffer(bytes);
    conversion.convert(context_, from.data(), to.data(), input.width, input.height, output.width, output.height);
    // The plain functions take over the sizes at any alignment, the convenience ones only if they
    // really convert.
    if (!conversion.convenience || (fits_convenience(from) && fits_convenience(to))) took_yuv_sizes(input, output);
  }

  void convert_interlaced() {
    const auto& conversion = pick(interlaced_conversions);
    const Size input = yuv_input();
    const Size output = yuv_output_request();
    const int64_t bytes = yuv_bytes(conversion.format, input, output, conversion.convenience);
    // A field has half the rows at 2 bytes a pixel, which makes width * height: for 64x32, 16 rows
    // of 128 bytes are 2048.
    const int64_t field_bytes = input.width > 0 && input.height > 0 ? input.pixels() : 0;
    if (!is_sensible(bytes) || !is_sensible(field_bytes)) return;
    const Buffer reference = source(field_bytes);
    const Buffer even = source(field_bytes);
    const Buffer odd = source(field_bytes);
    const Buffer to = buffer(bytes);
    conversion.convert(context_, reference.data(), even.data(), odd.data(), to.data(), input.width, input.height,
                       output.width, output.height);
    const bool fit =
        fits_convenience(reference) && fits_convenience(even) && fits_convenience(odd) && fits_convenience(to);
    if (!conversion.convenience || fit) took_yuv_sizes(input, output);
  }

  /// The pool hands out the same record, which remembers its input size.
  void take_another_context() {
    ppl_free(context_);
    context_ = ppl_init();
    // The new owner starts with default controls, hence full size and no black lines, while input_
    // and stride_ still hold.
    output_ = input_.scaled(0);
  }

  FuzzedDataProvider& data_;
  ppl_context* context_;
  // Used only to ask about pairs of sizes; it never converts a frame.
  ppl_context* probe_;
  Size input_ = {};
  int64_t stride_ = 0;
  // The size that the next frame of unchanged geometry writes, including black lines.
  Size output_ = {};
};

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* bytes, size_t size) {
  // Takes back the two contexts that the previous input left in use and clears them, so that runs
  // don't depend on each other's settings. Without it, the eight contexts would be used up after
  // four inputs.
  DriverEntry(nullptr, nullptr);
  FuzzedDataProvider data(bytes, size);
  Caller caller(data);
  while (data.remaining_bytes() > 0) caller.call_something();
  // Returns 0, the value that libFuzzer expects from a normal run.
  return DllUnload();
}
