// Scenes with documents inside them and with objects that refer to others, out and in again.
#include "fbxsdk/nodes/fbxnull.h"
#include "tests/fbxsdk/fileio/fbx/fbx7filetest.h"
#include "tests/support/recorddump.h"

namespace fbxsdk {
namespace {

class Fbx7DocumentsTest : public Fbx7FileTest {
protected:
    // Every member with what it refers to, documents with their members in brackets.
    static std::string Members(const FbxDocument* document) {
        std::string names;
        for (int i = 0; i < document->GetSrcObjectCount(); ++i) {
            const FbxObject* member = document->GetSrcObject(i);
            if (!member->Is<FbxNode>() && !member->Is<FbxNodeAttribute>() && !member->Is<FbxDocument>())
                continue;
            names += (names.empty() ? "" : " ") + std::string(member->GetName());
            if (member->GetReferenceTo()) names += std::string("->") + member->GetReferenceTo()->GetName();
            // Goes down into the inner document, so documents must not hold each other in a circle
            // here. Names keep the order of the members, so a changed order changes the string
            // too.
            if (member->Is<FbxDocument>())
                names += "(" + Members(static_cast<const FbxDocument*>(member)) + ")";
        }
        return names;
    }
    static FbxNode* Refer(FbxNode* to, FbxDocument* from, const char* name) {
        // The clone goes on reading from its original whatever it doesn't set itself.
        auto* clone = static_cast<FbxNode*>(to->Clone(FbxObject::eReferenceClone, from));
        clone->SetName(name);
        return clone;
    }
};

TEST_F(Fbx7DocumentsTest, ComeBackWithTheirReferences) {
    FbxDocument* inner = FbxDocument::Create(mScene, "Inner");
    FbxNode* inside = FbxNode::Create(inner, "Inside");
    inside->LclTranslation.Set(FbxDouble3(1, 2, 3));
    // Made in the manager and not in the scene, so the file has to bring the library along for the
    // sake of the reference. It comes back inside a document named Externals.
    FbxDocument* library = FbxDocument::Create(mManager, "Library");
    FbxNode* outside = FbxNode::Create(library, "Outside");
    outside->SetNodeAttribute(FbxNull::Create(library, "Null"));
    mScene->GetRootNode()->AddChild(Refer(inside, mScene, "ToInside"));
    FbxNode* clone = Refer(outside, mScene, "ToOutside");
    clone->LclScaling.Set(FbxDouble3(5, 5, 5));
    const std::string before = Members(mScene);

    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        SCOPED_TRACE(format);
        const std::string path = mFolder / "scene.fbx";
        ASSERT_TRUE(Export(mScene, path, format));
        // Writing must leave no trace in the scene or in the library outside it.
        EXPECT_EQ(Members(mScene), before);
        EXPECT_EQ(Members(library), "Outside Null");
        FbxScene* scene = NewScene("Back");
        ASSERT_TRUE(Import(scene, path));
        EXPECT_EQ(Members(scene),
                  "RootNode ToInside->Inside ToOutside->Outside Inner(Inside) "
                  "Externals(Library(Null Outside))");
        const auto* back = scene->GetSrcObject<FbxNode>(1);
        // The translation was set on Inside alone and not on the clone, so it arrives through the
        // reference.
        EXPECT_EQ(back->LclTranslation.Get(), FbxDouble3(1, 2, 3));
        ASSERT_TRUE(Export(scene, path, format));
        // Files are compared from the second one on, because reading may change the order: Outside
        // and Null come back as Null and Outside.
        const std::string second = RecordDump::File(path);
        ASSERT_TRUE(Import(scene, path));
        ASSERT_TRUE(Export(scene, path, format));
        EXPECT_EQ(second, RecordDump::File(path));
        scene->Destroy();
    }
}

}  // namespace
}  // namespace fbxsdk
