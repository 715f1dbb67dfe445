// The root of the animation curves: extrapolation on both sides, and the least that every curve does with its
// keys. Part of the object model: one thread at a time.
#pragma once

#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

// What a key handed in or out has at least: a time.
class FbxAnimCurveKeyBase {
public:
    FbxAnimCurveKeyBase() = default;
    explicit FbxAnimCurveKeyBase(FbxTime time) : mTime(time) {}
    virtual ~FbxAnimCurveKeyBase() = default;
    virtual FbxTime GetTime() const { return mTime; }
    virtual void SetTime(const FbxTime& time) { mTime = time; }

protected:
    FbxAnimCurveKeyBase(const FbxAnimCurveKeyBase&) = default;
    FbxAnimCurveKeyBase& operator=(const FbxAnimCurveKeyBase&) = default;

    FbxTime mTime;
};

class FbxAnimCurveBase : public FbxObject {
    FBX_ABSTRACT_OBJECT(FbxAnimCurveBase, FbxObject);

public:
    // Files may hold other numbers; they are kept.
    enum EExtrapolationType : int {
        eConstant = 1,
        eRepetition = 2,
        eMirrorRepetition = 3,
        eKeepSlope = 4,
        eRelative = 5
    };

    virtual void KeyClear() = 0;
    virtual int KeyGetCount() const = 0;
    // Adds a key, or replaces the one at exactly that time. Returns its index, -1 for a key without content.
    // Here and below, `last` takes the place where the key search starts and receives the place where it
    // ended.
    virtual int KeyAdd(FbxTime time, const FbxAnimCurveKeyBase& key, int* last = nullptr) = 0;
    virtual bool KeySet(int index, const FbxAnimCurveKeyBase& key) = 0;
    virtual bool KeyRemove(int index) = 0;
    // Removes the keys from the start to the end index, both included.
    virtual bool KeyRemove(int startIndex, int endIndex) = 0;
    // The infinite time for a bad index.
    virtual FbxTime KeyGetTime(int index) const;
    // Keeps the key's place, whatever the new time.
    virtual void KeySetTime(int index, const FbxTime& time) = 0;
    virtual float Evaluate(FbxTime time, int* last = nullptr) const = 0;
    // The value at a fractional key index.
    virtual float EvaluateIndex(double index) const = 0;
    // From the first to the last key; false without keys.
    virtual bool GetTimeInterval(FbxTimeSpan& interval) const;
    // Write and read the curve's records; `legacy` writes the form of older files.
    virtual bool Store(FbxIO* io, bool legacy = false) = 0;
    virtual bool Retrieve(FbxIO* io) = 0;
    // Called after each change of the extrapolation.
    virtual void ExtrapolationSyncCallback() = 0;

    void SetPreExtrapolation(EExtrapolationType type);
    EExtrapolationType GetPreExtrapolation() const { return mPreExtrapolation; }
    // The number of repetitions; 0xFFFFFFFF means without end.
    void SetPreExtrapolationCount(std::uint64_t count);
    std::uint64_t GetPreExtrapolationCount() const { return mPreExtrapolationCount; }
    void SetPostExtrapolation(EExtrapolationType type);
    EExtrapolationType GetPostExtrapolation() const { return mPostExtrapolation; }
    void SetPostExtrapolationCount(std::uint64_t count);
    std::uint64_t GetPostExtrapolationCount() const { return mPostExtrapolationCount; }
    // Takes over all four from the keyed curve beneath, after a change there.
    void TakeExtrapolation(const KFCurve& keyed);

    FbxObject& Copy(const FbxObject& other) override;

private:
    EExtrapolationType mPreExtrapolation = eConstant;
    std::uint64_t mPreExtrapolationCount = 0;
    EExtrapolationType mPostExtrapolation = eConstant;
    std::uint64_t mPostExtrapolationCount = 0;
};

}  // namespace fbxsdk
