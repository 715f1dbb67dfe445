// Morphs a geometry towards target shapes, through one channel for each movement. The channels are the blend
// shape's sources in their order; they outlive it. The geometry is its destination, and the blend shape ends
// with that. One thread at a time.
#pragma once

#include "fbxsdk/rigging/fbxdeformer.h"

namespace fbxsdk {

class FbxBlendShape : public FbxDeformer {
    FBX_OBJECT(FbxBlendShape, FbxDeformer);

public:
    // Replaces the geometry; null takes the blend shape off.
    bool SetGeometry(FbxGeometry* geometry);
    FbxGeometry* GetGeometry() const;

    bool AddBlendShapeChannel(FbxBlendShapeChannel* channel);
    // The channel, which isn't destroyed; null when it isn't one of this blend shape.
    FbxBlendShapeChannel* RemoveBlendShapeChannel(FbxBlendShapeChannel* channel);
    int GetBlendShapeChannelCount() const;
    // Null for a bad index.
    FbxBlendShapeChannel* GetBlendShapeChannel(int index) const;
    // Takes all channels off.
    void Reset();

    // Also copies the channels, unless this is a clone in the making.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(ECloneType type = eDeepClone, FbxObject* container = nullptr,
                     void* set = nullptr) const override;
    FbxStringList GetTypeFlags() const override;
    EDeformerType GetDeformerType() const override { return eBlendShape; }
};

}  // namespace fbxsdk
