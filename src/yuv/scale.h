#pragma once

#include <cstdint>
#include <cstring>

#include "lanes/lanes.h"
#include "yuv/line.h"

/// Lines become narrower or wider. Each function returns the new line, which it makes in the memory of `to`.
namespace ppl::yuv {

/// Two pixels become one. A pair of U and V is the mean of two pairs, so four pixels belong together; fewer at the end give none.
template <class P>
Line halve(const Line& from, const Line& to) {
  const int pixels = from.pixels / 4 * 2;
  for (int x = 0; x < pixels; x += P::block) {
    const auto luma = [&](int at) PPL_ALWAYS_INLINE { return average(Bytes<P>::load(from.luma + at), Bytes<P>::load(from.luma + at + 1)); };
    const auto chroma = [&](int at) PPL_ALWAYS_INLINE { return average(Bytes<P>::load(from.chroma + at), Bytes<P>::load(from.chroma + at + 2)); };
    every_second(luma(2 * x), luma(2 * x + P::block)).store(to.luma + x);
    every_second_pair(chroma(2 * x), chroma(2 * x + P::block)).store(to.chroma + x);
  }
  return {to.luma, to.chroma, pixels};
}

/// What 4:1 halves: two of the four pixel pairs in every eight pixels. The paths choose different ones, and callers know both pictures.
template <class P>
Line keep_half(const Line& from, const Line& to) {
  constexpr int second = P::block == 8 ? 6 : 4;
  const int groups = from.pixels / 8;
  const auto keep = [=](const uint8_t* row, uint8_t* kept) {
    for (int i = 0; i < groups; ++i) {
      std::memcpy(kept + 4 * i, row + 8 * i, 2);
      std::memcpy(kept + 4 * i + 2, row + 8 * i + second, 2);
    }
  };
  keep(from.luma, to.luma);
  keep(from.chroma, to.chroma);
  return {to.luma, to.chroma, 4 * groups};
}

/// A new pixel between any two, and a new pair of U and V between any two pairs.
template <class P>
Line widen(const Line& from, const Line& to) {
  // Behind the line stands what its last pixel and its last pair are averaged with.
  const int end = from.pixels;
  from.luma[end] = from.luma[end - 2];
  std::memcpy(from.chroma + end, from.chroma + end - 2, 2);

  for (int x = 0; x < end; x += P::block) {
    const auto luma = Bytes<P>::load(from.luma + x);
    const auto next_luma = average(luma, Bytes<P>::load(from.luma + x + 1));
    interleave_low(luma, next_luma).store(to.luma + 2 * x);
    interleave_high(luma, next_luma).store(to.luma + 2 * x + P::block);

    const auto chroma = Bytes<P>::load(from.chroma + x);
    const auto next_chroma = average(chroma, Bytes<P>::load(from.chroma + x + 2));
    interleave_pairs_low(chroma, next_chroma).store(to.chroma + 2 * x);
    interleave_pairs_high(chroma, next_chroma).store(to.chroma + 2 * x + P::block);
  }
  return {to.luma, to.chroma, 2 * end};
}

template <class P>
void average_rows(const uint8_t* above, const uint8_t* below, int bytes, uint8_t* to) {
  for (int x = 0; x < bytes; x += P::block) average(Bytes<P>::load(above + x), Bytes<P>::load(below + x)).store(to + x);
}

/// The line between two lines.
template <class P>
Line between(const Line& above, const Line& below, const Line& to) {
  average_rows<P>(above.luma, below.luma, below.pixels, to.luma);
  average_rows<P>(above.chroma, below.chroma, below.pixels, to.chroma);
  return {to.luma, to.chroma, below.pixels};
}

}  // namespace ppl::yuv
