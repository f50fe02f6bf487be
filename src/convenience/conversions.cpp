#include <algorithm>
#include <initializer_list>

#include "bayer/process.h"
#include "context/setting.h"
#include "convenience/stand_in.h"
#include "platform/floating_point_state.h"
#include "platform/processor.h"
#include "yuv/process.h"

namespace ppl {
namespace {

using Buffers = std::initializer_list<const uint8_t*>;

/// Whether these sizes have a stand-in. The conversion itself may refuse them.
bool has_stand_in(const yuv::Sizes& sizes) {
  return is_frame_size(sizes.input_width, sizes.input_height) && is_within(sizes.output_width, 1, 2 * max_width) &&
         is_within(sizes.output_height, 1, 2 * max_height);
}

/// Runs `convert` while the caller's floating-point state is saved, or `stand_in` where that cannot be done.
template <class Convert, class StandIn>
uint8_t convert_or_stand_in(Buffers buffers, Convert convert, StandIn stand_in) {
  const auto is_null = [](const uint8_t* buffer) { return buffer == nullptr; };
  const auto is_aligned = [](const uint8_t* buffer) { return reinterpret_cast<uintptr_t>(buffer) % 8 == 0; };
  // A null buffer ends the call with nothing drawn, since the destination itself may be the one
  // that is missing.
  if (std::any_of(buffers.begin(), buffers.end(), is_null)) return false;

  KFLOATING_SAVE state;
  // The state is saved last, after the cheaper tests, so a buffer at an odd address or a processor
  // without the instructions leaves no saved state behind that would need a restore.
  if (!std::all_of(buffers.begin(), buffers.end(), is_aligned) || !processor_has_p3() ||
      !KeSaveFloatingPointState(state)) {
    stand_in();
    return false;
  }
  // The result is held until the state is restored. Each successful save needs its restore, so
  // `convert` must come back here by returning.
  const uint8_t result = convert();
  KeRestoreFloatingPointState(state);
  return result;
}

struct RawFrame {
  uint8_t* samples;
  int32_t width;
  int32_t height;
  int32_t row_distance;  ///< in widths
};

uint8_t convert(ppl_context& context, const RawFrame& frame, int32_t decimation, Format format, uint8_t* destination) {
  const auto convert_frame = [&] {
    // A width that is too large for this product is refused in any case.
    const auto stride = static_cast<int32_t>(int64_t{frame.row_distance} * frame.width);
    // The size goes in first, then the decimation, then the frame is processed: process_bayer gets
    // neither of the two as an argument and has to find them in the context. A refused size ends
    // the call before the decimation is changed.
    if (!take_size(context, frame.width, frame.height, stride)) return false;
    ppl_set_decimation(&context, decimation, 0, 0);
    return process_bayer(context, frame.samples, destination, format);
  };
  const auto stand_in = [&] {
    if (!is_frame_size(frame.width, frame.height)) return;
    // The picture has the size after decimation, while the raw bytes are counted from the frame as
    // it lies in memory, gaps between rows included: 640 x 480 with a row distance of 2 gives
    // 614400 bytes.
    const int pixels = scaled(frame.width, decimation) * scaled(frame.height, decimation);
    draw_stand_in(format, pixels, destination, {frame.samples, frame.row_distance * frame.width * frame.height});
  };
  return convert_or_stand_in({frame.samples, destination}, convert_frame, stand_in);
}

uint8_t convert(ppl_context& context, yuv::Input input, const uint8_t* source, yuv::Output output, uint8_t* destination,
                const yuv::Sizes& sizes) {
  const auto convert_frame = [&] { return yuv::process_packed(context, input, source, output, destination, sizes); };
  const auto stand_in = [&] {
    if (!has_stand_in(sizes)) return;
    const int pixels = sizes.input_width * sizes.input_height;
    // This format takes three bytes for two pixels, the others four. A frame of 640 x 480 has
    // 460800 bytes in the first case and 614400 in the second.
    const int bytes = input == yuv::Input::uyvyyyyy ? 3 * pixels / 2 : 2 * pixels;
    // The source is counted with the input size, the picture with the output size. Whichever is
    // shorter limits what is copied.
    draw_stand_in(output, sizes.output_width * sizes.output_height, destination, {source, bytes});
  };
  return convert_or_stand_in({source, destination}, convert_frame, stand_in);
}

uint8_t convert(ppl_context& context, yuv::Input input, const yuv::Fields& fields, yuv::MotionTest motion_test,
                yuv::Output output, uint8_t* destination, const yuv::Sizes& sizes) {
  const auto convert_frame = [&] {
    return yuv::process_fields(context, input, fields, motion_test, output, destination, sizes);
  };
  const auto stand_in = [&] {
    if (!has_stand_in(sizes)) return;
    // A field has every second row, at two bytes a pixel: 640 x 480 gives 307200 bytes per field.
    // The height is halved first, so an odd one is rounded down to whole rows.
    const int bytes = 2 * sizes.input_width * (sizes.input_height / 2);
    draw_stand_in(output, sizes.output_width * sizes.output_height, destination, {fields.even, bytes},
                  {fields.odd, bytes});
  };
  // Without motion test nobody reads the reference, so it may be missing.
  const bool is_missing = !fields.reference && motion_test == yuv::MotionTest::off;
  // The even field takes the place of the reference in the buffer checks alone; the conversion
  // still receives the null pointer. With the motion test on, a missing reference ends the call
  // with 0. A reference that is given has to be aligned even if the motion test is off.
  const uint8_t* const reference = is_missing ? fields.even : fields.reference;
  return convert_or_stand_in({reference, fields.even, fields.odd, destination}, convert_frame, stand_in);
}

}  // namespace
}  // namespace ppl

