// The counts that an FBX reader gathers for its importer; equal names aren't merged.
#pragma once

#include "fbxsdk/fileio/fbxstatistics.h"

namespace fbxsdk {

class FbxStatisticsFbx : public FbxStatistics {
public:
    bool AddItem(FbxString& name, int count) override {
        mItems.emplace_back(name, count);
        return true;
    }
};

}  // namespace fbxsdk
