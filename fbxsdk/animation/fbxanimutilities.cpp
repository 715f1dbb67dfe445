#include "fbxsdk/animation/fbxanimutilities.h"

#include <algorithm>
#include <cmath>
#include <limits>
#include <vector>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxscene.h"

namespace fbxsdk {

namespace {

using Def = FbxAnimCurveDef;

bool HasKeys(const FbxAnimCurveNode& node, int channel) {
    const FbxAnimCurve* curve = node.GetChannel(channel).GetSrcObject<FbxAnimCurve>();
    return curve && curve->KeyGetCount() > 0;
}

// ---- Splitting

bool CopyKeys(FbxAnimCurveNode& source, FbxAnimCurveNode& target,
              const FbxAnimUtilities::FbxAnimSplitDef& range) {
    for (int channel = 0, channels = source.GetChannelsCount(); channel < channels; ++channel) {
        for (int i = 0, curves = source.GetCurveCount(channel); i < curves; ++i) {
            const FbxAnimCurve* from = source.GetCurve(channel, i);
            FbxAnimCurve* to = target.CreateCurve(target.GetName(), channel);
            if (!to) return false;
            to->KeyModifyBegin();
            int last = 0;
            for (int key = 0, keys = from->KeyGetCount(); key < keys; ++key) {
                const FbxTime time = from->KeyGetTime(key);
                if (time >= range.mStart && time <= range.mStop) to->KeyAdd(time, from->KeyGet(key), &last);
            }
            to->KeyModifyEnd();
        }
    }
    return true;
}

int CopyLayer(FbxAnimLayer& source, FbxAnimLayer& target, const FbxAnimUtilities::FbxAnimSplitDef& range) {
    int status = FbxAnimUtilities::eSplitDone;
    for (int i = 0, nodes = source.GetSrcObjectCount<FbxAnimCurveNode>(); i < nodes; ++i) {
        FbxAnimCurveNode* node = source.GetSrcObject<FbxAnimCurveNode>(i);
        if (node->IsComposite()) {
            status = FbxAnimUtilities::eSplitCompositeSkipped;
            continue;
        }
        for (int j = 0, properties = node->RootProperty.GetDstPropertyCount(); j < properties; ++j) {
            FbxAnimCurveNode* copy = node->RootProperty.GetDstProperty(j).CreateCurveNode(&target);
            if (!copy) return FbxAnimUtilities::eSplitFailed;
            copy->Copy(*node);
            if (node->IsAnimated() && !CopyKeys(*node, *copy, range)) return FbxAnimUtilities::eSplitFailed;
        }
    }
    return status;
}

// ---- Comparing

bool IsNear(double a, double b) {
    return std::abs(a - b) <= std::numeric_limits<double>::epsilon();
}

bool HaveSameKey(const FbxAnimCurve& a, const FbxAnimCurve& b, int index) {
    const Def::EInterpolationType interpolation = a.KeyGetInterpolation(index);
    if (!IsNear(a.KeyGetTime(index).GetSecondDouble(), b.KeyGetTime(index).GetSecondDouble()) ||
        !IsNear(a.KeyGetValue(index), b.KeyGetValue(index)) ||
        interpolation != b.KeyGetInterpolation(index)) {
        return false;
    }
    if (interpolation != Def::eInterpolationCubic) return true;
    const int mode = a.KeyGetTangentMode(index);
    if (mode != b.KeyGetTangentMode(index)) return false;
    int dataCount = 0;
    if (mode == Def::eTangentTCB) dataCount = 3;
    if (mode == Def::eTangentUser || mode == (Def::eTangentUser | Def::eTangentBreak)) dataCount = 2;
    const FbxAnimCurveKey keyA = a.KeyGet(index), keyB = b.KeyGet(index);
    for (int i = 0; i < dataCount; ++i) {
        const auto data = static_cast<Def::EDataIndex>(i);
        if (!IsNear(keyA.GetDataFloat(data), keyB.GetDataFloat(data))) return false;
    }
    return true;
}

// ---- Resampling

// The kind of key that a sample becomes.
struct KeyKind {
    Def::EInterpolationType mInterpolation = Def::eInterpolationCubic;
    int mTangentMode = Def::eTangentAuto;
    float mRightSlope = 0.0f;
    float mLeftSlope = 0.0f;
    bool mHasSlopes = false;
};

KeyKind KindAt(const FbxAnimCurve& curve, const FbxTime& time, int* last) {
    KeyKind kind;
    const double place = curve.KeyFind(time, last);
    if (place < 0.0 || place > curve.KeyGetCount() - 1) return kind;
    const int index = static_cast<int>(place);
    kind.mInterpolation = curve.KeyGetInterpolation(index);
    kind.mTangentMode = curve.KeyGetTangentMode(index);
    if (kind.mInterpolation != Def::eInterpolationCubic) return kind;
    if ((kind.mTangentMode & ~Def::eTangentBreak) == Def::eTangentUser) {
        kind.mHasSlopes = true;
        kind.mRightSlope = curve.EvaluateRightDerivative(time, last);
        kind.mLeftSlope = curve.EvaluateLeftDerivative(time, last);
    } else if (kind.mTangentMode == Def::eTangentTCB) {
        kind.mTangentMode = Def::eTangentAuto;
    }
    kind.mTangentMode |=
        curve.KeyGetTangentMode(index, true) & (Def::eTangentTimeIndependent | Def::eTangentClampProgressive);
    return kind;
}

template <class Kind>
void ResampleInto(FbxAnimCurve& source, FbxAnimCurve& destination, const FbxTime& start, const FbxTime& stop,
                  const FbxTime& period, bool addStopKey, Kind&& kindAt) {
    if (start >= stop || period <= FbxTime(0)) return;
    const double exactCount = (double(stop.Get()) - double(start.Get())) / double(period.Get());
    if (exactCount > double(std::numeric_limits<int>::max() / 2)) return;
    const std::int64_t duration = (stop - start).Get();
    int count = static_cast<int>(duration / period.Get()) + 1;
    if (addStopKey && duration % period.Get() != 0) ++count;

    // Taken first, since the source may be the destination.
    struct Sample {
        FbxTime mTime;
        float mValue;
        KeyKind mKind;
    };
    std::vector<Sample> samples;
    int last = 0;
    for (int i = 0; i < count; ++i) {
        const FbxTime time = std::min(FbxTime(start.Get() + i * period.Get()), stop);
        samples.push_back({time, source.Evaluate(time, &last), kindAt(time)});
    }

    destination.KeyClear();
    destination.ResizeKeyBuffer(count);
    destination.KeyModifyBegin();
    for (int i = 0; i < count; ++i) {
        const auto& [time, value, kind] = samples[std::size_t(i)];
        destination.KeySet(i, time, value, kind.mInterpolation,
                           static_cast<Def::ETangentMode>(kind.mTangentMode), kind.mRightSlope,
                           kind.mLeftSlope);
        if (!kind.mHasSlopes) continue;
        destination.KeySetRightDerivative(i, kind.mRightSlope);
        destination.KeySetLeftDerivative(i, kind.mLeftSlope);
    }
    destination.KeyModifyEnd();
}

}  // namespace

bool FbxAnimUtilities::IsAnimated(FbxObject* object) {
    if (!object) return false;
    const FbxProperty& root = object->RootProperty;
    for (FbxProperty property = root.GetFirstDescendent(); property.IsValid();
         property = root.GetNextDescendent(property)) {
        if (!property.GetFlag(FbxPropertyFlags::eAnimatable)) continue;
        const FbxAnimCurveNode* node = property.GetSrcObject<FbxAnimCurveNode>();
        if (node && node->IsAnimated()) return true;
    }
    return false;
}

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
        if (!definition) return eSplitBadArguments;
        FbxAnimStack* stack = FbxAnimStack::Create(scene, definition->mName);
        if (!stack) return eSplitFailed;
        stack->Description.Set("");
        stack->SetLocalTimeSpan(FbxTimeSpan(definition->mStart, definition->mStop));
        stack->SetReferenceTimeSpan(FbxTimeSpan(definition->mStart, definition->mStop));
        stacks.Add(stack);
        for (int i = 0, layers = source->GetSrcObjectCount<FbxAnimLayer>(); i < layers; ++i) {
            FbxAnimLayer* from = source->GetSrcObject<FbxAnimLayer>(i);
            FbxAnimLayer* layer = FbxAnimLayer::Create(scene, from->GetName());
            if (!layer) return eSplitFailed;
            layer->Copy(*from);
            stack->AddMember(layer);
            const int layerStatus = CopyLayer(*from, *layer, *definition);
            if (layerStatus == eSplitFailed) return eSplitFailed;
            if (layerStatus != eSplitDone) status = layerStatus;
        }
    }
    return status;
}

