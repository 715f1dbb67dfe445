// Whole scenes from the FBX 5 writer to the importer. What the records themselves have to look like is tested
// beside each writer.
#include <algorithm>
#include <cstdint>
#include <numeric>
#include <string>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxlimits.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxperipheral.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5filetest.h"
#include "tests/support/characterscene.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

// Saves whole scenes in the old format, loads them again and compares what a user of the scene
// would see: nodes and their attributes, animation, poses, characters, cameras and the document's
// information. SavedOld writes the file and gives back its records, and Reloaded reads the file
// written last, so the two have to be called in that order. Several tests run the same source
// scene through more than one of the writer's modes. Some also save the copy, since equal records
// show that a further trip changes nothing.
class Fbx5RoadTest : public Fbx5FileTest {};

TEST_F(Fbx5RoadTest, ACharacterComesBack) {
    // The textures are written to the test's own folder, which must still have them when the file
    // is read.
    FillCharacterScene(mScene, mFolder / "textures");
    // Materials that differ only in their names would become one.
    static_cast<FbxSurfacePhong*>(mScene->GetMaterial("Cloth"))->Diffuse.Set(FbxDouble3(0, 0.5, 1));
    for (const auto mode : {FbxWriterFbx5::eASCII, FbxWriterFbx5::eBINARY}) {
        // Joint orients go into the rotations.
        SavedOld(mScene, mode, "FBX53_MB55");
        FbxScene* copy = Reloaded();
        // The layout has no name for it.
        FbxNode* body = copy->GetRootNode()->FindChild("Body");
        // All three are dereferenced below, so a body without UVs ends the test here instead of
        // crashing it.
        ASSERT_TRUE(body && body->GetMesh() && body->GetMesh()->GetElementUV());
        body->GetMesh()->GetElementUV()->SetName("map");
        EXPECT_EQ(DescribeCharacter(copy), DescribeCharacter(mScene));
        // Nodes come back in the order of their names.
        const std::string second = SavedOld(copy, mode);
        ExpectSameRecords(second, SavedOld(Reloaded(), mode));
    }
}

TEST_F(Fbx5RoadTest, NodesKeepWhatTheyAre) {
    FbxNode* lamp = NewNode("Lamp", mScene->GetRootNode());
    FbxLight* light = FbxLight::Create(mScene, "");
    lamp->SetNodeAttribute(light);
    light->LightType.Set(FbxLight::eSpot);
    light->InnerAngle.Set(15.0);
    light->OuterAngle.Set(30.0);
    FbxNode* eye = NewNode("Eye", lamp);
    FbxCamera* camera = FbxCamera::Create(mScene, "");
    eye->SetNodeAttribute(camera);
    camera->FocalLength.Set(50.0);
    camera->UseRealTimeDOFAndAA.Set(true);
    // The camera looks at its own parent. The target is thus a connection between two nodes beside
    // that of parent and child, and the two mustn't be confused.
    eye->SetTarget(lamp);
    eye->LclTranslation.Set(FbxDouble3(1, 2, 3));
    // A user's property whose name has a space and brackets; it must come back under exactly this
    // name.
    FbxProperty twist = FbxProperty::Create(eye, FbxDoubleDT, "Twist (Number)");
    twist.ModifyFlag(FbxPropertyFlags::eUserDefined, true);
    twist.Set(0.5);
    FbxLimits& limits = eye->GetTranslationLimits();
    limits.SetActive(true);
    // X gets an upper limit of 5 and no lower one. Y gets both sides while both values stay 0,
    // which leaves no room to move.
    limits.SetMaxXActive(true);
    limits.SetMax(FbxDouble3(5, 0, 0));
    limits.SetMinYActive(true);
    limits.SetMaxYActive(true);

    for (const auto mode : {FbxWriterFbx5::eASCII, FbxWriterFbx5::eBINARY, FbxWriterFbx5::eENCRYPTED}) {
        const std::string records = SavedOld(mScene, mode);
        FbxScene* copy = Reloaded();
        // Doesn't search below the children, here and for the eye, so a node that came back under
        // another parent isn't found.
        FbxNode* copiedLamp = copy->GetRootNode()->FindChild("Lamp", false);
        ASSERT_TRUE(copiedLamp && copiedLamp->GetLight());
        EXPECT_EQ(copiedLamp->GetLight()->LightType.Get(), FbxLight::eSpot);
        EXPECT_EQ(copiedLamp->GetLight()->InnerAngle.Get(), 15.0);
        EXPECT_EQ(copiedLamp->GetLight()->OuterAngle.Get(), 30.0);
        FbxNode* copiedEye = copiedLamp->FindChild("Eye", false);
        ASSERT_TRUE(copiedEye && copiedEye->GetCamera());
        EXPECT_EQ(copiedEye->GetCamera()->FocalLength.Get(), 50.0);
        EXPECT_TRUE(copiedEye->GetCamera()->UseRealTimeDOFAndAA.Get());
        // The target must be the lamp of the copy, not that of the source scene.
        EXPECT_EQ(copiedEye->GetTarget(), copiedLamp);
        EXPECT_EQ(copiedEye->LclTranslation.Get(), FbxDouble3(1, 2, 3));
        EXPECT_EQ(copiedEye->RootProperty.Find("Twist (Number)").Get<double>(), 0.5);
        // Along X it has only a most, along Y it is locked, and along Z free.
        const FbxLimits& copiedLimits = copiedEye->GetTranslationLimits();
        EXPECT_TRUE(copiedLimits.GetActive());
        // Checks the limits by what they do: X is cut from 10 to 5, Y is held at 0 and Z passes.
        // The next line shows that -10 passes along X, where no lower limit is active.
        EXPECT_EQ(copiedLimits.Apply(FbxDouble3(10, 10, 10)), FbxDouble3(5, 0, 10));
        EXPECT_EQ(copiedLimits.Apply(FbxDouble3(-10, -10, -10)), FbxDouble3(-10, 0, -10));
        // Here the first records serve for comparison, as nothing in this scene is expected to
        // change in a trip.
        ExpectSameRecords(records, SavedOld(copy, mode));
        copy->Destroy();
    }
}

