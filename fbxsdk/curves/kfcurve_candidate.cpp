// The candidate: one pending value of a curve, and how it becomes a key.
#include <algorithm>
#include <cmath>
#include <vector>

#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvetangent.h"

namespace fbxsdk {

namespace {

// What the caller of CandidateKey asks for.
struct Request {
    std::uint32_t mInterpolation;
    std::uint32_t mMode;
    int mContinuity;

    bool IsCubic() const { return mInterpolation == kKeyCubic; }
    bool IsAuto() const { return IsCubic() && (mMode & kKeyTangentMask) == kKeyAuto; }
    bool IsTCB() const { return IsCubic() && (mMode & kKeyTangentMask) == kKeyTCB; }
    // Whether the tangents at the key are flattened or broken instead of following the curve.
    bool IsSharp() const {
        return mContinuity == KFCurve::eContinuityFlat || mContinuity == KFCurve::eContinuityBreak;
    }
    std::uint32_t ModeBits() const {
        const std::uint32_t bits = KFCurve::TangentModeBits(mInterpolation, mMode);
        return IsAuto() && IsSharp() ? bits | kKeyBreak : bits;
    }
    KFCurveKeyContent Content() const {
        if (IsTCB()) {
            KFCurveKeyContent content{kKeyCubic | kKeyTCB, {}};
            if (mContinuity == KFCurve::eContinuityFlat) content.SetFloat(eKFCurveTCBTension, 1.0f);
            if (mContinuity == KFCurve::eContinuityBreak) content.SetFloat(eKFCurveTCBContinuity, -1.0f);
            return content;
        }
        KFCurveKeyContent content = KFCurveKeyContent::Default();
        content.mFlags = ModeBits() | mInterpolation;
        if (IsAuto() && IsSharp()) content.SetFloat(eKFCurveRightSlope, 100.0f);
        return content;
    }
};

// Both sides of a key's tangent.
struct Tangents {
    KFCurveTangeantInfo mLeft;
    KFCurveTangeantInfo mRight;

    Tangents() = default;
    Tangents(const KFCurve& curve, int index)
        : mLeft(curve.KeyGetLeftDerivativeInfo(index)), mRight(curve.KeyGetRightDerivativeInfo(index)) {}
    explicit Tangents(float slope) { mLeft.mDerivative = mRight.mDerivative = slope; }

