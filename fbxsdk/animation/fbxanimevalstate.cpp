/*
 * Keeps evaluation results for nodes and properties, and remembers which curve node animates a
 * property on a layer. The getters create an entry on first request and hand out a pointer that
 * the evaluator fills in. Begin sets a new time and raises the period; a state from an earlier
 * period is marked as not evaluated when it is next asked for, so Begin need not visit them all.
 * Remembered curve nodes do not depend on time and outlast Begin, until Flush, Forget or Reset
 * drops them.
 */
#include "fbxsdk/animation/fbxanimevalstate.h"

#include <limits>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/objects/fbxdatatype.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

// Holds a pointer to the node's transform, not a copy, so the state must not be used once the node
// is gone.
FbxNodeEvalState::FbxNodeEvalState(FbxNode* node)
    : mLT(0.0, 0.0, 0.0, 0.0),
      mLR(0.0, 0.0, 0.0, 0.0),
      mLS(0.0, 0.0, 0.0, 0.0),
      mTransform(&node->GetTransformToEvaluate()) {}

// An invalid property gets no value holder, and EvaluatePropertyValue then leaves the state alone.
// The destructor destroys the holder.
FbxPropertyEvalState::FbxPropertyEvalState(const FbxProperty& property)
    : mValue(property.IsValid() ? FbxPropertyValue::Create(nullptr, property.GetPropertyDataType().GetType())
                                : nullptr) {}

FbxPropertyEvalState::~FbxPropertyEvalState() {
    if (mValue) mValue->Destroy();
}

// Objects are known by their unique ids, which outlive them: an address would soon be another object's.
struct FbxAnimEvalState::Cache {
    using ObjectId = std::uint64_t;
    // By the layer.
    using CurveNodes = FbxHeapHashMap<ObjectId, FbxWeakPtr<FbxAnimCurveNode>>;

    // The owner of the property; an invalid one has none.
    static ObjectId OwnerOf(const FbxProperty& property) {
        const FbxObject* owner = property.GetFbxObject();
        return owner ? owner->GetUniqueID() : std::numeric_limits<ObjectId>::max();
    }

    // The ways to ask for a node: by pivot set, with and without its target.
    static constexpr int kNodeStates = 4;
    FbxHeapHashMap<ObjectId, FbxNodeEvalState> nodes[kNodeStates];
    // By owner, then by the property's own id.
    FbxHeapHashMap<ObjectId, FbxHeapMap<int, FbxPropertyEvalState>> properties;
    FbxHeapHashMap<ObjectId, FbxHeapMap<int, CurveNodes>> curveNodes;
};

namespace {

// The property's first curve node that is on the layer.
FbxAnimCurveNode* FindCurveNode(const FbxProperty& property, const FbxAnimLayer& layer) {
    // A new clip's layer has few members, however many clips animate the property.
    const int onLayer = layer.GetMemberCount<FbxAnimCurveNode>();
    const int count = property.GetSrcObjectCount<FbxAnimCurveNode>();
    // Walks the shorter list: with 200 curve nodes on the property and 3 on the layer, three
    // connection checks are enough.
    if (onLayer < count) {
        FbxAnimCurveNode* found = nullptr;
        int matches = 0;
        for (int i = 0; i < onLayer; ++i) {
            FbxAnimCurveNode* curveNode = layer.GetMember<FbxAnimCurveNode>(i);
            if (!property.IsConnectedSrcObject(curveNode)) continue;
            found = curveNode;
            ++matches;
        }
        // With several matches, the property's own order decides which is first, and the layer's
        // order need not agree; so the loop below settles it. No match at all is final.
        if (matches < 2) return found;
    }
    for (int i = 0; i < count; ++i) {
        FbxAnimCurveNode* curveNode = property.GetSrcObject<FbxAnimCurveNode>(i);
        if (layer.IsMember(curveNode)) return curveNode;
    }
    return nullptr;
}

}  // namespace

FbxAnimEvalState::FbxAnimEvalState() : mCache(std::make_unique<Cache>()) {}

FbxAnimEvalState::~FbxAnimEvalState() = default;

void FbxAnimEvalState::Begin(const FbxTime& time) {
    mTime = time;
    ++mPeriod;
}

void FbxAnimEvalState::Reset() {
    mTime = FbxTime(FbxTime::kInfinite);
    // Without asking for memory, which may have run out.
    *mCache = Cache();
}

template <class State>
State* FbxAnimEvalState::Refreshed(State& state) const {
    if (state.mPeriod != mPeriod) {
        state.mPeriod = mPeriod;
        // Only the flag falls; the entry and its allocated value are used again.
        state.mEvaluated = false;
    }
    return &state;
}

// Drops the remembered curve nodes of this one property on all layers. Its evaluated value stays.
void FbxAnimEvalState::Flush(const FbxProperty& property) {
    const auto curveNodes = mCache->curveNodes.find(Cache::OwnerOf(property));
    if (curveNodes != mCache->curveNodes.end()) curveNodes->second.erase(property.GetHandle().GetId());
}

void FbxAnimEvalState::Forget(const FbxObject* object) {
    const Cache::ObjectId id = object->GetUniqueID();
    for (auto& nodes : mCache->nodes)
        nodes.erase(id);
    mCache->properties.erase(id);
    mCache->curveNodes.erase(id);
}

FbxNodeEvalState* FbxAnimEvalState::GetNodeEvalState(FbxNode* node, FbxNode::EPivotSet pivotSet,
                                                     bool applyTarget) {
    // One map for each way of asking: the source pivots take 0 and 1, the destination pivots 2 and
    // 3, the odd ones with the target applied. The results differ, so they must not share an
    // entry.
    auto& nodes = mCache->nodes[(pivotSet == FbxNode::eDestinationPivot ? 2 : 0) + (applyTarget ? 1 : 0)];
    return Refreshed(nodes.try_emplace(node->GetUniqueID(), node).first->second);
}

FbxPropertyEvalState* FbxAnimEvalState::GetPropertyEvalState(const FbxProperty& property) {
    auto& states = mCache->properties[Cache::OwnerOf(property)];
    return Refreshed(states.try_emplace(property.GetHandle().GetId(), property).first->second);
}

FbxAnimCurveNode* FbxAnimEvalState::GetPropertyCurveNode(const FbxProperty& property, FbxAnimLayer* layer) {
    const Cache::ObjectId owner = Cache::OwnerOf(property);
    const int id = property.GetHandle().GetId();
    const auto known = mCache->curveNodes.find(owner);
    if (known != mCache->curveNodes.end()) {
        const auto ofProperty = known->second.find(id);
        if (ofProperty != known->second.end()) {
            const auto entry = ofProperty->second.find(layer->GetUniqueID());
            // The weak pointer is empty once the curve node is destroyed, and the search runs
            // again. A live entry is returned without checking its connections, so a change of
            // these calls for Flush.
            if (entry != ofProperty->second.end() && entry->second) return entry->second;
        }
    }
    FbxAnimCurveNode* found = FindCurveNode(property, *layer);
    // A failed search is not remembered, so a curve node added later is found.
    if (found) mCache->curveNodes[owner][id][layer->GetUniqueID()] = found;
    return found;
}

}  // namespace fbxsdk
