// Turns the textures of old files into those of materials. Old files keep them in the layers of geometries,
// beside the materials; here a texture drives a channel of a material.
//
// Each combination of a material and textures that the polygons of a mesh have becomes a copy of that
// material, with the textures connected; several textures on one channel become a layered one. A surface is
// treated like a single polygon. Equal combinations of a scene share their copies. The copies take the place
// of the nodes' materials. One thread at a time.
#pragma once

#include <compare>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxLayeredTexture;

class FbxMaterialConverter {
public:
    // Converts all nodes and destroys the materials that lost their last one. False when a geometry kept its
    // layers, or a node its materials, because their indices and modes don't fit.
    bool ConnectTexturesToMaterials(FbxScene& scene);
    // Converts the geometries of a node in a scene, for all nodes that share them.
    bool ConnectTexturesToMaterials(FbxNode* node);

private:
    // What a layered texture is made of.
    struct Input {
        FbxTexture* mTexture;
        int mBlendMode;
        double mAlpha;
        auto operator<=>(const Input&) const = default;
    };
    struct ChannelTexture {
        int mChannel;  // from 0
        FbxTexture* mTexture;
        auto operator<=>(const ChannelTexture&) const = default;
    };
    // What some polygons of a mesh have: a material of their node, by index, and textures.
    struct LayerConfig {
        int mMaterialIndex;
        std::vector<ChannelTexture> mTextures;
        auto operator<=>(const LayerConfig&) const = default;
    };
    // Where the polygons find their textures.
    class LayerTextures;

    bool ConvertGeometry(FbxScene& scene, FbxGeometry& geometry);
    std::vector<LayerConfig> GatherConfigs(FbxScene& scene, FbxGeometry& geometry,
                                           const LayerTextures& textures, int slotCount,
                                           const std::vector<FbxNode*>& nodes);
    bool ReplaceMaterials(FbxScene& scene, FbxNode& node, const std::vector<LayerConfig>& configs);
    FbxSurfaceMaterial* GetMaterial(FbxScene& scene, FbxSurfaceMaterial& original, const LayerConfig& config);
    FbxTexture* GetTextureWithUVSet(FbxScene& scene, FbxTexture& texture, const std::string& uvSet);
    FbxTexture* GetLayeredTexture(FbxScene& scene, const std::vector<Input>& inputs, int& number);

    std::map<std::pair<FbxSurfaceMaterial*, LayerConfig>, FbxSurfaceMaterial*> mMaterials;
    std::map<std::vector<Input>, FbxLayeredTexture*> mLayeredTextures;
    // A texture names one UV set: what meshes with several sets use has a copy for each further set.
    std::map<const FbxTexture*, std::map<std::string, FbxTexture*>> mUVSetTextures;
    // A small file can name huge numbers of combinations. So there is a limit to what new materials take in
    // memory, and to the textures that combinations have beyond the usual number. Past it, polygons share the
    // first combination with their material. Copies of textures have a limit, too.
    static constexpr std::int64_t kMostNewMemory = 1 << 30;
    static constexpr int kUsualTextures = 20;
    static constexpr int kMostMoreTextures = 100'000;
    static constexpr int kMostCopies = 20'000;
    std::int64_t mMemoryLeft = kMostNewMemory;
    int mTexturesLeft = kMostMoreTextures;
    int mCopiesLeft = kMostCopies;
    // Materials that nodes had before.
    std::vector<FbxSurfaceMaterial*> mReplaced;
};

}  // namespace fbxsdk
