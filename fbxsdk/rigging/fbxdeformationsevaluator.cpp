#include "fbxsdk/rigging/fbxdeformationsevaluator.h"

#include <algorithm>
#include <span>

#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxdualquaternion.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"

namespace fbxsdk {

namespace {

// Where the node stands globally: as the pose says, where it does, else as it
// is animated.
FbxMatrix PositionOf(FbxNode& node, const FbxTime& time, const FbxPose* pose) {
    FbxMatrix below;
    for (FbxNode* current = &node; current; current = current->GetParent()) {
        const int item = pose ? pose->Find(current) : -1;
        if (item < 0) return FbxMatrix(current->EvaluateGlobalTransform(time)) * below;
        below = pose->GetMatrix(item) * below;
        if (!pose->IsLocalMatrix(item)) break;
    }
    return below;
}

FbxMatrix GeometricOffset(const FbxNode& node) {
    return FbxMatrix(node.GetGeometricTranslation(FbxNode::eSourcePivot),
                     node.GetGeometricRotation(FbxNode::eSourcePivot),
                     node.GetGeometricScaling(FbxNode::eSourcePivot));
}

void AddScaled(FbxVector4& sum, const FbxVector4& point, double factor) {
    for (int axis = 0; axis < 3; ++axis) {
        sum[axis] += point[axis] * factor;
    }
}

// From `a` (weight 0) to `b` (weight 1); the fourth component is a's.
FbxVector4 Between(const FbxVector4& a, const FbxVector4& b, double weight) {
    FbxVector4 result = a;
    AddScaled(result, a, -weight);
    AddScaled(result, b, weight);
    return result;
}

struct Target {
    const FbxVector4* mPoints;
    double mFullWeight;
};

// The mesh itself, at 0, and the channel's targets that fit it, in the order in
// which the channel reaches them.
std::vector<Target> CollectTargets(const FbxBlendShapeChannel& channel, const FbxVector4* base,
                                   int pointCount) {
    std::vector<Target> targets{{base, 0.0}};
    const std::vector<FbxShape*> shapes = channel.GetSrcObjects<FbxShape>();
    for (std::size_t i = 0; i < shapes.size(); ++i) {
        if (shapes[i]->GetControlPointsCount() != pointCount) continue;
        targets.push_back({shapes[i]->GetControlPoints(), channel.GetFullWeight(int(i))});
    }
    std::stable_sort(targets.begin(), targets.end(),
                     [](const Target& a, const Target& b) { return a.mFullWeight < b.mFullWeight; });
    return targets;
}

}  // namespace

bool FbxDeformationsEvaluator::Init(FbxNode* node, FbxMesh* mesh) {
    mNode = nullptr;
    mMesh = nullptr;
    if (!node || !mesh || !node->IsConnectedSrcObject(mesh)) return false;
    const FbxScene* scene = node->GetScene();
    const FbxAnimStack* stack = scene ? scene->GetCurrentAnimationStack() : nullptr;
    if (!stack || !stack->GetSrcObject<FbxAnimLayer>()) return false;
    mNode = node;
    mMesh = mesh;
    return true;
}

// ---- Blend shapes

bool FbxDeformationsEvaluator::ComputeShapeDeformation(FbxVector4* points, const FbxTime& time) const {
    if (!mMesh || !points) return false;
    const std::vector<FbxBlendShape*> blendShapes = mMesh->GetSrcObjects<FbxBlendShape>();
    for (const FbxBlendShape* blendShape : blendShapes) {
        for (const FbxBlendShapeChannel* channel : blendShape->GetSrcObjects<FbxBlendShapeChannel>()) {
            // The evaluator doesn't notice when the value of a property changes.
            const double percent = channel->DeformPercent.EvaluateValue(time, true);
            if (percent != 0.0) AddChannel(*channel, percent, points);
        }
    }
    return !blendShapes.empty();
}

void FbxDeformationsEvaluator::AddChannel(const FbxBlendShapeChannel& channel, double percent,
                                          FbxVector4* points) const {
    const int count = mMesh->GetControlPointsCount();
    const FbxVector4* base = mMesh->GetControlPoints();
    const std::vector<Target> targets = CollectTargets(channel, base, count);
    if (targets.size() < 2) return;

    // From one target to the next the points move in a straight line, and before
    // the first and behind the last one they go on in its direction.
    const auto next = std::find_if(targets.begin() + 1, targets.end() - 1,
                                   [&](const Target& target) { return percent <= target.mFullWeight; });
    const Target& from = *(next - 1);
    const double span = next->mFullWeight - from.mFullWeight;
    const double weight = span == 0.0 ? 1.0 : (percent - from.mFullWeight) / span;
    for (int i = 0; i < count; ++i) {
        AddScaled(points[i], Between(from.mPoints[i], next->mPoints[i], weight), 1.0);
        AddScaled(points[i], base[i], -1.0);
    }
}

// ---- Skins

namespace {

// What the clusters do with one control point, summed up by their weights.
struct PointSum {
    FbxVector4 mPoint{0.0, 0.0, 0.0, 0.0};
    double mWeight = 0.0;
    // For dual quaternions: the links' rigid motions, and where the point is
    // without them.
    FbxDualQuaternion mMotion{0.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.0, 0.0};
    FbxVector4 mStretched{0.0, 0.0, 0.0, 0.0};
};

}  // namespace

// What a cluster does with the points at one time.
struct FbxDeformationsEvaluator::Link {
    const FbxCluster* mCluster;
    // From the mesh's own space to where the mesh stood globally when it was
    // bound.
    FbxAMatrix mBind;
    // How the link has moved since then.
    FbxAMatrix mMotion;

