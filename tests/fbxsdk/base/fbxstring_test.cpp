/*
 * Exercises FbxString from construction through searching, replacing, splitting and padding to
 * comparison. Three rules run through the tests: a null text counts as an empty one, positions and
 * lengths outside the text give a harmless result, and an argument may point into the string that
 * is being changed. Default strings share one buffer, so several checks compare buffer addresses
 * or make sure that nothing is written there.
 */
#include "fbxsdk/base/fbxstring.h"

#include <gtest/gtest.h>

#include <limits>
#include <string>

namespace fbxsdk {
namespace {

// A null with the type of a text, so that overloaded constructors, operators and Find take it as a
// string.
constexpr const char* kNull = nullptr;

TEST(FbxString, EmptyStringsShareOneBuffer) {
    const FbxString standard;
    EXPECT_EQ(FbxString("").Buffer(), standard.Buffer());
    EXPECT_EQ(FbxString(kNull).Buffer(), standard.Buffer());
    FbxString text("abc");
    text = "";
    EXPECT_EQ(text.Buffer(), standard.Buffer());
    EXPECT_TRUE(text.IsEmpty());
    // A zero character also reads as empty text, but it gets a buffer of its own.
    text = '\0';
    EXPECT_TRUE(text.IsEmpty());
    EXPECT_NE(text.Buffer(), standard.Buffer());
}

TEST(FbxString, MakesTextOfNumbersWhole) {
    EXPECT_STREQ(FbxString(-7), "-7");
    EXPECT_STREQ(FbxString(1.5), "1.500000");
    EXPECT_STREQ(FbxString(2.5f), "2.500000");
    // The largest double has 309 digits before the point; with sign, point and six decimals that
    // is 317 characters, too many for a short fixed buffer.
    const double most = std::numeric_limits<double>::max();
    EXPECT_EQ(std::string(FbxString(-most)), std::to_string(-most));
    EXPECT_STREQ(FbxString("a") + 'b' + 1 + "c" + 0.5, "ab1c0.500000");
}

TEST(FbxString, CopiesCountedText) {
    EXPECT_STREQ(FbxString("abc", 2), "ab");
    EXPECT_STREQ(FbxString('x', 3), "xxx");
    FbxString text;
    EXPECT_STREQ(text.Copy("abc", 10), "abc");
    EXPECT_STREQ(text.Append("defg", 2), "abcde");
}

TEST(FbxString, TakesTextOutOfItsOwnBuffer) {
    FbxString text("hello world");
    text += text;
    EXPECT_STREQ(text, "hello worldhello world");
    // The source lies in the buffer that the assignment replaces, so it has to be read before that
    // buffer goes. Place 17 is 11 for the first half plus 6 for "hello ".
    text = text.Buffer() + 17;
    EXPECT_STREQ(text, "world");
    text += text.Buffer() + 3;
    EXPECT_STREQ(text, "worldld");
    // Inserted text isn't searched again: "worldld" is "wor" and two matches, and each match
    // becomes the old "worldld".
    EXPECT_TRUE(text.ReplaceAll("ld", text));
    EXPECT_STREQ(text, "worworldldworldld");
    // The text searched for is the last "ld" of the string itself, and it must stay readable while
    // all four matches are replaced.
    EXPECT_TRUE(text.ReplaceAll(text.Buffer() + 15, "-"));
    EXPECT_STREQ(text, "worwor--wor--");
}

TEST(FbxString, IndexOutsideTheTextHarmsNoString) {
    FbxString text("ab");
    const FbxString& constant = text;
    EXPECT_EQ(constant[-1], '\0');
    EXPECT_EQ(constant[2], '\0');
    text[1] = 'c';
    text[7] = 'x';
    // A write to an empty string must not reach the buffer that the other empty strings share.
    FbxString()[0] = 'x';
    EXPECT_STREQ(text, "ac");
    EXPECT_TRUE(FbxString().IsEmpty());
    // The x written to place 7 is not kept: reading outside the text still gives zero.
    EXPECT_EQ(text[9], '\0');
}

TEST(FbxString, FindsPositions) {
    const FbxString text("abcab");
    EXPECT_EQ(text.Find('b'), 1);
    EXPECT_EQ(text.Find('b', 2), 4);
    EXPECT_EQ(text.Find('c', 99), -1);
    // The closing zero can be found too, at the place equal to the length.
    EXPECT_EQ(text.Find('\0'), 5);
    EXPECT_EQ(text.Find("ab", 1), 3);
    EXPECT_EQ(text.Find("", 2), 2);
    EXPECT_EQ(text.Find(kNull), 0);
    EXPECT_EQ(text.ReverseFind('a'), 3);
    EXPECT_EQ(text.FindOneOf("xc"), 2);
    EXPECT_EQ(text.FindOneOf(nullptr), -1);
}

TEST(FbxString, Replaces) {
    FbxString text("aaa");
    EXPECT_TRUE(text.ReplaceAll("a", "aa"));
    EXPECT_STREQ(text, "aaaaaa");
    // The search starts at 3 and stops after one match: "aaa", then "b" for "aa", then the last
    // "a".
    EXPECT_TRUE(text.FindAndReplace("aa", "b", 3));
    EXPECT_STREQ(text, "aaaba");
    EXPECT_FALSE(text.FindAndReplace("", "b"));
    EXPECT_FALSE(text.ReplaceAll('x', 'y'));
    EXPECT_TRUE(text.ReplaceAll('a', 'c'));
    EXPECT_STREQ(text, "cccbc");
}

TEST(FbxString, SplitsIntoTokens) {
    // Delimiters at the ends and in a row make no empty tokens, so ",," yields nothing between b
    // and c.
    const FbxString text(" a, b ,,c ");
    EXPECT_EQ(text.GetTokenCount(" ,"), 3);
    EXPECT_STREQ(text.GetToken(1, " ,"), "b");
    EXPECT_STREQ(text.GetToken(2, " ,"), "c");
    EXPECT_STREQ(text.GetToken(3, " ,"), "");
    EXPECT_STREQ(text.GetToken(-1, " ,"), "");
    EXPECT_EQ(FbxString().GetTokenCount(","), 0);
}

// A start or count beyond the end is cut to the text. Left differs from Right for huge counts: the
// -1 of a failed Find becomes the largest size_t and gives an empty string, not the whole text.
TEST(FbxString, CutsPiecesInsideTheText) {
    const FbxString text("abc");
    EXPECT_STREQ(text.Mid(10, 2), "");
    EXPECT_STREQ(text.Mid(1, 10), "bc");
    EXPECT_STREQ(text.Mid(2), "c");
    EXPECT_STREQ(text.Right(5), "abc");
    EXPECT_STREQ(text.Right(2), "bc");
    EXPECT_STREQ(text.Left(0), "");
    EXPECT_STREQ(text.Left(2), "ab");
    // What stands before something that isn't there.
    EXPECT_STREQ(text.Left(std::size_t(text.Find('x'))), "");
}

TEST(FbxString, ChangesCaseOfAsciiOnly) {
    EXPECT_STREQ(FbxString("aB\xC3\xA9z").Upper(), "AB\xC3\xA9Z");
    EXPECT_STREQ(FbxString("aB\xC3\x89").Lower(), "ab\xC3\x89");
}

TEST(FbxString, PadsAndUnpads) {
    const FbxString text("ab");
    EXPECT_STREQ(text.Pad(FbxString::eRightSide, 5, '*'), "ab***");
    EXPECT_STREQ(text.Pad(FbxString::eLeftSide, 5, '*'), "***ab");
    // Of three missing characters the left side gets one and the right side two.
    EXPECT_STREQ(text.Pad(FbxString::eBothSides, 5, '*'), "*ab**");
    // A width below the length shortens the text.
    EXPECT_STREQ(text.Pad(FbxString::eLeftSide, 1, '*'), "a");
    EXPECT_STREQ(FbxString("  a b \t").UnPad(FbxString::eBothSides), "a b");
    EXPECT_STREQ(FbxString("xxaxx").UnPad(FbxString::eLeftSide, 'x'), "axx");
    EXPECT_STREQ(FbxString("xxaxx").UnPad(FbxString::eRightSide, 'x'), "xxa");
    EXPECT_STREQ(FbxString("   ").UnPad(FbxString::eBothSides), "");
}

TEST(FbxString, ComparesWithNullAsEmpty) {
    EXPECT_TRUE(FbxString() == kNull);
    EXPECT_TRUE(kNull < FbxString("a"));
    EXPECT_TRUE(FbxString("a") < FbxString("b"));
    EXPECT_TRUE("b" > FbxString("a"));
    EXPECT_EQ(FbxString("ABC").CompareNoCase("abc"), 0);
    EXPECT_NE(FbxString("ABC").Compare("abc"), 0);
}

}  // namespace
}  // namespace fbxsdk
