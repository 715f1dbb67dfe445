// Has an object's content in memory until the end of the scope, and afterwards where it was before. When it
// can't be loaded, the status of a caller who can't do without it says so.
#pragma once

#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

[[nodiscard]] inline auto FbxBorrowContent(FbxObject& object, FbxStatus* status = nullptr) {
    const bool isBorrowed = !object.ContentIsLoaded() && object.ContentLoad() != 0;
    if (status && !object.ContentIsLoaded())
        status->SetCode(FbxStatus::eUnknownError, "The content of \"%s\" can't be loaded", object.GetName());
    return FbxScopeGuard([&object, isBorrowed] {
        if (isBorrowed) object.ContentUnload();
    });
}

}  // namespace fbxsdk
