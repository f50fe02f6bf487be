/*
 * Develops a raw camera frame into a picture file and shows what the library measured on the way.
 *
 *   develop [options]                     a test scene
 *   develop [options] FILE WIDTH HEIGHT   a file of raw samples
 */
#include <stdint.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <unistd.h>

#include "ppl.h"

static const char usage[] =
    "usage: develop [options] [FILE WIDTH HEIGHT]\n"
    "  -q QUALITY     0 to 3 or 10 to 14: 3 is the quickest, 0 the best; 14 needs -f i420\n"
    "  -m             remove hot and dead pixels (qualities 0, 1 and 2)\n"
    "  -g -32..32     gamma: dark to bright\n"
    "  -s 0..512      saturation, 256 = 1.0\n"
    "  -w R,G,B       white balance: gains, 256 = 1.0\n"
    "  -f FORMAT      converted by way of i420, yuyv, uyvy, rgb24 (the default)\n"
    "  -o FILE        the picture, picture.bmp by default\n";

static _Noreturn void fail(const char* why) {
  fprintf(stderr, "develop: %s\n%s", why, usage);
  exit(1);
}

static void* allocate(size_t bytes) {
  /* On 16-byte boundaries the library takes its fast path. */
  void* const memory = aligned_alloc(16, (bytes + 15) / 16 * 16);
  if (!memory) fail("out of memory");
  /* An odd last column or row stays as it is. */
  return memset(memory, 0, bytes);
}

/* ---- A scene with known colours, a grey ramp, fine lines, a disc, and a few broken pixels ---- */

static void scene_colour(int x, int y, int width, int height, int rgb[3]) {
  const int bar = 7 - x * 8 / width; /* white, yellow, cyan, green, magenta, red, blue, black */
  const int dx = x - width * 3 / 4, dy = y - height * 5 / 8, radius = height / 5;
  int grey = 40;
  if (y < height / 4) {
    rgb[0] = bar & 2 ? 180 : 10;
    rgb[1] = bar & 4 ? 180 : 10;
    rgb[2] = bar & 1 ? 180 : 10;
    return;
  }
  if (y >= height * 7 / 8)
    grey = x * 255 / width;
  else if (dx * dx + dy * dy < radius * radius)
    grey = 150;
  else if (x < width / 4)
    grey = x % 16 == 0 || y % 16 == 0 ? 140 : 40;
  else if (x < width / 2)
    grey = (x * 4 + y) % 48 < 4 ? 140 : 40;
  rgb[0] = rgb[1] = rgb[2] = grey;
}

static void make_scene(uint8_t* raw, int width, int height) {
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      int rgb[3];
      scene_colour(x, y, width, height, rgb);
      /* Even rows are blue, green, blue, green ...; odd rows green, red, green, red ... */
      raw[y * width + x] = (uint8_t)(y % 2 == x % 2 ? (y % 2 ? rgb[0] : rgb[2]) : rgb[1]);
    }
  }
  for (int i = 1; i < 8; ++i) raw[(height / 2 + i * 7) * width + width * 9 / 16 + i * 5] = i % 2 ? 255 : 0;
}

/* ---- Conversion ---- */

/* I420 keeps one pair of U and V for four pixels; YUYV has it in both rows. */
static void i420_to_yuyv(const uint8_t* i420, int width, int height, uint8_t* yuyv) {
  const uint8_t* const u = i420 + width * height;
  const uint8_t* const v = u + width * height / 4;
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      const int chroma = y / 2 * (width / 2) + x / 2;
      *yuyv++ = i420[y * width + x];
      *yuyv++ = x % 2 ? v[chroma] : u[chroma];
    }
  }
}

/* The other formats first become a picture of their own, and the library turns that into RGB24. */
static void convert(ppl_context* camera, uint8_t* raw, const char* format, int width, int height, uint8_t* rgb) {
  uint8_t* const picture = allocate((size_t)width * height * 2);
  uint8_t* const yuyv = allocate((size_t)width * height * 2);
  uint8_t done;
  if (!strcmp(format, "rgb24")) {
    done = ppl_process_blrtorgb24(camera, raw, rgb, width, height, width);
  } else if (!strcmp(format, "yuyv")) {
    done = ppl_process_blrtoyuyv(camera, raw, picture, width, height, width) &&
           ppl_process_yuyvtorgb24(camera, picture, rgb, width, height, width, height);
  } else if (!strcmp(format, "uyvy")) {
    done = ppl_process_blrtouyvy(camera, raw, picture, width, height, width) &&
           ppl_process_uyvytorgb24(camera, picture, rgb, width, height, width, height);
  } else if (!strcmp(format, "i420")) {
    done = ppl_process_blrtoi420(camera, raw, picture, width, height, width);
    i420_to_yuyv(picture, width, height, yuyv);
    done = done && ppl_process_yuyvtorgb24(camera, yuyv, rgb, width, height, width, height);
  } else {
    fail("unknown format");
  }
  if (!done) fail("this quality makes no picture");
  free(yuyv);
  free(picture);
}

