/*
 * Creates the viewer's cameras, puts them back to their defaults and finds them by name. One index
 * links the table of defaults, the enum in the class and the array of cameras, so all three must
 * keep the same order. The cameras and the switcher are held through weak pointers and may vanish
 * at any time, which is why they are tested before use. The default camera is kept as a name and
 * is checked when it is set, not when it is read.
 */
#include "fbxsdk/document/fbxglobalcamerasettings.h"

#include <cstring>

#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/document/fbxproducercameras.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

namespace {

// What sets one viewer's camera apart from the others; the settings they share are in
// RestoreCamera.
struct ProducerCamera {
    const char* name;
    FbxCamera::EProjectionType projection;
    FbxDouble3 position;
    // Top and bottom look along the Y axis, where an up vector of (0, 1, 0) would be parallel to
    // the view and fix no rotation. They use (0, 0, -1) instead.
    FbxDouble3 up;
};

// In the order of the settings' cameras.
constexpr ProducerCamera kProducerCameras[] = {
    {kProducerPerspective, FbxCamera::ePerspective, {0.0, 75.0, 300.0}, {0.0, 1.0, 0.0}},
    {kProducerFront, FbxCamera::eOrthogonal, {0.0, 0.0, 10000.0}, {0.0, 1.0, 0.0}},
    {kProducerBack, FbxCamera::eOrthogonal, {0.0, 0.0, -10000.0}, {0.0, 1.0, 0.0}},
    {kProducerLeft, FbxCamera::eOrthogonal, {-10000.0, 0.0, 0.0}, {0.0, 1.0, 0.0}},
    {kProducerRight, FbxCamera::eOrthogonal, {10000.0, 0.0, 0.0}, {0.0, 1.0, 0.0}},
    {kProducerTop, FbxCamera::eOrthogonal, {0.0, 10000.0, 0.0}, {0.0, 0.0, -1.0}},
    {kProducerBottom, FbxCamera::eOrthogonal, {0.0, -10000.0, 0.0}, {0.0, 0.0, -1.0}},
};
constexpr const char* kCameraSwitcherName = "Camera Switcher";

// The producer camera's place in the table, or -1.
int FindProducerCamera(const char* name) {
    // The match is exact and heeds case. The name must not be null, so callers test that first.
    for (int i = 0; i < int(std::size(kProducerCameras)); ++i) {
        if (std::strcmp(kProducerCameras[i].name, name) == 0) return i;
    }
    return -1;
}

void RestoreCamera(FbxCamera& camera, const ProducerCamera& defaults) {
    constexpr double kFieldOfView = 40.0;
    // The reset comes first, or it would undo the values set below.
    camera.Reset();
    camera.FieldOfView.Set(kFieldOfView);
    // The focal length is derived from the same angle, so that the two properties agree.
    camera.FocalLength.Set(camera.ComputeFocalLength(kFieldOfView));
    camera.NearPlane.Set(0.1);
    camera.FarPlane.Set(10000.0);
    camera.CameraProjectionType.Set(defaults.projection);
    camera.UpVector.Set(defaults.up);
    camera.Position.Set(defaults.position);
    // The position is written to the camera and again as the node's translation, to keep both in
    // one place. The node is hidden as well. A camera without a node gets the camera values alone.
    if (FbxNode* node = camera.GetNode()) {
        node->SetVisibility(false);
        node->Show.Set(false);
        node->LclTranslation.Set(defaults.position);
    }
}

}  // namespace

// The objects are created in the manager, not in the scene, which keeps them out of the scene's
// members. The name from the table goes to the node; the camera's own name is empty.
FbxGlobalCameraSettings::FbxGlobalCameraSettings(FbxManager& manager, FbxScene& scene) : mScene(scene) {
    // Catches a camera added to the enum or the table alone. It compares the counts, not the
    // order.
    static_assert(std::size(kProducerCameras) == kCameraCount);
    for (int i = 0; i < kCameraCount; ++i) {
        FbxCamera* camera = FbxCamera::Create(&manager, "");
        FbxNode* node = FbxNode::Create(&manager, kProducerCameras[i].name);
        node->SetNodeAttribute(camera);
        mCameras[i] = camera;
    }
    // Must follow the loop, since the defaults are also written to the nodes, which have to be
    // attached by then.
    RestoreDefaultSettings();
}

FbxGlobalCameraSettings::~FbxGlobalCameraSettings() {
    // The end of a node is the end of its camera too.
    for (FbxWeakPtr<FbxCamera>& camera : mCameras) {
        if (camera && camera->GetNode()) camera->GetNode()->Destroy();
    }
    // Also removes the switcher's node. This asks the scene for its root node, so the scene must
    // still exist.
    SetCameraSwitcher(nullptr);
}

FbxGlobalCameraSettings& FbxGlobalCameraSettings::operator=(const FbxGlobalCameraSettings& other) {
    if (this == &other) return *this;
    mDefaultCamera = other.mDefaultCamera;
    mDefaultViewingMode = other.mDefaultViewingMode;
    for (int i = 0; i < kCameraCount; ++i) {
        // A camera that is gone on either side is skipped, so the target keeps its own values for
        // it.
        if (mCameras[i] && other.mCameras[i]) mCameras[i]->Copy(*other.mCameras[i]);
    }
    return *this;
}

