/*
 * Getters, setters and resets for the windows that pick samples for the statistics. Windows of
 * differences are kept twice, as set and as in force, while windows of single samples have one
 * copy and are stored only if valid. The resets go through the setters, so they pass the same
 * checks as a caller's values.
 */
#include "context/setting.h"

using ppl::store;
using ppl::Window;

namespace {

// Equal bounds are valid and admit a single value: 7 to 7 admits 7.
bool is_colour_window(const Window& window) { return 0 <= window.min && window.min <= window.max && window.max <= 255; }

}  // namespace

// Windows for the difference of two samples. One that 16-bit sums cannot be compared with is stored, but not in force.
#define DIFFERENCE_WINDOW(name)                                                       \
  int32_t ppl_##name##_min(ppl_context* ctx) { return ctx->name.value.min; }          \
  int32_t ppl_##name##_max(ppl_context* ctx) { return ctx->name.value.max; }          \
  uint8_t ppl_set_##name##_min_max(ppl_context* ctx, int32_t min, int32_t max) {      \
    return min <= max && store(ctx->name, {min, max}, min >= -32767 && max <= 32766); \
  }

// Windows for single samples.
#define COLOUR_WINDOW(name)                                                      \
  int32_t ppl_##name##_min(ppl_context* ctx) { return ctx->name.min; }           \
  int32_t ppl_##name##_max(ppl_context* ctx) { return ctx->name.max; }           \
  uint8_t ppl_set_##name##_min_max(ppl_context* ctx, int32_t min, int32_t max) { \
    return is_colour_window({min, max}) && store(ctx->name, {min, max});         \
  }

// A window from -40000 to 10 is shown by the getters but does not come into force; one from 10 to
// -10 fails min <= max first and is not even stored.
DIFFERENCE_WINDOW(qual_BmGb)
DIFFERENCE_WINDOW(qual_GrmR)
DIFFERENCE_WINDOW(qual_BmGb_p_GrmR)
DIFFERENCE_WINDOW(qual_BmGb_m_GrmR)
COLOUR_WINDOW(qual_R)
COLOUR_WINDOW(qual_G)
COLOUR_WINDOW(qual_B)
COLOUR_WINDOW(qAE_RGB)

uint8_t ppl_set_qual_RGB_min_max(ppl_context* ctx, int32_t r_min, int32_t r_max, int32_t g_min, int32_t g_max,
                                 int32_t b_min, int32_t b_max) {
  // All three windows are checked before the first is stored, so a bad one for blue cannot leave
  // red and green changed.
  if (!is_colour_window({r_min, r_max}) || !is_colour_window({g_min, g_max}) || !is_colour_window({b_min, b_max}))
    return 0;
  ctx->qual_R = {r_min, r_max};
  ctx->qual_G = {g_min, g_max};
  ctx->qual_B = {b_min, b_max};
  return 1;
}

void ppl_reset_qual_min_max(ppl_context* ctx) {
  ppl_set_qual_BmGb_min_max(ctx, -25, 25);
  ppl_set_qual_GrmR_min_max(ctx, -25, 25);
  ppl_set_qual_BmGb_p_GrmR_min_max(ctx, -30, 30);
  ppl_set_qual_BmGb_m_GrmR_min_max(ctx, -30, 30);
  ppl_set_qual_RGB_min_max(ctx, 0, 255, 0, 255, 0, 255);
}

void ppl_reset_qAE_min_max(ppl_context* ctx) { ppl_set_qAE_RGB_min_max(ctx, 0, 255); }
