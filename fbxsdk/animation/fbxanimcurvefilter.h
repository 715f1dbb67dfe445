// The base of the curve filters. A filter is a plain object: make one, set its parameters, apply it to a
// stack, to an object on a stack, to a curve node, to an array of curves or to one curve, and drop it. It
// keeps nothing else between calls. A status may be null; a filter that fails sets code 1 with its own
// message.
#pragma once

#include <memory>

#include "fbxsdk/base/fbxrotationorder.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxAnimCurveFilter {
public:
    virtual ~FbxAnimCurveFilter() = default;
    virtual const char* GetName() const { return nullptr; }

    // Whether the filter would change something, or may run. The array form always says yes.
    virtual bool NeedApply(FbxAnimStack* stack, FbxStatus* status = nullptr);
    virtual bool NeedApply(FbxObject* object, FbxAnimStack* stack, FbxStatus* status = nullptr);
    virtual bool NeedApply(FbxAnimCurveNode& curveNode, FbxStatus* status = nullptr);
    virtual bool NeedApply(FbxAnimCurve** curves, int count, FbxStatus* status = nullptr);
    virtual bool NeedApply(FbxAnimCurve& curve, FbxStatus* status = nullptr);

    // The array form succeeds whatever the single curves say: to know, apply the filter to each.
    virtual bool Apply(FbxAnimStack* stack, FbxStatus* status = nullptr);
    virtual bool Apply(FbxObject* object, FbxAnimStack* stack, FbxStatus* status = nullptr);
    virtual bool Apply(FbxAnimCurveNode& curveNode, FbxStatus* status = nullptr);
    virtual bool Apply(FbxAnimCurve** curves, int count, FbxStatus* status = nullptr);
    virtual bool Apply(FbxAnimCurve& curve, FbxStatus* status = nullptr) = 0;

    // Back to the parameters of a new filter.
    virtual void Reset();
    virtual void UpdateProgressInformation(FbxTime /*start*/, FbxTime /*stop*/) {}

    // The times that the filter may change; all of them at first.
    const FbxTime& GetStartTime() const { return mStart; }
    void SetStartTime(const FbxTime& time) { mStart = time; }
    const FbxTime& GetStopTime() const { return mStop; }
    void SetStopTime(const FbxTime& time) { mStop = time; }
    // The first and the last key that the time range touches; -1 without keys.
    int GetStartKey(FbxAnimCurve& curve) const;
    int GetStopKey(FbxAnimCurve& curve) const;

    // The offset by whole turns that brings a rotation, or its flipped equivalent (then the answer is true),
    // next to the reference.
    static bool GetContinuousOffset(FbxRotationOrder& order, FbxVector4& offset, const FbxVector4& value,
                                    const FbxVector4& reference);
    static void GetKFCurvesFromAnimCurve(FbxAnimCurve** curves, int count, KFCurve** result,
                                         int& resultCount);

protected:
    struct DestroyCurve {
        void operator()(FbxAnimCurve* curve) const;
    };
    using WorkingCurve = std::unique_ptr<FbxAnimCurve, DestroyCurve>;
    // A copy to work on, in the curve's scene if it has one. Null when it can't be made.
    static WorkingCurve CopyOf(FbxAnimCurve& curve, const char* name, bool withKeys = true);
    // Whether the curve belongs to a rotation that is interpolated by quaternions: the keys of its angles
    // count together, so that a reducer leaves them.
    static bool IsByQuaternions(const FbxAnimCurve& curve);
    // Reports a failure, if there is a status, and answers false.
    static bool Fail(FbxStatus* status, const char* message);

    FbxTime mStart{FbxTime::kMinusInfinite};
    FbxTime mStop{FbxTime::kInfinite};
};

}  // namespace fbxsdk
