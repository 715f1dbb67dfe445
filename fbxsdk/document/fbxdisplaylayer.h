// A display layer: the objects that a viewer shows, freezes and colours together. An object is in one layer
// at most.
#pragma once

#include "fbxsdk/document/fbxcollectionexclusive.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxDisplayLayer : public FbxCollectionExclusive {
    FBX_OBJECT(FbxDisplayLayer, FbxCollectionExclusive);

public:
    static constexpr FbxDouble3 sColorDefault{0.8, 0.8, 0.8};

    FbxPropertyT<FbxDouble3> Color;
    FbxPropertyT<bool> Show;
    FbxPropertyT<bool> Freeze;
    FbxPropertyT<bool> LODBox;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
