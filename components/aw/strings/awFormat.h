// Text formatted like printf does it, for narrow and wide formats. A wide format keeps the narrow meaning of
// every conversion: %s takes a narrow text, %S a wide one.
#pragma once

#include <cstdarg>
#include <cstddef>
#include <string>

// The length of the formatted text when text and terminator leave at least one unit of the destination free,
// else -1, and then the destination may hold the beginning of the text. Nothing is thrown.
extern "C" {
int AL_vsnprintf(char* destination, std::size_t size, const char* format, va_list arguments);
int AL_snprintf(char* destination, std::size_t size, const char* format, ...)
    __attribute__((format(printf, 3, 4)));
int AL_vswprintf(wchar_t* destination, std::size_t size, const wchar_t* format, va_list arguments);
int AL_swprintf(wchar_t* destination, std::size_t size, const wchar_t* format, ...);

// A copy of the format, which the caller releases with free.
wchar_t* AL_convert_string_format(const wchar_t* format);
}

namespace awString {

// Puts the formatted text into the target. False, and the target stays, when formatting fails or gives no
// text.
bool doFormat(std::string& target, const char* format, va_list arguments);
bool doFormat(std::wstring& target, const wchar_t* format, va_list arguments);

}  // namespace awString
