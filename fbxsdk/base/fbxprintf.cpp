#include "fbxsdk/base/fbxprintf.h"

#include <cstdarg>
#include <cstdio>

namespace fbxsdk {

int FBXSDK_sprintf(char* buffer, std::size_t size, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = std::vsnprintf(buffer, size, format, arguments);
    va_end(arguments);
    return length;
}

}  // namespace fbxsdk
