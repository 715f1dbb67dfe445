// Operations on animation data that readers, writers and tools share. They keep no state and edit scene
// objects: one thread at a time.
#pragma once

#include <cstdint>

#include "fbxsdk/animation/fbxanimcurvedef.h"
#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxAnimCurveKFCurve;
class FbxMultiMap;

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
    // their times. Unroll rotations first, since the ends keep the slope that a jump beside them gives. The
    // definitions stay the caller's. What was created before a failure stays in the scene. Gives an
    // ESplitStatus.
    static int SplitAnimationIntoMultipleStacks(FbxScene* scene,
                                                const FbxArray<FbxAnimSplitDef*>& definitions,
                                                FbxAnimStack* source, FbxArray<FbxAnimStack*>& stacks);
    // Connects the source property's curves, on every layer, to the destination as well: an edit shows in
    // both. A channel that had a curve already goes on playing that one.
    static void ShareAnimCurves(FbxProperty& destination, FbxProperty& source, FbxScene* scene);
    // Takes the curve node off the property. When it drives nothing else it ends.
    static void ReleaseCurveNode(FbxProperty& property, FbxAnimCurveNode& curveNode);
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

    // ---- The way into the legacy curve nodes, in which files before version 7 hold their animation:
    // fbxanimutilities_legacy.cpp. The handles own nothing, and may be null: then nothing happens, and the
    // answers are 0 or null.
    class CurveNodeIntfce {
    public:
        explicit CurveNodeIntfce(KFCurveNode* node = nullptr) : mNode(node) {}

        KFCurveNode* GetHandle() const { return mNode; }
        // The child; null outside the list.
        KFCurveNode* GetHandle(unsigned int index) const;
        int GetCount() const;
        const char* GetTimeWarpName() const;
        CurveNodeIntfce GetTimeWarp() const;
        CurveNodeIntfce GetLayer(int id) const;
        // The keyed curve of a child, or the node's own for -1.
        KFCurve* GetCurveHandle(int index = -1) const;
        // The old curve stays, for those who have it.
        void SetCurveHandle(KFCurve* curve, int index = -1);
        CurveNodeIntfce FindRecursive(const char* name) const;

    private:
        KFCurveNode* ChildOrSelf(int index) const;

        KFCurveNode* mNode;
    };

    // A keyed curve, bare or that of an animation curve.
    class CurveIntfce {
    public:
        explicit CurveIntfce(KFCurve* curve) : mKeyed(curve) {}
        explicit CurveIntfce(FbxAnimCurve* curve);

        float GetValue() const;
        void SetValue(float value);
        int KeyGetCount() const;
        KFCurve* GetCurveHandle() const;
        // The animation curve takes the keyed curve over. Nothing for a bare one.
        void SetCurveHandle(KFCurve* curve);
        // The type is 1, constant, without a curve.
        unsigned int GetPreExtrapolation() const;
        unsigned int GetPreExtrapolationCount() const;
        unsigned int GetPostExtrapolation() const;
        unsigned int GetPostExtrapolationCount() const;

    private:
        friend class FbxAnimUtilities;

        KFCurve* mKeyed = nullptr;
        FbxAnimCurveKFCurve* mCurve = nullptr;
    };

    // The time warps by which legacy curves go that are read or written next, for the whole process. The set
    // is borrowed: install null when done.
    static void SetTimeWarpSet(FbxMultiMap* set);
    // New nodes, for the caller to end with DestroyCurveNode: an empty one, and what the current record
    // holds, with a reference node's channels if there is one.
    static CurveNodeIntfce CreateCurveNode(const char* name);
    static CurveNodeIntfce CreateCurveNode(FbxIO* io);
    static CurveNodeIntfce CreateCurveNode(FbxIO* io, const CurveNodeIntfce& reference, bool onlyDefaults);
    // A time warp with the curve's own keys; the name is for a curve without one.
    static CurveNodeIntfce CreateTimeWarpNode(FbxAnimCurve* curve, const char* name);
    // The legacy image of a curve node, which ReleaseCurveNode ends.
    static CurveNodeIntfce GrabCurveNode(FbxAnimCurveNode* curveNode);
    static void ReleaseCurveNode(FbxAnimCurveNode* curveNode);
    // What the current record holds, into the channels that the node has.
    static void RestrieveCurveNode(CurveNodeIntfce& node, FbxIO* io);
    static void StoreCurveNode(CurveNodeIntfce& node, FbxIO* io);
    // The curve of a node without children stays, for those who have it.
    static void DestroyCurveNode(CurveNodeIntfce& node);
    static void DestroyCurve(CurveIntfce& curve);
    static void CopyFrom(FbxAnimCurve* curve, const CurveIntfce& source);
    // Gives the legacy node the time warp that the curve node has, out of the take's set.
    static void ConnectTimeWarp(FbxAnimCurveNode* curveNode, CurveNodeIntfce& node, const FbxMultiMap& nodes);
    // Brings what all layers and the time warp make of the keys into the first layer, the only one left. What
    // would take more than that many samples stays as it is. Answers how many it took.
    static std::int64_t MergeLayerAndTimeWarp(CurveNodeIntfce& node, std::int64_t maxSamples);
};

}  // namespace fbxsdk
