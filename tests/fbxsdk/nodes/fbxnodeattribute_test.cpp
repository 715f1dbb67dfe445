// The attributes that are no cameras.
#include "fbxsdk/nodes/fbxnodeattribute.h"

#include <string>

#include "fbxsdk/nodes/fbxcachedeffect.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxlodgroup.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxopticalreference.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

// "TypeName: flag flag", what writers store of an object.
std::string Description(const FbxObject& object) {
    std::string text = std::string(object.GetTypeName()) + ":";
    const FbxStringList flags = object.GetTypeFlags();
    // Every flag brings its own leading space, so an object without flags ends right after the
    // colon.
    for (int i = 0; i < flags.GetCount(); ++i) {
        text += std::string(" ") + flags.GetStringAt(i);
    }
    return text;
}

class FbxNodeAttributeTest : public SceneTest {
protected:
    // T cannot be deduced and has to be named at the call. Sharing one default name does no harm,
    // as no test looks an attribute up by name.
    template <class T>
    T* New(const char* name = "attribute") {
        return T::Create(mScene, name);
    }
};

TEST_F(FbxNodeAttributeTest, DescribesItselfToWriters) {
    EXPECT_EQ(Description(*New<FbxNull>()), "Null: Null");
    EXPECT_EQ(Description(*New<FbxMarker>()), "Marker: Marker");
    // Type name and flag need not match: an optical reference has a type name of its own but
    // carries the marker's flag.
    EXPECT_EQ(Description(*New<FbxOpticalReference>()), "Optical: Marker");
    EXPECT_EQ(Description(*New<FbxLODGroup>()), "LodGroup: LodGroup");
    EXPECT_EQ(Description(*New<FbxLight>()), "Light: Light");
    EXPECT_EQ(Description(*New<FbxGenericNode>()), "GenericNode: GenericNode");
    FbxCachedEffect* effect = New<FbxCachedEffect>();
    EXPECT_EQ(Description(*effect), "CachedEffect: Cached_Effect");
    EXPECT_EQ(effect->GetCategory(), 3);
    // The description depends on the state of the object, not just on its class. An effect that is
    // not savable presents itself as a plain null.
    effect->SetObjectFlags(FbxObject::eSavable, false);
    EXPECT_EQ(Description(*effect), "Null: Null");
}

TEST_F(FbxNodeAttributeTest, KnowsTheNodesThatShareIt) {
    FbxNull* null = New<FbxNull>();
    EXPECT_EQ(null->GetNodeCount(), 0);
    EXPECT_EQ(null->GetNode(), nullptr);
    FbxNode* a = NewNode("a");
    FbxNode* b = NewNode("b");
    // One attribute may hang on several nodes, which are numbered in the order in which they were
    // connected. An index past the end gives null instead of failing.
    a->AddNodeAttribute(null);
    b->AddNodeAttribute(null);
    EXPECT_EQ(null->GetNodeCount(), 2);
    EXPECT_EQ(null->GetNode(1), b);
    EXPECT_EQ(null->GetNode(2), nullptr);
    EXPECT_EQ(a->GetNull(), null);
    EXPECT_EQ(a->GetSkeleton(), nullptr);
    // Destroying one node must not take the shared attribute with it, since the other node still
    // uses it.
    a->Destroy();
    EXPECT_EQ(b->GetNull(), null);
}

TEST_F(FbxNodeAttributeTest, NullCopiesSizeAndLook) {
    FbxNull* null = New<FbxNull>();
    EXPECT_EQ(null->Size.Get(), 100.0);
    EXPECT_EQ(null->Look.Get(), FbxNull::eCross);
    null->Size = 5.0;
    null->Look = FbxNull::eNone;
    FbxNull* copy = New<FbxNull>();
    copy->Copy(*null);
    EXPECT_EQ(copy->Size.Get(), 5.0);
    EXPECT_EQ(copy->Look.Get(), FbxNull::eNone);
    // Reset goes back to the defaults of the class, not to the values that were copied in.
    copy->Reset();
    EXPECT_EQ(copy->Size.Get(), 100.0);
}

