// Binds a geometry's control points to nodes, as a rule to joints: one cluster for each. The clusters are the
// skin's sources in their order and end with it; the geometry is its destination, and the skin ends with
// that. Nothing here deforms; see FbxDeformationsEvaluator. One thread at a time.
#pragma once

#include "fbxsdk/rigging/fbxcontrolpointweights.h"
#include "fbxsdk/rigging/fbxdeformer.h"

namespace fbxsdk {

class FbxSkin : public FbxDeformer {
    FBX_OBJECT(FbxSkin, FbxDeformer);

public:
    enum EType : int {
        eUnspecified = 0,
        eLinear = 1,
        eDualQuaternion = 2,
        eBlend = 3  // between the two, by a weight for each control point
    };

    // Replaces the geometry; null takes the skin off.
    bool SetGeometry(FbxGeometry* geometry);
    FbxGeometry* GetGeometry() const;
    // How many control points the largest of its geometries has, that one aside; 0 without any.
    int GetMostControlPoints(const FbxGeometry* except = nullptr) const;
    // The weights of the skin or of one of its clusters without those of points that are gone, as files get
    // them. All of them where no geometry has points.
    FbxControlPointWeights WithoutGonePoints(const FbxControlPointWeights& weights) const;

    bool AddCluster(FbxCluster* cluster);
    // The cluster, which isn't destroyed; null when it isn't one of this skin.
    FbxCluster* RemoveCluster(FbxCluster* cluster);
    int GetClusterCount() const;
    // Null for a bad index.
    FbxCluster* GetCluster(int index) const;

    void SetSkinningType(EType type) { mSkinningType = type; }
    EType GetSkinningType() const { return mSkinningType; }
    void SetDeformAccuracy(double accuracy) { mDeformAccuracy = accuracy; }
    double GetDeformAccuracy() const { return mDeformAccuracy; }

    // ---- How far each control point is skinned by dual quaternions (1) or linearly (0), for eBlend
    // Ignores a negative index, clamps the weight to 0 to 1.
    void AddControlPointIndex(int index, double blendWeight);
    int GetControlPointIndicesCount() const { return mBlend.GetCount(); }
    // Null while there are none.
    int* GetControlPointIndices() { return mBlend.mIndices.GetArray(); }
    const int* GetControlPointIndices() const { return mBlend.mIndices.GetArray(); }
    double* GetControlPointBlendWeights() { return mBlend.mWeights.GetArray(); }
    const double* GetControlPointBlendWeights() const { return mBlend.mWeights.GetArray(); }
    // Exactly so many of both, new ones zero; a negative count changes nothing.
    void SetControlPointIWCount(int count) { mBlend.SetCount(count); }
    // Both, and what the list knows of points that are gone.
    FbxControlPointWeights& GetWeightList() { return mBlend; }
    const FbxControlPointWeights& GetWeightList() const { return mBlend; }

    // Also copies the clusters, unless this is a clone in the making.
    FbxObject& Copy(const FbxObject& other) override;
    FbxObject* Clone(ECloneType type = eDeepClone, FbxObject* container = nullptr,
                     void* set = nullptr) const override;
    void Compact() override;
    FbxStringList GetTypeFlags() const override;
    EDeformerType GetDeformerType() const override { return eSkin; }

private:
    double mDeformAccuracy = 50.0;
    EType mSkinningType = eUnspecified;
    FbxControlPointWeights mBlend;
};

}  // namespace fbxsdk
