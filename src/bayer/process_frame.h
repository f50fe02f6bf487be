#pragma once

#include <cstdint>

#include "context/context.h"

namespace ppl {

enum class Format { i420, yuyv, uyvy, rgb24, rgb32 };

struct P3;
struct Sse2;

/// The frame driver: a raw frame of the size that the context holds becomes a picture, and its statistics are gathered.
/// False for the grey picture of a quality that has no chain.
template <class Path>
bool process_frame(ppl_context& context, uint8_t* source, uint8_t* destination, Format format);

extern template bool process_frame<P3>(ppl_context&, uint8_t*, uint8_t*, Format);
extern template bool process_frame<Sse2>(ppl_context&, uint8_t*, uint8_t*, Format);

}  // namespace ppl
