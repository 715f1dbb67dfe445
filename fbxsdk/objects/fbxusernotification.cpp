/*
 * Keeps entries in the order they were added and finds them by a linear search for their id.
 * AddEntry keeps ids unique, which lets AddDetail stop at the first match.
 */
#include "fbxsdk/objects/fbxusernotification.h"

#include <algorithm>

#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

void FbxUserNotification::Destroy(FbxManager* manager) {
    FbxUserNotification* notification = manager ? manager->GetUserNotification() : nullptr;
    if (!notification) return;
    notification->ClearAll();
    delete notification;
    // The manager would otherwise keep a pointer to the deleted object.
    manager->SetUserNotification(nullptr);
}

void FbxUserNotification::AddEntry(int id, const FbxString& title, const FbxString& text, int entryClass) {
    const bool known =
        std::any_of(mEntries.begin(), mEntries.end(), [id](const Entry& e) { return e.mId == id; });
    if (!known) mEntries.push_back({id, entryClass, title, text, {}});
}

bool FbxUserNotification::AddDetail(int id, const FbxString& detail) {
    for (Entry& entry : mEntries) {
        if (entry.mId != id) continue;
        entry.mDetails.push_back(detail);
        return true;
    }
    return false;
}

}  // namespace fbxsdk
