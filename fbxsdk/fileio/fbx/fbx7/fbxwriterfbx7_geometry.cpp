// What the records of geometries hold beside their properties. The reader's side is
// fbxreaderfbxbase_geometry.cpp.
#include <algorithm>
#include <vector>

#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7geometrytokens.h"
#include "fbxsdk/geometry/fbxboundary.h"
#include "fbxsdk/geometry/fbxgeometryconverter.h"
#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/geometry/fbxtrimnurbssurface.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

namespace {

constexpr int kGeometryVersion = 124;

void WriteIntegers(FbxIO& container, const char* name, std::initializer_list<int> values) {
    container.FieldWriteBegin(name);
    for (const int value : values)
        container.FieldWriteI(value);
    container.FieldWriteEnd();
}

// Nothing without values.
void WriteIntegers(FbxIO& container, const char* name, const int* values, int count) {
    if (!values || count <= 0) return;
    container.FieldWriteBegin(name);
    container.FieldWriteArrayI(count, values);
    container.FieldWriteEnd();
}

void WriteKnots(FbxIO& container, const char* name, const double* knots, int count) {
    if (!knots || count <= 0) return;
    container.FieldWriteBegin(name);
    container.FieldWriteArrayD(count, knots);
    container.FieldWriteEnd();
}

// The last value of a list stands for the end of its polygon, or line, as its complement.
void MarkEnd(int& value) {
    if (value >= 0) value = ~value;
}

// What both classes of surfaces write after their order.
template <class Surface>
void WriteGrid(FbxIO& container, const Surface& surface) {
    WriteIntegers(container, "Dimensions", {surface.GetUCount(), surface.GetVCount()});
    WriteIntegers(container, "Step", {surface.GetUStep(), surface.GetVStep()});
    container.FieldWriteBegin("Form");
    container.FieldWriteC(FindFbx7Token(kFbx7SurfaceForms, surface.GetUType(), "Open"));
    container.FieldWriteC(FindFbx7Token(kFbx7SurfaceForms, surface.GetVType(), "Open"));
    container.FieldWriteEnd();
}

template <class Surface>
void WriteSurfaceDisplay(FbxIO& container, const Surface& surface) {
    WriteIntegers(container, "SurfaceDisplay",
                  {static_cast<int>(surface.GetSurfaceMode()), surface.GetUStep(), surface.GetVStep()});
}

// The copy that the surface wants to be written in its place; null when it is to be written itself.
template <class Surface>
FbxFlippedCopy<Surface> CopyForFile(FbxManager& manager, const Surface& surface) {
    const bool swapUV = surface.GetApplyFlipUV();
    const bool swapLinks = surface.GetApplyFlipLinks();
    if (!swapUV && !swapLinks) return nullptr;
    return FbxGeometryConverter(&manager).CopyFlipped(&surface, swapUV, swapLinks);
}

}  // namespace

// -- Common records --

void FbxWriterFbx7_Impl::WriteControlPoints(const char* name, int count, const FbxVector4* points,
                                            const FbxAMatrix& pivot, bool withWeight) {
    if (count < 1 || !points) return;
    const int size = withWeight ? 4 : 3;
    std::vector<FbxVector4> moved;
    if (pivot != FbxAMatrix()) {
        moved.resize(static_cast<std::size_t>(count));
        std::transform(points, points + count, moved.begin(), [&pivot](const FbxVector4& point) {
            FbxVector4 result = pivot.MultT(point);
            result[3] = point[3];
            return result;
        });
        points = moved.data();
    }
    mContainer->FieldWriteBegin(name);
    mContainer->FieldWriteArrayD(count, points->Buffer(), size, sizeof(FbxVector4));
    mContainer->FieldWriteEnd();
}

void FbxWriterFbx7_Impl::WriteControlPoints(const char* name, const FbxGeometry& geometry, bool withWeight) {
    FbxAMatrix pivot;
    WriteControlPoints(name, geometry.GetControlPointsCount(), geometry.GetControlPoints(),
                       geometry.GetPivot(pivot), withWeight);
}

