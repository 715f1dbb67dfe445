/*
 * Reads and writes a node's limits and pivot rotations in the form of older files, and computes
 * that form for the kinds whose limits are inactive. The accessors go straight through to the
 * node, so values that share storage there change together. UpdateAutomatic reads the pose of the
 * node it is given, asks GetEndPointTranslation where the bone ends, has FrameAlong build a frame
 * from that, and stores the result in the borrowed node, which need not be the same one.
 */
#include "fbxsdk/fileio/fbxlimitsutilities.h"

#include <algorithm>
#include <cmath>

#include "fbxsdk/base/fbxlimits.h"
#include "fbxsdk/geometry/fbxgeometry.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"

namespace fbxsdk {

namespace {

constexpr FbxNode::EPivotSet kSet = FbxNode::eSourcePivot;

FbxVector4 ToPoint(const FbxDouble3& vector) {
    return FbxVector4(vector[0], vector[1], vector[2], 1.0);
}

}  // namespace

FbxLimits* FbxLimitsUtilities::GetLimits(EType type) const {
    switch (type) {
        case eTranslation:
            return &mNode->GetTranslationLimits();
        case eRotation:
            return &mNode->GetRotationLimits();
        case eScaling:
            return &mNode->GetScalingLimits();
    }
    return nullptr;
}

// ---- The values of a kind

void FbxLimitsUtilities::SetAuto(EType type, bool automatic) {
    FbxLimits* limits = GetLimits(type);
    if (!limits) return;
    limits->SetActive(!automatic);
    // Only the step to manual limits touches this flag; going back to automatic leaves it as it
    // is.
    if (type == eRotation && !automatic) mNode->SetUseRotationSpaceForLimitOnly(kSet, true);
}

bool FbxLimitsUtilities::GetAuto(EType type) const {
    const FbxLimits* limits = GetLimits(type);
    return !limits || !limits->GetActive();
}

void FbxLimitsUtilities::SetEnable(EType type, bool enable) {
    FbxLimits* limits = GetLimits(type);
    // The test is for any of the six. If just the minimum of X is active, enabling returns here
    // and the other five stay off, while disabling clears them all.
    if (!limits || limits->GetAnyMinMaxActive() == enable) return;
    limits->SetMinActive(enable, enable, enable);
    limits->SetMaxActive(enable, enable, enable);
}

bool FbxLimitsUtilities::GetEnable(EType type) const {
    const FbxLimits* limits = GetLimits(type);
    return limits && limits->GetAnyMinMaxActive();
}

void FbxLimitsUtilities::SetDefault(EType type, const FbxVector4& value) {
    if (type == eRotation) {
        mNode->SetPreRotation(kSet, value);
    } else {
        SetMin(type, value);
        SetMax(type, value);
    }
}

FbxVector4 FbxLimitsUtilities::GetDefault(EType type) const {
    // Translation and scaling have no default of their own: after SetDefault with 5 and SetMin
    // with 2 this gives 2, and the maximum is still 5.
    return type == eRotation ? mNode->GetPreRotation(kSet) : GetMin(type);
}

void FbxLimitsUtilities::SetMin(EType type, const FbxVector4& value) {
    if (FbxLimits* limits = GetLimits(type)) limits->SetMin(value.GetXYZ());
}

FbxVector4 FbxLimitsUtilities::GetMin(EType type) const {
    const FbxLimits* limits = GetLimits(type);
    return limits ? ToPoint(limits->GetMin()) : FbxVector4(0, 0, 0, 0);
}

void FbxLimitsUtilities::SetMax(EType type, const FbxVector4& value) {
    if (FbxLimits* limits = GetLimits(type)) limits->SetMax(value.GetXYZ());
}

FbxVector4 FbxLimitsUtilities::GetMax(EType type) const {
    const FbxLimits* limits = GetLimits(type);
    return limits ? ToPoint(limits->GetMax()) : FbxVector4(0, 0, 0, 0);
}

// ---- The frame of the rotation

void FbxLimitsUtilities::SetRotationType(ERotationType type) {
    mNode->SetRotationOrder(kSet, type == eSpheric ? FbxEuler::eSphericalXYZ : FbxEuler::eEulerXYZ);
}

FbxLimitsUtilities::ERotationType FbxLimitsUtilities::GetRotationType() const {
    FbxEuler::EOrder order;
    mNode->GetRotationOrder(kSet, order);
    // Every order but the spherical one reads as eEuler, so passing the result back to
    // SetRotationType turns an order such as ZYX into XYZ.
    return order == FbxEuler::eSphericalXYZ ? eSpheric : eEuler;
}

int FbxLimitsUtilities::GetRotationClampType() const {
    return GetRotationType() == eSpheric ? 1 : 0;
}

void FbxLimitsUtilities::SetRotationAxis(const FbxVector4& axis) {
    mNode->SetPostRotation(kSet, axis);
}

FbxVector4 FbxLimitsUtilities::GetRotationAxis() const {
    return mNode->GetPostRotation(kSet);
}

// ---- Automatic limits

namespace {

FbxVector4 Normalized(FbxVector4 vector) {
    vector.Normalize();
    return vector;
}

// The frame turned so that its first row points along the bone (of length 1), by way of the plane that the
// bone spans with the line from the parent.
FbxAMatrix FrameAlong(const FbxAMatrix& frame, const FbxVector4& bone, const FbxVector4& fromParent) {
    const FbxVector4 normal = fromParent.CrossProduct(bone);
    // The bone has length 1, so the normal is as long as `fromParent` times the sine of the angle
    // between them. Scaling the bound by `fromParent` makes it a bound on the sine alone, whatever
    // the scene's units. A parent at the same place gives 0 > 0 and goes on to the shortest arc.
    if (normal.Length() > 1e-9 * fromParent.Length()) {
        FbxAMatrix result;
        result.SetRow(0, FbxVector4(bone[0], bone[1], bone[2], 0.0));
        // Third cross first gives a right-handed frame. With `fromParent` (0, 2, 0) and bone (1,
        // 0, 0) the normal is (0, 0, -2), the third row (0, 0, -1) and the second (0, -1, 0).
        const FbxVector4 third = Normalized(normal), second = third.CrossProduct(bone);
        result.SetRow(1, FbxVector4(second[0], second[1], second[2], 0.0));
        result.SetRow(2, FbxVector4(third[0], third[1], third[2], 0.0));
        return result;
    }
    const FbxVector4 first = frame.GetRow(0), axis = first.CrossProduct(bone);
    const double cosine = first.DotProduct(bone);
    // Opposite directions have no shortest arc.
    const FbxVector4 second = frame.GetRow(1);
    // The cross product with 1 + cosine as the real part is, once normalized, the quaternion of
    // half the angle: at 90 degrees both parts have length 1, which makes 45 degrees each. For
    // opposite directions both parts vanish, so a half turn about the second row is taken, which
    // is perpendicular to the first and reverses it.
    FbxQuaternion turn = 1.0 + cosine > 1e-12 ? FbxQuaternion(axis[0], axis[1], axis[2], 1.0 + cosine)
                                              : FbxQuaternion(second[0], second[1], second[2], 0.0);
    turn.Normalize();
    FbxAMatrix rotation;
    rotation.SetQOnly(turn);
    return rotation * frame;
}

}  // namespace

void FbxLimitsUtilities::UpdateAutomatic(FbxNode* node) {
    FbxNode* parent = node ? node->GetParent() : nullptr;
    if (!parent) return;
    // Evaluating at the infinite time gives the default values of the properties instead of
    // animated ones.
    const FbxTime pose(FbxTime::kInfinite);
    if (GetAuto(eTranslation)) SetDefault(eTranslation, node->EvaluateLocalTranslation(pose, kSet));
    if (GetAuto(eRotation)) {
        const FbxAMatrix parentMatrix = parent->EvaluateGlobalTransform(pose, kSet);
        const FbxVector4 fromParent = node->EvaluateGlobalTransform(pose, kSet).GetT() - parentMatrix.GetT();
        FbxAMatrix own;
        // The current pre- and post-rotation enter here, so this has to be done before they are
        // overwritten below, as `node` may be mNode itself.
        std::as_const(*node).GetTransform().DoF2LRM(own, node->EvaluateLocalRotation(pose, kSet));
        // Without scaling and shear, as the evaluator takes it.
        const FbxAMatrix parentRotation = FbxAMatrix::FromAngles(parentMatrix.GetR()),
                         rotation = parentRotation * own;
        const FbxVector4 end = GetEndPointTranslation(node);
        mAxisLength = end.Length();
        // A bone without length has no direction and would lead to a division by zero; the node
        // then keeps its present orientation as the frame.
        const FbxAMatrix frame = mAxisLength > 0.0
                                     ? FrameAlong(rotation, rotation.MultT(end / mAxisLength), fromParent)
                                     : rotation;
        // A local rotation is pre-rotation * rotation * inverse post-rotation. With the rotation
        // at zero, these two values give inverse parent * frame * inverse frame * `rotation`,
        // which is `own` again: the present pose becomes the zero of the new frame. Changing one
        // of them without the other would move the node.
        mNode->SetPreRotation(kSet, (parentRotation.Inverse() * frame).GetR());
        mNode->SetPostRotation(kSet, (rotation.Inverse() * frame).GetR());
        SetRotationType(fromParent.Length() == 0.0 ? eSpheric : eEuler);
    }
    if (GetAuto(eScaling)) SetDefault(eScaling, node->EvaluateLocalScaling(pose, kSet));
}

FbxVector4 FbxLimitsUtilities::GetEndPointTranslation(FbxNode* node) const {
    enum EKind { eNothing, eMarker, eSkeletonRoot, eSkeletonPart, eOther };
    const auto kindOf = [](FbxNode& any) {
        if (!any.GetNodeAttribute()) return eNothing;
        if (any.GetMarker()) return eMarker;
        if (const FbxSkeleton* skeleton = any.GetSkeleton())
            return skeleton->GetSkeletonType() == FbxSkeleton::eRoot ? eSkeletonRoot : eSkeletonPart;
        return eOther;
    };
    // Both start at zero and are replaced only by something longer, so a child at the node's own
    // place never counts, and of equally distant children the first wins.
    FbxVector4 farthest(0, 0, 0), farthestOfKind(0, 0, 0);
    for (int i = 0; i < node->GetChildCount(); ++i) {
        FbxNode& child = *node->GetChild(i);
        const FbxVector4 place = child.EvaluateLocalTranslation(FbxTime(FbxTime::kInfinite), kSet);
        if (place.Length() > farthest.Length()) farthest = place;
        if (kindOf(child) == kindOf(*node) && place.Length() > farthestOfKind.Length())
            farthestOfKind = place;
    }
    // eOther lumps unlike attributes together, so equality says nothing there. With a limb child
    // at distance 3 and a marker child at distance 8, a limb gets 3, but a mesh gets 8. So does a
    // skeleton root, since a limb is of another kind than the root.
    if (kindOf(*node) != eOther && farthestOfKind.Length() > 0.0) return farthestOfKind;
    return farthest.Length() > 0.0 ? farthest : GetEndSite(node);
}

FbxVector4 FbxLimitsUtilities::GetEndSite(FbxNode* node) const {
    const FbxGeometry* geometry = node ? node->GetGeometry() : nullptr;
    const int count = geometry ? geometry->GetControlPointsCount() : 0;
    if (count == 0) return FbxVector4(0, 0, 0, 1);
    FbxVector4 farthest(0, 0, 0, 0);
    for (int i = 0; i < count; ++i) {
        const FbxVector4 point = geometry->GetControlPointAt(i);
        if (point.Length() > farthest.Length()) farthest = point;
    }
    return farthest;
}

}  // namespace fbxsdk
