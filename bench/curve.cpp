// Adds a million keys to one curve, one by one, each in an edit bracket of its own, as a host does.
// Expected: under 1 s in a release build.
#include <cstdio>

#include "bench/measure.h"
#include "fbxsdk/curves/kfcurve.h"

using namespace fbxsdk;

int main() {
    constexpr int kKeys = 1000000;
    constexpr std::int64_t kFrame = FbxTime::kTicksPerSecond / 30;
    KFCurve::AllocateGlobals();
    KFCurve* curve = KFCurveCreate();
    const auto measure = [](const char* what, auto run) {
        std::printf("%-30s %8.3f s\n", what, SecondsFor(run));
    };
    measure("add 1,000,000 keys", [&] {
        for (int i = 0; i < kKeys; ++i) {
            const KFCurveModify modify(*curve);
            const FbxTime time(i * kFrame);
            curve->KeyAdd(time, KFCurveKey{KFCurveKeyContent::Default(), time, static_cast<float>(i % 100)});
        }
    });
    float sum = 0.0f;
    measure("evaluate 2,000,000 times", [&] {
        for (int i = 0; i < 2 * kKeys; ++i) {
            sum += curve->Evaluate(FbxTime(i * kFrame / 2));
        }
    });
    const bool isWhole = curve->KeyGetCount() == kKeys && sum > 0.0f;
    curve->Destroy();
    KFCurve::FreeGlobals();
    return isWhole ? 0 : 1;
}
