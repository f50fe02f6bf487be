/*
 * Keeps the size of the input frames, the scale and the size of the pictures in step.
 * ppl_new_frame_size takes a new input at the stored decimation, ppl_set_decimation takes a new
 * scale for the stored input, and ppl_new_frame_sizes sets both at once, with or without a table
 * of known pairs. Each checks its arguments before it stores anything, so a refusal leaves the
 * context as it was.
 */
#include <algorithm>

#include "context/setting.h"

namespace {

using ppl::is_within;
using ppl::scaled;

// Black lines are counted in rows of the picture, after scaling. A decimation of -1 doubles both
// sides, and 0 to 2 halve them that many times.
struct Scale {
  int32_t decimation;
  int32_t top_black_lines;
  int32_t bottom_black_lines;
};

// Leaves the output height open at the top in the table; store_scale still sets a limit by the
// size in bytes.
constexpr int32_t any_height = INT32_MAX;

/// Input and output sizes that belong together. What the scaled picture leaves of the output height becomes black
/// lines.
struct SizePair {
  int32_t input_width, input_height;
  // The width has to match exactly, the height only has to lie between the two limits.
  int32_t output_width, least_output_height, most_output_height;
  int32_t decimation;
};

// clang-format off
constexpr SizePair size_table[] = {
  {1280, 1024,  1280, 1024,       1024,  0},
  { 720,  576,   720,  576, any_height,  0},
  { 720,  480,   720,  480, any_height,  0},
  { 704,  576,   704,  576, any_height,  0},
  { 704,  576,   352,  288, any_height,  1},
  { 704,  576,   176,  144, any_height,  2},
  { 704,  480,   704,  480, any_height,  0},
  { 704,  480,   352,  240, any_height,  1},
  { 704,  480,   176,  120, any_height,  2},
  { 640,  480,  1280,  960,        960, -1},
  { 640,  480,   640,  480,        480,  0},
  { 640,  480,   352,  288,        288,  0},  // this pair and the next convert the whole frame
  { 640,  480,   352,  240,        240,  0},
  { 640,  480,   320,  240,        240,  1},
  { 640,  480,   160,  120,        120,  2},
  { 480,  576,   480,  576,        576,  0},
  { 480,  480,   480,  576,        576,  0},
  { 480,  480,   480,  480,        480,  0},
  { 320,  240,   320,  240,        240,  0},
  { 320,  240,   160,  120,        120,  1},
};
// clang-format on

bool is_input(int32_t width, int32_t height, int32_t stride) {
  return ppl::is_frame_size(width, height) && is_within(stride, 0, ppl::max_width);
}

void store_output_size(ppl_context& ctx, int32_t width, int32_t height) {
  ctx.out_width = width;
  ctx.out_height = height;
  // Cannot overflow: store_scale has limited the product, and elsewhere a frame is at most 1280 x
  // 1024 and doubled at most once on each side.
  ctx.out_pixels = width * height;
  ctx.out_pixels_div4 = ctx.out_pixels / 4;
}

/// Also computes the output size of an input frame. False, and nothing stored, if no destination could have that size.
bool store_scale(ppl_context& ctx, const Scale& scale, int32_t input_width, int32_t input_height) {
  // In 64 bits, since a caller may pass any number of black lines and their sum could overflow 32.
  const int64_t width = scaled(input_width, scale.decimation);
  const int64_t height =
      int64_t{scaled(input_height, scale.decimation)} + scale.top_black_lines + scale.bottom_black_lines;
  // Four bytes a pixel is the largest format. A context without an input size has rows of no pixels.
  if (height < 0 || height * std::max<int64_t>(width, 1) * 4 > INT32_MAX) return false;

  ctx.decimation = scale.decimation;
  ctx.decimation_top_black_lines = scale.top_black_lines;
  ctx.decimation_bottom_black_lines = scale.bottom_black_lines;
  store_output_size(ctx, static_cast<int32_t>(width), static_cast<int32_t>(height));
  return true;
}

void store_input_size(ppl_context& ctx, int32_t width, int32_t height, int32_t stride) {
  ctx.width = width;
  ctx.height = height;
  ctx.stride = stride;
}

}  // namespace

uint8_t ppl_new_frame_size(ppl_context* ctx, int32_t width, int32_t height, int32_t stride) {
  if (!is_input(width, height, stride)) return 0;
  store_input_size(*ctx, width, height, stride);
  store_output_size(*ctx, scaled(width, ctx->decimation), scaled(height, ctx->decimation));
  return 1;
}

// May be called before the first frame size: the scale is then checked against an input of 0 x 0
// and kept for later frames.
uint8_t ppl_set_decimation(ppl_context* ctx, int32_t decimation, int32_t top_black_lines, int32_t bottom_black_lines) {
  const bool known = decimation == ctx->decimation && top_black_lines == ctx->decimation_top_black_lines &&
                     bottom_black_lines == ctx->decimation_bottom_black_lines;
  // The stored scale was accepted before, so repeating it succeeds without computing anything.
  if (known) return 1;
  // The range check has to come first, because store_scale shifts by the decimation.
  return is_within(decimation, -1, 2) &&
         store_scale(*ctx, {decimation, top_black_lines, bottom_black_lines}, ctx->width, ctx->height);
}

uint8_t ppl_new_frame_sizes(ppl_context* ctx, int32_t input_width, int32_t input_height, int32_t output_width,
                            int32_t output_height, uint8_t use_table) {
  // Stays zero without the table: the picture then gets the size of the input, and the output size
  // asked for is not looked at.
  Scale scale = {};
  if (use_table) {
    const SizePair* const pair = std::find_if(std::begin(size_table), std::end(size_table), [=](const SizePair& p) {
      return p.input_width == input_width && p.input_height == input_height && p.output_width == output_width &&
             is_within(output_height, p.least_output_height, p.most_output_height);
    });
    if (pair == std::end(size_table)) return 0;
    // 480 x 480 for an output of 480 x 576 leaves 96 lines, 48 above and 48 below. If the scaled
    // picture is higher than the output, as for 640 x 480 to 352 x 288, there are none.
    const int32_t black_lines = std::max(output_height - scaled(input_height, pair->decimation), 0);
    // With an odd number the extra line goes to the bottom: 1 gives 0 above and 1 below.
    scale = {pair->decimation, black_lines / 2, black_lines - black_lines / 2};
  }
  // store_scale writes the scale and output size as soon as it succeeds, so it stands last, after
  // the input has passed.
  if (!is_input(input_width, input_height, input_width) || !store_scale(*ctx, scale, input_width, input_height))
    return 0;
  // The rows of the input are taken to follow each other without a gap, so the stride is the
  // width.
  store_input_size(*ctx, input_width, input_height, input_width);
  return 1;
}

int32_t ppl_decimation(ppl_context* ctx) { return ctx->decimation; }
int32_t ppl_decimation_top_black_lines(ppl_context* ctx) { return ctx->decimation_top_black_lines; }
int32_t ppl_decimation_bottom_black_lines(ppl_context* ctx) { return ctx->decimation_bottom_black_lines; }
void ppl_reset_decimation(ppl_context* ctx) { ppl_set_decimation(ctx, 0, 0, 0); }
