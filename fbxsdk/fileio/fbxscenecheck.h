// Tests a scene that a reader has just filled. The checker borrows the scene and the status, which may both
// be null: no scene passes every test.
#pragma once

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxSceneCheckUtility {
public:
    enum ECheckMode : int { eCycleCheck = 1 };

    explicit FbxSceneCheckUtility(const FbxScene* scene, FbxStatus* status = nullptr)
        : mScene(scene), mStatus(status) {}

    // Whether the scene passes the checks of the mode.
    bool Validate(ECheckMode mode) const { return !(mode & eCycleCheck) || !HaveCycles(); }
    // Whether a node below the root node is also above itself; sets the status then.
    bool HaveCycles() const;

    // Whether orders, knots and points of a NURBS fit together; false for null.
    static bool ValidateObjectData(const FbxNurbs* nurbs);
    static bool ValidateObjectData(const FbxNurbsSurface* surface);
    static bool ValidateObjectData(const FbxNurbsCurve* curve);

private:
    const FbxScene* mScene;
    FbxStatus* mStatus;
};

}  // namespace fbxsdk
