// The controls that a solver offers for one character: a control node for each node of the character, and 44
// effectors with up to 14 auxiliary nodes each. Every character has one; it isn't an object of the scene, so
// files carry it as an FbxControlSetPlug: whoever edits a control set that is to be saved calls ToPlug. A
// load fills it only from a plug that is the character's input (FbxCharacter::SetInput).
//
// It owns no node. Each node that it holds knows about it, so that either may end first. One thread at a
// time.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/rigging/fbxcharacternodes.h"

namespace fbxsdk {

// The control of one node of a character.
struct FbxControlSetLink {
    bool IsEmpty() const { return !mNode && mTemplateName.IsEmpty(); }
    void Reset() { *this = FbxControlSetLink(); }

    FbxNode* mNode = nullptr;
    FbxString mTemplateName;
};

struct FbxEffector {
    enum ENodeId : int {
#define FBX_EFFECTOR_NODE(name) e##name,
#include "fbxsdk/rigging/fbxeffectornodes.inc"
#undef FBX_EFFECTOR_NODE
        eNodeIdCount
    };
    // The auxiliary nodes of an effector are numbered from 1 on.
    enum ESetId : int { eFirstSet = 1, eLastSet = 14 };

    void Reset() {
        *this = FbxEffector();
    }

    FbxNode* mNode = nullptr;
    bool mShow = true;
    bool mTActive = false;
    bool mRActive = false;
    bool mCandidateTActive = false;
    bool mCandidateRActive = false;
};

class FbxControlSet {
public:
    enum EType : int { eNode = 0, eFkIk = 1, eIkOnly = 2 };

    explicit FbxControlSet(FbxCharacter& character);
    ~FbxControlSet() { Reset(); }
    FbxControlSet(const FbxControlSet&) = delete;
    FbxControlSet& operator=(const FbxControlSet&) = delete;

    // Lets go of every node. The use of axes and the template names of controls without node stay.
    void Reset();

    FbxCharacter* GetCharacter() const { return mCharacter; }
    void SetType(EType type) { mType = type; }
    EType GetType() const { return mType; }
    void SetUseAxis(bool use) { mUseAxis = use; }
    bool GetUseAxis() const { return mUseAxis; }
    void SetLockTransform(bool lock) { mLockTransform = lock; }
    bool GetLockTransform() const { return mLockTransform; }
    void SetLock3DPick(bool lock) { mLock3DPick = lock; }
    bool GetLock3DPick() const { return mLock3DPick; }

    // Setters answer false for an id out of range, getters also when there is nothing to get; their output
    // may be null.
    bool SetControlSetLink(FbxCharacterNodes::ENodeId id, const FbxControlSetLink& link);
    bool GetControlSetLink(FbxCharacterNodes::ENodeId id, FbxControlSetLink* link = nullptr) const;
    // Without a node the flags become those of a plain effector.
    bool SetEffector(FbxEffector::ENodeId id, FbxEffector effector);
    bool GetEffector(FbxEffector::ENodeId id, FbxEffector* effector = nullptr) const;
    bool SetEffectorAux(FbxEffector::ENodeId id, FbxNode* node, FbxEffector::ESetId set);
    bool GetEffectorAux(FbxEffector::ENodeId id, FbxNode** node, FbxEffector::ESetId set) const;

    // Null for an id out of range; -1 for an unknown name. Letter case counts.
    static const char* GetEffectorNodeName(FbxEffector::ENodeId id);
    static FbxEffector::ENodeId GetEffectorNodeId(const char* name);

    // Takes over type, use of axes and nodes; all else is reset.
    void FromPlug(const FbxControlSetPlug& plug);
    // Stores the same in the plug. The nodes of an effector close up there: auxiliary node 3 alone comes back
    // as 1, or as the effector's own when it has none.
    void ToPlug(FbxControlSetPlug& plug) const;

private:
    friend class FbxCharacter;
    static constexpr int kSetCount = FbxEffector::eLastSet;

    void SetDefaultFlags();
    // Puts the node into its place, and the links that the former and the new node keep of it.
    void Bind(FbxNode*& place, FbxNode* node, FbxNode::ECharacterLinkType type, int index, int subIndex = 0);
    // The node ends: the place that its link names is empty from now on.
    void Forget(FbxNode::ECharacterLinkType type, int index, int subIndex);

    FbxCharacter* mCharacter;
    EType mType = eNode;
    bool mUseAxis = true;
    bool mLockTransform = false;
    bool mLock3DPick = false;
    FbxControlSetLink mLinks[FbxCharacterNodes::eNodeIdCount];
    FbxEffector mEffectors[FbxEffector::eNodeIdCount];
    // By set id less one, as in the links that nodes keep.
    FbxNode* mAuxiliaries[FbxEffector::eNodeIdCount][kSetCount] = {};
};

}  // namespace fbxsdk
