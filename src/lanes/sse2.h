/*
 * Offers the operations of P3 on 16-byte registers, so that a template switches paths by its
 * parameter P alone. Most functions are one instruction, but several SSE2 instructions treat the
 * register as two separate halves of 8 bytes. That is why reverse16, store_sixes, sum32 and sum8
 * need additional steps to bring the halves together. No state is kept between calls.
 */
#pragma once

#include <emmintrin.h>

#include <cstdint>

#include "lanes/lanes.h"

namespace ppl {

/// Registers of 16 bytes.
struct Sse2 {
  using Register = __m128i;
  // Workspace::for_path demands that two blocks fit into row_margin; 2 * 16 = 32 just does, so a
  // wider register would need wider margins.
  static constexpr int block = 16;  ///< columns in a register
  /// What callers see of the path: columns in the border of the median filter and of quality 14, in the grid of the
  /// statistics, and in the moving block of the raw samples.
  static constexpr int visible_block = 16;

  // Unaligned, because even in an aligned row some reads start between boundaries, such as the
  // neighbours at `from + x + unit` in double_row.
  static PPL_INLINE Register load(const void* from) { return _mm_loadu_si128(static_cast<const __m128i*>(from)); }
  static PPL_INLINE void store(void* to, Register v) { _mm_storeu_si128(static_cast<__m128i*>(to), v); }

  static PPL_INLINE Register all8(uint8_t x) { return _mm_set1_epi8(static_cast<char>(x)); }
  static PPL_INLINE Register all16(int16_t x) { return _mm_set1_epi16(x); }
  static PPL_INLINE Register all32(int32_t x) { return _mm_set1_epi32(x); }

  static PPL_INLINE Register both(Register a, Register b) { return _mm_and_si128(a, b); }
  static PPL_INLINE Register either(Register a, Register b) { return _mm_or_si128(a, b); }
  static PPL_INLINE Register without(Register a, Register b) { return _mm_andnot_si128(b, a); }

  static PPL_INLINE Register average8(Register a, Register b) { return _mm_avg_epu8(a, b); }
  static PPL_INLINE Register min8(Register a, Register b) { return _mm_min_epu8(a, b); }
  static PPL_INLINE Register max8(Register a, Register b) { return _mm_max_epu8(a, b); }
  static PPL_INLINE Register add_saturated8(Register a, Register b) { return _mm_adds_epu8(a, b); }
  static PPL_INLINE Register sub_saturated8(Register a, Register b) { return _mm_subs_epu8(a, b); }
  static PPL_INLINE Register eq8(Register a, Register b) { return _mm_cmpeq_epi8(a, b); }

  static PPL_INLINE Register add16(Register a, Register b) { return _mm_add_epi16(a, b); }
  static PPL_INLINE Register sub16(Register a, Register b) { return _mm_sub_epi16(a, b); }
  static PPL_INLINE Register mul16(Register a, Register b) { return _mm_mullo_epi16(a, b); }
  // Compares signed lanes, unlike min8: 0x8000 counts as -32768 and is less than 0.
  static PPL_INLINE Register min16(Register a, Register b) { return _mm_min_epi16(a, b); }
  static PPL_INLINE Register max16(Register a, Register b) { return _mm_max_epi16(a, b); }
  // Clamps where add16 wraps: 30000 + 10000 gives 32767 here and -25536 there.
  static PPL_INLINE Register add_saturated16(Register a, Register b) { return _mm_adds_epi16(a, b); }
  static PPL_INLINE Register gt16(Register a, Register b) { return _mm_cmpgt_epi16(a, b); }
  static PPL_INLINE Register shl16(Register a, int bits) { return _mm_slli_epi16(a, bits); }
  static PPL_INLINE Register sra16(Register a, int bits) { return _mm_srai_epi16(a, bits); }
  static PPL_INLINE Register srl16(Register a, int bits) { return _mm_srli_epi16(a, bits); }

  // Multiplies signed lanes and adds neighbouring products into 32 bits: (1, 2) and (3, 4) give 1
  // * 3 + 2 * 4 = 11.
  static PPL_INLINE Register multiply_add16(Register a, Register b) { return _mm_madd_epi16(a, b); }
  static PPL_INLINE Register add32(Register a, Register b) { return _mm_add_epi32(a, b); }
  static PPL_INLINE Register shl32(Register a, int bits) { return _mm_slli_epi32(a, bits); }
  static PPL_INLINE Register sra32(Register a, int bits) { return _mm_srai_epi32(a, bits); }
  // Shifts each half on its own; no bits pass from the upper half into the lower one.
  static PPL_INLINE Register srl64(Register a, int bits) { return _mm_srli_epi64(a, bits); }

  static PPL_INLINE Register pack_unsigned16(Register a, Register b) { return _mm_packus_epi16(a, b); }
  static PPL_INLINE Register pack_signed32(Register a, Register b) { return _mm_packs_epi32(a, b); }
  // The byte of `a` comes first in each pair: a0 b0 a1 b1. pack_uyvy gets its order merely by
  // exchanging the arguments.
  static PPL_INLINE Register interleave_low8(Register a, Register b) { return _mm_unpacklo_epi8(a, b); }
  static PPL_INLINE Register interleave_high8(Register a, Register b) { return _mm_unpackhi_epi8(a, b); }
  static PPL_INLINE Register interleave_low16(Register a, Register b) { return _mm_unpacklo_epi16(a, b); }
  static PPL_INLINE Register interleave_high16(Register a, Register b) { return _mm_unpackhi_epi16(a, b); }

  static PPL_INLINE Register reverse16(Register a) {
    const int backwards = _MM_SHUFFLE(0, 1, 2, 3);
    // The inner shuffles reverse four lanes within each half, and the outer one exchanges the
    // halves: 0 1 2 3 4 5 6 7 becomes 3 2 1 0 7 6 5 4, then 7 6 5 4 3 2 1 0.
    return _mm_shuffle_epi32(_mm_shufflehi_epi16(_mm_shufflelo_epi16(a, backwards), backwards),
                             _MM_SHUFFLE(1, 0, 3, 2));
  }
  static PPL_INLINE void store_sixes(uint8_t* to, Register v) {
    _mm_storel_epi64(reinterpret_cast<__m128i*>(to), v);
    // Has to come second: it overwrites the two surplus bytes that the first store left at to + 6.
    // Its own surplus lands at to + 12 and to + 13, which is why pack_rgb24 asks write_exactly for
    // a spill of 2.
    _mm_storel_epi64(reinterpret_cast<__m128i*>(to + 6), _mm_unpackhi_epi64(v, v));
  }
  static PPL_INLINE int sum32(Register a) {
    // Lanes 1 2 3 4 become 4 6 3 4 here; adding the second lane to the first then gives 10.
    const Register halves = _mm_add_epi32(a, _mm_srli_si128(a, 8));
    return _mm_cvtsi128_si32(_mm_add_epi32(halves, _mm_srli_si128(halves, 4)));
  }
  static PPL_INLINE int sum8(Register a) {
    // Leaves one sum in each half, at most 2040, so the total is at most 4080.
    const Register halves = _mm_sad_epu8(a, _mm_setzero_si128());
    return _mm_cvtsi128_si32(_mm_add_epi32(halves, _mm_srli_si128(halves, 8)));
  }

  // The XMM registers are separate from those of the floating-point unit, so there is nothing to
  // release; templates call it for either path.
  static PPL_INLINE void finish() {}
};

}  // namespace ppl
