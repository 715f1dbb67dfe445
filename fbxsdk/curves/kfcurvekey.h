// What a key of a keyed curve holds: its flag word, its four data words and the records they live in. The
// data words are bit patterns; they are read and written only through the functions here. Plain values, no
// locking.
#pragma once

#include <bit>
#include <cmath>
#include <cstdint>

#include "fbxsdk/base/fbxtime.h"

namespace fbxsdk {

// The flag word of a key. It describes the key's right side and the next key's left side.
inline constexpr std::uint32_t kKeyConstant = 0x2;
inline constexpr std::uint32_t kKeyLinear = 0x4;
inline constexpr std::uint32_t kKeyCubic = 0x8;
inline constexpr std::uint32_t kKeyInterpolationMask = 0xE;
inline constexpr std::uint32_t kKeyConstantNext =
    0x100;                                        // with kKeyConstant: the segment takes the next value
inline constexpr std::uint32_t kKeyAuto = 0x100;  // with kKeyCubic
inline constexpr std::uint32_t kKeyTCB = 0x200;
inline constexpr std::uint32_t kKeyUser = 0x400;
inline constexpr std::uint32_t kKeyBreak = 0x800;
inline constexpr std::uint32_t kKeyClamp = 0x1000;
inline constexpr std::uint32_t kKeyTimeIndependent = 0x2000;
inline constexpr std::uint32_t kKeyClampProgressive = 0x6000;  // both bits
inline constexpr std::uint32_t kKeyTangentMask = 0xF00;
inline constexpr std::uint32_t kKeyKindMask = kKeyInterpolationMask | kKeyTangentMask;
inline constexpr std::uint32_t kKeyGenericMask = 0x7000;
inline constexpr std::uint32_t kKeyTangentModeMask = 0x7F00;
inline constexpr std::uint32_t kKeySelected = 0x10000;
inline constexpr std::uint32_t kKeySelectLeft = 0x20000;
inline constexpr std::uint32_t kKeySelectRight = 0x40000;
inline constexpr std::uint32_t kKeyMarked = 0x80000;
inline constexpr std::uint32_t kKeyShowLeft = 0x100000;
inline constexpr std::uint32_t kKeyShowRight = 0x200000;
inline constexpr std::uint32_t kKeyShowMask = 0x300000;
inline constexpr std::uint32_t kKeyWeightedRight = 0x1000000;
inline constexpr std::uint32_t kKeyWeightedNextLeft = 0x2000000;
inline constexpr std::uint32_t kKeyWeightedMask = 0x3000000;
inline constexpr std::uint32_t kKeyVelocityRight = 0x10000000;
inline constexpr std::uint32_t kKeyVelocityNextLeft = 0x20000000;
inline constexpr std::uint32_t kKeyVelocityMask = 0x30000000;

// The content of a new key made from a time alone: cubic with a time-independent auto tangent.
inline constexpr std::uint32_t kKeyDefaultFlags = kKeyCubic | kKeyAuto | kKeyTimeIndependent;

// Weights and velocities are stored in units of 1/9999.
inline constexpr float kKeyWeightUnit = 9999.0f;
inline constexpr std::int16_t kKeyDefaultWeight = 3333;
inline constexpr float kKeyUnweighted = 1.0f / 3.0f;  // what a side without a weight evaluates with
inline constexpr std::uint32_t kKeyDefaultWeights = 0x0D050D05;  // both halves 3333

// The stored forms. A weight that is not a number counts as the smallest one.
inline std::int16_t KeyPackWeight(float weight) {
    if (!(weight >= 0.00010001f)) return 1;
    return weight > 0.99f ? std::int16_t{9899} : static_cast<std::int16_t>(weight * kKeyWeightUnit);
}
inline std::int16_t KeyPackVelocity(float velocity) {
    const float units = velocity * kKeyWeightUnit;
    if (std::isnan(units)) return 0;
    return static_cast<std::int16_t>(units > 32767.0f ? 32767.0f : units < -32767.0f ? -32767.0f : units);
}

// The data words by use. 2 to 5 name the four packed numbers of a key that isn't in TCB mode.
enum EKFCurveDataIndex : int {
    eKFCurveRightSlope = 0,  // or the right auto value
    eKFCurveNextLeftSlope = 1,
    eKFCurveRightWeight = 2,
    eKFCurveNextLeftWeight = 3,
    eKFCurveRightVelocity = 4,
    eKFCurveNextLeftVelocity = 5,
    eKFCurveTCBTension = 0,
    eKFCurveTCBContinuity = 1,
    eKFCurveTCBBias = 2,
};

// Flag word and data of a key, without a time or a value.
struct KFCurveKeyContent {
    std::uint32_t mFlags = 0;
    std::uint32_t mData[4] = {};

