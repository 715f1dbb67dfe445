/*
 * Checks conversion between values given as untyped pointers with type codes. The early tests fix
 * the results of single conversions through two helpers, covering integers, floating point,
 * vectors, texts and measures. The last one runs over the pairs of type codes and compares each
 * answer with a table written out by hand, and also checks that a refused conversion writes
 * nothing.
 */
#include "fbxsdk/objects/fbxtypecopy.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <limits>
#include <string>

#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/objects/fbxblob.h"
#include "fbxsdk/objects/fbxdatetime.h"
#include "fbxsdk/objects/fbxdistance.h"
#include "fbxsdk/objects/fbxhalffloat.h"
#include "fbxsdk/objects/fbxtypeof.h"

namespace fbxsdk {
namespace {

// The codes follow from the C++ types unless given. A failure is reported with EXPECT, since
// ASSERT can't be used in a function that returns a value.
template <class To, class From>
To Convert(const From& source, EFbxType from = FbxTypeOf<From>(), EFbxType to = FbxTypeOf<To>()) {
    To result{};
    EXPECT_TRUE(FbxTypeCopy(&result, to, &source, from));
    return result;
}

template <class From>
std::string Text(const From& source) {
    // The copy into std::string is made before the temporary FbxString is gone.
    return Convert<FbxString>(source).Buffer();
}

TEST(FbxTypeCopy, IntegersWidenByTheirSignAndNarrowToTheLowBits) {
    EXPECT_EQ(Convert<std::uint64_t>(-1), std::numeric_limits<std::uint64_t>::max());
    // An unsigned source is widened with zeros and stays positive, while the -1 in its neighbours
    // is widened by its sign and fills all 64 bits.
    EXPECT_EQ(Convert<std::int64_t>(std::uint32_t{4000000000u}), 4000000000);
    EXPECT_EQ(Convert<std::uint64_t>(std::int8_t{-1}), std::numeric_limits<std::uint64_t>::max());
    // 300 is 256 + 44, and only the low eight bits are kept.
    EXPECT_EQ(Convert<std::uint8_t>(300), 44);
    EXPECT_EQ(Convert<int>(std::int64_t{0x1234567890}), 0x34567890);
    EXPECT_EQ(Convert<double>(-1), -1.0);
    EXPECT_EQ(Convert<double>(std::uint64_t{1} << 63), 0x1p63);
    EXPECT_EQ(Convert<float>(true), 1.0f);
    EXPECT_TRUE(Convert<bool>(-1));
    // The whole number is tested against zero. Its low byte is 0, so narrowing first would give
    // false.
    EXPECT_TRUE(Convert<bool>(0x100));
}

TEST(FbxTypeCopy, FloatingPointTruncatesAndSurvivesWhatDoesNotFit) {
    constexpr double kNaN = std::numeric_limits<double>::quiet_NaN();
    EXPECT_EQ(Convert<int>(2.9), 2);
    EXPECT_EQ(Convert<int>(-2.9), -2);
    // The fraction goes first and the cut to eight bits second: 300.7, 300, 44.
    EXPECT_EQ(Convert<std::uint8_t>(300.7), 44);
    EXPECT_EQ(Convert<std::uint32_t>(3e9), 3000000000u);
    // The value lies above the signed 64-bit range, so a detour through a signed integer would
    // lose it. Both powers fit into a double exactly.
    EXPECT_EQ(Convert<std::uint64_t>(0x1p63 + 0x1p20), (std::uint64_t{1} << 63) + (1 << 20));
    // Numbers that don't fit and NaN give the smallest value of the signed type. A plain cast
    // would be undefined in C++ for them.
    EXPECT_EQ(Convert<int>(1e30), std::numeric_limits<int>::min());
    EXPECT_EQ(Convert<int>(kNaN), std::numeric_limits<int>::min());
    EXPECT_EQ(Convert<std::int64_t>(-1e30), std::numeric_limits<std::int64_t>::min());
    // NaN isn't equal to zero, so it counts as true.
    EXPECT_TRUE(Convert<bool>(std::numeric_limits<float>::quiet_NaN()));
    EXPECT_EQ(Convert<FbxDouble3>(1.5), FbxDouble3(1.5, 1.5, 1.5));
}

TEST(FbxTypeCopy, VectorsGiveTheirFirstComponentsAndKeepTheFourth) {
    const FbxDouble3 three(1, 2, 3);
    EXPECT_EQ(Convert<double>(three), 1.0);
    // Filled with nines and converted directly, because Convert starts from a zeroed result and
    // couldn't show that the fourth component is left alone.
    FbxDouble4 four(9, 9, 9, 9);
    ASSERT_TRUE(FbxTypeCopy(&four, eFbxDouble4, &three, eFbxDouble3));
    EXPECT_EQ(four, FbxDouble4(1, 2, 3, 9));
    EXPECT_EQ(Convert<FbxDouble3>(four), three);
}

TEST(FbxTypeCopy, EveryKindHasItsText) {
    EXPECT_EQ(Text(-1), "-1");
    EXPECT_EQ(Text(std::uint32_t{3000000000u}), "3000000000");
    EXPECT_EQ(Text(std::int64_t{1} << 40), "1099511627776");
    EXPECT_EQ(Text(true), "true");
    EXPECT_EQ(Text(1.5f), "1.500000");
    EXPECT_EQ(Text(FbxDouble3(1, 2, 3)), "1.000000,2.000000,3.000000");
    EXPECT_EQ(Text(FbxDistance(2.54f, FbxSystemUnit::cm)), "2.540000 cm");
    EXPECT_EQ(Text(FbxBlob(4)), "<blob>");
    // The order is day, month, year, padded with zeros, and the milliseconds take three digits.
    EXPECT_EQ(Text(FbxDateTime(5, 3, 2021, 14, 7, 9, 5)), "05/03/2021 14:07:09.005");
    // The longest text a double can have, sixteen times.
    FbxDouble4x4 matrix;
    // Each number takes a sign, 309 digits, and a point with six decimals, which makes 317
    // characters. Sixteen of them and 15 commas come to 5087, so a buffer of fixed size has to
    // allow for that.
    for (int row = 0; row < 4; ++row) {
        matrix[row] = FbxDouble4(-1e308, -1e308, -1e308, -1e308);
    }
    EXPECT_EQ(Text(matrix).size(), 16 * (1 + 309 + 7) + 15u);
}

TEST(FbxTypeCopy, TextsAreReadAsFarAsTheyGo) {
    EXPECT_EQ(Convert<int>(FbxString("12abc")), 12);
    EXPECT_EQ(Convert<double>(FbxString("2.5")), 2.5);
    // This is the largest unsigned 64-bit number, which a signed parser couldn't hold.
    EXPECT_EQ(Convert<std::uint64_t>(FbxString("18446744073709551615")),
              std::numeric_limits<std::uint64_t>::max());
    EXPECT_TRUE(Convert<bool>(FbxString("true")));
    // Only the exact lower-case spelling is shown to count as true.
    EXPECT_FALSE(Convert<bool>(FbxString("True")));
    // The blob gets the two characters without the closing zero.
    EXPECT_EQ(Convert<FbxBlob>(FbxString("ab")), FbxBlob("ab", 2));
    // Preset to a valid date, so that the refused text can be seen to leave it alone.
    FbxDateTime date(1, 2, 2003, 4, 5, 6);
    const FbxString bad("99/99/2003 01:01:01.001");
    EXPECT_FALSE(FbxTypeCopy(&date, eFbxDateTime, &bad, eFbxString));
    EXPECT_EQ(date, FbxDateTime(1, 2, 2003, 4, 5, 6));
}

TEST(FbxTypeCopy, MeasuresConvertThroughTheirUnit) {
    // A distance read as a plain number comes out in inches: 2.54 cm is 1.
    EXPECT_FLOAT_EQ(Convert<float>(FbxDistance(2.54f, FbxSystemUnit::cm)), 1.0f);
    // A time read as a number is in seconds, so one and a half times the ticks of a second gives
    // 1.5.
    EXPECT_EQ(Convert<double>(FbxTime(FbxTime::kTicksPerSecond * 3 / 2)), 1.5);
    EXPECT_EQ(Convert<float>(FbxHalfFloat(0.5f)), 0.5f);
}

TEST(FbxTypeCopy, RefusesEveryOtherPairAndLeavesTheDestination) {
    // The expected answers, kept apart from the code under test. A pair that is added to or
    // dropped from the conversions must be changed here as well.
    const auto supported = [](int from, int to) {
        const auto isIn = [](int value, std::initializer_list<int> set) {
            return std::find(set.begin(), set.end(), value) != set.end();
        };
        // Must come before the line for destination 18, because these two sources convert to
        // nothing at all, not even to that.
        if (from == 0 || from == 20) return false;
        if (to == 18) return true;
        switch (from) {
            case 1:
            case 2:
            case 9:
            case 10:
            case 17:
            case -17:
            case 11:
            case 12:
                return isIn(to, {-17, 5, 10, 17, 1, 2, 3, 4, 6, 7, 8, 9, 11, 12, 13, 14, 21});
            // The table isn't symmetric: 3 converts to 4, but 4 doesn't convert to 3. Codes 3, 4
            // and 5 each lose the destinations numbered from 1 up to just below themselves.
            case 3:
                return isIn(to, {-17, 5, 10, 17, 6, 7, 3, 4, 8, 9, 11, 12, 13, 14, 21});
            case 4:
                return isIn(to, {-17, 5, 10, 17, 6, 7, 4, 8, 9, 11, 12, 13, 14, 21});
            case 5:
                return isIn(to, {-17, 5, 10, 17, 6, 7, 8, 9, 11, 12, 13, 14, 21});
            case 6:
            case 7:
                return isIn(to, {-17, 5, 10, 17, 6, 7, 8, 9, 12, 13, 14, 21});
            case 8:
                return isIn(to, {8, 11, 12, 13, 14, 21});
            case 13:
                return isIn(to, {12, 13, 21});
            case 14:
                return isIn(to, {12, 14, 15, 21});
            case 15:
                return isIn(to, {12, 14, 15, 21});
            case 16:
                return isIn(to, {12, 16, 21});
            case 18:
                return isIn(to, {10, 17, -17, 1, 2, 3, 4, 5, 6, 7, 9, 12, 21});
            case 19:
                return isIn(to, {12, 19, 21});
            case 21:
                return to == 21;
            case 22:
                return isIn(to, {8, 11, 12, 22});
            // What is left converts only to code 23.
            default:
                return to == 23;
        }
    };
    for (int from = -17; from < eFbxTypeCount; ++from) {
        // Of the negative codes only -17 is tried.
        if (from > -17 && from < 0) continue;
        for (int to = -17; to < eFbxTypeCount; ++to) {
            // Zero bytes are a valid value of every plain type; texts and blobs get a real one.
            alignas(8) unsigned char source[128] = {};
            const FbxString text;
            const FbxBlob blob;
            const void* value = source;
            if (from == eFbxString) value = &text;
            if (from == eFbxBlob) value = &blob;
            alignas(8) unsigned char place[128];
            // The pattern makes writes visible: a refused conversion that touched the destination
            // would break the run of 0x5A.
            std::memset(place, 0x5A, sizeof(place));
            FbxString toText;
            FbxBlob toBlob;
            void* destination = place;
            // Texts and blobs are objects that must be constructed before they are written to, so
            // raw bytes can't stand in as their destination.
            if (to == eFbxString) destination = &toText;
            if (to == eFbxBlob) destination = &toBlob;
            const bool converted = FbxTypeCopy(destination, EFbxType(to), value, EFbxType(from));
            EXPECT_EQ(converted, supported(from, to)) << from << " to " << to;
            // Looks at the raw bytes only. For texts and blobs these aren't the destination, so
            // there the answer alone is checked.
            const bool untouched = std::all_of(place, place + 128, [](int byte) { return byte == 0x5A; });
            EXPECT_TRUE(converted || untouched) << from << " to " << to;
        }
    }
}

}  // namespace
}  // namespace fbxsdk
