// Takes the scaling of parents out of nodes that don't inherit it, so that they can.
#include <algorithm>
#include <cmath>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefilterconstantkeyreducer.h"
#include "fbxsdk/animation/fbxanimcurvefilterscalecompensate.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/objects/fbxbarevalues.h"

namespace fbxsdk {

namespace {

// Serves both as the smallest size of a divisor and as the margin within which a factor counts as
// 1.
constexpr double kSmallest = 1e-6;
constexpr const char* kAxes[] = {"X", "Y", "Z"};

// What can be divided by.
double Divisor(double value) {
    // Keeps the sign, so a mirrored scaling stays mirrored: 0.0 becomes 1e-6 and -1e-9 becomes
    // -1e-6. Quotients can get large this way but not infinite through a zero divisor.
    return std::abs(value) > kSmallest ? value : std::copysign(kSmallest, value);
}

// Values and tangents are scaled together, which keeps the shape of the curve. Factors that are
// practically 1 leave the keys untouched.
void ScaleCurve(FbxAnimCurve& curve, double factor) {
    if (std::abs(factor - 1.0) > kSmallest) curve.KeyScaleValueAndTangent(static_cast<float>(factor));
}

// The smallest distance from 0 that a key has; at most 1. What counts as the same scaling is in proportion to
// it.
double SmallestSize(const FbxAnimCurve& curve) {
    double smallest = 1.0;
    for (int i = 0, count = curve.KeyGetCount(); i < count; ++i) {
        const double size = std::abs(curve.KeyGetValue(i));
        // Keys at practically 0 are left out, as they would bring the tolerance down to nothing.
        // Keys of 2, 0.5 and 0 give 0.5.
        if (size > kSmallest) smallest = std::min(smallest, size);
    }
    return smallest;
}

// A node and its parent while the one's scaling is freed from the other's.
struct Compensation {
    FbxNode& mNode;
    FbxNode& mParent;
    FbxIOSettings& mSettings;
    FbxDouble3 mOwn;
    // The parent's scaling, already multiplied by mUnit.
    FbxDouble3 mParents;
    FbxDouble3 mResult;
    double mUnit;  // what the parent's scaling was multiplied by

    void ApplyToLayer(FbxAnimLayer& layer) const {
        // Comes before the curves are fetched, so that the pointers below belong to the curve node
        // as it is after this call.
        if (FbxAnimCurveNode* former = mNode.LclScaling.GetCurveNode(&layer))
            former->MakeOwn(mNode.LclScaling);
        FbxAnimCurve *own[3], *parents[3];
        bool isAnimated = false;
        for (int i = 0; i < 3; ++i) {
            own[i] = mNode.LclScaling.GetCurve(&layer, "S", kAxes[i], false);
            parents[i] = mParent.LclScaling.GetCurve(&layer, "S", kAxes[i], false);
            isAnimated = isAnimated || own[i] || parents[i];
        }
        // A curve node is created only if the node or its parent has a curve on this layer. One
        // that exists without curves still gets its channel values updated.
        FbxAnimCurveNode* curveNode = mNode.LclScaling.GetCurveNode(&layer, isAnimated);
        if (!curveNode) return;
        const auto hasKeys = [](const FbxAnimCurve* curve) { return curve && curve->KeyGetCount() > 0; };
        for (int i = 0; i < 3; ++i) {
            // Where the parent has keys, the undivided value is set, because Compensate accounts
            // for the parent's scaling over time. Elsewhere the parent's scaling is constant and
            // the finished quotient fits.
            curveNode->GetChannel(i).Set(hasKeys(parents[i]) ? mOwn[i] : mResult[i]);
            if (hasKeys(parents[i])) {
                if (!own[i]) own[i] = curveNode->CreateCurve(curveNode->GetName(), i);
                Compensate(*own[i], *parents[i]);
            } else if (own[i]) {
                // Without keys it plays a value of its own, which is scaled, too.
                ScaleCurve(*own[i], 1.0 / Divisor(mParents[i]));
            }
        }
    }

