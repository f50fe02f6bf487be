#pragma once

#include <algorithm>
#include <array>
#include <cstdint>

#include "bayer/frame.h"
#include "bayer/studio.h"
#include "lanes/lanes.h"
#include "rows/border.h"
#include "rows/row_ring.h"

/// Quality 14 after its matrix: luma is sharpened against its four neighbours, chroma smoothed over nine pairs. Both
/// leave a border of a block on each side and a row above and below as they are.
namespace ppl {

template <class P>
void step_luma_row(const ppl_context& context, const uint8_t* up, const uint8_t* here, const uint8_t* down, int width,
                   uint8_t* to) {
  const auto threshold = Words<P>::all(context.edge_threshold);
  const auto factor = Words<P>::all(context.nf88_edge_enhance_factor >> 3);
  // Only a negative setting makes any area flat.
  const int flat_setting = std::clamp(-context.medium_filter_diff_threshold.in_force, 0, 256);
  const auto flat_limit = Words<P>::all(flat_setting);

  using Number = Words<P>;
  const auto step = [=](Number pixel, Number left, Number right, Number above, Number below) PPL_ALWAYS_INLINE {
    const auto sum = left + right + above + below;
    const auto edge = (pixel << 2) - sum;
    const auto sharpened = pixel + (((edge * factor) >> 5) & (abs(edge) > threshold));
    if (flat_setting == 0) return sharpened;
    const auto is_flat = (flat_limit > abs(left - right)) & (flat_limit > abs(above - below));
    return select(is_flat, sum >> 2, sharpened);
  };
  for (int x = 0; x < width; x += P::block) {
    const auto at = [x](const uint8_t* row, int column) PPL_ALWAYS_INLINE { return Bytes<P>::load(row + x + column); };
    const auto pixels = at(here, 0), left = at(here, -1), right = at(here, 1), above = at(up, 0), below = at(down, 0);
    join_limited(step(even(pixels), even(left), even(right), even(above), even(below)),
                 step(odd(pixels), odd(left), odd(right), odd(above), odd(below)))
        .store(to + x);
  }
}

/// Nearly the mean of nine pairs of U and V. `columns` has room for the sums of three rows, U and V each: a number of
/// two bytes for two pixels.
template <class P>
void smooth_chroma_row(std::array<const uint8_t*, 3> rows, int width, std::array<uint8_t*, 2> columns, uint8_t* to) {
  for (int x = 0; x < width; x += P::block) {
    const auto top = Bytes<P>::load(rows[0] + x), middle = Bytes<P>::load(rows[1] + x),
               bottom = Bytes<P>::load(rows[2] + x);
    (even(top) + even(middle) + even(bottom)).store(columns[0] + x);
    (odd(top) + odd(middle) + odd(bottom)).store(columns[1] + x);
  }
  const auto factor = Words<P>::factor(28);
  for (int x = 0; x < width; x += P::block) {
    const auto smooth = [=](const uint8_t* column) PPL_ALWAYS_INLINE {
      const auto sum = Words<P>::load(column + x - 2) + Words<P>::load(column + x) + Words<P>::load(column + x + 2);
      return (((sum - Words<P>::all(9 * 128)) * factor) >> 8) + Words<P>::all(128);
    };
    join(smooth(columns[0]), smooth(columns[1])).store(to + x);
  }
}

/// A stage: the lines of another stage after both steps.
template <KeepsNeighbours Source>
class EdgeStepped {
 public:
  using Path = typename Source::Path;
  using P = Path;

  explicit EdgeStepped(Source source)
      : frame(source.frame),
        source_(source),
        lines_(frame.workspace, frame.width),
        columns_{frame.workspace.take_row(frame.width), frame.workspace.take_row(frame.width)} {}

  StudioLine line(int y) {
    const auto& [luma, chroma] = lines_.get(y, [&](const auto& row) { make_line(y, row[0], row[1]); });
    return {luma, chroma};
  }

  Frame<P>& frame;

 private:
  void make_line(int y, uint8_t* luma, uint8_t* chroma) {
    const StudioLine up = source_.line(reflect(y - 1, frame.height));
    const StudioLine here = source_.line(y);
    const StudioLine down = source_.line(reflect(y + 1, frame.height));
    const bool is_border_row = y == 0 || y == frame.height - 1;
    const int border = is_border_row ? frame.width : P::visible_block;
    if (!is_border_row) {
      step_luma_row<P>(frame.context, up.luma, here.luma, down.luma, frame.width, luma);
      smooth_chroma_row<P>({up.chroma, here.chroma, down.chroma}, frame.width, columns_, chroma);
    }
    keep_borders(here.luma, frame.width, border, luma);
    keep_borders(here.chroma, frame.width, border, chroma);
    for (int x = 0; x < frame.width; x += P::block) studio_chroma.limit(Bytes<P>::load(chroma + x)).store(chroma + x);
  }

  Source source_;
  RowRing<1, 2> lines_;
  std::array<uint8_t*, 2> columns_;
};

}  // namespace ppl
