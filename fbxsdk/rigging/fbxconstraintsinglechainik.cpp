/*
 * Sets up the properties of a chain constraint: four object references, three codes, and the pole
 * vector and twist.
 */
#include "fbxsdk/rigging/fbxconstraintsinglechainik.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxConstraintSingleChainIK::ConstructProperties(bool forceSet) {
    FbxConstraint::ConstructProperties(forceSet);
    constexpr int kAnimatable = FbxPropertyFlags::eAnimatable;
    using This = FbxConstraintSingleChainIK;
    // The pole vector starts as +Y and the twist as 0, and only these two rows get the animatable
    // flag; the codes start at 0. The weights of the pole vector objects have no row, because
    // AddWeightedSource makes a property for them when an object is added.
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&This::FirstJointObject>, "First Joint", &FbxReferenceObjectDT},
        {FbxMember<&This::EndJointObject>, "End Joint", &FbxReferenceObjectDT},
        {FbxMember<&This::EffectorObject>, "Effector", &FbxReferenceObjectDT},
        {FbxMember<&This::PoleVectorObject>, "Pole Vector Object", &FbxReferenceObjectDT},
        {FbxMember<&This::SolverType>, "SolverType", &FbxEnumDT, 0},
        {FbxMember<&This::PoleVectorType>, "PoleVectorType", &FbxEnumDT, 0},
        {FbxMember<&This::EvaluateTSAnim>, "EvaluateTSAnim", &FbxEnumDT, 0},
        {FbxMember<&This::PoleVector>, "PoleVector", &FbxDouble3DT, {0.0, 1.0, 0.0}, kAnimatable},
        {FbxMember<&This::Twist>, "Twist", &FbxDoubleDT, 0.0, kAnimatable},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

}  // namespace fbxsdk
