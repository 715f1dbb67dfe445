// The summary that files before version 7 have behind their main section, and the records of it that stand
// elsewhere as well: the texts about a document and its thumbnail. FbxReaderFbxBase reads these.
#pragma once

#include <iterator>
#include <vector>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// The types whose objects a summary counts.
inline constexpr const char* kSummaryTypes[] = {"Model", "Device",     "Character",
                                                "Actor", "Constraint", "Media"};

// Borrows what it points to.
struct FbxFileSummary {
    bool mIsTemplate = false;
    bool mHasPassword = false;
    int mCounts[std::size(kSummaryTypes)] = {};
    // May be null.
    FbxDocumentInfo* mInfo = nullptr;
    FbxString mCurrentTake;
    std::vector<const FbxTakeInfo*> mTakes;
};

// The whole "Summary" record, into the section that is open.
void WriteSummary(FbxIO& container, const FbxFileSummary& summary);

// Each writes nothing where there is nothing: for null, and for a thumbnail without a picture.
void WriteOldSceneInfo(FbxIO& container, const FbxDocumentInfo* info);
void WriteOldThumbnail(FbxIO& container, const FbxThumbnail* thumbnail);

// The clip that a file names as the current one: that of the scene, or another one when that was removed or
// renamed, or isn't saved.
FbxString GetCurrentTakeName(const FbxScene& scene);

// The free texts of a document info, as files of all versions have them.
void WriteMetaData(FbxIO& container, const FbxDocumentInfo& info);

}  // namespace fbxsdk
