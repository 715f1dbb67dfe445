// Process-wide options of the curve engine, and the conversions between a key's auto value, slopes and TCB
// values. An auto value mixes the secants to the neighbouring keys: 0 is their mean, 100 the side's own one,
// -100 the other; beyond 500 either way it overshoots. Slopes are in value units per second. No locks.
#pragma once

#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxMultiMap;

// --- Options: the getter answers what the setter stored, unchecked ---
FbxTime KFCURVE_GetPlotPeriod();
void KFCURVE_SetPlotPeriod(FbxTime period);
// 1 gimbal killer, 2 unroll, anything else none.
int KFCURVE_GetRotationFilterToApply();
void KFCURVE_SetRotationFilterToApply(int filter);
double KFCURVE_GetRotationFilterUnrollQuality();
void KFCURVE_SetRotationFilterUnrollQuality(double quality);
bool KFCURVE_GetRotationFilterUnrollTestForPath();
void KFCURVE_SetRotationFilterUnrollTestForPath(bool test);
bool KFCURVE_GetUseConstantKeyReducer();
void KFCURVE_SetUseConstantKeyReducer(bool use);
double KFCURVE_GetUseConstantKeyReducerTranslationThreshold();
void KFCURVE_SetUseConstantKeyReducerTranslationThreshold(double threshold);
double KFCURVE_GetUseConstantKeyReducerRotationThreshold();
void KFCURVE_SetUseConstantKeyReducerRotationThreshold(double threshold);
double KFCURVE_GetUseConstantKeyReducerScalingThreshold();
void KFCURVE_SetUseConstantKeyReducerScalingThreshold(double threshold);
double KFCURVE_GetUseConstantKeyReducerDefaultThreshold();
void KFCURVE_SetUseConstantKeyReducerDefaultThreshold(double threshold);
bool KFCURVE_GetUseConstantKeyReducerOnDevices();
void KFCURVE_SetUseConstantKeyReducerOnDevices(bool use);
bool KFCURVE_GetConstantKeyReducerKeepOneKey();
void KFCURVE_SetConstantKeyReducerKeepOneKey(bool keep);
bool KFCURVE_GetPlotOnFrame();
void KFCURVE_SetPlotOnFrame(bool onFrame);
bool KFCURVE_GetPlotTranslationOnRootOnly();
void KFCURVE_SetPlotTranslationOnRootOnly(bool rootOnly);
bool KFCURVE_GetPreciseTimeDiscontinuities();
void KFCURVE_SetPreciseTimeDiscontinuities(bool precise);
bool KFCURVE_GetTCB4051EvalMode();
void KFCURVE_SetTCB4051EvalMode(bool on);

// --- Secants to the previous and the next key. A single key leaves both untouched. ---
void KFCURVE_ComputeToLeftAndToRight(double& toLeft, double& toRight, const KFCurve* curve, int index);

// Beyond this auto value, either way, a part of the slope doesn't come from the secants, and stays as it is
// when the curve is scaled.
constexpr double kAutoOvershootAt = 500.0;

// --- Slope from auto value ---
void KFCURVE_ComputeLeftBezierFromAuto(double& slope, double& autoValue, double& toLeft, double& toRight);
void KFCURVE_ComputeRightBezierFromAuto(double& slope, double& autoValue, double& toLeft, double& toRight);
void KFCURVE_ComputeBezierFromAuto(double& leftSlope, double& rightSlope, double& leftAuto, double& rightAuto,
                                   double& toLeft, double& toRight);
// --- Auto value from slope; a slope within 1e-5 of 0 is set to 0 ---
void KFCURVE_ComputeLeftAutoFromBezier(double& autoValue, double& slope, double& toLeft, double& toRight);
void KFCURVE_ComputeRightAutoFromBezier(double& autoValue, double& slope, double& toLeft, double& toRight);
void KFCURVE_ComputeAutoFromBezier(double& leftAuto, double& rightAuto, double& leftSlope, double& rightSlope,
                                   double& toLeft, double& toRight);

// --- The same for a key, with the secants to its neighbours. A curve without keys gives 0. ---
void KFCURVE_ComputeLeftBezierFromAutoForKey(double& slope, double& autoValue, const KFCurve* curve,
                                             int index);
void KFCURVE_ComputeRightBezierFromAutoForKey(double& slope, double& autoValue, const KFCurve* curve,
                                              int index);
void KFCURVE_ComputeLeftAutoFromBezierForKey(double& autoValue, double& slope, const KFCurve* curve,
                                             int index);
void KFCURVE_ComputeRightAutoFromBezierForKey(double& autoValue, double& slope, const KFCurve* curve,
                                              int index);
void KFCURVE_ComputeBezierFromAutoForKey(double& leftSlope, double& rightSlope, double& leftAuto,
                                         double& rightAuto, const KFCurve* curve, int index);
void KFCURVE_ComputeAutoFromBezierForKey(double& leftAuto, double& rightAuto, double& leftSlope,
                                         double& rightSlope, const KFCurve* curve, int index);

// The auto value for a slope that overshoots. Slopes next to 0 count, too: in a large unit they are common.
double KFCURVE_ComputeOvershootForKey(double slope, const KFCurve* curve, int index, bool left);

// Slope of a progressively clamped key; both sides get the same one.
void KFCURVE_ComputeProgressiveClampedTangents(double& left, double& right, const KFCurve* curve, int index);
// The TCB values that give a key the two slopes. `tension` is read too.
void KFCURVE_ComputeTCBFromBezierForKey(double& tension, double& continuity, double& bias,
                                        double leftDerivative, double rightDerivative, const KFCurve* curve,
                                        int index);

// --- Time warps of the take being read or written, by nick number. The set is borrowed. ---
void KFCurve_SetTWSet(FbxMultiMap* set);
KFCurveNode* KFCurve_FindTWFromNickNumber(int nickNumber);
bool KFCurve_FindNickNumberFromTW(int& nickNumber, KFCurveNode* timeWarp);

}  // namespace fbxsdk
