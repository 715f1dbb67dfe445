/*
 * Names, finds and compares length units, and computes the factor between two of them. One
 * constant table serves the lookups by name and by value, and the public array of predefined units
 * is copied from it at compile time.
 */
#include "fbxsdk/objects/fbxsystemunit.h"

#include <strings.h>

#include <array>
#include <cmath>
#include <limits>

namespace fbxsdk {

namespace {

// All predefined units, with what a text may call them. A new one needs its two lines in the header, too, and
// stands last, since callers know the places of the others.
struct UnitRow {
    FbxSystemUnit mUnit;
    const char* mName;
    const char* mAbbreviation;
    const char* mPlural;
    // Unused places are null, which Find has to skip.
    const char* mOtherNames[2];
};

constexpr UnitRow kUnits[] = {
    {FbxSystemUnit::mm, "millimeter", "mm", "Millimeters", {"millimetre", "millimetres"}},
    {FbxSystemUnit::cm, "centimeter", "cm", "Centimeters", {"centimetre", "centimetres"}},
    {FbxSystemUnit::dm, "decimeter", "dm", "Decimeters", {"decimetre", "decimetres"}},
    {FbxSystemUnit::m, "meter", "m", "Meters", {"metre", "metres"}},
    {FbxSystemUnit::km, "kilometer", "km", "Kilometers", {"kilometre", "kilometres"}},
    {FbxSystemUnit::Inch, "inch", "in", "Inches", {"\""}},
    {FbxSystemUnit::Foot, "foot", "ft", "Feet", {"'"}},
    {FbxSystemUnit::Yard, "yard", "yd", "Yards", {}},
    {FbxSystemUnit::Mile, "mile", "mi", "Miles", {}},
};

// The public pointer needs units lying side by side, without the names between them.
constexpr auto kPredefinedUnits = [] {
    std::array<FbxSystemUnit, std::size(kUnits)> units;
    for (std::size_t i = 0; i < units.size(); ++i)
        units[i] = kUnits[i].mUnit;
    return units;
}();

// Compares by value, multiplier included: a unit of 100 with multiplier 2 isn't the meter and gets
// the custom text.
const UnitRow* FindRow(const FbxSystemUnit& unit) {
    for (const UnitRow& row : kUnits) {
        if (row.mUnit == unit) return &row;
    }
    return nullptr;
}

}  // namespace

// With constinit, an initialiser that had to run at start-up would not compile.
constinit const FbxSystemUnit* const FbxSystemUnit::sPredefinedUnits = kPredefinedUnits.data();

// The result points into kUnits, neither at the named constants nor into sPredefinedUnits, so
// compare it by value and not by address.
const FbxSystemUnit* FbxSystemUnit::Find(const char* name) {
    if (!name) return nullptr;
    for (const UnitRow& row : kUnits) {
        for (const char* known :
             {row.mName, row.mAbbreviation, row.mPlural, row.mOtherNames[0], row.mOtherNames[1]}) {
            if (known && strcasecmp(known, name) == 0) return &row.mUnit;
        }
    }
    return nullptr;
}

bool FbxSystemUnit::operator==(const FbxSystemUnit& other) const {
    return std::abs(mScaleFactor - other.mScaleFactor) <= 1e-6 &&
           std::abs(mMultiplier - other.mMultiplier) <= 1e-6;
}

// Divides b's centimetres by a's: from meters (b, 100) to centimetres (a, 1) the factor is 100.
// The scale of a must not be zero.
double FbxSystemUnit::GetConversionFactor(const FbxSystemUnit& a, const FbxSystemUnit& b) {
    constexpr double kEpsilon = std::numeric_limits<double>::epsilon();
    const double factor = b.mScaleFactor;
    // A scale of b too close to zero is replaced by a tiny one, so the factor doesn't become zero;
    // zero itself takes the negative one.
    if (std::abs(factor) > kEpsilon) return factor / a.mScaleFactor;
    return (factor > 0.0 ? kEpsilon : -kEpsilon) / a.mScaleFactor;
}

FbxString FbxSystemUnit::GetScaleFactorAsString(bool abbreviated) const {
    const UnitRow* row = FindRow(*this);
    if (!row) return "custom unit";
    return abbreviated ? row->mAbbreviation : row->mName;
}

FbxString FbxSystemUnit::GetScaleFactorAsString_Plurial() const {
    const UnitRow* row = FindRow(*this);
    return row ? row->mPlural : "Custom unit";
}

}  // namespace fbxsdk
