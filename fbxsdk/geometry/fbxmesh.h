// The polygon mesh: polygons whose corners name control points, edges, and the settings for subdivision.
//
// Polygons are stored one after the other: polygon p's corners are the polygon vertices from its first one
// on. Corners are stored as callers and files give them, so whoever goes from a corner to its control point
// tests it. An edge is stored as the polygon vertex at which it starts, and runs to the next corner of the
// polygon. The mesh owns everything in it. One thread at a time.
#pragma once

#include <span>
#include <vector>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/geometry/fbxsidetable.h"

namespace fbxsdk {

class FbxRemovedRuns;

class FbxMesh : public FbxGeometry {
    FBX_OBJECT(FbxMesh, FbxGeometry);

public:
    // Codes that are stored and returned unchanged.
    enum ESmoothness : int {};
    enum EBoundaryRule : int {};

    struct PolygonDef {
        int mIndex;  // the polygon vertex of the first corner
        int mSize;
        int mGroup;  // -1 for none
    };

    // The polygon vertices at each control point, in increasing order. A corner outside the control points
    // counts as the last one's.
    class ControlPointToVerticesMap {
    public:
        void Fill(const FbxMesh* mesh);
        bool Valid() const { return GetCount() > 0; }
        int GetCount() const { return static_cast<int>(mLists.size()); }
        // Appends empty lists; false for a count below 1.
        bool Init(int count);
        void Clear();
        // Null for a bad index.
        FbxArray<int>* GetVerticesArray(int controlPoint);
        FbxArray<int>* operator[](int controlPoint) { return GetVerticesArray(controlPoint); }

    private:
        FbxHeapVector<FbxArray<int>> mLists;
    };

    // Lists of components, end to end: those of i are the entries from start i to start i + 1.
    struct ComponentMap {
        FbxArray<int> mEntries;
        FbxArray<int> mRangeStarts;

        int GetDataCount(int i) const { return mRangeStarts[i + 1] - mRangeStarts[i]; }
        int GetData(int i, int index) const { return mEntries[mRangeStarts[i] + index]; }
        int GetComponentCount() const { return mRangeStarts.GetCount() - 1; }
    };

    // A sum of normals and their number.
    struct VertexNormalInfo {
        FbxVector4 mSum;
        int mCount;
    };

    // Empties the mesh.
    void Reset();

    // ---- Building polygons: BeginPolygon, AddPolygon for each corner, EndPolygon
    // Material and texture are recorded in layer 0's elements when these are by polygon; -1 for none. The
    // group isn't, and files have only what an FbxLayerElementPolygonGroup holds. `legacy`: the texture index
    // counts. A polygon without a material shows none: pass the index, after InitMaterialIndices(eByPolygon)
    // before the first polygon, or fill the element's index array at the end.
    void BeginPolygon(int material = -1, int texture = -1, int group = -1, bool legacy = true);
    // With a texture index for every texture channel: entries eTextureDiffuse and up are read.
    void BeginPolygonExt(int material, const int* textures);
    void PolySetTexture(FbxLayer* layer, int texture, FbxLayerElement::EType channel);
    // Raises std::runtime_error before the first BeginPolygon.
    void AddPolygon(int controlPoint, int uvIndex = -1);
    void EndPolygon() {}
    // Adds all polygons of a list in which each polygon's last corner is stored as -(control point + 1), as
    // the calls above would, in one pass. Corners behind the last such end are an open polygon.
    void AddPolygons(const int* corners, int count);

    // ---- Reading polygons
    int GetPolygonCount() const { return mPolygons.GetCount(); }
    // -1 for a bad index.
    int GetPolygonSize(int polygon) const;
    int GetPolygonVertexCount() const { return mPolygonVertices.GetCount(); }
    // The control point of a corner, as it was stored; -1 for a bad polygon or position.
    int GetPolygonVertex(int polygon, int position) const;
    // The control points of all corners; null without corners.
    int* GetPolygonVertices() const;
    // The polygon vertex of the polygon's first corner; -1 for a bad index.
    int GetPolygonVertexIndex(int polygon) const;
    // -1 beyond the polygons; a negative index raises std::runtime_error.
    int GetPolygonGroup(int polygon) const;
    // No layer element hears of it, see BeginPolygon.
    void SetPolygonGroup(int polygon, int group) { mPolygons[polygon].mGroup = group; }
    bool IsTriangleMesh() const;
    // The polygon in which the edge starts, or -1.
    int FindPolygonIndex(int edge) const;
    static int PolygonIndexCompare(const void* a, const void* b);
    // The control point of a polygon vertex, or the last of `count` when it lies outside them.
    int GetIndex(int polygonVertex, int count) const;
    // The control points' corners; the map is expected to be empty.
    void ComputeControlPointToVerticesMap(ControlPointToVerticesMap& map) const;

