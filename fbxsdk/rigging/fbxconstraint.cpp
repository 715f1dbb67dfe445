#include "fbxsdk/rigging/fbxconstraint.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxConstraint::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxConstraint::Active>, "Active", &FbxBoolDT, true},
        {FbxMember<&FbxConstraint::Lock>, "Lock", &FbxBoolDT, false},
        {FbxMember<&FbxConstraint::Weight>, "Weight", &FbxWeightDT, 100.0, FbxPropertyFlags::eAnimatable},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

double FbxConstraint::GetSourceWeight(const FbxObject* source) const {
    const FbxProperty weight = source ? RootProperty.Find(GetWeightPropertyName(source)) : FbxProperty();
    return weight.IsValid() ? weight.Get<double>() : 100.0;
}

void FbxConstraint::AddWeightedSource(FbxProperty& sources, FbxObject* object, double weight) {
    if (!object) return;
    if (!sources.IsConnectedSrcObject(object)) sources.ConnectSrcObject(object);
    CreateWeightPropertyForSourceObject(this, object, weight);
}

FbxString GetWeightPropertyName(const FbxObject* source) {
    return source->GetNameWithoutNameSpacePrefix() + ".Weight";
}

void CreateWeightPropertyForSourceObject(FbxObject* constraint, const FbxObject* source, double weight) {
    if (!constraint || !source) return;
    FbxProperty property = FbxProperty::Create(constraint, FbxDoubleDT, GetWeightPropertyName(source));
    property.ModifyFlag(FbxPropertyFlags::eAnimatable, true);
    property.Set(weight);
}

}  // namespace fbxsdk
