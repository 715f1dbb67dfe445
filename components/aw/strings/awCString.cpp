/*
 * Holds the longer parts of CString: copies for C callers, substrings and formatting. The format
 * overloads differ in how they take the format and all lead to vformat, the one place that calls
 * doFormat.
 */
#include "components/aw/strings/awCString.h"

#include <cstdlib>

#include "components/aw/strings/awFormat.h"

namespace awString {

CString::CString(const char* characters, int n) {
    if (characters) text.assign(characters, static_cast<std::size_t>(n));
}

char* CString::copyAsMultibyte() const {
    // From malloc, so that free fits. The size comes from the string and not from strlen, so zeros
    // inside are copied, too. Null when memory runs out.
    char* copy = static_cast<char*>(std::malloc(text.size() + 1));
    if (copy) std::memcpy(copy, text.c_str(), text.size() + 1);
    return copy;
}

CString CString::substr(unsigned position, unsigned count) const {
    CString part;
    // std::string throws std::out_of_range for a position beyond the length; the length itself
    // gives an empty part.
    part.text = text.substr(position, Count(count));
    return part;
}

int CString::vformat(const char* format, va_list arguments) {
    return doFormat(text, format, arguments) ? static_cast<int>(text.size()) : -1;
}

int CString::format(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = vformat(format, arguments);
    va_end(arguments);
    return length;
}

int CString::format(const CString* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = vformat(format ? format->asChar() : nullptr, arguments);
    va_end(arguments);
    return length;
}

int CString::format(unsigned, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = vformat(format, arguments);
    va_end(arguments);
    return length;
}

int CString::format(unsigned, const CString* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = vformat(format ? format->asChar() : nullptr, arguments);
    va_end(arguments);
    return length;
}

}  // namespace awString