    // A corner's position in the element's direct array, which isn't checked against it. False for a corner
    // that isn't mapped. T: FbxVector2 or FbxVector4.
    template <class T>
    bool GetPolygonVertexLayerElementIndex(const FbxLayerElementTemplate<T>* element, int polygon,
                                           int position, int& index) const;
    // The corner's value. `allowUnmapped`: index -1 is a success that leaves the value alone.
    template <class T>
    bool GetPolygonVertexLayerElementValue(const FbxLayerElementTemplate<T>* element, int polygon,
                                           int position, T& value, bool allowUnmapped) const;

    // ---- UVs of layer 0, by texture channel
    void InitTextureUV(int count, FbxLayerElement::EType channel = FbxLayerElement::eTextureDiffuse);
    int AddTextureUV(const FbxVector2& uv, FbxLayerElement::EType channel = FbxLayerElement::eTextureDiffuse);
    bool GetTextureUV(FbxLayerElementArrayTemplate<FbxVector2>** values,
                      FbxLayerElement::EType channel = FbxLayerElement::eTextureDiffuse) const;
    int GetTextureUVCount(FbxLayerElement::EType channel = FbxLayerElement::eTextureDiffuse);
    FbxArray<FbxLayerElement::EType> GetAllChannelUV(int layer);
    int GetUVLayerCount() const;
    int GetTextureUVIndex(int polygon, int position,
                          FbxLayerElement::EType channel = FbxLayerElement::eTextureDiffuse);
    void SetTextureUVIndex(int polygon, int position, int uvIndex, FbxLayerElement::EType channel);

    // ---- Materials and textures of layer 0
    void InitMaterialIndices(FbxLayerElement::EMappingMode mapping);
    void InitTextureIndices(FbxLayerElement::EMappingMode mapping, FbxLayerElement::EType channel);
    void InitTextureIndices(FbxLayerElementTexture* textures, FbxLayerElement::EMappingMode mapping);
    void InitTextureUVIndices(FbxLayerElement::EMappingMode mapping,
                              FbxLayerElement::EType channel = FbxLayerElement::eTextureDiffuse);
    // False, with null, unless the element is there and uses indices.
    bool GetMaterialIndices(FbxLayerElementArrayTemplate<int>** indices) const;
    bool GetTextureIndices(FbxLayerElementArrayTemplate<int>** indices, FbxLayerElement::EType channel) const;

    // ---- Removing polygons, together with their edges and their data in all layers
    // The index, or -1 for a bad one.
    int RemovePolygon(int polygon);
    // There must be some.
    void RemovePolygons(const FbxRemovedRuns& polygons);
    void RemoveTextureIndex(FbxLayerElementTexture* textures, int polygon, int firstPolygonVertex);
    void RemoveUVIndex(FbxLayerElementUV* uvs, int polygon, int firstPolygonVertex);
    // Appends polygons with fewer than three corners, a corner of -1 or a point that occurs twice. True when
    // the list isn't empty; `checkOnly`: ends with the first one, which isn't appended.
    bool GetBadPolyIndices(FbxArray<int>& polygons, bool checkOnly) const;
    bool CheckSamePointTwice() const;
    // The number of removed polygons.
    int RemoveBadPolygons();