    // Data word 0, 1 or (TCB bias) 2 as the float it holds.
    float GetFloat(int word) const { return std::bit_cast<float>(mData[word]); }
    void SetFloat(int word, float value) { mData[word] = std::bit_cast<std::uint32_t>(value); }

    // One of the packed numbers, eKFCurveRightWeight to eKFCurveNextLeftVelocity, in stored units.
    std::int16_t GetPacked(int index) const {
        return static_cast<std::int16_t>(mData[index / 2 + 1] >> (index % 2 * 16));
    }
    void SetPacked(int index, std::int16_t units) {
        const int shift = index % 2 * 16;
        std::uint32_t& word = mData[index / 2 + 1];
        word = (word & ~(0xFFFFu << shift)) | (std::uint32_t{static_cast<std::uint16_t>(units)} << shift);
    }
    // The same as a fraction.
    float GetFraction(int index) const { return static_cast<float>(GetPacked(index)) / kKeyWeightUnit; }

    std::uint32_t Interpolation() const { return mFlags & kKeyInterpolationMask; }
    std::uint32_t Tangent() const { return mFlags & kKeyTangentMask; }
    bool IsConstant() const { return Interpolation() == kKeyConstant; }
    bool IsLinear() const { return Interpolation() == kKeyLinear; }
    bool IsCubic() const { return Interpolation() == kKeyCubic; }
    bool IsCubicAuto() const { return IsCubic() && (Tangent() & ~kKeyBreak) == kKeyAuto; }
    bool IsCubicUser() const { return IsCubic() && (Tangent() & ~kKeyBreak) == kKeyUser; }
    bool IsCubicTCB() const { return IsCubic() && Tangent() == kKeyTCB; }

    // Replaces the interpolation. A key that turns cubic loses the weights and velocities of its earlier
    // life.
    void SetInterpolation(std::uint32_t interpolation) {
        if (interpolation == kKeyCubic && !IsCubic()) ResetWeights();
        mFlags = (mFlags & ~kKeyInterpolationMask) | (interpolation & kKeyInterpolationMask);
    }
    void ResetWeights() {
        mFlags &= ~(kKeyWeightedMask | kKeyVelocityMask);
        mData[2] = kKeyDefaultWeights;
        mData[3] = 0;
    }

    // Equal flags, and data words equal as floats: a word that is not a number never matches.
    bool HasSameContent(const KFCurveKeyContent& other) const {
        for (int word = 0; word < 4; ++word) {
            if (GetFloat(word) != other.GetFloat(word)) return false;
        }
        return mFlags == other.mFlags;
    }

    // What a new key holds.
    static KFCurveKeyContent Default() { return {kKeyDefaultFlags, {0, 0, kKeyDefaultWeights, 0}}; }
};

// The stored, shared form: keys of any curve refer to it. Lives in the key-attribute pool.
struct KPriFCurveKeyAttr : KFCurveKeyContent {
    std::uint32_t mRefCount = 0;
};

// One stored key.
struct KFCurveKeyRecord {
    FbxTime mTime;
    KPriFCurveKeyAttr* mAttr;
    float mValue;
};

// A key as callers hand it in and out: a plain value that refers to no attribute record.
struct KFCurveKey : KFCurveKeyContent {
    FbxTime mTime;
    float mValue = 0.0f;
};

// One side of a key's tangent.
struct KFCurveTangeantInfo {
    float mDerivative = 0.0f;  // value units per second
    float mWeight = kKeyUnweighted;
    float mVelocity = 0.0f;
    float mAuto = 0.0f;
    bool mWeighted = false;
    bool mHasVelocity = false;
};

// What an auto value stands for on one side of a key, clamped or not.
struct KFCurveAutoSlope {
    int mKey;
    bool mIsLeft;
    float mSlope;
};

}  // namespace fbxsdk
