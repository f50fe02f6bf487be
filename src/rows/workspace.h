#pragma once

#include <cassert>
#include <cstdint>
#include <span>

#include "context/context.h"

namespace ppl {

/// Bytes that may be read and written on both sides of every row in the context. Loops over a row work in whole
/// registers, so they run past its end, by up to two of them. And stages find the neighbours of the border there.
inline constexpr int row_margin = 32;

/// Hands out the context's memory to the stages of one conversion, from the start again for each frame.
class Workspace {
 public:
  /// For rows that are worked on in registers of path `P`.
  template <class P>
  static Workspace for_path(ppl_context& context) {
    static_assert(2 * P::block <= row_margin);
    return Workspace(context);
  }

  /// A row of `bytes` bytes between two margins. It starts at a multiple of 32 and holds anything.
  uint8_t* take_row(int bytes) {
    const size_t size = row_margin + (bytes + 2 * row_margin - 1) / row_margin * row_margin;
    assert(size <= free_.size());
    uint8_t* const row = free_.data() + row_margin;
    free_ = free_.subspan(size);
    return row;
  }

 private:
  explicit Workspace(ppl_context& context) : free_(context.workspace) {}

  std::span<uint8_t> free_;
};

}  // namespace ppl
