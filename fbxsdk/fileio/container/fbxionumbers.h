// Numbers as ASCII files hold them. The host's locale has no say in it: the decimal separator is always '.'.
#pragma once

#include <charconv>
#include <cmath>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <string_view>

namespace fbxsdk {

// Room for any number written by the functions below.
inline constexpr std::size_t kMaxNumberLength = 64;

// Each writes to `out` and gives the end of the text.
template <std::integral T>
char* FormatNumber(char* out, T value) {
    if constexpr (sizeof(T) == 1)
        return std::to_chars(out, out + kMaxNumberLength, static_cast<int>(value)).ptr;
    else
        return std::to_chars(out, out + kMaxNumberLength, value).ptr;
}

// With 15 significant digits for a double and 7 for a float, as "%.*g" would.
char* FormatNumber(char* out, double value);
char* FormatNumber(char* out, float value);

// A float that comes back with every bit, although older files hold rubbish next to 0.
struct FbxIOExactFloat {
    float value;
};
inline char* FormatNumber(char* out, FbxIOExactFloat exact) {
    return std::to_chars(out, out + kMaxNumberLength, exact.value, std::chars_format::general, 9).ptr;
}

// With up to six decimals and no trailing zeros.
char* FormatShortFloat(char* out, float value);

// The number at the start of a text, after blanks and a sign, and 0 without one; what follows it is ignored.
// Numbers out of range become the nearest in range. `end`, when given, receives the end of what was read.
// A number that needs all 64 bits gets them: some programs write the ids of objects without a sign.
std::int64_t ParseSigned(std::string_view text, const char** end = nullptr);
// "-1" gives the highest number.
std::uint64_t ParseUnsigned(std::string_view text, const char** end = nullptr);
double ParseDouble(std::string_view text, const char** end = nullptr);

// Numbers so close to 0 that older files hold rubbish there count as 0.
inline double FlushTiny(double value) {
    return value != 0 && std::fabs(value) < 0x1p-1021 ? 0.0 : value;
}
inline float FlushTiny(float value) {
    return value != 0 && std::fabs(value) < 0x1p-125f ? 0.0f : value;
}

}  // namespace fbxsdk
