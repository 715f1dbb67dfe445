// What the records of FBX 5 models hold of a geometry. The writer's side is fbxwriterfbx5_geometry.cpp.
//
// In the flat layout materials, textures, skin and shapes stand inside the geometry's record, and a mesh has
// one set of normals, UVs and colours. The other layout has the layer elements of later versions.
#include <algorithm>
#include <numeric>
#include <string_view>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbxelementrecords.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacephong.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;
// The textures inside a flat geometry's record all go to this one channel.
constexpr auto kDiffuse = Element::eTextureDiffuse;

// Since this version of a mesh the layers name their textures right.
constexpr int kFirstVersionWithRightTextures = 124;

}  // namespace

// -- All geometries --

void FbxReaderFbx5_Impl::ReadGeometry(FbxGeometry& geometry) {
    // The geometry must be attached to a node already, which is where its materials go. The mesh
    // reader relies on this call for the node's materials and for mTextures before it reads any
    // index into them.
    ReadGeometryMaterial(geometry);
    ReadGeometryTexture();
    ReadGeometryLinks(geometry);
    ReadGeometryShapes(geometry);
    ReadGeometryLayer(geometry);
}

void FbxReaderFbx5_Impl::ReadGeometryMaterial(FbxGeometry& geometry) {
    if (!GetOption("Material", true)) return;
    FbxNode* node = geometry.GetNode();
    InRecords(*mContainer, "Material", [&] {
        auto* material = MakeInScene<FbxSurfacePhong>("");
        ReadSurfaceMaterial(*material);
        node->ConnectSrcObject(material);
    });
    // Made for any material on the node. ReadMeshMaterialsID takes a missing element as a sign
    // that there is nothing to assign.
    if (node->GetMaterialCount() > 0) geometry.CreateElementMaterial();
}

void FbxReaderFbx5_Impl::ReadGeometryTexture() {
    // Cleared before the option is looked at, so that no geometry sees the textures of the one
    // before. Later steps take an empty list to mean that there are no textures to assign.
    mTextures.clear();
    if (!GetOption("Texture", true)) return;
    InRecords(*mContainer, "Texture", [&] {
        mTextures.push_back(MakeInScene<FbxFileTexture>(""));
        ReadTexture(*mTextures.back());
    });
}

void FbxReaderFbx5_Impl::ReadElementsAndDeformers(FbxGeometry& geometry) {
    // For the layout with definitions. Materials and textures aren't read here, since they are
    // objects of their own there.
    ReadLayerElements(geometry);
    ReadGeometryLinks(geometry);
    ReadGeometryShapes(geometry);
}

// -- Meshes --

bool FbxReaderFbx5_Impl::ReadMesh(FbxMesh& mesh) {
    const int version = mContainer->FieldReadI("GeometryVersion");
    // Control points and polygons come first, because the steps below check the number of their
    // values against them.
    ReadMeshVertices(mesh);
    ReadMeshPolygonIndex(mesh);
    if (!mContainer->IsBeforeVersion6()) {
        ReadElementsAndDeformers(mesh);
        return !IsFileDamaged();
    }
    ReadMeshNormals(mesh);
    ReadMeshPolyGroupIndex(mesh);
    ReadMeshVertexColors(mesh);
    ReadGeometry(mesh);
    ReadMeshAssignation(mesh);
    ReadMeshMaterialsID(mesh);
    ReadMeshTexturesID(mesh);
    const auto readUVs = [&] {
        // Runs inside the "GeometryUVInfo" block or, without one, directly in the geometry's
        // record. A mesh with neither UVs nor textures gets no UV element.
        const bool hasUVs = mContainer->FieldGetInstanceCount("TextureUV") > 0 ||
                            mContainer->FieldGetInstanceCount("TexturePUV") > 0;
        if (!hasUVs && mTextures.empty()) return;
        // The order matters: the first call makes the UV element and sets its mapping, the second
        // fills in the UVs and the third needs both to build the indices.
        ReadMeshTextureType(mesh);
        ReadMeshTextureUV(mesh);
        ReadMeshTextureIndex(mesh);
    };
    // Older files have them beside the rest.
    if (!InBlock(*mContainer, "GeometryUVInfo", readUVs)) readUVs();
    if (version < kFirstVersionWithRightTextures) CorrectTextureLayers(mesh);
    return !IsFileDamaged();
}

