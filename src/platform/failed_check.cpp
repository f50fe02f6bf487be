/// A debug build, or the flags of a distribution, can make the standard library check its callers. It would report a
/// failed check to its runtime, which neither programs in C nor a kernel have.
namespace std {

[[noreturn]] void __glibcxx_assert_fail(const char*, int, const char*, const char*) noexcept { __builtin_trap(); }

}  // namespace std
