/*
 * Checks that a take's layers and current layer survive copying, self-assignment and the end of
 * the source, and that CopyLayers takes over an empty list too.
 */
#include "fbxsdk/document/fbxtakeinfo.h"

#include <gtest/gtest.h>

#include <memory>

namespace fbxsdk {
namespace {

TEST(TakeInfoTest, CopiesItsLayers) {
    auto source = std::make_unique<FbxTakeInfo>();
    EXPECT_TRUE(source->mSelect);
    EXPECT_EQ(source->mImportOffsetType, 1);
    EXPECT_EQ(source->mCurrentLayer, -1);
    source->mLayerInfoList = {{"Base", 0}, {"Extra", 3}};
    source->mCurrentLayer = 1;
    FbxTakeInfo copy(*source);
    FbxTakeInfo& self = copy;
    // Assigning to itself must not clear the list before reading it.
    copy = self;
    source.reset();
    ASSERT_EQ(copy.mLayerInfoList.size(), 2u);
    EXPECT_STREQ(copy.mLayerInfoList[1].mName, "Extra");
    EXPECT_EQ(copy.mLayerInfoList[1].mId, 3);
    EXPECT_EQ(copy.mCurrentLayer, 1);

    copy.CopyLayers(FbxTakeInfo());
    EXPECT_TRUE(copy.mLayerInfoList.empty());
    EXPECT_EQ(copy.mCurrentLayer, -1);
}

}  // namespace
}  // namespace fbxsdk
