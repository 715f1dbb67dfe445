// What the curve filters of both kinds share: rotations whose Euler angles lie on three keyed curves, X, Y
// and Z, and keys at common times. Plain functions without state.
#pragma once

#include <vector>

#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fbxvector4.h"

namespace fbxsdk {

class KFCurve;

// The axis in the middle of the order: the one that is mirrored when a rotation takes its other form.
int KFCURVE_GetMiddleAxis(const FbxRotationOrder& order);
// What to add to the angles to get nearest to the reference. True when they take their other form: the middle
// axis is then subtracted from its offset.
bool KFCURVE_GetContinuousOffset(const FbxRotationOrder& order, FbxVector4& offset, const FbxVector4& value,
                                 const FbxVector4& reference);
// How well the straight way between two Euler triples matches the rotation between them: 1 when it is the
// same.
double InterpolationQualityFactor(const FbxVector4& a, const FbxVector4& b);

FbxVector4 KFCURVE_EvaluateRotation(KFCurve* const* curves, FbxTime time);
// KFCurve::Replace for the three curves of a rotation, which stays continuous: the new keys turn with those
// before them, the keys after them turn with the new ones.
void KFCURVE_ReplaceRotation(const FbxRotationOrder& order, KFCurve* const* curves, KFCurve* const* source,
                             FbxTime start, FbxTime stop, bool useGivenSpan = false,
                             bool keyEndsWhenEmpty = true, FbxTime offset = FbxTime(0));

// Whether all curves have the same key times.
bool KFCURVE_AreInStep(const std::vector<KFCurve*>& curves);
// Gives each curve a key wherever one of them has one, from start to stop, with its own value there. A curve
// that repeats itself gets none outside its keys.
void KFCURVE_SyncKeys(const std::vector<KFCurve*>& curves, FbxTime start, FbxTime stop);

// Gives those of a rotation's three curves that repeat themselves keys of their own as long as the others
// have some.
void KFCURVE_KeyCyclesInStep(KFCurve* const* curves);
// Copies a rotation's three curves and gives the copies common key times, so that a key index means one time
// on all of them. The curves stay as they are; before they take over keys of the copies, they need
// KFCURVE_KeyCyclesInStep, too. False where a key lies at an end of time.
bool KFCURVE_CopyInStep(KFCurve* const* curves, KFCurve* const* copies);

// Gives the keys of three curves in step, from the first to the last index, each the triple nearest to the
// one before it.
struct KFCurveUnrolling {
    FbxRotationOrder mOrder;
    // Keep the reference where the straight way between two keys is far from the true rotation.
    bool mTestForPath = false;
    double mQualityTolerance = 0.0;
    // Give flipped keys with user tangents auto tangents.
    bool mForceAutoTangents = false;
    // Keep the rotation continuous with what is beside the range.
    bool mIsContinuous = true;

    // Whether it changed a key. Where nothing jumps, there is nothing to write back. A key before the start
    // leads on, but stays.
    bool Apply(KFCurve* const* curves, FbxTime start, int firstKey, int lastKey) const;
    // Gives the unrolled copies of three curves back to them, from start to stop.
    void WriteBack(KFCurve* const* curves, KFCurve* const* copies, FbxTime start, FbxTime stop) const;
};

}  // namespace fbxsdk