bool FbxWriterFbx7_Impl::WriteGeometry(FbxGeometry& geometry) {
    mContainer->FieldWriteI("GeometryVersion", kGeometryVersion);
    FbxMultiMap typedIndices(20);
    if (geometry.GetAttributeType() == FbxNodeAttribute::eMesh) {
        WriteFbxLayerElementNormals(geometry, typedIndices);
        WriteFbxLayerElementBinormals(geometry, typedIndices);
        WriteFbxLayerElementTangents(geometry, typedIndices);
        WriteFbxLayerElementPolygonGroups(geometry, typedIndices);
        WriteFbxLayerElementVertexColors(geometry, typedIndices);
        WriteFbxLayerElementUVs(geometry, typedIndices);
        WriteFbxLayerElementSmoothing(geometry, typedIndices);
        WriteFbxLayerElementUserData(geometry, typedIndices);
        WriteFbxLayerElementVisibility(geometry, typedIndices);
        WriteFbxLayerElementEdgeCrease(geometry, typedIndices);
        WriteFbxLayerElementVertexCrease(geometry, typedIndices);
        WriteFbxLayerElementHole(geometry, typedIndices);
    }
    WriteFbxLayerElementMaterials(geometry, typedIndices);
    WriteLayers(geometry, typedIndices);
    if (GetRulesVersion() == 201100 && geometry.GetAttributeType() != FbxNodeAttribute::eTrimNurbsSurface)
        WriteNestedShapes(geometry);
    return true;
}

bool FbxWriterFbx7_Impl::WriteGeometryAttribute(FbxNodeAttribute* attribute) {
    switch (attribute->GetAttributeType()) {
        case FbxNodeAttribute::eMesh:
            return WriteMesh(static_cast<FbxMesh&>(*attribute));
        case FbxNodeAttribute::eNurbs:
            return WriteNurb(static_cast<FbxNurbs&>(*attribute));
        case FbxNodeAttribute::eNurbsSurface:
            return WriteNurbsSurface(static_cast<FbxNurbsSurface&>(*attribute));
        case FbxNodeAttribute::eTrimNurbsSurface:
            return WriteTrimNurbsSurface(static_cast<FbxTrimNurbsSurface&>(*attribute));
        case FbxNodeAttribute::eBoundary:
            return WriteBoundary(static_cast<FbxBoundary&>(*attribute));
        case FbxNodeAttribute::ePatch:
            return WritePatch(static_cast<FbxPatch&>(*attribute));
        case FbxNodeAttribute::eNurbsCurve:
            return WriteNurbsCurve(static_cast<FbxNurbsCurve&>(*attribute));
        case FbxNodeAttribute::eLine:
            return WriteLine(static_cast<FbxLine&>(*attribute));
        case FbxNodeAttribute::eShape:
            return WriteShape(static_cast<FbxShape&>(*attribute));
        default:
            return true;
    }
}

// -- Meshes --

bool FbxWriterFbx7_Impl::WriteMesh(FbxMesh& mesh) {
    if (mesh.GetControlPointsCount() < 1) return true;
    WriteMeshSmoothness(mesh);
    WriteMeshVertices(mesh);
    WriteMeshPolyVertexIndex(mesh);
    WriteMeshEdges(mesh);
    return WriteGeometry(mesh);
}

bool FbxWriterFbx7_Impl::WriteMeshSmoothness(const FbxMesh& mesh) {
    // 0 and 1 show the mesh as it is.
    if (mesh.GetMeshSmoothness() < 2) return true;
    mContainer->FieldWriteI("Smoothness", mesh.GetMeshSmoothness());
    mContainer->FieldWriteI("PreviewDivisionLevels", mesh.GetMeshPreviewDivisionLevels());
    mContainer->FieldWriteI("RenderDivisionLevels", mesh.GetMeshRenderDivisionLevels());
    mContainer->FieldWriteB("DisplaySubdivisions", mesh.GetDisplaySubdivisions());
    mContainer->FieldWriteI("BoundaryRule", mesh.GetBoundaryRule());
    mContainer->FieldWriteB("PreserveBorders", mesh.GetPreserveBorders());
    mContainer->FieldWriteB("PreserveHardEdges", mesh.GetPreserveHardEdges());
    mContainer->FieldWriteB("PropagateEdgeHardness", mesh.GetPropagateEdgeHardness());
    return true;
}

