/*
 * Serves name and count pairs by index from a list that this base reads and clears but leaves to
 * derived classes to fill.
 */
#include "fbxsdk/fileio/fbxstatistics.h"

namespace fbxsdk {

void FbxStatistics::Reset() {
    mItems.clear();
}

int FbxStatistics::GetNbItems() const {
    return static_cast<int>(mItems.size());
}

bool FbxStatistics::GetItemPair(int index, FbxString& name, int& count) const {
    if (index < 0 || index >= GetNbItems()) return false;
    name = mItems[index].first;
    count = mItems[index].second;
    return true;
}

bool FbxStatistics::AddItem(FbxString&, int) {
    return false;
}

}  // namespace fbxsdk
