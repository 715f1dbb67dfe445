// Minimum and maximum per axis, each enforced or not, and whether the limits are active at all.
#pragma once

#include <cstdint>

#include "fbxsdk/base/fbxvectortemplate.h"

namespace fbxsdk {

// All seven switches share one byte, apart from the bounds. Switching a bound off keeps its
// number, so switching it on again brings the old bound back.
class FbxLimits {
public:
    // Compares the bounds of axes that aren't enforced as well, so two limits that clamp alike can
    // still differ.
    bool operator==(const FbxLimits&) const = default;

    bool GetActive() const { return Has(kActive); }
    // Leaves the switches of the single axes as they are.
    void SetActive(bool active) { Put(kActive, active); }

    bool GetMinXActive() const { return Has(kMinX); }
    bool GetMinYActive() const { return Has(kMinY); }
    bool GetMinZActive() const { return Has(kMinZ); }
    void GetMinActive(bool& x, bool& y, bool& z) const;
    void SetMinXActive(bool active) { Put(kMinX, active); }
    void SetMinYActive(bool active) { Put(kMinY, active); }
    void SetMinZActive(bool active) { Put(kMinZ, active); }
    void SetMinActive(bool x, bool y, bool z);
    const FbxDouble3& GetMin() const { return mMin; }
    void SetMin(const FbxDouble3& min) { mMin = min; }

    bool GetMaxXActive() const { return Has(kMaxX); }
    bool GetMaxYActive() const { return Has(kMaxY); }
    bool GetMaxZActive() const { return Has(kMaxZ); }
    void GetMaxActive(bool& x, bool& y, bool& z) const;
    void SetMaxXActive(bool active) { Put(kMaxX, active); }
    void SetMaxYActive(bool active) { Put(kMaxY, active); }
    void SetMaxZActive(bool active) { Put(kMaxZ, active); }
    void SetMaxActive(bool x, bool y, bool z);
    const FbxDouble3& GetMax() const { return mMax; }
    void SetMax(const FbxDouble3& max) { mMax = max; }

    // Leaves out kActive: a mask of 0x01 gives false, 0x03 gives true.
    bool GetAnyMinMaxActive() const { return (mMask & ~kActive) != 0; }
    // The value clamped by the enforced limits, the maximum last. Whether they are active is the caller's
    // question.
    FbxDouble3 Apply(const FbxDouble3& value) const;

private:
    // Apply shifts kMinX and kMaxX by the axis number, so X, Y and Z must stay on neighbouring
    // bits in this order: kMinX << 2 is 0x08, kMinZ.
    enum : std::uint8_t {
        kActive = 0x01,
        kMinX = 0x02,
        kMinY = 0x04,
        kMinZ = 0x08,
        kMaxX = 0x10,
        kMaxY = 0x20,
        kMaxZ = 0x40
    };

    bool Has(std::uint8_t bit) const { return (mMask & bit) != 0; }
    void Put(std::uint8_t bit, bool on) {
        mMask = static_cast<std::uint8_t>(on ? mMask | bit : mMask & ~bit);
    }

    // Nothing is enforced at first, so Apply returns its value unchanged.
    std::uint8_t mMask = 0;
    FbxDouble3 mMin;
    FbxDouble3 mMax;
};

}  // namespace fbxsdk
