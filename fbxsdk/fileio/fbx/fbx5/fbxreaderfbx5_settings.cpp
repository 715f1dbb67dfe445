// The settings of a scene, which stand at the top of the file, or in a block of their own where the file has
// definitions. The writer's side is fbxwriterfbx5_settings.cpp.
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxreaderfbx5_impl.h"

namespace fbxsdk {

void FbxReaderFbx5_Impl::ReadGlobalSettings(FbxScene& scene) {
    if (!mContainer->IsBeforeVersion6()) return ReadOlderSettings(scene);
    ReadGlobalLightSettings(scene);
    FbxGlobalCameraSettings& cameras = scene.GetGlobalCameraSettings();
    cameras.RestoreDefaultSettings();
    ReadGlobalCameraSettings(scene);
    const auto readCamera = [&] {
        const FbxString name = FbxObject::StripPrefix(mContainer->FieldReadS());
        FbxCamera* camera = cameras.GetProducerCamera(name);
        if (!camera) return;
        InBlock(*mContainer, [&] {
            // That of the camera's node stands before its own.
            if (mContainer->FieldGetInstanceCount("Version") > 1) mContainer->FieldReadI("Version");
            ReadCamera(*camera);
        });
    };
    InBlock(*mContainer, "Settings", [&] {
        InRecords(*mContainer, "Camera", readCamera);
        ReadTimeSettings(scene);
    });
}

}  // namespace fbxsdk
