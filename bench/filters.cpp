// Runs the curve filters of the host on curves with 100,000 keys. Expected: each under 1 s in a release
// build, the fading vibration, where every range loses only its first key, under 10 s.
#include <cmath>
#include <cstdio>
#include <random>

#include "bench/measure.h"
#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefilterconstantkeyreducer.h"
#include "fbxsdk/animation/fbxanimcurvefilterkeyreducer.h"
#include "fbxsdk/animation/fbxanimcurvefilterkeysync.h"
#include "fbxsdk/animation/fbxanimcurvefilterunroll.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/objects/fbxmanager.h"

using namespace fbxsdk;

// Builds curves of known shapes, runs one filter on each and prints the processor time with the
// number of keys before and after. The filters change their curves in place, so each measure gets
// new ones from NewCurve. All curves stay in one scene until the manager is destroyed at the end.
// The times are only printed, not compared with a limit, and the program answers 0.
static constexpr int kKeys = 100000;
// Ticks of one frame at 30 frames a second. The 64-bit type also makes i * kFrame a 64-bit
// product.
static constexpr std::int64_t kFrame = FbxTime::kTicksPerSecond / 30;

// Sets the keys in rising order of index and time. The offset, in ticks, moves the whole curve.
template <typename ValueAt>
static FbxAnimCurve* NewCurve(FbxScene* scene, ValueAt valueAt, std::int64_t offset = 0) {
    FbxAnimCurve* curve = FbxAnimCurve::Create(scene, "");
    for (int i = 0; i < kKeys; ++i) {
        curve->KeySet(i, FbxTime(i * kFrame + offset), static_cast<float>(valueAt(i)));
    }
    return curve;
}

template <typename Run>
static void Measure(const char* what, FbxAnimCurve* curve, Run run) {
    // Read before the run, which may remove keys.
    const int before = curve->KeyGetCount();
    const double seconds = SecondsFor(run);
    std::printf("%-40s %8.3f s  %6d -> %6d keys\n", what, seconds, before, curve->KeyGetCount());
}

int main() {
    FbxManager* manager = FbxManager::Create();
    FbxScene* scene = FbxScene::Create(manager, "scene");
    // Starts from the default seed, so each run of the program gets the same noise.
    std::mt19937 random;
    // The generator gives 32 bits, so the quotient lies in [0, 1) and a size of 10 gives values
    // from -5 up to just below 5.
    const auto noise = [&](double size) { return size * (random() / 4294967296.0 - 0.5); };
    const auto wave = [](int i) { return 170 * std::sin(i * 0.01); };
    const auto plateaus = [](int i) { return i / 10 % 2; };

    FbxAnimCurve* curves[3];
    // The second round moves the axes by 0, 1 and 2 ticks, so the three curves have no key time in
    // common.
    for (const bool inStep : {true, false}) {
        for (int axis = 0; axis < 3; ++axis)
            curves[axis] = NewCurve(scene, wave, inStep ? 0 : axis);
        Measure(inStep ? "unroll" : "unroll, other key times", curves[0],
                [&] { FbxAnimCurveFilterUnroll().Apply(curves, 3); });
    }
    FbxAnimCurve* curve = NewCurve(scene, plateaus);
    Measure("constant keys, 10,000 plateaus", curve,
            [&] { FbxAnimCurveFilterConstantKeyReducer().Apply(*curve); });
    const auto reduce = [&](const char* what, FbxAnimCurve* target) {
        FbxAnimCurveFilterKeyReducer filter;
        filter.SetPrecision(0.01);
        Measure(what, target, [&] { filter.Apply(*target); });
    };
    reduce("reduce a wave", NewCurve(scene, wave));
    reduce("reduce noise", NewCurve(scene, [&](int) { return noise(10); }));
    reduce("reduce a noisy wave", NewCurve(scene, [&](int i) { return wave(i) + noise(0.1); }));
    // Swings from -1000.1 and 1000.09 down to 0.11 at the last key, which is still more than the
    // precision of 0.01.
    reduce("reduce a fading vibration",
           NewCurve(scene, [](int i) { return (i % 2 ? 1 : -1) * (kKeys + 10 - i) * 0.01; }));
    manager->Destroy();
    return 0;
}
