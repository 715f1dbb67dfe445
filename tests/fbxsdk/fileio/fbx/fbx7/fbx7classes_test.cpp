// Objects of classes that a program adds to those of the library, and of classes that nobody here has.
#include "fbxsdk/document/fbxselectionset.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"

namespace fbxsdk {
namespace {

using Fbx7ClassesTest = Fbx7FileTest;

// With a sub-type of its own in files a class comes back, without one the class that it derives from.
TEST_F(Fbx7ClassesTest, KeepsWhatObjectsOfAProgramsOwnClassesHold) {
    // Each base brings its own Allocate as the creator, so a registered class needs no C++ class
    // behind it: its objects are built as plain ones of the base and differ from them by class id
    // and name, and in the second pass by sub-type.
    const struct {
        FbxClassId mBase;
        FbxObjectCreator mCreator;
    } bases[] = {
        {FbxMesh::ClassId, &FbxMesh::Allocate},
        {FbxLight::ClassId, &FbxLight::Allocate},
        {FbxSkin::ClassId, &FbxSkin::Allocate},
        {FbxCharacter::ClassId, &FbxCharacter::Allocate},
        {FbxSelectionSet::ClassId, &FbxSelectionSet::Allocate},
    };
    for (const bool hasSubType : {false, true}) {
        for (const auto& [base, creator] : bases) {
            const FbxString name = FbxString(hasSubType ? "Stored" : "Own") + base.GetName();
            SCOPED_TRACE(name.Buffer());
            // Without a type and sub-type, in the first pass, an object has to come back as its
            // base. The second pass takes the base's file type and uses the class name as the
            // sub-type, which leads the reader back to the class itself.
            const FbxClassId own = mManager->Internal_RegisterFbxClass(
                name, base, creator, hasSubType ? base.GetFbxFileTypeName() : nullptr,
                hasSubType ? name.Buffer() : nullptr);
            FbxScene* scene = NewScene();
            FbxObject* object = mManager->CreateNewObjectFromClassId(own, "object", scene);
            if (object->Is<FbxMesh>()) static_cast<FbxMesh*>(object)->InitControlPoints(3);
            if (object->Is<FbxSkin>()) static_cast<FbxSkin*>(object)->SetDeformAccuracy(7.0);
            Saved(scene, kBinaryFbx, "");

            const FbxObject* loaded = Reloaded()->RootProperty.FindSrcObject("object");
            ASSERT_TRUE(loaded);
            EXPECT_EQ(loaded->GetRuntimeClassId(), hasSubType ? own : base);
            if (loaded->Is<FbxMesh>()) {
                EXPECT_EQ(static_cast<const FbxMesh*>(loaded)->GetControlPointsCount(), 3);
            } else if (loaded->Is<FbxSkin>()) {
                EXPECT_EQ(static_cast<const FbxSkin*>(loaded)->GetDeformAccuracy(), 7.0);
            }
        }
    }
}

// Stands for a class that a program adds with a property of its own. ClassId has to be assigned
// from a registration before Create is called, as both tests do.
class Hero : public FbxNode {
    FBX_OBJECT(Hero, FbxNode);

