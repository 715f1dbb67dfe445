// What an evaluator remembers for its current time: the transforms of nodes, the values of properties, and
// the curve node that each property has on each layer. The cache owns its states, which live until Reset or
// until their object goes; it owns no curve node. Every request may change it: one thread at a time.
#pragma once

#include <cstdint>
#include <memory>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxanswer.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fbxtransform.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxproperty.h"
#include "fbxsdk/objects/fbxpropertyvalue.h"

namespace fbxsdk {

// Evaluated while it holds the answer for the cache's current time.
class FbxEvalState : public FbxAnswer {
public:
    // Set while the answer is being worked out: a request that comes round to the state takes what it holds.
    bool mEvaluating = false;

private:
    friend class FbxAnimEvalState;
    // The period of the cache in which the flags were last looked at.
    std::uint64_t mPeriod = 0;
};

class FbxNodeEvalState : public FbxEvalState {
public:
    explicit FbxNodeEvalState(FbxNode* node);

    // The local degrees of freedom, after animation and limits.
    FbxVector4 mLT;
    FbxVector4 mLR;
    FbxVector4 mLS;
    FbxAMatrix mLX;            // the node's matrix relative to its parent
    FbxAMatrix mGX;            // the node's matrix in the scene
    FbxTransform* mTransform;  // the node's own, borrowed

    // What the answer was worked out from.
    Source mNodeValues{*this};
    Source mParent{*this};
    Source mTarget{*this};
    Source mTargetUp{*this};
};

class FbxPropertyEvalState : public FbxEvalState {
public:
    explicit FbxPropertyEvalState(const FbxProperty& property);
    virtual ~FbxPropertyEvalState();
    FbxPropertyEvalState(const FbxPropertyEvalState&) = delete;
    FbxPropertyEvalState& operator=(const FbxPropertyEvalState&) = delete;

    FbxPropertyValue* mValue;  // of the property's value type; null for an invalid property
};

class FbxAnimEvalState {
public:
    FbxAnimEvalState();
    virtual ~FbxAnimEvalState();
    FbxAnimEvalState(const FbxAnimEvalState&) = delete;
    FbxAnimEvalState& operator=(const FbxAnimEvalState&) = delete;

    // Infinite after Reset, so that the first request always begins a new time.
    FbxTime GetTime() const { return mTime; }
    // Moves to a time: every state becomes stale.
    void Begin(const FbxTime& time);
    // Drops every state and every curve node.
    void Reset();

    // Forgets the property's curve nodes.
    void Flush(const FbxProperty& property);
    // Drops what is remembered of the object and its properties.
    void Forget(const FbxObject* object);

    // The states are made when they are missing. A node has one for each way to ask for it.
    FbxNodeEvalState* GetNodeEvalState(FbxNode* node, FbxNode::EPivotSet pivotSet = FbxNode::eSourcePivot,
                                       bool applyTarget = false);
    FbxPropertyEvalState* GetPropertyEvalState(const FbxProperty& property);
    // The property's first curve node that is a member of the layer; null, which isn't remembered, when there
    // is none.
    FbxAnimCurveNode* GetPropertyCurveNode(const FbxProperty& property, FbxAnimLayer* layer);

private:
    struct Cache;
    // Clears the flags of a state from before the last Begin.
    template <class State>
    State* Refreshed(State& state) const;

    FbxTime mTime{FbxTime::kInfinite};
    // Counts the calls of Begin, which so needn't touch every state.
    std::uint64_t mPeriod = 0;
    std::unique_ptr<Cache> mCache;
};

}  // namespace fbxsdk
