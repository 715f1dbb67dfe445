// Evaluation of legacy curve nodes: time warps, layers, and rotations interpolated as quaternions between
// keys.
#include <algorithm>
#include <cmath>
#include <functional>
#include <limits>
#include <memory>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurvetangent.h"

namespace fbxsdk {

namespace {

// Room for a node's values; only a node of more than a few takes memory.
class Values {
public:
    // The inline array is zeroed but the heap one isn't, so read only what an evaluation has
    // written. The end pointer that it returns tells how far that goes.
    explicit Values(int count)
        : mHeap(count > kInline ? new double[static_cast<std::size_t>(count)] : nullptr) {}
    double* Get() { return mHeap ? mHeap.get() : mInline; }

private:
    static constexpr int kInline = 8;
    double mInline[kInline] = {};
    std::unique_ptr<double[]> mHeap;
};

// The largest number of values that a base-layer node keeps from a candidate evaluation.
// GeneralEvaluate takes one more than this as its mark for "don't cache".
constexpr int kCacheSize = 4;

// --- Quaternion interpolation ---

FbxQuaternion Mix(const FbxQuaternion& a, double weightA, const FbxQuaternion& b, double weightB) {
    return a * weightA + b * weightB;
}

// Spherical, without normalisation.
FbxQuaternion Slerp(const FbxQuaternion& a, const FbxQuaternion& b, double u) {
    double cosine = a.DotProduct(b);
    // q and -q are the same rotation, so with a negative cosine b's weight changes sign and the
    // shorter way round is taken.
    const double sign = cosine < 0.0 ? -1.0 : 1.0;
    cosine *= sign;
    // For nearly equal quaternions the sine below goes to zero, so the weights become linear
    // instead of dividing by it. A cosine that rounding pushed above 1 ends here too and doesn't
    // reach acos.
    if (1.0 - cosine <= std::numeric_limits<double>::epsilon()) return Mix(a, 1.0 - u, b, sign * u);
    const double angle = std::acos(cosine);
    const double sine = std::sin(angle);
    return Mix(a, std::sin((1.0 - u) * angle) / sine, b, sign * std::sin(u * angle) / sine);
}

// Unlike Slerp this doesn't turn b to the side of a, so callers align their quaternions first, as
// Make4Quaternions and ClassicPoints do with AlignAll.
FbxQuaternion Lerp(const FbxQuaternion& a, const FbxQuaternion& b, double u) {
    return Mix(a, 1.0 - u, b, u);
}

// De Casteljau's construction over one of the two.
template <typename Between>
FbxQuaternion Bezier(const FbxQuaternion (&p)[4], double u, Between between) {
    // The middle leg is needed by both halves of the second level, so it is computed once. With u
    // = 0 the result is p[0], and with u = 1 it is p[3], up to its sign when Slerp does the
    // mixing.
    const FbxQuaternion middle = between(p[1], p[2], u);
    return between(between(between(p[0], p[1], u), middle, u), between(middle, between(p[2], p[3], u), u), u);
}

// Puts a quaternion on the same side as its neighbour.
void Align(FbxQuaternion& q, const FbxQuaternion& neighbour) {
    // Mixing q with a neighbour on the opposite side would pass near zero, though both may stand
    // for almost the same rotation.
    if (q.DotProduct(neighbour) < 0.0) q = -q;
}

// Goes upwards, so that each one is compared with a neighbour that already has its final sign. The
// first keeps its own.
void AlignAll(FbxQuaternion (&q)[4]) {
    for (int i = 1; i < 4; ++i) {
        Align(q[i], q[i - 1]);
    }
}

// Writes three values and returns the place after them, as the evaluation methods do.
double* WriteAngles(double* values, const FbxVector4& angles) {
    for (int i = 0; i < 3; ++i) {
        *values++ = angles[i];
    }
    return values;
}

// The angles of a rotation given relative to another one.
double* WriteRotation(double* values, const FbxAMatrix& reference, const FbxQuaternion& q,
                      FbxEuler::EOrder order) {
    // The reference goes on the left because Make4Quaternions put its inverse there: reference *
    // (inverse * matrix) gives the matrix back.
    FbxAMatrix rotation;
    rotation.SetQ(q);
    FbxVector4 angles;
    FbxRotationOrder(order).M2V(angles, reference * rotation);
    return WriteAngles(values, angles);
}

}  // namespace

// Mirrors p across q. For a unit q the result lies as far beyond q as p lies before it: with p at
// 0 degrees and q at 30 on a circle, it lies at 60.
FbxQuaternion doubleImpl(const FbxQuaternion& p, const FbxQuaternion& q) {
    return q * (2.0 * p.DotProduct(q)) - p;
}

// A control point next to q, for a path through p, q and r. The mirrored p is where steady motion
// would arrive; halfway between that and r gives the direction, and a third of the way there gives
// the point. For the side before q the target is mirrored back. With p, q and r at 0, 30 and 60
// degrees the target is 60, so the forward point is at 40 and the other one at 20.
FbxQuaternion BezierPt(const FbxQuaternion& p, const FbxQuaternion& q, const FbxQuaternion& r, bool forward) {
    FbxQuaternion target = doubleImpl(p, q) + r;
    target.Normalize();
    if (!forward) target = doubleImpl(target, q);
    return Slerp(q, target, 1.0 / 3.0);
}

// --- Values ---

int KFCurveNode::GetValueCount() const {
    // Callers size their buffers by this count and a cache hit in GeneralEvaluate copies that many
    // values, so it must agree with what GeneralEvaluate writes.
    int count = mCurve ? 1 : 0;
    // On the base layer the quaternion's channels come out as three Euler angles. On other layers
    // the channels count as they are, because the raw quaternion is handed down for CombineLayer
    // to multiply.
    if (mLayerType == KFCL_QUAT && mLayerId == 0) return count + 3;
    for (int i = 0; i < GetCount(); ++i) {
        count += Get(i)->GetValueCount();
    }
    return count;
}

// The plain evaluation: the node's own curve first, then the children in order, depth first. It
// applies no time warp, layer or quaternion interpolation. Returns the place after the last value
// written.
double* KFCurveNode::Evaluate(double* values, FbxTime time, int* last) {
    int hint = 0;
    // Without a hint from the caller, the curves of this call still share a local one.
    if (!last) last = &hint;
    if (mCurve) *values++ = mCurve->Evaluate(time, last);
    for (int i = 0; i < GetCount(); ++i) {
        values = Get(i)->Evaluate(values, time, last);
    }
    return values;
}

double* KFCurveNode::EvaluateChildren(double* values, FbxTime time, int* last, bool candidate) {
    for (int i = 0; i < GetCount(); ++i) {
        values = Get(i)->GeneralEvaluate(values, time, last, candidate);
    }
    return values;
}

FbxTime KFCurveNode::WarpTime(FbxTime time, bool candidate) {
    if (!mTimeWarp) return time;
    Values warped(mTimeWarp->GetValueCount());
    const double* end = mTimeWarp->GeneralEvaluate(warped.Get(), time, nullptr, candidate);
    if (end != warped.Get()) time.SetSecondDouble(*warped.Get());
    return time;
}

// The full evaluation: warps the time, tries the cache, evaluates the curve and the children, then
// folds in the layers. Children and layers come through here again, so each applies its own warp
// on top of the time it is given.
double* KFCurveNode::GeneralEvaluate(double* values, FbxTime time, int* last, bool candidate) {
    int hint = 0;
    if (!last) last = &hint;
    // Must come before the cache lookup, since the time stored with the cached values is the
    // warped one.
    time = WarpTime(time, candidate);

    // Only the base layer's candidate values are cached.
    const int count = candidate && mLayerId == 0 ? GetValueCount() : kCacheSize + 1;
    // Plain evaluations and layers other than the base got a count of 5 above, so they neither
    // read nor overwrite the cache. A base node with more than four values is left out in the same
    // way.
    const bool isCached = count <= kCacheSize;
    // With kCacheAtAnyTime the stored values are taken whatever their time, as long as the node
    // has a candidate.
    if (isCached && IsCandidate() && (mCandidateTotalTime == time || (mFlags & kCacheAtAnyTime))) {
        return std::copy_n(mCandidateTotalValue, count, values);
    }

    double* end = values;
    if (mCurve) *end++ = candidate ? mCurve->CandidateEvaluate(time, last) : mCurve->Evaluate(time, last);
    if (mLayerType == KFCL_QUAT && mLayerId == 0) {
        FbxQuaternion q;
        for (int i = 0; i < std::min(GetCount(), 4); ++i) {
            // A child may give more values than one, so it gets a buffer of its own and its first
            // value becomes the component. A child that writes nothing leaves the component
            // unchanged.
            Values channel(Get(i)->GetValueCount());
            if (Get(i)->GeneralEvaluate(channel.Get(), time, last, candidate) != channel.Get())
                q[i] = *channel.Get();
        }
        // Done before the conversion to angles, because a KFCL_QUAT layer with a nonzero id hands
        // over four components, and CombineLayer multiplies them as quaternions.
        if (mLayer && !mCurve) CombineLayer(q, 4, time, candidate);
        FbxAMatrix rotation;
        rotation.SetQ(q);
        end = WriteAngles(end, rotation.GetR());
    } else {
        end = mLayerType == KFCL_EULER_XYZ ? RotationNodeEvaluate(end, time, last, candidate)
                                           : EvaluateChildren(end, time, last, candidate);
        // A node with a curve of its own combines that value alone.
        if (mLayer) CombineLayer(values, mCurve ? 1 : static_cast<int>(end - values), time, candidate);
    }
    // Stored after the layers are folded in, so that a later hit returns the combined result.
    if (isCached) {
        mCandidateTotalMethod = kCandidateTotal;
        mCandidateTotalTime = time;
        std::copy(values, end, mCandidateTotalValue);
    }
    return end;
}

// Folds the next layer into this node's values. That layer has already folded in the ones after
// it, so the chain is worked from its far end, each step by the type of the node before the link,
// not of the layer itself. A KFCL_MULT base of 2, then a KFCL_ADD layer of 3, then a layer of 4,
// give 2 * (3 + 4) = 14.
void KFCurveNode::CombineLayer(double* own, int ownCount, FbxTime time, bool candidate) {
    Values buffer(mLayer->GetValueCount());
    const double* layer = buffer.Get();
    const double* end = mLayer->GeneralEvaluate(buffer.Get(), time, nullptr, candidate);
    // Only values that both sides have are combined; further ones of the node's own stay as they
    // are.
    const int count = std::min(ownCount, static_cast<int>(end - layer));
    switch (mLayerType) {
        case KFCL_NONE:
        case KFCL_ADD:
            std::transform(layer, layer + count, own, own, std::plus<>());
            break;
        case KFCL_MULT:
            std::transform(layer, layer + count, own, own, std::multiplies<>());
            break;
        // Euler angles can't be added to chain two rotations, so both triples become matrices in
        // this node's rotation order, are multiplied with the node's own on the left, and turned
        // back. With fewer than three common values the node's own stay.
        case KFCL_EULER_XYZ: {
            if (count < 3) break;
            const FbxRotationOrder order(mRotationOrder);
            FbxAMatrix first, second;
            order.V2M(first, FbxVector4(own[0], own[1], own[2]));
            order.V2M(second, FbxVector4(layer[0], layer[1], layer[2]));
            FbxVector4 angles;
            order.M2V(angles, first * second);
            WriteAngles(own, angles);
            break;
        }
        // Needs four components on both sides; the node's own quaternion is again the left factor.
        case KFCL_QUAT: {
            if (count < 4) break;
            const FbxQuaternion product = FbxQuaternion(own[0], own[1], own[2], own[3])
                                              .Product(FbxQuaternion(layer[0], layer[1], layer[2], layer[3]));
            std::copy_n(static_cast<const double*>(product), 4, own);
            break;
        }
    }
}

// Evaluates a single layer by itself: nothing is combined with other layers and no time warp
// applies. When there is no such layer nothing is written, and the unchanged pointer tells the
// caller so.
double* KFCurveNode::EvaluateLayer(double* values, FbxTime time, int layerId, int* last, bool candidate) {
    int hint = 0;
    if (!last) last = &hint;
    KFCurveNode* node = LayerFor(layerId);
    if (!node) return values;
    if (KFCurve* curve = node->mCurve) {
        *values++ = candidate ? curve->CandidateEvaluate(time, last) : curve->Evaluate(time, last);
    }
    if (node->mLayerType == KFCL_EULER_XYZ) return node->RotationNodeEvaluate(values, time, last, candidate);
    for (int i = 0; i < node->GetCount(); ++i) {
        // Passes on the id of the layer that was found, not the one asked for. A node that isn't
        // multi-layered answers id 2 with its layer 0, and its children must then give their layer
        // 0 as well.
        values = node->Get(i)->EvaluateLayer(values, time, node->mLayerId, last, candidate);
    }
    return values;
}

// --- Rotations ---

// The stretch between two keys of the X channel, with the key before and the key after. Where one of these is
// missing, the stretch repeats itself.
struct KFCurveNode::Interval {
    KFCurve* mChannels[3] = {};
    double mPositions[3] = {};  // fractional key indices of the time
    // Indices into the X channel's keys; the other channels may be keyed elsewhere.
    int mKey = 0;
    int mNextKey = 0;
    bool mHasBefore = false;
    bool mHasAfter = false;
    FbxTime mTimes[4];

