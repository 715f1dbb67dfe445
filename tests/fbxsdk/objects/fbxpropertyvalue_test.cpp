/*
 * Tests the storage for one value of a type known by its code: allocation by size, cloning, and
 * conversion when a value is written or read as another type. Values made by Create are reference
 * counted, and the others here live on the stack.
 */
#include "fbxsdk/objects/fbxpropertyvalue.h"

#include <gtest/gtest.h>

#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {
namespace {

TEST(FbxPropertyValueTest, EveryTypeHoldsAValueOfItsSize) {
    // The loop also passes codes that have no storage, for which the data pointer must be null.
    for (int code = -18; code <= eFbxTypeCount; ++code) {
        const auto type = static_cast<EFbxType>(code);
        FbxPropertyValue value(nullptr, type);
        EXPECT_EQ(value.GetData() != nullptr, FbxTypeSizeOf(type) > 0) << code;
    }
    EXPECT_EQ(FbxTypeSizeOf(eFbxEnumM), 4u);
    EXPECT_EQ(FbxTypeComponentCount(eFbxDouble4x4), 16);
    EXPECT_EQ(FbxTypeComponentCount(eFbxString), 0);
}

TEST(FbxPropertyValueTest, ClonesAreSeparate) {
    const FbxString text = "long enough to need a buffer";
    FbxPropertyValue* value = FbxPropertyValue::Create(&text, eFbxString);
    // One reference is taken on each value and given back at the end.
    value->IncRef();
    FbxPropertyValue* clone = value->Clone();
    clone->IncRef();
    EXPECT_TRUE(value->Set(FbxString("other")));
    EXPECT_STREQ(clone->Get<FbxString>(), text);
    value->DecRef();
    clone->DecRef();
}

TEST(FbxPropertyValueTest, AReferenceIsNeverCopied) {
    int target = 0;
    const void* pointer = &target;
    const FbxPropertyValue value(&pointer, eFbxReference);
    // The storage exists, but the given pointer isn't taken over.
    EXPECT_EQ(*static_cast<void* const*>(value.GetData()), nullptr);
}

TEST(FbxPropertyValueTest, ConvertsOnTheWay) {
    const double number = 2.5;
    FbxPropertyValue value(&number, eFbxDouble);
    EXPECT_EQ(value.Get<int>(), 2);
    EXPECT_EQ(value.Get<FbxDouble3>(), FbxDouble3(2.5, 2.5, 2.5));
    // A failed read must leave the caller's value as it was.
    FbxDouble4 untouched(1, 2, 3, 4);
    EXPECT_FALSE(value.Get(&untouched, eFbxDouble4));
    EXPECT_EQ(untouched[3], 4.0);
    EXPECT_TRUE(value.Set(7));
    EXPECT_EQ(value.Get<double>(), 7.0);
}

}  // namespace
}  // namespace fbxsdk