// The process knows only the one that it met last.
TEST_F(Fbx5RoadTest, EachSceneKeepsAFrameRateOfItsOwn) {
    NewNode("Hips", mScene->GetRootNode());
    FbxGlobalSettings* settings = mScene->GetGlobalSettings();
    settings->SetTimeMode(FbxTime::eCustom);
    settings->SetCustomFrameRate(12.5);
    // Called for its side effect, not for its result: the process now remembers 15 as its custom
    // rate. If the writer took the rate from there instead of from the scene, 15 would get into
    // the file.
    FbxGetTimeModeFromFrameRate("15");
    SavedOld(mScene, FbxWriterFbx5::eASCII);
    const FbxScene* copy = Reloaded();
    // The same after reading: a copy that merely relied on the rate of the process would now
    // answer 15 instead of 12.5.
    FbxGetTimeModeFromFrameRate("15");
    EXPECT_EQ(copy->GetGlobalSettings()->GetCustomFrameRate(), 12.5);
}

// A lamp's light goes with the lamp.
TEST_F(Fbx5RoadTest, AnImportOffsetMovesAWholeTake) {
    FbxNode* lamp = NewNode("Lamp", mScene->GetRootNode());
    FbxLight* light = FbxLight::Create(mScene, "");
    lamp->SetNodeAttribute(light);
    FbxAnimStack* stack = FbxAnimStack::Create(mScene, "Run");
    FbxAnimLayer* layer = FbxAnimLayer::Create(mScene, "");
    stack->AddMember(layer);
    // One curve belongs to the node and the other to its attribute, each with a key at one second.
    // An offset applied to the node's properties alone would leave the light behind.
    for (FbxProperty property : {FbxProperty(lamp->LclTranslation), FbxProperty(light->Intensity)}) {
        FbxAnimCurveNode* curveNode = property.GetCurveNode(layer, true);
        curveNode->CreateCurve(curveNode->GetName())->KeyAdd(Seconds(1));
    }
    SavedOld(mScene, FbxWriterFbx5::eBINARY);
    // Works with an importer of its own, because the offset has to be set between Initialize,
    // which makes the takes known, and Import, which uses it.
    FbxImporter* importer = FbxImporter::Create(mManager, "");
    ASSERT_TRUE(importer->Initialize((mFolder / "saved.fbx").c_str(), -1, mSettings));
    importer->GetTakeInfo(0)->mImportOffset = Seconds(3);
    FbxScene* copy = NewScene();
    EXPECT_TRUE(importer->Import(copy));
    importer->Destroy();
    // The count comes first, since a loop over no curves would pass without checking a thing.
    ASSERT_EQ(copy->GetSrcObjectCount<FbxAnimCurve>(), 2);
    for (const FbxAnimCurve* curve : copy->GetSrcObjects<FbxAnimCurve>())
        EXPECT_EQ(curve->KeyGetTime(0), Seconds(4));
}

