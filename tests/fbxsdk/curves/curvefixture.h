// The curve engine's pools for the time of a test, and short forms for building and reading curves.
#pragma once

#include <gtest/gtest.h>

#include <vector>

#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurveglobals.h"

namespace fbxsdk {

class CurveTest : public testing::Test {
protected:
    CurveTest() { KFCurve::AllocateGlobals(); }
    ~CurveTest() override { KFCurve::FreeGlobals(); }
};

inline FbxTime At(double seconds) {
    FbxTime time;
    time.SetSecondDouble(seconds);
    return time;
}

inline constexpr std::uint32_t kCubicAuto = kKeyDefaultFlags;
inline constexpr std::uint32_t kCubicUser = kKeyCubic | kKeyUser;
inline constexpr std::uint32_t kCubicUserBreak = kKeyCubic | kKeyUser | kKeyBreak;
inline constexpr std::uint32_t kCubicTCB = kKeyCubic | kKeyTCB;

// The two data words are the right and the next-left slope or auto value, or tension and continuity.
inline KFCurveKey MakeKey(double seconds, float value, std::uint32_t flags = kCubicAuto, float data0 = 0.0f,
                          float data1 = 0.0f) {
    KFCurveKey key{KFCurveKeyContent::Default(), At(seconds), value};
    key.mFlags = flags;
    key.SetFloat(0, data0);
    key.SetFloat(1, data1);
    if ((flags & kKeyTangentMask) == kKeyTCB) key.mData[2] = 0;
    return key;
}

inline int AddKey(KFCurve& curve, double seconds, float value, std::uint32_t flags = kCubicAuto,
                  float data0 = 0.0f, float data1 = 0.0f) {
    return curve.KeyAdd(At(seconds), MakeKey(seconds, value, flags, data0, data1));
}

inline std::vector<double> Times(const KFCurve& curve) {
    std::vector<double> times;
    for (int i = 0; i < curve.KeyGetCount(); ++i) {
        times.push_back(curve.KeyGetTime(i).GetSecondDouble());
    }
    return times;
}

inline std::vector<float> Values(const KFCurve& curve) {
    std::vector<float> values;
    for (int i = 0; i < curve.KeyGetCount(); ++i) {
        values.push_back(curve.KeyGetValue(i));
    }
    return values;
}

}  // namespace fbxsdk
