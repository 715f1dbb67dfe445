// Evaluation of a keyed curve: values, slopes and extrema. Within a segment everything is a cubic Bezier; its
// points are formed in double precision and kept in single.
#include <algorithm>
#include <cmath>
#include <limits>

#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

namespace {

// Wide enough for any repetition count times any span.
using Ticks = __int128;

constexpr std::uint32_t kUnlimited = std::numeric_limits<std::uint32_t>::max();

float Between(float a, float b, double u) {
    return static_cast<float>((1.0 - u) * a + u * b);
}

// De Casteljau's construction of a cubic Bezier at u.
struct Bezier {
    float mBefore, mAfter;  // the two second-level points: their difference is a third of the slope
    float mValue;

    Bezier(float p0, float p1, float p2, float p3, double u) {
        const float middle = Between(p1, p2, u);
        mBefore = Between(Between(p0, p1, u), middle, u);
        mAfter = Between(middle, Between(p2, p3, u), u);
        mValue = Between(mBefore, mAfter, u);
    }
};

double Seconds(Ticks ticks) {
    return static_cast<double>(ticks) / static_cast<double>(FbxTime::kTicksPerSecond);
}

// The stretch from one key to the next as a Bezier. When either of its tangents is weighted, time is a Bezier
// too.
struct Segment {
    float mSeconds;
    float mPoints[4];
    bool mWeighted;
    float mRightWeight = kKeyUnweighted;
    float mLeftWeight = kKeyUnweighted;

    Segment(const KFCurve& curve, int index, bool weighted) : mWeighted(weighted) {
        mSeconds =
            static_cast<float>((curve.KeyGetTime(index + 1) - curve.KeyGetTime(index)).GetSecondDouble());
        const float right = curve.KeyGetRightDerivative(index);
        const float left = curve.KeyGetLeftDerivative(index + 1);
        mPoints[0] = curve.KeyGetValue(index);
        mPoints[3] = curve.KeyGetValue(index + 1);
        if (weighted) {
            mRightWeight = curve.KeyGetRightTangeantWeight(index);
            mLeftWeight = curve.KeyGetLeftTangeantWeight(index + 1);
            mPoints[1] = mPoints[0] + mRightWeight * (right * mSeconds);
            mPoints[2] = mPoints[3] - mLeftWeight * (left * mSeconds);
        } else {
            mPoints[1] = static_cast<float>(mPoints[0] + double{right} * mSeconds / 3.0);
            mPoints[2] = static_cast<float>(mPoints[3] - double{left} * mSeconds / 3.0);
        }
    }
    // The Bezier parameter at a fraction of the time. The solver's one runs from the right key to the left
    // one.
    double Parameter(double u) const {
        if (!mWeighted) return u;
        return 1.0 - SolveCubicWarp(static_cast<float>(u), mRightWeight, mLeftWeight);
    }
    Bezier At(double parameter) const {
        return Bezier(mPoints[0], mPoints[1], mPoints[2], mPoints[3], parameter);
    }
    float SlopeAt(double u) const {
        const double parameter = Parameter(u);
        const Bezier value = At(parameter);
        const double rise = double{value.mAfter} - value.mBefore;
        if (!mWeighted) return static_cast<float>(3.0 * rise / mSeconds);
        const Bezier warp(0.0f, mRightWeight, 1.0f - mLeftWeight, 1.0f, parameter);
        const double speed = (double{warp.mAfter} - warp.mBefore) * mSeconds;
        return speed == 0.0 ? 0.0f : static_cast<float>(rise / speed);
    }
};

// The time a fraction of a segment after its first key, also far outside it.
FbxTime TimeAt(const KFCurve& curve, int index, double fraction, float seconds) {
    FbxTime time;
    time.SetSecondDouble(fraction * seconds);
    return curve.KeyGetTime(index) + time;
}

}  // namespace

float CubicWarp(float s, float x, float rightWeight, float leftWeight) {
    return Bezier(1.0f, 1.0f - leftWeight, rightWeight, 0.0f, s).mValue - x;
}

