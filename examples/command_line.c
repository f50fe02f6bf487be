/*
 * Parses decimal arguments strictly and ends the program with status 1 on any failure.
 */
#include "command_line.h"

#include <err.h>
#include <stdio.h>
#include <stdlib.h>

void read_numbers(const char* text, int count, int* numbers) {
  const char* from = text;
  for (int i = 0; i < count; ++i) {
    char* end;
    const long value = strtol(from, &end, 10);
    /* Refuses missing digits, values beyond int and a wrong separator: for two numbers, "640,480"
       passes, "640" and "640,480,1" don't. */
    if (end == from || value != (int)value || *end != (i < count - 1 ? ',' : '\0'))
      errx(1, "%s: %d number%s expected", text, count, count == 1 ? "" : "s");
    numbers[i] = (int)value;
    from = end + 1;
  }
}

int number(const char* text) {
  int value;
  read_numbers(text, 1, &value);
  return value;
}

void finish_output(void) {
  if (fflush(stdout) || ferror(stdout)) errx(1, "can't write the results");
}
