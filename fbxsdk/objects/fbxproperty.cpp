/*
 * Carries out the property operations that take more than one call to the handle: creation from a
 * description, removal, naming, limits and values. A write asks the owning object, stores through
 * the handle, passes the value on to what goes with the property and tells the owner if anything
 * changed; a read asks the owner and then converts. An owner without the eConstructed flag is
 * neither asked nor told. FbxBareValues keeps the writes made while a value is passed on from
 * being passed on again.
 */
#include "fbxsdk/objects/fbxproperty.h"

#include <cstring>
#include <limits>
#include <string>
#include <vector>

#include "fbxsdk/objects/fbxbarevalues.h"
#include "fbxsdk/objects/fbxdatatype.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertypage.h"
#include "fbxsdk/objects/fbxpropertytypes.h"
#include "fbxsdk/objects/fbxpropertywalk.h"

namespace fbxsdk {

namespace {

// Base types whose values can be compared and copied.
bool HasComparableValues(EFbxType type) {
    // eFbxEnumM is accepted wherever it stands in the enumeration; the range test decides for the
    // other types.
    return type == eFbxEnumM || (type > eFbxUndefined && type != eFbxReference);
}

// Reads through the owner, which may refuse: the zero or empty value is left then.
void ReadValue(const FbxProperty& property, FbxPropertyValue& value) {
    // GetData gives a const pointer, and Get has to write into the value's own buffer.
    property.Get(const_cast<void*>(value.GetData()), value.GetType());
}

}  // namespace

// ---- Creation and destruction

FbxProperty FbxProperty::Create(const FbxProperty& parent, const FbxDataType& dataType, const char* name,
                                const char* label, bool checkForDuplicate, bool* found) {
    // Cleared before the first return, so an invalid parent also reports false.
    if (found) *found = false;
    if (!parent.IsValid()) return {};
    if (checkForDuplicate) {
        // Looks among the direct children only; the same name deeper in the tree is no duplicate.
        const FbxProperty existing = parent.Find(name);
        if (existing.IsValid()) {
            if (found) *found = true;
            return existing;
        }
    }
    FbxProperty property(parent.mHandle.Add(name, dataType));
    if (label && *label) property.mHandle.SetLabel(label);
    return property;
}

FbxProperty FbxProperty::Create(FbxObject* object, const FbxDataType& dataType, const char* name,
                                const char* label, bool checkForDuplicate, bool* found) {
    // A null object turns into an invalid parent, which the other overload answers with an invalid
    // property.
    return Create(object ? object->RootProperty : FbxProperty(), dataType, name, label, checkForDuplicate,
                  found);
}

FbxProperty FbxProperty::CreateFrom(const FbxProperty& parent, const FbxProperty& source,
                                    bool checkForDuplicate) {
    bool found = false;
    FbxProperty property =
        Create(parent, source.GetPropertyDataType(), source.GetNameAsCStr(), "", checkForDuplicate, &found);
    // A property that existed before is returned as it is; nothing of the source's description is
    // applied to it.
    if (found || !property.IsValid()) return property;
    // Asks for the stored label alone, since the default argument would turn an empty label into a
    // copy of the name.
    property.SetLabel(source.GetLabel(false));
    if (property.SupportSetLimitAsDouble()) {
        if (source.HasMinLimit()) property.SetMinLimit(source.GetMinLimit());
        if (source.HasMaxLimit()) property.SetMaxLimit(source.GetMaxLimit());
    }
    constexpr int kCopiedFlags = FbxPropertyFlags::eStatic | FbxPropertyFlags::eAnimatable |
                                 FbxPropertyFlags::eAnimated | FbxPropertyFlags::eImported |
                                 FbxPropertyFlags::eUserDefined | FbxPropertyFlags::eNotSavable |
                                 FbxPropertyFlags::eHidden;
    // Only sets bits: a flag that the source lacks isn't cleared here, and a source flag outside
    // the list is dropped.
    property.ModifyFlag(source.GetFlags() & kCopiedFlags, true);
    if (source.GetEnumCount() > 0) property.mHandle.CopyEnumValues(source.mHandle);
    return property;
}

FbxProperty FbxProperty::CreateFrom(FbxObject* object, const FbxProperty& source, bool checkForDuplicate) {
    return CreateFrom(object ? object->RootProperty : FbxProperty(), source, checkForDuplicate);
}

void FbxProperty::Destroy() {
    // What belongs to the class or to a referenced object stays, with its connections.
    if (!IsValid() || (!IsRoot() && !mHandle.GetPage()->CanRemove(mHandle.GetId()))) return;
    // Without a parent they would be lost on the way through a file.
    if (!IsRoot() && GetChild().IsValid()) DestroyChildren();
    // Has to come before the disconnecting, which removes the links that lead from the property to
    // its sources. The handle goes last because each step before it still works through it.
    FbxObject::DestroyOwnedSources(*this, false);
    DisconnectAllSrc();
    DisconnectAllDst();
    mHandle.Destroy();
}

void FbxProperty::DestroyChildren() {
    // The descendants are collected first, because destroying one changes the tree that the walk
    // follows.
    std::vector<FbxProperty> below;
    for (const FbxProperty property : FbxPropertiesBelow(*this))
        below.push_back(property);
    // A child always comes after its parent.
    for (auto property = below.rbegin(); property != below.rend(); ++property)
        property->Destroy();
}

void FbxProperty::DestroyRecursively() {
    // Matters for a root, whose children Destroy leaves alone; for other properties Destroy would
    // remove them itself.
    DestroyChildren();
    Destroy();
}

// ---- Names and description

FbxProperty FbxProperty::Find(const char* name, const FbxDataType& dataType, bool caseSensitive) const {
    return FbxProperty(mHandle.Find(name, dataType, caseSensitive));
}

FbxProperty FbxProperty::FindHierarchical(const char* path, const FbxDataType& dataType,
                                          bool caseSensitive) const {
    return FbxProperty(mHandle.Find(path, sHierarchicalSeparator, dataType, caseSensitive));
}

const char* FbxProperty::GetNameAsCStr() const {
    const FbxObject* owner = IsRoot() ? GetFbxObject() : nullptr;
    return owner ? owner->GetName() : mHandle.GetName();
}

FbxString FbxProperty::GetName() const {
    return GetNameAsCStr();
}

FbxString FbxProperty::GetHierarchicalName() const {
    // A root, a top-level property and one without a parent all have their plain name as the path.
    FbxProperty parent = IsRoot() ? FbxProperty() : GetParent();
    if (!parent.IsValid() || parent.IsRoot()) return GetNameAsCStr();
    std::string name = GetNameAsCStr();
    // Builds the path from the back: for C below B below A, "C" becomes "B|C" and then "A|B|C".
    // The root's name is left out, so the result can be given to FindHierarchical on the root
    // property.
    for (; parent.IsValid() && !parent.IsRoot(); parent = parent.GetParent())
        name.insert(0, sHierarchicalSeparator).insert(0, parent.GetNameAsCStr());
    return name.c_str();
}

FbxString FbxProperty::GetLabel(bool returnNameIfEmpty) const {
    const char* label = mHandle.GetLabel();
    return *label || !returnNameIfEmpty ? label : GetNameAsCStr();
}

void FbxProperty::SetLabel(const FbxString& label) {
    mHandle.SetLabel(label);
}

FbxDataType FbxProperty::GetPropertyDataType() const {
    return FbxDataType(mHandle.GetTypeInfo());
}

// ---- Limits

bool FbxProperty::SupportSetLimitAsDouble() const {
    // Types that aren't listed are accepted, so a new type that can't take a double as its limit
    // needs a case here.
    switch (mHandle.GetType()) {
        case eFbxDouble4:
        case eFbxDouble4x4:
        case eFbxString:
        case eFbxTime:
        case eFbxReference:
        case eFbxBlob:
        case eFbxDistance:
        case eFbxDateTime:
            return false;
        default:
            return true;
    }
}

double FbxProperty::GetMinLimit() const {
    // Stays the answer when the handle has no minimum to write.
    double minimum = -std::numeric_limits<double>::infinity();
    mHandle.GetMin(&minimum, eFbxDouble);
    return minimum;
}

double FbxProperty::GetMaxLimit() const {
    double maximum = std::numeric_limits<double>::infinity();
    mHandle.GetMax(&maximum, eFbxDouble);
    return maximum;
}

bool FbxProperty::SetMinLimit(double minimum) {
    return SupportSetLimitAsDouble() && mHandle.SetMin(&minimum, eFbxDouble);
}

bool FbxProperty::SetMaxLimit(double maximum) {
    return SupportSetLimitAsDouble() && mHandle.SetMax(&maximum, eFbxDouble);
}

bool FbxProperty::SetLimits(double minimum, double maximum) {
    // Stored first so that the maximum is tried even when the minimum fails. The two aren't
    // compared with each other.
    const bool minimumSet = SetMinLimit(minimum);
    return SetMaxLimit(maximum) && minimumSet;
}

// ---- Values

namespace {

// The answer of the owner; true while there is nobody to ask.
bool NotifyOwner(const FbxProperty& property, FbxObject::EPropertyNotifyType type) {
    FbxObject* owner = property.GetFbxObject();
    if (!owner || !owner->GetObjectFlags(FbxObject::eConstructed)) return true;
    // PropertyNotify can't take the const reference, so it gets a copy, which is a handle to the
    // same property.
    FbxProperty told = property;
    return owner->PropertyNotify(type, told);
}

}  // namespace

bool FbxProperty::NotifySetRequest() const {
    return NotifyOwner(*this, FbxObject::ePropertySetRequest);
}

bool FbxProperty::NotifySet() const {
    return NotifyOwner(*this, FbxObject::ePropertySet);
}

bool FbxProperty::NotifyGet() const {
    return NotifyOwner(*this, FbxObject::ePropertyGet);
}

bool FbxProperty::Set(const void* value, EFbxType type, bool checkEquality) {
    if (!NotifySetRequest()) return false;
    // False may mean a failed conversion or a value that was equal; Holds tells the two apart
    // below, so a value that didn't convert isn't passed on.
    bool isChanged = mHandle.Set(value, type, checkEquality);
    // A value that is inherited anyway isn't stored, but what goes with the property may have another one.
    if (!FbxBareValues::AreOn() && (isChanged || mHandle.Holds(value, type))) isChanged |= PassOn();
    // The owner hears only of a change, in the store or in what goes with the property. Its answer
    // becomes the result, but a false one doesn't take the stored value back.
    return isChanged && NotifySet();
}

bool FbxProperty::SetValueInheritType(FbxPropertyFlags::EInheritType state) {
    // Must be read before the switch, which overwrites the state.
    const bool wasOwn = GetValueInheritType() == FbxPropertyFlags::eOverride;
    if (!mHandle.SetValueInheritType(state)) return false;
    // Giving up an own value counts as a change by itself; in the other direction only PassOn can
    // report one.
    bool isChanged = wasOwn && state == FbxPropertyFlags::eInherit;
    if (!FbxBareValues::AreOn()) isChanged |= PassOn();
    if (isChanged) NotifySet();
    // True means that the state was accepted, even if no value changed and the owner wasn't told.
    return true;
}

bool FbxProperty::PassOn() {
    FbxObject* owner = GetFbxObject();
    if (!owner || !owner->GetObjectFlags(FbxObject::eConstructed)) return false;
    // Lives until the return, so that writes made by TakeValue and PassToChannels find AreOn true
    // and don't come back here.
    const FbxBareValues rest;
    const bool isTaken = owner->TakeValue(*this);
    // The call stands first because || would skip it whenever isTaken is true, and the channels
    // would miss the value.
    return PassToChannels() || isTaken;
}

bool FbxProperty::Get(void* value, EFbxType type) const {
    return NotifyGet() && mHandle.Get(value, type);
}

bool FbxProperty::HasDefaultValue(const FbxProperty& property) {
    if (!property.IsValid()) return true;
    // The two queries differ: the one with true may find a value that the property doesn't store
    // itself. If only that one reports something, the code below follows the referenced object.
    if (property.mHandle.GetValueInheritType(true) == FbxPropertyFlags::eInherit) return true;
    if (property.GetValueInheritType() == FbxPropertyFlags::eOverride) return false;
    const FbxObject* owner = property.GetFbxObject();
    if (!owner) return false;
    const FbxObject* referenced = owner->GetReferenceTo();
    if (!referenced) return true;
    // Repeats the question for the property on the same path in the referenced object, and so on
    // along the references. If there is none on that path, the invalid property counts as default.
    return HasDefaultValue(referenced->RootProperty.FindHierarchical(property.GetHierarchicalName()));
}

bool FbxProperty::CompareValue(const FbxProperty& other) const {
    const EFbxType type = mHandle.GetType();
    if (!HasComparableValues(type)) return false;
    FbxPropertyValue mine(nullptr, type);
    // Both sides are read as this property's type, so the other one is converted before the
    // comparison.
    FbxPropertyValue others(nullptr, type);
    ReadValue(*this, mine);
    ReadValue(other, others);
    return FbxTypeCompare(mine.GetData(), others.GetData(), type);
}

bool FbxProperty::CopyValue(const FbxProperty& source) {
    const EFbxType type = mHandle.GetType();
    // Unlike CompareValue, copying takes no other type, even one that would convert.
    if (type != source.mHandle.GetType() || !HasComparableValues(type)) return false;
    FbxPropertyValue value(nullptr, type);
    ReadValue(source, value);
    // Goes through Set, so the owner is asked and the channels follow. With the equality check on,
    // false can also mean that there was nothing to change.
    return Set(value.GetData(), type, true);
}

}  // namespace fbxsdk
