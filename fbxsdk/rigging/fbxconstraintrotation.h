// The constrained object takes the weighted sources' rotations. One thread at a time.
#pragma once

#include "fbxsdk/rigging/fbxconstraintsources.h"

namespace fbxsdk {

class FbxConstraintRotation : public FbxConstraintByAxis {
    FBX_OBJECT(FbxConstraintRotation, FbxConstraintByAxis);

public:
    EType GetConstraintType() const override { return eRotation; }
    // The offset from the sources.
    FbxPropertyT<FbxDouble3> Rotation;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
