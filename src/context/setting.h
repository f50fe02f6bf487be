#pragma once

#include <algorithm>
#include <cstdint>
#include <initializer_list>

#include "context/context.h"

namespace ppl {

inline bool is_within(int32_t value, int32_t least, int32_t most) { return least <= value && value <= most; }

/// For setters that take every value.
template <class T>
uint8_t store(T& control, T value) {
  control = value;
  return 1;
}

/// The getter shows a value that frames cannot use, too.
template <class T>
uint8_t store(Setting<T>& setting, T value, bool usable) {
  setting.value = value;
  if (usable) setting.in_force = value;
  return usable;
}

struct NewValue {
  Setting<int32_t>& setting;
  int32_t value;
};

/// Values that are set together come into force together: all of them or none.
inline uint8_t store(std::initializer_list<NewValue> values, int32_t least, int32_t most) {
  const bool usable =
      std::all_of(values.begin(), values.end(), [=](const NewValue& v) { return is_within(v.value, least, most); });
  for (const NewValue& v : values) store(v.setting, v.value, usable);
  return usable;
}

}  // namespace ppl
