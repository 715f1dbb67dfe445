/*
 * Answers the animation curve interface by passing calls on to one keyed curve, which this object
 * owns from Construct to Destruct unless it is replaced or swapped. Calls for a single field of a
 * key test the index with HasKey first, and give a neutral answer or do nothing when the key is
 * missing. Keys handed in are reduced to their KFCurveKey, and keys handed out are filled from
 * one. The extrapolation settings belong to the base class: they are pushed into the keyed curve
 * before it is handed out or stored, and taken back after reading.
 */
#include "fbxsdk/animation/fbxanimcurvekfcurve.h"

#include <algorithm>
#include <cstdint>
#include <utility>

#include "fbxsdk/animation/fbxanimcurvedef.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/curves/kfcurve.h"

namespace fbxsdk {

using Def = FbxAnimCurveDef;

namespace {

// The content of a key that callers hand in; null when it has none that this curve can hold.
const KFCurveKey* ContentOf(const FbxAnimCurveKeyBase& key) {
    // Two casts are needed: the key must be an FbxAnimCurveKey, and its content must be of this
    // curve's class. A key without content passes null to the second cast, which gives null again.
    // The result points into the caller's key, so it is good only as long as that key lives.
    const auto* full = dynamic_cast<const FbxAnimCurveKey*>(&key);
    const auto* content = full ? dynamic_cast<const FbxAnimCurveKFCurveKey*>(full->GetImpl()) : nullptr;
    return content ? &content->GetKey() : nullptr;
}

}  // namespace

// ---- Life

void FbxAnimCurveKFCurve::Construct(const FbxObject* from) {
    // The base comes first; until the next line mCurve is null, which the public methods accept.
    FbxAnimCurve::Construct(from);
    mCurve = KFCurveCreate();
}

// Ends the keyed curve before the base is torn down, because SetKFCurve walks the connections of
// RootProperty to tell the driven nodes.
void FbxAnimCurveKFCurve::Destruct(bool recursive) {
    SetKFCurve(nullptr);
    FbxAnimCurve::Destruct(recursive);
}

// An object that can't be copied leaves this curve as it was; the return value doesn't show the
// difference.
FbxObject& FbxAnimCurveKFCurve::Copy(const FbxObject& other) {
    // Reading the other curve brings its keyed curve up to date, which changes nothing that it answers.
    if (Copyable(other)) CopyFrom(const_cast<FbxAnimCurve&>(static_cast<const FbxAnimCurve&>(other)));
    return *this;
}

void FbxAnimCurveKFCurve::CopyFrom(FbxAnimCurve& source, bool withKeys) {
    // The qualified call avoids virtual dispatch. An unqualified Copy would come back to the Copy
    // above, which calls this method again without end.
    FbxAnimCurve::Copy(source);
    KFCurve* sourceCurve = source.GetKFCurve();
    // GetKFCurve has just brought the source's extrapolation into its keyed curve, so the copy
    // carries it along. The comparison keeps a curve from being copied onto itself.
    if (mCurve && sourceCurve && mCurve != sourceCurve) mCurve->CopyFrom(*sourceCurve, withKeys);
}

// The caller gets the keyed curve with current extrapolation settings, but it still belongs to
// this object.
KFCurve* FbxAnimCurveKFCurve::GetKFCurve() {
    ExtrapolationSyncCallback();
    return mCurve;
}

void FbxAnimCurveKFCurve::SetKFCurve(KFCurve* curve) {
    // Without this test, setting the curve already held would destroy it and leave mCurve pointing
    // at it.
    if (curve == mCurve) return;
    TellDriven();
    // The new curve is in place before the old one is destroyed, so mCurve doesn't point at a dead
    // curve while Destroy runs. Null is allowed and leaves this object without keys.
    if (KFCurve* old = std::exchange(mCurve, curve)) old->Destroy();
}

// Follows the connections from this curve to what it drives and tells the curve nodes among them.
// Other kinds of objects, and connections that give no object, are passed over.
void FbxAnimCurve::TellDriven() {
    for (int i = 0, count = RootProperty.GetDstCount(); i < count; ++i) {
        FbxObject* driven = RootProperty.GetDst(i).GetFbxObject();
        if (driven && driven->Is<FbxAnimCurveNode>()) static_cast<FbxAnimCurveNode*>(driven)->TellReaders();
    }
}

// Goes one way, from the base class's settings to the keyed curve, and overwrites all four values
// there. Calling it again without a change in between gives the same result.
void FbxAnimCurveKFCurve::ExtrapolationSyncCallback() {
    if (!mCurve) return;
    mCurve->SetPreExtrapolation(GetPreExtrapolation());
    mCurve->SetPreExtrapolationCount(static_cast<std::uint32_t>(GetPreExtrapolationCount()));
    mCurve->SetPostExtrapolation(GetPostExtrapolation());
    mCurve->SetPostExtrapolationCount(static_cast<std::uint32_t>(GetPostExtrapolationCount()));
}

bool FbxAnimCurveKFCurve::Store(FbxIO* io, bool legacy) {
    if (!mCurve) return false;
    // The keyed curve writes itself, so it needs the current extrapolation first; otherwise older
    // settings would be stored.
    ExtrapolationSyncCallback();
    mCurve->FbxStore(io, false, false, legacy ? KFCurve::eKeyVersion4007 : KFCurve::eKeyVersion4009);
    return true;
}

bool FbxAnimCurveKFCurve::Retrieve(FbxIO* io) {
    if (!mCurve) return false;
    const bool isRead = mCurve->FbxRetrieve(io, false, false);
    // Done whether or not the read succeeded. Without it the next sync would overwrite the
    // extrapolation that was just read with the older settings of the base class.
    TakeExtrapolation(*mCurve);
    return isRead;
}

void FbxAnimCurveKFCurve::SetColor(const float* color) {
    if (mCurve) mCurve->SetColor(color);
}

const float* FbxAnimCurveKFCurve::GetColor() const {
    return mCurve ? mCurve->GetColor() : nullptr;
}

// ---- All keys

bool FbxAnimCurveKFCurve::HasKey(int index) const {
    // Covers the missing keyed curve as well as the range, so code behind this test may use mCurve
    // without checking it again.
    return mCurve && index >= 0 && index < mCurve->KeyGetCount();
}

void FbxAnimCurveKFCurve::KeyClear() {
    if (mCurve) mCurve->KeyClear();
}

int FbxAnimCurveKFCurve::KeyGetCount() const {
    return mCurve ? mCurve->KeyGetCount() : 0;
}

void FbxAnimCurveKFCurve::ResizeKeyBuffer(int keyCount) {
    if (mCurve) mCurve->ResizeKeyBuffer(keyCount, false);
}

void FbxAnimCurveKFCurve::KeyModifyBegin() {
    if (mCurve) mCurve->KeyModifyBegin();
}

void FbxAnimCurveKFCurve::KeyModifyEnd() {
    if (mCurve) mCurve->KeyModifyEnd();
}

bool FbxAnimCurveKFCurve::KeyScaleValue(float factor) {
    return mCurve && mCurve->KeyScaleValue(false, factor);
}

bool FbxAnimCurveKFCurve::KeyScaleValueAndTangent(float factor) {
    return mCurve && mCurve->KeyScaleValueAndTangeant(false, factor);
}

// Without a keyed curve the answer is -1, which can't be taken for the position of a key, as 0
// could.
double FbxAnimCurveKFCurve::KeyFind(FbxTime time, int* last) const {
    return mCurve ? mCurve->KeyFind(time, last) : -1.0;
}

// With no keys this returns false and leaves the interval untouched. A count above zero also
// proves that mCurve is there. Start and stop come from the first and last index, so they span all
// keys only while these are in time order; a single key gives an interval of no length.
bool FbxAnimCurveKFCurve::GetTimeInterval(FbxTimeSpan& interval) const {
    const int count = KeyGetCount();
    if (count == 0) return false;
    interval = FbxTimeSpan(mCurve->KeyGetTime(0), mCurve->KeyGetTime(count - 1));
    return true;
}

// ---- Adding, setting and removing keys

int FbxAnimCurveKFCurve::KeyAdd(FbxTime time, const FbxAnimCurveKeyBase& key, int* last) {
    if (!mCurve) return 0;
    const KFCurveKey* content = ContentOf(key);
    // A result of -1 tells the caller that the key holds no content that fits this curve, and that
    // nothing was added.
    return content ? mCurve->KeyAdd(time, *content, last) : -1;
}

int FbxAnimCurveKFCurve::KeyAdd(FbxTime time, int* last) {
    return mCurve ? mCurve->KeyAddPlain(time, 0.0f, last) : 0;
}

int FbxAnimCurveKFCurve::KeyAdd(FbxTime time, const FbxAnimCurveKFCurveKey& key, int* last) {
    return mCurve ? mCurve->KeyAdd(time, key.GetKey(), last) : 0;
}

int FbxAnimCurveKFCurve::KeyInsert(FbxTime time, int* last) {
    return mCurve ? mCurve->KeyInsert(time, last) : 0;
}

// Unwraps the content and hands it to the typed overload, which is virtual, so a derived class
// that overrides that one sees these calls too.
bool FbxAnimCurveKFCurve::KeySet(int index, const FbxAnimCurveKeyBase& key) {
    const KFCurveKey* content = ContentOf(key);
    return content && KeySet(index, FbxAnimCurveKFCurveKey(*content));
}

// An index equal to the count is let through and appends: with three keys, 0 to 2 replace and 3
// adds a fourth. KeyGetCount answers 0 without a keyed curve, so it may run before mCurve is
// tested.
bool FbxAnimCurveKFCurve::KeySet(int index, const FbxAnimCurveKFCurveKey& key) {
    return index >= 0 && index <= KeyGetCount() && mCurve && mCurve->KeySet(index, key.GetKey());
}

void FbxAnimCurveKFCurve::PutKey(int index, const KFCurveKey& key) {
    // Callers have already checked that mCurve exists and that the index lies between 0 and the
    // count, so a missing key here can only mean the index right after the last one.
    if (!HasKey(index)) {
        mCurve->KeySet(index, key);
        return;
    }
    // A key that is there stays in its place whatever its new time.
    KFCurveModify modify(*mCurve);
    mCurve->KeySetTime(index, key.mTime);
    mCurve->KeySetValue(index, key.mValue);
    mCurve->KeyAttrSet(index, key);
}

void FbxAnimCurveKFCurve::KeySet(int index, FbxTime time, float value, Def::EInterpolationType interpolation,
                                 Def::ETangentMode tangentMode, float data0, float data1,
                                 Def::EWeightedMode weightedMode, float weight0, float weight1,
                                 float velocity0, float velocity1) {
    if (!mCurve || index < 0 || index > KeyGetCount()) return;
    KFCurveKey key;
    // Starting from the key that is there keeps the flags that this call has no argument for. A
    // key to be appended starts from the defaults.
    if (HasKey(index)) key = mCurve->KeyGet(index);
    key.mTime = time;
    key.mValue = value;
    key.SetInterpolation(interpolation);
    // The old bits have to go before the new ones are added, or two tangent modes would be mixed
    // into one value. The tangent bits also depend on the interpolation, so both are passed on
    // together.
    key.mFlags &= ~(kKeyWeightedMask | kKeyShowMask | kKeyTangentModeMask);
    key.mFlags |= (weightedMode & kKeyWeightedMask) | KFCurve::TangentModeBits(interpolation, tangentMode);
    key.SetFloat(eKFCurveRightSlope, data0);
    key.SetFloat(eKFCurveNextLeftSlope, data1);
    // Slopes are stored as full floats, weights and velocities in packed form, so what is read
    // back for these may be slightly rounded.
    key.SetPacked(eKFCurveRightWeight, KeyPackWeight(weight0));
    key.SetPacked(eKFCurveNextLeftWeight, KeyPackWeight(weight1));
    key.SetPacked(eKFCurveRightVelocity, KeyPackVelocity(velocity0));
    key.SetPacked(eKFCurveNextLeftVelocity, KeyPackVelocity(velocity1));
    PutKey(index, key);
}

// Builds the key from scratch and assigns all flags at once, so unlike KeySet above it keeps
// nothing of an earlier key at this index.
void FbxAnimCurveKFCurve::KeySetTCB(int index, FbxTime time, float value, float tension, float continuity,
                                    float bias) {
    if (!mCurve || index < 0 || index > KeyGetCount()) return;
    KFCurveKey key;
    key.mTime = time;
    key.mValue = value;
    key.mFlags = kKeyCubic | kKeyTCB;
    key.SetFloat(eKFCurveTCBTension, tension);
    key.SetFloat(eKFCurveTCBContinuity, continuity);
    key.SetFloat(eKFCurveTCBBias, bias);
    PutKey(index, key);
}

bool FbxAnimCurveKFCurve::KeyRemove(int index) {
    return mCurve && mCurve->KeyRemove(index);
}

// Both ends must be keys that exist, and the start may not lie after the end. With five keys, 3 to
// 5 is refused as a whole because there is no key 5; the range isn't cut to fit.
bool FbxAnimCurveKFCurve::KeyRemove(int startIndex, int endIndex) {
    return HasKey(startIndex) && HasKey(endIndex) && startIndex <= endIndex &&
           mCurve->Delete(startIndex, endIndex);
}

// ---- One key

FbxAnimCurveKey FbxAnimCurveKFCurve::KeyGet(int index) const {
    // Hands out a copy, so changing the result doesn't change the curve; KeySet puts it back. A
    // bad index gives a default key, which looks like a real one, so check the index first if that
    // matters.
    FbxAnimCurveKey key;
    if (!HasKey(index) || !key.GetImpl()) return key;
    // Wrapping the key in the content class lets the virtual assignment recognize its own class
    // and copy everything, not just the time.
    const FbxAnimCurveKFCurveKey content(mCurve->KeyGet(index));
    *key.GetImpl() = static_cast<const FbxAnimCurveKey_Impl&>(content);
    return key;
}

// A missing key answers with infinite time, since zero would be an ordinary key time.
FbxTime FbxAnimCurveKFCurve::KeyGetTime(int index) const {
    return HasKey(index) ? mCurve->KeyGetTime(index) : FbxTime(FbxTime::kInfinite);
}

void FbxAnimCurveKFCurve::KeySetTime(int index, const FbxTime& time) {
    if (HasKey(index)) mCurve->KeySetTime(index, time);
}

float FbxAnimCurveKFCurve::KeyGetValue(int index) const {
    return HasKey(index) ? mCurve->KeyGetValue(index) : 0.0f;
}

void FbxAnimCurveKFCurve::KeySetValue(int index, float value) {
    if (HasKey(index)) mCurve->KeySetValue(index, value);
}

void FbxAnimCurveKFCurve::KeyIncValue(int index, float increment) {
    if (HasKey(index)) mCurve->KeySetValue(index, mCurve->KeyGetValue(index) + increment);
}

void FbxAnimCurveKFCurve::KeyMultValue(int index, float factor) {
    if (HasKey(index)) mCurve->KeySetValue(index, mCurve->KeyGetValue(index) * factor);
}

// A factor of one changes nothing, so the keyed curve isn't bothered with it.
void FbxAnimCurveKFCurve::KeyMultTangent(int index, float factor) {
    if (factor != 1.0f && HasKey(index)) mCurve->ScaleTangent(index, factor);
}

Def::EInterpolationType FbxAnimCurveKFCurve::KeyGetInterpolation(int index) const {
    return HasKey(index) ? static_cast<Def::EInterpolationType>(mCurve->KeyGetInterpolation(index))
                         : Def::eInterpolationCubic;
}

void FbxAnimCurveKFCurve::KeySetInterpolation(int index, Def::EInterpolationType interpolation) {
    // Setting the same interpolation again ends here, so listeners aren't told of a change that
    // didn't happen.
    if (!HasKey(index) || KeyGetInterpolation(index) == interpolation) return;
    mCurve->KeyAttrEdit(index).SetInterpolation(interpolation);
    // The line above edits the attribute in place, so the event is added by hand, and after the
    // edit, so that listeners find the new interpolation.
    mCurve->CallbackAddEvent(eKFCurveEventKeyAttribute, index);
}

Def::EConstantMode FbxAnimCurveKFCurve::KeyGetConstantMode(int index) const {
    return HasKey(index) ? static_cast<Def::EConstantMode>(mCurve->KeyGetFlags(index) & kKeyConstantNext)
                         : Def::eConstantStandard;
}

void FbxAnimCurveKFCurve::KeySetConstantMode(int index, Def::EConstantMode mode) {
    if (HasKey(index)) mCurve->KeySetFlags(index, kKeyConstantNext, mode);
}

Def::ETangentMode FbxAnimCurveKFCurve::KeyGetTangentMode(int index, bool includeOverrides) const {
    if (!HasKey(index)) return Def::eTangentAuto;
    const std::uint32_t mask = includeOverrides ? kKeyTangentModeMask : kKeyTangentMask;
    return static_cast<Def::ETangentMode>(mCurve->KeyGetFlags(index) & mask);
}

// The bits are worked out from the interpolation that the key has now. When both change, set the
// interpolation first.
void FbxAnimCurveKFCurve::KeySetTangentMode(int index, Def::ETangentMode mode) {
    if (!HasKey(index)) return;
    mCurve->KeySetFlags(index, kKeyTangentModeMask,
                        KFCurve::TangentModeBits(mCurve->KeyGetInterpolation(index), mode));
}

void FbxAnimCurveKFCurve::KeySetBreak(int index, bool on) {
    if (HasKey(index)) mCurve->KeySetFlags(index, kKeyBreak, on ? kKeyBreak : 0);
}

bool FbxAnimCurveKFCurve::KeyGetBreak(int index) const {
    return HasKey(index) && (mCurve->KeyGetFlags(index) & kKeyBreak) != 0;
}

// ---- Tangents

float FbxAnimCurveKFCurve::KeyGetLeftDerivative(int index) const {
    return HasKey(index) ? mCurve->KeyGetLeftDerivative(index) : 0.0f;
}

void FbxAnimCurveKFCurve::KeySetLeftDerivative(int index, float slope) {
    if (HasKey(index)) mCurve->KeySetLeftDerivative(index, slope);
}

float FbxAnimCurveKFCurve::KeyGetLeftAuto(int index, bool applyOvershootProtection) const {
    return HasKey(index) ? mCurve->KeyGetLeftAuto(index, applyOvershootProtection) : 0.0f;
}

// The keyed curve has its own form of tangent data. It is converted on the way out here and on the
// way in by the setters, so callers deal with one type only.
FbxAnimCurveTangentInfo FbxAnimCurveKFCurve::KeyGetLeftDerivativeInfo(int index) const {
    return HasKey(index) ? FbxToNewTangentData(mCurve->KeyGetLeftDerivativeInfo(index))
                         : FbxAnimCurveTangentInfo();
}

void FbxAnimCurveKFCurve::KeySetLeftDerivativeInfo(int index, const FbxAnimCurveTangentInfo& info,
                                                   bool forceDerivative) {
    if (HasKey(index)) mCurve->KeySetLeftDerivativeInfo(index, FbxToOldTangentData(info), forceDerivative);
}

float FbxAnimCurveKFCurve::KeyGetRightDerivative(int index) const {
    return HasKey(index) ? mCurve->KeyGetRightDerivative(index) : 0.0f;
}

void FbxAnimCurveKFCurve::KeySetRightDerivative(int index, float slope) {
    if (HasKey(index)) mCurve->KeySetRightDerivative(index, slope);
}

float FbxAnimCurveKFCurve::KeyGetRightAuto(int index, bool applyOvershootProtection) const {
    return HasKey(index) ? mCurve->KeyGetRightAuto(index, applyOvershootProtection) : 0.0f;
}

FbxAnimCurveTangentInfo FbxAnimCurveKFCurve::KeyGetRightDerivativeInfo(int index) const {
    return HasKey(index) ? FbxToNewTangentData(mCurve->KeyGetRightDerivativeInfo(index))
                         : FbxAnimCurveTangentInfo();
}

void FbxAnimCurveKFCurve::KeySetRightDerivativeInfo(int index, const FbxAnimCurveTangentInfo& info,
                                                    bool forceDerivative) {
    if (HasKey(index)) mCurve->KeySetRightDerivativeInfo(index, FbxToOldTangentData(info), forceDerivative);
}

bool FbxAnimCurveKFCurve::KeyIsLeftTangentWeighted(int index) const {
    return HasKey(index) && mCurve->KeyIsLeftTangeantWeighted(index);
}

bool FbxAnimCurveKFCurve::KeyIsRightTangentWeighted(int index) const {
    return HasKey(index) && mCurve->KeyIsRightTangeantWeighted(index);
}

float FbxAnimCurveKFCurve::KeyGetLeftTangentWeight(int index) const {
    return HasKey(index) ? mCurve->KeyGetLeftTangeantWeight(index) : 0.0f;
}

float FbxAnimCurveKFCurve::KeyGetRightTangentWeight(int index) const {
    return HasKey(index) ? mCurve->KeyGetRightTangeantWeight(index) : 0.0f;
}

void FbxAnimCurveKFCurve::KeySetLeftTangentWeight(int index, float weight, bool adjustTangent) {
    if (HasKey(index)) mCurve->KeySetLeftTangeantWeight(index, weight, adjustTangent);
}

void FbxAnimCurveKFCurve::KeySetRightTangentWeight(int index, float weight, bool adjustTangent) {
    if (HasKey(index)) mCurve->KeySetRightTangeantWeight(index, weight, adjustTangent);
}

float FbxAnimCurveKFCurve::KeyGetLeftTangentVelocity(int index) const {
    return HasKey(index) ? mCurve->KeyGetLeftTangeantVelocity(index) : 0.0f;
}

float FbxAnimCurveKFCurve::KeyGetRightTangentVelocity(int index) const {
    return HasKey(index) ? mCurve->KeyGetRightTangeantVelocity(index) : 0.0f;
}

// ---- Values

float FbxAnimCurveKFCurve::Evaluate(FbxTime time, int* last) const {
    return mCurve ? mCurve->Evaluate(time, last) : 0.0f;
}

float FbxAnimCurveKFCurve::EvaluateIndex(double index) const {
    return mCurve ? mCurve->EvaluateIndex(index) : 0.0f;
}

float FbxAnimCurveKFCurve::EvaluateLeftDerivative(FbxTime time, int* last) const {
    return mCurve ? mCurve->EvaluateLeftDerivative(time, last) : 0.0f;
}

float FbxAnimCurveKFCurve::EvaluateRightDerivative(FbxTime time, int* last) const {
    return mCurve ? mCurve->EvaluateRightDerivative(time, last) : 0.0f;
}

// A connected channel takes precedence over the keyed curve's own value. Neither depends on a
// time; for the value at a time use Evaluate.
float FbxAnimCurveKFCurve::GetValue(int index) const {
    if (!mCurve) return 0.0f;
    const FbxProperty channel = RootProperty.GetDstProperty(index);
    return channel.IsValid() ? channel.Get<float>() : mCurve->GetValue();
}

// Chooses its target in the same way as GetValue, so a value set with some index is read back from
// the same place while the connections stay the same.
void FbxAnimCurveKFCurve::SetValue(float value, int index) {
    if (!mCurve) return;
    FbxProperty channel = RootProperty.GetDstProperty(index);
    if (channel.IsValid()) {
        channel.Set(value);
    } else {
        mCurve->SetValue(value);
    }
}

}  // namespace fbxsdk
