// The texture layers of FBX 5 geometries. The reader's side is fbxreaderfbx5_layers.cpp.
#include <algorithm>

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbx5texturelayers.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbxgeometryrecords.h"
#include "fbxsdk/geometry/fbxmesh.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;

// Gives null for a geometry that isn't a mesh. The callers use that null to refuse the modes that
// count polygons or polygon corners.
const FbxMesh* ToMesh(const FbxGeometry& geometry) {
    return geometry.Is<FbxMesh>() ? static_cast<const FbxMesh*>(&geometry) : nullptr;
}

// Null for textures that the layout can't hold.
const Fbx5LayerMode* FindMode(const Fbx5TextureLayers::Layer& layer, const FbxMesh* mesh) {
    // The first mode with the layer's mapping decides. When its count doesn't fit, the answer is
    // null and no later entry is tried.
    for (const Fbx5LayerMode& mode : kFbx5TextureModes) {
        if (mode.mMapping != layer.mMapping) continue;
        // These modes take one id for each polygon, so a mesh of 6 polygons needs exactly 6. A
        // layer with 5 ids, or a geometry that isn't a mesh, gives null.
        if (mode.IsForMeshes())
            return mesh && layer.mIds.size() == static_cast<std::size_t>(mesh->GetPolygonCount()) ? &mode
                                                                                                  : nullptr;
        // Without a mapping any number of ids passes. The other modes take one id for the whole
        // geometry, or none.
        return mode.mMapping == Element::eNone || layer.mIds.size() <= 1 ? &mode : nullptr;
    }
    return nullptr;
}

// Null for UVs that the layout can't hold: those that don't have one for each point or corner.
const Fbx5LayerMode* FindMode(const FbxLayerElementUV& uvs, const FbxGeometry& geometry) {
    const FbxMesh* mesh = ToMesh(geometry);
    for (const Fbx5LayerMode& mode : kFbx5UVModes) {
        // Mapping and reference must both agree, since the same mapping may come with values alone
        // or with indices into them.
        if (mode.mMapping != uvs.GetMappingMode() || mode.mReference != uvs.GetReferenceMode()) continue;
        if (mode.IsForMeshes() && !mesh) return nullptr;
        // Corners are counted once for each polygon that uses them: a cube of 6 quads needs 24
        // entries by corner, but only 8 by control point.
        const int needed =
            mode.IsForMeshes() ? mesh->GetPolygonVertexCount() : geometry.GetControlPointsCount();
        // Direct UVs must have enough values themselves. With indices only these are counted, as
        // several corners may share one value.
        const int count = mode.mReference == Element::eDirect ? uvs.GetDirectArray().StoredCount()
                                                              : uvs.GetIndexArray().StoredCount();
        return count == needed ? &mode : nullptr;
    }
    return nullptr;
}

// UVs without a fitting mode leave only "UVMode" 0 behind. For the others the counts and arrays
// follow the mode in this order.
void WriteUVs(FbxIO& container, const FbxLayerElementUV& uvs, const FbxGeometry& geometry) {
    const Fbx5LayerMode* mode = FindMode(uvs, geometry);
    container.FieldWriteI("UVMode", mode ? mode->mCode : 0);
    if (!mode) return;
    FbxGeometryRecords records(container);
    const std::span<const FbxVector2> values = uvs.GetDirectArray().Values();
    container.FieldWriteI("UVCount", static_cast<int>(values.size()));
    records.WriteTuples("UV", values, 2);
    // Direct values already stand one for each point or corner, so they need no indices.
    if (mode->mReference == Element::eDirect) return;
    const int indexCount = uvs.GetIndexArray().StoredCount();
    container.FieldWriteI("UVIdCount", indexCount);
    records.WriteNumbers("UVId", GetUVIndices(uvs, indexCount));
}

}  // namespace

// The result has exactly count entries, each of them good for the values or 0. With 4 values and a
// count of 4, the stored {2, 5, -1} is first padded to {2, 5, -1, 0} and then becomes {2, 0, 0,
// 0}. The count must not be negative, as it is cast to an unsigned size.
std::vector<int> GetUVIndices(const FbxLayerElementUV& uvs, int count) {
    const std::span<const int> stored = uvs.GetIndexArray().Values();
    const std::size_t valueCount = uvs.GetDirectArray().Values().size();
    std::vector<int> indices(stored.begin(), stored.end());
    indices.resize(static_cast<std::size_t>(count));
    // The cast turns a negative index into a huge number, so one comparison catches both ends of
    // the range. Without any values every index becomes 0.
    std::replace_if(
        indices.begin(), indices.end(),
        [&](int index) { return static_cast<std::size_t>(index) >= valueCount; }, 0);
    return indices;
}

// Returns false when a layer's textures found no mode. Such a layer still gets its "GeometryLayer"
// block, but with nothing except the index in it.
bool FbxWriterFbx5_Impl::WriteGeometryLayer(const FbxGeometry& geometry, const Fbx5TextureLayers& layers) {
    const FbxMesh* mesh = ToMesh(geometry);
    bool isWhole = true;
    // Counts the blocks written here, not the places in the list: for a mesh with three layers,
    // the second and third get 0 and 1.
    int number = 0;
    // The first layer of a mesh stands in the mesh's own records.
    for (std::size_t i = mesh ? 1 : 0; i < layers.GetLayers().size(); ++i) {
        const Fbx5TextureLayers::Layer& layer = layers.GetLayers()[i];
        const Fbx5LayerMode* mode = FindMode(layer, mesh);
        isWhole = isWhole && mode;
        WriteBlock(*mContainer, "GeometryLayer", [&] {
            mContainer->FieldWriteI("LayerIndex", number++);
            if (mode) {
                WriteBlock(*mContainer, "LayerTextureInfo", [&] {
                    mContainer->FieldWriteI("TextureBlendMode", layer.mBlendMode);
                    mContainer->FieldWriteI("TextureMode", mode->mCode);
                    mContainer->FieldWriteI("TextureIdCount", static_cast<int>(layer.mIds.size()));
                    FbxGeometryRecords(*mContainer).WriteNumbers("TextureId", layer.mIds);
                    if (layer.mUVs) WriteUVs(*mContainer, *layer.mUVs, geometry);
                });
            }
        });
    }
    return isWhole;
}

}  // namespace fbxsdk
