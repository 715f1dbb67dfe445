// Media files and gobos, the pictures that lights project. In the flat layout, textures, cameras and lights
// name their files by media names that one section explains. The writer's side is fbxwriterfbx5_media.cpp.
#include <string>
#include <string_view>
#include <unordered_map>

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbx5shading.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"
#include "fbxsdk/fileio/fbx/fbxmediafiles.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxfiletexture.h"

namespace fbxsdk {

namespace {

// With a drive or a server in front, which is nothing below the document's folder.
bool IsOnAnotherSystem(std::string_view path) {
    // "C:\clips\a.avi" matches by the colon at index 1, "\\server\a.avi" by its first backslash; a
    // path that starts with a single backslash counts too. The size test comes first so that
    // path[1] isn't read of an empty or one-letter path.
    return path.starts_with('\\') || (path.size() > 1 && path[1] == ':');
}

}  // namespace

// Collects the clips first and hands their files out afterwards, so the textures and cameras must
// already be in the scene when this runs. A texture or camera whose media name isn't in the
// section keeps what it has, and the result is true either way.
bool FbxReaderFbx5_Impl::ReadMedia(FbxScene& scene) {
    // By their media names; the first of a name counts.
    std::unordered_map<std::string, FbxString> files, relativeFiles;
    // Runs with the reader on a "Video" record. The name is a value of the record itself, so it
    // has to be read before the block is entered.
    const auto readClip = [&] {
        const std::string name = FbxObject::StripPrefix(mContainer->FieldReadS()).Buffer();
        // Skipping a known name here, before ReadMediaClip, also keeps a second clip of that name
        // from being extracted. A clip without a file name was never stored, so a later record of
        // the same name can still supply one.
        if (name.empty() || files.contains(name)) return;
        InBlock(*mContainer, [&] {
            if (std::string_view(mContainer->FieldReadS("Type")) != "Clip") return;
            const FbxMediaNames clip = ReadMediaClip();
            if (clip.mFileName.IsEmpty()) return;
            // Both maps get the same key together. A hit in files therefore means that
            // relativeFiles has an entry too, and its operator[] below doesn't add empty ones.
            files.emplace(name, FbxPathUtils::Clean(clip.mFileName));
            relativeFiles.emplace(name, clip.mRelativeFileName);
        });
    };
    // The other layout has objects for them.
    if (!mContainer->IsBeforeVersion6()) return true;
    // The section nests a block "Video" whose own records are again called "Video".
    InBlock(*mContainer, "Media",
            [&] { InBlock(*mContainer, "Video", [&] { InRecords(*mContainer, "Video", readClip); }); });

    for (FbxFileTexture* texture : scene.GetSrcObjects<FbxFileTexture>()) {
        const auto file = files.find(texture->GetMediaName().Buffer());
        if (file == files.end()) continue;
        // Works on copies, because UpdateRelativeFileName may change them while the maps must
        // still serve other textures and the cameras below.
        FbxMediaNames names{file->second, relativeFiles[file->first]};
        names.UpdateRelativeFileName(*mContainer);
        texture->SetFileName(names.mFileName);
        texture->SetRelativeFileName(names.mRelativeFileName);
    }
    NameMediaFiles(scene, files);
    for (FbxCamera* camera : scene.GetSrcObjects<FbxCamera>()) {
        const char* mediaName = camera->GetBackgroundMediaName();
        if (!mediaName || !files.contains(mediaName)) continue;
        // Newer files have the picture behind a camera as a texture, and no other name for it.
        const char* fileName = camera->GetBackgroundFileName();
        // The map only supplies the relative name here; the file name is the one the camera
        // already holds. The new texture comes after the loop over textures, so it gets both names
        // right here.
        FbxFileTexture* texture = FbxFileTexture::Create(&scene, FbxPathUtils::GetFileName(fileName, false));
        texture->SetFileName(fileName);
        texture->SetRelativeFileName(relativeFiles[mediaName]);
        camera->BackgroundTexture.ConnectSrcObject(texture);
    }
    return true;
}

// Tries three sources in turn: the content embedded in the document, the file where it may have
// moved to, and last the relative name seen from the document.
FbxMediaNames FbxReaderFbx5_Impl::ReadMediaClip() {
    FbxMediaNames names{mContainer->FieldReadS("Filename"), {}};
    names.mRelativeFileName = mContainer->FieldReadS("RelativeFilename");
    const bool isExtracted = ExtractMediaFile(names.mFileName, names.mRelativeFileName, FbxClassId());
    // With the option switched off, the names go back exactly as ExtractMediaFile left them,
    // without any search on the disk.
    if (isExtracted || !GetOption("ExtractEmbeddedData", true)) return names;
    // Both may be relative to the document.
    if (!names.mFileName.IsEmpty() && !IsOnAnotherSystem(names.mFileName.Buffer()))
        names.mFileName = mContainer->GetFullFilePath(names.mFileName);
    names.mFileName = FindMovedMedia(names.mFileName, names.mRelativeFileName);
    // Only when the search ended without a name does the relative one take its place.
    if (names.mFileName.IsEmpty() && !names.mRelativeFileName.IsEmpty())
        names.mFileName = mContainer->GetFullFilePath(names.mRelativeFileName);
    return names;
}

// The result tells only whether the base reader was satisfied; the original format and name don't
// change it. ReadObject keeps the video whatever comes back.
bool FbxReaderFbx5_Impl::ReadVideo(FbxVideo& video) {
    if (mContainer->IsBeforeVersion6()) return true;
    const bool hasFile = FbxReaderFbxBase::ReadVideo(&video);
    constexpr int kFirstVersionWithOriginal = 101;
    if (mContainer->FieldReadI("Version") >= kFirstVersionWithOriginal) {
        video.SetOriginalFormat(mContainer->FieldReadB("OriginalFormat"));
        video.SetOriginalFilename(mContainer->FieldReadS("OriginalFilename"));
    }
    return hasFile;
}

// Gathers all gobos before it looks at the first "LightGobo" record, so it doesn't matter which
// kind stands first in the section. Of two gobos with the same name the first is kept.
void FbxReaderFbx5_Impl::ReadGoboSection(FbxScene&) {
    std::unordered_map<std::string, FbxGobo> gobos;
    const auto readName = [this] {
        return std::string(FbxObject::StripPrefix(mContainer->FieldReadS()).Buffer());
    };
    InRecords(*mContainer, "Gobo", [&] {
        InBlock(*mContainer, [&] {
            std::string name;
            InRecord(*mContainer, "GoboName", [&] { name = readName(); });
            FbxGobo gobo;
            gobo.mFileName = mContainer->FieldReadS("GoboPath");
            InRecord(*mContainer, "DrawComponent", [&] {
                // The values have no names in the file, so the order of kFbxGoboFlags is the order
                // in the record and must not change.
                for (bool FbxGobo::*flag : kFbxGoboFlags)
                    gobo.*flag = mContainer->FieldReadB();
            });
            gobos.emplace(name, gobo);
        });
    });
    InRecords(*mContainer, "LightGobo", [&] {
        // The record holds the node's name and then the gobo's, so these two reads must keep their
        // order. An unknown node, a node without a light or an unknown gobo leaves everything as
        // it is.
        FbxNode* node = FindNode(FbxString(mContainer->FieldReadS()));
        const auto gobo = gobos.find(readName());
        FbxLight* light = node ? node->GetLight() : nullptr;
        if (light && gobo != gobos.end()) gobo->second.GiveTo(*light);
    });
}

}  // namespace fbxsdk
