// Walks the entries of one folder, "." and ".." included, in the file system's order.
#pragma once

#include <memory>

#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

class FbxFolder {
public:
    enum EEntryType : int { eRegularEntry = 0, eFolderEntry = 1 };

    FbxFolder();
    FbxFolder(const FbxFolder&) = delete;
    FbxFolder& operator=(const FbxFolder&) = delete;
    ~FbxFolder();

    // Stands on the first entry afterwards; false when there is none.
    bool Open(const char* path);
    // Moves to the next entry; false at the end.
    bool Next();
    FbxString GetEntryName() const;
    // A link counts as what it points to.
    EEntryType GetEntryType() const;
    // The text after the name's last ".", or the empty text.
    const char* GetEntryExtension() const;
    void Close();
    bool IsOpen() const;

private:
    struct Data;
    std::unique_ptr<Data> mData;
};

}  // namespace fbxsdk
