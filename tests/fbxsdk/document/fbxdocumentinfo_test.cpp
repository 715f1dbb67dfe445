/*
 * Covers the info object of a document: the names and order of its properties, what a copy and a
 * clear do to them, and its link to a thumbnail. Plain text fields and properties live side by
 * side, and copying or clearing has to handle both. The thumbnail is only connected to a property,
 * so replacing it, clearing the info or destroying the info leaves the picture object alive.
 */
#include "fbxsdk/document/fbxdocumentinfo.h"

#include "fbxsdk/document/fbxthumbnail.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using DocumentInfoTest = ManagerTest;

TEST_F(DocumentInfoTest, NamesItsPropertiesAsFilesDo) {
    FbxDocumentInfo* info = FbxDocumentInfo::Create(mManager, "info");
    // The order matters as much as the names, since the walk below compares them one by one. A
    // group comes right before its children, and the bar joins the two names.
    const char* const names[] = {"DocumentUrl",
                                 "SrcDocumentUrl",
                                 "Original",
                                 "Original|ApplicationVendor",
                                 "Original|ApplicationName",
                                 "Original|ApplicationVersion",
                                 "Original|DateTime_GMT",
                                 "Original|FileName",
                                 "LastSaved",
                                 "LastSaved|ApplicationVendor",
                                 "LastSaved|ApplicationName",
                                 "LastSaved|ApplicationVersion",
                                 "LastSaved|DateTime_GMT",
                                 "DocumentEmbeddedUrl",
                                 "SceneThumbnail"};
    FbxProperty property = info->RootProperty.GetFirstDescendent();
    for (const char* name : names) {
        EXPECT_STREQ(property.GetHierarchicalName(), name);
        property = info->RootProperty.GetNextDescendent(property);
    }
    // The walk must end here, so a property added to the class makes this fail until its name is
    // listed above.
    EXPECT_FALSE(property.IsValid());
    EXPECT_TRUE(info->SceneThumbnail.GetFlag(FbxPropertyFlags::eNotSavable));
}

TEST_F(DocumentInfoTest, ClearKeepsOnlyTheLocations) {
    FbxDocumentInfo* info = FbxDocumentInfo::Create(mManager, "info");
    FbxThumbnail* thumbnail = FbxThumbnail::Create(mManager, "picture");
    info->mKeywords = "words";
    info->DocumentUrl.Set("here.fbx");
    info->OriginalFileName.Set("old.fbx");
    info->LastSavedApplicationName.Set("app");
    info->LastSavedDateTimeGMT.Set(FbxDateTime(1, 2, 2003, 4, 5, 6));
    info->SetSceneThumbnail(thumbnail);

    FbxDocumentInfo* copy = FbxDocumentInfo::Create(mManager, "copy");
    copy->Copy(*info);
    // A plain field and a property are each looked at, as Copy() has to carry over both kinds.
    EXPECT_STREQ(copy->mKeywords, "words");
    EXPECT_STREQ(copy->OriginalFileName.Get(), "old.fbx");

    info->Clear();
    EXPECT_STREQ(info->mKeywords, "");
    // The document's own location outlives Clear(), while the file name under Original is emptied
    // with the rest.
    EXPECT_STREQ(info->DocumentUrl.Get(), "here.fbx");
    EXPECT_STREQ(info->OriginalFileName.Get(), "");
    EXPECT_STREQ(info->LastSavedApplicationName.Get(), "");
    // An emptied date is one that is not valid, so check isValid() before using its parts.
    EXPECT_FALSE(info->LastSavedDateTimeGMT.Get().isValid());
    EXPECT_EQ(info->GetSceneThumbnail(), nullptr);
    // Only the link was cut. The thumbnail itself is still there to be read.
    EXPECT_STREQ(thumbnail->GetName(), "picture");
}

TEST_F(DocumentInfoTest, HoldsOneThumbnailAndDoesNotOwnIt) {
    FbxDocumentInfo* info = FbxDocumentInfo::Create(mManager, "info");
    FbxThumbnail* first = FbxThumbnail::Create(mManager, "first");
    FbxThumbnail* second = FbxThumbnail::Create(mManager, "second");
    info->SetSceneThumbnail(first);
    info->SetSceneThumbnail(second);
    // The new thumbnail takes the place of the first, so the property never holds both.
    EXPECT_EQ(info->SceneThumbnail.GetSrcObjectCount(), 1);
    EXPECT_EQ(info->GetSceneThumbnail(), second);
    // The property accepts an object of another type, so the getter has to check the type and
    // answers null rather than a wrongly cast pointer.
    info->SceneThumbnail.Set(FbxObject::Create(mManager, "no thumbnail"));
    EXPECT_EQ(info->GetSceneThumbnail(), nullptr);
    info->SetSceneThumbnail(first);
    info->Destroy();
    // The thumbnail outlives the info, so destroying the info has to remove the connection, or the
    // thumbnail would keep one to a dead object.
    EXPECT_EQ(first->RootProperty.GetDstCount(), 0);
}

}  // namespace
}  // namespace fbxsdk