    // False for a node without the three curves.
    bool Find(const KFCurveNode& node, FbxTime time, int* last) {
        for (int i = 0; i < 3; ++i) {
            const KFCurveNode* child = node.Get(i);
            if (!child || !child->mCurve) return false;
            mChannels[i] = child->mCurve;
            mPositions[i] = child->mCurve->KeyFindAll(time, last);
        }
        // X alone sets the stretch. A position of 2.25 gives the keys 2 and 3; a time right on key
        // 2 gives 2 for both.
        const KFCurve& x = *mChannels[0];
        const int count = x.KeyGetCount();
        mKey = static_cast<int>(std::floor(mPositions[0]));
        mNextKey = static_cast<int>(std::ceil(mPositions[0]));
        // A position before the first key or after the last one has no stretch, and the caller
        // must do without.
        if (mKey < 0 || mNextKey >= count) return false;
        mHasBefore = mKey > 0;
        mHasAfter = mNextKey + 1 < count;
        mTimes[1] = x.KeyGetTime(mKey);
        mTimes[2] = x.KeyGetTime(mNextKey);
        const FbxTime span = mTimes[2] - mTimes[1];
        // A missing neighbour gets a time one span away: with keys at 10 s and 12 s and none
        // before, mTimes[0] is 8 s. Right on a key the span is zero, so a missing neighbour falls
        // on the key's own time.
        mTimes[0] = mHasBefore ? x.KeyGetTime(mKey - 1) : mTimes[1] - span;
        mTimes[3] = mHasAfter ? x.KeyGetTime(mNextKey + 1) : mTimes[2] + span;
        return true;
    }
    // How far the time is into the stretch, by X's key index: 0.25 for a position of 2.25.
    double Fraction() const { return mPositions[0] - mKey; }
    // The first key of the stretch decides how the stretch is interpolated.
    const KPriFCurveKeyAttr& Attr() const { return *mChannels[0]->KeyGetAttr(mKey); }
    // The key of a channel at one of the two ends, when it has one at exactly that time, else -1.
    int KeyAt(int channel, bool atNext) const {
        // The channel's own position is rounded towards the wanted end, and that key counts only
        // if its time equals X's. With X keyed at 1 s and 2 s, Y at 1 s and 3 s, and a time of 1.5
        // s, Y has key 0 at the start and none at the end.
        const KFCurve& curve = *mChannels[channel];
        const double position = atNext ? std::ceil(mPositions[channel]) : std::floor(mPositions[channel]);
        if (!(position >= 0.0 && position < curve.KeyGetCount())) return -1;
        const int key = static_cast<int>(position);
        return curve.KeyGetTime(key) == mTimes[atNext ? 2 : 1] ? key : -1;
    }
};

// Interpolates the three channels as one rotation when the mode and the keys allow it, and
// otherwise evaluates them separately through EvaluateChildren.
double* KFCurveNode::RotationNodeEvaluate(double* values, FbxTime time, int* last, bool candidate, bool) {
    int hint = 0;
    if (!last) last = &hint;
    Interval interval;
    // On a key there is nothing to interpolate, and the curves give the keyed angles as they are.
    // A trip through a matrix could not tell 370 degrees from 10.
    if (mQuaternionMode == eQuatInterpOff || !interval.Find(*this, time, last) ||
        interval.mKey == interval.mNextKey) {
        return EvaluateChildren(values, time, last, candidate);
    }
    switch (mQuaternionMode) {
        case eQuatInterpClassic:
            // Constant stretches are left to the separate curves in this mode.
            if (interval.Attr().IsLinear() || interval.Attr().IsCubic()) {
                QuatEvaluateClassic(values, interval);
                break;
            }
            return EvaluateChildren(values, time, last, candidate);
        // Go by the calls here, as mode and function names don't pair up: this mode is the direct
        // arc between two keys, while eQuatInterpSlerp and eQuatInterpSquad take the neighbouring
        // keys into account through QuatEvaluateCubic.
        case eQuatInterpAuto:
            QuatEvaluateSlerp(values, interval);
            break;
        case eQuatInterpSlerp:
            QuatEvaluateCubic(values, interval);
            break;
        case eQuatInterpSquad:
            QuatEvaluateTangentDependent(values, interval);
            break;
        default:
            return EvaluateChildren(values, time, last, candidate);
    }
    // The children weren't evaluated themselves. On the base layer their angles are therefore put
    // into their candidate caches, under the same time, where their own GeneralEvaluate looks for
    // them.
    for (int i = 0; candidate && i < 3; ++i) {
        KFCurveNode* child = Get(i);
        child->mCurve->CandidateClear();
        if (mLayerId != 0) continue;
        child->mCandidateTotalMethod = kCandidateTotal;
        child->mCandidateTotalTime = time;
        child->mCandidateTotalValue[0] = values[i];
    }
    return values + 3;
}

// Evaluates the channels at the interval's four times and expresses the orientations relative to
// the one at the start of the stretch, which is kept as mReference. So mRotations[1] is the
// identity, but for rounding, and WriteRotation has to put the reference back.
void KFCurveNode::Make4Quaternions(const Interval& interval, bool replaceMissing,
                                   Orientations& result) const {
    const FbxRotationOrder order(mRotationOrder);
    FbxAMatrix matrices[4];
    for (int i = 0; i < 4; ++i) {
        int hint = interval.mKey - 1 + i;
        FbxVector4 angles;
        for (int channel = 0; channel < 3; ++channel) {
            // For a missing neighbour this time lies outside X's keys, so the orientation is what
            // the curves give there, unless replaceMissing puts another in its place below.
            angles[channel] = interval.mChannels[channel]->Evaluate(interval.mTimes[i], &hint);
        }
        order.V2M(matrices[i], angles);
    }
    result.mReference = matrices[1];
    const FbxAMatrix inverse = result.mReference.Inverse();
    for (FbxAMatrix& matrix : matrices) {
        matrix = inverse * matrix;
    }
    // Has to follow the change to relative matrices, because only then is matrices[2] the step
    // across the stretch. The same step is repeated outwards: a turn of 30 degrees gives -30, 0,
    // 30 and 60.
    if (replaceMissing && !interval.mHasBefore) matrices[0] = matrices[2].Inverse();
    if (replaceMissing && !interval.mHasAfter) matrices[3] = matrices[2] * matrices[2];
    FbxQuaternion(&q)[4] = result.mRotations;
    for (int i = 0; i < 4; ++i) {
        q[i] = matrices[i].GetQ();
    }
    // The sign of a quaternion taken from a matrix is arbitrary, and the linear mixing and the
    // slopes of the classic mode depend on it.
    AlignAll(q);
}

void KFCurveNode::QuatEvaluateSlerp(double* values, const Interval& interval) const {
    Orientations o;
    Make4Quaternions(interval, false, o);
    WriteRotation(values, o.mReference, Slerp(o.mRotations[1], o.mRotations[2], interval.Fraction()),
                  mRotationOrder);
}

void KFCurveNode::QuatEvaluateCubic(double* values, const Interval& interval) const {
    Orientations o;
    Make4Quaternions(interval, false, o);
    const auto& q = o.mRotations;
    // The inner points come from the key at each end and its two neighbours. The stretch on the
    // other side of a key uses the same three orientations there, so the two control points lie on
    // one arc through the key and the direction of turning doesn't jump. No aligning is needed, as
    // Slerp picks the sign itself.
    const FbxQuaternion points[4] = {q[1], BezierPt(q[0], q[1], q[2], true),
                                     BezierPt(q[1], q[2], q[3], false), q[2]};
    WriteRotation(values, o.mReference, Bezier(points, interval.Fraction(), Slerp), mRotationOrder);
}

void KFCurveNode::QuatEvaluateTangentDependent(double* values, const Interval& interval) const {
    if (!interval.Attr().IsConstant()) {
        QuatEvaluateCubic(values, interval);
        return;
    }
    Orientations o;
    Make4Quaternions(interval, false, o);
    // A constant stretch holds one orientation throughout: that of its first key or, with this
    // flag, already that of the next.
    const bool takesNext = (interval.Attr().mFlags & kKeyConstantNext) != 0;
    WriteRotation(values, o.mReference, o.mRotations[takesNext ? 2 : 1], mRotationOrder);
}

void KFCurveNode::QuatEvaluateClassic(double* values, const Interval& interval) const {
    Orientations o;
    // This mode extends the motion beyond the first and last key by repeating the step, instead of
    // asking the curves.
    Make4Quaternions(interval, true, o);
    const double u = interval.Fraction();
    FbxQuaternion q;
    // The caller lets just linear and cubic stretches through, so the other branch is the cubic
    // one.
    if (interval.Attr().IsLinear()) {
        q = Lerp(o.mRotations[1], o.mRotations[2], u);
    } else {
        FbxQuaternion points[4];
        ClassicPoints(interval, o, points);
        q = Bezier(points, u, Lerp);
    }
    WriteRotation(values, o.mReference, q, mRotationOrder);
}

// One end of a cubic stretch: where it leaves its first key, or arrives at the next one. The tangent there is
// of the kind that the X channel's key has.
class KFCurveNode::ClassicEnd {
public:
    // The slopes are computed in the initialiser list and read mInterval and mOrientations, so
    // those two have to stay declared before them. Leaving uses the steps 0 to 1 and 1 to 2,
    // arriving those from 1 to 2 and 2 to 3.
    ClassicEnd(const Interval& interval, const Orientations& o, bool arriving)
        : mInterval(interval),
          mOrientations(o),
          mArriving(arriving),
          mKey(arriving ? interval.mNextKey : interval.mKey),
          mBefore(SlopeAfter(arriving ? 1 : 0)),
          mAfter(SlopeAfter(arriving ? 2 : 1)) {
        // Negative when arriving, so that adding tangent * mReach leads into the stretch from
        // either end. A stretch of 3 s gives 1 and -1.
        const double third = Span().GetSecondDouble() / 3.0;
        mReach = arriving ? -third : third;
    }

