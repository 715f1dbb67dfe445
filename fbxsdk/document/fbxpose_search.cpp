// Finding an item of a pose by its node's name, and the poses of scenes that hold a node.
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxrenamingstrategyutils.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

using PoseTest = bool (FbxPose::*)() const;

// A null test lets every pose through. Hits are appended, never cleared first, and always go to
// both arrays together, so a pose and its index share a position if the arrays came in equally
// long.
bool SearchScene(FbxScene* scene, FbxNode* node, PoseTest test, FbxArray<FbxPose*>& poses,
                 FbxArray<int>& indices) {
    if (!scene || !node) return false;
    bool found = false;
    const int count = scene->GetPoseCount();
    for (int i = 0; i < count; ++i) {
        FbxPose* pose = scene->GetPose(i);
        // The test runs before the lookup, so a pose of the wrong kind costs no search. It ends up
        // as -1, just like a pose without the node.
        const int index = !test || (pose->*test)() ? pose->Find(node) : -1;
        if (index < 0) continue;
        poses.Add(pose);
        indices.Add(index);
        found = true;
    }
    return found;
}

bool SearchManager(FbxManager& manager, FbxNode* node, PoseTest test, FbxArray<FbxPose*>& poses,
                   FbxArray<int>& indices) {
    bool found = false;
    for (int i = 0; i < manager.GetDocumentCount(); ++i) {
        FbxDocument* document = manager.GetDocument(i);
        if (!document->Is<FbxScene>()) continue;
        // The |= does not short-circuit: scenes after the first hit are searched too, and their
        // poses are appended as well.
        found |= SearchScene(static_cast<FbxScene*>(document), node, test, poses, indices);
    }
    return found;
}

}  // namespace

// Prefixes are cut from both sides before comparing. The lowest index wins, whichever component
// matched: an item 1 that fits by current name goes before an item 3 that fits by initial name.
int FbxPose::Find(const FbxNameHandler& name, unsigned char compareWhat) const {
    using Utils = FbxRenamingStrategyUtils;
    const FbxString initialName = Utils::NoPrefixName(name.GetInitialName());
    const FbxString currentName = Utils::NoPrefixName(name.GetCurrentName());
    for (int i = 0; i < GetCount(); ++i) {
        const FbxNode* node = GetNode(i);
        if (!node) continue;
        if ((compareWhat & eInitialName) && Utils::NoPrefixName(node->GetInitialName()) == initialName)
            return i;
        // The two bits are tested on their own, so 3 accepts a match of either name, and 0 accepts
        // nothing and gives -1. Initial names are compared with initial names only, and current
        // with current.
        if ((compareWhat & eCurrentName) && Utils::NoPrefixName(node->GetName()) == currentName) return i;
    }
    return -1;
}

bool FbxPose::GetPosesContaining(FbxScene* scene, FbxNode* node, FbxArray<FbxPose*>& poses,
                                 FbxArray<int>& indices) {
    return SearchScene(scene, node, nullptr, poses, indices);
}

bool FbxPose::GetPosesContaining(FbxManager& manager, FbxNode* node, FbxArray<FbxPose*>& poses,
                                 FbxArray<int>& indices) {
    return SearchManager(manager, node, nullptr, poses, indices);
}

bool FbxPose::GetBindPoseContaining(FbxScene* scene, FbxNode* node, FbxArray<FbxPose*>& poses,
                                    FbxArray<int>& indices) {
    return SearchScene(scene, node, &FbxPose::IsBindPose, poses, indices);
}

bool FbxPose::GetBindPoseContaining(FbxManager& manager, FbxNode* node, FbxArray<FbxPose*>& poses,
                                    FbxArray<int>& indices) {
    return SearchManager(manager, node, &FbxPose::IsBindPose, poses, indices);
}

bool FbxPose::GetRestPoseContaining(FbxScene* scene, FbxNode* node, FbxArray<FbxPose*>& poses,
                                    FbxArray<int>& indices) {
    return SearchScene(scene, node, &FbxPose::IsRestPose, poses, indices);
}

bool FbxPose::GetRestPoseContaining(FbxManager& manager, FbxNode* node, FbxArray<FbxPose*>& poses,
                                    FbxArray<int>& indices) {
    return SearchManager(manager, node, &FbxPose::IsRestPose, poses, indices);
}

}  // namespace fbxsdk
