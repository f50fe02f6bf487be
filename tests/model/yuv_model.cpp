/*
 * Converts a YUV frame, progressive or in two fields, into packed YUV, I420 or RGB24. convert
 * first unpacks the input layout into lines of luma and chroma, so that weaving, scaling and
 * adding black lines needn't know it. Only the writers at the end deal with the output layout, and
 * they stop at the output height.
 */
#include "model/yuv_model.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

namespace model::yuv {
namespace {

/// Luma and chroma of each pixel: U at even and V at odd places.
struct Line {
  std::vector<int> luma;
  std::vector<int> chroma;

  int pixels() const { return static_cast<int>(luma.size()); }
};

using Lines = std::vector<Line>;

int average(int a, int b) { return (a + b + 1) >> 1; }

// b must have at least as many pixels as a.
Line average(const Line& a, const Line& b) {
  Line line = a;
  for (int x = 0; x < a.pixels(); ++x) {
    line.luma[x] = average(a.luma[x], b.luma[x]);
    line.chroma[x] = average(a.chroma[x], b.chroma[x]);
  }
  return line;
}

Line unpack(const Conversion& c, const uint8_t* bytes) {
  Line line;
  // Incomplete groups are cut off. For uyvyyyyy 12 bytes hold 8 pixels, with luma at bytes 0, 2,
  // 4, 6 and 8 to 11. Bytes 1 and 3 are the chroma of the first four pixels, 5 and 7 that of the
  // last four.
  const int pixels = c.input == Input::uyvyyyyy ? c.width / 8 * 8 : c.width / 2 * 2;
  for (int x = 0; x < pixels; ++x) {
    const uint8_t* const pixel = bytes + 2 * x;
    const uint8_t* const group = bytes + x / 8 * 12;
    const int i = x % 8;
    switch (c.input) {
      case Input::yuyv:
        line.luma.push_back(pixel[0]);
        line.chroma.push_back(pixel[1]);
        break;
      case Input::uyvy:
        line.luma.push_back(pixel[1]);
        line.chroma.push_back(pixel[0]);
        break;
      case Input::uyvyyyyy:
        line.luma.push_back(i < 4 ? group[2 * i] : group[4 + i]);
        line.chroma.push_back(group[(i < 4 ? 1 : 5) + 2 * (i % 2)]);
        break;
    }
  }
  return line;
}

/// The difference between an odd line and its reference; 0 outside the line.
int change(const Line& odd, const Line& reference, int x) {
  return x < 0 || x >= odd.pixels() ? 0 : odd.chroma[x] - reference.chroma[x];
}

// Adds up how far the three changes lie from their mean, times 3 to stay in whole numbers. An
// equal change of all three counts as 0; changes of 0, 13 and 0 give 13 + 26 + 13 = 52 and pass
// the default threshold of 50.
bool moves(const Line& odd, const Line& reference, int x, int threshold) {
  const int left = change(odd, reference, x - 1);
  const int middle = change(odd, reference, x);
  const int right = change(odd, reference, x + 1);
  const int sum = left + middle + right;
  return std::abs(3 * left - sum) + std::abs(3 * middle - sum) + std::abs(3 * right - sum) > threshold;
}

/// All lines of the frame at its own size.
Lines weave(const Conversion& c, const Fields& fields) {
  const int line_bytes = c.input == Input::uyvyyyyy ? 3 * c.width / 2 : 2 * c.width;
  Lines lines;
  for (int y = 0; y < c.height / 2 * 2; ++y) {
    const uint8_t* const field = y % 2 == 0 ? fields.even : fields.odd;
    lines.push_back(unpack(c, c.interlaced ? field + y / 2 * line_bytes : fields.even + y * line_bytes));
  }
  if (!c.motion_test) return lines;
  // The last line has no line below to average with, so it isn't tested. The reference field is
  // read only here.
  for (int y = 1; y + 1 < static_cast<int>(lines.size()); y += 2) {
    // A copy, since the test at x also reads x - 1, which may have been replaced in the line
    // itself by then.
    const Line odd = lines[y];
    const Line reference = unpack(c, fields.reference + y / 2 * line_bytes);
    for (int x = 0; x < odd.pixels(); ++x) {
      if (moves(odd, reference, x, c.threshold))
        lines[y].chroma[x] = average(lines[y - 1].chroma[x], lines[y + 1].chroma[x]);
    }
  }
  return lines;
}

/// Two pixels of each `group`: the means of its first two and of the two from `second` on.
Line reduce(const Line& line, int group, int second) {
  Line reduced;
  // An incomplete group at the end is dropped. With group 8 and second 6, luma becomes the means
  // of places 0, 1 and of 6, 7, and U the mean of places 0 and 6.
  for (int x = 0; x + group <= line.pixels(); x += group) {
    for (const int from : {x, x + second}) reduced.luma.push_back(average(line.luma[from], line.luma[from + 1]));
    for (const int from : {x, x + 1}) reduced.chroma.push_back(average(line.chroma[from], line.chroma[from + second]));
  }
  return reduced;
}

// Each pixel is followed by its average with the next one; the last averages with the one before
// it. Chroma goes by pairs, so that U mixes only with U, and repeats its last pair.
Line widen(const Line& line) {
  const int last = line.pixels() - 1;
  Line wide;
  for (int x = 0; x <= last; ++x) {
    wide.luma.push_back(line.luma[x]);
    wide.luma.push_back(average(line.luma[x], x < last ? line.luma[x + 1] : line.luma[x - 1]));
  }
  for (int x = 0; x <= last; x += 2) {
    const int next = x + 2 <= last ? x + 2 : x;
    wide.chroma.insert(wide.chroma.end(), {line.chroma[x], line.chroma[x + 1]});
    wide.chroma.insert(wide.chroma.end(), {average(line.chroma[x], line.chroma[next]),
                                           average(line.chroma[x + 1], line.chroma[next + 1])});
  }
  return wide;
}

Lines scale(const Conversion& c, const Lines& lines) {
  const int count = static_cast<int>(lines.size());
  Lines scaled;
  switch (c.decimation) {
    case 0: return lines;
    case 1:
      // Only even lines are used, which in an interlaced frame come from the even field.
      for (int y = 0; y + 2 <= count; y += 2) scaled.push_back(reduce(lines[y], 4, 2));
      return scaled;
    case 2:
      for (int y = 0; y + 4 <= count; y += 4) scaled.push_back(reduce(lines[y], 8, c.sse2 ? 4 : 6));
      return scaled;
    default:
      for (const Line& line : lines) {
        const Line wide = widen(line);
        // scaled.back() is the widened line before this one, so the line in between is written
        // first. The first line stands twice instead.
        scaled.push_back(scaled.empty() ? wide : average(scaled.back(), wide));
        scaled.push_back(wide);
      }
      return scaled;
  }
}

void add_black_lines(const Conversion& c, Lines& lines) {
  if (!c.interlaced || c.decimation < 0 || c.top_black_lines < 0 || c.bottom_black_lines < 0) return;
  // Black lines that don't fit are left out altogether, not cut short.
  if (c.top_black_lines + static_cast<int>(lines.size()) + c.bottom_black_lines > c.out_height) return;
  const int pixels = c.out_width / 2 * 2;
  const Line black = {std::vector<int>(pixels, 16), std::vector<int>(pixels, 128)};
  lines.insert(lines.begin(), c.top_black_lines, black);
  lines.insert(lines.end(), c.bottom_black_lines, black);
}

uint8_t clamp(int value) { return static_cast<uint8_t>(std::clamp(value, 0, 255)); }

void write_rgb24(const Line& line, uint8_t* row) {
  for (int x = 0; x < line.pixels(); ++x) {
    // Fixed point with 6 fractional bits, stored as blue, green, red. Luma below 16 counts as 16,
    // and luma 235 without colour gives 74 * 219 >> 6 = 253.
    const int y = 74 * std::max(line.luma[x] - 16, 0);
    const int u = line.chroma[x / 2 * 2] - 128;
    const int v = line.chroma[x / 2 * 2 + 1] - 128;
    row[3 * x] = clamp((y + 129 * u) >> 6);
    row[3 * x + 1] = clamp((y - 25 * u - 52 * v) >> 6);
    row[3 * x + 2] = clamp((y + 102 * v) >> 6);
  }
}

// luma_place 0 puts luma first, 1 puts chroma first.
void write_packed(const Line& line, int luma_place, uint8_t* row) {
  for (int x = 0; x < line.pixels(); ++x) {
    row[2 * x + luma_place] = static_cast<uint8_t>(line.luma[x]);
    row[2 * x + 1 - luma_place] = static_cast<uint8_t>(line.chroma[x]);
  }
}

/// Where something lies among `count` rows or columns.
int place(int i, int count, bool mirrored) { return mirrored ? count - 1 - i : i; }

void write_i420(const Conversion& c, const Lines& lines, uint8_t* destination) {
  // Mirrors take effect only in I420 and only for progressive frames.
  const bool h_mirror = c.h_mirror && !c.interlaced;
  const bool v_mirror = c.v_mirror && !c.interlaced;
  const int pixels = c.out_width * c.out_height;
  const int count = std::min(static_cast<int>(lines.size()), c.out_height);
  for (int t = 0; t < count; ++t) {
    // Mirrored places count from the output height, so a picture with fewer lines ends up at the
    // bottom.
    uint8_t* const row = destination + place(t, c.out_height, v_mirror) * c.out_width;
    for (int x = 0; x < lines[t].pixels(); ++x)
      row[place(x, lines[t].pixels(), h_mirror)] = static_cast<uint8_t>(lines[t].luma[x]);
  }
  for (int j = 0; j < count / 2; ++j) {
    const Line line = average(lines[2 * j], lines[2 * j + 1]);
    uint8_t* const u = destination + pixels + place(j, c.out_height / 2, v_mirror) * (c.out_width / 2);
    uint8_t* const v = u + pixels / 4;
    for (int i = 0; i < line.pixels() / 2; ++i) {
      const int column = place(i, line.pixels() / 2, h_mirror);
      u[column] = static_cast<uint8_t>(line.chroma[2 * i]);
      v[column] = static_cast<uint8_t>(line.chroma[2 * i + 1]);
    }
  }
}

}  // namespace

void convert(const Conversion& c, const Fields& fields, uint8_t* destination) {
  Lines lines = scale(c, weave(c, fields));
  add_black_lines(c, lines);
  if (c.output == Output::i420) return write_i420(c, lines, destination);
  for (int t = 0; t < std::min(static_cast<int>(lines.size()), c.out_height); ++t) {
    if (c.output == Output::rgb24) {
      write_rgb24(lines[t], destination + 3 * (c.out_height - 1 - t) * c.out_width);
    } else {
      write_packed(lines[t], c.output == Output::yuyv ? 0 : 1, destination + 2 * t * c.out_width);
    }
  }
}

}  // namespace model::yuv
