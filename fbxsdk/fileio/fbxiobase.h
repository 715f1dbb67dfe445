// What the importer and the exporter have in common: a status that callers read after a failure, and a file
// name.
#pragma once

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxIOBase : public FbxObject {
    FBX_OBJECT(FbxIOBase, FbxObject);

    // Keeps the file name and clears the status.
    virtual bool Initialize(const char* fileName, int fileFormat = -1, FbxIOSettings* ioSettings = nullptr);
    virtual FbxString GetFileName();

    FbxStatus& GetStatus() { return mStatus; }

    // The registry's format for the file name's extension, or its own FBX format.
    int DetectReaderFileFormat(const char* fileName);
    int DetectWriterFileFormat(const char* fileName);

protected:
    void Construct(const FbxObject* from) override;

    FbxStatus mStatus;
    FbxString mFileName;
};

}  // namespace fbxsdk
