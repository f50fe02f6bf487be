#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>

#include "lanes/lanes.h"
#include "output/pack.h"
#include "rows/row_ring.h"
#include "rows/workspace.h"
#include "scaling/scale_plane.h"

namespace ppl {

/// A place in a row or column of samples, in 2^20ths of the way from one sample to the next.
using Place = uint32_t;

inline Place scaling_step(int source, int destination) {
  return (static_cast<Place>(source) << 20) / static_cast<Place>(destination);
}
inline int sample_at(Place place) { return static_cast<int>(place >> 20); }
/// How much the sample behind the place counts, in 256ths.
inline int weight_of_next(Place place) { return (place >> 12) & 255; }

template <class P>
PPL_INLINE Words<P> blend(Words<P> sample, Words<P> next, Words<P> weight) {
  return shift_right_unsigned(sample * (Words<P>::all(256) - weight) + next * weight + Words<P>::all(128), 8);
}

/// What all rows of a plane have in common on their way from one width to the other.
struct Widths {
  Widths(Workspace& workspace, int source_width, int width)
      : source(source_width),
        destination(width),
        step(scaling_step(source_width, width)),
        with_next(std::min<int>(width, ((static_cast<Place>(source_width - 1) << 20) + step - 1) / step)),
        pairs(workspace.take_row(2 * width)),
        weights(reinterpret_cast<int16_t*>(workspace.take_row(2 * width))) {
    for (int x = 0; x < width; ++x) weights[x] = static_cast<int16_t>(weight_of_next(x * step));
  }

  int source;
  int destination;
  Place step;
  int with_next;   ///< new samples that lie in front of the last one of the source; the others repeat it
  uint8_t* pairs;  ///< room for the two samples that each new one is made of
  int16_t* weights;
};

/// Samples can only be picked one by one, but a whole row of them is blended in lanes.
template <class P>
void ppl_hresample_line(const uint8_t* from, Widths widths, uint8_t* to) {
  // A common case, since a caller may only want an aligned buffer for the conversion.
  if (widths.source == widths.destination) {
    std::memcpy(to, from, widths.source);
    return;
  }
  Place place = 0;
  for (int x = 0; x < widths.with_next; ++x, place += widths.step)
    std::memcpy(widths.pairs + 2 * x, from + sample_at(place), 2);
  for (int x = widths.with_next; x < widths.destination; ++x)
    std::memset(widths.pairs + 2 * x, from[widths.source - 1], 2);

  const auto blended = [&](int first) PPL_ALWAYS_INLINE {
    const auto pairs = Bytes<P>::load(widths.pairs + 2 * first);
    return blend(even(pairs), odd(pairs), Words<P>::load(widths.weights + first));
  };
  for (int x = 0; x < widths.destination; x += P::block) pack(blended(x), blended(x + Words<P>::count)).store(to + x);
}

template <class P>
void blend_lines(const uint8_t* line, const uint8_t* next, int weight, int width, uint8_t* to) {
  const auto weights = Words<P>::all(weight);
  write_exactly<P::block>(to, width, [=](int i, uint8_t* block) PPL_ALWAYS_INLINE {
    const auto a = Bytes<P>::load(line + i * P::block);
    const auto b = Bytes<P>::load(next + i * P::block);
    join(blend(even(a), even(b), weights), blend(odd(a), odd(b), weights)).store(block);
  });
}

template <class P>
void ppl_scale_plane_bilinear(ppl_context& context, const Samples& source, uint8_t* destination, int width,
                              int height) {
  Workspace workspace = Workspace::for_path<P>(context);
  const Widths widths(workspace, source.width, width);
  RowRing<2> lines(workspace, width);
  const auto line = [&](int row) {
    const uint8_t* const from = source.first + static_cast<ptrdiff_t>(row) * source.pitch;
    return lines.get(row, [&](const auto& to) { ppl_hresample_line<P>(from, widths, to[0]); })[0];
  };

  const Place step = scaling_step(source.height, height);
  for (int y = 0; y < height; ++y) {
    const Place place = y * step;
    const int row = sample_at(place);
    const uint8_t* const above = line(row);
    const uint8_t* const below = line(std::min(row + 1, source.height - 1));
    blend_lines<P>(above, below, weight_of_next(place), width, destination + static_cast<ptrdiff_t>(y) * width);
  }
  P::finish();
}

}  // namespace ppl
