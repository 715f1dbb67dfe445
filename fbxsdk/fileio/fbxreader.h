// The base of every file format's reader. An importer creates, drives and owns it; the reader reports each
// failure in the importer's status.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/container/fbxiofileheaderinfo.h"

namespace fbxsdk {

class FbxEmbeddedFileCallback;

class FbxReader {
public:
    // What a format's information function can be asked for.
    enum EInfoRequest {
        eInfoExtension,
        eInfoDescriptions,
        eInfoVersions,
        eInfoCompatibleDesc,
        eInfoUILabel,
        eReserved1 = 0xFBFB
    };
    // What to parse already when the file is opened; a bit set.
    enum EFileOpenSpecialFlags { eParseForGlobalSettings = 1, eParseForStatistics = 2 };

    FbxReader(FbxManager& manager, int pluginId, FbxStatus& status);
    virtual ~FbxReader();
    FbxReader(const FbxReader&) = delete;
    FbxReader& operator=(const FbxReader&) = delete;

    virtual void GetVersion(int& major, int& minor, int& revision);
    virtual bool FileOpen(const char* fileName) = 0;
    virtual bool FileOpen(FbxStream* stream, void* streamData);
    virtual bool FileClose() = 0;
    virtual bool IsFileOpen() = 0;
    // Puts what the file holds into the import options.
    virtual bool GetReadOptions(bool parseFileAsNeeded = true) = 0;
    virtual bool Read(FbxDocument* document) = 0;
    // Whether the last Read refused the file before it changed the document.
    virtual bool HasKeptDocument() const;
    virtual void PluginReadParameters(FbxObject& parameters);
    virtual bool FileOpen(const char* fileName, EFileOpenSpecialFlags flags);
    virtual bool GetAxisInfo(FbxAxisSystem* axisSystem, FbxSystemUnit* systemUnit);
    virtual bool GetStatistics(FbxStatistics* statistics);
    virtual bool GetFrameRate(FbxTime::EMode& mode);
    virtual FbxDocumentInfo* GetSceneInfo();
    virtual FbxArray<FbxTakeInfo*>* GetTakeInfo();
    virtual bool GetDefaultRenderResolution(FbxString& cameraName, FbxString& resolutionMode, double& width,
                                            double& height);
    virtual FbxIOSettings* GetIOSettings();
    virtual void SetIOSettings(FbxIOSettings* ioSettings);
    virtual void SetProgressHandler(FbxProgress* progress);
    virtual void SetEmbeddingExtractionFolder(const char* folder);
    virtual void SetEmbeddedFileCallback(FbxEmbeddedFileCallback* callback);
    virtual bool SupportsStreams() const;
    // Opens a file object, which stays its owner's, through a temporary copy where it has no file on disk.
    virtual bool FileOpen(FbxFile* file);
    // Appends each name that several nodes at or below the root have; false when there is one.
    virtual bool CheckDuplicateNodeNames(FbxNode* root, FbxString& message);

    // Whether the library itself registered this format.
    bool IsGenuine();
    // Only the first call counts.
    void SetDefaultRenderResolution(const char* cameraName, const char* resolutionMode, double width,
                                    double height);

    // Call the manager's extension plug-ins around a read.
    void PluginsReadBegin(FbxScene& scene);
    // True when the plug-in is there and took its parameters.
    bool PluginsRead(const char* name, const char* version);
    void PluginsReadEnd(FbxScene& scene);

protected:
    FbxStatus& mStatus;
    FbxManager& mManager;
    FbxIODefaultRenderResolution mDefaultRenderResolution;

private:
    void DeleteTemporaryCopy();

    int mPluginId;
    FbxIOSettings* mIOSettings = nullptr;
    FbxString mTemporaryCopy;
};

}  // namespace fbxsdk
