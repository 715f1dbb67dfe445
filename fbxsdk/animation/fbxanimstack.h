// One take or clip: a collection of animation layers, the first one being the base, with the time span that
// it plays and the span that the source take covered. A scene has any number of stacks and may have a current
// one.
#pragma once

#include <unordered_set>

#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/document/fbxcollection.h"

namespace fbxsdk {

class FbxAnimStack : public FbxCollection {
    FBX_OBJECT(FbxAnimStack, FbxCollection);

public:
    FbxPropertyT<FbxString> Description;
    FbxPropertyT<FbxTime> LocalStart;
    FbxPropertyT<FbxTime> LocalStop;
    FbxPropertyT<FbxTime> ReferenceStart;
    FbxPropertyT<FbxTime> ReferenceStop;

    // True, with nothing changed, for an object that is a member already.
    bool AddMember(FbxObject* member) override;

    FbxTimeSpan GetLocalTimeSpan() const;
    void SetLocalTimeSpan(const FbxTimeSpan& span);
    FbxTimeSpan GetReferenceTimeSpan() const;
    void SetReferenceTimeSpan(const FbxTimeSpan& span);

    // Takes description and spans from the take info, or clears them without one.
    void Reset(const FbxTakeInfo* info = nullptr);

    // Merges all layers into the base layer by sampling every `step` from start to stop. False, with nothing
    // changed, without an evaluator or a scene, for fewer than two layers and for a step that isn't above 0.
    bool BakeLayers(FbxAnimEvaluator* evaluator, FbxTime start, FbxTime stop, FbxTime step);
    // The same for nothing but what moves, turns and scales these nodes; the layers stay, unless the base
    // layer is muted or weighted. False when the base layer has all of it already.
    bool BakeTransforms(const std::unordered_set<const FbxNode*>& nodes, FbxTime step);

    bool ConnectNotify(const FbxConnectEvent& event) override;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
