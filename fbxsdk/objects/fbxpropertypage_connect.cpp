// The connections of a property page.
#include "fbxsdk/objects/fbxpropertypage.h"

#include <algorithm>

#include "fbxsdk/objects/fbxpropertyhandle.h"

namespace fbxsdk {

// Looks at this page's own entry only. A record found higher in the chain would belong to that
// other page's property, so the chain isn't followed.
FbxPropertyConnect* FbxPropertyPage::GetConnect(int id) const {
    if (id == 0) return const_cast<FbxPropertyConnect*>(&mRootConnect);
    const FbxPropertyEntry* entry = FindLocal(id);
    return entry ? entry->mConnect : nullptr;
}

FbxPropertyConnect* FbxPropertyPage::GetOrCreateConnect(int id) {
    if (id == 0) return &mRootConnect;
    FbxPropertyEntry* entry = FindLocal(id);
    if (!entry) {
        const FbxPropertyEntry* above = FindEntry(id);
        if (!above) return nullptr;
        // The entry made for an inherited property carries just its place in the tree and, below,
        // the record; description and value stay null and are still read from above.
        entry = &GetOrCreateLocal(id, above->mParentId);
    }
    if (!entry->mConnect) entry->mConnect = new FbxPropertyConnect(this, id);
    return entry->mConnect;
}

bool FbxPropertyPage::ConnectSrc(int dstId, FbxPropertyPage* srcPage, int srcId, FbxConnection::EType type) {
    if (!srcPage || (srcPage == this && srcId == dstId)) return false;
    FbxPropertyConnect* destination = GetOrCreateConnect(dstId);
    FbxPropertyConnect* source = srcPage->GetOrCreateConnect(srcId);
    return destination && source && destination->mConnectionPoint.ConnectSrc(&source->mConnectionPoint, type);
}

bool FbxPropertyPage::DisconnectSrc(int dstId, FbxPropertyPage* srcPage, int srcId) {
    // GetConnect creates nothing, so asking to disconnect what was never connected leaves the page
    // unchanged and returns false.
    FbxPropertyConnect* destination = GetConnect(dstId);
    FbxPropertyConnect* source = srcPage ? srcPage->GetConnect(srcId) : nullptr;
    return destination && source && destination->mConnectionPoint.DisconnectSrc(&source->mConnectionPoint);
}

bool FbxPropertyPage::IsConnectedSrc(int dstId, const FbxPropertyPage* srcPage, int srcId) const {
    const FbxPropertyConnect* destination = GetConnect(dstId);
    FbxPropertyConnect* source = srcPage ? srcPage->GetConnect(srcId) : nullptr;
    return destination && source && destination->mConnectionPoint.IsConnectedSrc(&source->mConnectionPoint);
}

void FbxPropertyPage::GetConnected(std::vector<FbxPropertyHandle>& found) {
    // The root is left out because its record is mRootConnect, while these entries get theirs from
    // GetOrCreateConnect, which returns early for id 0.
    for (const FbxPropertyEntry& entry : mEntries) {
        if (entry.mConnect) found.push_back({this, entry.mId});
    }
}

int FbxPropertyPage::GetNextConnected(int id) const {
    // Comparing with <= makes lower_bound skip the given id itself: with entries 0, 3 and 7 and id
    // 3, it lands on 7. This needs the entries sorted by id.
    const auto isUpTo = [](const FbxPropertyEntry& entry, int last) { return entry.mId <= last; };
    const auto* entry = std::lower_bound(mEntries.begin(), mEntries.end(), id, isUpTo);
    while (entry != mEntries.end() && !entry->mConnect)
        ++entry;
    return entry != mEntries.end() ? entry->mId : -1;
}

}  // namespace fbxsdk