void FbxReaderFbx5_Impl::ReadMeshNormals(FbxMesh& mesh) {
    if (mContainer->FieldGetInstanceCount("Normals") == 0) return;
    mesh.InitNormals();
    FbxLayerElementNormal& normals = *mesh.GetLayer(0)->GetNormals();
    const auto values = ReadValues<FbxVector4, double>(*mContainer, "Normals", normals.GetDirectArray(), 3);
    // The file doesn't say how the normals are mapped, so their number decides. For a cube with 8
    // control points, 8 normals keep the mapping of InitNormals, while 24 are taken as one for
    // each polygon corner.
    if (values.size() != static_cast<std::size_t>(mesh.GetControlPointsCount()))
        normals.SetMappingMode(Element::eByPolygonVertex);
}

void FbxReaderFbx5_Impl::ReadMeshPolyGroupIndex(FbxMesh& mesh) {
    const int count = mesh.GetPolygonCount();
    std::vector<int> groups(static_cast<std::size_t>(count));
    const bool hasGroups = InRecord(*mContainer, "PolygonGroup", [&] {
        // The list is used only if it has exactly one number for each polygon. Otherwise it is
        // emptied as a whole, and all polygons get group 0.
        if (count == 0 || mContainer->FieldReadGetNumberCount<int>() != count ||
            !mContainer->FieldReadNumbers(groups.data(), count))
            groups.clear();
    });
    for (int polygon = 0; polygon < count; ++polygon)
        mesh.SetPolygonGroup(polygon, groups.empty() ? 0 : groups[static_cast<std::size_t>(polygon)]);
    // Without a usable record the polygons have their group 0, but the mesh gets no layer element
    // for it.
    if (!hasGroups || groups.empty()) return;
    FbxLayerElementPolygonGroup& element = *mesh.CreateElementPolygonGroup();
    element.SetMappingMode(Element::eByPolygon);
    element.SetReferenceMode(Element::eIndex);
    element.GetIndexArray().SetValues(groups);
}

void FbxReaderFbx5_Impl::ReadMeshVertexColors(FbxMesh& mesh) {
    InBlock(*mContainer, "VertexColorInfo", [&] {
        FbxLayerElementVertexColor& element = *mesh.CreateElementVertexColor();
        const int mapping = ConvertMappingModeToken(mContainer->FieldReadS("MappingInformationType"));
        const auto colors = ReadValues<FbxColor, double>(*mContainer, "Colors", element.GetDirectArray(), 4);
        const auto indices = ReadValues(*mContainer, "ColorIndex", element.GetIndexArray());

        // Stays -1 for any other mapping, and since no count equals that, such colours are
        // refused.
        int needed = -1;
        if (mapping == Element::eByControlPoint) needed = mesh.GetControlPointsCount();
        if (mapping == Element::eByPolygonVertex) needed = mesh.GetPolygonVertexCount();
        // With indices it is their number that has to fit, not that of the colours: 24 corners
        // accept 8 colours with 24 indices, or 24 colours without any. On a mismatch the element
        // is cleared and its modes aren't set.
        const std::size_t count = indices.empty() ? colors.size() : indices.size();
        if (colors.empty() || static_cast<std::int64_t>(count) != needed) {
            element.Clear();
            return;
        }
        element.SetMappingMode(static_cast<Element::EMappingMode>(mapping));
        element.SetReferenceMode(indices.empty() ? Element::eDirect : Element::eIndexToDirect);
    });
}

// -- Materials and textures of a mesh --

