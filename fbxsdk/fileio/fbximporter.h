// Reads a file, a file object or a caller's stream into a document: picks the reader, opens the source,
// reports what its header says, and lets the reader fill the document on the caller's thread or on one worker
// thread. It owns its reader. While a non-blocking import runs, only `IsImporting` and `GetProgress` may be
// called.
#pragma once

#include <memory>
#include <vector>

#include "fbxsdk/base/fbxfile.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/document/fbxaxissystem.h"
#include "fbxsdk/document/fbxtakeinfo.h"
#include "fbxsdk/fileio/container/fbxiofileheaderinfo.h"
#include "fbxsdk/fileio/fbxembeddedfilecallback.h"
#include "fbxsdk/fileio/fbxiobase.h"
#include "fbxsdk/fileio/fbxreader.h"
#include "fbxsdk/fileio/fbxstatistics.h"
#include "fbxsdk/objects/fbxsystemunit.h"

namespace fbxsdk {

class FbxImporter : public FbxIOBase {
    FBX_OBJECT(FbxImporter, FbxIOBase);

    enum EStreamOptionsGeneration { eParseFile, eDoNotParseFile };

    // Open the source; a negative format is found from the file name or the stream. They forget the callback
    // for embedded files and the settings of the last time: without new ones the importer has its own, not
    // the manager's.
    bool Initialize(const char* fileName, int fileFormat = -1, FbxIOSettings* ioSettings = nullptr) override;
    // The importer takes the file object over, also when this fails.
    bool Initialize(FbxFile* file, int fileFormat = -1, FbxIOSettings* ioSettings = nullptr);
    virtual bool Initialize(FbxStream* stream, void* streamData = nullptr, int fileFormat = -1,
                            FbxIOSettings* ioSettings = nullptr);

    // Reads the open source into the document. The content of a scene goes; libraries and other documents
    // keep theirs. The document stays as it is when the source can't be opened, isn't whole or wants another
    // password; a read that fails later leaves a part in it.
    bool Import(FbxDocument* document, bool nonBlocking = false);
    // True while a non-blocking import runs; afterwards, once, hands out its result.
    bool IsImporting(bool& importResult);

    bool GetImportOptions(EStreamOptionsGeneration mode = eParseFile);
    // Pose scenes that stand inside an open container.
    bool GetImportOptions(FbxIO* container);
    bool Import(FbxDocument* document, FbxIO* container);

    // What the source's header said.
    void GetFileVersion(int& major, int& minor, int& revision) const;
    // These two need ParseForGlobalSettings(true) before Initialize with a file name. Otherwise the first
    // tells the defaults.
    bool GetAxisInfo(FbxAxisSystem* axisSystem, FbxSystemUnit* systemUnit) const;
    bool GetFrameRate(FbxTime::EMode& mode) const;

    bool GetStatistics(FbxStatistics* statistics) const;
    bool GetDefaultRenderResolution(FbxString& cameraName, FbxString& resolutionMode, double& width,
                                    double& height) const;
    FbxIOFileHeaderInfo* GetFileHeaderInfo();

    // These read the source's options on first use. The takes are the importer's: what is chosen in them
    // counts for the next import.
    int GetAnimStackCount();
    FbxTakeInfo* GetTakeInfo(int index);
    FbxString GetActiveAnimStackName();
    FbxDocumentInfo* GetSceneInfo();

    bool IsFBX() const;
    // Whether the file name ends in the FBX reader's extension.
    bool IsNativeExtension();
    void ParseForGlobalSettings(bool state) { mParseForGlobalSettings = state; }
    void ParseForStatistics(bool state) { mParseForStatistics = state; }

    // The folder for embedded media; empty leaves it to the reader. Files of the same name there are
    // replaced, so give each document a folder of its own. Documents from memory need one most: without it,
    // each leaves a folder of pictures in the system's temporary one, which nobody removes. A document that
    // is read while a scene of it is open needs a folder of its own, too: pictures of one name may change
    // places, and the open scene would show others.
    void SetEmbeddingExtractionFolder(const char* folder);
    const char* GetEmbeddingExtractionFolder() const;
    void SetEmbeddedFileReadCallback(FbxEmbeddedFileCallback* callback) {
        mEmbeddedFileReadCallback = callback;
    }
    FbxEmbeddedFileCallback* GetEmbeddedFileReadCallback() const { return mEmbeddedFileReadCallback; }

    FbxFile* GetFile() const { return mFile.get(); }
    FbxStream* GetStream() const { return mStream; }
    void* GetStreamData() const { return mStreamData; }

protected:
    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;

private:
    // Exactly one of the three is given.
    bool FileOpen(const char* fileName, FbxFile* file, FbxStream* stream, void* streamData = nullptr);
    bool OpenReader();
    bool ReadHeader();
    void FileClose();
    void Reset();
    bool ImportProcess(FbxDocument* document);
    bool ReadDocument(FbxDocument* document);
    bool EnsureReader();
    // Calls it with the reader, which it opens anew after a use that ran out of memory.
    template <class Use>
    bool UseReader(Use use);
    void GatherOptionsInformation();
    // Which takes to import, and where to put them, for the reader that is about to.
    void HandOverTakeChoices();
    bool EnsureOptionsInformation();
    void TakeSceneInfo(FbxDocument* document);

    std::unique_ptr<FbxReader> mReader;
    bool mHasReaderStopped = false;
    FbxString mEmbeddingExtractionFolder;
    bool mParseForGlobalSettings = false;
    FbxAxisSystem mAxisSystem;
    FbxSystemUnit mSystemUnit;
    FbxTime::EMode mFrameRate{};
    bool mParseForStatistics = true;
    FbxStatistics mStatistics;
    std::unique_ptr<FbxFile> mFile;
    FbxStream* mStream = nullptr;
    void* mStreamData = nullptr;
    bool mOptionsGathered = false;
    std::vector<std::unique_ptr<FbxTakeInfo>> mTakeInfos;
    FbxWeakPtr<FbxDocumentInfo> mSceneInfo;
    FbxString mActiveAnimStackName;
    int mMajor = 0;
    int mMinor = 0;
    int mRevision = 0;
    FbxIOFileHeaderInfo mHeaderInfo;
    FbxWeakPtr<FbxEmbeddedFileCallback> mEmbeddedFileReadCallback;
};

}  // namespace fbxsdk
