// What the records of FBX 5 models hold of a geometry. The reader's side is fbxreaderfbx5_geometry.cpp.
#include <algorithm>
#include <functional>
#include <vector>

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbx5texturelayers.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbx7elementvalues.h"
#include "fbxsdk/fileio/fbx/fbx7geometrytokens.h"
#include "fbxsdk/fileio/fbx/fbxgeometryrecords.h"
#include "fbxsdk/geometry/fbxgeometryconverter.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxloadedcontent.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;
constexpr auto kDiffuse = Element::eTextureDiffuse;

// A value for each control point or each corner, whatever the element stores; empty for other mappings.
template <class T>
std::vector<T> GetValues(const FbxMesh& mesh, const FbxLayerElementTemplate<T>& element) {
    const Fbx7ElementValues<T> values(&element);
    // An empty result means that the element has no values or that its mapping is neither by
    // control point nor by corner.
    if (values.GetCount() == 0) return {};
    const int pointCount = mesh.GetControlPointsCount(), cornerCount = mesh.GetPolygonVertexCount();
    const bool isByCorner = values.GetMapping() == Element::eByPolygonVertex;
    if (!isByCorner && values.GetMapping() != Element::eByControlPoint) return {};
    // The size comes from the mesh and not from the element. Entries for which the element has no
    // value keep the default one, and surplus values are dropped.
    std::vector<T> result(static_cast<std::size_t>(isByCorner ? cornerCount : pointCount));
    // So many normals are taken for those of the control points.
    const int* points = isByCorner && cornerCount == pointCount ? mesh.GetPolygonVertices() : nullptr;
    for (int i = 0; i < static_cast<int>(result.size()); ++i) {
        // When there are as many corners as control points, the values are sorted by point: if
        // corner 0 uses point 2, its value goes to place 2. Where several corners share a point,
        // the last one wins. A negative point index becomes a huge number in this cast and is
        // dropped by the check below.
        const std::size_t place = static_cast<std::size_t>(points ? points[i] : i);
        const T* value = values.Get(i);
        if (value && place < result.size()) result[place] = *value;
    }
    return result;
}

}  // namespace

// -- All geometries --

void FbxWriterFbx5_Impl::WriteGeometry(FbxGeometry& geometry, const FbxNode& node,
                                       const Fbx5TextureLayers& layers) {
    for (int i = 0, count = node.GetMaterialCount(); i < count; ++i)
        WriteSurfaceMaterial(*node.GetMaterial(i));
    for (FbxFileTexture* texture : layers.GetTextures())
        WriteTexture(*texture);
    // Only the first skin is written. Its clusters without a link leave no record, as WriteLink
    // passes over them.
    if (const auto* skin = static_cast<FbxSkin*>(geometry.GetDeformer(0, FbxDeformer::eSkin))) {
        for (int i = 0, count = skin->GetClusterCount(); i < count; ++i)
            WriteLink(*skin->GetCluster(i));
    }
    for (const FbxBlendShape* blendShape : geometry.GetSrcObjects<FbxBlendShape>()) {
        for (const FbxBlendShapeChannel* channel : blendShape->GetSrcObjects<FbxBlendShapeChannel>()) {
            // A channel gives one shape at most, the full one. Channels without it are left out.
            FbxShape* shape = FbxFindFullShape(*channel);
            if (!shape) continue;
            // The borrowed content has to stay until WriteShape has read the control points and
            // normals, so it is held to the end of this pass.
            const auto content = FbxBorrowContent(*shape, &mStatus);
            WriteShape(*shape, shape->GetName(), geometry);
        }
    }
}

// -- Meshes --

bool FbxWriterFbx5_Impl::WriteMesh(FbxMesh& original, const FbxNode& node) {
    // A mesh without points isn't a failure: nothing is written, and the caller still gets true.
    if (original.GetControlPointsCount() < 1) return true;
    const FbxFlippedCopy<FbxMesh> copy = FbxCopyWithoutEmptyPolygons(original);
    // Without a copy the original itself is used. Whatever depends on the numbering of polygons
    // and corners has to come from this one mesh, or the lists below wouldn't fit each other.
    const FbxMesh& mesh = copy ? *copy : original;
    const Fbx5TextureLayers layers(mesh, node);
    // The clusters and shapes are taken from the original here, while the layers and all records
    // below come from the mesh chosen above.
    WriteGeometry(original, node, layers);
    WriteGeometryLayer(mesh, layers);
    mContainer->FieldWriteI("GeometryVersion", 123);
    FbxGeometryRecords records(*mContainer);
    records.WriteControlPoints("Vertices", mesh, false);
    WriteMeshNormals(mesh);
    WriteMeshMaterial(mesh, node);
    WriteMeshTexture(mesh, layers);
    records.WriteCorners(mesh);
    WriteMeshPolyGroupIndex(mesh);
    // The UVs of the first texture layer come first, then the first UV element for diffuse
    // textures. Null is allowed and leads to a block without mapping.
    const FbxLayerElementUV* uvs = layers.GetLayers().empty() ? nullptr : layers.GetLayers()[0].mUVs;
    WriteMeshGeometryUVInfo(mesh, uvs ? uvs : mesh.GetElementUV(0, kDiffuse));
    WriteMeshVertexColors(mesh);
    return true;
}

