// A list of functions that the host registered, each with a value handed back to it, and the class of the
// object that the next call concerns.
#pragma once

#include <cstdint>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxCallback : public FbxObject {
    FBX_ABSTRACT_OBJECT(FbxCallback, FbxObject);

    // What a callback function answers; its caller fixes the meaning.
    using State = int;

    // The new function's index; -1 when it is listed already.
    int AddCallback(std::uint64_t function, std::uint64_t userData);
    bool GetCallback(int index, std::uint64_t& function, std::uint64_t& userData) const;
    void SetDataHint(FbxClassId dataHint) { mDataHint = dataHint; }

protected:
    void Destruct(bool recursive) override;

    FbxArray<std::uint64_t> mFunctions;
    FbxArray<std::uint64_t> mUserData;
    FbxClassId mDataHint;
};

}  // namespace fbxsdk
