#pragma once

#include <algorithm>
#include <array>
#include <cassert>
#include <cstdint>
#include <cstring>

#include "bayer/frame.h"
#include "bayer/median.h"
#include "rows/border.h"

namespace ppl {

/// The mosaic that all later stages read: the corrected samples, with the median filter freed of hot and dead pixels.
/// Each finished row also goes back into the caller's frame.
template <class P>
class Mosaic {
 public:
  Mosaic(Frame<P>& of_frame, bool median) : frame(of_frame), median_(median) {
    if (!median) return;
    for (uint8_t*& row : filtered_) row = frame.workspace.take_row(frame.width);
  }

  /// Row `y`, with the reflected neighbours in its margins. It stays until row y + 7 is asked for.
  const uint8_t* row(int y) {
    while (finished_ <= y) finish_row(finished_++);
    assert(y + rows_at_a_time >= finished_);
    return place_of(y);
  }

  /// Corrects the rows that the picture did not need.
  void finish() { row(frame.height - 1); }

  Frame<P>& frame;

 private:
  uint8_t* place_of(int y) { return median_ ? filtered_[y % rows_at_a_time] : frame.samples.row(y); }

  void finish_row(int y) {
    uint8_t* const finished = place_of(y);
    if (median_) remove_defects(y, finished);
    reflect_margins(finished, frame.width);
    std::memcpy(frame.samples.source(y), finished, frame.width);
  }

  void remove_defects(int y, uint8_t* to) {
    const auto row = [&](int line) { return frame.samples.row(std::clamp(line, 0, frame.height - 1)); };
    const std::array<const uint8_t*, 5> rows{row(y - 2), row(y - 1), row(y), row(y + 1), row(y + 2)};
    if (y < 2 || y >= frame.height - 2) {
      std::memcpy(to, rows[2], frame.width);
      return;
    }
    median_row<P>(frame.context, rows, y, frame.width, to);
    keep_borders(rows[2], frame.width, P::visible_block, to);
  }

  bool median_;
  std::array<uint8_t*, rows_at_a_time> filtered_;
  int finished_ = 0;
};

}  // namespace ppl
