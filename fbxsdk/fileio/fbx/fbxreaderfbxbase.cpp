// Options, progress and opening, as all readers of FBX files have them.
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"

#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbximporter.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/fileio/fbxprogress.h"

namespace fbxsdk {

FbxReaderFbxBase::FbxReaderFbxBase(FbxManager& manager, FbxImporter& importer, FbxReader& reader,
                                   FbxStatus& status)
    : mManager(manager),
      mImporter(importer),
      mReader(reader),
      mStatus(status),
      mIOSettings(importer.GetIOSettings()) {
    // Names that differ in case, such as "Cube" and "cube", belong to different nodes.
    mNodeNames.SetCaseSensitive(true);
}

FbxReaderFbxBase::~FbxReaderFbxBase() {
    ClearTakeInfos();
    // The pointer is a weak one: if the info was destroyed elsewhere it is null by now, and isn't
    // destroyed twice.
    if (mSceneInfoCopy) mSceneInfoCopy->Destroy();
}

void FbxReaderFbxBase::ClearTakeInfos() {
    for (FbxTakeInfo* takeInfo : mTakeInfos)
        FbxDelete(takeInfo);
    // The pointers are dangling after the loop, and the destructor comes through here again.
    mTakeInfos.Clear();
}

FbxString FbxReaderFbxBase::OptionPath(const char* name) {
    return FbxString("Import|AdvOptGrp|FileFormat|Fbx|") + name;
}

bool FbxReaderFbxBase::GetOption(const char* name, bool defaultValue) const {
    return mIOSettings ? mIOSettings->GetBoolProp(OptionPath(name), defaultValue) : defaultValue;
}

void FbxReaderFbxBase::StepProgress(const FbxObject* object) {
    if (mProgress && !mProgressPaused) mProgress->Update(1.0f, object->GetName());
}

bool FbxReaderFbxBase::ReadPassword(const char* password) {
    // A file without protection accepts any password, also an empty one.
    return !mContainer->IsPasswordProtected() || mContainer->CheckPassword(password);
}

void FbxReaderFbxBase::MakeContainer(bool wideHeaders) {
    constexpr int kDefaultCacheSize = 8;
    // Shares the reader's status, so what goes wrong in the container shows up there. A former
    // container is destroyed here, and mContainer has to be set anew below.
    mOwnContainer = std::make_unique<FbxIO>(wideHeaders ? FbxIO::e64Bit : FbxIO::e32Bit, mStatus);
    mOwnContainer->CacheSize(
        mIOSettings ? mIOSettings->GetIntProp("Import|AdvOptGrp|Cache|CacheSize", kDefaultCacheSize)
                    : kDefaultCacheSize);
    mContainer = mOwnContainer.get();
}

bool FbxReaderFbxBase::OpenForRead(bool isOwnFile) {
    // Reset before the first check, so that each early return leaves it false and the importer
    // learns that no document was changed.
    mHasOpened = false;
    mLacksShapes = false;
    mRebuiltSize = 0;
    if (!mContainer) {
        mStatus.SetCode(FbxStatus::eUnknownError, "File not opened");
        return false;
    }
    // The value -1 means that no section is open yet. If one is open, the reader's own file starts
    // again from the beginning, as after reading its options, while a caller's container keeps its
    // position inside the outer document.
    if (mContainer->ProjectGetCurrentSection() == -1) {
        if (!mContainer->ProjectOpenMainSection()) {
            mStatus.SetCode(FbxStatus::eInvalidFile, "File is corrupted %s", mContainer->GetFilename());
            return false;
        }
    } else if (isOwnFile) {
        mContainer->FieldReadResetPosition();
    }
    // The budget follows the size of the file. A document inside another goes on with what is left
    // of the outer one's, so nesting doesn't bring fresh room.
    if (isOwnFile) mContainer->GetReadBudget().Start(mContainer->GetFileSize());
    const FbxString password = mIOSettings ? mIOSettings->GetStringProp(OptionPath("Password"), "") : "";
    mHasOpened = !isOwnFile || ReadPassword(password);
    if (!mHasOpened) mStatus.SetCode(FbxStatus::eInvalidPassword, "Wrong password");
    return mHasOpened;
}

bool FbxReaderFbxBase::IsFileDamaged() const {
    // Inside another document the container reports to that one's reader.
    return mStatus.GetCode() == FbxStatus::eInvalidFile ||
           mContainer->GetStatus().GetCode() == FbxStatus::eInvalidFile;
}

bool FbxReaderFbxBase::HasReadWholeFile() {
    // With this option the answer is true before damage or the budget is looked at, and the status
    // stays as it is.
    if (GetOption("RelaxedFbxCheck", false)) return true;
    // For a document inside another one, that one's reader asks.
    if (mContainer == mOwnContainer.get() && mContainer->HasDamage())
        mStatus.SetCode(FbxStatus::eInvalidFile, "File is corrupted %s", mContainer->GetFilename());
    // Comes after the check for damage, so where both apply the status names the memory.
    if (mContainer->GetReadBudget().IsExceeded())
        mStatus.SetCode(FbxStatus::eInsufficientMemory, "The file would take too much memory");
    return !IsFileDamaged() && !mLacksShapes && !mContainer->GetReadBudget().IsExceeded();
}

FbxString FbxReaderFbxBase::GetMediaFolder(bool create) {
    const FbxString folder =
        mIOSettings ? mIOSettings->GetStringProp("Import|IncludeGrp|EmbedTexture|ExtractFolder", "") : "";
    return mContainer->GetMediaDirectory(create, folder);
}

void FbxReaderFbxBase::StoreMediaFolder(FbxDocument* document) {
    // Asks without creating the folder, and before the document info is made, so a document
    // without extracted media doesn't get an info for nothing.
    const FbxString mediaFolder = GetMediaFolder(false);
    if (mediaFolder.IsEmpty()) return;
    if (!document->GetDocumentInfo()) document->SetDocumentInfo(FbxDocumentInfo::Create(&mManager, ""));
    document->GetDocumentInfo()->DocumentEmbeddedUrl.Set(mediaFolder);
}

bool FbxReaderFbxBase::ReadPropertiesAndFlags(FbxObject* object) {
    // Reported before the properties are read, so the progress shows the object that is being
    // worked on.
    StepProgress(object);
    return ReadProperties(object);
}

}  // namespace fbxsdk
