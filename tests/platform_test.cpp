/*
 * Checks how feature bits follow from a processor's description, and that floating-point state
 * survives the library's use of it. The first test puts invented descriptions into the shared
 * `described`, which `read_described` then serves to the detection one leaf at a time. The other
 * tests look at the real registers, or do x87 arithmetic right after a conversion.
 */
#include <gtest/gtest.h>
#include <xmmintrin.h>

#include <cstring>
#include <functional>
#include <string_view>
#include <utility>

#include "platform/floating_point_state.h"
#include "platform/processor.h"

namespace {

using namespace ppl;

/// A processor that has the leaves 1 and 0x80000001.
struct Description {
  std::string_view vendor;
  uint32_t standard, extended;
} described;

CpuidLeaf read_described(uint32_t leaf) {
  CpuidLeaf result = {};
  if (leaf == 0) {
    // Leaf 0 spreads the vendor's name over ebx, edx and ecx in that order: "Auth", "enti",
    // "cAMD". A vendor here therefore needs at least 12 characters.
    std::memcpy(&result.ebx, &described.vendor[0], 4);
    std::memcpy(&result.edx, &described.vendor[4], 4);
    std::memcpy(&result.ecx, &described.vendor[8], 4);
  }
  if (leaf == 1) result.edx = described.standard;
  if (leaf == 0x80000001) result.edx = described.extended;
  return result;
}

TEST(Processor, FeaturesFollowFromItsDescription) {
  const uint32_t everything = ~0u;
  const uint32_t extended_mmx = 1u << 22, mmx = 1u << 23, sse = 1u << 25, sse2 = 1u << 26;
  const struct {
    const char* name;
    Description description;
    uint32_t features;
  } cases[] = {
      {"nothing", {"AnotherMaker", 0, 0}, cpu_detected},
      {"SSE", {"AnotherMaker", mmx | sse, 0}, cpu_detected | cpu_p3_path | sse},
      {"SSE2", {"AnotherMaker", mmx | sse | sse2, 0}, cpu_detected | cpu_p3_path | sse | sse2},
      // Only one vendor's extensions of MMX are those that the P3 path needs.
      {"MMX", {"AnotherMaker", mmx, everything}, cpu_detected},
      {"extended MMX", {"AuthenticAMD", mmx, extended_mmx}, cpu_detected | cpu_p3_path | extended_mmx},
  };
  for (const auto& c : cases) {
    described = c.description;
    EXPECT_EQ(ppl_detect_cpu_features(read_described), c.features) << c.name;
  }
  EXPECT_EQ(processor_has_sse2(), __builtin_cpu_supports("sse2") != 0);
}

TEST(FloatingPointState, SurvivesWhatHappensInBetween) {
  KFLOATING_SAVE state;
  const unsigned rounding_mode = _mm_getcsr();
  ASSERT_TRUE(KeSaveFloatingPointState(state));
  // Flips both rounding bits, so the register differs from the saved value whatever mode was set
  // before.
  _mm_setcsr(rounding_mode ^ 0x6000);
  asm volatile("fldz\n\tfldz");  // a caller finds the x87 stack as it was, too
  KeRestoreFloatingPointState(state);
  EXPECT_EQ(_mm_getcsr(), rounding_mode);
  uint16_t status;
  asm volatile("fnstsw %0" : "=m"(status));
  // These bits are the top of the x87 stack. The two pushes move it from 0 to 6, so without the
  // restore this would read 0x3000.
  EXPECT_EQ(status & 0x3800, 0);
}

/// The P3 path uses MMX registers, which are also those of the floating-point unit. While they are in use, its sums are
/// no numbers.
TEST(FloatingPointState, IsThereAgainAfterEachConversion) {
  alignas(16) uint8_t frame[2 * 32 * 16] = {}, picture[4 * 32 * 16], work[4 * 32 * 16];
  ppl_context* const context = ppl_init();
  ppl_set_P3_only(context, 1);
  const std::pair<const char*, std::function<uint8_t()>> conversions[] = {
      {"raw", [&] { return ppl_process_blrtoi420(context, frame, picture, 32, 16, 32); }},
      {"raw, in a quality that the format lacks",
       [&] {
         ppl_set_quality(context, 14);
         return ppl_process_blrtorgb24(context, frame, picture, 32, 16, 32);
       }},
      {"YUV", [&] { return ppl_process_yuyvtoi420(context, frame, picture, 32, 16, 32, 16); }},
      {"scaled",
       [&] { return ppl_process_blrtoi420_scaling_stride(context, frame, 32, 16, 32, picture, 40, 20, work); }},
  };
  for (const auto& [name, convert] : conversions) {
    EXPECT_TRUE(convert());
    // Volatile keeps the sum from being folded at compile time, so the x87 unit has to calculate
    // it.
    volatile long double half = 0.5;
    EXPECT_EQ(half + half, 1) << name;
    // Empties the registers after the check, so that one failed conversion does not spoil the next
    // case.
    _mm_empty();
  }
  ppl_free(context);
}

}  // namespace
