// A reference pose of a character. It lies in a scene of its own, which is no part of the document around the
// pose: a hierarchy of nodes, and one character named "PoseCharacter" whose links bind them.
//
// Files of the versions "FBX201200" and "FBX201100" keep only translation, rotation and scaling of the nodes,
// not the orientation of joints.
//
// The pose owns that scene, and holds it weakly, since the manager may end it first. One thread at a time.
#pragma once

#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxweakptr.h"
#include "fbxsdk/rigging/fbxcharacternodes.h"

namespace fbxsdk {

class FbxCharacterPose : public FbxObject {
    FBX_OBJECT(FbxCharacterPose, FbxObject);

public:
    // Null after Copy. Root node and character are null without a scene.
    FbxScene* GetPoseScene() const;
    FbxNode* GetRootNode() const;
    FbxCharacter* GetCharacter() const;

    // Leaves an empty scene with a new character.
    void Reset();

    // The offsets of a link; false when the character has no such link.
    bool GetOffset(FbxCharacterNodes::ENodeId id, FbxAMatrix& offset) const;
    // Where the linked node stands; false also when the link has no node.
    bool GetLocalPosition(FbxCharacterNodes::ENodeId id, FbxVector4& translation, FbxVector4& rotation,
                          FbxVector4& scaling) const;
    bool GetGlobalPosition(FbxCharacterNodes::ENodeId id, FbxAMatrix& position) const;

    // Leaves this pose without a scene: only a clone gets one.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(ECloneType type = eDeepClone, FbxObject* container = nullptr,
                     void* set = nullptr) const override;
    // Puts a clone of the scene, or none, in place of the pose's own.
    void Clone(const FbxScene* scene, ECloneType type = eDeepClone, FbxObject* container = nullptr,
               void* set = nullptr);

protected:
    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;

private:
    void DestroyPoseScene();

    FbxWeakPtr<FbxScene> mPoseScene;
};

}  // namespace fbxsdk
