// The base of the curve-filter tests: short ways to make curves and to read them.
#pragma once

#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "tests/support/managertest.h"
#include "tests/support/seconds.h"

namespace fbxsdk {

class CurveFilterTest : public ManagerTest {
protected:
    using Def = FbxAnimCurveDef;
    struct Key {
        double mSecond;
        float mValue;
        // Equality is exact in both fields, so expected keys must use times and values that come
        // out exactly, such as 0.25 s.
        bool operator==(const Key&) const = default;
    };

    void SetUp() override {
        ManagerTest::SetUp();
        mScene = NewScene();
    }

    FbxAnimCurve* NewCurve(const std::vector<Key>& keys,
                           Def::EInterpolationType interpolation = Def::eInterpolationLinear) {
        // The curve is created in the scene, so a test works with the plain pointer and deletes
        // nothing.
        FbxAnimCurve* curve = FbxAnimCurve::Create(mScene, "");
        for (const Key& key : keys) {
            // The current count as index makes KeySet append, so the list must give its keys in
            // ascending time; nothing here sorts them.
            curve->KeySet(curve->KeyGetCount(), Seconds(key.mSecond), key.mValue, interpolation);
        }
        return curve;
    }
    // One key a second.
    FbxAnimCurve* NewCurve(const std::vector<float>& values,
                           Def::EInterpolationType interpolation = Def::eInterpolationLinear) {
        std::vector<Key> keys;
        // The size is read before the new key goes in, so it counts 0, 1, 2: the values 5 and 6
        // land at 0 s and 1 s.
        for (const float value : values)
            keys.push_back({static_cast<double>(keys.size()), value});
        return NewCurve(keys, interpolation);
    }
    static std::vector<Key> KeysOf(const FbxAnimCurve* curve) {
        std::vector<Key> keys;
        for (int i = 0; i < curve->KeyGetCount(); ++i)
            keys.push_back({curve->KeyGetTime(i).GetSecondDouble(), curve->KeyGetValue(i)});
        return keys;
    }
    static std::vector<float> ValuesOf(const FbxAnimCurve* curve) {
        std::vector<float> values;
        for (int i = 0; i < curve->KeyGetCount(); ++i)
            values.push_back(curve->KeyGetValue(i));
        return values;
    }

    FbxScene* mScene = nullptr;
};

}  // namespace fbxsdk
