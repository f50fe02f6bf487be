#pragma once

#include <cstdint>

#include "context/context.h"

namespace ppl {

/// Black level, gain, offset and gamma of one row. This pass over all samples is the floor under the speed of every chain.
inline void correct_row(const uint8_t* raw, const ToneTable& even, const ToneTable& odd, int width, uint8_t* corrected) {
  for (int x = 0; x < width; x += 2) {
    corrected[x] = even[raw[x]];
    corrected[x + 1] = odd[raw[x + 1]];
  }
}

}  // namespace ppl
