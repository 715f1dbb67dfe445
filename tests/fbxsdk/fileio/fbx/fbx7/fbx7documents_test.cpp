// Scenes with documents inside them and with objects that refer to others, out and in again.
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxperipheral.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/shading/fbxsurfacelambert.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/characterscene.h"
#include "tests/support/recorddump.h"

namespace fbxsdk {
namespace {

// Scenes are saved, loaded and compared through Members, which turns the tree of documents into
// one line of text, with arrows for references. Refer makes the clones that such references come
// from. Most tests run for both encodings, since each has to keep ownership, connections and
// references alike.
class Fbx7DocumentsTest : public Fbx7FileTest {
protected:
    // Every member with what it refers to, documents with their members in brackets.
    static std::string Members(const FbxDocument* document) {
        std::string names;
        // Members are listed in the order the document holds them, so a comparison of two strings
        // checks their order as well.
        for (int i = 0; i < document->GetSrcObjectCount(); ++i) {
            const FbxObject* member = document->GetSrcObject(i);
            // Materials, characters, settings and the like are passed over, which keeps the
            // expected strings short. A test that needs them asks for them separately.
            if (!member->Is<FbxNode>() && !member->Is<FbxNodeAttribute>() && !member->Is<FbxDocument>())
                continue;
            names += (names.empty() ? "" : " ") + std::string(member->GetName());
            if (member->GetReferenceTo()) names += std::string("->") + member->GetReferenceTo()->GetName();
            if (member->Is<FbxDocument>())
                names += "(" + Members(static_cast<const FbxDocument*>(member)) + ")";
        }
        return names;
    }
    // The second argument is the document that receives the clone, not the one the original lives
    // in. The clone is named here so that Members can tell it from its original.
    static FbxNode* Refer(FbxNode* to, FbxDocument* from, const char* name) {
        auto* clone = static_cast<FbxNode*>(to->Clone(FbxObject::eReferenceClone, from));
        clone->SetName(name);
        return clone;
    }
};

TEST_F(Fbx7DocumentsTest, ComeBackWithTheirReferences) {
    FbxDocument* inner = FbxDocument::Create(mScene, "Inner");
    FbxNode* inside = FbxNode::Create(inner, "Inside");
    inside->LclTranslation.Set(FbxDouble3(1, 2, 3));
    // The library belongs to the manager and not to the scene, so its node is an external
    // reference, whereas Inside lies within the scene that is saved.
    FbxDocument* library = FbxDocument::Create(mManager, "Library");
    FbxNode* outside = FbxNode::Create(library, "Outside");
    outside->SetNodeAttribute(FbxNull::Create(library, "Null"));
    mScene->GetRootNode()->AddChild(Refer(inside, mScene, "ToInside"));
    FbxNode* clone = Refer(outside, mScene, "ToOutside");
    // The scaling is set on the clone itself, so it has a value of its own beside those it takes
    // from the original.
    clone->LclScaling.Set(FbxDouble3(5, 5, 5));
    const std::string before = Members(mScene);

    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        SCOPED_TRACE(format);
        const std::string path = mFolder / "scene.fbx";
        ASSERT_TRUE(Export(mScene, path, format));
        // The file also gets the library's objects, as the reload shows, but neither document in
        // memory may be changed by the export.
        EXPECT_EQ(Members(mScene), before);
        EXPECT_EQ(Members(library), "Outside Null");
        FbxScene* scene = NewScene("Back");
        ASSERT_TRUE(Import(scene, path));
        EXPECT_EQ(Members(scene),
                  "RootNode ToInside->Inside ToOutside->Outside Inner(Inside) "
                  "Externals(Library(Null Outside))");
        // Index 0 is the root, so this is ToInside. It was never given a translation of its own;
        // 1,2,3 has to come through its reference to Inside.
        const auto* back = scene->GetSrcObject<FbxNode>(1);
        EXPECT_EQ(back->LclTranslation.Get(), FbxDouble3(1, 2, 3));
        ASSERT_TRUE(Export(scene, path, format));
        // The comparison starts with a file made from a loaded scene, because the first load turns
        // the library into a document inside the scene. From then on another load and save must
        // change nothing.
        const std::string second = RecordDump::File(path);
        ASSERT_TRUE(Import(scene, path));
        ASSERT_TRUE(Export(scene, path, format));
        EXPECT_EQ(second, RecordDump::File(path));
        scene->Destroy();
    }
}

TEST_F(Fbx7DocumentsTest, KeepWhatLinksThem) {
    FbxScene* inner = FbxScene::Create(mScene, "Inner");
    FbxNode* moved = FbxNode::Create(inner, "Moved");
    moved->AddMaterial(FbxSurfaceLambert::Create(mScene, "Material"));
    // The node becomes a child of the outer root while it belongs to the inner scene. Its material
    // and the character that links it lie outside too, so connections have to cross the border
    // between documents without moving the node.
    mScene->GetRootNode()->AddChild(moved);
    moved->LclTranslation.Set(FbxDouble3(1, 2, 3));
    Refer(moved, mScene, "ToMoved");
    // This reference goes the other way, from the inner scene to a node of the outer one.
    Refer(NewNode("Around", mScene->GetRootNode()), inner, "ToAround");
    FbxCharacter* character = FbxCharacter::Create(mScene, "Character");
    FbxCharacterLink link;
    link.mNode = moved;
    link.mTranslationOffset = FbxVector4(7, 0, 0);
    character->SetCharacterLink(FbxCharacter::eHips, link);
    // A document stays where it is, also when an object outside holds it.
    FbxDocument* deep = FbxDocument::Create(mManager, "Deep");
    // Holder is in the outer scene and the connection comes first; the document is then put into
    // the inner scene. The expected line shows Deep() inside Inner and not beside Holder.
    NewNode("Holder")->ConnectSrcObject(deep);
    deep->SetDocument(inner);
    const std::string members =
        "RootNode Around Holder ToMoved->Moved Inner(RootNode Moved ToAround->Around Deep())";
    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        Saved(mScene, format, "");
        FbxScene* scene = Reloaded();
        EXPECT_EQ(Members(scene), members);
        // Found below the outer root although Members lists it in the inner scene: parent and
        // owner are two separate things.
        FbxNode* back = scene->GetRootNode()->FindChild("Moved");
        ASSERT_TRUE(back);
        EXPECT_EQ(back->GetMaterialCount(), 1);
        // The link is filled anew from the loaded scene. Its node must be the very node found
        // above, not a second copy, and the offset of 7 must still be there.
        ASSERT_TRUE(scene->GetSrcObject<FbxCharacter>()->GetCharacterLink(FbxCharacter::eHips, &link));
        EXPECT_EQ(link.mNode, back);
        EXPECT_EQ(link.mTranslationOffset[0], 7);
    }
}

