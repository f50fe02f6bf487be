#pragma once

#include <array>
#include <cstddef>
#include <cstdint>

#include "model/plane.h"

namespace model {

enum class Format { i420, uyvy, yuyv, rgb24, rgb32 };

enum class Path { p3, sse2 };

using Table = std::array<uint8_t, 256>;

/// Both bounds belong to the window.
struct Window {
  int min;
  int max;
  bool holds(int value) const { return min <= value && value <= max; }
};

constexpr Table identity_table() {
  Table table{};
  for (int i = 0; i < 256; ++i) table[static_cast<unsigned>(i)] = static_cast<uint8_t>(i);
  return table;
}

/// All that decides about a frame: its size and the control values in force, in the units of their setters. The
/// defaults are those of a new context, but for the two tables.
struct Settings {
  Path path = Path::sse2;
  Format format = Format::i420;

  int width = 0;
  int height = 0;
  int stride = 0;
  int decimation = 0;
  int black_lines = 0;  ///< of both edges together, as far as the output height holds them
  bool h_mirror = false;
  bool v_mirror = false;

  int quality = 3;
  bool mean_collection = true;

  std::array<int, 4> black_levels{};  ///< blue, Gb, Gr, red
  Rgb gains{256, 256, 256};
  Rgb deltas{0, 0, 0};
  Table rgb_gamma_table = identity_table();
  Table yuv_contrast_gamma_table = identity_table();

  bool medium_filter_enabled = false;
  int medium_filter_diff_threshold = 24;
  int hot_pixel_threshold = 240;
  int dead_pixel_threshold = 16;
  int hot_pixel_threshold_percentage = 80;
  int dead_pixel_threshold_percentage = 48;

  int CFA_T0_threshold = 10;
  int CFA_T1_threshold = 15;

  int edge_threshold = 100;
  int edge_threshold2 = 1530;
  int edge_enhance_factor = 32;

  std::array<int32_t, 9> sensor_matrix{410, -57, -97, -98, 423, -71, -84, -143, 486};
  int saturation = 256;
  int hue = 0;
  int contrast = 0;

  Window qual_BmGb{-25, 25};
  Window qual_GrmR{-25, 25};
  Window qual_BmGb_p_GrmR{-30, 30};
  Window qual_BmGb_m_GrmR{-30, 30};
  Window qual_R{0, 255};
  Window qual_G{0, 255};
  Window qual_B{0, 255};
  Window qAE_RGB{0, 255};

  /// The part of the frame that takes part: whole Bayer cells.
  int rows() const { return height & ~1; }
  int columns() const { return width & ~1; }

  int out_width() const { return decimation < 0 ? 2 * width : width >> decimation; }
  int out_height() const { return (decimation < 0 ? 2 * height : height >> decimation) + black_lines; }

  size_t output_size() const {
    const int pixels = out_width() * out_height();
    switch (format) {
      case Format::i420: return static_cast<size_t>(pixels + pixels / 4 * 2);
      case Format::rgb24: return static_cast<size_t>(3 * pixels);
      case Format::rgb32: return static_cast<size_t>(4 * pixels);
      default: return static_cast<size_t>(2 * pixels);
    }
  }

  /// Columns that the path takes at a time. They show in the statistics and in a few borders.
  int block() const { return path == Path::p3 ? 8 : 16; }

  bool is_yuv() const { return format == Format::i420 || format == Format::uyvy || format == Format::yuyv; }
  bool filters_hot_and_dead_pixels() const { return medium_filter_enabled && quality >= 0 && quality <= 2; }
};

}  // namespace model
