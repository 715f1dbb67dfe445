/*
 * Sets up the properties of an aim constraint with their file names and defaults. The constrained
 * object and the sources are members of the base class, but they are declared here, since the
 * source property is called "Aim At Object" for this kind.
 */
#include "fbxsdk/rigging/fbxconstraintaim.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

// The base call adds the switches and the overall weight; the rows below supply the rest.
void FbxConstraintAim::ConstructProperties(bool forceSet) {
    FbxConstraint::ConstructProperties(forceSet);
    constexpr int kAnimatable = FbxPropertyFlags::eAnimatable;
    // By default the aim vector is +X, both up vectors are +Y and all three axes are affected. The
    // four vectors can be animated; the object references, the type code and the axis switches
    // don't get that flag.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxConstraintWithSources::ConstrainedObject>, "Constrained Object",
         &FbxReferenceObjectDT},
        {FbxMember<&FbxConstraintWithSources::Source>, "Aim At Object", &FbxReferenceObjectDT},
        {FbxMember<&FbxConstraintAim::WorldUpObject>, "World Up Object", &FbxReferenceObjectDT},
        {FbxMember<&FbxConstraintAim::WorldUpType>, "WorldUpType", &FbxEnumDT, 4},
        {FbxMember<&FbxConstraintAim::RotationOffset>,
         "RotationOffset",
         &FbxDouble3DT,
         {0.0, 0.0, 0.0},
         kAnimatable},
        {FbxMember<&FbxConstraintAim::WorldUpVector>,
         "WorldUpVector",
         &FbxDouble3DT,
         {0.0, 1.0, 0.0},
         kAnimatable},
        {FbxMember<&FbxConstraintAim::UpVector>, "UpVector", &FbxDouble3DT, {0.0, 1.0, 0.0}, kAnimatable},
        {FbxMember<&FbxConstraintAim::AimVector>, "AimVector", &FbxDouble3DT, {1.0, 0.0, 0.0}, kAnimatable},
        {FbxMember<&FbxConstraintAim::AffectX>, "AffectX", &FbxBoolDT, true},
        {FbxMember<&FbxConstraintAim::AffectY>, "AffectY", &FbxBoolDT, true},
        {FbxMember<&FbxConstraintAim::AffectZ>, "AffectZ", &FbxBoolDT, true},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

}  // namespace fbxsdk
