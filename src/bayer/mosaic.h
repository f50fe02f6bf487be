#pragma once

#include <algorithm>
#include <array>
#include <cstddef>
#include <cstdint>
#include <cstring>

#include "bayer/frame.h"
#include "bayer/median.h"
#include "bayer/statistics.h"
#include "rows/border.h"

namespace ppl {

/// Black level, gain, offset and gamma of one row. This look-up of every sample is the floor under the speed of all
/// chains; four bytes to a store are the fastest.
inline void correct_row(const uint8_t* raw, const ToneTable& even, const ToneTable& odd, int width,
                        uint8_t* corrected) {
  int x = 0;
  for (; x + 4 <= width; x += 4) {
    const uint32_t four =
        even[raw[x]] | odd[raw[x + 1]] << 8 | even[raw[x + 2]] << 16 | static_cast<uint32_t>(odd[raw[x + 3]]) << 24;
    std::memcpy(corrected + x, &four, sizeof four);
  }
  if (x < width) {
    corrected[x] = even[raw[x]];
    corrected[x + 1] = odd[raw[x + 1]];
  }
}

/// The mosaic that all later stages read: the caller's samples, corrected and, with the median filter, freed of hot and
/// dead pixels. Each finished row also goes back into the caller's frame.
template <class P>
class Mosaic {
 public:
  Mosaic(Frame<P>& of_frame, uint8_t* source, const std::array<ToneTable, 4>& correction,
         StatisticsCollector<P>& statistics, bool median)
      : frame(of_frame), source_(source), correction_(correction), statistics_(statistics), median_(median) {
    for (uint8_t*& row : rows_) row = frame.workspace.take_row(frame.width);
    corrected_ = rows_;
    if (median) {
      for (uint8_t*& row : corrected_) row = frame.workspace.take_row(frame.width);
    }
  }

  /// Row `y`, with the reflected neighbours in its margins. It stays until row y + 7 is asked for.
  const uint8_t* row(int y) {
    while (rows_made_ <= y) finish_row(rows_made_++);
    return rows_[y % kept];
  }

  /// Corrects the rows that the picture did not need.
  void finish() { row(frame.height - 1); }

  Frame<P>& frame;

 private:
  static constexpr int kept = 8;

  uint8_t* source_row(int y) const { return source_ + static_cast<ptrdiff_t>(y) * frame.context.stride; }

  void finish_row(int y) {
    if (median_) {
      while (rows_corrected_ <= std::min(y + 2, frame.height - 1)) correct_pair();
      remove_defects(y);
    } else if (y == rows_corrected_) {
      correct_pair();
    }
    reflect_margins(rows_[y % kept], frame.width);
    std::memcpy(source_row(y), rows_[y % kept], frame.width);
  }

  /// The statistics want the raw samples of both rows together with the corrected ones.
  void correct_pair() {
    const int y = rows_corrected_;
    uint8_t* const top = corrected_[y % kept];
    uint8_t* const bottom = corrected_[(y + 1) % kept];
    correct_row(source_row(y), correction_[site_b], correction_[site_gb], frame.width, top);
    correct_row(source_row(y + 1), correction_[site_gr], correction_[site_r], frame.width, bottom);
    statistics_.collect(y / 2, {source_row(y), source_row(y + 1)}, {top, bottom});
    rows_corrected_ += 2;
  }

  void remove_defects(int y) {
    const uint8_t* const here = corrected_[y % kept];
    uint8_t* const to = rows_[y % kept];
    if (y < 2 || y >= frame.height - 2) {
      std::memcpy(to, here, frame.width);
      return;
    }
    const auto corrected = [&](int line) { return corrected_[line % kept]; };
    median_row<P>(frame.context, {corrected(y - 2), corrected(y - 1), here, corrected(y + 1), corrected(y + 2)}, y,
                  frame.width, to);
    keep_borders(here, frame.width, P::block, to);
  }

  uint8_t* source_;
  const std::array<ToneTable, 4>& correction_;
  StatisticsCollector<P>& statistics_;
  bool median_;
  std::array<uint8_t*, kept> rows_;
  std::array<uint8_t*, kept> corrected_;  ///< before the median filter; the same rows without it
  int rows_made_ = 0;
  int rows_corrected_ = 0;
};

}  // namespace ppl
