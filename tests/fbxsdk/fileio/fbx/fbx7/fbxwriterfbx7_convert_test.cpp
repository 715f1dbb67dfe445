// How a scene looks while it is written under an older file version, and that it is itself again afterwards.
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "tests/support/changecounter.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

bool IsSavable(const FbxObject* object) {
    return object->GetObjectFlags(FbxObject::eSavable);
}

bool IsHidden(const FbxObject* object, const char* property) {
    return object->RootProperty.Find(property).GetFlag(FbxPropertyFlags::eNotSavable);
}

// Runs only the two steps around a write, PreprocessScene and PostprocessScene. No file is
// created; the tests look at the scene itself.
class FbxWriterFbx7ConvertTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        mExporter = FbxExporter::Create(mManager, "");
        mExporter->SetIOSettings(FbxIOSettings::Create(mManager, ""));
    }

    // Calls `check` while the scene is in the form of that version.
    template <class Check>
    void Convert(const char* version, Check check) {
        // A fresh writer for each call carries nothing over from an earlier version. The version
        // has to be set before PreprocessScene, which converts by it, and the same writer has to
        // undo the work in PostprocessScene. A failed ASSERT in the check leaves only the lambda,
        // so the scene is still turned back.
        FbxWriterFbx7 writer(*mManager, *mExporter, 0, mExporter->GetStatus());
        writer.SetFileExportVersion(version);
        writer.PreprocessScene(*mScene);
        check();
        writer.PostprocessScene(*mScene);
    }
    void SetOption(const char* name, bool value) {
        // The name is appended to the path of the group, so "Audio" sets
        // "Export|AdvOptGrp|Fbx|Audio" for the Convert calls that follow.
        mExporter->GetIOSettings()->SetBoolProp(FbxString("Export|AdvOptGrp|Fbx|") + name, value);
    }
    FbxLight* NewLight() {
        FbxLight* light = FbxLight::Create(mScene, "Light");
        NewNode("LightNode", mScene->GetRootNode())->SetNodeAttribute(light);
        return light;
    }

    FbxExporter* mExporter = nullptr;
};

TEST_F(FbxWriterFbx7ConvertTest, HidesWhatVersion2011DoesNotKnow) {
    FbxLight* light = NewLight();
    light->LightType.Set(FbxLight::eArea);
    FbxNode* node = NewNode("Node", mScene->GetRootNode());
    FbxProperty shape = light->AreaLightShape;
    // Set before the conversion, so that the last check can tell a restored flag from one that was
    // cleared on every property.
    shape.ModifyFlag(FbxPropertyFlags::eNotSavable, true);
    const FbxLine* line = FbxLine::Create(mScene, "Line");
    Convert("FBX201100", [&] {
        EXPECT_FALSE(IsSavable(line));
        EXPECT_EQ(light->LightType.Get(), FbxLight::ePoint);
        EXPECT_TRUE(IsHidden(light, "EnableBarnDoor"));
        EXPECT_TRUE(IsHidden(node, "Visibility Inheritance"));
    });
    EXPECT_TRUE(IsSavable(line));
    EXPECT_EQ(light->LightType.Get(), FbxLight::eArea);
    EXPECT_FALSE(IsHidden(light, "EnableBarnDoor"));
    EXPECT_FALSE(IsHidden(node, "Visibility Inheritance"));
    EXPECT_TRUE(IsHidden(light, "AreaLightShape")) << "hidden before the write";
}

TEST_F(FbxWriterFbx7ConvertTest, GivesLightsTheOlderConeAngles) {
    FbxLight* light = NewLight();
    light->InnerAngle.Set(30.0);
    light->OuterAngle.Set(50.0);
    mScene->CreateAnimStack("Take");
    FbxAnimLayer* layer = mScene->GetSrcObject<FbxAnimStack>()->GetSrcObject<FbxAnimLayer>();
    // The last argument makes the curve if there is none, and with it the curve node that joins it
    // to InnerAngle. The loop below expects that node to be unsavable during the write.
    FbxAnimCurve* curve = light->InnerAngle.GetCurve(layer, "InnerAngle", nullptr, true);
    ASSERT_TRUE(curve);
    curve->KeyAdd(FbxTime(0));
    // Counted with InnerAngle's node already there, so one left over from HotSpot would show as a
    // difference.
    const int curveNodes = mScene->GetSrcObjectCount<FbxAnimCurveNode>();

    // The second version meets the light as the first has left it, so a leftover angle or curve
    // node would spoil the next round too.
    for (const char* version : {"FBX201100", "FBX201200"}) {
        Convert(version, [&] {
            const FbxProperty hotSpot = light->RootProperty.Find("HotSpot");
            EXPECT_EQ(hotSpot.Get<double>(), 30.0);
            EXPECT_EQ(light->RootProperty.Find("Cone angle").Get<double>(), 50.0);
            EXPECT_TRUE(hotSpot.GetFlag(FbxPropertyFlags::eAnimatable));
            // For the time of the write one curve drives two channels, InnerAngle's and HotSpot's;
            // the keys aren't copied.
            EXPECT_EQ(curve->RootProperty.GetDstPropertyCount(), 2) << "the curve is shared";
            EXPECT_TRUE(IsHidden(light, "InnerAngle")) << version;
            EXPECT_FALSE(IsSavable(light->InnerAngle.GetCurveNode(layer))) << version;
        });
        EXPECT_FALSE(light->RootProperty.Find("HotSpot").IsValid());
        EXPECT_FALSE(light->RootProperty.Find("Cone angle").IsValid());
        EXPECT_FALSE(IsHidden(light, "InnerAngle"));
        EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimCurveNode>(), curveNodes) << "nothing is left behind";
        // Taking HotSpot away again must not take the shared curve or its key with it.
        ASSERT_EQ(mScene->GetSrcObjectCount<FbxAnimCurve>(), 1);
        EXPECT_EQ(curve->KeyGetCount(), 1);
    }
    // The limit lies between FBX201200 and FBX201300: here the light gets no older angles at all.
    Convert("FBX201300", [&] { EXPECT_FALSE(light->RootProperty.Find("HotSpot").IsValid()); });
}

