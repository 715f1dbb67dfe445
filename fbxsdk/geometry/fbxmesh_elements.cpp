// A mesh's ways to single layer elements: a corner's value, the UVs, materials and textures of layer 0, and
// the creases and holes for subdivision.
#include <algorithm>
#include <span>

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/geometry/fbxmesh.h"

namespace fbxsdk {

using Element = FbxLayerElement;

// ---- Any element, by corner

template <class T>
bool FbxMesh::GetPolygonVertexLayerElementIndex(const FbxLayerElementTemplate<T>* element, int polygon,
                                                int position, int& index) const {
    index = -1;
    if (!element || !HasCorner(polygon, position)) return false;
    const int polygonVertex = mPolygons[polygon].mIndex + position;
    // Stands as it is for values by polygon vertex; the other mappings replace it.
    int found = polygonVertex;
    switch (element->GetMappingMode()) {
        case Element::eByPolygon:
            found = polygon;
            break;
        case Element::eByPolygonVertex:
            break;
        case Element::eByControlPoint:
            if (polygonVertex >= GetPolygonVertexCount()) return false;
            found = mPolygonVertices[polygonVertex];
            break;
        // Other mappings, such as eAllSame and eByEdge, have no answer here.
        default:
            return false;
    }
    // What was found so far is then a place in the index array. With values by control point, a
    // corner at point 2 and the indices 4, 0, 7, the result is 7. It isn't checked against the
    // direct array, which is left to the caller.
    if (element->GetReferenceMode() != Element::eDirect) {
        const std::span<const int> indices = element->GetIndexArray().Values();
        if (found < 0 || static_cast<std::size_t>(found) >= indices.size()) return false;
        found = indices[static_cast<std::size_t>(found)];
    }
    index = found;
    return true;
}

template <class T>
bool FbxMesh::GetPolygonVertexLayerElementValue(const FbxLayerElementTemplate<T>* element, int polygon,
                                                int position, T& value, bool allowUnmapped) const {
    int index;
    if (!GetPolygonVertexLayerElementIndex(element, polygon, position, index)) return false;
    const std::span<const T> values = element->GetDirectArray().Values();
    // An index of -1 means a corner without a value. If that is allowed, the call succeeds and
    // leaves the caller's value as it was, so it should be preset; any other index out of range
    // fails.
    if (index < 0 || static_cast<std::size_t>(index) >= values.size()) return index == -1 && allowUnmapped;
    value = values[static_cast<std::size_t>(index)];
    return true;
}

// The templates are defined in this source file, so other files can link only to the types
// instantiated here.
template bool FbxMesh::GetPolygonVertexLayerElementIndex(const FbxLayerElementTemplate<FbxVector2>*, int, int,
                                                         int&) const;
template bool FbxMesh::GetPolygonVertexLayerElementIndex(const FbxLayerElementTemplate<FbxVector4>*, int, int,
                                                         int&) const;
template bool FbxMesh::GetPolygonVertexLayerElementValue(const FbxLayerElementTemplate<FbxVector2>*, int, int,
                                                         FbxVector2&, bool) const;
template bool FbxMesh::GetPolygonVertexLayerElementValue(const FbxLayerElementTemplate<FbxVector4>*, int, int,
                                                         FbxVector4&, bool) const;

// ---- UVs of layer 0

FbxLayerElementUV* FbxMesh::FirstUVs(Element::EType channel) {
    // Creates the UV element on first use, which GetTextureUV never does. The result is null only
    // for a channel that isn't one of textures, or if no element could be set.
    if (!Element::IsTextureChannel(channel)) return nullptr;
    FbxLayer& layer = FirstLayer();
    if (!layer.GetUVs(channel)) layer.SetUVs(FbxLayerElementUV::Create(this, ""), channel);
    return layer.GetUVs(channel);
}

void FbxMesh::InitTextureUV(int count, Element::EType channel) {
    FbxLayerElementUV* uvs = FirstUVs(channel);
    if (!uvs) return;
    // Clearing first keeps former UVs from staying within the new count.
    uvs->GetDirectArray().Clear();
    uvs->GetDirectArray().SetCount(count);
}

int FbxMesh::AddTextureUV(const FbxVector2& uv, Element::EType channel) {
    FbxLayerElementArrayTemplate<FbxVector2>* values;
    // Nothing is created here, so without UVs for the channel in layer 0 the value is dropped and
    // the result is 0. InitTextureUV makes the element.
    return GetTextureUV(&values, channel) ? values->Add(uv) : 0;
}

bool FbxMesh::GetTextureUV(FbxLayerElementArrayTemplate<FbxVector2>** values, Element::EType channel) const {
    if (!values) return false;
    const FbxLayer* layer = GetLayer(0);
    // The const mesh hands out an array that can be written to. Where there are no UVs, the
    // caller's pointer is set to null instead of being left alone.
    auto* uvs = const_cast<FbxLayerElementUV*>(layer ? layer->GetUVs(channel) : nullptr);
    *values = uvs ? &uvs->GetDirectArray() : nullptr;
    return uvs != nullptr;
}

int FbxMesh::GetTextureUVCount(Element::EType channel) {
    FbxLayerElementArrayTemplate<FbxVector2>* values;
    return GetTextureUV(&values, channel) ? values->GetCount() : 0;
}

FbxArray<Element::EType> FbxMesh::GetAllChannelUV(int layer) {
    const FbxLayer* found = GetLayer(layer);
    return found ? found->GetUVSetChannels() : FbxArray<Element::EType>();
}

int FbxMesh::GetUVLayerCount() const {
    int count = 0;
    for (int i = 0; i < GetLayerCount(); ++i) {
        // The comparison adds 0 or 1, so a layer with three UV sets counts once.
        count += GetLayer(i)->GetUVSetCount() > 0;
    }
    return count;
}

// The gate for reading and writing UV indices: it passes only elements mapped by polygon vertex
// with indices, the form that InitTextureUVIndices sets up for eByPolygonVertex.
FbxLayerElementUV* FbxMesh::IndexedUVs(int polygon, int position, Element::EType channel) {
    FbxLayerElementUV* uvs = GetLayer(0) ? GetLayer(0)->GetUVs(channel) : nullptr;
    const bool isIndexed = uvs && uvs->GetMappingMode() == Element::eByPolygonVertex &&
                           uvs->GetReferenceMode() == Element::eIndexToDirect;
    if (!isIndexed || polygon >= GetPolygonCount()) return nullptr;
    return position >= 0 && position < mPolygons[polygon].mSize ? uvs : nullptr;
}

int FbxMesh::GetTextureUVIndex(int polygon, int position, Element::EType channel) {
    const FbxLayerElementUV* uvs = IndexedUVs(polygon, position, channel);
    if (!uvs) return -1;
    const std::span<const int> indices = uvs->GetIndexArray().Values();
    const auto corner = static_cast<std::size_t>(mPolygons[polygon].mIndex + position);
    // An index array shorter than the corners gives -1 for those it doesn't reach.
    return corner < indices.size() ? indices[corner] : -1;
}

void FbxMesh::SetTextureUVIndex(int polygon, int position, int uvIndex, Element::EType channel) {
    FbxLayerElementUV* uvs = IndexedUVs(polygon, position, channel);
    if (!uvs) return;
    auto& indices = uvs->GetIndexArray();
    // The array is brought to one entry for each corner before the write, so a single index can be
    // set in any order. A longer array isn't cut.
    if (indices.GetCount() < GetPolygonVertexCount()) indices.SetCount(GetPolygonVertexCount());
    indices.SetAt(mPolygons[polygon].mIndex + position, uvIndex);
}

void FbxMesh::InitTextureUVIndices(Element::EMappingMode mapping, Element::EType channel) {
    FbxLayerElementUV* uvs = FirstUVs(channel);
    if (!uvs) return;
    uvs->Clear();
    // A mapping outside these three, such as eByPolygon, is stored as eNone.
    const bool isMapped = mapping == Element::eAllSame || mapping == Element::eByPolygonVertex ||
                          mapping == Element::eByControlPoint;
    uvs->SetMappingMode(isMapped ? mapping : Element::eNone);
    // Only values by polygon vertex get indices, so SetTextureUVIndex has no effect after the
    // other mappings.
    uvs->SetReferenceMode(mapping == Element::eByPolygonVertex ? Element::eIndexToDirect : Element::eDirect);
}

// ---- Materials and textures of layer 0

void FbxMesh::InitMaterialIndices(Element::EMappingMode mapping) {
    FbxLayer& layer = FirstLayer();
    if (!layer.GetMaterials()) layer.SetMaterials(FbxLayerElementMaterial::Create(this, ""));
    FbxLayerElementMaterial& materials = *layer.GetMaterials();
    // Control points need their own branch, because InitPolygonIndices would turn that mapping
    // into eAllSame.
    if (mapping != Element::eByControlPoint) {
        InitPolygonIndices(materials, mapping);
        return;
    }
    materials.SetReferenceMode(Element::eIndexToDirect);
    materials.GetIndexArray().Clear();
    // Without control points the mapping mode keeps its former value, though the reference mode is
    // set and the indices are gone.
    if (GetControlPointsCount() == 0) return;
    materials.SetMappingMode(mapping);
    materials.GetIndexArray().SetCount(GetControlPointsCount());
}

void FbxMesh::InitTextureIndices(Element::EMappingMode mapping, Element::EType channel) {
    if (!Element::IsTextureChannel(channel)) return;
    FbxLayer& layer = FirstLayer();
    if (!layer.GetTextures(channel)) layer.SetTextures(channel, FbxLayerElementTexture::Create(this, ""));
    // The textures exist by now unless they couldn't be set, and the overload ignores null.
    InitTextureIndices(layer.GetTextures(channel), mapping);
}

void FbxMesh::InitTextureIndices(FbxLayerElementTexture* textures, Element::EMappingMode mapping) {
    if (textures) InitPolygonIndices(*textures, mapping);
}

// Any mapping but eByPolygon falls back to one index for the whole mesh: eByPolygonVertex on a
// mesh of 12 polygons gives eAllSame and 1 index, eByPolygon gives 12.
template <class Indexed>
void FbxMesh::InitPolygonIndices(Indexed& element, Element::EMappingMode mapping) {
    const bool isByPolygon = mapping == Element::eByPolygon;
    element.SetReferenceMode(Element::eIndexToDirect);
    element.SetMappingMode(isByPolygon ? mapping : Element::eAllSame);
    element.GetIndexArray().Clear();
    element.GetIndexArray().SetCount(isByPolygon ? GetPolygonCount() : 1);
}

namespace {

// Hands out the element's index array if it uses one.
template <class Indexed>
bool GetIndices(const Indexed* element, FbxLayerElementArrayTemplate<int>** indices) {
    if (!indices) return false;
    // A direct element counts as having no indices: the result is false and the caller's pointer
    // becomes null.
    const bool isIndexed = element && element->GetReferenceMode() != Element::eDirect;
    *indices = isIndexed ? &const_cast<Indexed*>(element)->GetIndexArray() : nullptr;
    return isIndexed;
}

}  // namespace

bool FbxMesh::GetMaterialIndices(FbxLayerElementArrayTemplate<int>** indices) const {
    return GetIndices(GetLayer(0) ? GetLayer(0)->GetMaterials() : nullptr, indices);
}

bool FbxMesh::GetTextureIndices(FbxLayerElementArrayTemplate<int>** indices, Element::EType channel) const {
    return GetIndices(GetLayer(0) ? GetLayer(0)->GetTextures(channel) : nullptr, indices);
}

// ---- Creases and holes

namespace {

// The values of the first element of the kind, if there is one for each component; else null.
template <class Kind>
auto* SubdivisionValues(FbxLayerContainer& container, Element::EType type, Element::EMappingMode mapping) {
    FbxLayer* layer = container.GetLayer(0, type);
    // The cast isn't checked, so Kind must be the class that belongs to the type. The three
    // functions below keep these pairs together, and a new one has to do the same.
    auto* element = layer ? static_cast<Kind*>(layer->GetLayerElementOfType(type)) : nullptr;
    // An element with another mapping or with indices is treated like a missing one. Getters then
    // return their default and setters fail, so a place in the array can be taken as the number of
    // the component.
    const bool fits =
        element && element->GetMappingMode() == mapping && element->GetReferenceMode() == Element::eDirect;
    return fits ? &element->GetDirectArray() : nullptr;
}

// Vertex and edge creases share a class and differ only in type and mapping. The element is looked
// up anew on each call, so no pointer into a layer is kept.
auto* VertexCreases(FbxMesh& mesh) {
    return SubdivisionValues<FbxLayerElementCrease>(mesh, Element::eVertexCrease, Element::eByControlPoint);
}
auto* EdgeCreases(FbxMesh& mesh) {
    return SubdivisionValues<FbxLayerElementCrease>(mesh, Element::eEdgeCrease, Element::eByEdge);
}
auto* Holes(FbxMesh& mesh) {
    return SubdivisionValues<FbxLayerElementHole>(mesh, Element::eHole, Element::eByPolygon);
}

template <class T>
T GetValue(const FbxLayerElementArrayTemplate<T>* values, int index, int components) {
    // The default is 0 for a crease and false for a hole, so the result doesn't tell a missing
    // element from a value of that kind.
    return values && index >= 0 && index < components ? values->GetAt(index) : T();
}

template <class T>
bool SetValue(FbxLayerElementArrayTemplate<T>* values, int index, int components, T value) {
    // The array is never grown here: a component beyond its present count is refused, even if the
    // mesh has it.
    if (!values || index < 0 || index >= components || index >= values->GetCount()) return false;
    values->SetAt(index, value);
    // SetAt reports a failed write through the status of the array.
    return values->GetStatus() == FbxLayerElementArray::eSuccess;
}

template <class T>
bool GetValues(FbxLayerElementArrayTemplate<T>* values, FbxLayerElementArrayTemplate<T>** result) {
    // On failure the caller's pointer keeps its value, unlike in GetIndices, which sets it to
    // null.
    if (!values || !result) return false;
    *result = values;
    return true;
}

template <class T>
bool SetValues(FbxLayerElementArrayTemplate<T>* values, const FbxArray<T>* source) {
    // The element's own count decides how much is copied, so the source must hold at least as many
    // values. With 4 in the element and 6 in the source, the last 2 are ignored; an empty element
    // makes the call fail.
    const int count = values && source ? values->GetCount() : 0;
    T* to = count > 0 ? values->GetLocked() : nullptr;
    if (!to) return false;
    // Every way out after a successful GetLocked has to give the array back. Release wants the
    // address of a pointer, so it gets a copy and the one used for copying stays as it is.
    const FbxScopeGuard release([&] {
        T* data = to;
        values->Release(&data);
    });
    for (int i = 0; i < count; ++i) {
        to[i] = (*source)[i];
    }
    return true;
}

}  // namespace

// The index is checked against the control points, so a number out of range gives 0 just as a mesh
// without vertex creases does.
double FbxMesh::GetVertexCreaseInfo(int controlPoint) {
    return GetValue(VertexCreases(*this), controlPoint, GetControlPointsCount());
}
bool FbxMesh::GetVertexCreaseInfoArray(FbxLayerElementArrayTemplate<double>** values) {
    return GetValues(VertexCreases(*this), values);
}
bool FbxMesh::SetVertexCreaseInfo(int controlPoint, double weight) {
    return SetValue(VertexCreases(*this), controlPoint, GetControlPointsCount(), weight);
}
// Replaces the values that exist and creates no element: a mesh without vertex creases by control
// point returns false.
bool FbxMesh::SetVertexCreaseInfoArray(const FbxArray<double>* values) {
    return SetValues(VertexCreases(*this), values);
}

double FbxMesh::GetEdgeCreaseInfo(int edge) {
    return GetValue(EdgeCreases(*this), edge, GetMeshEdgeCount());
}
bool FbxMesh::GetEdgeCreaseInfoArray(FbxLayerElementArrayTemplate<double>** values) {
    return GetValues(EdgeCreases(*this), values);
}
// Edges are counted by the edge array, so a mesh whose edges were never built refuses every index.
bool FbxMesh::SetEdgeCreaseInfo(int edge, double weight) {
    return SetValue(EdgeCreases(*this), edge, GetMeshEdgeCount(), weight);
}
bool FbxMesh::SetEdgeCreaseInfoArray(const FbxArray<double>* values) {
    return SetValues(EdgeCreases(*this), values);
}

// False stands for a polygon that is no hole, a number out of range and a mesh without hole data
// alike.
bool FbxMesh::GetPolyHoleInfo(int polygon) {
    return GetValue(Holes(*this), polygon, GetPolygonCount());
}
bool FbxMesh::GetPolyHoleInfoArray(FbxLayerElementArrayTemplate<bool>** values) {
    return GetValues(Holes(*this), values);
}
bool FbxMesh::SetPolyHoleInfo(int polygon, bool hole) {
    return SetValue(Holes(*this), polygon, GetPolygonCount(), hole);
}
// As with the creases, the source needs a value for each entry the hole element already has.
bool FbxMesh::SetPolyHoleInfoArray(const FbxArray<bool>* values) {
    return SetValues(Holes(*this), values);
}

}  // namespace fbxsdk
