#pragma once

#include "bayer/corrected_rows.h"
#include "context/context.h"
#include "rows/workspace.h"

namespace ppl {

/// Rows first, first + step, and so on.
struct RowPattern {
  int first;
  int step;

  int row(int i) const { return first + i * step; }
  bool has(int y) const { return y >= first && (y - first) % step == 0; }
};

/// What every stage of a chain knows of the frame. The path `P` is `P3` or `Sse2`.
template <class P>
struct Frame {
  const ppl_context& context;
  Workspace& workspace;
  CorrectedRows<P>& samples;
  int width;  ///< of the part that is converted: a left-over column or row is not touched
  int height;
  RowPattern chroma_rows;  ///< those whose chroma the picture shows
};

/// A stage whose lines can be read together with their neighbours: it keeps three, and luma goes on in their margins.
template <class Stage>
concept KeepsNeighbours = Stage::keeps_neighbours;

}  // namespace ppl
