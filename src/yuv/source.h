#pragma once

#include <cstddef>
#include <cstdint>

#include "yuv/process.h"

namespace ppl::yuv {

/// The frame to convert, as two fields. Those of a progressive frame lie line by line in one buffer.
struct Source {
  Input input;
  bool interlaced;
  const uint8_t* even;
  const uint8_t* odd;
  const uint8_t* reference;  ///< null without the motion test
  ptrdiff_t line_distance;   ///< from one line of a field to the next
  int pixels;                ///< in a line
  int field_lines;
};

}  // namespace ppl::yuv