void FbxAnimUtilities::ShareAnimCurves(FbxProperty& destination, FbxProperty& source, FbxScene* scene) {
    for (int i = 0, layers = scene ? scene->GetSrcObjectCount<FbxAnimLayer>() : 0; i < layers; ++i) {
        FbxAnimLayer* layer = scene->GetSrcObject<FbxAnimLayer>(i);
        FbxAnimCurveNode* from = source.GetCurveNode(layer);
        FbxAnimCurveNode* to = from ? destination.GetCurveNode(layer, true) : nullptr;
        if (!to) continue;
        for (int channel = 0, channels = from->GetChannelsCount(); channel < channels; ++channel) {
            for (int j = 0, curves = from->GetCurveCount(channel); j < curves; ++j) {
                to->ConnectToChannel(from->GetCurve(channel, j), channel);
            }
        }
    }
}

bool FbxAnimUtilities::CompareCurves(FbxAnimCurve* a, FbxAnimCurve* b) {
    if (!a || !b || !IsNear(a->GetValue(), b->GetValue()) || a->KeyGetCount() != b->KeyGetCount())
        return false;
    for (int i = 0, count = a->KeyGetCount(); i < count; ++i) {
        if (!HaveSameKey(*a, *b, i)) return false;
    }
    return true;
}

