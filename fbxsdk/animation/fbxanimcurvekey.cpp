// The key that callers hand in and out, and its content in the keyed curve's form.
#include <algorithm>
#include <cstring>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvekfcurve.h"
#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/curves/kfcurveglobals.h"

namespace fbxsdk {

using Def = FbxAnimCurveDef;

// These three hooks start out null and are filled by InstallHooks further down. A key made before
// that has no content, so its getters answer with fixed defaults and its setters drop what they
// are given, apart from the time, which the key also holds itself.
FbxAnimCurveKey::AllocatorFct FbxAnimCurveKey::smAllocate = nullptr;
FbxAnimCurveKey::CopyAllocatorFct FbxAnimCurveKey::smCopy = nullptr;
FbxAnimCurveKey::DeallocatorFct FbxAnimCurveKey::smRelease = nullptr;

FbxAnimCurveKey::FbxAnimCurveKey() : mImpl(smAllocate ? smAllocate() : nullptr) {}

// Delegating to the default constructor first makes the content, so that SetTime can write the
// time into it as well.
FbxAnimCurveKey::FbxAnimCurveKey(FbxTime time) : FbxAnimCurveKey() {
    SetTime(time);
}

// Goes through Set, so a key built this way is cubic with auto tangents and default tangent data,
// not just a time and a value.
FbxAnimCurveKey::FbxAnimCurveKey(FbxTime time, float value) : FbxAnimCurveKey() {
    Set(time, value);
}

// The content is cloned through the hook instead of sharing the pointer. Each key releases its own
// content in the destructor, so a shared one would be released twice.
FbxAnimCurveKey::FbxAnimCurveKey(const FbxAnimCurveKey& other)
    : FbxAnimCurveKeyBase(other), mImpl(smCopy && other.mImpl ? smCopy(other.mImpl) : nullptr) {}

// Copies into the content that this key already has, through the virtual assignment, so the
// allocation stays with its key. Nothing is allocated or released here; when either side has no
// content, only the base part is taken over.
FbxAnimCurveKey& FbxAnimCurveKey::operator=(const FbxAnimCurveKey& other) {
    FbxAnimCurveKeyBase::operator=(other);
    if (mImpl && other.mImpl) *mImpl = *other.mImpl;
    return *this;
}

// Content came from the allocation or copy hook and must go back through the matching release
// hook, which knows how it was allocated.
FbxAnimCurveKey::~FbxAnimCurveKey() {
    if (mImpl && smRelease) smRelease(mImpl);
}

// The time is held twice, here and in the content. The content wins when there is one, which is
// why the setters below write both places.
FbxTime FbxAnimCurveKey::GetTime() const {
    return mImpl ? mImpl->GetTime() : mTime;
}

void FbxAnimCurveKey::SetTime(const FbxTime& time) {
    mTime = time;
    if (mImpl) mImpl->SetTime(time);
}

void FbxAnimCurveKey::Set(FbxTime time, float value) {
    mTime = time;
    if (mImpl) mImpl->Set(time, value);
}

void FbxAnimCurveKey::SetTCB(FbxTime time, float value, float tension, float continuity, float bias) {
    mTime = time;
    if (mImpl) mImpl->SetTCB(time, value, tension, continuity, bias);
}

float FbxAnimCurveKey::GetValue() const {
    return mImpl ? mImpl->GetValue() : 0.0f;
}

void FbxAnimCurveKey::SetValue(float value) {
    if (mImpl) mImpl->SetValue(value);
}

// Without content the answer describes a plain key: cubic, auto tangents, no weights, no velocity.
// Callers can't tell this from a real key with the same settings.
Def::EInterpolationType FbxAnimCurveKey::GetInterpolation() const {
    return mImpl ? mImpl->GetInterpolation() : Def::eInterpolationCubic;
}

void FbxAnimCurveKey::SetInterpolation(Def::EInterpolationType interpolation) {
    if (mImpl) mImpl->SetInterpolation(interpolation);
}

Def::ETangentMode FbxAnimCurveKey::GetTangentMode(bool includeOverrides) const {
    return mImpl ? mImpl->GetTangentMode(includeOverrides) : Def::eTangentAuto;
}

void FbxAnimCurveKey::SetTangentMode(Def::ETangentMode mode) {
    if (mImpl) mImpl->SetTangentMode(mode);
}

Def::EWeightedMode FbxAnimCurveKey::GetTangentWeightMode() const {
    return mImpl ? mImpl->GetTangentWeightMode() : Def::eWeightedNone;
}

void FbxAnimCurveKey::SetTangentWeightMode(Def::EWeightedMode mode, Def::EWeightedMode mask) {
    if (mImpl) mImpl->SetTangentWeightMode(mode, mask);
}

void FbxAnimCurveKey::SetTangentWeightAndAdjustTangent(Def::EDataIndex index, double weight) {
    if (mImpl) mImpl->SetTangentWeightAndAdjustTangent(index, weight);
}

Def::EVelocityMode FbxAnimCurveKey::GetTangentVelocityMode() const {
    return mImpl ? mImpl->GetTangentVelocityMode() : Def::eVelocityNone;
}

void FbxAnimCurveKey::SetTangentVelocityMode(Def::EVelocityMode mode, Def::EVelocityMode mask) {
    if (mImpl) mImpl->SetTangentVelocityMode(mode, mask);
}

Def::EConstantMode FbxAnimCurveKey::GetConstantMode() const {
    return mImpl ? mImpl->GetConstantMode() : Def::eConstantStandard;
}

void FbxAnimCurveKey::SetConstantMode(Def::EConstantMode mode) {
    if (mImpl) mImpl->SetConstantMode(mode);
}

float FbxAnimCurveKey::GetDataFloat(Def::EDataIndex index) const {
    return mImpl ? mImpl->GetDataFloat(index) : 0.0f;
}

void FbxAnimCurveKey::SetDataFloat(Def::EDataIndex index, float value) {
    if (mImpl) mImpl->SetDataFloat(index, value);
}

Def::ETangentVisibility FbxAnimCurveKey::GetTangentVisibility() const {
    return mImpl ? mImpl->GetTangentVisibility() : Def::eTangentShowNone;
}

void FbxAnimCurveKey::SetTangentVisibility(Def::ETangentVisibility visibility) {
    if (mImpl) mImpl->SetTangentVisibility(visibility);
}

bool FbxAnimCurveKey::GetBreak() const {
    return mImpl && mImpl->GetBreak();
}

void FbxAnimCurveKey::SetBreak(bool on) {
    if (mImpl) mImpl->SetBreak(on);
}

// ---- The content

FbxAnimCurveKFCurveKey::FbxAnimCurveKFCurveKey() : mKey{KFCurveKeyContent::Default(), FbxTime(0), 0.0f} {}

// The lambdas capture nothing and so convert to plain function pointers. All three hooks have to
// be set together: content made by FbxNew in the first two is ended by FbxDelete in the third.
void FbxAnimCurveKFCurveKey::InstallHooks() {
    FbxAnimCurveKey::SetAllocatorFct(
        []() -> FbxAnimCurveKey_Impl* { return FbxNew<FbxAnimCurveKFCurveKey>(); });
    FbxAnimCurveKey::SetCopyAllocatorFct([](const FbxAnimCurveKey_Impl* source) -> FbxAnimCurveKey_Impl* {
        auto* copy = FbxNew<FbxAnimCurveKFCurveKey>();
        // The cast makes this go through the base interface, so that the virtual assignment below
        // runs. It copies the whole key when the source is of this class too.
        static_cast<FbxAnimCurveKey_Impl&>(*copy) = *source;
        return copy;
    });
    FbxAnimCurveKey::SetDeallocatorFct([](FbxAnimCurveKey_Impl* key) { FbxDelete(key); });
}

// The time can be asked of any implementation, so it is taken first. The rest is copied only when
// the other content has this same class; from another class nothing but the time comes over.
FbxAnimCurveKey_Impl& FbxAnimCurveKFCurveKey::operator=(const FbxAnimCurveKey_Impl& other) {
    SetTime(other.GetTime());
    if (const auto* same = dynamic_cast<const FbxAnimCurveKFCurveKey*>(&other)) mKey = same->mKey;
    return *this;
}

// Makes the key an ordinary cubic one with auto tangents. ReplaceFlags touches only the bits in
// the three masks given to it, and the default data then replaces all four slots, so that no
// slopes, weights or TCB values of an earlier use are read as tangent data later.
void FbxAnimCurveKFCurveKey::Set(FbxTime time, float value) {
    mKey.mTime = time;
    mKey.mValue = value;
    mKey.SetInterpolation(kKeyCubic);
    ReplaceFlags(kKeyTangentModeMask | kKeyShowMask | kKeyWeightedMask, kKeyAuto | kKeyTimeIndependent);
    const KFCurveKeyContent fresh = KFCurveKeyContent::Default();
    std::copy(fresh.mData, fresh.mData + 4, mKey.mData);
}

// Tension, continuity and bias are kept as full floats in the data slots that other tangent modes
// use for tangent data. The TCB flag set at the end is what tells GetDataFloat and SetDataFloat
// how to read those slots. Unlike Set, this leaves the weighted bits as they are.
void FbxAnimCurveKFCurveKey::SetTCB(FbxTime time, float value, float tension, float continuity, float bias) {
    mKey.mTime = time;
    mKey.mValue = value;
    mKey.SetInterpolation(kKeyCubic);
    mKey.SetFloat(eKFCurveTCBTension, tension);
    mKey.SetFloat(eKFCurveTCBContinuity, continuity);
    mKey.SetFloat(eKFCurveTCBBias, bias);
    ReplaceFlags(kKeyTangentModeMask | kKeyShowMask, kKeyTCB);
}

// The public enums and the keyed curve's flags are cast into each other without a table, here and
// in the methods below, so their numeric values must stay equal.
Def::EInterpolationType FbxAnimCurveKFCurveKey::GetInterpolation() const {
    return static_cast<Def::EInterpolationType>(mKey.Interpolation());
}

void FbxAnimCurveKFCurveKey::SetInterpolation(Def::EInterpolationType interpolation) {
    mKey.SetInterpolation(interpolation);
}

// The wider mask also lets the override bits through. Comparing its result with a bare mode fails
// when an override is set, so use the narrow form to test for the mode alone.
Def::ETangentMode FbxAnimCurveKFCurveKey::GetTangentMode(bool includeOverrides) const {
    return static_cast<Def::ETangentMode>(mKey.mFlags &
                                          (includeOverrides ? kKeyTangentModeMask : kKeyTangentMask));
}

void FbxAnimCurveKFCurveKey::SetTangentMode(Def::ETangentMode mode) {
    ReplaceFlags(kKeyTangentModeMask, mode);
}

Def::EWeightedMode FbxAnimCurveKFCurveKey::GetTangentWeightMode() const {
    return static_cast<Def::EWeightedMode>(mKey.mFlags & kKeyWeightedMask);
}

// The mask lets a caller change one side only: with a mask for one side and a mode that turns on
// both, just that side's bit changes. Cutting the mask down to the weighted bits keeps a stray
// mask from reaching other flags.
void FbxAnimCurveKFCurveKey::SetTangentWeightMode(Def::EWeightedMode mode, Def::EWeightedMode mask) {
    ReplaceFlags(mask & kKeyWeightedMask, mode);
}

// Only the two weight slots are accepted; other indexes leave the key unchanged. The helper works
// on four floats while the key stores its data in another form, so the bits are moved over and
// back with memcpy. The whole array is copied back because the slopes may change along with the
// weight.
void FbxAnimCurveKFCurveKey::SetTangentWeightAndAdjustTangent(Def::EDataIndex index, double weight) {
    if (index != Def::eRightWeight && index != Def::eNextLeftWeight) return;
    float data[4];
    static_assert(sizeof(data) == sizeof(mKey.mData));
    std::memcpy(data, mKey.mData, sizeof(data));
    TangentWeightAndAdjustTangent(static_cast<EKFCurveDataIndex>(index), static_cast<float>(weight), data);
    std::memcpy(mKey.mData, data, sizeof(data));
}

Def::EVelocityMode FbxAnimCurveKFCurveKey::GetTangentVelocityMode() const {
    return static_cast<Def::EVelocityMode>(mKey.mFlags & kKeyVelocityMask);
}

void FbxAnimCurveKFCurveKey::SetTangentVelocityMode(Def::EVelocityMode mode, Def::EVelocityMode mask) {
    ReplaceFlags(mask & kKeyVelocityMask, mode);
}

Def::EConstantMode FbxAnimCurveKFCurveKey::GetConstantMode() const {
    return static_cast<Def::EConstantMode>(mKey.mFlags & kKeyConstantNext);
}

void FbxAnimCurveKFCurveKey::SetConstantMode(Def::EConstantMode mode) {
    ReplaceFlags(kKeyConstantNext, mode);
}

// What an index means depends on the tangent mode, and so does the highest index allowed. On a TCB
// key each slot is a full float; otherwise only slots 0 and 1, the slopes, are, and from 2 on the
// value is unpacked from a fraction. Outside the range the answer is zero.
float FbxAnimCurveKFCurveKey::GetDataFloat(Def::EDataIndex index) const {
    const bool isTCB = mKey.Tangent() == kKeyTCB;
    if (index < 0 || index > (isTCB ? Def::eTCBBias : Def::eNextLeftVelocity)) return 0.0f;
    return index < 2 || isTCB ? mKey.GetFloat(index) : mKey.GetFraction(index);
}

// Mirrors GetDataFloat, so the tangent mode has to be set before the data. From index 2 on, values
// below eRightVelocity are packed as weights and the others as velocities.
void FbxAnimCurveKFCurveKey::SetDataFloat(Def::EDataIndex index, float value) {
    const bool isTCB = mKey.Tangent() == kKeyTCB;
    if (index < 0 || index > (isTCB ? Def::eTCBBias : Def::eNextLeftVelocity)) return;
    if (index < 2 || isTCB) {
        mKey.SetFloat(index, value);
    } else {
        mKey.SetPacked(index, index < Def::eRightVelocity ? KeyPackWeight(value) : KeyPackVelocity(value));
    }
}

void FbxAnimCurveKFCurveKey::SetTangentVisibility(Def::ETangentVisibility visibility) {
    ReplaceFlags(kKeyShowMask, visibility);
}

Def::ETangentVisibility FbxAnimCurveKFCurveKey::GetTangentVisibility() const {
    return static_cast<Def::ETangentVisibility>(mKey.mFlags & kKeyShowMask);
}

void FbxAnimCurveKFCurveKey::SetBreak(bool on) {
    ReplaceFlags(kKeyBreak, on ? kKeyBreak : 0);
}

bool FbxAnimCurveKFCurveKey::GetBreak() const {
    return (mKey.mFlags & kKeyBreak) != 0;
}

}  // namespace fbxsdk