// Cameras that were destroyed are not created anew, and the switcher is left as it is.
void FbxGlobalCameraSettings::RestoreDefaultSettings() {
    mDefaultCamera = kProducerCameras[kPerspective].name;
    mDefaultViewingMode = eStandard;
    for (int i = 0; i < kCameraCount; ++i) {
        if (mCameras[i]) RestoreCamera(*mCameras[i], kProducerCameras[i]);
    }
}

bool FbxGlobalCameraSettings::SetDefaultCamera(const char* name, FbxStatus* status) {
    if (status) status->Clear();
    if (!name || !*name) {
        if (status) status->SetCode(FbxStatus::eInvalidParameter);
        return false;
    }
    // The two fixed sets of names are tried before the scene is searched. On failure the former
    // default camera stays.
    if (FindProducerCamera(name) < 0 && std::strcmp(name, kCameraSwitcherName) != 0 &&
        !mScene.FindNodeByName(name)) {
        if (status) status->SetCode(FbxStatus::eUnknownError, "Unable to find specified camera");
        return false;
    }
    mDefaultCamera = name;
    return true;
}

const char* FbxGlobalCameraSettings::GetDefaultCamera() const {
    return mDefaultCamera;
}

void FbxGlobalCameraSettings::SetDefaultViewingMode(EViewingMode mode) {
    mDefaultViewingMode = mode;
}

FbxGlobalCameraSettings::EViewingMode FbxGlobalCameraSettings::GetDefaultViewingMode() const {
    return mDefaultViewingMode;
}

FbxCamera* FbxGlobalCameraSettings::GetProducerCamera(const char* name) const {
    // A null name takes the same way out as an unknown one: index -1, then null.
    const int index = name ? FindProducerCamera(name) : -1;
    return index < 0 ? nullptr : mCameras[index].Get();
}
FbxCamera* FbxGlobalCameraSettings::GetCameraProducerPerspective() const {
    return mCameras[kPerspective];
}
FbxCamera* FbxGlobalCameraSettings::GetCameraProducerFront() const {
    return mCameras[kFront];
}
FbxCamera* FbxGlobalCameraSettings::GetCameraProducerBack() const {
    return mCameras[kBack];
}
FbxCamera* FbxGlobalCameraSettings::GetCameraProducerLeft() const {
    return mCameras[kLeft];
}
FbxCamera* FbxGlobalCameraSettings::GetCameraProducerRight() const {
    return mCameras[kRight];
}
FbxCamera* FbxGlobalCameraSettings::GetCameraProducerTop() const {
    return mCameras[kTop];
}
FbxCamera* FbxGlobalCameraSettings::GetCameraProducerBottom() const {
    return mCameras[kBottom];
}

bool FbxGlobalCameraSettings::IsProducerCamera(const FbxCamera* camera) const {
    // Needed because a destroyed camera leaves a null pointer in the array, which a null argument
    // would match.
    if (!camera) return false;
    for (const FbxWeakPtr<FbxCamera>& producer : mCameras) {
        if (producer.Get() == camera) return true;
    }
    return false;
}

FbxCameraSwitcher* FbxGlobalCameraSettings::GetCameraSwitcher() const {
    return mCameraSwitcher;
}

void FbxGlobalCameraSettings::SetCameraSwitcher(FbxCameraSwitcher* switcher) {
    FbxCameraSwitcher* current = mCameraSwitcher;
    // Setting the same switcher again must not destroy the node it hangs on.
    if (current == switcher) return;
    // The new switcher is stored before the old node goes, so the settings do not name the old one
    // while it is destroyed.
    mCameraSwitcher = switcher;
    FbxNode* node = current ? current->GetNode() : nullptr;
    // A file may put the switcher on the root node, which has to stay.
    if (node && node != mScene.GetRootNode()) node->Destroy();
}

bool FbxGlobalCameraSettings::CopyProducerCamera(const char* name, const FbxCamera* camera,
                                                 bool copyConnections) {
    // A missing name, a missing camera and an unknown name all end as -1 and make the method
    // return false.
    const int index = name && *name && camera ? FindProducerCamera(name) : -1;
    FbxCamera* producer = index < 0 ? nullptr : mCameras[index].Get();
    if (!producer) return false;
    producer->Copy(*camera);
    FbxNode* from = camera->GetNode();
    FbxNode* to = producer->GetNode();
    // When both cameras share a node, its objects are connected already, and the loop would add to
    // the list it walks.
    if (copyConnections && from && to && from != to) {
        for (int i = 0; i < from->GetSrcObjectCount(); ++i) {
            FbxObject* source = from->GetSrcObject(i);
            // The source camera is left out, for the target node already has its own camera.
            if (source != camera) to->ConnectSrcObject(source);
        }
    }
    return true;
}

}  // namespace fbxsdk
