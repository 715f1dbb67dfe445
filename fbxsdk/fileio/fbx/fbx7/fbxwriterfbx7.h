// Writes a document as an FBX file of version 7.x. An exporter creates it, hands it the file-version string
// and the options, lets it create the file and write, and destroys it. While it writes, the scene is turned
// into the form that the asked version needs; afterwards it is as it was.
#pragma once

#include <memory>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/fbx/fbxtemporarychanges.h"
#include "fbxsdk/fileio/fbx/fbxwriterfbx.h"

namespace fbxsdk {

class FbxWriterFbx7_Impl;

class FbxWriterFbx7 : public FbxWriterFbx {
public:
    FbxWriterFbx7(FbxManager& manager, FbxExporter& exporter, int pluginId, FbxStatus& status);
    FbxWriterFbx7(FbxManager& manager, FbxExporter& exporter, EExportMode mode, int pluginId,
                  FbxStatus& status);
    ~FbxWriterFbx7() override;

    bool FileCreate(const char* fileName) override;
    bool FileCreate(FbxStream* stream, void* streamData) override;
    void GetWriteOptions() override;
    bool Write(FbxDocument* document) override;
    bool PreprocessScene(FbxScene& scene) override;
    bool PostprocessScene(FbxScene& scene) override;
    void PluginWriteParameters(FbxObject& parameters) override;
    void SetProgressHandler(FbxProgress* progress) override;
    void SetEmbeddedFileCallback(FbxEmbeddedFileCallback* callback) override;

    // Writes into the caller's container, or into the created file when there is none.
    virtual bool Write(FbxDocument* document, FbxIO* container);

private:
    friend class FbxWriterFbx7_Impl;

    template <class Create>
    bool CreateProject(Create create);

    template <class T>
    void HideAll(FbxScene& scene);
    void HideAnimation(FbxScene& scene);
    // In place of a clip that is gone.
    void NameCurrentTake(FbxScene& scene);
    void AddOlderLightAngles(FbxLight& light);
    // Hides what old versions don't know, and turns the rolls that they store the other way round.
    void MakeCharacterOlder(FbxCharacter& character);
    // Gives the stack a first layer that can be written.
    void EnsureBaseLayer(FbxScene& scene, FbxAnimStack& stack);

    std::unique_ptr<FbxWriterFbx7_Impl> mImpl;

    // What PostprocessScene undoes, for all scenes at once; empty outside a write.
    FbxTemporaryChanges mChanges;
};

}  // namespace fbxsdk