TEST_F(Fbx7DocumentsTest, ClonesKeepTheValuesOfAnOriginalThatIsNotSaved) {
    FbxNode* original = NewNode("Original");
    original->LclTranslation.Set(FbxDouble3(1, 2, 3));
    // This property exists on the original alone. When the original isn't saved, the clone's
    // record has to carry the property itself and not just a changed value.
    FbxProperty::Create(original, FbxDoubleDT, "Mine").Set(4.0);
    FbxNode* clone = Refer(original, mScene, "Clone");
    clone->LclScaling.Set(FbxDouble3(5, 5, 5));
    // A clone of a clone. Clone is saved, so Second goes on referring to it, while Clone no longer
    // refers to anything.
    Refer(clone, mScene, "Second");
    // The flag is cleared after the clones are made, so they still have their reference in memory
    // and the writer has to deal with it.
    original->SetObjectFlags(FbxObject::eSavable, false);
    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        Saved(mScene, format, "");
        const FbxScene* scene = Reloaded();
        ASSERT_EQ(Members(scene), "RootNode Clone Second->Clone");
        for (const char* name : {"Clone", "Second"}) {
            const FbxNode* back = scene->FindNodeByName(name);
            EXPECT_EQ(back->LclTranslation.Get(), FbxDouble3(1, 2, 3));
            EXPECT_EQ(back->LclScaling.Get(), FbxDouble3(5, 5, 5));
            EXPECT_EQ(back->RootProperty.Find("Mine").Get<double>(), 4.0);
        }
    }
}

