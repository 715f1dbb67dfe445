// Smart plotting: keys only where the layers of a legacy curve node have keys, refined until they follow the
// densely plotted curves. The target gets the keys, the reference is the dense plot.
#pragma once

#include <vector>

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

struct KSmartPlotOptions {
    bool mSmartPlot = false;
    bool mBreakTangents = true;
    double mTangentBreakThreshold = 1.0;  // value units per second
    FbxTime mSmartTimeOffset{1176000};    // 1/120 s: how far from a key its slopes are measured
    bool mIncreaseFidelity = true;
    double mFidelityTolerance = 0.25;
    bool mFidelityBreakTangents = true;
    int mFidelitySubdivisions = 2;
    bool mSpare = true;  // stored only
    bool mKeepAllPlottedKeys = false;
};

// For callers that keep the settings of a merge together.
struct KMergeLayerOptions {
    FbxTime mStart = kFbxTimeMinusInfinite;
    FbxTime mStop = kFbxTimeInfinite;
    FbxTime mPlotPeriod{4704000};  // 1/30 s
    KSmartPlotOptions mSmartPlot;
};

// A source curve and its next key.
struct KFCurveSmartMergeInfos {
    KFCurve* mCurve = nullptr;
    int mNextKey = 0;
};

// The first key after the time over all layers, or plus infinity. Each layer has an entry for each channel;
// `channels` gets those with a key at the result.
FbxTime GetNextSmartPlotTime(FbxTime time, std::vector<std::vector<KFCurveSmartMergeInfos>>& layers,
                             FbxArray<int>* channels);

// Breaks the tangents of keys that arrive or leave otherwise than the reference, and takes over its slopes.
void KFCURVE_BreakTangentAt(int key, KFCurve* target, KFCurve* reference, FbxTime probe, double threshold);
void KFCURVE_BreakTangents(KFCurveNode* target, KFCurveNode* reference, FbxTime probe, double threshold);

// Adds keys where the target differs from the reference by more than the tolerance. With
// `synchroniseChannels` the other channels get keys at the same times.
void KFCURVE_IncreaseFidelity(KFCurveNode* target, KFCurveNode* reference, double tolerance, int subdivisions,
                              bool breakTangents, FbxTime probe, double threshold,
                              bool synchroniseChannels = false, FbxArray<KFCurve*>* targets = nullptr,
                              FbxArray<KFCurve*>* references = nullptr);
void KFCURVE_IncreaseFidelityRecursive(FbxTime from, FbxTime to, KFCurve* target, KFCurve* reference,
                                       double tolerance, int subdivisions, bool breakTangents, FbxTime probe,
                                       double threshold, bool synchroniseChannels,
                                       FbxArray<KFCurve*>* targets, FbxArray<KFCurve*>* references);
void KFCURVE_IncreaseFidelityAddKey(FbxTime time, double value, KFCurve* target, KFCurve* reference,
                                    bool breakTangent, FbxTime probe, double threshold);

// Merges the layers of a source whose keys are all constant into constant keys.
void KFCURVE_ConstantCurveMerge(KFCurveNode* destination, KFCurveNode* source, FbxTime start, FbxTime stop);

// The rotation that turns the direction from the origin to a onto the one to b. Three doubles each.
void AxisAlignmentInEulerAngle(const double* origin, const double* a, const double* b, double* euler);

}  // namespace fbxsdk
