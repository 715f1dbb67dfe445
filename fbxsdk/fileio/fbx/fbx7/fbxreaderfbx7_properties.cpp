// The property block of an object's record. The writer's side is fbxwriterfbx7_properties.cpp.
#include <cstring>
#include <string>
#include <string_view>
#include <utility>

#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7.h"
#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7_impl.h"
#include "fbxsdk/fileio/fbx/fbx7tokens.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

namespace {

// The file's flags replace those that the class declares.
void SetFlags(FbxProperty& property, int flags) {
    const int changed = (property.GetFlags() ^ flags) & kFbx7WrittenFlags;
    if (changed & ~flags) property.ModifyFlag(changed & ~flags, false);
    if (changed & flags) property.ModifyFlag(changed & flags, true);
}

}  // namespace

void FbxReaderFbx7::PluginReadParameters(FbxObject& parameters) {
    GetImpl().ReadPropertiesAndFlags(&parameters);
}

bool FbxReaderFbx7_Impl::ReadProperties(FbxObject* object) {
    InBlock(*mContainer, kFbx7Properties, [&] {
        const int count = mContainer->FieldGetInstanceCount(kFbx7Property);
        for (int i = 0; i < count && mContainer->FieldReadBegin(kFbx7Property, i); ++i) {
            ReadProperty(object);
            mContainer->FieldReadEnd();
        }
    });
    return true;
}

void FbxReaderFbx7_Impl::ReadProperty(FbxObject* object) {
    // More than any class has, and no burden.
    constexpr std::size_t kMaxHeads = 4096;
    constexpr int kTexts = 4;
    const auto readContent = [&](const PropertyHead& head) {
        if (!head.mDataType.Valid()) return;
        const char* name = head.mName.c_str();
        FbxProperty property = object->RootProperty.FindHierarchical(name);
        if (!property.IsValid()) property = CreateProperty(*object, head.mDataType, name);
        if (property.IsValid()) ReadPropertyContent(property, head.mDataType, head.mFlags);
    };
    const std::string_view bytes = mContainer->FieldReadGetBytes(kTexts);
    const auto known = mPropertyHeads.find(bytes);
    if (known != mPropertyHeads.end()) {
        mContainer->FieldReadSkip(kTexts);
        return readContent(known->second);
    }
    const PropertyHead head = ReadPropertyHead();
    if (!bytes.empty() && mPropertyHeads.size() < kMaxHeads) mPropertyHeads.emplace(bytes, head);
    readContent(head);
}

FbxReaderFbx7_Impl::PropertyHead FbxReaderFbx7_Impl::ReadPropertyHead() {
    // Short texts need no memory this way.
    std::string name = mContainer->FieldReadS();
    const std::string typeName = mContainer->FieldReadS();
    const char* label = mContainer->FieldReadS();
    FbxDataType dataType = *label ? mManager.GetDataTypeFromName(label) : FbxDataType();
    if (!dataType.Valid()) dataType = mManager.GetDataTypeFromName(typeName.c_str());
    return {std::move(name), dataType, ParseFlags(typeName, dataType, mContainer->FieldReadS())};
}

int FbxReaderFbx7_Impl::ParseFlags(std::string_view typeName, const FbxDataType& dataType,
                                   const char* letters) {
    const int flags = ParseFbx7Flags(letters);
    if (flags & FbxPropertyFlags::eAnimatable) return flags;
    // Only properties that can be animated have their type's own name there, but not every program writes the
    // letter for it.
    const bool isOwnName = typeName == dataType.GetName() && typeName != FbxGetDataTypeNameForIO(dataType);
    return isOwnName ? flags | FbxPropertyFlags::eAnimatable : flags;
}

FbxProperty FbxReaderFbx7_Impl::CreateProperty(FbxObject& object, const FbxDataType& dataType,
                                               const char* name) {
    FbxProperty parent = object.RootProperty;
    // Where the path leads nowhere, the rest is one name: the separator is a character like any other in
    // those of users, and in those of nodes and shapes, after which weights are named.
    while (const char* separator = std::strchr(name, FbxProperty::sHierarchicalSeparator[0])) {
        const FbxProperty found = parent.Find(std::string(name, separator).c_str());
        if (!found.IsValid()) break;
        parent = found;
        name = separator + 1;
    }
    FbxProperty property = FbxProperty::Create(parent, dataType, name, "", false);
    property.ModifyFlag(FbxPropertyFlags::eImported, true);
    return property;
}

void FbxReaderFbx7_Impl::ReadPropertyContent(FbxProperty& property, const FbxDataType& dataType, int flags) {
    SetFlags(property, flags);

    const EFbxType type = property.GetHandle().GetType();
    if (dataType != FbxEventDT && dataType != FbxActionDT && dataType != FbxCompoundDT)
        ReadPropertyValue(property, type);
    if (flags & FbxPropertyFlags::eUserDefined) ReadUserPropertyExtras(property, type);
}

}  // namespace fbxsdk
