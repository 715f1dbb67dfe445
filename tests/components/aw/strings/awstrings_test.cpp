// The strings of the component libraries: bytes, wide characters and what turns one into the other.
#include <gtest/gtest.h>

#include <clocale>
#include <cstdlib>
#include <memory>
#include <string>

#include "components/aw/strings/awConvert.h"
#include "components/aw/strings/awFormat.h"
#include "components/aw/strings/awIString.h"

using namespace awString;

namespace {

// Checks the text code from the bottom up: classes of characters, conversion between bytes and
// wide characters, formatting, and then the two string classes built for bytes and for wide text.
// The locale belongs to the whole process, so tests that depend on it hold an InLocale for their
// duration. The UTF-8 decoder is called twice, first without a buffer for the length and then with
// one. kMark is the byte order mark in UTF-8, which decoding drops unless told to keep it.
constexpr char kMark[] = "\xEF\xBB\xBF";

// Runs in a locale, and gives the process its own back.
class InLocale {
public:
    // The name is copied before the locale changes, since the text that setlocale() returns may be
    // overwritten by the next call.
    explicit InLocale(const char* name) : mBefore(std::setlocale(LC_CTYPE, nullptr)) {
        std::setlocale(LC_CTYPE, name);
    }
    ~InLocale() { std::setlocale(LC_CTYPE, mBefore.c_str()); }

private:
    std::string mBefore;
};

TEST(AwCharacter, CountsSymbolsAmongLetters) {
    const InLocale utf8("C.UTF-8");
    // U+2103, the sign for degrees Celsius, is a symbol in Unicode but counts as a letter here;
    // the fullwidth plus below is likewise no punctuation.
    EXPECT_TRUE(isAlpha(L'\x2103'));
    EXPECT_FALSE(isPunct(L'\xFF0B'));
    EXPECT_TRUE(isLetterModifier(L'\xFFE5'));
    EXPECT_FALSE(isLetterModifier(L'\xFFE6'));
    EXPECT_FALSE(isLetterModifier(L'\x2104'));
    EXPECT_FALSE(isDigit(L'\x0661'));
    EXPECT_TRUE(isAlpha(L'\xE9'));
    // In UTF-8 this byte is just the start of a longer sequence, so alone it is no letter and has
    // no upper case. As a wide character the same number is a letter.
    EXPECT_FALSE(isAlpha('\xE9'));
    EXPECT_EQ(toUpper('\xE9'), '\xE9');
    EXPECT_EQ(toUpper(L'\xE9'), L'\xC9');
    EXPECT_TRUE(isAscii(static_cast<const char*>(nullptr)));
}

TEST(AwCharacter, ClassesOfAsciiAgreeWithTheCLibrary) {
    // Ends before 127, so that c can't overflow where char is signed; DEL isn't compared.
    for (char c = 0; c >= 0 && c < 127; ++c) {
        SCOPED_TRACE(static_cast<int>(c));
        // The C functions return any number but 0 for true, hence the comparison before the two
        // are matched.
        EXPECT_EQ(isAlnum(c), std::isalnum(c) != 0);
        EXPECT_EQ(isSpace(c), std::isspace(c) != 0);
        EXPECT_EQ(isPunct(c), std::ispunct(c) != 0);
        EXPECT_EQ(isPrint(c), std::isprint(c) != 0);
        EXPECT_EQ(isCntrl(c), std::iscntrl(c) != 0);
        EXPECT_EQ(isXDigit(c), std::isxdigit(c) != 0);
    }
}

TEST(AwConvert, DecodesUtf8) {
    const InLocale utf8("C.UTF-8");
    // A bad byte becomes one "?" and clears ok, but decoding goes on, so A, FF, B gives A?B. Some
    // literals are split because a hex escape takes in the hex digits that follow, and A and B are
    // such digits.
    const struct {
        std::string bytes;
        bool keepMark;
        std::wstring text;
        bool ok;
    } cases[] = {
        {"A", false, L"A", true},
        {kMark + std::string("A"), false, L"A", true},
        {kMark + std::string("A"), true,
         L"\xFEFF"
         L"A",
         true},
        {kMark, false, L"", true},
        {"\xC3\xA9\xF0\x9F\x98\x80", false, L"\xE9\x1F600", true},
        {"A\xFF"
         "B",
         false, L"A?B", false},
        {"A\xC3", false, L"A?", false},
    };
    for (const auto& test : cases) {
        SCOPED_TRACE(test.bytes);
        // Exactly as long as the text, so that reading further shows.
        const std::unique_ptr<char[]> bytes(new char[test.bytes.size()]);
        test.bytes.copy(bytes.get(), test.bytes.size());
        const unsigned size = static_cast<unsigned>(test.bytes.size());
        bool ok = false;
        const unsigned count = UTF8toWCS(bytes.get(), size, nullptr, 0, test.keepMark, &ok);
        ASSERT_EQ(count, test.text.size());
        EXPECT_EQ(ok, test.ok);
        // One more than the count, as the second call needs room for the terminator though it
        // doesn't count it.
        std::wstring text(count + 1, L'x');
        EXPECT_EQ(UTF8toWCS(bytes.get(), size, text.data(), count + 1, test.keepMark, &ok), count);
        EXPECT_EQ(text.substr(0, count), test.text);
    }
    // With kWholeText the terminator is converted and counted: 2 for "A".
    EXPECT_EQ(UTF8toWCS("A", kWholeText, nullptr, 0, false, nullptr), 2u);
    // Two of the mark's three bytes are no mark, and the third lies beyond the given length. A
    // length of -1 reads up to the terminator.
    EXPECT_EQ(detectUTF8BOM("\xEF\xBB", 2), 0);
    EXPECT_EQ(detectUTF8BOM(kMark, -1), 3);
}

TEST(AwConvert, RefusesCharactersWithoutUtf8) {
    // A lone surrogate, and the first number after the last code point, 0x10FFFF.
    for (const wchar_t character : {L'\xD800', static_cast<wchar_t>(0x110000)}) {
        bool ok = true;
        EXPECT_EQ(WCStoUTF8(&character, 1, nullptr, 0, &ok), 0u);
        EXPECT_FALSE(ok);
    }
}

TEST(AwConvert, NeedsRoomForTheTerminator) {
    char bytes[4];
    // Three characters and a terminator need 4 bytes. With 3 nothing counts as converted, not even
    // a part.
    EXPECT_EQ(WCStoMBS(L"abc", kWholeText, bytes, 3, nullptr), 0u);
    EXPECT_EQ(WCStoMBS(L"abc", kWholeText, bytes, 4, nullptr), 3u);
    // Without a buffer this one returns 0, where UTF8toWCS() gives the length.
    EXPECT_EQ(MBStoWCS("abc", 2, nullptr, 0, nullptr), 0u);
}

TEST(AwFormat, LeavesOneUnitFree) {
    char small[4];
    EXPECT_EQ(AL_snprintf(small, 4, "%s", "ab"), 2);
    // "abc" and its terminator fill all 4 bytes. The text is whole, but -1 is returned as for one
    // that was cut; success needs one more unit free.
    EXPECT_EQ(AL_snprintf(small, 4, "%s", "abc"), -1);
    EXPECT_STREQ(small, "abc");
    EXPECT_EQ(AL_snprintf(nullptr, 0, "%s", ""), -1);

    wchar_t wide[8] = L"before";
    EXPECT_EQ(AL_swprintf(wide, 0, L"%s", "x"), -1);
    EXPECT_STREQ(wide, L"before");
    // In a wide format too, %s takes narrow text and %S wide text. The result has 3 units, as
    // wchar_t holds U+1F600 in one here.
    EXPECT_EQ(AL_swprintf(wide, 8, L"\xE9%s%S", "x", L"\x1F600"), 3);
    EXPECT_STREQ(wide, L"\xE9x\x1F600");
}

TEST(AwCString, Searches) {
    const CString text("abab"), digit("a1b");
    // Unlike in std::string, an empty text is found nowhere.
    EXPECT_EQ(text.find("", 0), kNowhere);
    EXPECT_EQ(CString().find("a"), kNowhere);
    EXPECT_EQ(text.find("ab", 3), kNowhere);
    // Looking back from 1 misses the match at 2 and finds the one at 0.
    EXPECT_EQ(text.rfind("ab", 1), 0u);
    EXPECT_EQ(text.rfind("ab"), 2u);
    EXPECT_EQ(text.find('b', 2), 3u);
    EXPECT_EQ(digit.rfind(isDigit), 1u);
    // -2 isn't counted from the end: the digit at 1 stays unfound.
    EXPECT_EQ(digit.rfind(isDigit, -2), kNowhere);
    EXPECT_EQ(digit.rfind(isDigit, 0), kNowhere);
    EXPECT_EQ(CString().rfind(isDigit), kNowhere);
}

TEST(AwCString, ComparesAndStrips) {
    EXPECT_LT(CString("ABC").compareNoCase("abd"), 0);
    EXPECT_LT(CString("ab").compareNoCase("ABC"), 0);
    // Bytes compare as unsigned; as a signed char, FF would be -1 and come before "a".
    EXPECT_GT(CString("\xFF").compare("a"), 0);
    // Gives -1, not the difference of the lengths, which is -3.
    EXPECT_EQ(CString("ab").compare("abcde"), -1);
    EXPECT_TRUE(equal(CString("abc"), "abc"));
    CString text("xxa  ");
    text.strip('x');
    text.rstripSpaces();
    EXPECT_STREQ(text.asChar(), "a");
    text.strip('a');
    EXPECT_EQ(text.length(), 0u);
    // Erasing beyond the end does nothing, while inserting there throws.
    text.erase(5, 1);
    EXPECT_THROW(text.insert(5, "a"), std::out_of_range);
}

TEST(AwCString, KeepsItsTextWhenFormattingGivesNone) {
    CString text("old");
    EXPECT_EQ(text.format("%s", ""), -1);
    EXPECT_STREQ(text.asChar(), "old");
    // The string's own text is an argument, so the result has to be complete before the old text
    // is given up.
    EXPECT_EQ(text.format("%s%d", text.asChar(), 42), 5);
    EXPECT_STREQ(text.asChar(), "old42");
    // The result needs 300 characters, far more than the 2 given first, so the room has to grow.
    EXPECT_EQ(text.format(2u, "%0300d", 1), 300);
}

TEST(AwIString, KeepsTheNarrowFormUntilTheTextChanges) {
    IString text(L"\xE9");
    const char* first = text.asUTF8();
    EXPECT_STREQ(first, "\xC3\xA9");
    // The same pointer means that nothing was converted again. append() below ends its use.
    EXPECT_EQ(text.asUTF8(), first);
    text.append(L"a");
    EXPECT_STREQ(text.asUTF8(),
                 "\xC3\xA9"
                 "a");
    IString other(L"b");
    // Both strings now hold a narrow form, so the swap has to exchange these along with the wide
    // texts.
    other.asUTF8();
    text.swap(other);
    EXPECT_STREQ(text.asUTF8(), "b");
    EXPECT_STREQ(other.asUTF8(),
                 "\xC3\xA9"
                 "a");
    // Its own narrow form as the source.
    text.assign(text.asUTF8(), kEncodingUTF8);
    EXPECT_STREQ(text.asWChar(), L"b");
}

TEST(AwIString, TellsOfLossesEachTime) {
    const InLocale ascii("C");
    const IString text(L"a\xE9");
    // The second round finds the narrow form already made, and has to tell of the lost character
    // all the same.
    for (int i = 0; i < 2; ++i) {
        bool ok = true;
        EXPECT_STREQ(text.asMultibyte(kEncodingLocale, &ok), "a?");
        EXPECT_FALSE(ok);
    }
    bool ok = false;
    EXPECT_STREQ(text.asUTF8(&ok), "a\xC3\xA9");
    EXPECT_TRUE(ok);
    // A mark with no text behind it counts as a failure, though an empty source doesn't.
    EXPECT_EQ(IString(kMark, kEncodingUTF8, &ok).length(), 0u);
    EXPECT_FALSE(ok);
    EXPECT_EQ(IString("", kEncodingUTF8, &ok).length(), 0u);
    EXPECT_TRUE(ok);
}

TEST(AwIString, ReplacesWithoutLookingAtWhatItPutIn) {
    const struct {
        const wchar_t *text, *what, *with, *result;
    } cases[] = {{L"aab", L"ab", L"b", L"ab"}, {L"aaa", L"a", L"aa", L"aaaaaa"}, {L"abc", L"", L"x", L"abc"}};
    // In "aab" the "ab" becomes "b", which gives "ab" again. Were that searched once more, "b"
    // would be left.
    for (const auto& test : cases) {
        IString text(test.text);
        text.replace(test.what, test.with);
        EXPECT_STREQ(text.asWChar(), test.result);
    }
    IString own(L"ab");
    // Search text and replacement are the very string being changed, so both must stay readable
    // until the result is done.
    own.replace(own, own);
    EXPECT_STREQ(own.asWChar(), L"ab");
    own.replace('b', 'c');
    // 100 lies beyond the end, so the search begins at the last character, the "c" at 1.
    EXPECT_EQ(own.rfindAny(L"ca", 100), 1u);
    // The string holds 3 characters, but substr() up to kNowhere stops at the zero among them.
    EXPECT_EQ(IString(L"a\0b", 3).substr(0, kNowhere).length(), 1u);
}

TEST(AwIString, FormatsByTheKindOfItsFormat) {
    IString text;
    EXPECT_EQ(text.format(L"%s %S", "narrow", L"\xE9"), 8);
    EXPECT_STREQ(text.asUTF8(), "narrow \xC3\xA9");
    const IString format(L"%d");
    // Passed by address, since va_start must not be given a parameter of reference type.
    EXPECT_EQ(text.format(&format, 7), 1);
    EXPECT_EQ(text.format("%s", ""), -1);
    EXPECT_STREQ(text.asUTF8(), "7");
}

}  // namespace
