/*
 * Instantiates the bilinear plane scaler for the P3 path, using the P3 lanes.
 */
#include "lanes/p3.h"
#include "scaling/bilinear.h"

template void ppl::ppl_scale_plane_bilinear<ppl::P3>(ppl_context&, const Samples&, uint8_t*, int, int);
