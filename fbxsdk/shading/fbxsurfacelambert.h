// A matt surface: emissive, ambient and diffuse colour, bump and normal map, transparency and displacement.
// Each colour has a factor. One thread at a time.
#pragma once

#include "fbxsdk/shading/fbxsurfacematerial.h"

namespace fbxsdk {

// The constants are what the table in ConstructProperties reads, so a change to one changes what
// new materials start with. The properties are tied to their names there, and those can differ
// from the members: Emissive is stored as "EmissiveColor".
class FbxSurfaceLambert : public FbxSurfaceMaterial {
    FBX_OBJECT(FbxSurfaceLambert, FbxSurfaceMaterial);

public:
    static constexpr FbxDouble3 sEmissiveDefault{0.0, 0.0, 0.0};
    // Factors start at 1, so that a colour counts in full: diffuse begins at 0.8 times 1.
    static constexpr double sEmissiveFactorDefault = 1.0;
    static constexpr FbxDouble3 sAmbientDefault{0.2, 0.2, 0.2};
    static constexpr double sAmbientFactorDefault = 1.0;
    static constexpr FbxDouble3 sDiffuseDefault{0.8, 0.8, 0.8};
    static constexpr double sDiffuseFactorDefault = 1.0;
    static constexpr FbxDouble3 sBumpDefault{0.0, 0.0, 0.0};
    static constexpr FbxDouble3 sNormalMapDefault{0.0, 0.0, 0.0};
    static constexpr double sBumpFactorDefault = 1.0;
    static constexpr FbxDouble3 sTransparentDefault{0.0, 0.0, 0.0};
    // The one factor that starts at 0: a new material is opaque.
    static constexpr double sTransparencyFactorDefault = 0.0;
    static constexpr FbxDouble3 sDisplacementDefault{0.0, 0.0, 0.0};
    static constexpr double sDisplacementFactorDefault = 1.0;
    static constexpr FbxDouble3 sVectorDisplacementDefault{0.0, 0.0, 0.0};
    static constexpr double sVectorDisplacementFactorDefault = 1.0;

    FbxPropertyT<FbxDouble3> Emissive;
    FbxPropertyT<double> EmissiveFactor;
    FbxPropertyT<FbxDouble3> Ambient;
    FbxPropertyT<double> AmbientFactor;
    FbxPropertyT<FbxDouble3> Diffuse;
    FbxPropertyT<double> DiffuseFactor;
    // The order here needn't match the table, where bump comes before the normal map, because each
    // row names its member.
    FbxPropertyT<FbxDouble3> NormalMap;
    FbxPropertyT<FbxDouble3> Bump;
    FbxPropertyT<double> BumpFactor;
    FbxPropertyT<FbxDouble3> TransparentColor;
    FbxPropertyT<double> TransparencyFactor;
    FbxPropertyT<FbxDouble3> DisplacementColor;
    FbxPropertyT<double> DisplacementFactor;
    FbxPropertyT<FbxDouble3> VectorDisplacementColor;
    FbxPropertyT<double> VectorDisplacementFactor;

    // Gives the shading model its name again.
    void Init();

protected:
    // Derived materials call this before they add their own rows.
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
