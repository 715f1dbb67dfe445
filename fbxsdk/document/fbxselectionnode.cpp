#include "fbxsdk/document/fbxselectionnode.h"

#include "fbxsdk/document/fbxselectionset.h"
#include "fbxsdk/objects/fbxconnectevent.h"

namespace fbxsdk {

namespace {

// A search by class may need memory for its criteria, which a node that ends can't count on.
FbxSelectionSet* FindSet(const FbxSelectionNode& node) {
    for (int i = 0, count = node.GetDstObjectCount(); i < count; ++i) {
        FbxObject* object = node.GetDstObject(i);
        if (object->Is<FbxSelectionSet>()) return static_cast<FbxSelectionSet*>(object);
    }
    return nullptr;
}

}  // namespace

bool FbxSelectionNode::SetSelectionObject(FbxObject* object) {
    if (GetSrcObjectCount() > 0) RootProperty.DisconnectAllSrcObject();
    return ConnectSrcObject(object);
}

FbxObject* FbxSelectionNode::GetSelectionObject() const {
    return GetSrcObject();
}

bool FbxSelectionNode::IsValid() const {
    return GetSrcObjectCount() > 0;
}

FbxObject& FbxSelectionNode::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    const auto& node = static_cast<const FbxSelectionNode&>(other);
    mIsTheNodeInSet = node.mIsTheNodeInSet;
    mVertexIndexArray = node.mVertexIndexArray;
    mEdgeIndexArray = node.mEdgeIndexArray;
    mPolygonIndexArray = node.mPolygonIndexArray;
    return *this;
}

bool FbxSelectionNode::ConnectNotify(const FbxConnectEvent& event) {
    // The object took itself away: it is being destroyed, or no longer wants to be selected.
    if (event.GetType() == FbxConnectEvent::eDisconnected &&
        event.GetDirection() == FbxConnectEvent::eConnectDst && event.GetDst() == RootProperty) {
        if (FbxSelectionSet* set = FindSet(*this)) set->RemoveMember(this);
    }
    return FbxObject::ConnectNotify(event);
}

}  // namespace fbxsdk