void FbxWriterFbx5_Impl::WriteMeshNormals(const FbxMesh& mesh) {
    const auto* element = FindMappedElement<FbxLayerElementNormal>(mesh, Element::eNormal);
    if (!element) return;
    std::vector<FbxVector4> normals = GetValues(mesh, *element);
    // The normals are turned by the pivot in the same way as those in WriteShape, so that the
    // differences stored for shapes fit the normals stored here.
    std::transform(normals.begin(), normals.end(), normals.begin(),
                   FbxGeometryRecords::GetPivotTurn(mesh, Element::eNormal));
    FbxGeometryRecords(*mContainer).WriteTuples("Normals", std::span<const FbxVector4>(normals), 3);
}

void FbxWriterFbx5_Impl::WriteMeshMaterial(const FbxMesh& mesh, const FbxNode& node) {
    const auto* element = FindMappedElement<FbxLayerElementMaterial>(mesh, Element::eMaterial);
    // Only polygons and control points can have materials of their own. Any other mapping, or no
    // element at all, is written as one material for the whole mesh, with a single index.
    int mapping = element ? element->GetMappingMode() : Element::eAllSame;
    int count = 1;
    if (mapping == Element::eByPolygon)
        count = mesh.GetPolygonCount();
    else if (mapping == Element::eByControlPoint)
        count = mesh.GetControlPointsCount();
    else
        mapping = Element::eAllSame;
    mContainer->FieldWriteS("MaterialAssignation", FindFbx7Token(kFbx7MappingModes, mapping, ""));

    const int materialCount = node.GetMaterialCount();
    // Without usable indices everything gets the node's last material: with three materials each
    // index is 2. A node without materials gives 0.
    std::vector<int> indices(static_cast<std::size_t>(count), std::max(materialCount - 1, 0));
    if (materialCount > 0 && element && element->GetReferenceMode() != Element::eDirect) {
        std::span<const int> stored = element->GetIndexArray().Values();
        // The stored indices are cut or filled up with 0 to the expected count. For five polygons,
        // a stored {1, 2} becomes 1, 2, 0, 0, 0.
        stored = stored.first(std::min(stored.size(), indices.size()));
        std::fill(std::copy(stored.begin(), stored.end(), indices.begin()), indices.end(), 0);
    }
    FbxGeometryRecords(*mContainer).WriteNumbers("Materials", indices);
}

void FbxWriterFbx5_Impl::WriteMeshTexture(const FbxMesh& mesh, const Fbx5TextureLayers& layers) {
    if (layers.GetLayers().empty()) return;
    // Only the first layer is described by these fields. One texture for the whole mesh needs just
    // the mode, and mappings other than the two below write nothing.
    const Fbx5TextureLayers::Layer& layer = layers.GetLayers()[0];
    if (layer.mMapping == Element::eAllSame) mContainer->FieldWriteS("TextureMode", "ByModel");
    if (layer.mMapping != Element::eByPolygon) return;
    mContainer->FieldWriteS("TextureMode", "ByPolygon");
    std::vector<int> ids = layer.mIds;
    // There has to be one id for each polygon, so missing ones become 0 and surplus ones are cut
    // off.
    ids.resize(static_cast<std::size_t>(mesh.GetPolygonCount()));
    FbxGeometryRecords(*mContainer).WriteNumbers("TextureId", ids);
}

void FbxWriterFbx5_Impl::WriteMeshPolyGroupIndex(const FbxMesh& mesh) {
    std::vector<int> groups(static_cast<std::size_t>(mesh.GetPolygonCount()));
    // No two neighbours differ exactly when all groups are equal. A mesh without polygons counts
    // as equal too.
    const auto areEqual = [&groups] {
        return std::adjacent_find(groups.begin(), groups.end(), std::not_equal_to<>()) == groups.end();
    };
    for (int polygon = 0; polygon < mesh.GetPolygonCount(); ++polygon)
        groups[static_cast<std::size_t>(polygon)] = mesh.GetPolygonGroup(polygon);
    // The element is asked only when the polygons' own groups tell nothing apart, so groups set on
    // the polygons take precedence.
    if (const FbxLayerElementPolygonGroup* element = mesh.GetElementPolygonGroup(); element && areEqual()) {
        // Meshes of newer files have their groups only here. The indices are mostly the groups themselves.
        std::span<const int> values = element->GetIndexArray().Values();
        if (element->GetReferenceMode() == Element::eDirect) values = element->GetDirectArray().Values();
        // Values of another mapping or number can't be matched to the polygons, and the groups
        // then stay as they were.
        if (element->GetMappingMode() == Element::eByPolygon && values.size() == groups.size())
            std::copy(values.begin(), values.end(), groups.begin());
    }
    // A single group for the whole mesh isn't worth a record: {0, 0, 3} is written, {4, 4, 4}
    // isn't.
    if (!areEqual()) FbxGeometryRecords(*mContainer).WriteNumbers("PolygonGroup", groups);
}

