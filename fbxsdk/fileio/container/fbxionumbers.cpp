#include "fbxsdk/fileio/container/fbxionumbers.h"

#include <limits>

namespace fbxsdk {

namespace {

const char* SkipBlanks(const char* from, const char* end) {
    while (from != end && (*from == ' ' || (*from >= '\t' && *from <= '\r')))
        from++;
    return from;
}

bool IsDigit(char character) {
    return character >= '0' && character <= '9';
}

// Whether a decimal number that no double can hold is too large, and not too small.
bool IsHuge(const char* from, const char* end) {
    std::int64_t magnitude = 0;
    bool significant = false;
    bool fraction = false;
    for (; from != end && (IsDigit(*from) || *from == '.'); from++) {
        if (*from == '.') {
            fraction = true;
            continue;
        }
        significant = significant || *from != '0';
        if (significant && !fraction) magnitude++;
        if (!significant && fraction) magnitude--;
    }
    if (from == end || (*from != 'e' && *from != 'E')) return magnitude > 0;
    from++;
    bool negative = from != end && *from == '-';
    if (from != end && (*from == '-' || *from == '+')) from++;
    std::int64_t exponent = 0;
    for (; from != end && IsDigit(*from) && exponent < std::numeric_limits<int>::max(); from++)
        exponent = exponent * 10 + (*from - '0');
    return magnitude + (negative ? -exponent : exponent) > 0;
}

}  // namespace

char* FormatShortFloat(char* out, float value) {
    char* end = std::to_chars(out, out + kMaxNumberLength, value, std::chars_format::fixed, 6).ptr;
    if (!std::isfinite(value)) return end;
    while (end[-1] == '0')
        end--;
    return end[-1] == '.' ? end - 1 : end;
}

std::uint64_t ParseUnsigned(std::string_view text, const char** end) {
    const char* last = text.data() + text.size();
    const char* from = SkipBlanks(text.data(), last);
    bool negative = from != last && *from == '-';
    if (from != last && (*from == '-' || *from == '+')) from++;
    std::uint64_t value = 0;
    auto [ptr, error] = std::from_chars(from, last, value);
    if (end) *end = ptr;
    if (error == std::errc::result_out_of_range) return std::numeric_limits<std::uint64_t>::max();
    return negative ? 0 - value : value;
}

std::int64_t ParseSigned(std::string_view text, const char** end) {
    const char* last = text.data() + text.size();
    const char* from = SkipBlanks(text.data(), last);
    if (last - from > 1 && *from == '+' && IsDigit(from[1])) from++;
    std::int64_t value = 0;
    auto [ptr, error] = std::from_chars(from, last, value);
    if (end) *end = ptr;
    if (error != std::errc::result_out_of_range) return value;
    return *from == '-' ? std::numeric_limits<std::int64_t>::min() : std::numeric_limits<std::int64_t>::max();
}

double ParseDouble(std::string_view text, const char** end) {
    const char* last = text.data() + text.size();
    const char* from = SkipBlanks(text.data(), last);
    if (last - from > 1 && *from == '+' && from[1] != '-') from++;
    double value = 0;
    auto [ptr, error] = std::from_chars(from, last, value);
    if (end) *end = ptr;
    if (error != std::errc::result_out_of_range) return value;
    bool negative = *from == '-';
    double magnitude = IsHuge(from + negative, ptr) ? std::numeric_limits<double>::infinity() : 0.0;
    return negative ? -magnitude : magnitude;
}

}  // namespace fbxsdk
