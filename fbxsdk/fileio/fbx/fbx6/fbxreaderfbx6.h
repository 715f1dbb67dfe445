// Reads FBX files of version 6.x into a document. They hold nearly the same records as files of version 7,
// under names in place of ids, and their animation as takes.
#pragma once

#include "fbxsdk/fileio/fbx/fbx7/fbxreaderfbx7.h"

namespace fbxsdk {

class FbxReaderFbx6 : public FbxReaderFbx7 {
public:
    FbxReaderFbx6(FbxManager& manager, FbxImporter& importer, int pluginId, FbxStatus& status);

protected:
    bool OpenProject(const Open& open) override;
};

}  // namespace fbxsdk
