/*
 * Turns the sensor matrix, saturation, hue and contrast of a context into three fixed-point
 * matrices and an offset. The setters store their values and then call update_colour_matrices,
 * which reads all these controls from the context, so that a change of one keeps the others in
 * effect. Conversion and adjustment are multiplied at 4096 = 1.0, brought to 256 = 1.0, joined
 * with the sensor matrix and stored at 64 = 1.0. Code that writes one of the controls directly has
 * to call update_colour_matrices itself, or the matrices stay as they were.
 */
#include "context/colour.h"

#include <algorithm>

#include "context/setting.h"

namespace {

using Matrix = std::array<std::array<int32_t, 3>, 3>;

/// Sines of 0 to 90 degrees; 4096 = 1.0. They are cut off, not rounded.
constexpr int32_t ppl_sine_table[] = {
    0,    71,   142,  214,  285,  356,  428,  499,  570,  640,  711,  781,  851,   //
    921,  990,  1060, 1129, 1197, 1265, 1333, 1400, 1467, 1534, 1600, 1665, 1731,  //
    1795, 1859, 1922, 1985, 2048, 2109, 2170, 2230, 2290, 2349, 2407, 2465, 2521,  //
    2577, 2632, 2687, 2740, 2793, 2845, 2896, 2946, 2995, 3043, 3091, 3137, 3183,  //
    3227, 3271, 3313, 3355, 3395, 3435, 3473, 3510, 3547, 3582, 3616, 3649, 3681,  //
    3712, 3741, 3770, 3797, 3823, 3848, 3872, 3895, 3917, 3937, 3956, 3974, 3991,  //
    4006, 4020, 4033, 4045, 4056, 4065, 4073, 4080, 4086, 4090, 4093, 4095, 4096,
};

// 4096 = 1.0.
constexpr Matrix ppl_rgb_to_ycbcr_studio = {{{1053, 2064, 401}, {-606, -1192, 1798}, {1798, -1507, -291}}};
// The luma weights add up to 4096, so white keeps its level; those of the studio matrix add up to
// 3518, about 219/255 of that.
constexpr Matrix ppl_rgb_to_ycbcr_full = {{{1225, 2404, 467}, {-707, -1389, 2095}, {2095, -1754, -340}}};
// The columns take Y, Cb and Cr: red gets 5616 / 4096 = 1.371 of Cr, blue 7094 / 4096 = 1.732 of
// Cb.
constexpr Matrix ppl_ycbcr_to_rgb_matrix = {{{4096, 0, 5616}, {4096, -1376, -2859}, {4096, 7094, 0}}};

// 256 = 1.0.
constexpr int32_t ppl_default_sensor_matrix[] = {410, -57, -97, -98, 423, -71, -84, -143, 486};

/// The same angle from 0 to 359.
int32_t normalised(int32_t degrees) { return (degrees % 360 + 360) % 360; }

// The table covers a quarter turn, symmetry the rest: 120 reads entry 60, and -30 becomes 330,
// then minus the sine of 30, -2048. It calls itself once at most, as 360 - angle is below 180
// there.
int32_t ppl_sin_degrees(int32_t degrees) {
  const int32_t angle = normalised(degrees);
  if (angle > 180) return -ppl_sin_degrees(360 - angle);
  return ppl_sine_table[angle <= 90 ? angle : 180 - angle];
}

Matrix ppl_mat3_mul_q12(const Matrix& a, const Matrix& b) {
  Matrix product;
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      // Two factors of 4096 = 1.0 give a sum of 2^24 = 1.0; adding 2048 before the shift rounds to
      // the nearest. On a column of samples b acts first, then a.
      product[row][column] =
          (a[row][0] * b[0][column] + a[row][1] * b[1][column] + a[row][2] * b[2][column] + 2048) >> 12;
    }
  }
  return product;
}

/// From 4096 = 1.0 to 256 = 1.0.
Matrix in_256ths(const Matrix& matrix) {
  Matrix rounded;
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) rounded[row][column] = (matrix[row][column] + 8) >> 4;
  }
  return rounded;
}

// From a product of two matrices of 256 = 1.0 to 64 = 1.0.
int64_t rounded_once(int64_t product) { return (product + 512) >> 10; }
// Rounding in two steps can differ from rounding in one: 384 gives 2 and then 1 here, but 0 in
// rounded_once. The two are not interchangeable.
int64_t rounded_twice(int64_t product) { return (((product + 128) >> 8) + 2) >> 2; }

