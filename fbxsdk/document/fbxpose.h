// A pose: one matrix each for a set of nodes, as they stood when a skin was bound to them, or at rest. The
// pose owns its items, not the nodes; a node that ends leaves its poses. No node stands twice in a pose. One
// thread at a time.
#pragma once

#include <cstdint>
#include <memory>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxmatrix.h"
#include "fbxsdk/base/fbxshiftvector.h"
#include "fbxsdk/objects/fbxnamehandler.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

class FbxUserNotification;

struct FbxPoseInfo {
    FbxMatrix mMatrix;
    // Relative to the parent, or else global.
    bool mMatrixIsLocal = false;
    FbxWeakPtr<FbxNode> mNode;
    // The node's unique id, which, unlike its address, is never another node's.
    std::uint64_t mNodeId = 0;
    // Grows from item to item: finds an item's place in its pose.
    std::uint64_t mOrder = 0;
};

class FbxPose : public FbxObject {
    FBX_OBJECT(FbxPose, FbxObject);

public:
    // What a search by name compares.
    enum ENameComponent : unsigned char { eInitialName = 1, eCurrentName = 2, eAllNameComponents = 3 };

    // The sources of this property are the nodes of the items, in their order.
    FbxPropertyT<FbxObject*> Nodes;

    void SetIsBindPose(bool isBindPose);
    bool IsBindPose() const;
    bool IsRestPose() const;

    int GetCount() const;
    // The index of the node's item. One that is there keeps its matrix. -1 for null, and, without
    // multipleBindPose, when this or another bind pose holds the node with another matrix.
    // Files keep `local` for rest poses alone: give bind poses global matrices.
    int Add(FbxNode* node, const FbxMatrix& matrix, bool local = false, bool multipleBindPose = true);
    void Remove(int index);

    // For an index out of range: null, the identity, false, an empty name.
    FbxNode* GetNode(int index) const;
    const FbxMatrix& GetMatrix(int index) const;
    bool SetMatrix(int index, const FbxMatrix& matrix);
    bool IsLocalMatrix(int index) const;
    FbxNameHandler GetNodeName(int index) const;

    // The index of the item, or -1.
    int Find(const FbxNode* node) const;
    int Find(const FbxNameHandler& name, unsigned char compareWhat = eAllNameComponents) const;

    // Append the poses that hold the node and the node's index in each; true when there is one.
    static bool GetPosesContaining(FbxScene* scene, FbxNode* node, FbxArray<FbxPose*>& poses,
                                   FbxArray<int>& indices);
    static bool GetPosesContaining(FbxManager& manager, FbxNode* node, FbxArray<FbxPose*>& poses,
                                   FbxArray<int>& indices);
    static bool GetBindPoseContaining(FbxScene* scene, FbxNode* node, FbxArray<FbxPose*>& poses,
                                      FbxArray<int>& indices);
    static bool GetBindPoseContaining(FbxManager& manager, FbxNode* node, FbxArray<FbxPose*>& poses,
                                      FbxArray<int>& indices);
    static bool GetRestPoseContaining(FbxScene* scene, FbxNode* node, FbxArray<FbxPose*>& poses,
                                      FbxArray<int>& indices);
    static bool GetRestPoseContaining(FbxManager& manager, FbxNode* node, FbxArray<FbxPose*>& poses,
                                      FbxArray<int>& indices);

    // ---- Whether a bind pose holds the nodes between those in it and the root, and the links of their skins
    // with all that is above them, and agrees with the clusters: fbxpose_validate.cpp

    // Stops at the first problem, which the status tells.
    bool IsValidBindPose(FbxNode* root, double tolerance, FbxStatus* status = nullptr) const;
    // Appends the nodes of every problem.
    bool IsValidBindPoseVerbose(FbxNode* root, FbxArray<FbxNode*>& missingAncestors,
                                FbxArray<FbxNode*>& missingDeformers,
                                FbxArray<FbxNode*>& missingDeformersAncestors,
                                FbxArray<FbxNode*>& wrongMatrices, double tolerance,
                                FbxStatus* status = nullptr) const;
    // Tells the notification about them by name.
    bool IsValidBindPoseVerbose(FbxNode* root, FbxUserNotification* notification, double tolerance,
                                FbxStatus* status = nullptr) const;

    const char* GetTypeName() const override;
    FbxObject& Copy(const FbxObject& other) override;

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;

private:
    using Item = std::unique_ptr<FbxPoseInfo, FbxDeleter<FbxPoseInfo>>;

    bool HasIndex(int index) const;
    FbxPoseInfo* FindItem(const FbxNode* node) const;
    void AppendItem(FbxNode* node, const FbxMatrix& matrix, bool local);
    // Whether another bind pose of the manager's scenes holds the node with another matrix.
    bool IsBoundOtherwise(FbxNode* node, const FbxMatrix& matrix) const;
    // Gives the items of a copied pose their nodes, which are those of the "Nodes" property.
    void Relink() const;

    bool mIsBindPose = false;
    mutable bool mRelink = false;
    FbxShiftVector<Item> mItems;
    // By the id of the node.
    mutable FbxHeapHashMap<std::uint64_t, FbxPoseInfo*> mItemOfNode;
    std::uint64_t mNextOrder = 0;
};

}  // namespace fbxsdk
