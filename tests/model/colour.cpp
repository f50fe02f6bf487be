/*
 * Turns interpolated sensor colours into YUV or RGB with integer arithmetic. make_matrices folds
 * hue, saturation, contrast and the sensor matrix into three matrices with 64 = 1.0 and one
 * offset, and its result has to be at hand before a conversion from sensor colours can run.
 * to_full_range_yuv already applies these settings while to_rgb only converts back, so luma can
 * pass through enhance_edges between them without the colours being adjusted twice.
 */
#include "model/colour.h"

#include <algorithm>
#include <cmath>
#include <cstdint>
#include <cstdlib>

namespace model {

namespace {

// The rows give Y, U and V from red, green and blue, with 4096 = 1.0. The luma row adds up to
// 3518, which brings white at 255 to 219; the chroma rows add up to 0, so greys stay colourless.
constexpr Matrix rgb_to_ycbcr_studio{{{1053, 2064, 401}, {-606, -1192, 1798}, {1798, -1507, -291}}};
constexpr Matrix rgb_to_ycbcr_full{{{1225, 2404, 467}, {-707, -1389, 2095}, {2095, -1754, -340}}};
constexpr Matrix ycbcr_to_rgb{{{4096, 0, 5616}, {4096, -1376, -2859}, {4096, 7094, 0}}};

template <class Element>
Matrix for_each_element(Element element) {
  Matrix result{};
  for (size_t i = 0; i < 3; ++i) {
    for (size_t j = 0; j < 3; ++j) result[i][j] = static_cast<int>(element(i, j));
  }
  return result;
}

/// Both matrices and the product have 4096 = 1.0.
Matrix product(const Matrix& a, const Matrix& b) {
  return for_each_element(
      [&](size_t i, size_t j) { return (a[i][0] * b[0][j] + a[i][1] * b[1][j] + a[i][2] * b[2][j] + 2048) >> 12; });
}

/// From 4096 = 1.0 to 256 = 1.0.
Matrix to_adjust_matrix(const Matrix& m) {
  return for_each_element([&](size_t i, size_t j) { return (m[i][j] + 8) >> 4; });
}

/// The matrix for sensor colours, 64 = 1.0, where `scale` rounds the exact product down from 65536 = 1.0.
template <class Scale>
Matrix for_sensor(const Matrix& adjust, const std::array<int32_t, 9>& sensor, Scale scale) {
  return for_each_element([&](size_t i, size_t j) {
    int64_t sum = 0;
    for (size_t k = 0; k < 3; ++k) sum += int64_t{adjust[i][k]} * sensor[3 * k + j];
    return std::clamp<int64_t>(scale(sum), INT16_MIN, INT16_MAX);
  });
}

int row_of(const Matrix& matrix, size_t row, const Rgb& colour, int offset) {
  return (matrix[row][0] * colour.r + matrix[row][1] * colour.g + matrix[row][2] * colour.b + offset) >> 6;
}

/// One row of a matrix over the whole picture.
Plane<int> apply(const Plane<Rgb>& colours, const Matrix& matrix, size_t row, int offset, int min, int max) {
  return {colours.rows(), colours.columns(),
          [&](int y, int x) { return std::clamp(row_of(matrix, row, colours(y, x), offset), min, max); }};
}

// Half of 64, for rounding only: chroma stays signed around 0 and is not moved by contrast.
constexpr int chroma_offset = 32;

int saturating_sum(int a, int b) { return std::clamp(a + b, INT16_MIN, INT16_MAX); }

}  // namespace

int sine(int degrees) {
  degrees = (degrees % 360 + 360) % 360;
  // The symmetries leave only 0 to 90 degrees to compute: -30 becomes 330, then -sine(150), then
  // -sine(30) = -2048.
  if (degrees >= 180) return -sine(degrees - 180);
  if (degrees > 90) return sine(180 - degrees);
  const double exact = 4096 * std::sin(degrees * std::acos(-1.0) / 180);
  return static_cast<int>(exact + 1e-9);  // sin 30 must not fall short of a half
}

Matrices make_matrices(const Settings& s) {
  // With 256 = 1.0, positive contrast counts double: 128 gives 512, while -128 gives 128.
  const int k = 256 + (s.contrast >= 0 ? 2 * s.contrast : s.contrast);
  const int kc = (sine(90 - s.hue) * s.saturation) >> 8;
  const int ks = (sine(s.hue) * s.saturation) >> 8;
  // Contrast scales luma alone, and hue turns the chroma pair as a rotation scaled by saturation.
  // The factor 16 brings k to 4096 = 1.0, which kc and ks already have.
  const Matrix adjustment{{{16 * k, 0, 0}, {0, kc, -ks}, {0, ks, kc}}};

  const Matrix studio = to_adjust_matrix(product(adjustment, rgb_to_ycbcr_studio));
  const Matrix full = to_adjust_matrix(product(adjustment, rgb_to_ycbcr_full));
  const Matrix rgb = to_adjust_matrix(product(ycbcr_to_rgb, product(adjustment, rgb_to_ycbcr_full)));

  const auto round_once = [](int64_t sum) { return (sum + 512) >> 10; };
  // Rounding in two steps can differ from rounding once: a sum of 384 gives 1 here, but 0 in
  // round_once.
  const auto round_twice = [](int64_t sum) { return (((sum + 128) >> 8) + 2) >> 2; };
  // The offset keeps level 128 in place under any contrast. For k = 512 it is -8192 + 32 = -8160,
  // and 128 at a gain of 128/64 gives (16384 - 8160) >> 6 = 128.
  return {.yuv_matrix = for_sensor(studio, s.sensor_matrix, round_once),
          .yuv_full_matrix = for_sensor(full, s.sensor_matrix, round_once),
          .rgb_matrix = for_sensor(rgb, s.sensor_matrix, round_twice),
          .offset = ((32768 - 128 * k + 2) >> 2) + 32};
}

Yuv to_studio_yuv(const Plane<Rgb>& colours, const Matrices& m) {
  const Plane<int> luma = apply(colours, m.yuv_matrix, 0, m.offset, 0, 219);
  return {.y = {luma.rows(), luma.columns(), [&](int y, int x) { return luma(y, x) + 16; }},
          .u = apply(colours, m.yuv_matrix, 1, chroma_offset, -128, 127),
          .v = apply(colours, m.yuv_matrix, 2, chroma_offset, -128, 127)};
}

Plane<Rgb> to_output_rgb(const Plane<Rgb>& colours, const Matrices& m) {
  return {colours.rows(), colours.columns(), [&](int y, int x) {
            const auto channel = [&](size_t row) {
              return std::clamp(row_of(m.rgb_matrix, row, colours(y, x), m.offset), 0, 255);
            };
            return Rgb{channel(0), channel(1), channel(2)};
          }};
}

Yuv to_full_range_yuv(const Plane<Rgb>& colours, const Matrices& m) {
  return {.y = apply(colours, m.yuv_full_matrix, 0, m.offset, 0, 255),
          .u = apply(colours, m.yuv_full_matrix, 1, chroma_offset, -128, 127),
          .v = apply(colours, m.yuv_full_matrix, 2, chroma_offset, -128, 127)};
}

Plane<Rgb> to_rgb(const Yuv& yuv) {
  return {yuv.y.rows(), yuv.y.columns(), [&](int row, int column) {
            const int y = 128 * yuv.y(row, column), u = yuv.u(row, column), v = yuv.v(row, column);
            // Every sum saturates at 16 bits, so the order of the additions matters. For y = 255,
            // v = -128, u = 127, green stops at 32767 before u takes 5461 away and ends at 213; a
            // wide sum would give 255.
            const auto channel = [](int sum) { return std::clamp(saturating_sum(sum, 32) >> 7, 0, 255); };
            return Rgb{channel(saturating_sum(y, 175 * v)),
                       channel(saturating_sum(saturating_sum(y, -89 * v), -43 * u)),
                       channel(saturating_sum(y, 222 * u))};
          }};
}

Plane<int> enhance_edges(const Settings& s, const Plane<int>& plane) {
  const auto at = [&](int y, int x) { return plane(fold(y, plane.rows()), fold(x, plane.columns())); };
  const auto across = [&](int y, int x) { return at(y, x - 1) + at(y, x) + at(y, x + 1); };
  const auto down = [&](int y, int x) { return at(y - 1, x) + at(y, x) + at(y + 1, x); };

  return {plane.rows(), plane.columns(), [&](int y, int x) {
            const int vertical = across(y + 1, x) - across(y - 1, x);
            const int horizontal = down(y, x + 1) - down(y, x - 1);
            // The thresholds judge the absolute changes, but the signed ones are added, so 40 down
            // and -40 across count as 80 and add nothing. A factor of 256 adds their sum in full.
            const int gradient = std::abs(vertical) + std::abs(horizontal);
            if (gradient <= s.edge_threshold || gradient >= s.edge_threshold2) return plane(y, x);
            return std::clamp(plane(y, x) + (((vertical + horizontal) * (s.edge_enhance_factor >> 3)) >> 5), 0, 255);
          }};
}

}  // namespace model
