#include "platform/floating_point_state.h"

extern "C" {
bool irq_fpu_usable();
void kernel_fpu_begin_mask(unsigned int);
void kernel_fpu_end();
}

// Linux keeps the registers itself, but not in every interrupt. Both parts of them start afresh, or a program's pending
// x87 exception would strike at the first MMX instruction.
bool ppl::KeSaveFloatingPointState(KFLOATING_SAVE&) {
  constexpr unsigned int x87 = 1, mxcsr = 2;
  if (!irq_fpu_usable()) return false;
  kernel_fpu_begin_mask(x87 | mxcsr);
  return true;
}

void ppl::KeRestoreFloatingPointState(const KFLOATING_SAVE&) { kernel_fpu_end(); }
