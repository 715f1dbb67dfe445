#include "fbxsdk/shading/fbxfiletexture.h"

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

bool StoreName(FbxString& stored, const char* name) {
    if (!name || !*name) return false;
    stored = name;
    return true;
}

bool HasOtherTexture(const FbxVideo& video, const FbxFileTexture& texture) {
    for (int i = 0, count = video.GetDstObjectCount<FbxFileTexture>(); i < count; ++i) {
        if (video.GetDstObject<FbxFileTexture>(i) != &texture) return true;
    }
    return false;
}

// As far as the name alone tells.
bool HasSameFile(const FbxVideo& video, const FbxString& relativeName) {
    const FbxString known = video.GetFileName().IsEmpty() ? video.GetRelativeFileName() : video.GetFileName();
    return FbxPathUtils::GetFileName(known) == FbxPathUtils::GetFileName(relativeName);
}

// Null when the document, if any, has none for the file.
FbxVideo* FindVideo(const FbxDocument* document, const FbxString& fileName) {
    if (!document) return nullptr;
    for (FbxVideo* video : document->GetSrcObjects<FbxVideo>()) {
        if (video->GetFileName() == fileName) return video;
    }
    return nullptr;
}

// Leaves the video to the other textures. The texture gets the next one, or a copy for null.
FbxVideo* ExchangeVideo(FbxFileTexture& texture, FbxVideo& video, FbxVideo* next) {
    if (!next) next = static_cast<FbxVideo*>(video.Clone());
    texture.DisconnectSrcObject(&video);
    texture.ConnectSrcObject(next);
    return next;
}

}  // namespace

void FbxFileTexture::ConstructProperties(bool forceSet) {
    FbxTexture::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxFileTexture::UseMaterial>, "UseMaterial", &FbxBoolDT, false},
        {FbxMember<&FbxFileTexture::UseMipMap>, "UseMipMap", &FbxBoolDT, false},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

bool FbxFileTexture::StoreFileName(const char* name) {
    return StoreName(mFileName, name);
}

bool FbxFileTexture::StoreRelativeFileName(const char* name) {
    return StoreName(mRelativeFileName, name);
}

// Files take the names from the video.
void FbxFileTexture::TellVideoFileName() {
    FbxVideo* video = GetSrcObject<FbxVideo>();
    if (!video || mFileName.IsEmpty() || video->GetFileName() == mFileName) return;
    const FbxString name = mFileName;
    if (HasOtherTexture(*video, *this)) video = ExchangeVideo(*this, *video, FindVideo(GetDocument(), name));
    video->SetFileName(name);
}

void FbxFileTexture::TellVideoRelativeFileName() {
    FbxVideo* video = GetSrcObject<FbxVideo>();
    if (!video || mRelativeFileName.IsEmpty() || video->GetRelativeFileName() == mRelativeFileName) return;
    const FbxString name = mRelativeFileName;
    // Another way to the same file is good for all.
    if (HasOtherTexture(*video, *this) && !HasSameFile(*video, name))
        video = ExchangeVideo(*this, *video, nullptr);
    video->SetRelativeFileName(name);
}

bool FbxFileTexture::SetFileName(const char* name) {
    if (!StoreFileName(name)) return false;
    TellVideoFileName();
    return true;
}

bool FbxFileTexture::SetRelativeFileName(const char* name) {
    if (!StoreRelativeFileName(name)) return false;
    TellVideoRelativeFileName();
    return true;
}

bool FbxFileTexture::SetMaterialUse(EMaterialUse use) {
    return UseMaterial.Set(use == eModelMaterial);
}

FbxFileTexture::EMaterialUse FbxFileTexture::GetMaterialUse() const {
    return UseMaterial.Get() ? eModelMaterial : eDefaultMaterial;
}

bool FbxFileTexture::operator==(const FbxFileTexture& other) const {
    return FbxTexture::operator==(other) && UseMaterial.Get() == other.UseMaterial.Get() &&
           mFileName == other.mFileName && mMediaName == other.mMediaName;
}

FbxObject& FbxFileTexture::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxTexture::Copy(other);
    const FbxFileTexture& source = static_cast<const FbxFileTexture&>(other);
    mMediaName = source.mMediaName;
    mFileName = source.mFileName;
    TellVideoFileName();
    mRelativeFileName = source.mRelativeFileName;
    TellVideoRelativeFileName();
    return *this;
}

}  // namespace fbxsdk
