#pragma once

#include <cassert>
#include <cstdint>

#include "context/context.h"

namespace ppl {

/// Bytes that may be read and written on both sides of every row in the context. Loops over a row use it to run past
/// the end by up to a register, and stages find the neighbours of the border there.
inline constexpr int row_margin = 32;

/// Hands out the context's memory to the stages of one conversion, from the start again for each frame.
class Workspace {
 public:
  explicit Workspace(ppl_context& context) : next_(context.workspace.data()), end_(next_ + context.workspace.size()) {}

  /// A row of `bytes` bytes between two margins. It starts at a multiple of 32 and holds anything.
  uint8_t* take_row(int bytes) {
    uint8_t* const row = next_ + row_margin;
    next_ = row + (bytes + 2 * row_margin - 1) / row_margin * row_margin;
    assert(next_ <= end_);
    return row;
  }

  int16_t* take_numbers(int count) { return reinterpret_cast<int16_t*>(take_row(count * 2)); }

 private:
  uint8_t* next_;
  [[maybe_unused]] uint8_t* end_;  ///< for the assertion
};

}  // namespace ppl
