// Polygons: building and reading them, and the lists of corners at each control point.
#include "fbxsdk/geometry/fbxmesh.h"

#include <algorithm>
#include <cstdint>
#include <vector>

namespace fbxsdk {

// ---- Life

void FbxMesh::Reset() {
    // The lookups describe the polygons and edges that are emptied below, so they are closed
    // first.
    EndAddMeshEdgeIndex();
    EndGetMeshEdgeVertices();
    mPolygons.Clear();
    mPolygonVertices.Clear();
    mEdges.Clear();
    mSubdivision = {};
    InitControlPoints(0);
    ClearLayers();
}

FbxObject& FbxMesh::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxGeometry::Copy(other);
    // The source's lookups aren't taken over, and those open here describe the old polygons and
    // edges; after a copy they have to be opened anew.
    EndAddMeshEdgeIndex();
    EndGetMeshEdgeVertices();
    const auto& mesh = static_cast<const FbxMesh&>(other);
    mPolygons = mesh.mPolygons;
    mPolygonVertices = mesh.mPolygonVertices;
    mEdges = mesh.mEdges;
    mSubdivision = mesh.mSubdivision;
    return *this;
}

void FbxMesh::Compact() {
    mPolygons.Compact();
    mPolygonVertices.Compact();
    mEdges.Compact();
    FbxGeometry::Compact();
}

// ---- Building polygons

template <class Indexed>
void FbxMesh::RecordIndex(Indexed* element, int firstPolygon, int index) {
    // Only an element with indices by polygon has an entry for each polygon; a missing, direct or
    // otherwise mapped one is passed over.
    const bool isByPolygon = element && element->GetMappingMode() == FbxLayerElement::eByPolygon &&
                             element->GetReferenceMode() != FbxLayerElement::eDirect;
    if (!isByPolygon) return;
    auto& indices = element->GetIndexArray();
    // Sizes the array for all polygons, then writes from firstPolygon on; this function gives
    // earlier entries no new value.
    indices.SetCount(GetPolygonCount());
    for (int polygon = firstPolygon; polygon < GetPolygonCount(); ++polygon) {
        indices.SetAt(polygon, index);
    }
}

void FbxMesh::BeginPolygon(int material, int texture, int group, bool legacy) {
    // The polygon starts empty at the end of the corner list, as {6, 0, group} after two
    // triangles. AddPolygon appends there, so only the last polygon can grow.
    mPolygons.Add({GetPolygonVertexCount(), 0, group});
    FbxLayer& layer = FirstLayer();
    const int polygon = GetPolygonCount() - 1;
    // Only the first polygon can bring the element into being. When a later one is the first with
    // a material, its index goes nowhere.
    if (!layer.GetMaterials() && polygon == 0 && material != -1) {
        layer.SetMaterials(FbxLayerElementMaterial::Create(this, ""));
    }
    RecordIndex(layer.GetMaterials(), polygon, material);
    if (legacy) PolySetTexture(&layer, texture, FbxLayerElement::eTextureDiffuse);
}

void FbxMesh::BeginPolygonExt(int material, const int* textures) {
    // With legacy off no texture is recorded here, as the loop below does that for each channel.
    // The call also makes sure of layer 0, which the loop uses.
    BeginPolygon(material, -1, -1, false);
    if (!textures) return;
    for (int channel = FbxLayerElement::eTextureDiffuse; FbxLayerElement::IsTextureChannel(channel);
         ++channel) {
        PolySetTexture(GetLayer(0), textures[channel], static_cast<FbxLayerElement::EType>(channel));
    }
}

void FbxMesh::PolySetTexture(FbxLayer* layer, int texture, FbxLayerElement::EType channel) {
    if (!layer || !FbxLayerElement::IsTextureChannel(channel)) return;
    // As with materials, the element is made only while the mesh has a single polygon; -1 never
    // makes one.
    if (!layer->GetTextures(channel) && GetPolygonCount() == 1 && texture != -1) {
        layer->SetTextures(channel, FbxLayerElementTexture::Create(this, ""));
    }
    RecordIndex(layer->GetTextures(channel), GetPolygonCount() - 1, texture);
}

