/*
 * Turns surfaces, meshes and skin clusters into records of the open block, in the order of the
 * calls. Longer runs of numbers end in the `WriteNumbers` overloads, which choose between one
 * array and single values, so the code above them doesn't depend on the layout. On the way there,
 * control points go through the pivot, corners get their end marks, and cluster matrices are made
 * relative to the link. Two free functions prepare the input: one picks the target shape of a
 * channel, the other copies a mesh without its empty polygons.
 */
#include "fbxsdk/fileio/fbx/fbxgeometryrecords.h"

#include <algorithm>
#include <vector>

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7deformertokens.h"
#include "fbxsdk/fileio/fbx/fbx7geometrytokens.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

namespace {

template <class T>
std::span<const T> Values(const T* values, int count) {
    // A null pointer or a count below one gives an empty span, for which `WriteNumbers` leaves out
    // the whole record. Without the check, a negative count would become a huge size.
    return {values, values && count > 0 ? std::size_t(count) : 0};
}

}  // namespace

// -- Numbers --

void FbxGeometryRecords::WriteValues(const char* name, std::initializer_list<int> values) {
    mContainer.FieldWriteBegin(name);
    for (const int value : values)
        mContainer.FieldWriteI(value);
    mContainer.FieldWriteEnd();
}

bool FbxGeometryRecords::HasArrays() const {
    return mContainer.Fbx7Support() && !mContainer.IsBeforeVersion6();
}

void FbxGeometryRecords::WriteNumbers(const char* name, std::span<const int> numbers) {
    if (numbers.empty()) return;
    mContainer.FieldWriteBegin(name);
    if (HasArrays()) {
        mContainer.FieldWriteArrayI(static_cast<int>(numbers.size()), numbers.data());
    } else {
        for (const int number : numbers)
            mContainer.FieldWriteI(number);
    }
    mContainer.FieldWriteEnd();
}

void FbxGeometryRecords::WriteNumbers(const char* name, std::span<const double> numbers) {
    WriteNumbers(name, numbers.data(), static_cast<int>(numbers.size()), 1, sizeof(double));
}

void FbxGeometryRecords::WriteNumbers(const char* name, const double* numbers, int count, int size,
                                      int stride) {
    // Counts values, not numbers: 10 points of three numbers come as a count of 10 with a size of
    // 3.
    if (count < 1) return;
    mContainer.FieldWriteBegin(name);
    if (HasArrays()) {
        mContainer.FieldWriteArrayD(count, numbers, size, stride);
    } else {
        // The stride is in bytes, so it must be a multiple of `sizeof(double)`. For control points
        // it is 32, which moves the pointer by four doubles, while a size of 3 writes x, y and z
        // and passes over the weight.
        for (int i = 0; i < count; ++i, numbers += std::size_t(stride) / sizeof(double))
            mContainer.FieldWriteDn(numbers, static_cast<unsigned>(size));
    }
    mContainer.FieldWriteEnd();
}

void FbxGeometryRecords::WriteMatrix(const char* name, const FbxMatrix& matrix) {
    double numbers[16];
    // Index 6, for example, is row 1, column 2.
    for (int i = 0; i < 16; ++i)
        numbers[i] = matrix.Get(i / 4, i % 4);
    WriteNumbers(name, numbers);
}

// -- Geometries --

void FbxGeometryRecords::WriteControlPoints(const char* name, const FbxGeometry& geometry, bool withWeight) {
    std::span<const FbxVector4> points =
        Values(geometry.GetControlPoints(), geometry.GetControlPointsCount());
    FbxAMatrix pivot;
    // Declared outside the branch because `points` may refer to it until the tuples are written.
    std::vector<FbxVector4> moved;
    // `GetPivot` fills `pivot` and returns it. With an identity pivot the points of the geometry
    // are written directly, without a copy.
    if (geometry.GetPivot(pivot) != FbxAMatrix()) {
        moved.resize(points.size());
        std::transform(points.begin(), points.end(), moved.begin(), [&pivot](const FbxVector4& point) {
            FbxVector4 result = pivot.MultT(point);
            // The fourth number is a weight and no coordinate, so it is taken from the source
            // point, whatever the multiplication leaves there.
            result[3] = point[3];
            return result;
        });
        points = moved;
    }
    WriteTuples(name, points, withWeight ? 4 : 3);
}

FbxPointMove FbxGeometryRecords::GetPivotTurn(const FbxGeometry& geometry, FbxLayerElement::EType type) {
    FbxAMatrix pivot;
    return FbxPointMove(geometry.GetPivot(pivot), type);
}