/// The sensor matrix first, then the adjustment. A sensor matrix may hold anything, hence the wide sums.
ppl::ColourMatrix after_sensor_matrix(const std::array<int32_t, 9>& sensor_matrix, const Matrix& adjustment,
                                      int64_t (*to_64ths)(int64_t)) {
  ppl::ColourMatrix combined;
  for (int row = 0; row < 3; ++row) {
    for (int column = 0; column < 3; ++column) {
      int64_t sum = 0;
      for (int i = 0; i < 3; ++i) sum += int64_t{adjustment[row][i]} * sensor_matrix[3 * i + column];
      // The fields hold 16 bits, so a sum beyond them stops at the limit instead of wrapping to
      // the other sign.
      combined[row][column] = static_cast<int16_t>(std::clamp<int64_t>(to_64ths(sum), INT16_MIN, INT16_MAX));
    }
  }
  return combined;
}

}  // namespace

void ppl::update_colour_matrices(ppl_context& context) {
  // Contrast scales luma around the middle grey; saturation and hue scale and turn chroma.
  const int32_t luma_gain = 256 + (context.contrast_c >= 0 ? 2 * context.contrast_c : context.contrast_c);
  const int32_t cosine = (ppl_sin_degrees(90 - context.hue_degree) * context.nf88_sat) >> 8;
  const int32_t sine = (ppl_sin_degrees(context.hue_degree) * context.nf88_sat) >> 8;
  // Rows and columns are Y, Cb, Cr. The factor 16 lifts luma_gain from 256 = 1.0 to 4096 = 1.0,
  // the scale of the sines.
  const Matrix adjustment = {{{16 * luma_gain, 0, 0}, {0, cosine, -sine}, {0, sine, cosine}}};

  const Matrix adjusted_full = ppl_mat3_mul_q12(adjustment, ppl_rgb_to_ycbcr_full);
  const Matrix yuv_adjust_matrix = in_256ths(ppl_mat3_mul_q12(adjustment, ppl_rgb_to_ycbcr_studio));
  const Matrix yuv_full_adjust_matrix = in_256ths(adjusted_full);
  // RGB goes to full-range YCbCr, is adjusted there and comes back, so one matrix does all three
  // steps.
  const Matrix rgb_adjust_matrix = in_256ths(ppl_mat3_mul_q12(ppl_ycbcr_to_rgb_matrix, adjusted_full));
  context.yuv_matrix = after_sensor_matrix(context.sensor_matrix, yuv_adjust_matrix, rounded_once);
  context.yuv_full_matrix = after_sensor_matrix(context.sensor_matrix, yuv_full_adjust_matrix, rounded_once);
  context.rgb_matrix = after_sensor_matrix(context.sensor_matrix, rgb_adjust_matrix, rounded_twice);

  // Keeps 128 in place. With contrast_c = 64 luma_gain is 384 and the offset -16384, or -4096 in
  // 64ths, and 32 more make -4064; then (128 * 96 - 4064) >> 6 is 128 again.
  const int32_t offset = 128 * (256 - luma_gain);
  context.matrix_offset = ((offset + 2) >> 2) + 32;
}

void ppl_sensor_matrix(ppl_context* ctx, int32_t matrix[9]) { std::copy_n(ctx->sensor_matrix.data(), 9, matrix); }
uint8_t ppl_copy_sensor_matrix(ppl_context* ctx, const int32_t matrix[9]) {
  std::copy_n(matrix, 9, ctx->sensor_matrix.data());
  ppl::update_colour_matrices(*ctx);
  return 1;
}
void ppl_reset_sensor_matrix(ppl_context* ctx) { ppl_copy_sensor_matrix(ctx, ppl_default_sensor_matrix); }

int32_t ppl_nf88_sat(ppl_context* ctx) { return ctx->nf88_sat; }
int32_t ppl_hue_degree(ppl_context* ctx) { return ctx->hue_degree; }
uint8_t ppl_set_sat_hue(ppl_context* ctx, int32_t saturation, int32_t degrees) {
  // A refused saturation leaves the hue as it was, too.
  if (!ppl::is_within(saturation, 0, 512)) return 0;
  ctx->nf88_sat = saturation;
  ctx->hue_degree = normalised(degrees);
  ppl::update_colour_matrices(*ctx);
  return 1;
}
uint8_t ppl_set_sat(ppl_context* ctx, int32_t saturation) { return ppl_set_sat_hue(ctx, saturation, ctx->hue_degree); }
uint8_t ppl_set_hue(ppl_context* ctx, int32_t degrees) { return ppl_set_sat_hue(ctx, ctx->nf88_sat, degrees); }
void ppl_reset_sat_hue(ppl_context* ctx) { ppl_set_sat_hue(ctx, 256, 0); }
