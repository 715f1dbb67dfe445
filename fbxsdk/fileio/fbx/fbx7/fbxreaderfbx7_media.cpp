// Videos, and the media files behind videos and sounds. The writer's side is fbxwriterfbx7_media.cpp.
#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"

namespace fbxsdk {

// Keeps the stored path unless a search is allowed and nothing exists at that path. Then the
// container builds a full path from the relative name, and the cleaned result is taken only if it
// is a file. In every other case the caller gets fileName back unchanged, even though it may lead
// nowhere.
FbxString FbxReaderFbx7_Impl::FindMovedMedia(const FbxString& fileName, const FbxString& relativeFileName) {
    const bool mayLook = !relativeFileName.IsEmpty() && !mContainer->GetHaveEmbeddedFileCallback() &&
                         !mContainer->GetDocumentFolder().IsEmpty() && GetOption("ExtractEmbeddedData", true);
    if (!mayLook || FbxFileUtils::Exist(fileName)) return fileName;
    const FbxString besideDocument = FbxPathUtils::Clean(mContainer->GetFullFilePath(relativeFileName));
    return FbxFileUtils::IsFile(besideDocument) ? besideDocument : fileName;
}

bool FbxReaderFbx7_Impl::ReadMediaContent(FbxMediaClip& clip, FbxString relativeFileName) {
    FbxString fileName = clip.GetFileName();
    clip.SetOriginalFormat(true);
    // The name from the file is kept as the original before the embedded content is read, since
    // the clip's file name is set again below.
    clip.SetOriginalFilename(fileName);
    if (GetOption("ExtractEmbeddedData", true)) {
        InRecord(*mContainer, "Content", [&] {
            const FbxString mediaFolder = GetMediaFolder(!mContainer->GetHaveEmbeddedFileCallback());
            mContainer->FieldReadEmbeddedFile(fileName, relativeFileName, mediaFolder, nullptr,
                                              clip.GetClassId());
        });
    }
    clip.SetFileName(fileName);
    clip.SetRelativeFileName(relativeFileName);
    clip.SetFileName(FindMovedMedia(clip.GetFileName(), clip.GetRelativeFileName()));
    // Tells whether there is a file name after the content was read, not whether a file exists
    // there.
    return !fileName.IsEmpty();
}

bool FbxReaderFbx7_Impl::ReadVideo(FbxVideo* video) {
    ReadPropertiesAndFlags(video);
    const FbxObject* reference = video->GetReferenceTo();
    // A video that refers to another video gets its own properties and flags, but no mipmap flag
    // or media names from this record.
    if (reference && reference->Is<FbxVideo>()) return true;
    video->ImageTextureSetMipMap(mContainer->FieldReadB("UseMipMap", false));
    return ReadMediaContent(*video, FbxString(mContainer->FieldReadS("RelativeFilename", "")));
}

}  // namespace fbxsdk
