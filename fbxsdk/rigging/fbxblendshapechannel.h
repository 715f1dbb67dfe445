// One movement of a blend shape: a percentage, usually animated, and the target shapes that it passes on its
// way. Each target has a full weight, the percentage at which it is reached. The targets are the channel's
// sources in their order; they outlive it. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/objects/fbxpropertyt.h"
#include "fbxsdk/rigging/fbxsubdeformer.h"

namespace fbxsdk {

class FbxBlendShapeChannel : public FbxSubDeformer {
    FBX_OBJECT(FbxBlendShapeChannel, FbxSubDeformer);

public:
    // What a target without a full weight of its own has.
    static constexpr double kDefaultFullWeight = 100.0;

    // Replaces the blend shape; null takes the channel off.
    bool SetBlendShapeDeformer(FbxBlendShape* blendShape);
    FbxBlendShape* GetBlendShapeDeformer() const;

    // False, with nothing changed, when the shape can't be connected.
    bool AddTargetShape(FbxShape* shape, double fullWeight = kDefaultFullWeight);
    // The shape, which isn't destroyed; null when it can't be disconnected. Raises std::runtime_error for a
    // shape that isn't a target of this channel.
    FbxShape* RemoveTargetShape(FbxShape* shape);
    int GetTargetShapeCount() const;
    // Null for a bad index.
    FbxShape* GetTargetShape(int index) const;
    // -1 when it isn't a target of this channel.
    int GetTargetShapeIndex(const FbxShape* shape) const;

    // Null while there are none. There may be fewer than targets: see GetFullWeight.
    double* GetTargetShapeFullWeights() { return mFullWeights.GetArray(); }
    const double* GetTargetShapeFullWeights() const { return mFullWeights.GetArray(); }
    int GetFullWeightsCount() const { return mFullWeights.GetCount(); }
    // Exactly so many, new ones zero; a negative count changes nothing.
    void SetFullWeightsCount(int count);
    // Of the target at the index, also where it was given none.
    double GetFullWeight(int index) const;

    // Percentage 0, no targets.
    void Reset();

    // Also copies the targets, unless this is a clone in the making.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(ECloneType type = eDeepClone, FbxObject* container = nullptr,
                     void* set = nullptr) const override;
    FbxStringList GetTypeFlags() const override;
    ESubDeformerType GetSubDeformerType() const override { return eBlendShapeChannel; }
    bool ConnectNotify(const FbxConnectEvent& event) override;

    FbxPropertyT<double> DeformPercent;

protected:
    void ConstructProperties(bool forceSet) override;

private:
    // One for each target, in their order.
    FbxArray<double> mFullWeights;
};

}  // namespace fbxsdk
