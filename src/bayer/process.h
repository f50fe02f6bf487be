#pragma once

#include <cstdint>

#include "bayer/process_frame.h"
#include "context/context.h"

namespace ppl {

/// What every Bayer entry does with a frame: takes over its size, converts it on the path that the processor and the buffers allow, and finishes its
/// statistics. A frame whose size is refused changes nothing.
uint8_t process_bayer(ppl_context& context, uint8_t* source, uint8_t* destination, int32_t width, int32_t height, int32_t stride, Format format);

}  // namespace ppl
