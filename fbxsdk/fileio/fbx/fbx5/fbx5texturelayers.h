// The diffuse textures of a geometry as FBX 5 files hold them: layer by layer, with indices into the list of
// all textures of the geometry, which has each in the order of the layers.
//
// Scenes have textures in the layers of a geometry, as old files do, or on the materials; both become layers
// here. This refers to the scene, which must stay as it is.
#pragma once

#include <span>
#include <vector>

#include "fbxsdk/geometry/fbxgeometry.h"

namespace fbxsdk {

class FbxFileTexture;

// What a code of "TextureMode" or "UVMode" says.
struct Fbx5LayerMode {
    int mCode;
    FbxLayerElement::EMappingMode mMapping;
    FbxLayerElement::EReferenceMode mReference;

    bool IsForMeshes() const {
        return mMapping == FbxLayerElement::eByPolygon || mMapping == FbxLayerElement::eByPolygonVertex;
    }
};

inline constexpr Fbx5LayerMode kFbx5TextureModes[] = {
    {0, FbxLayerElement::eNone, FbxLayerElement::eIndexToDirect},
    {2, FbxLayerElement::eAllSame, FbxLayerElement::eIndexToDirect},
    {6, FbxLayerElement::eByPolygon, FbxLayerElement::eIndexToDirect},
};

inline constexpr Fbx5LayerMode kFbx5UVModes[] = {
    {3, FbxLayerElement::eByControlPoint, FbxLayerElement::eDirect},
    {4, FbxLayerElement::eByControlPoint, FbxLayerElement::eIndexToDirect},
    {7, FbxLayerElement::eByPolygonVertex, FbxLayerElement::eDirect},
    {8, FbxLayerElement::eByPolygonVertex, FbxLayerElement::eIndexToDirect},
};

// The first of a geometry's elements of a kind that says what it is for. Those of the lower layers may be
// empty: a program that adds an element gets one in each of them.
template <class T>
const T* FindMappedElement(const FbxGeometry& geometry, FbxLayerElement::EType type) {
    const T* first = nullptr;
    for (int i = 0, count = geometry.GetLayerCount(); i < count; ++i) {
        const auto* element = static_cast<const T*>(geometry.GetLayer(i)->GetLayerElementOfType(type));
        if (element && element->GetMappingMode() != FbxLayerElement::eNone) return element;
        if (!first) first = element;
    }
    return first;
}

class Fbx5TextureLayers {
public:
    struct Layer {
        FbxLayerElement::EMappingMode mMapping = FbxLayerElement::eNone;
        int mBlendMode = FbxLayerElementTexture::eTranslucent;
        // For each polygon, or for all of the geometry, the texture's place in the list; -1 for none.
        std::vector<int> mIds;
        // Those that the textures use; null without any.
        const FbxLayerElementUV* mUVs = nullptr;
    };

    // The materials are those of the node.
    Fbx5TextureLayers(const FbxGeometry& geometry, const FbxNode& node);

    const std::vector<FbxFileTexture*>& GetTextures() const { return mTextures; }
    const std::vector<Layer>& GetLayers() const { return mLayers; }

private:
    void Add(Layer layer);
    void AddElement(const FbxLayerElementTexture& element, const FbxLayerElementUV* uvs);
    void AddMaterialTextures(const FbxGeometry& geometry, const FbxNode& node);

    std::vector<FbxFileTexture*> mTextures;
    std::vector<Layer> mLayers;
};

}  // namespace fbxsdk