// ---- Skeleton

TEST_F(FbxNodeAttributeTest, SkeletonTypesSayWhatIsStored) {
    // The type is a plain int so that the table can also hold 9, which is no valid type.
    struct Case {
        int type;
        const char* description;
        bool savesColor;
    };
    FbxSkeleton* skeleton = New<FbxSkeleton>();
    EXPECT_FALSE(skeleton->GetSkeletonTypeIsSet());
    EXPECT_TRUE(skeleton->Color.GetFlag(FbxPropertyFlags::eNotSavable));
    // Looks at a second skeleton, so a flag that only the first instance received would be missed
    // here.
    EXPECT_TRUE(New<FbxSkeleton>()->LimbLength.GetFlag(FbxPropertyFlags::eHidden));
    // Types 0 and 3 are described alike, and the unknown 9 has neither name nor flags, which
    // leaves just the colon. The colour is savable for 1 and 2 only, so the loop sees the flag
    // being cleared and set again.
    for (const Case& c : {Case{0, "Root: Null Skeleton Root", false}, Case{1, "Limb: Skeleton", true},
                          Case{2, "LimbNode: Skeleton", true}, Case{3, "Root: Null Skeleton Root", false},
                          Case{9, ":", false}}) {
        skeleton->SetSkeletonType(static_cast<FbxSkeleton::EType>(c.type));
        EXPECT_EQ(Description(*skeleton), c.description);
        EXPECT_EQ(skeleton->Color.GetFlag(FbxPropertyFlags::eNotSavable), !c.savesColor) << c.type;
    }
    EXPECT_TRUE(skeleton->GetSkeletonTypeIsSet());
}

TEST_F(FbxNodeAttributeTest, OnlyLimbsTakeAColor) {
    FbxSkeleton* skeleton = New<FbxSkeleton>();
    // Without a limb type the call returns false and leaves the default grey in place.
    EXPECT_FALSE(skeleton->SetLimbNodeColor(FbxColor(1.0, 0.0, 0.5)));
    EXPECT_EQ(skeleton->Color.Get(), FbxDouble3(0.8, 0.8, 0.8));
    skeleton->SetSkeletonType(FbxSkeleton::eLimbNode);
    EXPECT_TRUE(skeleton->SetLimbNodeColor(FbxColor(1.0, 0.0, 0.5)));
    FbxSkeleton* copy = New<FbxSkeleton>();
    copy->Copy(*skeleton);
    EXPECT_EQ(copy->GetSkeletonType(), FbxSkeleton::eLimbNode);
    EXPECT_EQ(copy->GetLimbNodeColor(), FbxColor(1.0, 0.0, 0.5));
    EXPECT_TRUE(copy->GetLimbNodeColorIsSet());
    // The copy needs the cleared flag as well as the value, otherwise its colour would be left out
    // when saving.
    EXPECT_FALSE(copy->Color.GetFlag(FbxPropertyFlags::eNotSavable));
}

// A skeleton counts as root when its node's parent carries no skeleton. The loose one has no node
// at all and so is no root, even though nothing lies above it.
TEST_F(FbxNodeAttributeTest, TheSkeletonRootHasNoSkeletonAbove) {
    FbxSkeleton* loose = New<FbxSkeleton>();
    EXPECT_FALSE(loose->IsSkeletonRoot());
    FbxNode* hips = NewNode("hips", mScene->GetRootNode());
    FbxNode* spine = NewNode("spine", hips);
    hips->SetNodeAttribute(New<FbxSkeleton>());
    spine->SetNodeAttribute(New<FbxSkeleton>());
    EXPECT_TRUE(hips->GetSkeleton()->IsSkeletonRoot());
    EXPECT_FALSE(spine->GetSkeleton()->IsSkeletonRoot());
}

// ---- Marker

