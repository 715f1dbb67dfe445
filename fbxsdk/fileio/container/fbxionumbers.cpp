/*
 * Turns numbers into text and text into numbers, with quick exact paths in front of std::to_chars
 * and std::from_chars. Writing goes through FormatReal, which tries a whole number first, then
 * FormatPlain for sizes that need no exponent, and leaves the rest to the library, infinities and
 * NaN included. Reading skips blanks and a sign, tries ParsePlain first for doubles, and decides
 * itself what a number out of range gives. No state is kept between calls, and the table of powers
 * serves both directions.
 */
#include "fbxsdk/fileio/container/fbxionumbers.h"

#include <bit>
#include <limits>

namespace fbxsdk {

namespace {

// std::from_chars skips no blanks by itself. Tab to carriage return covers the line ends too.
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
    // Counts where the first significant digit stands, then adds the exponent. 123e400 gives 3 +
    // 400, which is huge; 0.001e-400 gives -2 - 400, which is tiny.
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
    // Stops taking digits once past the int range, so that an endless exponent can't overflow the
    // 64 bits.
    for (; from != end && IsDigit(*from) && exponent < std::numeric_limits<int>::max(); from++)
        exponent = exponent * 10 + (*from - '0');
    return magnitude + (negative ? -exponent : exponent) > 0;
}

constexpr std::uint64_t kPowersOfTen[] = {1,
                                          10,
                                          100,
                                          1'000,
                                          10'000,
                                          100'000,
                                          1'000'000,
                                          10'000'000,
                                          100'000'000,
                                          1'000'000'000,
                                          10'000'000'000,
                                          100'000'000'000,
                                          1'000'000'000'000,
                                          10'000'000'000'000,
                                          100'000'000'000'000,
                                          1'000'000'000'000'000,
                                          10'000'000'000'000'000,
                                          100'000'000'000'000'000,
                                          1'000'000'000'000'000'000,
                                          10'000'000'000'000'000'000u};

// What a number's digits are made with: its bits, an integer that holds the mantissa times a power of ten,
// and the range in which that fits and the text has no exponent.
template <typename T>
struct FloatTraits;

template <>
struct FloatTraits<float> {
    using Bits = std::uint32_t;
    using Product = std::uint64_t;
    static constexpr int kDigits = 7;
    static constexpr float kWholeLimit = 1e7f;
    static constexpr float kLowest = 1.01e-4f;
    // Below 2^23, or 8388608, from which on FormatPlain's shift would be 0 and its half undefined.
    static constexpr float kHighest = 8e6f;
};

template <>
struct FloatTraits<double> {
    using Bits = std::uint64_t;
    __extension__ using Product = unsigned __int128;
    static constexpr int kDigits = 15;
    static constexpr double kWholeLimit = 1e15;
    static constexpr double kLowest = 1.01e-4;
    // Under 1e15 with a margin: rounded to 15 digits, the result can't reach a sixteenth.
    static constexpr double kHighest = 9.9e14;
};

// Writes a positive number of that range: exactly rounded, half to even.
template <typename T>
char* FormatPlain(char* out, T value) {
    using Traits = FloatTraits<T>;
    using Product = typename Traits::Product;
    constexpr int kFractionBits = std::numeric_limits<T>::digits - 1;
    const auto bits = std::bit_cast<typename Traits::Bits>(value);
    const int exponent = static_cast<int>(bits >> kFractionBits) - (std::numeric_limits<T>::max_exponent - 1);
    const std::uint64_t mantissa =
        (std::uint64_t{bits} & ((std::uint64_t{1} << kFractionBits) - 1)) | std::uint64_t{1} << kFractionBits;

    // Chosen for kDigits significant digits. For a float 123.4 the loop goes from 6 down to 4, so
    // that three digits stand before the point and four behind; 0.05 takes 8, as the zero behind
    // its point doesn't count.
    int decimals = Traits::kDigits - 1;
    if (value >= 1) {
        while (value >= static_cast<T>(kPowersOfTen[Traits::kDigits - decimals]))
            decimals--;
    } else {
        for (double limit : {1e-1, 1e-2, 1e-3, 1e-4}) {
            decimals++;
            if (static_cast<double>(value) >= limit) break;
        }
    }
    const int shift = kFractionBits - exponent;
    // The product is the number times 10^decimals, in units of 2^-shift. It fits: a float's 24
    // bits times at most 10^10 stay under 2^58, a double's 53 bits times at most 10^18 under
    // 2^113.
    const Product product = Product{mantissa} * kPowersOfTen[decimals];
    const Product half = Product{1} << (shift - 1);
    const Product rest = product & (half * 2 - 1);
    std::uint64_t digits = static_cast<std::uint64_t>(product >> shift);
    // A tie goes to the even digit: 1000000.5f becomes 1000000 and 1000001.5f becomes 1000002. A
    // carry into a new digit needs no care, since the split below works on the rounded integer.
    if (rest > half || (rest == half && digits % 2 == 1)) digits++;

    const std::uint64_t unit = kPowersOfTen[decimals];
    out = std::to_chars(out, out + kMaxNumberLength, digits / unit).ptr;
    const std::uint64_t fraction = digits % unit;
    if (fraction == 0) return out;
    // The 1 in front keeps the zeros behind it, and makes room for the point.
    char* end = std::to_chars(out, out + kMaxNumberLength, unit + fraction).ptr;
    *out = '.';
    while (end[-1] == '0')
        end--;
    return end;
}

template <typename T>
char* FormatReal(char* out, T value) {
    using Traits = FloatTraits<T>;
    const T size = std::fabs(value);
    // Whole numbers are frequent and several times faster to write as such.
    if (size < Traits::kWholeLimit) {
        // The limit keeps the cast in range. Negative zero is left to std::to_chars at the end,
        // which writes its sign.
        const std::int64_t whole = static_cast<std::int64_t>(value);
        if (static_cast<T>(whole) == value && (whole != 0 || !std::signbit(value)))
            return std::to_chars(out, out + kMaxNumberLength, whole).ptr;
    }
    if (size >= Traits::kLowest && size <= Traits::kHighest) {
        if (value < 0) *out++ = '-';
        return FormatPlain(out, size);
    }
    return std::to_chars(out, out + kMaxNumberLength, value, std::chars_format::general, Traits::kDigits).ptr;
}

// Reads a number without an exponent whose digits a double holds exactly: divided once by an exact power of
// ten it is rounded as it should be. False, with nothing read, for any other.
bool ParsePlain(const char*& from, const char* last, double& value) {
    // So many fit into 64 bits, leading zeros included.
    constexpr int kMostDigits = 19;
    const char* at = from;
    const bool negative = at != last && *at == '-';
    if (negative) at++;
    std::uint64_t digits = 0;
    const char* const first = at;
    for (; at != last && IsDigit(*at); at++)
        digits = digits * 10 + static_cast<std::uint64_t>(*at - '0');
    std::ptrdiff_t count = at - first;
    std::ptrdiff_t decimals = 0;
    if (at != last && *at == '.') {
        const char* const point = at++;
        for (; at != last && IsDigit(*at); at++)
            digits = digits * 10 + static_cast<std::uint64_t>(*at - '0');
        decimals = at - point - 1;
        count += decimals;
    }
    // Nineteen digits can't overflow 64 bits, and a value that wrapped has a higher count and is
    // thrown away. Up to 2^53 the integer converts exactly. 1.25 is read as 125 with two decimals
    // and divided by 100.
    if (count == 0 || count > kMostDigits || digits > std::uint64_t{1} << 53) return false;
    if (at != last && (*at == 'e' || *at == 'E')) return false;
    value = static_cast<double>(digits);
    if (decimals > 0) value /= static_cast<double>(kPowersOfTen[decimals]);
    if (negative) value = -value;
    from = at;
    return true;
}

}  // namespace

