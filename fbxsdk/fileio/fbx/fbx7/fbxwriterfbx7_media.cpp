// Videos, and the media files behind videos and sounds. The reader's side is fbxreaderfbxbase_media.cpp.
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbxmediafiles.h"
#include "fbxsdk/shading/fbxfiletexture.h"

namespace fbxsdk {

// Writes the record of a video and, where wanted, the content of its media file. The relative name
// is worked out first and stored back in the clip, so that the record, the connected textures and
// the embedded content carry the same pair of names. Writing therefore changes the video and its
// textures.
void FbxWriterFbx7_Impl::UpdateRelativeFileName(FbxMediaClip& clip) {
    FbxMediaNames names{clip.GetFileName(), clip.GetRelativeFileName()};
    names.UpdateRelativeFileName(*mContainer);
    clip.SetRelativeFileName(names.mRelativeFileName);
}

bool FbxWriterFbx7_Impl::WriteMediaContent(const FbxMediaClip& clip) {
    return FbxWriteMediaContent(*mContainer, mManager, clip.GetDocument(),
                                {clip.GetFileName(), clip.GetRelativeFileName()}, clip.GetClassId());
}

bool FbxWriterFbx7_Impl::WriteFbxObject(FbxVideo* video) {
    bool isWritten = true;
    WriteClassRecord(video, "Video", [&] {
        // An image sequence is embedded only when the container also has a callback for embedded
        // files; other videos need the option alone.
        const bool isEmbedded = GetOption("EMBEDDED", false) &&
                                (!video->GetImageSequence() || mContainer->GetHaveEmbeddedFileCallback());
        isWritten = WriteVideo(*video, isEmbedded);
    });
    return isWritten;
}

bool FbxWriterFbx7_Impl::WriteVideo(FbxVideo& video, bool isEmbedded) {
    // A video with an original gets its properties and flags alone: its names and textures stay as
    // they are and nothing is embedded, even with isEmbedded set.
    if (GetOriginal(&video)) return WriteObjectPropertiesAndFlags(&video);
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
    // The fields are already written here, so false means that the content failed.
    return !isEmbedded || WriteMediaContent(video);
}

}  // namespace fbxsdk
