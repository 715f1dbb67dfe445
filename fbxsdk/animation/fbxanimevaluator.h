// Answers what a node's transform and a property's value are at a time, through a cache for that time. Every
// scene has an evaluator and every manager a default one for objects outside scenes. The references returned
// belong to the cache: they stay valid until Reset, but show another answer after the next request. Whatever
// changes a node's place makes its answers stale, and all that were worked out from them. One thread at a
// time for a whole scene, reading requests included.
#pragma once

#include <memory>

#include "fbxsdk/animation/fbxanimevalstate.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxAnimEvaluator : public FbxObject {
    FBX_ABSTRACT_OBJECT(FbxAnimEvaluator, FbxObject);

public:
    // The infinite time gives the static pose. With `applyTarget` the node is turned to its target.
    FbxAMatrix& GetNodeGlobalTransform(FbxNode* node, const FbxTime& time = FbxTime(FbxTime::kInfinite),
                                       FbxNode::EPivotSet pivotSet = FbxNode::eSourcePivot,
                                       bool applyTarget = false, bool forceEval = false);
    FbxAMatrix& GetNodeLocalTransform(FbxNode* node, const FbxTime& time = FbxTime(FbxTime::kInfinite),
                                      FbxNode::EPivotSet pivotSet = FbxNode::eSourcePivot,
                                      bool applyTarget = false, bool forceEval = false);
    FbxVector4& GetNodeLocalTranslation(FbxNode* node, const FbxTime& time = FbxTime(FbxTime::kInfinite),
                                        FbxNode::EPivotSet pivotSet = FbxNode::eSourcePivot,
                                        bool applyTarget = false, bool forceEval = false);
    FbxVector4& GetNodeLocalRotation(FbxNode* node, const FbxTime& time = FbxTime(FbxTime::kInfinite),
                                     FbxNode::EPivotSet pivotSet = FbxNode::eSourcePivot,
                                     bool applyTarget = false, bool forceEval = false);
    FbxVector4& GetNodeLocalScaling(FbxNode* node, const FbxTime& time = FbxTime(FbxTime::kInfinite),
                                    FbxNode::EPivotSet pivotSet = FbxNode::eSourcePivot,
                                    bool applyTarget = false, bool forceEval = false);
    FbxNodeEvalState* GetNodeEvalState(FbxNode* node, const FbxTime& time, FbxNode::EPivotSet pivotSet,
                                       bool applyTarget, bool forceEval);

    FbxPropertyValue& GetPropertyValue(const FbxProperty& property, const FbxTime& time,
                                       bool forceEval = false);
    FbxPropertyEvalState* GetPropertyEvalState(const FbxProperty& property, const FbxTime& time,
                                               bool forceEval = false);
    // The curve node that animates the property on the layer, or null.
    FbxAnimCurveNode* GetPropertyCurveNode(const FbxProperty& property, FbxAnimLayer* layer);

    // The translation, rotation and scaling that give the node this global matrix.
    void ComputeLocalTRSFromGlobal(FbxVector4& lt, FbxVector4& lr, FbxVector4& ls, FbxNode* node,
                                   const FbxAMatrix& gx, const FbxTime& time = FbxTime(FbxTime::kInfinite),
                                   FbxNode::EPivotSet pivotSet = FbxNode::eSourcePivot,
                                   bool applyTarget = false, bool forceEval = false);

    // Drops everything cached, in the manager's default evaluator too.
    void Reset();
    // Marks every answer stale. Call it for a second evaluator of a scene when another stack becomes current
    // or a layer changes: only the scene's own one is told.
    void Flush();
    // Marks the answers stale that depend on the node.
    void Flush(FbxNode* node);
    // Forgets which curve nodes animate the property.
    void Flush(const FbxProperty& property);
    // For changes that may concern every node of the object's scene.
    static void FlushSceneOf(const FbxObject& object);
    // To be called by every object at the start of its end: the evaluators that may have cached something
    // about it drop it. Creates no evaluator.
    static void Forget(const FbxObject* object);

    // The cache, moved to the time.
    FbxAnimEvalState* GetEvalState(const FbxTime& time);
    // The time within the local span of the scene's current stack; 0 without one.
    FbxTime ValidateTime(const FbxTime& time) const;

protected:
    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;

    // Fill the state for the time and mark it evaluated.
    virtual void EvaluateNodeTransform(FbxNodeEvalState* result, FbxNode* node, const FbxTime& time,
                                       FbxNode::EPivotSet pivotSet, bool applyTarget) = 0;
    virtual void EvaluatePropertyValue(FbxPropertyEvalState* result, const FbxProperty& property,
                                       const FbxTime& time) = 0;

private:
    std::unique_ptr<FbxAnimEvalState> mEvalState;
};

}  // namespace fbxsdk
