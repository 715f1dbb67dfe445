/*
 * Keeps a template object for each class and copies what it sets into objects made while reading.
 * Adding a template lists its overridden properties once, so that a merge walks just that list.
 * Creating an object from a reference either makes a new one that refers to it or clones it, falls
 * back to a plain object of the class, and merges the template last. Merging and cloning draw on
 * one budget; once that is exceeded, both stop while plain objects are still made.
 */
#include "fbxsdk/fileio/fbx/classtemplatemap.h"

#include <cstring>

#include "fbxsdk/animation/fbxanimcurvebase.h"
#include "fbxsdk/document/fbxselectionnode.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/geometry/fbxgeometrybase.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/rigging/fbxdeformer.h"
#include "fbxsdk/rigging/fbxgeometryweightedmap.h"
#include "fbxsdk/rigging/fbxsubdeformer.h"
#include "fbxsdk/shading/fbxbindingtablebase.h"
#include "fbxsdk/shading/fbxlayeredtexture.h"

namespace fbxsdk {

bool ClassTemplateMap::AddClassId(const FbxClassId& classId, FbxObject* templateObject) {
    if (!classId.IsValid() || mTemplates.contains(classId.GetInfo())) {
        // The first template of a class stays. A second one is destroyed but still gives true, so
        // the caller must not use its pointer after this call in either case.
        templateObject->Destroy();
        return classId.IsValid();
    }
    Template& added = mTemplates[classId.GetInfo()];
    added.mObject = templateObject;
    // What it takes from its class, the class's objects have as well.
    templateObject->RootProperty.GetHandle().GetOverridden(added.mOverridden);
    for (const FbxPropertyHandle& handle : added.mOverridden) {
        const FbxProperty property(handle);
        if (property.GetPropertyDataType().GetType() == eFbxString)
            added.mTextSize += property.Get<FbxString>().GetLen();
    }
    return true;
}

void ClassTemplateMap::Clear() {
    for (auto& [classId, entry] : mTemplates)
        entry.mObject->Destroy();
    mTemplates.clear();
}

bool ClassTemplateMap::HasModifiedFlags(const FbxProperty& property) {
    return property.ModifiedFlag(FbxPropertyFlags::eAllFlags);
}

namespace {

// Where in the object a copy of the template's property belongs; invalid when the place is missing.
FbxProperty FindParent(const FbxObject& object, const FbxProperty& templateProperty) {
    const FbxProperty parent = templateProperty.GetParent();
    return parent.IsRoot() ? object.RootProperty
                           : object.RootProperty.FindHierarchical(parent.GetHierarchicalName());
}

void MergeProperty(FbxProperty& property, const FbxProperty& templateProperty) {
    // A value that the object sets itself wins over the template's.
    if (templateProperty.GetValueInheritType() == FbxPropertyFlags::eOverride && !property.Modified())
        property.CopyValue(templateProperty);
    // Tries one bit at a time, as each flag is inherited separately: an object that sets one flag
    // itself still gets the others from the template.
    for (int flag = 1; flag < FbxPropertyFlags::eAllFlags; flag <<= 1) {
        if (templateProperty.GetFlagInheritType(flag) == FbxPropertyFlags::eOverride &&
            property.GetFlagInheritType(flag) == FbxPropertyFlags::eInherit)
            property.ModifyFlag(flag, templateProperty.GetFlag(flag));
    }
}

// About how many bytes a new copy takes, without its value's text.
std::uint64_t GetNewSize(const FbxProperty& property) {
    constexpr std::uint64_t kPropertySize = 250, kEnumItemSize = 70;
    std::uint64_t size = kPropertySize;
    // An enumeration with the items "Left" and "Right" counts 250 + 74 + 75 = 399 bytes.
    for (int i = 0, count = property.GetEnumCount(); i < count; ++i)
        size += kEnumItemSize + std::strlen(property.GetEnumValue(i));
    return size;
}

}  // namespace

bool ClassTemplateMap::MergeWithTemplate(FbxObject* object) const {
    // Looks up the runtime class itself, not its bases. A null object ends like a class without a
    // template.
    const auto found = object ? mTemplates.find(object->GetRuntimeClassId().GetInfo()) : mTemplates.end();
    if (found == mTemplates.end()) return false;
    // The texts are paid for together before anything is copied. True only tells that the class
    // has a template: without room the object stays as it was.
    if (!HasRoom(found->second.mTextSize)) return true;
    for (const FbxPropertyHandle& handle : found->second.mOverridden) {
        const FbxProperty templateProperty(handle);
        FbxProperty property = object->RootProperty.FindHierarchical(templateProperty.GetHierarchicalName());
        if (property.IsValid()) {
            // The object has this property already, so only the gaps in its value and flags are
            // filled.
            MergeProperty(property, templateProperty);
        } else if (const FbxProperty parent = FindParent(*object, templateProperty);
                   parent.IsValid() && HasRoom(GetNewSize(templateProperty))) {
            // The parent is looked up before the budget is asked, so a property without a place in
            // the object costs nothing. One without room is left out, while the loop goes on to
            // fill properties that exist.
            FbxProperty::CreateFrom(parent, templateProperty).CopyValue(templateProperty);
        }
    }
    return true;
}

namespace {

// Files hold the whole content of these, whatever they refer to: a copy of the original's would be there
// twice.
bool HasOwnContent(const FbxObject& object) {
    return object.Is<FbxGeometryBase>() || object.Is<FbxAnimCurveBase>() || object.Is<FbxDeformer>() ||
           object.Is<FbxSubDeformer>() || object.Is<FbxGeometryWeightedMap>() ||
           object.Is<FbxSelectionNode>();
}

// About how many bytes of lists and pictures a clone gets copies of.
std::uint64_t GetCopiedSize(const FbxObject& object) {
    constexpr std::uint64_t kInputSize = 16, kEntrySize = 256;
    // Three inputs count as 48 bytes.
    if (object.Is<FbxLayeredTexture>())
        return kInputSize * std::uint64_t(static_cast<const FbxLayeredTexture&>(object).GetInputDataCount());
    if (object.Is<FbxBindingTableBase>())
        return kEntrySize * static_cast<const FbxBindingTableBase&>(object).GetEntryCount();
    if (object.Is<FbxThumbnail>())
        return std::uint64_t(static_cast<const FbxThumbnail&>(object).GetSizeInBytes());
    // Asking for 0 bytes takes nothing, but is still refused once the budget is exceeded.
    return 0;
}

}  // namespace

FbxObject* CreateOrCloneReference(FbxManager& manager, const char* name, FbxObject* reference,
                                  const FbxClassId& classId, const ClassTemplateMap& templates) {
    // A reference whose content can't be loaded belongs to another document, which this read must not touch.
    FbxObject* object = nullptr;
    if (reference && HasOwnContent(*reference))
        object = manager.CreateNewObjectFromClassId(reference->GetClassId(), name, nullptr, reference);
    else if (reference && templates.HasRoom(GetCopiedSize(*reference)) &&
             (reference->ContentIsLoaded() || reference->ContentLoad()))
        object = reference->Clone(FbxObject::eReferenceClone);
    if (object) {
        object->SetInitialName(name);
    } else if (classId.IsValid()) {
        // Also the way out when a reference could be neither cloned nor used for a new object.
        object = manager.CreateNewObjectFromClassId(classId, name);
    }
    if (object) templates.MergeWithTemplate(object);
    return object;
}

}  // namespace fbxsdk
