// Questions about a node at a time, which the animation evaluator answers.
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/nodes/fbxnodewalk.h"
#include "fbxsdk/objects/fbxpropertywalk.h"

namespace fbxsdk {

// Passes questions about a node's place at a given time to the animation evaluator and keeps, on
// the node, the records that evaluation works with. Both records are made on first use and belong
// to the node. The interval methods answer from the keys instead: they pick a stack and a layer,
// walk the nodes from this one down and widen one span by what they find.
FbxAnimEvaluator* FbxNode::GetAnimationEvaluator() const {
    return RootProperty.GetAnimationEvaluator();
}

FbxAMatrix& FbxNode::EvaluateGlobalTransform(FbxTime time, EPivotSet set, bool applyTarget,
                                             bool forceEvaluation) {
    return GetAnimationEvaluator()->GetNodeGlobalTransform(this, time, set, applyTarget, forceEvaluation);
}

FbxAMatrix& FbxNode::EvaluateLocalTransform(FbxTime time, EPivotSet set, bool applyTarget,
                                            bool forceEvaluation) {
    return GetAnimationEvaluator()->GetNodeLocalTransform(this, time, set, applyTarget, forceEvaluation);
}

FbxVector4& FbxNode::EvaluateLocalTranslation(FbxTime time, EPivotSet set, bool applyTarget,
                                              bool forceEvaluation) {
    return GetAnimationEvaluator()->GetNodeLocalTranslation(this, time, set, applyTarget, forceEvaluation);
}

FbxVector4& FbxNode::EvaluateLocalRotation(FbxTime time, EPivotSet set, bool applyTarget,
                                           bool forceEvaluation) {
    return GetAnimationEvaluator()->GetNodeLocalRotation(this, time, set, applyTarget, forceEvaluation);
}

FbxVector4& FbxNode::EvaluateLocalScaling(FbxTime time, EPivotSet set, bool applyTarget,
                                          bool forceEvaluation) {
    return GetAnimationEvaluator()->GetNodeLocalScaling(this, time, set, applyTarget, forceEvaluation);
}

FbxTransform& FbxNode::GetTransformToEvaluate() {
    // Made once and then kept, so the returned reference holds until the record is replaced or the
    // node ends.
    if (!mTransform) mTransform = std::make_unique<FbxTransform>();
    return *mTransform;
}

FbxAnswer& FbxNode::GetValuesToEvaluate() {
    if (!mEvaluatedValues) mEvaluatedValues = std::make_unique<EvaluatedValues>();
    // Runs on each call, not just the first, so that a node that refers to another passes on the
    // original's present answer. An original with a reference of its own does the same in turn.
    if (FbxObject* original = GetReferenceTo()) {
        mEvaluatedValues->mOriginal.Set(static_cast<FbxNode*>(original)->GetValuesToEvaluate());
    }
    return mEvaluatedValues->mAnswer;
}

bool FbxNode::GetAnimationInterval(FbxTimeSpan& span, FbxAnimStack* stack, int layerIndex) {
    // Reversed, so that the first interval replaces it.
    span.Set(FbxTime(FbxTime::kInfinite), FbxTime(FbxTime::kMinusInfinite));
    // Without a stack the scene's first one is taken. If there is no scene, stack or layer, the
    // result is false and the span stays reversed.
    if (!stack) {
        const FbxScene* scene = GetScene();
        stack = scene ? scene->GetSrcObject<FbxAnimStack>() : nullptr;
    }
    FbxAnimLayer* layer = stack ? stack->GetSrcObject<FbxAnimLayer>(layerIndex) : nullptr;
    return layer && GetAnimationIntervalRecursive(span, layer);
}

namespace {

// Widens the span by the keys that the layer holds for the object's properties; false when there are none.
bool AddKeysOfObject(const FbxObject& object, const FbxAnimLayer& layer, FbxTimeSpan& span) {
    bool found = false;
    for (const FbxProperty property : FbxPropertiesBelow(object.RootProperty)) {
        for (int i = 0, count = property.GetSrcObjectCount<FbxAnimCurveNode>(); i < count; ++i) {
            FbxAnimCurveNode* curveNode = property.GetSrcObject<FbxAnimCurveNode>(i);
            // A property may have curve nodes on several layers, so those that aren't connected to
            // this layer are passed over.
            if (layer.IsConnectedSrcObject(curveNode)) found |= curveNode->GetAnimationInterval(span);
        }
    }
    return found;
}

}  // namespace

// Covers the node and those below, with the default attribute of each; further attributes aren't
// looked at.
bool FbxNode::GetAnimationIntervalRecursive(FbxTimeSpan& span, FbxAnimLayer* layer) {
    if (!layer) return false;
    bool found = false;
    FbxWalkNodes(this, [&](FbxNode& node) {
        // The operator evaluates its right side even when something was found already. With a
        // short-circuiting one, later nodes would no longer widen the span.
        found |= AddKeysOfObject(node, *layer, span);
        if (const FbxNodeAttribute* attribute = node.GetNodeAttribute()) {
            found |= AddKeysOfObject(*attribute, *layer, span);
        }
        return true;
    });
    return found;
}

}  // namespace fbxsdk
