#pragma once

#include <cstdint>

#include "lanes/lanes.h"
#include "yuv/line.h"

namespace ppl::yuv {

/// Blue, green and red of a line, in 64ths: luma from 16 up, chroma around 128. Only the sum for blue can outgrow 16 bits, far above white.
template <class P>
void to_rgb(const Line& line, uint8_t* blue, uint8_t* green, uint8_t* red) {
  const auto times = [](Words<P> a, int factor) PPL_ALWAYS_INLINE { return a * Words<P>::all(factor); };

  for (int x = 0; x < line.pixels; x += P::block) {
    const auto y = sub_saturated(Bytes<P>::load(line.luma + x), Bytes<P>::all(16));
    const auto first_y = times(even(y), 74);
    const auto second_y = times(odd(y), 74);
    const auto chroma = Bytes<P>::load(line.chroma + x);
    const auto u = even(chroma) - Words<P>::all(128);
    const auto v = odd(chroma) - Words<P>::all(128);

    /// Both pixels of a pair have the same colour and each its own luma.
    const auto store = [&](Words<P> colour, uint8_t* to)
                           PPL_ALWAYS_INLINE { join_limited(add_saturated(first_y, colour) >> 6, add_saturated(second_y, colour) >> 6).store(to + x); };
    store(times(u, 129), blue);
    store(times(u, -25) + times(v, -52), green);
    store(times(v, 102), red);
  }
}

}  // namespace ppl::yuv
