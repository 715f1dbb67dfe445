/*
 * Checks that a matrix only exchanges and reverses axes, and puts it, with a factor, into the
 * transforms of a node's children. ApplyToChildren lists the nodes whose own scaling must take the
 * factor, asks HasScalingLayers and SuitsRotation whether the change fits, and only then alters
 * anything. For each child the node's ApplyTo rewrites pivots, limits, translation and scaling
 * together with their curves, and TurnRotation handles the rotation.
 */
#include "fbxsdk/fileio/fbxframechange.h"

#include <algorithm>
#include <cmath>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxbarevalues.h"

namespace fbxsdk {

// Each column needs exactly one entry of size 1, in a row that no other column uses. The row
// becomes the source of that axis: the column (0, 0, -1) takes axis 2 with sign -1.
std::optional<FbxFrameChange> FbxFrameChange::Create(const FbxAMatrix& turn, double factor) {
    constexpr double kTolerance = 1e-6;
    if (!std::isfinite(factor) || factor == 0.0) return std::nullopt;
    FbxFrameChange change;
    bool isTaken[3] = {};
    for (int axis = 0; axis < 3; ++axis) {
        int found = 0;
        for (int source = 0; source < 3; ++source) {
            const double entry = turn.Get(source, axis);
            if (std::abs(entry) <= kTolerance) continue;
            // The comparison is negated so that NaN, which compares false with everything, is
            // refused too.
            if (!(std::abs(std::abs(entry) - 1.0) <= kTolerance) || isTaken[source]) return std::nullopt;
            isTaken[source] = true;
            change.mSource[axis] = source;
            change.mSign[axis] = entry < 0.0 ? -1.0 : 1.0;
            ++found;
        }
        if (found != 1) return std::nullopt;
    }
    // A mirror moves its minus into the factor, so that the turn stays one that angles can
    // express. The diagonal (1, 1, -1) with factor 2 becomes signs (-1, -1, 1) with factor -2; (1,
    // 2, 3) gives (2, 4, -6) either way.
    const bool isMirrored = turn.Determinant() < 0.0;
    for (double& sign : change.mSign)
        sign = isMirrored ? -sign : sign;
    change.mFactor = isMirrored ? -factor : factor;
    return change;
}

FbxAMatrix FbxFrameChange::GetTurn() const {
    FbxAMatrix turn;
    for (int source = 0; source < 3; ++source)
        for (int axis = 0; axis < 3; ++axis)
            turn[source][axis] = mSource[axis] == source ? mSign[axis] : 0.0;
    return turn;
}

bool FbxFrameChange::IsTurned() const {
    return !GetTurn().IsIdentity();
}

FbxDouble3 FbxFrameChange::Apply(const FbxDouble3& vector) const {
    FbxDouble3 result;
    for (int axis = 0; axis < 3; ++axis)
        result[axis] = mFactor * mSign[axis] * vector[mSource[axis]];
    return result;
}

FbxLimits FbxFrameChange::Apply(const FbxLimits& limits) const {
    bool hasMin[3], hasMax[3];
    limits.GetMinActive(hasMin[0], hasMin[1], hasMin[2]);
    limits.GetMaxActive(hasMax[0], hasMax[1], hasMax[2]);
    FbxDouble3 min = Apply(limits.GetMin()), max = Apply(limits.GetMax());
    bool newHasMin[3], newHasMax[3];
    for (int axis = 0; axis < 3; ++axis) {
        newHasMin[axis] = hasMin[mSource[axis]];
        newHasMax[axis] = hasMax[mSource[axis]];
        // A negative product reverses the order: the range 1 to 5 times -2 gives -2 and -10, so
        // the bounds and their switches are exchanged to make it -10 to -2.
        if (mFactor * mSign[axis] > 0.0) continue;
        std::swap(min[axis], max[axis]);
        std::swap(newHasMin[axis], newHasMax[axis]);
    }
    FbxLimits result = limits;
    result.SetMin(min);
    result.SetMax(max);
    result.SetMinActive(newHasMin[0], newHasMin[1], newHasMin[2]);
    result.SetMaxActive(newHasMax[0], newHasMax[1], newHasMax[2]);
    return result;
}

// ---- Keys

namespace {

bool HasCurveNode(const FbxProperty& property) {
    return property.GetSrcObject<FbxAnimCurveNode>() != nullptr;
}

// Whether a layer on top of another one animates the scaling of one of the nodes.
bool HasScalingLayers(const FbxScene& scene, const std::vector<FbxNode*>& nodes) {
    for (const FbxAnimStack* stack : scene.GetSrcObjects<FbxAnimStack>()) {
        const std::vector<FbxAnimLayer*> layers = stack->GetSrcObjects<FbxAnimLayer>();
        // Starts above the base layer. ApplyTo multiplies the curves of every layer, so where an
        // upper layer multiplies the base, a factor of 2 would count as 4.
        for (std::size_t i = 1; i < layers.size(); ++i) {
            for (FbxNode* node : nodes)
                if (node->LclScaling.GetCurveNode(layers[i])) return true;
        }
    }
    return false;
}

}  // namespace

void FbxFrameChange::ApplyTo(FbxAnimCurveNode& curveNode) const {
    if (curveNode.GetChannelsCount() != 3) return;
    struct Use {
        int mChannel;
        FbxAnimCurve* mCurve;
    };
    std::vector<Use> uses;
    FbxDouble3 values;
    for (int i = 0; i < 3; ++i) {
        values[i] = curveNode.GetChannel(i).Get<double>();
        for (int j = 0, count = curveNode.GetCurveCount(i); j < count; ++j)
            uses.push_back({i, curveNode.GetCurve(i, j)});
    }
    // The list is complete before the first curve is cut, and all are cut before one is connected
    // again; otherwise moved curves would mix with those still waiting.
    for (const Use& use : uses)
        curveNode.DisconnectFromChannel(use.mCurve, use.mChannel);
    values = Apply(values);
    for (int i = 0; i < 3; ++i)
        curveNode.GetChannel(i).Set(values[i]);
    for (const Use& use : uses) {
        // mSource says where an axis comes from, while a curve needs the axis that its channel
        // goes to. With mSource {2, 0, 1} the curve of channel 2 moves to axis 0.
        const int axis = static_cast<int>(std::find(mSource, mSource + 3, use.mChannel) - mSource);
        if (const double factor = mFactor * mSign[axis]; factor != 1.0)
            use.mCurve->KeyScaleValueAndTangent(static_cast<float>(factor));
        curveNode.ConnectToChannel(use.mCurve, axis);
    }
}

void FbxFrameChange::ApplyTo(FbxPropertyT<FbxDouble3>& property) const {
    property.Set(Apply(property.Get()));
    // Keys are changed in place, so this works on what MakeOwn returns, not on a curve node that
    // may drive other properties.
    for (FbxAnimCurveNode* curveNode : property.GetSrcObjects<FbxAnimCurveNode>())
        ApplyTo(curveNode->MakeOwn(property));
}

// ---- Nodes

bool FbxFrameChange::SuitsRotation(FbxNode& node) const {
    if (node.GetRotationLimits().GetActive())
        return !node.GetUseRotationSpaceForLimitOnly(FbxNode::eSourcePivot);
    FbxEuler::EOrder order;
    node.GetRotationOrder(FbxNode::eSourcePivot, order);
    // Layers are blended in that order, limits or not.
    return order == FbxEuler::eEulerXYZ || !HasCurveNode(node.LclRotation);
}

void FbxFrameChange::TurnRotation(FbxNode& node) const {
    constexpr FbxNode::EPivotSet kSet = FbxNode::eSourcePivot;
    const auto turn = [this](const FbxVector4& angles) {
        return (GetTurn() * FbxAMatrix::FromAngles(angles)).GetROnly();
    };
    if (node.GetRotationLimits().GetActive()) {
        node.SetPreRotation(kSet, turn(node.GetPreRotation(kSet)));
    } else if (!HasCurveNode(node.LclRotation)) {
        node.LclRotation.Set(turn(node.LclRotation.Get()).GetXYZ());
    } else {
        // Keys are angles and can't be turned; what counts with the limits alone can be.
        node.SetRotationActive(true);
        // Switching the limits on also brings into force bounds and a post-rotation that didn't
        // count before. They are neutralised, and the idle pre-rotation is replaced, not turned.
        node.GetRotationLimits().SetMinActive(false, false, false);
        node.GetRotationLimits().SetMaxActive(false, false, false);
        node.SetUseRotationSpaceForLimitOnly(kSet, false);
        node.SetPostRotation(kSet, FbxVector4(0, 0, 0));
        node.SetPreRotation(kSet, turn(FbxVector4(0, 0, 0)));
    }
}

void FbxFrameChange::ApplyTo(FbxNode& node, double scalingFactor) const {
    constexpr FbxNode::EPivotSet kSet = FbxNode::eSourcePivot;
    const FbxVector4 rotationPivot = node.GetRotationPivot(kSet), scalingPivot = node.GetScalingPivot(kSet);
    const FbxVector4 newRotationPivot = rotationPivot * mFactor;
    // Where the node's own scaling takes the factor, its pivot stays: 10 * (2 / 2) = 10. Where it
    // doesn't, the pivot grows: 10 * (2 / 1) = 20.
    const FbxVector4 newScalingPivot = scalingPivot * (mFactor / scalingFactor);
    // Offset plus pivot is a place in the parent's space, so it is turned and scaled. The pivot
    // alone lies behind the rotation, which takes the turn, and is only scaled; the new offset
    // makes up the difference.
    const FbxVector4 pivotPlace = Apply((node.GetRotationOffset(kSet) + rotationPivot).GetXYZ());
    const FbxVector4 scalingPlace = (node.GetScalingOffset(kSet) + scalingPivot) * mFactor;
    node.SetRotationPivot(kSet, newRotationPivot);
    node.SetRotationOffset(kSet, pivotPlace - newRotationPivot);
    node.SetScalingPivot(kSet, newScalingPivot);
    node.SetScalingOffset(kSet, scalingPlace - newScalingPivot);
    node.GetTranslationLimits() = Apply(node.GetTranslationLimits());
    ApplyTo(node.LclTranslation);
    if (scalingFactor != 1.0) {
        // Scaling runs along the node's own axes, so it gets the factor without the exchange of
        // axes.
        const FbxFrameChange scaling(scalingFactor);
        node.GetScalingLimits() = scaling.Apply(node.GetScalingLimits());
        scaling.ApplyTo(node.LclScaling);
    }
    if (IsTurned()) TurnRotation(node);
    node.UpdatePropertiesFromPivotsAndLimits();
}

bool FbxFrameChange::ApplyToChildren(FbxNode& parent, bool isHeld) const {
    const FbxBareValues values;
    const int count = parent.GetChildCount();
    const auto isScaled = [&](const FbxNode& child) {
        return mFactor != 1.0 && !(isHeld && child.IgnoresParentScaling());
    };
    // Nodes that get the factor into their own scaling: children, then those below that leave such a scaling
    // out, which had the factor from further up.
    std::vector<FbxNode*> scaled;
    for (int i = 0; i < count; ++i)
        if (isScaled(*parent.GetChild(i))) scaled.push_back(parent.GetChild(i));
    const std::size_t childCount = scaled.size();
    // Goes by index because the list grows during the walk and push_back may move its elements.
    for (std::size_t i = 0; i < scaled.size(); ++i) {
        FbxNode* node = scaled[i];
        for (int j = 0; j < node->GetChildCount(); ++j)
            if (node->GetChild(j)->IgnoresParentScaling()) scaled.push_back(node->GetChild(j));
    }
    const FbxScene* scene = parent.GetScene();
    if (scene && HasScalingLayers(*scene, scaled)) return false;
    for (int i = 0; IsTurned() && i < count; ++i)
        if (!SuitsRotation(*parent.GetChild(i))) return false;
    for (int i = 0; i < count; ++i) {
        FbxNode* child = parent.GetChild(i);
        ApplyTo(*child, isScaled(*child) ? mFactor : 1.0);
    }
    // These keep their places, hence the change of 1.0; only their scaling is multiplied. With a
    // factor of 2 a scaling pivot of 10 becomes 5 and its offset grows by 5.
    for (std::size_t i = childCount; i < scaled.size(); ++i)
        FbxFrameChange(1.0).ApplyTo(*scaled[i], mFactor);
    return true;
}

}  // namespace fbxsdk