void FbxMesh::AddPolygon(int controlPoint, int uvIndex) {
    // Fetched before the corner is added, so that without a polygon the call fails with the corner
    // list unchanged.
    PolygonDef& polygon = mPolygons[GetPolygonCount() - 1];
    mPolygonVertices.Add(controlPoint);
    if (uvIndex != -1 && GetLayer(0)) {
        FbxLayerElementUV& uvs = *FirstUVs(FbxLayerElement::eTextureDiffuse);
        if (uvs.GetMappingMode() == FbxLayerElement::eByPolygonVertex &&
            uvs.GetReferenceMode() == FbxLayerElement::eIndexToDirect) {
            // Sized by all corners so far, this one included, so the index lands at this corner
            // even when earlier ones came without a UV index.
            uvs.GetIndexArray().SetCount(GetPolygonVertexCount());
            uvs.GetIndexArray().SetLast(uvIndex);
        }
    }
    ++polygon.mSize;
}

// Takes 0 1 -3 2 3 as two polygons: ~-3 is 2, which closes the triangle 0 1 2, and the corners 2 3
// stay as an open polygon of size 2. On an empty mesh this stores {0, 3, -1} and {3, 2, -1}.
void FbxMesh::AddPolygons(const int* corners, int count) {
    if (!corners || count <= 0) return;
    const auto isEnd = [](int corner) { return corner < 0; };
    const auto ends = std::count_if(corners, corners + count, isEnd);
    const int firstPolygon = GetPolygonCount();
    const int firstCorner = GetPolygonVertexCount();
    // An open rest needs a polygon beyond the counted ends. The number must match what the loop
    // writes, as it goes through a bare pointer.
    const bool isLastOpen = !isEnd(corners[count - 1]);
    mPolygonVertices.Grow(count);
    mPolygons.Grow(static_cast<int>(ends) + isLastOpen);

    // Taken after both arrays have grown, since growing can move their storage.
    int* to = mPolygonVertices.GetArray() + firstCorner;
    PolygonDef* polygon = mPolygons.GetArray() + firstPolygon;
    int start = 0;
    for (int i = 0; i < count; ++i) {
        // -(corner + 1), without the overflow of the lowest number.
        to[i] = isEnd(corners[i]) ? ~corners[i] : corners[i];
        // A polygon closes at an end mark or at the last corner of the list, whichever comes
        // first.
        if (!isEnd(corners[i]) && i != count - 1) continue;
        *polygon++ = {firstCorner + start, i + 1 - start, -1};
        start = i + 1;
    }
    FbxLayer& layer = FirstLayer();
    // These polygons come without material and texture, and the -1 entries keep the by-polygon
    // index arrays as long as the polygon list.
    RecordIndex(layer.GetMaterials(), firstPolygon, -1);
    RecordIndex(layer.GetTextures(FbxLayerElement::eTextureDiffuse), firstPolygon, -1);
}

// ---- Reading polygons

bool FbxMesh::HasCorner(int polygon, int position) const {
    return polygon >= 0 && polygon < GetPolygonCount() && position >= 0 &&
           position < mPolygons[polygon].mSize;
}

int FbxMesh::GetPolygonSize(int polygon) const {
    return polygon >= 0 && polygon < GetPolygonCount() ? mPolygons[polygon].mSize : -1;
}

int FbxMesh::GetPolygonVertex(int polygon, int position) const {
    return HasCorner(polygon, position) ? mPolygonVertices[mPolygons[polygon].mIndex + position] : -1;
}

int* FbxMesh::GetPolygonVertices() const {
    // The caller gets the mesh's own storage, so writes through the pointer change the corners
    // without any test.
    return const_cast<int*>(mPolygonVertices.GetArray());
}

int FbxMesh::GetPolygonVertexIndex(int polygon) const {
    return polygon >= 0 && polygon < GetPolygonCount() ? mPolygons[polygon].mIndex : -1;
}

int FbxMesh::GetPolygonGroup(int polygon) const {
    return polygon < GetPolygonCount() ? mPolygons[polygon].mGroup : -1;
}

bool FbxMesh::IsTriangleMesh() const {
    // Also true for a mesh without polygons.
    return std::all_of(mPolygons.begin(), mPolygons.end(),
                       [](const PolygonDef& polygon) { return polygon.mSize == 3; });
}

// Stored corners can be anything, so a bad one is led to the last point: with a count of 8, both
// -1 and 12 give 7. A count of 0 gives -1. The polygon vertex itself has to exist.
int FbxMesh::GetIndex(int polygonVertex, int count) const {
    const int index = mPolygonVertices[polygonVertex];
    return index >= 0 && index < count ? index : count - 1;
}

