// The merging of a stack's layers into the first one.
#include <algorithm>
#include <limits>
#include <map>
#include <unordered_set>
#include <utility>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/animation/fbxanimutilities.h"
#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

namespace {

// One animated property, with what animates it.
struct BakeAnimLayersLUT {
    FbxProperty mProperty;
    std::vector<FbxAnimCurveNode*> mCurveNodes;
    std::vector<FbxAnimLayer*> mLayers;
};

// The property's blended values at all sample times, `mCount` of them for each.
struct BakeAnimLayersEvalRes {
    enum EKind { eTranslation, eRotation, eScaling, eOther };

    BakeAnimLayersEvalRes(const BakeAnimLayersLUT& entry, const FbxAnimLayer* base) : mEntry(&entry) {
        FbxObject* owner = entry.mProperty.GetFbxObject();
        if (!owner || !owner->Is<FbxNode>()) return;
        mNode = static_cast<FbxNode*>(owner);
        if (entry.mProperty == mNode->LclTranslation) mKind = eTranslation;
        if (entry.mProperty == mNode->LclRotation) mKind = eRotation;
        if (entry.mProperty == mNode->LclScaling) mKind = eScaling;
        mIsComposed = std::any_of(entry.mLayers.begin(), entry.mLayers.end(), [base](FbxAnimLayer* layer) {
            return layer != base && layer->RotationAccumulationMode.Get() == FbxAnimLayer::eRotationByLayer;
        });
    }

    void Sample(FbxAnimEvaluator& evaluator, const FbxTime& time) {
        double values[16] = {};
        const auto setVector = [&](const FbxVector4& vector) {
            mCount = 3;
            std::copy_n(static_cast<const double*>(vector), 3, values);
        };
        switch (mKind) {
            case eTranslation:
                setVector(evaluator.GetNodeLocalTranslation(mNode, time));
                break;
            case eRotation:
                setVector(ContinueFrom(evaluator.GetNodeLocalRotation(mNode, time)));
                break;
            case eScaling:
                setVector(evaluator.GetNodeLocalScaling(mNode, time));
                break;
            case eOther: {
                const FbxPropertyValue& value = evaluator.GetPropertyValue(mEntry->mProperty, time);
                mCount = value.GetComponentCount();
                if (mCount > 0) value.Get(values, mCount == 1 ? eFbxDouble : value.GetType());
                break;
            }
        }
        mValues.insert(mValues.end(), values, values + mCount);
    }

    // Rotations composed layer by layer come with angles of any turn: those next to the sample before don't
    // turn the node round between the two. Limits go on holding each angle: what they would change stays.
    FbxVector4 ContinueFrom(const FbxVector4& rotation) {
        FbxVector4 nearest = rotation;
        if (mIsComposed && !mValues.empty()) {
            const FbxTransform& transform = std::as_const(*mNode).GetTransform();
            FbxRotationOrder(transform.GetAppliedRotationOrder()).V2VRef(nearest, rotation, mRotation);
            const FbxLimits& limits = transform.GetRotationLimits();
            const FbxDouble3 angles(nearest[0], nearest[1], nearest[2]);
            if (limits.GetActive() && limits.Apply(angles) != angles) nearest = rotation;
        }
        return mRotation = nearest;
    }

