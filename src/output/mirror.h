#pragma once

#include <cstdint>

#include "lanes/lanes.h"

/// Rows of the context from right to left. They are read up to a register in front of their start and written up to a register past their end.
namespace ppl {

template <class P>
void mirror_bytes(const uint8_t* from, int bytes, uint8_t* to) {
  for (int x = 0; x < bytes; x += P::block) reverse(Bytes<P>::load(from + bytes - P::block - x)).store(to + x);
}

/// For rows of U and V: the pairs change places, U stays in front.
template <class P>
void mirror_pairs(const uint8_t* from, int bytes, uint8_t* to) {
  for (int x = 0; x < bytes; x += P::block) reverse_pairs(Bytes<P>::load(from + bytes - P::block - x)).store(to + x);
}

}  // namespace ppl
