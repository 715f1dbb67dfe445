#include "fbxsdk/curves/kfcurvefilter.h"

#include "fbxsdk/curves/kfcurve.h"
#include "fbxsdk/curves/kfcurvenode.h"

namespace fbxsdk {

void IsAllSameInterpolationRecursive(KFCurveNode* node, unsigned int interpolation, bool withLayers,
                                     bool& allSame, bool& anyKey) {
    if (withLayers && node->LayerGet()) {
        IsAllSameInterpolationRecursive(node->LayerGet(), interpolation, true, allSame, anyKey);
    }
    for (int i = 0; i < node->GetCount(); ++i) {
        IsAllSameInterpolationRecursive(node->Get(i), interpolation, withLayers, allSame, anyKey);
    }
    const KFCurve* curve = node->FCurveGet();
    for (int i = 0; curve && i < curve->KeyGetCount(); ++i) {
        anyKey = true;
        if (!(curve->KeyGetInterpolation(i) & interpolation)) allSame = false;
    }
}

bool KFCURVE_IsAllSameInterpolation(KFCurveNode* node, unsigned int interpolation, bool withLayers) {
    bool allSame = true;
    bool anyKey = false;
    IsAllSameInterpolationRecursive(node, interpolation, withLayers, allSame, anyKey);
    return anyKey && allSame;
}

}  // namespace fbxsdk
