#pragma once

#include <cstdint>

#include "context/context.h"

namespace ppl {

enum class Format { i420, yuyv, uyvy, rgb24, rgb32 };

/// The frame driver: one raw frame, of the size that the context holds, becomes a picture, and the statistics record gets its sums. False for the grey picture
/// of a quality that has no chain.
template <class Path>
bool process_frame(ppl_context& context, uint8_t* source, uint8_t* destination, Format format);

}  // namespace ppl
