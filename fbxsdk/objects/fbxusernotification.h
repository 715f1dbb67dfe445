// What a user should be told after an import or export: entries with details. A host that wants them gives
// the manager one of these; the manager owns it from then on.
#pragma once

#include <vector>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxMessageEmitter;

class FbxUserNotification {
public:
    struct Entry {
        int mId;
        int mClass;
        FbxString mTitle;
        FbxString mText;
        std::vector<FbxString> mDetails;
    };

    virtual ~FbxUserNotification() = default;
    // Clears and destroys the manager's notification, when it has one.
    static void Destroy(FbxManager* manager);

    // Adds an entry, or does nothing when there is one of this id.
    void AddEntry(int id, const FbxString& title, const FbxString& text, int entryClass = 0);
    // Adds a line to an entry; false when there is none of this id.
    bool AddDetail(int id, const FbxString& detail);
    void ClearAll() { mEntries.clear(); }
    const std::vector<Entry>& GetEntries() const { return mEntries; }

    // Where log messages go; not owned.
    void SetLogMessageEmitter(FbxMessageEmitter* emitter) { mLogMessageEmitter = emitter; }
    FbxMessageEmitter* GetLogMessageEmitter() const { return mLogMessageEmitter; }

private:
    std::vector<Entry> mEntries;
    FbxMessageEmitter* mLogMessageEmitter = nullptr;
};

}  // namespace fbxsdk
