#ifndef PPL_H
#define PPL_H

#include <stdint.h>

#if defined(__GNUC__)
#define PPL_API __attribute__((visibility("default")))
#else
#define PPL_API
#endif

#ifdef __cplusplus
extern "C" {
#endif

typedef struct ppl_context ppl_context;

#ifdef __cplusplus
}
#endif

#endif
