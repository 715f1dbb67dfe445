// The keys of one animated channel, and the key that callers hand in and out. Every curve made is an
// FbxAnimCurveKFCurve, by FbxAnimCurve::Create with a manager (on its own) or a scene (a member of it). Key
// indices run from 0 to the count less 1; another index changes nothing and answers like a curve without
// keys.
//
// Slopes are in value units per second, so that KeySetTime bends curves with user tangents:
// FbxAnimCurveFilterTSS moves and stretches such curves exactly, and
// FbxAnimUtilities::SplitAnimationIntoMultipleStacks cuts them exactly.
#pragma once

#include "fbxsdk/animation/fbxanimcurvebase.h"
#include "fbxsdk/animation/fbxanimcurvedef.h"

namespace fbxsdk {

// What a key holds, behind FbxAnimCurveKey.
class FbxAnimCurveKey_Impl {
public:
    virtual ~FbxAnimCurveKey_Impl() = default;
    virtual FbxAnimCurveKey_Impl& operator=(const FbxAnimCurveKey_Impl& other) = 0;
    virtual void Set(FbxTime time, float value) = 0;
    virtual void SetTCB(FbxTime time, float value, float tension, float continuity, float bias) = 0;
    virtual float GetValue() const = 0;
    virtual void SetValue(float value) = 0;
    virtual FbxAnimCurveDef::EInterpolationType GetInterpolation() const = 0;
    virtual void SetInterpolation(FbxAnimCurveDef::EInterpolationType interpolation) = 0;
    virtual FbxAnimCurveDef::ETangentMode GetTangentMode(bool includeOverrides) const = 0;
    virtual void SetTangentMode(FbxAnimCurveDef::ETangentMode mode) = 0;
    virtual FbxAnimCurveDef::EWeightedMode GetTangentWeightMode() const = 0;
    virtual void SetTangentWeightMode(FbxAnimCurveDef::EWeightedMode mode,
                                      FbxAnimCurveDef::EWeightedMode mask) = 0;
    virtual void SetTangentWeightAndAdjustTangent(FbxAnimCurveDef::EDataIndex index, double weight) = 0;
    virtual FbxAnimCurveDef::EVelocityMode GetTangentVelocityMode() const = 0;
    virtual void SetTangentVelocityMode(FbxAnimCurveDef::EVelocityMode mode,
                                        FbxAnimCurveDef::EVelocityMode mask) = 0;
    virtual FbxAnimCurveDef::EConstantMode GetConstantMode() const = 0;
    virtual void SetConstantMode(FbxAnimCurveDef::EConstantMode mode) = 0;
    virtual float GetDataFloat(FbxAnimCurveDef::EDataIndex index) const = 0;
    virtual void SetDataFloat(FbxAnimCurveDef::EDataIndex index, float value) = 0;
    virtual void SetTangentVisibility(FbxAnimCurveDef::ETangentVisibility visibility) = 0;
    virtual FbxAnimCurveDef::ETangentVisibility GetTangentVisibility() const = 0;
    virtual void SetBreak(bool on) = 0;
    virtual bool GetBreak() const = 0;
    virtual FbxTime GetTime() const = 0;
    virtual void SetTime(const FbxTime& time) = 0;

protected:
    FbxAnimCurveKey_Impl() = default;
    FbxAnimCurveKey_Impl(const FbxAnimCurveKey_Impl&) = default;
};

// A key of its own, apart from every curve: by default cubic with an auto tangent. Its content comes from
// process-wide hooks, which the class registration installs; a key made before that has no content and does
// nothing.
class FbxAnimCurveKey : public FbxAnimCurveKeyBase {
public:
    using AllocatorFct = FbxAnimCurveKey_Impl* (*)();
    using CopyAllocatorFct = FbxAnimCurveKey_Impl* (*)(const FbxAnimCurveKey_Impl*);
    using DeallocatorFct = void (*)(FbxAnimCurveKey_Impl*);
    static void SetAllocatorFct(AllocatorFct allocate) { smAllocate = allocate; }
    static void SetCopyAllocatorFct(CopyAllocatorFct copy) { smCopy = copy; }
    static void SetDeallocatorFct(DeallocatorFct release) { smRelease = release; }

    FbxAnimCurveKey();
    explicit FbxAnimCurveKey(FbxTime time);
    FbxAnimCurveKey(FbxTime time, float value);
    FbxAnimCurveKey(const FbxAnimCurveKey& other);
    FbxAnimCurveKey& operator=(const FbxAnimCurveKey& other);
    ~FbxAnimCurveKey() override;

    FbxTime GetTime() const override;
    void SetTime(const FbxTime& time) override;