float rtsec(float (*function)(float, float, float, float), float x1, float x2, float p1, float p2, float p3) {
    constexpr int kMaxSteps = 15;
    float previousResidual = function(x1, p1, p2, p3);
    float residual = function(x2, p1, p2, p3);
    float previous = x1;
    float root = x2;
    if (std::abs(previousResidual) < std::abs(residual)) {
        std::swap(previous, root);
        std::swap(previousResidual, residual);
    }
    for (int step = 0; step < kMaxSteps; ++step) {
        const float change = (previous - root) * residual / (residual - previousResidual);
        previous = root;
        previousResidual = residual;
        root += change;
        residual = function(root, p1, p2, p3);
        if (std::abs(double{change}) < 1e-6 || residual == 0.0f || residual == previousResidual) break;
    }
    return root;
}

float SolveCubicWarp(float fraction, float rightWeight, float leftWeight) {
    constexpr float kTolerance = 1e-6f;
    const auto residual = [&](float s) { return CubicWarp(s, fraction, rightWeight, leftWeight); };
    const float found = rtsec(CubicWarp, 0.0f, 1.0f, fraction, rightWeight, leftWeight);
    if (std::abs(residual(found)) <= kTolerance) return found;
    // Between a long tangent and a very short one the secants may not arrive in time; halves always do.
    float low = 0.0f;
    float high = 1.0f;
    for (int step = 0; step < std::numeric_limits<float>::digits; ++step) {
        const float middle = (low + high) / 2.0f;
        (residual(middle) > 0.0f ? low : high) = middle;
    }
    return (low + high) / 2.0f;
}

float KFCurve::Evaluate(FbxTime time, int* last) const {
    if (mKeyCount < 2) return EvaluateIndex(KeyFindAll(time, last));
    const int lastKey = mKeyCount - 1;
    const Ticks start = KeyGetTime(0).Get();
    const Ticks stop = KeyGetTime(lastKey).Get();
    const Ticks span = stop - start;
    const Ticks before = start - time.Get();
    const Ticks after = time.Get() - stop;

    // Keep slope: straight on for so many spans, then level.
    if (before > 0 && mPreExtrapolation == eExtrapolationKeepSlope) {
        const Ticks reach = mPreExtrapolationCount == kUnlimited ? before : span * mPreExtrapolationCount;
        return static_cast<float>(KeyGetValue(0) -
                                  KeyGetRightDerivative(0) * Seconds(std::min(before, reach)));
    }
    if (after > 0 && mPostExtrapolation == eExtrapolationKeepSlope) {
        const Ticks reach = mPostExtrapolationCount == kUnlimited ? after : span * mPostExtrapolationCount;
        return static_cast<float>(KeyGetValue(lastKey) +
                                  KeyGetLeftDerivative(lastKey) * Seconds(std::min(after, reach)));
    }

    const float value = EvaluateIndex(KeyFindAll(time, last));
    // Relative repetition: each cycle goes on where the one before it ended.
    const float rise = KeyGetValue(lastKey) - KeyGetValue(0);
    const auto cycles = [span](Ticks distance, std::uint32_t limit) {
        return static_cast<float>(std::min<Ticks>(span > 0 ? distance / span + 1 : 1, limit));
    };
    if (before > 0) {
        if (mPreExtrapolation != eExtrapolationRelative) return value;
        return value - rise * cycles(before, mPreExtrapolationCount);
    }
    if (after > 0 && mPostExtrapolation == eExtrapolationRelative) {
        return value + rise * cycles(after, mPostExtrapolationCount);
    }
    return value;
}

float KFCurve::EvaluateIndex(double index) const {
    if (mKeyCount == 0) return mValue;
    if (mKeyCount == 1) return KeyGetValue(0);
    // Also false for what isn't a number.
    if (!(index >= 0.0 && index <= mKeyCount - 1)) return 0.0f;
    const int i = static_cast<int>(index);
    const double u = index - i;
    const float y0 = KeyGetValue(i);
    if (u == 0.0) return y0;
    const float y1 = KeyGetValue(i + 1);
    const KPriFCurveKeyAttr& attr = *KeyGetAttr(i);
    if (attr.IsConstant()) return (attr.mFlags & kKeyConstantNext) ? y1 : y0;
    if (attr.IsLinear()) return static_cast<float>(y0 + u * (double{y1} - y0));
    if (!attr.IsCubic()) return 0.0f;
    const Segment segment(*this, i, (attr.mFlags & kKeyWeightedMask) != 0);
    return segment.At(segment.Parameter(u)).mValue;
}

