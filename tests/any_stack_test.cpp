#include <gtest/gtest.h>

#include <algorithm>
#include <cstdint>
#include <vector>

#include "ppl.h"
#include "support/guarded_buffer.h"

/// Calls `function` with the stack that many bytes further down, wherever a compiler would have it.
extern "C" void call_further_down(void (*function)(), intptr_t bytes);
#ifdef __x86_64__
asm("call_further_down: push %rbp; mov %rsp, %rbp; sub %rsi, %rsp; call *%rdi; leave; ret");
#else
asm("call_further_down: push %ebp; mov %esp, %ebp; sub 12(%ebp), %esp; call *8(%ebp); leave; ret");
#endif

namespace {

ppl_context* camera;
const GuardedBuffer source(48 * 16, 0);
const GuardedBuffer picture(48 * 16 * 3, 0);

void convert() { BaylorToRGB24MMX(camera, source.data(), picture.data(), 48, 16); }

// Kernels keep their stack on 8-byte boundaries, many 32-bit programs on 4-byte ones.
TEST(AnyStack, ConvertsTheSame) {
  camera = ppl_init();
  for (int quality = 0; quality <= 13; ++quality) {
    ppl_set_quality(camera, quality);
    std::vector<uint8_t> expected;
    for (size_t bytes = 0; bytes < 16; bytes += sizeof(void*)) {
      for (size_t i = 0; i < source.size(); ++i) source.data()[i] = static_cast<uint8_t>(i * i >> 3);
      call_further_down(convert, static_cast<intptr_t>(bytes));
      if (bytes == 0) expected.assign(picture.bytes().begin(), picture.bytes().end());
      EXPECT_TRUE(std::ranges::equal(picture.bytes(), expected)) << "quality " << quality << ", " << bytes << " bytes";
    }
  }
  ppl_free(camera);
}

}  // namespace
