#pragma once

#include <cstdint>

/// The same numbers from the same seed on every platform, which the standard distributions do not promise.
class Random {
 public:
  explicit Random(uint64_t seed) : state_(seed) {}

  uint64_t next() {
    uint64_t z = state_ += 0x9e3779b97f4a7c15;
    z = (z ^ (z >> 30)) * 0xbf58476d1ce4e5b9;
    z = (z ^ (z >> 27)) * 0x94d049bb133111eb;
    return z ^ (z >> 31);
  }

  /// Both bounds can come up.
  int between(int min, int max) {
    return static_cast<int>(min + static_cast<int64_t>(next() % static_cast<uint64_t>(int64_t{max} - min + 1)));
  }

  bool one_in(int n) { return between(1, n) == 1; }

  uint8_t byte() { return static_cast<uint8_t>(next()); }

 private:
  uint64_t state_;
};
