#include "fbxsdk/curves/kfcurveplot.h"

#include <algorithm>
#include <cmath>
#include <functional>
#include <memory>
#include <vector>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxquaternion.h"
#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvefilter.h"
#include "fbxsdk/curves/kfcurvenode.h"
#include "fbxsdk/curves/kfcurvesmartplot.h"

namespace fbxsdk {

namespace {

using NodePtr = std::unique_ptr<KFCurveNode, FbxDeleter<KFCurveNode>>;

// The node that holds a channel's curve.
KFCurveNode* ChannelOf(KFCurveNode& node, int channel) {
    return node.GetCount() > 0 ? node.Get(channel) : channel == 0 ? &node : nullptr;
}

// Rotations and quaternions need all of their channels.
bool IsComplete(const KFCurveNode& node) {
    const int type = node.GetLayerType();
    const int needed = type == KFCL_EULER_XYZ ? 3 : type == KFCL_QUAT ? 4 : 0;
    if (needed > 0 && node.GetCount() != needed) return false;
    return node.HasChannels(needed) && node.ChannelCount() > 0;
}

// The values of one layer alone, one for each of `count` channels.
void EvaluateLayer(KFCurveNode& layer, double* values, int count, FbxTime time, int* last) {
    if (layer.GetLayerType() == KFCL_EULER_XYZ && layer.GetUseQuaternion() != 0 && IsComplete(layer)) {
        std::vector<double> angles(static_cast<std::size_t>(std::max(layer.GetValueCount(), 3)));
        layer.RotationNodeEvaluate(angles.data(), time, last, false);
        std::copy_n(angles.data(), std::min(count, 3), values);
        return;
    }
    for (int i = 0; i < count; ++i) {
        KFCurveNode* channel = ChannelOf(layer, i);
        if (channel && channel->FCurveGet()) {
            values[i] = channel->FCurveGet()->Evaluate(time, last);
        } else {
            values[i] = layer.GetLayerType() == KFCL_MULT ? 1.0 : 0.0;
        }
    }
}

FbxAMatrix RotationOf(const KFCurveNode& node, const double* angles) {
    FbxAMatrix matrix;
    FbxRotationOrder(node.GetRotationOrder()).V2M(matrix, FbxVector4(angles[0], angles[1], angles[2]));
    return matrix;
}

void WriteAngles(const KFCurveNode& node, double* out, const FbxAMatrix& rotation) {
    FbxVector4 angles;
    FbxRotationOrder(node.GetRotationOrder()).M2V(angles, rotation);
    for (int axis = 0; axis < 3; ++axis) {
        out[axis] = angles[axis];
    }
}

void MakeNearest(const KFCurveNode& node, double* angles, const FbxVector4& reference) {
    FbxVector4 nearest;
    FbxRotationOrder(node.GetRotationOrder())
        .V2VRef(nearest, FbxVector4(angles[0], angles[1], angles[2]), reference);
    for (int axis = 0; axis < 3; ++axis) {
        angles[axis] = nearest[axis];
    }
}

FbxTime WarpedTime(KFCurveNode* timeWarp, FbxTime time) {
    if (!timeWarp || !timeWarp->FCurveGet()) return time;
    time.SetSecondDouble(timeWarp->FCurveGet()->Evaluate(time));
    return time;
}

void ZeroLayer(KFCurveNode& layer, FbxTime start, FbxTime stop) {
    std::vector<double> zeros(static_cast<std::size_t>(std::max(layer.GetCount(), 4)));
    layer.GetZeroValues(zeros.data());
    for (int i = 0; i < layer.GetCount(); ++i) {
        KFCurve* curve = layer.Get(i)->FCurveGet();
        if (!curve) continue;
        KFCurve neutral;
        neutral.SetValue(static_cast<float>(zeros[static_cast<std::size_t>(i)]));
        curve->Replace(&neutral, start, stop, false, true);
    }
}

void ClearLayer(KFCurveNode& node, int id) {
    if (id != 0) {
        node.RemoveLayer(id);
        return;
    }
    for (int i = 0; i < node.GetCount(); ++i) {
        if (KFCurve* curve = node.Get(i)->FCurveGet()) curve->KeyClear();
    }
}

void TidyLayers(KFCurveNode& node, const FbxArray<int>* layerIds, int targetLayerId, unsigned int flags,
                FbxTime start, FbxTime stop) {
    if ((flags & eKFCurvePlotZeroLayers) && !layerIds) {
        const bool spareTarget = (flags & (eKFCurvePlotReplaceKeys | eKFCurvePlotReplaceCurves)) != 0;
        for (KFCurveNode* layer = &node; layer; layer = layer->LayerGet()) {
            if (!spareTarget || layer->GetLayerID() != targetLayerId) ZeroLayer(*layer, start, stop);
        }
        return;
    }
    for (int i = 0; layerIds && i < layerIds->GetCount(); ++i) {
        const int id = layerIds->GetAt(i);
        if (flags & eKFCurvePlotZeroLayers) {
            if (KFCurveNode* layer = node.LayerGet(id)) ZeroLayer(*layer, start, stop);
        } else if ((flags & eKFCurvePlotClearLayers) &&
                   !((flags & eKFCurvePlotReplaceKeys) && id == targetLayerId)) {
            ClearLayer(node, id);
        }
    }
}

// The layer of that id, made between two others if need be, but not behind the last one.
KFCurveNode* TargetLayer(KFCurveNode& node, int id) {
    KFCurveNode* layer = &node;
    while (layer && layer->GetLayerID() < id) {
        layer = layer->LayerGet();
    }
    if (!layer || layer->GetLayerID() == id) return layer;
    node.CreateLayerAt(id);
    return node.LayerGet(id);
}

void ReplaceCurves(KFCurveNode& target, KFCurveNode& plotted) {
    for (int i = 0; i < plotted.ChannelCount(); ++i) {
        KFCurveNode* channel = ChannelOf(target, i);
        if (!channel) continue;
        KFCurve* curve = ChannelOf(plotted, i)->FCurveGet()->Copy();
        if (const KFCurve* old = channel->FCurveGet()) {
            curve->SetColor(old->GetColor());
            curve->SetWasData(old->GetWasData());
            // The samples have none of their own.
            curve->SetValue(old->GetValue());
        }
        channel->FCurveReplace(curve);
    }
}

}  // namespace

// --- How layers combine ---

void AddValuesAlongLayerType_KFCL_ADD(KFCurveNode* node, double* out, const double* a, const double* b) {
    std::transform(a, a + node->ChannelCount(), b, out, std::plus<>());
}
void AddValuesAlongLayerType_KFCL_MULT(KFCurveNode* node, double* out, const double* a, const double* b) {
    std::transform(a, a + node->ChannelCount(), b, out, std::multiplies<>());
}
void AddValuesAlongLayerType_KFCL_EULER_XYZ(KFCurveNode* node, double* out, const double* a,
                                            const double* b) {
    WriteAngles(*node, out, RotationOf(*node, a) * RotationOf(*node, b));
}
void AddValuesAlongLayerType_KFCL_QUAT(KFCurveNode*, double* out, const double* a, const double* b) {
    const FbxQuaternion product =
        FbxQuaternion(a[0], a[1], a[2], a[3]).Product(FbxQuaternion(b[0], b[1], b[2], b[3]));
    std::copy_n(static_cast<const double*>(product), 4, out);
}

void AddValuesAlongLayerType(KFCurveNode* node, double* out, const double* a, const double* b) {
    switch (node->GetLayerType()) {
        case KFCL_EULER_XYZ:
            return AddValuesAlongLayerType_KFCL_EULER_XYZ(node, out, a, b);
        case KFCL_MULT:
            return AddValuesAlongLayerType_KFCL_MULT(node, out, a, b);
        case KFCL_QUAT:
            return AddValuesAlongLayerType_KFCL_QUAT(node, out, a, b);
        default:
            return AddValuesAlongLayerType_KFCL_ADD(node, out, a, b);
    }
}

void InverseValuesAlongLayerType(KFCurveNode* node, double* out, const double* in) {
    constexpr double kNoScale = 1e-6;
    const int type = node->GetLayerType();
    if (type == KFCL_EULER_XYZ) {
        WriteAngles(*node, out, RotationOf(*node, in).Inverse());
        return;
    }
    const int count = type == KFCL_QUAT ? 4 : node->ChannelCount();
    for (int i = 0; i < count; ++i) {
        if (type == KFCL_MULT) {
            out[i] = std::abs(in[i]) < kNoScale ? 1.0 : 1.0 / in[i];
        } else {
            out[i] = type == KFCL_QUAT && i == 3 ? in[i] : -in[i];
        }
    }
}

void KFCurve_CandidateEvaluateInLayersRecursive(KFCurveNode* node, double* values, FbxTime time,
                                                const FbxArray<int>* layerIds, int listPosition, int* last) {
    const int count = node->ChannelCount();
    std::vector<double> own(static_cast<std::size_t>(std::max(count, 4)));
    for (KFCurveNode* layer = node; layer; layer = layer->LayerGet()) {
        const int id = layer->GetLayerID();
        while (layerIds && listPosition < layerIds->GetCount() && layerIds->GetAt(listPosition) < id) {
            ++listPosition;
        }
        if (layerIds && listPosition >= layerIds->GetCount()) return;
        if (layerIds && layerIds->GetAt(listPosition) != id) continue;
        EvaluateLayer(*layer, own.data(), count, time, last);
        AddValuesAlongLayerType(node, values, values, own.data());
    }
}

// --- Solving ---

void KFCurve_PrepareForSolving(KFCurveNode* node, const FbxArray<int>* layerIds, int targetLayerId,
                               FbxArray<KFCurveNode*>& below, FbxArray<KFCurveNode*>& above) {
    for (KFCurveNode* layer = node; layer; layer = layer->LayerGet()) {
        const int id = layer->GetLayerID();
        if (id == targetLayerId || (layerIds && layerIds->Find(id) < 0)) continue;
        (id < targetLayerId ? below : above).Add(layer);
    }
}

void KFCURVE_SolveInLayers(KFCurveNode* node, double* result, const double* wanted, FbxTime time,
                           const FbxArray<KFCurveNode*>& below, const FbxArray<KFCurveNode*>& above,
                           int* last) {
    const int count = node->ChannelCount();
    std::copy_n(wanted, count, result);
    if (!IsComplete(*node)) return;
    std::vector<double> inverse(static_cast<std::size_t>(std::max(count, 4)));
    std::vector<double> own(inverse.size());
    const auto invert = [&](const FbxArray<KFCurveNode*>& layers) {
        node->GetZeroValues(inverse.data());
        for (int i = 0; i < layers.GetCount(); ++i) {
            EvaluateLayer(*layers[i], own.data(), count, time, last);
            AddValuesAlongLayerType(node, inverse.data(), inverse.data(), own.data());
        }
        InverseValuesAlongLayerType(node, inverse.data(), inverse.data());
    };
    // Each from its own side, which matters to rotations.
    if (below.GetCount() > 0) {
        invert(below);
        AddValuesAlongLayerType(node, result, inverse.data(), result);
    }
    if (above.GetCount() > 0) {
        invert(above);
        AddValuesAlongLayerType(node, result, result, inverse.data());
    }
}

void KFCurve_CandidateSolveInLayers(KFCurveNode* node, FbxVector4& result, const FbxVector4& wanted,
                                    FbxTime time, const FbxArray<KFCurveNode*>& below,
                                    const FbxArray<KFCurveNode*>& above, int* last,
                                    const FbxVector4& previous) {
    if (node->ChannelCount() > 4 || !IsComplete(*node)) return;
    double values[4] = {};
    KFCURVE_SolveInLayers(node, values, &wanted[0], time, below, above, last);
    if (node->GetLayerType() == KFCL_EULER_XYZ) MakeNearest(*node, values, previous);
    std::copy_n(values, node->ChannelCount(), &result[0]);
}

// --- Plotting ---

namespace {

// The node's structure with empty curves.
NodePtr EmptyCopyOf(KFCurveNode& node) {
    NodePtr copy(node.CloneTemplate(false, false, false, -1));
    for (int i = 0; i < node.ChannelCount(); ++i) {
        ChannelOf(*copy, i)->FCurveReplace(KFCurveCreate());
    }
    return copy;
}

// Appends a key to one channel.
void AppendKey(KFCurveNode& plotted, int channel, FbxTime time, const std::vector<double>& values) {
    ChannelOf(plotted, channel)
        ->FCurveGet()
        ->KeyAppendFast(time, static_cast<float>(values[static_cast<std::size_t>(channel)]));
}

// The values to plot, time by time.
class Sampler {
public:
    Sampler(KFCurveNode& node, const FbxArray<int>* layerIds, int targetLayerId, KFCurveNode* solve,
            bool useTimeWarp)
        : mNode(node),
          mLayerIds(layerIds),
          mSolve(solve),
          mTimeWarp(useTimeWarp ? node.TimeWarpGet() : nullptr),
          mCount(node.ChannelCount()),
          mValues(static_cast<std::size_t>(std::max(mCount, 4))) {
        if (solve) KFCurve_PrepareForSolving(&node, layerIds, targetLayerId, mBelow, mAbove);
    }

