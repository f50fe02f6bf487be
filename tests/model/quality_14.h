#pragma once

#include "model/plane.h"
#include "model/settings.h"

namespace model {

/// What quality 14 does to luma and chroma of the studio matrix. Both leave a border as it is, as wide as a block of
/// the path.
Plane<int> sharpen_luma(const Settings& settings, const Plane<int>& luma);
Plane<int> smooth_chroma(const Settings& settings, const Plane<int>& chroma);

}  // namespace model
