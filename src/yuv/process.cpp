/*
 * Takes frames that are already YUV, checks their sizes against the context, describes them as two
 * fields and has them converted on the SSE2 or the P3 path. Progressive and interlaced frames
 * differ only in that description, so the pipeline behind needs no second way in. The context
 * carries the sizes and the frame count from call to call. Sizes must be settled first, because
 * the line lengths and the number of lines are computed from the context and not from the
 * arguments.
 */
#include "yuv/process.h"

#include "context/context.h"
#include "platform/processor.h"
#include "yuv/convert.h"

namespace ppl::yuv {
namespace {

/// What every YUV frame goes through first. False, and nothing changes, if the context does not hold these sizes and
/// the size table lacks them.
bool take_sizes(ppl_context& context, const Sizes& sizes) {
  const bool known = sizes.input_width == context.width && sizes.input_height == context.height &&
                     sizes.output_width == context.out_width && sizes.output_height == context.out_height;
  // Zeros from the caller would match a context that holds zeros, so a match counts only with a
  // positive width.
  if (known && context.width > 0) return true;
  return ppl_new_frame_sizes(&context, sizes.input_width, sizes.input_height, sizes.output_width, sizes.output_height,
                             1);
}

// The distance between lines comes from the full width, even where the last pixels are not
// converted. A width of 640 gives 960 bytes in the 12-bit format and 1280 in the others.
int line_bytes(const ppl_context& context, Input input) {
  return input == Input::uyvyyyyy ? 3 * context.width / 2 : 2 * context.width;
}

/// Only whole groups count: two pixels share U and V, and in the 12-bit format eight lie together.
int line_pixels(const ppl_context& context, Input input) {
  // Dividing first rounds down: a width of 646 gives 640 pixels in the 12-bit format and stays 646
  // in the others.
  return input == Input::uyvyyyyy ? context.width / 8 * 8 : context.width / 2 * 2;
}

// Expects that the sizes have been accepted. The count rises before the conversion, once for each
// frame and not for each field.
void run(ppl_context& context, const Source& source, Output output, uint8_t* destination, bool sse2) {
  ++context.n_frame;
  sse2 ? convert<Sse2>(context, source, output, destination) : convert<P3>(context, source, output, destination);
}

}  // namespace

bool process_packed(ppl_context& context, Input input, const uint8_t* source, Output output, uint8_t* destination,
                    const Sizes& sizes) {
  if (!take_sizes(context, sizes)) return false;
  const int bytes = line_bytes(context, input);
  const Source frame = {.input = input,
                        .interlaced = false,
                        .even = source,
                        .odd = source + bytes,
                        .reference = nullptr,
                        .line_distance = 2 * bytes,
                        .pixels = line_pixels(context, input),
                        .field_lines = context.height / 2};
  run(context, frame, output, destination, takes_sse2_path(context, source, destination));
  return true;
}

bool process_fields(ppl_context& context, Input input, const Fields& fields, MotionTest motion_test, Output output,
                    uint8_t* destination, const Sizes& sizes) {
  if (!take_sizes(context, sizes)) return false;
  // Each field has a buffer of its own, so its lines follow one another directly. A null reference
  // makes the weaving return the odd lines with their chroma as it is.
  const Source frame = {.input = input,
                        .interlaced = true,
                        .even = fields.even,
                        .odd = fields.odd,
                        .reference = motion_test == MotionTest::on ? fields.reference : nullptr,
                        .line_distance = line_bytes(context, input),
                        .pixels = line_pixels(context, input),
                        .field_lines = context.height / 2};
  // The reference is passed on even with the motion test off, so the choice of path does not
  // depend on that setting.
  run(context, frame, output, destination,
      takes_sse2_path(context, fields.reference, fields.even, fields.odd, destination));
  return true;
}

}  // namespace ppl::yuv

// The names of the interface, and what each of them stands for.

#define PPL_PACKED(name, input, output)                                                                          \
  uint8_t name(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width,               \
               int32_t input_height, int32_t output_width, int32_t output_height) {                              \
    return ppl::yuv::process_packed(*ctx, ppl::yuv::Input::input, source, ppl::yuv::Output::output, destination, \
                                    {input_width, input_height, output_width, output_height});                   \
  }

// These entries return 1 after the conversion and 0 for refused sizes, in which case the
// destination is not written.
PPL_PACKED(ppl_process_yuyvtoi420, yuyv, i420)
PPL_PACKED(ppl_process_uyvytoi420, uyvy, i420)
PPL_PACKED(ppl_process_yuyvtorgb24, yuyv, rgb24)
PPL_PACKED(ppl_process_uyvytorgb24, uyvy, rgb24)
PPL_PACKED(ppl_process_uyvyyyyytoi420, uyvyyyyy, i420)
PPL_PACKED(ppl_process_yuyvyyyytoi420, uyvyyyyy, i420)

#define PPL_INTERLACED(name, input, output)                                                                         \
  uint8_t name(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd,                 \
               uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,               \
               int32_t output_height) {                                                                             \
    return ppl::yuv::process_fields(*ctx, ppl::yuv::Input::input, {reference, even, odd}, ppl::yuv::MotionTest::on, \
                                    ppl::yuv::Output::output, destination,                                          \
                                    {input_width, input_height, output_width, output_height});                      \
  }

PPL_INTERLACED(ppl_process_intlyuyvtoyuyv, yuyv, yuyv)
PPL_INTERLACED(ppl_process_intluyvytouyvy, uyvy, uyvy)
PPL_INTERLACED(ppl_process_intlyuyvtoi420, yuyv, i420)
PPL_INTERLACED(ppl_process_intluyvytoi420, uyvy, i420)
PPL_INTERLACED(ppl_process_intlyuyvtorgb24, yuyv, rgb24)
PPL_INTERLACED(ppl_process_intluyvytorgb24, uyvy, rgb24)

// There is no such conversion, and callers rely on the refusal. The sizes are taken over and the frame is counted all
// the same.
uint8_t ppl_process_rgb24torgb32(ppl_context* ctx, const uint8_t*, uint8_t*, int32_t input_width, int32_t input_height,
                                 int32_t output_width, int32_t output_height) {
  // Refused sizes leave the count alone, but the result is the same, so callers cannot tell the
  // two cases apart by it.
  if (ppl::yuv::take_sizes(*ctx, {input_width, input_height, output_width, output_height})) ++ctx->n_frame;
  return false;
}
