/*
 * Finds exposure and white balance with the library's statistics, as a camera driver does. Here the camera is a
 * simulated one, and starts far off.
 *
 *   adjust [-q QUALITY] [-o FILE] [WIDTH HEIGHT]
 */
#include <err.h>
#include <math.h>
#include <stdalign.h>
#include <stdint.h>
#include <stdio.h>
#include <string.h>
#include <unistd.h>

#include "command_line.h"
#include "png.h"
#include "ppl.h"
#include "scene.h"

/* Once. `black` is the sample that the sensor gives without light, often about 16. Left in, it makes pictures foggy and
 * their shadows blue. */
static void prepare(ppl_context* camera, int32_t black) {
  ppl_set_optical_black_b_gb_gr_r(camera, black, black, black, black);

  /* Count cells of any colour, but none with a burnt-out sample. */
  const int32_t most = 245 - black;
  ppl_set_qual_RGB_min_max(camera, 0, most, 0, most, 0, most);
  ppl_set_qual_BmGb_min_max(camera, -255, 255);
  ppl_set_qual_GrmR_min_max(camera, -255, 255);
  ppl_set_qual_BmGb_p_GrmR_min_max(camera, -510, 510);
  ppl_set_qual_BmGb_m_GrmR_min_max(camera, -510, 510);
}

/* After every frame: sets the gains and returns the next exposure, 1 to `longest`, which may be 20 million. */
static uint32_t adjust(ppl_context* camera, uint32_t exposure, uint32_t longest) {
  const uint32_t target = 53; /* for the mean of the strongest colour, of 255 */
  const uint32_t all = ppl_n_qAE_2x2_whole_frame(camera);
  const uint32_t counted = ppl_n_qual_2x2_whole_frame(camera);
  const uint32_t* mean = ppl_qual_rgb_means_whole_frame(camera);
  if (all == 0) return exposure; /* qualities 12 and 13 count nothing */

  uint32_t strongest = mean[0] > mean[1] ? mean[0] : mean[1];
  if (strongest < mean[2]) strongest = mean[2];

  /* Half way to the gains that make the means equal. They must stay below 2048. The least is 288, with which burnt-out
   * samples reach 255 without their black level, too, and stay white. */
  if (strongest < 7 * mean[0] && strongest < 7 * mean[1] && strongest < 7 * mean[2]) {
    ppl_set_rgb_gain(camera, (ppl_nf88_r_gain(camera) + 288 * strongest / mean[0]) / 2,
                     (ppl_nf88_g_gain(camera) + 288 * strongest / mean[1]) / 2,
                     (ppl_nf88_b_gain(camera) + 288 * strongest / mean[2]) / 2);
  }

  /* A third of the way to the target. Burnt-out cells count as twice the target. */
  const uint32_t brightness = (counted * (strongest / 256) + (all - counted) * 2 * target) / all;
  exposure = (exposure * 3 * target - 1) / (brightness + 2 * target) + 1;
  return exposure < longest ? exposure : longest;
}

/* ---- A simulated camera to try it on ---- */

enum { max_pixels = 1280 * 1024, black = 16, frames = 50, n_starts = 5 };

static const struct start {
  const char* name;
  uint32_t exposure;
  double lamp[3]; /* how strongly the sensor sees its red, green and blue */
} starts[n_starts] = {
    {.name = "black, daylight", .exposure = 1, .lamp = {0.6, 1.0, 0.7}},
    {.name = "black, warm light", .exposure = 1, .lamp = {1.3, 1.0, 0.5}},
    {.name = "white, daylight", .exposure = 200000, .lamp = {0.6, 1.0, 0.7}},
    {.name = "white, cool light", .exposure = 200000, .lamp = {0.5, 1.0, 1.3}},
    {.name = "white, bright sky", .exposure = 200000, .lamp = {0.6, 1.0, 0.7}}, /* in the upper fifth */
};

/* Exposure and gains with which white paper becomes white and is just not burnt out. */
static void find_right_settings(const double lamp[3], double settings[4]) {
  const double strongest = fmax(lamp[0], fmax(lamp[1], lamp[2]));
  settings[0] = 1000 / strongest * 256 / 288;
  for (int i = 0; i < 3; ++i) settings[1 + i] = 288 * strongest / lamp[i];
}

