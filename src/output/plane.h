#pragma once

#include <cstddef>
#include <cstdint>

namespace ppl {

/// The rows of the caller's frame, or of one of its planes. They lie one after the other without padding.
class Plane {
 public:
  enum Direction { top_down, bottom_up };

  Plane(uint8_t* memory, int row_bytes, int rows, Direction direction)
      : memory_(memory), row_bytes_(row_bytes), rows_(rows), direction_(direction) {}

  /// Row `r` of the picture, or null when the frame has no place for it.
  uint8_t* row(int r) const {
    if (r < 0 || r >= rows_) return nullptr;
    const int place = direction_ == top_down ? r : rows_ - 1 - r;
    return memory_ + static_cast<ptrdiff_t>(place) * row_bytes_;
  }

 private:
  uint8_t* memory_;
  int row_bytes_;
  int rows_;
  Direction direction_;
};

}  // namespace ppl
