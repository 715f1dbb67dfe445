// A length unit: centimetres per unit, and a multiplier that is carried along. A plain value; the predefined
// units exist before any static initialiser runs.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxSystemUnit {
public:
    // Nothing can be chosen.
    struct ConversionOptions {};
    static const ConversionOptions DefaultConversionOptions;

    static const FbxSystemUnit mm;
    static const FbxSystemUnit cm;
    static const FbxSystemUnit dm;
    static const FbxSystemUnit m;
    static const FbxSystemUnit km;
    static const FbxSystemUnit Inch;
    static const FbxSystemUnit Foot;
    static const FbxSystemUnit Mile;
    static const FbxSystemUnit Yard;
    // Nine units: mm, cm, dm, m, km, Inch, Foot, Yard, Mile.
    static const FbxSystemUnit* const sPredefinedUnits;
    // One of them by any of its English names ("ft", "feet"), in any case; null for another text.
    static const FbxSystemUnit* Find(const char* name);

    // Centimetres.
    constexpr FbxSystemUnit() = default;
    constexpr FbxSystemUnit(double scaleFactor, double multiplier = 1.0)
        : mScaleFactor(scaleFactor), mMultiplier(multiplier) {}

    double GetScaleFactor() const { return mScaleFactor; }
    double GetMultiplier() const { return mMultiplier; }

    // Both factors within 1e-6.
    bool operator==(const FbxSystemUnit& other) const;
    bool operator!=(const FbxSystemUnit& other) const { return !(*this == other); }

    // What a length is multiplied by on its way to the target, from the source, and from b to a. The
    // multipliers take no part.
    double GetConversionFactorTo(const FbxSystemUnit& target) const {
        return GetConversionFactor(target, *this);
    }
    double GetConversionFactorFrom(const FbxSystemUnit& source) const {
        return GetConversionFactor(*this, source);
    }
    static double GetConversionFactor(const FbxSystemUnit& a, const FbxSystemUnit& b);

    // Makes this the scene's unit. The node below the root that holds the scene's conversion (see
    // FbxRootNodeUtility) scales everything under it; with another node, or null, nothing happens.
    void ConvertScene(FbxScene* scene, FbxNode* conversionNode,
                      const ConversionOptions& options = DefaultConversionOptions) const;
    // Scales the children from the source unit to this one, keys included. Poses and the matrices of clusters
    // stay in the old unit, and still fit each other. Nothing changes when that can't be done: a unit without
    // length, or a node that would take the factor and has scaling on several layers.
    void ConvertChildren(FbxNode* node, const FbxSystemUnit& source,
                         const ConversionOptions& options = DefaultConversionOptions) const;
    // Scales the limits of the node's translation.
    static void AdjustLimits(FbxNode* node, double factor);

    // "meter" or "m"; "custom unit" for any but the predefined ones.
    FbxString GetScaleFactorAsString(bool abbreviated = true) const;
    // "Meters"; "Custom unit".
    FbxString GetScaleFactorAsString_Plurial() const;

private:
    double mScaleFactor = 1.0;
    double mMultiplier = 1.0;
};

inline constexpr FbxSystemUnit::ConversionOptions FbxSystemUnit::DefaultConversionOptions;
inline constexpr FbxSystemUnit FbxSystemUnit::mm(0.1);
inline constexpr FbxSystemUnit FbxSystemUnit::cm(1.0);
inline constexpr FbxSystemUnit FbxSystemUnit::dm(10.0);
inline constexpr FbxSystemUnit FbxSystemUnit::m(100.0);
inline constexpr FbxSystemUnit FbxSystemUnit::km(100000.0);
inline constexpr FbxSystemUnit FbxSystemUnit::Inch(2.54);
inline constexpr FbxSystemUnit FbxSystemUnit::Foot(30.48);
inline constexpr FbxSystemUnit FbxSystemUnit::Mile(160934.4);
inline constexpr FbxSystemUnit FbxSystemUnit::Yard(91.44);

}  // namespace fbxsdk
