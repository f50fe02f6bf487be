#pragma once

struct ppl_context;

namespace ppl {

/// Makes the three colour matrices and their offset anew, after a change of anything that they follow from.
void update_colour_matrices(ppl_context& context);

}  // namespace ppl