bool FbxWriterFbx7_Impl::WriteMeshVertices(const FbxMesh& mesh) {
    WriteControlPoints("Vertices", mesh, false);
    return true;
}

bool FbxWriterFbx7_Impl::WriteMeshPolyVertexIndex(const FbxMesh& mesh) {
    const int polygonCount = mesh.GetPolygonCount();
    const int count = mesh.GetPolygonVertexCount();
    if (polygonCount < 1 || count < 1) return true;
    std::vector<int> corners(mesh.GetPolygonVertices(), mesh.GetPolygonVertices() + count);
    // A negative one would read as the end of a polygon.
    for (int& corner : corners)
        corner = std::max(corner, 0);
    for (int polygon = 1; polygon < polygonCount; ++polygon) {
        const int start = mesh.GetPolygonVertexIndex(polygon);
        if (start > 0 && start <= count) MarkEnd(corners[static_cast<std::size_t>(start) - 1]);
    }
    MarkEnd(corners.back());
    WriteIntegers(*mContainer, "PolygonVertexIndex", corners.data(), count);
    return true;
}

bool FbxWriterFbx7_Impl::WriteMeshEdges(const FbxMesh& mesh) {
    WriteIntegers(*mContainer, "Edges", mesh.GetMeshEdges(), mesh.GetMeshEdgeCount());
    return true;
}

// -- Surfaces --

bool FbxWriterFbx7_Impl::WriteNurb(FbxNurbs& original) {
    const FbxFlippedCopy<FbxNurbs> flipped = CopyForFile(mManager, original);
    FbxNurbs& nurbs = flipped ? *flipped : original;
    if (nurbs.GetControlPointsCount() < 1) return true;
    mContainer->FieldWriteI("NurbVersion", 200);
    WriteSurfaceDisplay(*mContainer, nurbs);
    WriteIntegers(*mContainer, "NurbOrder",
                  {static_cast<int>(nurbs.GetUOrder()), static_cast<int>(nurbs.GetVOrder())});
    WriteGrid(*mContainer, nurbs);
    WriteControlPoints("Points", nurbs, true);
    WriteIntegers(*mContainer, "MultiplicityU", nurbs.GetUMultiplicityVector(), nurbs.GetUCount());
    WriteIntegers(*mContainer, "MultiplicityV", nurbs.GetVMultiplicityVector(), nurbs.GetVCount());
    WriteKnots(*mContainer, "KnotVectorU", nurbs.GetUKnotVector(), nurbs.GetUKnotCount());
    WriteKnots(*mContainer, "KnotVectorV", nurbs.GetVKnotVector(), nurbs.GetVKnotCount());
    return WriteGeometry(nurbs);
}

bool FbxWriterFbx7_Impl::WriteNurbsSurface(FbxNurbsSurface& original) {
    const FbxFlippedCopy<FbxNurbsSurface> flipped = CopyForFile(mManager, original);
    FbxNurbsSurface& surface = flipped ? *flipped : original;
    if (surface.GetControlPointsCount() < 1) return true;
    mContainer->FieldWriteS("Type", "NurbsSurface");
    mContainer->FieldWriteI("NurbsSurfaceVersion", 100);
    WriteSurfaceDisplay(*mContainer, surface);
    WriteIntegers(*mContainer, "NurbsSurfaceOrder",
                  {static_cast<int>(surface.GetUOrder()), static_cast<int>(surface.GetVOrder())});
    WriteGrid(*mContainer, surface);
    WriteControlPoints("Points", surface, true);
    WriteKnots(*mContainer, "KnotVectorU", surface.GetUKnotVector(), surface.GetUKnotCount());
    WriteKnots(*mContainer, "KnotVectorV", surface.GetVKnotVector(), surface.GetVKnotCount());
    WriteGeometry(surface);
    mContainer->FieldWriteI("FlipNormals", surface.GetFlipNormals());
    return true;
}

