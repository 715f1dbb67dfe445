// Has an object's content in memory until the end of the scope, and afterwards where it was before.
#pragma once

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

[[nodiscard]] inline auto FbxBorrowContent(FbxObject& object) {
    const bool isBorrowed = !object.ContentIsLoaded() && object.ContentLoad() != 0;
    return FbxScopeGuard([&object, isBorrowed] {
        if (isBorrowed) object.ContentUnload();
    });
}

}  // namespace fbxsdk
