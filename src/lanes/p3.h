/*
 * Wraps 64-bit MMX registers in static functions with the same names as those of Sse2, so that row
 * templates such as pack_yuyv or double_row compile for either path P. A Register doesn't know its
 * lanes; the number in a function's name says how that function divides the bits. The only shared
 * state is the MMX registers themselves, so work on this path has to end with finish(), as
 * ppl_scale_plane_bilinear does after its last row.
 */
#pragma once

#include <mmintrin.h>
#include <xmmintrin.h>

#include <cstdint>
#include <cstring>

#include "lanes/lanes.h"

namespace ppl {

/// Registers of 8 bytes: MMX with the integer instructions that came with SSE.
struct P3 {
  using Register = __m64;
  static constexpr int block = 8;          ///< columns in a register
  static constexpr int visible_block = 8;  ///< see Sse2

  // Copying the bytes asks for no alignment, which readers at odd offsets need, such as double_row
  // at `from + x - unit`.
  static PPL_INLINE Register load(const void* from) {
    Register v;
    std::memcpy(&v, from, sizeof v);
    return v;
  }
  static PPL_INLINE void store(void* to, Register v) { std::memcpy(to, &v, sizeof v); }

  static PPL_INLINE Register all8(uint8_t x) { return _mm_set1_pi8(static_cast<char>(x)); }
  static PPL_INLINE Register all16(int16_t x) { return _mm_set1_pi16(x); }
  static PPL_INLINE Register all32(int32_t x) { return _mm_set1_pi32(x); }

  static PPL_INLINE Register both(Register a, Register b) { return _mm_and_si64(a, b); }
  static PPL_INLINE Register either(Register a, Register b) { return _mm_or_si64(a, b); }
  // Gives a & ~b. The intrinsic inverts its first operand, hence the exchange: 0xff without 0x0f
  // is 0xf0.
  static PPL_INLINE Register without(Register a, Register b) { return _mm_andnot_si64(b, a); }

  // Rounds halves up: the average of 1 and 2 is 2.
  static PPL_INLINE Register average8(Register a, Register b) { return _mm_avg_pu8(a, b); }
  static PPL_INLINE Register min8(Register a, Register b) { return _mm_min_pu8(a, b); }
  static PPL_INLINE Register max8(Register a, Register b) { return _mm_max_pu8(a, b); }
  static PPL_INLINE Register add_saturated8(Register a, Register b) { return _mm_adds_pu8(a, b); }
  static PPL_INLINE Register sub_saturated8(Register a, Register b) { return _mm_subs_pu8(a, b); }
  static PPL_INLINE Register eq8(Register a, Register b) { return _mm_cmpeq_pi8(a, b); }

  static PPL_INLINE Register add16(Register a, Register b) { return _mm_add_pi16(a, b); }
  static PPL_INLINE Register sub16(Register a, Register b) { return _mm_sub_pi16(a, b); }
  // Keeps the low 16 bits of each product. 255 * 256 = 65280 is negative as int16_t, but srl16 by
  // 8 still turns it into 255, where sra16 would give -1.
  static PPL_INLINE Register mul16(Register a, Register b) { return _mm_mullo_pi16(a, b); }
  static PPL_INLINE Register min16(Register a, Register b) { return _mm_min_pi16(a, b); }
  static PPL_INLINE Register max16(Register a, Register b) { return _mm_max_pi16(a, b); }
  static PPL_INLINE Register add_saturated16(Register a, Register b) { return _mm_adds_pi16(a, b); }
  static PPL_INLINE Register gt16(Register a, Register b) { return _mm_cmpgt_pi16(a, b); }
  static PPL_INLINE Register shl16(Register a, int bits) { return _mm_slli_pi16(a, bits); }
  static PPL_INLINE Register sra16(Register a, int bits) { return _mm_srai_pi16(a, bits); }
  static PPL_INLINE Register srl16(Register a, int bits) { return _mm_srli_pi16(a, bits); }

  static PPL_INLINE Register multiply_add16(Register a, Register b) { return _mm_madd_pi16(a, b); }
  static PPL_INLINE Register add32(Register a, Register b) { return _mm_add_pi32(a, b); }
  static PPL_INLINE Register shl32(Register a, int bits) { return _mm_slli_pi32(a, bits); }
  static PPL_INLINE Register sra32(Register a, int bits) { return _mm_srai_pi32(a, bits); }
  // Shifts the register as one number, so bits move across all lanes.
  static PPL_INLINE Register srl64(Register a, int bits) { return _mm_srli_si64(a, bits); }

  // Reads the lanes as signed and clamps them to 0..255: 300 becomes 255, and 0xffff, being -1,
  // becomes 0. The results of `a` fill the lower half.
  static PPL_INLINE Register pack_unsigned16(Register a, Register b) { return _mm_packs_pu16(a, b); }
  static PPL_INLINE Register pack_signed32(Register a, Register b) { return _mm_packs_pi32(a, b); }
  static PPL_INLINE Register interleave_low8(Register a, Register b) { return _mm_unpacklo_pi8(a, b); }
  static PPL_INLINE Register interleave_high8(Register a, Register b) { return _mm_unpackhi_pi8(a, b); }
  static PPL_INLINE Register interleave_low16(Register a, Register b) { return _mm_unpacklo_pi16(a, b); }
  static PPL_INLINE Register interleave_high16(Register a, Register b) { return _mm_unpackhi_pi16(a, b); }

  static PPL_INLINE Register reverse16(Register a) { return _mm_shuffle_pi16(a, _MM_SHUFFLE(0, 1, 2, 3)); }
  /// The first six of every eight bytes, without gaps. It touches two bytes behind them.
  static PPL_INLINE void store_sixes(uint8_t* to, Register v) { store(to, v); }
  // The shift lays the upper lane over the lower one, and only the low 32 bits of the sum are
  // returned.
  static PPL_INLINE int sum32(Register a) { return _mm_cvtsi64_si32(_mm_add_pi32(a, _mm_srli_si64(a, 32))); }
  // The absolute differences from zero are the bytes themselves, added up by one instruction to at
  // most 8 * 255 = 2040.
  static PPL_INLINE int sum8(Register a) { return _mm_cvtsi64_si32(_mm_sad_pu8(a, _mm_setzero_si64())); }

  /// MMX shares its registers with the floating-point unit, which finds them empty again after this.
  static PPL_INLINE void finish() { _mm_empty(); }
};

}  // namespace ppl
