#include <ppl.h>

/* A driver's own entry takes the place of the library's. */
int32_t DriverEntry(void* driver, void* registry_path) { return driver == registry_path; }

int main(void) {
  uint8_t raw[16 * 16] = {0};
  uint8_t picture[16 * 16 * 3 / 2];
  ppl_context* camera = ppl_init();
  if (!camera || !DriverEntry(0, 0)) return 1;
  return ppl_process_blrtoi420(camera, raw, picture, 16, 16, 16) && ppl_free(camera) ? 0 : 1;
}
