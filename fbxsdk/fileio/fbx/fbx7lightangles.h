// The names that files up to version 7.2 have for a light's cone angles.
#pragma once

#include "fbxsdk/nodes/fbxlight.h"

namespace fbxsdk {

struct Fbx7LightAngle {
    FbxPropertyT<double> FbxLight::*mAngle;
    const char* mOlderName;
};

inline constexpr Fbx7LightAngle kFbx7LightAngles[] = {{&FbxLight::InnerAngle, "HotSpot"},
                                                      {&FbxLight::OuterAngle, "Cone angle"}};

}  // namespace fbxsdk
