/*
 * Declares what a layer says about its blending, makes curve nodes that belong both to the layer
 * and to the property they animate, and keeps a mask of the value types that override whatever the
 * blend mode. Setting a property of the layer, or connecting it in a way that can alter its
 * effect, first makes the scene's cached answers stale and then goes on to the base class.
 */
#include "fbxsdk/animation/fbxanimlayer.h"

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

constexpr double kDefaultWeight = 100.0;
constexpr FbxDouble3 kDefaultColor(0.8, 0.8, 0.8);

// How a new curve node on the layer interpolates: as it would after a load, which tells the rotations of each
// clip's first layer.
EFbxQuatInterpMode InterpolationOf(const FbxProperty& property, const FbxAnimLayer& layer) {
    const FbxObject* owner = property.GetFbxObject();
    if (!owner->Is<FbxNode>()) return eQuatInterpOff;
    const auto& node = static_cast<const FbxNode&>(*owner);
    // Translation, scaling, a layer without a stack and a layer above the first all end as off.
    const FbxAnimStack* stack = property == node.LclRotation ? layer.GetDstObject<FbxAnimStack>() : nullptr;
    const bool isFirst = stack && stack->GetSrcObject<FbxAnimLayer>() == &layer;
    return isFirst ? node.QuaternionInterpolate.Get() : eQuatInterpOff;
}

}  // namespace

void FbxAnimLayer::ConstructProperties(bool forceSet) {
    FbxCollection::ConstructProperties(forceSet);
    using Layer = FbxAnimLayer;
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&Layer::Weight>, "Weight", &FbxDoubleDT, kDefaultWeight, FbxPropertyFlags::eAnimatable},
        {FbxMember<&Layer::Mute>, "Mute", &FbxBoolDT, false},
        {FbxMember<&Layer::Solo>, "Solo", &FbxBoolDT, false},
        {FbxMember<&Layer::Lock>, "Lock", &FbxBoolDT, false},
        {FbxMember<&Layer::Color>, "Color", &FbxColor3DT, kDefaultColor},
        {FbxMember<&Layer::BlendMode>, "BlendMode", &FbxEnumDT, eBlendAdditive},
        {FbxMember<&Layer::RotationAccumulationMode>, "RotationAccumulationMode", &FbxEnumDT,
         eRotationByLayer},
        {FbxMember<&Layer::ScaleAccumulationMode>, "ScaleAccumulationMode", &FbxEnumDT, eScaleMultiply},
        {FbxMember<&Layer::BlendModeBypass>, "BlendModeBypass", &FbxULongLongDT, std::uint64_t{0}},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

// The values repeat the defaults in the rows of ConstructProperties, so change both together.
void FbxAnimLayer::Reset() {
    Weight.Set(kDefaultWeight);
    Mute.Set(false);
    Solo.Set(false);
    Lock.Set(false);
    Color.Set(kDefaultColor);
    BlendMode.Set(eBlendAdditive);
    RotationAccumulationMode.Set(eRotationByLayer);
    ScaleAccumulationMode.Set(eScaleMultiply);
    BlendModeBypass.Set(0);
}

// A curve node that joins or leaves as a member has the layer's root as its destination and
// flushes nothing here.
bool FbxAnimLayer::ConnectNotify(const FbxConnectEvent& event) {
    // A stack, or what animates the weight.
    if (event.GetSrc() == RootProperty || !event.GetDst().IsRoot()) FbxAnimEvaluator::FlushSceneOf(*this);
    return FbxCollection::ConnectNotify(event);
}

bool FbxAnimLayer::PropertyNotify(EPropertyNotifyType type, FbxProperty& property) {
    if (type == ePropertySet) FbxAnimEvaluator::FlushSceneOf(*this);
    return FbxCollection::PropertyNotify(type, property);
}

FbxAnimCurveNode* FbxAnimLayer::CreateCurveNode(FbxProperty& property) {
    FbxScene* scene = GetScene();
    if (!scene || !property.IsValid() || !property.GetFlag(FbxPropertyFlags::eAnimatable)) return nullptr;
    FbxAnimCurveNode* node = FbxAnimCurveNode::CreateTypedCurveNode(property, scene);
    if (!node) return nullptr;
    try {
        node->SetQuaternionInterpolation(static_cast<unsigned short>(InterpolationOf(property, *this)));
        // The layer is connected before the property, so that the curve node is already a member
        // when the property gets it: lookups go by property and layer together.
        ConnectSrcObject(node);
        property.ModifyFlag(FbxPropertyFlags::eAnimated, true);
        property.ConnectSrcObject(node);
    } catch (...) {
        // The caller never receives this curve node, so it would otherwise stay behind in the
        // scene, perhaps half connected.
        node->Destroy();
        throw;
    }
    return node;
}

void FbxAnimLayer::SetBlendModeBypass(EFbxType type, bool bypass) {
    if (type < eFbxChar || type > eFbxTypeCount) return;
    // Type 3 gives the mask 8. For eFbxTypeCount the bit lies just past the last type, and taking
    // 1 away sets all bits below it: a count of 4 would give 16 - 1 = 15. The count must stay
    // below 64, the width of the mask.
    std::uint64_t mask = std::uint64_t{1} << type;
    if (type == eFbxTypeCount) --mask;  // every type
    const std::uint64_t bits = BlendModeBypass.Get();
    BlendModeBypass.Set(bypass ? bits | mask : bits & ~mask);
}

bool FbxAnimLayer::GetBlendModeBypass(EFbxType type) const {
    // eFbxTypeCount gives false here, though the setter accepts it. The shift binds tighter than
    // the `&`, so the type's bit is moved down to bit 0 and then tested.
    return type >= eFbxChar && type < eFbxTypeCount && (BlendModeBypass.Get() >> type & 1) != 0;
}

}  // namespace fbxsdk
