#include "fbxsdk/nodes/fbxmeshbounds.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxloadedcontent.h"
#include "fbxsdk/rigging/fbxdeformationsevaluator.h"

namespace fbxsdk {

namespace {

constexpr double kExtreme = std::numeric_limits<double>::max();
constexpr double kEpsilon = 1e-6;

// What a bit of a deformation's result says.
enum : int { kBySkin = 1, kByShapes = 2 };

// Deforms one point for each of the mesh's; by a skin they reach global space.
int Deform(FbxVector4* points, FbxNode* node, FbxMesh* mesh, FbxTime time) {
    FbxDeformationsEvaluator evaluator;
    if (time == kFbxTimeInfinite || !evaluator.Init(node, mesh)) return 0;
    const int byShapes = evaluator.ComputeShapeDeformation(points, time) ? kByShapes : 0;
    return byShapes | (evaluator.ComputeSkinDeformation(points, time) ? kBySkin : 0);
}

// From the mesh's own space to the global one.
FbxAMatrix GlobalMatrix(FbxNode& node, FbxTime time) {
    constexpr FbxNode::EPivotSet kSet = FbxNode::eSourcePivot;
    FbxAMatrix geometric;
    geometric.SetTRS(node.GetGeometricTranslation(kSet), node.GetGeometricRotation(kSet),
                     node.GetGeometricScaling(kSet));
    return node.EvaluateGlobalTransform(time) * geometric;
}

std::vector<FbxMesh*> MeshesOf(FbxNode& node) {
    std::vector<FbxMesh*> meshes;
    for (int i = 0; i < node.GetNodeAttributeCount(); ++i) {
        FbxNodeAttribute* attribute = node.GetNodeAttributeByIndex(i);
        if (!attribute || !attribute->Is<FbxMesh>()) continue;
        auto* mesh = static_cast<FbxMesh*>(attribute);
        // One whose points are out of memory still has its box.
        if (!mesh->ContentIsLoaded() || mesh->GetControlPointsCount() > 0) meshes.push_back(mesh);
    }
    return meshes;
}

// The mesh keeps its own box for when the points are out of memory: they are loaded only if it has none yet.
void UpdateBox(FbxMesh& mesh) {
    if (!mesh.ContentIsLoaded() && mesh.BBoxMin.Get() != mesh.BBoxMax.Get()) return;
    const auto content = FbxBorrowContent(mesh);
    mesh.ComputeBBox();
}

}  // namespace

void FbxStartBox(FbxVector4& min, FbxVector4& max) {
    min = FbxVector4(kExtreme, kExtreme, kExtreme, 0.0);
    max = FbxVector4(-kExtreme, -kExtreme, -kExtreme, 0.0);
}

void FbxAddToBox(FbxVector4& min, FbxVector4& max, const FbxVector4& point) {
    for (int i = 0; i < 3; ++i) {
        min[i] = std::min(min[i], point[i]);
        max[i] = std::max(max[i], point[i]);
    }
}

void FbxComputeMeshDeformation(FbxArray<FbxVector4>& points, FbxNode* node, FbxMesh* mesh, FbxTime time) {
    if (!node || !mesh || points.GetCount() == 0 || points.GetCount() != mesh->GetControlPointsCount())
        return;
    if (Deform(points.GetArray(), node, mesh, time) & kBySkin) return;
    const FbxAMatrix matrix = GlobalMatrix(*node, time);
    for (FbxVector4& point : points) {
        point = matrix.MultT(point);
    }
}

int FbxComputeBBoxFromDeformedMesh(FbxVector4& min, FbxVector4& max, FbxTime time, FbxNode* node,
                                   FbxMesh* mesh) {
    if (!node || !mesh || mesh->GetControlPointsCount() == 0) return 0;
    FbxStartBox(min, max);
    std::vector<FbxVector4> points(mesh->GetControlPoints(),
                                   mesh->GetControlPoints() + mesh->GetControlPointsCount());
    const int deformedBy = Deform(points.data(), node, mesh, time);
    if (deformedBy == 0) return 0;
    for (const FbxVector4& point : points) {
        FbxAddToBox(min, max, point);
    }
    return deformedBy;
}

void GXBoxCorners(FbxVector4& min, FbxVector4& max, const FbxAMatrix& matrix) {
    const FbxVector4 ends[2] = {min, max};
    FbxStartBox(min, max);
    for (int corner = 0; corner < 8; ++corner) {
        const FbxVector4 point(ends[corner & 1][0], ends[corner >> 1 & 1][1], ends[corner >> 2][2]);
        FbxAddToBox(min, max, matrix.MultT(point));
    }
}

bool FbxTriangleIntersect(double& distance, const FbxVector4& origin, const FbxVector4& direction,
                          const FbxVector4& v0, const FbxVector4& v1, const FbxVector4& v2,
                          bool cullBackFaces) {
    const FbxVector4 side1 = v1 - v0;
    const FbxVector4 side2 = v2 - v0;
    const FbxVector4 p = direction.CrossProduct(side2);
    const double determinant = side1.DotProduct(p);
    // Near 0 the ray runs along the triangle. Small triangles and short directions have small ones, too.
    const double largest = side1.Length() * side2.Length() * direction.Length();
    const double front = cullBackFaces ? determinant : std::abs(determinant);
    if (!(front > kEpsilon * std::min(largest, 1.0))) return false;
    const FbxVector4 fromCorner = origin - v0;
    const double u = fromCorner.DotProduct(p) / determinant;
    if (u < 0.0 || u > 1.0) return false;
    const FbxVector4 q = fromCorner.CrossProduct(side1);
    const double v = direction.DotProduct(q) / determinant;
    if (v < 0.0 || u + v > 1.0) return false;
    const double found = side2.DotProduct(q) / determinant;
    if (!(found > kEpsilon)) return false;
    distance = found;
    return true;
}

bool FbxNode::EvaluateGlobalBoundingBoxMinMaxCenter(FbxVector4& min, FbxVector4& max, FbxVector4& center,
                                                    const FbxTime& time) {
    center = FbxVector4(0.0, 0.0, 0.0, 0.0);
    FbxStartBox(min, max);
    const std::vector<FbxMesh*> meshes = MeshesOf(*this);
    for (FbxMesh* mesh : meshes) {
        FbxVector4 low, high;
        const int deformedBy = FbxComputeBBoxFromDeformedMesh(low, high, time, this, mesh);
        UpdateBox(*mesh);
        if (deformedBy == 0) {
            low = mesh->BBoxMin.Get();
            high = mesh->BBoxMax.Get();
        }
        if (!(deformedBy & kBySkin)) GXBoxCorners(low, high, GlobalMatrix(*this, time));
        FbxAddToBox(min, max, low);
        FbxAddToBox(min, max, high);
    }
    if (meshes.empty()) return false;
    center = (min + max) / 2.0;
    return true;
}

bool FbxNode::EvaluateRayIntersectionPoint(FbxVector4& point, const FbxVector4& origin,
                                           const FbxVector4& direction, bool cullBackFaces,
                                           const FbxTime& time) {
    double nearest = kExtreme;
    for (FbxMesh* mesh : MeshesOf(*this)) {
        if (!mesh->IsTriangleMesh()) continue;
        FbxArray<FbxVector4> points;
        points.Resize(mesh->GetControlPointsCount());
        std::copy_n(mesh->GetControlPoints(), points.GetCount(), points.begin());
        FbxComputeMeshDeformation(points, this, mesh, time);
        for (int polygon = 0; polygon < mesh->GetPolygonCount(); ++polygon) {
            const FbxVector4* corners[3];
            for (int i = 0; i < 3; ++i) {
                const int index = mesh->GetPolygonVertex(polygon, i);
                const bool isThere = index >= 0 && index < points.GetCount();
                corners[i] = isThere ? &points[index] : nullptr;
            }
            double distance;
            const bool isHit = corners[0] && corners[1] && corners[2] &&
                               FbxTriangleIntersect(distance, origin, direction, *corners[0], *corners[1],
                                                    *corners[2], cullBackFaces);
            if (isHit) nearest = std::min(nearest, distance);
        }
    }
    if (nearest == kExtreme) return false;
    point = origin + direction * nearest;
    point[3] = 1.0;
    return true;
}

}  // namespace fbxsdk
