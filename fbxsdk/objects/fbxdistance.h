// A length with the unit in which it is expressed. A plain value.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxsystemunit.h"

namespace fbxsdk {

class FbxDistance {
public:
    // 0 cm.
    constexpr FbxDistance() = default;
    constexpr FbxDistance(float value, const FbxSystemUnit& unit) : mValue(value), mUnit(unit) {}
    // The unit by one of its English names ("ft", "feet"), in any case; centimetres for any other.
    FbxDistance(float value, const char* unitName);

    float value() const { return mValue; }
    FbxSystemUnit unit() const { return mUnit; }
    // The unit's abbreviation.
    FbxString unitName() const;
    float valueAs(const FbxSystemUnit& unit) const;
    // The value in inches.
    float internalValue() const { return valueAs(FbxSystemUnit::Inch); }

    bool operator==(const FbxDistance& other) const { return mValue == other.mValue && mUnit == other.mUnit; }
    bool operator!=(const FbxDistance& other) const { return !(*this == other); }

private:
    float mValue = 0.0f;
    FbxSystemUnit mUnit;
};

}  // namespace fbxsdk
