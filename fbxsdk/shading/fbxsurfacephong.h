// A shiny surface: what the matt one has, with specular colour, shininess and reflection. One thread at a
// time.
#pragma once

#include "fbxsdk/shading/fbxsurfacelambert.h"

namespace fbxsdk {

class FbxSurfacePhong : public FbxSurfaceLambert {
    FBX_OBJECT(FbxSurfacePhong, FbxSurfaceLambert);

public:
    static constexpr FbxDouble3 sSpecularDefault{0.2, 0.2, 0.2};
    static constexpr double sSpecularFactorDefault = 1.0;
    static constexpr double sShininessDefault = 20.0;
    static constexpr FbxDouble3 sReflectionDefault{0.0, 0.0, 0.0};
    static constexpr double sReflectionFactorDefault = 1.0;

    FbxPropertyT<FbxDouble3> Specular;
    FbxPropertyT<double> SpecularFactor;
    FbxPropertyT<double> Shininess;
    FbxPropertyT<FbxDouble3> Reflection;
    FbxPropertyT<double> ReflectionFactor;

    // Gives the shading model its name again.
    void Init();

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
