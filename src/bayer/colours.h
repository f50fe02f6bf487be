#pragma once

#include <cstdint>

namespace ppl {

/// A row with all three colours at every pixel.
/// Functions take it, and the like of it, by value: then the pointers stay in registers while bytes are written, which
/// might otherwise change them.
struct Colours {
  const uint8_t* red;
  const uint8_t* green;
  const uint8_t* blue;
};

/// The same by what the row itself has samples of: blue in the even rows, red in the odd ones. Stages work with `own`
/// and `other`, and so have one rule for both kinds of rows.
struct ColourRow {
  uint8_t* own;
  uint8_t* green;
  uint8_t* other;

  Colours colours(int y) const { return y % 2 == 0 ? Colours{other, green, own} : Colours{own, green, other}; }
};

}  // namespace ppl
