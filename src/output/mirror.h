#pragma once

#include <cstdint>

#include "lanes/lanes.h"

/// Rows of the context from right to left.
namespace ppl {

/// A row consists of units that keep their order: single bytes, or pairs of U and V.
template <class P, int unit>
void mirror_row(const uint8_t* from, int bytes, uint8_t* to) {
  for (int x = 0; x < bytes; x += P::block) {
    const auto block = Bytes<P>::load(from + bytes - P::block - x);
    if constexpr (unit == 1) {
      reverse(block).store(to + x);
    } else {
      reverse_pairs(block).store(to + x);
    }
  }
}

}  // namespace ppl
