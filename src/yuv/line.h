#pragma once

#include <cstdint>

#include "lanes/lanes.h"
#include "rows/workspace.h"

namespace ppl::yuv {

/// A line of the picture in the context, whatever the order of its bytes was or will be: a byte of luma and one of chroma for each pixel, U at even and V at
/// odd places.
struct Line {
  uint8_t* luma;
  uint8_t* chroma;
  int pixels;
};

PPL_INLINE Line take_line(Workspace& workspace, int pixels) { return {workspace.take_row(pixels), workspace.take_row(pixels), pixels}; }

}  // namespace ppl::yuv