TEST_F(FbxNodeAttributeTest, MarkerTypesBringTheirProperties) {
    FbxMarker* marker = New<FbxMarker>();
    EXPECT_EQ(marker->Color.Get(), FbxDouble3(1.0, 0.0, 0.0));
    EXPECT_EQ(New<FbxMarker>()->Color.Get(), FbxDouble3(1.0, 0.0, 0.0));
    // A plain marker has no occlusion property, so this value goes nowhere. It is not remembered
    // either: once the marker becomes optical, the occlusion starts at 0.
    marker->SetDefaultOcclusion(0.5);
    EXPECT_FALSE(marker->GetOcclusion().IsValid());

    marker->SetType(FbxMarker::eOptical);
    EXPECT_EQ(marker->GetDefaultOcclusion(), 0.0);
    EXPECT_TRUE(marker->GetOcclusion().GetFlag(FbxPropertyFlags::eAnimatable));
    marker->SetDefaultOcclusion(0.5);
    EXPECT_EQ(marker->GetDefaultOcclusion(), 0.5);

    // Changing the type swaps the properties: those of an effector arrive and the occlusion of the
    // optical marker goes.
    marker->SetType(FbxMarker::eIKEffector);
    EXPECT_STREQ(marker->GetTypeName(), "IKEffector");
    EXPECT_FALSE(marker->GetOcclusion().IsValid());
    marker->SetDefaultIKPullHips(2.0);
    // The copy starts as a plain marker, so it can only return 2 if it takes over the type along
    // with the value.
    FbxMarker* copy = New<FbxMarker>();
    copy->Copy(*marker);
    EXPECT_EQ(copy->GetDefaultIKPullHips(), 2.0);

    marker->Reset();
    // After Reset the property still exists, but the getter looks at the type first and answers 0.
    EXPECT_TRUE(marker->GetIKPullHips().IsValid());
    EXPECT_EQ(marker->GetDefaultIKPullHips(), 0.0) << "the marker is no effector any more";
}

// ---- Detail groups

TEST_F(FbxNodeAttributeTest, DetailThresholdsGrowAtTheEnd) {
    FbxLODGroup* group = New<FbxLODGroup>();
    const FbxDistance ten(10.0f, FbxSystemUnit::cm);
    const FbxDistance twenty(20.0f, FbxSystemUnit::cm);
    EXPECT_EQ(group->GetNumThresholds(), 0);
    // A group works with distances unless told otherwise, and the overload for plain numbers then
    // refuses to add.
    EXPECT_TRUE(group->AddThreshold(ten));
    EXPECT_FALSE(group->AddThreshold(5.0)) << "the group uses distances";
    // An index equal to the count appends and a larger one is refused. With one threshold present,
    // index 2 fails while index 1 adds the second.
    EXPECT_FALSE(group->SetThreshold(2, twenty));
    EXPECT_TRUE(group->SetThreshold(1, twenty));
    EXPECT_EQ(group->GetNumThresholds(), 2);
    FbxDistance distance;
    double value = 0.0;
    EXPECT_TRUE(group->GetThreshold(1, distance));
    EXPECT_EQ(distance, twenty);
    // Reading a distance as a plain number returns false but still fills in the value, so callers
    // have to look at the result and not only at the number.
    EXPECT_FALSE(group->GetThreshold(0, value));
    EXPECT_EQ(value, 10.0);
    EXPECT_FALSE(group->GetThreshold(2, distance));
    EXPECT_FALSE(group->GetThreshold(-1, distance));

    // A level that came with a copy must not be overwritten by the next one.
    FbxLODGroup* copy = New<FbxLODGroup>();
    EXPECT_TRUE(copy->AddThreshold(ten));
    copy->Copy(*group);
    // The next free index must follow from the two thresholds copied in, not from the single one
    // that the copy had before. Otherwise this call would write to index 1 and replace the 20.
    EXPECT_TRUE(copy->AddThreshold(ten));
    EXPECT_EQ(copy->GetNumThresholds(), 3);
    EXPECT_TRUE(copy->GetThreshold(1, distance));
    EXPECT_EQ(distance, twenty);
}

