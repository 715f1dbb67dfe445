/*
 * Keeps a pose in a private scene and reads offsets and positions out of it. Construct makes the
 * scene with one character in it. The readers go from the scene to its first character, on to the
 * link of an id and then to the link's node, and return null or false where a step is missing.
 * Ending the scene goes through DestroyPoseScene, which the destructor step, Copy and the
 * replacing Clone share.
 */
#include "fbxsdk/rigging/fbxcharacterpose.h"

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/rigging/fbxcharacter.h"

namespace fbxsdk {

namespace {

constexpr const char* kCharacterName = "PoseCharacter";

// Null can mean that there is no scene or character, that the character has no such link, or that
// the link has no node.
FbxNode* FindNode(const FbxCharacterPose& pose, FbxCharacterNodes::ENodeId id) {
    const FbxCharacter* character = pose.GetCharacter();
    FbxCharacterLink link;
    return character && character->GetCharacterLink(id, &link) ? link.mNode : nullptr;
}

}  // namespace

void FbxCharacterPose::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    mPoseScene = FbxScene::Create(GetFbxManager(), "");
    if (mPoseScene) mPoseScene->CreateCharacter(kCharacterName);
}

void FbxCharacterPose::Destruct(bool recursive) {
    // Done first, while the pose is still whole, because the scene belongs to the pose alone.
    DestroyPoseScene();
    FbxObject::Destruct(recursive);
}

void FbxCharacterPose::DestroyPoseScene() {
    FbxScene* scene = mPoseScene;
    // The member is emptied before the scene ends, so whatever runs during Destroy sees a pose
    // without a scene and not one that is half gone.
    mPoseScene = nullptr;
    if (!scene) return;
    // Where many objects end at once, without their connections, this scene still ends like any other.
    const bool wipes = GetWipeMode();
    SetWipeMode(false);
    // The mode isn't the pose's own, so the guard puts the former value back on every way out,
    // also by an exception.
    const FbxScopeGuard restore([wipes] { SetWipeMode(wipes); });
    scene->Destroy();
}

void FbxCharacterPose::Reset() {
    if (!mPoseScene) return;
    mPoseScene->Clear();
    // Clear takes the character along with the nodes, and GetCharacter needs one at index 0.
    mPoseScene->CreateCharacter(kCharacterName);
}

FbxScene* FbxCharacterPose::GetPoseScene() const {
    return mPoseScene;
}

FbxNode* FbxCharacterPose::GetRootNode() const {
    return mPoseScene ? mPoseScene->GetRootNode() : nullptr;
}

FbxCharacter* FbxCharacterPose::GetCharacter() const {
    return mPoseScene ? mPoseScene->GetCharacter(0) : nullptr;
}

bool FbxCharacterPose::GetOffset(FbxCharacterNodes::ENodeId id, FbxAMatrix& offset) const {
    const FbxCharacter* character = GetCharacter();
    FbxCharacterLink link;
    if (!character || !character->GetCharacterLink(id, &link)) return false;
    // Built from the link alone, so this succeeds for a link without a node, where the two
    // position readers fail.
    offset.SetTRS(link.mTranslationOffset, link.mRotationOffset, link.mScalingOffset);
    return true;
}

bool FbxCharacterPose::GetLocalPosition(FbxCharacterNodes::ENodeId id, FbxVector4& translation,
                                        FbxVector4& rotation, FbxVector4& scaling) const {
    FbxNode* node = FindNode(*this, id);
    if (!node) return false;
    translation = node->EvaluateLocalTranslation();
    rotation = node->EvaluateLocalRotation();
    scaling = node->EvaluateLocalScaling();
    return true;
}

bool FbxCharacterPose::GetGlobalPosition(FbxCharacterNodes::ENodeId id, FbxAMatrix& position) const {
    FbxNode* node = FindNode(*this, id);
    if (!node) return false;
    position = node->EvaluateGlobalTransform();
    return true;
}

// ---- Copies

FbxObject& FbxCharacterPose::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    // Reached only for a source that can be copied; a refused one leaves the pose its scene.
    DestroyPoseScene();
    return *this;
}

void FbxCharacterPose::Clone(const FbxScene* scene, ECloneType type, FbxObject* container, void* set) {
    // The clone first: the scene may be the pose's own.
    FbxObject* clone = scene ? scene->Clone(type, container, set) : nullptr;
    DestroyPoseScene();
    // The old scene is gone by now, so a null argument or a failed clone leaves the pose without
    // one.
    if (clone && clone->Is<FbxScene>()) mPoseScene = static_cast<FbxScene*>(clone);
}

}  // namespace fbxsdk