/* ---- Results ---- */

static void put_number(uint8_t* to, uint32_t number) {
  for (int i = 0; i < 4; ++i) to[i] = (uint8_t)(number >> 8 * i);
}

/* RGB24 is what a BMP file holds: blue, green, red, from the lowest row up. Only its rows are padded to multiples of 4
 * bytes. */
static void write_bmp(const char* name, const uint8_t* rgb, int width, int height) {
  const uint32_t row = (uint32_t)width * 3, padding = (4 - row % 4) % 4;
  uint8_t header[54] = {'B', 'M', [10] = 54, [14] = 40, [26] = 1, [28] = 24};
  put_number(header + 2, 54 + (row + padding) * (uint32_t)height);
  put_number(header + 18, (uint32_t)width);
  put_number(header + 22, (uint32_t)height);
  FILE* const file = fopen(name, "wb");
  if (!file) fail("can't write the picture");
  fwrite(header, 1, sizeof header, file);
  for (int y = 0; y < height; ++y) {
    fwrite(rgb + (size_t)y * row, 1, row, file);
    fwrite("\0\0\0", 1, padding, file);
  }
  if (fclose(file)) fail("can't write the picture");
}

static void print_means(const char* name, const uint32_t* means) {
  printf("%-22s %6.1f %6.1f %6.1f\n", name, means[0] / 256.0, means[1] / 256.0, means[2] / 256.0);
}

static void print_statistics(ppl_context* camera) {
  printf("%-22s %6s %6s %6s\n", "", "red", "green", "blue");
  print_means("whole frame", ppl_rgb_means_whole_frame(camera));
  print_means("centre", ppl_rgb_means_whole_frame_4pts(camera));
  print_means("well exposed", ppl_qAE_rgb_means_whole_frame(camera));
  print_means("nearly grey", ppl_qual_rgb_means_whole_frame(camera));
}

int main(int argc, char** argv) {
  ppl_context* const camera = ppl_init();
  const char *format = "rgb24", *out = "picture.bmp";
  int width = 640, height = 480, r, g, b;
  uint8_t accepted = 1;
  for (int option; (option = getopt(argc, argv, "hq:mg:s:w:f:o:")) != -1;) {
    switch (option) {
      case 'h': printf("%s", usage); return 0;
      case 'q': accepted &= ppl_set_quality(camera, atoi(optarg)); break;
      case 'm': accepted &= ppl_enable_medium_filter(camera); break;
      case 'g': accepted &= ppl_set_gamma(camera, atoi(optarg)); break;
      case 's': accepted &= ppl_set_sat(camera, atoi(optarg)); break;
      case 'w': accepted &= sscanf(optarg, "%d,%d,%d", &r, &g, &b) == 3 && ppl_set_rgb_gain(camera, r, g, b); break;
      case 'f': format = optarg; break;
      case 'o': out = optarg; break;
      default: accepted = 0;
    }
  }
  if (!accepted) fail("a setting is out of range");

  uint8_t* raw;
  if (argc - optind == 3) {
    width = atoi(argv[optind + 1]);
    height = atoi(argv[optind + 2]);
    if (!ppl_new_frame_size(camera, width, height, width)) fail("the size is out of range");
    raw = allocate((size_t)width * height);
    FILE* const file = fopen(argv[optind], "rb");
    if (!file || fread(raw, 1, (size_t)width * height, file) != (size_t)width * height)
      fail("can't read that many samples");
    fclose(file);
  } else if (argc != optind) {
    fail("a file needs a width and a height");
  } else {
    /* The scene's colours are standard ones already. */
    const int32_t same[9] = {256, 0, 0, 0, 256, 0, 0, 0, 256};
    ppl_copy_sensor_matrix(camera, same);
    raw = allocate((size_t)width * height);
    make_scene(raw, width, height);
  }

  uint8_t* const rgb = allocate((size_t)width * height * 3);
  convert(camera, raw, format, width, height, rgb);
  write_bmp(out, rgb, width, height);
  print_statistics(camera);
  printf("The picture is in %s.\n", out);
  free(rgb);
  free(raw);
  ppl_free(camera);
  return 0;
}