// As a file of version 7.2 leaves them, or a rigger.
TEST_F(FbxWriterFbx7ConvertTest, GivesLightsTheirOwnOlderAnglesBack) {
    FbxLight* light = NewLight();
    light->InnerAngle.Set(30.0);
    FbxAnimLayer* layer = NewLayer("Take");
    // The light already has a HotSpot, so the writer can't just create one and delete it
    // afterwards. It has to lend this one the 30 of InnerAngle and then give back its 5 and its
    // keys.
    FbxProperty own = FbxProperty::Create(light, FbxDoubleDT, "HotSpot");
    own.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
    own.Set(5.0);
    FbxAnimCurve* curve = own.GetCurve(layer, "HotSpot", nullptr, true);
    curve->KeyAdd(FbxTime(0));
    Convert("FBX201200", [&] {
        EXPECT_EQ(light->RootProperty.Find("HotSpot").Get<double>(), 30.0);
        EXPECT_FALSE(IsSavable(own.GetCurveNode(layer)) || IsSavable(curve)) << "the file has the old keys";
    });
    EXPECT_EQ(light->RootProperty.Find("HotSpot").Get<double>(), 5.0);
    EXPECT_EQ(own.GetCurve(layer, "HotSpot", nullptr, false), curve);
    EXPECT_TRUE(IsSavable(own.GetCurveNode(layer)) && IsSavable(curve));

    // A string can't stand in for the angle, so the property is left alone and OuterAngle stays
    // visible. Were it hidden, the file would have no outer angle as a number.
    FbxProperty text = FbxProperty::Create(light, FbxStringDT, "Cone angle");
    text.Set("wide");
    Convert("FBX201200", [&] { EXPECT_FALSE(IsHidden(light, "OuterAngle")); });
    EXPECT_STREQ(text.Get<FbxString>(), "wide");
}

TEST_F(FbxWriterFbx7ConvertTest, LeavesRollsAndHiddenObjectsAsTheyWere) {
    FbxCharacter* character = FbxCharacter::Create(mScene, "Hero");
    // During the write 0.1 reads as 99.9, which is 100 - 0.1, in the property and in its key
    // alike. The checks afterwards are exact, and 100 - 99.9 isn't quite 0.1 in floating point, so
    // the old values have to be kept rather than computed back.
    character->LeftLegRoll.Set(0.1);
    FbxAnimCurve* curve = character->LeftLegRoll.GetCurve(NewLayer("Take"), "LeftLegRoll", nullptr, true);
    curve->KeySetValue(curve->KeyAdd(FbxTime(0)), 0.1f);
    // Both are unsavable from the start, so a restore that marked everything savable would fail
    // here.
    FbxObject* const hidden[] = {FbxBlendShape::Create(mScene, "Face"), FbxAudio::Create(mScene, "Noise")};
    for (FbxObject* object : hidden)
        object->SetObjectFlags(FbxObject::eSavable, false);
    Convert("FBX201100", [&] {
        EXPECT_EQ(character->LeftLegRoll.Get(), 99.9);
        EXPECT_EQ(curve->KeyGetValue(0), 99.9f);
    });
    EXPECT_EQ(character->LeftLegRoll.Get(), 0.1);
    EXPECT_EQ(curve->KeyGetValue(0), 0.1f);
    for (const FbxObject* object : hidden)
        EXPECT_FALSE(IsSavable(object)) << object->GetName();
}

TEST_F(FbxWriterFbx7ConvertTest, TellsNobody) {
    FbxLight* light = NewLight();
    light->InnerAngle.Set(30.0);
    FbxCharacter* character = FbxCharacter::Create(mScene, "Hero");
    FbxAnimCurve* curve = character->LeftLegRoll.GetCurve(NewLayer("Take"), "LeftLegRoll", nullptr, true);
    curve->KeyAdd(FbxTime(0));
    int heard = 0;
    // The listeners come last, so the Set and KeyAdd calls above aren't heard. Light and roll both
    // change under FBX201100 and change back, without one call.
    for (FbxObject* object : mScene->GetSrcObjects<FbxObject>())
        object->AddListener(*new ChangeCounter(heard));
    Convert("FBX201100", [&] { EXPECT_EQ(heard, 0); });
    EXPECT_EQ(heard, 0);
}

