// Brings a scene into the form that an older file version can hold, and back after the write: hides what the
// version doesn't know or the options leave out, and adds the older form of a few values.
#include <algorithm>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxaudiolayer.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7lightangles.h"
#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/shading/fbxproceduraltexture.h"

namespace fbxsdk {

namespace {

// The lights that a write turned from area to point lights. One FBX write runs at a time in the process.
std::vector<FbxWeakPtr<FbxLight>> gAreaLights;

template <class T, class Action>
void ForEach(FbxScene& scene, Action action) {
    for (int i = 0; i < scene.GetSrcObjectCount<T>(); ++i)
        action(*scene.GetSrcObject<T>(i));
}

template <class T>
void SetSavable(FbxScene& scene, bool savable) {
    ForEach<T>(scene, [savable](T& object) { object.SetObjectFlags(FbxObject::eSavable, savable); });
}

bool IsSavable(const FbxObject* object) {
    return object->GetObjectFlags(FbxObject::eSavable);
}

}  // namespace

// -- Hiding --

void FbxWriterFbx7::StoreUnsupportedProperty(FbxObject* object, FbxProperty& property) {
    if (!property.IsValid() || property.GetFlag(FbxPropertyFlags::eNotSavable)) return;
    mModifiedProperties.push_back({object, property.GetName()});
    property.ModifyFlag(FbxPropertyFlags::eNotSavable, true);
}

void FbxWriterFbx7::MakeNonSavableAndRemember(FbxObject* object) {
    if (!object || !IsSavable(object)) return;
    object->SetObjectFlags(FbxObject::eSavable, false);
    mHiddenObjects.push_back(object);
}

template <class T>
void FbxWriterFbx7::HideAll(FbxScene& scene) {
    ForEach<T>(scene, [this](T& object) { MakeNonSavableAndRemember(&object); });
}

bool FbxWriterFbx7::ShowAgain(FbxObject* object) {
    const auto place = std::find(mHiddenObjects.begin(), mHiddenObjects.end(), object);
    if (!object || place == mHiddenObjects.end()) return false;
    object->SetObjectFlags(FbxObject::eSavable, true);
    mHiddenObjects.erase(place);
    return true;
}

// -- Before the write --

bool FbxWriterFbx7::PreprocessScene(FbxScene& scene) {
    const int version = mImpl->GetRulesVersion();
    if (version <= 201100) {
        HideAll<FbxLine>(scene);
        HideAll<FbxProceduralTexture>(scene);
        for (FbxAnimCurveNode* curveNode : mShapeWeights.Add(scene))
            MakeNonSavableAndRemember(curveNode);
        SetSavable<FbxBlendShape>(scene, false);
        SetSavable<FbxBlendShapeChannel>(scene, false);
        SetSavable<FbxShape>(scene, false);
        const auto hide = [this](FbxObject& object, std::initializer_list<const char*> names) {
            for (const char* name : names) {
                FbxProperty property = object.RootProperty.Find(name);
                StoreUnsupportedProperty(&object, property);
            }
        };
        ForEach<FbxNode>(scene, [&](FbxNode& node) { hide(node, {"Visibility Inheritance"}); });
        ForEach<FbxVideo>(scene, [&](FbxVideo& video) {
            hide(video, {"ImageSequence", "ImageSequenceOffset"});
        });
        ForEach<FbxLight>(scene, [&](FbxLight& light) {
            if (light.LightType.Get() == FbxLight::eArea) {
                light.LightType.Set(FbxLight::ePoint);
                gAreaLights.emplace_back(&light);
            }
            hide(light, {"AreaLightShape", "LeftBarnDoor", "RightBarnDoor", "TopBarnDoor", "BottomBarnDoor",
                         "EnableBarnDoor"});
        });
    }
    if (version <= 201200) ForEach<FbxLight>(scene, [this](FbxLight& light) { AddOlderLightAngles(light); });
    if (version <= 201200) ForEach<FbxCharacter>(scene, [this](FbxCharacter& c) { MakeCharacterOlder(c); });
    if (version <= 201600) {
        SetSavable<FbxAudio>(scene, false);
        SetSavable<FbxAudioLayer>(scene, false);
    }
    if (version <= 201800) {
        ForEach<FbxShape>(scene, [this](FbxShape& shape) {
            StoreUnsupportedProperty(&shape, shape.AbsoluteMode);
            StoreUnsupportedProperty(&shape, shape.LegacyStyle);
        });
    }
    if (!mImpl->GetOption("Audio", true)) {
        HideAll<FbxAudioLayer>(scene);
        HideAll<FbxAudio>(scene);
    }
    if (!mImpl->GetOption("Animation", true)) {
        HideAll<FbxAnimStack>(scene);
        HideAll<FbxAnimLayer>(scene);
        HideAll<FbxAnimCurveNode>(scene);
        HideAll<FbxAnimCurve>(scene);
    }
    for (int i = 0; i < scene.GetSrcObjectCount<FbxAnimStack>(); ++i)
        EnsureBaseLayer(scene, *scene.GetSrcObject<FbxAnimStack>(i));
    return false;
}

void FbxWriterFbx7::AddOlderLightAngles(FbxLight& light) {
    for (const Fbx7LightAngle& row : kFbx7LightAngles) {
        FbxProperty& angle = light.*row.mAngle;
        FbxProperty older = FbxProperty::Create(&light, FbxDoubleDT, row.mOlderName);
        if (!older.IsValid()) continue;
        older.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
        older.CopyValue(angle);
        FbxAnimUtilities::ShareAnimCurves(older, angle, light.GetScene());
        StoreUnsupportedProperty(&light, angle);
        for (int i = 0, count = angle.GetSrcObjectCount<FbxAnimCurveNode>(); i < count; ++i)
            MakeNonSavableAndRemember(angle.GetSrcObject<FbxAnimCurveNode>(i));
    }
}

void FbxWriterFbx7::MakeCharacterOlder(FbxCharacter& character) {
    const auto hide = [this, &character](const FbxString& name) {
        FbxProperty property = character.RootProperty.Find(name);
        StoreUnsupportedProperty(&character, property);
    };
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
    character.SetValuesForLegacySave(0);
}

void FbxWriterFbx7::EnsureBaseLayer(FbxScene& scene, FbxAnimStack& stack) {
    if (mImpl->GetOption("Audio", true) && stack.GetSrcObjectCount<FbxAudioLayer>() > 0) ShowAgain(&stack);
    if (!IsSavable(&stack)) return;
    FbxAnimLayer* first = stack.GetSrcObject<FbxAnimLayer>();
    if (ShowAgain(first) || (first && IsSavable(first))) return;

    FbxAnimLayer* base = FbxAnimLayer::Create(&scene, "Base Layer");
    mCreatedLayers.emplace_back(base);
    std::vector<FbxAnimLayer*> layers;
    for (int i = 0, count = stack.GetSrcObjectCount<FbxAnimLayer>(); i < count; ++i)
        layers.push_back(stack.GetSrcObject<FbxAnimLayer>(i));
    for (FbxAnimLayer* layer : layers)
        stack.RemoveMember(layer);
    stack.AddMember(base);
    for (FbxAnimLayer* layer : layers)
        stack.AddMember(layer);
}

// -- After the write --

bool FbxWriterFbx7::PostprocessScene(FbxScene& scene) {
    const int version = mImpl->GetRulesVersion();
    for (FbxLight* light : gAreaLights) {
        if (light) light->LightType.Set(FbxLight::eArea);
    }
    gAreaLights.clear();
    mShapeWeights.Remove();
    if (version <= 201100) {
        SetSavable<FbxBlendShape>(scene, true);
        SetSavable<FbxBlendShapeChannel>(scene, true);
        SetSavable<FbxShape>(scene, true);
    }
    if (version <= 201200) {
        ForEach<FbxLight>(scene, [](FbxLight& light) {
            for (const Fbx7LightAngle& row : kFbx7LightAngles) {
                FbxProperty older = light.RootProperty.Find(row.mOlderName);
                // Its curve nodes were made for the write; the curves are those of the newer property.
                while (FbxAnimCurveNode* curveNode = older.GetSrcObject<FbxAnimCurveNode>())
                    curveNode->Destroy();
                older.Destroy();
            }
        });
    }
    if (version <= 201200)
        ForEach<FbxCharacter>(scene, [](FbxCharacter& c) { c.RestoreValuesFromLegacySave(); });
    if (version <= 201600) {
        SetSavable<FbxAudio>(scene, true);
        SetSavable<FbxAudioLayer>(scene, true);
    }
    for (FbxObject* object : mHiddenObjects) {
        if (object) object->SetObjectFlags(FbxObject::eSavable, true);
    }
    mHiddenObjects.clear();
    for (FbxAnimLayer* layer : mCreatedLayers) {
        if (layer) layer->Destroy();
    }
    mCreatedLayers.clear();
    for (const ModifiedPropertyInfo& info : mModifiedProperties) {
        if (!info.mObject) continue;
        FbxProperty property = info.mObject->RootProperty.Find(info.mName);
        property.ModifyFlag(FbxPropertyFlags::eNotSavable, false);
    }
    mModifiedProperties.clear();
    return false;
}

}  // namespace fbxsdk