// The names of the interface, and what each of them stands for.

#define PPL_RAW_FORM(name, row_distance, decimation, format)                                                        \
  uint8_t name(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width, int32_t height) {            \
    return ppl::convert(*ctx, {source, width, height, row_distance}, decimation, ppl::Format::format, destination); \
  }

// Each use defines five functions. The two stride forms share their decimation of -1 with the
// plain `_intp_1_2` form and differ from it in the distance between rows, which is 2 or 4 widths
// instead of 1.
#define PPL_RAW(name, format)                         \
  PPL_RAW_FORM(name, 1, 0, format)                    \
  PPL_RAW_FORM(name##_deci_2_1, 1, 1, format)         \
  PPL_RAW_FORM(name##_intp_1_2, 1, -1, format)        \
  PPL_RAW_FORM(name##_intp_1_2_stride, 2, -1, format) \
  PPL_RAW_FORM(name##_intp_1_4_stride, 4, -1, format)

PPL_RAW(BaylorToI420MMX, i420)
PPL_RAW(BaylorToYUYVMMX, yuyv)
PPL_RAW(BaylorToUYVYMMX, uyvy)
PPL_RAW(BaylorToRGB24MMX, rgb24)
PPL_RAW(BaylorToRGB32MMX, rgb32)

#define PPL_PACKED(name, input, output)                                                              \
  uint8_t name(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,   \
               int32_t input_height, int32_t output_width, int32_t output_height) {                  \
    return ppl::convert(*ctx, ppl::yuv::Input::input, source, ppl::yuv::Output::output, destination, \
                        {input_width, input_height, output_width, output_height});                   \
  }

PPL_PACKED(YUYVToI420MMX, yuyv, i420)
PPL_PACKED(UYVYToI420MMX, uyvy, i420)
PPL_PACKED(YUYVToRGB24MMX, yuyv, rgb24)
PPL_PACKED(UYVYToRGB24MMX, uyvy, rgb24)
PPL_PACKED(UYVYYYYYToI420MMX, uyvyyyyy, i420)
PPL_PACKED(YUYVYYYYToI420MMX, uyvyyyyy, i420)

#define PPL_INTERLACED_FORM(name, motion_test, input, output)                                                    \
  uint8_t name(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,              \
               uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,            \
               int32_t output_height) {                                                                          \
    return ppl::convert(*ctx, ppl::yuv::Input::input, {reference, even, odd}, ppl::yuv::MotionTest::motion_test, \
                        ppl::yuv::Output::output, destination,                                                   \
                        {input_width, input_height, output_width, output_height});                               \
  }

#define PPL_INTERLACED(name, input, output)    \
  PPL_INTERLACED_FORM(name, on, input, output) \
  PPL_INTERLACED_FORM(name##_no_motion, off, input, output)

PPL_INTERLACED(IntlYUYVToYUYVMMX, yuyv, yuyv)
PPL_INTERLACED(IntlUYVYToUYVYMMX, uyvy, uyvy)
PPL_INTERLACED(IntlUYVYToYUYVMMX, uyvy, yuyv)
PPL_INTERLACED(IntlYUYVToUYVYMMX, yuyv, uyvy)
PPL_INTERLACED(IntlYUYVToI420MMX, yuyv, i420)
PPL_INTERLACED(IntlUYVYToI420MMX, uyvy, i420)
PPL_INTERLACED(IntlYUYVToRGB24MMX, yuyv, rgb24)
PPL_INTERLACED(IntlUYVYToRGB24MMX, uyvy, rgb24)

// Nothing converts this format, but its name behaves like the others.
uint8_t RGB24ToRGB32MMX(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,
                        int32_t input_height, int32_t output_width, int32_t output_height) {
  const auto convert = [&] {
    return ppl_process_rgb24torgb32(ctx, source, destination, input_width, input_height, output_width, output_height);
  };
  const auto stand_in = [&] {
    if (!ppl::has_stand_in({input_width, input_height, output_width, output_height})) return;
    ppl::draw_stand_in(ppl::Format::rgb32, output_width * output_height, destination, {});
  };
  return ppl::convert_or_stand_in({source, destination}, convert, stand_in);
}
