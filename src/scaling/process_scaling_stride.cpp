#include <algorithm>
#include <cstddef>
#include <cstring>

#include "bayer/process.h"
#include "platform/processor.h"
#include "scaling/scale_plane.h"

/// Raw frames that are converted into a buffer of the caller first and then copied or, in I420, scaled to where they
/// belong.
namespace ppl {
namespace {

bool convert_and_copy(ppl_context& context, uint8_t* source, uint8_t* work, uint8_t* destination, Format format,
                      int pixel_bytes) {
  const bool converted = process_bayer(context, source, work, format);
  std::copy_n(work, static_cast<size_t>(context.out_pixels) * pixel_bytes, destination);
  return converted;
}

enum class PictureAt { start, end };

/// What the conversion wrote into a plane. Black lines, and a last row or column that it left over, are no part of it.
/// `share` is 2 for chroma, else 1.
Samples picture_in(const ppl_context& context, const uint8_t* plane, int share, PictureAt place) {
  const auto converted = [&](int size) { return scaled(size / 2 * 2, context.decimation) / share; };
  const int pitch = context.out_width / share;
  const int rows = context.out_height / share;
  const int height = std::min(converted(context.height), rows);
  const int rows_in_front = place == PictureAt::end ? rows - height : 0;
  return {plane + static_cast<ptrdiff_t>(rows_in_front) * pitch, converted(context.width), height, pitch};
}

void scale(ppl_context& context, const Samples& source, uint8_t value_if_empty, uint8_t* destination, int width,
           int height) {
  if (source.width == 0 || source.height == 0) {
    std::memset(destination, value_if_empty, static_cast<size_t>(width) * height);
  } else if (takes_sse2_path(context)) {
    ppl_scale_plane_bilinear<Sse2>(context, source, destination, width, height);
  } else {
    ppl_scale_plane_bilinear<P3>(context, source, destination, width, height);
  }
}

}  // namespace
}  // namespace ppl

uint8_t ppl_process_blrtoi420_scaling_stride(ppl_context* ctx, uint8_t* source, int32_t width, int32_t height,
                                             int32_t stride, uint8_t* destination, int32_t output_width,
                                             int32_t output_height, uint8_t* work) {
  using namespace ppl;
  if (output_width < 2 || output_width > max_scaled_width || output_height < 2) return false;
  if (!take_size(*ctx, width, height, stride)) return false;
  const bool converted = process_bayer(*ctx, source, work, Format::i420);

  // The grey picture of a quality that cannot convert is never mirrored.
  const PictureAt place = converted && ctx->v_mirror ? PictureAt::end : PictureAt::start;
  const size_t pixels = static_cast<size_t>(output_width) * output_height;
  const uint8_t* const work_u = work + ctx->out_pixels;
  const uint8_t* const work_v = work_u + ctx->out_pixels_div4;
  scale(*ctx, picture_in(*ctx, work, 1, place), 16, destination, output_width, output_height);
  scale(*ctx, picture_in(*ctx, work_u, 2, place), 128, destination + pixels, output_width / 2, output_height / 2);
  scale(*ctx, picture_in(*ctx, work_v, 2, place), 128, destination + pixels + pixels / 4, output_width / 2,
        output_height / 2);
  return converted;
}

// The others have the size of the picture in `work`, whatever the caller asks for.
#define PPL_COPIED(name, format, pixel_bytes)                                                                          \
  uint8_t name(ppl_context* ctx, uint8_t* source, int32_t width, int32_t height, int32_t stride, uint8_t* destination, \
               int32_t, int32_t, uint8_t* work) {                                                                      \
    return ppl::take_size(*ctx, width, height, stride) &&                                                              \
           ppl::convert_and_copy(*ctx, source, work, destination, ppl::Format::format, pixel_bytes);                   \
  }

PPL_COPIED(ppl_process_blrtoyuyv_scaling_stride, yuyv, 2)
PPL_COPIED(ppl_process_blrtouyvy_scaling_stride, uyvy, 2)
PPL_COPIED(ppl_process_blrtorgb24_scaling_stride, rgb24, 3)
PPL_COPIED(ppl_process_blrtorgb32_scaling_stride, rgb32, 4)
