// Removes the jumps of Euler rotation curves where an angle wraps around or turns into its flipped
// equivalent: each key takes the triple nearest to the key before it. Works on the X, Y and Z curves of one
// rotation together.
#pragma once

#include "fbxsdk/animation/fbxanimcurvefilter.h"

namespace fbxsdk {

class FbxAnimCurveFilterUnroll : public FbxAnimCurveFilter {
public:
    FbxAnimCurveFilterUnroll();

    const char* GetName() const override { return "Unroll Filter"; }
    bool NeedApply(FbxAnimCurveNode& curveNode, FbxStatus* status = nullptr) override;
    bool NeedApply(FbxAnimCurve** curves, int count, FbxStatus* status = nullptr) override;
    bool Apply(FbxAnimCurveNode& curveNode, FbxStatus* status = nullptr) override;
    bool Apply(FbxAnimCurve** curves, int count, FbxStatus* status = nullptr) override;
    void Reset() override;

    // These refuse: the filter needs three curves.
    bool NeedApply(FbxAnimStack*, FbxStatus* = nullptr) override { return false; }
    bool NeedApply(FbxObject*, FbxAnimStack*, FbxStatus* = nullptr) override { return false; }
    bool NeedApply(FbxAnimCurve&, FbxStatus* = nullptr) override { return false; }
    bool Apply(FbxAnimStack*, FbxStatus* = nullptr) override { return false; }
    bool Apply(FbxObject*, FbxAnimStack*, FbxStatus* = nullptr) override { return false; }
    bool Apply(FbxAnimCurve&, FbxStatus* = nullptr) override { return false; }

    double GetQualityTolerance() const { return mQualityTolerance; }
    void SetQualityTolerance(double tolerance) { mQualityTolerance = tolerance; }
    // Keep the reference where the straight way between two keys is far from the true rotation.
    bool GetTestForPath() const { return mTestForPath; }
    void SetTestForPath(bool test) { mTestForPath = test; }
    // Give flipped keys with user tangents auto tangents.
    bool GetForceAutoTangents() const { return mForceAutoTangents; }
    void SetForceAutoTangents(bool force) { mForceAutoTangents = force; }
    // Without it a curve node is unrolled in the order of the node that it turns, and curves in XYZ order.
    void SetRotationOrder(FbxEuler::EOrder order) {
        mRotationOrder = order;
        mRotationOrderSet = true;
    }

private:
    // Takes the layer type, and with `takeOrder` the rotation order, from the node. False when it can't be
    // unrolled.
    bool InspectNode(FbxAnimCurveNode& curveNode, bool takeOrder, FbxStatus* status);

    double mQualityTolerance;
    bool mTestForPath;
    bool mForceAutoTangents = false;
    FbxEuler::EOrder mRotationOrder = FbxEuler::eEulerXYZ;
    bool mRotationOrderSet = false;
    int mLayerType = 0;
};

}  // namespace fbxsdk
