/*
 * Converts between auto values, slopes and TCB values of curve keys, and keeps the process-wide
 * options and time warp set. Two static functions, SlopeFromAuto and AutoFromSlope, hold the
 * arithmetic and are inverses of each other; the left and right functions only decide which secant
 * is the side's own. The variants for a key first derive the secants from its neighbours and then
 * run the same conversions. Options and time warp set are plain static variables, so a change is
 * seen by all later callers in the process.
 */
#include "fbxsdk/curves/kfcurvetangent.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

// --- Options ---

#define FBX_CURVE_OPTION(Type, Name, Default) \
    static Type gOption##Name = Default;      \
    Type KFCURVE_Get##Name() {                \
        return gOption##Name;                 \
    }                                         \
    void KFCURVE_Set##Name(Type value) {      \
        gOption##Name = value;                \
    }

// Each line makes a static variable with its default and the getter and setter for it. An option
// added here also needs its two declarations in the header.
FBX_CURVE_OPTION(FbxTime, PlotPeriod, FbxTime(FbxTime::kTicksPerSecond / 30))
FBX_CURVE_OPTION(int, RotationFilterToApply, 2)
FBX_CURVE_OPTION(double, RotationFilterUnrollQuality, 0.25)
FBX_CURVE_OPTION(bool, RotationFilterUnrollTestForPath, false)
FBX_CURVE_OPTION(bool, UseConstantKeyReducer, true)
FBX_CURVE_OPTION(double, UseConstantKeyReducerTranslationThreshold, 5e-13)
FBX_CURVE_OPTION(double, UseConstantKeyReducerRotationThreshold, 0.0005)
FBX_CURVE_OPTION(double, UseConstantKeyReducerScalingThreshold, 5e-13)
FBX_CURVE_OPTION(double, UseConstantKeyReducerDefaultThreshold, 5e-13)
FBX_CURVE_OPTION(bool, UseConstantKeyReducerOnDevices, true)
FBX_CURVE_OPTION(bool, ConstantKeyReducerKeepOneKey, true)
FBX_CURVE_OPTION(bool, PlotOnFrame, true)
FBX_CURVE_OPTION(bool, PlotTranslationOnRootOnly, false)
FBX_CURVE_OPTION(bool, PreciseTimeDiscontinuities, false)
FBX_CURVE_OPTION(bool, TCB4051EvalMode, false)

#undef FBX_CURVE_OPTION

// --- Slopes and auto values. Each side sees its own secant and the other side's. ---

static constexpr double kSmall = 1e-5;
// Extra slope at auto 1000 or -1000, that is, one full kAutoOvershootAt beyond the limit; it grows
// with the square of the distance.
static constexpr double kOvershoot = 1000.0;

// With own 20 and other 10, auto 50 gives 0.25 * 10 + 0.75 * 20 = 17.5. Auto 1000 gives a mix of
// 65, and the overshoot adds 1000, which makes 1065. At 100 and -100 the secant is returned as it
// is, free of rounding.
static double SlopeFromAuto(double a, double other, double own, bool ownIsAbove) {
    if (std::abs(a - 100.0) < kSmall) return own;
    if (std::abs(a + 100.0) < kSmall) return other;
    const double mixed = ((100.0 - a) / 100.0 * other + (a + 100.0) / 100.0 * own) / 2.0;
    if (std::abs(a) <= kAutoOvershootAt || std::isnan(a)) return mixed;
    const double beyond = (std::abs(a) - kAutoOvershootAt) / kAutoOvershootAt;
    // The overshoot goes on in the direction in which the mix already moves: up for a positive
    // auto value if the own secant is the steeper one, down if it is the lower one, and the
    // reverse for negative values.
    return mixed + beyond * beyond * ((a > 0.0) == ownIsAbove ? kOvershoot : -kOvershoot);
}

static double SnapToZero(double value) {
    return std::abs(value) < kSmall ? 0.0 : value;
}

