/*
 * Opens a source by name, file object or stream and reads it into a document through a reader that
 * the plugin registry creates for the format. Initialize resets the importer and ends in FileOpen,
 * which opens the reader and takes over its header. Import and the questions about takes go
 * through UseReader, which opens the source again where needed. Takes are kept as copies, and the
 * choices made in them are handed to the reader on import. A worker shares reader and status with
 * the caller's thread, so Import and Reset wait for it first.
 */
#include "fbxsdk/fileio/fbximporter.h"

#include <algorithm>
#include <initializer_list>
#include <new>

#include "fbxsdk/base/fbxfile.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxstream.h"
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5.h"
#include "fbxsdk/fileio/fbxembeddedfilecallback.h"
#include "fbxsdk/fileio/fbxfilework.h"
#include "fbxsdk/fileio/fbxiopluginregistry.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/objects/fbxmanager.h"

namespace fbxsdk {

void FbxImporter::Construct(const FbxObject* from) {
    FbxIOBase::Construct(from);
    Reset();
}

// Reset comes before the base's Destruct because it waits for a worker that still uses this
// object.
void FbxImporter::Destruct(bool recursive) {
    Reset();
    FbxIOBase::Destruct(recursive);
}

// -- Opening and closing --

bool FbxImporter::Initialize(const char* fileName, int fileFormat, FbxIOSettings* ioSettings) {
    Reset();
    SetOrCreateIOSettings(ioSettings, false);
    mFileFormat = fileFormat < 0 ? DetectReaderFileFormat(fileName) : fileFormat;
    FbxIOBase::Initialize(fileName, mFileFormat, ioSettings);
    return FileOpen(mFileName, nullptr, nullptr);
}

// Takes over the file. One that is already held is let go before Reset, which would otherwise
// delete it. The format passed in is ignored in favour of 0.
bool FbxImporter::Initialize(FbxFile* file, int, FbxIOSettings* ioSettings) {
    // The file of the last import may be read again.
    if (file && file == mFile.get()) static_cast<void>(mFile.release());
    Reset();
    SetOrCreateIOSettings(ioSettings, false);
    mFileFormat = 0;
    return FileOpen(nullptr, file, nullptr);
}

bool FbxImporter::Initialize(FbxStream* stream, void* streamData, int fileFormat, FbxIOSettings* ioSettings) {
    Reset();
    SetOrCreateIOSettings(ioSettings, false);
    mFileFormat = fileFormat < 0 && stream ? stream->GetReaderID() : fileFormat;
    return FileOpen(nullptr, nullptr, stream, streamData);
}

bool FbxImporter::FileOpen(const char* fileName, FbxFile* file, FbxStream* stream, void* streamData) {
    if (!file && !stream && (!fileName || !*fileName)) {
        mStatus.SetCode(FbxStatus::eUnknownError, "Uninitialized filename");
        return false;
    }
    // Must precede the assignments below, since it clears the same members. It leaves mFileName
    // alone, which OpenReader opens when there is neither stream nor file.
    FileClose();
    mFile.reset(file);
    mStream = stream;
    mStreamData = streamData;
    if (!OpenReader() || !ReadHeader()) return false;

    // A file can name any number of objects.
    float total = 0.0f;
    FbxString name;
    for (int i = 0, count = 0; mStatistics.GetItemPair(i, name, count); ++i)
        total += static_cast<float>(count);
    mProgress.SetTotal(total);
    return true;
}

// Works from the stored source alone, so that EnsureReader can open the same one again. A stream
// goes before a file, and a file before the name.
bool FbxImporter::OpenReader() {
    mReader.reset(GetFbxManager()->GetIOPluginRegistry()->CreateReader(*GetFbxManager(), *this, mFileFormat));
    if (!mReader) {
        mStatus.SetCode(FbxStatus::eUnknownError, "Unexpected file type");
        mFile.reset();
        return false;
    }
    bool isOpen = false;
    if (mStream) {
        if (!mReader->SupportsStreams()) {
            mStatus.SetCode(FbxStatus::eUnknownError, "Reader doesn't support streams");
            return false;
        }
        isOpen = mReader->FileOpen(mStream, mStreamData);
    } else if (mFile) {
        isOpen = mReader->FileOpen(mFile.get());
    } else {
        const int flags = (mParseForGlobalSettings ? FbxReader::eParseForGlobalSettings : 0) |
                          (mParseForStatistics ? FbxReader::eParseForStatistics : 0);
        isOpen = mReader->FileOpen(mFileName, static_cast<FbxReader::EFileOpenSpecialFlags>(flags));
    }
    // This drops the source too. The next use then tries mFileName, which is empty after a stream
    // or file object and gives an error.
    if (!isOpen) FileClose();
    return isOpen;
}

bool FbxImporter::ReadHeader() {
    mReader->GetAxisInfo(&mAxisSystem, &mSystemUnit);
    mReader->GetFrameRate(mFrameRate);
    mReader->GetStatistics(&mStatistics);
    mReader->GetVersion(mMajor, mMinor, mRevision);
    if (!IsFBX()) return true;
    // Version 7.7 passes and 8.0 doesn't. FileClose keeps the version numbers, so GetFileVersion
    // can still tell which one was refused.
    if (mMajor > 7) {
        const int major = mMajor;
        FileClose();
        mStatus.SetCode(FbxStatus::eUnsupportedFileVersion,
                        "FBX File version %d is not supported in this product", major);
        return false;
    }
    FbxIODefaultRenderResolution& resolution = mHeaderInfo.mDefaultRenderResolution;
    resolution.mIsOK = mReader->GetDefaultRenderResolution(resolution.mCameraName, resolution.mResolutionMode,
                                                           resolution.mResolutionW, resolution.mResolutionH);
    return true;
}

// Keeps the name, the version and the copied takes, which Reset drops. The reader ends before
// mFile, which it was given as a bare pointer.
void FbxImporter::FileClose() {
    mReader.reset();
    mAxisSystem = FbxAxisSystem::ModelerYUp;
    mSystemUnit = FbxSystemUnit::cm;
    mStatistics.Reset();
    mFrameRate = FbxTime::eDefaultMode;
    mFile.reset();
    mStream = nullptr;
    mStreamData = nullptr;
    mOptionsGathered = false;
}

// Waits first, since a worker may still use what is cleared here. The extraction folder and the
// parse switches stay for the next source, but the callback is forgotten.
void FbxImporter::Reset() {
    mWorker.Wait();
    FileClose();
    mTakeInfos.clear();
    mActiveAnimStackName.Clear();
    if (mSceneInfo) mSceneInfo->Destroy();
    mMajor = mMinor = mRevision = 0;
    mFileName.Clear();
    mStatus.Clear();
    mHeaderInfo.Reset();
    mEmbeddedFileReadCallback = nullptr;
}

// -- Importing --

namespace {

// Keeps objects that an import needs out of the document that it clears first, until it is done.
class FbxOutsideDocument {
public:
    FbxOutsideDocument(FbxDocument* document, std::initializer_list<FbxObject*> objects)
        : mDocument(document) {
        // Collecting is finished before the first object is removed. If emplace_back threw after a
        // removal, nothing would put the object back, as no destructor runs for a constructor that
        // throws.
        for (FbxObject* object : objects) {
            if (document && object && IsInside(*object)) mObjects.emplace_back(object);
        }
        // The holder may be a document nested in this one. The object leaves that holder but later
        // returns to mDocument itself.
        for (FbxObject* object : mObjects)
            object->GetDocument()->RemoveMember(object);
    }
    FbxOutsideDocument(const FbxOutsideDocument&) = delete;
    FbxOutsideDocument& operator=(const FbxOutsideDocument&) = delete;
    ~FbxOutsideDocument() {
        // An exception leaving a destructor would end the program, so running out of memory is
        // caught here.
        try {
            for (FbxObject* object : mObjects) {
                // Skips objects destroyed during the import. Without a document the list is empty,
                // and mDocument is never used.
                if (object) mDocument->AddMember(object);
            }
        } catch (const std::bad_alloc&) {
            // Then they end with the manager.
        }
    }

private:
    bool IsInside(const FbxObject& object) const {
        const FbxDocument* holder = object.GetDocument();
        // Climbs from holder to holder; an object in no document ends at null and counts as
        // outside.
        while (holder && holder != mDocument)
            holder = holder->GetDocument();
        return holder != nullptr;
    }

