// The base of every file format's writer. An exporter creates, drives and owns it; the writer reports each
// failure in the exporter's status.
#pragma once

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/fbxscenerenamer.h"

namespace fbxsdk {

class FbxEmbeddedFileCallback;

class FbxWriter {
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

    FbxWriter(FbxManager& manager, int pluginId, FbxStatus& status);
    virtual ~FbxWriter();
    FbxWriter(const FbxWriter&) = delete;
    FbxWriter& operator=(const FbxWriter&) = delete;

    virtual bool FileCreate(const char* fileName) = 0;
    virtual bool FileCreate(FbxStream* stream, void* streamData);
    virtual bool FileClose() = 0;
    virtual bool IsFileOpen() = 0;
    virtual void GetWriteOptions() = 0;
    virtual bool Write(FbxDocument* document) = 0;
    virtual bool PreprocessScene(FbxScene& scene) = 0;
    virtual bool PostprocessScene(FbxScene& scene) = 0;
    virtual void PluginWriteParameters(FbxObject& parameters);
    // The one node that everything to write hangs from; null when there are several.
    virtual FbxNode* FindRootNode(FbxScene& scene);
    // Appends every name with a blank in it, below `node` and its own; false when there is one.
    virtual bool CheckSpaceInNodeNameRecursive(FbxNode* node, FbxString& message);
    virtual FbxIOSettings* GetIOSettings();
    virtual void SetIOSettings(FbxIOSettings* ioSettings);
    virtual void SetProgressHandler(FbxProgress* progress);
    virtual void SetEmbeddedFileCallback(FbxEmbeddedFileCallback* callback);
    virtual bool SupportsStreams() const;

    // Whether the library itself registered this format.
    bool IsGenuine();
    bool SetFileExportVersion(FbxString version);
    void SetRenamingMode(FbxSceneRenamer::ERenamingMode mode) { mRenamingMode = mode; }

    // Call the manager's extension plug-ins around a write.
    void PluginsWriteBegin(FbxScene& scene);
    void PluginsWrite(FbxIO& container, bool writeObjectId);
    void PluginsWriteEnd(FbxScene& scene);

protected:
    FbxStatus& mStatus;
    FbxManager& mManager;
    FbxString mFileExportVersion;
    FbxSceneRenamer::ERenamingMode mRenamingMode = FbxSceneRenamer::eNone;

private:
    int mPluginId;
    FbxIOSettings* mIOSettings = nullptr;
};

}  // namespace fbxsdk