// Inverts SlopeFromAuto. Between the slopes at 500 and -500 the relation is a straight line,
// outside it is a quadratic. `above` and `below` refer to the auto value, so their comparisons
// turn round when the own secant is the lower one.
static double AutoFromSlope(double& slope, double other, double own, bool ownIsAbove) {
    const double atHigh = SnapToZero(3.0 * own - 2.0 * other);  // the slopes at auto 500 and -500
    const double atLow = SnapToZero(3.0 * other - 2.0 * own);
    slope = SnapToZero(slope);
    const bool above = ownIsAbove ? slope > atHigh : slope < atHigh;
    const bool below = ownIsAbove ? slope < atLow : slope > atLow;
    if (!above && !below) {
        const double difference = own - other;
        // With equal secants any auto value in the straight range gives the same slope, so 0
        // stands for all of them and the division by zero is avoided.
        if (std::abs(difference) < kSmall) return 0.0;
        return (200.0 * slope - 100.0 * own - 100.0 * other) / difference;
    }
    // The coefficients come from writing out the mix plus k * ((|a| - 500) / 500)^2. For own 20,
    // other 10 and slope 1065 they are 0.004, -3.95 and -50, with the roots 1000 and -12.5.
    const double k = above == ownIsAbove ? kOvershoot : -kOvershoot;
    const double a = k / (kAutoOvershootAt * kAutoOvershootAt);
    const double b = (own - other) / 200.0 + (above ? -2.0 : 2.0) * k / kAutoOvershootAt;
    const double c = (own + other) / 2.0 + k - slope;
    // Rounding can push the discriminant slightly below zero, hence the limit.
    const double root = std::sqrt(std::max(b * b - 4.0 * a * c, 0.0));
    const double first = (-b - root) / (2.0 * a);
    const double second = (-b + root) / (2.0 * a);
    // Only the outer root lies beyond the limit on the side in question: in the example, 1000 and
    // not -12.5.
    return above ? std::max(first, second) : std::min(first, second);
}

void KFCURVE_ComputeLeftBezierFromAuto(double& slope, double& autoValue, double& toLeft, double& toRight) {
    slope = SlopeFromAuto(autoValue, toRight, toLeft, toRight < toLeft);
}

void KFCURVE_ComputeRightBezierFromAuto(double& slope, double& autoValue, double& toLeft, double& toRight) {
    // Equal secants count as above on the right side but not on the left. With both at 0, auto
    // 1000 thus gives -1000 on the left and 1000 on the right. KFCURVE_ComputeRightAutoFromBezier
    // has to keep the same rule for ties, or the way back would change the sign.
    const bool equal = std::abs(toRight - toLeft) < kSmall;
    slope = SlopeFromAuto(autoValue, toLeft, toRight, equal ? toLeft <= toRight : toLeft < toRight);
}

void KFCURVE_ComputeBezierFromAuto(double& leftSlope, double& rightSlope, double& leftAuto, double& rightAuto,
                                   double& toLeft, double& toRight) {
    KFCURVE_ComputeLeftBezierFromAuto(leftSlope, leftAuto, toLeft, toRight);
    KFCURVE_ComputeRightBezierFromAuto(rightSlope, rightAuto, toLeft, toRight);
}

void KFCURVE_ComputeLeftAutoFromBezier(double& autoValue, double& slope, double& toLeft, double& toRight) {
    autoValue = AutoFromSlope(slope, toRight, toLeft, toRight < toLeft);
}

void KFCURVE_ComputeRightAutoFromBezier(double& autoValue, double& slope, double& toLeft, double& toRight) {
    autoValue = AutoFromSlope(slope, toLeft, toRight, toLeft <= toRight);
}

void KFCURVE_ComputeAutoFromBezier(double& leftAuto, double& rightAuto, double& leftSlope, double& rightSlope,
                                   double& toLeft, double& toRight) {
    KFCURVE_ComputeLeftAutoFromBezier(leftAuto, leftSlope, toLeft, toRight);
    KFCURVE_ComputeRightAutoFromBezier(rightAuto, rightSlope, toLeft, toRight);
}

// --- For a key ---

// Over the time in single precision; keys at the same time have no slope between them.
static double Secant(const KFCurve* curve, int from, int to) {
    const float value = curve->KeyGetValue(to) - curve->KeyGetValue(from);
    const auto seconds =
        static_cast<float>((curve->KeyGetTime(to) - curve->KeyGetTime(from)).GetSecondDouble());
    return seconds == 0.0f ? 0.0 : double{value} / seconds;
}

void KFCURVE_ComputeToLeftAndToRight(double& toLeft, double& toRight, const KFCurve* curve, int index) {
    const bool hasLeft = index > 0;
    const bool hasRight = index < curve->KeyGetCount() - 1;
    if (hasLeft) toLeft = Secant(curve, index - 1, index);
    if (hasRight) toRight = Secant(curve, index, index + 1);
    // An end key borrows the secant of its only neighbour for the other side, so that auto values
    // up to the overshoot limit give just that slope.
    if (!hasLeft && hasRight) toLeft = toRight;
    if (hasLeft && !hasRight) toRight = toLeft;
}

