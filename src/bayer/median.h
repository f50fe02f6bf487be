#pragma once

#include <array>
#include <cstdint>

#include "context/context.h"
#include "lanes/lanes.h"

namespace ppl {

/// A percentage for `share_of_mean`, 16 = 1.0. A negative one puts its limit above every sample.
template <class P>
PPL_INLINE Factors<P> share(const Setting<int32_t>& percentage) {
  return Factors<P>::all(percentage.in_force < 0 ? INT16_MAX : percentage.in_force >> 2, 0);
}

/// The limit that four neighbours of the sum `sum` set: their mean times a percentage. The product needs more than 16
/// bits.
template <class P>
PPL_INLINE Words<P> share_of_mean(Words<P> sum, Factors<P> percentage) {
  return narrow(products(pair(sum, Words<P>::all(0)), percentage), 6);
}

/// Replaces hot and dead pixels of row `y` by the second smallest of their four nearest neighbours of the same colour;
/// green pixels find them on the diagonals. `rows` are y-2 to y+2. It works on the whole row, whose border the caller
/// restores.
template <class P>
void median_row(const ppl_context& context, std::array<const uint8_t*, 5> rows, int y, int width, uint8_t* to) {
  const auto hot_share = share<P>(context.nf88_medium_filter_hot_pixel_threshold_percentage);
  const auto dead_share = share<P>(context.nf88_medium_filter_dead_pixel_threshold_percentage);
  const auto hot_threshold = Words<P>::all(context.medium_filter_hot_pixel_threshold.in_force);
  const auto dead_threshold = Words<P>::all(context.medium_filter_dead_pixel_threshold.in_force);
  const auto green = Bytes<P>{P::all16(static_cast<int16_t>(y % 2 == 0 ? 0xff00 : 0x00ff))};
  const auto [up2, up, here, down, down2] = rows;

  const auto is_defect = [=](Words<P> sample, Words<P> sum) PPL_ALWAYS_INLINE {
    const auto hot = max(share_of_mean(sum, hot_share), hot_threshold);
    const auto dead = min(share_of_mean(sum, dead_share), dead_threshold);
    return (sample > hot) | (dead > sample);
  };

  for (int x = 0; x < width; x += P::block) {
    const auto at = [=](const uint8_t* row, int column) PPL_ALWAYS_INLINE { return Bytes<P>::load(row + x + column); };
    const auto a = select(green, at(up, -1), at(up2, 0));
    const auto b = select(green, at(up, 1), at(here, -2));
    const auto c = select(green, at(down, -1), at(here, 2));
    const auto d = select(green, at(down, 1), at(down2, 0));
    const auto second_smallest = min(max(min(a, b), min(c, d)), min(max(a, b), max(c, d)));

    const auto sample = at(here, 0);
    const auto even_defect = is_defect(even(sample), even(a) + even(b) + even(c) + even(d));
    const auto odd_defect = is_defect(odd(sample), odd(a) + odd(b) + odd(c) + odd(d));
    const auto defect = join(even_defect & Words<P>::all(0xff), odd_defect);
    select(defect, second_smallest, sample).store(to + x);
  }
}

}  // namespace ppl
