// What FBX 5 files call the channels of a material and the settings of a texture, and what they keep of the
// pictures that lights project: the reader and the writer share it.
#pragma once

#include <array>
#include <iterator>

#include "fbxsdk/fileio/fbx/fbx7shading.h"
#include "fbxsdk/nodes/fbxlight.h"

namespace fbxsdk {

// The record of a material's channel.
inline const char* Fbx5ChannelRecord(const Fbx7OlderChannel& channel) {
    return channel.mForm == Fbx7OlderChannel::eOpacity ? "Alpha" : channel.mOlderName;
}

// The values of these records, in the order of the channels: a number is the first component.
std::array<FbxDouble3, std::size(kFbx7OlderChannels)> ExtractMaterialValues(
    const FbxSurfaceMaterial& material);

inline constexpr Fbx7Token kFbx5MappingTypes[] = {
    {FbxTexture::eNull, "None"},
    {FbxTexture::ePlanar, "Planar"},
    {FbxTexture::eSpherical, "Spherical"},
    {FbxTexture::eCylindrical, "Cylindrical"},
    {FbxTexture::eBox, "Box"},
    {FbxTexture::eFace, "Face"},
    {FbxTexture::eUV, "UV"},
    {FbxTexture::eEnvironment, "Environment"},
};
inline constexpr Fbx7Token kFbx5PlanarNormals[] = {
    {FbxTexture::ePlanarNormalX, "X"}, {FbxTexture::ePlanarNormalY, "Y"}, {FbxTexture::ePlanarNormalZ, "Z"}};
inline constexpr Fbx7Token kFbx5TextureUses[] = {
    {FbxTexture::eStandard, "Standard"},
    {FbxTexture::eShadowMap, "ShadowMap"},
    {FbxTexture::eLightMap, "LightMap"},
    {FbxTexture::eSphericalReflexionMap, "SphericalReflexionMap"},
    {FbxTexture::eSphereReflexionMap, "SphereReflexionMap"},
    {FbxTexture::eBumpNormalMap, "BumpNormalMap"},
};

// A picture that lights project.
struct FbxGobo {
    FbxString mFileName;
    bool mDrawsGroundProjection = false;
    bool mDrawsVolumetricLight = false;
    bool mDrawsFrontFacingVolumetricLight = false;

    static FbxGobo Of(const FbxLight& light) {
        return {light.FileName.Get(), light.DrawGroundProjection.Get(), light.DrawVolumetricLight.Get(),
                light.DrawFrontFacingVolumetricLight.Get()};
    }
    void GiveTo(FbxLight& light) const {
        light.FileName.Set(mFileName);
        light.DrawGroundProjection.Set(mDrawsGroundProjection);
        light.DrawVolumetricLight.Set(mDrawsVolumetricLight);
        light.DrawFrontFacingVolumetricLight.Set(mDrawsFrontFacingVolumetricLight);
    }
    bool operator==(const FbxGobo&) const = default;
};

// In the order of "DrawComponent".
inline constexpr bool FbxGobo::*kFbxGoboFlags[] = {&FbxGobo::mDrawsGroundProjection,
                                                   &FbxGobo::mDrawsVolumetricLight,
                                                   &FbxGobo::mDrawsFrontFacingVolumetricLight};

}  // namespace fbxsdk
