/*
 * Covers how implementations are stored and found: their binding tables, their attachment to a
 * material, the entries inside a table and the URLs a table shares with a video. An implementation
 * finds its tables by target name or type, and a material finds its implementations through
 * filters. Entry views give typed access to one side of an entry and refuse a side of another
 * type. Most objects here are created directly in the manager, since few of the checks need a
 * scene.
 */
#include "fbxsdk/shading/fbximplementation.h"

#include <limits>

#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/shading/fbxbindingtable.h"
#include "fbxsdk/shading/fbximplementationfilter.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using ImplementationTest = ManagerTest;

TEST_F(ImplementationTest, FindsItsTablesByNameAndType) {
    auto* implementation = FbxImplementation::Create(NewScene(), "shader");
    EXPECT_STREQ(implementation->RenderAPI.Get(), "MentalRay");
    EXPECT_TRUE(implementation->GetConstants().IsValid());
    FbxBindingTable* root = implementation->AddNewTable("root", "shader");
    FbxBindingTable* other = implementation->AddNewTable("other", "texture");
    // Wrapping one name in FbxString compares the texts, where two plain pointers would compare
    // addresses. The tables' own names must differ, apart from their target names.
    EXPECT_NE(FbxString(root->GetName()), other->GetName());
    EXPECT_EQ(root->GetScene(), implementation->GetScene());
    EXPECT_EQ(implementation->GetTableCount(), 2);
    EXPECT_EQ(implementation->GetTableByTargetType("texture"), other);
    // Target names are compared with regard to case.
    EXPECT_EQ(implementation->GetTableByTargetName("Root"), nullptr);
    // Nothing marks a table as the root by itself: not even the one called "root" counts until
    // RootBindingName holds its target name.
    EXPECT_EQ(implementation->GetRootTable(), nullptr);
    implementation->RootBindingName.Set("root");
    EXPECT_EQ(implementation->GetRootTable(), root);
}

TEST_F(ImplementationTest, BelongsToTheObjectThatItShades) {
    FbxSurfacePhong* material = FbxSurfacePhong::Create(mManager, "skin");
    auto* first = FbxImplementation::Create(mManager, "first");
    auto* second = FbxImplementation::Create(mManager, "second");
    second->RenderAPI.Set("OpenGL");
    // Only an implementation that has been added to the material can become its default.
    EXPECT_FALSE(material->SetDefaultImplementation(first));
    EXPECT_TRUE(material->AddImplementation(first));
    EXPECT_TRUE(material->AddImplementation(second));
    EXPECT_TRUE(material->SetDefaultImplementation(second));
    // A filter without arguments accepts every implementation, but no object of another class,
    // such as the material itself.
    const FbxImplementationFilter any, openGL("OpenGL");
    EXPECT_EQ(material->GetImplementationCount(), 2);
    EXPECT_EQ(material->GetImplementationCount(&openGL), 1);
    // The index counts only the matches, so the second implementation is at 0 here and nothing is
    // at 1.
    EXPECT_EQ(material->GetImplementation(0, &openGL), second);
    EXPECT_EQ(material->GetImplementation(1, &openGL), nullptr);
    EXPECT_TRUE(any.Match(first));
    EXPECT_TRUE(any.NotMatch(material));
    EXPECT_TRUE(FbxImplementationFilter::IsShadingObject(material));
    // The default must not outlive its object: destroying it leaves the material without one.
    second->Destroy();
    EXPECT_FALSE(material->HasDefaultImplementation());
    EXPECT_TRUE(material->RemoveImplementation(first));
    EXPECT_EQ(material->GetImplementationCount(), 0);
}

