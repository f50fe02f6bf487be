#pragma once

#include <cstdint>

#include "context/context.h"
#include "output/format.h"

namespace ppl {

/// What every raw frame goes through first. False, and nothing changes, if the library cannot convert frames of that
/// size.
bool take_size(ppl_context& context, int32_t width, int32_t height, int32_t stride);

/// Converts a frame of the size that the context has taken, on the path that the processor and the buffers allow.
bool process_bayer(ppl_context& context, uint8_t* source, uint8_t* destination, Format format);

}  // namespace ppl
