#pragma once

#include <array>

#include "model/plane.h"
#include "model/settings.h"

namespace model {

using Matrix = std::array<std::array<int, 3>, 3>;

struct Matrices {
  Matrix yuv_matrix;
  Matrix yuv_full_matrix;
  Matrix rgb_matrix;
  int offset;  ///< for luma and for RGB; it holds the rounding half
};

/// 4096 times the sine, for any whole angle.
int sine(int degrees);

Matrices make_matrices(const Settings& settings);

/// Luma and signed chroma of every pixel.
struct Yuv {
  Plane<int> y;
  Plane<int> u;
  Plane<int> v;
};

Yuv to_studio_yuv(const Plane<Rgb>& colours, const Matrices& matrices);
Plane<Rgb> to_output_rgb(const Plane<Rgb>& colours, const Matrices& matrices);

/// The way that RGB takes when its luma is to be sharpened: there and back.
Yuv to_full_range_yuv(const Plane<Rgb>& colours, const Matrices& matrices);
Plane<Rgb> to_rgb(const Yuv& full_range);

/// Sharpens luma (qualities 0 and 10) or the mosaic itself (quality 12).
Plane<int> enhance_edges(const Settings& settings, const Plane<int>& plane);

}  // namespace model