    // The Bezier point a third of the way along the tangent.
    FbxQuaternion ControlPoint() const {
        const KPriFCurveKeyAttr& attr = *mInterval.mChannels[0]->KeyGetAttr(mKey);
        const FbxQuaternion& own = mOrientations.mRotations[mArriving ? 2 : 1];
        // The 0.5 makes a mean of the two weighed slopes. A tension of 1 makes the factor zero and
        // puts the control point on the key itself.
        if (attr.Tangent() == kKeyTCB)
            return own + SumOfTCB(attr) * (0.5 * (1.0 - attr.GetFloat(eKFCurveTCBTension)) * mReach);
        if (attr.mFlags & kKeyAuto) return own + AutoTangent() * mReach;
        return UserPoint();
    }

private:
    FbxTime Span() const { return mInterval.mTimes[2] - mInterval.mTimes[1]; }
    FbxQuaternion SlopeAfter(int i) const {
        const FbxTime span = mInterval.mTimes[i + 1] - mInterval.mTimes[i];
        const FbxQuaternion step = mOrientations.mRotations[i + 1] - mOrientations.mRotations[i];
        // The change per second. A span below the smallest time unit would divide by zero, so the
        // bare step is returned.
        return span >= FbxTime(1) ? step / span.GetSecondDouble() : step;
    }