    // Makes a cubic key with an auto tangent, or with a tangent by tension, continuity and bias.
    void Set(FbxTime time, float value);
    void SetTCB(FbxTime time, float value, float tension = 0.0f, float continuity = 0.0f, float bias = 0.0f);
    float GetValue() const;
    void SetValue(float value);
    FbxAnimCurveDef::EInterpolationType GetInterpolation() const;
    void SetInterpolation(FbxAnimCurveDef::EInterpolationType interpolation);
    // With the overrides: the modifier bits too.
    FbxAnimCurveDef::ETangentMode GetTangentMode(bool includeOverrides = false) const;
    void SetTangentMode(FbxAnimCurveDef::ETangentMode mode);
    // The setters change the bits of the mask.
    FbxAnimCurveDef::EWeightedMode GetTangentWeightMode() const;
    void SetTangentWeightMode(FbxAnimCurveDef::EWeightedMode mode,
                              FbxAnimCurveDef::EWeightedMode mask = FbxAnimCurveDef::eWeightedAll);
    void SetTangentWeightAndAdjustTangent(FbxAnimCurveDef::EDataIndex index, double weight);
    FbxAnimCurveDef::EVelocityMode GetTangentVelocityMode() const;
    void SetTangentVelocityMode(FbxAnimCurveDef::EVelocityMode mode,
                                FbxAnimCurveDef::EVelocityMode mask = FbxAnimCurveDef::eVelocityAll);
    FbxAnimCurveDef::EConstantMode GetConstantMode() const;
    void SetConstantMode(FbxAnimCurveDef::EConstantMode mode);
    // A key has six data floats, one with a TCB tangent three.
    float GetDataFloat(FbxAnimCurveDef::EDataIndex index) const;
    void SetDataFloat(FbxAnimCurveDef::EDataIndex index, float value);
    FbxAnimCurveDef::ETangentVisibility GetTangentVisibility() const;
    void SetTangentVisibility(FbxAnimCurveDef::ETangentVisibility visibility);
    bool GetBreak() const;
    void SetBreak(bool on);

    // The content; null for a key without any.
    FbxAnimCurveKey_Impl* GetImpl() const { return mImpl; }

private:
    static AllocatorFct smAllocate;
    static CopyAllocatorFct smCopy;
    static DeallocatorFct smRelease;

    FbxAnimCurveKey_Impl* mImpl = nullptr;
};

class FbxAnimCurve : public FbxAnimCurveBase {
    FBX_ABSTRACT_OBJECT(FbxAnimCurve, FbxAnimCurveBase);

public:
    // A key added between two others may end the slope by which the next one is reached: add keys in the
    // order of their times, or set the slopes at the end.
    using FbxAnimCurveBase::KeyAdd;
    using FbxAnimCurveBase::KeySet;

    // Makes room for so many keys.
    virtual void ResizeKeyBuffer(int keyCount) = 0;
    // Brackets around many edits: what changed is told once, at the end.
    virtual void KeyModifyBegin() = 0;
    virtual void KeyModifyEnd() = 0;

    // Adds a key with value 0, cubic with an auto tangent, or replaces the one at that time. Returns its
    // index.
    virtual int KeyAdd(FbxTime time, int* last = nullptr) = 0;
    // Adds a key on the curve as it runs, or finds the one at that time. Neighbours with auto or TCB tangents
    // get new slopes, which bends the curve around them; user tangents, linear and constant keys keep its
    // shape. Before the first key and behind the last one the slope of a user tangent goes on: where the
    // curve is to stand still, break the tangent (KeySetBreak) and set its outer side to 0.
    virtual int KeyInsert(FbxTime time, int* last = nullptr) = 0;
    // The fractional index of a time: -1 without keys, -0.5 before the first key, the count less 0.5 after
    // the last.
    virtual double KeyFind(FbxTime time, int* last = nullptr) const = 0;
    // All values, or all values and slopes, times a factor.
    virtual bool KeyScaleValue(float factor) = 0;
    virtual bool KeyScaleValueAndTangent(float factor) = 0;
    // Sets a key in full. An index equal to the count appends one.
    virtual void KeySet(
        int index, FbxTime time, float value,
        FbxAnimCurveDef::EInterpolationType interpolation = FbxAnimCurveDef::eInterpolationCubic,
        FbxAnimCurveDef::ETangentMode tangentMode = FbxAnimCurveDef::eTangentAuto, float data0 = 0.0f,
        float data1 = 0.0f, FbxAnimCurveDef::EWeightedMode weightedMode = FbxAnimCurveDef::eWeightedNone,
        float weight0 = FbxAnimCurveDef::sDEFAULT_WEIGHT, float weight1 = FbxAnimCurveDef::sDEFAULT_WEIGHT,
        float velocity0 = FbxAnimCurveDef::sDEFAULT_VELOCITY,
        float velocity1 = FbxAnimCurveDef::sDEFAULT_VELOCITY) = 0;
    virtual void KeySetTCB(int index, FbxTime time, float value, float tension = 0.0f,
                           float continuity = 0.0f, float bias = 0.0f) = 0;

