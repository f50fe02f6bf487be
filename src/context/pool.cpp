#include <new>

#include "context/context.h"

namespace {

// Ready before the caller's own code starts. An initialiser at run time could take back what that has been given.
constinit ppl_context ppl_context_pool[8] = {};

}  // namespace

// Weak, since a driver may have an entry and an exit of its own.

[[gnu::weak]] int32_t DriverEntry(void*, void*) {
  for (ppl_context& context : ppl_context_pool) new (&context) ppl_context{};
  return 0;
}

[[gnu::weak]] int32_t DllUnload() { return 0; }

ppl_context* ppl_init() {
  for (ppl_context& context : ppl_context_pool) {
    // Whoever changes the flag from 0 to 1 owns the context, however many threads try at the same time.
    if (context.in_use.exchange(1, std::memory_order_acquire)) continue;
    ppl_reset_all_controls(&context);
    return &context;
  }
  return nullptr;
}

uint8_t ppl_free(ppl_context* ctx) {
  for (ppl_context& context : ppl_context_pool) {
    if (&context != ctx) continue;
    context.in_use.store(0, std::memory_order_release);
    return 1;
  }
  return 0;
}
