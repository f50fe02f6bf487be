#pragma once

#include <cstdint>

#include "context/context.h"

namespace ppl {

/// Turns the sums of a frame into means times 256. `scale` makes up for what was not sampled, 256 = 1.0; `block` is the
/// width of a block on the path.
void ppl_stats_post_pass(ppl_context& context, uint32_t scale, int block);

}  // namespace ppl