    const BakeAnimLayersLUT* mEntry;
    FbxNode* mNode = nullptr;
    EKind mKind = eOther;
    bool mIsComposed = false;
    FbxVector4 mRotation;  // of the last sample
    int mCount = 0;
    std::vector<float> mValues;
};

std::vector<BakeAnimLayersLUT> FindAnimatedProperties(const FbxAnimStack& stack) {
    std::vector<BakeAnimLayersLUT> entries;
    std::map<FbxProperty, std::size_t> places;
    for (int i = 0, layers = stack.GetSrcObjectCount<FbxAnimLayer>(); i < layers; ++i) {
        FbxAnimLayer* layer = stack.GetSrcObject<FbxAnimLayer>(i);
        for (int j = 0, nodes = layer->GetSrcObjectCount<FbxAnimCurveNode>(); j < nodes; ++j) {
            FbxAnimCurveNode* node = layer->GetSrcObject<FbxAnimCurveNode>(j);
            for (int k = 0, properties = node->RootProperty.GetDstPropertyCount(); k < properties; ++k) {
                const FbxProperty property = node->RootProperty.GetDstProperty(k);
                const std::size_t place = places.try_emplace(property, entries.size()).first->second;
                if (place == entries.size()) entries.push_back({property, {}, {}});
                // A node may be on several layers, and is released once.
                std::vector<FbxAnimCurveNode*>& known = entries[place].mCurveNodes;
                if (std::find(known.begin(), known.end(), node) == known.end()) known.push_back(node);
                entries[place].mLayers.push_back(layer);
            }
        }
    }
    return entries;
}

// Keys the samples on a new curve node of the base layer; false when the property can't have one.
bool KeySamples(const BakeAnimLayersEvalRes& samples, const std::vector<FbxTime>& times, FbxAnimLayer* base) {
    FbxProperty property = samples.mEntry->mProperty;
    FbxAnimCurveNode* node = samples.mCount > 0 ? property.CreateCurveNode(base) : nullptr;
    if (!node) return false;
    const int channels = std::min(node->GetChannelsCount(), samples.mCount);
    for (int channel = 0; channel < channels; ++channel) {
        FbxAnimCurve* curve = node->CreateCurve(node->GetName(), channel);
        if (!curve) continue;
        curve->ResizeKeyBuffer(int(times.size()) + 2);
        curve->KeyModifyBegin();
        int last = 0;
        FbxAnimCurveKey key;
        for (std::size_t i = 0; i < times.size(); ++i) {
            key.Set(times[i], samples.mValues[i * std::size_t(samples.mCount) + std::size_t(channel)]);
            curve->KeyAdd(times[i], key, &last);
        }
        curve->KeyModifyEnd();
    }
    return true;
}

void Release(const BakeAnimLayersLUT& entry) {
    FbxProperty property = entry.mProperty;
    for (FbxAnimCurveNode* node : entry.mCurveNodes)
        FbxAnimUtilities::ReleaseCurveNode(property, *node);
}

// Gives each property samples on the base layer in place of all that animates it.
void ReplaceBySamples(const std::vector<const BakeAnimLayersLUT*>& entries, const std::vector<FbxTime>& times,
                      FbxAnimEvaluator& evaluator, FbxAnimLayer* base) {
    std::vector<BakeAnimLayersEvalRes> samples;
    for (const BakeAnimLayersLUT* entry : entries) {
        samples.emplace_back(*entry, base);
    }
    // Time by time, so that the evaluator works out each node once.
    for (const FbxTime& time : times) {
        for (BakeAnimLayersEvalRes& property : samples) {
            property.Sample(evaluator, time);
        }
    }
    for (const BakeAnimLayersEvalRes& property : samples) {
        if (KeySamples(property, times, base)) Release(*property.mEntry);
    }
}

// From start until stop is reached or passed; none when that makes no sense or too many.
std::vector<FbxTime> SampleTimes(const FbxTime& start, const FbxTime& stop, const FbxTime& step) {
    std::vector<FbxTime> times;
    const double count = (double(stop.Get()) - double(start.Get())) / double(step.Get()) + 1.0;
    if (step <= FbxTime(0) || start > stop || count > double(std::numeric_limits<int>::max() / 2))
        return times;
    for (FbxTime time = start; time < stop + step; time = time + step) {
        times.push_back(time);
    }
    return times;
}

// From the last full step before the first key to the last key; (0, 0) without any.
std::pair<FbxTime, FbxTime> FindKeyRange(const FbxArray<FbxAnimCurve*>& curves, const FbxTime& step) {
    FbxTime start(FbxTime::kInfinite), stop(FbxTime::kMinusInfinite);
    for (const FbxAnimCurve* curve : curves) {
        const int count = curve->KeyGetCount();
        if (count == 0) continue;
        start = std::min(start, curve->KeyGetTime(0));
        stop = std::max(stop, curve->KeyGetTime(count - 1));
    }
    if (start > stop) return {};
    const FbxTime aligned = step * (start / step);
    return {aligned > start ? aligned - step : aligned, stop};
}

// Whether the layer's animation counts as it is when no other layer has a say.
bool CountsInFull(FbxAnimLayer& layer) {
    return !layer.Mute.Get() && layer.Weight.Get() == 100.0 && !layer.Weight.GetCurveNode(&layer);
}

bool IsOnlyOn(const BakeAnimLayersLUT& entry, const FbxAnimLayer* layer) {
    return entry.mLayers.size() == 1 && entry.mLayers[0] == layer;
}

}  // namespace

