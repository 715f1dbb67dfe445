/*
 * Stores the file paths, timing and playback switches of a clip in properties, and two facts about
 * its source file in plain members. Most accessors just read or write one property; the two path
 * setters go through SetPath, which turns down empty input and avoids needless writes. The plain
 * members are outside the property system, so Construct, Reset and Copy each have to handle them
 * by hand. A new member of that kind has to be added to all three.
 */
#include "fbxsdk/document/fbxmediaclip.h"

#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

// True means that the property now holds the path, even when it held it before and nothing was
// written.
bool SetPath(FbxPropertyT<FbxString>& property, const char* path) {
    if (!path || !*path) return false;
    // An unchanged path isn't written, so that a clip and its texture can tell each other about changes.
    if (property.Get() != path) property.Set(path);
    return true;
}

}  // namespace

void FbxMediaClip::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    mOriginalFormat = true;
    mOriginalFilename.Clear();
}

void FbxMediaClip::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    // Each row ties a member to its property name, its type and, where given, its default. The
    // colour starts as a light grey of 0.8 and the play speed starts at 0, not 1. The access mode
    // names stand in the order of EAccessMode, so that position 1, "Memory", is eMemory; a new
    // mode needs its name at the matching position.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxMediaClip::Path>, "Path", &FbxXRefUrlDT},
        {FbxMember<&FbxMediaClip::RelPath>, "RelPath", &FbxXRefUrlDT},
        {FbxMember<&FbxMediaClip::Color>, "Color", &FbxColor3DT, {0.8, 0.8, 0.8}},
        {FbxMember<&FbxMediaClip::ClipIn>, "ClipIn", &FbxTimeDT, FbxTime(0)},
        {FbxMember<&FbxMediaClip::ClipOut>, "ClipOut", &FbxTimeDT, FbxTime(0)},
        {FbxMember<&FbxMediaClip::Offset>, "Offset", &FbxTimeDT, FbxTime(0)},
        {FbxMember<&FbxMediaClip::PlaySpeed>, "PlaySpeed", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxMediaClip::FreeRunning>, "FreeRunning", &FbxBoolDT, false},
        {FbxMember<&FbxMediaClip::Loop>, "Loop", &FbxBoolDT, false},
        {FbxMember<&FbxMediaClip::Mute>, "Mute", &FbxBoolDT, false},
        {FbxMember<&FbxMediaClip::AccessMode>,
         "AccessMode",
         &FbxEnumDT,
         eDisk,
         0,
         {"Disk", "Memory", "DiskAsync"}},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxMediaClip::Reset() {
    // The same state that Construct sets up; the two have to agree.
    mOriginalFormat = true;
    mOriginalFilename.Clear();
}

bool FbxMediaClip::SetFileName(const char* name) {
    return SetPath(Path, name);
}
bool FbxMediaClip::SetRelativeFileName(const char* name) {
    // The two paths are independent here: setting one doesn't work out or clear the other.
    return SetPath(RelPath, name);
}
FbxString FbxMediaClip::GetFileName() const {
    return Path.Get();
}
FbxString FbxMediaClip::GetRelativeFileName() const {
    return RelPath.Get();
}

void FbxMediaClip::SetColor(const FbxColor& color) {
    // The property holds three numbers, so alpha is dropped and doesn't come back from GetColor.
    Color.Set(FbxDouble3(color.mRed, color.mGreen, color.mBlue));
}
FbxColor FbxMediaClip::GetColor() const {
    return FbxColor(Color.Get());
}
void FbxMediaClip::SetClipIn(const FbxTime& time) {
    // Stored as given: neither this nor SetClipOut compares the two times, so keeping them in
    // order is up to the caller.
    ClipIn.Set(time);
}
FbxTime FbxMediaClip::GetClipIn() const {
    return ClipIn.Get();
}
void FbxMediaClip::SetClipOut(const FbxTime& time) {
    ClipOut.Set(time);
}
FbxTime FbxMediaClip::GetClipOut() const {
    return ClipOut.Get();
}
void FbxMediaClip::SetOffset(const FbxTime& time) {
    Offset.Set(time);
}
FbxTime FbxMediaClip::GetOffset() const {
    return Offset.Get();
}
void FbxMediaClip::SetPlaySpeed(double speed) {
    // There is no range check; zero and negative speeds are stored too.
    PlaySpeed.Set(speed);
}
double FbxMediaClip::GetPlaySpeed() const {
    return PlaySpeed.Get();
}
void FbxMediaClip::SetFreeRunning(bool freeRunning) {
    FreeRunning.Set(freeRunning);
}
bool FbxMediaClip::GetFreeRunning() const {
    return FreeRunning.Get();
}
void FbxMediaClip::SetLoop(bool loop) {
    Loop.Set(loop);
}
bool FbxMediaClip::GetLoop() const {
    return Loop.Get();
}
void FbxMediaClip::SetMute(bool mute) {
    Mute.Set(mute);
}
bool FbxMediaClip::GetMute() const {
    return Mute.Get();
}
void FbxMediaClip::SetAccessMode(EAccessMode mode) {
    AccessMode.Set(mode);
}
FbxMediaClip::EAccessMode FbxMediaClip::GetAccessMode() const {
    return AccessMode.Get();
}

void FbxMediaClip::SetOriginalFormat(bool originalFormat) {
    mOriginalFormat = originalFormat;
}
bool FbxMediaClip::GetOriginalFormat() const {
    return mOriginalFormat;
}
void FbxMediaClip::SetOriginalFilename(const char* name) {
    mOriginalFilename = name;
}
const char* FbxMediaClip::GetOriginalFilename() const {
    // The pointer leads into the clip's own string. It holds only until the name is changed or the
    // clip is destroyed, so copy the text to keep it longer.
    return mOriginalFilename;
}

FbxStringList FbxMediaClip::GetTypeFlags() const {
    return {"Clip"};
}

FbxObject& FbxMediaClip::Copy(const FbxObject& other) {
    // An object that can't be copied from leaves the clip unchanged. The check also has to come
    // before the cast below, which tests nothing itself.
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    const FbxMediaClip& source = static_cast<const FbxMediaClip&>(other);
    mOriginalFormat = source.mOriginalFormat;
    mOriginalFilename = source.mOriginalFilename;
    return *this;
}

}  // namespace fbxsdk