    // Linear skins do without the sums for dual quaternions.
    void AddTo(std::span<PointSum> sums, const FbxVector4* points, bool isLinear) const;
};

std::vector<FbxDeformationsEvaluator::Link> FbxDeformationsEvaluator::CollectLinks(
    const FbxSkin& skin, const FbxTime& time, const FbxPose* pose) const {
    std::vector<Link> links;
    for (const FbxCluster* cluster : skin.GetSrcObjects<FbxCluster>()) {
        FbxNode* node = cluster->GetLink();
        // Where nothing is relative to the link, the points stay with the mesh.
        if (!node || cluster->IsLinkFlat()) continue;
        FbxMatrix bind, linkBind;
        cluster->GetTransformMatrix(bind);
        cluster->GetTransformLinkMatrix(linkBind);
        links.push_back({cluster, FbxAMatrix(bind * GeometricOffset(*mNode)),
                         FbxAMatrix(PositionOf(*node, time, pose) * linkBind.Inverse())});
    }
    return links;
}

namespace {

FbxVector4 Scaled(const FbxVector4& point, double factor) {
    FbxVector4 scaled(0.0, 0.0, 0.0);
    AddScaled(scaled, point, factor);
    return scaled;
}

// `dualShare`: how much of the motion the dual quaternions decide.
FbxVector4 SkinnedPoint(const PointSum& sum, double dualShare) {
    const FbxVector4 linear = Scaled(sum.mPoint, 1.0 / sum.mWeight);
    if (dualShare == 0.0) return linear;
    FbxDualQuaternion motion = sum.mMotion;
    motion.Normalize();
    return Between(linear, motion.Deform(Scaled(sum.mStretched, 1.0 / sum.mWeight)), dualShare);
}

std::vector<double> DualShares(const FbxSkin& skin, int pointCount) {
    std::vector<double> shares(std::size_t(pointCount), skin.GetSkinningType() == FbxSkin::eDualQuaternion);
    if (skin.GetSkinningType() != FbxSkin::eBlend) return shares;
    for (int i = 0, count = skin.GetControlPointIndicesCount(); i < count; ++i) {
        const int index = skin.GetControlPointIndices()[i];
        if (index >= 0 && index < pointCount)
            shares[std::size_t(index)] = skin.GetControlPointBlendWeights()[i];
    }
    return shares;
}

}  // namespace

void FbxDeformationsEvaluator::Link::AddTo(std::span<PointSum> sums, const FbxVector4* points,
                                           bool isLinear) const {
    const FbxAMatrix whole = mMotion * mBind;
    const FbxAMatrix rigid(mMotion.GetT(), mMotion.GetQ(), FbxVector4(1.0, 1.0, 1.0));
    const FbxAMatrix stretch = rigid.Inverse() * whole;
    const FbxDualQuaternion motion(mMotion.GetQ(), mMotion.GetT());
    const int* indices = mCluster->GetControlPointIndices();
    const double* weights = mCluster->GetControlPointWeights();
    for (int i = 0, count = mCluster->GetControlPointIndicesCount(); i < count; ++i) {
        const std::size_t index = std::size_t(indices[i]);
        const double weight = weights[i];
        if (indices[i] < 0 || index >= sums.size() || weight == 0.0) continue;
        PointSum& sum = sums[index];
        AddScaled(sum.mPoint, whole.MultT(points[index]), weight);
        sum.mWeight += weight;
        if (isLinear) continue;
        AddScaled(sum.mStretched, stretch.MultT(points[index]), weight);
        // A rotation has two quaternions: take the one on the same side as the
        // others.
        const bool isOpposite = sum.mMotion.GetRotation().DotProduct(motion.GetRotation()) < 0.0;
        sum.mMotion += motion * (isOpposite ? -weight : weight);
    }
}

bool FbxDeformationsEvaluator::ComputeSkinDeformation(FbxVector4* points, const FbxTime& time,
                                                      const FbxAMatrix* position, const FbxPose* pose) const {
    const FbxSkin* skin = mMesh && points ? mMesh->GetSrcObject<FbxSkin>() : nullptr;
    if (!skin) return false;

    const int count = mMesh->GetControlPointsCount();
    const std::vector<Link> links = CollectLinks(*skin, time, pose);
    const std::vector<double> dualShares = DualShares(*skin, count);
    const bool isLinear =
        std::all_of(dualShares.begin(), dualShares.end(), [](double share) { return share == 0.0; });
    std::vector<PointSum> sums(static_cast<std::size_t>(count));
    for (const Link& link : links) {
        link.AddTo(sums, points, isLinear);
    }

    // What the clusters leave over moves with the mesh, unless their weights are
    // only shares.
    const bool areShares = !links.empty() && links[0].mCluster->GetLinkMode() == FbxCluster::eUnspecified;
    const FbxAMatrix rest = FbxAMatrix(PositionOf(*mNode, time, pose) * GeometricOffset(*mNode));
    const FbxAMatrix toResult = position ? position->Inverse() : FbxAMatrix();
    for (int i = 0; i < count; ++i) {
        const PointSum& sum = sums[std::size_t(i)];
        FbxVector4 moved = rest.MultT(points[i]);
        if (sum.mWeight != 0.0) {
            const FbxVector4 skinned = SkinnedPoint(sum, dualShares[std::size_t(i)]);
            moved = Between(moved, skinned, areShares ? 1.0 : sum.mWeight);
        }
        moved = toResult.MultT(moved);
        points[i] = FbxVector4(moved[0], moved[1], moved[2], points[i][3]);
    }
    return true;
}

}  // namespace fbxsdk
