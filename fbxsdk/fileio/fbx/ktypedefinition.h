// The object types of a document being written, with their counts: what the "Definitions" section lists, and
// what later tells how the objects of a type are written.
#pragma once

#include <map>
#include <memory>
#include <string>
#include <vector>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxclassid.h"

namespace fbxsdk {

struct KTypeDefinitionInfo {
    // The class of the first object that was counted under the name.
    FbxClassId mClassId;
    FbxString mName;
    bool mRuntimePlug = false;
    int mCount = 0;
    // Whether the file holds a template with the class's default values, which its objects then leave out.
    bool mHasTemplate = true;
};

class KTypeDefinition {
public:
    virtual ~KTypeDefinition() = default;

    // Count an object under its type name; false for an empty name.
    bool AddObject(const FbxObject* object);
    bool AddObject(const char* typeName, const FbxClassId& classId, bool runtimePlug);
    void Clear();

    // Null when there is none; letter case counts.
    const KTypeDefinitionInfo* GetDefinitionFromName(const char* typeName) const;
    // In the order in which the types were first met.
    KTypeDefinitionInfo* GetDefinition(int index);
    int GetDefinitionCount() const { return static_cast<int>(mDefinitions.size()); }
    // The number of all objects counted.
    int GetObjectCount() const { return mObjectCount; }

private:
    std::vector<std::unique_ptr<KTypeDefinitionInfo>> mDefinitions;
    std::map<std::string, KTypeDefinitionInfo*, std::less<>> mByName;
    int mObjectCount = 0;
};

}  // namespace fbxsdk