// With percentages switched on the overloads change roles: plain numbers are accepted and
// distances refused.
TEST_F(FbxNodeAttributeTest, DetailThresholdsMayBePercentages) {
    FbxLODGroup* group = New<FbxLODGroup>();
    group->ThresholdsUsedAsPercentage = true;
    EXPECT_TRUE(group->AddThreshold(25.0));
    EXPECT_FALSE(group->AddThreshold(FbxDistance()));
    double value = 0.0;
    EXPECT_TRUE(group->GetThreshold(0, value));
    EXPECT_EQ(value, 25.0);
}

TEST_F(FbxNodeAttributeTest, DisplayLevelsAreKeptAsTheyAre) {
    FbxLODGroup* group = New<FbxLODGroup>();
    EXPECT_TRUE(group->AddDisplayLevel(FbxLODGroup::EDisplayLevel(2)));
    // Levels follow the same rule as thresholds: one is present, so index 2 would leave a gap and
    // is refused.
    EXPECT_FALSE(group->SetDisplayLevel(2, FbxLODGroup::EDisplayLevel(1)));
    FbxLODGroup::EDisplayLevel level{};
    EXPECT_TRUE(group->GetDisplayLevel(0, level));
    EXPECT_EQ(level, 2);
    EXPECT_FALSE(group->GetDisplayLevel(1, level));
}

// ---- Light

TEST_F(FbxNodeAttributeTest, LightsAreWhiteFromTheirOwnClass) {
    // Creating a null and a light beforehand lets the class defaults settle first. White must
    // belong to the light class alone, so a null made after the lights still has to be grey.
    New<FbxNull>();
    New<FbxLight>();
    FbxLight* light = New<FbxLight>();
    EXPECT_EQ(light->Color.Get(), FbxDouble3(1.0, 1.0, 1.0));
    EXPECT_TRUE(light->Color.GetFlag(FbxPropertyFlags::eAnimatable));
    EXPECT_EQ(New<FbxNull>()->Color.Get(), FbxDouble3(0.8, 0.8, 0.8));
    // Count and order of the properties are fixed here, so a property that is added, dropped or
    // declared in another place fails the test.
    EXPECT_EQ(light->GetFlatPropertyCount(), 27);
    FbxProperty property = light->RootProperty.GetFirstDescendent();
    EXPECT_EQ(property.GetName(), "Color");
    EXPECT_EQ(light->RootProperty.GetNextDescendent(property).GetName(), "LightType");
    EXPECT_EQ(light->LeftBarnDoor.Get(), 20.0f);
    EXPECT_EQ(light->LeftBarnDoor.GetMinLimit(), -90.0);
    EXPECT_EQ(light->Intensity.Get(), 100.0);
    EXPECT_STREQ(light->DecayType.GetEnumValue(3), "Cubic");
}

// ---- Camera switcher

TEST_F(FbxNodeAttributeTest, SwitcherOwnsItsNames) {
    FbxCameraSwitcher* switcher = New<FbxCameraSwitcher>();
    EXPECT_EQ(switcher->GetDefaultCameraIndex(), 1);
    switcher->AddCameraName("front");
    switcher->AddCameraName("back");
    FbxCameraSwitcher* copy = New<FbxCameraSwitcher>();
    // Copying replaces the list instead of extending it, so this name must be gone and the count
    // must be 2.
    copy->AddCameraName("old");
    copy->Copy(*switcher);
    // Clearing the original after the copy shows that the two do not share their names.
    switcher->ClearCameraNames();
    EXPECT_EQ(switcher->GetCameraNameCount(), 0u);
    ASSERT_EQ(copy->GetCameraNameCount(), 2u);
    EXPECT_STREQ(copy->GetCameraName(1), "back");
    // Index 2 is one past the end; it throws instead of returning null.
    EXPECT_THROW(copy->GetCameraName(2), std::runtime_error);
}

}  // namespace
}  // namespace fbxsdk