    // ---- Subdivision: settings that files carry for a smoothness of 2 and above
    ESmoothness GetMeshSmoothness() const { return mSubdivision.mSmoothness; }
    void SetMeshSmoothness(ESmoothness smoothness) { mSubdivision.mSmoothness = smoothness; }
    int GetMeshPreviewDivisionLevels() const { return mSubdivision.mPreviewDivisionLevels; }
    void SetMeshPreviewDivisionLevels(int levels) {
        mSubdivision.mPreviewDivisionLevels = levels < 0 ? 0 : levels;
    }
    int GetMeshRenderDivisionLevels() const { return mSubdivision.mRenderDivisionLevels; }
    void SetMeshRenderDivisionLevels(int levels) {
        mSubdivision.mRenderDivisionLevels = levels < 0 ? 0 : levels;
    }
    bool GetDisplaySubdivisions() const { return mSubdivision.mDisplaySubdivisions; }
    void SetDisplaySubdivisions(bool display) { mSubdivision.mDisplaySubdivisions = display; }
    EBoundaryRule GetBoundaryRule() const { return mSubdivision.mBoundaryRule; }
    void SetBoundaryRule(EBoundaryRule rule) { mSubdivision.mBoundaryRule = rule; }
    bool GetPreserveBorders() const { return mSubdivision.mPreserveBorders; }
    void SetPreserveBorders(bool preserve) { mSubdivision.mPreserveBorders = preserve; }
    bool GetPreserveHardEdges() const { return mSubdivision.mPreserveHardEdges; }
    void SetPreserveHardEdges(bool preserve) { mSubdivision.mPreserveHardEdges = preserve; }
    bool GetPropagateEdgeHardness() const { return mSubdivision.mPropagateEdgeHardness; }
    void SetPropagateEdgeHardness(bool propagate) { mSubdivision.mPropagateEdgeHardness = propagate; }

    // ---- Creases and holes: the first layer's element of the kind, when it is direct and mapped by control
    // point, by edge and by polygon. Without one, or for a bad index: 0, false, no change.
    double GetVertexCreaseInfo(int controlPoint);
    bool GetVertexCreaseInfoArray(FbxLayerElementArrayTemplate<double>** values);
    bool SetVertexCreaseInfo(int controlPoint, double weight);
    bool SetVertexCreaseInfoArray(const FbxArray<double>* values);
    double GetEdgeCreaseInfo(int edge);
    bool GetEdgeCreaseInfoArray(FbxLayerElementArrayTemplate<double>** values);
    bool SetEdgeCreaseInfo(int edge, double weight);
    bool SetEdgeCreaseInfoArray(const FbxArray<double>* values);
    bool GetPolyHoleInfo(int polygon);
    bool GetPolyHoleInfoArray(FbxLayerElementArrayTemplate<bool>** values);
    bool SetPolyHoleInfo(int polygon, bool hole);
    bool SetPolyHoleInfoArray(const FbxArray<bool>* values);

    // ---- Edges
    int GetMeshEdgeCount() const { return mEdges.GetCount(); }
    // New edges start at polygon vertex 0. A negative count changes nothing.
    void SetMeshEdgeCount(int count);
    // The polygon vertex at which each edge starts; null without edges.
    int* GetMeshEdges() const;
    // One edge for every pair of control points that a polygon side joins, in the order of appearance.
    void BuildMeshEdgeArray();
    using EdgeCollector = void (*)(FbxArray<int>& table, int polygonVertex, int* value);
    // Calls the collector for each of these edges, with the polygon vertex where it starts. The collector
    // leaves the value one above the edge's number.
    void FillMeshEdgeTable(FbxArray<int>& table, int* value, EdgeCollector collector);

    // The first edge that joins two control points, or -1; `reversed`: it runs from b to a. `limit`: how many
    // edges to look at, -1 for all.
    int GetMeshEdgeIndex(int a, int b, bool& reversed, int limit = -1);
    // The edge of the side that starts at the corner, or -1.
    int GetMeshEdgeIndexForPolygon(int polygon, int position);
    // The edge's control points; both -1 for a bad edge.
    void GetMeshEdgeVertices(int edge, int& start, int& end) const;

    // Many questions, or many new edges, go quickly between the two calls of a pair. Polygons, points and
    // edges stay as they are meanwhile, except through the functions of the pair.
    void BeginGetMeshEdgeVertices();
    void EndGetMeshEdgeVertices();
    void BeginGetMeshEdgeIndexForPolygon();
    void EndGetMeshEdgeIndexForPolygon();
    void BeginAddMeshEdgeIndex();
    void EndAddMeshEdgeIndex();

