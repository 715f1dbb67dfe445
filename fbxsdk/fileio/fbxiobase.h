// What the importer and the exporter have in common: a status that callers read after a failure, a file name,
// the option tree, and a thread for work that the caller doesn't wait for.
#pragma once

#include <functional>

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/fileio/fbxioworker.h"
#include "fbxsdk/fileio/fbxprogress.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

class FbxIOBase : public FbxObject {
    FBX_OBJECT(FbxIOBase, FbxObject);

    // Ends the importer or exporter once its worker is done: the end of an object changes what the worker
    // uses.
    void Destroy(bool recursive = false);

    // Keeps the file name and clears the status.
    virtual bool Initialize(const char* fileName, int fileFormat = -1, FbxIOSettings* ioSettings = nullptr);
    virtual FbxString GetFileName();

    FbxStatus& GetStatus() { return mStatus; }

    // The registry's format for the file name's extension, or its own FBX format.
    int DetectReaderFileFormat(const char* fileName);
    int DetectWriterFileFormat(const char* fileName);
    int GetFileFormat() const { return mFileFormat; }

    // The settings given stay the caller's.
    void SetIOSettings(FbxIOSettings* ioSettings) { SetOrCreateIOSettings(ioSettings, true); }
    FbxIOSettings* GetIOSettings() const { return mIOSettings; }

    float GetProgress(FbxString* status = nullptr) { return mProgress.GetProgress(status); }
    void SetProgressCallback(FbxProgressCallback callback, void* arguments = nullptr) {
        mProgress.SetProgressCallback(callback, arguments);
    }

protected:
    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;
    // Adopts the caller's settings; without any, makes its own unless null is allowed.
    virtual void SetOrCreateIOSettings(FbxIOSettings* ioSettings, bool allowNull);
    // Runs the job on the worker; what it throws ends in the status. False when there is no thread for it.
    bool StartWorker(std::function<bool()> job);

    FbxStatus mStatus;
    FbxString mFileName;
    int mFileFormat = -1;
    FbxWeakPtr<FbxIOSettings> mIOSettings;
    bool mOwnsIOSettings = false;
    FbxProgress mProgress;
    FbxIOWorker mWorker;
};

}  // namespace fbxsdk