    FbxPropertyT<double> Health;

protected:
    // The base comes first, so that the properties of a node are there before Health is added;
    // forceSet goes unchanged to both steps.
    void ConstructProperties(bool forceSet) override {
        FbxNode::ConstructProperties(forceSet);
        // The row ties the member to its name, type and default. Nothing in the tests sets Health,
        // so the 100.0 found after loading can only stem from this default.
        static constexpr FbxPropertyRow kRows[] = {{FbxMember<&Hero::Health>, "Health", &FbxDoubleDT, 100.0}};
        FbxDeclareProperties(*this, forceSet, kRows);
    }
};

TEST_F(Fbx7ClassesTest, WritesTheDefaultsOfClassesThatOthersLack) {
    Hero::ClassId = mManager->Internal_RegisterFbxClass("Hero", FbxNode::ClassId, &Hero::Allocate);
    mScene->GetRootNode()->AddChild(Hero::Create(mScene, "hero"));
    Saved(mScene, kBinaryFbx, "");
    const FbxNode* loaded = Reloaded()->GetRootNode()->GetChild(0);
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->RootProperty.Find("Health").Get<double>(), 100.0);
}

// As a plug-in does when it ends; the importer may end later.
TEST_F(Fbx7ClassesTest, LetsGoOfClassesOnceAFileIsRead) {
    Hero::ClassId = mManager->Internal_RegisterFbxClass("Hero", FbxNode::ClassId, &Hero::Allocate);
    Hero::Create(mScene, "hero");
    Saved(mScene, kBinaryFbx, "");
    // Made by hand because it has to outlive the registration: the class goes after Import and
    // before Destroy, and the test passes if the importer can end without it.
    FbxImporter* importer = FbxImporter::Create(mManager, "");
    ASSERT_TRUE(importer->Initialize((mFolder / "saved.fbx").c_str(), -1, mSettings));
    ASSERT_TRUE(importer->Import(mScene));
    mManager->Internal_UnregisterFbxClass(Hero::ClassId);
    importer->Destroy();
}

TEST_F(Fbx7ClassesTest, KeepsDeformersOfUnknownKinds) {
    const std::string objects = R"(Objects:  {
	Geometry: 1, "Geometry::shape", "Mesh" {
	}
	Deformer: 2, "Deformer::bend", "Bend" {
		Properties70:  {
			P: "Angle", "double", "Number", "U",30
		}
	}
}
Connections:  {
	C: "OO",2,1
}
)";
    ASSERT_TRUE(ImportText(mScene, 7400, objects));
    // The scene saved is the imported one, so the deformer, its link to the mesh and its angle
    // have to get through both the reader and the writer before they are checked.
    Saved(mScene, kBinaryFbx, "");
    const FbxMesh* mesh = Reloaded()->GetSrcObject<FbxMesh>();
    ASSERT_TRUE(mesh);
    const FbxDeformer* bend = mesh->GetSrcObject<FbxDeformer>();
    ASSERT_TRUE(bend);
    EXPECT_EQ(bend->RootProperty.Find("Angle").Get<double>(), 30.0);
}

// As those of a plug-in that is loaded late.
TEST_F(Fbx7ClassesTest, KnowsClassesThatComeAfterAFileWithTheirObjects) {
    const std::string objects = "Objects: {\nConstraint: 1, \"Constraint::hair\", \"Spring\" {\n}\n}\n";
    ASSERT_TRUE(ImportText(mScene, 7400, objects));
    const auto add = [&](const char* name) {
        return mManager->Internal_RegisterFbxClass(name, FbxConstraint::ClassId, &FbxConstraint::Allocate,
                                                   "Constraint", "Spring");
    };
    // Both classes claim the type "Constraint" with the sub-type "Spring". The one registered
    // first has to win, so hair becomes own and not "Too late".
    const FbxClassId own = add("Own");
    add("Too late");
    // A second scene, because mScene already holds a hair that was read before either class was
    // known.
    FbxScene* next = NewScene();
    ASSERT_TRUE(ImportText(next, 7400, objects));
    EXPECT_EQ(next->RootProperty.FindSrcObject("hair")->GetRuntimeClassId(), own);
}

TEST_F(Fbx7ClassesTest, CopiesAreOfTheSameUnknownKind) {
    ASSERT_TRUE(ImportText(mScene, 7400,
                           "Objects: {\nConstraint: 1, \"Constraint::hair\", \"Spring\" {\n}\n"
                           "Geometry: 2, \"Geometry::hull\", \"Hull\" {\n}\n}\n"));
    // The copies get a scene of their own, so that the sub-types found in its text can't come from
    // the originals.
    FbxScene* copies = NewScene();
    for (const FbxObject* original :
         {mScene->RootProperty.FindSrcObject("hair"), mScene->RootProperty.FindSrcObject("hull")})
        original->Clone(FbxObject::eDeepClone, copies);
    const std::string text = ExportText(copies);
    EXPECT_NE(text.find("\"Constraint::hair\", \"Spring\""), std::string::npos);
    EXPECT_NE(text.find("\"Geometry::hull\", \"Hull\""), std::string::npos);
}

}  // namespace
}  // namespace fbxsdk
