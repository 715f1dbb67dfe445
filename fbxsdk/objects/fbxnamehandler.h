// The names of an object: the one it was created with, the current one, a namespace and a parent name.
#pragma once

#include <cstdint>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxNameHandler {
public:
    // Initial and current name become `initialName` (null: "").
    explicit FbxNameHandler(const char* initialName = "");
    FbxNameHandler(const FbxNameHandler&) = default;
    FbxNameHandler& operator=(const FbxNameHandler& other);

    // Grows with every change of any name, so that an index of names can tell whether it still holds.
    static std::uint64_t GetChangeCount() { return gChangeCount; }

    // Sets the initial and the current name.
    void SetInitialName(const char* name);
    const char* GetInitialName() const { return mInitialName.Buffer(); }
    void SetCurrentName(const char* name);
    const char* GetCurrentName() const { return (mIsRenamed ? mCurrentName : mInitialName).Buffer(); }
    void SetNameSpace(const char* nameSpace);
    const char* GetNameSpace() const { return mNameSpace.Buffer(); }
    void SetParentName(const char* name);
    const char* GetParentName() const { return mParentName.Buffer(); }

    // Whether the current name differs from the initial one.
    bool IsRenamed() const { return mIsRenamed; }
    // The current name without a leading namespace and its ':'.
    FbxString GetNameOnly() const;
    // The parts of the namespace, innermost first. The caller releases each with FbxDelete.
    FbxArray<FbxString*> GetNameSpaceArray(char separator) const;

private:
    FBX_SHARED static inline std::uint64_t gChangeCount = 0;

    FbxString mParentName;
    FbxString mInitialName;
    // Empty unless it differs from the initial one, which it rarely does.
    FbxString mCurrentName;
    FbxString mNameSpace;
    bool mIsRenamed = false;
};

}  // namespace fbxsdk
