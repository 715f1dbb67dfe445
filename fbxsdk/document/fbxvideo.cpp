/*
 * Describes a picture or movie file and keeps its file names in step with the objects that use it.
 * Names travel from the clip to its users: ConnectNotify hands them to a new user, and the two
 * name setters pass later changes on to a file texture. A user that wants another file goes
 * through SetFileNameFor or SetRelativeFileNameFor, which either rename this clip or, when others
 * share it, connect the user to a different one.
 */
#include "fbxsdk/document/fbxvideo.h"

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/shading/fbxbindingtable.h"
#include "fbxsdk/shading/fbxfiletexture.h"

namespace fbxsdk {

namespace {

// As far as the name alone tells.
bool HasSameFile(const FbxVideo& video, const FbxString& relativeName) {
    // The absolute name counts first, and the relative one only when that is empty. Folders are
    // ignored, so C:/maps/wood.png and textures/wood.png pass for the same file.
    const FbxString known = video.GetFileName().IsEmpty() ? video.GetRelativeFileName() : video.GetFileName();
    return FbxPathUtils::GetFileName(known) == FbxPathUtils::GetFileName(relativeName);
}

using PathProperty = FbxPropertyT<FbxString> FbxMediaClip::*;

// Null when the document, if any, has none for the file.
FbxVideo* FindVideo(const FbxDocument* document, PathProperty path, const FbxString& name) {
    if (!document) return nullptr;
    for (FbxVideo* video : document->GetSrcObjects<FbxVideo>()) {
        // The names are compared as they are written, so two spellings of one path don't match.
        if ((video->*path).Get() == name) return video;
    }
    return nullptr;
}

// Moves the user from the given clip to one for the named file and leaves the given clip's own
// names alone. The path member chooses whether the absolute or the relative name is searched for
// and set.
void ExchangeVideo(FbxProperty& user, FbxVideo& video, PathProperty path, const FbxString& name) {
    FbxVideo* next = FindVideo(user.GetFbxObject()->GetDocument(), path, name);
    if (!next) {
        next = static_cast<FbxVideo*>(video.Clone());
        // Before the user takes its names over.
        (next->*path).Set(name);
    }
    user.DisconnectSrcObject(&video);
    // Connecting triggers the new clip's ConnectNotify, which writes its names into the user. That
    // is why the name must already be set on a fresh clone.
    user.ConnectSrcObject(next);
}

}  // namespace

// The mip map flag is a plain member and not a property, so Construct, Reset and Copy each have to
// take care of it.
void FbxVideo::Construct(const FbxObject* from) {
    FbxMediaClip::Construct(from);
    mMipMap = false;
}

void FbxVideo::ConstructProperties(bool forceSet) {
    FbxMediaClip::ConstructProperties(forceSet);
    // The names of InterlaceMode stand in the order of EInterlaceMode, so that a name's place is
    // its value: HalfOdd is at 3, like eHalfOdd.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxVideo::ImageSequence>, "ImageSequence", &FbxBoolDT, false},
        {FbxMember<&FbxVideo::ImageSequenceOffset>, "ImageSequenceOffset", &FbxIntDT, 0},
        {FbxMember<&FbxVideo::FrameRate>, "FrameRate", &FbxDoubleDT, 0.0},
        {FbxMember<&FbxVideo::LastFrame>, "LastFrame", &FbxIntDT, 0},
        {FbxMember<&FbxVideo::Width>, "Width", &FbxIntDT, 0},
        {FbxMember<&FbxVideo::Height>, "Height", &FbxIntDT, 0},
        {FbxMember<&FbxVideo::StartFrame>, "StartFrame", &FbxIntDT, 0},
        {FbxMember<&FbxVideo::StopFrame>, "StopFrame", &FbxIntDT, 0},
        {FbxMember<&FbxVideo::InterlaceMode>,
         "InterlaceMode",
         &FbxEnumDT,
         eNone,
         0,
         {"None", "Fields", "HalfEven", "HalfOdd", "FullEven", "FullOdd", "FullEvenOdd"}},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxVideo::SetImageSequence(bool imageSequence) {
    ImageSequence.Set(imageSequence);
}
bool FbxVideo::GetImageSequence() const {
    return ImageSequence.Get();
}
void FbxVideo::SetImageSequenceOffset(int offset) {
    ImageSequenceOffset.Set(offset);
}
int FbxVideo::GetImageSequenceOffset() const {
    return ImageSequenceOffset.Get();
}
double FbxVideo::GetFrameRate() const {
    return FrameRate.Get();
}
int FbxVideo::GetLastFrame() const {
    return LastFrame.Get();
}
int FbxVideo::GetWidth() const {
    return Width.Get();
}
int FbxVideo::GetHeight() const {
    return Height.Get();
}
void FbxVideo::SetStartFrame(int frame) {
    StartFrame.Set(frame);
}
int FbxVideo::GetStartFrame() const {
    return StartFrame.Get();
}
void FbxVideo::SetStopFrame(int frame) {
    StopFrame.Set(frame);
}
int FbxVideo::GetStopFrame() const {
    return StopFrame.Get();
}
void FbxVideo::SetInterlaceMode(EInterlaceMode mode) {
    InterlaceMode.Set(mode);
}
FbxVideo::EInterlaceMode FbxVideo::GetInterlaceMode() const {
    return InterlaceMode.Get();
}
void FbxVideo::ImageTextureSetMipMap(bool useMipMap) {
    mMipMap = useMipMap;
}
bool FbxVideo::ImageTextureGetMipMap() const {
    return mMipMap;
}

bool FbxVideo::SetFileName(const char* name) {
    if (!FbxMediaClip::SetFileName(name)) return false;
    // Only the first connected file texture gets the name, and only after the base class has
    // accepted it.
    if (auto* texture = GetDstObject<FbxFileTexture>()) texture->StoreFileName(name);
    return true;
}

bool FbxVideo::SetRelativeFileName(const char* name) {
    if (!FbxMediaClip::SetRelativeFileName(name)) return false;
    if (auto* texture = GetDstObject<FbxFileTexture>()) texture->StoreRelativeFileName(name);
    return true;
}

bool FbxVideo::HasOtherUser(const FbxObject* user) const {
    // Goes through properties rather than objects, because a binding table is connected at one of
    // its properties and not at its root.
    for (int i = 0, count = RootProperty.GetDstCount(); i < count; ++i) {
        const FbxObject* other = RootProperty.GetDst(i).GetFbxObject();
        if (other == user) continue;
        // Destinations of other kinds don't count as users. The document, for one, has its videos
        // as source objects, too.
        if (other->Is<FbxFileTexture>() || other->Is<FbxNode>() || other->Is<FbxBindingTable>()) return true;
    }
    return false;
}

// With textures A and B on one clip, a new name for A moves A to another clip and B keeps the old
// file. With A alone, the clip itself is renamed. An empty name or the present one changes
// nothing.
void FbxVideo::SetFileNameFor(FbxProperty user, const FbxString& name) {
    if (name.IsEmpty() || name == GetFileName()) return;
    if (HasOtherUser(user.GetFbxObject()))
        ExchangeVideo(user, *this, &FbxVideo::Path, name);
    else
        SetFileName(name);
}

void FbxVideo::SetRelativeFileNameFor(FbxProperty user, const FbxString& name) {
    if (name.IsEmpty() || name == GetRelativeFileName()) return;
    // Another way to the same file is good for all.
    if (HasOtherUser(user.GetFbxObject()) && !HasSameFile(*this, name))
        ExchangeVideo(user, *this, &FbxVideo::RelPath, name);
    else
        SetRelativeFileName(name);
}

void FbxVideo::Reset() {
    FbxMediaClip::Reset();
    mMipMap = false;
}

FbxObject& FbxVideo::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxMediaClip::Copy(other);
    mMipMap = static_cast<const FbxVideo&>(other).mMipMap;
    return *this;
}

bool FbxVideo::ConnectNotify(const FbxConnectEvent& event) {
    FbxObject* user = event.GetDst().GetFbxObject();
    // Holds only when this video has just been connected as a source through its root property. On
    // a disconnection the former user keeps the names it was given.
    const bool isNewUser = event.GetType() == FbxConnectEvent::eConnected &&
                           event.GetDirection() == FbxConnectEvent::eConnectSrc &&
                           event.GetSrc() == RootProperty && user;
    if (isNewUser && event.GetDst().IsRoot()) {
        if (user->Is<FbxLight>()) static_cast<FbxLight*>(user)->FileName.Set(Path.Get());
        if (user->Is<FbxFileTexture>()) {
            auto* texture = static_cast<FbxFileTexture*>(user);
            texture->StoreFileName(GetFileName());
            texture->StoreRelativeFileName(GetRelativeFileName());
            texture->SetMediaName(GetName());
        }
    } else if (isNewUser && user->Is<FbxBindingTable>()) {
        auto* table = static_cast<FbxBindingTable*>(user);
        // Only a connection to DescAbsoluteURL counts, but it fills in both the absolute and the
        // relative address.
        if (event.GetDst() == table->DescAbsoluteURL) {
            table->DescAbsoluteURL.Set(Path.Get());
            table->DescRelativeURL.Set(RelPath.Get());
        }
    }
    // The base class gets every event, whether or not it was handled above.
    return FbxMediaClip::ConnectNotify(event);
}

}  // namespace fbxsdk
