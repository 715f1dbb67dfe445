// What the records of geometries hold beside their properties. The reader's side is
// fbxreaderfbxbase_geometry.cpp.
#include <algorithm>
#include <span>
#include <vector>

#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7geometrytokens.h"
#include "fbxsdk/fileio/fbx/fbxgeometryrecords.h"
#include "fbxsdk/geometry/fbxboundary.h"
#include "fbxsdk/geometry/fbxgeometryconverter.h"
#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/geometry/fbxtrimnurbssurface.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

namespace {

// Writes what geometry records hold beside their properties: control points, polygons, knots and
// layers. WriteGeometryAttribute picks the writer by attribute type, and the writers for meshes,
// surfaces, curves and lines first check that there is something to write. They then write their
// own fields and call WriteGeometry for the version and the layers that the types share. Where
// that call stands differs: boundaries, curves and lines make it before their own fields, the
// others after most or all of them. Some data comes from a temporary copy, which has to live until
// its last field is written.
constexpr int kGeometryVersion = 124;

// The copy to be written in the surface's place, or null. Skins, shapes and curves have records of their own,
// which go by the surface itself: with any of them it is written as it is.
template <class Surface>
FbxFlippedCopy<Surface> MakeFlippedCopy(FbxManager& manager, const Surface& surface) {
    // Each of the three counts has to be 0: a single deformer is enough to have the original
    // written.
    const bool isAlone = surface.GetDeformerCount() == 0 &&
                         surface.template GetSrcObjectCount<FbxNode>() == 0 &&
                         surface.template GetDstObjectCount<FbxTrimNurbsSurface>() == 0;
    return isAlone ? FbxCopyForFile(manager, surface) : nullptr;
}

}  // namespace

// -- Common records --

bool FbxWriterFbx7_Impl::WriteGeometry(FbxGeometry& geometry) {
    mContainer->FieldWriteI("GeometryVersion", kGeometryVersion);
    // The same map is handed to each element writer and at last to WriteLayers, which ties the
    // layers to the elements written before. WriteLayers therefore has to stay behind them.
    FbxMultiMap typedIndices(20);
    const bool isMesh = geometry.GetAttributeType() == FbxNodeAttribute::eMesh;
    // Only a mesh can get a copy here. Null means that the geometry's own layers are written.
    // layers may refer to the copy, so the copy has to stay alive until WriteLayers is done.
    const auto copy = isMesh ? FbxCopyWithoutEmptyPolygons(static_cast<FbxMesh&>(geometry)) : nullptr;
    const FbxLayerContainer& layers = copy ? *copy : geometry;
    // Other geometries get only their materials and the layers that list them.
    if (isMesh) {
        WriteFbxLayerElementNormals(layers, typedIndices);
        WriteFbxLayerElementBinormals(layers, typedIndices);
        WriteFbxLayerElementTangents(layers, typedIndices);
        WriteFbxLayerElementPolygonGroups(layers, typedIndices);
        WriteFbxLayerElementVertexColors(layers, typedIndices);
        WriteFbxLayerElementUVs(layers, typedIndices);
        WriteFbxLayerElementSmoothing(layers, typedIndices);
        WriteFbxLayerElementUserData(layers, typedIndices);
        WriteFbxLayerElementVisibility(layers, typedIndices);
        WriteFbxLayerElementEdgeCrease(layers, typedIndices);
        WriteFbxLayerElementVertexCrease(layers, typedIndices);
        WriteFbxLayerElementHole(layers, typedIndices);
    }
    WriteFbxLayerElementMaterials(layers, typedIndices);
    WriteLayers(layers, typedIndices);
    // Holds for exactly this rules version, neither older nor newer ones. The shapes are taken
    // from the geometry itself, not from the copy.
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
        // Nothing to write. The compiler asks here for each new kind.
        case FbxNodeAttribute::eUnknown:
        case FbxNodeAttribute::eNull:
        case FbxNodeAttribute::eMarker:
        case FbxNodeAttribute::eSkeleton:
        case FbxNodeAttribute::eCamera:
        case FbxNodeAttribute::eCameraStereo:
        case FbxNodeAttribute::eCameraSwitcher:
        case FbxNodeAttribute::eLight:
        case FbxNodeAttribute::eOpticalReference:
        case FbxNodeAttribute::eOpticalMarker:
        case FbxNodeAttribute::eLODGroup:
        case FbxNodeAttribute::eSubDiv:
        case FbxNodeAttribute::eCachedEffect:
            break;
    }
    // A type without data of its own counts as written, not as a failure.
    return true;
}

// -- Meshes --

bool FbxWriterFbx7_Impl::WriteMesh(FbxMesh& mesh) {
    // Without control points nothing goes out, not even the GeometryVersion that WriteGeometry
    // would write, and the result is still true.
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
    // These fields go out together or not at all: a smoothness of 1 leaves out the division levels
    // and the edge settings as well.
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
    FbxGeometryRecords(*mContainer).WriteControlPoints("Vertices", mesh, false);
    return true;
}

bool FbxWriterFbx7_Impl::WriteMeshPolyVertexIndex(const FbxMesh& mesh) {
    FbxGeometryRecords(*mContainer).WriteCorners(mesh);
    return true;
}

bool FbxWriterFbx7_Impl::WriteMeshEdges(const FbxMesh& mesh) {
    // Without edges the count is 0, the span is empty and the pointer isn't read.
    const std::size_t count = static_cast<std::size_t>(mesh.GetMeshEdgeCount());
    FbxGeometryRecords(*mContainer).WriteNumbers("Edges", std::span<const int>(mesh.GetMeshEdges(), count));
    return true;
}

