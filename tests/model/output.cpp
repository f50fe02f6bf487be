/*
 * Lays a finished picture out in the destination buffer. write_picture scales and mirrors each
 * plane, packs the planes into one if the format needs it, and hands rows of bytes to place, which
 * alone decides their order in memory. For qualities without a picture, write_grey_fallback shows
 * the source samples directly, and draw_moving_block can then mark the V plane of I420.
 */
#include "model/output.h"

#include <algorithm>

namespace model {

namespace {

/// How many rows and columns of pixels share one sample of a plane.
struct Share {
  int rows;
  int columns;
};

Share chroma_share(Format format) {
  switch (format) {
    case Format::i420: return {2, 2};
    case Format::uyvy:
    case Format::yuyv: return {1, 2};
    default: return {1, 1};
  }
}

bool is_packed_yuv(Format format) { return format == Format::uyvy || format == Format::yuyv; }

/// Qualities 3 and 13 scale in their own way.
bool is_single_pass(const Settings& s) { return s.quality == 3 || s.quality == 13; }

/// RGB pictures lie upside down in memory.
bool is_bottom_up(const Settings& s) { return s.is_yuv() == s.v_mirror; }

Plane<int> mirrored(const Plane<int>& p) {
  return {p.rows(), p.columns(), [&](int y, int x) { return p(y, p.columns() - 1 - x); }};
}

Plane<int> upside_down(const Plane<int>& p) {
  return {p.rows(), p.columns(), [&](int y, int x) { return p(p.rows() - 1 - y, x); }};
}

/// Puts the average with the left neighbour in front of every sample.
Plane<int> widened(const Plane<int>& p) {
  // The first sample has no left neighbour and is averaged with itself: 10, 20 becomes 10, 10, 15,
  // 20.
  return {p.rows(), 2 * p.columns(),
          [&](int y, int x) { return x % 2 == 1 ? p(y, x / 2) : average(p(y, std::max(x / 2 - 1, 0)), p(y, x / 2)); }};
}

Plane<int> doubled(const Plane<int>& p) {
  return {p.rows(), 2 * p.columns(), [&](int y, int x) { return p(y, x / 2); }};
}

/// Puts the average with the next row behind every row.
Plane<int> heightened(const Plane<int>& p) {
  // The last row is repeated, as no row follows it: 10, 20 becomes 10, 15, 20, 20.
  return {2 * p.rows(), p.columns(), [&](int y, int x) {
            return y % 2 == 0 ? p(y / 2, x) : average(p(y / 2, x), p(std::min(y / 2 + 1, p.rows() - 1), x));
          }};
}

/// 1:1, 2:1 and 4:1.
Plane<int> reduced(const Settings& s, const Plane<int>& plane, Share share) {
  const int step = 1 << s.decimation;
  // When I420 is reduced, its chroma begins one step further down: at 2:1 it comes from rows 2, 6,
  // 10 and so on, while luma begins at row 0.
  const int first_row = share.rows == 2 && step > 1 && !is_single_pass(s) ? step : 0;
  int columns = s.columns() / step / share.columns;
  // From 20 columns at 4:1, luma keeps 4 of 5 samples, which matches the 2 samples of each chroma
  // plane.
  if (is_packed_yuv(s.format) && share.columns == 1) columns &= ~1;  // two luma samples make a group
  return {s.rows() / step / share.rows, columns,
          [&](int y, int x) { return plane(first_row + y * step * share.rows, x * step * share.columns); }};
}

/// 1:2.
Plane<int> enlarged(const Settings& s, const Plane<int>& plane, Share share) {
  const Plane<int> samples(s.rows() / share.rows, s.columns() / share.columns,
                           [&](int y, int x) { return plane(y * share.rows, x * share.columns); });
  // Horizontally shared chroma is repeated, not averaged, between columns; rows are averaged for
  // every plane.
  if (!is_single_pass(s)) return heightened(share.columns == 2 ? doubled(samples) : widened(samples));

  // In packed YUV the averages stand behind their samples, unless the row is mirrored. Rows are put between others as
  // they lie in memory.
  const bool average_behind = is_packed_yuv(s.format) && !s.h_mirror;
  // Mirroring before and after moves the averages to the other side: 10, 20 becomes 10, 15, 20,
  // 20.
  const Plane<int> wide = average_behind ? mirrored(widened(mirrored(samples))) : widened(samples);
  // place will reverse the rows of a bottom-up picture, so the averages are put in front of their
  // rows here to lie behind them in memory.
  return is_bottom_up(s) ? upside_down(heightened(upside_down(wide))) : heightened(wide);
}

Plane<int> scaled(const Settings& s, const Plane<int>& plane, Share share) {
  const Plane<int> picture = s.decimation < 0 ? enlarged(s, plane, share) : reduced(s, plane, share);
  // Mirroring comes after scaling, so samples are picked and averaged in the order of the
  // unmirrored picture.
  return s.h_mirror ? mirrored(picture) : picture;
}

Plane<int> pack_yuv(Format format, const Picture& p) {
  return {p[0].rows(), 2 * p[0].columns(), [&](int y, int x) {
            // UYVY has luma in the odd bytes and YUYV in the even ones. In both, the chroma byte
            // in the first half of a group of four is U and the other is V.
            const bool is_luma = (x % 2 == 1) == (format == Format::uyvy);
            return is_luma ? p[0](y, x / 2) : p[x % 4 < 2 ? 1 : 2](y, x / 4);
          }};
}

Plane<int> pack_rgb(int pixel_size, const Picture& p) {
  return {p[0].rows(), pixel_size * p[0].columns(), [&](int y, int x) {
            // The fourth byte of a 32-bit pixel is 0.
            return x % pixel_size == 3 ? 0 : p[static_cast<size_t>(x % pixel_size)](y, x / pixel_size);
          }};
}

/// Writes rows of bytes into a frame of `frame_rows` rows, `pitch` apart, and drops those that have no place there.
void place(const Plane<int>& bytes, uint8_t* frame, int pitch, int frame_rows, bool bottom_up) {
  // Only the rows are limited; the caller has to make sure that a row fits the pitch. Bottom-up
  // rows count from the end of the frame, so a picture with fewer rows leaves the beginning of the
  // buffer untouched.
  for (int y = 0; y < std::min(bytes.rows(), frame_rows); ++y) {
    uint8_t* row = frame + (bottom_up ? frame_rows - 1 - y : y) * pitch;
    for (int x = 0; x < bytes.columns(); ++x) row[x] = static_cast<uint8_t>(bytes(y, x));
  }
}

}  // namespace

void write_picture(const Settings& s, const Picture& picture, uint8_t* destination) {
  const Share chroma = chroma_share(s.format);
  const Picture planes{scaled(s, picture[0], {1, 1}), scaled(s, picture[1], chroma), scaled(s, picture[2], chroma)};
  const int width = s.out_width();
  const int height = s.out_height();

  if (s.format == Format::i420) {
    // For 640 x 480, U begins at byte 307200 and V at 384000.
    uint8_t* u = destination + width * height;
    uint8_t* v = u + width * height / 4;
    place(planes[0], destination, width, height, is_bottom_up(s));
    place(planes[1], u, width / 2, height / 2, is_bottom_up(s));
    place(planes[2], v, width / 2, height / 2, is_bottom_up(s));
  } else if (s.is_yuv()) {
    place(pack_yuv(s.format, planes), destination, 2 * width, height, is_bottom_up(s));
  } else {
    const int pixel_size = s.format == Format::rgb24 ? 3 : 4;
    place(pack_rgb(pixel_size, planes), destination, pixel_size * width, height, is_bottom_up(s));
  }
}

void write_grey_fallback(const Settings& s, const uint8_t* source, uint8_t* destination) {
  // The fallback exists for 1:1 and 2:1 only, and for RGB24 at 1:1 only; otherwise the destination
  // keeps its content. This also keeps negative values away from the shift below.
  if (s.decimation != 0 && s.decimation != 1) return;
  if (s.decimation == 1 && s.format == Format::rgb24) return;

  const int step = 1 << s.decimation;
  const int rows = s.rows() / step;
  const int columns = is_packed_yuv(s.format) ? s.columns() / step & ~1 : s.columns() / step;
  // At 1:1 the shift is 0 and every column is shown; at 2:1 it is 1.
  const int shift = s.format == Format::uyvy ? step - 1 : 0;  // UYVY shows the odd columns
  const auto sample = [&](int y, int x) { return int{source[y * step * s.stride + x * step + shift]}; };
  const int width = s.out_width();
  const int height = s.out_height();

  switch (s.format) {
    case Format::i420:
      place({rows, columns, sample}, destination, width, height, false);
      // Both chroma planes at once, without colour.
      std::fill_n(destination + width * height, width * height / 4 * 2, uint8_t{128});
      break;
    case Format::uyvy:
    case Format::yuyv: {
      const int luma = s.format == Format::uyvy ? 1 : 0;
      place({rows, 2 * columns, [&](int y, int x) { return x % 2 == luma ? sample(y, x / 2) : 128; }}, destination,
            2 * width, height, false);
      break;
    }
    case Format::rgb24:
      // The orientation is fixed by the format here: RGB goes bottom-up and YUV top-down, whatever
      // the mirror settings say.
      place({rows, 3 * columns, [&](int y, int x) { return sample(y, x / 3); }}, destination, 3 * width, height, true);
      break;
    case Format::rgb32:
      place({rows, 4 * columns, [&](int y, int x) { return x % 4 == 3 ? 0 : sample(y, x / 4); }}, destination,
            4 * width, height, true);
      break;
  }
}

void draw_moving_block(const Settings& s, int& position, uint8_t* destination) {
  // The block is a fifth of the width and a sixth of the height of the V plane, which has half the
  // size of the picture each way. That makes 30 positions, row by row.
  const int columns = s.out_width() / 10;
  const int rows = s.out_height() / 12;
  // A width that does not suit the block size gets no block, and the position stays where it is.
  if (columns % s.block() != 0) return;

  const int pixels = s.out_width() * s.out_height();
  uint8_t* v = destination + pixels + pixels / 4;
  for (int y = 0; y < rows; ++y) {
    // At 640 x 480 the block has 64 x 40 samples, and position 7 puts it at row 40, column 128 of
    // the plane.
    std::fill_n(v + (rows * (position / 5) + y) * (s.out_width() / 2) + columns * (position % 5), columns,
                uint8_t{255});
  }
  position = (position + 1) % 30;
}

}  // namespace model