    // Appends the edge between two control points; its index, or -1. `checkForDuplicates`: refuses one that
    // is there.
    int AddMeshEdgeIndex(int a, int b, bool checkForDuplicates);
    int AddMeshEdgeIndexForPolygon(int polygon, int position);
    // Makes the edge join two control points; the index, -1, or -2 for one that is there.
    int SetMeshEdgeIndex(int edge, int a, int b, bool checkForDuplicates, int limit = -1);
    // Makes the edge start at the corner, unless an edge joins the side's control points already.
    bool SetMeshEdgeIndex(int edge, int polygon, int position);
    // Removes the edges of an increasing list, with their data in the layers. The list's size, or -1.
    int RemoveDuplicatedEdges(const FbxArray<int>& edges);

    // For every edge its polygons, and for every polygon its edges.
    void ComputeComponentMaps(ComponentMap& edgeToPolygons, ComponentMap& polygonToEdges);

    // ---- Normals, in layer 0
    // False without layer 0. `byControlPoint`: smooth everywhere, else as the smoothing elements say,
    // where any value above 0 is smooth: groups aren't told apart. A corner beside a smooth edge gets the
    // average of all polygons at its point, also of those beyond hard edges.
    bool GenerateNormals(bool overwrite = false, bool byControlPoint = false, bool clockwise = false);
    void GenerateNormalsByCtrlPoint(bool clockwise);
    // One entry for each control point, or corner; none when a corner names no control point.
    void ComputeNormalsPerCtrlPoint(FbxArray<VertexNormalInfo>& normals, bool clockwise = false);
    void ComputeNormalsPerPolygonVertex(FbxArray<VertexNormalInfo>& normals, bool clockwise = false);
    // For each polygon vertex, whether a smoothing element makes it smooth.
    std::vector<bool> SmoothCorners();
    // Makes the normals equal where those of a mesh with the same polygons are.
    bool ConformNormalsTo(const FbxMesh* mesh);
    // Whether normals stand on the side from which the corners run counter-clockwise. They have to be by
    // control point.
    bool CheckIfVertexNormalsCCW();
    bool GetPolygonVertexNormal(int polygon, int position, FbxVector4& normal) const;
    // Of all corners; the array is empty when the answer is false.
    bool GetPolygonVertexNormals(FbxArray<FbxVector4>& normals) const;

    // ---- UVs and tangents
    bool GetPolygonVertexUV(int polygon, int position, const char* uvSetName, FbxVector2& uv,
                            bool& unmapped) const;
    // Of all corners, with the list of those that aren't mapped.
    bool GetPolygonVertexUVs(const char* uvSetName, FbxArray<FbxVector2>& uvs,
                             FbxArray<int>* unmapped = nullptr) const;
    // Tangents and binormals for a UV set, in its layer.
    bool GenerateTangentsData(FbxLayerElementUV* uvs, int layer, bool overwrite = false,
                              bool ignoreHandedness = false);
    bool GenerateTangentsData(const char* uvSetName, bool overwrite = false, bool ignoreHandedness = false);
    // For the diffuse UVs of that layer.
    bool GenerateTangentsData(int uvSetLayer, bool overwrite = false, bool ignoreHandedness = false);
    bool GenerateTangentsDataForAllUVSets(bool overwrite = false, bool ignoreHandedness = false);

    // ---- Splitting and merging control points
    // Gives each corner a control point of its own. The diffuse UVs go into the channel. A mesh with edges
    // loses its smoothing.
    bool SplitPoints(FbxLayerElement::EType channel = FbxLayerElement::eTextureDiffuse);
    // For every control point the one that it merges into. True when two are close to each other.
    bool BuildMergeList(FbxArray<int>& mergeList, bool exportAsMerge = false);
    void MergePointsForPolygonVerteNormals(FbxArray<int>& mergeList);

    FbxObject& Copy(const FbxObject& other) override;
    void Compact() override;
    EType GetAttributeType() const override { return eMesh; }

private:
    struct Subdivision {
        ESmoothness mSmoothness{};
        int mPreviewDivisionLevels = 0;
        int mRenderDivisionLevels = 0;
        bool mDisplaySubdivisions = false;
        EBoundaryRule mBoundaryRule{};
        bool mPreserveBorders = false;
        bool mPreserveHardEdges = false;
        bool mPropagateEdgeHardness = false;
    };

