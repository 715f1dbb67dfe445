// What the records of geometries hold beside their properties. The writer's side is
// fbxwriterfbx7_geometry.cpp.
//
// A file's counts are compared with the numbers that it holds before anything is sized by them.
#include <algorithm>
#include <cstdint>
#include <memory>

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7geometrytokens.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/geometry/fbxboundary.h"
#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/geometry/fbxtrimnurbssurface.h"

namespace fbxsdk {

namespace {

// Weights must be greater than this, so a weight of exactly 1e-5 is refused as well as zero and
// negative ones.
constexpr double kLeastWeight = 1e-5;
// A patch may have so many more points than its file holds.
constexpr std::int64_t kMostMissingPoints = 1024;
// The form of a surface whose file doesn't say one: counts as open.
constexpr int kNoForm = 65280;

// These set something when the record is there.
template <class Set>
void WithInt(FbxIO& container, const char* name, Set set) {
    InRecord(container, name, [&] { set(container.FieldReadI()); });
}
template <class Set>
void WithBool(FbxIO& container, const char* name, Set set) {
    InRecord(container, name, [&] { set(container.FieldReadB()); });
}
template <class Set>
void WithInts(FbxIO& container, const char* name, Set set) {
    InRecord(container, name, [&] {
        // The first value is read into a local because C++ doesn't fix the order in which
        // arguments are evaluated; two reads within the call could swap u and v.
        const int first = container.FieldReadI();
        set(first, container.FieldReadI());
    });
}
template <class Set>
void WithBools(FbxIO& container, const char* name, Set set) {
    InRecord(container, name, [&] {
        const bool first = container.FieldReadB();
        set(first, container.FieldReadB());
    });
}

template <class Surface>
void ReadDisplay(FbxIO& container, Surface& surface) {
    InRecord(container, "SurfaceDisplay", [&] {
        surface.SetSurfaceMode(static_cast<FbxGeometry::ESurfaceMode>(container.FieldReadI()));
        const int uStep = container.FieldReadI();
        surface.SetStep(uStep, container.FieldReadI());
    });
    // Comes after "SurfaceDisplay", so where a file has both records the steps given here win.
    WithInts(container, "Step", [&](int u, int v) { surface.SetStep(u, v); });
}

// The control points that the current record holds, three numbers each.
void ReadControlPoints(FbxIO& container, FbxGeometryBase& geometry) {
    // Numbers left over at the end are dropped: 10 numbers make 3 points. A caller that wants to
    // refuse such a record has to check first, as `ReadLine` does.
    const int count = container.FieldReadGetNumberCount<double>() / 3;
    geometry.SetControlPointCount(count);
    // Each point takes three numbers and the target moves on by a whole FbxVector4, which leaves
    // the fourth number as a gap. After a failed read the geometry has no points rather than half
    // of them.
    if (count > 0 && !container.FieldReadNumbers(geometry.GetControlPoints()->Buffer(), count, 3,
                                                 sizeof(FbxVector4), FbxIO::eClearGaps))
        geometry.SetControlPointCount(0);
}

// Reads the records of NURBS, whose numbers have to fit each other. After a mistake the next records are read
// all the same; the status keeps the last one.
class NurbsRecords {
public:
    NurbsRecords(FbxIO& container, FbxStatus& status) : mContainer(container), mStatus(status) {}

    bool AreSound() const { return mAreSound; }
    // Once set to false, `mAreSound` stays so, whatever the later records hold. The message goes
    // through "%s", so a percent sign in it would do no harm.
    void Fail(const char* message) {
        mStatus.SetCode(FbxStatus::eUnknownError, "%s", message);
        mAreSound = false;
    }

