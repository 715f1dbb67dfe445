// Functions over all keyed curves of a legacy curve-node tree.
#pragma once

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// Whether the tree holds keys and every one has one of the interpolation bits asked for (2 constant, 4
// linear, 8 cubic).
bool KFCURVE_IsAllSameInterpolation(KFCurveNode* node, unsigned int interpolation, bool withLayers = true);
// Its worker: clears allSame at a key that differs, sets anyKey at any key.
void IsAllSameInterpolationRecursive(KFCurveNode* node, unsigned int interpolation, bool withLayers,
                                     bool& allSame, bool& anyKey);

}  // namespace fbxsdk
