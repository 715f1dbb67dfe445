// A sound on disk, with an animatable volume.
#pragma once

#include "fbxsdk/document/fbxmediaclip.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

class FbxAudio : public FbxMediaClip {
    FBX_OBJECT(FbxAudio, FbxMediaClip);

public:
    // A clip that is a member of the scene; null without a scene.
    static FbxAudio* Create(FbxScene* scene, const char* name);

    FbxPropertyT<int> BitRate;
    FbxPropertyT<int> SampleRate;
    FbxPropertyT<unsigned char> Channels;
    FbxPropertyT<FbxTime> Duration;
    // The effects, which hold the volume.
    FbxProperty AnimFX;

    // Invalid when the effects are gone.
    FbxProperty Volume() const;

    // Sets what is known about the sound to 0 and the volume to its first state.
    void Reset() override;
    FbxObject& Copy(const FbxObject& other) override;

protected:
    void ConstructProperties(bool forceSet) override;

private:
    void ResetAnimFX();
};

}  // namespace fbxsdk
