/* The smallest driver: when it is loaded, it converts a frame in every way and prints checksums of the pictures. */
#include <linux/module.h>

#include "ppl.h"

static uint8_t raw[640 * 480];
static uint8_t picture[640 * 480 * 3 / 2];

static void convert(ppl_context* camera, int quality, uint8_t p3_only) {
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
  ppl_context* camera = ppl_init();
  if (!camera) return -EBUSY;
  for (quality = 0; quality <= 14; ++quality) {
    convert(camera, quality, 0);
    convert(camera, quality, 1);
  }
  ppl_free(camera);
  return 0;
}

module_init(start);
MODULE_LICENSE("GPL");
