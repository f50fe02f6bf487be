#pragma once

#include <cstdint>
#include <cstring>

/// What stands in for the neighbours that a frame does not have.
namespace ppl {

/// Brings a line into 0 to n-1 by reflection about the first and the last one, which are not repeated. With an even n
/// it keeps the colour of a Bayer line.
inline int reflect(int line, int n) {
  while (line < 0 || line >= n) line = line < 0 ? -line : 2 * (n - 1) - line;
  return line;
}

/// Does the same for the columns, in the row's margins. Both sides grow together, so that rows of two columns need
/// nothing special.
inline void reflect_margins(uint8_t* row, int width) {
  const int columns = 2;
  for (int i = 1; i <= columns; ++i) {
    row[width - 1 + i] = row[width - 1 - i];
    row[-i] = row[i];
  }
}

/// Puts the first and the last `border` columns of `from` into `to`: a stage that leaves them alone works on whole rows
/// and calls this.
inline void keep_borders(const uint8_t* from, int width, int border, uint8_t* to) {
  if (width <= 2 * border) {
    std::memcpy(to, from, width);
    return;
  }
  std::memcpy(to, from, border);
  std::memcpy(to + width - border, from + width - border, border);
}

}  // namespace ppl
