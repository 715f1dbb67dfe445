// A constraint that only the application which made it understands: the base properties and whatever was
// added to them. One thread at a time.
#pragma once

#include "fbxsdk/rigging/fbxconstraint.h"

namespace fbxsdk {

class FbxConstraintCustom : public FbxConstraint {
    FBX_OBJECT(FbxConstraintCustom, FbxConstraint);

public:
    EType GetConstraintType() const override { return eCustom; }
};

}  // namespace fbxsdk
