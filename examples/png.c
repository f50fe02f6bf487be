#include "png.h"

#include <stdio.h>
#include <stdlib.h>

/* The picture's data, compressed as far as pixels repeat. That keeps enlarged pictures small. */
struct data {
  uint8_t* end;
  uint32_t bits; /* that don't fill a byte yet */
  int bit_count;
};

static void put_bits(struct data* to, uint32_t bits, int count) {
  to->bits |= bits << to->bit_count;
  for (to->bit_count += count; to->bit_count >= 8; to->bit_count -= 8) {
    *to->end++ = (uint8_t)to->bits;
    to->bits >>= 8;
  }
}

/* Codes go the other way round: highest bit first. */
static void put_code(struct data* to, uint32_t code, int count) {
  while (count--) put_bits(to, code >> count & 1, 1);
}

/* A byte, or from 257 on the length of a repetition. 256 is the end. */
static void put_symbol(struct data* to, uint32_t symbol) {
  if (symbol < 144) {
    put_code(to, 0x30 + symbol, 8);
  } else if (symbol < 256) {
    put_code(to, 0x190 + symbol - 144, 9);
  } else if (symbol < 280) {
    put_code(to, symbol - 256, 7);
  } else {
    put_code(to, 0xc0 + symbol - 280, 8);
  }
}

/* `length` bytes, 3 to 257, like those 3 bytes earlier. */
static void put_repetition(struct data* to, uint32_t length) {
  const uint32_t n = length - 3;
  int low_bits = 0;
  while (n >> low_bits >= 8) ++low_bits;
  put_symbol(to, 257 + 4 * (uint32_t)low_bits + (n >> low_bits));
  put_bits(to, n & ((1u << low_bits) - 1), low_bits);
  put_code(to, 2, 5);
}

static void put_row(struct data* to, const uint8_t* row, int size) {
  for (int i = 0, length; i < size; i += length) {
    length = 0;
    while (i >= 3 && i + length < size && length < 257 && row[i + length] == row[i + length - 3]) ++length;
    if (length >= 3) {
      put_repetition(to, (uint32_t)length);
    } else {
      length = 1;
      put_symbol(to, row[i]);
    }
  }
}

static void put_number(uint8_t* to, uint32_t number) {
  for (int i = 0; i < 4; ++i) to[i] = (uint8_t)(number >> (24 - 8 * i));
}

/* Rows hold the differences to the row above, red first. `row` is memory for one. Returns the end of the data. */
static uint8_t* compress(const uint8_t* rgb24, int width, int height, uint8_t* row, uint8_t* data) {
  const int size = 1 + 3 * width;
  struct data to = {data, 0, 0};
  uint32_t sum = 1, sum_of_sums = 0;
  put_bits(&to, 0x0178, 16);
  put_bits(&to, 3, 3); /* a single block, in the format's fixed codes */
  row[0] = 2;
  for (int y = height - 1; y >= 0; --y) {
    const uint8_t* const here = rgb24 + (size_t)y * 3 * width;
    const uint8_t* const above = here + 3 * width;
    for (int i = 0; i < 3 * width; ++i) {
      const int from = i - i % 3 + (2 - i % 3);
      row[1 + i] = (uint8_t)(here[from] - (y < height - 1 ? above[from] : 0));
    }
    put_row(&to, row, size);
    for (int i = 0; i < size; ++i) {
      sum = (sum + row[i]) % 65521;
      sum_of_sums = (sum_of_sums + sum) % 65521;
    }
  }
  put_symbol(&to, 256);
  put_bits(&to, 0, 7); /* fills the last byte */
  put_number(to.end, sum_of_sums << 16 | sum);
  return to.end + 4;
}

static uint32_t add_to_checksum(uint32_t checksum, const uint8_t* bytes, size_t size) {
  for (; size--; ++bytes) {
    checksum ^= *bytes;
    for (int bit = 0; bit < 8; ++bit) checksum = checksum >> 1 ^ (checksum & 1 ? 0xedb88320 : 0);
  }
  return checksum;
}

static void write_chunk(FILE* file, const char* type, const uint8_t* data, size_t size) {
  uint8_t length[4], checksum[4];
  put_number(length, (uint32_t)size);
  put_number(checksum, ~add_to_checksum(add_to_checksum(UINT32_MAX, (const uint8_t*)type, 4), data, size));
  fwrite(length, 1, 4, file);
  fwrite(type, 1, 4, file);
  fwrite(data, 1, size, file);
  fwrite(checksum, 1, 4, file);
}

int write_png(const char* name, const uint8_t* rgb24, int width, int height) {
  const size_t row_size = 1 + 3 * (size_t)width;
  uint8_t* const row = malloc(row_size + row_size * (size_t)height * 9 / 8 + 16);
  FILE* const file = row ? fopen(name, "wb") : NULL;
  if (!file) {
    free(row);
    return 0;
  }
  uint8_t header[13] = {[8] = 8, [9] = 2}; /* 8 bits each of red, green and blue */
  put_number(header, (uint32_t)width);
  put_number(header + 4, (uint32_t)height);
  uint8_t* const data = row + row_size;
  const uint8_t* const end = compress(rgb24, width, height, row, data);

  fwrite("\x89PNG\r\n\x1a\n", 1, 8, file);
  write_chunk(file, "IHDR", header, sizeof header);
  write_chunk(file, "IDAT", data, (size_t)(end - data));
  write_chunk(file, "IEND", end, 0);
  free(row);
  const int failed = ferror(file);
  return !fclose(file) && !failed;
}
