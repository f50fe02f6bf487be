/*
 * Each exported entry point settles the frame size, clears the statistics, picks a processor path
 * and runs the frame driver on it. The context carries the size and the statistics between these
 * steps, so the size must be settled before the driver starts.
 */
#include "bayer/process.h"

#include "platform/processor.h"

namespace ppl {

// The frame driver, compiled once for each path.
struct P3;
struct Sse2;
template <class Path>
bool process_frame(ppl_context& context, uint8_t* source, uint8_t* destination, Format format);
// These declarations keep this unit from instantiating the driver, so both instances must be
// defined in other units.
extern template bool process_frame<P3>(ppl_context&, uint8_t*, uint8_t*, Format);
extern template bool process_frame<Sse2>(ppl_context&, uint8_t*, uint8_t*, Format);

bool take_size(ppl_context& context, int32_t width, int32_t height, int32_t stride) {
  // First, since the context may hold a size that no raw frame can have: none yet, or rows that overlap.
  if (width < 2 || stride < width) return false;
  // A repeated size succeeds at once and leaves the context untouched.
  if (width == context.width && height == context.height && stride == context.stride) return true;
  return ppl_new_frame_size(&context, width, height, stride) != 0;
}

bool process_bayer(ppl_context& context, uint8_t* source, uint8_t* destination, Format format) {
  // The collector adds to these counters, so without the reset the previous frame would count
  // again.
  context.statistics = {};
  const bool sse2 = takes_sse2_path(context, source, destination);
  return sse2 ? process_frame<Sse2>(context, source, destination, format)
              : process_frame<P3>(context, source, destination, format);
}

}  // namespace ppl

// A refused size ends at the `&&`, so the statistics of the last frame survive it.
#define PPL_BAYER(name, format)                                                                        \
  uint8_t name(ppl_context* ctx, uint8_t* source, uint8_t* destination, int32_t width, int32_t height, \
               int32_t stride) {                                                                       \
    return ppl::take_size(*ctx, width, height, stride) &&                                              \
           ppl::process_bayer(*ctx, source, destination, ppl::Format::format);                         \
  }

PPL_BAYER(ppl_process_blrtoi420, i420)
PPL_BAYER(ppl_process_blrtoyuyv, yuyv)
PPL_BAYER(ppl_process_blrtouyvy, uyvy)
PPL_BAYER(ppl_process_blrtorgb24, rgb24)
PPL_BAYER(ppl_process_blrtorgb32, rgb32)
