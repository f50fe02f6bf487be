#pragma once

#include <cstdint>

#include "lanes/lanes.h"

namespace ppl {

/// The colours of a few pixels, a number from 0 to 255 for each.
template <class P>
struct Pixels {
  Words<P> red;
  Words<P> green;
  Words<P> blue;
};

/// What a stage with the sensor's colours gives to a colour matrix: `block(x)` of such a row are the pixels from column
/// `x` on, those at even columns and those at odd ones. They go from stage to stage in registers.
template <class P>
struct PixelBlock {
  Pixels<P> even_columns;
  Pixels<P> odd_columns;
};

/// A row of finished colours.
/// Functions take it, and the like of it, by value: then the pointers stay in registers while bytes are written, which
/// might otherwise change them.
struct Colours {
  const uint8_t* red;
  const uint8_t* green;
  const uint8_t* blue;
};

}  // namespace ppl
