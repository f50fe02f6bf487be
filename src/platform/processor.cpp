#include "platform/processor.h"

#include <cpuid.h>

#include <atomic>
#include <cstring>
#include <string_view>

namespace ppl {
namespace {

CpuidLeaf read_cpuid_leaf(uint32_t leaf) {
  CpuidLeaf result = {};
  __get_cpuid(leaf, &result.eax, &result.ebx, &result.ecx, &result.edx);
  return result;
}

}  // namespace

std::array<char, 12> ppl_cpu_vendor(ReadCpuidLeaf read) {
  const CpuidLeaf leaf = read(0);
  std::array<char, 12> vendor;
  std::memcpy(&vendor[0], &leaf.ebx, 4);
  std::memcpy(&vendor[4], &leaf.edx, 4);
  std::memcpy(&vendor[8], &leaf.ecx, 4);
  return vendor;
}

uint32_t ppl_detect_cpu_features(ReadCpuidLeaf read) {
  const std::array<char, 12> vendor = ppl_cpu_vendor(read);
  const bool is_amd = std::string_view(vendor.data(), vendor.size()) == "AuthenticAMD";

  uint32_t features = cpu_detected;
  features |= read(1).edx & (cpu_sse | cpu_sse2);
  if (is_amd) features |= read(0x80000001).edx & cpu_amd_mmx_extensions;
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
