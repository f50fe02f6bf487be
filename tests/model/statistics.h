#pragma once

#include <array>
#include <cstdint>

#include "model/correction.h"
#include "model/settings.h"

namespace model {

/// Red, green and blue.
using Triple = std::array<uint32_t, 3>;
using Histogram = std::array<uint32_t, 256>;

/// Sums while the frame is gathered, means times 256 after `normalise`.
struct Statistics {
  std::array<Triple, 49> rgb_means_sub_windows{};  ///< 6 rows of 8, and what lies outside all of them
  Triple rgb_means_all_sub_windows{};
  Triple rgb_means_whole_frame{};
  Triple qAE_rgb_means_whole_frame{};
  Triple qual_rgb_means_whole_frame{};
  uint32_t n_qAE_2x2_whole_frame = 0;
  uint32_t n_qual_2x2_whole_frame = 0;
  Histogram r_histogram{};
  Histogram g_histogram{};
  Histogram b_histogram{};
};

void gather(const Settings& settings, const Correction& samples, Statistics& statistics);

/// What makes up for the cells that the quality's chain leaves out.
uint32_t chain_stats_scale(const Settings& settings);

/// Sums of records R, G and B come out as means of a sub-window with these.
Triple sub_window_norm(const Settings& settings);

void normalise(const Settings& settings, uint32_t chain_stats_scale, Statistics& statistics);

/// The means that an accessor computes when it is called. At quality 3 both are the whole-frame means.
Triple means_4pts(const Settings& settings, const Statistics& statistics);
Triple means_central(const Settings& settings, const Statistics& statistics, uint32_t centre_weight);

}  // namespace model
