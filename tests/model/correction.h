#pragma once

#include <cstdint>

#include "model/plane.h"
#include "model/settings.h"

namespace model {

/// The raw samples after each step. The picture needs the last one only, the statistics all three.
struct Correction {
  Plane<int> after_black_level;
  Plane<int> after_gain;
  Plane<int> mosaic;
};

Correction correct(const Settings& settings, const uint8_t* source);

/// The mosaic without hot and dead pixels.
Plane<int> median_filter(const Settings& settings, const Plane<int>& mosaic);

}  // namespace model
