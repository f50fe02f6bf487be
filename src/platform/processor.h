#pragma once

#include <cstdint>

#include "context/context.h"

namespace ppl {

/// What the processor can run. Detected once, by whoever asks first.
bool processor_has_p3();
bool processor_has_sse2();

/// The SSE2 path needs all buffers of a conversion on 16-byte boundaries.
template <class... Buffers>
bool takes_sse2_path(const ppl_context& context, const Buffers*... buffers) {
  const bool aligned = ((reinterpret_cast<uintptr_t>(buffers) | ...) & 15) == 0;
  return aligned && !context.P3_only && processor_has_sse2();
}

}  // namespace ppl
