/* The C interface of the library. */
#ifndef TARNWELD_H
#define TARNWELD_H

#include <stdbool.h>

#ifdef __cplusplus
extern "C" {
#endif

/* Writes the library's version text. */
bool GetVersion(char* pStr, int capacity);

#ifdef __cplusplus
}
#endif

#endif
