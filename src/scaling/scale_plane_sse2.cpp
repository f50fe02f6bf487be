/*
 * Instantiates the bilinear plane scaler for the SSE2 path, using the SSE2 lanes.
 */
#include "lanes/sse2.h"
#include "scaling/bilinear.h"

template void ppl::ppl_scale_plane_bilinear<ppl::Sse2>(ppl_context&, const Samples&, uint8_t*, int, int);
