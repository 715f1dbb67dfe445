// The animation curve that every FbxAnimCurve really is: its keys live in one keyed curve, which it owns.
#pragma once

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/curves/kfcurvekey.h"

namespace fbxsdk {

// A key's content in the keyed curve's own form.
class FbxAnimCurveKFCurveKey : public FbxAnimCurveKey_Impl {
public:
    // Starts with the default content, time zero and value zero.
    FbxAnimCurveKFCurveKey();
    // Explicit, so that a bare KFCurveKey doesn't turn into this class unnoticed when one of the
    // curve's overloads is called.
    explicit FbxAnimCurveKFCurveKey(const KFCurveKey& key) : mKey(key) {}
    FbxAnimCurveKFCurveKey(const FbxAnimCurveKFCurveKey&) = default;
    // Copies the whole key between two objects of this class. The virtual assignment below is the
    // one that runs when only the base type is known.
    FbxAnimCurveKFCurveKey& operator=(const FbxAnimCurveKFCurveKey&) = default;

    // Makes FbxAnimCurveKey use this class; called by the class registration.
    static void InstallHooks();

    FbxAnimCurveKey_Impl& operator=(const FbxAnimCurveKey_Impl& other) override;
    void Set(FbxTime time, float value) override;
    void SetTCB(FbxTime time, float value, float tension, float continuity, float bias) override;
    float GetValue() const override { return mKey.mValue; }
    void SetValue(float value) override { mKey.mValue = value; }
    FbxAnimCurveDef::EInterpolationType GetInterpolation() const override;
    void SetInterpolation(FbxAnimCurveDef::EInterpolationType interpolation) override;
    FbxAnimCurveDef::ETangentMode GetTangentMode(bool includeOverrides) const override;
    void SetTangentMode(FbxAnimCurveDef::ETangentMode mode) override;
    FbxAnimCurveDef::EWeightedMode GetTangentWeightMode() const override;
    // Only bits that are in the mask change; the same goes for the velocity mode.
    void SetTangentWeightMode(FbxAnimCurveDef::EWeightedMode mode,
                              FbxAnimCurveDef::EWeightedMode mask) override;
    void SetTangentWeightAndAdjustTangent(FbxAnimCurveDef::EDataIndex index, double weight) override;
    FbxAnimCurveDef::EVelocityMode GetTangentVelocityMode() const override;
    void SetTangentVelocityMode(FbxAnimCurveDef::EVelocityMode mode,
                                FbxAnimCurveDef::EVelocityMode mask) override;
    FbxAnimCurveDef::EConstantMode GetConstantMode() const override;
    void SetConstantMode(FbxAnimCurveDef::EConstantMode mode) override;
    // Set the tangent mode before using these: a TCB key and the others give the same index
    // different meanings.
    float GetDataFloat(FbxAnimCurveDef::EDataIndex index) const override;
    void SetDataFloat(FbxAnimCurveDef::EDataIndex index, float value) override;
    void SetTangentVisibility(FbxAnimCurveDef::ETangentVisibility visibility) override;
    FbxAnimCurveDef::ETangentVisibility GetTangentVisibility() const override;
    void SetBreak(bool on) override;
    bool GetBreak() const override;
    FbxTime GetTime() const override { return mKey.mTime; }
    void SetTime(const FbxTime& time) override { mKey.mTime = time; }

    // Refers to the key inside this object, so copy it if it must outlive the object.
    const KFCurveKey& GetKey() const { return mKey; }

private:
    // Changes the flags inside the mask and leaves the rest. Bits that lie outside the mask are
    // dropped: flags 1101 with mask 0110 and bits 1010 keep 1001, take 0010 and become 1011.
    void ReplaceFlags(std::uint32_t mask, std::uint32_t bits) {
        mKey.mFlags = (mKey.mFlags & ~mask) | (bits & mask);
    }

    // Holds the flags and data slots together with time and value. Its time is the one
    // FbxAnimCurveKey answers with when it has content.
    KFCurveKey mKey;
};

// Adds no key storage of its own beside the keyed curve, so changes made directly on that curve
// show up here at once. Before Construct and after Destruct there is no keyed curve, and the
// public methods have to cope with that.
class FbxAnimCurveKFCurve : public FbxAnimCurve {
    FBX_OBJECT(FbxAnimCurveKFCurve, FbxAnimCurve);

public:
    void KeyClear() override;
    int KeyGetCount() const override;
    int KeyAdd(FbxTime time, const FbxAnimCurveKeyBase& key, int* last = nullptr) override;
    int KeyAdd(FbxTime time, int* last = nullptr) override;
    // Takes the content class directly and so skips the casts that the overload for general keys
    // needs.
    virtual int KeyAdd(FbxTime time, const FbxAnimCurveKFCurveKey& key, int* last = nullptr);
    bool KeySet(int index, const FbxAnimCurveKeyBase& key) override;
    virtual bool KeySet(int index, const FbxAnimCurveKFCurveKey& key);
    // An index equal to the key count appends a key; a larger or negative one is ignored without
    // notice, as there is no return value. The same holds for KeySetTCB.
    void KeySet(int index, FbxTime time, float value, FbxAnimCurveDef::EInterpolationType interpolation,
                FbxAnimCurveDef::ETangentMode tangentMode, float data0, float data1,
                FbxAnimCurveDef::EWeightedMode weightedMode, float weight0, float weight1, float velocity0,
                float velocity1) override;
    void KeySetTCB(int index, FbxTime time, float value, float tension, float continuity,
                   float bias) override;
    bool KeyRemove(int index) override;
    bool KeyRemove(int startIndex, int endIndex) override;
    FbxTime KeyGetTime(int index) const override;
    void KeySetTime(int index, const FbxTime& time) override;
    float Evaluate(FbxTime time, int* last = nullptr) const override;
    float EvaluateIndex(double index) const override;
    // Check the result before using the interval: it isn't written when there are no keys.
    bool GetTimeInterval(FbxTimeSpan& interval) const override;
    bool Store(FbxIO* io, bool legacy = false) override;
    bool Retrieve(FbxIO* io) override;
    // Has to run after the base class's extrapolation settings change and before the keyed curve
    // is used directly. GetKFCurve and Store take care of it themselves.
    void ExtrapolationSyncCallback() override;

