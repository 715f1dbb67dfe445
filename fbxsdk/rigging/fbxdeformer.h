// The base of what changes the shape of a geometry: skins, blend shapes, vertex caches. A deformer is a
// source object of its geometry and ends with it. One thread at a time.
#pragma once

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxDeformer : public FbxObject {
    FBX_OBJECT(FbxDeformer, FbxObject);

public:
    enum EDeformerType : int { eUnknown = 0, eSkin = 1, eBlendShape = 2, eVertexCache = 3 };

    // Stored for old files.
    void SetMultiLayer(bool multiLayer) { mMultiLayer = multiLayer; }
    bool GetMultiLayer() const { return mMultiLayer; }

    virtual EDeformerType GetDeformerType() const { return eUnknown; }

private:
    bool mMultiLayer = false;
};

}  // namespace fbxsdk
