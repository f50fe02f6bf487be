#ifndef PNG_H
#define PNG_H

#include <stdint.h>

/* Writes a picture as the library makes it in RGB24: blue, green, red, from the bottom row up. Returns 0 if it can't.
 */
int write_png(const char* name, const uint8_t* rgb24, int width, int height);

#endif