    void ResizeKeyBuffer(int keyCount) override;
    void KeyModifyBegin() override;
    void KeyModifyEnd() override;
    int KeyInsert(FbxTime time, int* last = nullptr) override;
    double KeyFind(FbxTime time, int* last = nullptr) const override;
    bool KeyScaleValue(float factor) override;
    bool KeyScaleValueAndTangent(float factor) override;
    FbxAnimCurveDef::EInterpolationType KeyGetInterpolation(int index) const override;
    void KeySetInterpolation(int index, FbxAnimCurveDef::EInterpolationType interpolation) override;
    FbxAnimCurveDef::EConstantMode KeyGetConstantMode(int index) const override;
    // The override bits are left out by default, so the result can be compared with a plain
    // tangent mode.
    FbxAnimCurveDef::ETangentMode KeyGetTangentMode(int index, bool includeOverrides = false) const override;
    void KeySetConstantMode(int index, FbxAnimCurveDef::EConstantMode mode) override;
    void KeySetTangentMode(int index, FbxAnimCurveDef::ETangentMode mode) override;
    FbxAnimCurveKey KeyGet(int index) const override;
    float KeyGetValue(int index) const override;
    void KeySetValue(int index, float value) override;
    void KeyIncValue(int index, float increment) override;
    void KeyMultValue(int index, float factor) override;
    void KeyMultTangent(int index, float factor) override;
    void KeySetBreak(int index, bool on) override;
    bool KeyGetBreak(int index) const override;
    float KeyGetLeftDerivative(int index) const override;
    void KeySetLeftDerivative(int index, float slope) override;
    float KeyGetLeftAuto(int index, bool applyOvershootProtection = false) const override;
    FbxAnimCurveTangentInfo KeyGetLeftDerivativeInfo(int index) const override;
    void KeySetLeftDerivativeInfo(int index, const FbxAnimCurveTangentInfo& info,
                                  bool forceDerivative = false) override;
    float KeyGetRightDerivative(int index) const override;
    void KeySetRightDerivative(int index, float slope) override;
    float KeyGetRightAuto(int index, bool applyOvershootProtection = false) const override;
    FbxAnimCurveTangentInfo KeyGetRightDerivativeInfo(int index) const override;
    void KeySetRightDerivativeInfo(int index, const FbxAnimCurveTangentInfo& info,
                                   bool forceDerivative = false) override;
    bool KeyIsLeftTangentWeighted(int index) const override;
    bool KeyIsRightTangentWeighted(int index) const override;
    float KeyGetLeftTangentWeight(int index) const override;
    float KeyGetRightTangentWeight(int index) const override;
    void KeySetLeftTangentWeight(int index, float weight, bool adjustTangent = false) override;
    void KeySetRightTangentWeight(int index, float weight, bool adjustTangent = false) override;
    float KeyGetLeftTangentVelocity(int index) const override;
    float KeyGetRightTangentVelocity(int index) const override;
    float EvaluateLeftDerivative(FbxTime time, int* last = nullptr) const override;
    float EvaluateRightDerivative(FbxTime time, int* last = nullptr) const override;
    // The base class's settings are copied whether or not the keys are; the flag is only passed on
    // to the keyed curve.
    void CopyFrom(FbxAnimCurve& source, bool withKeys = true) override;
    // The index counts the properties that this curve is connected to, not its keys. KeyGetValue
    // is the one that takes a key index.
    float GetValue(int index = 0) const override;
    void SetValue(float value, int index = 0) override;

    // The pointer stays with this object and is dead once SetKFCurve puts another curve in its
    // place. Set extrapolation on this object, not on the returned curve, because the next sync
    // overwrites it there.
    KFCurve* GetKFCurve() override;
    // Takes over another keyed curve and ends the one held before.
    void SetKFCurve(KFCurve* curve);
    // Gives each of the two the keyed curve of the other.
    void SwapKFCurve(FbxAnimCurveKFCurve& other) { std::swap(mCurve, other.mCurve); }
    // Red, green and blue, three floats.
    void SetColor(const float* color);
    // Null when there is no keyed curve, so test it before reading the three floats.
    const float* GetColor() const;

    FbxObject& Copy(const FbxObject& other) override;

protected:
    void Construct(const FbxObject* from) override;
    void Destruct(bool recursive) override;

private:
    // The guard for calls that need an existing key. Methods that may append compare with the
    // count instead, since the index after the last key is valid for them.
    bool HasKey(int index) const;
    // Sets a key that is there, or appends one.
    void PutKey(int index, const KFCurveKey& key);

    // Owned by this object and ended through Destroy in SetKFCurve. Assigning to it directly would
    // skip both that and the notice to the driven nodes.
    KFCurve* mCurve = nullptr;
};

}  // namespace fbxsdk
