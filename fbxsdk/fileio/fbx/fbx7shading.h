// What materials and textures look like in FBX 7 files, in tables that the writer and the reader share.
#pragma once

#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "fbxsdk/shading/fbxtexture.h"

namespace fbxsdk {

// A channel of a material in its older form: one value in place of a value and a factor. Files carry it
// beside the newer one, and in early ones it is the one that counts.
struct Fbx7OlderChannel {
    enum EForm {
        eColor,        // the colour times the factor
        eNumber,       // the number itself
        eOpacity,      // what the transparency leaves
        eReflectivity  // the strength of the reflection
    };

    const char* mOlderName;
    const char* mName;
    const char* mFactor;  // null without one
    EForm mForm;
    bool mNeedsPhong;

    // Whether the older form has no colour beside its strength.
    constexpr bool HasStrengthAlone() const { return mForm == eOpacity || mForm == eReflectivity; }
};

// The last version of the record in which the older form counts.
inline constexpr int kFbx7OlderMaterialVersion = 101;

inline constexpr Fbx7OlderChannel kFbx7OlderChannels[] = {
    {"Emissive", FbxSurfaceMaterial::sEmissive, FbxSurfaceMaterial::sEmissiveFactor, Fbx7OlderChannel::eColor,
     false},
    {"Ambient", FbxSurfaceMaterial::sAmbient, FbxSurfaceMaterial::sAmbientFactor, Fbx7OlderChannel::eColor,
     false},
    {"Diffuse", FbxSurfaceMaterial::sDiffuse, FbxSurfaceMaterial::sDiffuseFactor, Fbx7OlderChannel::eColor,
     false},
    {"Specular", FbxSurfaceMaterial::sSpecular, FbxSurfaceMaterial::sSpecularFactor, Fbx7OlderChannel::eColor,
     true},
    {"Shininess", FbxSurfaceMaterial::sShininess, nullptr, Fbx7OlderChannel::eNumber, true},
    {"Opacity", FbxSurfaceMaterial::sTransparentColor, FbxSurfaceMaterial::sTransparencyFactor,
     Fbx7OlderChannel::eOpacity, false},
    {"Reflectivity", FbxSurfaceMaterial::sReflection, FbxSurfaceMaterial::sReflectionFactor,
     Fbx7OlderChannel::eReflectivity, true},
};

// Materials of all classes have one kind of record: the shading model in it stands for the class. Invalid for
// a model that is no class's own.
inline FbxClassId Fbx7ClassOfShadingModel(const FbxString& model) {
    if (model.CompareNoCase("Phong") == 0 || model.CompareNoCase("Blinn") == 0)
        return FbxSurfacePhong::ClassId;
    return model.CompareNoCase("Lambert") == 0 ? FbxSurfaceLambert::ClassId : FbxClassId();
}

inline constexpr Fbx7Token kFbx7AlphaSources[] = {{FbxTexture::eNone, "None"},
                                                  {FbxTexture::eRGBIntensity, "RGB_Intensity"},
                                                  {FbxTexture::eBlack, "Alpha_Black"}};

}  // namespace fbxsdk
