#pragma once

#include <cstdint>

#include "bayer/colours.h"
#include "bayer/frame.h"
#include "bayer/mosaic.h"
#include "lanes/lanes.h"
#include "rows/border.h"
#include "rows/row_ring.h"

/// The colour interpolation of qualities 2 and 14: plain averages of the nearest samples.
namespace ppl {

enum class GreenAverage {
  of_four,             ///< quality 2
  along_smaller_step,  ///< quality 14
};

/// `up`, `here` and `down` are rows of the mosaic. From `first_colour` on, every second column of `here` has the row's
/// own colour and not green.
template <class P, GreenAverage green_average>
void average_row(const uint8_t* up, const uint8_t* here, const uint8_t* down, int first_colour, int width,
                 ColourRow row) {
  const Bytes<P> coloured{P::all16(static_cast<int16_t>(first_colour == 0 ? 0x00ff : 0xff00))};
  for (int x = 0; x < width; x += P::block) {
    const auto at = [x](const uint8_t* line, int dx) PPL_ALWAYS_INLINE { return Bytes<P>::load(line + x + dx); };
    const auto sample = at(here, 0);
    const auto vertical = average(at(up, 0), at(down, 0));
    const auto horizontal = average(at(here, -1), at(here, 1));
    const auto diagonal = average(average(at(up, -1), at(down, -1)), average(at(up, 1), at(down, 1)));

    Bytes<P> green;
    if constexpr (green_average == GreenAverage::of_four) {
      green = average(horizontal, vertical);
    } else {
      green = select(distance(at(up, 0), at(down, 0)) <= distance(at(here, -1), at(here, 1)), vertical, horizontal);
    }
    select(coloured, sample, horizontal).store(row.own + x);
    select(coloured, green, sample).store(row.green + x);
    select(coloured, diagonal, vertical).store(row.other + x);
  }
}

/// A stage: the mosaic with all three colours at every pixel.
template <class P>
class Averaged {
 public:
  using Path = P;

  Averaged(Mosaic<P>& mosaic, GreenAverage green_average)
      : frame(mosaic.frame),
        mosaic_(mosaic),
        average_row_(green_average == GreenAverage::of_four ? average_row<P, GreenAverage::of_four>
                                                            : average_row<P, GreenAverage::along_smaller_step>),
        colours_(frame.workspace, frame.width) {}

  Colours colours(int y) {
    const auto& [own, green, other] = colours_.get(y, [&](const auto& row) { average(y, {row[0], row[1], row[2]}); });
    return ColourRow{own, green, other}.colours(y);
  }

  Frame<P>& frame;

 private:
  void average(int y, ColourRow row) {
    const uint8_t* const up = mosaic_.row(reflect(y - 1, frame.height));
    const uint8_t* const down = mosaic_.row(reflect(y + 1, frame.height));
    average_row_(up, mosaic_.row(y), down, y % 2, frame.width, row);
  }

  Mosaic<P>& mosaic_;
  void (*average_row_)(const uint8_t* up, const uint8_t* here, const uint8_t* down, int first_colour, int width,
                       ColourRow row);
  RowRing<1, 3> colours_;
};

}  // namespace ppl
