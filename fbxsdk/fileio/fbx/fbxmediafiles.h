// Media files on their way into a document, for the writers of all versions.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxIO;

// The names that a document keeps of a media file. The second one leads there from the document's folder.
struct FbxMediaNames {
    FbxString mFileName;
    FbxString mRelativeFileName;

    // Makes the relative name, as far as that can be told on this machine.
    void UpdateRelativeFileName(const FbxIO& container);
};

// Writes the record "Content" with the bytes of the file. One that isn't there, or that no document can hold,
// is reported and left out; then this answers false. The document is the one that uses the file.
bool FbxWriteMediaContent(FbxIO& container, FbxManager& manager, FbxDocument* document,
                          const FbxMediaNames& names, const FbxClassId& classId);

}  // namespace fbxsdk
