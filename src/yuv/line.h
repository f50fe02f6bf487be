#pragma once

#include <cstdint>

#include "rows/row_ring.h"
#include "rows/workspace.h"

namespace ppl::yuv {

/// A line of the picture in the context, whatever the order of its bytes was or will be: a byte of luma and one of
/// chroma for each pixel, U at even and V at odd places.
struct Line {
  uint8_t* luma;
  uint8_t* chroma;
  int pixels;
};

inline Line take_line(Workspace& workspace, int pixels) {
  return {workspace.take_row(pixels), workspace.take_row(pixels), pixels};
}

/// The last two lines that somebody asked for.
class LineRing {
 public:
  LineRing(Workspace& workspace, int pixels) : rows_(workspace, pixels), pixels_(pixels) {}

  /// Line `i`; `make(line)` fills it if it is not there.
  template <class Make>
  Line get(int i, Make make) {
    const auto line = [&](const auto& row) { return Line{row[0], row[1], pixels_}; };
    return line(rows_.get(i, [&](const auto& row) { make(line(row)); }));
  }

 private:
  RowRing<2, 2> rows_;
  int pixels_;
};

}  // namespace ppl::yuv