bool FbxWriterFbx7_Impl::WriteTrimNurbsSurface(FbxTrimNurbsSurface& surface) {
    if (!surface.GetNurbsSurface() || surface.GetBoundaryCount(0) < 1) return false;
    // A copied surface may know of regions whose boundaries it doesn't have.
    const FbxBoundary* boundary = surface.GetBoundary(0, 0);
    if (!boundary || boundary->GetCurveCount() < 1) return false;
    mContainer->FieldWriteI("TrimmedNurbVersion", 100);
    mContainer->FieldWriteS("Type", "TrimNurbsSurface");
    mContainer->FieldWriteB("FlipNormals", surface.GetFlipNormals());
    return WriteGeometry(surface);
}

bool FbxWriterFbx7_Impl::WriteBoundary(FbxBoundary& boundary) {
    if (boundary.GetCurveCount() < 1) return false;
    WriteGeometry(boundary);
    mContainer->FieldWriteS("Type", "Boundary");
    mContainer->FieldWriteI("BoundaryVersion", 100);
    return true;
}

bool FbxWriterFbx7_Impl::WritePatchType(const FbxPatch&, int type) {
    if (const char* token = FindFbx7Token(kFbx7PatchTypes, type, nullptr)) mContainer->FieldWriteC(token);
    return true;
}

bool FbxWriterFbx7_Impl::WritePatch(FbxPatch& patch) {
    if (patch.GetControlPointsCount() < 1) return true;
    mContainer->FieldWriteI("PatchVersion", 100);
    WriteSurfaceDisplay(*mContainer, patch);
    mContainer->FieldWriteBegin("PatchType");
    WritePatchType(patch, patch.GetUType());
    WritePatchType(patch, patch.GetVType());
    mContainer->FieldWriteEnd();
    WriteIntegers(*mContainer, "Dimensions", {patch.GetUCount(), patch.GetVCount()});
    WriteIntegers(*mContainer, "Step", {patch.GetUStep(), patch.GetVStep()});
    WriteIntegers(*mContainer, "Closed", {patch.GetUClosed(), patch.GetVClosed()});
    WriteIntegers(*mContainer, "UCapped", {patch.GetUCappedBottom(), patch.GetUCappedTop()});
    WriteIntegers(*mContainer, "VCapped", {patch.GetVCappedBottom(), patch.GetVCappedTop()});
    WriteControlPoints("Points", patch, false);
    return WriteGeometry(patch);
}

// -- Curves and lines --

bool FbxWriterFbx7_Impl::WriteNurbsCurve(FbxNurbsCurve& curve) {
    if (curve.GetControlPointsCount() < 1) return true;
    WriteGeometry(curve);
    mContainer->FieldWriteS("Type", "NurbsCurve");
    mContainer->FieldWriteI("NurbsCurveVersion", 100);
    mContainer->FieldWriteI("Order", curve.GetOrder());
    mContainer->FieldWriteI("Dimension", curve.GetDimension());
    mContainer->FieldWriteS("Form", FindFbx7Token(kFbx7CurveForms, curve.GetType(), "Open"));
    mContainer->FieldWriteB("Rational", curve.IsRational());
    WriteControlPoints("Points", curve, true);
    WriteKnots(*mContainer, "KnotVector", curve.GetKnotVector(), curve.GetKnotCount());
    return true;
}

bool FbxWriterFbx7_Impl::WriteLine(FbxLine& line) {
    if (line.GetControlPointsCount() < 1) return true;
    WriteGeometry(line);
    mContainer->FieldWriteS("Type", "Line");
    mContainer->FieldWriteI("LineVersion", 100);
    WriteControlPoints("Points", line, false);
    std::vector<int> indices(static_cast<std::size_t>(line.GetIndexArraySize()));
    for (std::size_t i = 0; i < indices.size(); ++i)
        indices[i] = line.GetPointIndexAt(static_cast<int>(i));
    for (int i = 0; i < line.GetEndPointCount(); ++i) {
        // Some may lie behind the end of an array that became shorter.
        const std::size_t end = static_cast<std::size_t>(line.GetEndPointAt(i));
        if (end < indices.size()) MarkEnd(indices[end]);
    }
    WriteIntegers(*mContainer, "PointsIndex", indices.data(), static_cast<int>(indices.size()));
    return true;
}

}  // namespace fbxsdk
