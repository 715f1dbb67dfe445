// Named counts of what a file holds (models, materials and so on), filled by a reader when it opens the file.
#pragma once

#include <utility>
#include <vector>

#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

class FbxStatistics {
public:
    FbxStatistics() = default;
    FbxStatistics(const FbxStatistics&) = default;
    FbxStatistics& operator=(const FbxStatistics&) = default;
    virtual ~FbxStatistics() = default;

    void Reset();
    int GetNbItems() const;
    // False, and nothing written, for an index out of range.
    bool GetItemPair(int index, FbxString& name, int& count) const;
    // Only a reader's own statistics store items; the base refuses them.
    virtual bool AddItem(FbxString& name, int count);

protected:
    std::vector<std::pair<FbxString, int>> mItems;
};

}  // namespace fbxsdk
