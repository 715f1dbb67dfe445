// Values, limits and flags of a property page, with their inheritance.
#include "fbxsdk/objects/fbxpropertypage.h"

#include <utility>

#include "fbxsdk/objects/fbxpropertyhandle.h"
#include "fbxsdk/objects/fbxpropertytypes.h"

namespace fbxsdk {

namespace {

bool EqualsValue(const FbxPropertyValue& stored, const void* value, EFbxType type) {
    if (stored.GetType() == type) return stored.GetData() && FbxTypeCompare(stored.GetData(), value, type);
    FbxPropertyValue converted(nullptr, type);
    return converted.GetData() && stored.Get(const_cast<void*>(converted.GetData()), type) &&
           FbxTypeCompare(converted.GetData(), value, type);
}

}  // namespace

bool FbxPropertyPage::Set(int id, const void* value, EFbxType type, bool checkValueEquality) {
    const FbxPropertyPage* holder = GetValueHolder(id);
    if (!holder) return false;
    Touch();
    if (checkValueEquality) {
        const FbxPropertyValue* inherited = mInstanceOf ? mInstanceOf->GetValue(id) : nullptr;
        if (inherited && EqualsValue(*inherited, value, type)) {
            if (holder != this) return false;
            return ChangePropertyItemState(id, FbxPropertyFlags::eInherit);
        }
    }
    if (holder == this) return FindLocal(id)->mValue->Set(value, type);

    ChangePropertyItemState(id, FbxPropertyFlags::eOverride);
    if (FindLocal(id)->mValue->Set(value, type)) return true;
    // Nothing was written, so nothing is overridden.
    ChangePropertyItemState(id, FbxPropertyFlags::eInherit);
    return false;
}

bool FbxPropertyPage::SetMinMax(int id, EValueIndex index, const void* value, EFbxType type) {
    FbxPropertyInfo* info = GetInfo(id);
    if (!info) return false;
    auto limit = std::make_unique<FbxPropertyValue>(nullptr, info->GetType());
    if (!limit->Set(value, type)) return false;
    info->mLimits[index] = std::move(limit);
    return true;
}

int FbxPropertyPage::GetFlags(int id) const {
    const int inherited = mInstanceOf ? mInstanceOf->GetFlags(id) : 0;
    const FbxPropertyEntry* entry = FindLocal(id);
    return entry ? entry->mFlags.GetMergedFlags(inherited) : inherited;
}

bool FbxPropertyPage::ModifyFlags(int id, int flags, bool value, bool checkEquality) {
    FbxPropertyEntry* local = FindLocal(id);
    const FbxPropertyEntry* above = mInstanceOf ? mInstanceOf->FindEntry(id) : nullptr;
    if (!local && !above) return false;
    if (above && checkEquality) {
        const int wanted = value ? flags : 0;
        if ((mInstanceOf->GetFlags(id) & flags) == wanted) {
            // As inherited: these bits needn't be owned.
            if (!local) return true;
            return SetFlagsInheritType(FbxPropertyFlags::eInherit, flags, id);
        }
    }
    if (!local) local = &GetOrCreateLocal(id, above->mParentId);
    return local->mFlags.ModifyFlags(flags, value);
}

FbxPropertyFlags::EInheritType FbxPropertyPage::GetFlagsInheritType(int flags, bool checkReferences,
                                                                    int id) const {
    for (const FbxPropertyPage* page = this; page; page = page->mInstanceOf) {
        const FbxPropertyEntry* entry = page->FindLocal(id);
        if (entry && entry->mFlags.GetMask()) return entry->mFlags.GetFlagsInheritType(flags);
        if (!checkReferences) break;
    }
    return FbxPropertyFlags::eInherit;
}

bool FbxPropertyPage::SetFlagsInheritType(EInheritType state, int flags, int id) {
    FbxPropertyEntry* local = FindLocal(id);
    const FbxPropertyEntry* above = mInstanceOf ? mInstanceOf->FindEntry(id) : nullptr;
    if (state == FbxPropertyFlags::eInherit) {
        if (!local) return above != nullptr;
        // A set bit would be read even when it isn't owned.
        if (above) local->mFlags.ModifyFlags(flags, false);
        local->mFlags.UnsetMask(flags);
        if (!local->mFlags.GetMask()) local->mFlags = FbxPropertyFlags();
        RemoveIfEmpty(id);
        return true;
    }
    if (state != FbxPropertyFlags::eOverride || !above) return false;
    if (!local) local = &GetOrCreateLocal(id, above->mParentId);
    return local->mFlags.SetFlags(flags, mInstanceOf->GetFlags(id));
}

void FbxPropertyPage::GetOverridden(std::vector<FbxPropertyHandle>& found) {
    for (const FbxPropertyEntry& entry : mEntries) {
        if (entry.mId > 0 && (entry.mValue || entry.mFlags.GetMask())) found.push_back({this, entry.mId});
    }
}

bool FbxPropertyPage::OverridesAnyOf(const std::vector<bool>& marked) const {
    for (const FbxPropertyEntry& entry : mEntries) {
        const auto id = static_cast<std::size_t>(entry.mId);
        if (id < marked.size() && marked[id] && (entry.mValue || entry.mFlags.GetMask())) return true;
    }
    return false;
}

}  // namespace fbxsdk
