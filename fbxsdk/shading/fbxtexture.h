// What all textures have in common: what they are used for, how they lie on the surface, wrapping, blending,
// alpha and cropping. Files know the three derived classes. The mapping lives in a field and in the property
// "CurrentMappingType"; whichever is set, the other follows. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxvector2.h"
#include "fbxsdk/base/fbxvectortemplate.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"
#include "fbxsdk/shading/fbxlivingobjects.h"

namespace fbxsdk {

class FBX_SHARED FbxTexture : public FbxObject {
    FBX_OBJECT(FbxTexture, FbxObject);

public:
    enum ETextureUse : int {
        eStandard = 0,
        eShadowMap = 1,
        eLightMap = 2,
        eSphericalReflexionMap = 3,
        eSphereReflexionMap = 4,
        eBumpNormalMap = 5
    };
    enum EMappingType : int {
        eNull = 0,
        ePlanar = 1,
        eSpherical = 2,
        eCylindrical = 3,
        eBox = 4,
        eFace = 5,
        eUV = 6,
        eEnvironment = 7
    };
    // The axis of a planar projection.
    enum EPlanarMappingNormal : int { ePlanarNormalX = 0, ePlanarNormalY = 1, ePlanarNormalZ = 2 };
    enum EAlphaSource : int { eNone = 0, eRGBIntensity = 1, eBlack = 2 };
    enum EWrapMode : int { eRepeat = 0, eClamp = 1 };
    enum EBlendMode : int { eTranslucent = 0, eAdditive = 1, eModulate = 2, eModulate2 = 3 };
    // The use as its property stores it.
    enum ETextureUse6 : int {
        eUseColor = 0,
        eUseSphericalReflection = 1,
        eUseSphere = 2,
        eUseShadow = 3,
        eUseLight = 4,
        eUseBump = 5
    };
    // The mapping as its property stores it.
    enum EUnifiedMappingType : int {
        eStoredUV = 0,
        eStoredPlanarZ = 1,
        eStoredPlanarX = 2,
        eStoredPlanarY = 3,
        eStoredSpherical = 4,
        eStoredCylindrical = 5,
        eStoredEnvironment = 6,
        eStoredProjection = 7,
        eStoredBox = 8,
        eStoredFace = 9,
        eStoredNone = 10
    };

    FbxPropertyT<ETextureUse6> TextureTypeUse;
    FbxPropertyT<double> Alpha;
    FbxPropertyT<EUnifiedMappingType> CurrentMappingType;
    FbxPropertyT<EWrapMode> WrapModeU;
    FbxPropertyT<EWrapMode> WrapModeV;
    FbxPropertyT<bool> UVSwap;
    FbxPropertyT<bool> PremultiplyAlpha;
    FbxPropertyT<FbxDouble3> Translation;
    FbxPropertyT<FbxDouble3> Rotation;
    FbxPropertyT<FbxDouble3> Scaling;
    FbxPropertyT<FbxDouble3> RotationPivot;
    FbxPropertyT<FbxDouble3> ScalingPivot;
    FbxPropertyT<EBlendMode> CurrentTextureBlendMode;
    FbxPropertyT<FbxString> UVSet;

    // Gives everything that isn't a property its initial value.
    virtual void Reset();

    // Each setter answers like FbxProperty::Set; that of the wrap modes answers for V.
    bool SetSwapUV(bool swap);
    bool GetSwapUV() const;
    bool SetPremultiplyAlpha(bool premultiply);
    bool GetPremultiplyAlpha() const;
    bool SetTextureUse(ETextureUse use);
    ETextureUse GetTextureUse() const;
    bool SetWrapMode(EWrapMode u, EWrapMode v);
    EWrapMode GetWrapModeU() const;
    EWrapMode GetWrapModeV() const;
    bool SetBlendMode(EBlendMode mode);
    EBlendMode GetBlendMode() const;
    bool SetDefaultAlpha(double alpha);
    double GetDefaultAlpha() const;

    bool SetMappingType(EMappingType mapping);
    EMappingType GetMappingType() const { return mMappingType; }
    void SetPlanarMappingNormal(EPlanarMappingNormal normal);
    EPlanarMappingNormal GetPlanarMappingNormal() const { return mPlanarMappingNormal; }

    bool SetTranslation(double u, double v);
    double GetTranslationU() const;
    double GetTranslationV() const;
    bool SetRotation(double u, double v, double w = 0.0);
    double GetRotationU() const;
    double GetRotationV() const;
    double GetRotationW() const;
    bool SetScale(double u, double v);
    double GetScaleU() const;
    double GetScaleV() const;
    // Fill and return the vector, with 1 as the fourth component.
    FbxVector4& GetDefaultT(FbxVector4& translation) const;
    FbxVector4& GetDefaultR(FbxVector4& rotation) const;
    FbxVector4& GetDefaultS(FbxVector4& scaling) const;

    // A placement of its own beside the properties.
    void SetUVTranslation(const FbxVector2& translation) { mUVTranslation = translation; }
    const FbxVector2& GetUVTranslation() const { return mUVTranslation; }
    void SetUVScaling(const FbxVector2& scaling) { mUVScaling = scaling; }
    const FbxVector2& GetUVScaling() const { return mUVScaling; }

    void SetAlphaSource(EAlphaSource source) { mAlphaSource = source; }
    EAlphaSource GetAlphaSource() const { return mAlphaSource; }
    // In pixels from each side.
    void SetCropping(int left, int top, int right, int bottom);
    int GetCroppingLeft() const { return mCroppingLeft; }
    int GetCroppingTop() const { return mCroppingTop; }
    int GetCroppingRight() const { return mCroppingRight; }
    int GetCroppingBottom() const { return mCroppingBottom; }

    FbxString GetTextureType() const { return "TextureVideoClip"; }

    // Whether both would look alike: "Brick" and "Brick 2" count as one name. Wrapping, blending, pivots and
    // the UV set take no part.
    bool operator==(const FbxTexture& other) const;
    bool operator!=(const FbxTexture& other) const { return !(*this == other); }

    // Copies all but the cropping.
    FbxObject& Copy(const FbxObject& other) override;
    bool PropertyNotify(EPropertyNotifyType type, FbxProperty& property) override;

    // Whether a texture still lies at that address.
    static bool IsAlive(const void* texture) { return FbxLivingObjects<FbxTexture>::Has(texture); }

protected:
    void ConstructProperties(bool forceSet) override;

private:
    bool StoreMapping();

    const FbxLivingObjects<FbxTexture> mLiving{this};
    int mCroppingLeft = 0;
    int mCroppingRight = 0;
    int mCroppingTop = 0;
    int mCroppingBottom = 0;
    EAlphaSource mAlphaSource = eNone;
    EMappingType mMappingType = eUV;
    EPlanarMappingNormal mPlanarMappingNormal = ePlanarNormalX;
    FbxVector2 mUVScaling{1.0, 1.0};
    FbxVector2 mUVTranslation{0.0, 0.0};
};

}  // namespace fbxsdk