void FbxReaderFbx5_Impl::ReadMeshAssignation(FbxMesh& mesh) {
    const int mapping = ConvertMappingModeToken(mContainer->FieldReadS("MaterialAssignation"));
    // Another mapping, or none, is left open here; ReadMeshMaterialsID then decides by the number
    // of indices.
    if (mapping == Element::eByControlPoint || mapping == Element::eByPolygon || mapping == Element::eAllSame)
        mesh.InitMaterialIndices(static_cast<Element::EMappingMode>(mapping));
    if (mTextures.empty()) return;
    const bool isSaid = InRecord(*mContainer, "TextureMode", [&] {
        // Any value other than "ByPolygon" means one texture for the whole mesh.
        const bool isByPolygon = std::string_view(mContainer->FieldReadS()) == "ByPolygon";
        mesh.InitTextureIndices(isByPolygon ? Element::eByPolygon : Element::eAllSame, kDiffuse);
    });
    if (isSaid || !mesh.FirstLayer().GetTextures(kDiffuse)) return;
    // Some files leave it to the indices.
    const bool hasIndices = mContainer->FieldGetInstanceCount("TextureId") > 0;
    // Without "TextureMode" the presence of "TextureId" records settles it: with them each polygon
    // has its own texture, without them all share one.
    mesh.InitTextureIndices(hasIndices ? Element::eByPolygon : Element::eAllSame, kDiffuse);
}

void FbxReaderFbx5_Impl::ReadMeshMaterialsID(FbxMesh& mesh) {
    FbxLayerElementMaterial* materials = mesh.FirstLayer().GetMaterials();
    if (!materials) return;
    // A mesh without materials has indices all the same.
    const int materialCount = mesh.GetNode()->GetMaterialCount();
    if (materialCount == 0) return materials->Destroy();
    const bool isSaid = materials->GetMappingMode() != Element::eNone;
    // When the file hasn't said how materials are assigned, one for the whole mesh is assumed
    // first. If more than one index then turns up, the mapping is changed to one for each polygon.
    if (!isSaid) mesh.InitMaterialIndices(Element::eAllSame);
    FbxLayerElementArrayTemplate<int>& array = materials->GetIndexArray();
    // Taken before the read, because it is the size that the mapping calls for, and ReadIndices
    // may leave another one.
    int needed = array.StoredCount();
    ReadIndices(*mContainer, "Materials", array);
    if (!isSaid && array.StoredCount() > 1) {
        materials->SetMappingMode(Element::eByPolygon);
        needed = mesh.GetPolygonCount();
    }
    // One bad index mustn't cost the others their textures.
    const std::span<const int> stored = array.Values();
    std::vector<int> indices(stored.begin(), stored.end());
    // Missing entries become -1 and surplus ones are dropped, then indices outside the materials
    // become -1 too. With 3 polygons and 2 materials, the indices 0 and 5 end up as 0, -1, -1.
    indices.resize(static_cast<std::size_t>(needed), -1);
    std::replace_if(
        indices.begin(), indices.end(), [&](int index) { return index < 0 || index >= materialCount; }, -1);
    array.SetValues(indices);
}

void FbxReaderFbx5_Impl::ReadMeshTexturesID(FbxMesh& mesh) {
    if (mTextures.empty()) return;
    FbxLayer& layer = mesh.FirstLayer();
    if (mContainer->FieldGetInstanceCount("TextureId") > 0) {
        // The element may be missing even though the file has indices, so it is made here before
        // they are read into it.
        if (!layer.GetTextures(kDiffuse))
            layer.SetTextures(kDiffuse, FbxLayerElementTexture::Create(&mesh, ""));
        ReadIndices(*mContainer, "TextureId", layer.GetTextures(kDiffuse)->GetIndexArray());
    } else if (const int count = mesh.GTC(0, kDiffuse); count > 0) {
        // Without indices in the file the last texture is used: a count of 2 adds the index 1.
        layer.GetTextures(kDiffuse)->GetIndexArray().Add(count - 1);
    }
}

// -- UVs --

