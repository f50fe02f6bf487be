#pragma once

#include <cstdint>

#include "yuv/source.h"

namespace ppl {
struct P3;
struct Sse2;
}  // namespace ppl

namespace ppl::yuv {

/// Writes a picture of the size, the decimation and the black lines that the context holds.
template <class Path>
void convert(ppl_context& context, const Source& source, Output output, uint8_t* destination);

extern template void convert<P3>(ppl_context&, const Source&, Output, uint8_t*);
extern template void convert<Sse2>(ppl_context&, const Source&, Output, uint8_t*);

}  // namespace ppl::yuv