char* FormatNumber(char* out, double value) {
    return FormatReal(out, value);
}

char* FormatNumber(char* out, float value) {
    return FormatReal(out, value);
}

char* FormatShortFloat(char* out, float value) {
    char* end = std::to_chars(out, out + kMaxNumberLength, value, std::chars_format::fixed, 6).ptr;
    if (!std::isfinite(value)) return end;
    // Stops at the point at the latest: 2.500000 becomes 2.5, while 3.000000 is cut back to its
    // point, which then goes too.
    while (end[-1] == '0')
        end--;
    return end[-1] == '.' ? end - 1 : end;
}

std::uint64_t ParseUnsigned(std::string_view text, const char** end) {
    const char* last = text.data() + text.size();
    const char* from = SkipBlanks(text.data(), last);
    // std::from_chars takes no sign for unsigned types. Without digits behind it the value stays
    // 0, and `end` stands after the sign.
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
    // std::from_chars knows '-' but not '+', which is passed over just before a digit, so that +-5
    // isn't read as -5.
    if (last - from > 1 && *from == '+' && IsDigit(from[1])) from++;
    std::int64_t value = 0;
    auto [ptr, error] = std::from_chars(from, last, value);
    if (end) *end = ptr;
    if (error != std::errc::result_out_of_range) return value;
    if (*from == '-') return std::numeric_limits<std::int64_t>::min();
    // Too large for a signed number, but perhaps not for 64 bits: 18446744073709551615 gives -1.
    // Beyond those the result is the highest signed number.
    std::uint64_t bits = 0;
    if (std::from_chars(from, last, bits).ec == std::errc()) return static_cast<std::int64_t>(bits);
    return std::numeric_limits<std::int64_t>::max();
}

double ParseDouble(std::string_view text, const char** end) {
    const char* last = text.data() + text.size();
    const char* from = SkipBlanks(text.data(), last);
    if (last - from > 1 && *from == '+' && from[1] != '-') from++;
    double value = 0;
    if (ParsePlain(from, last, value)) {
        if (end) *end = from;
        return value;
    }
    auto [ptr, error] = std::from_chars(from, last, value);
    if (end) *end = ptr;
    // The library leaves the value alone when it is out of range, without telling which way.
    // IsHuge decides: 1e400 becomes infinity, 1e-400 becomes 0, and the sign is kept in both
    // cases.
    if (error != std::errc::result_out_of_range) return value;
    bool negative = *from == '-';
    double magnitude = IsHuge(from + negative, ptr) ? std::numeric_limits<double>::infinity() : 0.0;
    return negative ? -magnitude : magnitude;
}

}  // namespace fbxsdk
