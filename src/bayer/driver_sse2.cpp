/*
 * Instantiates the same driver template for Sse2, so callers link against it.
 */
#include "bayer/driver.h"
#include "lanes/sse2.h"

template bool ppl::process_frame<ppl::Sse2>(ppl_context&, uint8_t*, uint8_t*, Format);
