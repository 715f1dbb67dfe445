#include "fbxsdk/objects/fbxsystemunit.h"

#include <cmath>
#include <limits>

namespace fbxsdk {

namespace {

constexpr FbxSystemUnit kPredefinedUnits[] = {
    FbxSystemUnit::mm,   FbxSystemUnit::cm,   FbxSystemUnit::dm,   FbxSystemUnit::m,    FbxSystemUnit::km,
    FbxSystemUnit::Inch, FbxSystemUnit::Foot, FbxSystemUnit::Yard, FbxSystemUnit::Mile,
};

struct UnitNames {
    FbxSystemUnit mUnit;
    const char* mName;
    const char* mAbbreviation;
    const char* mPlural;
};

constexpr UnitNames kUnitNames[] = {
    {FbxSystemUnit::mm, "millimeter", "mm", "Millimeters"},
    {FbxSystemUnit::cm, "centimeter", "cm", "Centimeters"},
    {FbxSystemUnit::m, "meter", "m", "Meters"},
    {FbxSystemUnit::km, "kilometer", "km", "Kilometers"},
    {FbxSystemUnit::Inch, "inch", "in", "Inches"},
    {FbxSystemUnit::Foot, "foot", "ft", "Feet"},
    {FbxSystemUnit::Yard, "yard", "yd", "Yards"},
    {FbxSystemUnit::Mile, "mile", "mi", "Miles"},
    {FbxSystemUnit::dm, "decimeter", "dm", "Decimeters"},
};

const UnitNames* FindNames(const FbxSystemUnit& unit) {
    for (const UnitNames& names : kUnitNames) {
        if (names.mUnit == unit) return &names;
    }
    return nullptr;
}

}  // namespace

constinit const FbxSystemUnit* const FbxSystemUnit::sPredefinedUnits = kPredefinedUnits;

bool FbxSystemUnit::operator==(const FbxSystemUnit& other) const {
    return std::abs(mScaleFactor - other.mScaleFactor) <= 1e-6 &&
           std::abs(mMultiplier - other.mMultiplier) <= 1e-6;
}

double FbxSystemUnit::GetConversionFactor(const FbxSystemUnit& a, const FbxSystemUnit& b) {
    constexpr double kEpsilon = std::numeric_limits<double>::epsilon();
    const double factor = b.mScaleFactor;
    if (std::abs(factor) > kEpsilon) return factor / a.mScaleFactor;
    return (factor > 0.0 ? kEpsilon : -kEpsilon) / a.mScaleFactor;
}

FbxString FbxSystemUnit::GetScaleFactorAsString(bool abbreviated) const {
    const UnitNames* names = FindNames(*this);
    if (!names) return "custom unit";
    return abbreviated ? names->mAbbreviation : names->mName;
}

FbxString FbxSystemUnit::GetScaleFactorAsString_Plurial() const {
    const UnitNames* names = FindNames(*this);
    return names ? names->mPlural : "Custom unit";
}

}  // namespace fbxsdk