// Readers turn older forms back by the file's header, and these versions have the newest one.
TEST_F(FbxWriterFbx7ConvertTest, ConvertsNothingUnderTheNewestHeader) {
    FbxLight* light = NewLight();
    light->LightType.Set(FbxLight::eArea);
    FbxAudio* audio = FbxAudio::Create(mScene, "Audio");
    // FBX200900 and FBX201000 sort before FBX201100 but aren't treated as older, so a plain "less
    // than" on the strings would convert here by mistake.
    for (const char* version : {"FBX200900", "FBX201000", "FBX201900"}) {
        SCOPED_TRACE(version);
        Convert(version, [&] {
            EXPECT_EQ(light->LightType.Get(), FbxLight::eArea);
            EXPECT_FALSE(light->RootProperty.Find("HotSpot").IsValid());
            EXPECT_FALSE(IsHidden(light, "EnableBarnDoor"));
            EXPECT_TRUE(IsSavable(audio));
        });
    }
}

TEST_F(FbxWriterFbx7ConvertTest, LeavesAudioOutOfOlderVersions) {
    FbxAudio* audio = FbxAudio::Create(mScene, "Audio");
    FbxAudioLayer* layer = FbxAudioLayer::Create(mScene, "Layer");
    // Both strings give the file version 7500, so whether audio is written has to follow from the
    // string and can't be told from the number.
    for (const auto& [version, isWritten] : {std::pair("FBX201600", false), std::pair("FBX201800", true)}) {
        Convert(version, [&] {
            EXPECT_EQ(IsSavable(audio), isWritten) << version;
            EXPECT_EQ(IsSavable(layer), isWritten) << version;
        });
        EXPECT_TRUE(IsSavable(audio) && IsSavable(layer));
    }
    SetOption("Audio", false);
    Convert("FBX202000", [&] { EXPECT_FALSE(IsSavable(audio) || IsSavable(layer)); });
    EXPECT_TRUE(IsSavable(audio) && IsSavable(layer));
}

TEST_F(FbxWriterFbx7ConvertTest, WithoutAnimationOnlyStacksWithAudioStay) {
    mScene->CreateAnimStack("Silent");
    mScene->CreateAnimStack("Loud");
    FbxAnimStack* silent = mScene->GetSrcObject<FbxAnimStack>(0);
    FbxAnimStack* loud = mScene->GetSrcObject<FbxAnimStack>(1);
    // CreateAnimStack has given the stack this layer, so it stands before the one added next.
    FbxAnimLayer* base = loud->GetSrcObject<FbxAnimLayer>();
    FbxAnimLayer* second = FbxAnimLayer::Create(mScene, "Second");
    loud->AddMember(second);
    loud->AddMember(FbxAudioLayer::Create(mScene, "Audio"));
    SetOption("Animation", false);
    // With animation off, the loud stack stays for the sake of its audio layer and keeps just its
    // first animation layer. The second one goes, like the silent stack.
    Convert("FBX202000", [&] {
        EXPECT_FALSE(IsSavable(silent));
        EXPECT_TRUE(IsSavable(loud));
        EXPECT_TRUE(IsSavable(base));
        EXPECT_FALSE(IsSavable(second));
    });
    for (const FbxObject* object : std::initializer_list<const FbxObject*>{silent, loud, base, second})
        EXPECT_TRUE(IsSavable(object)) << object->GetName();
}

TEST_F(FbxWriterFbx7ConvertTest, GivesEveryStackABaseLayerForTheWrite) {
    FbxAnimStack* empty = FbxAnimStack::Create(mScene, "Empty");
    FbxAnimStack* hidden = FbxAnimStack::Create(mScene, "HiddenFirst");
    FbxAnimLayer* layer = FbxAnimLayer::Create(mScene, "Layer");
    hidden->AddMember(layer);
    // A layer that isn't savable doesn't count for the file, so this stack needs a base layer as
    // much as the empty one.
    layer->SetObjectFlags(FbxObject::eSavable, false);
    Convert("FBX202000", [&] {
        for (const FbxAnimStack* stack : {empty, hidden})
            EXPECT_STREQ(stack->GetSrcObject<FbxAnimLayer>()->GetName(), "Base Layer");
        // The temporary layer is put in front, so the stack's own one moves from index 0 to 1
        // until the write is over.
        EXPECT_EQ(hidden->GetSrcObject<FbxAnimLayer>(1), layer);
    });
    EXPECT_EQ(empty->GetSrcObjectCount<FbxAnimLayer>(), 0);
    EXPECT_EQ(hidden->GetSrcObjectCount<FbxAnimLayer>(), 1);
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxAnimLayer>(), 1);
}

}  // namespace
}  // namespace fbxsdk
