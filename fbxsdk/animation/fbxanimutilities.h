// Operations on animation data that readers, writers and tools share. They keep no state and edit scene
// objects: one thread at a time.
#pragma once

#include "fbxsdk/animation/fbxanimcurvedef.h"
#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxAnimUtilities {
public:
    // A part of a stack that becomes a stack of its own; both ends are kept.
    struct FbxAnimSplitDef {
        FbxString mName;
        FbxTime mStart;
        FbxTime mStop;
    };
    enum ESplitStatus : int {
        eSplitDone = 0,
        eSplitBadArguments = 1,
        eSplitFailed = 2,
        eSplitCompositeSkipped = 3
    };

    // Whether any property of the object has a curve with a key.
    static bool IsAnimated(FbxObject* object);
    // Whether that channel of a top-level property has one.
    static bool IsChannelAnimated(FbxObject* object, const char* propertyName, const char* channelName);

    // Makes a stack for each definition, with copies of the layers and of the keys in the range; keys keep
    // their times. The definitions stay the caller's. What was created before a failure stays in the scene.
    // Gives an ESplitStatus.
    static int SplitAnimationIntoMultipleStacks(FbxScene* scene,
                                                const FbxArray<FbxAnimSplitDef*>& definitions,
                                                FbxAnimStack* source, FbxArray<FbxAnimStack*>& stacks);
    // Connects the source property's curves, on every layer, to the destination as well: an edit shows in
    // both.
    static void ShareAnimCurves(FbxProperty& destination, FbxProperty& source, FbxScene* scene);
    // Whether two curves have equal default values, keys and tangents.
    static bool CompareCurves(FbxAnimCurve* a, FbxAnimCurve* b);

    // Replace the destination's keys by samples of the source, with one kind of key for all or each with the
    // source's kind at its time.
    static void Resample(FbxAnimCurve& source, FbxAnimCurve& destination, const FbxTime& start,
                         const FbxTime& stop, const FbxTime& period,
                         FbxAnimCurveDef::EInterpolationType interpolation,
                         FbxAnimCurveDef::ETangentMode tangentMode, bool addStopKey = false);
    static void Resample(FbxAnimCurve& source, FbxAnimCurve& destination, const FbxTime& start,
                         const FbxTime& stop, const FbxTime& period, bool addStopKey = false);
    // The same in place; infinite times stand for the curve's first and last key.
    static void Resample(FbxAnimCurve& curve, FbxTime start, FbxTime stop, const FbxTime& period,
                         bool alignStart = false);
};

}  // namespace fbxsdk
