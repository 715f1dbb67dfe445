// Media files and gobos, the pictures that lights project. The reader's side is fbxreaderfbx5_media.cpp.
#include <algorithm>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbx5shading.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxfiletexture.h"

namespace fbxsdk {

namespace {

// The files of a scene, each with the name that its users and its clip have in common.
class MediaClips {
public:
    // One file. The name is unique among the clips, and the file's relative name may still change
    // just before it is written.
    struct Clip {
        std::string mName;
        FbxMediaNames mFile;
    };

    // The media name of the file.
    FbxString Add(const char* fileName, const char* relativeFileName, bool withExtension) {
        // Paths are compared after cleaning, so two spellings that clean to the same path share
        // one clip.
        const FbxString path = FbxPathUtils::Clean(fileName);
        const FbxString baseName = FbxPathUtils::GetFileName(path, withExtension);
        // Without a file there is no clip, and the user gets the bare file name, which may be
        // empty.
        if (path.IsEmpty() || baseName.IsEmpty()) return baseName;
        // One step both looks up the path and reserves its place. The empty name is filled in just
        // below when the path is new.
        const auto [known, isNew] = mNames.emplace(path.Buffer(), "");
        if (isNew) {
            // Two files in different folders may have the same base name, and users could not tell
            // their clips apart by it.
            known->second = MakeUnique(baseName.Buffer());
            // The clip keeps the relative name from the first user of the file; later ones only
            // get the media name.
            mClips.push_back({known->second, {path, relativeFileName}});
        }
        return known->second.c_str();
    }
    // Not const, because WriteMedia updates the relative names in place.
    std::vector<Clip>& GetClips() { return mClips; }

private:
    // The first to ask gets the name as it is. Three files called "wood" become "wood", "wood1"
    // and "wood2".
    std::string MakeUnique(const std::string& name) {
        const auto [number, isNew] = mNumbers.emplace(name, 0);
        if (isNew) return name;
        // References stay good while others come.
        int& last = number->second;
        // Each try counts up and books the name at once. If "wood1" is already the name of another
        // file, emplace fails and the loop goes on to "wood2". The count is kept, so the next
        // "wood" starts behind it.
        std::string unique;
        do
            unique = name + std::to_string(++last);
        while (!mNumbers.emplace(unique, 0).second);
        return unique;
    }

