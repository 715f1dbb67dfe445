#include "fbxsdk/animation/fbxanimevalstate.h"

#include <limits>
#include <map>
#include <unordered_map>
#include <vector>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatype.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

FbxNodeEvalState::FbxNodeEvalState(FbxNode* node)
    : mLT(0.0, 0.0, 0.0, 0.0),
      mLR(0.0, 0.0, 0.0, 0.0),
      mLS(0.0, 0.0, 0.0, 0.0),
      mTransform(&node->GetTransform()) {}

FbxPropertyEvalState::FbxPropertyEvalState(const FbxProperty& property)
    : mValue(property.IsValid() ? FbxPropertyValue::Create(nullptr, property.GetPropertyDataType().GetType())
                                : nullptr) {}

FbxPropertyEvalState::~FbxPropertyEvalState() {
    if (mValue) mValue->Destroy();
}

// Objects are known by their unique ids, which outlive them: an address would soon be another object's.
struct FbxAnimEvalState::Cache {
    using ObjectId = std::uint64_t;
    struct CurveNode {
        int property;
        ObjectId layer;
        FbxWeakPtr<FbxAnimCurveNode> curveNode;
    };

    // The owner of the property; an invalid one has none.
    static ObjectId OwnerOf(const FbxProperty& property) {
        const FbxObject* owner = property.GetFbxObject();
        return owner ? owner->GetUniqueID() : std::numeric_limits<ObjectId>::max();
    }

    std::unordered_map<ObjectId, FbxNodeEvalState> nodes;
    // By owner, then by the property's own id.
    std::unordered_map<ObjectId, std::map<int, FbxPropertyEvalState>> properties;
    std::unordered_map<ObjectId, std::vector<CurveNode>> curveNodes;
};

FbxAnimEvalState::FbxAnimEvalState() : mCache(std::make_unique<Cache>()) {}

FbxAnimEvalState::~FbxAnimEvalState() = default;

void FbxAnimEvalState::Begin(const FbxTime& time) {
    mTime = time;
    ++mPeriod;
}

void FbxAnimEvalState::Reset() {
    mTime = FbxTime(FbxTime::kInfinite);
    mCache = std::make_unique<Cache>();
}

template <class State>
State* FbxAnimEvalState::Refreshed(State& state) const {
    if (state.mPeriod != mPeriod) {
        state.mPeriod = mPeriod;
        state.mEvaluated = false;
    }
    return &state;
}

void FbxAnimEvalState::Flush(FbxNode* node) {
    const auto found = mCache->nodes.find(node->GetUniqueID());
    if (found != mCache->nodes.end()) found->second.mEvaluated = false;
}

void FbxAnimEvalState::Flush(const FbxProperty& property) {
    const Cache::ObjectId owner = Cache::OwnerOf(property);
    const int id = property.GetHandle().GetId();
    const auto states = mCache->properties.find(owner);
    if (states != mCache->properties.end()) {
        const auto state = states->second.find(id);
        if (state != states->second.end()) state->second.mEvaluated = false;
    }
    const auto curveNodes = mCache->curveNodes.find(owner);
    if (curveNodes != mCache->curveNodes.end()) {
        std::erase_if(curveNodes->second,
                      [id](const Cache::CurveNode& entry) { return entry.property == id; });
    }
}

void FbxAnimEvalState::Forget(const FbxObject* object) {
    const Cache::ObjectId id = object->GetUniqueID();
    mCache->nodes.erase(id);
    mCache->properties.erase(id);
    mCache->curveNodes.erase(id);
}

FbxNodeEvalState* FbxAnimEvalState::GetNodeEvalState(FbxNode* node) {
    return Refreshed(mCache->nodes.try_emplace(node->GetUniqueID(), node).first->second);
}

FbxPropertyEvalState* FbxAnimEvalState::GetPropertyEvalState(const FbxProperty& property) {
    auto& states = mCache->properties[Cache::OwnerOf(property)];
    return Refreshed(states.try_emplace(property.GetHandle().GetId(), property).first->second);
}

FbxAnimCurveNode* FbxAnimEvalState::GetPropertyCurveNode(const FbxProperty& property, FbxAnimLayer* layer) {
    const Cache::ObjectId owner = Cache::OwnerOf(property);
    const int id = property.GetHandle().GetId();
    const auto entries = mCache->curveNodes.find(owner);
    if (entries != mCache->curveNodes.end()) {
        for (const Cache::CurveNode& entry : entries->second) {
            const bool fits = entry.property == id && entry.layer == layer->GetUniqueID();
            if (fits && entry.curveNode) return entry.curveNode.Get();
        }
    }
    for (int i = 0, count = property.GetSrcObjectCount<FbxAnimCurveNode>(); i < count; ++i) {
        FbxAnimCurveNode* curveNode = property.GetSrcObject<FbxAnimCurveNode>(i);
        if (!layer->IsMember(curveNode)) continue;
        mCache->curveNodes[owner].push_back({id, layer->GetUniqueID(), curveNode});
        return curveNode;
    }
    return nullptr;
}

}  // namespace fbxsdk
