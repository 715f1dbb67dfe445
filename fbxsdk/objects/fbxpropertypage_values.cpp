// Values, limits and flags of a property page, with their inheritance.
#include "fbxsdk/objects/fbxpropertypage.h"

#include <charconv>
#include <optional>
#include <utility>

#include "fbxsdk/objects/fbxpropertyhandle.h"
#include "fbxsdk/objects/fbxpropertytypes.h"

namespace fbxsdk {

namespace {

// The index of the item of that text, else the whole number that the text is.
std::optional<int> ReadEnumText(const FbxEnumList* items, const FbxString& text) {
    // An item's text wins over its reading as a number: where the item at index 0 is called "2",
    // the text "2" gives 0.
    if (items && items->Holds(text)) return items->FindIndex(text);
    int number = 0;
    const char* end = text.Buffer() + text.GetLen();
    const auto [stop, error] = std::from_chars(text.Buffer(), end, number);
    // The number must fill the whole text: "12" gives 12, but "12a" stops at the letter and gives
    // nothing, as does an empty text.
    if (error != std::errc() || stop != end) return std::nullopt;
    return number;
}

}  // namespace

// The type of `converted` decides the target, so the caller must construct it with the property's
// type. Only text meant for an enumeration is handled here; every other pair of types is left to
// FbxPropertyValue::Set.
bool FbxPropertyPage::Convert(int id, const void* value, EFbxType type, FbxPropertyValue& converted) const {
    const EFbxType ownType = converted.GetType();
    if (type != eFbxString || (ownType != eFbxEnum && ownType != eFbxEnumM))
        return converted.Set(value, type);
    const FbxPropertyInfo* info = GetInfo(id);
    const std::optional<int> item =
        ReadEnumText(info ? info->mEnumList.get() : nullptr, *static_cast<const FbxString*>(value));
    return item && converted.Set(*item);
}

bool FbxPropertyPage::Holds(int id, const void* value, EFbxType type) const {
    const FbxPropertyValue* present = GetValue(id);
    if (!present) return false;
    // Starts from the present value, as Set does, so both make the same result of a value with
    // fewer components.
    FbxPropertyValue converted(present->GetData(), present->GetType());
    return Convert(id, value, type, converted) &&
           FbxTypeCompare(present->GetData(), converted.GetData(), present->GetType());
}

bool FbxPropertyPage::Set(int id, const void* value, EFbxType type, bool checkValueEquality) {
    const FbxPropertyPage* holder = GetValueHolder(id);
    if (!holder) return false;
    const FbxPropertyValue& present = *holder->FindLocal(id)->mValue;
    if (present.GetType() != type) {
        // Components that the given type lacks stay as they are.
        FbxPropertyValue converted(present.GetData(), present.GetType());
        // The second call gets a value of the present type, so it passes this branch and the
        // recursion ends there.
        return Convert(id, value, type, converted) &&
               Set(id, converted.GetData(), converted.GetType(), checkValueEquality);
    }
    // The stamp moves before the outcome is known, so it may also change when nothing gets stored.
    Touch();
    if (checkValueEquality) {
        // Asks the page above and not the holder, since this page may hold a value itself and the
        // comparison is with what would show without it.
        const FbxPropertyValue* inherited = mInstanceOf ? mInstanceOf->GetValue(id) : nullptr;
        if (inherited && inherited->GetData() && FbxTypeCompare(inherited->GetData(), value, type)) {
            // With a default of 1 and nothing held here, setting 1 changes nothing and gives
            // false. If this page holds 2, setting 1 drops the 2, and the property follows the
            // default again.
            if (holder != this) return false;
            return ChangePropertyItemState(id, FbxPropertyFlags::eInherit);
        }
    }
    if (holder == this) return FindLocal(id)->mValue->Set(value, type);

    // Gives this page its own copy first; writing to the holder's value would change it for every
    // other instance that reads it.
    ChangePropertyItemState(id, FbxPropertyFlags::eOverride);
    if (FindLocal(id)->mValue->Set(value, type)) return true;
    // Nothing was written, so nothing is overridden.
    ChangePropertyItemState(id, FbxPropertyFlags::eInherit);
    return false;
}

bool FbxPropertyPage::SetMinMax(int id, EValueIndex index, const void* value, EFbxType type) {
    FbxPropertyInfo* info = GetInfo(id);
    if (!info) return false;
    // Converted into a separate value and moved in only on success, so a value that can't be
    // converted leaves the old limit in place.
    auto limit = std::make_unique<FbxPropertyValue>(nullptr, info->GetType());
    if (!limit->Set(value, type)) return false;
    info->mLimits[index] = std::move(limit);
    return true;
}

int FbxPropertyPage::GetFlags(int id) const {
    // The recursion reaches the top of the chain first; on the way back each page merges its own
    // flags over the result from above.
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
        // All the given bits must match to count as inherited. For flags 6 to be set, an inherited
        // 7 matches (7 & 6 is 6), but an inherited 2 doesn't, and then this page takes both bits.
        if ((mInstanceOf->GetFlags(id) & flags) == wanted) {
            // As inherited: these bits needn't be owned.
            if (!local) return true;
            return SetFlagsInheritType(FbxPropertyFlags::eInherit, flags, id);
        }
    }
    // `above` can't be null here: without a local entry, the first check has already returned.
    if (!local) local = &GetOrCreateLocal(id, above->mParentId);
    return local->mFlags.ModifyFlags(flags, value);
}

FbxPropertyFlags::EInheritType FbxPropertyPage::GetFlagsInheritType(int flags, bool checkReferences,
                                                                    int id) const {
    for (const FbxPropertyPage* page = this; page; page = page->mInstanceOf) {
        const FbxPropertyEntry* entry = page->FindLocal(id);
        // The nearest page that owns any flag decides, even if it owns none of those asked about;
        // pages further up aren't consulted then.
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
        // Once no bit is owned, the flags go back to their initial state, so that they don't keep
        // an otherwise unused entry alive. `local` must not be used after the next call, which may
        // remove the entry.
        if (!local->mFlags.GetMask()) local->mFlags = FbxPropertyFlags();
        RemoveIfEmpty(id);
        return true;
    }
    if (state != FbxPropertyFlags::eOverride || !above) return false;
    if (!local) local = &GetOrCreateLocal(id, above->mParentId);
    // Owning starts with the inherited bits, so the flags read the same as before, but later
    // changes above no longer reach them.
    return local->mFlags.SetFlags(flags, mInstanceOf->GetFlags(id));
}

void FbxPropertyPage::GetOverridden(std::vector<FbxPropertyHandle>& found) {
    for (const FbxPropertyEntry& entry : mEntries) {
        // The mask counts, not the flags' values: a flag that this page owns as cleared is an
        // override too.
        if (entry.mId > 0 && (entry.mValue || entry.mFlags.GetMask())) found.push_back({this, entry.mId});
    }
}

bool FbxPropertyPage::OverridesAnyOf(const std::vector<bool>& marked) const {
    for (const FbxPropertyEntry& entry : mEntries) {
        const auto id = static_cast<std::size_t>(entry.mId);
        // Ids past the end of `marked` count as unmarked, so the vector may be shorter than the
        // range of ids.
        if (id < marked.size() && marked[id] && (entry.mValue || entry.mFlags.GetMask())) return true;
    }
    return false;
}

}  // namespace fbxsdk
