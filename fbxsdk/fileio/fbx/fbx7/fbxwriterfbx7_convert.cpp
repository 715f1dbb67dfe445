// Brings a scene into the form that an older file version can hold, and back after the write: hides what the
// version doesn't know or the options leave out, and adds the older form of a few values.
#include <initializer_list>
#include <unordered_set>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7lightangles.h"
#include "fbxsdk/fileio/fbx/fbxcharacterrecords.h"
#include "fbxsdk/fileio/fbx/fbxsummaryrecords.h"
#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxpropertypage.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/shading/fbxproceduraltexture.h"

namespace fbxsdk {

namespace {

// PreprocessScene changes the live scene for the time of one write, step by step as the rules
// version and the options ask, and PostprocessScene takes it all back. The steps leave their way
// back in mChanges, so a change made without it would stay in the user's scene. The two calls have
// to enclose the write as a pair.
template <class T, class Action>
void ForEach(FbxScene& scene, Action action) {
    for (int i = 0; i < scene.GetSrcObjectCount<T>(); ++i)
        action(*scene.GetSrcObject<T>(i));
}

// The connection point of the object's root property, for calls that work on the order of
// connections. It relies on the page having an entry at 0 and doesn't check.
FbxConnectionPoint& PointOf(const FbxObject& object) {
    return object.RootProperty.GetHandle().GetPage()->GetConnect(0)->mConnectionPoint;
}

bool IsSavable(const FbxObject* object) {
    return object->GetObjectFlags(FbxObject::eSavable);
}

}  // namespace

// -- Hiding --

template <class T>
void FbxWriterFbx7::HideAll(FbxScene& scene) {
    ForEach<T>(scene, [this](T& object) { mChanges.Hide(&object); });
}

void FbxWriterFbx7::HideAnimation(FbxScene& scene) {
    // What carries sounds stays, and that takes a layer.
    std::unordered_set<const FbxObject*> kept;
    // A stack is kept if sounds are to be written, it can be saved and it has an audio layer. With
    // the "Audio" option off, none is kept and the loops below hide them all.
    ForEach<FbxAnimStack>(scene, [&](FbxAnimStack& stack) {
        if (!mImpl->GetOption("Audio", true) || !IsSavable(&stack) || !stack.GetSrcObject<FbxAudioLayer>())
            return;
        // Only the first layer is kept, and the others of the stack are hidden. A stack without
        // layers puts null in the set, which does no harm, as the set is only asked about existing
        // objects.
        kept.insert({&stack, stack.GetSrcObject<FbxAnimLayer>()});
    });
    const auto hide = [&](FbxObject& object) {
        if (!kept.contains(&object)) mChanges.Hide(&object);
    };
    ForEach<FbxAnimStack>(scene, hide);
    ForEach<FbxAnimLayer>(scene, hide);
    // Curves and their nodes have no exception: a kept stack carries its sounds but no motion.
    HideAll<FbxAnimCurveNode>(scene);
    HideAll<FbxAnimCurve>(scene);
}

// -- Before the write --

bool FbxWriterFbx7::PreprocessScene(FbxScene& scene) {
    NameCurrentTake(scene);
    const int version = mImpl->GetRulesVersion();
    // The limits add up, as each block tests on its own: rules version 201100 goes through all of
    // them, while 201400 skips those up to 201200 and takes only the ones for 201600 and 201800.
    if (version <= 201100) {
        HideAll<FbxLine>(scene);
        HideAll<FbxProceduralTexture>(scene);
        // Has to stand before the lines that hide the blend shapes, their channels and the shapes,
        // so that it works on the scene as it was.
        AddShapeWeights(scene, mChanges, mImpl->mNestedShapes);
        HideAll<FbxBlendShape>(scene);
        HideAll<FbxBlendShapeChannel>(scene);
        HideAll<FbxShape>(scene);
        const auto hide = [this](FbxObject& object, std::initializer_list<const char*> names) {
            for (const char* name : names) {
                FbxProperty property = object.RootProperty.Find(name);
                mChanges.Hide(&object, property);
            }
        };
        ForEach<FbxNode>(scene, [&](FbxNode& node) { hide(node, {"Visibility Inheritance"}); });
        ForEach<FbxVideo>(scene, [&](FbxVideo& video) {
            hide(video, {"ImageSequence", "ImageSequenceOffset"});
        });
        ForEach<FbxLight>(scene, [&](FbxLight& light) {
            // An area light goes out as a point light; the other types stay as they are.
            if (light.LightType.Get() == FbxLight::eArea)
                mChanges.SetNumber(light.LightType, FbxLight::ePoint);
            hide(light, {"AreaLightShape", "LeftBarnDoor", "RightBarnDoor", "TopBarnDoor", "BottomBarnDoor",
                         "EnableBarnDoor"});
        });
    }
    if (version <= 201200) ForEach<FbxLight>(scene, [this](FbxLight& light) { AddOlderLightAngles(light); });
    if (version <= 201200) ForEach<FbxCharacter>(scene, [this](FbxCharacter& c) { MakeCharacterOlder(c); });
    if (version <= 201600) {
        HideAll<FbxAudio>(scene);
        HideAll<FbxAudioLayer>(scene);
    }
    if (version <= 201800) {
        ForEach<FbxShape>(scene, [this](FbxShape& shape) {
            mChanges.Hide(&shape, shape.AbsoluteMode);
            mChanges.Hide(&shape, shape.LegacyStyle);
        });
    }
    // For rules versions up to 201600 these objects were hidden above already, so Hide has to cope
    // with meeting the same object twice.
    if (!mImpl->GetOption("Audio", true)) {
        HideAll<FbxAudioLayer>(scene);
        HideAll<FbxAudio>(scene);
    }
    if (!mImpl->GetOption("Animation", true)) HideAnimation(scene);
    // Comes after all the hiding, because EnsureBaseLayer goes by which stacks and layers can
    // still be saved.
    for (int i = 0; i < scene.GetSrcObjectCount<FbxAnimStack>(); ++i)
        EnsureBaseLayer(scene, *scene.GetSrcObject<FbxAnimStack>(i));
    return false;
}

void FbxWriterFbx7::NameCurrentTake(FbxScene& scene) {
    const FbxString current = GetCurrentTakeName(scene), former = scene.ActiveAnimStackName.Get();
    if (current == former) return;
    const FbxPropertyHandle name = scene.ActiveAnimStackName.GetHandle();
    // The step holds its own copies of the handle and the former name, since it runs after this
    // method has returned. If the names are the same, nothing is changed and there is no step.
    mChanges.AddStep([name, former] { name.Set(&former, eFbxString, false); });
    name.Set(&current, eFbxString, false);
}

void FbxWriterFbx7::AddOlderLightAngles(FbxLight& light) {
    for (const Fbx7LightAngle& row : kFbx7LightAngles) {
        FbxProperty& angle = light.*row.mAngle;
        // Only an angle that could be shown under its older name is hidden under its present one;
        // otherwise it stays untouched. The curve nodes connected to it are hidden along with it.
        if (!mChanges.ShowAs(light, row.mOlderName, angle)) continue;
        mChanges.Hide(&light, angle);
        for (FbxAnimCurveNode* curveNode : angle.GetSrcObjects<FbxAnimCurveNode>())
            mChanges.Hide(curveNode);
    }
}

void FbxWriterFbx7::MakeCharacterOlder(FbxCharacter& character) {
    const auto hide = [this, &character](const FbxString& name) {
        FbxProperty property = character.RootProperty.Find(name);
        mChanges.Hide(&character, property);
    };
    // Eight limbs with three suffixes each make 24 properties, from "LeftUpLegRollEx" to
    // "RightForeArmRollExMode".
    for (const char* limb : {"LeftUpLeg", "LeftLeg", "RightUpLeg", "RightLeg", "LeftArm", "LeftForeArm",
                             "RightArm", "RightForeArm"}) {
        for (const char* suffix : {"RollEx", "RollExLink", "RollExMode"})
            hide(FbxString(limb) + suffix);
    }
    for (const char* name : {"RealisticShoulder",
                             "CollarStiffnessX",
                             "CollarStiffnessY",
                             "CollarStiffnessZ",
                             "ExtraCollarRatio",
                             "LeftLegMaxExtensionAngle",
                             "RightLegMaxExtensionAngle",
                             "LeftArmMaxExtensionAngle",
                             "RightArmMaxExtensionAngle",
                             "StretchStartArmsAndLegs",
                             "StretchStopArmsAndLegs",
                             "SnSScaleArmsAndLegs",
                             "SnSReachLeftWrist",
                             "SnSReachRightWrist",
                             "SnSReachLeftAnkle",
                             "SnSReachRightAnkle",
                             "SnSScaleSpine",
                             "SnSScaleSpineChildren",
                             "SnSSpineFreedom",
                             "SnSReachChestEnd",
                             "SnSScaleNeck",
                             "SnSNeckFreedom",
                             "SnSReachHead"})
        hide(name);
    // Takes mChanges along, so that what it does to the character is undone with the rest.
    MakeCharacterLegacy(character, mChanges);
}

void FbxWriterFbx7::EnsureBaseLayer(FbxScene& scene, FbxAnimStack& stack) {
    FbxAnimLayer* first = stack.GetSrcObject<FbxAnimLayer>();
    // Nothing to do for a stack that isn't written, or whose first layer is. Only the first layer
    // counts: if it is hidden, a new one is added even when a later layer can be saved.
    if (!IsSavable(&stack) || (first && IsSavable(first))) return;
    FbxAnimLayer* base = FbxAnimLayer::Create(&scene, "Base Layer");
    // The layer exists for this write only, and is put down for removal as soon as it is created.
    mChanges.DestroyLater(base);
    stack.AddMember(base);
    // A new member stands behind the others, but the base layer has to be the first. With a hidden
    // layer A and a layer B, the order becomes "Base Layer", A, B.
    if (first) PointOf(stack).MoveSrcAt(&PointOf(*base), &PointOf(*first));
}

// -- After the write --

bool FbxWriterFbx7::PostprocessScene(FbxScene&) {
    // Also removes the layers that EnsureBaseLayer added. The nested shapes belong to this write
    // alone and are cleared, so that the next one starts without them.
    mChanges.Undo();
    mImpl->mNestedShapes.clear();
    return false;
}

}  // namespace fbxsdk