// Runs one of the conversions above with the secants of a key.
template <typename Convert>
static void ForKey(double& result, double& input, const KFCurve* curve, int index, Convert convert) {
    // The result is cleared before the input is read, so the two must be different variables. The
    // input goes on by reference, which lets the conversion to auto values snap the caller's slope
    // to 0.
    result = 0.0;
    if (curve->KeyGetCount() == 0) return;
    // These zeros count for a curve with a single key, where the secants aren't filled in.
    double toLeft = 0.0;
    double toRight = 0.0;
    KFCURVE_ComputeToLeftAndToRight(toLeft, toRight, curve, index);
    convert(result, input, toLeft, toRight);
}

void KFCURVE_ComputeLeftBezierFromAutoForKey(double& slope, double& autoValue, const KFCurve* curve,
                                             int index) {
    ForKey(slope, autoValue, curve, index, KFCURVE_ComputeLeftBezierFromAuto);
}
void KFCURVE_ComputeRightBezierFromAutoForKey(double& slope, double& autoValue, const KFCurve* curve,
                                              int index) {
    ForKey(slope, autoValue, curve, index, KFCURVE_ComputeRightBezierFromAuto);
}
void KFCURVE_ComputeLeftAutoFromBezierForKey(double& autoValue, double& slope, const KFCurve* curve,
                                             int index) {
    ForKey(autoValue, slope, curve, index, KFCURVE_ComputeLeftAutoFromBezier);
}
void KFCURVE_ComputeRightAutoFromBezierForKey(double& autoValue, double& slope, const KFCurve* curve,
                                              int index) {
    ForKey(autoValue, slope, curve, index, KFCURVE_ComputeRightAutoFromBezier);
}

void KFCURVE_ComputeBezierFromAutoForKey(double& leftSlope, double& rightSlope, double& leftAuto,
                                         double& rightAuto, const KFCurve* curve, int index) {
    KFCURVE_ComputeLeftBezierFromAutoForKey(leftSlope, leftAuto, curve, index);
    KFCURVE_ComputeRightBezierFromAutoForKey(rightSlope, rightAuto, curve, index);
}

void KFCURVE_ComputeAutoFromBezierForKey(double& leftAuto, double& rightAuto, double& leftSlope,
                                         double& rightSlope, const KFCurve* curve, int index) {
    KFCURVE_ComputeLeftAutoFromBezierForKey(leftAuto, leftSlope, curve, index);
    KFCURVE_ComputeRightAutoFromBezierForKey(rightAuto, rightSlope, curve, index);
}

// Takes the slope as overshooting and never answers with less than 500 either way; a slope within
// the straight range gives exactly 500 or -500.
double KFCURVE_ComputeOvershootForKey(double slope, const KFCurve* curve, int index, bool left) {
    double toLeft = 0.0;
    double toRight = 0.0;
    KFCURVE_ComputeToLeftAndToRight(toLeft, toRight, curve, index);
    const double rise = slope - (toLeft + toRight) / 2.0;
    // How far the mix alone gets from the mean at auto 500. For secants 10 and 20 this is 25.
    const double straight = std::abs(toRight - toLeft) / 200.0 * kAutoOvershootAt;
    // The rest is straight * beyond + kOvershoot * beyond * beyond.
    const double rest = std::max(std::abs(rise) - straight, 0.0);
    // Root of the quadratic in the form that divides by a sum, which loses no digits when `rest`
    // is small and also works with equal secants. A slope of 1065 on the right with secants 10 and
    // 20 has a rise of 1050 and a rest of 1025; the root is 2025, `beyond` is 1 and the auto value
    // 1000.
    const double root = std::sqrt(straight * straight + 4.0 * kOvershoot * rest);
    const double beyond = rest == 0.0 ? 0.0 : 2.0 * rest / (straight + root);
    // The same treatment of ties as in the conversions above, so that the sign fits when the value
    // is turned back into a slope.
    const bool ownIsAbove = left ? toRight < toLeft : toLeft <= toRight;
    const double autoValue = kAutoOvershootAt * (1.0 + beyond);
    return (rise > 0.0) == ownIsAbove ? autoValue : -autoValue;
}

