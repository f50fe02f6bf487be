#pragma once

struct ppl_context;

namespace ppl {

/// Makes `correction` anew, after a change of anything that it follows from.
void update_correction(ppl_context& context);

}  // namespace ppl
