#pragma once

#include <algorithm>
#include <array>
#include <cassert>
#include <cstddef>
#include <cstdint>
#include <cstring>

#include "bayer/statistics.h"
#include "context/context.h"
#include "lanes/lanes.h"
#include "rows/workspace.h"

namespace ppl {

/// As many rows of the mosaic as are read at a time: three above and three below the row whose colours are made. In
/// qualities 0 and 10 that is the row below the picture's, since sharpening wants to know it, too.
inline constexpr int rows_at_a_time = 7;

/// Black level, gain, offset and gamma of a row: its samples take turns with two tables. This look-up of every sample
/// is the floor under the speed of all chains; four bytes to a store are the fastest.
struct RowCorrection {
  const uint8_t* raw;
  const ToneTable* tables;
  uint8_t* corrected;

  template <int columns>
  PPL_INLINE void correct_block(ptrdiff_t x) const {
    const ToneTable& even = tables[0];
    const ToneTable& odd = tables[1];
    for (int i = 0; i < columns; i += 4) {
      const uint8_t* const four = raw + x + i;
      const uint32_t result =
          even[four[0]] | odd[four[1]] << 8 | even[four[2]] << 16 | static_cast<uint32_t>(odd[four[3]]) << 24;
      std::memcpy(corrected + x + i, &result, sizeof result);
    }
  }

  void correct(ptrdiff_t first, ptrdiff_t end) const {
    constexpr int block = 16;
    ptrdiff_t x = first;
    for (; x + block <= end; x += block) correct_block<block>(x);
    for (; x < end; ++x) corrected[x] = tables[x % 2][raw[x]];
  }
};

/// The caller's rows after their correction, and the statistics of every pair of them.
///
/// Looking samples up keeps the processor's loads busy and its arithmetic idle, a colour matrix does the opposite: in
/// one loop, both together take little longer than one. So `for_each_block` corrects the next row on the way.
template <class P>
class CorrectedRows {
 public:
  CorrectedRows(const ppl_context& context, Workspace& workspace, uint8_t* source, int width, int height,
                const std::array<ToneTable, 4>& correction, StatisticsCollector<P>& statistics)
      : source_(source),
        stride_(context.stride),
        width_(width),
        height_(height),
        correction_(correction),
        statistics_(statistics) {
    for (uint8_t*& row : rows_) row = workspace.take_row(width);
  }

  /// What the caller's frame holds of row `y`.
  uint8_t* source(int y) const { return source_ + static_cast<ptrdiff_t>(y) * stride_; }

  uint8_t* row(int y) {
    // The statistics want both rows of a pair before one of them may change.
    wanted_ = std::max(wanted_, y / 2 * 2 + 2);
    while (corrected_ < wanted_) {
      correction_of(corrected_).correct(0, width_);
      finish_next();
    }
    assert(y + kept >= corrected_);
    return rows_[y % kept];
  }

  /// Calls `work(x)` for each block of a row.
  template <class Work>
  PPL_INLINE void for_each_block(Work work) {
    // Not further ahead than a pair, or the rows that are still read would be overwritten.
    const bool has_next = corrected_ < std::min(wanted_ + 2, height_);
    const RowCorrection next = has_next ? correction_of(corrected_) : RowCorrection{};
    const ptrdiff_t width = width_;
    const ptrdiff_t whole_blocks = has_next ? width / P::block * P::block : 0;
    for (ptrdiff_t x = 0; x < width; x += P::block) {
      work(x);
      if (x < whole_blocks) next.template correct_block<P::block>(x);
    }
    if (!has_next) return;
    next.correct(whole_blocks, width);
    finish_next();
  }

 private:
  /// Beside those that are read, there are the second row of their last pair and the next pair.
  static constexpr int kept = rows_at_a_time + 1 + 2;

  RowCorrection correction_of(int y) const {
    const int site = y % 2 == 0 ? site_b : site_gr;
    return {source(y), &correction_[site], rows_[y % kept]};
  }

  void finish_next() {
    const int y = corrected_++;
    if (y % 2 == 0) return;
    statistics_.collect(y / 2, {source(y - 1), source(y)}, {rows_[(y - 1) % kept], rows_[y % kept]});
  }

  uint8_t* source_;
  int stride_;
  int width_;
  int height_;
  const std::array<ToneTable, 4>& correction_;
  StatisticsCollector<P>& statistics_;
  std::array<uint8_t*, kept> rows_;
  int wanted_ = 0;     ///< rows that somebody asked for, as whole pairs
  int corrected_ = 0;  ///< rows that are there
};

}  // namespace ppl
