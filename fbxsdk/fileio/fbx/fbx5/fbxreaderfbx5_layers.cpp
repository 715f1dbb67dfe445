// The texture layers of FBX 5 geometries. The writer's side is fbxwriterfbx5_layers.cpp.
#include <algorithm>
#include <unordered_map>
#include <vector>

#include "fbxsdk/fileio/fbx/fbx5/fbx5texturelayers.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbxelementrecords.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/shading/fbxfiletexture.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;
// Textures and UVs alike go to this one channel of a layer; no other is touched here.
constexpr auto kDiffuse = Element::eTextureDiffuse;

// Null for a code that isn't known, or only for meshes when there is none.
template <std::size_t N>
const Fbx5LayerMode* FindMode(const Fbx5LayerMode (&modes)[N], int code, const FbxMesh* mesh) {
    const auto mode = std::find_if(std::begin(modes), std::end(modes),
                                   [code](const Fbx5LayerMode& mode) { return mode.mCode == code; });
    // A mode for meshes is refused without a mesh, so code that later finds `IsForMeshes` true on
    // a result may use its mesh pointer unchecked.
    return mode != std::end(modes) && (mesh || !mode->IsForMeshes()) ? mode : nullptr;
}

// Those of the layer, made when there are none.
FbxLayerElementTexture& GetTextures(FbxGeometry& geometry, int layerIndex) {
    // This makes layer 0 at most. For a higher index the caller must have created the layer
    // already, as ReadGeometryLayer does.
    if (geometry.GetLayerCount() == 0) geometry.CreateLayer();
    FbxLayer& layer = *geometry.GetLayer(layerIndex);
    if (!layer.GetTextures(kDiffuse))
        layer.SetTextures(kDiffuse, FbxLayerElementTexture::Create(&geometry, ""));
    return *layer.GetTextures(kDiffuse);
}

// Takes the textures that the indices name into the element, each once. False when one leads nowhere.
bool TakeTextures(FbxLayerElementTexture& element, const std::vector<int>& ids,
                  const std::vector<FbxFileTexture*>& textures) {
    // From an id to its place in the direct array. Ids {2, 0, 2} put textures 2 and 0 into that
    // array and give the indices {0, 1, 0}. The places count from 0, so the direct array must be
    // empty at the start.
    std::unordered_map<std::size_t, int> places;
    const std::span<int> indices = element.GetIndexArray().Allocate(static_cast<int>(ids.size()));
    bool isSound = true;
    for (std::size_t i = 0; i < indices.size(); ++i) {
        // A negative id becomes a huge number here, so the one comparison below catches it too.
        const std::size_t id = static_cast<std::size_t>(ids[i]);
        // An id that leads nowhere keeps this -1, so the indices after it still belong to the
        // right polygons.
        indices[i] = -1;
        if (id >= textures.size()) {
            isSound = false;
            continue;
        }
        const auto [place, isNew] = places.emplace(id, static_cast<int>(places.size()));
        if (isNew) element.GetDirectArray().Add(textures[id]);
        indices[i] = place->second;
    }
    return isSound;
}

// Cuts the indices to as many as there are components. False when one leads nowhere: it becomes 0.
bool CheckUVIndices(FbxLayerElementUV& element, int componentCount) {
    // The values are copied because SetValues below writes to the array that this span looks into.
    const std::span<const int> before = element.GetIndexArray().Values();
    std::vector<int> indices(before.begin(), before.end());
    // The smaller of the two counts is taken, so a list that is too short isn't filled up.
    indices.resize(std::min(indices.size(), static_cast<std::size_t>(componentCount)));
    const std::size_t count = static_cast<std::size_t>(element.GetDirectArray().StoredCount());
    const auto isBad = [count](int index) { return static_cast<std::size_t>(index) >= count; };
    // This has to come before the replacement, which removes what it looks for.
    const bool isSound = std::none_of(indices.begin(), indices.end(), isBad);
    std::replace_if(indices.begin(), indices.end(), isBad, 0);
    element.GetIndexArray().SetValues(indices);
    return isSound;
}

}  // namespace

bool FbxReaderFbx5_Impl::ReadGeometryLayer(FbxGeometry& geometry) {
    // Without layer records, a mesh gets the model's textures in layer 0, in the order in which
    // they were read. Other geometries are left as they are.
    if (mContainer->FieldGetInstanceCount("GeometryLayer") == 0) {
        if (geometry.GetAttributeType() != FbxNodeAttribute::eMesh) return true;
        if (mTextures.empty()) return true;
        const auto textures =
            GetTextures(geometry, 0).GetDirectArray().Allocate(static_cast<int>(mTextures.size()));
        std::copy(mTextures.begin(), mTextures.end(), textures.begin());
        return true;
    }
    bool isSound = true;
    InRecords(*mContainer, "GeometryLayer", [&] {
        InBlock(*mContainer, [&] {
            // Every info block gets a new layer. The read stands before `&& isSound`, because the
            // other way round one bad layer would keep all later ones from being read.
            InBlock(*mContainer, "LayerTextureInfo",
                    [&] { isSound = ReadGeometryTextureLayer(geometry, geometry.CreateLayer()) && isSound; });
        });
    });
    return isSound;
}

