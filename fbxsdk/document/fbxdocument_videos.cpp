// Gives every object that names a media file the video that stands for this file, which is where documents
// keep media.
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxbindingtable.h"
#include "fbxsdk/shading/fbxfiletexture.h"

namespace fbxsdk {

namespace {

// Connected to its user, the video becomes a member of the same document.
void ConnectVideo(FbxObject& user, const char* fileName, const char* relativeFileName, const char* name) {
    // A video that is already there stays as it is, so a second pass over the document adds no
    // duplicates.
    if (user.GetSrcObject<FbxVideo>()) return;
    FbxVideo* video = FbxVideo::Create(user.GetFbxManager(), name);
    video->SetFileName(fileName);
    video->SetRelativeFileName(relativeFileName);
    user.ConnectSrcObject(video);
}

}  // namespace

// Makes three passes: file textures, binding tables, and nodes whose light names a file. Each
// skips users that name no file or already have a video, so the method can run again.
void FbxDocument::ConnectVideos() {
    for (FbxFileTexture* texture : GetSrcObjects<FbxFileTexture>()) {
        // Objects that are references to others are left alone, here and in the pass over the
        // nodes.
        if (texture->IsAReferenceTo()) continue;
        const FbxString fileName = texture->GetFileName();
        const FbxString relativeFileName = texture->GetRelativeFileName();
        const FbxString mediaName = texture->GetMediaName();
        if (fileName.IsEmpty() && relativeFileName.IsEmpty() && mediaName.IsEmpty()) continue;
        // A texture with a media name but no file still gets a video, with both file names empty.
        // Without a media name the video is named after the texture.
        ConnectVideo(*texture, fileName, relativeFileName,
                     mediaName.IsEmpty() ? texture->GetNameWithoutNameSpacePrefix() : mediaName);
    }
    for (FbxBindingTable* table : GetSrcObjects<FbxBindingTable>()) {
        const FbxString url = table->DescAbsoluteURL.Get(), relativeUrl = table->DescRelativeURL.Get();
        if ((url.IsEmpty() && relativeUrl.IsEmpty()) || table->DescAbsoluteURL.GetSrcObject<FbxVideo>())
            continue;
        // This video hangs on the URL property, not on the table, and is therefore created in the
        // document directly.
        FbxVideo* video = FbxVideo::Create(this, table->GetNameWithoutNameSpacePrefix());
        video->SetFileName(url);
        video->SetRelativeFileName(relativeUrl);
        table->DescAbsoluteURL.ConnectSrcObject(video);
    }
    if (GetSrcObjectCount<FbxLight>() == 0) return;
    for (FbxNode* node : GetSrcObjects<FbxNode>()) {
        const FbxLight* light = node->GetLight();
        if (!light || light->IsAReferenceTo() || node->IsAReferenceTo()) continue;
        const FbxString fileName = light->FileName.Get();
        // The node, not the light, becomes the video's user. The video is named after the last
        // part of the path.
        if (!fileName.IsEmpty()) ConnectVideo(*node, fileName, nullptr, FbxPathUtils::GetFileName(fileName));
    }
}

}  // namespace fbxsdk
