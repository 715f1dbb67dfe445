// How a surface reflects light: the base of all materials, which knows only the name of its shading model. A
// node uses the materials that are connected to it, and a texture drives a channel when it is connected to
// the channel's property. Channels are found by the names below, which files store too. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxcolor.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"
#include "fbxsdk/shading/fbxlivingobjects.h"

namespace fbxsdk {

class FBX_SHARED FbxSurfaceMaterial : public FbxObject {
    FBX_OBJECT(FbxSurfaceMaterial, FbxObject);

public:
    static constexpr const char* sShadingModel = "ShadingModel";
    static constexpr const char* sMultiLayer = "MultiLayer";
    static constexpr const char* sEmissive = "EmissiveColor";
    static constexpr const char* sEmissiveFactor = "EmissiveFactor";
    static constexpr const char* sAmbient = "AmbientColor";
    static constexpr const char* sAmbientFactor = "AmbientFactor";
    static constexpr const char* sDiffuse = "DiffuseColor";
    static constexpr const char* sDiffuseFactor = "DiffuseFactor";
    static constexpr const char* sSpecular = "SpecularColor";
    static constexpr const char* sSpecularFactor = "SpecularFactor";
    static constexpr const char* sShininess = "ShininessExponent";
    static constexpr const char* sBump = "Bump";
    static constexpr const char* sNormalMap = "NormalMap";
    static constexpr const char* sBumpFactor = "BumpFactor";
    static constexpr const char* sTransparentColor = "TransparentColor";
    static constexpr const char* sTransparencyFactor = "TransparencyFactor";
    static constexpr const char* sReflection = "ReflectionColor";
    static constexpr const char* sReflectionFactor = "ReflectionFactor";
    static constexpr const char* sDisplacementColor = "DisplacementColor";
    static constexpr const char* sDisplacementFactor = "DisplacementFactor";
    static constexpr const char* sVectorDisplacementColor = "VectorDisplacementColor";
    static constexpr const char* sVectorDisplacementFactor = "VectorDisplacementFactor";

    static constexpr bool sMultiLayerDefault = false;
    static constexpr const char* sShadingModelDefault = "Unknown";

    // Decides the class when a file is loaded: a "Lambert" comes back as an FbxSurfaceLambert, whatever it
    // was, and a model that isn't known as this class.
    FbxPropertyT<FbxString> ShadingModel;
    FbxPropertyT<bool> MultiLayer;

    // Colours and numbers of any property of any object, converted to its type. Alpha takes no part. The
    // getters always answer true: for a missing property the colour becomes black, and the number stays.
    bool SetColorParameter(FbxProperty property, const FbxColor& color);
    bool GetColorParameter(FbxProperty property, FbxColor& color) const;
    bool SetDoubleParameter(FbxProperty property, double value);
    bool GetDoubleParameter(FbxProperty property, double& value) const;

    // Whether a material still lies at that address.
    static bool IsAlive(const void* material) { return FbxLivingObjects<FbxSurfaceMaterial>::Has(material); }

protected:
    void ConstructProperties(bool forceSet) override;

private:
    const FbxLivingObjects<FbxSurfaceMaterial> mLiving{this};
};

}  // namespace fbxsdk