/* The sky takes part of the light from the rest, and the chart is not quite grey on the whole. */
static int are_near(const double settings[4], const double right[4]) {
  int near = fabs(settings[0] / right[0] - 1) < 0.3;
  for (int i = 1; i < 4; ++i) near &= fabs(settings[i] / right[i] - 1) < 0.08;
  return near;
}

static int convert(ppl_context* camera, uint8_t* raw, int width, int height, uint8_t* rgb) {
  static alignas(16) uint8_t yuyv[2 * max_pixels];
  if (ppl_quality(camera) != 14) return ppl_process_blrtorgb24(camera, raw, rgb, width, height, width);
  /* RGB24 lacks it. */
  return ppl_process_blrtoyuyv(camera, raw, yuyv, width, height, width) &&
         ppl_process_yuyvtorgb24(camera, yuyv, rgb, width, height, width, height);
}

/* The first and the last picture of each start, every second pixel of every second row. As in all RGB pictures of the
 * library, the lowest row comes first. */
static uint8_t sheet[n_starts * 2 * 3 * max_pixels / 4];

static void put_on_sheet(const uint8_t* rgb, int width, int height, int start, int column) {
  const int columns = width / 2, rows = height / 2;
  for (int y = 0; y < rows; ++y) {
    uint8_t* to = sheet + 3 * columns * (2 * ((n_starts - 1 - start) * rows + y) + column);
    for (int x = 0; x < columns; ++x, to += 3) memcpy(to, rgb + 3 * (2 * y * width + 2 * x), 3);
  }
}

/* Returns whether the settings came near the right ones in time, and stayed there. */
static int settles(ppl_context* camera, const uint32_t* light, int width, int height, int start) {
  static alignas(16) uint8_t raw[max_pixels], rgb[3 * max_pixels];
  const double* const lamp = starts[start].lamp;
  uint32_t exposure = starts[start].exposure, next = exposure; /* a new one shows two frames later */
  double now[4], right[4];
  int last_wrong = 0;
  find_right_settings(lamp, right);
  ppl_reset_rgb_gain(camera);
  for (int frame = 1; frame <= frames; ++frame) {
    now[0] = exposure;
    now[1] = ppl_nf88_r_gain(camera);
    now[2] = ppl_nf88_g_gain(camera);
    now[3] = ppl_nf88_b_gain(camera);
    if (!are_near(now, right)) last_wrong = frame;

    take_frame(light, width, height, exposure / 1000.0, lamp, black, raw);
    if (!convert(camera, raw, width, height, rgb)) errx(1, "quality %d makes no picture", ppl_quality(camera));
    if (frame == 1) put_on_sheet(rgb, width, height, start, 0);
    exposure = next;
    next = adjust(camera, next, 1000000);
  }
  put_on_sheet(rgb, width, height, start, 1);
  printf("%-19s%6u -> %4.0f (%4.0f)   %3.0f %3.0f %3.0f (%3.0f %3.0f %3.0f)   %2d\n", starts[start].name,
         starts[start].exposure, now[0], right[0], now[1], now[2], now[3], right[1], right[2], right[3], last_wrong);
  return last_wrong < frames - 10;
}

int main(int argc, char** argv) {
  static uint32_t light[max_pixels];
  ppl_context* const camera = ppl_init();
  const char* out = "adjust.png";
  int width = 640, height = 480, all_settle = 1;
  for (int option; (option = getopt(argc, argv, "q:o:")) != -1;) {
    switch (option) {
      case 'q':
        if (!ppl_set_quality(camera, number(optarg))) errx(1, "there is no quality %s", optarg);
        break;
      case 'o': out = optarg; break;
      default: return 1;
    }
  }
  if (argc - optind == 2) {
    width = number(argv[optind]);
    height = number(argv[optind + 1]);
  }
  if (!ppl_new_frame_size(camera, width, height, width)) errx(1, "a frame of %d x %d is out of range", width, height);

  prepare(camera, black);
  draw_chart(light, width, height);
  printf("start              exposure (right)         gains (right)                   frames\n");
  for (int start = 0; start < n_starts; ++start) {
    if (start == n_starts - 1) {
      for (int i = 0; i < width * height / 5; ++i) light[i] = 10 * FULL_LIGHT;
    }
    all_settle &= settles(camera, light, width, height, start);
  }
  if (!write_png(out, sheet, width / 2 * 2, height / 2 * n_starts)) errx(1, "can't write %s", out);
  printf("The first and the last picture of each are in %s.\n", out);
  finish_output();
  ppl_free(camera);
  return !all_settle;
}