void KFCURVE_ComputeProgressiveClampedTangents(double& left, double& right, const KFCurve* curve, int index) {
    left = right = 0.0;
    // The first and the last key stay flat.
    if (index <= 0 || index >= curve->KeyGetCount() - 1) return;
    const double across = Secant(curve, index - 1, index + 1);
    // Three times the secant is the steepest slope that keeps a cubic segment from running past
    // its neighbour's value.
    const double previous = 3.0 * Secant(curve, index - 1, index);
    const double next = 3.0 * Secant(curve, index, index + 1);
    // A local extremum stays flat.
    if ((previous < 0.0) != (next < 0.0) || (across < 0.0) != (previous < 0.0)) return;
    // The value nearest to zero wins. With evenly spaced keys and secants 1 and 10, the slope
    // across is 5.5 and the limits are 3 and 30, so the key gets 3.
    left = right = next >= 0.0 ? std::min({across, next, previous}) : std::max({across, next, previous});
}

void KFCURVE_ComputeTCBFromBezierForKey(double& tension, double& continuity, double& bias,
                                        double leftDerivative, double rightDerivative, const KFCurve* curve,
                                        int index) {
    constexpr double kEpsilon = std::numeric_limits<double>::epsilon();
    double left = 0.0;
    double right = 0.0;
    if (index > 0) {
        left = curve->SecantSlope(index - 1, index);
    } else {
        // The side without a neighbour enters with slope and secant 0, the other slope with half
        // its size. A first key whose slope equals its secant, at tension 0, gets bias 0.5 and
        // continuity -1. The slopes are passed by value, so the caller's stay as they are.
        leftDerivative = 0.0;
        rightDerivative /= 2.0;
    }
    if (index < curve->KeyGetCount() - 1) {
        right = curve->SecantSlope(index, index + 1);
    } else {
        leftDerivative /= 2.0;
        rightDerivative = 0.0;
    }

    const double sum = left + right;
    const double difference = left - right;
    if (std::abs(difference) >= kEpsilon) {
        // Two slopes can't determine three values, so the given tension is kept and the other two
        // are solved for. Near 1 it would make the division by `loose` blow up and is replaced by
        // 0.
        if (std::abs(1.0 - tension) < 0.01) tension = 0.0;
        const double loose = 1.0 - tension;
        // The sum of the slopes doesn't depend on continuity, which gives the bias first;
        // continuity then follows from the right slope. Secants 30 and 10 with slopes 10 and 30 at
        // tension 0 give bias 0 and continuity (60 - 40) / 20 = 1.
        bias = ((leftDerivative + rightDerivative) / loose - sum) / difference;
        continuity = 2.0 * rightDerivative / loose - sum - bias * difference;
        const double divisor = difference + sum * bias;
        if (std::abs(divisor) > kEpsilon) continuity /= divisor;
    } else if (std::abs(rightDerivative - leftDerivative) >= kEpsilon) {
        continuity = (rightDerivative + leftDerivative) / (rightDerivative - leftDerivative);
        bias = 1.0;
        const double slope = sum * (1.0 - continuity);
        tension = slope == 0.0 ? 0.0 : (slope - leftDerivative) / slope;
    } else {
        tension = continuity = bias = 0.0;
    }
}

// --- Time warps ---

static FbxMultiMap* gTimeWarps = nullptr;

// Lookups read through this pointer, so it must be replaced or set to null before the set goes
// away. With null, nothing is found.
void KFCurve_SetTWSet(FbxMultiMap* set) {
    gTimeWarps = set;
}

// The first entry that matches, or null.
template <typename Match>
static KFCurveNode* FindTimeWarp(int& nickNumber, Match match) {
    // A linear search in the order of the set. The number is written only on a match, so a failed
    // search leaves the caller's variable alone.
    for (int i = 0; gTimeWarps && i < gTimeWarps->GetCount(); ++i) {
        std::uint64_t key = 0;
        // The set holds plain handles, so whatever is put into it must really be a KFCurveNode
        // pointer. Its wide keys are cut down to int.
        auto* timeWarp = reinterpret_cast<KFCurveNode*>(gTimeWarps->GetFromIndex(i, &key));
        if (!match(static_cast<int>(key), timeWarp)) continue;
        nickNumber = static_cast<int>(key);
        return timeWarp;
    }
    return nullptr;
}

KFCurveNode* KFCurve_FindTWFromNickNumber(int nickNumber) {
    int found;
    return FindTimeWarp(found, [=](int key, KFCurveNode*) { return key == nickNumber; });
}

bool KFCurve_FindNickNumberFromTW(int& nickNumber, KFCurveNode* timeWarp) {
    // The null check comes first, so that an empty entry in the set can't match and write a nick
    // number.
    return timeWarp && FindTimeWarp(nickNumber, [=](int, KFCurveNode* item) { return item == timeWarp; });
}

}  // namespace fbxsdk
