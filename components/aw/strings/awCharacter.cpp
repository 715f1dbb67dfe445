/*
 * Sorts single characters into classes and changes their case. The narrow tests compare ranges
 * directly and build on each other, from isUpper up to isCntrl. Most wide tests go through IsWide,
 * which hands values below 128 to the narrow test and the others to the C library. A sorted table
 * of symbols then corrects some of the wide answers, so that its members count as letters and not
 * as punctuation. The code keeps no state of its own, but the C library's answers depend on the
 * current locale.
 */
#include "components/aw/strings/awCharacter.h"

#include <algorithm>
#include <cctype>
#include <cwctype>
#include <iterator>

namespace awString {

namespace {

// Both ends belong to the range; a single symbol has first equal to last.
struct Range {
    wchar_t first, last;
};

// Symbols that count as letters, in ascending order.
constexpr Range kLetterModifiers[] = {
    {0x2103, 0x2103}, {0x2116, 0x2116}, {0x2121, 0x2121}, {0x2190, 0x2193}, {0x21D2, 0x21D2},
    {0x21D4, 0x21D4}, {0x2200, 0x2200}, {0x2202, 0x2203}, {0x2207, 0x2208}, {0x220B, 0x220B},
    {0x2211, 0x2211}, {0x221A, 0x221A}, {0x221D, 0x2220}, {0x2225, 0x2225}, {0x2227, 0x222C},
    {0x222E, 0x222E}, {0x2234, 0x2235}, {0x223D, 0x223D}, {0x2252, 0x2252}, {0x2260, 0x2261},
    {0x2266, 0x2267}, {0x226A, 0x226B}, {0x2282, 0x2283}, {0x2286, 0x2287}, {0x22A5, 0x22A5},
    {0x22BF, 0x22BF}, {0x2312, 0x2312}, {0x2460, 0x2473}, {0x2500, 0x2503}, {0x250C, 0x250C},
    {0x250F, 0x2510}, {0x2513, 0x2514}, {0x2517, 0x2518}, {0x251B, 0x251D}, {0x2520, 0x2520},
    {0x2523, 0x2525}, {0x2528, 0x2528}, {0x252B, 0x252C}, {0x252F, 0x2530}, {0x2533, 0x2534},
    {0x2537, 0x2538}, {0x253B, 0x253C}, {0x253F, 0x253F}, {0x2542, 0x2542}, {0x254B, 0x254B},
    {0x25A0, 0x25A1}, {0x25B2, 0x25B3}, {0x25BC, 0x25BD}, {0x25C6, 0x25C7}, {0x25CB, 0x25CB},
    {0x25CE, 0x25CF}, {0x25EF, 0x25EF}, {0x2605, 0x2606}, {0x2640, 0x2640}, {0x2642, 0x2642},
    {0x266A, 0x266A}, {0x266D, 0x266D}, {0x266F, 0x266F}, {0x3005, 0x3005}, {0x3012, 0x3013},
    {0x309B, 0x309E}, {0x30FC, 0x30FE}, {0x3231, 0x3232}, {0x3239, 0x3239}, {0x32A4, 0x32A8},
    {0x3303, 0x3303}, {0x330D, 0x330D}, {0x3314, 0x3314}, {0x3318, 0x3318}, {0x3322, 0x3323},
    {0x3326, 0x3327}, {0x332B, 0x332B}, {0x3336, 0x3336}, {0x333B, 0x333B}, {0x3349, 0x334A},
    {0x334D, 0x334D}, {0x3351, 0x3351}, {0x3357, 0x3357}, {0x337B, 0x337E}, {0x338E, 0x338F},
    {0x339C, 0x339E}, {0x33A1, 0x33A1}, {0x33C4, 0x33C4}, {0x33CD, 0x33CD}, {0xFF04, 0xFF04},
    {0xFF0B, 0xFF0B}, {0xFF1C, 0xFF1E}, {0xFF3E, 0xFF3E}, {0xFF40, 0xFF40}, {0xFF5C, 0xFF5C},
    {0xFF5E, 0xFF5E}, {0xFFE0, 0xFFE5},
};

constexpr bool Within(wchar_t c, wchar_t first, wchar_t last) {
    return c >= first && c <= last;
}

// The class of a wide character: the one of ASCII below 128, else what the C library says of it.
bool IsWide(wchar_t c, bool (*ascii)(char), int (*wide)(std::wint_t)) {
    // `ascii` gets nothing but values below 128, so the cast to char loses nothing.
    return isAscii(c) ? ascii(static_cast<char>(c)) : wide(static_cast<std::wint_t>(c)) != 0;
}

}  // namespace

bool isAscii(char c) {
    return (static_cast<unsigned char>(c) & 0x80) == 0;
}
bool isAscii(wchar_t c) {
    return Within(c, 0, 127);
}

bool isAscii(const char* text) {
    while (text && *text)
        if (!isAscii(*text++)) return false;
    return true;
}

bool isUpper(char c) {
    return c >= 'A' && c <= 'Z';
}
bool isLower(char c) {
    return c >= 'a' && c <= 'z';
}
bool isDigit(char c) {
    return c >= '0' && c <= '9';
}
bool isXDigit(char c) {
    return isDigit(c) || (c >= 'a' && c <= 'f') || (c >= 'A' && c <= 'F');
}
bool isAlpha(char c) {
    return isUpper(c) || isLower(c);
}
bool isAlnum(char c) {
    return isAlpha(c) || isDigit(c);
}
bool isLetterModifier(char) {
    return false;
}
bool isSpace(char c) {
    // The range from \t to \r is 9 to 13: tab, line feed, vertical tab, form feed and carriage
    // return.
    return c == ' ' || (c >= '\t' && c <= '\r');
}
bool isGraph(char c) {
    // Where char is signed, bytes from 0x80 on are negative and fail the first test; where it is
    // unsigned, they fail the second. 127 is a control character.
    return c > ' ' && c < 127;
}
bool isPrint(char c) {
    return c == ' ' || isGraph(c);
}
bool isPunct(char c) {
    return isGraph(c) && !isAlnum(c);
}
bool isCntrl(char c) {
    // Without isAscii, bytes from 0x80 on would pass as control characters, since they aren't
    // printable either.
    return isAscii(c) && !isPrint(c);
}
bool isNewLine(char c) {
    return c == '\r' || c == '\n';
}
bool isTab(char c) {
    return c == '\t';
}

bool isLetterModifier(wchar_t c) {
    // Finds the first range that doesn't end before c, which needs a table in ascending order
    // without overlaps. 0x2192 finds 0x2190 to 0x2193 and lies inside; 0x2195 finds 0x21D2, which
    // begins behind it, so the answer is false.
    const Range* range = std::lower_bound(std::begin(kLetterModifiers), std::end(kLetterModifiers), c,
                                          [](const Range& r, wchar_t value) { return r.last < value; });
    return range != std::end(kLetterModifiers) && c >= range->first;
}

bool isUpper(wchar_t c) {
    // The parameter type of IsWide picks the overload for char, so this doesn't call itself.
    return IsWide(c, isUpper, std::iswupper);
}
bool isLower(wchar_t c) {
    return IsWide(c, isLower, std::iswlower);
}
bool isDigit(wchar_t c) {
    return Within(c, L'0', L'9');
}
bool isXDigit(wchar_t c) {
    return isAscii(c) && isXDigit(static_cast<char>(c));
}
bool isAlnum(wchar_t c) {
    return IsWide(c, isAlnum, std::iswalnum) || isLetterModifier(c);
}
bool isAlpha(wchar_t c) {
    // What is alphanumeric but not '0' to '9' is a letter here. That takes in the table's symbols,
    // such as 0x2460, and digits of other scripts if the locale calls them alphanumeric.
    return isAlnum(c) && !isDigit(c);
}
bool isSpace(wchar_t c) {
    return IsWide(c, isSpace, std::iswspace);
}
bool isPunct(wchar_t c) {
    // The table's symbols are already letters; without the second test they could be both.
    return IsWide(c, isPunct, std::iswpunct) && !isLetterModifier(c);
}
bool isPrint(wchar_t c) {
    // Keeps the table's symbols printable even in a locale that doesn't know them, so that what
    // isAlnum accepts from the table is printable, too.
    return IsWide(c, isPrint, std::iswprint) || isLetterModifier(c);
}
bool isGraph(wchar_t c) {
    return IsWide(c, isGraph, std::iswgraph) || isLetterModifier(c);
}
bool isCntrl(wchar_t c) {
    return IsWide(c, isCntrl, std::iswcntrl);
}
bool isNewLine(wchar_t c) {
    return c == L'\r' || c == L'\n';
}
bool isTab(wchar_t c) {
    return c == L'\t';
}

char toUpper(char c) {
    // std::toupper is undefined for negative values other than EOF, which bytes from 0x80 on are
    // where char is signed. They come back unchanged.
    return isAscii(c) ? static_cast<char>(std::toupper(c)) : c;
}
char toLower(char c) {
    return isAscii(c) ? static_cast<char>(std::tolower(c)) : c;
}
wchar_t toUpper(wchar_t c) {
    return static_cast<wchar_t>(std::towupper(static_cast<std::wint_t>(c)));
}
wchar_t toLower(wchar_t c) {
    return static_cast<wchar_t>(std::towlower(static_cast<std::wint_t>(c)));
}

}  // namespace awString
