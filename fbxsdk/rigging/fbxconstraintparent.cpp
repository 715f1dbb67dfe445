/*
 * Sets up a parent constraint and keeps two offsets for each source, in properties named after it.
 * AddConstraintSource connects the source, makes both properties and zeroes them; the setters and
 * getters then find them again by name. Offsets can therefore be set only after the source was
 * added, and sources of equal name share them.
 */
#include "fbxsdk/rigging/fbxconstraintparent.h"

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

namespace {

// Null gives an invalid property, which SetOffset answers with false and GetOffset with zero, so
// the public methods need no null check of their own.
FbxProperty FindOffset(const FbxConstraintParent& constraint, const FbxObject* source, const char* suffix) {
    if (!source) return {};
    return constraint.RootProperty.Find(source->GetNameWithoutNameSpacePrefix() + suffix);
}

// Rotations have the translation type, too: that is how files carry them.
void AddOffset(FbxConstraintParent& constraint, const FbxObject& source, const char* suffix) {
    const FbxString name = source.GetNameWithoutNameSpacePrefix() + suffix;
    FbxProperty::Create(&constraint, FbxTranslationDT, name).ModifyFlag(FbxPropertyFlags::eAnimatable, true);
}

// Passes on all four components, but GetOffset reads three, so the fourth one isn't read back.
bool SetOffset(FbxProperty property, const FbxVector4& offset) {
    return property.IsValid() && property.Set(FbxDouble4(offset));
}

// A zero result doesn't tell a missing property from a stored zero; the property getters do,
// through IsValid.
FbxVector4 GetOffset(const FbxProperty& property) {
    return property.IsValid() ? FbxVector4(property.Get<FbxDouble3>()) : FbxVector4(0.0, 0.0, 0.0);
}

}  // namespace

// The constrained object and the source get names of their own for this kind. Translation and
// rotation are affected by default, scaling isn't.
void FbxConstraintParent::ConstructProperties(bool forceSet) {
    FbxConstraint::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {
        {FbxMember<&FbxConstraintWithSources::ConstrainedObject>, "Constrained object (Child)",
         &FbxReferenceObjectDT},
        {FbxMember<&FbxConstraintWithSources::Source>, "Source (Parent)", &FbxReferenceObjectDT},
        {FbxMember<&FbxConstraintParent::AffectTranslationX>, "AffectTranslationX", &FbxBoolDT, true},
        {FbxMember<&FbxConstraintParent::AffectTranslationY>, "AffectTranslationY", &FbxBoolDT, true},
        {FbxMember<&FbxConstraintParent::AffectTranslationZ>, "AffectTranslationZ", &FbxBoolDT, true},
        {FbxMember<&FbxConstraintParent::AffectRotationX>, "AffectRotationX", &FbxBoolDT, true},
        {FbxMember<&FbxConstraintParent::AffectRotationY>, "AffectRotationY", &FbxBoolDT, true},
        {FbxMember<&FbxConstraintParent::AffectRotationZ>, "AffectRotationZ", &FbxBoolDT, true},
        {FbxMember<&FbxConstraintParent::AffectScalingX>, "AffectScalingX", &FbxBoolDT, false},
        {FbxMember<&FbxConstraintParent::AffectScalingY>, "AffectScalingY", &FbxBoolDT, false},
        {FbxMember<&FbxConstraintParent::AffectScalingZ>, "AffectScalingZ", &FbxBoolDT, false},
    };
    FbxDeclareProperties(*this, forceSet, kRows);
}

// Adding a source again resets its offsets: one with the translation offset (1, 2, 3) that is
// added once more with weight 50 has weight 50 and offset (0, 0, 0). The same happens to a source
// whose name equals that of the new one.
void FbxConstraintParent::AddConstraintSource(FbxObject* object, double weight) {
    if (!object) return;
    FbxConstraintWithSources::AddConstraintSource(object, weight);
    // The properties have to exist before the setters below run, since those only find properties
    // and don't make them.
    AddOffset(*this, *object, kTranslationOffsetSuffix);
    AddOffset(*this, *object, kRotationOffsetSuffix);
    SetTranslationOffset(object, FbxVector4(0.0, 0.0, 0.0));
    SetRotationOffset(object, FbxVector4(0.0, 0.0, 0.0));
}

FbxProperty FbxConstraintParent::GetTranslationOffsetProperty(const FbxObject* source) const {
    return FindOffset(*this, source, kTranslationOffsetSuffix);
}

FbxProperty FbxConstraintParent::GetRotationOffsetProperty(const FbxObject* source) const {
    return FindOffset(*this, source, kRotationOffsetSuffix);
}

bool FbxConstraintParent::SetTranslationOffset(const FbxObject* source, const FbxVector4& offset) {
    return SetOffset(GetTranslationOffsetProperty(source), offset);
}

// Virtual, unlike its translation counterpart, so AddConstraintSource also goes through an
// override when it zeroes the rotation.
bool FbxConstraintParent::SetRotationOffset(const FbxObject* source, const FbxVector4& offset) {
    return SetOffset(GetRotationOffsetProperty(source), offset);
}

FbxVector4 FbxConstraintParent::GetTranslationOffset(const FbxObject* source) const {
    return GetOffset(GetTranslationOffsetProperty(source));
}

FbxVector4 FbxConstraintParent::GetRotationOffset(const FbxObject* source) const {
    return GetOffset(GetRotationOffsetProperty(source));
}

}  // namespace fbxsdk
