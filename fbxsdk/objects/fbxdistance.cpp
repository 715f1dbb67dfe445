#include "fbxsdk/objects/fbxdistance.h"

#include <strings.h>

namespace fbxsdk {

namespace {

struct UnitName {
    const char* mName;
    const FbxSystemUnit* mUnit;
};

constexpr UnitName kUnitNames[] = {
    {"mm", &FbxSystemUnit::mm},
    {"millimeter", &FbxSystemUnit::mm},
    {"millimetre", &FbxSystemUnit::mm},
    {"millimeters", &FbxSystemUnit::mm},
    {"millimetres", &FbxSystemUnit::mm},
    {"dm", &FbxSystemUnit::dm},
    {"decimeter", &FbxSystemUnit::dm},
    {"decimetre", &FbxSystemUnit::dm},
    {"decimeters", &FbxSystemUnit::dm},
    {"decimetres", &FbxSystemUnit::dm},
    {"m", &FbxSystemUnit::m},
    {"meter", &FbxSystemUnit::m},
    {"metre", &FbxSystemUnit::m},
    {"meters", &FbxSystemUnit::m},
    {"metres", &FbxSystemUnit::m},
    {"km", &FbxSystemUnit::km},
    {"kilometer", &FbxSystemUnit::km},
    {"kilometre", &FbxSystemUnit::km},
    {"kilometers", &FbxSystemUnit::km},
    {"kilometres", &FbxSystemUnit::km},
    {"in", &FbxSystemUnit::Inch},
    {"inch", &FbxSystemUnit::Inch},
    {"inches", &FbxSystemUnit::Inch},
    {"\"", &FbxSystemUnit::Inch},
    {"ft", &FbxSystemUnit::Foot},
    {"foot", &FbxSystemUnit::Foot},
    {"feet", &FbxSystemUnit::Foot},
    {"'", &FbxSystemUnit::Foot},
    {"yd", &FbxSystemUnit::Yard},
    {"yard", &FbxSystemUnit::Yard},
    {"yards", &FbxSystemUnit::Yard},
    {"mi", &FbxSystemUnit::Mile},
    {"mile", &FbxSystemUnit::Mile},
    {"miles", &FbxSystemUnit::Mile},
};

// Centimetres, by any of their names and by an unknown one.
FbxSystemUnit FindUnit(const char* name) {
    for (const UnitName& row : kUnitNames) {
        if (name && strcasecmp(row.mName, name) == 0) return *row.mUnit;
    }
    return FbxSystemUnit::cm;
}

}  // namespace

FbxDistance::FbxDistance(float value, const char* unitName) : mValue(value), mUnit(FindUnit(unitName)) {}

FbxString FbxDistance::unitName() const {
    return mUnit.GetScaleFactorAsString(true);
}

float FbxDistance::valueAs(const FbxSystemUnit& unit) const {
    return static_cast<float>(mValue * mUnit.GetConversionFactorTo(unit));
}

}  // namespace fbxsdk
