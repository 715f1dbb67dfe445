// Turns the layers of a legacy curve node into plain keys, and solves for what one layer has to hold. Layers
// are given by their ids in rising order; null means all of them.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fbxvector4.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

struct KSmartPlotOptions;

// What KFCurve_PlotInLayers does with its result and with the layers.
enum EKFCurvePlotFlag : unsigned int {
    eKFCurvePlotClearLayers = 0x2,  // the listed layers lose their keys (the base layer) or go (the others)
    eKFCurvePlotZeroLayers = 0x4,   // the layers get neutral values over the span
    eKFCurvePlotReplaceKeys = 0x8,  // the result replaces the target layer's keys of the span
    eKFCurvePlotReplaceCurves = 0x10,  // the result replaces the target layer's curves
};

// Samples the node from the start to the first time after the stop. With a solve node the result is what the
// target layer must hold for all layers to give the solve node's values. The output node gets the result as
// well. Smart options give it fewer keys (kfcurvesmartplot.h). Nothing changes for a period of 0 or less, an
// infinite or empty span, or a rotation or a quaternion without all of its channels.
void KFCurve_PlotInLayers(KFCurveNode* node, const FbxArray<int>* layerIds, int targetLayerId,
                          unsigned int flags, FbxTime start, FbxTime stop, FbxTime period,
                          KFCurveNode* output = nullptr, KFCurveNode* solve = nullptr,
                          bool useTimeWarp = true, const KSmartPlotOptions* options = nullptr);

// Combines the values of the node's layers with those in `values`: one for each channel.
void KFCurve_CandidateEvaluateInLayersRecursive(KFCurveNode* node, double* values, FbxTime time,
                                                const FbxArray<int>* layerIds, int listPosition, int* last);

// How layers of the node's type combine, and what undoes one. A scale near 0 can't be undone and counts as 1.
void AddValuesAlongLayerType(KFCurveNode* node, double* out, const double* a, const double* b);
void AddValuesAlongLayerType_KFCL_ADD(KFCurveNode* node, double* out, const double* a, const double* b);
void AddValuesAlongLayerType_KFCL_MULT(KFCurveNode* node, double* out, const double* a, const double* b);
void AddValuesAlongLayerType_KFCL_EULER_XYZ(KFCurveNode* node, double* out, const double* a, const double* b);
void AddValuesAlongLayerType_KFCL_QUAT(KFCurveNode* node, double* out, const double* a, const double* b);
void InverseValuesAlongLayerType(KFCurveNode* node, double* out, const double* in);

// The layers below and above the target.
void KFCurve_PrepareForSolving(KFCurveNode* node, const FbxArray<int>* layerIds, int targetLayerId,
                               FbxArray<KFCurveNode*>& below, FbxArray<KFCurveNode*>& above);
// What the target layer must hold between them: one value for each channel.
void KFCURVE_SolveInLayers(KFCurveNode* node, double* result, const double* wanted, FbxTime time,
                           const FbxArray<KFCurveNode*>& below, const FbxArray<KFCurveNode*>& above,
                           int* last);
// The same, with the angles of a rotation nearest to the previous ones; for nodes of at most four channels.
void KFCurve_CandidateSolveInLayers(KFCurveNode* node, FbxVector4& result, const FbxVector4& wanted,
                                    FbxTime time, const FbxArray<KFCurveNode*>& below,
                                    const FbxArray<KFCurveNode*>& above, int* last,
                                    const FbxVector4& previous);

}  // namespace fbxsdk
