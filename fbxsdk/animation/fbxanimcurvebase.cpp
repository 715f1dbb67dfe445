/*
 * Keeps the extrapolation type and count for both sides of an animation curve and reports changes
 * through ExtrapolationSyncCallback(). The setters store one value and call it each time, even if
 * the value is the same. TakeExtrapolation() goes the other way and pulls all four values from a
 * KFCurve. Key times and the interval get fallback answers here, for a curve class that doesn't
 * override them.
 */
#include "fbxsdk/animation/fbxanimcurvebase.h"

#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

FbxTime FbxAnimCurveBase::KeyGetTime(int /*index*/) const {
    return FbxTime(FbxTime::kInfinite);
}

bool FbxAnimCurveBase::GetTimeInterval(FbxTimeSpan& interval) const {
    interval = FbxTimeSpan(FbxTime(0), FbxTime(0));
    return false;
}

void FbxAnimCurveBase::SetPreExtrapolation(EExtrapolationType type) {
    mPreExtrapolation = type;
    ExtrapolationSyncCallback();
}

void FbxAnimCurveBase::SetPreExtrapolationCount(std::uint64_t count) {
    mPreExtrapolationCount = count;
    ExtrapolationSyncCallback();
}

void FbxAnimCurveBase::SetPostExtrapolation(EExtrapolationType type) {
    mPostExtrapolation = type;
    ExtrapolationSyncCallback();
}

void FbxAnimCurveBase::SetPostExtrapolationCount(std::uint64_t count) {
    mPostExtrapolationCount = count;
    ExtrapolationSyncCallback();
}

void FbxAnimCurveBase::TakeExtrapolation(const KFCurve& keyed) {
    const auto preType = static_cast<EExtrapolationType>(keyed.GetPreExtrapolation());
    const auto postType = static_cast<EExtrapolationType>(keyed.GetPostExtrapolation());
    const std::uint64_t preCount = keyed.GetPreExtrapolationCount();
    const std::uint64_t postCount = keyed.GetPostExtrapolationCount();
    const bool isKnown = preType == mPreExtrapolation && preCount == mPreExtrapolationCount &&
                         postType == mPostExtrapolation && postCount == mPostExtrapolationCount;
    // Without this exit, a callback that leads back here with the same values would never come to
    // rest.
    if (isKnown) return;
    mPreExtrapolation = preType;
    mPreExtrapolationCount = preCount;
    mPostExtrapolation = postType;
    mPostExtrapolationCount = postCount;
    // Called once, with all four in place; the setters would call it four times, with a partly
    // updated state in between.
    ExtrapolationSyncCallback();
}

FbxObject& FbxAnimCurveBase::Copy(const FbxObject& other) {
    // A refused source leaves the object as it was, and the static_cast below counts on this
    // check.
    if (!Copyable(other)) return *this;
    FbxObject::Copy(other);
    const auto& source = static_cast<const FbxAnimCurveBase&>(other);
    mPreExtrapolation = source.mPreExtrapolation;
    mPreExtrapolationCount = source.mPreExtrapolationCount;
    mPostExtrapolation = source.mPostExtrapolation;
    mPostExtrapolationCount = source.mPostExtrapolationCount;
    return *this;
}

}  // namespace fbxsdk
