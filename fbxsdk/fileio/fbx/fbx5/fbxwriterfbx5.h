// Writes a scene in the layout of FBX 5 files. An exporter uses it for the scene of a character pose, inside
// the container of the file around it; it can create files of its own, too.
#pragma once

#include <memory>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/fbx/fbxwriterfbx.h"

namespace fbxsdk {

class FbxWriterFbx5_Impl;

class FbxWriterFbx5 : public FbxWriterFbx {
public:
    FbxWriterFbx5(FbxManager& manager, FbxExporter& exporter, int pluginId, FbxStatus& status);
    ~FbxWriterFbx5() override;

    bool FileCreate(const char* fileName) override;
    bool FileCreate(FbxStream* stream, void* streamData) override;
    void GetWriteOptions() override;
    // Only a scene.
    bool Write(FbxDocument* document) override;
    // For "FBX53_MB55", turns the scene into what that version knows, and it stays so.
    bool PreprocessScene(FbxScene& scene) override;
    bool PostprocessScene(FbxScene& scene) override;

    // Writes into the caller's container, or into the created file when there is none.
    virtual bool Write(FbxDocument* document, FbxIO* container);

private:
    template <class Create>
    bool CreateProject(Create create);

    std::unique_ptr<FbxWriterFbx5_Impl> mImpl;
};

}  // namespace fbxsdk
