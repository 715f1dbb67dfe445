// Bounded formatting into a caller's buffer.
#pragma once

#include <cstddef>

namespace fbxsdk {

// Writes at most size bytes, the terminator included, and returns the length of the whole text.
int FBXSDK_sprintf(char* buffer, std::size_t size, const char* format, ...)
    __attribute__((format(printf, 3, 4)));

}  // namespace fbxsdk
