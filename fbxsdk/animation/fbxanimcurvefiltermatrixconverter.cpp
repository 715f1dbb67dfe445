/*
 * Turns nine curves of translation, rotation and scaling that apply under one set of matrices and
 * one rotation order into curves for another set and order. Convert does it for one moment: it
 * multiplies the source's matrices to a total, from which ExtractTransforms reads the three parts
 * against the destination's. DoConvert samples the curves at a fixed period into copies, since
 * each sample needs all nine sources unchanged, and then copies the results back. For curve nodes,
 * channel values, unrolling, the reducing of constant keys and the repetition outside the keys
 * follow, in this order.
 */
#include "fbxsdk/animation/fbxanimcurvefiltermatrixconverter.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstdint>
#include <span>
#include <utility>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvefilterconstantkeyreducer.h"
#include "fbxsdk/animation/fbxanimcurvefilterresample.h"
#include "fbxsdk/animation/fbxanimcurvefilterunroll.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/curves/kfcurvenode.h"

namespace fbxsdk {

using Def = FbxAnimCurveDef;

namespace {

// More keys than this, over all nine curves, would take gigabytes.
constexpr double kMostKeys = 1 << 27;
// Smaller scalings leave nothing to read a rotation from.
constexpr double kSmallestScaling = 1e-6;

FbxAMatrix TranslationMatrix(const FbxVector4& translation) {
    FbxAMatrix matrix;
    matrix.SetTOnly(translation);
    return matrix;
}

FbxAMatrix ScalingMatrix(const FbxVector4& scaling) {
    FbxAMatrix matrix;
    matrix.MultSM(scaling);
    return matrix;
}

FbxAMatrix LinearPart(FbxAMatrix matrix) {
    matrix.SetTOnly(FbxVector4());
    return matrix;
}

FbxVector4 Limited(const FbxLimits& limits, const FbxVector4& value) {
    return limits.GetActive() ? FbxVector4(limits.Apply(value.GetXYZ())) : value;
}

// What a curve's key at a time looks like: like the key before it, but with a tangent that a sample can have.
struct KeyKind {
    // These defaults stay for a curve without keys and for a time before its first key.
    Def::EInterpolationType mInterpolation = Def::eInterpolationCubic;
    Def::ETangentMode mTangent = Def::eTangentAuto;

