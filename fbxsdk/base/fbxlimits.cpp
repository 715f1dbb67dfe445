/*
 * Sets and reads the switches of three axes in one call, and clamps a value axis by axis by those
 * bounds that are switched on.
 */
#include "fbxsdk/base/fbxlimits.h"

#include <algorithm>

namespace fbxsdk {

void FbxLimits::GetMinActive(bool& x, bool& y, bool& z) const {
    x = GetMinXActive();
    y = GetMinYActive();
    z = GetMinZActive();
}

void FbxLimits::SetMinActive(bool x, bool y, bool z) {
    SetMinXActive(x);
    SetMinYActive(y);
    SetMinZActive(z);
}

void FbxLimits::GetMaxActive(bool& x, bool& y, bool& z) const {
    x = GetMaxXActive();
    y = GetMaxYActive();
    z = GetMaxZActive();
}

void FbxLimits::SetMaxActive(bool x, bool y, bool z) {
    SetMaxXActive(x);
    SetMaxYActive(y);
    SetMaxZActive(z);
}

FbxDouble3 FbxLimits::Apply(const FbxDouble3& value) const {
    FbxDouble3 result = value;
    for (int axis = 0; axis < 3; ++axis) {
        // The bound comes first so that a NaN turns into it. With minimum 5 and maximum 2 both on,
        // 3 becomes 5 and then 2.
        if (Has(std::uint8_t(kMinX << axis))) result[axis] = std::max(mMin[axis], result[axis]);
        if (Has(std::uint8_t(kMaxX << axis))) result[axis] = std::min(mMax[axis], result[axis]);
    }
    return result;
}

}  // namespace fbxsdk