float KFCurve::EvaluateLeftDerivative(FbxTime time, int* last) const {
    if (mKeyCount < 2) return 0.0f;
    const double index = KeyFind(time, last);
    if (!(index >= 0.0 && index <= mKeyCount - 1)) return 0.0f;
    const int i = static_cast<int>(index);
    const double u = index - i;
    if (u == 0.0) return KeyGetLeftDerivative(i);

    const KPriFCurveKeyAttr& attr = *KeyGetAttr(i);
    if (attr.IsLinear()) return static_cast<float>(SecantSlope(i, i + 1));
    return attr.IsCubic() ? Segment(*this, i, (attr.mFlags & kKeyWeightedMask) != 0).SlopeAt(u) : 0.0f;
}

float KFCurve::EvaluateRightDerivative(FbxTime time, int* last) const {
    if (mKeyCount < 2) return 0.0f;
    const double index = KeyFind(time, last);
    if (!(index >= 0.0 && index <= mKeyCount - 1)) return 0.0f;
    const int i = static_cast<int>(index);
    return index == i ? KeyGetRightDerivative(i) : EvaluateLeftDerivative(time, last);
}

int KFCurve::FindPeaks(int index, FbxTime& firstTime, float& firstValue, FbxTime& secondTime,
                       float& secondValue) const {
    const Segment segment(*this, index, false);
    const double p0 = segment.mPoints[0], p1 = segment.mPoints[1];
    const double p2 = segment.mPoints[2], p3 = segment.mPoints[3];
    // The slope of the segment is a u^2 + b u + c.
    const double a = 9.0 * (p1 - p2) + 3.0 * (p3 - p0);
    const double b = 6.0 * (p0 - 2.0 * p1 + p2);
    const double c = 3.0 * (p1 - p0);
    const double discriminant = b * b - 4.0 * a * c;
    if (!(discriminant >= 0.0) || (a == 0.0 && b == 0.0)) return 0;

    const auto isInside = [&](FbxTime time) {
        return time > KeyGetTime(index) && time < KeyGetTime(index + 1);
    };
    if (discriminant == 0.0) {
        firstTime = TimeAt(*this, index, -b / (2.0 * a), segment.mSeconds);
        if (!isInside(firstTime)) return 0;
        firstValue = Evaluate(firstTime);
        return 1;
    }
    // Without a difference of near numbers: a parabola has next to no a, and its top must be right all the
    // same.
    const double q = -(b + std::copysign(std::sqrt(discriminant), b)) / 2.0;
    const double one = q / a;
    const double other = c / q;
    firstTime = TimeAt(*this, index, std::min(one, other), segment.mSeconds);
    secondTime = TimeAt(*this, index, std::max(one, other), segment.mSeconds);
    const bool secondCounts = isInside(secondTime);
    if (isInside(firstTime)) {
        firstValue = Evaluate(firstTime);
        if (!secondCounts) return 1;
        secondValue = Evaluate(secondTime);
        return 2;
    }
    if (!secondCounts) return 0;
    firstTime = secondTime;
    firstValue = Evaluate(firstTime);
    return 1;
}

int KFCurve::FindPeaks(int index, FbxTime& firstTime, FbxTime& secondTime) const {
    float firstValue, secondValue;
    return FindPeaks(index, firstTime, firstValue, secondTime, secondValue);
}

int KFCurve::FindPeaks(int index, float& firstValue, float& secondValue) const {
    FbxTime firstTime, secondTime;
    return FindPeaks(index, firstTime, firstValue, secondTime, secondValue);
}

}  // namespace fbxsdk
