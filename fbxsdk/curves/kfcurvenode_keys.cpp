// Key times, and keys at one time, over a whole tree of legacy curve nodes.
#include <algorithm>
#include <cmath>

#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"

namespace fbxsdk {

namespace {

// No mask at all selects everything.
bool IsSet(const bool* mask, int index) {
    return !mask || mask[index];
}
// The mask for child i is the same array, starting at i, so entries overlap: the curve of child 1
// is ruled by mask[1], and so is the first child of child 1, while its second child is ruled by
// mask[2].
const bool* From(const bool* mask, int index) {
    return mask ? mask + index : nullptr;
}

// Calls `visit` for the node's curve, those of its layers and those of its children.
template <typename Visit>
void VisitCurves(KFCurveNode& node, const bool* mask, bool includeLayers, const Visit& visit) {
    if (node.FCurveGet() && IsSet(mask, 0)) visit(*node.FCurveGet());
    // A layer is visited with the node's own mask, as it has the same structure, and goes on to
    // the layer after it by this same line.
    if (includeLayers && node.LayerGet()) VisitCurves(*node.LayerGet(), mask, true, visit);
    for (int i = 0; i < node.GetCount(); ++i) {
        // A child that isn't selected is left out with everything below it.
        if (IsSet(mask, i)) VisitCurves(*node.Get(i), From(mask, i), includeLayers, visit);
    }
}

// Needs a curve with at least one key, as does LastKeyTime; callers check the count first.
FbxTime FirstKeyTime(const KFCurve& curve) {
    return curve.KeyGetTime(0);
}
FbxTime LastKeyTime(const KFCurve& curve) {
    return curve.KeyGetTime(curve.KeyGetCount() - 1);
}

// The key at a fractional index, or -1 between two keys and outside them.
int KeyAt(const KFCurve& curve, double position, double tolerance) {
    // The tolerance is a fraction of the distance between keys, not a time. Position 2.97 is key 3
    // with a tolerance of 0.05 and no key with 0. A position below zero gives -1 even within the
    // tolerance.
    const double nearest = std::round(position);
    const bool isOnKey = tolerance == 0.0 ? position == nearest : std::abs(nearest - position) < tolerance;
    const bool isInside = position >= 0.0 && nearest < curve.KeyGetCount();
    return isOnKey && isInside ? static_cast<int>(nearest) : -1;
}

}  // namespace

// --- Key times ---

void KFCurveNode::GetCurveWithFirstKey(KFCurve*& best, const bool* mask, bool includeLayers) {
    // A curve already in `best` takes part, so one search can go on over several nodes. Curves
    // without keys are passed over, and at equal times the one found first stays.
    VisitCurves(*this, mask, includeLayers, [&](KFCurve& curve) {
        if (curve.KeyGetCount() > 0 && (!best || FirstKeyTime(curve) < FirstKeyTime(*best))) best = &curve;
    });
}

void KFCurveNode::GetCurveWithLastKey(KFCurve*& best, const bool* mask, bool includeLayers) {
    // Works as GetCurveWithFirstKey does, but compares the last keys and looks for the latest.
    VisitCurves(*this, mask, includeLayers, [&](KFCurve& curve) {
        if (curve.KeyGetCount() > 0 && (!best || LastKeyTime(curve) > LastKeyTime(*best))) best = &curve;
    });
}

FbxTime KFCurveNode::GetFirstKeyTime(const bool* mask, bool includeLayers) {
    KFCurve* curve = nullptr;
    GetCurveWithFirstKey(curve, mask, includeLayers);
    // Without a key the result is minus infinity here and plus infinity in GetLastKeyTime, so
    // callers should test for these before calculating with them.
    return curve ? FirstKeyTime(*curve) : kFbxTimeMinusInfinite;
}

FbxTime KFCurveNode::GetLastKeyTime(const bool* mask, bool includeLayers) {
    KFCurve* curve = nullptr;
    GetCurveWithLastKey(curve, mask, includeLayers);
    return curve ? LastKeyTime(*curve) : kFbxTimeInfinite;
}

FbxTime KFCurveNode::GetPrevKeyTime(FbxTime time, const bool* mask) {
    FbxTime found = kFbxTimeMinusInfinite;
    VisitCurves(*this, mask, false, [&](KFCurve& curve) {
        // The last key strictly before the time: position 2.4 gives key 2, and position 2 gives
        // key 1. The loop then steps back over keys that aren't really earlier, should the
        // fractional position be slightly off.
        int key = static_cast<int>(std::ceil(curve.KeyFind(time))) - 1;
        while (key >= 0 && curve.KeyGetTime(key) >= time) {
            --key;
        }
        if (key >= 0) found = std::max(found, curve.KeyGetTime(key));
    });
    // Returning the time itself tells the caller that there is no earlier key.
    return found == kFbxTimeMinusInfinite ? time : found;
}

FbxTime KFCurveNode::GetNextKeyTime(FbxTime time, const bool* mask, bool includeLayers) {
    FbxTime found = kFbxTimeInfinite;
    // The layers of the node, not those of its children.
    for (KFCurveNode* node = this; node; node = includeLayers ? node->mLayer : nullptr) {
        VisitCurves(*node, mask, false, [&](KFCurve& curve) {
            // The counterpart of GetPrevKeyTime: positions 2 and 2.4 both give key 3. The lower
            // limit of 0 lets a position before the first key start there.
            int key = std::max(static_cast<int>(std::floor(curve.KeyFind(time))) + 1, 0);
            while (key < curve.KeyGetCount() && curve.KeyGetTime(key) <= time) {
                ++key;
            }
            if (key < curve.KeyGetCount()) found = std::min(found, curve.KeyGetTime(key));
        });
    }
    // As in GetPrevKeyTime, getting the same time back means that no key follows.
    return found == kFbxTimeInfinite ? time : found;
}

// Widens the given interval to the keys of the node, its children and their layers, so start and
// stop must hold sensible values beforehand. They stay unchanged, and the result is false, when
// there are no keys.
bool KFCurveNode::GetAnimationIntervalRecursive(FbxTime& start, FbxTime& stop) {
    bool found = false;
    VisitCurves(*this, nullptr, true, [&](KFCurve& curve) {
        if (curve.KeyGetCount() == 0) return;
        found = true;
        start = std::min(start, FirstKeyTime(curve));
        stop = std::max(stop, LastKeyTime(curve));
    });
    return found;
}

bool KFCurveNode::GetAnimationInterval(FbxTime& start, FbxTime& stop) {
    return GetAnimationIntervalRecursive(start, stop);
}

void KFCurveNode::GetTimeSpan(FbxTime& start, FbxTime& stop) {
    // Starts from an inverted interval, so that the first key found sets both ends. A tree without
    // keys leaves start after stop, which is how a caller can tell.
    start = kFbxTimeInfinite;
    stop = kFbxTimeMinusInfinite;
    GetAnimationIntervalRecursive(start, stop);
}

// --- Keys at one time ---

double* KFCurveNode::KeyAdd(FbxTime time, double* values) {
    // Takes one value for each curve, in the order in which Evaluate writes them, and returns the
    // place of the next unused one. Values are narrowed to float.
    if (mCurve) mCurve->KeyAddPlain(time, static_cast<float>(*values++));
    for (int i = 0; i < GetCount(); ++i) {
        values = Get(i)->KeyAdd(time, values);
    }
    return values;
}

double* KFCurveNode::KeyAppend(FbxTime time, double* values, bool continuous) {
    // Three angles have to be adjusted together, so this is done at the node that holds the
    // channels and not within them. It works on a copy, which leaves the caller's array as it was.
    if (continuous && !mCurve && GetCount() == 3 && HasChannels(3)) {
        FbxVector4 angles(values[0], values[1], values[2]);
        GetContinuousRotation(angles, angles, time);
        for (int i = 0; i < 3; ++i) {
            Get(i)->KeyAppend(time, &angles[i], false);
        }
        return values + 3;
    }
    if (mCurve) mCurve->KeyAppendFast(time, static_cast<float>(*values++));
    for (int i = 0; i < GetCount(); ++i) {
        // The request for continuity isn't passed on: it concerns just the node it was made to.
        values = Get(i)->KeyAppend(time, values, false);
    }
    return values;
}

int KFCurveNode::IsKey(const FbxTime& time, int* last, const bool* mask, double tolerance, double lowest,
                       double highest) {
    int curveCount = 0;
    int keyedCount = 0;
    IsKeyRecursive(time, curveCount, keyedCount, last, mask, tolerance, lowest, highest);
    // 2 when every counted curve has a key there, 1 when some have, 0 when none has. If no curve
    // is counted at all, 0 equals 0 and the result is 2.
    return keyedCount == curveCount ? 2 : keyedCount > 0 ? 1 : 0;
}

// Adds to both counters without resetting them, so that one pair serves the whole tree; IsKey
// starts them at zero.
void KFCurveNode::IsKeyRecursive(const FbxTime& time, int& curveCount, int& keyedCount, int* last,
                                 const bool* mask, double tolerance, double lowest, double highest) {
    if (mCurve && IsSet(mask, 0)) {
        ++curveCount;
        const int key = KeyAt(*mCurve, mCurve->KeyFind(time, last), tolerance);
        const double value = key >= 0 ? mCurve->KeyGetValue(key) : 0.0;
        // A key with a value outside lowest to highest counts as missing, though its curve has
        // been counted. Both limits belong to the range.
        if (key >= 0 && value >= lowest && value <= highest) ++keyedCount;
    }
    for (int i = 0; i < GetCount(); ++i) {
        Get(i)->IsKeyRecursive(time, curveCount, keyedCount, last, From(mask, i), tolerance, lowest, highest);
    }
}

// Goes through the whole selected tree without stopping at the first success, and returns true if
// at least one curve lost a key.
bool KFCurveNode::DeleteKey(const FbxTime& time, const bool* mask, double tolerance) {
    bool removed = false;
    if (mCurve && IsSet(mask, 0))
        removed = mCurve->KeyRemove(KeyAt(*mCurve, mCurve->KeyFind(time), tolerance));
    for (int i = 0; i < GetCount(); ++i) {
        if (IsSet(mask, i) && Get(i)->DeleteKey(time, From(mask, i), tolerance)) removed = true;
    }
    // A parent's cached candidate contains the values of this node too, so the clearing starts
    // from the parent where there is one.
    if (removed) (mParent ? mParent : this)->ObjectLayerGet()->CandidateClear(0, true);
    return removed;
}

// Reads the curves' own values, without a time, in the same order as SetValue takes them, so an
// array filled here can be handed back there.
double* KFCurveNode::GetValue(double* values) const {
    if (mCurve) *values++ = mCurve->GetValue();
    for (int i = 0; i < GetCount(); ++i) {
        values = Get(i)->GetValue(values);
    }
    return values;
}

double* KFCurveNode::SetValue(double* values) {
    if (mCurve) mCurve->SetValue(static_cast<float>(*values++));
    for (int i = 0; i < GetCount(); ++i) {
        values = Get(i)->SetValue(values);
    }
    return values;
}

// Colours the node's own curve; the children keep their colours.
void KFCurveNode::SetColor(const float* color) {
    if (mCurve) mCurve->SetColor(color);
}

}  // namespace fbxsdk
