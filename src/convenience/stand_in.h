#pragma once

#include <cstdint>

#include "output/format.h"
#include "yuv/process.h"

/// Pictures for callers whose frame cannot be converted: its raw bytes, as far as they go, on black. In RGB they are
/// just white.
namespace ppl {

struct RawBytes {
  const uint8_t* first;
  int count;
};

/// Of a raw frame, sample by sample.
void draw_stand_in(Format format, int pixels, uint8_t* destination, const RawBytes& frame);

/// Of a YUV frame. Packed pictures are made of interlaced frames only: they show the beginning of the even field and
/// below it that of the odd one.
void draw_stand_in(yuv::Output output, int pixels, uint8_t* destination, const RawBytes& frame_or_even_field,
                   const RawBytes& odd_field = {});

}  // namespace ppl