    // The slopes on both sides, weighed by continuity and bias.
    FbxQuaternion SumOfTCB(const KPriFCurveKeyAttr& attr) const {
        // Continuity acts in opposite directions on the two sides of a key, hence the change of
        // sign when arriving.
        const double continuity = attr.GetFloat(eKFCurveTCBContinuity) * (mArriving ? -1.0 : 1.0);
        const double bias = attr.GetFloat(eKFCurveTCBBias);
        // With continuity and bias at 0 both weights are 1, and ControlPoint's half makes the
        // plain mean. A bias of 1 gives 2 and 0, which leaves just the earlier slope.
        const FbxQuaternion earlier = mBefore * ((1.0 + bias) * (1.0 + continuity));
        const FbxQuaternion later = mAfter * ((1.0 - bias) * (1.0 - continuity));
        const auto& t = mInterval.mTimes;
        // When the outer neighbour is at the same time as the key, its slope means nothing. The
        // slope within the stretch is then doubled to stand for both, which ControlPoint's half
        // undoes.
        const bool isOpen = mArriving ? t[3] - t[2] < FbxTime(1) : t[1] - t[0] < FbxTime(1);
        if (!isOpen) return earlier + later;
        return mArriving ? earlier * 2.0 : later * 2.0;
    }

    // Treats each quaternion component like a curve with a slope on either side of the key. The
    // first three take the auto values of the X, Y and Z channels and the fourth their mean, so
    // 0.3, 0 and 0.6 give it 0.3.
    FbxQuaternion AutoTangent() const {
        const double x = AutoValue(*mInterval.mChannels[0], mKey);
        const double y = OtherAutoValue(1, x), z = OtherAutoValue(2, x);
        double autos[4] = {x, y, z, (x + y + z) / 3.0};
        const auto convert =
            mArriving ? KFCURVE_ComputeLeftBezierFromAuto : KFCURVE_ComputeRightBezierFromAuto;
        FbxQuaternion tangent, before = mBefore, after = mAfter;
        for (int i = 0; i < 4; ++i)
            convert(tangent[i], autos[i], before[i], after[i]);
        return tangent;
    }
    double AutoValue(const KFCurve& curve, int key) const {
        return mArriving ? curve.KeyGetLeftAuto(key, true) : curve.KeyGetRightAuto(key, true);
    }
    // That of another channel's key at the same time, if it has one between others.
    double OtherAutoValue(int channel, double x) const {
        const KFCurve& curve = *mInterval.mChannels[channel];
        const int key = mInterval.KeyAt(channel, mArriving);
        if (mArriving) return key >= 0 && key < curve.KeyGetCount() - 1 ? AutoValue(curve, key) : x;
        return key > 0 ? AutoValue(curve, key) : 0.0;
    }

