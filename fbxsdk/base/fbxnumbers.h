// Conversions of floating-point values to integers, which the language leaves undefined outside the range.
#pragma once

#include <cmath>
#include <cstdint>
#include <limits>

namespace fbxsdk {

// Drops the fraction. Values outside the range, not-a-number included, give the smallest integer.
inline std::int32_t FbxToInt32(double value) {
    return value > -2147483649.0 && value < 2147483648.0 ? std::int32_t(value)
                                                         : std::numeric_limits<std::int32_t>::min();
}
inline std::int64_t FbxToInt64(double value) {
    return value >= -9223372036854775808.0 && value < 9223372036854775808.0
               ? std::int64_t(value)
               : std::numeric_limits<std::int64_t>::min();
}
// Drops the fraction. Values outside the range give the nearest integer in it, not-a-number gives 0.
template <class T>
T FbxToNearestInRange(double value) {
    using Limits = std::numeric_limits<T>;
    if (std::isnan(value)) return 0;
    if (value <= static_cast<double>(Limits::min())) return Limits::min();
    if (value >= static_cast<double>(Limits::max())) return Limits::max();
    return static_cast<T>(value);
}

}  // namespace fbxsdk
