// The constrained object takes the weighted sources' scales. One thread at a time.
#pragma once

#include "fbxsdk/rigging/fbxconstraintsources.h"

namespace fbxsdk {

class FbxConstraintScale : public FbxConstraintByAxis {
    FBX_OBJECT(FbxConstraintScale, FbxConstraintByAxis);

public:
    EType GetConstraintType() const override { return eScale; }
    // The offset from the sources.
    FbxPropertyT<FbxDouble3> Scaling;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
