// The writers of FBX files as the exporter sees them, as far as they are the same for all versions: in which
// form they write, and how a file is closed. A version's writer makes the container and fills it.
#pragma once

#include <memory>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/fileio/fbxwriter.h"

namespace fbxsdk {

class FbxWriterFbx : public FbxWriter {
public:
    enum EExportMode { eASCII, eBINARY, eENCRYPTED };

    // Closes the file without reporting.
    ~FbxWriterFbx() override;

    void SetExportMode(EExportMode mode) { mExportMode = mode; }

    bool FileClose() override;
    bool IsFileOpen() override;
    bool SupportsStreams() const override;

protected:
    FbxWriterFbx(FbxManager& manager, FbxExporter& exporter, int pluginId, FbxStatus& status);

    // For a new file, unless one is open.
    FbxIO& MakeContainer(FbxIO::BinaryType type);

    EExportMode mExportMode = eBINARY;
    std::unique_ptr<FbxIO> mOwnContainer;
    // Whether the open file holds a whole document.
    bool mIsComplete = false;
};

}  // namespace fbxsdk
