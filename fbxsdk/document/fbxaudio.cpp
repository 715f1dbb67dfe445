/*
 * Declares an audio clip's properties and puts them back to their first state. Construction and
 * Reset both end in ResetAnimFX, so a new clip and a reset one get their volume in the same way.
 */
#include "fbxsdk/document/fbxaudio.h"

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

FbxAudio* FbxAudio::Create(FbxScene* scene, const char* name) {
    // The cast selects the overload for objects; without it this function would call itself
    // forever.
    return Create(static_cast<FbxObject*>(scene), name);
}

void FbxAudio::ConstructProperties(bool forceSet) {
    FbxMediaClip::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxAudio::BitRate>, "BitRate", &FbxIntDT, 0},
        {FbxMember<&FbxAudio::SampleRate>, "SampleRate", &FbxIntDT, 0},
        {FbxMember<&FbxAudio::Channels>, "Channels", &FbxUCharDT, 0},
        {FbxMember<&FbxAudio::Duration>, "Duration", &FbxTimeDT, FbxTime(0)},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
    ResetAnimFX();
}

void FbxAudio::ResetAnimFX() {
    // What is there already is kept, since all clips share the declaration; only the volume's own state goes.
    AnimFX = FbxProperty::Create(this, FbxCompoundDT, "AnimFX");
    FbxProperty volume = FbxProperty::Create(AnimFX, FbxDoubleDT, "Volume");
    // Sources go before the value is set, so nothing connected earlier still drives the volume.
    volume.DisconnectAllSrc();
    volume.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
    volume.Set(0.0);
}

FbxProperty FbxAudio::Volume() const {
    return AnimFX.Find("Volume");
}

void FbxAudio::Reset() {
    BitRate.Set(0);
    SampleRate.Set(0);
    Channels.Set(0);
    Duration.Set(FbxTime(0));
    ResetAnimFX();
}

FbxObject& FbxAudio::Copy(const FbxObject& other) {
    // An object that can't be copied leaves this clip unchanged, and the caller gets no other sign
    // of it.
    if (Copyable(other)) FbxMediaClip::Copy(other);
    return *this;
}

}  // namespace fbxsdk
