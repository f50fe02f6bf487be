#pragma once

#include <cstdint>

#include "context/context.h"

namespace ppl {

struct P3;
struct Sse2;

/// The widest plane that the scaler makes.
inline constexpr int max_scaled_width = 4096;

/// A rectangle of samples in a plane whose rows lie `pitch` bytes apart.
struct Samples {
  const uint8_t* first;
  int width;
  int height;
  int pitch;
};

/// Scales at least one sample bilinearly to a plane of `width` x `height`, without padding. Both paths give the same
/// bytes.
template <class Path>
void ppl_scale_plane_bilinear(ppl_context& context, const Samples& source, uint8_t* destination, int width, int height);

extern template void ppl_scale_plane_bilinear<P3>(ppl_context&, const Samples&, uint8_t*, int, int);
extern template void ppl_scale_plane_bilinear<Sse2>(ppl_context&, const Samples&, uint8_t*, int, int);

}  // namespace ppl
