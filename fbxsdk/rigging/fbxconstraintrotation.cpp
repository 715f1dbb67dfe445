/*
 * Adds an animatable rotation offset, zero by default, to the properties that the constraints by
 * axis share.
 */
#include "fbxsdk/rigging/fbxconstraintrotation.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

// Without the base call, the constrained object, the sources and the axis switches would not be
// declared, as the row below covers only the offset.
void FbxConstraintRotation::ConstructProperties(bool forceSet) {
    FbxConstraintByAxis::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {{FbxMember<&FbxConstraintRotation::Rotation>,
                                                "Rotation",
                                                &FbxDouble3DT,
                                                {0.0, 0.0, 0.0},
                                                FbxPropertyFlags::eAnimatable}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

}  // namespace fbxsdk
