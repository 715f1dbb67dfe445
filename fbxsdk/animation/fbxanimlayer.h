// One layer of a stack's animation: its members are the curve nodes that animate properties on it, its own
// properties say how it combines with the layers before it.
#pragma once

#include "fbxsdk/document/fbxcollection.h"

namespace fbxsdk {

class FbxAnimLayer : public FbxCollection {
    FBX_OBJECT(FbxAnimLayer, FbxCollection);

public:
    // Override drops what the layers below give, whatever the weight; the last one mixes with it by the
    // weight. Files may hold other numbers.
    enum EBlendMode : int { eBlendAdditive = 0, eBlendOverride = 1, eBlendOverridePassthrough = 2 };
    enum ERotationAccumulationMode : int { eRotationByLayer = 0, eRotationByChannel = 1 };
    enum EScaleAccumulationMode : int { eScaleMultiply = 0, eScaleAdditive = 1 };

    // In percent. Its keys count only on a curve node of this same layer.
    FbxPropertyT<double> Weight;
    FbxPropertyT<bool> Mute;
    FbxPropertyT<bool> Solo;
    FbxPropertyT<bool> Lock;
    FbxPropertyT<FbxDouble3> Color;
    FbxPropertyT<EBlendMode> BlendMode;
    FbxPropertyT<ERotationAccumulationMode> RotationAccumulationMode;
    FbxPropertyT<EScaleAccumulationMode> ScaleAccumulationMode;
    // A bit for each value type: set by SetBlendModeBypass.
    FbxPropertyT<std::uint64_t> BlendModeBypass;

    // Gives all properties their defaults.
    void Reset();

    // Makes the property animated on this layer; null when it isn't animatable or the layer is in no scene.
    // Doesn't look for an existing curve node: FbxProperty::GetCurveNode does. On a stack's first layer a
    // node's rotation is interpolated as the node says.
    // Channels without keys hold the property's value, which an additive layer adds, or multiplies by for
    // scaling. Where a layer below animates the property, set them to 0, for scaling to 1.
    FbxAnimCurveNode* CreateCurveNode(FbxProperty& property);

    // Whether properties of a value type override the layers before, whatever the blend mode; eFbxTypeCount
    // sets all.
    void SetBlendModeBypass(EFbxType type, bool bypass);
    bool GetBlendModeBypass(EFbxType type) const;

    virtual FbxAnimLayer* GetAnimLayer() { return this; }

    bool ConnectNotify(const FbxConnectEvent& event) override;

protected:
    void ConstructProperties(bool forceSet) override;
    bool PropertyNotify(EPropertyNotifyType type, FbxProperty& property) override;
};

}  // namespace fbxsdk
