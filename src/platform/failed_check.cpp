// A debug build checks what the code takes for granted, and the flags of a distribution can make the standard library
// do so, too. A failed check would be reported to a runtime, which a kernel doesn't have, nor a program in C that of
// C++. So it stops the program where it stands.

extern "C" [[noreturn]] void __assert_fail(const char*, const char*, unsigned, const char*) noexcept {
  __builtin_trap();
}

namespace std {

[[noreturn]] void __glibcxx_assert_fail(const char*, int, const char*, const char*) noexcept { __builtin_trap(); }

}  // namespace std
