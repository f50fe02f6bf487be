/*
 * Sharpens a luma plane and smooths a chroma plane. Both build a new plane from an input that
 * stays as it was, so a changed pixel never feeds its neighbours. Both copy the same border
 * unchanged, which also keeps reads of neighbours inside the plane.
 */
#include "model/quality_14.h"

#include <algorithm>
#include <cstdlib>

namespace model {

namespace {

bool in_border(const Settings& s, int y, int x) {
  return y == 0 || y == s.rows() - 1 || x < s.block() || x >= s.columns() - s.block();
}

}  // namespace

Plane<int> sharpen_luma(const Settings& s, const Plane<int>& luma) {
  return {s.rows(), s.columns(), [&](int y, int x) {
            const int own = luma(y, x);
            if (in_border(s, y, x)) return own;

            const int left = luma(y, x - 1), right = luma(y, x + 1), up = luma(y - 1, x), down = luma(y + 1, x);
            const int neighbours = left + right + up + down;
            const int edge = 4 * own - neighbours;
            const int flat = -s.medium_filter_diff_threshold;
            // Only a negative threshold lets this test succeed: -10 gives 10, and neighbours 100,
            // 103, 90 and 97 make the pixel 390 >> 2 = 97, before any sharpening.
            if (std::abs(left - right) < flat && std::abs(up - down) < flat) return neighbours >> 2;
            if (std::abs(edge) > s.edge_threshold)
              return std::clamp(own + ((edge * (s.edge_enhance_factor >> 3)) >> 5), 0, 255);
            return own;
          }};
}

Plane<int> smooth_chroma(const Settings& s, const Plane<int>& chroma) {
  return {s.rows(), s.columns(), [&](int y, int x) {
            x -= x % 2;  // only even columns have chroma
            if (in_border(s, y, x)) return chroma(y, x);

            int sum = 0;
            for (int i = y - 1; i <= y + 1; ++i) sum += chroma(i, x - 2) + chroma(i, x) + chroma(i, x + 2);
            // 28 * 9 is 252, not 256, so a flat 100 becomes 98; the shift rounds down, so -100
            // becomes -99.
            return (28 * sum) >> 8;
          }};
}

}  // namespace model
