// A list of bindings, which it owns: what binding tables and binding operators have in common. Never made by
// itself.
#pragma once

#include <cstddef>

#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertyt.h"
#include "fbxsdk/shading/fbxbindingtableentry.h"

namespace fbxsdk {

class FbxBindingTableBase : public FbxObject {
    FBX_ABSTRACT_OBJECT(FbxBindingTableBase, FbxObject);

public:
    // A new, empty entry at the end. References to the others end with this call.
    FbxBindingTableEntry& AddNewEntry();
    void RemoveAllEntries() { mEntries.clear(); }
    std::size_t GetEntryCount() const { return mEntries.size(); }
    // The index must be below the count.
    FbxBindingTableEntry& GetEntry(std::size_t index) { return mEntries[index]; }
    const FbxBindingTableEntry& GetEntry(std::size_t index) const { return mEntries[index]; }
    // The first entry of exactly that source or destination, or null.
    const FbxBindingTableEntry* GetEntryForSource(const char* source) const;
    const FbxBindingTableEntry* GetEntryForDestination(const char* destination) const;

    // Copies the entries without their user data.
    FbxObject& Copy(const FbxObject& other) override;

private:
    FbxHeapVector<FbxBindingTableEntry> mEntries;
};

}  // namespace fbxsdk
