// Videos, and the media files behind videos and sounds. The reader's side is fbxreaderfbx7_media.cpp.
#include <limits>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxxrefmanager.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxusernotification.h"
#include "fbxsdk/shading/fbxfiletexture.h"

namespace fbxsdk {

namespace {

bool IsEmbeddable(const char* path) {
    return FbxFileUtils::IsFile(path) && FbxFileUtils::Size(path) <= std::numeric_limits<int>::max();
}

// The file behind the clip on this machine; empty when there is none that a document can hold.
FbxString FindMediaFile(const FbxMediaClip& clip, const FbxIO& container, const FbxXRefManager& manager) {
    const FbxString fileName = clip.GetFileName();
    if (IsEmbeddable(fileName)) return fileName;
    const FbxString relativeFileName = clip.GetRelativeFileName();
    const FbxString folder = container.GetDocumentFolder();
    if (!relativeFileName.IsEmpty() && !folder.IsEmpty()) {
        const FbxString besideDocument = FbxPathUtils::Bind(folder, relativeFileName);
        if (IsEmbeddable(besideDocument)) return besideDocument;
    }
    FbxString resolved;
    return manager.GetResolvedUrl(clip.Path, 0, resolved) && IsEmbeddable(resolved) ? resolved : FbxString();
}

void ReportMissingMedia(FbxUserNotification* notification, const char* fileName) {
    constexpr int kEntry = 6;
    if (!notification) return;
    notification->AddEntry(kEntry, "Embed Media:",
                           "The following texture(s) will not be embedded in your scene, as the plug-in "
                           "cannot locate them:");
    notification->AddDetail(kEntry, fileName);
}

}  // namespace

void FbxWriterFbx7_Impl::UpdateRelativeFileName(FbxMediaClip& clip) {
    const FbxString fileName = clip.GetFileName();
    const FbxString folder = mContainer->GetDocumentFolder();
    if (fileName.IsEmpty() || folder.IsEmpty()) return;
    const bool exists = FbxFileUtils::Exist(fileName);
    // That of a file which isn't here may be the only name that works on another machine.
    if (!exists && !clip.GetRelativeFileName().IsEmpty()) return;
    clip.SetRelativeFileName(
        FbxPathUtils::GetRelativeFilePath(folder + "/", exists ? FbxPathUtils::Resolve(fileName) : fileName));
}

bool FbxWriterFbx7_Impl::WriteMediaContent(const FbxMediaClip& clip) {
    const FbxString fileName = clip.GetFileName();
    const FbxString path = FindMediaFile(clip, *mContainer, mManager.GetXRefManager());
    bool isWritten = false;
    if (!path.IsEmpty() || mContainer->GetHaveEmbeddedFileCallback()) {
        // Readers find a file that several clips share by the first name.
        mContainer->FieldWriteBegin("Content");
        isWritten = mContainer->FieldWriteEmbeddedFile(fileName, path, clip.GetClassId());
        mContainer->FieldWriteEnd();
    }
    if (!isWritten) ReportMissingMedia(mManager.GetUserNotification(), fileName);
    return isWritten;
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxVideo* video) {
    if (!BeginAnimObject(video, "Video")) return true;
    const bool isEmbedded = GetOption("EMBEDDED", false) &&
                            (!video->GetImageSequence() || mContainer->GetHaveEmbeddedFileCallback());
    const bool isWritten = WriteVideo(*video, isEmbedded);
    mContainer->FieldWriteBlockEnd();
    mContainer->FieldWriteEnd();
    return isWritten;
}

bool FbxWriterFbx7_Impl::WriteVideo(FbxVideo& video, bool isEmbedded) {
    if (video.GetReferenceTo()) return WriteObjectPropertiesAndFlags(&video);
    mContainer->FieldWriteS("Type", video.GetClassId().GetFbxFileSubTypeName());
    UpdateRelativeFileName(video);
    const FbxString fileName = video.GetFileName();
    const FbxString relativeFileName = video.GetRelativeFileName();
    // The textures are written after the videos.
    for (int i = 0, count = video.GetDstObjectCount<FbxFileTexture>(); i < count; ++i) {
        auto* texture = video.GetDstObject<FbxFileTexture>(i);
        texture->StoreFileName(fileName);
        texture->StoreRelativeFileName(relativeFileName);
    }
    WriteObjectPropertiesAndFlags(&video);
    mContainer->FieldWriteI("UseMipMap", video.ImageTextureGetMipMap() ? 1 : 0);
    mContainer->FieldWriteS("Filename", fileName);
    mContainer->FieldWriteS("RelativeFilename", relativeFileName);
    return !isEmbedded || WriteMediaContent(video);
}

}  // namespace fbxsdk
