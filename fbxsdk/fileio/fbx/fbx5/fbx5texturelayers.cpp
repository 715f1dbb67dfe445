/*
 * Collects the diffuse textures of a geometry as layers, each with a mapping, a blend mode, a UV
 * element and ids that are places in the shared list mTextures; -1 stands for no texture. Texture
 * elements of the geometry come first, and the node's materials are used only if there is no such
 * element. For materials, the inputs are gathered per material, split by depth and UV element, and
 * then spread over the polygons through the material indices. Ids stay valid only as long as
 * mTextures keeps its order.
 */
#include "fbxsdk/fileio/fbx/fbx5/fbx5texturelayers.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;
constexpr auto kDiffuse = Element::eTextureDiffuse;

// A texture of a material with what lies above it.
struct Input {
    FbxFileTexture* mTexture;
    // A plain number, as it comes from either of two enumerations: that of texture elements or
    // that of layered textures.
    int mBlendMode;
    // Compared by address when layers are split; null if the geometry has no fitting UVs.
    const FbxLayerElementUV* mUVs;
};

// From the bottom to the top. Files hold pictures only.
std::vector<Input> GetInputs(const FbxSurfaceMaterial& material, const FbxGeometry& geometry) {
    const FbxProperty diffuse = material.RootProperty.Find(Element::sTextureChannelNames[0]);
    FbxTexture* texture = diffuse.IsValid() ? diffuse.GetSrcObject<FbxTexture>() : nullptr;
    if (!texture) return {};
    std::vector<Input> inputs;
    const auto add = [&](FbxTexture* input, int blendMode) {
        if (!input->Is<FbxFileTexture>()) return;
        // The set that the texture names; if the geometry lacks it, the first one for the diffuse
        // channel is used instead.
        const FbxLayerElementUV* uvs = geometry.GetElementUV(input->UVSet.Get());
        inputs.push_back(
            {static_cast<FbxFileTexture*>(input), blendMode, uvs ? uvs : geometry.GetElementUV(0, kDiffuse)});
    };
    // Adds a lone picture. A layered texture isn't a file texture, so this skips it and its inputs
    // follow below.
    add(texture, FbxLayerElementTexture::eTranslucent);
    if (!texture->Is<FbxLayeredTexture>()) return inputs;
    const auto& layered = static_cast<const FbxLayeredTexture&>(*texture);
    int index = 0;
    for (FbxTexture* input : layered.GetSrcObjects<FbxTexture>()) {
        FbxLayeredTexture::EBlendMode mode = FbxLayeredTexture::eNormal;
        // The index counts inputs that add leaves out as well, otherwise later pictures would get
        // the blend mode of a neighbour.
        layered.GetTextureBlendMode(index++, mode);
        add(input, mode);
    }
    return inputs;
}

// For each material of the node its inputs, when an index names it.
std::vector<std::vector<Input>> GetInputs(const FbxNode& node, const FbxGeometry& geometry,
                                          std::span<const int> indices) {
    const std::vector<FbxSurfaceMaterial*> materials = node.GetSrcObjects<FbxSurfaceMaterial>();
    std::vector<std::vector<Input>> inputs(materials.size());
    std::vector<bool> isKnown(materials.size());
    for (const int index : indices) {
        // A negative index becomes a huge number, so one comparison refuses it together with those
        // past the end.
        const std::size_t place = static_cast<std::size_t>(index);
        if (place >= materials.size() || isKnown[place]) continue;
        // Many polygons name the same material, whose inputs are gathered just once.
        isKnown[place] = true;
        inputs[place] = GetInputs(*materials[place], geometry);
    }
    return inputs;
}

// For each material the id of its texture in that place, if it has these UVs; -1 otherwise. The textures join
// the list.
std::vector<int> TakeTextures(const std::vector<std::vector<Input>>& inputs, std::size_t place,
                              const FbxLayerElementUV* uvs, std::vector<FbxFileTexture*>& textures,
                              int& blendMode) {
    // Lives for one call: materials that share a texture share its id within a layer, but another
    // layer lists the texture again. With 3 textures listed, materials using p, p and q get the
    // ids 3, 3 and 4.
    std::unordered_map<const FbxFileTexture*, int> known;
    std::vector<int> ids;
    for (const std::vector<Input>& ofMaterial : inputs) {
        // Added before any check, so that ids stay in step with the materials.
        ids.push_back(-1);
        if (place >= ofMaterial.size() || ofMaterial[place].mUVs != uvs) continue;
        const Input& input = ofMaterial[place];
        const auto [entry, isNew] = known.emplace(input.mTexture, static_cast<int>(textures.size()));
        ids.back() = entry->second;
        if (!isNew) continue;
        textures.push_back(input.mTexture);
        // A layer has one blend mode: that of the last texture which joined the list.
        blendMode = input.mBlendMode;
    }
    return ids;
}

// The ids that the indices name; -1 for one that leads nowhere.
std::vector<int> Choose(const std::vector<int>& ids, std::span<const int> indices) {
    std::vector<int> chosen;
    chosen.reserve(indices.size());
    for (const int index : indices) {
        // With the ids 3, -1, 4 the indices 2, 0, 7 give 4, 3, -1.
        const bool isInside = static_cast<std::size_t>(index) < ids.size();
        chosen.push_back(isInside ? ids[static_cast<std::size_t>(index)] : -1);
    }
    return chosen;
}

}  // namespace

