/*
 * Draws the substitute pictures, with one overload for raw frames and one for YUV input, each
 * choosing a drawing function by the output format. Except in RGB, the background is laid over the
 * whole picture first and the source bytes go on top, unconverted and unscaled, so a short source
 * leaves the rest black.
 */
#include "convenience/stand_in.h"

#include <algorithm>
#include <cstring>

namespace ppl {
namespace {

// In video range luma starts at 16, and chroma of 128 means grey.
constexpr uint8_t black = 16;
constexpr uint8_t no_colour = 128;

// The smaller count wins, so neither buffer is overrun.
void copy(int bytes, uint8_t* to, const RawBytes& from) { std::memcpy(to, from.first, std::min(bytes, from.count)); }

void draw_i420(int pixels, uint8_t* destination, const RawBytes& luma) {
  std::memset(destination, black, pixels);
  // Two chroma planes of a quarter each follow the luma: 307200 pixels are followed by 153600
  // bytes.
  std::memset(destination + pixels, no_colour, 2 * (pixels / 4));
  copy(pixels, destination, luma);
}

/// Where the two bytes of a packed pixel have its luma.
enum LumaPlace { luma_in_yuyv = 0, luma_in_uyvy = 1 };

void draw_black(int pixels, uint8_t* destination, LumaPlace luma) {
  for (int i = 0; i < pixels; ++i) {
    destination[2 * i + luma] = black;
    // `1 - luma` is the other byte of the pair: 1 for yuyv, 0 for uyvy.
    destination[2 * i + 1 - luma] = no_colour;
  }
}

void draw_samples(int pixels, uint8_t* destination, LumaPlace luma, const RawBytes& samples) {
  draw_black(pixels, destination, luma);
  for (int i = 0; i < std::min(pixels, samples.count); ++i) destination[2 * i + luma] = samples.first[i];
}

void draw_fields(int pixels, uint8_t* destination, LumaPlace luma, const RawBytes& even, const RawBytes& odd) {
  draw_black(pixels, destination, luma);
  // The fields are packed already, so their bytes are copied whole, chroma included. The picture
  // has two bytes a pixel, hence each field gets `pixels` bytes, one half.
  copy(pixels, destination, even);
  copy(pixels, destination + pixels, odd);
}

void draw_white(int bytes, uint8_t* destination) { std::memset(destination, 255, bytes); }

}  // namespace

void draw_stand_in(Format format, int pixels, uint8_t* destination, const RawBytes& frame) {
  switch (format) {
    case Format::i420: return draw_i420(pixels, destination, frame);
    case Format::yuyv: return draw_samples(pixels, destination, luma_in_yuyv, frame);
    case Format::uyvy: return draw_samples(pixels, destination, luma_in_uyvy, frame);
    case Format::rgb24: return draw_white(3 * pixels, destination);
    case Format::rgb32: return draw_white(4 * pixels, destination);
  }
}

void draw_stand_in(yuv::Output output, int pixels, uint8_t* destination, const RawBytes& frame_or_even_field,
                   const RawBytes& odd_field) {
  switch (output) {
    case yuv::Output::i420: return draw_i420(pixels, destination, frame_or_even_field);
    case yuv::Output::yuyv: return draw_fields(pixels, destination, luma_in_yuyv, frame_or_even_field, odd_field);
    case yuv::Output::uyvy: return draw_fields(pixels, destination, luma_in_uyvy, frame_or_even_field, odd_field);
    case yuv::Output::rgb24: return draw_white(3 * pixels, destination);
  }
}

}  // namespace ppl
