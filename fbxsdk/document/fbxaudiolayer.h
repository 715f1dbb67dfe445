// A group of audio clips that are heard, muted and locked together.
#pragma once

#include "fbxsdk/document/fbxcollection.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxAudioLayer : public FbxCollection {
    FBX_OBJECT(FbxAudioLayer, FbxCollection);

public:
    FbxPropertyT<bool> Mute;
    FbxPropertyT<bool> Solo;
    FbxPropertyT<bool> Lock;
    FbxPropertyT<double> Volume;
    FbxPropertyT<FbxDouble3> Color;

    // The properties go back to their defaults; the members stay.
    void Reset();

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