TEST_F(Fbx7DocumentsTest, ScenesInsideKeepTheirSettings) {
    // The two time modes differ, so settings that are swapped, shared or lost on the way show in
    // one of the checks.
    FbxScene* inner = FbxScene::Create(mScene, "Inner");
    inner->GetGlobalSettings()->SetTimeMode(FbxTime::eFrames24);
    mScene->GetGlobalSettings()->SetTimeMode(FbxTime::ePAL);
    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        Saved(mScene, format, "");
        const FbxScene* scene = Reloaded();
        ASSERT_TRUE(scene->GetSrcObject<FbxScene>());
        EXPECT_EQ(scene->GetSrcObject<FbxScene>()->GetGlobalSettings()->GetTimeMode(), FbxTime::eFrames24);
        EXPECT_EQ(scene->GetGlobalSettings()->GetTimeMode(), FbxTime::ePAL);
    }
}

// The characters pass through a library on their way: scene to file, file to library, library to
// the same file, and back into a scene. The description at the end must equal the first, for the
// newest version and for FBX201100.
TEST_F(Fbx7DocumentsTest, KeepWholeCharactersWithoutAScene) {
    FillCharacterScene(mScene, mFolder / "");
    FbxPose::Create(mScene, "Pose")->Add(mScene->FindNodeByName("Hips"), FbxMatrix());
    const std::string before = DescribeCharacter(mScene);
    for (const char* version : {"", "FBX201100"}) {
        SCOPED_TRACE(version);
        Saved(mScene, kBinaryFbx, version);
        FbxLibrary* library = FbxLibrary::Create(mManager, "Library");
        ASSERT_TRUE(Import(library, mFolder / "saved.fbx"));
        // This overwrites the file that the library was read from, so the reload below sees what
        // the library wrote.
        ASSERT_TRUE(Export(library, mFolder / "saved.fbx", kBinaryFbx, version));
        FbxScene* scene = Reloaded();
        EXPECT_EQ(DescribeCharacter(scene), before);
        ASSERT_TRUE(scene->GetSrcObject<FbxPose>());
        EXPECT_EQ(scene->GetSrcObject<FbxPose>()->GetCount(), 1);
        // Another file leaves what is there alone.
        ASSERT_TRUE(Import(library, mFolder / "saved.fbx"));
        // After the second import there are two shapes, and the fourth control point of each is
        // still at 1,1,3. Points changed by loading over existing objects would show here.
        ASSERT_EQ(library->GetSrcObjectCount<FbxShape>(), 2);
        for (const FbxShape* shape : library->GetSrcObjects<FbxShape>())
            EXPECT_EQ(shape->GetControlPointAt(3), FbxVector4(1, 1, 3));
    }
}

TEST_F(Fbx7DocumentsTest, HoldWhatALibraryHasOutOfMemory) {
    TempFilePeripheral peripheral;
    FbxLibrary* library = FbxLibrary::Create(mManager, "Library");
    // The peripheral is where the library puts the content of objects that it unloads, here the
    // mesh with its three points.
    library->SetPeripheral(&peripheral);
    FbxMesh* mesh = FbxMesh::Create(library, "Asset");
    mesh->InitControlPoints(3);
    ASSERT_EQ(library->UnloadContent(), 1);
    const FbxObject* user = library->CloneAsset(mesh, mScene);
    EXPECT_TRUE(user->ContentIsLoaded());
    Saved(mScene, kBinaryFbx, "");
    // The export needs the points and so has to bring them in, but must leave the mesh unloaded as
    // it found it.
    EXPECT_FALSE(mesh->ContentIsLoaded());
    FbxScene* scene = Reloaded();
    ASSERT_EQ(scene->GetSrcObjectCount<FbxMesh>(), 1);
    EXPECT_EQ(scene->GetSrcObject<FbxMesh>()->GetControlPointsCount(), 3);
    // The peripheral is a local variable and ends with this test, while the library belongs to the
    // manager and lives on. It must not keep the pointer.
    library->SetPeripheral(nullptr);
}