    // The orientation that the handles of the three channels' keys make; a channel without a key there has
    // its value.
    FbxQuaternion UserPoint() const {
        // A handle stands for the value a third of the stretch away from its key, so a channel
        // without a key there is evaluated at that same time.
        const FbxTime third = Span() / 3;
        FbxVector4 angles;
        for (int i = 0; i < 3; ++i) {
            const KFCurve& curve = *mInterval.mChannels[i];
            const int key = i == 0 ? mKey : mInterval.KeyAt(i, mArriving);
            if (key < 0)
                angles[i] =
                    curve.Evaluate(mArriving ? mInterval.mTimes[2] - third : mInterval.mTimes[1] + third);
            else
                angles[i] =
                    mArriving ? curve.KeyGetLeftBezierTangeant(key) : curve.KeyGetRightBezierTangeant(key);
        }
        return (mOrientations.mReference.Inverse() * FbxAMatrix::FromAngles(angles)).GetQ();
    }

    // Borrowed from the caller, so an object must not outlive the interval and orientations it was
    // made from.
    const Interval& mInterval;
    const Orientations& mOrientations;
    const bool mArriving;
    const int mKey;
    const FbxQuaternion mBefore, mAfter;  // the slopes to the neighbours
    double mReach;                        // in seconds
};

// The outer points are the orientations at the keys, the inner ones come from the tangents there.
void KFCurveNode::ClassicPoints(const Interval& interval, const Orientations& o, FbxQuaternion (&points)[4]) {
    points[0] = o.mRotations[1];
    points[1] = ClassicEnd(interval, o, false).ControlPoint();
    points[2] = ClassicEnd(interval, o, true).ControlPoint();
    points[3] = o.mRotations[2];
    // A control point may come out on the other side, and Lerp doesn't correct that. The last
    // point can change its sign with it, which leaves its rotation the same.
    AlignAll(points);
}

// Gives the stretch around a time as four Bezier points, by the classic scheme in whatever mode
// but eQuatInterpOff. Without a stretch, or with an interpolation that isn't linear, cubic or
// constant, the four arguments are left untouched, so callers should set them first.
void KFCurveNode::GetQuaternionInterpolationBezierPoints(FbxTime time, FbxQuaternion& p0, FbxQuaternion& p1,
                                                         FbxQuaternion& p2, FbxQuaternion& p3) {
    Interval interval;
    if (mQuaternionMode == eQuatInterpOff || !interval.Find(*this, time, nullptr)) return;
    Orientations o;
    Make4Quaternions(interval, true, o);
    const FbxQuaternion& from = o.mRotations[1];
    const FbxQuaternion& to = o.mRotations[2];
    FbxQuaternion points[4] = {from, to, from, to};
    if (interval.Attr().IsLinear()) {
        // Inner points at one and two thirds of a straight line make the cubic trace that same
        // line at even pace.
        points[1] = Lerp(from, to, 1.0 / 3.0);
        points[2] = Lerp(from, to, 2.0 / 3.0);
    } else if (interval.Attr().IsCubic()) {
        ClassicPoints(interval, o, points);
    } else if (!interval.Attr().IsConstant()) {
        return;
    }
    AlignAll(points);
    // The points are relative to the start of the stretch; multiplying by the reference on the
    // left takes them back to the node's own space.
    const FbxQuaternion reference = o.mReference.GetQ();
    p0 = reference.Product(points[0]);
    p1 = reference.Product(points[1]);
    p2 = reference.Product(points[2]);
    p3 = reference.Product(points[3]);
}

}  // namespace fbxsdk
