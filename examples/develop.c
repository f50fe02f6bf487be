/*
 * Develops a raw camera frame into a picture file and shows what the library measured on the way.
 *
 *   develop [options]                     a test chart
 *   develop [options] FILE WIDTH HEIGHT   a file of raw samples
 */
#include <err.h>
#include <stdalign.h>
#include <stdint.h>
#include <stdio.h>
#include <string.h>
#include <unistd.h>

#include "command_line.h"
#include "png.h"
#include "ppl.h"
#include "scene.h"

static const char usage[] =
    "usage: develop [options] [FILE WIDTH HEIGHT]\n"
    "  -q QUALITY     0 to 3 or 10 to 14: 3 is the quickest, 0 the sharpest\n"
    "  -m             remove hot and dead pixels (qualities 0, 1 and 2)\n"
    "  -g -32..32     gamma: dark to bright\n"
    "  -s 0..512      saturation, 256 = 1.0\n"
    "  -w R,G,B       white balance: gains, 256 = 1.0\n"
    "  -f FORMAT      converted by way of rgb24, i420, yuyv or uyvy\n"
    "  -d X,Y         a detail from this pixel on, enlarged\n"
    "  -o FILE        the picture, picture.png by default\n";

/* Room for the largest frame. On 16-byte boundaries the library takes its fast path. */
enum { max_pixels = 1280 * 1024 };
/* convert reads the samples here, one byte each, and leaves its result in `rgb`, three bytes for a
   pixel, from which the picture or the detail is written. */
static alignas(16) uint8_t raw[max_pixels];
static alignas(16) uint8_t rgb[3 * max_pixels];

/* ---- Conversion ---- */

/* The library writes nothing in a quality that the format lacks. */
static int has_quality(const char* format, int quality) {
  /* Names are not checked here: an unknown format passes with quality 3, say, and convert then
     refuses it. */
  if (quality == 13) return !strcmp(format, "rgb24") || !strcmp(format, "i420");
  if (quality == 14) return strcmp(format, "rgb24") != 0;
  return quality <= 3 || quality >= 10;
}

/* I420 keeps one pair of U and V for four pixels; YUYV has it in both rows. */
static void i420_to_yuyv(const uint8_t* i420, int width, int height, uint8_t* yuyv) {
  /* The planes follow each other without gaps. At 640 x 480, U starts at byte 307200 and V at
     384000. */
  const uint8_t* const u = i420 + width * height;
  const uint8_t* const v = u + width * height / 4;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      /* Two columns and two rows share an index: at width 640, pixel 5,3 uses 1 * 320 + 2 = 322.
         Even columns take U from there and odd ones V, which gives the order Y, U, Y, V. */
      const int chroma = y / 2 * (width / 2) + x / 2;
      *yuyv++ = i420[y * width + x];
      *yuyv++ = x % 2 ? v[chroma] : u[chroma];
    }
  }
}

/* The other formats first become a picture of their own, and the library turns that into RGB24. */
static int convert(ppl_context* camera, const char* format, int width, int height) {
  /* Two bytes for a pixel suffice for YUYV and UYVY, and I420 needs only one and a half. I420 is
     spread out into a second buffer, because its planes are still being read meanwhile. */
  static alignas(16) uint8_t picture[2 * max_pixels], yuyv[2 * max_pixels];
  if (!strcmp(format, "rgb24")) {
    return ppl_process_blrtorgb24(camera, raw, rgb, width, height, width);
  } else if (!strcmp(format, "yuyv")) {
    /* The second step runs only if the first has made a picture; a 0 from either reaches main,
       which ends the program. */
    return ppl_process_blrtoyuyv(camera, raw, picture, width, height, width) &&
           ppl_process_yuyvtorgb24(camera, picture, rgb, width, height, width, height);
  } else if (!strcmp(format, "uyvy")) {
    return ppl_process_blrtouyvy(camera, raw, picture, width, height, width) &&
           ppl_process_uyvytorgb24(camera, picture, rgb, width, height, width, height);
  } else if (!strcmp(format, "i420")) {
    /* The planes are rearranged even after a failure, but then `done` keeps the result from being
       used. */
    const uint8_t done = ppl_process_blrtoi420(camera, raw, picture, width, height, width);
    i420_to_yuyv(picture, width, height, yuyv);
    return done && ppl_process_yuyvtorgb24(camera, yuyv, rgb, width, height, width, height);
  }
  errx(1, "%s is no format", format);
}

/* ---- Input and results ---- */

static void read_frame(const char* name, int width, int height) {
  /* main has the library accept the size before this fills `raw`. A file that is too short ends
     the program, while samples beyond width * height are ignored. */
  const size_t size = (size_t)width * (size_t)height;
  FILE* const file = fopen(name, "rb");
  if (!file) err(1, "%s", name);
  if (fread(raw, 1, size, file) != size) errx(1, "%s has fewer samples than %d x %d", name, width, height);
  fclose(file);
}

