/*
 * Reserves inaccessible pages, opens all but the first and the last, and fills the open part with
 * a pattern computed from the offset. The damage check computes that pattern again instead of
 * keeping a copy, and skips the buffer's own bytes. A move empties the source's region, which
 * tells its destructor that there is nothing to unmap.
 */
#include "support/guarded_buffer.h"

#include <sys/mman.h>
#include <unistd.h>

#include <new>
#include <utility>

namespace {

size_t page_size() { return static_cast<size_t>(sysconf(_SC_PAGESIZE)); }

size_t whole_pages(size_t size) { return (size + page_size() - 1) / page_size() * page_size(); }

/// No run of equal bytes and no period that a row could have, so a stray copy cannot hide.
uint8_t guard_byte(size_t offset) { return static_cast<uint8_t>((offset * 0x9e3779b1u) >> 24); }

}  // namespace

GuardedBuffer::GuardedBuffer(size_t size, size_t lead) : size_(size) {
  const size_t room = whole_pages(lead + size);
  void* pages = mmap(nullptr, room + 2 * page_size(), PROT_NONE, MAP_PRIVATE | MAP_ANONYMOUS, -1, 0);
  if (pages == MAP_FAILED) throw std::bad_alloc();
  region_ = {static_cast<uint8_t*>(pages) + page_size(), room};
  if (room != 0 && mprotect(region_.data(), room, PROT_READ | PROT_WRITE) != 0) throw std::bad_alloc();
  for (size_t i = 0; i < room; ++i) region_[i] = guard_byte(i);
  data_ = region_.data() + lead;
}

// With 4096-byte pages, 100 bytes get a lead of 3996, so lead and size fill the page exactly.
GuardedBuffer GuardedBuffer::up_to_page(size_t size) { return {size, whole_pages(size) - size}; }

GuardedBuffer::GuardedBuffer(GuardedBuffer&& other) noexcept
    : region_(std::exchange(other.region_, {})), data_(other.data_), size_(other.size_) {}

GuardedBuffer::~GuardedBuffer() {
  if (region_.data() != nullptr) munmap(region_.data() - page_size(), region_.size() + 2 * page_size());
}

std::string GuardedBuffer::damage() const {
  const size_t begin = static_cast<size_t>(data_ - region_.data());
  const size_t end = begin + size_;
  for (size_t i = 0; i < region_.size(); ++i) {
    if ((i >= begin && i < end) || region_[i] == guard_byte(i)) continue;
    // The byte just before the start counts as 1 before it, the byte just behind the end as 0
    // behind it.
    return i < begin ? std::to_string(begin - i) + " bytes before its start"
                     : std::to_string(i - end) + " bytes behind its end";
  }
  return {};
}
