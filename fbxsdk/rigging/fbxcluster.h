// Binds control points of a geometry to one node, the link: which points with which weights, and where the
// geometry and the link stood at that moment. A cluster is a source of its skin and ends with it; the link is
// the cluster's first source node. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxmatrix.h"
#include "fbxsdk/objects/fbxpropertyt.h"
#include "fbxsdk/rigging/fbxcontrolpointweights.h"
#include "fbxsdk/rigging/fbxsubdeformer.h"

namespace fbxsdk {

class FbxCluster : public FbxSubDeformer {
    FBX_OBJECT(FbxCluster, FbxSubDeformer);

public:
    enum ELinkMode : int {
        eUnspecified = 0,  // the weights of a control point are divided by their sum
        eAdditive = 1,     // they aren't: what they lack to 1 stays with the geometry
        eTotal1 = 2        // the same; they add up to 1
    };

    // Back to a new cluster's state: no link, no control points, all matrices the identity.
    void Reset();

    void SetLinkMode(ELinkMode mode) { mLinkMode = mode; }
    ELinkMode GetLinkMode() const { return mLinkMode; }

    // Adds the node; the first one stays the link. Ignores null.
    void SetLink(FbxNode* node);
    FbxNode* GetLink() const;
    // Replaces the associate model; null takes it off.
    void SetAssociateModel(FbxNode* node);
    FbxNode* GetAssociateModel() const;
    // What old files have in place of connections: names, by which the nodes are found after reading.
    void SetLinkName(const char* name) { mLinkName = name; }
    const FbxString& GetLinkName() const { return mLinkName; }
    void SetAssociateModelName(const char* name) { mAssociateModelName = name; }
    const FbxString& GetAssociateModelName() const { return mAssociateModelName; }

    void SetUserData(const char* id, const char* data);
    const char* GetUserDataID() const { return mUserDataId.Buffer(); }
    const char* GetUserData() const { return mUserData.Buffer(); }
    // Empty unless the id is the stored one, whatever its case.
    const char* GetUserData(const char* id) const;

    // ---- Control points
    // Ignores a negative index.
    void AddControlPointIndex(int index, double weight) { mPoints.Add(index, weight); }
    int GetControlPointIndicesCount() const { return mPoints.GetCount(); }
    // Null while there are none.
    int* GetControlPointIndices() { return mPoints.mIndices.GetArray(); }
    const int* GetControlPointIndices() const { return mPoints.mIndices.GetArray(); }
    double* GetControlPointWeights() { return mPoints.mWeights.GetArray(); }
    const double* GetControlPointWeights() const { return mPoints.mWeights.GetArray(); }
    // Exactly so many of both, new ones zero; a negative count changes nothing.
    void SetControlPointIWCount(int count) { mPoints.SetCount(count); }
    // Both, and what the list knows of points that are gone.
    FbxControlPointWeights& GetWeightList() { return mPoints; }
    const FbxControlPointWeights& GetWeightList() const { return mPoints; }

    // ---- Global matrices at the time of binding. All 16 values are kept, and an FbxMatrix gets them; an
    // FbxAMatrix gets translation, rotation and scaling, without the shear of a joint below an unevenly
    // scaled node.
    // Of the geometry's node.
    void SetTransformMatrix(const FbxAMatrix& matrix) { mTransform = matrix; }
    void SetTransformMatrix(const FbxMatrix& matrix) { mTransform = matrix; }
    FbxAMatrix& GetTransformMatrix(FbxAMatrix& matrix) const;
    FbxMatrix& GetTransformMatrix(FbxMatrix& matrix) const { return matrix = mTransform; }
    // Of the link.
    void SetTransformLinkMatrix(const FbxAMatrix& matrix) { mTransformLink = matrix; }
    void SetTransformLinkMatrix(const FbxMatrix& matrix) { mTransformLink = matrix; }
    FbxAMatrix& GetTransformLinkMatrix(FbxAMatrix& matrix) const;
    FbxMatrix& GetTransformLinkMatrix(FbxMatrix& matrix) const { return matrix = mTransformLink; }
    // Whether the link was scaled flat: its matrix has no inverse, and nothing is relative to it.
    bool IsLinkFlat() const;
    // Of the associate model.
    void SetTransformAssociateModelMatrix(const FbxAMatrix& matrix) { mTransformAssociateModel = matrix; }
    void SetTransformAssociateModelMatrix(const FbxMatrix& matrix) { mTransformAssociateModel = matrix; }
    FbxAMatrix& GetTransformAssociateModelMatrix(FbxAMatrix& matrix) const;
    FbxMatrix& GetTransformAssociateModelMatrix(FbxMatrix& matrix) const {
        return matrix = mTransformAssociateModel;
    }
    // Of the link's parent.
    void SetTransformParentMatrix(const FbxAMatrix& matrix) { SetTransformParentMatrix(FbxMatrix(matrix)); }
    void SetTransformParentMatrix(const FbxMatrix& matrix);
    FbxAMatrix& GetTransformParentMatrix(FbxAMatrix& matrix) const;
    FbxMatrix& GetTransformParentMatrix(FbxMatrix& matrix) const { return matrix = mTransformParent; }
    bool IsTransformParentSet() const { return mIsTransformParentSet; }

    // The copy has the same link and associate model.
    FbxObject& Copy(const FbxObject& other) override;
    FbxStringList GetTypeFlags() const override;
    ESubDeformerType GetSubDeformerType() const override { return eCluster; }

    // The associate model.
    FbxPropertyT<FbxObject*> SrcModelReference;

protected:
    void ConstructProperties(bool forceSet) override;

private:
    FbxString mLinkName;
    FbxString mAssociateModelName;
    ELinkMode mLinkMode = eAdditive;
    FbxString mUserDataId;
    FbxString mUserData;
    FbxControlPointWeights mPoints;
    FbxMatrix mTransform;
    FbxMatrix mTransformLink;
    FbxMatrix mTransformAssociateModel;
    FbxMatrix mTransformParent;
    bool mIsTransformParentSet = false;
};

}  // namespace fbxsdk