// "Scene" is the root node in files, and a list of names ends where one is empty.
TEST_F(Fbx5RoadTest, NodesMayHaveAnyName) {
    FbxNode* hips = NewNode("Hips", mScene->GetRootNode());
    // The empty name stands before the others, so that a list of children which ended there would
    // lose two nodes.
    for (const char* name : {"", "Leg", "Scene"})
        NewNode(name, hips);
    FbxPose* pose = FbxPose::Create(mScene, "Stance");
    // Child 2 is the node called "Scene", so the pose would point to the root if the name were
    // taken literally.
    pose->Add(hips->GetChild(2), FbxMatrix());
    SavedOld(mScene, FbxWriterFbx5::eBINARY);
    const FbxScene* copy = Reloaded();
    FbxNode* copiedHips = copy->GetRootNode()->FindChild("Hips");
    ASSERT_TRUE(copiedHips);
    // All three children are there, and in the order in which they were added.
    ASSERT_EQ(copiedHips->GetChildCount(), 3);
    EXPECT_STREQ(copiedHips->GetChild(0)->GetName(), "");
    EXPECT_EQ(copy->GetPose(0)->GetNode(0), copiedHips->GetChild(2));
}

TEST_F(Fbx5RoadTest, CutsBetweenCamerasStay) {
    for (const char* name : {"Wide", "Close"})
        NewNode(name, mScene->GetRootNode())->SetNodeAttribute(FbxCamera::Create(mScene, ""));
    FbxCameraSwitcher* switcher = FbxCameraSwitcher::Create(mScene, "");
    NewNode("Camera Switcher")->SetNodeAttribute(switcher);
    // Not the first camera, so that a value lost on the way could not look right by chance.
    switcher->SetDefaultCameraIndex(2);
    mScene->GetGlobalCameraSettings().SetCameraSwitcher(switcher);
    FbxAnimLayer* layer = NewLayer("Cut");
    FbxAnimCurveNode* curveNode = switcher->CameraIndex.GetCurveNode(layer, true);
    AddKeys(curveNode->CreateCurve(curveNode->GetName()), 1);

    for (const auto mode : {FbxWriterFbx5::eASCII, FbxWriterFbx5::eBINARY}) {
        SavedOld(mScene, mode);
        const FbxScene* copy = Reloaded();
        FbxCameraSwitcher* copied = copy->GetGlobalCameraSettings().GetCameraSwitcher();
        ASSERT_TRUE(copied);
        // The switcher knows its cameras by name, and both names have to be found again when the
        // scene is read.
        ASSERT_EQ(copied->GetCameraNameCount(), 2u);
        EXPECT_STREQ(copied->GetCameraName(1), "Close");
        const FbxAnimLayer* copiedLayer = copy->GetSrcObject<FbxAnimStack>()->GetMember<FbxAnimLayer>(0);
        // The cast is needed because the scene is const here while GetCurveNode takes a layer that
        // isn't. Nothing is created by this call, so a lost animation shows as null.
        FbxAnimCurveNode* cuts = copied->CameraIndex.GetCurveNode(const_cast<FbxAnimLayer*>(copiedLayer));
        ASSERT_TRUE(cuts && cuts->GetCurve(0));
        EXPECT_EQ(cuts->GetCurve(0)->KeyGetCount(), 2);
    }
}

