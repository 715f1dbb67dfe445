/*
 * Checks the shared table of legacy data types, then the text forms, member names and comparisons
 * of single types. The types sit in one table for the whole process, and constructing a type
 * object adds it there. The last test fills that table and then cuts its count back to 47, the
 * number the first test insists on.
 */
#include "fbxsdk/curves/kdatatype.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstring>
#include <limits>
#include <string>

#include "fbxsdk/base/fbxtime.h"

namespace fbxsdk {
namespace {

TEST(LegacyDataTypeTest, Registry) {
    ASSERT_EQ(KDataTypeGetCount(), 47);
    EXPECT_STREQ(KDataTypeGet(0)->GetName(), "Action");
    for (int i = 1; i < KDataTypeGetCount(); ++i) {
        // Strictly rising names mean both sorted and free of duplicates, so a name finds exactly
        // one entry.
        EXPECT_LT(std::strcmp(KDataTypeGet(i - 1)->GetName(), KDataTypeGet(i)->GetName()), 0);
        EXPECT_EQ(KDataTypeGet(KDataTypeGet(i)->GetName()), KDataTypeGet(i));
    }
    EXPECT_EQ(KDataTypeGet("Trigger"), KDataTypeAction::DataType);
    EXPECT_EQ(KDataTypeGet("Lcl Rotation"), KDataTypeLclRotation::DataType);
    EXPECT_EQ(KDataTypeGet("trigger"), nullptr);
    EXPECT_EQ(KDataTypeGet("Action "), nullptr);
    EXPECT_EQ(KDataTypeLclRotation::DataType->GetBaseDataType(), KDataTypeVector::DataType);
    EXPECT_EQ(KDataTypeVector::DataType->GetBaseDataType(), KDataTypeVector::DataType);
    EXPECT_TRUE(KDataTypeCameraIndex::DataType->IsOrdinal());
    EXPECT_FALSE(KDataTypeReal::DataType->IsOrdinal());
}

TEST(LegacyDataTypeTest, TextForms) {
    double v[3] = {7, 7, 7};
    KDataType* type = KDataTypeTranslation::DataType;
    const struct {
        const char* mText;
        bool mIsRead;
    } cases[] = {
        {"{1,2,3}", true}, {"{1, 2, 3} and more", true}, {"{1 ,2,3}", false}, {"{1,2}", false}, {"{", false},
        {"", false},       {"{1,2,3,4}", false}};
    // A space is accepted after a comma but not before one. Text behind the closing brace is
    // ignored, while a fourth number is refused.
    for (const auto& c : cases) {
        EXPECT_EQ(type->Set(c.mText, v), c.mIsRead) << c.mText;
    }
    v[0] = 7;
    // Text refused at its first character leaves the caller's values untouched.
    EXPECT_FALSE(type->Set("(1,2,3)", v));
    EXPECT_EQ(v[0], 7);

    const double values[3] = {1, 2.5, -3};
    std::copy_n(values, 3, v);
    char text[400];
    EXPECT_TRUE(type->Get(text, sizeof text, v));
    EXPECT_STREQ(text, "{1.00,2.50,-3.00}");
    // The size includes the terminator, so 5 leaves four characters, and a cut text still counts
    // as success.
    EXPECT_TRUE(type->Get(text, 5, v));
    EXPECT_STREQ(text, "{1.0");
    EXPECT_FALSE(type->Get(text, 0, v));

    double number = std::numeric_limits<double>::lowest();
    EXPECT_TRUE(KDataTypeReal::DataType->Get(text, sizeof text, &number));
    // A minus sign, 309 digits, the point and two decimals make 313.
    EXPECT_EQ(std::strlen(text), 313u);
    EXPECT_TRUE(KDataTypeReal::DataType->Set("none", &number));
    EXPECT_EQ(number, 0);

    FbxTime time;
    EXPECT_TRUE(KDataTypeTime::DataType->Set("30", &time));
    EXPECT_EQ(time.GetSecondDouble(), 1);
    EXPECT_TRUE(KDataTypeTime::DataType->Get(text, sizeof text, &time));
    EXPECT_STREQ(text, "30");
}

TEST(LegacyDataTypeTest, MembersAndEquality) {
    EXPECT_STREQ(KDataTypeColor::DataType->GetMemberName(3), "?");
    EXPECT_STREQ(KDataTypeColorAndAlpha::DataType->GetMemberName(3), "a");
    EXPECT_STREQ(KDataTypeTranslationUV::DataType->GetMemberName(2), "?");
    EXPECT_STREQ(KDataTypeLclScaling::DataType->GetMemberName(1), "y");
    EXPECT_EQ(KDataTypeNumber::DataType->GetMemberName(0), nullptr);
    EXPECT_EQ(KDataTypeMatrixRotation::DataType->SizeOf(), 128);

    const double a[3] = {}, b[3] = {0, 0, 0.0005};
    EXPECT_TRUE(KDataTypeVector::DataType->IsEqual(a, b, 0.001));
    EXPECT_FALSE(KDataTypeVector::DataType->IsEqual(a, b, 0.0001));
    const FbxTime one(1), two(2);
    // The two times differ by 1, well within the threshold of 10, and are still unequal.
    EXPECT_FALSE(KDataTypeTime::DataType->IsEqual(&one, &two, 10));
}

// The registry has a fixed size.
TEST(LegacyDataTypeTest, RefusesMoreTypesThanItHolds) {
    // The table hands out the addresses of these objects, so they are static to outlive the test
    // body.
    static KDataTypeNumber first("Zz 1"), second("Zz 2"), third("Zz 3"), tooMany("Zz 4");
    EXPECT_EQ(KDataTypeGetCount(), KDataType::kMaxDataTypes);
    EXPECT_EQ(KDataTypeGet("Zz 3"), &third);
    EXPECT_EQ(KDataTypeGet("Zz 4"), nullptr);
    KDataType::smDataTypesCount = 47;  // they sort last
}

}  // namespace
}  // namespace fbxsdk
