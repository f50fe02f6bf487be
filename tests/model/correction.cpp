/*
 * Takes raw bytes through black level, gain and a lookup table, and keeps the plane of each step
 * because the statistics need them. median_filter then works on the last plane and writes a new
 * one, so a replaced sample never influences its neighbours.
 */
#include "model/correction.h"

#include <algorithm>
#include <array>

namespace model {

Correction correct(const Settings& s, const uint8_t* source) {
  // Indexed by site: blue and green in even rows, green and red in odd ones. The shifts by 3 here
  // and 5 below make a gain of 256 neutral and ignore its lowest three bits.
  const std::array gains{s.gains.b >> 3, s.gains.g >> 3, s.gains.g >> 3, s.gains.r >> 3};
  const std::array deltas{s.deltas.b, s.deltas.g, s.deltas.g, s.deltas.r};
  const Table& table = s.quality == 13 ? s.yuv_contrast_gamma_table : s.rgb_gamma_table;
  const auto site = [](int y, int x) { return static_cast<size_t>(2 * (y % 2) + x % 2); };

  const Plane after_black_level(s.rows(), s.columns(), [&](int y, int x) {
    return std::max(source[y * s.stride + x] - s.black_levels[site(y, x)], 0);
  });
  const Plane after_gain(s.rows(), s.columns(), [&](int y, int x) {
    // The clamp also keeps the index into the 256 levels of the table within 0 to 255.
    return std::clamp(((after_black_level(y, x) * gains[site(y, x)]) >> 5) + deltas[site(y, x)], 0, 255);
  });
  const Plane mosaic(s.rows(), s.columns(),
                     [&](int y, int x) { return int{table[static_cast<size_t>(after_gain(y, x))]}; });
  return {after_black_level, after_gain, mosaic};
}

/// In 1/64 of the sum of four neighbours. A negative percentage is larger than all others.
static int share(int percentage) { return percentage < 0 ? 65535 : percentage >> 2; }

Plane<int> median_filter(const Settings& s, const Plane<int>& mosaic) {
  return {s.rows(), s.columns(), [&](int y, int x) {
            const int sample = mosaic(y, x);
            if (y < 2 || y >= s.rows() - 2 || x < s.block() || x >= s.columns() - s.block()) return sample;

            const bool green = (y + x) % 2 == 1;
            std::array<int, 4> same_colour =
                green
                    ? std::array{mosaic(y - 1, x - 1), mosaic(y - 1, x + 1), mosaic(y + 1, x - 1), mosaic(y + 1, x + 1)}
                    : std::array{mosaic(y - 2, x), mosaic(y + 2, x), mosaic(y, x - 2), mosaic(y, x + 2)};
            std::sort(same_colour.begin(), same_colour.end());
            const int sum = same_colour[0] + same_colour[1] + same_colour[2] + same_colour[3];
            // A hot sample must exceed both limits and a dead one must lie below both. Neighbours
            // 10, 12, 14 and 60 with 128 percent units give (96 * 32) >> 6 = 48.
            const int hot = std::max((sum * share(s.hot_pixel_threshold_percentage)) >> 6, s.hot_pixel_threshold);
            const int dead = std::min((sum * share(s.dead_pixel_threshold_percentage)) >> 6, s.dead_pixel_threshold);
            return sample > hot || sample < dead ? same_colour[1] : sample;
          }};
}

}  // namespace model
