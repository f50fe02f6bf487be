#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

#include "lanes/lanes.h"

/// Rows of the context become rows of the caller's frame, which are written exactly to the byte.
///
/// A picture row in the context is either a line, that is luma and chroma with as many bytes as pixels (U at even and V
/// at odd places), or a row each of blue, green and red.
namespace ppl {

/// Writes `bytes` bytes in blocks of `block`. `make(i, to)` writes block number i and may touch `spill` bytes behind
/// it.
template <int block, int spill = 0, class Make>
PPL_INLINE void write_exactly(uint8_t* to, int bytes, Make make) {
  int done = 0;
  int i = 0;
  for (; done + block + spill <= bytes; done += block) make(i++, to + done);
  for (; done < bytes; done += block) {
    uint8_t last[block + spill];
    make(i++, last);
    std::memcpy(to + done, last, std::min(block, bytes - done));
  }
}

template <class P>
void pack_yuyv(const uint8_t* luma, const uint8_t* chroma, int pixels, uint8_t* to) {
  write_exactly<2 * P::block>(to, 2 * pixels, [=](int i, uint8_t* block) PPL_ALWAYS_INLINE {
    const auto y = Bytes<P>::load(luma + i * P::block);
    const auto c = Bytes<P>::load(chroma + i * P::block);
    interleave_low(y, c).store(block);
    interleave_high(y, c).store(block + P::block);
  });
}

/// The other order is the same with luma and chroma exchanged.
template <class P>
void pack_uyvy(const uint8_t* luma, const uint8_t* chroma, int pixels, uint8_t* to) {
  pack_yuyv<P>(chroma, luma, pixels, to);
}

/// U and V apart, as the planes of I420 have them.
template <class P>
void split_chroma(const uint8_t* chroma, int pairs, uint8_t* u, uint8_t* v) {
  write_exactly<P::block>(u, pairs, [=](int i, uint8_t* block) PPL_ALWAYS_INLINE {
    const uint8_t* from = chroma + 2 * i * P::block;
    pack(even(Bytes<P>::load(from)), even(Bytes<P>::load(from + P::block))).store(block);
  });
  write_exactly<P::block>(v, pairs, [=](int i, uint8_t* block) PPL_ALWAYS_INLINE {
    const uint8_t* from = chroma + 2 * i * P::block;
    pack(odd(Bytes<P>::load(from)), odd(Bytes<P>::load(from + P::block))).store(block);
  });
}

/// One block of pixels as four registers of B, G, R, 0.
template <class P>
struct Quads {
  Bytes<P> part[4];

  PPL_INLINE Quads(const uint8_t* blue, const uint8_t* green, const uint8_t* red) {
    const auto b = Bytes<P>::load(blue);
    const auto g = Bytes<P>::load(green);
    const auto r = Bytes<P>::load(red);
    const auto zero = Bytes<P>::all(0);
    part[0] = interleave_pairs_low(interleave_low(b, g), interleave_low(r, zero));
    part[1] = interleave_pairs_high(interleave_low(b, g), interleave_low(r, zero));
    part[2] = interleave_pairs_low(interleave_high(b, g), interleave_high(r, zero));
    part[3] = interleave_pairs_high(interleave_high(b, g), interleave_high(r, zero));
  }
};

template <class P>
void pack_rgb32(const uint8_t* blue, const uint8_t* green, const uint8_t* red, int pixels, uint8_t* to) {
  write_exactly<4 * P::block>(to, 4 * pixels, [=](int i, uint8_t* block) PPL_ALWAYS_INLINE {
    const int x = i * P::block;
    const Quads<P> quads(blue + x, green + x, red + x);
    for (int k = 0; k < 4; ++k) quads.part[k].store(block + k * P::block);
  });
}

/// Writes one block of pixels as B, G, R without gaps, and two bytes behind them. Two pixels make three pairs of bytes,
/// which come in a register each.
template <class P>
PPL_INLINE void store_rgb24(Bytes<P> blue_green, Bytes<P> red_blue, Bytes<P> green_red, uint8_t* to) {
  const auto zero = Bytes<P>::all(0);
  const auto outer_low = interleave_pairs_low(blue_green, green_red);
  const auto outer_high = interleave_pairs_high(blue_green, green_red);
  const auto inner_low = interleave_pairs_low(red_blue, zero);
  const auto inner_high = interleave_pairs_high(red_blue, zero);
  constexpr int part = 3 * P::block / 4;
  P::store_sixes(to, interleave_pairs_low(outer_low, inner_low).v);
  P::store_sixes(to + part, interleave_pairs_high(outer_low, inner_low).v);
  P::store_sixes(to + 2 * part, interleave_pairs_low(outer_high, inner_high).v);
  P::store_sixes(to + 3 * part, interleave_pairs_high(outer_high, inner_high).v);
}

template <class P>
void pack_rgb24(const uint8_t* blue, const uint8_t* green, const uint8_t* red, int pixels, uint8_t* to) {
  write_exactly<3 * P::block, 2>(to, 3 * pixels, [=](int i, uint8_t* block) PPL_ALWAYS_INLINE {
    const int x = i * P::block;
    const auto b = Bytes<P>::load(blue + x);
    const auto g = Bytes<P>::load(green + x);
    const auto r = Bytes<P>::load(red + x);
    const Bytes<P> first_pixels = {P::all16(0x00ff)};
    store_rgb24(join(even(b), even(g)), select(first_pixels, r, b), join(odd(g), odd(r)), block);
  });
}

}  // namespace ppl
