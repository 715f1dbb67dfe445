// Clusters and shapes of FBX 5 files. The reader's side is fbxreaderfbx5_deformers.cpp.
#include <vector>

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbx7elementvalues.h"
#include "fbxsdk/fileio/fbx/fbxgeometryrecords.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"

namespace fbxsdk {

bool FbxWriterFbx5_Impl::WriteLink(FbxCluster& cluster) {
    const FbxNode* link = cluster.GetLink();
    if (!link) return false;
    // The record below is opened under the cluster's own link name, so that name has to match the
    // node first. The cluster keeps it after the write.
    cluster.SetLinkName(link->GetName());
    WriteBlock(*mContainer, "Link", cluster.GetLinkName(),
               [&] { FbxGeometryRecords(*mContainer).WriteCluster(cluster); });
    return true;
}

bool FbxWriterFbx5_Impl::WriteShape(const FbxShape& shape, const char* name, const FbxGeometry& base) {
    const int count = base.GetControlPointsCount();
    const FbxVector4* points = shape.GetControlPoints();
    const FbxVector4* basePoints = base.GetControlPoints();
    std::vector<int> indices;
    // With a different number of control points there is nothing to compare index by index. The
    // loop then doesn't run, and the shape goes out as one that changes nothing.
    for (int i = 0; i < count && shape.GetControlPointsCount() == count; ++i) {
        // The comparison is exact and leaves out the fourth coordinate. If only point 2 of four
        // has moved, the indices are {2}.
        if (points[i][0] != basePoints[i][0] || points[i][1] != basePoints[i][1] ||
            points[i][2] != basePoints[i][2])
            indices.push_back(i);
    }
    std::vector<FbxVector4> moves, turns;
    FbxAMatrix pivot;
    base.GetPivot(pivot);
    const FbxPointMove turn = FbxGeometryRecords::GetPivotTurn(base, FbxLayerElement::eNormal);
    const Fbx7ElementValues<FbxVector4> normals(shape.GetElementNormal()),
        baseNormals(base.GetElementNormal());
    // Differences of normals need one normal per control point in the base and a comparable
    // element in the shape. Otherwise every turn is zero.
    const bool hasNormals = baseNormals.GetMapping() == FbxLayerElement::eByControlPoint &&
                            baseNormals.GetCount() == count && normals.IsComparableTo(baseNormals);
    for (const int i : indices) {
        // Both points go through the pivot before the subtraction, so its translation cancels out
        // while its rotation and scaling remain. With a pivot that only shifts by 5, x values of 3
        // and 1 become 8 and 6, and the move is still 2.
        moves.push_back(pivot.MultT(points[i]) - pivot.MultT(basePoints[i]));
        const FbxVector4* normal = hasNormals ? normals.Get(i) : nullptr;
        const FbxVector4* baseNormal = baseNormals.Get(i);
        turns.push_back(normal && baseNormal ? turn(*normal) - turn(*baseNormal) : FbxVector4(0, 0, 0, 0));
    }
    // A shape that changes nothing is told by a single index with a zero behind it.
    if (indices.empty()) {
        indices.push_back(0);
        moves.emplace_back(0, 0, 0, 0);
        turns.emplace_back(0, 0, 0, 0);
    }

    WriteBlock(*mContainer, "Shape", name, [&] {
        FbxGeometryRecords records(*mContainer);
        records.WriteNumbers("Indexes", indices);
        records.WriteTuples("Vertices", std::span<const FbxVector4>(moves), 3);
        // The turns are gathered for every geometry to keep the lists equally long, but only
        // meshes have them written.
        if (base.GetAttributeType() == FbxNodeAttribute::eMesh)
            records.WriteTuples("Normals", std::span<const FbxVector4>(turns), 3);
    });
    return true;
}

}  // namespace fbxsdk
