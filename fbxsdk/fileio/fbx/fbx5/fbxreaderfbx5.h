// Reads FBX files of a version below 6 into a scene. An importer creates it for such a file; for the scene of
// a character pose it reads inside the container of the file around it.
#pragma once

#include "fbxsdk/fileio/fbx/fbxreaderfbx.h"

namespace fbxsdk {

class FbxReaderFbx5_Impl;

class FbxReaderFbx5 : public FbxReaderFbx {
public:
    FbxReaderFbx5(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status);

    // Only into a scene.
    bool Read(FbxDocument* document) override;
    // From the caller's container, or from the opened file when there is none.
    virtual bool Read(FbxScene& scene, FbxIO* container);

protected:
    bool OpenProject(const Open& open) override;
    bool ReadOptions(bool parseFileAsNeeded) override;

private:
    FbxReaderFbx5_Impl& GetImpl() const;
};

}  // namespace fbxsdk
