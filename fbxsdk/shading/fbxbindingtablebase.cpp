/*
 * Adds, finds and copies the entries of a binding list. Searches go from the front, so the
 * earliest of several equal names wins, and a null name finds nothing.
 */
#include "fbxsdk/shading/fbxbindingtablebase.h"

#include <cstring>

namespace fbxsdk {

FbxBindingTableEntry& FbxBindingTableBase::AddNewEntry() {
    return mEntries.emplace_back();
}

const FbxBindingTableEntry* FbxBindingTableBase::GetEntryForSource(const char* source) const {
    for (const FbxBindingTableEntry& entry : mEntries) {
        if (source && std::strcmp(entry.GetSource(), source) == 0) return &entry;
    }
    return nullptr;
}

const FbxBindingTableEntry* FbxBindingTableBase::GetEntryForDestination(const char* destination) const {
    for (const FbxBindingTableEntry& entry : mEntries) {
        if (destination && std::strcmp(entry.GetDestination(), destination) == 0) return &entry;
    }
    return nullptr;
}

FbxObject& FbxBindingTableBase::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    // Replaces the whole list, so references to former entries end here.
    mEntries = static_cast<const FbxBindingTableBase&>(other).mEntries;
    // The pointers belong to the host of the other table and must not be shared.
    for (FbxBindingTableEntry& entry : mEntries)
        entry.SetUserDataPtr(nullptr);
    return *this;
}

}  // namespace fbxsdk
