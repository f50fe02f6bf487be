/*
 * Condenses the processor's CPUID answers into one feature word and caches it for later calls.
 * Detection takes its reader as a parameter, so it works on any description of a processor;
 * ppl_cpu_features() passes the real one.
 */
#include "platform/processor.h"

#include <cpuid.h>

#include <atomic>

namespace ppl {
namespace {

CpuidLeaf read_cpuid_leaf(uint32_t leaf) {
  CpuidLeaf result = {};
  // Leaves the fields untouched if the leaf isn't supported, so the zeros from above stay.
  __get_cpuid(leaf, &result.eax, &result.ebx, &result.ecx, &result.edx);
  return result;
}

}  // namespace

uint32_t ppl_detect_cpu_features(ReadCpuidLeaf read) {
  const CpuidLeaf vendor = read(0);
  const bool is_amd =
      vendor.ebx == signature_AMD_ebx && vendor.edx == signature_AMD_edx && vendor.ecx == signature_AMD_ecx;

  uint32_t features = cpu_detected;
  features |= read(1).edx & (cpu_sse | cpu_sse2);
  if (is_amd) features |= read(0x80000001).edx & cpu_amd_mmx_extensions;
  // Either bit suffices, since both bring the integer instructions that P3 uses.
  if (features & (cpu_sse | cpu_amd_mmx_extensions)) features |= cpu_p3_path;
  return features;
}

uint32_t ppl_cpu_features() {
  // Two threads may both detect them, and then store the same word.
  static std::atomic<uint32_t> known;
  uint32_t features = known.load(std::memory_order_relaxed);
  if (features == 0) {
    features = ppl_detect_cpu_features(read_cpuid_leaf);
    // Relaxed order is enough, because no other data is published along with the word.
    known.store(features, std::memory_order_relaxed);
  }
  return features;
}

}  // namespace ppl
