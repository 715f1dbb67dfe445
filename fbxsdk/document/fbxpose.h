// A pose: one matrix each for a set of nodes, as they stood when a skin was bound to them, or at rest. The
// pose owns its items, not the nodes; a node that ends leaves its poses. No node stands twice in a pose. One
// thread at a time.
#pragma once

#include <unordered_map>
#include <vector>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxmatrix.h"
#include "fbxsdk/objects/fbxnamehandler.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"

namespace fbxsdk {

struct FbxPoseInfo {
    FbxMatrix mMatrix;
    // Relative to the parent, or else global.
    bool mMatrixIsLocal = false;
    FbxNode* mNode = nullptr;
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
    // The index of the node's item, new or present; -1 for null, and, without multipleBindPose, when this or
    // another bind pose holds the node with another matrix.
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

    const char* GetTypeName() const override;
    FbxObject& Copy(const FbxObject& other) override;

protected:
    void Construct(const FbxObject* from) override;
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;

private:
    // Takes the nodes of copied items from the "Nodes" property.
    void Relink() const;

    bool mIsBindPose = false;
    mutable bool mRelink = false;
    mutable std::vector<FbxPoseInfo> mItems;
    mutable std::unordered_map<const FbxNode*, int> mIndexOfNode;
};

}  // namespace fbxsdk
