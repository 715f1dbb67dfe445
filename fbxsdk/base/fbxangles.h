// Interfaces take angles in degrees, the functions of the language in radians.
#pragma once

#include <numbers>

namespace fbxsdk {

inline constexpr double kToRadians = std::numbers::pi / 180.0;
inline constexpr double kToDegrees = 180.0 / std::numbers::pi;

}  // namespace fbxsdk