    // The node is scaled from another place then, and has to stay where it is.
    void MoveScalingPivot() const {
        constexpr FbxNode::EPivotSet kSet = FbxNode::eSourcePivot;
        const FbxVector4 former = mNode.GetScalingPivot(kSet);
        FbxVector4 pivot = former;
        for (int i = 0; i < 3; ++i) {
            // Uses the same divisor as the scaling, so scaling times pivot is unchanged, as is
            // offset plus pivot. With own scaling 4, parent 2 and pivot 3, the scaling becomes 2
            // and the pivot 6: 2 * 6 equals 4 * 3, and the offset drops by 3 to make up for the
            // moved pivot.
            pivot[i] *= Divisor(mParents[i]);
        }
        mNode.SetScalingPivot(kSet, pivot);
        mNode.SetScalingOffset(kSet, mNode.GetScalingOffset(kSet) + former - pivot);
    }

private:
    void Compensate(FbxAnimCurve& own, FbxAnimCurve& parents) const {
        FbxAnimCurve* curves[] = {&own, &parents};
        // If the filter fails, the steps after it are skipped too.
        if (!FbxAnimCurveFilterScaleCompensate().Apply(curves, 2, mSettings)) return;
        FbxAnimCurveFilterConstantKeyReducer reducer;
        reducer.SetModes(false, mSettings);
        const double tolerance = mSettings.GetDoubleProp(
            "Import|IncludeGrp|Animation|CurveFilter|CurveFilterApplyCstKeyRed|CurveFilterCstKeyRedRPrec",
            reducer.GetValueTolerance());
        // Small scalings need a finer measure: if the smallest key is 0.1, only a tenth of the
        // tolerance applies. It is taken from the curve after compensation, since those are the
        // keys to be reduced.
        reducer.SetValueTolerance(tolerance * SmallestSize(own));
        reducer.SetKeepFirstAndLastKeys(true);
        reducer.SetKeepNotPureAutoKeys(false);
        reducer.Apply(own);
        ScaleCurve(own, mUnit);
    }
};

}  // namespace

void FbxScene::UpdateScaleCompensate(FbxNode* node, FbxIOSettings& settings) {
    if (!node) return;
    const FbxBareValues values;
    std::vector<FbxNode*> nodes;
    FbxWalkNodes(node, [&](FbxNode& visited) {
        nodes.push_back(&visited);
        return true;
    });
    const double unit = settings.GetDoubleProp("Import|AdvOptGrp|UnitsGrp|UnitsScale", 1.0);
    // Children first: they need what their parent has now.
    for (auto visited = nodes.rbegin(); visited != nodes.rend(); ++visited) {
        // With scalings of 2, 4 and 8 from grandparent to child, all ignoring their parents and a
        // unit of 1, the child becomes 8 / 4 = 2, then its parent 4 / 2 = 2. The other way round,
        // the child would be divided by the parent's new 2 and end at 4.
        FbxNode* parent = (*visited)->GetParent();
        if (!parent || parent == mRootNode || !(*visited)->IgnoresParentScaling()) continue;
        // Reads the parent's inherit type, which is still the original one because parents are
        // handled later.
        const bool usesUnit = !parent->IgnoresParentScaling() && parent->GetParent() != mRootNode;
        Compensation step{**visited,
                          *parent,
                          settings,
                          (*visited)->LclScaling.Get(),
                          parent->LclScaling.Get(),
                          {},
                          usesUnit && std::abs(unit) > kSmallest ? unit : 1.0};
        for (int i = 0; i < 3; ++i) {
            step.mParents[i] *= step.mUnit;
            // For own scaling 2, parent 4 and unit 0.5, the parent counts as 2 and the result is
            // 1.
            step.mResult[i] = step.mOwn[i] / Divisor(step.mParents[i]);
        }
        (*visited)->LclScaling.Set(step.mResult);
        step.MoveScalingPivot();
        // In each stack, just the layer that GetSrcObject returns without an index is adapted;
        // stacks without a layer are passed over.
        for (const FbxAnimStack* stack : GetSrcObjects<FbxAnimStack>())
            if (FbxAnimLayer* layer = stack->GetSrcObject<FbxAnimLayer>()) step.ApplyToLayer(*layer);
        (*visited)->SetTransformationInheritType(FbxTransform::eInheritRotatedSpace);
    }
}

// Nodes that share an attribute get one common Show value, and a single hidden node hides them
// all: true, true and false become false for all three. Attributes with fewer than two nodes
// change nothing.
void FbxScene::SyncShowPropertyForInstance() {
    for (const FbxNodeAttribute* attribute : GetSrcObjects<FbxNodeAttribute>()) {
        const std::vector<FbxNode*> nodes = FbxGetNodesOf(*attribute);
        if (nodes.size() < 2) continue;
        const bool isShown =
            std::all_of(nodes.begin(), nodes.end(), [](const FbxNode* node) { return node->Show.Get(); });
        for (FbxNode* node : nodes)
            node->Show.Set(isShown);
    }
}

}  // namespace fbxsdk
