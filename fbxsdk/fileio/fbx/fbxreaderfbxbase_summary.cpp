// The summary that files before version 7 may have behind their main section.
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"
#include "fbxsdk/fileio/fbx/fbxsummaryrecords.h"
#include "fbxsdk/fileio/fbxiosettings.h"

namespace fbxsdk {

// Carries a file's summary between the container and the reader's options, scene info copy and
// take infos. An extension section is read through ReadSummary and written through WriteSummary,
// and both directions use CountOption for the names of the counts, so what one stores the other
// finds. ReadOptionsInMainSection gathers some of the same options from the main section's own
// records instead.
FbxString FbxReaderFbxBase::CountOption(const char* type) {
    return OptionPath(type) + "_Count";
}

bool FbxReaderFbxBase::ReadOptionsInExtensionSection(int& section) {
    // The search runs backwards, so the last section with a summary wins. The caller's index
    // changes only when one is found.
    for (int i = mContainer->ProjectGetExtensionSectionCount() - 1; i >= 0; --i) {
        if (!mContainer->ProjectOpenExtensionSection(i)) continue;
        const bool isFound =
            InRecord(*mContainer, "Summary", [this] { InBlock(*mContainer, [this] { ReadSummary(); }); });
        mContainer->ProjectCloseSection();
        if (!isFound) continue;
        section = i;
        return true;
    }
    return false;
}

void FbxReaderFbxBase::ReadSummary() {
    constexpr int kFirstVersionWithSceneInfo = 101;
    // A summary without a version counts as 100, which is below 101, so no scene info is read from
    // it.
    const int version = mContainer->FieldReadI("Version", 100);
    if (mIOSettings) {
        mIOSettings->SetBoolProp(OptionPath("Template"), mContainer->FieldReadB("Template"));
        mIOSettings->SetBoolProp(OptionPath("Password_Enable"), mContainer->FieldReadB("PasswordProtection"));
        InBlock(*mContainer, "ContentCount", [this] {
            for (const char* type : kSummaryTypes)
                mIOSettings->SetIntProp(CountOption(type), mContainer->FieldReadI(type));
        });
    }
    if (version >= kFirstVersionWithSceneInfo) {
        // The member is about to be overwritten, so the copy from an earlier read is destroyed
        // first.
        if (mSceneInfoCopy) mSceneInfoCopy->Destroy();
        mSceneInfoCopy = ReadDocumentInfo();
    }
    ReadTakeOptions();
}

bool FbxReaderFbxBase::WriteOptionsInExtensionSection(bool overwriteLast) {
    if (!mContainer->ProjectCreateExtensionSection(overwriteLast)) {
        // The error is cleared because the return value alone reports that no section could be
        // made.
        mStatus.Clear();
        return false;
    }
    FbxFileSummary summary;
    if (mIOSettings) {
        summary.mIsTemplate = GetOption("Template", false);
        summary.mHasPassword = GetOption("Password_Enable", false);
        for (std::size_t i = 0; i < std::size(kSummaryTypes); ++i)
            summary.mCounts[i] = mIOSettings->GetIntProp(CountOption(kSummaryTypes[i]), 0);
        summary.mCurrentTake = mIOSettings->GetStringProp(OptionPath("Current_Take_Name"), "");
    }
    summary.mInfo = mSceneInfoCopy;
    for (const FbxTakeInfo* takeInfo : mTakeInfos)
        summary.mTakes.push_back(takeInfo);
    WriteSummary(*mContainer, summary);
    return mContainer->ProjectCloseSection();
}

void FbxReaderFbxBase::ReadOptionsInMainSection() {
    mContainer->FieldReadResetPosition();
    if (mIOSettings) {
        mIOSettings->SetBoolProp(OptionPath("Password_Enable"), mContainer->IsPasswordProtected());
        mIOSettings->SetIntProp(CountOption("Model"), mContainer->FieldGetInstanceCount("Model"));
        bool isTemplate = false;
        // Each call takes the next "Model" record, so the loop ends at the template's name or when
        // no record is left.
        while (!isTemplate && InRecord(*mContainer, "Model", [&] {
            isTemplate = FbxObject::RemovePrefix(mContainer->FieldReadS()) == "~fbxexport~";
        })) {
        }
        if (isTemplate) mIOSettings->SetBoolProp(OptionPath("Template"), true);
        mIOSettings->SetIntProp(CountOption("Device"), mContainer->FieldGetInstanceCount("Device"));
    }
    ReadTakeOptions();
    // The loop above has moved through the records; later reads start at the beginning again.
    mContainer->FieldReadResetPosition();
}

}  // namespace fbxsdk
