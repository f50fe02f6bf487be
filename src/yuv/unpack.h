#pragma once

#include <algorithm>
#include <cstdint>
#include <cstring>

#include "lanes/lanes.h"
#include "yuv/line.h"
#include "yuv/source.h"

/// Lines of the caller's frame become lines of the context. The caller's are read exactly to the byte.
namespace ppl::yuv {

/// Reads `bytes` bytes in blocks of `block`. `use(i, from)` reads block number i and may look at `spill` bytes behind
/// it.
template <int block, int spill = 0, class Use>
PPL_INLINE void read_exactly(const uint8_t* from, int bytes, Use use) {
  int done = 0;
  int i = 0;
  for (; done + block + spill <= bytes; done += block) use(i++, from + done);
  for (; done < bytes; done += block) {
    uint8_t last[block + spill] = {};
    std::memcpy(last, from + done, std::min(block, bytes - done));
    use(i++, last);
  }
}

template <class P>
void unpack_yuyv(const uint8_t* from, int pixels, uint8_t* luma, uint8_t* chroma) {
  read_exactly<2 * P::block>(from, 2 * pixels, [=](int i, const uint8_t* block) PPL_ALWAYS_INLINE {
    const auto first = Bytes<P>::load(block);
    const auto second = Bytes<P>::load(block + P::block);
    pack(even(first), even(second)).store(luma + i * P::block);
    pack(odd(first), odd(second)).store(chroma + i * P::block);
  });
}

/// Twelve bytes hold eight pixels: Y U Y V Y U Y V and four more Y. The first U and V serve the first four pixels.
template <class P>
void unpack_uyvyyyyy(const uint8_t* from, int pixels, uint8_t* luma, uint8_t* chroma) {
  // Each step makes eight pixels. What it stores behind them is overwritten by the next one.
  const Bytes<P> first_four = {P::srl64(P::all8(0xff), 32)};
  read_exactly<12, P::block - 8>(from, pixels / 8 * 12, [=](int i, const uint8_t* group) PPL_ALWAYS_INLINE {
    const auto mixed = Bytes<P>::load(group);
    const auto rest = Bytes<P>::load(group + 4);
    const auto uv_uv = pack(odd(mixed), odd(mixed));
    select(first_four, pack(even(mixed), even(mixed)), rest).store(luma + 8 * i);
    interleave_pairs_low(uv_uv, uv_uv).store(chroma + 8 * i);
  });
}

template <class P>
void unpack(Input input, const uint8_t* from, const Line& to) {
  switch (input) {
    case Input::yuyv: return unpack_yuyv<P>(from, to.pixels, to.luma, to.chroma);
    case Input::uyvy: return unpack_yuyv<P>(from, to.pixels, to.chroma, to.luma);
    case Input::uyvyyyyy: return unpack_uyvyyyyy<P>(from, to.pixels, to.luma, to.chroma);
  }
}

}  // namespace ppl::yuv