bool FbxAnimStack::BakeLayers(FbxAnimEvaluator* evaluator, FbxTime start, FbxTime stop, FbxTime step) {
    FbxScene* scene = GetScene();
    const int layerCount = GetSrcObjectCount<FbxAnimLayer>();
    // An evaluator of another scene, or of none, knows nothing of this stack and would sample a still pose.
    if (!evaluator || !scene || evaluator->GetScene() != scene || layerCount < 2) return false;
    const std::vector<FbxTime> times = SampleTimes(start, stop, step);
    if (times.empty()) return false;

    FbxAnimStack* previousStack = scene->GetCurrentAnimationStack();
    scene->SetCurrentAnimationStack(this);
    // The scene tells its own one alone.
    evaluator->Flush();
    FbxAnimLayer* base = GetSrcObject<FbxAnimLayer>();

    // The base layer counts in full afterwards: what it held back itself is in the samples.
    const bool isFull = CountsInFull(*base);
    const std::vector<BakeAnimLayersLUT> entries = FindAnimatedProperties(*this);
    std::vector<const BakeAnimLayersLUT*> sampled, weights;
    for (const BakeAnimLayersLUT& entry : entries) {
        if (IsMember(entry.mProperty.GetFbxObject())) {
            weights.push_back(&entry);
        } else if (!isFull || !IsOnlyOn(entry, base)) {
            sampled.push_back(&entry);
        }
    }
    ReplaceBySamples(sampled, times, *evaluator, base);
    for (const BakeAnimLayersLUT* entry : weights) {
        Release(*entry);
    }
    base->Mute.Set(false);
    base->Weight.Set(100.0);
    for (int i = layerCount - 1; i > 0; --i) {
        GetSrcObject<FbxAnimLayer>(i)->Destroy();
    }
    evaluator->Flush();

    if (LocalStart.Get() != start || LocalStop.Get() != stop) {
        FbxTimeSpan span{FbxTime(FbxTime::kInfinite), FbxTime(FbxTime::kMinusInfinite)};
        bool isAnimated = false;
        for (int i = 0, nodes = base->GetSrcObjectCount<FbxAnimCurveNode>(); i < nodes; ++i) {
            isAnimated |= base->GetSrcObject<FbxAnimCurveNode>(i)->GetAnimationInterval(span);
        }
        if (isAnimated) SetLocalTimeSpan(span);
    }
    scene->SetCurrentAnimationStack(previousStack);
    return true;
}

bool FbxAnimStack::BakeTransforms(const std::unordered_set<const FbxNode*>& nodes, FbxTime step) {
    FbxScene* scene = GetScene();
    if (!scene || GetSrcObjectCount<FbxAnimLayer>() < 2) return false;
    FbxAnimLayer* base = GetSrcObject<FbxAnimLayer>();
    const std::vector<BakeAnimLayersLUT> entries = FindAnimatedProperties(*this);
    const bool isFull = CountsInFull(*base);
    std::vector<const BakeAnimLayersLUT*> sampled;
    FbxArray<FbxAnimCurve*> curves;
    for (const BakeAnimLayersLUT& entry : entries) {
        const BakeAnimLayersEvalRes property(entry, base);
        const bool isMoved = property.mKind != BakeAnimLayersEvalRes::eOther && nodes.count(property.mNode);
        if (isMoved && (!isFull || !IsOnlyOn(entry, base))) sampled.push_back(&entry);
        for (FbxAnimCurveNode* curveNode : entry.mCurveNodes)
            curveNode->AppendCurvesTo(curves);
    }
    if (sampled.empty() || step <= FbxTime(0)) return false;
    const auto [start, stop] = FindKeyRange(curves, step);
    FbxAnimEvaluator* evaluator = scene->GetAnimationEvaluator();
    // A base layer that holds something back can't take over what the others do.
    if (!isFull) return BakeLayers(evaluator, start, stop, step);

    const std::vector<FbxTime> times = SampleTimes(start, stop, step);
    if (times.empty()) return false;
    FbxAnimStack* previousStack = scene->GetCurrentAnimationStack();
    scene->SetCurrentAnimationStack(this);
    ReplaceBySamples(sampled, times, *evaluator, base);
    evaluator->Reset();
    scene->SetCurrentAnimationStack(previousStack);
    return true;
}

}  // namespace fbxsdk
