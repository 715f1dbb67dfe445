// The whole road of a scene: out through an exporter, in through an importer, and out again.
#include <set>
#include <string>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcamerastereo.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxlodgroup.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/recorddump.h"
#include "tests/support/seconds.h"

namespace fbxsdk {
namespace {

// Sends scenes out through an exporter and in again through an importer, to check what comes back
// and that repeated passes settle. BuildRig fills mScene, with AddKeys for the curves and
// BuildRareThings for kinds that the detailed checks leave out. One test compares single values in
// three formats, another the names alone, and the last the record dumps of successive files over
// many versions. The checks reach nodes by child index and keys by number, so a change to BuildRig
// or AddKeys has to be followed there.
class Fbx7RoadTest : public Fbx7FileTest {
protected:
    void AddKeys(FbxProperty property, FbxAnimLayer* layer) {
        const char* channels[] = {"X", "Y", "Z"};
        for (int channel = 0; channel < 3; ++channel) {
            // The last argument asks for the curve to be created if the layer has none yet.
            FbxAnimCurve* curve = property.GetCurve(layer, property.GetName(), channels[channel], true);
            curve->KeyModifyBegin();
            for (int key = 0; key < 4; ++key) {
                const int index = curve->KeyAdd(Seconds(0.25 * key));
                // Each value tells its channel and key: Z is channel 2, so its key 3 holds 2 + 3 *
                // 3 = 11. That key lies at 0.75 seconds and, being odd, is linear.
                curve->KeySetValue(index, static_cast<float>(channel + key * key));
                curve->KeySetInterpolation(index, key % 2 ? FbxAnimCurveDef::eInterpolationLinear
                                                          : FbxAnimCurveDef::eInterpolationCubic);
            }
            curve->KeyModifyEnd();
        }
    }

    // Parentless or without a node, so that the tests of the rest don't see them.
    void BuildRareThings(FbxNode* referenced) {
        FbxCameraSwitcher* switcher = FbxCameraSwitcher::Create(mScene, "Switcher");
        switcher->AddCameraName("Camera");
        NewNode("Camera Switcher")->SetNodeAttribute(switcher);
        NewNode("Stereo")->SetNodeAttribute(FbxCameraStereo::Create(mScene, "Stereo"));
        NewNode("Lod")->SetNodeAttribute(FbxLODGroup::Create(mScene, "Lod"));
        FbxGenericNode::Create(mScene, "Generic");
        // Original and clone are in the same scene, which makes this an internal reference.
        referenced->Clone(FbxObject::eReferenceClone, mScene)->SetName("Twin");
        FbxAudioLayer::Create(mScene, "Sounds")->AddMember(FbxAudio::Create(mScene, "Steps"));
        // A scene inside the scene, with a root and a node of its own, so the file also has to
        // carry a nested document.
        FbxScene* inner = FbxScene::Create(mScene, "Inner");
        inner->GetRootNode()->AddChild(FbxNode::Create(inner, "InnerNode"));
        // Created on the manager, not in the scene; it is reached only through the document info.
        FbxThumbnail* thumbnail = FbxThumbnail::Create(mManager, "Picture");
        thumbnail->SetSize(FbxThumbnail::e64x64);
        mScene->GetDocumentInfo()->SetSceneThumbnail(thumbnail);
        FbxProperty choice = FbxProperty::Create(referenced, FbxEnumDT, "Choice");
        choice.ModifyFlag(FbxPropertyFlags::eUserDefined, true);
        choice.AddEnumValue("first");
        choice.AddEnumValue("second");
        // Enum values count from 0, so this selects "second", which has to be added before.
        choice.Set(1);
    }