    virtual FbxAnimCurveDef::EInterpolationType KeyGetInterpolation(int index) const = 0;
    // Converts no slopes, as KeySetTangentMode doesn't: set the left one again. A key with an auto tangent,
    // as new ones have, shows the next key's value once it is constant, until KeySetConstantMode makes it
    // eConstantStandard; it then needs a tangent mode once it is cubic.
    virtual void KeySetInterpolation(int index, FbxAnimCurveDef::EInterpolationType interpolation) = 0;
    virtual FbxAnimCurveDef::EConstantMode KeyGetConstantMode(int index) const = 0;
    // With the overrides: the modifier bits too.
    virtual FbxAnimCurveDef::ETangentMode KeyGetTangentMode(int index,
                                                            bool includeOverrides = false) const = 0;
    virtual void KeySetConstantMode(int index, FbxAnimCurveDef::EConstantMode mode) = 0;
    // Changes flags alone: switching back restores the key, but until then its numbers mean something else.
    // So set the mode first, then both slopes for a user tangent. KeySetLeftDerivativeInfo(i, {}) and
    // KeySetRightDerivativeInfo(i, {}) make an auto one smooth; for TCB use KeySetTCB.
    virtual void KeySetTangentMode(int index, FbxAnimCurveDef::ETangentMode mode) = 0;
    // A copy of the key.
    virtual FbxAnimCurveKey KeyGet(int index) const = 0;
    virtual float KeyGetValue(int index) const = 0;
    virtual void KeySetValue(int index, float value) = 0;
    virtual void KeyIncValue(int index, float increment) = 0;
    virtual void KeyMultValue(int index, float factor) = 0;
    // Multiplies the user slopes on both ends of the segment that begins at the key.
    virtual void KeyMultTangent(int index, float factor) = 0;
    virtual void KeySetBreak(int index, bool on) = 0;
    virtual bool KeyGetBreak(int index) const = 0;

    virtual float KeyGetLeftDerivative(int index) const = 0;
    virtual void KeySetLeftDerivative(int index, float slope) = 0;
    virtual float KeyGetLeftAuto(int index, bool applyOvershootProtection = false) const = 0;
    virtual FbxAnimCurveTangentInfo KeyGetLeftDerivativeInfo(int index) const = 0;
    virtual void KeySetLeftDerivativeInfo(int index, const FbxAnimCurveTangentInfo& info,
                                          bool forceDerivative = false) = 0;
    virtual float KeyGetRightDerivative(int index) const = 0;
    virtual void KeySetRightDerivative(int index, float slope) = 0;
    virtual float KeyGetRightAuto(int index, bool applyOvershootProtection = false) const = 0;
    virtual FbxAnimCurveTangentInfo KeyGetRightDerivativeInfo(int index) const = 0;
    virtual void KeySetRightDerivativeInfo(int index, const FbxAnimCurveTangentInfo& info,
                                           bool forceDerivative = false) = 0;

    virtual bool KeyIsLeftTangentWeighted(int index) const = 0;
    virtual bool KeyIsRightTangentWeighted(int index) const = 0;
    virtual float KeyGetLeftTangentWeight(int index) const = 0;
    virtual float KeyGetRightTangentWeight(int index) const = 0;
    virtual void KeySetLeftTangentWeight(int index, float weight, bool adjustTangent = false) = 0;
    virtual void KeySetRightTangentWeight(int index, float weight, bool adjustTangent = false) = 0;
    virtual float KeyGetLeftTangentVelocity(int index) const = 0;
    virtual float KeyGetRightTangentVelocity(int index) const = 0;

    virtual float EvaluateLeftDerivative(FbxTime time, int* last = nullptr) const = 0;
    virtual float EvaluateRightDerivative(FbxTime time, int* last = nullptr) const = 0;

    // Takes over the other curve's settings, and its keys if asked.
    virtual void CopyFrom(FbxAnimCurve& source, bool withKeys = true) = 0;
    // The value of the animated channel (the curve's destination property at the index), or the value that
    // the curve has without keys.
    virtual float GetValue(int index = 0) const = 0;
    virtual void SetValue(float value, int index = 0) = 0;

    // The keyed curve beneath; null when there is none.
    virtual KFCurve* GetKFCurve() = 0;
    // Tells the curve nodes that it drives that their values may have changed.
    void TellDriven();
};

}  // namespace fbxsdk