    FbxDocument* mDocument;
    std::vector<FbxWeakPtr<FbxObject>> mObjects;
};

}  // namespace

// For a non-blocking import true means only that the worker has started; the result comes from
// IsImporting.
bool FbxImporter::Import(FbxDocument* document, bool nonBlocking) {
    mWorker.Wait();
    // What went wrong before must not stop the reader now.
    mStatus.Clear();
    return RunFileWork(mStatus, FbxStatus::eUnknownError, [&] {
        if (!nonBlocking) return ImportProcess(document);
        // Captures the document by value, because the work goes on after this call has returned
        // and its parameters are gone.
        if (StartWorker([this, document] { return ImportProcess(document); })) return true;
        mStatus.SetCode(FbxStatus::eUnknownError);
        return false;
    });
}

bool FbxImporter::IsImporting(bool& importResult) {
    return mWorker.IsRunning(importResult);
}

bool FbxImporter::ImportProcess(FbxDocument* document) {
    // Has to live until the reader is done. An importer, settings or callback belonging to the
    // document would otherwise go with its old contents in the middle of the work.
    const FbxOutsideDocument outside(document, {this, mIOSettings, mEmbeddedFileReadCallback});
    const bool result = UseReader([&] { return ReadDocument(document); });
    // A cancelled import says so, whatever the reader put into the status.
    if (!result && mProgress.IsCanceled()) mStatus.SetCode(FbxStatus::eUnknownError, "Import cancelled");
    return result;
}

bool FbxImporter::ReadDocument(FbxDocument* document) {
    mReader->SetProgressHandler(&mProgress);
    if (!mEmbeddingExtractionFolder.IsEmpty())
        mReader->SetEmbeddingExtractionFolder(mEmbeddingExtractionFolder);
    mReader->SetEmbeddedFileCallback(mEmbeddedFileReadCallback);
    mProgress.Reset();
    if (IsFBX()) {
        if (mReader->GetReadOptions(true)) {
            // A caller who has asked for the takes may hold them, and has chosen among them.
            mOptionsGathered ? HandOverTakeChoices() : GatherOptionsInformation();
        } else if (mStatus.GetCode() == FbxStatus::eInsufficientMemory) {
            // Leaves the code as it is, because UseReader takes from it that the reader must be
            // opened anew.
            return false;
        } else {
            mStatus.SetCode(FbxStatus::eUnknownError);
        }
    }
    const bool result = mReader->Read(document);
    if (result && document) TakeSceneInfo(document);
    // By its URL a document finds its pictures.
    if (document && document->GetDocumentInfo() && !mReader->HasKeptDocument())
        document->GetDocumentInfo()->SrcDocumentUrl.Set(FbxPathUtils::Clean(GetFileName()));
    mProgress.Complete("");
    return result;
}

void FbxImporter::TakeSceneInfo(FbxDocument* document) {
    // Created even when there is no mSceneInfo to copy, so that ReadDocument has a place for the
    // source URL.
    if (!document->GetDocumentInfo()) document->SetDocumentInfo(FbxDocumentInfo::Create(GetFbxManager(), ""));
    FbxDocumentInfo* info = document->GetDocumentInfo();
    if (!info || !mSceneInfo) return;
    // Copy overwrites this URL, so one that the document already has is saved first and put back.
    // An empty one gives way to the copied value.
    const FbxString embeddedUrl = info->DocumentEmbeddedUrl.Get();
    info->Copy(*mSceneInfo);
    // The reader gave its own to the first document that it read into.
    if (!info->GetSceneThumbnail()) info->SetSceneThumbnail(mSceneInfo->GetSceneThumbnail());
    if (!embeddedUrl.IsEmpty()) info->DocumentEmbeddedUrl.Set(embeddedUrl);
}

// -- Scenes inside an open container, which have the layout of FBX 5 files --

namespace {

template <class Read>
bool ReadNested(FbxImporter& importer, FbxIO* container, Read read) {
    FbxStatus& status = importer.GetStatus();
    if (!container) {
        status.SetCode(FbxStatus::eUnknownError, "File not created");
        return false;
    }
    status.Clear();
    // A reader of its own, apart from mReader, so the source opened by Initialize isn't disturbed.
    // It reports into the importer's status.
    FbxReaderFbx5 reader(*importer.GetFbxManager(), importer, importer.GetFileFormat(), status);
    if (InNestedDocument(*container, [&] { return read(reader); })) return true;
    // Makes sure that a failure comes with an error, even if the reader gave none.
    if (!status.Error()) status.SetCode(FbxStatus::eUnknownError);
    return false;
}

}  // namespace

bool FbxImporter::Import(FbxDocument* document, FbxIO* container) {
    return ReadNested(*this, container, [&](FbxReaderFbx5& reader) {
        // The type is tested before the cast. Without a document, or with one that isn't a scene,
        // nothing is read and the call fails.
        return document && document->Is<FbxScene>() &&
               reader.Read(static_cast<FbxScene&>(*document), container);
    });
}

bool FbxImporter::GetImportOptions(FbxIO* container) {
    return ReadNested(*this, container,
                      [&](FbxReaderFbx5& reader) { return reader.GetReadOptions(container, true); });
}

// -- What the source says --

bool FbxImporter::EnsureReader() {
    // There is no reader before the first opening or after a failed one, so the name is tried,
    // with header and statistics read again.
    if (!mReader) return FileOpen(mFileName, nullptr, nullptr);
    if (mHasReaderStopped) {
        // Only the reader is replaced. Gathered takes stay, so pointers from GetTakeInfo remain
        // valid and the caller's choices still count. The old reader ends before the new one opens
        // the source.
        mReader.reset();
        if (!OpenReader()) return false;
    }
    // The caller may have given others since, or ended them.
    mReader->SetIOSettings(mIOSettings);
    return true;
}

template <class Use>
bool FbxImporter::UseReader(Use use) {
    if (!EnsureReader()) return false;
    // Where memory runs out the reader stops, and wouldn't find the rest of the file the next time.
    mHasReaderStopped = true;
    // If this throws, the mark stays set and the next use opens the source again. After a normal
    // return the status decides.
    const bool result = use();
    mHasReaderStopped = mStatus.GetCode() == FbxStatus::eInsufficientMemory;
    return result;
}

// Stores copies that outlive the reader. Earlier ones are destroyed, so pointers handed out by
// GetTakeInfo and GetSceneInfo end here.
void FbxImporter::GatherOptionsInformation() {
    mTakeInfos.clear();
    if (const FbxArray<FbxTakeInfo*>* takeInfos = mReader->GetTakeInfo()) {
        for (const FbxTakeInfo* takeInfo : *takeInfos)
            mTakeInfos.push_back(std::make_unique<FbxTakeInfo>(*takeInfo));
    }
    if (mSceneInfo) mSceneInfo->Destroy();
    if (FbxDocumentInfo* sceneInfo = mReader->GetSceneInfo()) {
        mSceneInfo = FbxDocumentInfo::Create(GetFbxManager(), "");
        mSceneInfo->Copy(*sceneInfo);
        mSceneInfo->SetSceneThumbnail(sceneInfo->GetSceneThumbnail());
    }
    if (mIOSettings) {
        mActiveAnimStackName =
            mIOSettings->GetStringProp("Import|AdvOptGrp|FileFormat|Fbx|Current_Take_Name", FbxString());
    }
}

// Matches takes by position, as both lists come from the same source, and stops at the shorter
// one. If the caller deselected the second of three, the reader's second is deselected too. Other
// changes to the copies don't reach the reader.
void FbxImporter::HandOverTakeChoices() {
    const FbxArray<FbxTakeInfo*>* takeInfos = mReader->GetTakeInfo();
    const std::size_t count = takeInfos ? static_cast<std::size_t>(takeInfos->GetCount()) : 0;
    for (std::size_t i = 0; i < std::min(count, mTakeInfos.size()); ++i) {
        FbxTakeInfo& takeInfo = *(*takeInfos)[static_cast<int>(i)];
        takeInfo.mSelect = mTakeInfos[i]->mSelect;
        takeInfo.mImportOffset = mTakeInfos[i]->mImportOffset;
        takeInfo.mImportOffsetType = mTakeInfos[i]->mImportOffsetType;
    }
}

// Each successful call gathers anew and so discards choices made in the earlier takes.
// EnsureOptionsInformation avoids that by asking once.
bool FbxImporter::GetImportOptions(EStreamOptionsGeneration mode) {
    return UseReader([&] {
        if (mReader->GetReadOptions(mode == eParseFile)) {
            GatherOptionsInformation();
            return true;
        }
        // Running out of memory keeps its own code, which UseReader checks right after this.
        if (mode == eParseFile && mStatus.GetCode() != FbxStatus::eInsufficientMemory)
            mStatus.SetCode(FbxStatus::eUnknownError);
        return false;
    });
}

bool FbxImporter::EnsureOptionsInformation() {
    // Only success is remembered, so after a failure the next question tries again.
    if (!mOptionsGathered) mOptionsGathered = GetImportOptions(eParseFile);
    return mOptionsGathered;
}

int FbxImporter::GetAnimStackCount() {
    return EnsureOptionsInformation() ? static_cast<int>(mTakeInfos.size()) : 0;
}

// The importer owns the result. It may be changed until the import, which then follows its
// selection and offset; a new gathering or Reset destroys it. A negative index is refused before
// the source is parsed.
FbxTakeInfo* FbxImporter::GetTakeInfo(int index) {
    return index >= 0 && index < GetAnimStackCount() ? mTakeInfos[index].get() : nullptr;
}

FbxString FbxImporter::GetActiveAnimStackName() {
    return EnsureOptionsInformation() ? mActiveAnimStackName : FbxString();
}

FbxDocumentInfo* FbxImporter::GetSceneInfo() {
    return EnsureOptionsInformation() ? mSceneInfo.Get() : nullptr;
}

// Versions 1 to 4 are reported as 5.0.0, so 3.2.1 becomes 5.0.0. A major of 0, as Reset leaves it,
// passes unchanged.
void FbxImporter::GetFileVersion(int& major, int& minor, int& revision) const {
    const bool isAncient = mMajor >= 1 && mMajor <= 4;
    major = isAncient ? 5 : mMajor;
    minor = isAncient ? 0 : mMinor;
    revision = isAncient ? 0 : mRevision;
}

// Succeeds with nothing open as well, and then gives the values set by FileClose: ModelerYUp and
// centimetres.
bool FbxImporter::GetAxisInfo(FbxAxisSystem* axisSystem, FbxSystemUnit* systemUnit) const {
    if (!axisSystem || !systemUnit) return false;
    *axisSystem = mAxisSystem;
    *systemUnit = mSystemUnit;
    return true;
}

// eDefaultMode stands for a rate that isn't known; the argument is then left untouched.
bool FbxImporter::GetFrameRate(FbxTime::EMode& mode) const {
    if (mFrameRate == FbxTime::eDefaultMode) return false;
    mode = mFrameRate;
    return true;
}

bool FbxImporter::GetStatistics(FbxStatistics* statistics) const {
    if (!statistics) return false;
    *statistics = mStatistics;
    return true;
}

bool FbxImporter::GetDefaultRenderResolution(FbxString& cameraName, FbxString& resolutionMode, double& width,
                                             double& height) const {
    const FbxIODefaultRenderResolution& resolution = mHeaderInfo.mDefaultRenderResolution;
    // ReadHeader sets this for FBX formats alone. On failure none of the arguments is changed.
    if (!resolution.mIsOK) return false;
    cameraName = resolution.mCameraName;
    resolutionMode = resolution.mResolutionMode;
    width = resolution.mResolutionW;
    height = resolution.mResolutionH;
    return true;
}

// Points into the importer, so it lasts as long as that does, but Reset clears what it shows.
FbxIOFileHeaderInfo* FbxImporter::GetFileHeaderInfo() {
    return &mHeaderInfo;
}

bool FbxImporter::IsFBX() const {
    return GetFbxManager()->GetIOPluginRegistry()->ReaderIsFBX(mFileFormat);
}

// Goes by the ending of the name, ignoring case, and not by the chosen format as IsFBX does.
bool FbxImporter::IsNativeExtension() {
    const FbxIOPluginRegistry& registry = *GetFbxManager()->GetIOPluginRegistry();
    const char* native = registry.GetReaderFormatExtension(registry.GetNativeReaderFormat());
    return FbxPathUtils::GetExtensionName(mFileName).CompareNoCase(native) == 0;
}

// Takes effect at the next import, when ReadDocument passes it to the reader; an empty folder
// isn't passed on.
void FbxImporter::SetEmbeddingExtractionFolder(const char* folder) {
    mEmbeddingExtractionFolder = folder;
}

const char* FbxImporter::GetEmbeddingExtractionFolder() const {
    return mEmbeddingExtractionFolder;
}

}  // namespace fbxsdk