    // Something of every kind that this version of the library knows.
    void BuildRig() {
        mScene->GetDocumentInfo()->mTitle = "Rig";
        mScene->GetGlobalSettings()->SetTimeMode(FbxTime::eFrames24);
        FbxNode* root = mScene->GetRootNode();
        FbxNode* hips = NewNode("Hips", root);
        FbxSkeleton* joint = FbxSkeleton::Create(mScene, "Hips");
        joint->SetSkeletonType(FbxSkeleton::eRoot);
        hips->SetNodeAttribute(joint);
        FbxNode* spine = NewNode("Spine", hips);
        FbxSkeleton* limb = FbxSkeleton::Create(mScene, "Spine");
        limb->SetSkeletonType(FbxSkeleton::eLimbNode);
        spine->SetNodeAttribute(limb);
        // 0.1 has no exact binary form and is later compared exactly, so the text format has to
        // write enough digits to get the same double back.
        spine->LclTranslation.Set(FbxDouble3(0.1, 20.25, -3.0));
        spine->SetRotationOrder(FbxNode::eSourcePivot, FbxEuler::eEulerZXY);
        spine->SetPreRotation(FbxNode::eSourcePivot, FbxVector4(10.0, 0.0, 5.0));
        // Stays without an attribute, to show that reading doesn't add one.
        NewNode("Plain", hips);
        // With Hips before them, these four give the root five children: Hips 0, Null 1, Camera 2,
        // Light 3 and Marker 4. The parentless nodes don't count.
        NewOnNode<FbxNull>("Null");
        NewOnNode<FbxCamera>("Camera")->FieldOfView.Set(35.0);
        FbxLight* light = NewOnNode<FbxLight>("Light");
        light->LightType.Set(FbxLight::eArea);
        light->InnerAngle.Set(20.0);
        light->OuterAngle.Set(40.0);
        NewOnNode<FbxMarker>("Marker");
        FbxProperty note = FbxProperty::Create(spine, FbxStringDT, "Note");
        note.ModifyFlag(FbxPropertyFlags::eUserDefined, true);
        // Quotes and a line break would end the string or the line in a text file if they were
        // written as they are.
        note.Set("left \"arm\"\nwith a second line");

        BuildRareThings(spine);

        for (const char* name : {"Walk", "Run fast"}) {
            mScene->CreateAnimStack(name);
            // A new stack is added behind the others, so the last index is the one just made.
            FbxAnimStack* stack =
                mScene->GetSrcObject<FbxAnimStack>(mScene->GetSrcObjectCount<FbxAnimStack>() - 1);
            // No layer is created here: the code relies on CreateAnimStack having added one.
            FbxAnimLayer* layer = stack->GetSrcObject<FbxAnimLayer>();
            // Both stacks animate the same two properties, each on a layer of its own, so reading
            // has to keep the curves of the two apart.
            AddKeys(hips->LclTranslation, layer);
            AddKeys(spine->LclRotation, layer);
        }
    }
};

constexpr const char* kFormats[] = {kBinaryFbx, kAsciiFbx, kEncryptedFbx};

TEST_F(Fbx7RoadTest, SceneComesBackAsItWas) {
    BuildRig();
    for (const char* format : kFormats) {
        SCOPED_TRACE(format);
        ASSERT_TRUE(Export(mScene, mFolder / "rig.fbx", format));
        // A new scene in each round, so that nothing from one format can stand in for what another
        // fails to bring back.
        FbxScene* scene = NewScene("Back");
        ASSERT_TRUE(Import(scene, mFolder / "rig.fbx"));
        EXPECT_STREQ(scene->GetDocumentInfo()->mTitle, "Rig");
        EXPECT_EQ(scene->GetGlobalSettings()->GetTimeMode(), FbxTime::eFrames24);

        FbxNode* root = scene->GetRootNode();
        ASSERT_EQ(root->GetChildCount(), 5);
        FbxNode* hips = root->GetChild(0);
        EXPECT_STREQ(hips->GetName(), "Hips");
        ASSERT_TRUE(hips->GetSkeleton());
        EXPECT_EQ(hips->GetSkeleton()->GetSkeletonType(), FbxSkeleton::eRoot);
        ASSERT_EQ(hips->GetChildCount(), 2);
        FbxNode* spine = hips->GetChild(0);
        EXPECT_EQ(spine->LclTranslation.Get(), FbxDouble3(0.1, 20.25, -3.0));
        FbxEuler::EOrder order;
        spine->GetRotationOrder(FbxNode::eSourcePivot, order);
        EXPECT_EQ(order, FbxEuler::eEulerZXY);
        EXPECT_EQ(spine->GetPreRotation(FbxNode::eSourcePivot)[0], 10.0);
        EXPECT_STREQ(spine->RootProperty.Find("Note").Get<FbxString>(), "left \"arm\"\nwith a second line");
        EXPECT_FALSE(hips->GetChild(1)->GetNodeAttribute());
        ASSERT_TRUE(root->GetChild(2)->GetCamera());
        EXPECT_EQ(root->GetChild(2)->GetCamera()->FieldOfView.Get(), 35.0);
        ASSERT_TRUE(root->GetChild(3)->GetLight());
        EXPECT_EQ(root->GetChild(3)->GetLight()->LightType.Get(), FbxLight::eArea);

        ASSERT_EQ(scene->GetSrcObjectCount<FbxAnimStack>(), 2);
        // Stacks keep their order, so index 1 is the second one, which also has a space in its
        // name.
        FbxAnimStack* stack = scene->GetSrcObject<FbxAnimStack>(1);
        EXPECT_STREQ(stack->GetName(), "Run fast");
        // BuildRig sets no time span. The stop is the time of the last key, 0.25 * 3.
        EXPECT_EQ(stack->GetLocalTimeSpan().GetStop().GetSecondDouble(), 0.75);
        FbxAnimLayer* layer = stack->GetSrcObject<FbxAnimLayer>();
        // Asks for no creation, so a curve that was lost shows up as null and not as a new empty
        // one.
        FbxAnimCurve* curve = spine->LclRotation.GetCurve(layer, "Lcl Rotation", "Z", false);
        ASSERT_TRUE(curve);
        ASSERT_EQ(curve->KeyGetCount(), 4);
        EXPECT_EQ(curve->KeyGetValue(3), 11.0f);
        EXPECT_EQ(curve->KeyGetInterpolation(3), FbxAnimCurveDef::eInterpolationLinear);
        scene->Destroy();
    }
}

// What a file holds after it was read and written once no longer changes, and no export changes the scene.
TEST_F(Fbx7RoadTest, NamesKeepWhatLooksLikeAPrefix) {
    // One class has a prefix in files, the other none.
    FbxNode::Create(mScene, "rig::arm");
    FbxObject::Create(mScene, "rig::note");
    Saved(mScene, kBinaryFbx, "");
    FbxScene* scene = Reloaded();
    std::set<std::string> names;
    for (const FbxObject* object : scene->GetSrcObjects<FbxObject>())
        names.insert(object->GetName());
    EXPECT_TRUE(names.contains("rig::arm"));
    EXPECT_TRUE(names.contains("rig::note"));
}

TEST_F(Fbx7RoadTest, SecondAndThirdFileAreTheSame) {
    BuildRig();
    const std::string path = mFolder / "rig.fbx";
    // Each call writes to the same path, so an import that follows reads the file written last.
    // The dump is returned as text and can still be compared after the file is overwritten.
    const auto dump = [&](FbxScene* scene, const char* format, const char* version) {
        const Result result = Export(scene, path, format, version);
        EXPECT_TRUE(result) << result;
        return RecordDump::File(path);
    };
    // Taken before any other export, as the measure for the last line of the test.
    const std::string original = dump(mScene, kBinaryFbx, "FBX202000");
    const auto check = [&](const char* format, const char* version) {
        SCOPED_TRACE(std::string(format) + " " + version);
        FbxScene* scene = NewScene("Copy");
        // The result isn't kept: the first file may still differ from later ones, so the
        // comparison starts with the second.
        dump(mScene, format, version);
        ASSERT_TRUE(Import(scene, path));
        const std::string second = dump(scene, format, version);
        // Two failed dumps would be equal if both were empty.
        EXPECT_NE(second, "");
        // Reads the second file into the scene that already holds the first. The third dump can
        // match only if nothing from the earlier import is left over or doubled.
        ASSERT_TRUE(Import(scene, path));
        EXPECT_EQ(second, dump(scene, format, version));
        scene->Destroy();
    };
    // The first isn't known, and is written like the last.
    for (const char* version : {"FBX200900", "FBX201000", "FBX201100", "FBX201200", "FBX201300", "FBX201400",
                                "FBX201600", "FBX201800", "FBX201900", "FBX202000"}) {
        check(kBinaryFbx, version);
        check(kAsciiFbx, version);
    }
    // The encrypted format is tried with one version only.
    check(kEncryptedFbx, "FBX202000");
    // By now check has exported mScene 21 times, for ten versions in two formats and once
    // encrypted. An equal dump shows that none of these exports left a trace in the scene that a
    // file would hold.
    EXPECT_EQ(original, dump(mScene, kBinaryFbx, "FBX202000"));
}

}  // namespace
}  // namespace fbxsdk
