/*
 * Builds a tree of import and export options and gives typed access to them by path. Construction
 * fills the tree through the manager, common options first and then those of the registered
 * readers and writers. Each option added here also gets a set of labels, kept in a map under the
 * id of its handle. Getters and setters resolve a path to a property and then read or write it
 * with the type they stand for. A path that leads nowhere gives an invalid property, which the
 * getters answer with the caller's default.
 */
#include "fbxsdk/fileio/fbxiosettings.h"

#include <strings.h>

#include <cstring>

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxpropertywalk.h"

namespace fbxsdk {

namespace {

constexpr char kRootName[] = "IOSRoot";
// This is 7: the array's size counts the closing null, which must not take part in the comparison.
constexpr std::size_t kRootNameLength = sizeof kRootName - 1;

void SetOptionFlags(FbxProperty& option, bool visible, bool savable, bool enabled) {
    // The parameters are positive and the flags negative, hence the reversal: `visible` false sets
    // `eUIHidden`.
    option.ModifyFlag(FbxPropertyFlags::eUIHidden, !visible);
    option.ModifyFlag(FbxPropertyFlags::eNotSavable, !savable);
    option.ModifyFlag(FbxPropertyFlags::eUIDisabled, !enabled);
}

template <class T>
T ValueOf(const FbxProperty& option, const T& defaultValue) {
    T value{};
    // The default also serves when the option exists but its value can't be had as a `T`.
    return option.IsValid() && option.Get(&value, FbxTypeOf<T>()) ? value : defaultValue;
}

template <class T>
void SetValue(FbxProperty option, const T& value) {
    // A property is a handle, so setting this copy changes the option in the tree.
    option.Set(&value, FbxTypeOf<T>(), true);
}

}  // namespace

void FbxIOInfo::Reset(EImpExp direction, FbxIOSettings* settings) {
    mDirection = direction;
    mIOSettings = settings;
}

void FbxIOSettings::Construct(const FbxObject* from) {
    FbxObject::Construct(from);
    mImportInfo.Reset(FbxIOInfo::eImport, this);
    mExportInfo.Reset(FbxIOInfo::eExport, this);
}

void FbxIOSettings::ConstructProperties(bool forceSet) {
    FbxObject::ConstructProperties(forceSet);
    RootProperty.ModifyFlag(FbxPropertyFlags::eUIGroup, true);
    RootProperty.ModifyFlag(FbxPropertyFlags::eUIHidden, true);
    FbxManager& manager = *GetFbxManager();
    // The common options must be there before those of the formats: `FbxAddIOOptions` leaves out a
    // row whose parent doesn't exist yet.
    manager.FillCommonIOSettings(*this, true);
    manager.FillCommonIOSettings(*this, false);
    manager.FillIOSettingsForReadersRegistered(*this);
    manager.FillIOSettingsForWritersRegistered(*this);
}

void FbxIOSettings::Destruct(bool recursive) {
    // The labels belong to properties that end with the object.
    mPropInfos.clear();
    FbxObject::Destruct(recursive);
}

// -- Adding options --

FbxProperty FbxIOSettings::AddPropertyGroup(const char* name, const FbxDataType& type, const char* label) {
    // The group sits directly below the root. It is created without `AddPropertyMinMax`, so its
    // labels have to be added here.
    FbxProperty group = FbxProperty::Create(RootProperty, type, name, label);
    group.ModifyFlag(FbxPropertyFlags::eUIGroup, true);
    AddNewPropInfo(group);
    return group;
}

FbxProperty FbxIOSettings::AddPropertyGroup(const FbxProperty& parent, const char* name,
                                            const FbxDataType& type, const char* label, bool visible,
                                            bool savable, bool enabled) {
    FbxProperty group = AddProperty(parent, name, type, label, nullptr, visible, savable, enabled);
    group.ModifyFlag(FbxPropertyFlags::eUIGroup, true);
    return group;
}

FbxProperty FbxIOSettings::AddProperty(const FbxProperty& parent, const char* name, const FbxDataType& type,
                                       const char* label, const void* defaultValue, bool visible,
                                       bool savable, bool enabled) {
    return AddPropertyMinMax(parent, name, type, label, defaultValue, nullptr, nullptr, visible, savable,
                             enabled);
}

FbxProperty FbxIOSettings::AddPropertyMinMax(const FbxProperty& parent, const char* name,
                                             const FbxDataType& type, const char* label,
                                             const void* defaultValue, const double* minimum,
                                             const double* maximum, bool visible, bool savable,
                                             bool enabled) {
    FbxProperty option = FbxProperty::Create(parent, type, name, label);
    // The pointer must lead to a value of the option's own type, an `FbxString` for text. Null
    // leaves the type's initial value.
    if (defaultValue) option.Set(defaultValue, type.GetType(), true);
    if (minimum) option.SetMinLimit(*minimum);
    if (maximum) option.SetMaxLimit(*maximum);
    // Each of the three flags is either set or cleared, so adding an existing option again brings
    // them back in line with the arguments.
    SetOptionFlags(option, visible, savable, enabled);
    AddNewPropInfo(option);
    return option;
}

// -- Finding options --

FbxProperty FbxIOSettings::GetProperty(const char* path) const {
    if (!path) return FbxProperty();
    // The root's name may lead the path: "IOSRoot" is the root itself, and "IOSRoot|A" is looked
    // up as "A". "IOSRootX" is looked up whole, and "IOSRoot|" finds nothing.
    if (std::strncmp(path, kRootName, kRootNameLength) == 0) {
        if (!path[kRootNameLength]) return RootProperty;
        if (path[kRootNameLength] == '|' && path[kRootNameLength + 1]) path += kRootNameLength + 1;
    }
    return GetProperty(RootProperty, path);
}

FbxProperty FbxIOSettings::GetProperty(const FbxProperty& parent, const char* path) const {
    FbxProperty option = parent;
    while (option.IsValid()) {
        // For "A|B" the first length is 1: "A" is found below the parent, the path moves on by 2,
        // and "B" is found below "A" and returned. An empty part, as in "A||B", "A|" or an empty
        // path, gives an invalid property.
        const std::size_t length = std::strcspn(path, "|");
        if (length == 0) return FbxProperty();
        option = option.Find(FbxString(path, length));
        if (!path[length]) return option;
        path += length + 1;
    }
    return FbxProperty();
}

// -- Typed access --

bool FbxIOSettings::GetBoolProp(const char* path, bool defaultValue) const {
    return ValueOf(GetProperty(path), defaultValue);
}

void FbxIOSettings::SetBoolProp(const char* path, bool value) {
    SetValue(GetProperty(path), value);
}

int FbxIOSettings::GetIntProp(const char* path, int defaultValue) const {
    return ValueOf(GetProperty(path), defaultValue);
}

void FbxIOSettings::SetIntProp(const char* path, int value) {
    SetValue(GetProperty(path), value);
}

double FbxIOSettings::GetDoubleProp(const char* path, double defaultValue) const {
    return ValueOf(GetProperty(path), defaultValue);
}

void FbxIOSettings::SetDoubleProp(const char* path, double value) {
    SetValue(GetProperty(path), value);
}

FbxTime FbxIOSettings::GetTimeProp(const char* path, FbxTime defaultValue) const {
    return ValueOf(GetProperty(path), defaultValue);
}

void FbxIOSettings::SetTimeProp(const char* path, FbxTime value) {
    SetValue(GetProperty(path), value);
}

FbxString FbxIOSettings::GetStringProp(const char* path, FbxString defaultValue) const {
    return ValueOf(GetProperty(path), defaultValue);
}

void FbxIOSettings::SetStringProp(const char* path, FbxString value) {
    SetValue(GetProperty(path), value);
}

int FbxIOSettings::GetEnumProp(const char* path, int defaultValue) const {
    // The value of an enum option is the index of its item, so it is read as an integer.
    return GetIntProp(path, defaultValue);
}

FbxString FbxIOSettings::GetEnumProp(const char* path, FbxString defaultValue) const {
    const FbxProperty option = GetProperty(path);
    // A missing or unreadable option gives -1, which fails the range test below, as does an index
    // past the end of the list; both lead to the default.
    const int index = ValueOf(option, -1);
    return index >= 0 && index < option.GetEnumCount() ? FbxString(option.GetEnumValue(index)) : defaultValue;
}

void FbxIOSettings::SetEnumProp(const char* path, int index) {
    SetIntProp(path, index);
}

void FbxIOSettings::SetEnumProp(const char* path, FbxString text) {
    FbxProperty option = GetProperty(path);
    const int index = GetEnumIndex(option, text, true);
    // A text that isn't in the list leaves the selection unchanged.
    if (index >= 0) SetValue(option, index);
}

int FbxIOSettings::GetEnumIndex(const char* path, FbxString text) const {
    FbxProperty option = GetProperty(path);
    return GetEnumIndex(option, text);
}

void FbxIOSettings::RemoveEnumPropValue(const char* path, FbxString text) {
    FbxProperty option = GetProperty(path);
    const int index = GetEnumIndex(option, text, true);
    // Without a match, whatever the case, the list and the selection stay as they are.
    if (index < 0) return;
    const int selected = ValueOf(option, 0);
    option.RemoveEnumValue(index);
    if (index == selected) SetValue(option, 0);
}

void FbxIOSettings::EmptyEnumProp(const char* path) {
    FbxProperty option = GetProperty(path);
    // Goes from the end, so that a removal doesn't shift the items still to go: 2, 1, 0 for three
    // of them.
    for (int i = option.GetEnumCount() - 1; i >= 0; --i)
        option.RemoveEnumValue(i);
    // No item stands at 0 until one is added; up to then the getter for text answers with its
    // default.
    SetValue(option, 0);
}

bool FbxIOSettings::SetFlag(const char* path, FbxPropertyFlags::EFlags flag, bool value) {
    FbxProperty option = GetProperty(path);
    // False for a missing option, too, not only when `ModifyFlag` returns it.
    return option.IsValid() && option.ModifyFlag(flag, value);
}

int FbxIOSettings::GetEnumIndex(FbxProperty& option, const FbxString& text, bool ignoreCase) const {
    const auto compare = ignoreCase ? strcasecmp : std::strcmp;
    for (int i = 0, count = option.GetEnumCount(); i < count; ++i) {
        // The first match wins: of two items that differ only in case, the lower index is found
        // when case is ignored.
        if (compare(option.GetEnumValue(i), text) == 0) return i;
    }
    return -1;
}

bool FbxIOSettings::IsEnumExist(FbxProperty& option, const FbxString& text) const {
    return GetEnumIndex(option, text, true) >= 0;
}

void FbxIOSettings::SetPropVisible(FbxProperty& option, bool recursive, bool visible) {
    if (!option.IsValid()) return;
    option.ModifyFlag(FbxPropertyFlags::eUIHidden, !visible);
    if (!recursive) return;
    // The flag is written to each option below, so what they had of their own is lost and can't be
    // brought back by a second call.
    for (FbxProperty below : FbxPropertiesBelow(option))
        below.ModifyFlag(FbxPropertyFlags::eUIHidden, !visible);
}

// -- Labels --

void FbxIOSettings::AddNewPropInfo(FbxProperty& option) {
    if (!option.IsValid()) return;
    auto info = std::make_unique<FbxIOPropInfo>();
    // Slot 0 is the label that `GetLanguageLabel` falls back on; the other languages start empty.
    info->mLabels.SetStringAt(0, option.GetLabel());
    // Adding an option again replaces its labels, translated ones included, and destroys the old
    // `FbxIOPropInfo`.
    mPropInfos[option.GetHandle().GetId()] = std::move(info);
}

void FbxIOSettings::DeletePropInfo(FbxProperty& option) {
    if (option.IsValid()) mPropInfos.erase(option.GetHandle().GetId());
}

void FbxIOSettings::DeleteAllPropInfo(FbxProperty& option) {
    DeletePropInfo(option);
    // Only the labels go; the options themselves stay in the tree.
    for (FbxProperty below : FbxPropertiesBelow(option))
        DeletePropInfo(below);
}

FbxIOPropInfo* FbxIOSettings::GetPropInfo(FbxProperty& option) const {
    const auto found = option.IsValid() ? mPropInfos.find(option.GetHandle().GetId()) : mPropInfos.end();
    // The map keeps ownership, so the pointer lasts until the option's labels are deleted or
    // replaced.
    return found == mPropInfos.end() ? nullptr : found->second.get();
}

FbxString FbxIOSettings::GetLanguageLabel(FbxProperty& option) const {
    const FbxIOPropInfo* info = GetPropInfo(option);
    if (!info) return FbxString();
    // `mUILanguage` must be an index into the label list, 0 to 6. A language whose label is empty
    // shows that of slot 0.
    const FbxString& label = info->mLabels.GetItemAt(mUILanguage)->mString;
    return label.IsEmpty() ? info->mLabels.GetItemAt(0)->mString : label;
}

void FbxIOSettings::SetLanguageLabel(FbxProperty& option, FbxString& label) {
    // Changes slot 0 and then the property's own label, so that the two stay alike; an option
    // without labels gets only the second.
    if (FbxIOPropInfo* info = GetPropInfo(option)) info->mLabels.SetStringAt(0, label);
    option.SetLabel(label);
}

const char* FbxIOSettings::GetFileMergeDescription(int mode) {
    static constexpr const char* kDescriptions[] = {
        "Adds content to the scene.",
        "Adds new content and updates only animation on matching objects in the scene.",
        "Updates only animation on matching objects in the scene."};
    // Modes run from 0 to 2; others give an empty text rather than null.
    return mode >= 0 && mode < 3 ? kDescriptions[mode] : "";
}

}  // namespace fbxsdk
