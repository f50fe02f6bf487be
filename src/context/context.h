#pragma once

#include <array>
#include <atomic>
#include <cstdint>

#include "ppl.h"

namespace ppl {

inline constexpr int max_width = 1280;
inline constexpr int max_height = 1024;

/// Whether there are frames of that size.
inline bool is_frame_size(int32_t width, int32_t height) {
  return 2 <= width && width <= max_width && 2 <= height && height <= max_height;
}

/// A control whose setter also stores values that frames cannot use. The getter shows `value`; frames are converted
/// with `in_force`, the last accepted one.
template <class T>
struct Setting {
  T value;
  T in_force;
};

/// Both bounds belong to the window.
struct Window {
  int32_t min;
  int32_t max;
};

/// A length or a place of the input in the picture.
inline int32_t scaled(int32_t size, int32_t decimation) { return decimation < 0 ? 2 * size : size >> decimation; }

/// The four samples of a Bayer cell: blue and Gb in the even rows, Gr and red in the odd ones.
enum Site { site_b, site_gb, site_gr, site_r };

using ToneTable = std::array<uint8_t, 256>;

/// Everything that happens to a raw sample depends on the sample and its site alone, so black level, gain, offset and
/// the last table are one table for each site.
struct Correction {
  std::array<ToneTable, 4> colour;  ///< ends with `rgb_gamma_table`
  std::array<ToneTable, 4> grey;    ///< ends with `yuv_contrast_gamma_table`, for quality 13
};

/// Rows and columns as in the name of the field that holds it; 64 = 1.0.
using ColourMatrix = std::array<std::array<int16_t, 3>, 3>;

/// Red, green and blue.
using Triple = std::array<uint32_t, 3>;

using Histogram = std::array<uint32_t, 256>;

inline constexpr int sub_window_columns = 8;
inline constexpr int sub_window_rows = 6;
inline constexpr int sub_windows = sub_window_columns * sub_window_rows;

/// While a frame runs it holds sums, afterwards means times 256.
struct Statistics {
  /// Row by row from the top left; the last one is what lies outside all of them.
  std::array<Triple, sub_windows + 1> rgb_means_sub_windows;
  Triple rgb_means_all_sub_windows;
  Triple rgb_means_whole_frame;
  Triple qAE_rgb_means_whole_frame;
  Triple qual_rgb_means_whole_frame;
  uint32_t n_qAE_2x2_whole_frame;
  uint32_t n_qual_2x2_whole_frame;
  Histogram r_histogram;
  Histogram g_histogram;
  Histogram b_histogram;
};

/// The rows that a conversion keeps while it runs.
inline constexpr int workspace_size = 96 * 1024;

}  // namespace ppl

/// All that the library knows of one camera stream. It is an aggregate of plain values: the pool clears it to zero
/// bytes.
struct ppl_context {
  std::atomic<uint8_t> in_use;

  // The size of the frames, and that of their pictures.
  int32_t width;
  int32_t height;
  int32_t stride;
  int32_t decimation;
  int32_t decimation_top_black_lines;
  int32_t decimation_bottom_black_lines;
  int32_t out_width;
  int32_t out_height;
  int32_t out_pixels;
  int32_t out_pixels_div4;

  // Controls, as the caller set them.
  int32_t quality;
  uint8_t mean_collection;
  uint8_t P3_only;
  uint8_t h_mirror;
  uint8_t v_mirror;
  uint32_t sensor_type;
  ppl::Setting<std::array<uint32_t, 4>> optical_black_b_gb_gr_r;
  ppl::Setting<int32_t> nf88_r_gain;
  ppl::Setting<int32_t> nf88_g_gain;
  ppl::Setting<int32_t> nf88_b_gain;
  ppl::Setting<int32_t> r_delta;
  ppl::Setting<int32_t> g_delta;
  ppl::Setting<int32_t> b_delta;
  int32_t nf88_quals_r_gain;
  int32_t nf88_quals_g_gain;
  int32_t nf88_quals_b_gain;
  uint8_t medium_filter_enabled;
  ppl::Setting<int32_t> medium_filter_diff_threshold;
  ppl::Setting<int32_t> medium_filter_hot_pixel_threshold;
  ppl::Setting<int32_t> medium_filter_dead_pixel_threshold;
  ppl::Setting<int32_t> nf88_medium_filter_hot_pixel_threshold_percentage;
  ppl::Setting<int32_t> nf88_medium_filter_dead_pixel_threshold_percentage;
  int32_t edge_threshold;
  int32_t edge_threshold2;
  int32_t nf88_edge_enhance_factor;
  int32_t noise_filter_G_12T_threshold;
  int32_t noise_filter_R_8T_threshold;
  int32_t noise_filter_B_8T_threshold;
  int32_t CFA_T0_threshold;
  int32_t CFA_T1_threshold;
  int32_t intl_3T_threshold;

  // Windows of the statistics.
  ppl::Setting<ppl::Window> qual_BmGb;
  ppl::Setting<ppl::Window> qual_GrmR;
  ppl::Setting<ppl::Window> qual_BmGb_p_GrmR;
  ppl::Setting<ppl::Window> qual_BmGb_m_GrmR;
  ppl::Window qual_R;
  ppl::Window qual_G;
  ppl::Window qual_B;
  ppl::Window qAE_RGB;

  // Colour, and the matrices that follow from it.
  std::array<int32_t, 9> sensor_matrix;
  int32_t sensor_matrix_index_upper_bound;
  int32_t nf88_sat;
  int32_t hue_degree;
  int32_t contrast_c;
  ppl::ColourMatrix yuv_matrix;
  ppl::ColourMatrix yuv_full_matrix;
  ppl::ColourMatrix rgb_matrix;
  int32_t matrix_offset;  ///< for luma and for RGB; it holds the rounding half of the shift that follows

  // Tone, and the correction that follows from it and from black levels, gains and offsets.
  ppl::ToneTable r_dekneel_table;
  ppl::ToneTable g_dekneel_table;
  ppl::ToneTable b_dekneel_table;
  ppl::ToneTable contrast_table;
  ppl::ToneTable yuv_gamma_table;
  ppl::ToneTable rgb_gamma_table;
  ppl::ToneTable yuv_contrast_gamma_table;
  ppl::ToneTable rgb_contrast_gamma_table;
  int32_t nf20_12_gamma;
  int32_t gamma_setting;
  ppl::Correction correction;

  // What frames leave behind.
  uint32_t n_frame;
  ppl::Statistics statistics;
  /// Qualities 4 and 9 show raw samples, and in I420 a block that takes another place with each frame: its next place,
  /// for each path.
  std::array<int32_t, 2> fallback_anim;

  alignas(64) std::array<uint8_t, ppl::workspace_size> workspace;
};
