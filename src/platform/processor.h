#pragma once

#include <cstdint>

#include "context/context.h"

namespace ppl {

/// Bits of `ppl_cpu_features`. Apart from the first and the P3 path they lie where the processor reports them.
enum CpuFeature : uint32_t {
  cpu_detected = 1u << 0,             ///< set in any case, so that the word is never 0 once it is known
  cpu_amd_mmx_extensions = 1u << 22,  ///< one vendor's MMX has the integer instructions of SSE without SSE itself
  cpu_p3_path = 1u << 24,             ///< MMX with the integer instructions of SSE
  cpu_sse = 1u << 25,
  cpu_sse2 = 1u << 26,
};

struct CpuidLeaf {
  uint32_t eax, ebx, ecx, edx;
};

/// Reads a leaf of the processor's description; zeros where it has no such leaf.
using ReadCpuidLeaf = CpuidLeaf (*)(uint32_t leaf);

/// The feature word of a processor that describes itself like this.
uint32_t ppl_detect_cpu_features(ReadCpuidLeaf read);

/// The feature word of this processor. Detected once, by whoever asks first.
uint32_t ppl_cpu_features();

inline bool processor_has_p3() { return ppl_cpu_features() & cpu_p3_path; }
inline bool processor_has_sse2() { return ppl_cpu_features() & cpu_sse2; }

/// The SSE2 path needs all buffers of a conversion on 16-byte boundaries.
template <class... Buffers>
bool takes_sse2_path(const ppl_context& context, const Buffers*... buffers) {
  const bool aligned = ((uintptr_t{0} | ... | reinterpret_cast<uintptr_t>(buffers)) & 15) == 0;
  return aligned && !context.P3_only && processor_has_sse2();
}

}  // namespace ppl