// Compares polygons as ranges of corners, and ranges that overlap count as equal. {0, 3} comes
// before {3, 4}, but equals {2, 1}, so a range of size 1 can serve as the key in a search for the
// polygon around a corner.
int FbxMesh::PolygonIndexCompare(const void* a, const void* b) {
    const auto& first = *static_cast<const PolygonDef*>(a);
    const auto& second = *static_cast<const PolygonDef*>(b);
    if (first.mIndex < second.mIndex) return first.mIndex + first.mSize <= second.mIndex ? -1 : 0;
    if (first.mIndex == second.mIndex) return 0;
    return second.mIndex + second.mSize <= first.mIndex ? 1 : 0;
}

int FbxMesh::PolygonOf(int polygonVertex) const {
    const int count = GetPolygonCount();
    if (polygonVertex < 0 || polygonVertex >= GetPolygonVertexCount() || count == 0) return -1;
    const PolygonDef* polygons = mPolygons.GetArray();
    const auto holds = [&](int polygon) {
        const int position = polygonVertex - polygons[polygon].mIndex;
        return position >= 0 && position < polygons[polygon].mSize;
    };
    // Right at once where all polygons have the same size.
    const int guess = static_cast<int>(std::int64_t{polygonVertex} * count / GetPolygonVertexCount());
    // In a mesh of 10 quads, vertex 17 gives 17 * 10 / 40 = 4, and polygon 4 holds 16 to 19. The
    // guess stays below the polygon count because the vertex is below the vertex count.
    if (holds(guess)) return guess;
    // Finds the first polygon that starts behind the vertex; the one before it is the candidate.
    // This needs starts that never fall. With sizes 3, 5 and 4, vertex 3 is guessed in polygon 0,
    // but the first start above 3 is polygon 2's, so polygon 1 is found. Of several equal starts
    // the last is taken, which skips empty polygons.
    const PolygonDef* behind =
        std::upper_bound(polygons, polygons + count, polygonVertex,
                         [](int vertex, const PolygonDef& polygon) { return vertex < polygon.mIndex; });
    const int found = static_cast<int>(behind - polygons) - 1;
    return found >= 0 && holds(found) ? found : -1;
}

int FbxMesh::FindPolygonIndex(int edge) const {
    return edge >= 0 && edge < GetMeshEdgeCount() ? PolygonOf(mEdges[edge]) : -1;
}

// ---- The corners at each control point

bool FbxMesh::ControlPointToVerticesMap::Init(int count) {
    if (count < 1) return false;
    mLists.resize(mLists.size() + static_cast<std::size_t>(count));
    return true;
}

void FbxMesh::ControlPointToVerticesMap::Clear() {
    mLists = {};
}

FbxArray<int>* FbxMesh::ControlPointToVerticesMap::GetVerticesArray(int controlPoint) {
    const bool isThere = controlPoint >= 0 && controlPoint < GetCount();
    return isThere ? &mLists[static_cast<std::size_t>(controlPoint)] : nullptr;
}

void FbxMesh::ControlPointToVerticesMap::Fill(const FbxMesh* mesh) {
    // Init refuses a mesh without control points, so below there is a last list for bad corners to
    // go to.
    if (!mesh || !Init(mesh->GetControlPointsCount())) return;
    const int corners = mesh->GetPolygonVertexCount();
    // The first pass only counts, so that each list can reserve its room once. Both passes go
    // through GetIndex with the same count and so agree on the list for each corner.
    std::vector<int> sizes(mLists.size());
    for (int i = 0; i < corners; ++i) {
        ++sizes[static_cast<std::size_t>(mesh->GetIndex(i, GetCount()))];
    }
    for (std::size_t point = 0; point < sizes.size(); ++point) {
        mLists[point].Reserve(sizes[point]);
    }
    // Running through the corners in order is what makes each list increase.
    for (int i = 0; i < corners; ++i) {
        mLists[static_cast<std::size_t>(mesh->GetIndex(i, GetCount()))].Add(i);
    }
}

void FbxMesh::ComputeControlPointToVerticesMap(ControlPointToVerticesMap& map) const {
    map.Fill(this);
}

}  // namespace fbxsdk
