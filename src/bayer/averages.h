#pragma once

#include <cstdint>

#include "bayer/colours.h"
#include "bayer/frame.h"
#include "bayer/mosaic.h"
#include "lanes/lanes.h"
#include "rows/border.h"

/// The colour interpolation of qualities 2 and 14: plain averages of the nearest samples.
namespace ppl {

enum class GreenAverage {
  of_four,             ///< quality 2
  along_smaller_step,  ///< quality 14
};

/// A row with all three colours at every pixel. `up`, `here` and `down` are rows of the mosaic.
template <class P>
struct AveragedRow {
  const uint8_t* up;
  const uint8_t* here;
  const uint8_t* down;
  GreenAverage green_average;
  bool starts_green;  ///< an odd row: green, red, green, red ...

  PPL_INLINE PixelBlock<P> block(ptrdiff_t x) const {
    const auto at = [x](const uint8_t* row, int dx) PPL_ALWAYS_INLINE { return Bytes<P>::load(row + x + dx); };
    const auto sample = at(here, 0);
    const auto vertical = average(at(up, 0), at(down, 0));
    const auto horizontal = average(at(here, -1), at(here, 1));
    const auto diagonal = average(average(at(up, -1), at(down, -1)), average(at(up, 1), at(down, 1)));
    auto green = average(horizontal, vertical);
    if (green_average == GreenAverage::along_smaller_step) {
      green = select(distance(at(up, 0), at(down, 0)) <= distance(at(here, -1), at(here, 1)), vertical, horizontal);
    }
    if (starts_green) {
      return {{even(horizontal), even(sample), even(vertical)}, {odd(sample), odd(green), odd(diagonal)}};
    }
    return {{even(diagonal), even(green), even(sample)}, {odd(vertical), odd(sample), odd(horizontal)}};
  }
};

/// A stage: the mosaic with all three colours at every pixel.
template <class P>
class Averaged {
 public:
  using Path = P;

  Averaged(Mosaic<P>& mosaic, GreenAverage green_average)
      : frame(mosaic.frame), mosaic_(mosaic), green_average_(green_average) {}

  AveragedRow<P> pixels(int y) {
    const uint8_t* const up = mosaic_.row(reflect(y - 1, frame.height));
    const uint8_t* const down = mosaic_.row(reflect(y + 1, frame.height));
    return {up, mosaic_.row(y), down, green_average_, y % 2 == 1};
  }

  Frame<P>& frame;

 private:
  Mosaic<P>& mosaic_;
  GreenAverage green_average_;
};

}  // namespace ppl
