#pragma once

#include <cstdint>

/// The arithmetic of all pixels, written once for both paths.
///
/// A path is a type with the operations of its registers: `P3` (MMX with the integer SSE instructions) and `Sse2`. What
/// stands here turns them into numbers, so that a stage reads like the formula that it computes.
///
/// Everything is forced inline: no function compiled for one processor can be linked into the code for another.
#define PPL_ALWAYS_INLINE __attribute__((always_inline))
#define PPL_INLINE PPL_ALWAYS_INLINE inline

namespace ppl {

/// Signed 16-bit numbers, half as many as a register has bytes. They wrap.
template <class P>
struct Words {
  typename P::Register v;

  static constexpr int count = P::block / 2;

  static PPL_INLINE Words all(int value) { return {P::all16(static_cast<int16_t>(value))}; }
  /// A constant factor of which the compiler cannot see the value. From a known one it makes a row of shifts and sums,
  /// which take longer than the product.
  static PPL_INLINE Words factor(int value) {
    asm("" : "+r"(value));
    return all(value);
  }
  /// Numbers of two bytes each.
  static PPL_INLINE Words load(const void* from) { return {P::load(from)}; }
  PPL_INLINE void store(void* to) const { P::store(to, v); }

  friend PPL_INLINE Words operator+(Words a, Words b) { return {P::add16(a.v, b.v)}; }
  friend PPL_INLINE Words operator-(Words a, Words b) { return {P::sub16(a.v, b.v)}; }
  friend PPL_INLINE Words operator*(Words a, Words b) { return {P::mul16(a.v, b.v)}; }
  friend PPL_INLINE Words operator<<(Words a, int bits) { return {P::shl16(a.v, bits)}; }
  friend PPL_INLINE Words operator>>(Words a, int bits) { return {P::sra16(a.v, bits)}; }
  friend PPL_INLINE Words operator&(Words a, Words b) { return {P::both(a.v, b.v)}; }
  friend PPL_INLINE Words operator|(Words a, Words b) { return {P::either(a.v, b.v)}; }
  /// All bits of a number set where it holds.
  friend PPL_INLINE Words operator>(Words a, Words b) { return {P::gt16(a.v, b.v)}; }

  friend PPL_INLINE Words min(Words a, Words b) { return {P::min16(a.v, b.v)}; }
  friend PPL_INLINE Words max(Words a, Words b) { return {P::max16(a.v, b.v)}; }
  friend PPL_INLINE Words clamp(Words a, int low, int high) { return min(max(a, all(low)), all(high)); }
  friend PPL_INLINE Words abs(Words a) { return max(a, all(0) - a); }
  /// Limited to 16 bits.
  friend PPL_INLINE Words add_saturated(Words a, Words b) { return {P::add_saturated16(a.v, b.v)}; }
  /// For numbers that are meant as unsigned.
  friend PPL_INLINE Words shift_right_unsigned(Words a, int bits) { return {P::srl16(a.v, bits)}; }
  /// `a` where the mask is set, else `b`.
  friend PPL_INLINE Words select(Words mask, Words a, Words b) {
    return {P::either(P::both(mask.v, a.v), P::without(b.v, mask.v))};
  }
};

/// Unsigned bytes, a full register of them.
template <class P>
struct Bytes {
  typename P::Register v;

  static PPL_INLINE Bytes all(int value) { return {P::all8(static_cast<uint8_t>(value))}; }
  static PPL_INLINE Bytes load(const uint8_t* from) { return {P::load(from)}; }
  PPL_INLINE void store(uint8_t* to) const { P::store(to, v); }

  friend PPL_INLINE Bytes operator&(Bytes a, Bytes b) { return {P::both(a.v, b.v)}; }
  friend PPL_INLINE Bytes operator|(Bytes a, Bytes b) { return {P::either(a.v, b.v)}; }
  friend PPL_INLINE Bytes select(Bytes mask, Bytes a, Bytes b) {
    return {P::either(P::both(mask.v, a.v), P::without(b.v, mask.v))};
  }

  friend PPL_INLINE Bytes min(Bytes a, Bytes b) { return {P::min8(a.v, b.v)}; }
  friend PPL_INLINE Bytes max(Bytes a, Bytes b) { return {P::max8(a.v, b.v)}; }
  /// (a + b + 1) >> 1
  friend PPL_INLINE Bytes average(Bytes a, Bytes b) { return {P::average8(a.v, b.v)}; }
  friend PPL_INLINE Bytes add_saturated(Bytes a, Bytes b) { return {P::add_saturated8(a.v, b.v)}; }
  friend PPL_INLINE Bytes sub_saturated(Bytes a, Bytes b) { return {P::sub_saturated8(a.v, b.v)}; }
  friend PPL_INLINE Bytes distance(Bytes a, Bytes b) { return sub_saturated(a, b) | sub_saturated(b, a); }
  /// All bits of a byte set where it holds.
  friend PPL_INLINE Bytes operator==(Bytes a, Bytes b) { return {P::eq8(a.v, b.v)}; }
  friend PPL_INLINE Bytes operator<=(Bytes a, Bytes b) { return sub_saturated(a, b) == all(0); }

