/*
 * Builds, replaces and hands out the tone tables of a context: contrast, gamma for RGB and for
 * YUV, and dekneel. Contrast and gamma are composed into one lookup for RGB and one for YUV, so a
 * setter that changes either ends by composing them again, which also updates the correction. The
 * sets of gamma curves are shared by all contexts, and a context holds a copy of the curve it has
 * chosen. New curves therefore reach it with its next ppl_set_gamma.
 */
#include <algorithm>
#include <cstring>
#include <numeric>

#include "context/colour.h"
#include "context/correction.h"
#include "context/gamma_curves.h"
#include "context/setting.h"

namespace {

using ppl::ToneTable;

struct Point {
  int32_t x;
  // Wider than x because a caller's height may be any 32-bit number, and 255 minus the lowest of
  // them does not fit 32 bits.
  int64_t y;
};

/// Straight lines from point to point; the first lies at x = 0, the last at 255. Slopes are cut to 1/4096, and of the
/// heights only the low 8 bits remain.
ToneTable ppl_build_piecewise_linear_table(std::initializer_list<Point> points) {
  ToneTable table;
  int32_t x = 0;
  // Needs points whose x rises strictly, since the distance between two neighbours is a divisor.
  for (const Point* to = points.begin() + 1; to != points.end(); ++to) {
    const Point& from = to[-1];
    const int32_t columns = to->x - from.x;
    // A slope that is steeper by 256 gives the same bytes. What is left without such slopes fits 32 bits, while 32-bit
    // compilers call a function for a quotient of 64 bits, which a kernel lacks.
    const int64_t whole_rise = to->y - from.y;
    // Example: a rise of 30000 over 100 columns is 117 * 256 + 48. 117 % 100 leaves 17, so the
    // rise becomes 17 * 256 + 48 = 4400. The slope is then 44 instead of 300, which differs by 256
    // and gives the same low bytes.
    const int32_t rise =
        static_cast<int32_t>(whole_rise / 256) % columns * 256 + static_cast<int32_t>(whole_rise % 256);
    const int32_t slope = rise * 4096 / columns;
    // x runs on from one line to the next, so a shared point is written by the line that ends
    // there. From (64, 0) to (191, 255) the slope is 255 * 4096 / 127 = 8224, and x = 128 gives 64
    // * 8224 >> 12 = 128.
    for (; x <= to->x; ++x) table[x] = static_cast<uint8_t>(((x - from.x) * slope >> 12) + from.y);
  }
  return table;
}

/// To be called after every change of the contrast table or a gamma table.
void ppl_compose_contrast_gamma(ppl_context& ctx) {
  for (int i = 0; i < 256; ++i) {
    // Contrast comes first: its result is the index into the gamma table.
    ctx.rgb_contrast_gamma_table[i] = ctx.rgb_gamma_table[ctx.contrast_table[i]];
    ctx.yuv_contrast_gamma_table[i] = ctx.yuv_gamma_table[ctx.contrast_table[i]];
  }
  ppl::update_correction(ctx);
}

// The caller's memory may be a table of the library itself.
template <class Table>
void copy_in(Table& table, const uint8_t* source) {
  // The size is that of the library's table, so the caller's buffer has to hold as many bytes.
  std::memmove(&table, source, sizeof table);
}
template <class Table>
uint8_t copy_out(const Table& table, uint8_t* destination) {
  std::memmove(destination, &table, sizeof table);
  return 1;
}

uint8_t copy_gamma_table_in(ppl_context& ctx, ToneTable& table, const uint8_t* source) {
  copy_in(table, source);
  // A table from the caller has no known exponent, so 0 is reported for it. The gamma setting
  // keeps its last value.
  ctx.nf20_12_gamma = 0;
  ppl_compose_contrast_gamma(ctx);
  return 1;
}

uint8_t copy_gamma_curves_in(ppl::GammaCurves& curves, const uint8_t* source) {
  copy_in(curves, source);
  return 1;
}

/// Reports a refusal although it copies. Callers may rely on it.
uint8_t copy_dekneel_table_in(ToneTable& table, const uint8_t* source) {
  copy_in(table, source);
  return 0;
}

}  // namespace

const uint8_t* ppl_contrast_table(ppl_context* ctx) { return ctx->contrast_table.data(); }
uint8_t ppl_copy_contrast_table(ppl_context* ctx, const uint8_t* table) {
  copy_in(ctx->contrast_table, table);
  ppl_compose_contrast_gamma(*ctx);
  return 1;
}
uint8_t ppl_set_contrast_xy(ppl_context* ctx, int32_t x, int32_t y) {
  // With x at most 127 the opposite point lies at 128 or above, so the middle line is at least one
  // column wide. The height is not limited.
  if (!ppl::is_within(x, 0, 127)) return 0;
  const Point knee = {x, y};
  const Point opposite = {255 - knee.x, 255 - knee.y};
  // At x = 0 the outer lines would have no width and lead to a division by zero, so the middle
  // line covers the whole table.
  ctx->contrast_table = x == 0 ? ppl_build_piecewise_linear_table({knee, opposite})
                               : ppl_build_piecewise_linear_table({{0, 0}, knee, opposite, {255, 255}});
  ppl_compose_contrast_gamma(*ctx);
  return 1;
}
uint8_t ppl_set_contrast_c(ppl_context* ctx, int32_t contrast, int32_t* x, int32_t* y) {
  if (!ppl::is_within(contrast, -127, 127)) return 0;
  // One of the two is always 0. Contrast 30 puts the knee at (30, 0) and makes the middle steeper;
  // -30 puts it at (0, 30), with the opposite point at (255, 225), and makes it flatter.
  const int32_t knee_x = std::max(contrast, 0);
  const int32_t knee_y = std::max(-contrast, 0);
  if (x) *x = knee_x;
  if (y) *y = knee_y;
  // Stored before the matrices are updated, as they are given nothing but the context.
  ctx->contrast_c = contrast;
  ppl::update_colour_matrices(*ctx);
  return ppl_set_contrast_xy(ctx, knee_x, knee_y);
}
void ppl_reset_contrast(ppl_context* ctx) { ppl_set_contrast_c(ctx, 0, nullptr, nullptr); }

