#pragma once

#include <array>
#include <cstdint>

#include "model/correction.h"
#include "model/output.h"
#include "model/settings.h"
#include "model/statistics.h"

namespace model {

/// What frames leave behind in a context.
struct State {
  Statistics statistics;
  uint32_t chain_stats_scale = 0;
  uint32_t n_frame = 0;
  std::array<int, 2> fallback_anim{};  ///< for each path
};

/// The finished picture at full size, from the corrected and filtered mosaic.
Picture make_picture(const Settings& settings, const Plane<int>& mosaic);

/// Converts one frame of an accepted size, as a process entry does: rewrites the source, writes the picture and
/// replaces the statistics. The result is that of the entry.
bool process_frame(const Settings& settings, uint8_t* source, uint8_t* destination, State& state);

}  // namespace model
