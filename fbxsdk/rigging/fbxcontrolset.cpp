/*
 * Keeps a character's controls and the links that their nodes hold back to it in step. The setters
 * check the id and change a node pointer through Bind, which takes the link off the old node and
 * gives one to the new; Forget empties a place without touching the node. Reset goes through the
 * same setters. FromPlug resets before it fills the arrays, and reads connections in the order in
 * which ToPlug makes them.
 */
#include "fbxsdk/rigging/fbxcontrolset.h"

#include <cstring>
#include <iterator>

#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"

namespace fbxsdk {

namespace {

// Made from the same list as FbxEffector::ENodeId, so an id is the index of its name.
constexpr const char* kEffectorNames[] = {
#define FBX_EFFECTOR_NODE(name) #name "Effector",
#include "fbxsdk/rigging/fbxeffectornodes.inc"
#undef FBX_EFFECTOR_NODE
};
static_assert(std::size(kEffectorNames) == FbxEffector::eNodeIdCount && FbxEffector::eNodeIdCount == 44);

bool IsEffectorId(int id) {
    return id >= 0 && id < FbxEffector::eNodeIdCount;
}

bool IsSetId(int set) {
    return set >= FbxEffector::eFirstSet && set <= FbxEffector::eLastSet;
}

}  // namespace

FbxControlSet::FbxControlSet(FbxCharacter& character) : mCharacter(&character) {
    SetDefaultFlags();
}

void FbxControlSet::Reset() {
    mType = eNode;
    mLockTransform = false;
    mLock3DPick = false;
    // Places without a node are skipped, so a template name alone survives; where there is a node,
    // its template name goes with it.
    for (int id = 0; id < FbxCharacterNodes::eNodeIdCount; ++id) {
        if (mLinks[id].mNode) SetControlSetLink(static_cast<FbxCharacterNodes::ENodeId>(id), {});
    }
    for (int i = 0; i < FbxEffector::eNodeIdCount; ++i) {
        const auto id = static_cast<FbxEffector::ENodeId>(i);
        SetEffector(id, {});
        for (int set = FbxEffector::eFirstSet; set <= FbxEffector::eLastSet; ++set)
            SetEffectorAux(id, nullptr, static_cast<FbxEffector::ESetId>(set));
    }
    // Has to come last: the empty effectors set above have put all flags back to plain ones.
    SetDefaultFlags();
}

void FbxControlSet::SetDefaultFlags() {
    for (const int id : {FbxEffector::eHips, FbxEffector::eLeftAnkle, FbxEffector::eRightAnkle,
                         FbxEffector::eLeftWrist, FbxEffector::eRightWrist}) {
        // Hips get both active flags and no candidate, ankles get all four, wrists only the two
        // for T. Other effectors aren't touched here.
        const bool isWrist = id == FbxEffector::eLeftWrist || id == FbxEffector::eRightWrist;
        const bool isAnkle = id == FbxEffector::eLeftAnkle || id == FbxEffector::eRightAnkle;
        mEffectors[id].mTActive = true;
        mEffectors[id].mRActive = !isWrist;
        mEffectors[id].mCandidateTActive = isAnkle || isWrist;
        mEffectors[id].mCandidateRActive = isAnkle;
    }
}

// The old link goes before the new one comes, so giving the same node again ends with its link in
// place.
void FbxControlSet::Bind(FbxNode*& place, FbxNode* node, FbxNode::ECharacterLinkType type, int index,
                         int subIndex) {
    if (place) place->RemoveCharacterLink(mCharacter, type, index, subIndex);
    place = node;
    if (node) node->AddCharacterLink(mCharacter, type, index, subIndex);
}

// Leaves template name and flags as they are. The indices are used unchecked, so they have to be
// those that Bind gave to the node.
void FbxControlSet::Forget(FbxNode::ECharacterLinkType type, int index, int subIndex) {
    if (type == FbxNode::eControlSetLink) mLinks[index].mNode = nullptr;
    if (type == FbxNode::eControlSetEffector) mEffectors[index].mNode = nullptr;
    if (type == FbxNode::eControlSetEffectorAux) mAuxiliaries[index][subIndex] = nullptr;
}

bool FbxControlSet::SetControlSetLink(FbxCharacterNodes::ENodeId id, const FbxControlSetLink& link) {
    if (!FbxCharacterNodes::IsNodeId(id)) return false;
    // Copied first, so that a link that refers into mLinks still reads as given after Bind has
    // written there.
    const FbxControlSetLink given = link;
    Bind(mLinks[id].mNode, given.mNode, FbxNode::eControlSetLink, id);
    mLinks[id].mTemplateName = given.mTemplateName;
    return true;
}

bool FbxControlSet::GetControlSetLink(FbxCharacterNodes::ENodeId id, FbxControlSetLink* link) const {
    // A template name without a node counts as a link, so true doesn't promise a node.
    if (!FbxCharacterNodes::IsNodeId(id) || mLinks[id].IsEmpty()) return false;
    if (link) *link = mLinks[id];
    return true;
}

bool FbxControlSet::SetEffector(FbxEffector::ENodeId id, FbxEffector effector) {
    if (!IsEffectorId(id)) return false;
    Bind(mEffectors[id].mNode, effector.mNode, FbxNode::eControlSetEffector, id);
    // Replaces the flags as well; without a node even the hips lose their default ones until the
    // next Reset.
    mEffectors[id] = effector.mNode ? effector : FbxEffector();
    return true;
}

bool FbxControlSet::GetEffector(FbxEffector::ENodeId id, FbxEffector* effector) const {
    if (!IsEffectorId(id) || !mEffectors[id].mNode) return false;
    if (effector) *effector = mEffectors[id];
    return true;
}

bool FbxControlSet::SetEffectorAux(FbxEffector::ENodeId id, FbxNode* node, FbxEffector::ESetId set) {
    if (!IsEffectorId(id) || !IsSetId(set)) return false;
    // Set ids 1 to 14 become 0 to 13, in the array and in the node's link alike, so Forget can use
    // the number directly.
    Bind(mAuxiliaries[id][set - 1], node, FbxNode::eControlSetEffectorAux, id, set - 1);
    return true;
}

bool FbxControlSet::GetEffectorAux(FbxEffector::ENodeId id, FbxNode** node, FbxEffector::ESetId set) const {
    if (!IsEffectorId(id) || !IsSetId(set) || !mAuxiliaries[id][set - 1]) return false;
    if (node) *node = mAuxiliaries[id][set - 1];
    return true;
}

const char* FbxControlSet::GetEffectorNodeName(FbxEffector::ENodeId id) {
    return IsEffectorId(id) ? kEffectorNames[id] : nullptr;
}

FbxEffector::ENodeId FbxControlSet::GetEffectorNodeId(const char* name) {
    // A null name ends the loop at once, before strcmp could read it.
    for (int id = 0; name && id < FbxEffector::eNodeIdCount; ++id) {
        if (std::strcmp(kEffectorNames[id], name) == 0) return static_cast<FbxEffector::ENodeId>(id);
    }
    return static_cast<FbxEffector::ENodeId>(-1);
}

// ---- The plug

void FbxControlSet::FromPlug(const FbxControlSetPlug& plug) {
    Reset();
    mType = plug.ControlSetType.Get();
    mUseAxis = plug.UseAxis.Get();
    for (int i = 0; i < FbxControlSetPlug::kLinkCount; ++i) {
        const FbxProperty property = plug.GetLinkProperty(i);
        const auto id = static_cast<FbxCharacterNodes::ENodeId>(FbxControlSetPlug::GetIdOf(property));
        SetControlSetLink(id, {property.GetSrcObject<FbxNode>(), {}});
    }
    for (int i = 0; i < FbxEffector::eNodeIdCount; ++i) {
        const FbxProperty property = plug.GetEffectorProperty(i);
        // Passing on an empty effector here would wipe the default flags that Reset has just
        // restored.
        if (property.GetSrcObjectCount() == 0) continue;
        const auto id = static_cast<FbxEffector::ENodeId>(FbxControlSetPlug::GetIdOf(property));
        SetEffector(id, {property.GetSrcObject<FbxNode>()});
        // Source 0 was the effector's own node; set 3 takes source 3.
        for (int set = FbxEffector::eFirstSet; set <= FbxEffector::eLastSet; ++set)
            SetEffectorAux(id, property.GetSrcObject<FbxNode>(set), static_cast<FbxEffector::ESetId>(set));
    }
}

void FbxControlSet::ToPlug(FbxControlSetPlug& plug) const {
    plug.ControlSetType.Set(mType);
    plug.UseAxis.Set(mUseAxis);
    for (int i = 0; i < FbxControlSetPlug::kLinkCount; ++i) {
        FbxProperty property = plug.GetLinkProperty(i);
        property.DisconnectAllSrcObject();
        const int id = FbxControlSetPlug::GetIdOf(property);
        if (FbxCharacterNodes::IsNodeId(id)) property.ConnectSrcObject(mLinks[id].mNode);
    }
    for (int i = 0; i < FbxEffector::eNodeIdCount; ++i) {
        FbxProperty property = plug.GetEffectorProperty(i);
        // Cleared first, so that no earlier connection stands before the effector's own node,
        // which FromPlug reads as source 0.
        property.DisconnectAllSrcObject();
        const int id = FbxControlSetPlug::GetIdOf(property);
        if (!IsEffectorId(id)) continue;
        // Empty places leave no gap.
        property.ConnectSrcObject(mEffectors[id].mNode);
        for (FbxNode* node : mAuxiliaries[id])
            property.ConnectSrcObject(node);
    }
}

}  // namespace fbxsdk
