#pragma once

#include <array>
#include <cstdint>

#include "bayer/colours.h"
#include "bayer/frame.h"
#include "bayer/mosaic.h"
#include "lanes/lanes.h"
#include "rows/border.h"
#include "rows/row_ring.h"

/// Qualities 10 and 11 give each flat cell of 2 x 2 pixels one smoothed colour. The two differ only in which rows make
/// a cell.
namespace ppl {

/// Marks the coloured sites of a row between whose neighbours nothing changes by more than the threshold.
template <class P>
void mark_flat_sites(const uint8_t* up, const uint8_t* here, const uint8_t* down, int width, int threshold,
                     uint8_t* flat) {
  const auto limit = Bytes<P>::all(threshold);
  for (int x = 0; x < width; x += P::block) {
    const auto across = distance(Bytes<P>::load(here + x - 1), Bytes<P>::load(here + x + 1)) <= limit;
    const auto down_the_column = distance(Bytes<P>::load(up + x), Bytes<P>::load(down + x)) <= limit;
    (across & down_the_column).store(flat + x);
  }
  // Beyond the edges stand the columns next to the border, with their vertical answer alone.
  const auto vertical = [=](int x) {
    const bool is_flat = up[x] <= down[x] + threshold && down[x] <= up[x] + threshold;
    return is_flat ? uint8_t{0xff} : uint8_t{0};
  };
  flat[-1] = vertical(1);
  flat[width] = vertical(width - 2);
}

/// The rows around a row of cells: the one above, its own two, the one below.
using CellRows = std::array<const uint8_t*, 4>;

/// The smoothed colours, and a mask of the cells that they are for. Each value fills both columns of its cell.
struct FlatColours {
  uint8_t* red;
  uint8_t* green;
  uint8_t* blue;
  uint8_t* mask;
};

/// A cell is flat if the six sites around it are. `flat` are the marks of the rows, `mosaic` their samples; `blue` and
/// `red` are the places of the first rows with those colours.
template <class P>
void smooth_cells(CellRows flat, CellRows mosaic, int blue, int red, int width, FlatColours cells) {
  // In the rows of a colour, the sites around a cell are two columns apart: blue ones at its first column and behind
  // it, red ones on both sides of that column.
  const int blue_site = 0;
  const int red_site = -1;
  const int top_site = blue == 0 ? blue_site : red_site;
  const int bottom_site = blue == 0 ? red_site : blue_site;
  // The cell's own site needs no mark.
  const int outer_blue_site = 2;
  const int outer_red_site = -1;

  for (int x = 0; x < width; x += P::block) {
    const auto at = [x](const uint8_t* row, int column) PPL_ALWAYS_INLINE { return Bytes<P>::load(row + x + column); };
    const auto mean = [=](int first_row, int column) PPL_ALWAYS_INLINE {
      return average(at(mosaic[first_row], column), at(mosaic[first_row + 2], column));
    };
    const auto fill_cells = [x](Bytes<P> value, uint8_t* to)
                                PPL_ALWAYS_INLINE { join(even(value), even(value)).store(to + x); };

    const auto above_and_below =
        at(flat[0], top_site) & at(flat[0], top_site + 2) & at(flat[3], bottom_site) & at(flat[3], bottom_site + 2);
    const auto beside = blue == 0 ? at(flat[1], outer_red_site) & at(flat[2], outer_blue_site)
                                  : at(flat[1], outer_blue_site) & at(flat[2], outer_red_site);
    fill_cells(above_and_below & beside, cells.mask);
    fill_cells(average(mean(red, -1), mean(red, 1)), cells.red);
    fill_cells(average(average(mean(blue, -1), mean(blue, 1)), average(mean(red, 0), mean(red, 2))), cells.green);
    fill_cells(average(mean(blue, 0), mean(blue, 2)), cells.blue);
  }
}

/// The pixels of another row, with the smoothed colours in flat cells.
template <class P, class Row>
struct RowWithFlatCells {
  Row rest;
  FlatColours cells;  ///< without a mask there are none

  PPL_INLINE PixelBlock<P> block(ptrdiff_t x) const {
    const PixelBlock<P> pixels = rest.block(x);
    if (!cells.mask) return pixels;
    // The two pixels of a cell are equal here, so the same numbers serve both.
    const auto is_flat = Words<P>::load(cells.mask + x);
    const auto colour = [x](const uint8_t* row) PPL_ALWAYS_INLINE { return even(Bytes<P>::load(row + x)); };
    const Pixels<P> flat = {colour(cells.red), colour(cells.green), colour(cells.blue)};
    const auto put = [=](const Pixels<P>& other) PPL_ALWAYS_INLINE {
      return Pixels<P>{select(is_flat, flat.red, other.red), select(is_flat, flat.green, other.green),
                       select(is_flat, flat.blue, other.blue)};
    };
    return {put(pixels.even_columns), put(pixels.odd_columns)};
  }
};

/// A stage: the pixels of another stage, with those of the flat cells in their place. Cells lie in rows `first_row` and
/// the next, and so on; rows without a partner have none.
template <class Source>
class FlatCells {
 public:
  using Path = typename Source::Path;
  using P = Path;

  FlatCells(Source source, Mosaic<P>& mosaic, int first_row)
      : frame(mosaic.frame),
        source_(source),
        mosaic_(mosaic),
        first_row_(first_row),
        rows_((frame.height - first_row) / 2 * 2),
        marks_(frame.workspace, frame.width),
        cells_(frame.workspace, frame.width) {}

  auto pixels(int y) {
    const int row = y - first_row_;
    const bool has_cells = row >= 0 && row < rows_;
    const FlatColours cells = has_cells ? flat_colours(row / 2 * 2) : FlatColours{};
    return RowWithFlatCells<P, decltype(source_.pixels(y))>{source_.pixels(y), cells};
  }

  Frame<P>& frame;

 private:
  /// Rows count from the first one with cells, and are reflected at both ends of those.
  const uint8_t* mosaic_row(int row) { return mosaic_.row(first_row_ + reflect(row, rows_)); }

  const uint8_t* marks(int row) {
    const int reflected = reflect(row, rows_);
    return marks_.get(reflected, [&](const auto& to) {
      mark_flat_sites<P>(mosaic_row(reflected - 1), mosaic_row(reflected), mosaic_row(reflected + 1), frame.width,
                         frame.context.CFA_T0_threshold, to[0]);
    })[0];
  }

  FlatColours flat_colours(int row) {
    const auto& [red, green, blue, mask] = cells_.get(row, [&](const auto& to) {
      const CellRows flat{marks(row - 1), marks(row), marks(row + 1), marks(row + 2)};
      const CellRows samples{mosaic_row(row - 1), mosaic_row(row), mosaic_row(row + 1), mosaic_row(row + 2)};
      const int blue_row = first_row_ % 2 == 0 ? 1 : 0;
      smooth_cells<P>(flat, samples, blue_row, 1 - blue_row, frame.width, {to[0], to[1], to[2], to[3]});
    });
    return {red, green, blue, mask};
  }

  Source source_;
  Mosaic<P>& mosaic_;
  int first_row_;
  int rows_;
  RowRing<4> marks_;  ///< four, since a row of cells has two rows and the neighbours of both
  RowRing<1, 4> cells_;
};

}  // namespace ppl
