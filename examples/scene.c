#include "scene.h"

#include <math.h>

/* Red, green, blue, as the picture shall show them. */
static const uint32_t patches[2][8] = {
    {0xd8a890, 0x805840, 0x6890c0, 0x587840, 0x9080c0, 0x70c0b0, 0xd88030, 0xc05068},
    {0xb03038, 0x48a048, 0x3040a0, 0xe0c830, 0xb850a0, 0x2090b0, 0xe0e0e0, 0x383838},
};

struct colour {
  double red, green, blue; /* 1.0 is white */
};

static struct colour grey(double level) { return (struct colour){level, level, level}; }
static struct colour background(void) { return grey(0.47); }

static struct colour patch(double column, double row) {
  const uint32_t rgb = patches[(int)row][(int)column];
  if (fmod(column, 1) > 0.95 || fmod(row, 1) > 0.95) return background();
  return (struct colour){(rgb >> 16) / 255.0, (rgb >> 8 & 255) / 255.0, (rgb & 255) / 255.0};
}

/* A star of fine lines around a red disc. */
static struct colour star(double x, double y) {
  return x * x + y * y < 0.035 ? (struct colour){0.7, 0.2, 0.2} : grey(0.5 + 0.37 * cos(40 * atan2(y, x)));
}

/* A shining blue ball, lit from the upper left. */
static struct colour ball(double x, double y) {
  const double light = fmax(0.67 * sqrt(1 - x * x - y * y) - 0.5 * x - 0.55 * y, 0), shine = 0.4 * pow(light, 30);
  return (struct colour){0.1 + 0.2 * light + shine, 0.1 + 0.4 * light + shine, 0.1 + 0.7 * light + shine};
}

/* What the picture shall show at a point between 0, 0 (top left) and 4, 3. */
static struct colour chart(double x, double y) {
  const double star_x = (x - 0.9) / 0.7, star_y = (y - 1.85) / 0.7;
  const double ball_x = (x - 2.2) / 0.5, ball_y = (y - 1.85) / 0.5;
  const double square_x = x - 3.35 + (y - 1.85) / 10, square_y = y - 1.85 - (x - 3.35) / 10; /* slanted */
  if (x < 0.1 || x > 3.88) return background();
  if (y > 0.1 && y < 1.03) return patch((x - 0.1) / 0.475, (y - 0.1) / 0.475);
  if (star_x * star_x + star_y * star_y < 1) return star(star_x, star_y);
  if (ball_x * ball_x + ball_y * ball_y < 1) return ball(ball_x, ball_y);
  if (fabs(square_x) < 0.42 && fabs(square_y) < 0.42) return grey(0.15);
  if (y > 2.7 && y < 2.9) return grey((x - 0.1) / 3.8 * 0.9);
  return background();
}

/* Even rows are blue, green, blue, green ...; odd rows green, red, green, red ... */
enum filter { red, green, blue };
static enum filter filter_at(int x, int y) { return x % 2 != y % 2 ? green : y % 2 ? red : blue; }

/* The way back from the picture to the sensor, by the inverse of the default sensor matrix, since filters let other
 * colours pass, too, and of the default gamma curve. */
static double light_through(enum filter filter, struct colour c) {
  static const double passes[3][3] = {{0.692, 0.147, 0.160}, {0.190, 0.677, 0.137}, {0.175, 0.225, 0.595}};
  const double level = passes[filter][0] * c.red + passes[filter][1] * c.green + passes[filter][2] * c.blue;
  return level < 0.081 ? level / 4.5 : pow((level + 0.099) / 1.099, 1 / 0.45);
}

void draw_chart(uint32_t* light, int width, int height) {
  for (int y = 0; y < height; ++y) {
    for (int x = 0; x < width; ++x) {
      /* A pixel is an area: four points stand for it. */
      struct colour sum = {0, 0, 0};
      for (int i = 0; i < 4; ++i) {
        const struct colour c = chart((x + 0.25 + i % 2 * 0.5) * 4 / width, (y + 0.25 + i / 2 * 0.5) * 3 / height);
        sum = (struct colour){sum.red + c.red / 4, sum.green + c.green / 4, sum.blue + c.blue / 4};
      }
      *light++ = (uint32_t)(FULL_LIGHT * light_through(filter_at(x, y), sum));
    }
  }
}

/* From -510 to 510, mostly near 0. */
static int noise(void) {
  static uint32_t state = 1;
  state ^= state << 13;
  state ^= state >> 17;
  state ^= state << 5;
  return (int)(state & 255) + (int)(state >> 8 & 255) - (int)(state >> 16 & 255) - (int)(state >> 24);
}

void take_frame(const uint32_t* light, int width, int height, double exposure, const double lamp[3], int black,
                uint8_t* raw) {
  uint64_t factors[3];
  for (int i = 0; i < 3; ++i) factors[i] = (uint64_t)(exposure * lamp[i] * 65536);
  for (int i = 0; i < width * height; ++i) {
    /* In 1/256 of a sample. */
    const int64_t level = (int64_t)(light[i] * factors[filter_at(i % width, i / width)] >> 16);
    const int64_t sample = 256 * black + level + noise() * (350 + level / 100) / 256 + 128;
    raw[i] = (uint8_t)(sample < 0 ? 0 : sample > FULL_LIGHT ? 255 : sample / 256);
    if (i % 5281 == 2640) raw[i] = i % 2 ? 255 : 0; /* broken */
  }
}