void FbxGeometryRecords::WriteCorners(const FbxMesh& mesh) {
    const int polygonCount = mesh.GetPolygonCount();
    const int count = mesh.GetPolygonVertexCount();
    if (polygonCount < 1 || count < 1) return;
    // A copy, as the end marks overwrite values and the mesh is const.
    std::vector<int> corners(mesh.GetPolygonVertices(), mesh.GetPolygonVertices() + count);
    // A negative one would read as the end of a polygon.
    for (int& corner : corners)
        corner = std::max(corner, 0);
    // A polygon ends one corner before the next one starts, so the loop begins at the second
    // polygon and the last end is marked behind it. A triangle and a quad with the corners 0 1 2 0
    // 2 3 4: the quad starts at 3, so the corner at 2 is marked, then the last, which gives 0 1 -3
    // 0 2 3 -5.
    for (int polygon = 1; polygon < polygonCount; ++polygon) {
        const int start = mesh.GetPolygonVertexIndex(polygon);
        // The first corner has none before it, hence a start above 0. Empty polygons share their
        // start with the next one and so mark the same corner again; `FbxMarkEnd` leaves a
        // negative value alone, so the mark stays.
        if (start > 0 && start <= count) FbxMarkEnd(corners[static_cast<std::size_t>(start) - 1]);
    }
    FbxMarkEnd(corners.back());
    WriteNumbers("PolygonVertexIndex", corners);
}

FbxFlippedCopy<FbxMesh> FbxCopyWithoutEmptyPolygons(const FbxMesh& mesh) {
    // Gathered first and removed in one call, so that the indices found here still fit the copy.
    FbxRemovedRuns empty;
    for (int polygon = 0; polygon < mesh.GetPolygonCount(); ++polygon) {
        if (mesh.GetPolygonSize(polygon) == 0) empty.Add(polygon, 1);
    }
    if (empty.IsEmpty()) return nullptr;
    FbxFlippedCopy<FbxMesh> copy(static_cast<FbxMesh*>(FbxCloneWithoutParts(mesh, nullptr)));
    copy->RemovePolygons(empty);
    return copy;
}

void FbxGeometryRecords::WriteGrid(const FbxNurbsGrid& surface, const char* orderName) {
    WriteValues("SurfaceDisplay", {surface.GetSurfaceMode(), surface.GetUStep(), surface.GetVStep()});
    // The casts are for the braces, which refuse a narrowing conversion to int.
    WriteValues(orderName, {static_cast<int>(surface.GetUOrder()), static_cast<int>(surface.GetVOrder())});
    WriteValues("Dimensions", {surface.GetUCount(), surface.GetVCount()});
    // The steps go out twice: here and behind the mode in "SurfaceDisplay".
    WriteValues("Step", {surface.GetUStep(), surface.GetVStep()});
    mContainer.FieldWriteBegin("Form");
    // A form that the table doesn't have is written as "Open", so the record always holds two
    // values.
    mContainer.FieldWriteC(FindFbx7Token(kFbx7SurfaceForms, surface.GetUType(), "Open"));
    mContainer.FieldWriteC(FindFbx7Token(kFbx7SurfaceForms, surface.GetVType(), "Open"));
    mContainer.FieldWriteEnd();
    WriteControlPoints("Points", surface, true);
}

void FbxGeometryRecords::WriteKnots(const FbxNurbsGrid& surface) {
    WriteNumbers("KnotVectorU", Values(surface.GetUKnotVector(), surface.GetUKnotCount()));
    WriteNumbers("KnotVectorV", Values(surface.GetVKnotVector(), surface.GetVKnotCount()));
}

void FbxGeometryRecords::WriteNurbs(const FbxNurbs& nurbs, int version) {
    mContainer.FieldWriteI("NurbVersion", version);
    WriteGrid(nurbs, "NurbOrder");
    // One multiplicity for each control point in that direction, hence the point counts and not
    // the knot counts.
    WriteNumbers("MultiplicityU", Values(nurbs.GetUMultiplicityVector(), nurbs.GetUCount()));
    WriteNumbers("MultiplicityV", Values(nurbs.GetVMultiplicityVector(), nurbs.GetVCount()));
    WriteKnots(nurbs);
}

void FbxGeometryRecords::WritePatchType(int type) {
    if (const char* token = FindFbx7Token(kFbx7PatchTypes, type, nullptr)) mContainer.FieldWriteC(token);
}

