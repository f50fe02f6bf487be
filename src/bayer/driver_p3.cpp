/*
 * Instantiates the header-only frame driver, chains included, for path P3.
 */
#include "bayer/driver.h"
#include "lanes/p3.h"

template bool ppl::process_frame<ppl::P3>(ppl_context&, uint8_t*, uint8_t*, Format);
