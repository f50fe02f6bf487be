/*
 * Instantiates the YUV conversion pipeline for the SSE2 path, using the SSE2 lanes.
 */
#include "lanes/sse2.h"
#include "yuv/pipeline.h"

template void ppl::yuv::convert<ppl::Sse2>(ppl_context&, const Source&, Output, uint8_t*);
