/*
 * Filters that rewrite the keys of animation curves within a window of time, given as mStart and
 * mStop. The base class walks a node's tree and filters its curves one by one. The key sync,
 * unroll and gimble killer filters need several curves at once, so they gather the curves of a
 * node's direct children and refuse a single curve. The two rotation filters compute on copies
 * whose keys stand at common times, and write to the caller's curves towards the end. Refusals go
 * through Fail, which leaves a message in mStatus. The functions at the end run the rotation
 * filter chosen in the settings, and check a tree's keys for their interpolation.
 */
#include "fbxsdk/curves/kfcurvefilter.h"

#include <algorithm>
#include <vector>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxquaternion.h"
#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurverotation.h"
#include "fbxsdk/curves/kfcurvetangent.h"

namespace fbxsdk {

namespace {

constexpr int kMaxSyncCurves = 20;

// Keeps the order of the children, so for a rotation the index is the axis. Children without a
// curve are left out: three children can give two curves, which is why callers check the number of
// curves too.
std::vector<KFCurve*> ChildCurvesOf(const KFCurveNode& node) {
    std::vector<KFCurve*> curves;
    for (int i = 0; i < node.GetCount(); ++i) {
        if (KFCurve* curve = node.Get(i)->FCurveGet()) curves.push_back(curve);
    }
    return curves;
}

}  // namespace

// --- The base ---

bool KFCurveFilter::NeedApply(KFCurveNode* node, bool recursive) {
    for (int i = 0; recursive && i < node->GetCount(); ++i) {
        NeedApply(node->Get(i), true);
    }
    KFCurve* curve = node->FCurveGet();
    if (curve) NeedApply(&curve, 1);
    return true;
}

bool KFCurveFilter::NeedApply(KFCurve** curves, int count) {
    for (int i = 0; i < count; ++i) {
        NeedApply(curves[i]);
    }
    return true;
}

bool KFCurveFilter::NeedApply(KFCurve*) {
    return true;
}

// Children come before the node's own curve. Without recursive, only the node's own curve is
// filtered.
bool KFCurveFilter::Apply(KFCurveNode* node, bool recursive) {
    for (int i = 0; recursive && i < node->GetCount(); ++i) {
        Apply(node->Get(i), true);
    }
    if (node->FCurveGet()) Apply(node->FCurveGet());
    return true;
}

bool KFCurveFilter::Apply(KFCurve** curves, int count) {
    for (int i = 0; i < count; ++i) {
        Apply(curves[i]);
    }
    return true;
}

void KFCurveFilter::Reset() {
    mStart = kFbxTimeMinusInfinite;
    mStop = kFbxTimeInfinite;
    mStatus.Clear();
}

// Returns -1 for a curve without keys. The start is first raised to the first key's time, so that
// the infinite default finds key 0.
int KFCurveFilter::GetStartKey(const KFCurve& curve) const {
    if (curve.KeyGetCount() == 0) return -1;
    return std::max(static_cast<int>(curve.KeyFind(std::max(mStart, curve.KeyGetTime(0)))), 0);
}

// The counterpart of GetStartKey: the stop is lowered to the last key's time, and an empty curve
// gives -1 again.
int KFCurveFilter::GetStopKey(const KFCurve& curve) const {
    const int last = curve.KeyGetCount() - 1;
    if (last < 0) return -1;
    return std::min(static_cast<int>(curve.KeyFind(std::min(mStop, curve.KeyGetTime(last)))), last);
}

// Returns false so that a caller can record the message and leave in one statement.
bool KFCurveFilter::Fail(const char* message) {
    mStatus.SetCode(FbxStatus::eUnknownError, "%s", message);
    return false;
}

// --- Common key times ---

bool KFCurveFilterKeySync::NeedApply(KFCurveNode* node, bool) {
    // Counts child nodes, with or without a curve: 20 pass, 21 are refused.
    if (node->GetCount() > kMaxSyncCurves) return Fail("Curve count is too high. No support above 20 curves");
    std::vector<KFCurve*> curves = ChildCurvesOf(*node);
    return NeedApply(curves.data(), static_cast<int>(curves.size()));
}

bool KFCurveFilterKeySync::NeedApply(KFCurve** curves, int count) {
    return count >= 2 && !KFCURVE_AreInStep({curves, curves + count});
}

bool KFCurveFilterKeySync::Apply(KFCurveNode* node, bool) {
    if (node->GetCount() > kMaxSyncCurves) return Fail("Curve count is too high. No support above 20 curves");
    std::vector<KFCurve*> curves = ChildCurvesOf(*node);
    return Apply(curves.data(), static_cast<int>(curves.size()));
}

bool KFCurveFilterKeySync::Apply(KFCurve** curves, int count) {
    if (count < 2) return Fail("No key were changed by filter");
    KFCURVE_SyncKeys({curves, curves + count}, mStart, mStop);
    return true;
}

bool KFCurveFilterKeySync::Apply(KFCurve*) {
    return Fail("No keys were changed by filter");
}

// --- Continuous angles ---

static constexpr const char* kNoRotation = "Works only on rotation CurveNodes";
static constexpr const char* kNotInStep = "Keys are not synchronized";

KFCurveFilterUnroll::KFCurveFilterUnroll()
    : KFCurveFilter("Unroll Filter"),
      mQualityTolerance(KFCURVE_GetRotationFilterUnrollQuality()),
      mTestForPath(KFCURVE_GetRotationFilterUnrollTestForPath()) {}

// Reads the global settings again, so changes made since construction take effect.
void KFCurveFilterUnroll::Reset() {
    mQualityTolerance = KFCURVE_GetRotationFilterUnrollQuality();
    mTestForPath = KFCURVE_GetRotationFilterUnrollTestForPath();
    KFCurveFilter::Reset();
    mRotationOrder = FbxEuler::eEulerXYZ;
}

bool KFCurveFilterUnroll::Apply(KFCurveNode* node, bool) {
    return DoUnroll(node);
}

bool KFCurveFilterUnroll::DoUnroll(KFCurveNode* node) {
    if (!node || node->GetLayerType() != KFCL_EULER_XYZ || node->GetCount() != 3) return Fail(kNoRotation);
    // The curve overload gets no node to ask, so the order is handed over in this member. It stays
    // there for later calls with bare curves, until Reset.
    mRotationOrder = node->GetRotationOrder();
    std::vector<KFCurve*> curves = ChildCurvesOf(*node);
    return Apply(curves.data(), static_cast<int>(curves.size()));
}

bool KFCurveFilterUnroll::Apply(KFCurve** curves, int count) {
    if (count != 3) return Fail(kNoRotation);
    KFCurve copies[3];
    KFCurve* const sources[] = {&copies[0], &copies[1], &copies[2]};
    if (!KFCURVE_CopyInStep(curves, sources)) return Fail(kNotInStep);
    // The copies are in step, so indices found on the first hold for all three.
    const int first = GetStartKey(copies[0]);
    const int last = GetStopKey(copies[0]);
    if (first < 0) return Fail("No key to be filtered");
    const KFCurveUnrolling unrolling{FbxRotationOrder(mRotationOrder), mTestForPath, mQualityTolerance};
    // The caller's curves are written only here. With a single key in the range, say first and
    // last both 4, they stay as they are and the result is still true.
    if (unrolling.Apply(sources, mStart, first, last) && first < last)
        unrolling.WriteBack(curves, sources, mStart, mStop);
    return true;
}

bool KFCurveFilterUnroll::Apply(KFCurve*) {
    return Fail(kNoRotation);
}

// --- Short steps ---

static constexpr const char* kNeedsThree = "Need 3 KFCurve to apply a gimble killer filter";

void KFCurveFilterGimbleKiller::Reset() {
    mApplyKeySyncFilter = true;
    KFCurveFilter::Reset();
}

bool KFCurveFilterGimbleKiller::Apply(KFCurveNode* node, bool) {
    std::vector<KFCurve*> curves = ChildCurvesOf(*node);
    // Both numbers are needed: Subdivide indexes three curves, and a child may have none.
    if (node->GetCount() != 3 || curves.size() != 3) return Fail("CurveNode does not have 3 childs");
    if (node->GetLayerType() != KFCL_EULER_XYZ) return Fail("Not a Rotation node");
    if (curves[0]->KeyGetCount() == 0) return Fail("No keys");
    return Subdivide(curves.data(), node->GetRotationOrder());
}

bool KFCurveFilterGimbleKiller::Apply(KFCurve** curves, int count) {
    if (count != 3) return Fail(kNeedsThree);
    if (curves[0]->KeyGetCount() == 0) return Fail("No keys");
    // Bare curves carry no rotation order, so XYZ is assumed.
    return Subdivide(curves, FbxEuler::eEulerXYZ);
}

bool KFCurveFilterGimbleKiller::Apply(KFCurve*) {
    return Fail(kNeedsThree);
}

// Walks from key to key and puts further keys in between until each step is short in time or in
// angle. Callers make sure that the first curve has keys, so the start key is a valid index.
bool KFCurveFilterGimbleKiller::Subdivide(KFCurve* const* curves, FbxEuler::EOrder rotationOrder) {
    constexpr double kShortestStep = 1.0 / 1200.0;  // seconds
    constexpr double kSmallStep = 75.0;             // square degrees
    constexpr int kMaxKeysBetween = 1000;           // far more than a turn needs
    const FbxRotationOrder order(rotationOrder);
    KFCurve old[3], result[3];
    KFCurve* const olds[] = {&old[0], &old[1], &old[2]};
    if (mApplyKeySyncFilter) {
        // The copies are taken before the next call gets the curves, so the walk below sees the
        // keys as they were.
        if (!KFCURVE_CopyInStep(curves, olds)) return Fail(kNotInStep);
        KFCURVE_KeyCyclesInStep(curves);
    } else {
        // Without the sync the curves may have different keys. The times of the first one then
        // lead the walk, and the others are evaluated there.
        for (int axis = 0; axis < 3; ++axis)
            old[axis].CopyFrom(*curves[axis]);
    }
    const auto append = [&](FbxTime time, const FbxVector4& angles) {
        for (int axis = 0; axis < 3; ++axis) {
            result[axis].KeyAppendFast(time, static_cast<float>(angles[axis]));
        }
    };

    const int first = GetStartKey(old[0]);
    for (int axis = 0; axis < 3; ++axis) {
        result[axis].CopyFrom(old[axis], false);
        // Keys up to the start key are taken over with their attributes. The second condition is
        // for an axis that has fewer keys than the first.
        for (int key = 0; key <= first && key < old[axis].KeyGetCount(); ++key) {
            result[axis].KeyAppend(old[axis].KeyGetTime(key), &old[axis], key);
        }
    }
    FbxVector4 previous = KFCURVE_EvaluateRotation(olds, old[0].KeyGetTime(first));
    double previousTime = old[0].KeyGetTime(first).GetSecondDouble();
    // Either limit is enough. Steps of 5, 5 and 4 degrees give 66 and are close; 5, 5 and 5 give
    // 75 and are not. Both measure from the latest key written, as previous and previousTime move
    // along.
    const auto isClose = [&](double time, const FbxVector4& angles) {
        return time - previousTime < kShortestStep || (angles - previous).SquareLength() < kSmallStep;
    };
    // Goes on to the last key even behind mStop; the stop time comes in only with
    // KFCURVE_ReplaceRotation.
    for (int key = first + 1; key < old[0].KeyGetCount(); ++key) {
        const FbxTime keyTime = old[0].KeyGetTime(key);
        const double time = keyTime.GetSecondDouble();
        const FbxVector4 angles = KFCURVE_EvaluateRotation(olds, keyTime);
        FbxAMatrix target;
        order.V2M(target, angles);
        FbxVector4 nearest;
        // The same rotation in the angles closest to the previous ones: 359 degrees after 1
        // becomes -1, a step of 2 instead of 358.
        order.V2VRef(nearest, angles, previous);
        for (int between = 0; !isClose(time, nearest) && between < kMaxKeysBetween; ++between) {
            FbxAMatrix from;
            order.V2M(from, previous);
            // What is still to turn from the latest key written, so it is computed anew after each
            // key put in.
            const FbxQuaternion turn = (from.Inverse() * target).GetQ();
            FbxVector4 middle;
            double middleTime = time;
            double part = 1.0;
            // Halves the step until it is close. For 40 degrees about one axis in a second, the
            // parts 0.5 and 0.25 leave about 20 and 10 degrees, and 0.125 gives a key about 5
            // degrees on at 0.125 seconds. The time limit ends the halving at the latest: for one
            // second at 1/2048.
            do {
                part *= 0.5;
                // A blend of the turn with the identity quaternion (0, 0, 0, 1), which has to be
                // normalized to be a rotation again.
                FbxQuaternion step(part * turn[0], part * turn[1], part * turn[2],
                                   part * turn[3] + 1.0 - part);
                step.Normalize();
                FbxAMatrix rotation;
                rotation.SetQ(step);
                FbxVector4 raw;
                order.M2V(raw, from * rotation);
                order.V2VRef(middle, raw, previous);
                middleTime = part * time + (1.0 - part) * previousTime;
            } while (!isClose(middleTime, middle));
            FbxTime at;
            at.SetSecondDouble(middleTime);
            append(at, middle);
            previous = middle;
            previousTime = middleTime;
            // The angles closest to the new key may differ from those closest to the one before,
            // and the loop's condition needs the step that is left.
            order.V2VRef(nearest, angles, previous);
        }
        append(keyTime, nearest);
        previous = nearest;
        previousTime = time;
    }
    KFCurve* const sources[] = {&result[0], &result[1], &result[2]};
    KFCURVE_ReplaceRotation(order, curves, sources, mStart, mStop);
    return true;
}

// --- Over a whole tree ---

void KFCURVE_ApplyRotationFilter(KFCurveNode* node, FbxTime start, FbxTime stop) {
    const auto run = [&](KFCurveFilter&& filter) {
        filter.SetStartTime(start);
        filter.SetStopTime(stop);
        filter.Apply(node, true);
    };
    // 1 and 2 choose a filter; other values leave the curves alone.
    if (KFCURVE_GetRotationFilterToApply() == 1) run(KFCurveFilterGimbleKiller());
    if (KFCURVE_GetRotationFilterToApply() == 2) run(KFCurveFilterUnroll());
}

// Only ever clears allSame and sets anyKey, so the findings add up over the tree. The caller has
// to start them as true and false.
void IsAllSameInterpolationRecursive(KFCurveNode* node, unsigned int interpolation, bool withLayers,
                                     bool& allSame, bool& anyKey) {
    if (withLayers && node->LayerGet()) {
        IsAllSameInterpolationRecursive(node->LayerGet(), interpolation, true, allSame, anyKey);
    }
    for (int i = 0; i < node->GetCount(); ++i) {
        IsAllSameInterpolationRecursive(node->Get(i), interpolation, withLayers, allSame, anyKey);
    }
    const KFCurve* curve = node->FCurveGet();
    for (int i = 0; curve && i < curve->KeyGetCount(); ++i) {
        anyKey = true;
        // One common bit is enough, so a mask of two interpolations accepts keys of either.
        if (!(curve->KeyGetInterpolation(i) & interpolation)) allSame = false;
    }
}

bool KFCURVE_IsAllSameInterpolation(KFCurveNode* node, unsigned int interpolation, bool withLayers) {
    bool allSame = true;
    bool anyKey = false;
    IsAllSameInterpolationRecursive(node, interpolation, withLayers, allSame, anyKey);
    // A tree without keys gives false.
    return anyKey && allSame;
}

}  // namespace fbxsdk
