/*
 * Declares a light's properties with their defaults, passes a changed file name on to videos, and
 * links a shadow texture. Declaration runs through one table after the base class has declared its
 * own properties. Later, setting a property arrives in PropertyNotify, where only FileName has a
 * side effect. The videos are found through the nodes that carry the light, the texture through
 * the light's own connections.
 */
#include "fbxsdk/nodes/fbxlight.h"

#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

// The base class must go first: the Color row below relies on a colour that is already declared.
void FbxLight::ConstructProperties(bool forceSet) {
    FbxNodeAttribute::ConstructProperties(forceSet);
    constexpr int kAnimatable = FbxPropertyFlags::eAnimatable;
    // The colour was declared above: it keeps its place and takes the default and the flag from here.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxLight::LightType>,
         "LightType",
         &FbxEnumDT,
         ePoint,
         0,
         {"Point Light", "Infinite Light", "Spot Light", "Area Light", "Volume Light"}},
        {FbxMember<&FbxLight::CastLightOnObject>, "CastLightOnObject", &FbxBoolDT, true},
        {FbxMember<&FbxLight::DrawVolumetricLight>, "DrawVolumetricLight", &FbxBoolDT, true},
        {FbxMember<&FbxLight::DrawGroundProjection>, "DrawGroundProjection", &FbxBoolDT, true},
        {FbxMember<&FbxLight::DrawFrontFacingVolumetricLight>, "DrawFrontFacingVolumetricLight", &FbxBoolDT,
         false},
        {FbxMember<&FbxLight::Color>, "Color", &FbxColor3DT, {1.0, 1.0, 1.0}, kAnimatable},
        {FbxMember<&FbxLight::Intensity>, "Intensity", &FbxDoubleDT, 100.0, kAnimatable},
        {FbxMember<&FbxLight::InnerAngle>, "InnerAngle", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxLight::OuterAngle>, "OuterAngle", &FbxDoubleDT, 45.0, kAnimatable},
        {FbxMember<&FbxLight::Fog>, "Fog", &FbxDoubleDT, 50.0, kAnimatable},
        {FbxMember<&FbxLight::DecayType>,
         "DecayType",
         &FbxEnumDT,
         eNone,
         0,
         {"None", "Linear", "Quadratic", "Cubic"}},
        {FbxMember<&FbxLight::DecayStart>, "DecayStart", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxLight::FileName>, "FileName", &FbxStringDT, ""},
        {FbxMember<&FbxLight::EnableNearAttenuation>, "EnableNearAttenuation", &FbxBoolDT, false},
        {FbxMember<&FbxLight::NearAttenuationStart>, "NearAttenuationStart", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxLight::NearAttenuationEnd>, "NearAttenuationEnd", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxLight::EnableFarAttenuation>, "EnableFarAttenuation", &FbxBoolDT, false},
        {FbxMember<&FbxLight::FarAttenuationStart>, "FarAttenuationStart", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxLight::FarAttenuationEnd>, "FarAttenuationEnd", &FbxDoubleDT, 0.0, kAnimatable},
        {FbxMember<&FbxLight::CastShadows>, "CastShadows", &FbxBoolDT, false},
        {FbxMember<&FbxLight::ShadowColor>, "ShadowColor", &FbxColor3DT, {0.0, 0.0, 0.0}, kAnimatable},
        {FbxMember<&FbxLight::AreaLightShape>,
         "AreaLightShape",
         &FbxEnumDT,
         eRectangle,
         0,
         {"Rectangle", "Sphere"}},
        {FbxMember<&FbxLight::LeftBarnDoor>,
         "LeftBarnDoor",
         &FbxFloatDT,
         20.0f,
         kAnimatable,
         {},
         {-90.0, 90.0}},
        {FbxMember<&FbxLight::RightBarnDoor>,
         "RightBarnDoor",
         &FbxFloatDT,
         20.0f,
         kAnimatable,
         {},
         {-90.0, 90.0}},
        {FbxMember<&FbxLight::TopBarnDoor>,
         "TopBarnDoor",
         &FbxFloatDT,
         20.0f,
         kAnimatable,
         {},
         {-90.0, 90.0}},
        {FbxMember<&FbxLight::BottomBarnDoor>,
         "BottomBarnDoor",
         &FbxFloatDT,
         20.0f,
         kAnimatable,
         {},
         {-90.0, 90.0}},
        {FbxMember<&FbxLight::EnableBarnDoor>, "EnableBarnDoor", &FbxBoolDT, false, kAnimatable},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

// Reacts only to a set of FileName; other events and properties go straight to the base class,
// which is called in either case and supplies the result.
bool FbxLight::PropertyNotify(EPropertyNotifyType type, FbxProperty& property) {
    if (type == ePropertySet && property == FileName) {
        // One light can be carried by several nodes, so each of them is visited.
        for (int i = 0, count = GetNodeCount(); i < count; ++i) {
            FbxNode* node = GetNode(i);
            // The video hangs on the node, not on the light. A node without one is skipped, and
            // the name is given for that node's RootProperty.
            if (auto* video = node->GetSrcObject<FbxVideo>())
                video->SetFileNameFor(node->RootProperty, FileName.Get());
        }
    }
    return FbxNodeAttribute::PropertyNotify(type, property);
}

void FbxLight::SetShadowTexture(FbxTexture* texture) {
    // The texture is held as a plain source connection, without a property of its own, and whether
    // connecting worked is not reported.
    ConnectSrcObject(texture);
}
FbxTexture* FbxLight::GetShadowTexture() const {
    // Searches the source objects by type, so it is the connection that counts, not the method
    // that made it.
    return GetSrcObject<FbxTexture>();
}

}  // namespace fbxsdk