    // By the path.
    std::unordered_map<std::string, std::string> mNames;
    // Every name in use, with the last number behind it.
    std::unordered_map<std::string, int> mNumbers;
    // In the order of first use, which is also the order in the file.
    std::vector<Clip> mClips;
};

struct LightAndGoboName {
    // The node of the light rather than the light itself, because the record takes the node's
    // name.
    const FbxNode* mLight;
    FbxString mGoboName;
};

}  // namespace

// Changes the scene: every texture and camera gets the media name of its file. Textures come
// first, so a file that a camera shows as well keeps the texture's name without extension, "wood"
// and not "wood.png".
bool FbxWriterFbx5_Impl::WriteMedia(FbxScene& scene, bool embed, int& clipCount) {
    MediaClips media;
    for (FbxFileTexture* texture : scene.GetSrcObjects<FbxFileTexture>())
        texture->SetMediaName(media.Add(texture->GetFileName(), texture->GetRelativeFileName(), false));
    for (FbxCamera* camera : scene.GetSrcObjects<FbxCamera>())
        camera->SetBackgroundMediaName(media.Add(camera->GetBackgroundFileName(), "", true));

    // Contents go only into binary files. In a text file the request is passed over and the clips
    // just name their files.
    const bool isEmbedded = embed && mContainer->IsBinary();
    const auto writeClips = [&] {
        for (MediaClips::Clip& clip : media.GetClips()) {
            mContainer->FieldWriteBegin("Video");
            mContainer->FieldWriteS(clip.mName.c_str());
            // Must come before the block, since WriteMediaClip writes the relative name as it
            // finds it.
            clip.mFile.UpdateRelativeFileName(*mContainer);
            WriteBlock(*mContainer, [&] { WriteMediaClip(scene, clip.mFile, isEmbedded); });
            mContainer->FieldWriteEnd();
        }
    };
    WriteBlock(*mContainer, "Media", [&] { WriteBlock(*mContainer, "Video", writeClips); });
    // Counts files, not users: three textures with the same picture add one.
    clipCount = static_cast<int>(media.GetClips().size());
    return true;
}

// The version and the original name stand only in clips with contents. The others have their type
// and two file names.
void FbxWriterFbx5_Impl::WriteMediaClip(FbxScene& scene, const FbxMediaNames& file, bool isEmbedded) {
    mContainer->FieldWriteS("Type", "Clip");
    if (isEmbedded) {
        mContainer->FieldWriteI("Version", 101);
        mContainer->FieldWriteB("OriginalFormat", true);
        mContainer->FieldWriteS("OriginalFilename", file.mFileName);
    }
    mContainer->FieldWriteS("Filename", file.mFileName);
    mContainer->FieldWriteS("RelativeFilename", file.mRelativeFileName);
    // One that isn't here is reported; the rest of the scene is written all the same.
    if (isEmbedded) FbxWriteMediaContent(*mContainer, mManager, &scene, file, FbxClassId());
}

void FbxWriterFbx5_Impl::WriteDefaultMedia() {
    WriteBlock(*mContainer, "Video", "Video input 1", [&] {
        mContainer->FieldWriteS("Type", "Live");
        for (const char* setting : {"Input", "Format", "Interleave", "Delay", "Online"})
            mContainer->FieldWriteI(setting, 0);
    });
}

// Lights with the same file and the same flags share one gobo, and each light with a node then
// refers to it by name.
void FbxWriterFbx5_Impl::WriteGoboSection(FbxScene& scene) {
    std::vector<std::pair<FbxString, FbxGobo>> gobos;
    std::unordered_map<std::string, std::size_t> places;
    std::vector<LightAndGoboName> users;
    int number = 0;
    for (const FbxLight* light : scene.GetSrcObjects<FbxLight>()) {
        const FbxGobo gobo = FbxGobo::Of(*light);
        // The flags are appended as digits: "a.tif" with the first flag set and the second not
        // starts its ending with "10". The same file with other flags is thus another gobo.
        std::string key = gobo.mFileName.Buffer();
        for (const bool FbxGobo::*flag : kFbxGoboFlags)
            key += gobo.*flag ? '1' : '0';
        const auto [place, isNew] = places.emplace(key, gobos.size());
        // The number counts lights, not gobos. If the first two lights share a gobo and the third
        // has its own, the names are "gobo-0" and "gobo-2".
        if (isNew) gobos.emplace_back(FbxString("gobo-") + number, gobo);
        ++number;
        // Keeps the name and not the index, which would no longer fit once the list is turned
        // round. A light without a node has no name to write, but its gobo is listed all the same.
        if (const FbxNode* node = light->GetNode()) users.push_back({node, gobos[place->second].first});
    }
    // The gobo found last comes first in the file. The indices in places are of no use from here
    // on.
    std::reverse(gobos.begin(), gobos.end());
    for (const auto& [name, gobo] : gobos) {
        WriteBlock(*mContainer, "Gobo", [&] {
            mContainer->FieldWriteI("Version", 250);
            mContainer->FieldWriteS("GoboName", name);
            mContainer->FieldWriteS("GoboPath", gobo.mFileName);
            mContainer->FieldWriteBegin("DrawComponent");
            for (const bool FbxGobo::*flag : kFbxGoboFlags)
                mContainer->FieldWriteI(gobo.*flag ? 1 : 0);
            mContainer->FieldWriteEnd();
        });
    }
    // The references follow after all gobos and keep the order of the lights in the scene.
    for (const auto& [node, name] : users) {
        mContainer->FieldWriteBegin("LightGobo");
        mContainer->FieldWriteS(node->GetNameWithNameSpacePrefix());
        mContainer->FieldWriteS(name);
        mContainer->FieldWriteEnd();
    }
}

}  // namespace fbxsdk
