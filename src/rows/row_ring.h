#pragma once

#include <array>
#include <cassert>
#include <cstdint>

#include "rows/workspace.h"

namespace ppl {

/// The last `kept` rows that a stage made, each with `planes` planes. A row is made when somebody asks for it, so a
/// stage never needs to know who reads it, or when. It only keeps as many as its reader needs at the same time.
template <int kept, int planes = 1>
class RowRing {
 public:
  using Row = std::array<uint8_t*, planes>;

  RowRing(Workspace& workspace, int bytes) {
    for (Row& row : rows_) {
      for (uint8_t*& plane : row) plane = workspace.take_row(bytes);
    }
    held_.fill(-1);
  }

  /// Row `y`; `make(row)` fills it if it is not there.
  template <class Make>
  const Row& get(int y, Make make) {
    const int place = y % kept;
    if (held_[place] != y) {
      assert(held_[place] < y);  // else the row is asked for too late: a later one has taken its place
      make(rows_[place]);
      held_[place] = y;
    }
    return rows_[place];
  }

 private:
  std::array<Row, kept> rows_;
  std::array<int, kept> held_;
};

}  // namespace ppl
