// The animation of a property: its curve nodes and curves on animation layers, and its value at a time.
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimevalstate.h"
#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyvalue.h"

namespace fbxsdk {

FbxAnimEvaluator* FbxProperty::GetAnimationEvaluator() const {
    const FbxObject* owner = GetFbxObject();
    if (!owner) return nullptr;
    const FbxScene* scene = owner->GetScene();
    if (FbxAnimEvaluator* evaluator = scene ? scene->GetAnimationEvaluator() : nullptr) return evaluator;
    FbxManager* manager = owner->GetFbxManager();
    return manager ? manager->GetDefaultAnimationEvaluator() : nullptr;
}

FbxAnimCurveNode* FbxProperty::GetCurveNode(FbxAnimLayer* layer, bool create) {
    FbxAnimEvaluator* evaluator = IsValid() && layer ? GetAnimationEvaluator() : nullptr;
    if (!evaluator) return nullptr;
    FbxAnimCurveNode* curveNode = evaluator->GetPropertyCurveNode(*this, layer);
    return curveNode || !create ? curveNode : CreateCurveNode(layer);
}

FbxAnimCurveNode* FbxProperty::GetCurveNode(FbxAnimStack* stack, bool create) {
    const FbxObject* owner = GetFbxObject();
    const FbxScene* scene = owner ? owner->GetScene() : nullptr;
    if (!scene) return nullptr;
    if (!stack) stack = scene->RootProperty.GetSrcObject<FbxAnimStack>();
    return stack ? GetCurveNode(stack->RootProperty.GetSrcObject<FbxAnimLayer>(), create) : nullptr;
}

FbxAnimCurveNode* FbxProperty::GetCurveNode(bool create) {
    FbxObject* owner = GetFbxObject();
    const FbxScene* scene = owner ? owner->GetScene() : nullptr;
    if (!scene) return nullptr;
    // A layer's own properties are animated on the layer itself.
    if (owner->Is<FbxAnimLayer>()) return GetCurveNode(static_cast<FbxAnimLayer*>(owner), create);
    return GetCurveNode(scene->GetCurrentAnimationStack(), create);
}

FbxAnimCurveNode* FbxProperty::CreateCurveNode(FbxAnimLayer* layer) {
    return layer ? layer->CreateCurveNode(*this) : nullptr;
}

bool FbxProperty::PassToChannels() {
    // As it is for most. To ask for the current clip would settle which one that is.
    if (GetSrcCount() == 0 || GetSrcObjectCount<FbxAnimCurveNode>() == 0) return false;
    FbxAnimCurveNode* curveNode = GetCurveNode();
    const FbxScene* scene = GetFbxObject()->GetScene();
    const FbxAnimStack* stack = scene ? scene->GetCurrentAnimationStack() : nullptr;
    for (int i = 1, count = stack ? stack->GetSrcObjectCount<FbxAnimLayer>() : 0; !curveNode && i < count;
         ++i)
        curveNode = GetCurveNode(stack->GetSrcObject<FbxAnimLayer>(i));
    return curveNode && curveNode->TakeValueOf(*this);
}

bool FbxProperty::IsAnimated(FbxAnimLayer* layer) const {
    FbxProperty property = *this;
    const FbxAnimCurveNode* curveNode = layer ? property.GetCurveNode(layer) : property.GetCurveNode();
    return curveNode && curveNode->IsAnimated();
}

FbxAnimCurve* FbxProperty::GetCurve(FbxAnimLayer* layer, const char* curveNodeName, const char* channel,
                                    bool create) {
    if (!curveNodeName || !*curveNodeName) return nullptr;
    const bool wasAnimated = GetFlag(FbxPropertyFlags::eAnimated);
    FbxAnimCurveNode* present = GetCurveNode(layer);
    FbxAnimCurveNode* curveNode = present || !create ? present : CreateCurveNode(layer);
    const int index = curveNode ? curveNode->GetChannelIndex(channel) : -1;
    FbxAnimCurve* curve = index < 0 ? nullptr : curveNode->GetCurve(index, 0, curveNodeName);
    if (!curve && create && index >= 0) curve = curveNode->CreateCurve(curveNodeName, channel);
    if (!curve && curveNode != present) {
        // A wrong name leaves no animation behind.
        curveNode->Destroy();
        ModifyFlag(FbxPropertyFlags::eAnimated, wasAnimated);
    }
    return curve;
}

FbxPropertyValue* FbxProperty::EvaluateValue(const FbxTime& time, bool forceEval) const {
    FbxAnimEvaluator* evaluator = IsValid() ? GetAnimationEvaluator() : nullptr;
    return evaluator ? &evaluator->GetPropertyValue(*this, time, forceEval) : nullptr;
}

bool FbxProperty::EvaluateValue(const FbxTime& time, bool forceEval, void* value, EFbxType type) const {
    const FbxPropertyValue* evaluated = EvaluateValue(time, forceEval);
    return evaluated && evaluated->Get(value, type);
}

}  // namespace fbxsdk