  /// The bytes at even and at odd places, as numbers. `join` puts them back in order; it needs numbers from 0 to 255.
  friend PPL_INLINE Words<P> even(Bytes a) { return {P::both(a.v, P::all16(0x00ff))}; }
  friend PPL_INLINE Words<P> odd(Bytes a) { return {P::srl16(a.v, 8)}; }

  /// a0 b0 a1 b1 ... of the first and of the second half.
  friend PPL_INLINE Bytes interleave_low(Bytes a, Bytes b) { return {P::interleave_low8(a.v, b.v)}; }
  friend PPL_INLINE Bytes interleave_high(Bytes a, Bytes b) { return {P::interleave_high8(a.v, b.v)}; }
  /// The same with two bytes at a time.
  friend PPL_INLINE Bytes interleave_pairs_low(Bytes a, Bytes b) { return {P::interleave_low16(a.v, b.v)}; }
  friend PPL_INLINE Bytes interleave_pairs_high(Bytes a, Bytes b) { return {P::interleave_high16(a.v, b.v)}; }

  /// The last pair of bytes first.
  friend PPL_INLINE Bytes reverse_pairs(Bytes a) { return {P::reverse16(a.v)}; }
  friend PPL_INLINE Bytes reverse(Bytes a) {
    const Bytes pairs = reverse_pairs(a);
    return {P::either(P::shl16(pairs.v, 8), P::srl16(pairs.v, 8))};
  }
};

template <class P>
PPL_INLINE Bytes<P> join(Words<P> even, Words<P> odd) {
  return {P::either(even.v, P::shl16(odd.v, 8))};
}

/// The same for any numbers, which are limited to 0 to 255.
template <class P>
PPL_INLINE Bytes<P> join_limited(Words<P> even, Words<P> odd) {
  return {P::interleave_low8(P::pack_unsigned16(even.v, even.v), P::pack_unsigned16(odd.v, odd.v))};
}

/// The numbers of both as bytes, one after the other, limited to 0 to 255.
template <class P>
PPL_INLINE Bytes<P> pack(Words<P> first, Words<P> second) {
  return {P::pack_unsigned16(first.v, second.v)};
}

/// Even bytes of both, one after the other: every second byte of a row that is twice as long.
template <class P>
PPL_INLINE Bytes<P> every_second(Bytes<P> first, Bytes<P> second) {
  return pack(even(first), even(second));
}

/// Of every four bytes the first two, from both, one after the other.
template <class P>
PPL_INLINE Bytes<P> first_pairs(Bytes<P> first, Bytes<P> second) {
  return {P::pack_signed32(P::sra32(P::shl32(first.v, 16), 16), P::sra32(P::shl32(second.v, 16), 16))};
}

/// The same with the last two.
template <class P>
PPL_INLINE Bytes<P> last_pairs(Bytes<P> first, Bytes<P> second) {
  return {P::pack_signed32(P::sra32(first.v, 16), P::sra32(second.v, 16))};
}

/// The sum of all numbers.
template <class P>
PPL_INLINE int32_t sum(Words<P> a) {
  return P::sum32(P::multiply_add16(a.v, P::all16(1)));
}

/// The same, faster, for numbers from 0 to 255.
template <class P>
PPL_INLINE uint32_t sum_of_bytes(Words<P> a) {
  return static_cast<uint32_t>(P::sum8(a.v));
}

/// Sums of products of 16-bit numbers, exact in 32 bits. They are kept in two registers and come back as numbers
/// limited to 16 bits.
template <class P>
struct Sums {
  typename P::Register low;
  typename P::Register high;

  friend PPL_INLINE Sums operator+(Sums a, Sums b) { return {P::add32(a.low, b.low), P::add32(a.high, b.high)}; }
  friend PPL_INLINE Words<P> narrow(Sums a, int shift) {
    return {P::pack_signed32(P::sra32(a.low, shift), P::sra32(a.high, shift))};
  }
};

/// Two numbers side by side, as `products` wants them.
template <class P>
struct Pairs {
  typename P::Register low;
  typename P::Register high;
};

template <class P>
PPL_INLINE Pairs<P> pair(Words<P> a, Words<P> b) {
  return {P::interleave_low16(a.v, b.v), P::interleave_high16(a.v, b.v)};
}

/// The same two factors for every pair.
template <class P>
struct Factors {
  typename P::Register v;

  static PPL_INLINE Factors all(int first, int second) {
    return {P::all32(
        static_cast<int32_t>((static_cast<uint32_t>(second) << 16) | (static_cast<uint32_t>(first) & 0xffff)))};
  }
};

/// first * a + second * b
template <class P>
PPL_INLINE Sums<P> products(Pairs<P> pairs, Factors<P> factors) {
  return {P::multiply_add16(pairs.low, factors.v), P::multiply_add16(pairs.high, factors.v)};
}

}  // namespace ppl