TEST_F(Fbx5RoadTest, ARigKeepsItsCharacterPosesAndClips) {
    FbxNode* hips = AddJoint(mScene, "Hips", mScene->GetRootNode(), {0, 100, 0});
    FbxCharacter* hero = mScene->GetCharacter(mScene->CreateCharacter("Hero"));
    FbxCharacterLink link;
    link.mNode = hips;
    // The link's offset and its rotation space are separate values; different axes tell them apart
    // when they come back.
    link.mRotationOffset = FbxVector4(0, 45, 0);
    link.mHasRotationSpace = true;
    link.mPreRotation = FbxVector4(90, 0, 0);
    hero->SetCharacterLink(FbxCharacter::eHips, link);
    hero->LeftLegRoll.Set(60);
    FbxPose* bind = FbxPose::Create(mScene, "Bind");
    bind->SetIsBindPose(true);
    // The pose holds the global matrix, so the joint's height of 100 has to appear in the last row
    // of the one that is read.
    bind->Add(hips, FbxMatrix(hips->EvaluateGlobalTransform()));

    FbxCharacterPose* stance = FbxCharacterPose::Create(mScene, "Stance");
    // A character pose has a scene of its own. The bone is made in that scene and hung under the
    // pose's root, not under that of the main scene.
    FbxNode* bone = FbxNode::Create(stance->GetPoseScene(), "Bone");
    stance->GetRootNode()->AddChild(bone);
    bone->LclRotation.Set(FbxDouble3(0, 90, 0));
    FbxCharacterLink poseLink;
    poseLink.mNode = bone;
    stance->GetCharacter()->SetCharacterLink(FbxCharacter::eHips, poseLink);

    for (const char* clip : {"Walk", "Run"}) {
        FbxAnimLayer* layer = NewLayer(clip);
        // Both clips move the same property on layers of their own, and the last key tells them
        // apart: 40 for "Walk" and 80 for "Run".
        AddKeys(hips->LclTranslation.GetCurve(layer, "T", "X", true), *clip == 'W' ? 40 : 80);
    }

    for (const auto mode : {FbxWriterFbx5::eASCII, FbxWriterFbx5::eBINARY}) {
        SavedOld(mScene, mode);
        // Asked of the source after saving: whatever the writer does with the value for the file,
        // the character must still have it.
        EXPECT_EQ(hero->LeftLegRoll.Get(), 60.0);
        FbxScene* copy = Reloaded();
        FbxNode* copiedHips = copy->GetRootNode()->FindChild("Hips");
        ASSERT_EQ(copy->GetCharacterCount(), 1);
        const FbxCharacter* copiedHero = copy->GetCharacter(0);
        FbxCharacterLink copied;
        ASSERT_TRUE(copiedHero->GetCharacterLink(FbxCharacter::eHips, &copied));
        // The copied character has to be tied to the copied node, which a comparison of names
        // would not prove.
        EXPECT_EQ(copied.mNode, copiedHips);
        EXPECT_EQ(copied.mRotationOffset, FbxVector4(0, 45, 0));
        EXPECT_TRUE(copied.mHasRotationSpace);
        EXPECT_EQ(copied.mPreRotation, FbxVector4(90, 0, 0));
        EXPECT_EQ(copiedHero->LeftLegRoll.Get(), 60.0);

        ASSERT_EQ(copy->GetPoseCount(), 1);
        EXPECT_EQ(copy->GetPose(0)->GetNode(0), copiedHips);
        // Row 3 holds the translation, so this is the Y of the joint's global position.
        EXPECT_EQ(copy->GetPose(0)->GetMatrix(0).Get(3, 1), 100.0);
        ASSERT_EQ(copy->GetCharacterPoseCount(), 1);
        FbxVector4 translation, rotation, scaling;
        ASSERT_TRUE(
            copy->GetCharacterPose(0)->GetLocalPosition(FbxCharacter::eHips, translation, rotation, scaling));
        EXPECT_EQ(rotation, FbxVector4(0, 90, 0));

        ASSERT_EQ(copy->GetSrcObjectCount<FbxAnimStack>(), 2);
        for (FbxAnimStack* stack : copy->GetSrcObjects<FbxAnimStack>()) {
            // Evaluation uses the current stack, so it has to be set before the translation is
            // asked for; otherwise both rounds would see the same clip.
            copy->SetCurrentAnimationStack(stack);
            const double end = *stack->GetName() == 'W' ? 40 : 80;
            EXPECT_EQ(copiedHips->EvaluateLocalTranslation(Seconds(2))[0], end);
            // The clip ends where its last key is, at two seconds.
            EXPECT_EQ(stack->LocalStop.Get(), Seconds(2));
        }
        // Nodes without an attribute come back with one.
        const std::string second = SavedOld(copy, mode);
        // Compares the second file with the third, because the first was written before the nodes
        // got their attributes.
        ExpectSameRecords(second, SavedOld(Reloaded(), mode));
        copy->Destroy();
    }
}

