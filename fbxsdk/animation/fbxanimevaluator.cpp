/*
 * Answers each request by moving a single cache to the wanted time, taking the state for the node
 * or property from it and having the derived class fill that state. The short node getters all
 * pass through GetNodeEvalState, which works out stale ancestors before the node itself, while
 * ComputeLocalTRSFromGlobal goes the other way, from a global matrix to local values. Node answers
 * are reused until they become stale; property values are worked out at each request. As the cache
 * holds one time, callers should finish with one time before they ask for the next.
 */
#include "fbxsdk/animation/fbxanimevaluator.h"

#include <vector>

#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

void FbxAnimEvaluator::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    SetObjectFlags(eSavable, false);
    mEvalState = std::make_unique<FbxAnimEvalState>();
}

void FbxAnimEvaluator::Destruct(bool recursive) {
    FbxScene* scene = GetScene();
    // A second evaluator of the scene must not unseat the scene's own one, hence the comparison.
    if (scene && scene->GetAnimationEvaluator() == this) scene->SetAnimationEvaluator(nullptr);
    // From here on Reset, Flush and Forget find no cache in this evaluator and leave it alone.
    // GetEvalState makes no such test, so no request may follow.
    mEvalState.reset();
    FbxObject::Destruct(recursive);
}

// ---- Nodes

FbxNodeEvalState* FbxAnimEvaluator::GetNodeEvalState(FbxNode* node, const FbxTime& time,
                                                     FbxNode::EPivotSet pivotSet, bool applyTarget,
                                                     bool forceEval) {
    // The cache has to stand at the time before the state is fetched, because Begin makes every
    // state stale.
    FbxAnimEvalState* cache = GetEvalState(time);
    FbxNodeEvalState* state = cache->GetNodeEvalState(node, pivotSet, applyTarget);
    // A state under evaluation is returned even with forceEval, which ends a request that comes
    // round to it. forceEval renews this node; an ancestor that is already evaluated is used as it
    // is.
    if (state->mEvaluating || (state->mEvaluated && !forceEval)) return state;
    // Without this, a forced request would end the walk below at the node itself, which would
    // still count as evaluated.
    state->MarkStale();

    // A node needs its parent's answer. The stale nodes above it are evaluated here, from the top down: a
    // chain may be longer than the stack is deep, and a damaged one may close to a circle.
    struct Stale {
        FbxNode* node;
        FbxNodeEvalState* state;
    };
    // Holds the node first and its highest stale ancestor last. It is declared before the guard,
    // which reads it on the way out and so must be destroyed first.
    std::vector<Stale> stale;
    // An evaluation that fails leaves none of them marked.
    const FbxScopeGuard done([&stale] {
        for (const Stale& entry : stale)
            entry.state->mEvaluating = false;
    });
    FbxNodeEvalState* above = nullptr;
    // Climbs to the nearest ancestor that has an answer or is being evaluated. With A above B
    // above C and only A evaluated, a request for C collects C and B and leaves A in `above`. In a
    // circle the walk meets a node that it has marked itself and stops there.
    for (FbxNode* next = node; next; next = next->GetParent()) {
        above = cache->GetNodeEvalState(next, pivotSet, applyTarget);
        if (above->mEvaluating || above->mEvaluated) break;
        // Listed before it is marked: if the list can't grow, no flag stays set that the guard
        // doesn't know of.
        stale.push_back({next, above});
        above->mEvaluating = true;
        // Leaves null behind when the walk runs past the top of the chain, so that the topmost
        // node gets no parent link.
        above = nullptr;
    }
    for (auto entry = stale.rbegin(); entry != stale.rend(); ++entry) {
        FbxAnswer& values = entry->node->GetValuesToEvaluate();
        EvaluateNodeTransform(entry->state, entry->node, time, pivotSet, applyTarget);
        entry->state->mEvaluating = false;
        entry->state->mNodeValues.Set(values);
        // `above` is the state finished in the round before, or in the first round the one at
        // which the walk stopped.
        if (above) entry->state->mParent.Set(*above);
        above = entry->state;
    }
    return state;
}