uint8_t ppl_set_gamma(ppl_context* ctx, int32_t setting) {
  if (!ppl::is_within(setting, -32, 32)) return 0;
  // Settings -32 to 32 select curves 0 to 64; setting 0 is curve 32.
  const int curve = setting + 32;
  ctx->rgb_gamma_table = ppl::ppl_gamma_tables65x256[curve];
  ctx->yuv_gamma_table = ppl::ppl_gamma_tables65x256_16_235[curve];
  ctx->nf20_12_gamma = ppl::ppl_gamma_exponents[curve];
  ctx->gamma_setting = setting;
  ppl_compose_contrast_gamma(*ctx);
  return 1;
}
void ppl_reset_gamma(ppl_context* ctx) { ppl_set_gamma(ctx, 0); }
// Each pointer may be null. The limits have to match the check in ppl_set_gamma.
int32_t ppl_nf20_12_gamma(ppl_context* ctx, int32_t* setting, int32_t* min, int32_t* max) {
  if (setting) *setting = ctx->gamma_setting;
  if (min) *min = -32;
  if (max) *max = 32;
  return ctx->nf20_12_gamma;
}

const uint8_t* ppl_rgb_gamma_table(ppl_context* ctx) { return ctx->rgb_gamma_table.data(); }
const uint8_t* ppl_yuv_gamma_table(ppl_context* ctx) { return ctx->yuv_gamma_table.data(); }
uint8_t ppl_copy_rgb_gamma_table(ppl_context* ctx, const uint8_t* table) {
  return copy_gamma_table_in(*ctx, ctx->rgb_gamma_table, table);
}
uint8_t ppl_copy_yuv_gamma_table(ppl_context* ctx, const uint8_t* table) {
  return copy_gamma_table_in(*ctx, ctx->yuv_gamma_table, table);
}
uint8_t ppl_get_rgb_gamma_table(ppl_context* ctx, uint8_t* table) { return copy_out(ctx->rgb_gamma_table, table); }
uint8_t ppl_get_yuv_gamma_table(ppl_context* ctx, uint8_t* table) { return copy_out(ctx->yuv_gamma_table, table); }
const uint8_t* ppl_rgb_contrast_gamma_table(ppl_context* ctx) { return ctx->rgb_contrast_gamma_table.data(); }
const uint8_t* ppl_yuv_contrast_gamma_table(ppl_context* ctx) { return ctx->yuv_contrast_gamma_table.data(); }

uint8_t ppl_copy_gamma_tables65x256(ppl_context*, const uint8_t* tables) {
  return copy_gamma_curves_in(ppl::ppl_gamma_tables65x256, tables);
}
uint8_t ppl_copy_gamma_tables65x256_16_235(ppl_context*, const uint8_t* tables) {
  return copy_gamma_curves_in(ppl::ppl_gamma_tables65x256_16_235, tables);
}
uint8_t ppl_get_gamma_tables65x256(ppl_context*, uint8_t* tables) {
  return copy_out(ppl::ppl_gamma_tables65x256, tables);
}
uint8_t ppl_get_gamma_tables65x256_16_235(ppl_context*, uint8_t* tables) {
  return copy_out(ppl::ppl_gamma_tables65x256_16_235, tables);
}

const uint8_t* ppl_r_dekneel_table(ppl_context* ctx) { return ctx->r_dekneel_table.data(); }
const uint8_t* ppl_g_dekneel_table(ppl_context* ctx) { return ctx->g_dekneel_table.data(); }
const uint8_t* ppl_b_dekneel_table(ppl_context* ctx) { return ctx->b_dekneel_table.data(); }
// Dekneel tables are no part of the composed lookups, so nothing has to be composed after a
// change.
uint8_t ppl_copy_r_dekneel_table(ppl_context* ctx, const uint8_t* table) {
  return copy_dekneel_table_in(ctx->r_dekneel_table, table);
}
uint8_t ppl_copy_g_dekneel_table(ppl_context* ctx, const uint8_t* table) {
  return copy_dekneel_table_in(ctx->g_dekneel_table, table);
}
uint8_t ppl_copy_b_dekneel_table(ppl_context* ctx, const uint8_t* table) {
  return copy_dekneel_table_in(ctx->b_dekneel_table, table);
}
void ppl_reset_rgb_dekneel_table(ppl_context* ctx) {
  // Every byte maps to itself afterwards.
  for (ToneTable* table : {&ctx->r_dekneel_table, &ctx->g_dekneel_table, &ctx->b_dekneel_table})
    std::iota(table->begin(), table->end(), uint8_t{0});
}
