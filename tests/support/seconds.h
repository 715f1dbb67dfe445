// The time that lies so many seconds after 0.
#pragma once

#include "fbxsdk/base/fbxtime.h"

namespace fbxsdk {

inline FbxTime Seconds(double seconds) {
    FbxTime time;
    time.SetSecondDouble(seconds);
    return time;
}

}  // namespace fbxsdk