// What can't be named in the file is left out, and nothing else with it.
TEST_F(Fbx7DocumentsTest, LeaveOutWhatRefersToAnObjectWithoutADocument) {
    mSettings->SetBoolProp("Export|AdvOptGrp|Fbx|COLLAPSE EXTERNALS", false);
    // The clones are in the scene, but their originals belong to the manager alone and have no
    // document that a reference could name. A node, an attribute and an animation stack are tried,
    // since the three are different kinds of object.
    const auto refer = [this](FbxObject* to) { return to->Clone(FbxObject::eReferenceClone, mScene); };
    refer(FbxNode::Create(mManager, "Loose"));
    refer(FbxNull::Create(mManager, "Loose"));
    refer(FbxAnimStack::Create(mManager, "Loose"));
    NewNode("Kept", mScene->GetRootNode());
    const Result result = Export(mScene, mFolder / "scene.fbx");
    ASSERT_TRUE(result) << result;
    ASSERT_TRUE(Import(mScene, mFolder / "scene.fbx"));
    EXPECT_EQ(Members(mScene), "RootNode Kept");
}

// Some programs count documents apart from objects.
TEST_F(Fbx7DocumentsTest, GiveTheirIdUpToAnObject) {
    // The document and the model Hips both have the id 1. The connections 1,0 and 2,1 must mean
    // the model: Hips goes below the root and Leg below Hips, which gives one child each.
    ASSERT_TRUE(ImportText(mScene, 7400,
                           "Documents: {\nDocument: 1, \"\", \"Scene\" {\nRootNode: 0\n}\n}\n"
                           "Objects: {\nModel: 1, \"Model::Hips\", \"Null\" {\n}\nModel: 2, \"Model::Leg\", "
                           "\"Null\" {\n}\n}\nConnections: {\nC: \"OO\",1,0\nC: \"OO\",2,1\n}\n"));
    const FbxNode* hips = mScene->GetRootNode()->GetChild(0);
    ASSERT_TRUE(hips);
    EXPECT_EQ(hips->GetChildCount(), 1);
}

// An object brings its document into its own, wherever the file lists the two.
TEST_F(Fbx7DocumentsTest, KeepTheirOrderWhenObjectsHoldThem) {
    FbxDocument::Create(mScene, "First");
    // Held is created second but is also connected to a node, so loading the node could bring it
    // into the scene ahead of First.
    FbxDocument* held = FbxDocument::Create(mScene, "Held");
    NewNode("Holder")->ConnectSrcObject(held);
    ExpectSameAfterLoads(kAsciiFbx, "");
    EXPECT_EQ(Members(Reloaded()), "RootNode Holder First() Held()");
}

// The read goes on, and the status still tells in the end.
TEST_F(Fbx7DocumentsTest, ReportMissingReferencesToTheEnd) {
    // The reference names an object in a document that doesn't exist. The curve comes later in the
    // text, so it proves that the reader went on after the missing reference.
    const Result result = ImportText(
        mScene, 7700,
        "References: {\n\tReference: \"Reference_1\", \"External\" {\n\t\tObject: \"Model::Gone\"\n"
        "\t\tDocumentPath: \"Elsewhere\"\n\t}\n}\n"
        "Definitions: {\n\tObjectType: \"AnimationCurve\" {\n\t}\n}\n"
        "Objects: {\n\tAnimationCurve: 1, \"AnimCurve::\", \"\" {\n\t\tDefault: 0\n\t\tKeyVer: "
        "4008\n\t}\n}\n");
    // The import counts as done, yet the message is set. A caller who looks at the success alone
    // won't learn of the gap.
    EXPECT_TRUE(result);
    EXPECT_EQ(result.mMessage, "Unresolved external references");
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimCurve>(), 1);
}

}  // namespace
}  // namespace fbxsdk
