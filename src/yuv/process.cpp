#include "yuv/process.h"

#include "context/context.h"
#include "platform/processor.h"
#include "yuv/convert.h"

namespace ppl::yuv {
namespace {

/// True if the context holds the sizes of this frame or can take them over from the size table.
bool accept(ppl_context& context, const Sizes& sizes) {
  const bool known = sizes.input_width == context.width && sizes.input_height == context.height && sizes.output_width == context.out_width &&
                     sizes.output_height == context.out_height;
  if (known && context.width > 0) return true;
  return ppl_new_frame_sizes(&context, sizes.input_width, sizes.input_height, sizes.output_width, sizes.output_height, 1);
}

int line_bytes(const ppl_context& context, Input input) { return input == Input::uyvyyyyy ? 3 * context.width / 2 : 2 * context.width; }

/// Only whole groups count: two pixels share U and V, and in the 12-bit format eight lie together.
int line_pixels(const ppl_context& context, Input input) { return input == Input::uyvyyyyy ? context.width / 8 * 8 : context.width / 2 * 2; }

void run(ppl_context& context, const Source& source, Output output, uint8_t* destination, bool sse2) {
  ++context.n_frame;
  sse2 ? convert<Sse2>(context, source, output, destination) : convert<P3>(context, source, output, destination);
}

}  // namespace

bool process_frame(ppl_context& context, Input input, const uint8_t* source, Output output, uint8_t* destination, const Sizes& sizes) {
  if (!accept(context, sizes)) return false;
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

bool process_fields(ppl_context& context, Input input, const Fields& fields, MotionTest motion_test, Output output, uint8_t* destination, const Sizes& sizes) {
  if (!accept(context, sizes)) return false;
  const Source frame = {.input = input,
                        .interlaced = true,
                        .even = fields.even,
                        .odd = fields.odd,
                        .reference = motion_test == MotionTest::on ? fields.reference : nullptr,
                        .line_distance = line_bytes(context, input),
                        .pixels = line_pixels(context, input),
                        .field_lines = context.height / 2};
  run(context, frame, output, destination, takes_sse2_path(context, fields.reference, fields.even, fields.odd, destination));
  return true;
}

}  // namespace ppl::yuv

using namespace ppl::yuv;

uint8_t ppl_process_yuyvtoi420(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,
                               int32_t output_height) {
  return process_frame(*ctx, Input::yuyv, source, Output::i420, destination, {input_width, input_height, output_width, output_height});
}

uint8_t ppl_process_uyvytoi420(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,
                               int32_t output_height) {
  return process_frame(*ctx, Input::uyvy, source, Output::i420, destination, {input_width, input_height, output_width, output_height});
}

uint8_t ppl_process_yuyvtorgb24(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,
                                int32_t output_height) {
  return process_frame(*ctx, Input::yuyv, source, Output::rgb24, destination, {input_width, input_height, output_width, output_height});
}

uint8_t ppl_process_uyvytorgb24(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width, int32_t input_height, int32_t output_width,
                                int32_t output_height) {
  return process_frame(*ctx, Input::uyvy, source, Output::rgb24, destination, {input_width, input_height, output_width, output_height});
}

uint8_t ppl_process_uyvyyyyytoi420(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width, int32_t input_height,
                                   int32_t output_width, int32_t output_height) {
  return process_frame(*ctx, Input::uyvyyyyy, source, Output::i420, destination, {input_width, input_height, output_width, output_height});
}

uint8_t ppl_process_yuyvyyyytoi420(ppl_context* ctx, const uint8_t* source, uint8_t* destination, int32_t input_width, int32_t input_height,
                                   int32_t output_width, int32_t output_height) {
  return process_frame(*ctx, Input::uyvyyyyy, source, Output::i420, destination, {input_width, input_height, output_width, output_height});
}

uint8_t ppl_process_rgb24torgb32(ppl_context* ctx, const uint8_t*, uint8_t*, int32_t input_width, int32_t input_height, int32_t output_width,
                                 int32_t output_height) {
  if (accept(*ctx, {input_width, input_height, output_width, output_height})) ++ctx->n_frame;
  return false;
}

uint8_t ppl_process_intlyuyvtoyuyv(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd, uint8_t* destination,
                                   int32_t input_width, int32_t input_height, int32_t output_width, int32_t output_height) {
  return process_fields(*ctx, Input::yuyv, {reference, even, odd}, MotionTest::on, Output::yuyv, destination,
                        {input_width, input_height, output_width, output_height});
}

uint8_t ppl_process_intluyvytouyvy(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd, uint8_t* destination,
                                   int32_t input_width, int32_t input_height, int32_t output_width, int32_t output_height) {
  return process_fields(*ctx, Input::uyvy, {reference, even, odd}, MotionTest::on, Output::uyvy, destination,
                        {input_width, input_height, output_width, output_height});
}

uint8_t ppl_process_intlyuyvtoi420(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd, uint8_t* destination,
                                   int32_t input_width, int32_t input_height, int32_t output_width, int32_t output_height) {
  return process_fields(*ctx, Input::yuyv, {reference, even, odd}, MotionTest::on, Output::i420, destination,
                        {input_width, input_height, output_width, output_height});
}

uint8_t ppl_process_intluyvytoi420(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd, uint8_t* destination,
                                   int32_t input_width, int32_t input_height, int32_t output_width, int32_t output_height) {
  return process_fields(*ctx, Input::uyvy, {reference, even, odd}, MotionTest::on, Output::i420, destination,
                        {input_width, input_height, output_width, output_height});
}

uint8_t ppl_process_intlyuyvtorgb24(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd, uint8_t* destination,
                                    int32_t input_width, int32_t input_height, int32_t output_width, int32_t output_height) {
  return process_fields(*ctx, Input::yuyv, {reference, even, odd}, MotionTest::on, Output::rgb24, destination,
                        {input_width, input_height, output_width, output_height});
}

uint8_t ppl_process_intluyvytorgb24(ppl_context* ctx, const uint8_t* reference, const uint8_t* even, const uint8_t* odd, uint8_t* destination,
                                    int32_t input_width, int32_t input_height, int32_t output_width, int32_t output_height) {
  return process_fields(*ctx, Input::uyvy, {reference, even, odd}, MotionTest::on, Output::rgb24, destination,
                        {input_width, input_height, output_width, output_height});
}