    bool HasCorner(int polygon, int position) const;
    bool IsControlPoint(int index) const { return index >= 0 && index < GetControlPointsCount(); }
    // The polygon that a polygon vertex belongs to, and the vertex behind it there; -1 for one in no polygon.
    int PolygonOf(int polygonVertex) const;
    int NextCorner(int polygonVertex) const;
    // The control points that a polygon's side joins, by the polygon vertex where it starts.
    FbxPointPair SideAt(int polygonVertex) const;

    // Calls visit(polygon vertex, first side) for every side, with the first one of the same points.
    template <class Visit>
    void VisitSides(FbxSideTable& sides, const Visit& visit) const;
    // With the lookup of sides: the first side of the same points.
    int FirstSide(int polygonVertex) const;
    // The first side that joins two control points, or -1.
    int FindSide(int a, int b) const;
    void SetEdgeStart(int edge, int polygonVertex);

    // Whether every corner names a control point.
    bool HasOnlyValidCorners() const;
    bool HasSamePolygons(const FbxMesh& mesh) const;
    // Calls visit(polygon vertex, its normal, the polygon's normal) for all corners, which must be valid. The
    // normals are as long as the areas that they stand on.
    template <class Visit>
    void VisitCornerNormals(bool clockwise, const Visit& visit) const;
    // One for each control point, of length 1.
    std::vector<FbxVector4> AverageNormals(bool clockwise);
    // For an element that has one value for each corner.
    void MapByCorner(FbxLayerElement& element) const;

    // The tangent and binormal of each corner by itself, then one for all corners of a point that agree.
    void ComputeTangents(const FbxLayerElementUV& uvSet, std::span<FbxVector4> tangents,
                         std::span<FbxVector4> binormals) const;
    void MergeTangents(const FbxLayerElementUV& uvSet, bool ignoreHandedness, std::span<FbxVector4> tangents,
                       std::span<FbxVector4> binormals) const;

    // Gives every side an edge of its own.
    void SplitEdges();
    // Writes the diffuse UVs by control point, given the point that each corner will have.
    void SplitUVs(FbxLayerElementUV& target, const std::vector<int>& cornerPoints, int points);

    template <class Kind>
    void RemovePolygonFrom(Kind* element, int polygon, int firstPolygonVertex);
    // Lets the edges that start at these corners start at others with the same side; edges without one are
    // removed.
    void MoveEdgesOff(const FbxRemovedRuns& corners);
    void RemoveEdges(const FbxRemovedRuns& edges);

    // Layer 0's UVs, made when they are missing. Null for a type that is no texture channel.
    FbxLayerElementUV* FirstUVs(FbxLayerElement::EType channel);
    // Layer 0's UVs if they have an index for the corner, or room for it; else null.
    FbxLayerElementUV* IndexedUVs(int polygon, int position, FbxLayerElement::EType channel);
    // Makes the element one of indices: one for each polygon, or one for all.
    template <class Indexed>
    void InitPolygonIndices(Indexed& element, FbxLayerElement::EMappingMode mapping);
    // Gives all polygons from the first one on an index, in an element with indices for polygons.
    template <class Indexed>
    void RecordIndex(Indexed* element, int firstPolygon, int index);

    FbxArray<PolygonDef> mPolygons;
    FbxArray<int> mPolygonVertices;
    FbxArray<int> mEdges;

    Subdivision mSubdivision;

    // The lookup of sides, open while edges are added or asked for by polygon. For the first side of two
    // control points the number of the first edge there, -1 without one; for other sides -2 - the first one.
    FbxSideTable mSides;
    FbxHeapVector<int> mSideEdges;
    bool mAddingEdges = false;
    // The numbers are those that BuildMeshEdgeArray would give: the mesh has no edges.
    bool mNumbersSides = false;

    // The edge-vertex lookup: for each polygon's last corner the first one, -1 for other corners.
    FbxHeapVector<int> mWrapCorners;
};

// Collectors for FillMeshEdgeTable: the start of each edge, and the edge of each start.
void FillEdgeArray(FbxArray<int>& table, int polygonVertex, int* value);
void FillV2Edge(FbxArray<int>& table, int polygonVertex, int* value);

// The tangents and binormals of a triangle's three corners, from their positions, normals and UVs.
void ComputeTangentsForTriangle(FbxVector4* tangents, FbxVector4* binormals, const FbxVector4* points,
                                const FbxVector4* normals, const FbxVector2* uvs);

}  // namespace fbxsdk
