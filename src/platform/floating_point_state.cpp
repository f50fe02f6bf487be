#include "platform/floating_point_state.h"

namespace ppl {

// Every processor that can run the P3 path has these two instructions. They cover the x87, MMX and SSE registers.

bool KeSaveFloatingPointState(KFLOATING_SAVE& state) {
  asm volatile("fxsave %0" : "=m"(state));
  return true;
}

void KeRestoreFloatingPointState(const KFLOATING_SAVE& state) { asm volatile("fxrstor %0" : : "m"(state)); }

}  // namespace ppl
