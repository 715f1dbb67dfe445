// Colours, half floats, blobs, dates, distances, units, and the services for values known by their type code
// alone.
#include <gtest/gtest.h>

#include <cstring>
#include <limits>

#include "fbxsdk/objects/fbxblob.h"
#include "fbxsdk/objects/fbxcolor.h"
#include "fbxsdk/objects/fbxdatetime.h"
#include "fbxsdk/objects/fbxdistance.h"
#include "fbxsdk/objects/fbxhalffloat.h"
#include "fbxsdk/objects/fbxpropertytypes.h"
#include "fbxsdk/objects/fbxsystemunit.h"

namespace fbxsdk {
namespace {

TEST(FbxColor, ClampsWhatItStoresAndKeepsAlpha) {
    // Each component is brought into the range 0 to 1, alpha included: 1.5 becomes 1, -0.2 becomes
    // 0 and 2 becomes 1.
    FbxColor color(1.5, -0.2, 0.5, 2);
    EXPECT_EQ(color, FbxColor(1, 0, 0.5, 1));
    color.mAlpha = 0.25;
    // Three components are assigned, so the alpha of 0.25 must survive while the 3 is clamped to
    // 1.
    color = FbxDouble3(0.1, 0.2, 3);
    EXPECT_EQ(color, FbxColor(0.1, 0.2, 1, 0.25));
    // Writing through the index doesn't clamp, and IsValid is what tells that a component has left
    // the range.
    color[3] = 7;
    EXPECT_FALSE(color.IsValid());
    // Equality allows a small difference: 1e-7 in each component still passes, 2e-6 in one
    // doesn't.
    EXPECT_EQ(FbxColor(0.5, 0.5, 0.5), FbxColor(0.5 + 1e-7, 0.5 + 1e-7, 0.5 + 1e-7));
    EXPECT_NE(FbxColor(0.5, 0.5, 0.5), FbxColor(0.5, 0.5 + 2e-6, 0.5));
}

TEST(FbxHalfFloat, RoundsTowardZeroOnTheWayIn) {
    struct Case {
        float mValue;
        int mWord;
    };
    // Excess bits are cut off. So 65535.9 stays at the largest finite half, 65504, while 65536 no
    // longer fits and becomes infinity. At the lower end 2^-24 is the smallest half above zero,
    // and 2^-25 is cut to zero.
    const Case cases[] = {{1.0f, 0x3C00},     {65504.0f, 0x7BFF}, {65535.9f, 0x7BFF},    {65536.0f, 0x7C00},
                          {-0.0f, 0x8000},    {0x1p-24f, 0x0001}, {0x1p-25f, 0x0000},    {-1e30f, 0xFC00},
                          {0x1p-14f, 0x0400}, {0x1p-15f, 0x0200}, {0x1.FFCp-15f, 0x03FF}};
    for (const Case& test : cases) {
        EXPECT_EQ(FbxHalfFloat(test.mValue).internal_value(), test.mWord) << test.mValue;
    }
    // The mask removes the sign, which is left open for a NaN.
    EXPECT_EQ(FbxHalfFloat(std::numeric_limits<float>::quiet_NaN()).internal_value() & 0x7FFF, 0x7FFF);
    // Every number but the NaNs comes back as it was.
    for (int word = 0; word < 0x10000; ++word) {
        // An exponent of all ones with a nonzero fraction is a NaN. The infinities have a zero
        // fraction and are tested with the rest.
        if ((word & 0x7C00) == 0x7C00 && (word & 0x3FF) != 0) continue;
        const float value = FbxHalfFloat::HFtoF(std::uint16_t(word));
        ASSERT_EQ(FbxHalfFloat::FtoHF(&value), word);
    }
}

TEST(FbxBlob, CopiesShareTheBytesUntilOneWrites) {
    FbxBlob first("abc", 3);
    FbxBlob second(first);
    // The same address shows that the copy took no bytes of its own yet.
    EXPECT_EQ(second.Access(), first.Access());
    // Modify must separate the two before it hands out a writable pointer, or the first blob would
    // change as well.
    static_cast<char*>(second.Modify())[0] = 'x';
    EXPECT_EQ(first, FbxBlob("abc", 3));
    EXPECT_EQ(second, FbxBlob("xbc", 3));
    EXPECT_NE(second, FbxBlob("xb", 2));
    // Bytes of the blob itself.
    first.Assign(static_cast<const char*>(first.Access()) + 1, 2);
    EXPECT_EQ(first, FbxBlob("bc", 2));
    // Both end up sharing one buffer, and the second assignment hands first bytes that it already
    // holds. Releasing them before taking them over would lose them.
    first = second = first;
    EXPECT_EQ(second.Size(), 2);
}

TEST(FbxBlob, WithoutASizeIsEmptyAndNewOnesAreZero) {
    EXPECT_EQ(FbxBlob(-5).Size(), 0);
    EXPECT_EQ(FbxBlob(-5), FbxBlob("x", -1));
    const char zeros[3] = {};
    EXPECT_EQ(FbxBlob(3), FbxBlob(zeros, 3));
}

TEST(FbxDateTime, HoldsOnlyValidValues) {
    // The day is checked against 31 whatever the month is, so 31 February passes.
    EXPECT_TRUE(FbxDateTime(31, 2, 2020, 10, 0, 0).isValid());
    // Each entry breaks a single field. The day 257 would turn into 1 if it were cut to eight bits
    // before the check.
    const FbxDateTime bad[] = {{1, 13, 2020, 0, 0, 0}, {0, 1, 2020, 0, 0, 0},   {1, 1, -1, 0, 0, 0},
                               {1, 1, 2020, 24, 0, 0}, {257, 1, 2020, 0, 0, 0}, {1, 1, 2020, 0, 0, 0, 1000}};
    for (const FbxDateTime& date : bad) {
        EXPECT_EQ(date, FbxDateTime());
    }
    FbxDateTime date(5, 3, 2021, 14, 7, 9, 5);
    EXPECT_STREQ(date.toString(), "05/03/2021 14:07:09.005");
    FbxDateTime read;
    EXPECT_TRUE(read.fromString(date.toString()));
    EXPECT_EQ(read, date);
    // An incomplete text is refused and the date read before stays.
    EXPECT_FALSE(read.fromString("05/03/2021 14:07"));
    EXPECT_EQ(read, date);
    // A bad time isn't just ignored: the whole value becomes invalid and its text empty.
    date.setTime(99, 0, 0);
    EXPECT_STREQ(date.toString(), "");
    EXPECT_TRUE(FbxDateTime::currentDateTimeGMT().isValid());
}

TEST(FbxDistance, KnowsItsUnitByName) {
    // Unit names are compared without regard to case. An unknown name falls back to centimetres,
    // and a sign such as ' is reported by the unit's usual short name.
    EXPECT_EQ(FbxDistance(2, "FEET"), FbxDistance(2, FbxSystemUnit::Foot));
    EXPECT_EQ(FbxDistance(2, "parsec"), FbxDistance(2, FbxSystemUnit::cm));
    EXPECT_STREQ(FbxDistance(2, "'").unitName(), "ft");
    // The internal value is in inches.
    EXPECT_FLOAT_EQ(FbxDistance(2.54f, "cm").internalValue(), 1.0f);
    EXPECT_FLOAT_EQ(FbxDistance(2, "m").valueAs(FbxSystemUnit::cm), 200.0f);
}

TEST(FbxSystemUnit, ConvertsAndNamesUnits) {
    EXPECT_DOUBLE_EQ(FbxSystemUnit::m.GetConversionFactorTo(FbxSystemUnit::cm), 100.0);
    // Scales are in centimetres and the factor is the own scale divided by the target's, so 1 /
    // 30.48 for a foot.
    EXPECT_DOUBLE_EQ(FbxSystemUnit::cm.GetConversionFactorTo(FbxSystemUnit::Foot), 1.0 / 30.48);
    EXPECT_DOUBLE_EQ(FbxSystemUnit::cm.GetConversionFactorFrom(FbxSystemUnit::Inch), 2.54);
    // A scale of zero gives a tiny negative number in place of a factor.
    EXPECT_EQ(FbxSystemUnit(0).GetConversionFactorTo(FbxSystemUnit::cm),
              -std::numeric_limits<double>::epsilon());
    // Off by 5e-7, which is within the tolerance both for equality and for finding the name.
    const FbxSystemUnit nearlyMeter(100.0000005);
    EXPECT_EQ(nearlyMeter, FbxSystemUnit::m);
    EXPECT_STREQ(nearlyMeter.GetScaleFactorAsString(false), "meter");
    EXPECT_STREQ(nearlyMeter.GetScaleFactorAsString(), "m");
    EXPECT_STREQ(nearlyMeter.GetScaleFactorAsString_Plurial(), "Meters");
    // A multiplier other than 1 makes the unit a custom one, though its scale alone is that of the
    // metre.
    EXPECT_STREQ(FbxSystemUnit(100, 2).GetScaleFactorAsString(), "custom unit");
    // The positions in the table are fixed, so new units must not shift these two.
    EXPECT_EQ(FbxSystemUnit::sPredefinedUnits[7], FbxSystemUnit::Yard);
    EXPECT_EQ(FbxSystemUnit::sPredefinedUnits[8], FbxSystemUnit::Mile);
}

TEST(FbxPropertyTypes, EveryTypeWithStorageStartsAtItsDefault) {
    for (int code = -18; code <= eFbxTypeCount; ++code) {
        const EFbxType type = static_cast<EFbxType>(code);
        const bool stored = code == eFbxEnumM || (code > 0 && code < eFbxTypeCount);
        void* a = FbxTypeAllocate(type);
        void* b = FbxTypeAllocate(type);
        ASSERT_EQ(a != nullptr, stored) << code;
        if (stored) {
            EXPECT_TRUE(FbxTypeAssign(type, a, b));
            // References have storage, but they don't compare equal even after an assignment.
            EXPECT_EQ(FbxTypeCompare(a, b, type), type != eFbxReference) << code;
        }
        EXPECT_EQ(FbxTypeDeallocate(type, a), stored);
        EXPECT_EQ(FbxTypeDeallocate(type, b), stored);
        // The answer depends on the type alone, so a null pointer gives the same result as a real
        // one.
        EXPECT_EQ(FbxTypeDeallocate(type, nullptr), stored);
    }
}

TEST(FbxPropertyTypes, ComparesByValueAndNeverANaN) {
    const double nan = std::numeric_limits<double>::quiet_NaN();
    EXPECT_FALSE(FbxTypeCompare(&nan, &nan, eFbxDouble));
    // 0.0 and -0.0 are equal as numbers though their bits differ, and a NaN differs even from
    // itself. Comparing raw bytes would get both wrong.
    const FbxDouble3 a(0.0, 1, 2), b(-0.0, 1, 2), c(0, 1, nan);
    EXPECT_TRUE(FbxTypeCompare(&a, &b, eFbxDouble3));
    EXPECT_FALSE(FbxTypeCompare(&c, &c, eFbxDouble3));
    const FbxString text("long enough to lie elsewhere"), same(text);
    EXPECT_TRUE(FbxTypeCompare(&text, &same, eFbxString));
}

}  // namespace
}  // namespace fbxsdk
