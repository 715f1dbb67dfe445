// Videos, and the media files behind videos, sounds and whatever else names one.
#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxfiletexture.h"

namespace fbxsdk {

FbxString FbxReaderFbxBase::FindMovedMedia(const FbxString& fileName, const FbxString& relativeFileName) {
    // Searching is off when a callback handles embedded files, when the document has no known
    // folder, or when extraction is switched off. The name then comes back as it was.
    const bool mayLook = !mContainer->GetHaveEmbeddedFileCallback() &&
                         !mContainer->GetDocumentFolder().IsEmpty() && GetOption("ExtractEmbeddedData", true);
    // The folder that this process runs in says nothing about the document.
    const bool isRelative = FbxPathUtils::IsRelative(fileName);
    // A full name that exists wins at once. A relative one isn't tested here, since that test
    // would use the folder of the process; it gets its turn in the loop.
    if (!mayLook || (!isRelative && FbxFileUtils::Exist(fileName))) return fileName;
    // The relative name is tried first. The file name is a second candidate only if it is relative
    // itself: for a full name that doesn't exist, the empty string takes its place and is passed
    // over.
    for (const FbxString& name : {relativeFileName, isRelative ? fileName : FbxString()}) {
        const FbxString besideDocument = FbxPathUtils::Clean(mContainer->GetFullFilePath(name));
        if (!name.IsEmpty() && FbxFileUtils::IsFile(besideDocument)) return besideDocument;
    }
    // Nothing was found, so the caller keeps the name from the file, even though it leads nowhere
    // at the moment.
    return fileName;
}

bool FbxReaderFbxBase::ExtractMediaFile(FbxString& fileName, FbxString& relativeFileName,
                                        const FbxClassId& classId, const char* record) {
    // With the option off, both names stay as they were and false is returned, just as when the
    // record isn't there.
    if (!GetOption("ExtractEmbeddedData", true)) return false;
    bool isExtracted = false;
    InRecord(*mContainer, record, [&] {
        // A folder is needed only if no callback takes the data and the record really holds some.
        // GetMediaFolder is told so, because many records are empty.
        const bool mayNeedFolder =
            !mContainer->GetHaveEmbeddedFileCallback() && mContainer->FieldReadHasContent();
        const FbxString mediaFolder = GetMediaFolder(mayNeedFolder);
        // Both names go in and may come out changed, so callers must store them again after a
        // successful call.
        isExtracted =
            mContainer->FieldReadEmbeddedFile(fileName, relativeFileName, mediaFolder, nullptr, classId);
    });
    return isExtracted;
}

bool FbxReaderFbxBase::ReadMediaContent(FbxMediaClip& clip, FbxString relativeFileName) {
    // The caller must have set the clip's file name before this, as it is the starting point for
    // extraction.
    FbxString fileName = clip.GetFileName();
    clip.SetOriginalFormat(true);
    // The original name has to be stored before extraction, which may replace fileName.
    clip.SetOriginalFilename(fileName);
    ExtractMediaFile(fileName, relativeFileName, clip.GetClassId());
    clip.SetFileName(fileName);
    clip.SetRelativeFileName(relativeFileName);
    // The search comes after both names are stored, since it reads them back from the clip. It may
    // replace the name of an extracted file too, if that file isn't found under its full name.
    clip.SetFileName(FindMovedMedia(clip.GetFileName(), clip.GetRelativeFileName()));
    // Success means that there is a name after extraction, not that a file exists under it.
    return !fileName.IsEmpty();
}

bool FbxReaderFbxBase::ReadVideo(FbxVideo* video) {
    // Properties come first because they may already hold the file name, which then wins over the
    // records below.
    ReadPropertiesAndFlags(video);
    const FbxObject* reference = video->GetReferenceTo();
    // A video that refers to another one takes its media from there, so its own records are not
    // read.
    if (reference && reference->Is<FbxVideo>()) return true;
    video->ImageTextureSetMipMap(mContainer->FieldReadB("UseMipMap", false));
    const FbxString relativeFileName = mContainer->FieldReadS("RelativeFilename");
    // Some programs name the file in these records alone. The relative name does for an embedded file, but
    // otherwise the texture may know a full one.
    FbxString fileName = mContainer->FieldReadS("Filename");
    // If "Filename" is empty, "RelativeFilename" is "wood.png" and there is a "Content" record,
    // the video gets "wood.png" as its name and extraction has something to work with. Without
    // content the name stays empty.
    if (fileName.IsEmpty() && mContainer->FieldGetInstanceCount("Content") > 0) fileName = relativeFileName;
    if (video->GetFileName().IsEmpty()) video->SetFileName(fileName);
    return ReadMediaContent(*video, relativeFileName);
}

void FbxReaderFbxBase::FindPictureOf(const FbxFileTexture& texture, FbxVideo& video) {
    // Only the last part of the names has to agree. If the video says "C:/old/wood.png" and the
    // texture "maps/wood.png", the texture's name is looked up beside the document as the relative
    // one.
    const FbxString fileName = video.GetFileName();
    if (FbxPathUtils::GetFileName(fileName) == FbxPathUtils::GetFileName(texture.GetFileName()))
        video.SetFileName(FindMovedMedia(fileName, texture.GetFileName()));
}

void FbxReaderFbxBase::FindProjectedPictures(const FbxScene& scene) {
    for (FbxLight* light : scene.GetSrcObjects<FbxLight>()) {
        const FbxString fileName = light->FileName.Get();
        const FbxNode* node = light->GetNode();
        // The picture is sought at the light's node, not at the light. A light without a node or
        // without a file name is passed over.
        const auto* video = node && !fileName.IsEmpty() ? node->GetSrcObject<FbxVideo>() : nullptr;
        if (!video || FbxFileUtils::Exist(fileName)) continue;
        // Other programs may have changed one name alone.
        const FbxString found = video->GetFileName();
        // The video's name is taken over only if both end in the same file name, so that a light
        // never gets a different picture that merely hangs on its node.
        if (FbxPathUtils::GetFileName(found) == FbxPathUtils::GetFileName(fileName))
            light->FileName.Set(found);
    }
}

void FbxReaderFbxBase::NameMediaFiles(const FbxDocument& document,
                                      const std::unordered_map<std::string, FbxString>& files) {
    const auto find = [&files](const char* mediaName) {
        // std::string can't be made from a null pointer, hence the replacement for a camera
        // without a media name. An entry with an empty key counts as not found. The pointer
        // returned looks into the map, so it holds only as long as the map does.
        const auto found = files.find(mediaName ? mediaName : "");
        return found == files.end() || found->first.empty() ? nullptr : found->second.Buffer();
    };
    for (FbxCamera* camera : document.GetSrcObjects<FbxCamera>()) {
        if (const char* file = find(camera->GetBackgroundMediaName())) camera->SetBackgroundFileName(file);
        if (const char* file = find(camera->GetForegroundMediaName())) camera->SetForegroundFileName(file);
    }
    // Here the property itself holds the media name and is overwritten with the file. A light
    // whose name isn't in the map keeps what it has.
    for (FbxLight* light : document.GetSrcObjects<FbxLight>()) {
        const FbxString mediaName = light->FileName.Get();
        if (const char* file = find(mediaName)) light->FileName.Set(file);
    }
}

}  // namespace fbxsdk
