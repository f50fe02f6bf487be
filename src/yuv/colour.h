#pragma once

#include <cstdint>

#include "lanes/lanes.h"
#include "output/pack.h"
#include "yuv/line.h"

namespace ppl::yuv {

/// Writes a line as RGB24. Luma counts from 16 up and chroma from 128; the factors are 64ths.
template <class P>
void pack_rgb24(const Line& line, uint8_t* to) {
  const auto luma_gain = Words<P>::factor(74);
  const auto u_in_blue = Words<P>::factor(129);
  const auto u_in_green = Words<P>::factor(-25);
  const auto v_in_green = Words<P>::factor(-52);
  const auto v_in_red = Words<P>::factor(102);

  write_exactly<3 * P::block, 2>(to, 3 * line.pixels, [=](int i, uint8_t* block) PPL_ALWAYS_INLINE {
    const auto luma = sub_saturated(Bytes<P>::load(line.luma + i * P::block), Bytes<P>::all(16));
    const auto chroma = Bytes<P>::load(line.chroma + i * P::block);
    const auto u = even(chroma) - Words<P>::all(128);
    const auto v = odd(chroma) - Words<P>::all(128);
    const auto blue = u * u_in_blue;
    const auto green = u * u_in_green + v * v_in_green;
    const auto red = v * v_in_red;

    // Two pixels share their colours. Only the sum for blue can outgrow 16 bits, far above the brightest blue.
    const auto first = even(luma) * luma_gain;
    const auto second = odd(luma) * luma_gain;
    const auto add = [](Words<P> y, Words<P> colour) PPL_ALWAYS_INLINE { return add_saturated(y, colour) >> 6; };
    const auto first_blue_red = pack(add(first, blue), add(first, red));
    const auto first_green_second_blue = pack(add(first, green), add(second, blue));
    store_rgb24(interleave_low(first_blue_red, first_green_second_blue),
                interleave_high(first_blue_red, first_green_second_blue),
                join_limited(add(second, green), add(second, red)), block);
  });
}

}  // namespace ppl::yuv
