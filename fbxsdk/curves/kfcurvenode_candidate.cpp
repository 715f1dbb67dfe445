// Candidates of legacy curve nodes: setting them for all layers or for one, and making them keys.
#include <algorithm>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurveplot.h"

namespace fbxsdk {

// Candidates give a quaternion as three angles; its layers combine as quaternions.
static FbxQuaternion QuaternionOf(const double* angles) {
    return FbxAMatrix::FromAngles(FbxVector4(angles[0], angles[1], angles[2])).GetQ();
}

// --- Total candidates ---

int KFCurveNode::KeyGetCountOnChild(int index) const {
    // Walks from this node along mLayer and adds up the keys of child index on each layer. A layer
    // without that child adds nothing, so the result is zero when no layer from here on has a key
    // on that channel.
    int count = 0;
    for (const KFCurveNode* node = this; node; node = node->mLayer) {
        if (const KFCurveNode* child = node->Get(index)) count += child->KeyGetCount();
    }
    return count;
}

// Takes its values from the front of the array and returns the position after the last one taken,
// so a parent can hand the rest to the next child.
double* KFCurveNode::CandidateSet(FbxTime time, double* values, int layerId, int) {
    // Nodes of other layers take nothing. The unmoved pointer tells the caller so.
    if (mLayerId != 0) return values;
    time = WarpTime(time, true);
    const bool isQuaternion = mLayerType == KFCL_QUAT && !mCurve && GetCount() == 4 && HasChannels(4);
    FbxQuaternion q;
    // For a quaternion node the input holds three angles, not four components.
    if (isQuaternion) q = QuaternionOf(values);

    // Channels without keys take the value at once. A child with a curve leaves that to its parent.
    const auto isUnkeyed = [this](int i) {
        return mCurve ? !mParent && KeyGetCount(true) == 0 : KeyGetCountOnChild(i) == 0;
    };
    // A node that is not a vector gets a count of zero and skips the direct write. Its children do
    // their own when the loop at the end reaches them.
    const int count = IsVector() ? ChannelCount() : 0;
    std::vector<int> unkeyed;
    for (int i = 0; i < count; ++i) {
        if (isUnkeyed(i)) unkeyed.push_back(i);
    }
    if (!unkeyed.empty()) {
        std::vector<double> layerValues(static_cast<std::size_t>(std::max(count, 4)));
        // The solver reads four components for a quaternion node, so it must get q and not the
        // three angles in values.
        const double* total = isQuaternion ? static_cast<const double*>(q) : values;
        // The layer's values are solved in one go before a curve is changed, so the writes below
        // cannot feed back into the result.
        ComputeCandidateForLayer(layerValues.data(), total, time, GetCorrectLayerID(layerId));
        KFCurveNode* target = GetCorrectLayer(layerId, true);
        for (const int i : unkeyed) {
            // A node with its own curve is itself the channel. Otherwise channel i is the child at
            // that index on the target layer.
            KFCurveNode* channel = !target || mCurve ? target : target->Get(i);
            if (!channel || !channel->mCurve) continue;
            channel->mCurve->SetValue(static_cast<float>(layerValues[static_cast<std::size_t>(i)]));
            channel->mCurve->CandidateClear();
        }
    }

    // Marks the candidate as a total not yet split up for a layer.
    // FromTotalCandidateToSpecificCandidate converts only in this state.
    mCandidateSpecificMethod = mCandidateTotalMethod = kCandidateTotal;
    mCandidateTotalTime = time;
    if (isQuaternion) {
        // The node keeps the three angles while its four children get the quaternion's components.
        // CandidateGet and TotalCandidate rely on the angles being here.
        std::copy_n(values, 3, mCandidateTotalValue);
        for (int i = 0; i < 4; ++i) {
            Get(i)->CandidateSet(time, &q[i]);
        }
        // Three angles were read although four channels were set, so the position moves by three.
        return values + 3;
    }
    if (mCurve) mCandidateTotalValue[0] = *values++;
    for (int i = 0; i < GetCount(); ++i) {
        double* next = Get(i)->CandidateSet(time, values);
        // A child that took nothing leaves the stored value alone. With three single channels and
        // the values 10, 20 and 30, each child moves the position by one and the node stores 10,
        // 20, 30.
        if (next != values && i < GetCandidateTotalValueSize()) mCandidateTotalValue[i] = *values;
        values = next;
    }
    return values;
}

// Writes the total candidate and returns the position after it. Without a candidate the buffer
// stays untouched and the pointer comes back unmoved.
double* KFCurveNode::CandidateGet(double* values, int) const {
    if (!IsCandidate()) return values;
    if (mCurve) *values++ = mCandidateTotalValue[0];
    // A quaternion node stores three angles for its four channels, so it gives back three values.
    const int count = mLayerType == KFCL_QUAT ? 3 : GetCount();
    for (int i = 0; i < count; ++i) {
        // Those beyond the fourth are with their channels.
        const bool isOwn = i < GetCandidateTotalValueSize();
        *values++ = isOwn ? mCandidateTotalValue[i] : Get(i)->mCandidateTotalValue[0];
    }
    return values;
}

// Copies four values whatever the number of channels, so the caller needs room for four. It does
// not check that a candidate is set.
void KFCurveNode::CandidateGetTotalCandidate(double* values, FbxTime& time) const {
    std::copy_n(mCandidateTotalValue, 4, values);
    time = mCandidateTotalTime;
}

// One value for each channel.
std::vector<double> KFCurveNode::TotalCandidate() const {
    // CandidateGet may write one value for the node's own curve and one for each child, and the
    // quaternion below needs four. Three children give a size of 4, six give 7. The values stay
    // zero if there is no candidate.
    std::vector<double> values(static_cast<std::size_t>(std::max(GetCount() + 1, 4)));
    CandidateGet(values.data());
    if (mLayerType == KFCL_QUAT) {
        // Replaces the three angles with the four components that ComputeCandidateForLayer
        // expects.
        const FbxQuaternion q = QuaternionOf(values.data());
        std::copy_n(static_cast<const double*>(q), 4, values.data());
    }
    return values;
}

// --- The candidates of one layer ---

void KFCurveNode::ComputeCandidateForLayer(double* layerValues, const double* totalValues, FbxTime time,
                                           int layerId, int* last) {
    // Works out what one layer must hold for all layers together to give totalValues. It stores
    // nothing on the node, so callers decide what to do with layerValues.
    FbxArray<KFCurveNode*> below, above;
    KFCurve_PrepareForSolving(this, nullptr, layerId, below, above);
    if (mLayerType == KFCL_QUAT && GetCount() == 4 && HasChannels(4)) {
        FbxQuaternion total(totalValues[0], totalValues[1], totalValues[2], totalValues[3]);
        FbxQuaternion current;
        for (int i = 0; i < 4; ++i) {
            // HasChannels(4) in the test above guards this use of the children's curves.
            current[i] = Get(i)->mCurve->Evaluate(time, last);
        }
        // A quaternion and its negative are the same rotation, so the sign closer to the current
        // value is taken to avoid a jump in the components. With current (0, 0, 0, 1) and total
        // (0, 0, 0, -1) the product is -1 and total becomes (0, 0, 0, 1).
        if (current.DotProduct(total) < 0.0) total = -total;
        KFCURVE_SolveInLayers(this, layerValues, total, time, below, above, last);
        return;
    }
    KFCURVE_SolveInLayers(this, layerValues, totalValues, time, below, above, last);
}

void KFCurveNode::FromTotalCandidateToSpecificCandidate(int layerId) {
    // Converts a total once: afterwards the method is kCandidateConverted and a second call
    // returns here.
    if (mLayerId != 0 || !IsCandidate() || mCandidateSpecificMethod != kCandidateTotal || !IsVector()) return;
    std::vector<double> total = TotalCandidate();
    std::vector<double> values(total.size());
    ComputeCandidateForLayer(values.data(), total.data(), mCandidateTotalTime, GetCorrectLayerID(layerId));
    // The stored time went through the time warp in CandidateSet, so this goes past
    // CandidateSetSpecificLayer, which would warp it again.
    SetLayerCandidate(mCandidateTotalTime, values.data(), layerId);
    // Both methods must be set after SetLayerCandidate, which resets them to kCandidateNone.
    mCandidateSpecificMethod = kCandidateConverted;
    mCandidateTotalMethod = kCandidateTotal;
}

double* KFCurveNode::CandidateSetSpecificLayer(FbxTime time, double* values, int layerId) {
    return SetLayerCandidate(WarpTime(time, true), values, layerId);
}

// For a time that has gone through the time warp.
double* KFCurveNode::SetLayerCandidate(FbxTime time, double* values, int layerId) {
    KFCurveNode* target = GetCorrectLayer(layerId, true);
    mCandidateSpecificMethod = mCandidateTotalMethod = kCandidateNone;
    // Without a target layer no value is used and the pointer comes back unmoved.
    return target ? target->SetCurveCandidates(time, values) : values;
}

// Goes depth first, the node's own curve before its children. Each curve takes one value, so the
// array must follow that order.
double* KFCurveNode::SetCurveCandidates(FbxTime time, double* values) {
    mCandidateSpecificMethod = mCandidateTotalMethod = kCandidateNone;
    if (mCurve) {
        mCurve->CandidateSet(time, *values);
        // A curve without keys also takes the value as its own, so it holds it before a key is
        // made.
        if (mCurve->KeyGetCount() == 0) mCurve->SetValue(static_cast<float>(*values));
        ++values;
    }
    for (int i = 0; i < GetCount(); ++i) {
        values = Get(i)->SetCurveCandidates(time, values);
    }
    return values;
}

// Reads in the order in which SetCurveCandidates writes. The time is that of the last curve
// visited, and stays as it was if there is no curve.
double* KFCurveNode::CandidateGetWithTime(double* values, FbxTime& time) const {
    if (mCurve) {
        *values++ = mCurve->CandidateGet();
        time = mCurve->CandidateGetTime();
    }
    for (int i = 0; i < GetCount(); ++i) {
        values = Get(i)->CandidateGetWithTime(values, time);
    }
    return values;
}

double* KFCurveNode::CandidateGetSpecificLayer(double* values, FbxTime& time, int layerId) {
    if (KFCurveNode* target = LayerFor(layerId)) {
        // A total that is still pending is converted first, so that the layer's curves hold their
        // share when they are read.
        FromTotalCandidateToSpecificCandidate(layerId);
        return target->CandidateGetWithTime(values, time);
    }
    // The layer does not exist. Without a pending total to solve for, the caller gets zero values
    // and a null pointer.
    if (mCandidateSpecificMethod != kCandidateTotal || !IsVector()) {
        GetZeroValues(values);
        return nullptr;
    }
    time = mCandidateTotalTime;
    // Solves for the absent layer without creating it or changing the node's state.
    ComputeCandidateForLayer(values, TotalCandidate().data(), time, layerId);
    return values + ChannelCount();
}

// --- Keys ---

bool KFCurveNode::CandidateKey(int* last, int layerId, const bool* mask, bool neutral, int interpolation,
                               int tangentMode, int continuity, bool tangentOverride, FbxTime time,
                               double tolerance) {
    // An infinite time stands for the time of the total candidate, which is already warped. A
    // given time still has to go through the warp.
    const bool isGiven = time != kFbxTimeInfinite;
    const FbxTime keyTime = isGiven ? ObjectLayerGet()->WarpTime(time, true) : mCandidateTotalTime;
    if (IsVector() && (isGiven || IsCandidate())) {
        // Kept from before the evaluations below, so the later test sees how the candidate was set
        // when the call began.
        const int method = mCandidateSpecificMethod;
        KFCurveNode* target = LayerFor(layerId);
        std::vector<double> values(static_cast<std::size_t>(std::max(ChannelCount(), 4)));
        if (neutral) {
            GetZeroValues(values.data());
        } else if (method == kCandidateNone && target) {
            // Nothing was set for all layers: the layer's own value becomes the key.
            target->CandidateEvaluateSpecificLayer(values.data(), keyTime, target->mLayerId, last);
        } else {
            // This can hold only when a time was given, since the outer test asks for a time or a
            // candidate.
            if (!IsCandidate()) {
                std::vector<double> current(static_cast<std::size_t>(std::max(GetValueCount(), 4)));
                GeneralEvaluate(current.data(), isGiven ? time : keyTime, last, true);
            }
            ComputeCandidateForLayer(values.data(), TotalCandidate().data(), keyTime,
                                     GetCorrectLayerID(layerId), last);
        }
        // The solver may return angles that are a full turn away from the layer's current ones.
        // For one axis, -170 and 190 are the same rotation, and next to a current 185 the nearer
        // 190 is used. A value evaluated from the layer itself needs no such step.
        if (mLayerType == KFCL_EULER_XYZ && method != kCandidateNone && target && GetCount() == 3) {
            double current[3] = {};
            target->EvaluateSpecificLayer(current, keyTime, target->mLayerId, last);
            FbxVector4 nearest;
            FbxRotationOrder(mRotationOrder)
                .V2VRef(nearest, FbxVector4(values[0], values[1], values[2]),
                        FbxVector4(current[0], current[1], current[2]));
            std::copy_n(&nearest[0], 3, values.data());
        }
        // The values must be on the layer's curves as candidates before the next call, which makes
        // keys from the curves' candidates.
        SetLayerCandidate(keyTime, values.data(), layerId);
        CandidateKeySpecificLayer(last, layerId, mask, interpolation, tangentMode, continuity,
                                  tangentOverride, keyTime, tolerance);
    }
    // A tree of vectors: each on its own.
    for (int i = 0; !IsVector() && i < GetCount(); ++i) {
        if (mask && !mask[i]) continue;
        // The child gets the time as it was given, not keyTime, because its own call applies the
        // warp.
        Get(i)->CandidateKey(last, layerId, mask ? mask + i : nullptr, neutral, interpolation, tangentMode,
                             continuity, tangentOverride, time, tolerance);
    }
    // The candidates are used up once the keys exist, so they are cleared here and on the layers
    // above.
    return ObjectLayerGet()->CandidateClear(0, true);
}

bool KFCurveNode::CandidateKeySpecificLayer(int* last, int layerId, const bool* mask, int interpolation,
                                            int tangentMode, int continuity, bool tangentOverride,
                                            FbxTime time, double tolerance) {
    KFCurveNode* target = LayerFor(layerId);
    // A layer that does not exist has nothing to key and does not count as a failure.
    if (!target) return true;
    if (target->mCurve && (!mask || mask[0])) {
        target->mCurve->CandidateKey(last, interpolation, tangentMode, continuity, tangentOverride, time,
                                     tolerance);
    }
    for (int i = 0; i < target->GetCount(); ++i) {
        if (mask && !mask[i]) continue;
        // The mask is moved on so that the child finds its own flag at mask[0]. With the mask
        // true, false, true, the child at index 1 is skipped and the one at index 2 starts at the
        // third flag.
        target->Get(i)->CandidateKeySpecificLayer(last, target->mLayerId, mask ? mask + i : nullptr,
                                                  interpolation, tangentMode, continuity, tangentOverride,
                                                  time, tolerance);
    }
    return true;
}

// --- Saved states ---

void KFCurveNode::GetCandidateState(KFCurveNodeCandidateState& state) const {
    // Saves one node without its layers. The loop at the end of the method adds those, and
    // children save theirs through their own call.
    const auto save = [](const KFCurveNode& node, KFCurveNodeCandidateState& to) {
        to.mSpecificMethod = node.mCandidateSpecificMethod;
        to.mTotalMethod = node.mCandidateTotalMethod;
        std::copy_n(node.mCandidateTotalValue, 4, to.mTotalValue);
        to.mTotalTime = node.mCandidateTotalTime;
        to.mLayerId = node.mLayerId;
        if (node.mCurve) {
            to.mCurveCandidate = node.mCurve->CandidateGet();
            to.mCurveCandidateTime = node.mCurve->CandidateGetTime();
            to.mCurveValue = node.mCurve->GetValue();
        }
        for (int i = 0; i < node.GetCount(); ++i) {
            node.Get(i)->GetCandidateState(to.mChildren.emplace_back());
        }
    };
    // Starts from an empty state, as children and layers are appended and would otherwise follow
    // old entries.
    state = KFCurveNodeCandidateState();
    save(*this, state);
    for (const KFCurveNode* layer = mLayer; layer; layer = layer->mLayer) {
        save(*layer, state.mLayers.emplace_back());
    }
}

void KFCurveNode::SetCandidateState(const KFCurveNodeCandidateState& state, bool pruneLayers) {
    const auto restore = [](KFCurveNode& node, const KFCurveNodeCandidateState& from) {
        node.mCandidateSpecificMethod = from.mSpecificMethod;
        node.mCandidateTotalMethod = from.mTotalMethod;
        std::copy_n(from.mTotalValue, 4, node.mCandidateTotalValue);
        node.mCandidateTotalTime = from.mTotalTime;
        if (node.mCurve) {
            node.mCurve->CandidateClear();
            // An infinite time means that the curve had no candidate when it was saved, so it
            // stays cleared.
            if (from.mCurveCandidateTime != kFbxTimeInfinite)
                node.mCurve->CandidateSet(from.mCurveCandidateTime, from.mCurveCandidate);
            node.mCurve->SetValue(static_cast<float>(from.mCurveValue));
        }
        // The node may have gained or lost children since the save. Only those present on both
        // sides are restored, matched by index.
        const int count = std::min(node.GetCount(), static_cast<int>(from.mChildren.size()));
        for (int i = 0; i < count; ++i) {
            // Children never prune. Layers are removed once, by the outermost call.
            node.Get(i)->SetCandidateState(from.mChildren[static_cast<std::size_t>(i)], false);
        }
    };
    for (KFCurveNode* layer = pruneLayers && mLayerId == 0 ? mLayer : nullptr; layer;) {
        // The id and the next layer are read before RemoveLayer takes this one out of the chain.
        // If layers 1 and 3 were saved and 1, 2 and 3 exist, only 2 is removed.
        const int id = layer->mLayerId;
        layer = layer->mLayer;
        const auto isKept = [id](const KFCurveNodeCandidateState& kept) { return kept.mLayerId == id; };
        if (std::none_of(state.mLayers.begin(), state.mLayers.end(), isKept)) RemoveLayer(id);
    }
    restore(*this, state);
    for (const KFCurveNodeCandidateState& saved : state.mLayers) {
        // A saved layer that no longer exists is skipped, not created again.
        if (KFCurveNode* layer = LayerGet(saved.mLayerId)) restore(*layer, saved);
    }
}

}  // namespace fbxsdk
