#include <ppl.h>

int main(void) {
  uint8_t raw[16 * 16] = {0};
  uint8_t picture[16 * 16 * 3 / 2];
  ppl_context* camera = ppl_init();
  return camera && ppl_process_blrtoi420(camera, raw, picture, 16, 16, 16) && ppl_free(camera) ? 0 : 1;
}