// This getter and the four after it read different fields of one state, so asking for several of
// them with the same arguments evaluates the node once, unless forceEval is set.
FbxAMatrix& FbxAnimEvaluator::GetNodeGlobalTransform(FbxNode* node, const FbxTime& time,
                                                     FbxNode::EPivotSet pivotSet, bool applyTarget,
                                                     bool forceEval) {
    return GetNodeEvalState(node, time, pivotSet, applyTarget, forceEval)->mGX;
}

FbxAMatrix& FbxAnimEvaluator::GetNodeLocalTransform(FbxNode* node, const FbxTime& time,
                                                    FbxNode::EPivotSet pivotSet, bool applyTarget,
                                                    bool forceEval) {
    return GetNodeEvalState(node, time, pivotSet, applyTarget, forceEval)->mLX;
}

FbxVector4& FbxAnimEvaluator::GetNodeLocalTranslation(FbxNode* node, const FbxTime& time,
                                                      FbxNode::EPivotSet pivotSet, bool applyTarget,
                                                      bool forceEval) {
    return GetNodeEvalState(node, time, pivotSet, applyTarget, forceEval)->mLT;
}

FbxVector4& FbxAnimEvaluator::GetNodeLocalRotation(FbxNode* node, const FbxTime& time,
                                                   FbxNode::EPivotSet pivotSet, bool applyTarget,
                                                   bool forceEval) {
    return GetNodeEvalState(node, time, pivotSet, applyTarget, forceEval)->mLR;
}

FbxVector4& FbxAnimEvaluator::GetNodeLocalScaling(FbxNode* node, const FbxTime& time,
                                                  FbxNode::EPivotSet pivotSet, bool applyTarget,
                                                  bool forceEval) {
    return GetNodeEvalState(node, time, pivotSet, applyTarget, forceEval)->mLS;
}

namespace {

// The node's own rotation and scaling in its global matrix, whose place below the parent is `local`. The
// translation means nothing.
FbxAMatrix WithoutParent(const FbxAMatrix& gx, const FbxAMatrix& local, const FbxNodeEvalState& above,
                         FbxTransform::EInheritType inheritType) {
    if (inheritType == FbxTransform::eInheritRotatedSpace) return local;
    if (inheritType == FbxTransform::eInheritWithoutParentLocalScale) {
        FbxAMatrix parentScaling;
        parentScaling.SetS(above.mLS);
        // The inverse of the parent's matrix has divided by the parent's own scaling, which this
        // type never applied. With a parent scaled by 2 and a node by 3, gx has 3, `local` has
        // 1.5, and the product is 3 again.
        return parentScaling * local;
    }
    // The parent's scaling acts along the node's own axes.
    const FbxAMatrix rotation = FbxAMatrix::FromAngles(gx.GetR());
    const FbxAMatrix parentRotation = FbxAMatrix::FromAngles(above.mGX.GetR());
    // The parent's rotation cancels out and the reciprocal of its scaling remains: 1/2 along an
    // axis that it stretches by 2.
    const FbxAMatrix unscale = above.mGX.Inverse() * parentRotation;
    // Take gx as P * r * S * s, with P and S the parent's rotation and scaling, r and s the node's
    // own. `rotation` is then P * r. Read from the right, its inverse leaves S * s, `unscale`
    // removes S, and the two rotations in front bring back r, so the result is r * s.
    return parentRotation.Inverse() * rotation * unscale * rotation.Inverse() * gx;
}

}  // namespace

void FbxAnimEvaluator::ComputeLocalTRSFromGlobal(FbxVector4& lt, FbxVector4& lr, FbxVector4& ls,
                                                 FbxNode* node, const FbxAMatrix& gx, const FbxTime& time,
                                                 FbxNode::EPivotSet pivotSet, bool applyTarget,
                                                 bool forceEval) {
    const FbxTransform& transform =
        *GetNodeEvalState(node, time, pivotSet, applyTarget, forceEval)->mTransform;
    FbxAMatrix local = gx;
    // Two matrices are needed because the translation always comes from `local`, while rotation
    // and scaling depend on how the node inherits. Without a parent both are gx.
    FbxAMatrix turnedAndScaled = gx;
    if (FbxNode* parent = node->GetParent()) {
        const FbxNodeEvalState& above = *GetNodeEvalState(parent, time, pivotSet, applyTarget, false);
        local = above.mGX.Inverse() * gx;
        turnedAndScaled = WithoutParent(gx, local, above, transform.GetInheritType());
    }
    const FbxAMatrix rotation = FbxAMatrix::FromAngles(turnedAndScaled.GetR());
    transform.LRM2DoF(lr, rotation);
    ls = turnedAndScaled.GetS();
    FbxAMatrix scaling;
    scaling.SetS(ls);
    // The translation comes last, since rotation and scaling about pivots also move the node and
    // have to be known before that share can be taken out.
    transform.LT2DoF(lt, local.GetT(), rotation, scaling);
}

