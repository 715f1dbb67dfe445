// A chain of joints, from the first one to the end joint, that bends so that its end follows the effector;
// the weighted pole vector objects say to which side. One thread at a time.
#pragma once

#include "fbxsdk/rigging/fbxconstraint.h"

namespace fbxsdk {

class FbxConstraintSingleChainIK : public FbxConstraint {
    FBX_OBJECT(FbxConstraintSingleChainIK, FbxConstraint);

public:
    EType GetConstraintType() const override { return eSingleChainIK; }

    void SetFirstJointObject(FbxObject* object) { FirstJointObject.Set(object); }
    FbxObject* GetFirstJointObject() const { return FirstJointObject.Get(); }
    void SetEndJointObject(FbxObject* object) { EndJointObject.Set(object); }
    FbxObject* GetEndJointObject() const { return EndJointObject.Get(); }
    void SetEffectorObject(FbxObject* object) { EffectorObject.Set(object); }
    FbxObject* GetEffectorObject() const { return EffectorObject.Get(); }

    // An object that was added already keeps its place and takes the new weight; null is passed over.
    void AddPoleVectorObject(FbxObject* object, double weight = 100.0) {
        AddWeightedSource(PoleVectorObject, object, weight);
    }
    int GetConstraintPoleVectorCount() const { return PoleVectorObject.GetSrcObjectCount(); }
    // Null for a bad index.
    FbxObject* GetPoleVectorObject(int index) const { return PoleVectorObject.GetSrcObject(index); }
    double GetPoleVectorObjectWeight(const FbxObject* object) const { return GetSourceWeight(object); }

    FbxPropertyT<FbxObject*> FirstJointObject;
    FbxPropertyT<FbxObject*> EndJointObject;
    FbxPropertyT<FbxObject*> EffectorObject;
    FbxPropertyT<FbxObject*> PoleVectorObject;
    // Codes that are stored and returned unchanged.
    FbxPropertyT<int> SolverType;
    FbxPropertyT<int> PoleVectorType;
    FbxPropertyT<int> EvaluateTSAnim;
    FbxPropertyT<FbxDouble3> PoleVector;
    FbxPropertyT<double> Twist;

protected:
    void ConstructProperties(bool forceSet) override;
    const FbxProperty* GetWeightedSources() const override { return &PoleVectorObject; }
};

}  // namespace fbxsdk
