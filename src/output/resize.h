#pragma once

#include <cstdint>
#include <cstring>

#include "lanes/lanes.h"

/// Rows of the context made shorter or longer. A row consists of units: bytes of luma or of a colour, or pairs of U and
/// V.
namespace ppl {

/// Every second unit. It may work in place.
template <class P, int unit>
void halve_row(const uint8_t* from, int bytes, uint8_t* to) {
  for (int x = 0; x < bytes; x += P::block) {
    const auto first = Bytes<P>::load(from + 2 * x);
    const auto second = Bytes<P>::load(from + 2 * x + P::block);
    if constexpr (unit == 1) {
      every_second(first, second).store(to + x);
    } else {
      first_pairs(first, second).store(to + x);
    }
  }
}

/// What stands between the units of a row that becomes twice as long.
enum class Between {
  repeat,  ///< each unit twice
  before,  ///< the mean with the unit before, in front of each unit
  after,   ///< the mean with the unit after, behind each unit
};

template <class P, int unit, Between between>
void double_row(const uint8_t* from, int bytes, uint8_t* to) {
  for (int x = 0; x < bytes; x += P::block) {
    const auto units = Bytes<P>::load(from + x);
    auto first = units;
    auto second = units;
    if constexpr (between == Between::before) first = average(units, Bytes<P>::load(from + x - unit));
    if constexpr (between == Between::after) second = average(units, Bytes<P>::load(from + x + unit));
    if constexpr (unit == 1) {
      interleave_low(first, second).store(to + 2 * x);
      interleave_high(first, second).store(to + 2 * x + P::block);
    } else {
      interleave_pairs_low(first, second).store(to + 2 * x);
      interleave_pairs_high(first, second).store(to + 2 * x + P::block);
    }
  }
  // Where the row has no such neighbour stands the unit itself.
  if constexpr (between == Between::before) std::memcpy(to, from, unit);
  if constexpr (between == Between::after) std::memcpy(to + 2 * bytes - unit, from + bytes - unit, unit);
}

template <class P>
void average_rows(const uint8_t* a, const uint8_t* b, int bytes, uint8_t* to) {
  for (int x = 0; x < bytes; x += P::block) average(Bytes<P>::load(a + x), Bytes<P>::load(b + x)).store(to + x);
}

}  // namespace ppl