static void take_chart(int width, int height) {
  static uint32_t light[max_pixels];
  const double white[3] = {1, 1, 1};
  draw_chart(light, width, height);
  /* Exposure 1, a white lamp and black level 0 make each factor 65536, which the shift by 16
     cancels: the light arrives unchanged, apart from noise and broken pixels. */
  take_frame(light, width, height, 1, white, 0, raw);
}

/* 40 x 32 pixels from `left`, `top` on, four times as large. The lowest row comes first, as in the picture. */
static int write_detail(const char* name, int left, int top, int width, int height) {
  enum { scale = 4, columns = 40, rows = 32 };
  static uint8_t detail[rows * scale][columns * scale][3];
  /* main has already refused negative corners. In a frame of 640 x 480 the last possible corner is
     600,448; a frame smaller than the detail has none. */
  if (left > width - columns || top > height - rows) errx(1, "no detail at %d,%d", left, top);
  /* `top` counts from the upper edge but rows are stored from the bottom. With height 480 and top
     0, the detail's first row is 480 - 0 - 32 = 448 and its last 479, the uppermost. Dividing by
     `scale` repeats each pixel four times in both directions. */
  for (int y = 0; y < rows * scale; ++y) {
    for (int x = 0; x < columns * scale; ++x)
      memcpy(detail[y][x], rgb + 3 * ((height - top - rows + y / scale) * width + left + x / scale), 3);
  }
  return write_png(name, detail[0][0], columns * scale, rows * scale);
}

static void print_means(const char* name, const uint32_t* means) {
  /* The means come in 1/256 of a sample value: 13568 is printed as 53.0. */
  printf("%-22s %6.1f %6.1f %6.1f\n", name, means[0] / 256.0, means[1] / 256.0, means[2] / 256.0);
}

/* Shows what the conversion left in the context, so it has to come after convert. */
static void print_statistics(ppl_context* camera) {
  printf("%-22s %6s %6s %6s\n", "", "red", "green", "blue");
  print_means("whole frame", ppl_rgb_means_whole_frame(camera));
  print_means("centre", ppl_rgb_means_whole_frame_4pts(camera));
  print_means("well exposed", ppl_qAE_rgb_means_whole_frame(camera));
  print_means("nearly grey", ppl_qual_rgb_means_whole_frame(camera));
}

int main(int argc, char** argv) {
  ppl_context* const camera = ppl_init();
  const char *format = NULL, *out = "picture.png";
  /* A negative corner means that no detail was asked for; -d accepts none itself. */
  int width = 640, height = 480, corner[2] = {-1, -1}, gains[3];
  for (int option; (option = getopt(argc, argv, "hq:mg:s:w:f:d:o:")) != -1;) {
    /* Stays 1 for options that can't be out of range. That matters for -m, which has no `optarg`
       for the message below. */
    int accepted = 1;
    switch (option) {
      case 'h': printf("%s", usage); return 0;
      case 'q': accepted = ppl_set_quality(camera, number(optarg)); break;
      case 'm': ppl_enable_medium_filter(camera); break;
      case 'g': accepted = ppl_set_gamma(camera, number(optarg)); break;
      case 's': accepted = ppl_set_sat(camera, number(optarg)); break;
      case 'w':
        /* Malformed text ends the program in read_numbers; whether the gains are in range is for
           the library to say. */
        read_numbers(optarg, 3, gains);
        accepted = ppl_set_rgb_gain(camera, gains[0], gains[1], gains[2]);
        break;
      case 'f': format = optarg; break;
      case 'd':
        read_numbers(optarg, 2, corner);
        accepted = corner[0] >= 0 && corner[1] >= 0;
        break;
      case 'o': out = optarg; break;
      default: errx(1, "-h lists the options");
    }
    if (!accepted) errx(1, "-%c %s is out of range; -h lists the options", option, optarg);
  }
  /* Format and quality are matched only after the loop, since -q and -f may come in either order.
     Asking the library also covers the case without -q. The default gives way to i420 for quality
     14, which rgb24 lacks. */
  const int quality = ppl_quality(camera);
  if (!format) format = quality == 14 ? "i420" : "rgb24";
  if (!has_quality(format, quality)) errx(1, "%s has no quality %d", format, quality);

  /* Either all three arguments or none: a raw file doesn't tell its own size. Without them the
     chart is drawn at 640 x 480. */
  if (argc - optind == 3) {
    width = number(argv[optind + 1]);
    height = number(argv[optind + 2]);
    if (!ppl_new_frame_size(camera, width, height, width)) errx(1, "a frame of %d x %d is out of range", width, height);
    read_frame(argv[optind], width, height);
  } else if (argc == optind) {
    take_chart(width, height);
  } else {
    errx(1, "a file needs a width and a height");
  }

  if (!convert(camera, format, width, height)) errx(1, "quality %d makes no picture", quality);
  const int written =
      corner[0] < 0 ? write_png(out, rgb, width, height) : write_detail(out, corner[0], corner[1], width, height);
  if (!written) errx(1, "can't write %s", out);
  print_statistics(camera);
  printf("The picture is in %s.\n", out);
  finish_output();
  ppl_free(camera);
  return 0;
}