TEST_F(Fbx5RoadTest, TheThumbnailComesBack) {
    NewNode("Hips", mScene->GetRootNode());
    FbxThumbnail* thumbnail = FbxThumbnail::Create(mScene, "");
    thumbnail->SetSize(FbxThumbnail::e64x64);
    // The size depends on the format, so SetSize has to come before it is asked for.
    std::vector<std::uint8_t> picture(std::size_t(thumbnail->GetSizeInBytes()));
    // Counts up from 200 and wraps from 255 to 0, so neighbouring bytes differ and every value of
    // a byte occurs. Bytes that were shifted, cut to seven bits or taken for text would show.
    std::iota(picture.begin(), picture.end(), std::uint8_t(200));
    thumbnail->SetThumbnailImage(picture.data());
    mScene->GetDocumentInfo()->mTitle = "Hero";
    mScene->GetDocumentInfo()->SetSceneThumbnail(thumbnail);
    for (const auto mode : {FbxWriterFbx5::eASCII, FbxWriterFbx5::eBINARY}) {
        SavedOld(mScene, mode);
        FbxScene* copy = Reloaded();
        ASSERT_TRUE(copy->GetDocumentInfo());
        EXPECT_EQ(copy->GetDocumentInfo()->mTitle, "Hero");
        const FbxThumbnail* copied = copy->GetDocumentInfo()->GetSceneThumbnail();
        // The sizes must agree before the pictures are compared, as the comparison below reads as
        // many bytes from the copy as the source has.
        ASSERT_TRUE(copied && copied->GetSizeInBytes() == thumbnail->GetSizeInBytes());
        EXPECT_TRUE(std::equal(picture.begin(), picture.end(), copied->GetThumbnailImage()));
    }
}

TEST_F(Fbx5RoadTest, MeshesOutOfMemoryAreWritten) {
    TempFilePeripheral peripheral;
    FbxMesh* mesh = FbxMesh::Create(mScene, "");
    NewNode("Body", mScene->GetRootNode())->SetNodeAttribute(mesh);
    mesh->InitControlPoints(3);
    FbxBlendShape* blendShape = FbxBlendShape::Create(mScene, "");
    mesh->AddDeformer(blendShape);
    blendShape->AddBlendShapeChannel(FbxBlendShapeChannel::Create(mScene, "Bump"));
    FbxShape* shape = FbxShape::Create(mScene, "Bump");
    shape->InitControlPoints(3);
    // One coordinate of one point, set straight in the array; it is the value by which the shape
    // is known again at the end.
    shape->GetControlPoints()[1][2] = 2.0;
    ASSERT_TRUE(mesh->AddShape(0, 0, shape));
    mScene->SetPeripheral(&peripheral);
    // The scene needs its peripheral before this, as the contents go there. Mesh and shape are
    // both out of memory when the writer starts.
    ASSERT_TRUE(mesh->ContentUnload() && shape->ContentUnload());
    SavedOld(mScene, FbxWriterFbx5::eBINARY);
    // The writer had to fetch the points to write them, and the mesh is out of memory again
    // afterwards.
    EXPECT_FALSE(mesh->ContentIsLoaded());
    const FbxMesh* copy = Reloaded()->GetRootNode()->GetChild(0)->GetMesh();
    ASSERT_TRUE(copy);
    EXPECT_EQ(copy->GetControlPointsCount(), 3);
    // The shape was unloaded apart from its mesh, so it gets checks of its own.
    ASSERT_TRUE(copy->GetShape(0, 0, 0));
    EXPECT_EQ(copy->GetShape(0, 0, 0)->GetControlPointAt(1)[2], 2.0);
    // The peripheral ends with this function while the scene belongs to the fixture, so the scene
    // lets go of it first.
    mScene->SetPeripheral(nullptr);
}

}  // namespace
}  // namespace fbxsdk
