/*
 * Instantiates the YUV conversion pipeline for the P3 path, using the P3 lanes.
 */
#include "lanes/p3.h"
#include "yuv/pipeline.h"

template void ppl::yuv::convert<ppl::P3>(ppl_context&, const Source&, Output, uint8_t*);
