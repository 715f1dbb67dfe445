/*
 * Keeps a list of matrices, one for each node added, and finds them by index or by node. Each
 * entry is recorded in three places: the ordered list that owns it, a map from node ID to item,
 * and a connection in the Nodes property. AppendItem and Remove change all three together. After a
 * copy the connections may lead to other nodes, so the lookups by index and by node call Relink
 * first, which brings the node pointers and the map back in line with the connections.
 */
#include "fbxsdk/document/fbxpose.h"

#include <algorithm>

#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxPose::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    mIsBindPose = false;
    mRelink = false;
}

void FbxPose::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    // The connections are marked as not savable.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxPose::Nodes>, "Nodes", &FbxReferenceObjectDT, {}, FbxPropertyFlags::eNotSavable},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxPose::Destruct(bool recursive) {
    // The map holds plain pointers to the items, so it is emptied before the list frees them.
    mItemOfNode.clear();
    mItems.clear();
    FbxObject::Destruct(recursive);
}

const char* FbxPose::GetTypeName() const {
    return mIsBindPose ? "BindPose" : "RestPose";
}

FbxObject& FbxPose::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    const FbxPose& source = static_cast<const FbxPose&>(other);
    mIsBindPose = source.mIsBindPose;
    const int count = source.GetCount();
    for (int i = 0; i < count; ++i) {
        Add(source.GetNode(i), source.GetMatrix(i), source.IsLocalMatrix(i));
    }
    // A clone of a whole scene may still connect other nodes in place of the originals.
    mRelink = true;
    return *this;
}

void FbxPose::Relink() const {
    if (!mRelink) return;
    mRelink = false;
    mItemOfNode.clear();
    int index = 0;
    for (const Item& item : mItems) {
        // Items and connections are matched by position: the third item takes the third connected
        // node. This works only while both are kept in the same order.
        FbxNode* node = Nodes.GetSrcObject<FbxNode>(index++);
        item->mNode = node;
        // An item without a node stays in the list with its matrix, so the indexes don't shift,
        // but it can't be found by node.
        if (!node) continue;
        item->mNodeId = node->GetUniqueID();
        // If two connections lead to the same node, the first item keeps the entry.
        mItemOfNode.try_emplace(item->mNodeId, item.get());
    }
}

void FbxPose::SetIsBindPose(bool isBindPose) {
    mIsBindPose = isBindPose;
}
bool FbxPose::IsBindPose() const {
    return mIsBindPose;
}
bool FbxPose::IsRestPose() const {
    return !mIsBindPose;
}

// ---- Items

int FbxPose::GetCount() const {
    // No relinking is needed here, since it changes the nodes of items and not their number.
    return int(mItems.size());
}

bool FbxPose::HasIndex(int index) const {
    Relink();
    return index >= 0 && index < GetCount();
}

FbxPoseInfo* FbxPose::FindItem(const FbxNode* node) const {
    Relink();
    const auto found = node ? mItemOfNode.find(node->GetUniqueID()) : mItemOfNode.end();
    return found == mItemOfNode.end() ? nullptr : found->second;
}

int FbxPose::Find(const FbxNode* node) const {
    const FbxPoseInfo* item = FindItem(node);
    if (!item) return -1;
    // Orders rise along the list, because items are appended with a growing number and removal
    // keeps the sequence, so a binary search finds the index. After removing index 1 from the
    // orders 0, 1, 2, 3, the list is 0, 2, 3 and the item with order 3 is found at index 2.
    const auto isBefore = [](const Item& other, std::uint64_t order) { return other->mOrder < order; };
    return int(std::lower_bound(mItems.begin(), mItems.end(), item->mOrder, isBefore) - mItems.begin());
}

int FbxPose::Add(FbxNode* node, const FbxMatrix& matrix, bool local, bool multipleBindPose) {
    // Unless multiple bind poses are allowed, a bind pose refuses a node that another bind pose
    // holds with a different matrix.
    if (!node || (!multipleBindPose && mIsBindPose && IsBoundOtherwise(node, matrix))) return -1;
    if (const FbxPoseInfo* item = FindItem(node)) {
        // A node that is already here is never added twice, and its stored matrix stays. The
        // caller gets the existing index, or -1 when the matrices differ and multiple bind poses
        // aren't allowed.
        return multipleBindPose || item->mMatrix == matrix ? Find(node) : -1;
    }
    AppendItem(node, matrix, local);
    return GetCount() - 1;
}

// The caller has to make sure that the node isn't null and isn't in the pose yet.
void FbxPose::AppendItem(FbxNode* node, const FbxMatrix& matrix, bool local) {
    Item item(FbxNew<FbxPoseInfo>());
    item->mMatrix = matrix;
    item->mMatrixIsLocal = local;
    item->mNode = node;
    item->mNodeId = node->GetUniqueID();
    item->mOrder = mNextOrder++;
    Nodes.ConnectSrcObject(node);
    // The plain pointer is taken before the next line moves the item away and leaves it empty. It
    // stays valid when the list grows, because the item itself doesn't move.
    mItemOfNode[item->mNodeId] = item.get();
    mItems.push_back(std::move(item));
}

bool FbxPose::IsBoundOtherwise(FbxNode* node, const FbxMatrix& matrix) const {
    FbxArray<FbxPose*> poses;
    FbxArray<int> indices;
    GetBindPoseContaining(*GetFbxManager(), node, poses, indices);
    for (int i = 0; i < poses.GetCount(); ++i) {
        // The two arrays run in parallel: indices[i] is the node's place in poses[i]. This pose is
        // passed over, since Add compares its own entry itself.
        if (poses[i] != this && poses[i]->GetMatrix(indices[i]) != matrix) return true;
    }
    return false;
}

void FbxPose::Remove(int index) {
    if (!HasIndex(index)) return;
    // Taken out of the list first, so that its ID and node can still be read after the erase.
    // Items behind it move down by one index.
    const Item item = std::move(mItems[std::size_t(index)]);
    mItems.erase(&mItems[std::size_t(index)]);
    mItemOfNode.erase(item->mNodeId);
    // A node that is being destroyed disconnects itself.
    if (item->mNode) Nodes.DisconnectSrcObject(item->mNode);
}

FbxNode* FbxPose::GetNode(int index) const {
    // Null means either a bad index or an item whose node is gone; GetCount tells the two apart.
    return HasIndex(index) ? mItems[std::size_t(index)]->mNode.Get() : nullptr;
}

const FbxMatrix& FbxPose::GetMatrix(int index) const {
    // Static, because the method returns a reference that has to outlive the call when the index
    // is bad.
    static const FbxMatrix identity;
    return HasIndex(index) ? mItems[std::size_t(index)]->mMatrix : identity;
}

bool FbxPose::SetMatrix(int index, const FbxMatrix& matrix) {
    if (!HasIndex(index)) return false;
    // Only the matrix changes: the local flag stays, and the comparison with other bind poses that
    // Add can make isn't done here.
    mItems[std::size_t(index)]->mMatrix = matrix;
    return true;
}

bool FbxPose::IsLocalMatrix(int index) const {
    return HasIndex(index) && mItems[std::size_t(index)]->mMatrixIsLocal;
}

FbxNameHandler FbxPose::GetNodeName(int index) const {
    FbxNameHandler name;
    // Built from the node on each call, so it follows a renamed node; without a node the name
    // handler stays as it was constructed.
    if (const FbxNode* node = GetNode(index)) {
        name.SetInitialName(node->GetInitialName());
        name.SetCurrentName(node->GetName());
        name.SetNameSpace(node->GetNameSpaceOnly());
    }
    return name;
}

}  // namespace fbxsdk
