/*
 * Keeps the file names of a texture and passes them to the video connected to it. The Store
 * methods change only the texture and the Tell methods only the video; the setters do both, in
 * that order, because the video is told what is stored.
 */
#include "fbxsdk/shading/fbxfiletexture.h"

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

// Null and empty names are refused and the old name stays.
bool StoreName(FbxString& stored, const char* name) {
    if (!name || !*name) return false;
    stored = name;
    return true;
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
    if (auto* video = GetSrcObject<FbxVideo>()) video->SetFileNameFor(RootProperty, mFileName);
}

void FbxFileTexture::TellVideoRelativeFileName() {
    if (auto* video = GetSrcObject<FbxVideo>())
        video->SetRelativeFileNameFor(RootProperty, mRelativeFileName);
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
    // Any use other than eModelMaterial is stored as false and reads back as eDefaultMaterial.
    return UseMaterial.Set(use == eModelMaterial);
}

FbxFileTexture::EMaterialUse FbxFileTexture::GetMaterialUse() const {
    return UseMaterial.Get() ? eModelMaterial : eDefaultMaterial;
}

// The relative name and UseMipMap are not compared here.
bool FbxFileTexture::operator==(const FbxFileTexture& other) const {
    return FbxTexture::operator==(other) && UseMaterial.Get() == other.UseMaterial.Get() &&
           mFileName == other.mFileName && mMediaName == other.mMediaName;
}

FbxObject& FbxFileTexture::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxTexture::Copy(other);
    const FbxFileTexture& source = static_cast<const FbxFileTexture&>(other);
    // The names are assigned directly, so unlike with the setters an empty one replaces the old
    // one too.
    mMediaName = source.mMediaName;
    mFileName = source.mFileName;
    TellVideoFileName();
    mRelativeFileName = source.mRelativeFileName;
    // In a common clip, one that is left from a former file would lead to the clip of another picture.
    const FbxString name = FbxPathUtils::GetFileName(mFileName);
    // With "a/wood.png" and the relative "b/brick.png" the last parts differ, so the relative name
    // counts as left over. Without a file name there is nothing to compare, and it doesn't.
    const bool isLeftOver = !name.IsEmpty() && name != FbxPathUtils::GetFileName(mRelativeFileName);
    const auto* video = GetSrcObject<FbxVideo>();
    // A left-over name is held back only from a video that has another user; this texture stores
    // it either way.
    if (!isLeftOver || !video || !video->HasOtherUser(this)) TellVideoRelativeFileName();
    return *this;
}

}  // namespace fbxsdk
