// The camera settings of a scene: the seven cameras of a viewer, which the settings own together with their
// nodes and which are no members of the scene, a camera switcher, the name of the default camera and the
// viewing mode. Other code may destroy the cameras; their getters then answer null. FBX 7 files hold none of
// it: their default camera is that of FbxGlobalSettings.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxweakptr.h"

namespace fbxsdk {

class FbxGlobalCameraSettings {
public:
    enum EViewingMode : int { eStandard = 0, eXRay = 1, eModelsOnly = 2 };

    // The scene outlives the settings.
    FbxGlobalCameraSettings(FbxManager& manager, FbxScene& scene);
    ~FbxGlobalCameraSettings();
    FbxGlobalCameraSettings(const FbxGlobalCameraSettings&) = delete;
    // Takes over the values of the cameras, not the cameras, and not the switcher.
    FbxGlobalCameraSettings& operator=(const FbxGlobalCameraSettings& other);

    void RestoreDefaultSettings();

    // The name of a viewer's camera, "Camera Switcher" or the name of a node of the scene; false for any
    // other.
    bool SetDefaultCamera(const char* name, FbxStatus* status = nullptr);
    const char* GetDefaultCamera() const;
    void SetDefaultViewingMode(EViewingMode mode);
    EViewingMode GetDefaultViewingMode() const;

    // The viewer's camera of that name, or null.
    FbxCamera* GetProducerCamera(const char* name) const;
    FbxCamera* GetCameraProducerPerspective() const;
    FbxCamera* GetCameraProducerFront() const;
    FbxCamera* GetCameraProducerBack() const;
    FbxCamera* GetCameraProducerLeft() const;
    FbxCamera* GetCameraProducerRight() const;
    FbxCamera* GetCameraProducerTop() const;
    FbxCamera* GetCameraProducerBottom() const;
    bool IsProducerCamera(const FbxCamera* camera) const;

    FbxCameraSwitcher* GetCameraSwitcher() const;
    // Destroys the node of the switcher before it.
    void SetCameraSwitcher(FbxCameraSwitcher* switcher);

    // Copies the camera onto the viewer's camera of that name, with the other objects that hang on the
    // camera's node when asked.
    bool CopyProducerCamera(const char* name, const FbxCamera* camera, bool copyConnections);

private:
    enum { kPerspective, kFront, kBack, kLeft, kRight, kTop, kBottom, kCameraCount };

    FbxScene& mScene;
    FbxString mDefaultCamera;
    EViewingMode mDefaultViewingMode = eStandard;
    FbxWeakPtr<FbxCamera> mCameras[kCameraCount];
    FbxWeakPtr<FbxCameraSwitcher> mCameraSwitcher;
};

}  // namespace fbxsdk
