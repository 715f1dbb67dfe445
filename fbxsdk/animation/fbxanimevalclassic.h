// The evaluator that scenes and managers create: static values, the layers of the scene's current stack,
// limits, pivots, inherit types and look-at targets. Its work buffer only grows.
#pragma once

#include <vector>

#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/animation/fbxanimlayer.h"

namespace fbxsdk {

class FbxAnimEvalClassic : public FbxAnimEvaluator {
    FBX_OBJECT(FbxAnimEvalClassic, FbxAnimEvaluator);

public:
    // What is blended: any property, a node's rotation or its scaling.
    enum EBlendType : int { eSimple = 0, eRotation = 1, eScaling = 2 };

protected:
    void EvaluateNodeTransform(FbxNodeEvalState* result, FbxNode* node, const FbxTime& time,
                               FbxNode::EPivotSet pivotSet, bool applyTarget) override;
    void EvaluatePropertyValue(FbxPropertyEvalState* result, const FbxProperty& property,
                               const FbxTime& time) override;

private:
    void ComputeTRSLocal(FbxNodeEvalState* result, FbxNode* node, const FbxTime& time, FbxAnimStack* stack);
    // Replaces the vectors of animated properties by what the stack's layers give.
    void AnimateTRS(FbxNodeEvalState* result, FbxNode* node, FbxVector4& lt, FbxVector4& lr, FbxVector4& ls,
                    const FbxTime& time, const FbxAnimStack& stack);
    static FbxVector4 LimitRotation(const FbxNode& node, const FbxTransform& transform, const FbxVector4& lr);
    void ComputeGlobalTransform(FbxNodeEvalState* result, FbxNode* node, const FbxTime& time,
                                FbxNode::EPivotSet pivotSet, bool applyTarget);
    // Replaces the rotation of a node at that position by the one towards its target, unless both are in the
    // same place.
    void LookAtTarget(FbxNodeEvalState* result, FbxAMatrix& rotation, const FbxAMatrix& scaling,
                      const FbxNode& node, FbxNode& target, const FbxVector4& position, const FbxTime& time,
                      FbxNode::EPivotSet pivotSet);
    void ComputeLocalTransform(FbxNodeEvalState* result, FbxNode* node, const FbxTime& time,
                               FbxNode::EPivotSet pivotSet, bool applyTarget);
    // One layer's part of the three vectors: written over them, or blended in.
    void ComputeTRSAnimationLayer(FbxNodeEvalState* result, FbxNode* node, FbxVector4& lt, FbxVector4& lr,
                                  FbxVector4& ls, const FbxTime& time, FbxAnimLayer* layer, bool blend);
    static bool HasAnimationCurveNode(FbxProperty& property, FbxAnimLayer* layer);

    // Replaces the values by what the stack's layers give, when one of them animates the property.
    void BlendLayers(double* values, int count, FbxProperty property, const FbxTime& time,
                     const FbxAnimStack& stack);
    // Fills mChannelValues from the property's curve node on the layer; the number of channels, 0 without
    // one.
    int EvaluateChannels(FbxProperty& property, const FbxTime& time, FbxAnimLayer* layer);
    void BlendPropertyEvalWithLayer(double* values, int count, FbxProperty& property,
                                    FbxNodeEvalState* result, const FbxTime& time, FbxAnimLayer* layer,
                                    EBlendType type);
    static void BlendSimple(double* values, int count, const double* applied, int appliedCount, double weight,
                            FbxAnimLayer::EBlendMode mode);
    static void BlendRotation(double* values, int count, const double* applied, int appliedCount,
                              double weight, FbxAnimLayer::EBlendMode mode,
                              FbxAnimLayer::ERotationAccumulationMode accumulation, int rotationOrder);
    static void BlendScaling(double* values, int count, const double* applied, int appliedCount,
                             double weight, FbxAnimLayer::EBlendMode mode,
                             FbxAnimLayer::EScaleAccumulationMode accumulation);

    std::vector<double> mChannelValues;
};

// A quaternion (x, y, z, w) with its angle times the weight.
void QWeight(double* quaternion, double weight);
// The quaternion on the shorter way between two.
void QSlerp(double* result, const double* from, const double* to, double weight);

}  // namespace fbxsdk
