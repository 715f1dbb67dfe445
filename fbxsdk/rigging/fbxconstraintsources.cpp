/*
 * Declares what the position, rotation and scale constraints share; each of them calls this first
 * and then adds its own offset.
 */
#include "fbxsdk/rigging/fbxconstraintsources.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

// The two object references are members of FbxConstraintWithSources, which declares no properties
// itself, so they get their names here.
void FbxConstraintByAxis::ConstructProperties(bool forceSet) {
    FbxConstraint::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxConstraintWithSources::ConstrainedObject>, "Constrained Object",
         &FbxReferenceObjectDT},
        {FbxMember<&FbxConstraintWithSources::Source>, "Source", &FbxReferenceObjectDT},
        {FbxMember<&FbxConstraintByAxis::AffectX>, "AffectX", &FbxBoolDT, true},
        {FbxMember<&FbxConstraintByAxis::AffectY>, "AffectY", &FbxBoolDT, true},
        {FbxMember<&FbxConstraintByAxis::AffectZ>, "AffectZ", &FbxBoolDT, true},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

}  // namespace fbxsdk
