#include "fbxsdk/nodes/fbxnode.h"

#include <cstring>

#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"
#include "fbxsdk/nodes/fbxnodewalk.h"

namespace fbxsdk {

void FbxNode::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    if (from) return;
    Reset();
    if (Visibility.IsValid()) Visibility.Set(1.0);
}

void FbxNode::Destruct(bool recursive) {
    // Each pose that holds the node lists it under one of its own properties; leaving it drops that
    // connection.
    for (int i = RootProperty.GetDstPropertyCount() - 1; i >= 0; --i) {
        FbxObject* owner = RootProperty.GetDstProperty(i).GetFbxObject();
        if (!owner || !owner->Is<FbxPose>()) continue;
        FbxPose* pose = static_cast<FbxPose*>(owner);
        pose->Remove(pose->Find(this));
    }
    for (FbxString* name : mChildNames) {
        FbxDelete(name);
    }
    mChildNames.Clear();
    FbxObject::Destruct(recursive);
}

bool FbxNode::PropertyNotify(EPropertyNotifyType type, FbxProperty& property) {
    if (type == ePropertySet) {
        const FbxScene* scene = GetScene();
        FbxAnimEvaluator* evaluator = scene ? scene->GetAnimationEvaluator() : nullptr;
        if (evaluator) evaluator->Flush(this);
    }
    return FbxObject::PropertyNotify(type, property);
}

void FbxNode::Reset() {
    mPivots.Reset();
}

// ---- Hierarchy

FbxNode* FbxNode::GetParent() {
    return GetDstObject<FbxNode>();
}

const FbxNode* FbxNode::GetParent() const {
    return GetDstObject<FbxNode>();
}

bool FbxIsSelfOrAncestor(const FbxNode* ancestor, const FbxNode* node) {
    // The mark moves up in ever longer steps: on a circle above the node the walk comes back to it.
    const FbxNode* mark = nullptr;
    std::size_t steps = 0;
    std::size_t nextMark = 1;
    for (; node && node != mark; node = node->GetParent()) {
        if (node == ancestor) return true;
        if (++steps == nextMark) {
            mark = node;
            nextMark *= 2;
        }
    }
    return false;
}

bool FbxNode::AddChild(FbxNode* node) {
    if (!node || node == this) return false;
    if (node->GetChildCount() > 0 && FbxIsSelfOrAncestor(node, this)) return false;
    if (FbxNode* parent = node->GetParent()) parent->DisconnectSrcObject(node);
    return ConnectSrcObject(node);
}

FbxNode* FbxNode::RemoveChild(FbxNode* node) {
    if (node) DisconnectSrcObject(node);
    return node;
}

int FbxNode::GetChildCount(bool recursive) const {
    if (!recursive) return GetSrcObjectCount<FbxNode>();
    int count = -1;  // the walk starts with this node
    FbxWalkNodes(const_cast<FbxNode*>(this), [&count](const FbxNode&) {
        ++count;
        return true;
    });
    return count;
}

FbxNode* FbxNode::GetChild(int index) {
    return GetSrcObject<FbxNode>(index);
}

const FbxNode* FbxNode::GetChild(int index) const {
    return GetSrcObject<FbxNode>(index);
}

FbxNode* FbxNode::FindChild(const char* name, bool recursive, bool initial) {
    if (!name) return nullptr;
    const auto matches = [name, initial](const FbxNode& node) {
        return std::strcmp(initial ? node.GetInitialName() : node.GetName(), name) == 0;
    };
    if (!recursive) {
        for (int i = 0, count = GetChildCount(); i < count; ++i) {
            FbxNode* child = GetChild(i);
            if (child && matches(*child)) return child;
        }
        return nullptr;
    }
    FbxNode* found = nullptr;
    FbxWalkNodes(this, [&](FbxNode& node) {
        if (&node != this && matches(node)) found = &node;
        return !found;
    });
    return found;
}

void FbxNode::AddChildName(const char* name) {
    mChildNames.Add(FbxNew<FbxString>(name));
}

char* FbxNode::GetChildName(unsigned int index) const {
    return mChildNames[static_cast<int>(index)]->Buffer();
}

int FbxNode::GetChildNameCount() const {
    return mChildNames.GetCount();
}

// ---- Visibility and description

void FbxNode::SetVisibility(bool visible) {
    if (Visibility.IsValid()) Visibility.Set(visible ? 1.0 : 0.0);
}

bool FbxNode::GetVisibility() const {
    return Visibility.IsValid() && Visibility.Get() != 0.0;
}

const char* FbxNode::GetTypeName() const {
    const FbxNodeAttribute* attribute = GetNodeAttribute();
    return attribute ? attribute->GetTypeName() : "Null";
}

FbxStringList FbxNode::GetTypeFlags() const {
    if (const FbxNodeAttribute* attribute = GetNodeAttribute()) return attribute->GetTypeFlags();
    FbxStringList flags;
    flags.Add("Null");
    return flags;
}

}  // namespace fbxsdk
