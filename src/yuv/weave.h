#pragma once

#include <cstdint>

#include "lanes/lanes.h"
#include "rows/workspace.h"
#include "yuv/line.h"
#include "yuv/source.h"
#include "yuv/unpack.h"

namespace ppl::yuv {

/// How unevenly three neighbours have changed: three times their distances from the mean, added up.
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
    // Those of every second pixel from `first` on.
    const auto changes = [&](int first)
                             PPL_ALWAYS_INLINE { return even(Bytes<P>::load(line.chroma + first)) - even(Bytes<P>::load(reference.chroma + first)); };
    const Words<P> change[] = {changes(x - 1), changes(x), changes(x + 1), changes(x + 2)};
    const auto limit = Words<P>::all(threshold);
    const auto u_moves = unevenness(change[0], change[1], change[2]) > limit;
    const auto v_moves = unevenness(change[1], change[2], change[3]) > limit;
    const auto moves = join(u_moves & Words<P>::all(0xff), v_moves);
    const auto between = average(Bytes<P>::load(above.chroma + x), Bytes<P>::load(below.chroma + x));
    select(moves, between, Bytes<P>::load(line.chroma + x)).store(to + x);
  }
}

/// The lines of one field.
template <class P>
class FieldLines {
 public:
  FieldLines(const Source& source, const uint8_t* field, Workspace& workspace) : source_(source), field_(field), lines_(workspace, source.pixels) {}

  Line line(int i) {
    return lines_.get(i, [&](const Line& to) { unpack<P>(source_.input, field_ + i * source_.line_distance, to); });
  }

 private:
  const Source& source_;
  const uint8_t* field_;
  LineRing lines_;
};

/// The lines of the whole picture, at the size of the frame.
template <class P>
class WovenLines {
 public:
  WovenLines(const Source& source, int threshold, Workspace& workspace)
      : source_(source),
        threshold_(threshold),
        even_(source, source.even, workspace),
        odd_(source, source.odd, workspace),
        reference_(source, source.reference, workspace),
        adapted_(workspace.take_row(source.pixels)) {}

  Line line(int y) {
    const int i = y / 2;
    if (y % 2 == 0) return even_.line(i);
    const Line odd = odd_.line(i);
    const bool has_line_below = i + 1 < source_.field_lines;
    if (!source_.reference || !has_line_below) return odd;
    adapt_chroma<P>(odd, reference_.line(i), even_.line(i), even_.line(i + 1), threshold_, adapted_);
    return {odd.luma, adapted_, odd.pixels};
  }

 private:
  const Source& source_;
  int threshold_;
  FieldLines<P> even_;
  FieldLines<P> odd_;
  FieldLines<P> reference_;
  uint8_t* adapted_;
};

}  // namespace ppl::yuv
