/*
 * Converts a length with the factor between its own unit and the requested one; an unknown unit
 * name leaves the default unit in place.
 */
#include "fbxsdk/objects/fbxdistance.h"

namespace fbxsdk {

FbxDistance::FbxDistance(float value, const char* unitName) : mValue(value) {
    if (const FbxSystemUnit* unit = FbxSystemUnit::Find(unitName)) mUnit = *unit;
}

FbxString FbxDistance::unitName() const {
    return mUnit.GetScaleFactorAsString(true);
}

float FbxDistance::valueAs(const FbxSystemUnit& unit) const {
    return static_cast<float>(mValue * mUnit.GetConversionFactorTo(unit));
}

}  // namespace fbxsdk