    // By their slopes, if asked to: an auto value means another slope between other neighbours.
    void Write(KFCurve& curve, int index, bool asSlopes = false) const {
        curve.KeySetLeftDerivativeInfo(index, mLeft, asSlopes);
        curve.KeySetRightDerivativeInfo(index, mRight, asSlopes);
    }
};

// A flattened or broken key: its flags by the requested mode, its tangents level.
void Sharpen(KFCurve& curve, int index, const Request& request) {
    if (request.IsTCB()) {
        curve.KeySetFlags(index, kKeyTangentModeMask, kKeyTCB);
        const KFCurveKeyContent content = request.Content();
        for (int word = 0; word < 3; ++word) {
            curve.KeySetData(index, word, content.GetFloat(word));
        }
    } else if (request.mMode & kKeyAuto) {
        curve.KeySetFlags(index, kKeyTangentModeMask, request.ModeBits());
    } else if (request.mMode & kKeyUser) {
        curve.KeySetFlags(index, kKeyTangentModeMask, kKeyUser);
    }
}

// An end key that gets a neighbour on its open side goes on as it arrived. `known` is the side it had.
void ExtendEnd(KFCurve& curve, int index, const KFCurveTangeantInfo& known, bool toTheRight) {
    const auto set = [&](bool right, const KFCurveTangeantInfo& info, bool force) {
        right ? curve.KeySetRightDerivativeInfo(index, info, force)
              : curve.KeySetLeftDerivativeInfo(index, info, force);
    };
    const KFCurveKeyContent attr = *curve.KeyGetAttr(index);
    const float otherAuto = toTheRight ? curve.KeyGetLeftAuto(index) : curve.KeyGetRightAuto(index);
    const bool force = attr.IsCubicUser() || ((attr.mFlags & kKeyAuto) && otherAuto != 0.0f);
    set(toTheRight, known, force);
    if (attr.mFlags & kKeyBreak) {
        if (!(attr.mFlags & kKeyAuto)) return;
        toTheRight ? curve.KeySetRightAuto(index, 100.0f) : curve.KeySetLeftAuto(index, 100.0f);
    } else if (force) {
        set(!toTheRight, known, true);
    }
}

void FitTCB(KFCurve& curve, int index, const Tangents& tangents) {
    const KFCurveKeyContent attr = *curve.KeyGetAttr(index);
    if (!attr.IsCubicTCB()) return;
    double tension = attr.GetFloat(eKFCurveTCBTension);
    double continuity, bias;
    KFCURVE_ComputeTCBFromBezierForKey(tension, continuity, bias, tangents.mLeft.mDerivative,
                                       tangents.mRight.mDerivative, &curve, index);
    curve.KeySetData(index, eKFCurveTCBTension, static_cast<float>(tension));
    curve.KeySetData(index, eKFCurveTCBContinuity, static_cast<float>(continuity));
    curve.KeySetData(index, eKFCurveTCBBias, static_cast<float>(bias));
}

// Divides the weights of a segment between its two halves, so that time runs through them as before. `u` is
// where the new key cuts it.
void SplitWeights(double u, KFCurveTangeantInfo& previousRight, Tangents& middle,
                  KFCurveTangeantInfo& nextLeft) {
    const auto between = [](double a, double b, double m) { return (1.0 - m) * a + m * b; };
    const float right = previousRight.mWeight;
    const float left = nextLeft.mWeight;
    const double m = 1.0 - SolveCubicWarp(static_cast<float>(u), right, left);
    const double x01 = between(0.0, right, m);
    const double x12 = between(right, 1.0 - left, m);
    const double x23 = between(1.0 - left, 1.0, m);
    const double before = between(x01, x12, m);
    const double after = between(x12, x23, m);
    const double x = between(before, after, m);
    previousRight.mWeight = static_cast<float>(x01 / u);
    middle.mLeft.mWeight = static_cast<float>((x - before) / u);
    middle.mRight.mWeight = static_cast<float>((after - x) / (1.0 - u));
    nextLeft.mWeight = static_cast<float>((1.0 - x23) / (1.0 - u));
    previousRight.mWeighted = middle.mLeft.mWeighted = middle.mRight.mWeighted = nextLeft.mWeighted = true;
}

bool IsNear(float a, float b) {
    return std::abs(a - b) <= 1e-5f * (1.0f + std::abs(b));
}

// Whether the key has these slopes, as far as the curve shows them.
bool ShowsSlopes(const KFCurve& curve, int index, const Tangents& wanted) {
    const bool showsLeft = index > 0 && curve.KeyGetAttr(index - 1)->IsCubic();
    const bool showsRight = index < curve.KeyGetCount() - 1 && curve.KeyGetAttr(index)->IsCubic();
    return (!showsLeft || IsNear(curve.KeyGetLeftDerivative(index), wanted.mLeft.mDerivative)) &&
           (!showsRight || IsNear(curve.KeyGetRightDerivative(index), wanted.mRight.mDerivative));
}

void SetSlopes(KFCurve& curve, int index, const Tangents& wanted) {
    curve.KeySetLeftDerivative(index, wanted.mLeft.mDerivative);
    // A user tangent that isn't broken has taken the left one on both sides.
    if (curve.KeyGetAttr(index)->IsCubicUser())
        curve.KeySetData(index, eKFCurveRightSlope, wanted.mRight.mDerivative);
}

// Gives a cubic key user tangents with these slopes. They are broken only if need be: behind a TCB key only
// an unbroken one can have a left slope of its own. The next key's left side, which the key describes, stays.
void FreeTangents(KFCurve& curve, int index, const Tangents& wanted) {
    const bool hasNext = index < curve.KeyGetCount() - 1;
    const Tangents next = hasNext ? Tangents(curve, index + 1) : Tangents();
    const bool isLine = IsNear(wanted.mLeft.mDerivative, wanted.mRight.mDerivative);
    KFCurveKeyContent content = *curve.KeyGetAttr(index);
    if (content.IsCubicTCB()) content.ResetWeights();
    content.mFlags = (content.mFlags & ~kKeyTangentModeMask) | kKeyUser | (isLine ? 0 : kKeyBreak);
    curve.KeyAttrReplace(index, content);
    SetSlopes(curve, index, wanted);
    if (hasNext && !ShowsSlopes(curve, index + 1, next)) SetSlopes(curve, index + 1, next);
}

// Whether the key before has to be a user one for this key to arrive with a slope of its own.
bool DependsOnPrevious(const KFCurve& curve, int index, const Tangents& wanted) {
    if (index == 0 || !curve.KeyGetAttr(index - 1)->IsCubic()) return false;
    if (!curve.KeyGetAttr(index)->IsCubic()) return !curve.KeyGetAttr(index - 1)->IsCubicUser();
    const bool isLast = index == curve.KeyGetCount() - 1;
    return curve.KeyGetAttr(index - 1)->IsCubicTCB() &&
           (isLast || !IsNear(wanted.mLeft.mDerivative, wanted.mRight.mDerivative));
}

// Auto tangents follow the neighbours, clamped ones whatever they hold: a key that can't have these slopes as
// it is gets user tangents, and so do the keys before it as far as they decide about it.
void HoldSlopes(KFCurve& curve, int index, const Tangents& wanted) {
    if (index < 0 || index >= curve.KeyGetCount() || ShowsSlopes(curve, index, wanted)) return;
    std::vector<Tangents> slopes{wanted};
    int first = index;
    for (; DependsOnPrevious(curve, first, slopes.back()); --first)
        slopes.push_back(Tangents(curve, first - 1));
    for (; first <= index; ++first, slopes.pop_back()) {
        if (curve.KeyGetAttr(first)->IsCubic())
            FreeTangents(curve, first, slopes.back());
        else
            SetSlopes(curve, first, slopes.back());
    }
}

// After an insertion that must not show: the three keys get what reproduces their slopes of before. `u` is
// where the new key cuts its segment.
void KeepShape(KFCurve& curve, int index, const Request& request, double u, Tangents previous,
               Tangents middle, Tangents next) {
    bool isSplit = false;
    if (request.IsCubic() && !request.IsTCB()) {
        const KFCurveKeyContent attr = *curve.KeyGetAttr(index - 1);
        const bool isWeighted = previous.mRight.mWeighted || next.mLeft.mWeighted;
        isSplit = attr.IsCubic() && !attr.IsCubicTCB() && isWeighted;
    }
    if (isSplit) {
        curve.KeySetFlags(index - 1, kKeyWeightedMask, kKeyWeightedMask);
        curve.KeySetFlags(index, kKeyWeightedMask, kKeyWeightedMask);
        SplitWeights(u, previous.mRight, middle, next.mLeft);
    }
    if (isSplit || (request.IsCubic() && (request.mMode & kKeyAuto))) middle.Write(curve, index, true);
    if (curve.KeyGetAttr(index - 1)->IsCubicAuto()) {
        previous.Write(curve, index - 1, true);
    } else if (isSplit) {
        curve.KeySetRightDerivativeInfo(index - 1, previous.mRight);
    }
    if (curve.KeyGetAttr(index + 1)->IsCubicAuto()) {
        next.Write(curve, index + 1, true);
    } else if (isSplit || !curve.KeyGetAttr(index + 1)->IsCubic()) {
        curve.KeySetLeftDerivativeInfo(index + 1, next.mLeft, true);
    }
    // A TCB key takes no tangent record, but it may arrive with a weight.
    if (isSplit) curve.KeySetLeftTangeantWeight(index + 1, next.mLeft.mWeight);
    FitTCB(curve, index - 1, previous);
    FitTCB(curve, index + 1, next);
    FitTCB(curve, index, middle);
    HoldSlopes(curve, index - 1, previous);
    HoldSlopes(curve, index, middle);
    HoldSlopes(curve, index + 1, next);
}

// The same for a key outside the others: the curve runs straight there.
void KeepEnd(KFCurve& curve, int index, const Tangents& neighbour) {
    const bool isLast = index > 0;
    const int first = isLast ? index - 1 : index;
    const Tangents line(static_cast<float>(curve.SecantSlope(first, first + 1)));
    Tangents end = neighbour;
    (isLast ? end.mRight : end.mLeft) = line.mLeft;
    FitTCB(curve, isLast ? index - 1 : index + 1, end);
    HoldSlopes(curve, isLast ? index - 1 : index + 1, end);
    HoldSlopes(curve, index, line);
}

}  // namespace

void KFCurve::KeyHoldSlopes(int index, float left, float right) {
    Tangents wanted(left);
    wanted.mRight.mDerivative = right;
    HoldSlopes(*this, index, wanted);
}

bool KFCurve::CandidateSet(FbxTime time, double value) {
    mCandidateTime = time;
    mCandidateValue = static_cast<float>(value);
    return true;
}

double KFCurve::CandidateEvaluate(FbxTime time, int* last) {
    if (mCandidateTime != time) CandidateSet(time, Evaluate(time, last));
    return mCandidateValue;
}

bool KFCurve::CandidateKey(int* last, int interpolation, int tangentMode, int continuity,
                           bool tangentOverride, FbxTime time, double tolerance) {
    if (time == kFbxTimeInfinite) {
        if (!IsCandidate()) return false;
        time = mCandidateTime;
    }
    const Request request{static_cast<std::uint32_t>(interpolation) & kKeyInterpolationMask,
                          static_cast<std::uint32_t>(tangentMode), continuity};
    const float value = mCandidateValue;
    KFCurveModify modify(*this);
    const KFCurveKey key{request.Content(), time, value};
    if (mKeyCount == 0) {
        KeyAdd(time, key, last);
        return true;
    }

    KeySort();
    Place place = Locate(time, nullptr);
    const double position = KeyFind(time);
    if (!place.mOnKey && tolerance > 0.0) {
        const double nearest = std::round(position);
        // Half an index stands for a time outside the keys.
        if (std::abs(position - nearest) <= std::min(tolerance, 0.499))
            place = {static_cast<int>(nearest), true};
    }
    int index = place.mIndex;
    if (place.mOnKey) {
        if (continuity == eContinuityInsert) return false;
        RekeyCandidate(index, key, request.IsTCB(), tangentOverride);
        if (request.IsSharp() && request.IsCubic()) {
            Sharpen(*this, index, request);
            LevelTangents(index);
        }
        if (last) *last = index;
        return true;
    }

    const bool hasPrevious = index > 0;
    const bool hasNext = index < mKeyCount;
    const Tangents previous = hasPrevious ? Tangents(*this, index - 1) : Tangents();
    Tangents next = hasNext ? Tangents(*this, index) : Tangents();
    next.mLeft = TakeLeftTangent(index);
    const Tangents middle(EvaluateLeftDerivative(time));
    const Tangents afterNext = index + 1 < mKeyCount ? Tangents(*this, index + 1) : Tangents();
    index = KeyAdd(time, key, last);
    if (request.IsSharp() && request.IsCubic()) {
        Sharpen(*this, index, request);
        LevelTangents(index);
    } else {
        middle.Write(*this, index);
    }

    // The new key now describes the next one's left side.
    const bool isInside = hasNext && hasPrevious;
    if (isInside) ReturnLeftTangent(index + 1, next.mLeft);
    if (continuity == eContinuityInsert) {
        if (isInside)
            KeepShape(*this, index, request, position - std::floor(position), previous, middle, next);
        else
            KeepEnd(*this, index, hasPrevious ? previous : next);
        // What the next key has become may decide about the one behind it.
        if (hasNext) HoldSlopes(*this, index + 2, afterNext);
        return true;
    }
    if (!hasNext) ExtendEnd(*this, index - 1, previous.mLeft, true);
    if (!hasPrevious) ExtendEnd(*this, index + 1, next.mRight, false);
    return true;
}

// After a key was inserted: both halves of a weighted segment get the weights by which time runs through them
// as before. `u` is where the key cuts it, the next key's weight that from before the insertion.
void KFCurve::DivideWeights(int index, double u, float nextLeftWeight) {
    if (index < 1 || !KeyGetAttr(index - 1)->IsCubic()) return;
    KFCurveTangeantInfo previousRight, nextLeft;
    previousRight.mWeight = KeyGetRightTangeantWeight(index - 1);
    nextLeft.mWeight = nextLeftWeight;
    if (previousRight.mWeight == kKeyUnweighted && nextLeft.mWeight == kKeyUnweighted) return;
    Tangents middle;
    SplitWeights(u, previousRight, middle, nextLeft);
    KeySetRightTangeantWeight(index - 1, previousRight.mWeight);
    KeySetLeftTangeantWeight(index, middle.mLeft.mWeight);
    KeySetRightTangeantWeight(index, middle.mRight.mWeight);
    KeySetLeftTangeantWeight(index + 1, nextLeft.mWeight);
}

void KFCurve::LevelTangents(int index) {
    KFCurveTangeantInfo level;
    level.mAuto = 100.0f;
    KeySetLeftDerivativeInfo(index, level);
    KeySetRightDerivativeInfo(index, level);
}

// Gives an existing key the candidate's value and, if asked to, its kind. The key keeps its slopes.
void KFCurve::RekeyCandidate(int index, const KFCurveKey& key, bool isTCB, bool tangentOverride) {
    KeySetValue(index, key.mValue);
    KeySetTime(index, key.mTime);
    if (!tangentOverride) return;
    const KFCurveKeyContent old = *KeyGetAttr(index);
    const Tangents tangents(*this, index);
    KFCurveKeyContent content = key;
    if (!isTCB) {
        std::uint32_t kept = old.mFlags & 0xFCCF80F1;
        if (key.IsCubic() && !old.IsCubic()) kept &= ~kKeyVelocityMask;
        content.mFlags |= kept;
    }
    const auto write = [&] {
        KeyAttrSet(index, content);
        tangents.Write(*this, index);
        return index + 1;
    };
    // So does the next one, if this key described its left side.
    if (old.IsCubic() && !old.IsCubicTCB())
        KeepLeftTangent(index + 1, write);
    else
        write();
}

}  // namespace fbxsdk