    // Resample writes slopes of its own for these kinds alone; the others leave the slope to the
    // curve.
    bool HasSlope() const { return (mTangent & (Def::eTangentUser | Def::eTangentBreak)) != 0; }
};

KeyKind FillInterpAndTangeant(const FbxAnimCurve& curve, FbxTime time, int* last) {
    KeyKind kind;
    // A time between keys 3 and 4 gives a fraction such as 3.5, and the cast makes it 3, the key
    // whose kind rules that stretch.
    const int key = static_cast<int>(curve.KeyFind(time, last));
    if (key < 0 || curve.KeyGetCount() == 0) return kind;
    kind.mInterpolation = curve.KeyGetInterpolation(key);
    switch (const int tangent = curve.KeyGetTangentMode(key)) {
        case Def::eTangentAuto:
        case Def::eTangentTCB:
        case Def::eTangentUser:
        case Def::eTangentAuto | Def::eTangentBreak:
        case Def::eTangentUser | Def::eTangentBreak:
            kind.mTangent = static_cast<Def::ETangentMode>(tangent);
            break;
        default:
            // Any other combination of flags becomes a plain auto tangent on a cubic key, and no
            // tangent at all on a constant or linear one, so that HasSlope is false there.
            kind.mTangent = kind.mInterpolation == Def::eInterpolationCubic
                                ? Def::eTangentAuto
                                : static_cast<Def::ETangentMode>(0);
    }
    return kind;
}

// The largest value that the curve's keys have, whatever its sign.
double GetSize(const FbxAnimCurve& curve) {
    double size = 0.0;
    for (int key = 0; key < curve.KeyGetCount(); ++key)
        size = std::max(size, std::abs(double(curve.KeyGetValue(key))));
    return size;
}

// Takes the nine curves in their order. Where a slow movement ends is within the tolerance of what comes
// before, too: the ends stay. What doesn't move at all needs no keys.
void ReduceConstantKeys(std::span<FbxAnimCurve*> curves) {
    FbxAnimCurveFilterConstantKeyReducer reducer;
    reducer.SetKeepFirstAndLastKeys(true);
    // Read once, before the loop overwrites it. Read again for each curve, the factors would pile
    // up: 0.01 for the first translation curve, 0.0001 for the second.
    const double tolerance = reducer.GetValueTolerance();
    for (std::size_t i = 0; i < curves.size(); ++i) {
        // In a scene in metres a hundredth is a centimetre, and may be a node's whole scaling.
        const double part = i < 3 ? 0.01 : i < 6 ? 1.0 : std::min(GetSize(*curves[i]), 1.0);
        // Scaling curves get a share by their largest key, but no more than the whole: with 0.02
        // as largest value it is 0.02 of the tolerance, with 5 all of it.
        reducer.SetValueTolerance(tolerance * part);
        reducer.Apply(*curves[i]);
    }
    // The second pass is for curves of which just the two ends are left. Without a tolerance, a
    // slow drift between these ends still counts as movement.
    reducer.SetKeepFirstAndLastKeys(false);
    reducer.SetValueTolerance(0.0);
    for (FbxAnimCurve* curve : curves) {
        if (curve->KeyGetCount() == 2) reducer.Apply(*curve);
    }
}

// How a curve goes on before and behind its keys, and for how many lengths of them.
using Outside = std::array<std::pair<FbxAnimCurve::EExtrapolationType, std::uint32_t>, 2>;

Outside OutsideOf(const FbxAnimCurve& curve) {
    Outside outside{{{curve.GetPreExtrapolation(), curve.GetPreExtrapolationCount()},
                     {curve.GetPostExtrapolation(), curve.GetPostExtrapolationCount()}}};
    // Either of the two conditions means that nothing repeats, so both become the same pair.
    // Otherwise a count left over on a constant side would make TakeRepetition see a difference
    // between curves that behave alike.
    for (auto& [type, count] : outside) {
        if (type == FbxAnimCurve::eConstant || count == 0) {
            type = FbxAnimCurve::eConstant;
            count = 0;
        }
    }
    return outside;
}

// Curves that got their keys from the animated ones repeat them as these do, if these all do alike. What adds
// up or keeps its slope there would lead them away without end.
void TakeRepetition(std::span<FbxAnimCurve*> curves, const std::vector<const FbxAnimCurve*>& animated) {
    if (animated.empty()) return;
    Outside outside = OutsideOf(*animated[0]);
    for (const FbxAnimCurve* curve : animated) {
        if (OutsideOf(*curve) != outside) return;
    }
    for (auto& [type, count] : outside) {
        // Leaves the curves untouched on both sides, even if one side alone keeps its slope. That
        // is why the types are settled here, before the loop that writes.
        if (type == FbxAnimCurve::eKeepSlope) return;
        if (type == FbxAnimCurve::eRelative) type = FbxAnimCurve::eRepetition;
    }
    for (FbxAnimCurve* curve : curves) {
        // A single key has no length to repeat, and the curves that were animated before already
        // have their own extrapolation.
        if (curve->KeyGetCount() < 2 || std::find(animated.begin(), animated.end(), curve) != animated.end())
            continue;
        curve->SetPreExtrapolation(outside[0].first);
        curve->SetPreExtrapolationCount(outside[0].second);
        curve->SetPostExtrapolation(outside[1].first);
        curve->SetPostExtrapolationCount(outside[1].second);
    }
}

// Ends the keyless curves of a channel's first place, which would hide the channel's own value.
void DestroyCurvesWithoutKeys(FbxAnimCurveNode& node) {
    for (int channel = 0, count = node.GetChannelsCount(); channel < count; ++channel) {
        FbxAnimCurve* curve = node.GetCurve(channel);
        if (!curve || curve->KeyGetCount() > 0) continue;
        node.DisconnectFromChannel(curve, channel);
        curve->Destroy();
    }
}

}  // namespace

// ---- The matrices

void FbxAnimCurveFilterMatrixConverter::Cell::Set(EMatrixIndex index, const FbxAMatrix& matrix) {
    mMatrices[index] = matrix;
    // The tolerance is zero, so even a tiny deviation from identity counts as used. The flag is
    // kept because ComputeTotalMatrix asks for it many times with each sample.
    mIsUsed[index] = !matrix.IsIdentity(0.0);
}

bool FbxAnimCurveFilterMatrixConverter::Cell::IsIdentity() const {
    return std::none_of(std::begin(mIsUsed), std::end(mIsUsed), [](bool isUsed) { return isUsed; });
}

// With one of these, turning or scaling also moves the node, so its translation depends on the
// other two parts.
bool FbxAnimCurveFilterMatrixConverter::Cell::HasOffsetOrPivot() const {
    return mIsUsed[eOffset] || mIsUsed[eRotationPivot] || mIsUsed[eScalingPivot];
}

// Both pointers must lead to eMatrixCount matrices.
bool FbxAnimCurveFilterMatrixConverter::MatricesEquivalence(const FbxAMatrix* a, const FbxAMatrix* b) {
    return std::equal(a, a + eMatrixCount, b);
}

// Multiplies from the outermost matrix inwards, so the factor that comes last acts first on a
// point. `total` is overwritten at the start and must not be the same object as one of the three
// matrices passed in.
void FbxAnimCurveFilterMatrixConverter::ComputeTotalMatrix(FbxAMatrix& total, const Cell& cell,
                                                           const FbxAMatrix& translation,
                                                           const FbxAMatrix& rotation,
                                                           const FbxAMatrix& scaling) {
    const auto apply = [&](EMatrixIndex index) {
        if (!cell.IsIdentity(index)) total *= cell.Get(index);
    };
    const auto applyInverse = [&](EMatrixIndex index) {
        if (!cell.IsIdentity(index)) total *= cell.Get(index).Inverse();
    };
    total = cell.Get(eOutermost);
    apply(eBeforeTranslation);
    total *= translation;
    apply(eAfterTranslation);
    // The offset is turned along with the node, but only the place where it ends up goes into the
    // total, not the turn itself. With an offset of (1, 0, 0) and a rotation of 90 degrees about Z
    // this adds a translation of (0, 1, 0).
    if (!cell.IsIdentity(eOffset)) {
        const FbxAMatrix& pre = cell.Get(cell.IsIdentity(ePreRotation) ? eOffsetPreRotation : ePreRotation);
        const FbxAMatrix& post =
            cell.Get(cell.IsIdentity(ePostRotation) ? eOffsetPostRotation : ePostRotation);
        total *= TranslationMatrix((pre * rotation * post * cell.Get(eOffset)).GetT());
    }
    apply(eRotationPivot);
    apply(ePreRotation);
    total *= rotation;
    apply(ePostRotation);
    // Undoing the pivot after the rotation keeps the pivot point in place. With a pivot of (1, 0,
    // 0) and a half turn about Z, the origin goes to (-1, 0, 0), then (1, 0, 0), then (2, 0, 0).
    applyInverse(eRotationPivot);
    apply(eScalingPivot);
    apply(eBeforeScaling);
    total *= scaling;
    apply(eAfterScaling);
    applyInverse(eScalingPivot);
    apply(eInnermost);
}

// Leaves the pre-rotation, rotation, post-rotation, the matrix before the scaling and the scaling
// itself. Pivots aren't taken out, so they must be translations without any turn or scaling.
FbxAMatrix FbxAnimCurveFilterMatrixConverter::TakeOutEnds(const FbxAMatrix& total, const Cell& cell) {
    if (cell.IsIdentity()) return LinearPart(total);
    const FbxAMatrix outer =
        LinearPart(cell.Get(eOutermost) * cell.Get(eBeforeTranslation) * cell.Get(eAfterTranslation));
    const FbxAMatrix inner = LinearPart(cell.Get(eAfterScaling) * cell.Get(eInnermost));
    return outer.Inverse() * LinearPart(total) * inner.Inverse();
}

// Reads scaling sizes and translation from `total`, but rotation and signs from `visible`, in
// which no axis has vanished. The caller passes the same object for both where nothing is scaled
// to nothing; the comparison of addresses below then saves a second pass.
void FbxAnimCurveFilterMatrixConverter::ExtractTransforms(Transform& parts, const FbxAMatrix& total,
                                                          const FbxAMatrix& visible, const FbxVector4& signs,
                                                          const Cell& cell) {
    auto& [translation, rotation, scaling] = parts.mParts;
    // Without its signs the scaling leaves the rotation alone.
    FbxAMatrix core = TakeOutEnds(visible, cell);
    core.MultSM(signs);
    rotation = core.GetR();
    // Serves only for the signs; the lengths are measured below. Multiplying by `signs` again
    // gives back the mirroring that was taken out before the rotation was read.
    const FbxVector4 sides = core.GetS() * signs;
    if (&total != &visible) core = TakeOutEnds(total, cell);
    for (int axis = 0; axis < 3; ++axis) {
        // With a source scaling of (0, 2, 3) and no other matrices, the X row of the total has
        // length 0, while its sign still comes from the visible matrix, where X was scaled by 1.
        scaling[axis] = std::copysign(core.GetRow(axis).Length(), sides[axis]);
    }
    if (cell.IsIdentity()) {
        translation = total.GetT();
        return;
    }
    // At this point the rotation still contains its neighbours: pre-rotation * rotation *
    // post-rotation * before-scaling. Their inverses are put on the sides where they stand, which
    // leaves the rotation between them.
    const FbxAMatrix turn = LinearPart(cell.Get(ePreRotation)).Inverse() * FbxAMatrix::FromAngles(rotation) *
                            LinearPart(cell.Get(ePostRotation) * cell.Get(eBeforeScaling)).Inverse();
    rotation = turn.GetR();
    // The translation is what the others leave open.
    FbxAMatrix rest;
    // Builds the total with the new rotation and scaling but no translation, so both must be final
    // by now. What it lacks in position is then turned back into the axes in which the translation
    // is applied.
    ComputeTotalMatrix(rest, cell, FbxAMatrix(), FbxAMatrix::FromAngles(rotation), ScalingMatrix(scaling));
    const FbxAMatrix before = LinearPart(cell.Get(eOutermost) * cell.Get(eBeforeTranslation));
    translation = before.Inverse().MultT(total.GetT() - rest.GetT());
}

FbxAnimCurveFilterMatrixConverter::Transform FbxAnimCurveFilterMatrixConverter::Convert(
    const Transform& source) const {
    const auto& [translation, rotation, scaling] = source.mParts;
    FbxAMatrix turn;
    mSourceOrder.V2M(turn, Limited(mRotationLimits, rotation));
    // Limits on the translation count only where its curves are going to be rewritten.
    const FbxAMatrix shift = TranslationMatrix(
        mOptions.mResampleTranslation ? Limited(mTranslationLimits, translation) : translation);
    const FbxVector4 size = Limited(mScalingLimits, scaling);
    // What is scaled to nothing still has its rotation.
    FbxVector4 visibleSize = size, signs(1.0, 1.0, 1.0);
    bool isVisible = true;
    for (int axis = 0; axis < 3; ++axis) {
        if (size[axis] < 0.0) signs[axis] = -1.0;
        if (std::abs(size[axis]) > kSmallestScaling) continue;
        // An axis of 0 is replaced by 1 and one of -1e-7 by -1, in the visible matrix alone. The
        // total keeps the real size.
        visibleSize[axis] = signs[axis];
        isVisible = false;
    }
    FbxAMatrix total, visible;
    ComputeTotalMatrix(total, mSource, shift, turn, ScalingMatrix(size));
    if (!isVisible) ComputeTotalMatrix(visible, mSource, shift, turn, ScalingMatrix(visibleSize));
    Transform result;
    ExtractTransforms(result, total, isVisible ? total : visible, signs, mDestination);
    // The extracted angles are in XYZ order; any other order is reached by way of the matrix.
    if (mDestinationOrder.GetOrder() != FbxEuler::eEulerXYZ) {
        FbxVector4& angles = result.mParts[1];
        mDestinationOrder.M2V(angles, FbxAMatrix::FromAngles(angles));
    }
    return result;
}

// Must run before Convert, which looks at the option to decide on the translation's limits. The
// option stays set after the call.
void FbxAnimCurveFilterMatrixConverter::ResampleTranslationIfMoved() {
    if (mSource.HasOffsetOrPivot() || mDestination.HasOffsetOrPivot()) mOptions.mResampleTranslation = true;
}

void FbxAnimCurveFilterMatrixConverter::ConvertValues(FbxVector4& translation, FbxVector4& rotation,
                                                      FbxVector4& scaling) {
    ResampleTranslationIfMoved();
    const Transform converted = Convert({{translation, rotation, scaling}});
    translation = converted.mParts[0];
    rotation = converted.mParts[1];
    scaling = converted.mParts[2];
}

// ---- Nine curves

// The curves as they are, with what their channels hold without keys.
struct FbxAnimCurveFilterMatrixConverter::Source {
    // Holds kChannels pointers, none of them null: three each for translation, rotation and
    // scaling. The curves belong to the caller.
    FbxAnimCurve* const* mCurves;
    Transform mValues;
    // The legacy image of the rotation, if it is interpolated by quaternions; else null.
    KFCurveNode* mQuaternions = nullptr;
    // Where the last search in each curve ended, from which the next one starts. Evaluate and
    // FillInterpAndTangeant share these places.
    int mLastKeys[kChannels] = {};

