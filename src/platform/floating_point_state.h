#pragma once

#include <cstdint>

namespace ppl {

/// Room for the processor's floating-point and SIMD registers.
struct KFLOATING_SAVE {
  alignas(16) uint8_t registers[512];
};

/// What a platform has to offer so that a caller's floating-point state survives a conversion. A port to another
/// platform replaces the .cpp file.
bool KeSaveFloatingPointState(KFLOATING_SAVE& state);
void KeRestoreFloatingPointState(const KFLOATING_SAVE& state);

}  // namespace ppl
