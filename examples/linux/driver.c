/* The smallest driver: when it is loaded, it converts a frame in every way and prints checksums of the pictures. */
#include <linux/module.h>

#include "ppl.h"

static ppl_context* camera;
static uint8_t raw[640 * 480];
static uint8_t picture[640 * 480 * 3 / 2];

static void convert(int quality, uint8_t p3_only) {
  uint32_t i, checksum = 0;
  for (i = 0; i < sizeof(raw); ++i) raw[i] = i * i >> 7;
  ppl_set_quality(camera, quality);
  ppl_set_P3_only(camera, p3_only);
  BaylorToI420MMX(camera, raw, picture, 640, 480);

  for (i = 0; i < sizeof(picture); ++i) checksum = 31 * checksum + picture[i];
  pr_info("quality %d%s: %08x\n", quality, p3_only ? " without SSE2" : "", checksum);
}

static int __init start(void) {
  int quality;
  camera = ppl_init();
  if (!camera) return -EBUSY;
  for (quality = 0; quality <= 14; ++quality) {
    convert(quality, 0);
    convert(quality, 1);
  }
  return 0;
}

static void __exit stop(void) { ppl_free(camera); }

module_init(start);
module_exit(stop);
MODULE_LICENSE("GPL");