Fbx5TextureLayers::Fbx5TextureLayers(const FbxGeometry& geometry, const FbxNode& node) {
    for (int i = 0, count = geometry.GetLayerCount(); i < count; ++i) {
        const FbxLayer& layer = *geometry.GetLayer(i);
        if (const auto* textures = layer.GetTextures(kDiffuse)) AddElement(*textures, layer.GetUVs());
    }
    // An element without a single picture still makes a layer, and then the materials are not
    // consulted.
    if (mLayers.empty()) AddMaterialTextures(geometry, node);
}

void Fbx5TextureLayers::AddElement(const FbxLayerElementTexture& element, const FbxLayerElementUV* uvs) {
    // The ids of the element's textures.
    std::vector<int> ids;
    const int first = static_cast<int>(mTextures.size());
    for (FbxTexture* texture : element.GetDirectArray().Values()) {
        // The array can hold null or destroyed textures, so IsAlive has to come before the type is
        // asked for. These keep their place as -1, which the index array relies on.
        const bool isPicture = FbxTexture::IsAlive(texture) && texture->Is<FbxFileTexture>();
        ids.push_back(isPicture ? static_cast<int>(mTextures.size()) : -1);
        if (isPicture) mTextures.push_back(static_cast<FbxFileTexture*>(texture));
    }
    Layer layer{element.GetMappingMode(), element.GetBlendMode(), {}, uvs};
    // Direct elements have their ids in order already; others name them by index.
    layer.mIds = element.GetReferenceMode() == Element::eDirect
                     ? std::move(ids)
                     : Choose(ids, element.GetIndexArray().Values());
    // Readers take the first texture of a mesh for all of it.
    if (layer.mMapping == Element::eAllSame && !layer.mIds.empty() && layer.mIds[0] > first) {
        // If the element's pictures have the ids 5, 6 and 7 and the mesh uses 7, the textures at 5
        // and 7 change places and the id becomes 5. An id of -1 is never above first, so it isn't
        // swapped.
        std::swap(mTextures[static_cast<std::size_t>(first)],
                  mTextures[static_cast<std::size_t>(layer.mIds[0])]);
        layer.mIds[0] = first;
    }
    Add(std::move(layer));
}

void Fbx5TextureLayers::Add(Layer layer) {
    // Files have an empty element for textures without UVs.
    if (layer.mUVs && layer.mUVs->GetDirectArray().StoredCount() == 0) layer.mUVs = nullptr;
    mLayers.push_back(std::move(layer));
}

void Fbx5TextureLayers::AddMaterialTextures(const FbxGeometry& geometry, const FbxNode& node) {
    const auto* materials = FindMappedElement<FbxLayerElementMaterial>(geometry, Element::eMaterial);
    std::span<const int> indices;
    if (materials && materials->GetReferenceMode() != Element::eDirect)
        indices = materials->GetIndexArray().Values();
    // Without indices the last material is that of the whole geometry.
    const int last[] = {node.GetMaterialCount() - 1};
    // From here on there is at least one index. A node without materials leaves -1, which leads to
    // no material and so to no layers.
    if (indices.empty()) indices = last;
    // The data pointer tells whether the indices came from a material element; only then is
    // materials known not to be null.
    const bool isByPolygon = indices.data() != last && materials->GetMappingMode() == Element::eByPolygon &&
                             geometry.GetAttributeType() == FbxNodeAttribute::eMesh;
    // One index stands for the whole geometry.
    if (!isByPolygon) indices = indices.first(1);
    const std::vector<std::vector<Input>> inputs = GetInputs(node, geometry, indices);
    std::size_t layerCount = 0;
    for (const std::vector<Input>& ofMaterial : inputs)
        layerCount = std::max(layerCount, ofMaterial.size());
    for (std::size_t i = 0; i < layerCount; ++i) {
        // All textures of a layer have the same UVs: these are as many layers as there are sets.
        std::vector<const FbxLayerElementUV*> sets;
        for (const std::vector<Input>& ofMaterial : inputs) {
            if (i < ofMaterial.size() &&
                std::find(sets.begin(), sets.end(), ofMaterial[i].mUVs) == sets.end())
                sets.push_back(ofMaterial[i].mUVs);
        }
        // If materials A and B use one UV element at this depth and C another, two layers result;
        // polygons of C have -1 in the first, those of A and B in the second.
        for (const FbxLayerElementUV* uvs : sets) {
            Layer layer;
            layer.mMapping = isByPolygon ? Element::eByPolygon : Element::eAllSame;
            layer.mUVs = uvs;
            // TakeTextures gives an id per material and sets the blend mode; Choose turns them
            // into one per polygon, or a single one for the whole geometry.
            layer.mIds = Choose(TakeTextures(inputs, i, uvs, mTextures, layer.mBlendMode), indices);
            Add(std::move(layer));
        }
    }
}

}  // namespace fbxsdk