bool FbxReaderFbx5_Impl::ReadGeometryTextureLayer(FbxGeometry& geometry, int layerIndex) {
    FbxLayer& layer = *geometry.GetLayer(layerIndex);
    // Null for surfaces. FindMode gets it, and so turns down the modes that need polygons.
    const FbxMesh* mesh = geometry.Is<FbxMesh>() ? static_cast<const FbxMesh*>(&geometry) : nullptr;
    FbxLayerElementTexture& textures = GetTextures(geometry, layerIndex);
    // This mapping stays when the code isn't known; the function then returns false but still
    // reads the rest.
    textures.SetMappingMode(Element::eNone);
    textures.SetReferenceMode(Element::eIndexToDirect);
    const Fbx5LayerMode* textureMode =
        FindMode(kFbx5TextureModes, mContainer->FieldReadI("TextureMode"), mesh);
    if (textureMode) textures.SetMappingMode(textureMode->mMapping);
    textures.SetBlendMode(static_cast<FbxLayerElementTexture::EBlendMode>(
        mContainer->FieldReadI("TextureBlendMode", FbxLayerElementTexture::eModulate)));
    bool isSound = textureMode;
    std::vector<int> ids;
    const bool isByPolygon = textures.GetMappingMode() == Element::eByPolygon;
    InRecord(*mContainer, "TextureId", [&] {
        // One id for each polygon, or a single one for the whole geometry. The mesh is there as
        // long as the table marks its by-polygon mode as one for meshes, since FindMode gives no
        // such mode to a surface.
        const int count = isByPolygon ? mesh->GetPolygonCount() : 1;
        ids.resize(static_cast<std::size_t>(std::min(mContainer->FieldReadGetNumberCount<int>(), count)));
        // After a failed read no ids are left, so half-read numbers never serve as indices.
        if (!ids.empty() && !mContainer->FieldReadNumbers(ids.data(), static_cast<int>(ids.size())))
            ids.clear();
    });
    // TakeTextures stands first so that it runs even when the mode wasn't known.
    isSound = TakeTextures(textures, ids, mTextures) && isSound;

    const int uvCode = mContainer->FieldReadI("UVMode");
    // With code 0 the layer gets no UV element at all, and the result depends on the textures
    // alone.
    if (uvCode == 0) return isSound;
    auto* uvs = FbxLayerElementUV::Create(&geometry, "");
    // The element is on the layer before its mode is checked, so with an unknown code an empty one
    // stays there.
    layer.SetUVs(uvs, kDiffuse);
    const Fbx5LayerMode* uvMode = FindMode(kFbx5UVModes, uvCode, mesh);
    if (!uvMode) return false;
    uvs->SetMappingMode(uvMode->mMapping);
    uvs->SetReferenceMode(uvMode->mReference);
    ReadValues<FbxVector2, double>(*mContainer, "UV", uvs->GetDirectArray(), 2);
    // Direct UVs are used in their own order and need no indices.
    if (uvMode->mReference == Element::eDirect) return isSound;
    ReadIndices(*mContainer, "UVId", uvs->GetIndexArray());
    // Modes for meshes count polygon corners, the others control points. A quad and a triangle
    // that share an edge have 7 corners but 5 points.
    const int componentCount =
        uvMode->IsForMeshes() ? mesh->GetPolygonVertexCount() : geometry.GetControlPointsCount();
    return CheckUVIndices(*uvs, componentCount) && isSound;
}

void FbxReaderFbx5_Impl::CorrectTextureLayers(FbxMesh& mesh) {
    // The mesh must have a layer 0 by now, and `mTextures` must still be the list of the same
    // model.
    FbxLayerElementTexture* element = mesh.GetLayer(0)->GetTextures(kDiffuse);
    if (!element || element->GetReferenceMode() != Element::eIndexToDirect || mTextures.empty()) return;
    // TakeTextures numbers its places from 0, so an element that already has textures must not
    // reach it.
    if (element->GetDirectArray().StoredCount() > 0) return;
    // The textures of the other layers are known. What lies beyond the list is its first texture.
    const std::span<const int> indices = element->GetIndexArray().Values();
    // A copy is needed, as TakeTextures allocates the very array that the span shows.
    std::vector<int> ids(indices.begin(), indices.end());
    // Negative ids aren't changed. With three textures, {5, 1, -1} becomes {0, 1, -1}, and
    // TakeTextures then stores two textures and leaves the last index at -1.
    std::replace_if(
        ids.begin(), ids.end(), [this](int id) { return id >= static_cast<int>(mTextures.size()); }, 0);
    TakeTextures(*element, ids, mTextures);
}

void FbxReaderFbx5_Impl::GenerateParametricGeometryLayer(FbxGeometry& geometry) {
    // This adds a layer even when there are some. On a geometry without layers the new one is
    // layer 0 itself, so the next line has something to get.
    geometry.CreateLayer();
    FbxLayer& layer = *geometry.GetLayer(0);
    for (Element* element :
         {static_cast<Element*>(layer.GetMaterials()), static_cast<Element*>(layer.GetTextures(kDiffuse))}) {
        if (!element) continue;
        // The first entry of the direct array now holds for the whole surface, and indices no
        // longer count.
        element->SetMappingMode(Element::eAllSame);
        element->SetReferenceMode(Element::eDirect);
    }
}

bool FbxReaderFbx5_Impl::ReadLayerElements(FbxGeometry& geometry) {
    FbxReaderFbxBase::ReadLayerElements(geometry);
    // These files know fewer ways to blend; all others are translucent.
    for (int i = 0, count = geometry.GetLayerCount(); i < count; ++i) {
        FbxLayerElementTexture* textures = geometry.GetLayer(i)->GetTextures(kDiffuse);
        // A layer without textures gets a mode that passes the test below, so the null pointer
        // isn't used there.
        const int mode = textures ? textures->GetBlendMode() : FbxLayerElementTexture::eTranslucent;
        if (mode > FbxLayerElementTexture::eOver && mode != FbxLayerElementTexture::eMaxBlend)
            textures->SetBlendMode(FbxLayerElementTexture::eTranslucent);
    }
    return true;
}

}  // namespace fbxsdk
