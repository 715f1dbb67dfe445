#include "fbxsdk/animation/fbxanimevalstate.h"

#include <algorithm>
#include <map>
#include <unordered_map>
#include <vector>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatype.h"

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

// Whatever belongs to properties is kept by the page of their object, so that all of it can go at once.
struct FbxAnimEvalState::Cache {
    struct CurveNode {
        int property;
        const FbxAnimLayer* layer;
        FbxAnimCurveNode* curveNode;
    };

    std::unordered_map<const FbxNode*, FbxNodeEvalState> nodes;
    std::unordered_map<const FbxPropertyPage*, std::map<int, FbxPropertyEvalState>> properties;
    std::unordered_map<const FbxPropertyPage*, std::vector<CurveNode>> curveNodes;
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
    const auto found = mCache->nodes.find(node);
    if (found != mCache->nodes.end()) found->second.mEvaluated = false;
}

void FbxAnimEvalState::Flush(const FbxProperty& property) {
    const FbxPropertyPage* page = property.GetHandle().GetPage();
    const int id = property.GetHandle().GetId();
    const auto states = mCache->properties.find(page);
    if (states != mCache->properties.end()) {
        const auto state = states->second.find(id);
        if (state != states->second.end()) state->second.mEvaluated = false;
    }
    const auto curveNodes = mCache->curveNodes.find(page);
    if (curveNodes != mCache->curveNodes.end()) {
        std::erase_if(curveNodes->second,
                      [id](const Cache::CurveNode& entry) { return entry.property == id; });
        if (curveNodes->second.empty()) mCache->curveNodes.erase(curveNodes);
    }
}

void FbxAnimEvalState::Forget(const FbxObject* object) {
    const FbxPropertyPage* page = object->RootProperty.GetHandle().GetPage();
    mCache->properties.erase(page);
    mCache->curveNodes.erase(page);
    if (object->Is<FbxNode>()) mCache->nodes.erase(static_cast<const FbxNode*>(object));
    // Any property may name it. What is dropped with it is found again when it is asked for.
    const bool isNamed = object->Is<FbxAnimLayer>() || object->Is<FbxAnimCurveNode>();
    if (isNamed && !mCache->curveNodes.empty()) mCache->curveNodes.clear();
}

FbxNodeEvalState* FbxAnimEvalState::GetNodeEvalState(FbxNode* node) {
    return Refreshed(mCache->nodes.try_emplace(node, node).first->second);
}

FbxPropertyEvalState* FbxAnimEvalState::GetPropertyEvalState(const FbxProperty& property) {
    const FbxPropertyHandle& handle = property.GetHandle();
    return Refreshed(
        mCache->properties[handle.GetPage()].try_emplace(handle.GetId(), property).first->second);
}

FbxAnimCurveNode* FbxAnimEvalState::GetPropertyCurveNode(const FbxProperty& property, FbxAnimLayer* layer) {
    const FbxPropertyPage* page = property.GetHandle().GetPage();
    const int id = property.GetHandle().GetId();
    const auto entries = mCache->curveNodes.find(page);
    if (entries != mCache->curveNodes.end()) {
        for (const Cache::CurveNode& entry : entries->second) {
            if (entry.property == id && entry.layer == layer) return entry.curveNode;
        }
    }
    for (int i = 0, count = property.GetSrcObjectCount<FbxAnimCurveNode>(); i < count; ++i) {
        FbxAnimCurveNode* curveNode = property.GetSrcObject<FbxAnimCurveNode>(i);
        if (!layer->IsMember(curveNode)) continue;
        mCache->curveNodes[page].push_back({id, layer, curveNode});
        return curveNode;
    }
    return nullptr;
}

}  // namespace fbxsdk
