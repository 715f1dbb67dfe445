/*
 * Works out where a node stands at a given time and stores it in an FbxNodeEvalState. The stages
 * run in a fixed order, each reading what the one before left in the state: local vectors from
 * static values or the current stack's layers, then limited; the global matrix, built on the
 * parent's state; and the local matrix, taken back out of the global one. States of parents,
 * targets and up nodes come from GetNodeEvalState for the same time and pivot set. A look-at
 * target replaces the global rotation before the global matrix is put together.
 */
#include "fbxsdk/animation/fbxanimevalclassic.h"

#include <algorithm>
#include <cmath>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxaxissystem.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"

namespace fbxsdk {

namespace {

constexpr double kTolerance = 1e-6;

// The rotation that the angles of a matrix stand for, free of scale and shear.
FbxAMatrix PureRotation(const FbxAMatrix& matrix) {
    return FbxAMatrix::FromAngles(matrix.GetR());
}

FbxAMatrix Scaling(const FbxVector4& scaling) {
    FbxAMatrix matrix;
    matrix.SetS(scaling);
    return matrix;
}

// The length is kept, so that LookAtTarget can tell from it when both points coincide. The last
// component is 0 because this is a direction, not a point.
FbxVector4 Direction(const FbxVector4& from, const FbxVector4& to) {
    return FbxVector4(to[0] - from[0], to[1] - from[1], to[2] - from[2], 0.0);
}

// Turns an axis round when it points away from the other one.
void AlignWith(FbxVector4& axis, const FbxVector4& other) {
    if (axis.DotProduct(other) < -kTolerance) axis = FbxVector4(-axis[0], -axis[1], -axis[2], axis[3]);
}

// The rotation of a node whose X axis has that direction and whose Y axis is as near to `up` as can be.
FbxAMatrix LookAlong(const FbxVector4& x, FbxVector4 up, const FbxVector4& fallbackUp) {
    // `x` must have length one. An `up` along `x` gives a cross product of zero and so no Z axis.
    // With both at (0, 1, 0) and a fallback of (0, 0, 1), Z becomes (1, 0, 0) and Y becomes (0, 0,
    // 1).
    if (x.CrossProduct(up).Length() < kTolerance) up = fallbackUp;
    up.Normalize();
    // Which is of no use for a level direction either.
    if (x.CrossProduct(up).Length() < kTolerance) up = FbxVector4(0.0, 1.0, 0.0, 0.0);
    FbxVector4 z = x.CrossProduct(up);
    AlignWith(z, x);
    // Y is derived from Z and X rather than taken from `up`, which need not be perpendicular to X.
    FbxVector4 y = z.CrossProduct(x);
    AlignWith(y, z);
    y.Normalize();
    // The cross product with `up` is shorter than one unless `up` is perpendicular to X, and Y
    // inherits that length; unnormalized rows would bring in a scaling.
    z.Normalize();
    FbxAMatrix rotation;
    const FbxVector4* rows[] = {&x, &y, &z};
    for (int i = 0; i < 3; ++i) {
        rotation.SetRow(i, FbxVector4((*rows[i])[0], (*rows[i])[1], (*rows[i])[2], 0.0));
    }
    return rotation;
}

// What the node's values turn, scale and move below its parent, its pivots included.
void GetOwnParts(const FbxNodeEvalState& state, FbxAMatrix& rotation, FbxAMatrix& scaling,
                 FbxVector4& translation) {
    state.mTransform->DoF2LRM(rotation, state.mLR);
    scaling = Scaling(state.mLS);
    // Comes last because it needs the finished rotation and scaling.
    state.mTransform->DoF2LT(translation, state.mLT, rotation, scaling);
}

}  // namespace

void FbxAnimEvalClassic::EvaluateNodeTransform(FbxNodeEvalState* result, FbxNode* node, const FbxTime& time,
                                               FbxNode::EPivotSet pivotSet, bool applyTarget) {
    const bool usesOtherSet = pivotSet == FbxNode::eDestinationPivot;
    // The state's mTransform points at the node's transform, so the stages below read whichever
    // pivot set is loaded there. The source set is put back at the end; otherwise a later
    // evaluation with source pivots would find the destination ones.
    if (usesOtherSet) node->PivotSetToMBTransform(FbxNode::eDestinationPivot);
    const FbxScene* scene = GetScene();
    ComputeTRSLocal(result, node, time, scene ? scene->GetCurrentAnimationStack() : nullptr);
    // Has to precede ComputeGlobalTransform, which combines the parent's scaling with the node's
    // through this transform.
    result->mTransform->SetInheritType(node->InheritType.Get());
    ComputeGlobalTransform(result, node, time, pivotSet, applyTarget);
    ComputeLocalTransform(result, node, time, pivotSet, applyTarget);
    if (usesOtherSet) node->PivotSetToMBTransform(FbxNode::eSourcePivot);
    result->mEvaluated = true;
}

void FbxAnimEvalClassic::ComputeTRSLocal(FbxNodeEvalState* result, FbxNode* node, const FbxTime& time,
                                         FbxAnimStack* stack) {
    FbxVector4 lt = node->LclTranslation.Get();
    FbxVector4 lr = node->LclRotation.Get();
    FbxVector4 ls = node->LclScaling.Get();
    // An infinite time asks for the static values, as does a scene without a current stack.
    if (stack && time != FbxTime(FbxTime::kInfinite)) AnimateTRS(result, node, lt, lr, ls, time, *stack);

    FbxTransform& transform = *result->mTransform;
    const FbxLimits &translation = transform.GetTranslationLimits(), &scaling = transform.GetScalingLimits();
    // Limits come after the layers, so they hold for the blended result and not for each layer's
    // part.
    if (translation.GetActive()) lt = translation.Apply(lt.GetXYZ());
    if (transform.GetRotationLimits().GetActive()) lr = LimitRotation(*node, transform, lr);
    if (scaling.GetActive()) ls = scaling.Apply(ls.GetXYZ());
    result->mLT = lt;
    result->mLR = lr;
    result->mLS = ls;
}

void FbxAnimEvalClassic::AnimateTRS(FbxNodeEvalState* result, FbxNode* node, FbxVector4& lt, FbxVector4& lr,
                                    FbxVector4& ls, const FbxTime& time, const FbxAnimStack& stack) {
    struct Channel {
        FbxProperty& property;
        FbxVector4& value;
        bool isScaling = false;
        bool isAnimated = false;
    };
    Channel channels[] = {{node->LclTranslation, lt}, {node->LclRotation, lr}, {node->LclScaling, ls, true}};
    const int layerCount = stack.GetSrcObjectCount<FbxAnimLayer>();

    // An animated property starts from zero: its static value is no part of the sum.
    int animatedCount = 0;
    // This first pass only finds out which of the three properties are animated and sets their
    // starting values; the first unmuted layer that animates a property decides. The second pass
    // does the blending.
    for (int i = 0; i < layerCount && animatedCount < 3; ++i) {
        FbxAnimLayer* layer = stack.GetSrcObject<FbxAnimLayer>(i);
        if (layer->Mute.Get()) continue;
        for (Channel& channel : channels) {
            if (channel.isAnimated || !HasAnimationCurveNode(channel.property, layer)) continue;
            channel.isAnimated = true;
            // A scaling that multiplies starts from one, or the node would vanish.
            const bool multiplies =
                channel.isScaling && layer->ScaleAccumulationMode.Get() == FbxAnimLayer::eScaleMultiply;
            // If only layer 1 animates the scaling, with an additive blend, full weight and a
            // value of 3, the result is 1 * 3 = 3; from zero it would stay 0.
            channel.value = multiplies ? FbxVector4(1.0, 1.0, 1.0) : FbxVector4(0.0, 0.0, 0.0);
            ++animatedCount;
        }
    }
    if (animatedCount == 0) return;

    for (int i = 0; i < layerCount; ++i) {
        FbxAnimLayer* layer = stack.GetSrcObject<FbxAnimLayer>(i);
        // The base layer counts in full; no other one takes its place.
        if (!layer->Mute.Get()) ComputeTRSAnimationLayer(result, node, lt, lr, ls, time, layer, i > 0);
    }
}

FbxVector4 FbxAnimEvalClassic::LimitRotation(const FbxNode& node, const FbxTransform& transform,
                                             const FbxVector4& lr) {
    const FbxLimits& limits = transform.GetRotationLimits();
    if (!node.GetUseRotationSpaceForLimitOnly(FbxNode::eSourcePivot)) return limits.Apply(lr.GetXYZ());
    // The limits hold in the space of rotation order, pre- and post-rotation.
    FbxAMatrix matrix;
    FbxVector4 angles;
    // The flag names the space of the angles: false for the node's own, true for that of the
    // limits. The way back swaps the flags again, so the caller gets angles of the kind it passed
    // in.
    transform.DoF2LRM(matrix, lr, false);
    transform.LRM2DoF(angles, matrix, true);
    angles = limits.Apply(angles.GetXYZ());
    transform.DoF2LRM(matrix, angles, true);
    transform.LRM2DoF(angles, matrix, false);
    return angles;
}

void FbxAnimEvalClassic::ComputeGlobalTransform(FbxNodeEvalState* result, FbxNode* node, const FbxTime& time,
                                                FbxNode::EPivotSet pivotSet, bool applyTarget) {
    const FbxTransform& transform = *result->mTransform;
    FbxAMatrix lrm, lsm;
    FbxVector4 gt;
    GetOwnParts(*result, lrm, lsm, gt);
    FbxAMatrix grm = lrm;
    FbxAMatrix gsm = lsm;
    if (FbxNode* parent = node->GetParent()) {
        const FbxNodeEvalState& above = *GetNodeEvalState(parent, time, pivotSet, applyTarget, false);
        const FbxAMatrix parentRotation = PureRotation(above.mGX);
        grm = parentRotation * lrm;
        // The first argument is what remains of the parent's matrix once its rotation is taken
        // off. Rotation and scaling travel separately up to GTRSM2GX, so that the transform can
        // combine the scalings by its own rule.
        transform.LSM2GSM(gsm, parentRotation.Inverse() * above.mGX, lsm, lrm, above.mLS);
        // The parent's scaling moves the child as well: below an unrotated parent at (10, 0, 0)
        // with a scaling of 2, a translation of (1, 0, 0) ends at (12, 0, 0).
        gt = above.mGX.MultT(gt);
    }
    FbxNode* target = applyTarget ? node->GetTarget() : nullptr;
    if (target) LookAtTarget(result, grm, gsm, *node, *target, gt, time, pivotSet);
    transform.GTRSM2GX(result->mGX, gt, grm, gsm);
}

void FbxAnimEvalClassic::LookAtTarget(FbxNodeEvalState* result, FbxAMatrix& rotation,
                                      const FbxAMatrix& scaling, const FbxNode& node, FbxNode& target,
                                      const FbxVector4& position, const FbxTime& time,
                                      FbxNode::EPivotSet pivotSet) {
    // Where the target is without looking at anything itself.
    FbxNodeEvalState& targetState = *GetNodeEvalState(&target, time, pivotSet, false, false);
    result->mTarget.Set(targetState);
    FbxVector4 x = Direction(position, targetState.mGX.GetT());
    if (x.Length() < kTolerance) return;
    x.Normalize();

    FbxVector4 up(0.0, 1.0, 0.0, 0.0);
    // Stands in when the target is straight above or below: the fallback is +Z for a direction of
    // (0, 1, 0) and -Z for (0, -1, 0).
    FbxVector4 fallbackUp(0.0, 0.0, x[1], 0.0);
    if (FbxNode* upNode = node.GetTargetUp()) {
        FbxNodeEvalState& upState = *GetNodeEvalState(upNode, time, pivotSet, false, false);
        result->mTargetUp.Set(upState);
        up = Direction(position, upState.mGX.GetT());
    } else if (FbxScene* scene = node.GetScene()) {
        FbxAMatrix axes;
        if (const FbxGlobalSettings* settings = scene->GetGlobalSettings())
            settings->GetAxisSystem().GetMatrix(axes);
        if (!axes.IsIdentity(kTolerance)) {
            up = axes.MultT(up);
            // The same fallback for another up axis: the dot product with `up` takes the place of
            // x[1] as the height of the direction.
            fallbackUp = axes.MultT(FbxVector4(0.0, 0.0, up.DotProduct(x), 0.0));
        }
    }
    const FbxAMatrix post = FbxAMatrix::FromAngles(node.GetPostTargetRotation());
    // A scaling that mirrors turns these directions round: then they have to start the other way round.
    const FbxAMatrix mirror = post * scaling * post.Inverse();
    const double xSign = mirror.Get(0, 0) < 0.0 ? -1.0 : 1.0, ySign = mirror.Get(1, 1) < 0.0 ? -1.0 : 1.0;
    FbxAMatrix turn;
    turn[0][0] = xSign;
    turn[1][1] = ySign;
    // The product of both signs keeps the determinant at +1, so this stays a rotation. A scaling
    // of (-1, 1, 1) without post-rotation gives the diagonal (-1, 1, -1), a half turn about Y, and
    // the mirrored X axis points at the target again.
    turn[2][2] = xSign * ySign;
    rotation = LookAlong(x, up, fallbackUp) * turn * post;
}

void FbxAnimEvalClassic::ComputeLocalTransform(FbxNodeEvalState* result, FbxNode* node, const FbxTime& time,
                                               FbxNode::EPivotSet pivotSet, bool applyTarget) {
    result->mLX = result->mGX;
    FbxNode* parent = node->GetParent();
    if (!parent) return;
    const FbxNodeEvalState& above = *GetNodeEvalState(parent, time, pivotSet, applyTarget, false);
    if (above.mGX.HasInverse()) {
        // Taken from the global matrix, so a rotation towards a target and the inherit type show
        // in the local one too.
        result->mLX = above.mGX.Inverse() * result->mGX;
        return;
    }
    // Scaled to nothing: the global matrix says no more where the node is below it.
    FbxAMatrix rotation, scaling;
    FbxVector4 translation;
    GetOwnParts(*result, rotation, scaling, translation);
    result->mLX = rotation * scaling;
    result->mLX.SetTOnly(translation);
}

bool FbxAnimEvalClassic::HasAnimationCurveNode(FbxProperty& property, FbxAnimLayer* layer) {
    return property.GetCurveNode(layer) != nullptr;
}

}  // namespace fbxsdk
