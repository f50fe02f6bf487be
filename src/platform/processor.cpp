#include "platform/processor.h"

#include <cpuid.h>

#include <atomic>

namespace ppl {
namespace {

CpuidLeaf read_cpuid_leaf(uint32_t leaf) {
  CpuidLeaf result = {};
  __get_cpuid(leaf, &result.eax, &result.ebx, &result.ecx, &result.edx);
  return result;
}

}  // namespace

uint32_t ppl_detect_cpu_features(ReadCpuidLeaf read) {
  const CpuidLeaf vendor = read(0);
  const bool is_amd =
      vendor.ebx == signature_AMD_ebx && vendor.edx == signature_AMD_edx && vendor.ecx == signature_AMD_ecx;
  const uint32_t amd_features = is_amd ? cpu_amd_mmx_extensions | cpu_amd_3dnow_extensions : 0;

  uint32_t features = cpu_detected;
  features |= read(1).edx & (cpu_time_stamp_counter | cpu_mmx | cpu_sse | cpu_sse2);
  features |= read(0x80000001).edx & (cpu_3dnow | amd_features);
  if (features & (cpu_sse | cpu_amd_mmx_extensions)) features |= cpu_p3_path;
  return features;
}

uint32_t ppl_cpu_features() {
  // Two threads may both detect them, and then store the same word.
  static std::atomic<uint32_t> known;
  uint32_t features = known.load(std::memory_order_relaxed);
  if (features == 0) {
    features = ppl_detect_cpu_features(read_cpuid_leaf);
    known.store(features, std::memory_order_relaxed);
  }
  return features;
}

}  // namespace ppl