// -- Surfaces --

bool FbxWriterFbx7_Impl::WriteNurb(FbxNurbs& original) {
    // Owns the copy until the method returns. The reference below points either to it or to the
    // original, so the surface's fields and its layers come from the same object.
    const FbxFlippedCopy<FbxNurbs> flipped = MakeFlippedCopy(mManager, original);
    FbxNurbs& nurbs = flipped ? *flipped : original;
    if (nurbs.GetControlPointsCount() < 1) return true;
    FbxGeometryRecords(*mContainer).WriteNurbs(nurbs, 200);
    return WriteGeometry(nurbs);
}

bool FbxWriterFbx7_Impl::WriteNurbsSurface(FbxNurbsSurface& original) {
    const FbxFlippedCopy<FbxNurbsSurface> flipped = MakeFlippedCopy(mManager, original);
    // From here on only this reference may be used. Mixing in the original could join the points
    // of one object with the knots or layers of the other.
    FbxNurbsSurface& surface = flipped ? *flipped : original;
    if (surface.GetControlPointsCount() < 1) return true;
    mContainer->FieldWriteS("Type", "NurbsSurface");
    mContainer->FieldWriteI("NurbsSurfaceVersion", 100);
    FbxGeometryRecords records(*mContainer);
    records.WriteGrid(surface, "NurbsSurfaceOrder");
    records.WriteKnots(surface);
    WriteGeometry(surface);
    // Read from the object just written, so that a copy's own flag goes with its points. It is
    // written as an integer here, but as a boolean for trimmed surfaces.
    mContainer->FieldWriteI("FlipNormals", surface.GetFlipNormals());
    return true;
}

bool FbxWriterFbx7_Impl::WriteTrimNurbsSurface(FbxTrimNurbsSurface& surface) {
    // Returns false where an empty nurbs surface returns true: a trimmed surface needs a surface
    // below it and a boundary in region 0. Both tests come before the first field, so nothing is
    // half written.
    if (!surface.GetNurbsSurface() || surface.GetBoundaryCount(0) < 1) return false;
    // A copied surface may know of regions whose boundaries it doesn't have.
    const FbxBoundary* boundary = surface.GetBoundary(0, 0);
    // The one boundary looked at is the first of region 0, and it needs at least one curve.
    if (!boundary || boundary->GetCurveCount() < 1) return false;
    mContainer->FieldWriteI("TrimmedNurbVersion", 100);
    mContainer->FieldWriteS("Type", "TrimNurbsSurface");
    mContainer->FieldWriteB("FlipNormals", surface.GetFlipNormals());
    return WriteGeometry(surface);
}

bool FbxWriterFbx7_Impl::WriteBoundary(FbxBoundary& boundary) {
    // A boundary without curves is a failure, as it is for a trimmed surface, while curves and
    // lines without points return true.
    if (boundary.GetCurveCount() < 1) return false;
    WriteGeometry(boundary);
    mContainer->FieldWriteS("Type", "Boundary");
    mContainer->FieldWriteI("BoundaryVersion", 100);
    return true;
}

bool FbxWriterFbx7_Impl::WritePatch(FbxPatch& patch) {
    // An empty patch is skipped as a success, before any field is written.
    if (patch.GetControlPointsCount() < 1) return true;
    FbxGeometryRecords(*mContainer).WritePatch(patch);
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
    // A curve type without a token is written as "Open".
    mContainer->FieldWriteS("Form", FindFbx7Token(kFbx7CurveForms, curve.GetType(), "Open"));
    mContainer->FieldWriteB("Rational", curve.IsRational());
    FbxGeometryRecords records(*mContainer);
    records.WriteControlPoints("Points", curve, true);
    // Without a knot vector the field is missing altogether. The count is raised to 0 before the
    // cast, since a negative int would turn into a huge size.
    if (const double* knots = curve.GetKnotVector())
        records.WriteNumbers("KnotVector", std::span(knots, std::size_t(std::max(curve.GetKnotCount(), 0))));
    return true;
}

bool FbxWriterFbx7_Impl::WriteLine(FbxLine& line) {
    if (line.GetControlPointsCount() < 1) return true;
    WriteGeometry(line);
    mContainer->FieldWriteS("Type", "Line");
    mContainer->FieldWriteI("LineVersion", 100);
    FbxGeometryRecords records(*mContainer);
    records.WriteControlPoints("Points", line, false);
    // A copy of the line's indices, because the ends are marked in the values themselves and the
    // line must stay as it is.
    std::vector<int> indices(static_cast<std::size_t>(line.GetIndexArraySize()));
    for (std::size_t i = 0; i < indices.size(); ++i)
        indices[i] = line.GetPointIndexAt(static_cast<int>(i));
    // An end point is a position in the index array, not the number of a control point. With five
    // indices and the end points 1 and 4, the second and the fifth entry are marked.
    for (int i = 0; i < line.GetEndPointCount(); ++i) {
        // Some may lie behind the end of an array that became shorter.
        const std::size_t end = static_cast<std::size_t>(line.GetEndPointAt(i));
        // A negative end point also fails this test, because the cast makes it larger than any
        // array: -1 becomes the largest size.
        if (end < indices.size()) FbxMarkEnd(indices[end]);
    }
    // Written only after the marking, since the marked values are what tells where one line ends
    // and the next begins.
    records.WriteNumbers("PointsIndex", indices);
    return true;
}

}  // namespace fbxsdk