void FbxReaderFbx5_Impl::ReadMeshTextureType(FbxMesh& mesh) {
    Element::EMappingMode mapping = Element::eByPolygonVertex;
    const bool isSaid = InRecord(*mContainer, "MappingInformationType", [&] {
        const std::string_view token = mContainer->FieldReadS();
        // Every corner of a polygon has its own.
        if (token != "ByPolygon")
            mapping = token == "ByVertice" ? Element::eByControlPoint : Element::eAllSame;
    });
    // Files without the token use two older fields. A type of 2 means one for each polygon, and a
    // type of 1 keeps one for each corner even if the other field says "ByFace". For any other
    // type "ByFace" decides.
    if (!isSaid) {
        const int type = mContainer->FieldReadI("UVType");
        const bool isByFace = std::string_view(mContainer->FieldReadS("TextureType")) == "ByFace";
        if (type == 2 || (type != 1 && isByFace)) mapping = Element::eByPolygon;
    }
    // Makes the UV element that the next two steps use without asking whether it exists.
    mesh.InitTextureUVIndices(mapping, kDiffuse);
}

void FbxReaderFbx5_Impl::ReadMeshTextureUV(FbxMesh& mesh) {
    // "TextureUV" goes before "TexturePUV" if a file has both. Each UV is two numbers.
    const bool isOfTexture = mContainer->FieldGetInstanceCount("TextureUV") > 0;
    FbxLayerElementUV& element = *mesh.GetLayer(0)->GetUVs();
    ReadValues<FbxVector2, double>(*mContainer, isOfTexture ? "TextureUV" : "TexturePUV",
                                   element.GetDirectArray(), 2);
    // Otherwise there is one for each control point.
    if (element.GetMappingMode() != Element::eByPolygonVertex && element.GetDirectArray().StoredCount() > 0)
        element.GetDirectArray().SetCount(mesh.GetControlPointsCount());
}

void FbxReaderFbx5_Impl::ReadMeshTextureIndex(FbxMesh& mesh) {
    FbxLayerElementUV& element = *mesh.GetLayer(0)->GetUVs();
    // Only UVs for each corner need indices. The other mappings are done once ReadMeshTextureUV
    // has set the number of UVs.
    if (element.GetMappingMode() != Element::eByPolygonVertex) return;
    auto& indices = element.GetIndexArray();
    for (const char* name : {"TextureVertexIndex", "TextureUVVerticeIndex"}) {
        // The second name is tried only if the first has given nothing, so the two lists never
        // mix.
        if (indices.StoredCount() == 0) ReadIndices(*mContainer, name, indices);
    }
    if (indices.StoredCount() > 0) return;
    // Without indices the UVs are taken to stand in the order of the corners: 4 UVs get the
    // indices 0, 1, 2, 3.
    const std::span<int> all = indices.Allocate(element.GetDirectArray().StoredCount());
    std::iota(all.begin(), all.end(), 0);
}

// -- Surfaces --

bool FbxReaderFbx5_Impl::ReadNurb(FbxNurbs& nurbs) {
    // Passed along for ReadNurbGrid to report a form it doesn't know, in the words of this
    // version's reader.
    FbxStatus unknownForm;
    unknownForm.SetCode(FbxStatus::eInvalidParameter, "Type of nurb unknown");
    const bool isSound = ReadNurbGrid(nurbs, unknownForm);
    // The layers are read even if the grid isn't sound; the result tells of the grid alone.
    ReadSurfaceLayers(nurbs);
    return isSound;
}

bool FbxReaderFbx5_Impl::ReadPatch(FbxPatch& patch) {
    ReadPatchGrid(patch);
    ReadSurfaceLayers(patch);
    return true;
}

void FbxReaderFbx5_Impl::ReadSurfaceLayers(FbxGeometry& surface) {
    // The other layout has the layer elements in the file. A flat surface has its materials and
    // textures read first, and its layer is generated afterwards.
    if (!mContainer->IsBeforeVersion6()) return ReadElementsAndDeformers(surface);
    ReadGeometry(surface);
    GenerateParametricGeometryLayer(surface);
}

}  // namespace fbxsdk
