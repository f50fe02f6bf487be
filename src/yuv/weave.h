#pragma once

#include <cstdint>

#include "lanes/lanes.h"
#include "rows/workspace.h"
#include "yuv/line.h"
#include "yuv/source.h"
#include "yuv/unpack.h"

namespace ppl::yuv {

/// How much the chroma of every second pixel from `x` on has changed since the reference.
template <class P>
PPL_INLINE Words<P> changes(const Line& line, const Line& reference, int x) {
  return even(Bytes<P>::load(line.chroma + x)) - even(Bytes<P>::load(reference.chroma + x));
}

/// The motion test: where the chroma of an odd line has changed unevenly, the mean of the lines above and below takes
/// its place.
///
/// Three neighbouring changes are uneven if their distances from their mean, added up and multiplied by 3, are above
/// the threshold. U and V are neighbours here. Outside the line nothing has changed.
template <class P>
void adapt_chroma(const Line& line, const Line& reference, const Line& above, const Line& below, int threshold,
                  uint8_t* to) {
  for (const int outside : {-1, line.pixels}) line.chroma[outside] = reference.chroma[outside] = 0;

  const auto three = Words<P>::all(3);
  // The largest distance is as large as the other two together, so it alone is compared with half the threshold.
  const auto limit = Words<P>::all(threshold / 2);
  for (int x = 0; x < line.pixels; x += P::block) {
    const auto u = changes<P>(line, reference, x);
    const auto v = changes<P>(line, reference, x + 1);
    const auto most = max(u, v);
    const auto least = min(u, v);
    const auto are_uneven_with = [=](Words<P> third) PPL_ALWAYS_INLINE {
      const auto sum = u + v + third;
      return max(max(most, third) * three - sum, sum - min(least, third) * three) > limit;
    };
    const auto u_moves = are_uneven_with(changes<P>(line, reference, x - 1));
    const auto v_moves = are_uneven_with(changes<P>(line, reference, x + 2));
    const auto moves = join(u_moves & Words<P>::all(0xff), v_moves);
    const auto between = average(Bytes<P>::load(above.chroma + x), Bytes<P>::load(below.chroma + x));
    select(moves, between, Bytes<P>::load(line.chroma + x)).store(to + x);
  }
}

/// The lines of one field.
template <class P>
class FieldLines {
 public:
  FieldLines(const Source& source, const uint8_t* field, Workspace& workspace)
      : source_(source), field_(field), lines_(workspace, source.pixels) {}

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
