// The constrained object takes the weighted sources' positions. One thread at a time.
#pragma once

#include "fbxsdk/rigging/fbxconstraintsources.h"

namespace fbxsdk {

class FbxConstraintPosition : public FbxConstraintByAxis {
    FBX_OBJECT(FbxConstraintPosition, FbxConstraintByAxis);

public:
    EType GetConstraintType() const override { return ePosition; }
    // False for null only; the object keeps its weight.
    bool RemoveConstraintSource(FbxObject* object) {
        if (object) Source.DisconnectSrcObject(object);
        return object != nullptr;
    }

    // The offset from the sources.
    FbxPropertyT<FbxDouble3> Translation;

protected:
    void ConstructProperties(bool forceSet) override;
};

}  // namespace fbxsdk