// ---- Properties

FbxPropertyEvalState* FbxAnimEvaluator::GetPropertyEvalState(const FbxProperty& property, const FbxTime& time,
                                                             bool /*forceEval*/) {
    // Each time, since nobody tells what changes a value.
    FbxPropertyEvalState* state = GetEvalState(time)->GetPropertyEvalState(property);
    EvaluatePropertyValue(state, property, time);
    return state;
}

// The property must be valid, as the state of an invalid one has no value to refer to. To compare
// the values at two times, copy the first: the second request writes into the same state.
FbxPropertyValue& FbxAnimEvaluator::GetPropertyValue(const FbxProperty& property, const FbxTime& time,
                                                     bool forceEval) {
    return *GetPropertyEvalState(property, time, forceEval)->mValue;
}

FbxAnimCurveNode* FbxAnimEvaluator::GetPropertyCurveNode(const FbxProperty& property, FbxAnimLayer* layer) {
    // No time is passed and the cache isn't moved: the lookup depends on the property and the
    // layer alone.
    return mEvalState && layer ? mEvalState->GetPropertyCurveNode(property, layer) : nullptr;
}

// ---- The cache

FbxAnimEvalState* FbxAnimEvaluator::GetEvalState(const FbxTime& time) {
    // Asking for times 0, 1 and 0 again evaluates a node three times, so group requests by time.
    if (mEvalState->GetTime() != time) mEvalState->Begin(time);
    return mEvalState.get();
}

void FbxAnimEvaluator::Reset() {
    if (mEvalState) mEvalState->Reset();
    FbxAnimEvaluator* common = GetFbxManager() ? GetFbxManager()->FindDefaultAnimationEvaluator() : nullptr;
    if (common && common != this && common->mEvalState) common->mEvalState->Reset();
}

void FbxAnimEvaluator::Flush() {
    // Beginning the same time again makes the states stale but keeps them, so references handed
    // out earlier stay valid, unlike after Reset.
    if (mEvalState) mEvalState->Begin(mEvalState->GetTime());
}

void FbxAnimEvaluator::Flush(FbxNode* node) {
    node->FlushEvaluation();
}

void FbxAnimEvaluator::Flush(const FbxProperty& property) {
    if (mEvalState) mEvalState->Flush(property);
}

void FbxAnimEvaluator::FlushSceneOf(const FbxObject& object) {
    const FbxScene* scene = object.GetScene();
    if (FbxAnimEvaluator* evaluator = scene ? scene->GetAnimationEvaluator() : nullptr) evaluator->Flush();
}

// The scene and the manager are found through the object, so this has to run while it still
// belongs to them.
void FbxAnimEvaluator::Forget(const FbxObject* object) {
    const FbxScene* scene = object->GetScene();
    FbxAnimEvaluator* own = scene ? scene->GetAnimationEvaluator() : nullptr;
    if (own && own->mEvalState) own->mEvalState->Forget(object);
    FbxManager* manager = object->GetFbxManager();
    FbxAnimEvaluator* common = manager ? manager->FindDefaultAnimationEvaluator() : nullptr;
    if (common && common != own && common->mEvalState) common->mEvalState->Forget(object);
}

// With a span from 10 to 20, 5 becomes 10, 25 becomes 20 and 15 stays. A stack whose span was
// never set runs from 0 to 0, which turns every time into 0.
FbxTime FbxAnimEvaluator::ValidateTime(const FbxTime& time) const {
    const FbxScene* scene = GetScene();
    const FbxAnimStack* stack = scene ? scene->GetCurrentAnimationStack() : nullptr;
    if (!stack) return FbxTime(0);
    const FbxTimeSpan span = stack->GetLocalTimeSpan();
    if (time < span.GetStart()) return span.GetStart();
    return time > span.GetStop() ? span.GetStop() : time;
}

}  // namespace fbxsdk
