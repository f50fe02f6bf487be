#pragma once

#include <cassert>
#include <cstddef>
#include <type_traits>
#include <vector>

namespace model {

/// Rows of values. A stage makes a new plane by saying what stands at row y, column x.
template <class T>
class Plane {
 public:
  template <class Value>
  Plane(int rows, int columns, Value value) : rows_(rows), columns_(columns) {
    values_.reserve(static_cast<size_t>(rows) * static_cast<size_t>(columns));
    for (int y = 0; y < rows; ++y) {
      for (int x = 0; x < columns; ++x) values_.push_back(value(y, x));
    }
  }

  int rows() const { return rows_; }
  int columns() const { return columns_; }

  const T& operator()(int y, int x) const {
    assert(y >= 0 && y < rows_ && x >= 0 && x < columns_);
    return values_[static_cast<size_t>(y) * static_cast<size_t>(columns_) + static_cast<size_t>(x)];
  }

 private:
  int rows_;
  int columns_;
  std::vector<T> values_;
};

template <class Value>
Plane(int, int, Value) -> Plane<std::invoke_result_t<Value, int, int>>;

struct Rgb {
  int r;
  int g;
  int b;
  bool operator==(const Rgb&) const = default;
};

/// Reflects an index about the first and the last line; neither is repeated.
inline int fold(int i, int n) {
  while (i < 0 || i >= n) i = i < 0 ? -i : 2 * (n - 1) - i;
  return i;
}

inline int average(int a, int b) { return (a + b + 1) >> 1; }

}  // namespace model