    const std::vector<double>& At(FbxTime time) {
        time = WarpedTime(mTimeWarp, time);
        if (mSolve) {
            EvaluateLayer(*mSolve, mValues.data(), mCount, time, &mLast);
            const FbxVector4 wanted(mValues[0], mValues[1], mValues[2], mValues[3]);
            FbxVector4 result;
            KFCurve_CandidateSolveInLayers(&mNode, result, wanted, time, mBelow, mAbove, &mLast, mPrevious);
            std::copy_n(&result[0], 4, mValues.data());
        } else {
            mNode.GetZeroValues(mValues.data());
            KFCurve_CandidateEvaluateInLayersRecursive(&mNode, mValues.data(), time, mLayerIds, 0, &mLast);
            if (mNode.GetLayerType() == KFCL_EULER_XYZ) MakeNearest(mNode, mValues.data(), mPrevious);
        }
        mPrevious = FbxVector4(mValues[0], mValues[1], mValues[2], mValues[3]);
        return mValues;
    }

private:
    KFCurveNode& mNode;
    const FbxArray<int>* mLayerIds;
    KFCurveNode* mSolve;
    KFCurveNode* mTimeWarp;
    int mCount;
    std::vector<double> mValues;
    FbxArray<KFCurveNode*> mBelow, mAbove;
    FbxVector4 mPrevious{0, 0, 0};
    int mLast = 0;
};

// A key at every period; the last one is the first after the stop.
NodePtr PlotAll(KFCurveNode& node, Sampler& sampler, FbxTime start, FbxTime stop, FbxTime period) {
    NodePtr plotted = EmptyCopyOf(node);
    for (FbxTime time = start;; time += period) {
        const std::vector<double>& values = sampler.At(time);
        for (int i = 0; i < node.ChannelCount(); ++i) {
            AppendKey(*plotted, i, time, values);
        }
        if (time > stop) return plotted;
    }
}

// Also samples at the keys of the layers and next to them, and keeps only the keys there.
NodePtr PlotSmart(KFCurveNode& node, Sampler& sampler, FbxTime start, FbxTime stop, FbxTime period,
                  const KSmartPlotOptions& options) {
    const int count = node.ChannelCount();
    std::vector<std::vector<KFCurveSmartMergeInfos>> layers;
    for (KFCurveNode* layer = &node; layer; layer = layer->LayerGet()) {
        auto& infos = layers.emplace_back(static_cast<std::size_t>(count));
        for (int i = 0; i < count; ++i) {
            KFCurveNode* channel = ChannelOf(*layer, i);
            if (channel) infos[static_cast<std::size_t>(i)].mCurve = channel->FCurveGet();
        }
    }
    // The layers of a rotation turn all of its angles, whichever has the keys.
    const int type = node.GetLayerType();
    const bool isRotation = type == KFCL_EULER_XYZ || type == KFCL_QUAT;
    FbxArray<int> channels;  // with a key at the next key time
    for (int i = 0; i < count; ++i) {
        channels.Add(i);
    }

    NodePtr all = EmptyCopyOf(node);
    NodePtr smart = EmptyCopyOf(node);
    const FbxTime offset = std::max(options.mSmartTimeOffset, FbxTime(1));
    FbxTime grid = start;
    FbxTime keyBefore = start;
    FbxTime nextKey = start;
    for (FbxTime previous = start - FbxTime(1);;) {
        FbxTime time = grid;
        const FbxTime beforeNext = nextKey == kFbxTimeInfinite ? nextKey : nextKey - offset;
        for (const FbxTime probe : {keyBefore + offset, beforeNext, nextKey}) {
            if (probe > previous && probe < time) time = probe;
        }
        const std::vector<double>& values = sampler.At(time);
        for (int i = 0; i < count; ++i) {
            AppendKey(*all, i, time, values);
        }
        if (time == nextKey) {
            for (int i = 0; i < channels.GetCount(); ++i) {
                AppendKey(*smart, channels[i], time, values);
            }
            keyBefore = time;
            nextKey = GetNextSmartPlotTime(time, layers, isRotation ? nullptr : &channels);
        }
        if (time > stop) break;
        if (time == grid) grid += period;
        previous = time;
    }
    if (options.mKeepAllPlottedKeys) return all;
    if (options.mBreakTangents) {
        KFCURVE_BreakTangents(smart.get(), all.get(), offset, options.mTangentBreakThreshold);
    }
    if (options.mIncreaseFidelity) {
        KFCURVE_IncreaseFidelity(smart.get(), all.get(), options.mFidelityTolerance,
                                 options.mFidelitySubdivisions, options.mFidelityBreakTangents, offset,
                                 options.mTangentBreakThreshold);
    }
    return smart;
}

}  // namespace

void KFCurve_PlotInLayers(KFCurveNode* node, const FbxArray<int>* layerIds, int targetLayerId,
                          unsigned int flags, FbxTime start, FbxTime stop, FbxTime period,
                          KFCurveNode* output, KFCurveNode* solve, bool useTimeWarp,
                          const KSmartPlotOptions* options) {
    const bool isBounded = start > kFbxTimeMinusInfinite && start <= stop && stop < kFbxTimeInfinite;
    if (period <= FbxTime(0) || !isBounded || stop > kFbxTimeInfinite - period) return;
    if (!IsComplete(*node) || (solve && node->ChannelCount() > 4)) return;

    NodePtr plotted;
    Sampler sampler(*node, layerIds, targetLayerId, solve, useTimeWarp);
    const bool isSmart = options && options->mSmartPlot;
    const bool isWarped = useTimeWarp && node->TimeWarpGet();
    if (isSmart && !layerIds && !solve && !isWarped && KFCURVE_IsAllSameInterpolation(node, kKeyConstant)) {
        plotted = EmptyCopyOf(*node);
        KFCURVE_ConstantCurveMerge(plotted.get(), node, start, stop);
    } else if (isSmart) {
        plotted = PlotSmart(*node, sampler, start, stop, period, *options);
    } else {
        plotted = PlotAll(*node, sampler, start, stop, period);
    }

    TidyLayers(*node, layerIds, targetLayerId, flags, start, stop);
    if (output) ReplaceCurves(*output, *plotted);
    if (!(flags & (eKFCurvePlotReplaceKeys | eKFCurvePlotReplaceCurves))) return;
    KFCurveNode* target = TargetLayer(*node, targetLayerId);
    if (!target) return;
    if (flags & eKFCurvePlotReplaceKeys) {
        target->Replace(plotted.get(), start, stop);
    } else {
        ReplaceCurves(*target, *plotted);
    }
}

}  // namespace fbxsdk
