// What a curve plays outside its keys where it repeats them or goes on with their slope, and the same as keys
// of its own: a curve that gets another end key repeats another stretch. Plain functions without state.
#pragma once

#include "fbxsdk/base/fbxtime.h"

namespace fbxsdk {

class KFCurve;

// Whether a key added outside the others, on either side, would change what the curve plays there.
bool KFCURVE_MovesOutside(const KFCurve& curve);

// Gives a curve that moves outside its keys more of them, in whole cycles, until they reach both times. It
// goes on playing as before, also beyond these times if it moves on one side alone or on both alike. Very
// many cycles stay unwritten.
void KFCURVE_KeyCycles(KFCurve& curve, FbxTime start, FbxTime stop);

}  // namespace fbxsdk
