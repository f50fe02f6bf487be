#pragma once

#include <cstdint>

/// What the conversions of YUV frames must write, pixel by pixel and as slowly as it reads best.
namespace model::yuv {

enum class Input { yuyv, uyvy, uyvyyyyy };
enum class Output { yuyv, uyvy, i420, rgb24 };

struct Conversion {
  Input input;
  Output output;
  bool interlaced;
  bool motion_test;
  bool sse2;

  int width;
  int height;
  int decimation = 0;
  int top_black_lines = 0;
  int bottom_black_lines = 0;
  int out_width;
  int out_height;

  int threshold = 50;
  bool h_mirror = false;
  bool v_mirror = false;
};

/// The buffers that a caller passes. A progressive frame is in `even`.
struct Fields {
  const uint8_t* reference;
  const uint8_t* even;
  const uint8_t* odd;
};

/// Writes the picture into `destination`; what it doesn't cover stays as it was.
void convert(const Conversion& conversion, const Fields& fields, uint8_t* destination);

}  // namespace model::yuv
