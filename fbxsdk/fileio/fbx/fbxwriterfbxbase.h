// What the writers of all versions share while they fill a file: the container and the export options.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxWriterFbxBase {
public:
    // An export option below "Export|AdvOptGrp|Fbx|".
    bool GetOption(const char* name, bool defaultValue) const;
    int GetOption(const char* name, int defaultValue) const;
    // Empty unless the file is to be protected by it.
    FbxString GetPassword() const;
    void WritePassword();

    // The one being written: the writer's own or a caller's.
    FbxIO* mContainer = nullptr;
    FbxIOSettings* mIOSettings;

protected:
    explicit FbxWriterFbxBase(FbxIOSettings* settings) : mIOSettings(settings) {}
    ~FbxWriterFbxBase() = default;
};

}  // namespace fbxsdk
