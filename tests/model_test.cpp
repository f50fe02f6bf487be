// The model that the library is compared with must itself be right: here it meets values that were worked out
// independently of it.

#include <gtest/gtest.h>

#include <algorithm>
#include <array>
#include <cstdint>
#include <ostream>
#include <utility>
#include <vector>

#include "model/colour.h"
#include "model/correction.h"
#include "model/frame.h"
#include "model/interpolation.h"
#include "model/output.h"
#include "model/quality_14.h"
#include "model/statistics.h"
#include "support/crc32.h"

namespace model {

// GoogleTest finds PrintTo through the namespace of its argument, so it must stand in model
// itself, outside the unnamed namespace. Failures then show colours as numbers.
void PrintTo(const Rgb& c, std::ostream* out) { *out << '(' << c.r << ", " << c.g << ", " << c.b << ')'; }

/// What the tables below vary.
void PrintTo(const Settings& s, std::ostream* out) {
  // The order must follow that of Format, whose value is the index.
  constexpr const char* formats[]{"I420", "UYVY", "YUYV", "RGB24", "RGB32"};
  *out << (s.path == Path::p3 ? "P3, " : "SSE2, ") << s.width << 'x' << s.height << ", quality " << s.quality
       << (s.medium_filter_enabled ? " with median filter, " : ", ") << formats[static_cast<int>(s.format)]
       << ", decimation " << s.decimation << ", mirrors " << s.h_mirror << s.v_mirror;
}

namespace {

using Bytes = std::vector<uint8_t>;
using Values = std::vector<int>;

Plane<int> flat(int rows, int columns, int value) {
  return {rows, columns, [=](int, int) { return value; }};
}

/// A mosaic of one colour.
Plane<int> mosaic_of(int rows, int columns, Rgb colour) {
  // Blue stands at even rows and columns, red at odd ones and green elsewhere, the same layout
  // that cell_at reads.
  return {rows, columns, [=](int y, int x) { return (y + x) % 2 == 1 ? colour.g : y % 2 == 0 ? colour.b : colour.r; }};
}

using Place = std::pair<int, int>;  // row and column

/// The same plane with other values in a few places.
Plane<int> with(const Plane<int>& plane, const std::vector<std::pair<Place, int>>& changes) {
  // The lambda may refer to the arguments, since Plane evaluates it for each place before its
  // constructor returns. Of two changes to one place the first counts.
  return {plane.rows(), plane.columns(), [&](int y, int x) {
            for (const auto& [place, value] : changes) {
              if (place == Place{y, x}) return value;
            }
            return plane(y, x);
          }};
}

// The first row gives the width, so the list must not be empty and no row may be shorter than the
// first.
Plane<int> of_rows(const std::vector<Values>& rows) {
  return {static_cast<int>(rows.size()), static_cast<int>(rows[0].size()),
          [&](int y, int x) { return rows[static_cast<size_t>(y)][static_cast<size_t>(x)]; }};
}

// Plane has no comparison of its own; rows in vectors can be compared, and GoogleTest prints them
// when they differ.
std::vector<Values> rows_of(const Plane<int>& plane) {
  std::vector<Values> rows;
  for (int y = 0; y < plane.rows(); ++y) {
    rows.emplace_back();
    for (int x = 0; x < plane.columns(); ++x) rows.back().push_back(plane(y, x));
  }
  return rows;
}

/// The frame that several checksums are taken of.
int slanted(int y, int x) { return (37 * x + 59 * y + 11 * x * y) % 256; }

// The stride equals the width, and the path is P3 unless given, unlike the default SSE2 of
// Settings. The format stays I420 at 1:1.
Settings frame_of(int width, int height, int quality = 3, Path path = Path::p3) {
  Settings s;
  s.width = s.stride = width;
  s.height = height;
  s.quality = quality;
  s.path = path;
  return s;
}

template <class Raw>
Bytes raw_frame(const Settings& s, Raw raw) {
  // raw is asked for stride * height samples, so it must also answer for an odd last row and
  // column. What it returns is cut to a byte.
  Bytes source;
  for (int y = 0; y < s.height; ++y) {
    for (int x = 0; x < s.stride; ++x) source.push_back(static_cast<uint8_t>(raw(y, x)));
  }
  return source;
}

// The source is kept beside the output because process_frame writes corrected samples back into
// it, which several tests compare.
struct Converted {
  Bytes source;
  Bytes destination;
  State state;
  bool result;
};

// Fills the destination beforehand, so that bytes which are left alone can be told from written
// ones.
constexpr uint8_t untouched = 7;

template <class Raw>
Converted convert(const Settings& s, Raw raw) {
  // Each call starts with a fresh State, so it converts a first frame.
  Converted c{raw_frame(s, raw), Bytes(s.output_size(), untouched), {}, false};
  c.result = process_frame(s, c.source.data(), c.destination.data(), c.state);
  return c;
}

// Runs the output stage alone, so that a test can hand it a picture of its own making.
Bytes written(const Settings& s, const Picture& picture) {
  Bytes destination(s.output_size(), untouched);
  write_picture(s, picture, destination.data());
  return destination;
}

// Correction and median filter.

TEST(Correction, appliesBlackLevelGainAndOffset) {
  // The black level is taken off first and stops at 0; then come the gain in 256ths and the
  // offset. (100 - 4) * 320 / 256 - 4 is 116, and 10 - 16 counts as 0, so only the offset of 5
  // remains. The second case expects 94 although 84 * 300 / 256 - 3 is 95.4, which pins a coarser
  // rounding of the product.
  struct Case {
    int sample, black_level, gain, delta, expected;
  };
  const Case cases[] = {
      {100, 4, 320, -4, 116},
      {100, 16, 300, -3, 94},
      {3, 0, 320, 0, 3},
      {10, 16, 256, 5, 5},
      {200, 0, 2047, -1000, 255},
      // Sums that 16 bits don't hold.
      {255, 0, 2047, 30736, 255},
      {1, 0, 256, 32767, 255},
  };
  for (const Case& c : cases) {
    Settings s = frame_of(2, 2);
    // The same controls for each site and colour make the expected plane flat.
    s.black_levels.fill(c.black_level);
    s.gains = {c.gain, c.gain, c.gain};
    s.deltas = {c.delta, c.delta, c.delta};
    const Correction samples = correct(s, raw_frame(s, [&](int, int) { return c.sample; }).data());
    EXPECT_EQ(rows_of(samples.after_gain), rows_of(flat(2, 2, c.expected)))
        << c.sample << ' ' << c.black_level << ' ' << c.gain << ' ' << c.delta;
  }
}

// The levels are listed as blue, Gb, Gr and red, hence 100 - 10 and 100 - 20 in the first row, 50
// - 30 and 50 - 40 in the second. The second frame has an odd size: its column 70 and row 18
// belong to no cell and keep their 100.
TEST(Correction, givesEachSiteItsBlackLevelAndLeavesTheOddColumnAndRow) {
  Settings s = frame_of(4, 2);
  s.black_levels = {10, 20, 30, 40};
  EXPECT_EQ(convert(s, [](int y, int) { return y == 0 ? 100 : 50; }).source, (Bytes{90, 80, 90, 80, 20, 10, 20, 10}));

  s = frame_of(71, 19);
  s.black_levels.fill(10);
  EXPECT_EQ(convert(s, [](int, int) { return 100; }).source,
            raw_frame(s, [](int y, int x) { return x < 70 && y < 18 ? 90 : 100; }));
}

TEST(MedianFilter, replacesHotAndDeadPixels) {
  // Both thresholds are strict: 241 is replaced and 240 stays, 15 is replaced and 16 stays. A hot
  // sample must also stand out after the percentage: 80 percent of 255 is 204, so 255 holds among
  // four 204s and falls once one of them is 203. The replacement is the second smallest neighbour,
  // as 10, 20, 30 and 40 give 20.
  struct Case {
    int sample;
    std::array<int, 4> neighbours;
    int expected;
    int hot_percentage = 80, hot_threshold = 240, dead_percentage = 48;
  };
  const Case cases[] = {
      {241, {100, 100, 100, 100}, 100},
      {240, {100, 100, 100, 100}, 240},
      {15, {100, 100, 100, 100}, 100},
      {16, {100, 100, 100, 100}, 16},
      {251, {200, 200, 200, 200}, 200},
      {250, {200, 200, 200, 200}, 250},
      {255, {204, 204, 204, 204}, 255},
      {255, {203, 204, 204, 204}, 204},
      {10, {10, 20, 30, 40}, 20},
      {255, {10, 10, 200, 200}, 10},
      {0, {0, 0, 0, 0}, 0},
      {200, {255, 255, 255, 255}, 200, 260, 0},
      // A negative percentage leaves nothing hot, and what is dead to the threshold alone.
      {255, {1, 0, 0, 0}, 255, -1, -1},
      {15, {16, 16, 16, 16}, 16, 80, 240, -1},
  };
  for (const Case& c : cases) {
    // In this small frame only rows 2 and 3 and columns 8 to 11 lie inside the border, and both
    // tested sites are among them.
    Settings s = frame_of(20, 6, 0);
    s.hot_pixel_threshold_percentage = c.hot_percentage;
    s.hot_pixel_threshold = c.hot_threshold;
    s.dead_pixel_threshold_percentage = c.dead_percentage;
    const auto& q = c.neighbours;
    const Plane<int> field = flat(6, 20, 77);
    // A blue sample has its nearest ones of the same colour two steps away in row and column, a
    // green one a step away on the diagonals. The 77 fills the places that must not matter.
    const Plane<int> blue =
        with(field, {{{2, 10}, c.sample}, {{0, 10}, q[0]}, {{4, 10}, q[1]}, {{2, 8}, q[2]}, {{2, 12}, q[3]}});
    const Plane<int> green =
        with(field, {{{2, 9}, c.sample}, {{1, 8}, q[0]}, {{1, 10}, q[1]}, {{3, 8}, q[2]}, {{3, 10}, q[3]}});
    EXPECT_EQ(median_filter(s, blue)(2, 10), c.expected) << c.sample << " among " << testing::PrintToString(q);
    EXPECT_EQ(median_filter(s, green)(2, 9), c.expected) << c.sample << " among " << testing::PrintToString(q);
  }
}

// The border is two rows at the top and bottom and one block at each side, measured on whole
// cells: 71 columns count as 70, so P3 filters columns 8 to 61 and SSE2 columns 16 to 53.
TEST(MedianFilter, leavesABorder) {
  struct Case {
    int width, height;
    Path path;
    int first_row, last_row, first_column, last_column;
  };
  const Case cases[] = {
      {64, 18, Path::p3, 2, 15, 8, 55},
      {64, 18, Path::sse2, 2, 15, 16, 47},
      {71, 19, Path::p3, 2, 15, 8, 61},
      {71, 19, Path::sse2, 2, 15, 16, 53},
      {18, 6, Path::p3, 2, 3, 8, 9},
      // Nothing but border.
      {18, 6, Path::sse2, 0, -1, 0, -1},
      {64, 4, Path::p3, 0, -1, 0, -1},
  };
  for (const Case& c : cases) {
    const Settings s = frame_of(c.width, c.height, 0, c.path);
    const Plane<int> field = flat(s.rows(), s.columns(), 100);
    for (int y = 0; y < s.rows(); ++y) {
      for (int x = 0; x < s.columns(); ++x) {
        const bool inside = y >= c.first_row && y <= c.last_row && x >= c.first_column && x <= c.last_column;
        // A 255 in a field of 100 is hot at the default thresholds, so it becomes 100 wherever the
        // filter works. ASSERT stops at the first wrong place instead of reporting them all.
        ASSERT_EQ(median_filter(s, with(field, {{{y, x}, 255}}))(y, x), inside ? 100 : 255)
            << testing::PrintToString(s) << " at " << y << ", " << x;
      }
    }
  }
}

TEST(MedianFilter, readsUnfilteredSamplesBehindTheToneTable) {
  Settings s = frame_of(40, 12, 0);
  s.medium_filter_enabled = true;
  // Two dead pixels that are neighbours of each other. At column 24 the raw neighbours 0, 50, 60
  // and 70 give 50; if column 22 had already been replaced by 55, the second smallest would be 55.
  const std::vector<std::pair<Place, int>> two_dead_pixels = {
      {{6, 20}, 55}, {{6, 22}, 0},  {{6, 24}, 0},  {{6, 26}, 60},
      {{4, 22}, 55}, {{8, 22}, 80}, {{4, 24}, 50}, {{8, 24}, 70},
  };
  const Plane<int> no_cascade = with(flat(12, 40, 90), two_dead_pixels);
  const Plane<int> filtered = median_filter(s, no_cascade);
  EXPECT_EQ(filtered(6, 22), 55);
  EXPECT_EQ(filtered(6, 24), 50);

  // Row 6, column 21 is a green site, and the other 250s lie two steps away in its row and column.
  // Only the 100s on the diagonals may count, so the pixel is hot and becomes 100.
  const Plane<int> greens =
      with(flat(12, 40, 100), {{{6, 21}, 250}, {{6, 19}, 250}, {{6, 23}, 250}, {{4, 21}, 250}, {{8, 21}, 250}});
  EXPECT_EQ(median_filter(s, greens)(6, 21), 100);

  // The table inverts, so the field of 100 ends as 155 in the source, and the places of the 255
  // and the 0 must show 155 as well.
  for (int i = 0; i < 256; ++i) s.rgb_gamma_table[static_cast<size_t>(i)] = static_cast<uint8_t>(255 - i);
  const Plane<int> raw = with(flat(12, 40, 100), {{{6, 12}, 255}, {{6, 28}, 0}});
  EXPECT_EQ(convert(s, raw).source, Bytes(12 * 40, 155));
}

// Interpolation of qualities 0, 1, 10 and 11.

TEST(GradientInterpolation, choosesTheDirectionOfGreen) {
  // Green at a red or blue site. If just one of the differences, up to down or left to right,
  // exceeds the threshold, the other pair is averaged; otherwise all four are. Neighbours 100,
  // 100, 20 and 60 give 100 at threshold 39, but 280 / 4 = 70 at 40. With 50, 100, 0 and 100,
  // threshold 15 is exceeded both ways and gives 62, while 60 leaves the column and gives 75.
  struct Case {
    int sample;
    std::array<int, 8> neighbours;  // up, down, left, right, and the same two steps away
    std::vector<std::pair<int, int>> green_at_threshold;
  };
  // The samples two steps away correct the mean by how far the centre differs from them: in the
  // third case 4 * 85 - 80 - 90 - 70 - 50 = 50, and 97.5 + 50 / 8 is cut to 103. In the last two
  // cases the correction would leave the range of a byte, so green stops at 255 and 0.
  const Case cases[] = {
      {100, {100, 100, 20, 60, 100, 100, 100, 100}, {{39, 100}, {40, 70}}},
      {100, {100, 100, 0, 15, 100, 100, 100, 100}, {{14, 100}, {15, 53}}},
      {85, {100, 110, 120, 60, 80, 90, 70, 50}, {{15, 104}, {0, 103}, {5, 103}, {60, 103}}},
      {100, {50, 100, 0, 100, 100, 100, 100, 100}, {{15, 62}, {60, 75}}},
      {30, {10, 12, 0, 100, 25, 26, 30, 30}, {{15, 13}}},
      {101, {101, 101, 0, 100, 101, 101, 101, 101}, {{15, 100}}},
      {255, {255, 255, 255, 255, 0, 0, 0, 0}, {{15, 255}}},
      {0, {0, 0, 0, 0, 255, 255, 255, 255}, {{15, 0}}},
  };
  for (const Case& c : cases) {
    const auto& n = c.neighbours;
    const int other = 77;
    // The tested site is row 2, column 2, and 77 fills the places that its green doesn't take into
    // account.
    const Plane<int> mosaic = of_rows({
        {other, other, n[4], other, other, other},
        {other, other, n[0], other, other, other},
        {n[6], n[2], c.sample, n[3], n[7], other},
        {other, other, n[1], other, other, other},
        {other, other, n[5], other, other, other},
        {other, other, other, other, other, other},
    });
    for (auto [threshold, green] : c.green_at_threshold) {
      EXPECT_EQ(interpolate_by_gradient(mosaic, threshold)(2, 2).g, green)
          << c.sample << " among " << testing::PrintToString(n) << ", threshold " << threshold;
    }
  }
}

// Rounding down moves the colours of a flat field by one: green comes out as 100 instead of 101 at
// red and blue sites, and the difference 101 - 100 then lifts red and blue to 102 at green sites.
// Flat cells keep the field exactly.
TEST(GradientInterpolation, keepsFlatFields) {
  struct Case {
    Rgb field, red_and_blue_sites, green_sites, flat_cells;
  };
  const Case cases[] = {
      {{101, 101, 101}, {101, 100, 101}, {102, 101, 102}, {101, 101, 101}},
      {{181, 120, 61}, {181, 119, 61}, {182, 120, 62}, {181, 120, 61}},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(testing::PrintToString(c.field));
    const Plane<int> mosaic = mosaic_of(10, 16, c.field);
    const Plane<Rgb> gradient = interpolate_by_gradient(mosaic, 15);
    const Plane<Rgb> quality_10 = interpolate_with_flat_cells(mosaic, 15, 10, 1);
    const Plane<Rgb> quality_11 = interpolate_with_flat_cells(mosaic, 15, 10, 0);
    for (int y = 0; y < 10; ++y) {
      for (int x = 0; x < 16; ++x) {
        const Rgb expected = (y + x) % 2 == 1 ? c.green_sites : c.red_and_blue_sites;
        EXPECT_EQ(gradient(y, x), expected) << y << ", " << x;
        // With cells that start at row 1, the first and the last row belong to none and are
        // interpolated by gradient.
        EXPECT_EQ(quality_10(y, x), y == 0 || y == 9 ? expected : c.flat_cells) << y << ", " << x;
        EXPECT_EQ(quality_11(y, x), c.flat_cells) << y << ", " << x;
      }
    }
  }
}

/// The first row and column of every cell that shows other colours than it would as a flat one.
std::vector<Place> cells_with_detail(const Plane<int>& mosaic, int CFA_T0_threshold, int first_row) {
  // The same mosaic is interpolated twice. At threshold 255 no cell can have detail, as no two
  // samples differ by more, so a difference between the planes marks a cell with detail at the
  // given threshold. Only the first row of each cell is compared.
  const Plane<Rgb> colours = interpolate_with_flat_cells(mosaic, 15, CFA_T0_threshold, first_row);
  const Plane<Rgb> all_flat = interpolate_with_flat_cells(mosaic, 15, 255, first_row);
  std::vector<Place> cells;
  for (int y = first_row; y < mosaic.rows() - first_row; y += 2) {
    for (int x = 0; x < mosaic.columns(); x += 2) {
      if (colours(y, x) != all_flat(y, x) || colours(y, x + 1) != all_flat(y, x + 1)) cells.emplace_back(y, x);
    }
  }
  return cells;
}

TEST(FlatCells, seeTheSamplesAroundThem) {
  using Cells = std::vector<Place>;
  const Plane<int> field = flat(16, 32, 101);  // odd, so that colours of flat cells and others differ
  // One green sample is 10 above the field, first in a red row and then in a blue one. Threshold
  // 10 still takes that for flat and 9 doesn't; the lists then show which cells around the sample
  // notice it, for cells that start at row 0 and at row 1.
  const Plane<int> gr = with(field, {{{7, 8}, 111}});
  const Plane<int> gb = with(field, {{{8, 9}, 111}});
  for (int first_row : {0, 1}) {
    EXPECT_EQ(cells_with_detail(gr, 10, first_row), Cells{});
    EXPECT_EQ(cells_with_detail(gb, 10, first_row), Cells{});
  }
  EXPECT_EQ(cells_with_detail(gr, 9, 0), (Cells{{4, 6}, {4, 8}, {6, 6}, {6, 8}, {6, 10}, {8, 6}, {8, 8}, {8, 10}}));
  EXPECT_EQ(cells_with_detail(gr, 9, 1), (Cells{{5, 6}, {5, 8}, {5, 10}, {7, 6}, {7, 8}, {7, 10}, {9, 6}, {9, 8}}));
  EXPECT_EQ(cells_with_detail(gb, 9, 0), (Cells{{6, 6}, {6, 8}, {6, 10}, {8, 6}, {8, 8}, {8, 10}, {10, 8}, {10, 10}}));
  EXPECT_EQ(cells_with_detail(gb, 9, 1), (Cells{{5, 8}, {5, 10}, {7, 6}, {7, 8}, {7, 10}, {9, 6}, {9, 8}, {9, 10}}));

  // At the right edge only the cell at column 12 shows detail. The one at column 14 stays flat,
  // though it holds the 116.
  const Plane<int> right_edge = with(flat(10, 16, 100), {{{0, 15}, 116}, {{2, 13}, 108}, {{2, 15}, 108}});
  EXPECT_EQ(cells_with_detail(right_edge, 10, 0), (Cells{{0, 12}}));
  EXPECT_EQ(interpolate_with_flat_cells(right_edge, 15, 10, 0)(1, 15), (Rgb{100, 104, 100}));

  // Red is 40 in row 7 and 80 in the other odd rows. The cell at row 5 averages rows 5 and 7 to
  // 60, while the last cell, at row 7, keeps its own 40.
  const Plane<int> last_row(10, 16, [](int y, int x) { return y % 2 == 0 || x % 2 == 0 ? 100 : y == 7 ? 40 : 80; });
  EXPECT_EQ(interpolate_with_flat_cells(last_row, 15, 255, 1)(7, 4).r, 40);
  EXPECT_EQ(interpolate_with_flat_cells(last_row, 15, 255, 1)(5, 4).r, 60);
}

// Green at the blue and the red site is the mean of 100 and 120. Red and blue carry over as
// differences from green, 200 - 110 = 90 and 40 - 110 = -70, so the site with green 100 gets 190
// and 30. Quality 11 sees a single flat cell and gives its four pixels one colour.
TEST(GradientInterpolation, convertsTheSmallestFrame) {
  const Plane<int> mosaic = of_rows({{40, 100}, {120, 200}});
  for (const Plane<Rgb>& colours :
       {interpolate_by_gradient(mosaic, 15), interpolate_with_flat_cells(mosaic, 15, 10, 1)}) {
    EXPECT_EQ(colours(0, 0), (Rgb{200, 110, 40}));
    EXPECT_EQ(colours(0, 1), (Rgb{190, 100, 30}));
    EXPECT_EQ(colours(1, 0), (Rgb{210, 120, 50}));
    EXPECT_EQ(colours(1, 1), (Rgb{200, 110, 40}));
  }
  const Plane<Rgb> quality_11 = interpolate_with_flat_cells(mosaic, 15, 10, 0);
  for (Place p : {Place{0, 0}, {0, 1}, {1, 0}, {1, 1}}) EXPECT_EQ(quality_11(p.first, p.second), (Rgb{200, 110, 40}));
}

/// Sums of red, green and blue, and the checksum over the pixels.
std::array<uint32_t, 4> fingerprint(const Plane<Rgb>& colours) {
  // The sums show which colour is off and by how much, the checksum also sees where. The number of
  // bytes so far, modulo 3, tells red, green and blue apart.
  std::array<uint32_t, 4> result{};
  Bytes bytes;
  for (int y = 0; y < colours.rows(); ++y) {
    for (int x = 0; x < colours.columns(); ++x) {
      const Rgb c = colours(y, x);
      for (int value : {c.r, c.g, c.b}) {
        result[bytes.size() % 3] += static_cast<uint32_t>(value);
        bytes.push_back(static_cast<uint8_t>(value));
      }
    }
  }
  result[3] = crc32(bytes);
  return result;
}

TEST(GradientInterpolation, convertsWholeFrames) {
  using Fingerprint = std::array<uint32_t, 4>;
  // This mosaic changes strongly from pixel to pixel, so that each of the three thresholds gives
  // another fingerprint.
  const Plane<int> hard(10, 38, [](int y, int x) { return ((11 * x * x + 37 * y * y + 23 * x * y) >> 2) % 256; });
  EXPECT_EQ(fingerprint(interpolate_by_gradient(hard, 15)), (Fingerprint{48977, 47657, 44877, 0x06b015ee}));
  EXPECT_EQ(fingerprint(interpolate_by_gradient(hard, 0)), (Fingerprint{48676, 47998, 44135, 0x7b6373d7}));
  EXPECT_EQ(fingerprint(interpolate_by_gradient(hard, 63)), (Fingerprint{50080, 47863, 43159, 0x33feac63}));

  // Adds 0 to 12 to a field of one colour. Differences between samples of the same colour then lie
  // on both sides of the flat cells' threshold of 10.
  const Plane<int> soft(10, 38, [](int y, int x) {
    return mosaic_of(2, 2, {180, 120, 60})(y % 2, x % 2) + (5 * x * x + 3 * y * y + 3 * x * y) % 13;
  });
  EXPECT_EQ(fingerprint(interpolate_by_gradient(soft, 15)), (Fingerprint{70370, 47703, 25034, 0x1c29f4d3}));
  EXPECT_EQ(fingerprint(interpolate_with_flat_cells(soft, 15, 10, 1)), (Fingerprint{70437, 47850, 25073, 0x4c82869b}));
  EXPECT_EQ(fingerprint(interpolate_with_flat_cells(soft, 15, 10, 0)), (Fingerprint{70453, 47846, 25088, 0xd2ae32da}));
}

// Interpolation of qualities 2 and 14, and quality 14's own steps.

TEST(AverageInterpolation, convertsAFrame) {
  // Only green differs between the two qualities. At row 2, column 8 the neighbours are 187 and
  // 225 in the column, 19 and 137 in the row. Quality 2 averages the means 206 and 78 to 142;
  // quality 14 takes the 206 of the column, whose samples differ less.
  const Plane<int> mosaic(6, 26, slanted);
  const Plane<Rgb> quality_2 = interpolate_by_average(mosaic, false);
  const Plane<Rgb> quality_14 = interpolate_by_average(mosaic, true);
  struct Case {
    Place place;
    Rgb quality_2;
    int green_of_quality_14;
  };
  const Case cases[] = {
      // The first row.
      {{0, 0}, {107, 48, 0}, 59},
      {{0, 25}, {235, 157, 120}, 157},
      // Rows between others.
      {{2, 0}, {177, 148, 118}, 177},
      {{2, 8}, {142, 142, 78}, 206},
      {{3, 7}, {155, 91, 155}, 27},
      {{3, 25}, {135, 100, 193}, 65},
      {{4, 17}, {77, 77, 205}, 77},
      // The last row.
      {{5, 17}, {67, 136, 205}, 77},
      {{5, 0}, {131, 39, 236}, 39},
      {{5, 25}, {35, 206, 132}, 213},
  };
  for (const Case& c : cases) {
    const auto [y, x] = c.place;
    EXPECT_EQ(quality_2(y, x), c.quality_2) << y << ", " << x;
    EXPECT_EQ(quality_14(y, x), (Rgb{c.quality_2.r, c.green_of_quality_14, c.quality_2.b})) << y << ", " << x;
  }
}

// Each of the two steps rounds up: 40 and 45 give 43, 20 and 23 give 22, and these give 33.
// Quality 14 takes the pair that differs less, here the 22. In the last case both pairs differ by
// 10, and the column wins with 15.
TEST(AverageInterpolation, roundsEachAverage) {
  struct Case {
    std::array<int, 4> neighbours;  // up, down, left, right
    int quality_2, quality_14;
  };
  const Case cases[] = {
      {{0, 0, 0, 1}, 1, 0},
      {{40, 45, 20, 23}, 33, 22},
      {{50, 70, 60, 63}, 61, 62},
      {{10, 20, 100, 110}, 60, 15},
  };
  for (const Case& c : cases) {
    const auto& n = c.neighbours;
    const Plane<int> mosaic = with(flat(6, 6, 77), {{{1, 2}, n[0]}, {{3, 2}, n[1]}, {{2, 1}, n[2]}, {{2, 3}, n[3]}});
    EXPECT_EQ(interpolate_by_average(mosaic, false)(2, 2).g, c.quality_2) << testing::PrintToString(n);
    EXPECT_EQ(interpolate_by_average(mosaic, true)(2, 2).g, c.quality_14) << testing::PrintToString(n);
  }
  // Shows the order of the steps: averaging down the columns first gives 0 and 2, then 1.
  // Averaging along the rows first would give 1 and 2, then 2.
  const Plane<int> diagonal = with(flat(6, 6, 77), {{{1, 1}, 0}, {{3, 1}, 0}, {{1, 3}, 1}, {{3, 3}, 3}});
  EXPECT_EQ(interpolate_by_average(diagonal, false)(2, 2).r, 1);
}

// Where a neighbour is missing, the one on the other side stands in for it. Both pairs of a site
// then consist of equal samples, and quality 14 takes the column: 30 at the blue site and 20 at
// the red one, where quality 2 has 25.
TEST(AverageInterpolation, convertsTheSmallestFrame) {
  const Plane<int> mosaic = of_rows({{10, 20}, {30, 40}});
  const Plane<Rgb> quality_2 = interpolate_by_average(mosaic, false);
  EXPECT_EQ(quality_2(0, 0), (Rgb{40, 25, 10}));
  EXPECT_EQ(quality_2(0, 1), (Rgb{40, 20, 10}));
  EXPECT_EQ(quality_2(1, 0), (Rgb{40, 30, 10}));
  EXPECT_EQ(quality_2(1, 1), (Rgb{40, 25, 10}));
  const Plane<Rgb> quality_14 = interpolate_by_average(mosaic, true);
  EXPECT_EQ(quality_14(0, 0).g, 30);
  EXPECT_EQ(quality_14(0, 1).g, 20);
  EXPECT_EQ(quality_14(1, 0).g, 30);
  EXPECT_EQ(quality_14(1, 1).g, 20);
}

// The tested pixel is at column 10, inside the border of 8 columns. Neighbours that add up to 299
// make an edge of 101, just above the default threshold of 100, which adds 101 * 4 >> 5 = 12; a
// sum of 501 makes -101, which the shift rounds down to -13. The 200 has a large edge, but its
// neighbours are close to each other, so with -10 it is smoothed to 97.
TEST(Quality14, sharpensLuma) {
  struct Case {
    int luma;
    std::array<int, 4> neighbours;  // left, right, up, down
    int expected;
    int factor = 32, flat_threshold = 24;
  };
  const Case cases[] = {
      {100, {75, 75, 75, 75}, 100},
      {100, {75, 75, 75, 74}, 112},
      {100, {125, 125, 125, 126}, 87},
      {140, {100, 100, 100, 100}, 255, 256},
      {110, {100, 103, 90, 97}, 110},
      {110, {100, 103, 90, 97}, 97, 32, -10},
      {110, {100, 110, 90, 97}, 110, 32, -10},
      {200, {100, 103, 90, 97}, 97, 32, -10},
  };
  for (const Case& c : cases) {
    Settings s = frame_of(24, 6, 14);
    s.edge_enhance_factor = c.factor;
    s.medium_filter_diff_threshold = c.flat_threshold;
    const auto& n = c.neighbours;
    const Plane<int> luma =
        with(flat(6, 24, 55), {{{2, 10}, c.luma}, {{2, 9}, n[0]}, {{2, 11}, n[1]}, {{1, 10}, n[2]}, {{3, 10}, n[3]}});
    EXPECT_EQ(sharpen_luma(s, luma)(2, 10), c.expected)
        << c.luma << " among " << testing::PrintToString(n) << ", flat below " << c.flat_threshold;
  }
}

TEST(Quality14, smoothsChromaInsideTheBorder) {
  const Settings s = frame_of(24, 6, 14);
  // The nine weights of 28 / 256 add up to less than 1, and the shift rounds down: 10 becomes 252
  // * 10 >> 8 = 9, but -10 stays -10. For the same reason a single -1 among nine samples still
  // gives -1.
  for (auto [chroma, smooth] : {std::pair{100, 98}, {-100, -99}, {10, 9}, {-10, -10}})
    EXPECT_EQ(smooth_chroma(s, flat(6, 24, chroma))(2, 10), smooth);
  EXPECT_EQ(smooth_chroma(s, with(flat(6, 24, 0), {{{1, 8}, -1}}))(2, 10), -1);

  struct Case {
    int width, height;
    Path path;
    int last_row, first_column, last_column;
  };
  // Only one row is left out at the top and bottom, but a whole block at each side: of 70 columns
  // SSE2 smooths 16 to 53.
  const Case cases[] = {
      {64, 24, Path::p3, 22, 8, 55},
      {128, 16, Path::sse2, 14, 16, 111},
      // A width that isn't a multiple of a block.
      {70, 14, Path::p3, 12, 8, 61},
      {70, 14, Path::sse2, 12, 16, 53},
      // A single block inside.
      {24, 6, Path::p3, 4, 8, 15},
  };
  for (const Case& c : cases) {
    const Settings frame = frame_of(c.width, c.height, 14, c.path);
    const Plane<int> expected(c.height, c.width, [&](int y, int x) {
      return y >= 1 && y <= c.last_row && x >= c.first_column && x <= c.last_column ? 98 : 100;
    });
    EXPECT_EQ(rows_of(smooth_chroma(frame, flat(c.height, c.width, 100))), rows_of(expected))
        << testing::PrintToString(frame);
  }
}

TEST(Quality14, convertsAFrame) {
  const Settings s = frame_of(24, 6, 14);
  // sharp and smooth hold rows 1 to 4 and columns 8 to 15, as the rest of the frame is border.
  // chroma gives both columns of a pair the same value, so smooth lists one value for each pair.
  const Plane<int> luma(6, 24, [](int y, int x) { return 16 + (37 * x * x + 59 * y + 11 * x * y) % 220; });
  const Plane<int> chroma(6, 24, [](int y, int x) { return (23 * (x / 2) + 41 * y + 5 * (x / 2) * y) % 201 - 100; });
  const std::vector<Values> sharp = {
      {111, 91, 163, 16, 0, 91, 239, 223},
      {1, 0, 94, 255, 255, 36, 232, 227},
      {230, 232, 0, 211, 215, 18, 225, 231},
      {112, 125, 255, 153, 186, 0, 218, 235},
  };
  const std::vector<Values> smooth = {{8, -9, -3, 2}, {2, -10, 1, -11}, {-4, -11, 5, -2}, {12, 10, 9, 7}};
  const auto inside = [](int y, int x) { return y >= 1 && y <= 4 && x >= 8 && x <= 15; };
  const Plane<int> expected_luma(6, 24, [&](int y, int x) {
    return inside(y, x) ? sharp[static_cast<size_t>(y - 1)][static_cast<size_t>(x - 8)] : luma(y, x);
  });
  const Plane<int> expected_chroma(6, 24, [&](int y, int x) {
    return inside(y, x) ? smooth[static_cast<size_t>(y - 1)][static_cast<size_t>(x / 2 - 4)] : chroma(y, x);
  });
  EXPECT_EQ(rows_of(sharpen_luma(s, luma)), rows_of(expected_luma));
  EXPECT_EQ(rows_of(smooth_chroma(s, chroma)), rows_of(expected_chroma));
}

// Colour.

TEST(Matrices, followTheControls) {
  // Sines are in 4096ths. The sum over a quarter turn checks 91 values at once; the list adds
  // single values and angles beyond the quarter, down to -90.
  int sum = 0;
  for (int degrees = 0; degrees <= 90; ++degrees) sum += sine(degrees);
  EXPECT_EQ(sum, 236680);
  const std::pair<int, int> sines[] = {
      {1, 71},    {2, 142}, {30, 2048},   {60, 3547}, {89, 4095},
      {90, 4096}, {180, 0}, {270, -4096}, {359, -71}, {-90, -4096},
  };
  for (auto [degrees, value] : sines) {
    EXPECT_EQ(sine(degrees), value) << degrees;
  }

  struct Controls {
    int saturation, hue, contrast;
  };
  const auto matrices_for = [](const Controls& c) {
    Settings s;
    s.saturation = c.saturation;
    s.hue = c.hue;
    s.contrast = c.contrast;
    return make_matrices(s);
  };

  struct Case {
    Controls controls;
    Matrix yuv_matrix, yuv_full_matrix, rgb_matrix;
    int offset;
  };
  // The rows of the YUV matrices make Y, U and V from red, green and blue in 64ths. In the first
  // matrix the U and V rows add up to 1 and -1, not to 0, which is why a grey of 100 has a chroma
  // of 130 and 126 in the colour test below.
  const Case cases[] = {
      {{256, 0, 0},
       {{{12, 46, -3}, {-17, -44, 62}, {55, -43, -13}}},
       {{{14, 54, -4}, {-20, -52, 72}, {65, -50, -15}}},
       {{{103, -14, -24}, {-24, 106, -18}, {-21, -36, 122}}},
       32},
      {{400, 330, 20},
       {{{14, 53, -4}, {20, -93, 74}, {89, -23, -66}}},
       {{{16, 62, -4}, {23, -109, 86}, {103, -27, -77}}},
       {{{158, 25, -109}, {-64, 117, 20}, {56, -126, 145}}},
       -1248},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(testing::Message() << "saturation " << c.controls.saturation);
    const Matrices m = matrices_for(c.controls);
    EXPECT_EQ(m.yuv_matrix, c.yuv_matrix);
    EXPECT_EQ(m.yuv_full_matrix, c.yuv_full_matrix);
    EXPECT_EQ(m.rgb_matrix, c.rgb_matrix);
    EXPECT_EQ(m.offset, c.offset);
  }

  struct Extreme {
    Controls controls;
    Matrix rgb_matrix;
    int offset;
  };
  // The offset falls by 64 for each step of contrast above 0, but rises by only 32 for each step
  // below: 32 - 64 * 64 = -4064 and 32 + 32 * 100 = 3232.
  const Extreme extremes[] = {
      {{512, 90, 64}, {{{-34, -61, 193}, {93, 120, -117}, {-203, 253, 46}}}, -4064},
      {{300, 200, -100}, {{{-78, 136, -19}, {37, -32, 35}, {92, 97, -151}}}, 3232},
  };
  for (const Extreme& c : extremes) {
    SCOPED_TRACE(testing::Message() << "saturation " << c.controls.saturation);
    const Matrices m = matrices_for(c.controls);
    EXPECT_EQ(m.rgb_matrix, c.rgb_matrix);
    EXPECT_EQ(m.offset, c.offset);
  }
}

/// A single pixel through a conversion.
Plane<Rgb> pixel(Rgb colour) {
  return {1, 1, [=](int, int) { return colour; }};
}
Values first_of(const Yuv& yuv) { return {yuv.y(0, 0), yuv.u(0, 0), yuv.v(0, 0)}; }

/// The output bytes of a picture of one colour.
Values studio_bytes(Settings s, Rgb colour) {
  // s is a copy, so the caller's format stays as it is. The mosaic has one colour, so the first
  // pixel stands for the whole picture.
  s.format = Format::uyvy;
  const Picture p = make_picture(s, mosaic_of(s.rows(), s.columns(), colour));
  return {p[0](0, 0), p[1](0, 0), p[2](0, 0)};
}
Rgb direct_rgb(Settings s, Rgb colour) {
  // An RGB picture holds blue, green and red in this order, so the planes are read backwards.
  s.format = Format::rgb24;
  const Picture p = make_picture(s, mosaic_of(s.rows(), s.columns(), colour));
  return {p[2](0, 0), p[1](0, 0), p[0](0, 0)};
}

TEST(Colour, convertsWithTheDefaultMatrices) {
  // For 200, 100, 50 the full-range luma is (14 * 200 + 54 * 100 - 4 * 50) / 64 = 125, and the
  // studio luma (12 * 200 + 46 * 100 - 3 * 50) / 64 + 16 = 123. Pure red doesn't survive the way
  // back: its V would be 65 * 255 / 64 = 259 but stops at 127, so red returns as 229.
  struct Case {
    Rgb colour;
    Values studio;
    Rgb direct;
    Values full_range;
    Rgb back;
  };
  const Settings s = frame_of(4, 4, 2);
  const Case cases[] = {
      {{0, 0, 0}, {16, 128, 128}, {0, 0, 0}, {0, 0, 0}, {0, 0, 0}},
      {{100, 100, 100}, {102, 130, 126}, {102, 100, 102}, {100, 0, 0}, {100, 100, 100}},
      {{255, 255, 255}, {235, 132, 124}, {255, 255, 255}, {255, 0, 0}, {255, 255, 255}},
      {{255, 0, 0}, {64, 60, 240}, {255, 0, 0}, {56, -80, 127}, {229, 0, 0}},
      {{0, 255, 0}, {199, 16, 16}, {0, 255, 0}, {215, -128, -128}, {40, 255, 0}},
      {{0, 0, 255}, {16, 240, 76}, {0, 0, 255}, {0, 127, -60}, {0, 0, 220}},
      {{200, 100, 50}, {123, 55, 223}, {255, 77, 0}, {125, -87, 113}, {255, 75, 0}},
  };
  for (const Case& c : cases) {
    SCOPED_TRACE(testing::PrintToString(c.colour));
    EXPECT_EQ(studio_bytes(s, c.colour), c.studio);
    EXPECT_EQ(direct_rgb(s, c.colour), c.direct);
    const Yuv full_range = to_full_range_yuv(pixel(c.colour), make_matrices(s));
    EXPECT_EQ(first_of(full_range), c.full_range);
    EXPECT_EQ(to_rgb(full_range)(0, 0), c.back);
  }
}

TEST(Colour, doesNotWrap) {
  Settings s = frame_of(4, 4, 2);
  // More saturation pushes pure colours past the ends of their ranges. They must stop there, as U
  // does at -128 and V at 127, and not wrap round.
  s.saturation = 271;
  EXPECT_EQ(direct_rgb(s, {0, 0, 255}), (Rgb{0, 0, 255}));
  s.saturation = 400;
  for (Rgb pure : {Rgb{255, 0, 0}, {0, 255, 0}, {0, 0, 255}}) EXPECT_EQ(direct_rgb(s, pure), pure);
  s.saturation = 512;
  EXPECT_EQ(first_of(to_full_range_yuv(pixel({255, 0, 0}), make_matrices(s))), (Values{56, -128, 127}));

  s.saturation = 256;
  // With large gains on the diagonal and nothing beside it, white must still end at 235 with
  // neutral chroma, and at 255 in each colour.
  s.sensor_matrix = {1024, 0, 0, 0, 1024, 0, 0, 0, 1024};
  EXPECT_EQ(studio_bytes(s, {255, 255, 255}), (Values{235, 128, 128}));
  EXPECT_EQ(direct_rgb(s, {255, 255, 255}), (Rgb{255, 255, 255}));
}

TEST(Colour, saturatesOnTheWayBackToRgb) {
  // Y covers a whole byte, and U and V are signed. These combinations near the ends of the ranges
  // drive single colours past 0 or 255, where they must stop while the others keep their values.
  struct Case {
    int y, u, v;
    Rgb rgb;
  };
  const Case cases[] = {
      {255, 127, -128, {80, 213, 255}},
      {255, -128, 127, {255, 209, 33}},
      {246, 6, -30, {205, 254, 255}},
      {0, -128, 127, {173, 0, 0}},
      {179, 43, -128, {4, 241, 253}},
      // Far from every limit.
      {100, -1, -1, {98, 101, 98}},
  };
  for (const auto& [y, u, v, rgb] : cases) {
    EXPECT_EQ(to_rgb({flat(1, 1, y), flat(1, 1, u), flat(1, 1, v)})(0, 0), rgb) << y << ", " << u << ", " << v;
  }
}

TEST(EdgeEnhancement, sharpensInsideItsLimits) {
  // The defaults count here: thresholds 100 and 1530 and a factor of 32. These settings have no
  // size, so the size comes from the plane.
  Settings s;
  const Plane<int> plane = of_rows({
      {20, 30, 200, 210, 90, 40},
      {25, 35, 190, 220, 10, 60},
      {240, 230, 60, 50, 130, 135},
      {0, 255, 128, 64, 32, 16},
  });
  const std::vector<Values> sharp_plane = {
      {20, 93, 255, 151, 28, 40},
      {102, 90, 200, 160, 0, 81},
      {255, 255, 37, 0, 92, 135},
      {0, 226, 59, 64, 47, 16},
  };
  EXPECT_EQ(rows_of(enhance_edges(s, plane)), sharp_plane);

  // A pixel gains from brighter neighbours to its right and below and loses from those to its left
  // and above; a corner counts both ways. The pixel up and left of the dot gains 2 * 219 * 32 /
  // 256 = 54 and ends at 70, while those right of the dot and below it sink to 0. The dot itself
  // has equal neighbours and stays.
  const Plane<int> dot = with(flat(5, 5, 16), {{{2, 2}, 235}});
  const std::vector<Values> sharp_dot = {
      {16, 16, 16, 16, 16}, {16, 70, 43, 16, 16}, {16, 43, 235, 0, 16}, {16, 16, 0, 0, 16}, {16, 16, 16, 16, 16},
  };
  EXPECT_EQ(rows_of(enhance_edges(s, dot))[2][2], 235);
  EXPECT_EQ(rows_of(enhance_edges(s, dot)), sharp_dot);

  // At the step the three neighbours on the right exceed those on the left by 300 in all, and 300
  // * 32 / 256 = 37.5 is cut to 37. The reversed step falls, and -37.5 becomes -38. Both
  // thresholds are strict, so a 300 in either of them leaves the step alone.
  const Plane<int> step(4, 6, [](int, int x) { return x < 3 ? 50 : 150; });
  EXPECT_EQ(rows_of(enhance_edges(s, step))[1], (Values{50, 50, 87, 187, 150, 150}));
  EXPECT_EQ(rows_of(enhance_edges(s, Plane(4, 6, [&](int y, int x) { return step(y, 5 - x); })))[1],
            (Values{150, 150, 112, 12, 50, 50}));
  s.edge_threshold = 300;
  EXPECT_EQ(rows_of(enhance_edges(s, step)), rows_of(step));
  s.edge_threshold = 100;
  s.edge_threshold2 = 300;
  EXPECT_EQ(rows_of(enhance_edges(s, step)), rows_of(step));
}

TEST(Quality12, showsTheEnhancedMosaic) {
  Settings s = frame_of(10, 4, 12);
  // Inside, the slope gives 3 * 22 across and 3 * 80 down, and 306 * 32 / 256 adds 38. Neighbours
  // beyond the edge are reflected, so the first and last row have only the 66 across, which is
  // under the threshold. The first and last column have only the 240 down, which adds 30.
  const std::vector<Values> sharp_slope = {
      {0, 11, 22, 33, 44, 55, 66, 77, 88, 99},
      {70, 89, 100, 111, 122, 133, 144, 155, 166, 169},
      {110, 129, 140, 151, 162, 173, 184, 195, 206, 209},
      {120, 131, 142, 153, 164, 175, 186, 197, 208, 219},
  };
  EXPECT_EQ(rows_of(enhance_edges(s, Plane(4, 10, [](int y, int x) { return 11 * x + 40 * y; }))), sharp_slope);
  // A step of 35 makes an edge of 105, which adds 13 on both sides of it. The samples 113 and 148
  // show as luma 113 and 143, the untouched 100 and 135 as 102 and 132.
  const Picture step = make_picture(s, Plane(4, 10, [](int, int x) { return x < 5 ? 100 : 135; }));
  EXPECT_EQ(rows_of(step[0])[1], (Values{102, 102, 102, 102, 113, 143, 132, 132, 132, 132}));

  // Even a threshold of 0 leaves a flat field alone, since its edge is 0 and so not above it.
  s.edge_threshold = 0;
  EXPECT_EQ(studio_bytes(s, {180, 180, 180}), (Values{171, 131, 125}));
  EXPECT_EQ(direct_rgb(s, {180, 180, 180}), (Rgb{183, 180, 183}));
}

// Output.

/// A picture whose luma or blue is the column's number, and whose chroma names the group of two pixels that it belongs
/// to: U 100 + g, V 200 + g.
Picture numbered(int rows, int columns, int first, int step) {
  return {Plane(rows, columns, [=](int, int x) { return first + step * x; }),
          Plane(rows, columns, [](int, int x) { return 100 + x / 2; }),
          Plane(rows, columns, [](int, int x) { return 200 + x / 2; })};
}

Bytes first_row(const Bytes& bytes, size_t size) {
  return {bytes.begin(), bytes.begin() + static_cast<ptrdiff_t>(size)};
}

TEST(Output, scalesAndMirrorsRows) {
  struct Case {
    Format format;
    int decimation;
    bool h_mirror;
    int first, step;
    Bytes row;
  };
  // Enlarging repeats the first pixel and then puts each average before the pixel to its right:
  // 10, 10, 15, 20. Reducing takes every second or fourth pixel as it is, with the chroma of its
  // group, so luma 0, 2, 4, 6 comes with groups 0 and 2. Mirroring turns the pixels round but
  // leaves U before V.
  const Case cases[] = {
      {Format::i420, -1, false, 10, 10, {10, 10, 15, 20, 25, 30, 35, 40, 45, 50, 55, 60, 65, 70, 75, 80}},
      {Format::i420, -1, true, 10, 10, {80, 75, 70, 65, 60, 55, 50, 45, 40, 35, 30, 25, 20, 15, 10, 10}},
      {Format::uyvy, -1, true, 10, 10, {103, 80, 203, 75, 103, 70, 203, 65, 102, 60, 202, 55, 102, 50, 202, 45,
                                        101, 40, 201, 35, 101, 30, 201, 25, 100, 20, 200, 15, 100, 10, 200, 10}},
      {Format::uyvy, 0, true, 0, 1, {103, 7, 203, 6, 102, 5, 202, 4, 101, 3, 201, 2, 100, 1, 200, 0}},
      {Format::yuyv, 1, false, 0, 1, {0, 100, 2, 200, 4, 102, 6, 202}},
      {Format::yuyv, 1, true, 0, 1, {6, 102, 4, 202, 2, 100, 0, 200}},
      {Format::yuyv, 2, false, 0, 1, {0, 100, 4, 200}},
  };
  for (const Case& c : cases) {
    Settings s = frame_of(8, 8, 2);
    s.format = c.format;
    s.decimation = c.decimation;
    s.h_mirror = c.h_mirror;
    EXPECT_EQ(first_row(written(s, numbered(8, 8, c.first, c.step)), c.row.size()), c.row) << testing::PrintToString(s);
  }

  Settings s = frame_of(2, 2, 2);
  s.decimation = -1;
  // Rows are widened before they are averaged: 0, 0, 1, 1 and 2, 2, 2, 1 have 1, 1, 2, 1 between
  // them. Averaging down first would give 1 in the third place. The last row stands twice.
  const Plane<int> luma = of_rows({{0, 1}, {2, 1}});
  EXPECT_EQ(first_row(written(s, {luma, luma, luma}), 16), (Bytes{0, 0, 1, 1, 1, 1, 2, 1, 2, 2, 2, 1, 2, 2, 2, 1}));
}

TEST(Output, placesRowsInMemory) {
  // One chroma row, from source row 2, with half of each plane unused.
  Settings s = frame_of(64, 6, 2);
  // The output has 32 by 3 pixels, so each chroma plane has 96 / 4 = 24 bytes, of which its single
  // row fills 16.
  s.decimation = 1;
  const Plane<int> row_number(6, 64, [](int y, int) { return y; });
  for (bool v_mirror : {false, true}) {
    s.v_mirror = v_mirror;
    const Bytes bytes = written(s, {row_number, row_number, row_number});
    Bytes expected;
    // Inserting at the front turns the order of the rows round for the vertical mirror.
    for (int row : {0, 2, 4})
      expected.insert(v_mirror ? expected.begin() : expected.end(), 32, static_cast<uint8_t>(row));
    for (int plane = 0; plane < 2; ++plane) {
      expected.insert(expected.end(), 16, 2);
      expected.insert(expected.end(), 8, untouched);
    }
    EXPECT_EQ(bytes, expected);
  }

  s = frame_of(640, 480, 2);
  s.format = Format::rgb24;
  // The single 1 marks the top left pixel. RGB is stored bottom up, so it starts at 3 * 640 * 479
  // = 919680; the horizontal mirror moves it 3 * 639 bytes further, and the vertical one alone
  // brings it to 0.
  const Plane<int> corner(480, 640, [](int y, int x) { return y == 0 && x == 0 ? 1 : 0; });
  const auto place = [&] {
    const Bytes bytes = written(s, {corner, corner, corner});
    return std::find(bytes.begin(), bytes.end(), 1) - bytes.begin();
  };
  EXPECT_EQ(place(), 919680);
  s.h_mirror = true;
  EXPECT_EQ(place(), 921597);
  s.h_mirror = false;
  s.v_mirror = true;
  EXPECT_EQ(place(), 0);
}

// Both checksums cover the whole destination, one without and one with the horizontal mirror.
struct Checksums {
  Format format;
  int quality;
  int decimation;
  uint32_t plain, mirrored;
};

TEST(Output, writesWholeFrames) {
  // Luma lies in 0 to 255 and chroma in 16 to 240. For RGB24 the same planes serve as blue, green
  // and red.
  const auto plane = [](int cx, int cy, int cxy, int range, int first) {
    return Plane(8, 16, [=](int y, int x) { return first + (cx * x + cy * y + cxy * x * y) % range; });
  };
  const Picture picture{plane(37, 59, 11, 256, 0), plane(29, 17, 5, 225, 16), plane(23, 41, 3, 225, 16)};
  const Checksums cases[] = {
      // 1:1.
      {Format::i420, 2, 0, 0x964d8e3c, 0x0edd0827},
      {Format::uyvy, 2, 0, 0x9a319271, 0x88d62458},
      {Format::rgb24, 2, 0, 0x7152ca9b, 0x15a4d5e4},
      // 2:1.
      {Format::i420, 2, 1, 0xbbf4e553, 0x88cbb75a},
      {Format::uyvy, 2, 1, 0xfc8c1b5c, 0x416e3c43},
      {Format::rgb24, 2, 1, 0x7a5de16f, 0xe98b7592},
      // 4:1.
      {Format::i420, 2, 2, 0xce764375, 0x2fd3ec77},
      {Format::uyvy, 2, 2, 0x18670995, 0xad073caf},
      {Format::rgb24, 2, 2, 0xdb40df5b, 0x259e5e07},
      // 1:2.
      {Format::i420, 2, -1, 0xcf987ebb, 0x5ca0c3a7},
      {Format::uyvy, 2, -1, 0x886e3386, 0xc46e22e8},
      {Format::rgb24, 2, -1, 0x18bcac8e, 0x5c09fc9f},
  };
  for (const Checksums& c : cases) {
    Settings s = frame_of(16, 8, c.quality);
    s.format = c.format;
    s.decimation = c.decimation;
    EXPECT_EQ(crc32(written(s, picture)), c.plain) << testing::PrintToString(s);
    s.h_mirror = true;
    EXPECT_EQ(crc32(written(s, picture)), c.mirrored) << testing::PrintToString(s);
  }
}

// Unlike the test above, this one starts from raw samples and goes through process_frame, for the
// two single-pass qualities.
TEST(SinglePass, convertsWholeFrames) {
  const Checksums cases[] = {
      // 1:1.
      {Format::i420, 3, 0, 0xd3062ff6, 0x1d27c6f9},
      {Format::uyvy, 3, 0, 0xbea15f6e, 0x6bbd95b0},
      {Format::rgb24, 3, 0, 0xfb13a13c, 0x54a4c8a9},
      {Format::i420, 13, 0, 0xc0de2496, 0xc8c10839},
      // 2:1.
      {Format::i420, 3, 1, 0x4f7558a9, 0x987b9232},
      {Format::uyvy, 3, 1, 0x051920c7, 0x4cc46109},
      {Format::rgb24, 3, 1, 0x42c7a80d, 0x4adfda64},
      {Format::i420, 13, 1, 0xbad435fe, 0xe8b45b01},
      // 4:1.
      {Format::i420, 3, 2, 0xa0406076, 0x9a79feae},
      {Format::uyvy, 3, 2, 0x16951a22, 0x41ac7762},
      {Format::rgb24, 3, 2, 0x0c704f21, 0x1e43ecd6},
      {Format::i420, 13, 2, 0x0f1cdf83, 0xefb0c96c},
      // 1:2.
      {Format::i420, 3, -1, 0x821bd643, 0xeab473da},
      {Format::uyvy, 3, -1, 0x23697c8d, 0x97fbf4b9},
      {Format::rgb24, 3, -1, 0x321ce448, 0x996c0226},
      {Format::i420, 13, -1, 0x215293ba, 0x9f5214ff},
  };
  for (const Checksums& c : cases) {
    Settings s = frame_of(16, 8, c.quality);
    s.format = c.format;
    s.decimation = c.decimation;
    EXPECT_EQ(crc32(convert(s, slanted).destination), c.plain) << testing::PrintToString(s);
    s.h_mirror = true;
    EXPECT_EQ(crc32(convert(s, slanted).destination), c.mirrored) << testing::PrintToString(s);
  }
}

TEST(SinglePass, convertsCells) {
  // Quality 3 gives the four pixels the red and blue of their cell. Green is the sample itself at
  // green sites and the mean of 90 and 121, 106, at the others, hence the luma 118, 106, 128, 118.
  // In RGB the lower row comes first, so the bytes begin with the pixel whose green is 121.
  const auto cell = [](int b, int gb, int gr, int r) {
    return [=](int y, int x) { return y == 0 ? (x == 0 ? b : gb) : x == 0 ? gr : r; };
  };
  Settings s = frame_of(2, 2);
  EXPECT_EQ(convert(s, cell(60, 90, 121, 150)).destination, (Bytes{118, 106, 128, 118, 73, 174}));
  EXPECT_EQ(convert(s, cell(0, 0, 0, 255)).destination, (Bytes{64, 64, 64, 64, 60, 240}));
  s.format = Format::rgb24;
  EXPECT_EQ(convert(s, cell(60, 90, 121, 150)).destination, (Bytes{6, 127, 196, 6, 102, 196, 6, 102, 196, 6, 76, 196}));
  s.saturation = 320;
  EXPECT_EQ(convert(s, cell(255, 0, 0, 0)).destination, (Bytes{255, 0, 0, 255, 0, 0, 255, 0, 0, 255, 0, 0}));

  // Quality 13 shows the samples themselves: 16 higher as luma with neutral chroma, or as grey in
  // RGB, again with the lower row first.
  s = frame_of(2, 2, 13);
  EXPECT_EQ(convert(s, cell(10, 20, 30, 40)).destination, (Bytes{26, 36, 46, 56, 128, 128}));
  s.format = Format::rgb24;
  EXPECT_EQ(convert(s, cell(10, 20, 30, 40)).destination, (Bytes{30, 30, 30, 40, 40, 40, 10, 10, 10, 20, 20, 20}));
}

TEST(SinglePass, enlargesInItsOwnWay) {
  // In I420 and RGB24 the first pixel is repeated and averages stand before their right neighbour.
  // In UYVY averages follow their left neighbour, and the last pixel is repeated. Mirrored, the
  // three formats give the same row.
  const Bytes plain{0, 0, 5, 10, 15, 20, 25, 30}, plain_packed{0, 5, 10, 15, 20, 25, 30, 30},
      mirror_image{30, 25, 20, 15, 10, 5, 0, 0};
  for (Format format : {Format::i420, Format::uyvy, Format::rgb24}) {
    for (bool h_mirror : {false, true}) {
      Settings s = frame_of(4, 2);
      s.format = format;
      s.decimation = -1;
      s.h_mirror = h_mirror;
      const Bytes bytes = written(s, numbered(2, 4, 0, 10));
      const size_t pixel_size = format == Format::i420 ? 1 : format == Format::uyvy ? 2 : 3;
      Bytes luma;
      // Reads plane 0 in each format: luma in YUV, blue as the first byte of an RGB pixel. In UYVY
      // luma is the second byte.
      for (size_t x = 0; x < 8; ++x) luma.push_back(bytes[x * pixel_size + (format == Format::uyvy ? 1 : 0)]);
      EXPECT_EQ(luma, h_mirror                 ? mirror_image
                      : format == Format::uyvy ? plain_packed
                                               : plain)
          << testing::PrintToString(s);
    }
  }

  struct Case {
    Format format;
    bool v_mirror;
    std::array<uint8_t, 4> rows;
  };
  // The samples 100 and 200 show as 116 and 216 in I420. In each case the repeated row is the last
  // one in memory, whether the picture is mirrored or not.
  const Case cases[] = {
      {Format::i420, false, {116, 166, 216, 216}},
      {Format::i420, true, {216, 166, 116, 116}},
      {Format::rgb24, false, {200, 150, 100, 100}},
      {Format::rgb24, true, {100, 150, 200, 200}},
  };
  for (const Case& c : cases) {
    Settings s = frame_of(2, 2, 13);
    s.format = c.format;
    s.decimation = -1;
    s.v_mirror = c.v_mirror;
    const Bytes bytes = convert(s, [](int y, int) { return y == 0 ? 100 : 200; }).destination;
    // Four output pixels take 4 bytes of luma or 12 bytes of RGB. The first byte of each row is
    // enough, as the samples change only from row to row.
    const size_t pitch = c.format == Format::i420 ? 4 : 12;
    EXPECT_EQ((std::array{bytes[0], bytes[pitch], bytes[2 * pitch], bytes[3 * pitch]}), c.rows)
        << testing::PrintToString(s);
  }
}

TEST(Fallback, movesItsBlock) {
  Settings s = frame_of(640, 480, 4);
  Bytes source = raw_frame(s, [](int, int) { return 100; });
  State state;
  // V follows Y and U, so it starts at five quarters of the pixel count. The block moves 64 bytes
  // with each frame, and after five places 40 rows down. Frame 30 has 29 moves behind it and shows
  // the block at 5 * 12800 + 4 * 64 = 64256; frame 31 starts again at 0.
  const size_t v = 640 * 480 * 5 / 4;
  for (auto [frame, offset] : {std::pair{1u, 0u}, {2u, 64u}, {6u, 12800u}, {30u, 64256u}, {31u, 0u}}) {
    Bytes destination;
    for (; state.n_frame < frame;) {
      // The destination is filled anew for each frame, so only the block of the last one is in it,
      // while the state goes on through the whole list.
      destination.assign(s.output_size(), untouched);
      EXPECT_FALSE(process_frame(s, source.data(), destination.data(), state));
    }
    Bytes chroma(640 * 480 / 4, 128);
    for (size_t row = 0; row < 40; ++row)
      std::fill_n(chroma.begin() + static_cast<ptrdiff_t>(offset + 320 * row), 64, uint8_t{255});
    EXPECT_TRUE(std::equal(chroma.begin(), chroma.end(), destination.begin() + static_cast<ptrdiff_t>(v)))
        << "frame " << frame;
    EXPECT_EQ(destination[0], 100);
  }

  struct Case {
    int width, height;
    Path path;
    int steps;
  };
  const Case cases[] = {
      {240, 180, Path::p3, 1},
      {240, 180, Path::sse2, 0},
      {352, 288, Path::p3, 0},
      {352, 288, Path::sse2, 0},
  };
  for (const Case& c : cases) {
    const Settings frame = frame_of(c.width, c.height, 4, c.path);
    const State after = convert(frame, [](int, int) { return 100; }).state;
    // Each path has a position of its own, P3 the first and SSE2 the second. The cases tell
    // whether a single frame has moved it.
    EXPECT_EQ(after.fallback_anim[c.path == Path::p3 ? 0 : 1], c.steps) << testing::PrintToString(frame);
  }
}

// Statistics.

TEST(Statistics, haveAScaleForEachChain) {
  struct Case {
    int width, height, quality;
    bool median;
    uint32_t p3, sse2;
  };
  // The median filter matters only for qualities 0 to 2. At 48x20 and quality 0, P3 keeps 16 * 8 /
  // 4 = 32 cells, which gives 48 * 20 * 256 / 32 = 7680. SSE2 would leave out 64 columns, more
  // than there are, and gets 1024.
  const Case cases[] = {
      {640, 480, 0, false, 1105, 1166},
      {640, 480, 1, false, 1091, 1135},
      {640, 480, 2, false, 1068, 1096},
      {640, 480, 0, true, 1129, 1210},
      {640, 480, 1, true, 1115, 1177},
      {640, 480, 2, true, 1091, 1135},
      {640, 480, 10, true, 1105, 1166},
      {640, 480, 11, true, 1091, 1135},
      {640, 480, 14, true, 1091, 1135},
      {640, 480, 3, true, 1024, 1024},
      {640, 480, 12, true, 1024, 1024},
      {640, 480, 13, true, 0, 0},
      // Too small for the borders on the SSE2 path.
      {48, 20, 0, false, 7680, 1024},
      {64, 17, 0, true, 46421, 1024},
  };
  for (const Case& c : cases) {
    Settings s = frame_of(c.width, c.height, c.quality);
    s.medium_filter_enabled = c.median;
    EXPECT_EQ(chain_stats_scale(s), c.p3) << testing::PrintToString(s);
    s.path = Path::sse2;
    EXPECT_EQ(chain_stats_scale(s), c.sse2) << testing::PrintToString(s);
  }
}

TEST(Statistics, haveNormalisersForEachGrid) {
  struct Case {
    int width, height;
    Path path;
    uint32_t red, green;
  };
  // Windows are whole blocks wide: of 320 columns P3 makes windows of 5 * 8 = 40 and SSE2 of 2 *
  // 16 = 32, so SSE2 has fewer samples to divide by and larger factors.
  const Case cases[] = {
      {640, 480, Path::p3, 655, 327},
      {640, 480, Path::sse2, 655, 327},
      {1280, 1024, Path::p3, 154, 77},
      {320, 240, Path::p3, 2621, 1310},
      {320, 240, Path::sse2, 3276, 1638},
      {100, 1000, Path::p3, 3158, 1579},
      // Too narrow for eight windows.
      {100, 1000, Path::sse2, 0, 0},
  };
  for (const Case& c : cases) {
    const Settings s = frame_of(c.width, c.height, 1, c.path);
    EXPECT_EQ(sub_window_norm(s), (Triple{c.red, c.green, c.red})) << testing::PrintToString(s);
  }
}

/// The sums before they become means.
template <class Raw>
Statistics gathered(const Settings& s, Raw raw) {
  // normalise isn't called here, so the tests see plain sums and counts that aren't scaled.
  Statistics statistics;
  gather(s, correct(s, raw_frame(s, raw).data()), statistics);
  return statistics;
}

TEST(Statistics, sampleCells) {
  const auto flat_100 = [](int, int) { return 100; };
  struct Case {
    int quality;
    Path path;
    uint32_t cells;
  };
  // Quality 0 on P3 visits 119 row pairs with 38 groups of 4 cells, 18088 in all. Quality 3 leaves
  // nothing out at the edges: 120 * 40 * 4 = 19200 on P3, and 120 * 20 * 8 on SSE2.
  const Case cases[] = {
      {0, Path::p3, 18088},   {1, Path::p3, 18564},   {3, Path::p3, 19200},
      {0, Path::sse2, 17136}, {1, Path::sse2, 18088}, {3, Path::sse2, 19200},
  };
  for (const Case& c : cases) {
    const Settings frame = frame_of(640, 480, c.quality, c.path);
    EXPECT_EQ(gathered(frame, flat_100).n_qual_2x2_whole_frame, c.cells) << testing::PrintToString(frame);
  }

  // The group of row pair 41 and block 25 is sampled further down and to the right, but counts for its own sub-window.
  const Settings s = frame_of(640, 480, 1);
  // These are the columns of the group's four cells, which starts at column 200. The red sample of
  // a cell lies one column further, in its second row, 87.
  for (int x : {202, 206, 210, 214}) {
    const Statistics one = gathered(s, [=](int row, int column) { return row == 87 && column == x + 1 ? 100 : 0; });
    EXPECT_EQ(one.rgb_means_sub_windows[10], (Triple{100, 0, 0})) << x;
  }

  Settings small = frame_of(64, 24, 2);
  small.medium_filter_enabled = true;
  std::vector<size_t> used;
  const Statistics statistics = gathered(small, flat_100);
  for (size_t i = 0; i < 49; ++i) {
    if (statistics.rgb_means_sub_windows[i][0] != 0) used.push_back(i);
  }
  // A window is one block wide and two row pairs high here. Groups stand at blocks 1, 3 and 5 and
  // at odd row pairs up to 9, so only window columns 1, 3 and 5 of the first five rows get a sum.
  EXPECT_EQ(used, (std::vector<size_t>{1, 3, 5, 9, 11, 13, 17, 19, 21, 25, 27, 29, 33, 35, 37}));
}

TEST(Statistics, countGroupsInTheHistograms) {
  const Settings s =
      frame_of(24, 6, 2);  // a single group, whose cells are at columns 10, 14, 18 and 22 of the last two rows
  const auto red = [](std::array<int, 4> values) {
    return
        [=](int y, int x) { return y % 2 == 1 && x % 2 == 1 && x >= 8 ? values[static_cast<size_t>((x - 8) / 4)] : 0; };
  };
  Settings open = s;
  // Red without green would fail the default limits on the differences, so these are opened as far
  // as samples can differ.
  open.qual_GrmR = open.qual_BmGb_m_GrmR = open.qual_BmGb_p_GrmR = {-255, 255};
  // The mean of the group picks the bin, 101 / 4 = 25, and its four cells are counted there. With
  // red limited to 10, the other three cells add nothing but still count in the divisor: 10 / 4 =
  // 2.
  EXPECT_EQ(gathered(open, red({10, 20, 30, 41})).r_histogram[25], 4u);
  open.qual_R = {0, 10};
  EXPECT_EQ(gathered(open, red({10, 20, 30, 41})).r_histogram[2], 4u);

  Statistics statistics = gathered(frame_of(64, 24, 2), [](int, int) { return 100; });
  // 15 groups of 4 cells give 60, and green has two samples per cell. Once the bin is emptied, the
  // whole histogram must be empty.
  EXPECT_EQ(std::exchange(statistics.r_histogram[100], 0), 60u);
  EXPECT_EQ(std::exchange(statistics.g_histogram[100], 0), 120u);
  EXPECT_EQ(statistics.r_histogram, Histogram{});
  EXPECT_EQ(statistics.g_histogram, Histogram{});
  // Here normalise has run, and the scale of 2048 turns 60 cells into 60 * 2048 / 256 = 480.
  EXPECT_EQ(convert(frame_of(64, 24, 2), [](int, int) { return 100; }).state.statistics.n_qual_2x2_whole_frame, 480u);
}

TEST(Statistics, mixStepsAndTestForExposure) {
  // Cells in the left block have gone through the tone table and those in the right one haven't: 2
  // * 180 + 2 * 128 = 616 on P3, and twice that with the eight cells of SSE2. The frame is too
  // small for sub-windows, so the sums land in record 48.
  for (auto [path, red] : {std::pair{Path::p3, 616u}, {Path::sse2, 1232u}}) {
    Settings s = frame_of(path == Path::p3 ? 24 : 48, 6, 2, path);
    s.rgb_gamma_table[128] = 180;
    EXPECT_EQ(gathered(s, [](int, int) { return 128; }).rgb_means_sub_windows[48], (Triple{red, 2 * red, red}));
  }

  struct Case {
    std::array<int, 4> cell;
    uint32_t accepted;
  };
  // The values are blue, Gb, Gr and red. Both limits belong to the window: a darkest sample of 220
  // or a brightest of 40 passes, 221 or 39 doesn't. The frame holds one group of four cells, hence
  // 4 or 0.
  const Case cases[] = {
      {{230, 240, 221, 255}, 0}, {{230, 240, 220, 255}, 4}, {{0, 0, 0, 255}, 4}, {{39, 0, 0, 0}, 0}, {{40, 0, 0, 0}, 4},
  };
  for (const Case& c : cases) {
    Settings s = frame_of(24, 6, 2);
    s.qAE_RGB = {40, 220};
    EXPECT_EQ(gathered(s, [&](int y, int x) { return c.cell[static_cast<size_t>(2 * (y % 2) + x % 2)]; })
                  .n_qAE_2x2_whole_frame,
              c.accepted)
        << testing::PrintToString(c.cell);
  }
}

TEST(Statistics, ofSinglePassesCoverTheWholeFrame) {
  Settings s = frame_of(32, 4, 3);
  s.qual_R = s.qual_G = s.qual_B = {50, 255};
  s.qual_BmGb = s.qual_GrmR = s.qual_BmGb_m_GrmR = s.qual_BmGb_p_GrmR = {-510, 510};
  // The right half is 0 and fails the limit of 50. P3 makes two groups, which fall in bins 100 and
  // 0. SSE2 makes a single group of eight cells with four accepted, and 400 / 8 puts all eight in
  // bin 50.
  const auto half = [](int, int x) { return x < 16 ? 100 : 0; };
  Statistics p3 = gathered(s, half);
  EXPECT_EQ(p3.r_histogram[100], 4u);
  EXPECT_EQ(p3.r_histogram[0], 4u);
  s.path = Path::sse2;
  EXPECT_EQ(gathered(s, half).r_histogram[50], 8u);
  EXPECT_EQ(gathered(s, half).n_qual_2x2_whole_frame, 4u);
  EXPECT_EQ(gathered(s, half).qual_rgb_means_whole_frame[0], 400u);

  s = frame_of(32, 4, 3);
  // The table blanks the left block of each group, so only the right one adds up. On P3 that is 2
  // * 100 + 2 * 200 = 600, times 4 is 2400; on SSE2 the right block is the bright half, and 4 *
  // 200 * 4 = 3200.
  s.rgb_gamma_table.fill(0);
  const auto bright = [](int, int x) { return x < 16 ? 100 : 200; };
  EXPECT_EQ(gathered(s, bright).rgb_means_whole_frame, (Triple{2400, 4800, 2400}));
  s.path = Path::sse2;
  EXPECT_EQ(gathered(s, bright).rgb_means_whole_frame, (Triple{3200, 6400, 3200}));

  // With 40 columns the last group is cut off after two cells on both paths, so ten cells count.
  for (Path path : {Path::p3, Path::sse2}) {
    const Statistics cut_off = gathered(frame_of(40, 4, 3, path), [](int, int) { return 100; });
    EXPECT_EQ(cut_off.r_histogram[100], 10u);
    EXPECT_EQ(cut_off.rgb_means_whole_frame[0], 4000u);
  }
}

TEST(Statistics, becomeMeans) {
  Statistics one;
  // The sum goes through 1000 * 1105 >> 8 = 4316 to the record 690, and the whole-frame mean
  // divides 4316 by the 76800 cells of the frame, rounded to nearest. Green has two samples per
  // cell, so the same 12345 is divided by 200 instead of 100.
  one.rgb_means_sub_windows[0][0] = 1000;
  one.qAE_rgb_means_whole_frame = {12345, 12345, 0};
  one.n_qAE_2x2_whole_frame = 100;
  const Settings s = frame_of(640, 480, 0);
  normalise(s, 1105, one);
  EXPECT_EQ(one.rgb_means_sub_windows[0][0], 690u);
  EXPECT_EQ(one.rgb_means_whole_frame[0], (4316 * 256 + 38400) / 76800u);
  EXPECT_EQ(one.qAE_rgb_means_whole_frame, (Triple{31603, 15802, 0}));
  EXPECT_EQ(one.n_qAE_2x2_whole_frame, 431u);

  Statistics all;
  // Each record becomes 690, yet their mean is 689, as the factor 341 / 16384 falls just short of
  // 1 / 48.
  for (size_t i = 0; i < 48; ++i) all.rgb_means_sub_windows[i][0] = 1000;
  normalise(s, 1105, all);
  EXPECT_EQ(all.rgb_means_all_sub_windows[0], 689u);

  struct Case {
    int width, height, quality, value;
    Path path;
    Triple whole_frame;
  };
  // An exact mean of 100 would be 25600. 482 rows make 241 row pairs, of which 120 are sampled, a
  // little less than the half that the factor 4 assumes, hence 25494. The cases of quality 1 end
  // above the exact mean through their scale.
  const Case cases[] = {
      {640, 480, 1, 100, Path::sse2, {26732, 26732, 26732}},
      {640, 480, 3, 100, Path::p3, {25600, 25600, 25600}},
      {640, 482, 3, 100, Path::p3, {25494, 25494, 25494}},
      {176, 144, 3, 100, Path::sse2, {25600, 25600, 25600}},
      // So narrow that the means exceed the samples.
      {96, 1024, 1, 255, Path::sse2, {87716, 87716, 87716}},
  };
  for (const Case& c : cases) {
    const Settings frame = frame_of(c.width, c.height, c.quality, c.path);
    const Statistics statistics = convert(frame, [&](int, int) { return c.value; }).state.statistics;
    EXPECT_EQ(statistics.rgb_means_whole_frame, c.whole_frame) << testing::PrintToString(frame);
  }
  const auto flat_100 = [](int, int) { return 100; };
  const Statistics quarter = convert(frame_of(320, 240, 1), flat_100).state.statistics;
  // A window is five blocks wide and groups start only at odd blocks, so window 9, with blocks 5,
  // 7 and 9, gathers 120 of its 400 cells where a quarter would be 100. Together with the scale
  // this lifts 25600 to 34943.
  EXPECT_EQ(quarter.rgb_means_sub_windows[9], (Triple{34943, 34930, 34943}));
  EXPECT_EQ(quarter.rgb_means_all_sub_windows, (Triple{27175, 27165, 27175}));
  const Statistics full = convert(frame_of(640, 480, 1, Path::sse2), flat_100).state.statistics;
  // Window 0 has groups at blocks 1 and 3, window 9 at 5, 7 and 9, hence records in the ratio of 2
  // to 3.
  EXPECT_EQ(full.rgb_means_sub_windows[0][0], 22687u);
  EXPECT_EQ(full.rgb_means_sub_windows[9][0], 34031u);
  EXPECT_EQ(full.qAE_rgb_means_whole_frame[0], 25600u);
}

TEST(Statistics, haveDerivedMeans) {
  Statistics statistics;
  // Red and blue rise evenly with the window's number, so their weighted means stay the same for
  // each centre weight. Green rises with its square and shows the weight: the more the centre
  // counts, the closer green comes to the 568 of means_4pts.
  for (uint32_t w = 0; w < 48; ++w) statistics.rgb_means_sub_windows[w] = {100 * w, w * w, 7 * w + 3};
  statistics.rgb_means_all_sub_windows = {2350, 752, 167};
  const Settings s = frame_of(640, 480, 0);
  EXPECT_EQ(means_4pts(s, statistics), (Triple{2350, 568, 167}));
  EXPECT_EQ(means_central(s, statistics, 3), (Triple{2350, 698, 167}));
  EXPECT_EQ(means_central(s, statistics, 7), (Triple{2350, 676, 167}));
  EXPECT_EQ(means_central(s, statistics, 15), (Triple{2350, 649, 167}));
}

TEST(Statistics, ofWholeFrames) {
  struct Case {
    int width, height, quality;
    bool median;
    Path path;
    uint32_t scale;
    Triple qual_means;
    uint32_t qual_count;
    Triple qAE_means;
    uint32_t qAE_count;
    Triple whole_frame, all_windows, record_9, outside;
    uint32_t histogram_total, histogram_sum;
  };
  // clang-format off
  const Case cases[] = {
    {288, 56, 0, false, Path::p3,   1466, {27556, 25639, 23751}, 3888, {29844, 29720, 29396}, 3836,
     {38394, 38761, 38929}, {46406, 46910, 47230}, {38068, 40910, 46728}, {189112, 188014, 183248},  832, 72784},
    {288, 56, 3, false, Path::p3,   1024, {27510, 25636, 23794}, 3312, {29867, 29673, 29358}, 3224,
     {32525, 32774, 32920}, {},                    {},                    {},                       1008, 88620},
    {288, 56, 0, true,  Path::sse2, 1984, {27616, 25506, 23424}, 4293, {30465, 29774, 28907}, 4208,
     {42247, 42038, 41640}, {55394, 55120, 54599}, {60016, 59892, 63736}, {},                        672, 59432},
    {301, 57, 2, false, Path::p3,   1258, {27566, 25551, 23567}, 3778, {29277, 29189, 29506}, 3685,
     {34598, 34994, 35732}, {39506, 39809, 40476}, {42572, 45012, 44972}, {420444, 432436, 449812},  936, 82440},
    {301, 57, 3, false, Path::sse2, 1024, {27558, 25657, 23787}, 3440, {30447, 29816, 29423}, 3360,
     {32117, 32016, 32097}, {},                    {},                    {},                       1050, 92114},
  };
  // clang-format on
  for (const Case& c : cases) {
    Settings s = frame_of(c.width, c.height, c.quality, c.path);
    s.medium_filter_enabled = c.median;
    SCOPED_TRACE(testing::PrintToString(s));
    // The inverting table makes early and finished samples differ, so a mix-up of the two would
    // change the expected numbers. The raw samples lie in 40 to 167, so red can leave its window
    // of 50 to 160 at both ends.
    for (int v = 0; v < 256; ++v) s.rgb_gamma_table[static_cast<size_t>(v)] = static_cast<uint8_t>(255 - v);
    s.qual_R = {50, 160};
    s.qAE_RGB = {60, 150};
    const State state = convert(s, [](int y, int x) { return 40 + (5 * x + 3 * y + x * y / 16) % 128; }).state;
    const Statistics& statistics = state.statistics;
    EXPECT_EQ(state.chain_stats_scale, c.scale);
    EXPECT_EQ(statistics.qual_rgb_means_whole_frame, c.qual_means);
    EXPECT_EQ(statistics.n_qual_2x2_whole_frame, c.qual_count);
    EXPECT_EQ(statistics.qAE_rgb_means_whole_frame, c.qAE_means);
    EXPECT_EQ(statistics.n_qAE_2x2_whole_frame, c.qAE_count);
    EXPECT_EQ(statistics.rgb_means_whole_frame, c.whole_frame);
    EXPECT_EQ(statistics.rgb_means_all_sub_windows, c.all_windows);
    EXPECT_EQ(statistics.rgb_means_sub_windows[9], c.record_9);
    EXPECT_EQ(statistics.rgb_means_sub_windows[48], c.outside);
    // The total and the sum weighted by bin stand in for 256 expected values. In the first case 13
    // row pairs with 16 groups of 4 cells each make the total of 832.
    uint32_t total = 0, sum = 0;
    for (uint32_t bin = 0; bin < 256; ++bin) {
      total += statistics.r_histogram[bin];
      sum += bin * statistics.r_histogram[bin];
    }
    EXPECT_EQ(total, c.histogram_total);
    EXPECT_EQ(sum, c.histogram_sum);
  }
}

}  // namespace
}  // namespace model
