// Reads FBX files of version 7.x into a document. An importer creates it, asks what the file's header says,
// and lets it fill the document.
#pragma once

#include "fbxsdk/fileio/fbx/fbxreaderfbx.h"

namespace fbxsdk {

class FbxReaderFbx7_Impl;

class FbxReaderFbx7 : public FbxReaderFbx {
public:
    FbxReaderFbx7(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status);

    using FbxReaderFbx::FileOpen;
    bool FileOpen(const char* fileName, EFileOpenSpecialFlags flags) override;
    bool Read(FbxDocument* document) override;
    void PluginReadParameters(FbxObject& parameters) override;
    bool GetAxisInfo(FbxAxisSystem* axisSystem, FbxSystemUnit* systemUnit) override;
    bool GetStatistics(FbxStatistics* statistics) override;
    bool GetFrameRate(FbxTime::EMode& mode) override;

    // From the caller's container, or from the opened file when there is none.
    virtual bool Read(FbxDocument* document, FbxIO* container);

protected:
    // For files of another version whose sections `impl` reads.
    FbxReaderFbx7(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status,
                  std::unique_ptr<FbxReaderFbx7_Impl> impl);

    bool OpenProject(const Open& open) override;
    bool ReadOptions(bool parseFileAsNeeded) override;

private:
    FbxReaderFbx7_Impl& GetImpl() const;
};

}  // namespace fbxsdk
