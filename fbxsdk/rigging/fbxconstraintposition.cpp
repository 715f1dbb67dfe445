/*
 * Adds an animatable translation offset, zero by default, to the properties that the constraints
 * by axis share.
 */
#include "fbxsdk/rigging/fbxconstraintposition.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

// The base call declares the constrained object, the sources and the axis switches, so the offset
// is all that is left to add.
void FbxConstraintPosition::ConstructProperties(bool forceSet) {
    FbxConstraintByAxis::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {{FbxMember<&FbxConstraintPosition::Translation>,
                                                "Translation",
                                                &FbxDouble3DT,
                                                {0.0, 0.0, 0.0},
                                                FbxPropertyFlags::eAnimatable}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

}  // namespace fbxsdk
