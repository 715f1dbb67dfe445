// A part of a deformer: a cluster of a skin, or a channel of a blend shape. One thread at a time.
#pragma once

#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxSubDeformer : public FbxObject {
    FBX_OBJECT(FbxSubDeformer, FbxObject);

public:
    enum ESubDeformerType : int { eUnknown = 0, eCluster = 1, eBlendShapeChannel = 2 };

    // Carried through old files; nothing here depends on it.
    void SetMultiLayer(bool multiLayer) { mMultiLayer = multiLayer; }
    bool GetMultiLayer() const { return mMultiLayer; }

    virtual ESubDeformerType GetSubDeformerType() const { return eUnknown; }

private:
    bool mMultiLayer = false;
};

}  // namespace fbxsdk
