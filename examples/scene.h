/* A simulated camera in front of a test chart, for those who have no real one at hand. */
#ifndef SCENE_H
#define SCENE_H

#include <stdint.h>

/* Light of 1.0. A sample of it is just not burnt out. */
#define FULL_LIGHT (255 * 256)

/* How much light of the chart reaches each pixel through its colour filter. */
void draw_chart(uint32_t* light, int width, int height);

/* A raw frame with the sensor's noise and broken pixels. Exposure 1.0, a lamp of 1.0, 1.0, 1.0 (red, green, blue) and a
 * `black` of 0, which is a sample without light, suit the library's default settings. */
void take_frame(const uint32_t* light, int width, int height, double exposure, const double lamp[3], int black,
                uint8_t* raw);

#endif
