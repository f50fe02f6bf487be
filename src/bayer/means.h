#pragma once

#include "context/context.h"

namespace ppl {

/// Sums, counts and histograms start from zero with every frame.
void ppl_stats_clear(Statistics& statistics);

/// Turns the sums of a frame into means times 256. `block` is the width of a block on the path that gathered them.
void ppl_stats_post_pass(ppl_context& context, int block);

}  // namespace ppl
