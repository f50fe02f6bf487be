#pragma once

#include <cstdint>
#include <utility>

#include "lanes/lanes.h"
#include "rows/workspace.h"
#include "yuv/line.h"
#include "yuv/source.h"
#include "yuv/unpack.h"

namespace ppl::yuv {

/// How unevenly three neighbours have changed: three times the distances from their mean, added up.
template <class P>
PPL_INLINE Words<P> unevenness(Words<P> left, Words<P> middle, Words<P> right) {
  const auto three = Words<P>::all(3);
  const auto sum = left + middle + right;
  return abs(left * three - sum) + abs(middle * three - sum) + abs(right * three - sum);
}

/// The motion test: where the chroma of an odd line has changed unevenly since the reference, the mean of the lines above and below takes its place.
///
/// U and V are neighbours here. Outside the line nothing has changed.
template <class P>
void adapt_chroma(const Line& line, const Line& reference, const Line& above, const Line& below, int threshold, uint8_t* to) {
  for (const int outside : {-1, line.pixels}) line.chroma[outside] = reference.chroma[outside] = 0;

  for (int x = 0; x < line.pixels; x += P::block) {
    /// Every second one, from `at` on.
    const auto changes = [&](int at) PPL_ALWAYS_INLINE { return even(Bytes<P>::load(line.chroma + at)) - even(Bytes<P>::load(reference.chroma + at)); };
    const Words<P> change[] = {changes(x - 1), changes(x), changes(x + 1), changes(x + 2)};
    const auto limit = Words<P>::all(threshold);
    const auto u_moves = unevenness(change[0], change[1], change[2]) > limit;
    const auto v_moves = unevenness(change[1], change[2], change[3]) > limit;
    const auto moves = join(u_moves & Words<P>::all(0xff), v_moves);
    const auto between = average(Bytes<P>::load(above.chroma + x), Bytes<P>::load(below.chroma + x));
    select(moves, between, Bytes<P>::load(line.chroma + x)).store(to + x);
  }
}

/// Hands the lines of the whole picture to `use`, from the top down.
template <class P, class Use>
void weave(const Source& source, int threshold, Workspace& workspace, Use use) {
  Line even_line = take_line(workspace, source.pixels);
  Line next_even_line = take_line(workspace, source.pixels);
  Line odd_line = take_line(workspace, source.pixels);
  const Line reference = take_line(workspace, source.pixels);
  uint8_t* adapted = workspace.take_row(source.pixels);

  unpack<P>(source.input, source.even, even_line);
  for (int i = 0; i < source.field_lines; ++i) {
    use(even_line);
    unpack<P>(source.input, source.odd + i * source.line_distance, odd_line);
    const bool last = i + 1 == source.field_lines;
    if (!last) unpack<P>(source.input, source.even + (i + 1) * source.line_distance, next_even_line);
    if (!last && source.reference) {
      unpack<P>(source.input, source.reference + i * source.line_distance, reference);
      adapt_chroma<P>(odd_line, reference, even_line, next_even_line, threshold, adapted);
      std::swap(odd_line.chroma, adapted);
    }
    use(odd_line);
    std::swap(even_line, next_even_line);
  }
}

}  // namespace ppl::yuv
