/*
 * Keeps three records of a character's nodes in step: the link in mLinks, the sources of the
 * link's property, and the note that each node has of the characters linking to it. Changes start
 * either at SetCharacterLink, which updates the property, or at a connection, which reaches the
 * link through ConnectNotify. PointAt does the change of node for both. Connecting a plug or
 * another character to the root property makes it the input.
 */
#include "fbxsdk/rigging/fbxcharacter.h"

#include <array>

#include "fbxsdk/base/fbxstringlist.h"
#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"

namespace fbxsdk {

namespace {

// One row for each node id, in the order of the ids, with the tag kFirstTag + id. GetLinkProperty
// counts on that order, and FollowLinkProperty and LeaveLink get the id back from the tag.
constexpr auto kLinkReferences = [] {
    constexpr const char* kNames[] = {
#define FBX_CHARACTER_NODE(name, group, index, version) #name "Link",
#include "fbxsdk/rigging/fbxcharacternodes.inc"
#undef FBX_CHARACTER_NODE
    };
    std::array<FbxReferenceRow, FbxCharacter::eNodeIdCount> rows{};
    for (int id = 0; id < FbxCharacter::eNodeIdCount; ++id)
        rows[id] = {kNames[id], FbxCharacter::kFirstTag + id};
    return rows;
}();

// In place: links also change while nodes end, which must not need memory.
void PointAt(FbxCharacter& character, int id, FbxCharacterLink& link, FbxNode* node) {
    // The old node drops its note before the new one gets its own, so pointing at the same node
    // again ends with the note in place.
    if (link.mNode) link.mNode->RemoveCharacterLink(&character, FbxNode::eCharacterLink, id, 0);
    link.mNode = node;
    if (node) node->AddCharacterLink(&character, FbxNode::eCharacterLink, id, 0);
}

}  // namespace

// ---- Life

void FbxCharacter::Construct(const FbxObject* from) {
    FbxConstraint::Construct(from);
    // Behind the class's own properties: each character has these for itself.
    mFirstLinkProperty = FbxAddReferences(*this, kLinkReferences);
}

void FbxCharacter::Destruct(bool recursive) {
    // Comes before the base class's part, so that no linked node still knows this character when
    // its connections go.
    ReleaseNodes();
    FbxConstraint::Destruct(recursive);
}

void FbxCharacter::Reset() {
    SetInitialName("");
    for (int id = 0; id < eNodeIdCount; ++id)
        GetLinkProperty(static_cast<ENodeId>(id)).DisconnectAllSrc();
    ReleaseNodes();
}

void FbxCharacter::ReleaseNodes() {
    // The entries stay in the map and are only emptied, because pointers from GetCharacterLinkPtr
    // must hold as long as the character.
    for (auto& [id, link] : mLinks) {
        if (link.mNode) link.mNode->RemoveCharacterLink(this, FbxNode::eCharacterLink, id, 0);
        link.ResetValues();
    }
    mControlSet.Reset();
}

void FbxCharacter::ForgetNode(const FbxNode::LinkToCharacter& link) {
    if (link.mType != FbxNode::eCharacterLink) {
        // Links of other types belong to the control set. In both cases the ending node isn't
        // called back, and a character link keeps its offsets and names.
        mControlSet.Forget(link.mType, link.mIndex, link.mSubIndex);
    } else if (const auto found = mLinks.find(link.mIndex); found != mLinks.end()) {
        found->second.mNode = nullptr;
    }
}

FbxStringList FbxCharacter::GetTypeFlags() const {
    return {"Character"};
}

// ---- Links

FbxProperty FbxCharacter::GetLinkProperty(ENodeId id) const {
    const FbxPropertyHandle& first = mFirstLinkProperty.GetHandle();
    // Found by arithmetic: the link properties were added in one go, so their handles follow the
    // first in the order of the ids. The id must be in range, which isn't checked here.
    return FbxProperty(FbxPropertyHandle(first.GetPage(), first.GetId() + id));
}

FbxCharacterLink* FbxCharacter::GetCharacterLinkPtr(ENodeId id) {
    if (!IsNodeId(id)) return nullptr;
    const auto [link, isNew] = mLinks.try_emplace(id);
    if (isNew) link->second.mLinkProperty = GetLinkProperty(id);
    return &link->second;
}

bool FbxCharacter::GetCharacterLink(ENodeId id, FbxCharacterLink* link) const {
    const auto found = mLinks.find(id);
    if (found == mLinks.end()) return false;
    const FbxCharacterLink& stored = found->second;
    // An entry can exist just because GetCharacterLinkPtr was asked for it; without node and
    // template name it doesn't count as a link.
    if (!stored.mNode && stored.mTemplateName.IsEmpty()) return false;
    if (link) *link = stored;
    return true;
}

bool FbxCharacter::SetCharacterLink(ENodeId id, const FbxCharacterLink& link, bool updateProperty) {
    FbxCharacterLink* stored = GetCharacterLinkPtr(id);
    if (!stored) return false;
    FbxNode* node = link.mNode;
    // Must come before the values are copied, as the copy overwrites mNode and the old node could
    // no longer be told. It also settles the disconnection below: when A gives way to B, the link
    // already names B, so LeaveLink ignores A.
    PointAt(*this, id, *stored, node);
    *stored = link;
    if (!updateProperty || !stored->mLinkProperty.IsValid()) return true;
    // Both changes come back here through ConnectNotify.
    stored->mLinkProperty.DisconnectAllSrcObject();
    stored->mLinkProperty.ConnectSrcObject(node);
    return true;
}

bool FbxCharacter::ConnectNotify(const FbxConnectEvent& event) {
    const FbxConnectEvent::EType type = event.GetType();
    const FbxProperty& source = event.GetSrc();
    const FbxProperty& destination = event.GetDst();
    FbxObject* object = source.IsRoot() ? source.GetFbxObject() : nullptr;
    // Handled before the direction is looked at, so a link is also left when the event comes from
    // another side than eConnectSrc.
    if (type == FbxConnectEvent::eDisconnected && object && destination.GetFbxObject() == this)
        LeaveLink(destination, *object);
    if (event.GetDirection() != FbxConnectEvent::eConnectSrc) return FbxConstraint::ConnectNotify(event);

    if (destination == RootProperty) {
        // Refuses a source that is already connected to this character.
        if (type == FbxConnectEvent::eConnectRequest && source.IsConnectedDstObject(this)) return false;
        if (type == FbxConnectEvent::eConnected && object && object->Is<FbxControlSetPlug>()) {
            mControlSet.FromPlug(static_cast<const FbxControlSetPlug&>(*object));
            SetInput(ePlugInput, object);
        } else if (type == FbxConnectEvent::eConnected && object && object->Is<FbxCharacter>()) {
            SetInput(eCharacterInput, object);
        }
    } else if (type == FbxConnectEvent::eConnected && object && object->Is<FbxNode>() &&
               destination.GetFbxObject() == this) {
        FollowLinkProperty(destination, static_cast<FbxNode*>(object));
    }
    return FbxConstraint::ConnectNotify(event);
}

void FbxCharacter::FollowLinkProperty(const FbxProperty& property, FbxNode* node) {
    // A property that isn't a link's gives a number outside the node ids and is ignored.
    const auto id = static_cast<ENodeId>(property.GetHandle().GetUserTag() - kFirstTag);
    if (!IsNodeId(id)) return;
    PointAt(*this, id, *GetCharacterLinkPtr(id), node);
}

void FbxCharacter::LeaveLink(const FbxProperty& property, const FbxObject& object) {
    // It has released all nodes, and no other may get to know it.
    if (IsBeingDestroyed()) return;
    const auto link = mLinks.find(property.GetHandle().GetUserTag() - kFirstTag);
    // Only the loss of the link's current node matters. With no node left on the property, the
    // null found below empties the link.
    if (link == mLinks.end() || (link->second.mNode && link->second.mNode != &object)) return;
    FollowLinkProperty(property, property.GetSrcObject<FbxNode>());
}

// ---- Input

void FbxCharacter::SetInput(EInputType type, FbxObject* object) {
    // SourceObject names the input in use, and Character or ControlSet is set with it. Changing to
    // a plug leaves Character as it was, which is why GetInputType goes by the class of
    // SourceObject's object alone.
    if (!object) return;
    if (type == eCharacterInput && object->Is<FbxCharacter>()) {
        SourceObject.Set(object);
        Character.Set(object);
    } else if (type == ePlugInput && object->Is<FbxControlSetPlug>()) {
        SourceObject.Set(object);
        ControlSet.Set(object);
    }
}

FbxCharacter::EInputType FbxCharacter::GetInputType() const {
    const FbxObject* object = GetInputObject();
    if (object && object->Is<FbxCharacter>()) return eCharacterInput;
    if (object && object->Is<FbxControlSetPlug>()) return ePlugInput;
    return eNoInput;
}

}  // namespace fbxsdk
