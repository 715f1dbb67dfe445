// The constrained object turns to the weighted objects that it aims at, with its up side by the world up
// settings. One thread at a time.
#pragma once

#include "fbxsdk/rigging/fbxconstraintsources.h"

namespace fbxsdk {

class FbxConstraintAim : public FbxConstraintWithSources {
    FBX_OBJECT(FbxConstraintAim, FbxConstraintWithSources);

public:
    EType GetConstraintType() const override { return eAim; }
    void SetWorldUpObject(FbxObject* object) { WorldUpObject.Set(object); }
    FbxObject* GetWorldUpObject() const { return WorldUpObject.Get(); }

    FbxPropertyT<FbxObject*> WorldUpObject;
    // A code that is stored and returned unchanged.
    FbxPropertyT<int> WorldUpType;
    FbxPropertyT<FbxDouble3> RotationOffset;
    FbxPropertyT<FbxDouble3> WorldUpVector;
    FbxPropertyT<FbxDouble3> UpVector;
    FbxPropertyT<FbxDouble3> AimVector;
    FbxPropertyT<bool> AffectX;
    FbxPropertyT<bool> AffectY;
    FbxPropertyT<bool> AffectZ;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
