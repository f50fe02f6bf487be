#include <ppl.h>

#include <algorithm>
#include <vector>

// It uses templates that the library uses too: each must keep its own copy.
int main() {
  std::vector<uint8_t> raw(16 * 16);
  std::vector<uint8_t> picture(16 * 16 * 3 / 2);
  std::fill(raw.begin(), raw.end(), std::min<uint8_t>(200, 255));
  ppl_context* const camera = ppl_init();
  const bool converted = ppl_process_blrtoi420(camera, raw.data(), picture.data(), 16, 16, 16);
  return converted && std::max<int>(picture[0], picture[1]) > 0 && ppl_free(camera) ? 0 : 1;
}
