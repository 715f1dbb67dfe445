// The attribute that makes a node a light. Nothing but properties, the inherited colour among them, which is
// white and animatable here. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"

namespace fbxsdk {

class FbxLight : public FbxNodeAttribute {
    FBX_OBJECT(FbxLight, FbxNodeAttribute);

public:
    enum EType : int { ePoint = 0, eInfinite = 1, eSpot = 2, eArea = 3, eVolume = 4 };
    enum EDecayType : int { eNone = 0, eLinear = 1, eQuadratic = 2, eCubic = 3 };
    enum EAreaLightShape : int { eRectangle = 0, eSphere = 1 };

    FbxStringList GetTypeFlags() const override { return {"Light"}; }
    FbxNodeAttribute::EType GetAttributeType() const override { return eLight; }

    // The texture is connected to the light itself. A second one doesn't replace the first.
    void SetShadowTexture(FbxTexture* texture);
    // The first texture, or null.
    FbxTexture* GetShadowTexture() const;

    FbxPropertyT<EType> LightType;
    FbxPropertyT<bool> CastLightOnObject;
    FbxPropertyT<bool> DrawVolumetricLight;
    FbxPropertyT<bool> DrawGroundProjection;
    FbxPropertyT<bool> DrawFrontFacingVolumetricLight;
    FbxPropertyT<double> Intensity;
    FbxPropertyT<double> InnerAngle;
    FbxPropertyT<double> OuterAngle;
    FbxPropertyT<double> Fog;
    FbxPropertyT<EDecayType> DecayType;
    FbxPropertyT<double> DecayStart;
    FbxPropertyT<FbxString> FileName;
    FbxPropertyT<bool> EnableNearAttenuation;
    FbxPropertyT<double> NearAttenuationStart;
    FbxPropertyT<double> NearAttenuationEnd;
    FbxPropertyT<bool> EnableFarAttenuation;
    FbxPropertyT<double> FarAttenuationStart;
    FbxPropertyT<double> FarAttenuationEnd;
    FbxPropertyT<bool> CastShadows;
    FbxPropertyT<FbxDouble3> ShadowColor;
    FbxPropertyT<EAreaLightShape> AreaLightShape;
    FbxPropertyT<float> LeftBarnDoor;
    FbxPropertyT<float> RightBarnDoor;
    FbxPropertyT<float> TopBarnDoor;
    FbxPropertyT<float> BottomBarnDoor;
    FbxPropertyT<bool> EnableBarnDoor;

    // Tells the video of its node a new file name.
    bool PropertyNotify(EPropertyNotifyType type, FbxProperty& property) override;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
