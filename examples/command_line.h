/* What the example programs share: bad arguments, and results that can't be written, end them with a message. */
#ifndef COMMAND_LINE_H
#define COMMAND_LINE_H

/* A whole number. */
int number(const char* text);

/* As many of them, with commas in between. */
void read_numbers(const char* text, int count, int* numbers);

/* To be called after the last printf. */
void finish_output(void);

#endif