void FbxWriterFbx5_Impl::WriteMeshGeometryUVInfo(const FbxMesh& mesh, const FbxLayerElementUV* uvs) {
    WriteBlock(*mContainer, "GeometryUVInfo", [&] {
        mContainer->FieldWriteI("Version", 240);
        FbxGeometryRecords records(*mContainer);
        const bool hasUVs = uvs && uvs->GetDirectArray().StoredCount() > 0;
        // UVs by control point are resolved through their indices into one value per point, so
        // this form needs no list of indices. The form by corner below keeps the stored values and
        // writes the indices separately.
        if (hasUVs && uvs->GetMappingMode() == Element::eByControlPoint) {
            mContainer->FieldWriteS("MappingInformationType", "ByVertice");
            records.WriteTuples("TextureUV", std::span<const FbxVector2>(GetValues(mesh, *uvs)), 2);
        } else if (hasUVs && uvs->GetMappingMode() == Element::eByPolygonVertex) {
            mContainer->FieldWriteS("MappingInformationType", "ByPolygon");
            records.WriteTuples("TextureUV", uvs->GetDirectArray().Values(), 2);
            // Direct UVs are already in the order of the corners. In the other modes the reader
            // needs an index for every corner to find its UV.
            if (uvs->GetReferenceMode() != Element::eDirect)
                records.WriteNumbers("TextureUVVerticeIndex",
                                     GetUVIndices(*uvs, mesh.GetPolygonVertexCount()));
        } else {
            mContainer->FieldWriteS("MappingInformationType", "NoMappingInformation");
        }
    });
}

void FbxWriterFbx5_Impl::WriteMeshVertexColors(const FbxMesh& mesh) {
    const auto* element = FindMappedElement<FbxLayerElementVertexColor>(mesh, Element::eVertexColor);
    if (!element || element->GetReferenceMode() == Element::eIndex) return;
    // This stays -1 for mappings other than the two below. No count of values equals it, so such
    // colours are left out by the same check as those of the wrong number.
    int needed = -1;
    if (element->GetMappingMode() == Element::eByPolygonVertex) needed = mesh.GetPolygonVertexCount();
    if (element->GetMappingMode() == Element::eByControlPoint) needed = mesh.GetControlPointsCount();
    if (Fbx7ElementValues<FbxColor>(element).GetCount() != needed) return;
    WriteBlock(*mContainer, "VertexColorInfo", [&] {
        mContainer->FieldWriteI("Version", 100);
        mContainer->FieldWriteS("MappingInformationType",
                                FindFbx7Token(kFbx7MappingModes, element->GetMappingMode(), ""));
        FbxGeometryRecords records(*mContainer);
        // The colours go out as they are stored, shared ones once, and the index list added below
        // leads from points or corners to them.
        records.WriteTuples("Colors", element->GetDirectArray().Values(), 4);
        if (element->GetReferenceMode() == Element::eIndexToDirect)
            records.WriteNumbers("ColorIndex", element->GetIndexArray().Values());
    });
}

// -- Surfaces --

bool FbxWriterFbx5_Impl::WriteNurb(FbxNurbs& original, const FbxNode& node) {
    const FbxFlippedCopy<FbxNurbs> flipped = FbxCopyForFile(mManager, original);
    // The copy, where there is one, is used for everything that follows, including the clusters
    // and shapes. That differs from WriteMesh, which takes those from the original.
    FbxNurbs& nurbs = flipped ? *flipped : original;
    if (nurbs.GetControlPointsCount() < 1) return true;
    mContainer->FieldWriteS("Type", "Nurb");
    const Fbx5TextureLayers layers(nurbs, node);
    WriteGeometry(nurbs, node, layers);
    WriteGeometryLayer(nurbs, layers);
    FbxGeometryRecords(*mContainer).WriteNurbs(nurbs, 100);
    // For surfaces "Materials" is the number of the node's materials, whereas WriteMeshMaterial
    // writes a list of indices under the same name.
    mContainer->FieldWriteI("Materials", node.GetMaterialCount());
    return true;
}

bool FbxWriterFbx5_Impl::WritePatch(FbxPatch& patch, const FbxNode& node) {
    // This comes before the type is written, so a patch without points leaves nothing behind and
    // still counts as a success.
    if (patch.GetControlPointsCount() < 1) return true;
    mContainer->FieldWriteS("Type", "Patch");
    const Fbx5TextureLayers layers(patch, node);
    WriteGeometry(patch, node, layers);
    WriteGeometryLayer(patch, layers);
    FbxGeometryRecords(*mContainer).WritePatch(patch);
    mContainer->FieldWriteI("Materials", node.GetMaterialCount());
    return true;
}

}  // namespace fbxsdk
