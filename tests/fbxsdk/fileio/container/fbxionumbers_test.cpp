/*
 * Holds FormatNumber and ParseDouble against std::to_chars and std::from_chars, over chosen edge
 * cases and numbers from a seeded generator. Parsing has to agree on where it stops as well as on
 * the value. ParseSigned is held against literal results instead, since it wraps or clamps where
 * from_chars reports an error.
 */
#include "fbxsdk/fileio/container/fbxionumbers.h"

#include <gtest/gtest.h>

#include <bit>
#include <limits>
#include <random>
#include <string>

namespace fbxsdk {
namespace {

template <typename T>
std::string Format(T value) {
    char text[kMaxNumberLength];
    return std::string(text, FormatNumber(text, value));
}

// What the standard library makes of it.
template <typename T>
std::string FormatExactly(T value) {
    constexpr int kDigits = std::is_same_v<T, float> ? 7 : 15;
    char text[kMaxNumberLength];
    return std::string(
        text, std::to_chars(text, text + sizeof text, value, std::chars_format::general, kDigits).ptr);
}

template <typename T>
void CheckFormat(T value) {
    // The neighbours one step towards zero and one step away catch wrong rounding beside a tie. A
    // failed assertion leaves just this helper, so the test goes on with its next number.
    for (T number : {value, -value, std::nextafter(value, T{0}), std::nextafter(value, value * 2)})
        ASSERT_EQ(Format(number), FormatExactly(number)) << std::hexfloat << number;
}

TEST(Numbers, AreWrittenLikeTheStandardLibraryDoes) {
    std::mt19937_64 random(7);
    // The range crosses both switches to an exponent in the general form: below 1e-4, and from 1e7
    // for a float with 7 digits or 1e15 for a double with 15.
    for (int exponent = -6; exponent < 17; exponent++) {
        const double power = std::pow(10.0, exponent);
        // Some factors sit beside a carry: at exponent 0 the double nearest to 9.999999999999995
        // gives 9.99999999999999, while the next one up gives 10.
        for (double factor : {1.0, 0.5, 0.25, 0.125, 9.99999949, 9.9999995, 9.999999999999995, 1.0000005}) {
            CheckFormat(power * factor);
            CheckFormat(static_cast<float>(power * factor));
        }
        std::uniform_real_distribution<double> digits(power, power * 10);
        for (int i = 0; i < 1000; i++) {
            CheckFormat(digits(random));
            CheckFormat(static_cast<float>(digits(random)));
            // Ends with a half of the last digit.
            CheckFormat(std::ldexp(std::floor(digits(random) * 1024), -10));
        }
    }
    for (double value : {0.0, 5e-324, 1e308, std::numeric_limits<double>::infinity()})
        EXPECT_EQ(Format(value), FormatExactly(value));
    EXPECT_EQ(Format(-0.0), "-0");
}

TEST(Numbers, AreReadLikeTheStandardLibraryDoes) {
    std::mt19937_64 random(7);
    const auto check = [](const std::string& text) {
        double expected = 0;
        const char* const last = text.data() + text.size();
        const char* const expectedEnd = std::from_chars(text.data(), last, expected).ptr;
        const char* end = nullptr;
        const double value = ParseDouble(text, &end);
        // Compared as bits because 0.0 == -0.0 would hide a lost sign. Where nothing can be read,
        // from_chars leaves expected at 0 and returns the start, and ParseDouble has to match
        // that.
        ASSERT_EQ(std::bit_cast<std::uint64_t>(value), std::bit_cast<std::uint64_t>(expected)) << text;
        ASSERT_EQ(end, expectedEnd) << text;
    };
    for (const char* text : {"0",
                             "-0",
                             "-0.0",
                             "1.",
                             ".5",
                             "-.5",
                             ".",
                             "-",
                             "",
                             "1e5",
                             "1.5e-3x",
                             "1e",
                             "0x10",
                             "7,8",
                             "9007199254740993",
                             "9007199254740992.5",
                             "0.00000000000000000001",
                             "1.2.3",
                             "inf",
                             "123456789012345678901234567890",
                             "0.000123456789012345",
                             "1234567890.123456789"})
        check(text);
    for (int i = 0; i < 20000; i++) {
        std::string text = std::to_string(random() >> (random() % 64));
        text.insert(random() % (text.size() + 1), 1, '.');
        check(i % 2 ? text : "-" + text);
    }
}

TEST(Numbers, AreReadAsSignedOnesUpToTheirLastBit) {
    constexpr std::int64_t kLeast = std::numeric_limits<std::int64_t>::min();
    constexpr std::int64_t kGreatest = std::numeric_limits<std::int64_t>::max();
    EXPECT_EQ(ParseSigned("9223372036854775807"), kGreatest);
    // The magnitude is read as 64 unsigned bits and then taken as signed: 2^63 becomes the least
    // value and 2^64 - 1 becomes -1. 2^64 no longer fits and gives the greatest value.
    EXPECT_EQ(ParseSigned("9223372036854775808,1"), kLeast);
    EXPECT_EQ(ParseSigned("+18446744073709551615"), -1);
    EXPECT_EQ(ParseSigned("18446744073709551616"), kGreatest);
    EXPECT_EQ(ParseSigned("-9223372036854775809"), kLeast);
}

}  // namespace
}  // namespace fbxsdk