void FbxAnimUtilities::Resample(FbxAnimCurve& source, FbxAnimCurve& destination, const FbxTime& start,
                                const FbxTime& stop, const FbxTime& period,
                                Def::EInterpolationType interpolation, Def::ETangentMode tangentMode,
                                bool addStopKey) {
    ResampleInto(source, destination, start, stop, period, addStopKey, [&](const FbxTime&) {
        return KeyKind{interpolation, tangentMode};
    });
}

void FbxAnimUtilities::Resample(FbxAnimCurve& source, FbxAnimCurve& destination, const FbxTime& start,
                                const FbxTime& stop, const FbxTime& period, bool addStopKey) {
    int last = 0;
    ResampleInto(source, destination, start, stop, period, addStopKey,
                 [&](const FbxTime& time) { return KindAt(source, time, &last); });
}

void FbxAnimUtilities::Resample(FbxAnimCurve& curve, FbxTime start, FbxTime stop, const FbxTime& period,
                                bool alignStart) {
    if (period <= FbxTime(0) || start >= stop) return;
    const int count = curve.KeyGetCount();
    if (start.Get() == FbxTime::kMinusInfinite) start = count > 0 ? curve.KeyGetTime(0) : FbxTime(0);
    if (stop.Get() == FbxTime::kInfinite) stop = count > 0 ? curve.KeyGetTime(count - 1) : start;
    if (alignStart) {
        const std::int64_t rest = start.Get() % period.Get();
        if (rest != 0 && start.Get() - rest > 0) start = FbxTime(start.Get() - rest + period.Get());
    }
    const double exactCount = (double(stop.Get()) - double(start.Get())) / double(period.Get());
    if (start >= stop || exactCount > double(std::numeric_limits<int>::max() / 2)) return;

    std::vector<float> values;
    int last = 0;
    for (FbxTime time = start; time <= stop; time = time + period) {
        values.push_back(curve.Evaluate(time, &last));
    }
    curve.KeyClear();
    curve.KeyModifyBegin();
    last = 0;
    FbxTime time = start;
    for (float value : values) {
        curve.KeyAdd(time, FbxAnimCurveKey(time, value), &last);
        time = time + period;
    }
    curve.KeyModifyEnd();
}

}  // namespace fbxsdk
