#pragma once

#include <cstdint>

namespace ppl {

/// Room for the processor's floating-point and SIMD registers.
struct KFLOATING_SAVE {
  alignas(16) uint8_t registers[512];
};

/// What a platform has to offer so that a caller's floating-point state survives a conversion; the names are those that
/// drivers know from their kernel (Ke). A port to another platform replaces the .cpp file.
///
/// Called only on processors that can convert frames. False if the registers can't be saved now: then nobody may use
/// them.
bool KeSaveFloatingPointState(KFLOATING_SAVE& state);
void KeRestoreFloatingPointState(const KFLOATING_SAVE& state);

}  // namespace ppl
