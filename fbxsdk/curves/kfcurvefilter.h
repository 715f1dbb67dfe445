// Filters that rework the keys of legacy curve nodes and of plain keyed curves, and functions over all keyed
// curves of such a tree. A filter is a plain object of its caller's and keeps its settings, its time span and
// its last failure until Reset. Not thread-safe.
#pragma once

#include "fbxsdk/base/fbxeuler.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class KFCurveFilter {
public:
    explicit KFCurveFilter(const char* name) : mName(name) {}  // the name isn't copied
    KFCurveFilter(const KFCurveFilter&) = delete;
    KFCurveFilter& operator=(const KFCurveFilter&) = delete;
    virtual ~KFCurveFilter() = default;

    // Whether Apply would change something; the plain filter always says yes.
    virtual bool NeedApply(KFCurveNode* node, bool recursive);
    virtual bool NeedApply(KFCurve** curves, int count);
    virtual bool NeedApply(KFCurve* curve);
    // False after a failure, which the status explains; the curves are then unchanged.
    virtual bool Apply(KFCurveNode* node, bool recursive) = 0;
    virtual bool Apply(KFCurve** curves, int count) = 0;
    virtual bool Apply(KFCurve* curve) = 0;
    virtual void Reset();
    virtual void UpdateProgressInformation(FbxTime, FbxTime) {}

    const char* GetName() const { return mName; }
    FbxTime& GetStartTime() { return mStart; }
    FbxTime& GetStopTime() { return mStop; }
    void SetStartTime(const FbxTime& time) { mStart = time; }
    void SetStopTime(const FbxTime& time) { mStop = time; }
    // The last key not after the start (stop) time; -1 for a curve without keys.
    int GetStartKey(const KFCurve& curve) const;
    int GetStopKey(const KFCurve& curve) const;
    const FbxStatus& GetStatus() const { return mStatus; }

protected:
    bool Fail(const char* message);

    const char* mName;
    FbxTime mStart = kFbxTimeMinusInfinite;
    FbxTime mStop = kFbxTimeInfinite;
    FbxStatus mStatus;
};

// Gives curves, or the children of a node, keys at the same times.
class KFCurveFilterKeySync : public KFCurveFilter {
public:
    KFCurveFilterKeySync() : KFCurveFilter("FCurve Key Synchronizer") {}
    bool NeedApply(KFCurveNode* node, bool recursive) override;
    bool NeedApply(KFCurve** curves, int count) override;
    bool NeedApply(KFCurve*) override { return false; }
    bool Apply(KFCurveNode* node, bool recursive) override;
    bool Apply(KFCurve** curves, int count) override;
    bool Apply(KFCurve* curve) override;
};

// Makes the Euler angles of a rotation continuous from key to key.
class KFCurveFilterUnroll : public KFCurveFilter {
public:
    KFCurveFilterUnroll();
    bool Apply(KFCurveNode* node, bool recursive) override;
    bool Apply(KFCurve** curves, int count) override;
    bool Apply(KFCurve* curve) override;
    void Reset() override;
    bool DoUnroll(KFCurveNode* node);

    double GetQualityTolerance() const { return mQualityTolerance; }
    void SetQualityTolerance(double tolerance) { mQualityTolerance = tolerance; }
    // Keep the reference where the straight way between two keys is far from the true rotation.
    bool GetTestForPath() const { return mTestForPath; }
    void SetTestForPath(bool test) { mTestForPath = test; }

private:
    double mQualityTolerance;
    bool mTestForPath;
    FbxEuler::EOrder mRotationOrder = FbxEuler::eEulerXYZ;
};

// Puts keys where the Euler angles of a rotation jump too far between two keys.
class KFCurveFilterGimbleKiller : public KFCurveFilter {
public:
    KFCurveFilterGimbleKiller() : KFCurveFilter("Gimble Killer") {}
    bool Apply(KFCurveNode* node, bool recursive) override;
    bool Apply(KFCurve** curves, int count) override;
    bool Apply(KFCurve* curve) override;
    void Reset() override;

    bool GetApplyKeySyncFilter() const { return mApplyKeySyncFilter; }
    void SetApplyKeySyncFilter(bool apply) { mApplyKeySyncFilter = apply; }

private:
    bool Subdivide(KFCurve* const* curves, FbxEuler::EOrder order);

    bool mApplyKeySyncFilter = true;
};

// Runs the rotation filter that the global option names, if any, on a node.
void KFCURVE_ApplyRotationFilter(KFCurveNode* node, FbxTime start, FbxTime stop);
// Changes nothing: constant keys are reduced on animation curves, not on legacy nodes.
inline void KFCURVE_ApplyConstantKeyReducer(KFCurveNode*, FbxTime, FbxTime) {}

// Whether the tree holds keys and every one has one of the interpolation bits asked for (2 constant, 4
// linear, 8 cubic).
bool KFCURVE_IsAllSameInterpolation(KFCurveNode* node, unsigned int interpolation, bool withLayers = true);
// Its worker: clears allSame at a key that differs, sets anyKey at any key.
void IsAllSameInterpolationRecursive(KFCurveNode* node, unsigned int interpolation, bool withLayers,
                                     bool& allSame, bool& anyKey);

}  // namespace fbxsdk
