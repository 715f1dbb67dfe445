/*
 * Splits an animation stack into several by time range, and offers smaller operations that query,
 * share, release, compare and resample curves. A split goes down from stack to layer to curve node
 * to curve: SplitAnimationIntoMultipleStacks makes stacks and layers, CopyLayer puts curve nodes
 * on them, and CopyKeys fills the curves through CopyRange before KeepRotationAt corrects
 * rotations at the range ends. The new curve nodes drive the same scene properties as the old
 * ones, except where a property belongs to the layer itself. Resampling reads from a copy of the
 * source curve and leaves the work to KFCurveUtils.
 */
#include "fbxsdk/animation/fbxanimutilities.h"

#include <algorithm>
#include <cmath>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvecycles.h"
#include "fbxsdk/curves/kfcurvetangent.h"
#include "fbxsdk/curves/kfcurveutils.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/objects/fbxpropertywalk.h"

namespace fbxsdk {

namespace {

using Def = FbxAnimCurveDef;

// A connected curve without keys doesn't count.
bool HasKeys(const FbxAnimCurveNode& node, int channel) {
    const FbxAnimCurve* curve = node.GetChannel(channel).GetSrcObject<FbxAnimCurve>();
    return curve && curve->KeyGetCount() > 0;
}

// ---- Splitting

// Whether an auto key has a slope that doesn't follow when the curve is scaled.
bool Overshoots(const KFCurve& curve, int key) {
    // The steeper side decides, whatever its sign: -3 on the left and 1 on the right give 3.
    const float largest = std::max(std::abs(curve.KeyGetLeftAuto(key)), std::abs(curve.KeyGetRightAuto(key)));
    return curve.KeyGetAttr(key)->IsCubicAuto() && largest > kAutoOvershootAt;
}

// Also keys the ends of the range where the curve comes from or goes to a key outside it. Without
// `keepsSlopes` its tangents stay of their kind there.
void CopyRange(KFCurve& source, KFCurve& target, const FbxAnimUtilities::FbxAnimSplitDef& range,
               bool keepsSlopes) {
    // Sorting and the extra keys at the range ends happen on this copy, so the source curve keeps
    // its keys.
    KFCurve whole;
    whole.CopyFrom(source);
    whole.KeySort();
    const int count = whole.KeyGetCount();
    if (count == 0) return;
    // Nothing has to be cut when all keys lie within the range, ends included, so the curve is
    // taken over whole with its tangents as they are.
    if (range.mStart <= whole.KeyGetTime(0) && whole.KeyGetTime(count - 1) <= range.mStop) {
        target.CopyFrom(whole);
        return;
    }
    // Has to come before the ends are keyed: the tests below ask for the first and last key that
    // the curve has after this.
    KFCURVE_KeyCycles(whole, range.mStart, range.mStop);
    const auto keyAt = [&whole, keepsSlopes](FbxTime time) {
        if (!keepsSlopes) {
            whole.KeyInsert(time);
            return;
        }
        // KeyFind answers with a fractional index, so 2.4 means between keys 2 and 3 and is cut to
        // 2. The new key takes over the interpolation of that key, or of key 0 when the time lies
        // before it.
        const int before = std::max(static_cast<int>(whole.KeyFind(time)), 0);
        const auto interpolation = static_cast<int>(whole.KeyGetInterpolation(before));
        whole.CandidateSet(time, whole.Evaluate(time));
        whole.CandidateKey(nullptr, interpolation, kKeyUser, KFCurve::eContinuityInsert);
    };
    // With keys at 0, 10 and 20 and a range from 5 to 15, keys are added at 5 and 15, and the
    // target receives 5, 10 and 15. A curve that starts at 8 gets no key at 5, since nothing leads
    // into the range there.
    if (whole.KeyGetTime(0) < range.mStart) keyAt(range.mStart);
    if (whole.KeyGetTime(whole.KeyGetCount() - 1) > range.mStop) keyAt(range.mStop);
    const KFCurveModify modify(target);
    int first = 0;
    for (int key = 0; key < whole.KeyGetCount(); ++key) {
        const FbxTime time = whole.KeyGetTime(key);
        // Ends as the index in the uncut curve of the target's first key, so that key n of the
        // target is key first + n there. With 0, 5, 10, 15 and 20 and a start of 5 it is 1.
        if (time < range.mStart) first = key + 1;
        if (time >= range.mStart && time <= range.mStop) target.KeyAppend(time, &whole, key);
    }
    // A range that ends before it starts has none.
    if (target.KeyGetCount() == 0 || !keepsSlopes) return;
    // The ends may have taken their slopes from a key outside, or a cut have left them, or those beside them,
    // with slopes that suit these units alone.
    const int last = target.KeyGetCount() - 1;
    // Short curves name a key twice: two keys give 0, 1, 0, 1. That asks for the same slopes
    // again, since they are read from the uncut curve and not from the target.
    for (const int key : {0, std::min(1, last), std::max(last - 1, 0), last}) {
        if (Overshoots(target, key)) {
            // Both auto values are cleared before the slopes are set below, since a value this
            // large doesn't follow when the curve is scaled.
            target.KeySetLeftAuto(key, 0.0f);
            target.KeySetRightAuto(key, 0.0f);
        } else if (key > 0 && key < last) {
            // The keys beside the ends are touched just when they overshoot; the two ends always
            // go on to get their slopes set.
            continue;
        }
        // The uncut curve still has the neighbours outside the range, so its derivatives are the
        // slopes that the motion had at this key before the cut.
        target.KeyHoldSlopes(key, whole.KeyGetLeftDerivative(first + key),
                             whole.KeyGetRightDerivative(first + key));
    }
}

// Between two keys of X a rotation by quaternions has other angles than its curves. Where the range ends
// there, the new end key gets those, and the rotation at the key next to it stays.
void KeepRotationAt(const FbxTime& end, FbxAnimCurveNode& source, FbxAnimCurveNode& target) {
    // Concerns rotations played by quaternions alone; other nodes play exactly what their curves
    // say.
    if (source.GetQuaternionInterpolation() == eQuatInterpOff || source.GetChannelsCount() != 3) return;
    const FbxAnimCurve* x = target.GetCurve(0);
    const int last = x ? x->KeyGetCount() - 1 : -1;
    // Also leaves when the target's X curve is missing or empty, as last is -1 then. Otherwise the
    // range end must be the exact time of its first or last key.
    if (last < 0 || (x->KeyGetTime(0) != end && x->KeyGetTime(last) != end)) return;
    FbxVector4 played, copied;
    source.Evaluate(played, end);
    target.Evaluate(copied, end);
    if (played == copied) return;
    // The same orientation can be written with different angles. Those nearest to the copied ones
    // are taken, so that the new end value doesn't add a turn towards the next key.
    FbxRotationOrder(source.RotationOrderOfNode()).V2VRef(played, played, copied);
    // The neighbour on the inner side: the second key when the end is the first one, else the last
    // but one. With a single key it is the end itself, so the index stays in range.
    const FbxTime next = x->KeyGetTime(x->KeyGetTime(0) == end ? std::min(1, last) : last - 1);
    for (int channel = 0; channel < 3; ++channel) {
        FbxAnimCurve* curve = target.GetCurve(channel);
        // A channel that had no curve may still need another angle here, so it gets one.
        if (!curve) curve = target.CreateCurve(target.GetName(), channel);
        KFCurve& keyed = *curve->GetKFCurve();
        // The order matters: this pins the neighbour at its present value on each channel,
        // including those without a key there, before the end's value changes and would bend the
        // curve through it.
        keyed.KeyInsert(next);
        keyed.KeySetValue(keyed.KeyInsert(end), static_cast<float>(played[channel]));
    }
}

// False as soon as a curve can't be created; the channels filled by then stay filled.
bool CopyKeys(FbxAnimCurveNode& source, FbxAnimCurveNode& target,
              const FbxAnimUtilities::FbxAnimSplitDef& range) {
    // The classic mode reads other slopes from tangents; without two keys of X it turns by angles.
    const FbxAnimCurve* x = source.GetCurve(0);
    // Classic interpolation with five keys on X gives false, and cut ends get plainly inserted
    // keys. With one key on X, or in another mode, it gives true and the slopes are held.
    const bool keepsSlopes =
        source.GetQuaternionInterpolation() != eQuatInterpClassic || !x || x->KeyGetCount() < 2;
    for (int channel = 0, channels = source.GetChannelsCount(); channel < channels; ++channel) {
        for (int i = 0, curves = source.GetCurveCount(channel); i < curves; ++i) {
            FbxAnimCurve* to = target.CreateCurve(target.GetName(), channel);
            if (!to) return false;
            KFCurve& keyed = *to->GetKFCurve();
            CopyRange(*source.GetCurve(channel, i)->GetKFCurve(), keyed, range, keepsSlopes);
            // CopyRange wrote straight into the keyed curve, so the animation curve has to be
            // given the extrapolation that came along.
            to->TakeExtrapolation(keyed);
        }
    }
    // Both ends wait until all channels are filled, because the correction evaluates the target's
    // whole rotation.
    KeepRotationAt(range.mStart, source, target);
    KeepRotationAt(range.mStop, source, target);
    return true;
}

// Gives an ESplitStatus. A failure ends the copying at once, while a composite node is passed over
// and the rest still copied.
int CopyLayer(FbxAnimLayer& source, FbxAnimLayer& target, const FbxAnimUtilities::FbxAnimSplitDef& range) {
    int status = FbxAnimUtilities::eSplitDone;
    for (int i = 0, nodes = source.GetSrcObjectCount<FbxAnimCurveNode>(); i < nodes; ++i) {
        FbxAnimCurveNode* node = source.GetSrcObject<FbxAnimCurveNode>(i);
        if (node->IsComposite()) {
            status = FbxAnimUtilities::eSplitCompositeSkipped;
            continue;
        }
        // A node that drives several properties becomes a separate copy for each of them, so the
        // copies can be edited apart.
        for (int j = 0, properties = node->RootProperty.GetDstPropertyCount(); j < properties; ++j) {
            FbxProperty property = node->RootProperty.GetDstProperty(j);
            // The copy has a weight of its own.
            if (property.GetFbxObject() == &source)
                property = target.RootProperty.FindHierarchical(property.GetHierarchicalName());
            // The property itself isn't duplicated: it gains a further curve node that belongs to
            // the new layer.
            FbxAnimCurveNode* copy = property.CreateCurveNode(&target);
            if (!copy) return FbxAnimUtilities::eSplitFailed;
            copy->Copy(*node);
            // A node without animation still gets its copy, with what Copy brings along but no
            // keys.
            if (node->IsAnimated() && !CopyKeys(*node, *copy, range)) return FbxAnimUtilities::eSplitFailed;
        }
    }
    return status;
}

}  // namespace

// Stops at the first animatable property with an animated curve node. A null object gives false.
bool FbxAnimUtilities::IsAnimated(FbxObject* object) {
    if (!object) return false;
    for (const FbxProperty property : FbxPropertiesBelow(object->RootProperty)) {
        if (!property.GetFlag(FbxPropertyFlags::eAnimatable)) continue;
        const FbxAnimCurveNode* node = property.GetSrcObject<FbxAnimCurveNode>();
        if (node && node->IsAnimated()) return true;
    }
    return false;
}

// A null or unknown property name, or a property that isn't animatable, gives false.
bool FbxAnimUtilities::IsChannelAnimated(FbxObject* object, const char* propertyName,
                                         const char* channelName) {
    if (!object || !propertyName) return false;
    const FbxProperty property = object->RootProperty.Find(propertyName);
    if (!property.IsValid() || !property.GetFlag(FbxPropertyFlags::eAnimatable)) return false;
    const FbxAnimCurveNode* node = property.GetSrcObject<FbxAnimCurveNode>();
    return node && HasKeys(*node, node->GetChannelIndex(channelName));
}

int FbxAnimUtilities::SplitAnimationIntoMultipleStacks(FbxScene* scene,
                                                       const FbxArray<FbxAnimSplitDef*>& definitions,
                                                       FbxAnimStack* source,
                                                       FbxArray<FbxAnimStack*>& stacks) {
    if (!scene || !source || definitions.GetCount() == 0) return eSplitBadArguments;
    int status = eSplitDone;
    for (const FbxAnimSplitDef* definition : definitions) {
        // Definitions are checked as they are reached, so a null one after two good ones ends the
        // call with two stacks already made.
        if (!definition) return eSplitBadArguments;
        FbxAnimStack* stack = FbxAnimStack::Create(scene, definition->mName);
        if (!stack) return eSplitFailed;
        stack->Description.Set("");
        stack->SetLocalTimeSpan(FbxTimeSpan(definition->mStart, definition->mStop));
        stack->SetReferenceTimeSpan(FbxTimeSpan(definition->mStart, definition->mStop));
        // Handed over before its layers are filled, so after a failure the last entry may be an
        // incomplete stack.
        stacks.Add(stack);
        for (int i = 0, layers = source->GetSrcObjectCount<FbxAnimLayer>(); i < layers; ++i) {
            FbxAnimLayer* from = source->GetSrcObject<FbxAnimLayer>(i);
            FbxAnimLayer* layer = FbxAnimLayer::Create(scene, from->GetName());
            if (!layer) return eSplitFailed;
            layer->Copy(*from);
            stack->AddMember(layer);
            const int layerStatus = CopyLayer(*from, *layer, *definition);
            if (layerStatus == eSplitFailed) return eSplitFailed;
            // Remembers a skipped composite: later layers that copy without trouble don't set the
            // status back to done.
            if (layerStatus != eSplitDone) status = layerStatus;
        }
    }
    return status;
}

void FbxAnimUtilities::ShareAnimCurves(FbxProperty& destination, FbxProperty& source, FbxScene* scene) {
    for (int i = 0, layers = scene ? scene->GetSrcObjectCount<FbxAnimLayer>() : 0; i < layers; ++i) {
        FbxAnimLayer* layer = scene->GetSrcObject<FbxAnimLayer>(i);
        FbxAnimCurveNode* from = source.GetCurveNode(layer);
        // The destination gets a curve node just on layers where the source has one; on the others
        // it stays as it is. Without a scene there are no layers to go through.
        FbxAnimCurveNode* to = from ? destination.GetCurveNode(layer, true) : nullptr;
        if (!to) continue;
        for (int channel = 0, channels = from->GetChannelsCount(); channel < channels; ++channel) {
            for (int j = 0, curves = from->GetCurveCount(channel); j < curves; ++j) {
                to->ConnectToChannel(from->GetCurve(channel, j), channel);
            }
        }
    }
}

void FbxAnimUtilities::ReleaseCurveNode(FbxProperty& property, FbxAnimCurveNode& curveNode) {
    // Has to precede the count, which then tells of other users. A node on two properties survives
    // the first release and is destroyed by the second, after which the reference must not be
    // used.
    property.DisconnectSrcObject(&curveNode);
    if (curveNode.RootProperty.GetDstPropertyCount() == 0) curveNode.Destroy();
}

bool FbxAnimUtilities::CompareCurves(FbxAnimCurve* a, FbxAnimCurve* b) {
    KFCurve* one = a ? a->GetKFCurve() : nullptr;
    KFCurve* other = b ? b->GetKFCurve() : nullptr;
    // A missing curve equals nothing, not even another missing one.
    return one && other && KFCurveUtils::CompareCurve(one, other);
}

// ---- Resampling. The source may be the destination.

void FbxAnimUtilities::Resample(FbxAnimCurve& source, FbxAnimCurve& destination, const FbxTime& start,
                                const FbxTime& stop, const FbxTime& period,
                                Def::EInterpolationType interpolation, Def::ETangentMode tangentMode,
                                bool addStopKey) {
    // Sampling reads this copy, so that with one curve as source and destination the keys being
    // replaced aren't those being read.
    KFCurve before;
    before.CopyFrom(*source.GetKFCurve());
    FbxTime from = start, to = stop, step = period;
    KFCurveUtils::Resample(before, *destination.GetKFCurve(), from, to, step,
                           static_cast<unsigned>(interpolation), static_cast<unsigned>(tangentMode),
                           addStopKey);
}

void FbxAnimUtilities::Resample(FbxAnimCurve& source, FbxAnimCurve& destination, const FbxTime& start,
                                const FbxTime& stop, const FbxTime& period, bool addStopKey) {
    KFCurve before;
    before.CopyFrom(*source.GetKFCurve());
    FbxTime from = start, to = stop, step = period;
    KFCurveUtils::Resample(before, *destination.GetKFCurve(), from, to, step, addStopKey);
}

void FbxAnimUtilities::Resample(FbxAnimCurve& curve, FbxTime start, FbxTime stop, const FbxTime& period,
                                bool alignStart) {
    // Tested before infinite times are replaced, so an unbounded range passes as minus infinity is
    // below infinity.
    if (period <= FbxTime(0) || start >= stop) return;
    const int count = curve.KeyGetCount();
    if (start.Get() == FbxTime::kMinusInfinite) start = count > 0 ? curve.KeyGetTime(0) : FbxTime(0);
    // Relies on the start being replaced already: without keys both infinite times become 0. With
    // keys from 10 to 50 they become 10 and 50.
    if (stop.Get() == FbxTime::kInfinite) stop = count > 0 ? curve.KeyGetTime(count - 1) : start;
    // Comes after the replacement, since an infinite start has no frame to align to.
    if (alignStart) start = KFCurveUtils::FirstFrame(start, period);
    Resample(curve, curve, start, stop, period, Def::eInterpolationCubic, Def::eTangentAuto, false);
}

}  // namespace fbxsdk
