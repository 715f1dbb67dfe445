// Formats a text of any length and hands it on whole: what every WriteFormat here comes down to.
#pragma once

#include <cstdarg>
#include <cstdio>
#include <memory>

namespace fbxsdk {

// `write` takes (text, length) and gives the bytes written. True when all were.
template <typename Write>
bool WriteFormatted(Write&& write, const char* format, va_list arguments) {
    char small[1024];
    va_list again;
    va_copy(again, arguments);
    int length = std::vsnprintf(small, sizeof small, format, arguments);
    std::unique_ptr<char[]> large;
    const char* text = small;
    if (length >= static_cast<int>(sizeof small)) {
        large.reset(new char[static_cast<std::size_t>(length) + 1]);
        std::vsnprintf(large.get(), static_cast<std::size_t>(length) + 1, format, again);
        text = large.get();
    }
    va_end(again);
    return length >= 0 && write(text, static_cast<std::size_t>(length)) == static_cast<std::size_t>(length);
}

}  // namespace fbxsdk
