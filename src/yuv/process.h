#pragma once

#include <cstdint>

#include "ppl.h"

/// Conversions of frames that are already YUV: what stands behind the exported names, and behind those convenience
/// conversions that have no entry of their own.
namespace ppl::yuv {

/// How the caller's frame lies in memory. `uyvyyyyy` is the packed format with 12 bits for each pixel.
enum class Input { yuyv, uyvy, uyvyyyyy };

enum class Output { yuyv, uyvy, i420, rgb24 };

/// What the caller says about a frame with every call.
struct Sizes {
  int32_t input_width;
  int32_t input_height;
  int32_t output_width;
  int32_t output_height;
};

/// An interlaced frame: every second line of the picture in a buffer of its own.
struct Fields {
  const uint8_t* reference;  ///< an earlier field of odd rows, with which the motion test compares
  const uint8_t* even;
  const uint8_t* odd;
};

enum class MotionTest { off, on };

/// False, and nothing changes, if the context does not hold these sizes and the size table lacks them.
bool process_packed(ppl_context& context, Input input, const uint8_t* source, Output output, uint8_t* destination,
                    const Sizes& sizes);
bool process_fields(ppl_context& context, Input input, const Fields& fields, MotionTest motion_test, Output output,
                    uint8_t* destination, const Sizes& sizes);

}  // namespace ppl::yuv