    bool HasKeys() const {
        const auto hasKeys = [](const FbxAnimCurve* curve) { return curve->KeyGetCount() > 0; };
        return std::any_of(mCurves, mCurves + kChannels, hasKeys);
    }
    Transform At(FbxTime time) {
        Transform sample = mValues;
        for (int i = 0; i < kChannels; ++i) {
            if (mCurves[i]->KeyGetCount() > 0) sample[i] = mCurves[i]->Evaluate(time, &mLastKeys[i]);
        }
        // Replaces all three angles at once, so it has to come after the curves were evaluated one
        // by one.
        if (mQuaternions) mQuaternions->GeneralEvaluate(&sample.mParts[1][0], time);
        return sample;
    }
};

FbxAnimCurveFilterMatrixConverter::Sampling FbxAnimCurveFilterMatrixConverter::FindTimeInterval(
    const Source& source) const {
    // Starts as an empty interval, which the first curve with keys replaces. Cutting it to the
    // filter's range can make it empty again; DoConvert checks for that.
    Sampling sampling{kFbxTimeInfinite, kFbxTimeMinusInfinite};
    for (int i = 0; i < kChannels; ++i) {
        const int keys = source.mCurves[i]->KeyGetCount();
        if (keys == 0) continue;
        sampling.mStart = std::min(sampling.mStart, source.mCurves[i]->KeyGetTime(0));
        sampling.mStop = std::max(sampling.mStop, source.mCurves[i]->KeyGetTime(keys - 1));
    }
    sampling.mStart = std::max(sampling.mStart, mStart);
    sampling.mStop = std::min(sampling.mStop, mStop);
    if (mOptions.mOnFrameRateMultiple) {
        // Down, also for times before 0: else the first keys would be lost.
        const FbxTime rest(sampling.mStart.Get() % mPeriod.Get());
        // With a period of 10, a start of 23 has the rest 3 and becomes 20; a start of -23 has the
        // rest -3, which becomes 7, and moves to -30.
        sampling.mStart -= rest < FbxTime(0) ? rest + mPeriod : rest;
    }
    // A last step that is almost nothing belongs to the one before it.
    const auto periods = [this](FbxTime time) { return double(time.Get()) / double(mPeriod.Get()); };
    // A span of 3.02 periods gives 2.995, so 3 steps and 4 keys; one of 3.5 gives 4 steps and 5
    // keys. A span of zero still gets one key.
    const double steps = periods(sampling.mStop) - periods(sampling.mStart) - 0.025;
    sampling.mCount = std::max(std::ceil(steps), 0.0) + 1.0;
    return sampling;
}

bool FbxAnimCurveFilterMatrixConverter::DoConvert(FbxAnimCurve* const* curves, Transform& values,
                                                  KFCurveNode* quaternions, FbxStatus* status) {
    // FindTimeInterval divides by the period, so zero must not get that far.
    if (mPeriod < FbxTime(1)) return Fail(status, "Bad period");
    ResampleTranslationIfMoved();
    Source source{curves, values, quaternions};
    if (!source.HasKeys()) {
        values = Convert(values);
        return true;
    }
    const Sampling sampling = FindTimeInterval(source);
    if (sampling.mStop < sampling.mStart) return Fail(status, "Invalid time interval definition.");
    // The count is still a double here, since it may be too large for the int that Resample makes
    // of it. The limit allows nearly 15 million keys a curve.
    if (sampling.mCount * kChannels > kMostKeys) return Fail(status, "Bad time interval range");
    // Convert reads the sampled angles in the source's order, so the quaternions have to deliver
    // them in it.
    if (quaternions) quaternions->SetRotationOrder(static_cast<FbxEuler::EOrder>(mSourceOrder.GetOrder()));

    WorkingCurve copies[kChannels];
    for (int i = 0; i < kChannels; ++i) {
        static constexpr const char* kNames[3] = {"tmpDestT", "tmpDestR", "tmpDestS"};
        copies[i] = CopyOf(*curves[i], kNames[i / 3], false);
        if (!copies[i]) return false;
    }
    values = Resample(source, sampling, copies);
    for (int i = 0; i < kChannels; ++i) {
        // All samples are taken by now, so the sources may be overwritten. Translation curves keep
        // their own keys unless resampling them was asked for or became necessary.
        if (i >= 3 || mOptions.mResampleTranslation) curves[i]->CopyFrom(*copies[i]);
    }
    return true;
}

FbxAnimCurveFilterMatrixConverter::Transform FbxAnimCurveFilterMatrixConverter::Resample(
    Source& source, const Sampling& sampling, const WorkingCurve* copies) const {
    const int count = static_cast<int>(sampling.mCount);
    // Each copy gets the same number of keys at the same times, even where its source has no keys.
    for (int i = 0; i < kChannels; ++i) {
        copies[i]->ResizeKeyBuffer(count);
        copies[i]->KeyModifyBegin();
    }
    Transform first, previous;
    FbxTime previousTime;
    bool hasSlope[kChannels] = {};
    for (int key = 0; key < count; ++key) {
        const bool isLast = key == count - 1;
        // With a start of 0, a period of 10 and a stop of 34 the keys are at 0, 10, 20, 30 and 40;
        // with the option set the last one is at 34.
        const FbxTime time =
            isLast && mOptions.mLastKeyAtEndTime ? sampling.mStop : sampling.mStart + mPeriod * key;
        Transform current = Convert(source.At(time));
        const Transform written = current;
        // Slopes go the short way round, whatever turn the keys are on.
        if (key == 0) first = previous = current;
        // After 179 degrees, a written -179 becomes 181 here, so the slope comes from a step of 2
        // degrees and not of -358. The key itself keeps -179.
        mDestinationOrder.V2VRef(current.mParts[1], written.mParts[1], previous.mParts[1]);
        // Means nothing for the first key, which has no key before it; `hasSlope` is still false
        // for all channels then.
        const double seconds = (time - previousTime).GetSecondDouble();
        for (int i = 0; i < kChannels; ++i) {
            const KeyKind kind = FillInterpAndTangeant(*source.mCurves[i], time, &source.mLastKeys[i]);
            copies[i]->KeySet(key, time, static_cast<float>(written[i]), kind.mInterpolation, kind.mTangent);
            if (hasSlope[i]) {
                // The straight slope between two samples: from 10 to 16 in half a second it is 12.
                // It goes to both sides of the stretch, so the present key must have been set
                // already.
                const auto slope = static_cast<float>((current[i] - previous[i]) / seconds);
                copies[i]->KeySetRightDerivative(key - 1, slope);
                copies[i]->KeySetLeftDerivative(key, slope);
            }
            // Set after its use above, because the kind of the key that begins a stretch decides
            // whether the stretch gets a slope.
            hasSlope[i] = kind.HasSlope();
        }
        previous = current;
        previousTime = time;
    }
    for (int i = 0; i < kChannels; ++i) {
        copies[i]->KeyModifyEnd();
    }
    return first;
}

// `values` holds nine numbers in the order of the curves. They serve for curves without keys and
// come back converted, as of the first sample; on failure they stay as they were.
bool FbxAnimCurveFilterMatrixConverter::Apply(FbxAnimCurve** curves, double* values, FbxStatus* status) {
    if (status) status->Clear();
    Transform transform;
    for (int i = 0; i < kChannels; ++i) {
        transform[i] = values[i];
    }
    if (!DoConvert(curves, transform, nullptr, status)) return false;
    for (int i = 0; i < kChannels; ++i) {
        values[i] = transform[i];
    }
    return true;
}

bool FbxAnimCurveFilterMatrixConverter::Apply(FbxAnimCurve** curves, int count, FbxStatus* status) {
    if (status) status->Clear();
    if (count != kChannels) return Fail(status, "9 curves required");
    // Curves without keys count as no translation, no rotation and a scaling of 1. The converted
    // values are dropped.
    double values[kChannels] = {0, 0, 0, 0, 0, 0, 1, 1, 1};
    return Apply(curves, values, status);
}

// ---- Three curve nodes

bool FbxAnimCurveFilterMatrixConverter::NeedApply(FbxAnimCurveNode** nodes, FbxStatus* status) {
    if (status) status->Clear();
    // Asks only whether all three nodes are there. Whether the matrices differ is decided in
    // ConvertNodes.
    return nodes[0] && nodes[1] && nodes[2];
}

bool FbxAnimCurveFilterMatrixConverter::Apply(FbxAnimCurveNode** nodes, FbxStatus* status) {
    if (!NeedApply(nodes, status)) return false;
    // Runs on each way out of ConvertNodes, failures included, because that may already have
    // created empty curves.
    const FbxScopeGuard cleanUp([nodes] {
        for (int part = 0; part < 3; ++part) {
            DestroyCurvesWithoutKeys(*nodes[part]);
        }
    });
    return ConvertNodes(nodes, status);
}

bool FbxAnimCurveFilterMatrixConverter::ConvertNodes(FbxAnimCurveNode** nodes, FbxStatus* status) {
    FbxAnimCurve* curves[kChannels];
    std::vector<const FbxAnimCurve*> animated;
    Transform values;
    for (int i = 0; i < kChannels; ++i) {
        FbxAnimCurveNode& node = *nodes[i / 3];
        curves[i] = node.GetCurve(i % 3);
        if (!curves[i]) curves[i] = node.CreateCurve(node.GetName(), i % 3);
        if (!curves[i] || node.GetChannelsCount() != 3) return Fail(status, "Not enough curves provided");
        // Noted before the conversion, after which a curve that had no keys may have some.
        // TakeRepetition needs to tell the two apart.
        if (curves[i]->KeyGetCount() > 0) animated.push_back(curves[i]);
        values[i] = node.GetChannel(i % 3).Get<double>();
    }
    // With equal orders and matrices sampling would only add keys, so this counts as a failure
    // unless the conversion is forced.
    if (!mOptions.mForceApply && mSourceOrder.GetOrder() == mDestinationOrder.GetOrder() &&
        MatricesEquivalence(mSource.GetMatrices(), mDestination.GetMatrices())) {
        return Fail(status, "No key were changed by filter");
    }

    FbxAnimCurveNode& rotation = *nodes[1];
    KFCurveNode* quaternions =
        rotation.GetQuaternionInterpolation() != 0 ? rotation.GetKFCurveNode() : nullptr;
    const bool isConverted = DoConvert(curves, values, quaternions, status);
    // Comes before the check of the result, so that the legacy image is released after a failure,
    // too.
    rotation.ReleaseKFCurveNode();
    if (!isConverted) return false;
    for (int i = 0; i < kChannels; ++i) {
        nodes[i / 3]->GetChannel(i % 3).Set(values[i]);
    }
    // A curve that these leave as it is doesn't make the conversion fail.
    if (mOptions.mUnroll) {
        // The written angles can still jump, as from 179 to -179. Unrolling removes such jumps
        // before the resampling looks at the keys.
        FbxAnimCurveFilterUnroll unroll;
        unroll.SetForceAutoTangents(true);
        // By now the keys are in the destination's order, no longer in the source's.
        unroll.SetRotationOrder(static_cast<FbxEuler::EOrder>(mDestinationOrder.GetOrder()));
        unroll.Apply(rotation);
        FbxAnimCurveFilterResample resample;
        resample.SetIntelligentMode(true);
        resample.SetPeriodTime(mPeriod);
        resample.SetKeysOnFrame(mOptions.mOnFrameRateMultiple);
        resample.Apply(rotation);
    }
    if (mOptions.mReduceConstantKeys) ReduceConstantKeys(curves);
    // Only now: the ends of a curve that repeats aren't reduced.
    TakeRepetition(curves, animated);
    return true;
}

void FbxAnimCurveFilterMatrixConverter::Reset() {
    // The period outlives a reset. Matrices, orders, limits and options go back to their defaults,
    // including a translation resampling that was switched on by an earlier conversion.
    const FbxTime period = mPeriod;
    *this = FbxAnimCurveFilterMatrixConverter();
    mPeriod = period;
}

}  // namespace fbxsdk
