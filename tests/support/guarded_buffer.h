#pragma once

#include <cstddef>
#include <cstdint>
#include <span>
#include <string>

/// Bytes for the code under test, in a region of whole pages between two pages that cannot be touched. What the bytes
/// leave free of that region is filled with guard bytes. So a step across an edge crashes where a page begins, and
/// elsewhere a write shows in `damage`.
class GuardedBuffer {
 public:
  /// Begins `lead` bytes behind the lower page: at 0 it starts exactly there, and it is aligned as `lead` is.
  GuardedBuffer(size_t size, size_t lead);

  /// Ends exactly where the upper page begins.
  static GuardedBuffer up_to_page(size_t size);

  GuardedBuffer(GuardedBuffer&& other) noexcept;
  GuardedBuffer& operator=(GuardedBuffer&&) = delete;
  ~GuardedBuffer();

  uint8_t* data() const { return data_; }
  size_t size() const { return size_; }
  std::span<uint8_t> bytes() const { return {data_, size_}; }

  /// The first guard byte that has changed, relative to the buffer; empty while all are intact.
  std::string damage() const;

 private:
  std::span<uint8_t> region_;
  uint8_t* data_;
  size_t size_;
};
