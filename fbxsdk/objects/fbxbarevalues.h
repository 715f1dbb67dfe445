// What a caller sets reaches more than the property: a node's pivots and limits, and the animation channels
// that have no keys. While one of these lives, values that its thread sets change the property alone. It is
// for those who bring the rest along themselves: readers, writers, conversions and copies.
#pragma once

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxBareValues {
public:
    FbxBareValues() { ++sCount; }
    ~FbxBareValues() { --sCount; }
    FbxBareValues(const FbxBareValues&) = delete;
    FbxBareValues& operator=(const FbxBareValues&) = delete;

    static bool AreOn() { return sCount > 0; }

private:
    FBX_SHARED static inline constinit thread_local int sCount = 0;
};

}  // namespace fbxsdk
