// The objects of other documents that the objects of a file refer to, each under a name of its own in that
// file: one table for writing, one for reading.
#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <unordered_map>
#include <vector>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class KTypeWriteReferences {
public:
    virtual ~KTypeWriteReferences() = default;

    void AddReference(const FbxObject* object, const char* name);
    // The first name given to the object; false when it has none.
    bool GetReferenceName(const FbxObject* object, FbxString& name) const;

private:
    std::unordered_map<const FbxObject*, FbxString> mNames;
};

struct KTypeReadReferenceInfo {
    bool mIsExternal = false;
    FbxString mReferenceName;
    FbxString mObjectName;
    FbxString mRootDocumentName;
    // The names of the documents around the object, outermost first, joined with "::".
    FbxString mDocumentPath;
    // Null until the object is found.
    FbxObject* mObject = nullptr;
    // The object's id in the file; -1 for an external one.
    std::int64_t mId = -1;
};

class KTypeReadReferences {
public:
    virtual ~KTypeReadReferences() = default;

    void AddReference(bool isExternal, const char* referenceName, const char* objectName,
                      const char* rootDocumentName, const char* documentPath, std::int64_t id);
    // What is known of the first reference of that name; false when there is none.
    bool GetReferenceResolution(const char* referenceName, FbxString& objectName, std::int64_t& id,
                                bool& isExternal, FbxObject*& object) const;
    // Looks for the external objects among the members of another document and of those inside it.
    void ResolveForDocument(const FbxDocument* document, const FbxDocument* other, bool isLibrary);
    bool DocumentHasExternals(const char* documentPath) const;
    bool AreAllExternalReferencesResolved() const;

private:
    std::vector<KTypeReadReferenceInfo> mReferences;
    // The first reference of each name.
    std::unordered_map<std::string, std::size_t> mIndices;
};

}  // namespace fbxsdk