    // Leaves the forms alone when the file doesn't say them. `unknownStatus`: for one that isn't known.
    template <std::size_t N>
    void ReadForms(const Fbx7Token (&tokens)[N], std::initializer_list<int*> forms, int unknownForm,
                   const FbxStatus& unknownStatus) {
        InRecord(mContainer, "Form", [&] {
            // The record holds one character value for each form, in the order of the list. After
            // an unknown one the loop goes on, so every form ends up with a value that the caller
            // chose.
            for (int* form : forms) {
                *form = FindFbx7ValueInAnyCase(tokens, mContainer.FieldReadC(), -1);
                if (*form >= 0) continue;
                *form = unknownForm;
                mStatus = unknownStatus;
                mAreSound = false;
            }
        });
    }
    // Nothing is changed unless the record holds exactly so many numbers.
    template <class T>
    void ReadExactly(const char* recordName, int count, T* target, const char* message) {
        // A missing record is no mistake. With a null target only the count is compared, so a
        // record without numbers fits a geometry that needs none.
        InRecord(mContainer, recordName, [&] {
            const bool fits = mContainer.FieldReadGetNumberCount<T>() == count;
            if (!fits || (target && !mContainer.FieldReadNumbers(target, count))) Fail(message);
        });
    }
    // Of the current record, as many as the geometry has room for.
    void ReadWeightedPoints(FbxGeometryBase& geometry) {
        // The room comes from the geometry, so `InitControlPoints` has to run before this. Here
        // the weight is the fourth number of each point, and the file's layout matches the array
        // without gaps.
        const int count = geometry.GetControlPointsCount();
        if (count == 0) return;
        FbxVector4* points = geometry.GetControlPoints();
        if (!mContainer.FieldReadNumbers(points->Buffer(), count, 4))
            return Fail("Control point definition error (wrong number of data)");
        // The points are already in the geometry when a weight is refused; only the status and
        // `AreSound` tell of it. NaN fails the comparison too.
        if (!std::all_of(points, points + count,
                         [](const FbxVector4& point) { return point[3] > kLeastWeight; }))
            Fail("Weight must be greater than 0 (invalid data)");
    }
    // What both classes of surfaces hold in the same form.
    void ReadGrid(FbxNurbsGrid& surface, int uForm, int vForm) {
        // Sets up the grid on which the counts of multiplicities and knots depend, so those are
        // read after it. "Dimensions" has to be known before "Points" can be checked.
        ReadDisplay(mContainer, surface);
        int uCount = 0, vCount = 0;
        WithInts(mContainer, "Dimensions", [&](int u, int v) { uCount = u, vCount = v; });
        InRecord(mContainer, "Points", [&] {
            const std::int64_t numberCount = mContainer.FieldReadGetNumberCount<double>();
            // A grid of 4 by 5 needs exactly 80 numbers. The product is taken in 64 bits: 65536 by
            // 65536 would wrap to 0 in 32 bits and seem to fit an empty record.
            if (uCount < 0 || vCount < 0 || std::int64_t{uCount} * vCount != numberCount / 4 ||
                numberCount % 4 != 0)
                return Fail("Control point definition error (wrong number of data)");
            // Only reached when the file holds a point for each place of the grid, so the
            // dimensions alone can't make it allocate much.
            surface.InitControlPoints(uCount, static_cast<FbxNurbsGrid::EType>(uForm), vCount,
                                      static_cast<FbxNurbsGrid::EType>(vForm));
            ReadWeightedPoints(surface);
        });
    }
    // `canHaveMore`: what stands behind the knots is passed over.
    void ReadKnots(FbxNurbsGrid& surface, bool canHaveMore = false) {
        // Where 10 knots are needed and the record has 12, `canHaveMore` takes the first 10;
        // without it that is a mistake. Too few are a mistake either way.
        const auto read = [&](const char* recordName, int count, double* target, const char* message) {
            InRecord(mContainer, recordName, [&] {
                const int heldCount = mContainer.FieldReadGetNumberCount<double>();
                const bool fits = heldCount == count || (canHaveMore && heldCount > count);
                if (!fits || (target && !mContainer.FieldReadNumbers(target, count))) Fail(message);
            });
        };
        read("KnotVectorU", surface.GetUKnotCount(), surface.GetUKnotVector(),
             "U knot vector definition error (wrong number of data)");
        read("KnotVectorV", surface.GetVKnotCount(), surface.GetVKnotVector(),
             "V knot vector definition error (wrong number of data)");
    }

private:
    FbxIO& mContainer;
    FbxStatus& mStatus;
    bool mAreSound = true;
};

// Made by the callers ahead of the read, so that `ReadForms` can serve surfaces and curves with
// their own wording.
FbxStatus MakeUnknownForm(const char* kind) {
    FbxStatus status;
    status.SetCode(FbxStatus::eUnknownError, "Type of %s unknown (invalid data)", kind);
    return status;
}

}  // namespace

// Shapes are read only if the links were read well.
bool FbxReaderFbxBase::ReadNestedDeformers(FbxGeometry& geometry) {
    return ReadGeometryLinks(geometry) && ReadGeometryShapes(geometry);
}

// -- Meshes --

bool FbxReaderFbxBase::ReadMesh(FbxMesh& mesh) {
    // The order matters: edges are checked against the corners of the polygons, so the polygons
    // come first. The result depends on the nested deformers alone; a faulty record before them
    // leaves its part of the mesh empty and the read goes on.
    ReadMeshSmoothness(mesh);
    ReadMeshVertices(mesh);
    ReadMeshPolygonIndex(mesh);
    ReadMeshEdges(mesh);
    ReadLayerElements(mesh);
    return ReadNestedDeformers(mesh);
}

// "Smoothness" decides for all the other records here: without it they are passed over and the
// mesh keeps its own settings.
bool FbxReaderFbxBase::ReadMeshSmoothness(FbxMesh& mesh) {
    bool isSubdivided = false;
    WithInt(*mContainer, "Smoothness", [&](int smoothness) {
        mesh.SetMeshSmoothness(static_cast<FbxMesh::ESmoothness>(smoothness));
        isSubdivided = true;
    });
    if (!isSubdivided) return true;
    WithInt(*mContainer, "PreviewDivisionLevels",
            [&](int levels) { mesh.SetMeshPreviewDivisionLevels(levels); });
    WithInt(*mContainer, "RenderDivisionLevels",
            [&](int levels) { mesh.SetMeshRenderDivisionLevels(levels); });
    WithBool(*mContainer, "DisplaySubdivisions", [&](bool display) { mesh.SetDisplaySubdivisions(display); });
    WithInt(*mContainer, "BoundaryRule",
            [&](int rule) { mesh.SetBoundaryRule(static_cast<FbxMesh::EBoundaryRule>(rule)); });
    WithBool(*mContainer, "PreserveBorders", [&](bool preserve) { mesh.SetPreserveBorders(preserve); });
    WithBool(*mContainer, "PreserveHardEdges", [&](bool preserve) { mesh.SetPreserveHardEdges(preserve); });
    WithBool(*mContainer, "PropagateEdgeHardness",
             [&](bool propagate) { mesh.SetPropagateEdgeHardness(propagate); });
    return true;
}

bool FbxReaderFbxBase::ReadMeshVertices(FbxMesh& mesh) {
    InRecord(*mContainer, "Vertices", [&] { ReadControlPoints(*mContainer, mesh); });
    return true;
}

bool FbxReaderFbxBase::ReadMeshPolygonIndex(FbxMesh& mesh) {
    InRecord(*mContainer, "PolygonVertexIndex", [&] {
        const int count = mContainer->FieldReadGetNumberCount<int>();
        // The numbers aren't set to anything at first, so they are used only after a read that
        // succeeded. A count of 0 gives an empty array, which is valid.
        const std::unique_ptr<int[]> corners(new int[static_cast<std::size_t>(count)]);
        if (count > 0 && mContainer->FieldReadNumbers(corners.get(), count))
            mesh.AddPolygons(corners.get(), count);
    });
    return true;
}

// Needs the polygons of `ReadMeshPolygonIndex`. A record with more edges than the mesh has corners
// is ignored as a whole.
bool FbxReaderFbxBase::ReadMeshEdges(FbxMesh& mesh) {
    InRecord(*mContainer, "Edges", [&] {
        const int count = mContainer->FieldReadGetNumberCount<int>();
        const int cornerCount = mesh.GetPolygonVertexCount();
        // An edge is stored as a corner.
        if (count == 0 || count > cornerCount) return;
        mesh.SetMeshEdgeCount(count);
        int* edges = mesh.GetMeshEdges();
        if (!mContainer->FieldReadNumbers(edges, count)) return mesh.SetMeshEdgeCount(0);
        // A corner that doesn't exist becomes corner 0 instead of being removed, so the edges
        // behind it keep their places. With 8 corners, both -1 and 8 turn into 0.
        std::replace_if(
            edges, edges + count, [cornerCount](int corner) { return corner < 0 || corner >= cornerCount; },
            0);
    });
    return true;
}

// -- Surfaces --

bool FbxReaderFbxBase::ReadNurb(FbxNurbs& nurbs) {
    // Layer elements and deformers are read even when the grid has a mistake, and the result tells
    // only of the grid.
    const bool isSound = ReadNurbGrid(nurbs, MakeUnknownForm("nurb"));
    ReadLayerElements(nurbs);
    ReadNestedDeformers(nurbs);
    return isSound;
}

// Reads in the order of dependence: the order and the forms, then the grid, then multiplicities
// and knots, whose expected counts are asked of the surface.
bool FbxReaderFbxBase::ReadNurbGrid(FbxNurbs& nurbs, const FbxStatus& unknownForm) {
    NurbsRecords records(*mContainer, mStatus);
    const int version = mContainer->FieldReadI("NurbVersion");
    WithInts(*mContainer, "NurbOrder", [&](int u, int v) { nurbs.SetOrder(unsigned(u), unsigned(v)); });
    // These hold when there is no "Form" record. An unknown form gives periodic as well, but makes
    // the result false.
    int forms[2] = {FbxNurbs::ePeriodic, FbxNurbs::ePeriodic};
    records.ReadForms(kFbx7SurfaceForms, {&forms[0], &forms[1]}, FbxNurbs::ePeriodic, unknownForm);
    // The first version called periodic surfaces closed, but not in files of version 6.
    const bool isVersion6 = mContainer->GetFileVersionNumber() / 1000 == 6 && !mContainer->IsBeforeVersion6();
    // With "NurbVersion" 100, closed turns into periodic in a file of version 7400 and stays
    // closed in one of 6100. Each direction is changed for itself.
    if (version <= 100 && !isVersion6)
        std::replace(std::begin(forms), std::end(forms), int{FbxNurbs::eClosed}, int{FbxNurbs::ePeriodic});
    records.ReadGrid(nurbs, forms[0], forms[1]);
    records.ReadExactly("MultiplicityU", nurbs.GetUCount(), nurbs.GetUMultiplicityVector(),
                        "Multiplicity U definition error (wrong number of data)");
    records.ReadExactly("MultiplicityV", nurbs.GetVCount(), nurbs.GetVMultiplicityVector(),
                        "Multiplicity V definition error (wrong number of data)");
    // Only files of version 6 may have more knots than the surface needs.
    records.ReadKnots(nurbs, isVersion6);
    return records.AreSound();
}

bool FbxReaderFbxBase::ReadNurbsSurface(FbxNurbsSurface& surface) {
    NurbsRecords records(*mContainer, mStatus);
    WithInts(*mContainer, "NurbsSurfaceOrder",
             [&](int u, int v) { surface.SetOrder(unsigned(u), unsigned(v)); });
    // Used both where the record is missing and where it names an unknown form; only the second is
    // a mistake.
    const int noForm = IsBeforeVersion7() ? int{FbxNurbsSurface::ePeriodic} : kNoForm;
    int forms[2] = {noForm, noForm};
    records.ReadForms(kFbx7SurfaceForms, {&forms[0], &forms[1]}, noForm, MakeUnknownForm("nurb"));
    records.ReadGrid(surface, forms[0], forms[1]);
    records.ReadKnots(surface);
    surface.SetFlipNormals(mContainer->FieldReadI("FlipNormals") != 0);
    ReadLayerElements(surface);
    ReadNestedDeformers(surface);
    return records.AreSound();
}

bool FbxReaderFbxBase::ReadTrimNurbsSurface(FbxTrimNurbsSurface& surface) {
    // The result depends on this record alone; the layer elements are read in either case.
    const bool isComplete =
        InRecord(*mContainer, "FlipNormals", [&] { surface.SetFlipNormals(mContainer->FieldReadB()); });
    ReadLayerElements(surface);
    return isComplete;
}

bool FbxReaderFbxBase::ReadBoundary(FbxBoundary&) {
    // Its curves are connected to it.
    return true;
}

// Each call uses up one value of the current record. An unknown type counts as linear and isn't
// reported.
int FbxReaderFbxBase::ReadPatchType() {
    return FindFbx7ValueInAnyCase(kFbx7PatchTypes, mContainer->FieldReadC(), FbxPatch::eLinear);
}

bool FbxReaderFbxBase::ReadPatch(FbxPatch& patch) {
    ReadPatchGrid(patch);
    ReadLayerElements(patch);
    return ReadNestedDeformers(patch);
}

void FbxReaderFbxBase::ReadPatchGrid(FbxPatch& patch) {
    int uType = FbxPatch::eLinear, vType = FbxPatch::eLinear;
    // The comma makes sure that the type for u is read before the one for v.
    InRecord(*mContainer, "PatchType", [&] { uType = ReadPatchType(), vType = ReadPatchType(); });
    int uCount = 0, vCount = 0;
    WithInts(*mContainer, "Dimensions", [&](int u, int v) { uCount = u, vCount = v; });
    ReadDisplay(*mContainer, patch);
    WithBools(*mContainer, "Closed", [&](bool u, bool v) { patch.SetClosed(u, v); });
    WithBools(*mContainer, "UCapped", [&](bool bottom, bool top) { patch.SetUCapped(bottom, top); });
    WithBools(*mContainer, "VCapped", [&](bool bottom, bool top) { patch.SetVCapped(bottom, top); });

    // Opened by hand, not with `InRecord`, because the grid has to be made from the dimensions
    // even where there are no points.
    const bool hasPoints = mContainer->FieldReadBegin("Points");
    const int heldCount = hasPoints ? mContainer->FieldReadGetNumberCount<double>() / 3 : 0;
    // Negative dimensions count as 0, and the product is taken in 64 bits so that it can't
    // overflow.
    const std::int64_t count = std::int64_t{std::max(uCount, 0)} * std::max(vCount, 0);
    // A 40 by 40 patch has 1600 points: with 600 in the file 1000 are missing and it is kept, with
    // 500 it is 1100 and the patch becomes empty.
    if (count - heldCount > kMostMissingPoints) uCount = vCount = 0;
    patch.InitControlPoints(uCount, static_cast<FbxPatch::EType>(uType), vCount,
                            static_cast<FbxPatch::EType>(vType));
    if (hasPoints) {
        FbxVector4* points = patch.GetControlPoints();
        // The file may hold more points than the grid or fewer; the smaller number fits both.
        const int readCount = std::min(heldCount, patch.GetControlPointsCount());
        if (readCount > 0) mContainer->FieldReadNumbers(points->Buffer(), readCount, 3, sizeof(FbxVector4));
        // Patches have no weights in the file, so each point gets 1, also those that the file left
        // out.
        for (int i = 0; i < patch.GetControlPointsCount(); ++i)
            points[i][3] = 1.0;
        mContainer->FieldReadEnd();
    }
}

// -- Curves and lines --

bool FbxReaderFbxBase::ReadNurbsCurve(FbxNurbsCurve& curve) {
    // Unlike surfaces, a curve stops at the first stage with a mistake: after the form, after the
    // points or after the knots. Its deformers are then not read.
    NurbsRecords records(*mContainer, mStatus);
    WithInt(*mContainer, "Order", [&](int order) { curve.SetOrder(order); });
    int form = -1;
    records.ReadForms(kFbx7CurveForms, {&form}, -1, MakeUnknownForm("nurbs curve"));
    WithInt(*mContainer, "Dimension", [&](int dimension) { curve.SetDimension(dimension); });
    WithBool(*mContainer, "Rational", [&](bool rational) { curve.SetRational(rational); });
    if (!records.AreSound()) return false;
    InRecord(*mContainer, "Points", [&] {
        const int numberCount = mContainer->FieldReadGetNumberCount<double>();
        // A point takes four numbers whatever "Dimension" and "Rational" say.
        if (numberCount % 4 != 0)
            return records.Fail("Control point definition error (wrong number of data)");
        curve.InitControlPoints(numberCount / 4, static_cast<FbxNurbsCurve::EType>(form));
        records.ReadWeightedPoints(curve);
    });
    if (!records.AreSound()) return false;
    // The knot count is asked of the curve, so the order and the points have to be in place by
    // now.
    records.ReadExactly("KnotVector", curve.GetKnotCount(), curve.GetKnotVector(),
                        "Knot vector definition error (wrong number of data)");
    return records.AreSound() && ReadNestedDeformers(curve);
}

bool FbxReaderFbxBase::ReadLine(FbxLine& line) {
    bool isSound = true;
    InRecord(*mContainer, "Points", [&] {
        // Checked here since `ReadControlPoints` would silently drop the rest: 7 numbers are a
        // mistake, not two points.
        isSound = mContainer->FieldReadGetNumberCount<double>() % 3 == 0;
        if (isSound) ReadControlPoints(*mContainer, line);
    });
    if (!isSound) {
        mStatus.SetCode(FbxStatus::eUnknownError, "Control point definition error (wrong number of data)");
        return false;
    }
    InRecord(*mContainer, "PointsIndex", [&] {
        const int count = mContainer->FieldReadGetNumberCount<int>();
        const std::unique_ptr<int[]> indices(new int[static_cast<std::size_t>(count)]);
        // The line then keeps its points but gets no indices, and the read still counts as good.
        if (count == 0 || !mContainer->FieldReadNumbers(indices.get(), count)) return;
        line.SetIndexArraySize(count);
        for (int i = 0; i < count; ++i) {
            const int index = indices[static_cast<std::size_t>(i)];
            // A negative index ends a piece of the line and holds the point as its complement. The
            // end is noted as a place in the index array, not as a point: 5, -8, 0, -2 gives the
            // points 5, 7, 0, 1 with ends at places 1 and 3.
            line.SetPointIndexAt(index < 0 ? ~index : index, i);
            if (index < 0) line.AddEndPoint(i);
        }
    });
    return true;
}

}  // namespace fbxsdk
