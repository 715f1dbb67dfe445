#include "fbxsdk/rigging/fbxconstraintscale.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

// Adds the animatable scaling property to what the base call declares: the constrained object, the
// sources, the axis switches and the settings common to constraints.
void FbxConstraintScale::ConstructProperties(bool forceSet) {
    FbxConstraintByAxis::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {{FbxMember<&FbxConstraintScale::Scaling>,
                                                "Scaling",
                                                &FbxDouble3DT,
                                                {0.0, 0.0, 0.0},
                                                FbxPropertyFlags::eAnimatable}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

}  // namespace fbxsdk