TEST_F(ImplementationTest, EntryViewsReadOneKindOfSide) {
    FbxBindingTableEntry entry;
    EXPECT_STREQ(entry.GetEntryType(true), "FbxUnknownEntry");
    // The first flag picks the source side, and the second lets the view give that side its type.
    // Without the second, a view only fits a side that already has its type.
    FbxPropertyEntryView property(&entry, true, true);
    property.SetProperty("DiffuseColor");
    EXPECT_STREQ(entry.GetSource(), "DiffuseColor");
    FbxConstantEntryView constant(&entry, true);
    EXPECT_FALSE(constant.IsValid());
    // This side is a property by now, so the constant view neither writes nor reads it, and the
    // property keeps its name.
    constant.SetConstantName("other");
    EXPECT_STREQ(constant.GetConstantName(), "");
    EXPECT_STREQ(property.GetProperty(), "DiffuseColor");

    // This view takes the other side of the same entry, which may have a type of its own.
    FbxSemanticEntryView semantic(&entry, false, true);
    // Digits at the end become the index: "TEXCOORD12" splits into "TEXCOORD" and 12. "T2" and
    // "42" stay whole with index 0, and an index too large for int is capped at the largest one.
    // The full text is kept in any case.
    const struct {
        const char* mText;
        const char* mName;
        int mIndex;
    } cases[] = {{"TEXCOORD12", "TEXCOORD", 12},
                 {"T2", "T2", 0},
                 {"42", "42", 0},
                 {"COLOR99999999999", "COLOR", std::numeric_limits<int>::max()},
                 {"", "", 0}};
    for (const auto& [text, name, index] : cases) {
        semantic.SetSemantic(text);
        EXPECT_STREQ(semantic.GetSemantic(true), text);
        EXPECT_STREQ(semantic.GetSemantic(false), name);
        EXPECT_EQ(semantic.GetIndex(), index) << text;
    }
}

TEST_F(ImplementationTest, CopiedTablesHaveTheEntriesWithoutUserData) {
    auto* table = FbxBindingTable::Create(mManager, "table");
    for (const char* name : {"a", "b"}) {
        FbxBindingTableEntry& entry = table->AddNewEntry();
        entry.SetSource(name);
        entry.SetUserDataPtr(table);
    }
    auto* copy = FbxBindingTable::Create(mManager, "copy");
    // The copy starts with an entry of its own, which must be gone afterwards: the count is 2 and
    // not 3.
    copy->AddNewEntry();
    copy->Copy(*table);
    ASSERT_EQ(copy->GetEntryCount(), 2u);
    // Comparing addresses shows that the search returns the copy's own entry and not that of the
    // source.
    EXPECT_EQ(copy->GetEntryForSource("b"), &copy->GetEntry(1));
    EXPECT_EQ(copy->GetEntry(0).GetUserDataPtr(), nullptr);
    EXPECT_EQ(table->GetEntry(0).GetUserDataPtr(), table);
}

TEST_F(ImplementationTest, VideoAndDescriptionShareTheirNames) {
    auto* table = FbxBindingTable::Create(mManager, "table");
    FbxVideo* video = FbxVideo::Create(mManager, "video");
    video->SetFileName("/shader.xml");
    video->SetRelativeFileName("shader.xml");
    // A connected video supplies the names for the description only, so the code URL stays empty.
    table->CodeAbsoluteURL.ConnectSrcObject(video);
    EXPECT_STREQ(table->CodeAbsoluteURL.Get(), "");
    table->DescAbsoluteURL.ConnectSrcObject(video);
    EXPECT_STREQ(table->DescAbsoluteURL.Get(), "/shader.xml");
    EXPECT_STREQ(table->DescRelativeURL.Get(), "shader.xml");
    // Files keep the names of both, and readers give the table those of the video.
    table->DescAbsoluteURL.Set("/other/new.xml");
    table->DescRelativeURL.Set("other/new.xml");
    // Writing goes through to the video, so all others that use it see the new names too.
    EXPECT_STREQ(video->GetFileName(), "/other/new.xml");
    EXPECT_STREQ(video->GetRelativeFileName(), "other/new.xml");
}

}  // namespace
}  // namespace fbxsdk
