// Lets the host take over media files embedded in FBX files: it receives their bytes during an import and
// supplies them during an export. The host owns it and keeps it alive as long as an importer or exporter
// holds it.
#pragma once

#include "fbxsdk/fileio/fbxcallback.h"

namespace fbxsdk {

class FbxEmbeddedFileCallback : public FbxCallback {
    FBX_OBJECT(FbxEmbeddedFileCallback, FbxCallback);

    // Both answer 0 to leave the media file out, 1 to let the library read or write it on disk, and 2 when
    // they have taken the bytes, or supplied them.
    using ReadFunction = State (*)(void* userData, FbxClassId dataHint, const char* fileName,
                                   const void* data, std::size_t size);
    using WriteFunction = State (*)(void* userData, FbxClassId dataHint, const char* fileName,
                                    const void** data, std::size_t* size);

    // The function's index; a later call replaces the function at that index. -1 for null, and for a function
    // that is registered for the other direction already.
    int RegisterReadFunction(ReadFunction function, void* userData);
    int RegisterWriteFunction(WriteFunction function, void* userData);

    // Calls the registered function; 0 when there is none.
    State Trigger(const char* fileName, const void* data, std::size_t size);
    State Trigger(const char* fileName, const void** data, std::size_t* size);

    FbxObject& Copy(const FbxObject& other) override;

private:
    int Register(int& id, std::uint64_t function, void* userData);

    int mReadId = -1;
    int mWriteId = -1;
};

}  // namespace fbxsdk
