/*
 * Declares the switches, volume and colour of an audio layer with their defaults, and sets them
 * back on request.
 */
#include "fbxsdk/document/fbxaudiolayer.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxAudioLayer::ConstructProperties(bool forceSet) {
    FbxCollection::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxAudioLayer::Mute>, "Mute", &FbxBoolDT, false},
        {FbxMember<&FbxAudioLayer::Solo>, "Solo", &FbxBoolDT, false},
        {FbxMember<&FbxAudioLayer::Lock>, "Lock", &FbxBoolDT, false},
        {FbxMember<&FbxAudioLayer::Volume>, "Volume", &FbxDoubleDT, 0.0, FbxPropertyFlags::eAnimatable},
        {FbxMember<&FbxAudioLayer::Color>, "Color", &FbxColor3DT, {0.8, 0.8, 0.8}},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxAudioLayer::Reset() {
    // These values repeat the defaults in the table of ConstructProperties, so a change to one
    // place must be made in the other, or a reset layer will differ from a new one.
    Mute.Set(false);
    Solo.Set(false);
    Lock.Set(false);
    Volume.Set(0.0);
    Color.Set(FbxDouble3(0.8, 0.8, 0.8));
}

}  // namespace fbxsdk
