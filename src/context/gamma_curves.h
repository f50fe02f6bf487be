#pragma once

#include <array>
#include <cstdint>

#include "context/context.h"

namespace ppl {

/// From a gamma setting of -32 to one of 32.
inline constexpr int gamma_curves = 65;

using GammaCurves = std::array<ToneTable, gamma_curves>;

// Hidden, or they would be reached through a global offset table, which modules of a kernel lack.
#pragma GCC visibility push(hidden)

/// A caller may replace the curves, for all contexts; they are for RGB and for YUV.
extern GammaCurves ppl_gamma_tables65x256;
extern GammaCurves ppl_gamma_tables65x256_16_235;

/// Exponents of the built-in curves; 4096 = 1.0.
extern const std::array<int32_t, gamma_curves> ppl_gamma_exponents;

#pragma GCC visibility pop

}  // namespace ppl