void FbxGeometryRecords::WritePatch(const FbxPatch& patch) {
    mContainer.FieldWriteI("PatchVersion", 100);
    WriteValues("SurfaceDisplay", {patch.GetSurfaceMode(), patch.GetUStep(), patch.GetVStep()});
    mContainer.FieldWriteBegin("PatchType");
    WritePatchType(patch.GetUType());
    WritePatchType(patch.GetVType());
    mContainer.FieldWriteEnd();
    WriteValues("Dimensions", {patch.GetUCount(), patch.GetVCount()});
    WriteValues("Step", {patch.GetUStep(), patch.GetVStep()});
    WriteValues("Closed", {patch.GetUClosed(), patch.GetVClosed()});
    WriteValues("UCapped", {patch.GetUCappedBottom(), patch.GetUCappedTop()});
    WriteValues("VCapped", {patch.GetVCappedBottom(), patch.GetVCappedTop()});
    // Three numbers for each point, without the weight that `WriteGrid` adds.
    WriteControlPoints("Points", patch, false);
}

// -- What deforms them --

void FbxGeometryRecords::WriteCluster(const FbxCluster& cluster) {
    const char* mode = FindFbx7Token(kFbx7LinkModes, cluster.GetLinkMode(), nullptr);
    if (mode) mContainer.FieldWriteS("Mode", mode);
    mContainer.FieldWriteBegin("UserData");
    mContainer.FieldWriteS(cluster.GetUserDataID());
    mContainer.FieldWriteS(cluster.GetUserData());
    mContainer.FieldWriteEnd();
    const FbxSkin* skin = cluster.GetDstObject<FbxSkin>();
    // A cluster that belongs to a skin leaves out the points that the skin reports as gone; one
    // without a skin writes its whole list. Indices and weights come from the same result, so the
    // two records below stay parallel. It has to be a named variable, as both are written through
    // views of its arrays.
    const FbxControlPointWeights weights =
        skin ? skin->WithoutGonePoints(cluster.GetWeightList()) : cluster.GetWeightList();
    WriteNumbers("Indexes", Values(weights.mIndices.GetArray(), weights.GetCount()));
    WriteNumbers("Weights", Values(weights.mWeights.GetArray(), weights.GetCount()));

    // All 16 values: without its shear, a joint below an unevenly scaled node would bend the skin. Files hold
    // the matrices relative to the link's.
    FbxMatrix transform, link, associate, parent;
    cluster.GetTransformLinkMatrix(link);
    // For a link that `IsLinkFlat` reports, no inverse is taken: the identity stands in, and the
    // matrices go out as they are.
    const FbxMatrix toLink = cluster.IsLinkFlat() ? FbxMatrix() : link.Inverse();
    WriteMatrix("Transform", toLink * cluster.GetTransformMatrix(transform));
    // Absolute, so that link times "Transform" gives the matrix of the cluster back. With a link
    // moved to x = 5 and a transform at x = 2, "Transform" holds -3, and 5 - 3 is 2 again.
    WriteMatrix("TransformLink", link);
    if (const FbxNode* associateModel = cluster.GetAssociateModel()) {
        mContainer.FieldWriteBegin("AssociateModel");
        // Where objects have no connections, the node goes by its name.
        if (mContainer.IsBeforeVersion6()) mContainer.FieldWriteS(associateModel->GetName());
        WriteBlock(mContainer, [&] {
            WriteMatrix("Transform", toLink * cluster.GetTransformAssociateModelMatrix(associate));
        });
        mContainer.FieldWriteEnd();
    }
    // Written only if it was set, and not made relative to the link, unlike the two above.
    if (cluster.IsTransformParentSet())
        WriteMatrix("TransformParent", cluster.GetTransformParentMatrix(parent));
}

FbxShape* FbxFindFullShape(const FbxBlendShapeChannel& channel) {
    const std::vector<FbxShape*> shapes = channel.GetSrcObjects<FbxShape>();
    FbxShape* full = nullptr;
    double largest = 0.0;
    for (std::size_t i = 0; i < shapes.size(); ++i) {
        // Full weights go by the index of the shape, so the order of the connected shapes matters.
        const double weight = channel.GetFullWeight(static_cast<int>(i));
        // The first shape is taken whatever its weight, even a negative one. With weights of 50,
        // 100 and 100, the second replaces the first, and the third replaces the second because it
        // isn't smaller.
        if (full && weight < largest) continue;
        full = shapes[i];
        largest = weight;
    }
    return full;
}

}  // namespace fbxsdk
