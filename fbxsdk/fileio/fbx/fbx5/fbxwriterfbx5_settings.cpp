// The settings of a scene as records at the top of the file. The reader's side is fbxreaderfbx5_settings.cpp.
#include <cstdio>

#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxproducercameras.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbx5/fbxwriterfbx5_impl.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxnode.h"

namespace fbxsdk {

void FbxWriterFbx5_Impl::WriteGlobalSettings(FbxScene& scene) {
    WriteGlobalLightSettings(scene);
    WriteGlobalCameraAndTimeSettings(scene);
}

// -- Lights --

void FbxWriterFbx5_Impl::WriteGlobalLightSettings(FbxScene& scene) {
    WriteAmbientColor(scene);
    WriteFogOption(scene);
    WriteShadowPlanes(scene);
}

void FbxWriterFbx5_Impl::WriteAmbientColor(FbxScene& scene) {
    const FbxColor color = scene.GetGlobalSettings()->GetAmbientColor();
    WriteBlock(*mContainer, "AmbientRenderSettings", [&] {
        mContainer->FieldWriteI("Version", 101);
        const double rgba[] = {color.mRed, color.mGreen, color.mBlue, color.mAlpha};
        mContainer->FieldWrite4D("AmbientLightColor", rgba);
    });
}

void FbxWriterFbx5_Impl::WriteFogOption(FbxScene& scene) {
    const FbxGlobalLightSettings& settings = scene.GetGlobalLightSettings();
    WriteBlock(*mContainer, "FogOptions", [&] {
        mContainer->FieldWriteI("FlogEnable", settings.GetFogEnable());
        mContainer->FieldWriteI("FogMode", settings.GetFogMode());
        mContainer->FieldWriteD("FogDensity", settings.GetFogDensity());
        mContainer->FieldWriteD("FogStart", settings.GetFogStart());
        mContainer->FieldWriteD("FogEnd", settings.GetFogEnd());
        const FbxColor color = settings.GetFogColor();
        // The alpha is fixed at 1.0 whatever the fog colour holds, unlike that of the ambient
        // colour, which is written as it is.
        const double rgba[] = {color.mRed, color.mGreen, color.mBlue, 1.0};
        mContainer->FieldWrite4D("FogColor", rgba);
    });
}

void FbxWriterFbx5_Impl::WriteShadowPlanes(FbxScene& scene) {
    FbxGlobalLightSettings& settings = scene.GetGlobalLightSettings();
    // UseShadow and ShadowIntensity are inside the block too, so a scene without planes writes
    // neither of them.
    if (settings.GetShadowPlaneCount() == 0) return;
    WriteBlock(*mContainer, "ShadowPlanes", [&] {
        mContainer->WriteComments("Shadow Planes Section ");
        mContainer->WriteComments("----------------------------------------------------");
        mContainer->FieldWriteI("Version", 108);
        mContainer->FieldWriteI("Count", settings.GetShadowPlaneCount());
        for (int i = 0; i < settings.GetShadowPlaneCount(); ++i) {
            const FbxGlobalLightSettings::ShadowPlane& plane = *settings.GetShadowPlane(i);
            // One field holds seven values in a row: three of the origin, three of the normal and
            // the enable flag. They have no names of their own, so their order is what tells them
            // apart and must not change.
            mContainer->FieldWriteBegin("Plane");
            mContainer->FieldWrite3D(plane.mOrigin.Buffer());
            mContainer->FieldWrite3D(plane.mNormal.Buffer());
            mContainer->FieldWriteI(plane.mEnable);
            mContainer->FieldWriteEnd();
        }
        mContainer->FieldWriteI("UseShadow", settings.GetShadowEnable());
        mContainer->FieldWriteD("ShadowIntensity", settings.GetShadowIntensity());
    });
}

// -- Cameras and time --

void FbxWriterFbx5_Impl::WriteGlobalCameraAndTimeSettings(FbxScene& scene) {
    const FbxGlobalCameraSettings& cameras = scene.GetGlobalCameraSettings();
    WriteBlock(*mContainer, "RendererSetting", [&] {
        // The two values come from different places: the camera's name from the global settings,
        // the viewing mode from the camera settings.
        mContainer->FieldWriteS("DefaultCamera", scene.GetGlobalSettings()->GetDefaultCamera());
        mContainer->FieldWriteI("DefaultViewingMode", cameras.GetDefaultViewingMode());
    });
    WriteBlock(*mContainer, "Settings", [&] {
        // The names come from a fixed list, which also sets the order of the blocks. A camera that
        // is missing or has no node is passed over, and WriteProducerCamera relies on this when it
        // takes the node without a test.
        for (const char* name : kProducerCameraNames) {
            FbxCamera* camera = cameras.GetProducerCamera(name);
            if (camera && camera->GetNode()) WriteProducerCamera(name, *camera);
        }
        // The time settings have no block of their own. They follow the cameras directly in
        // "Settings".
        WriteTimeSettings(*scene.GetGlobalSettings());
    });
}

void FbxWriterFbx5_Impl::WriteProducerCamera(const char* name, FbxCamera& camera) {
    // A viewer's cameras are never seen themselves.
    FbxNode& node = *camera.GetNode();
    // These three calls change the scene's own node, and nothing here sets it back afterwards.
    // They come before the block so that the node records written in it are made from the changed
    // node.
    node.SetVisibility(false);
    node.Show.Set(false);
    node.SetShadingMode(FbxNode::eShadingW);
    // The block goes by the name from the list, not by the name of the node or the camera.
    WriteBlock(*mContainer, "Camera", name, [&] {
        WriteNodeVersion();
        WriteNodeShading(node);
        WriteNodeLimits(node);
        WriteNodeAnimatedProperties(node);
        WriteCamera(camera, true);
    });
}

void FbxWriterFbx5_Impl::WriteTimeSettings(const FbxGlobalSettings& settings) {
    const FbxTime::EMode mode = settings.GetTimeMode();
    // TimeMode holds the number that the older files use for the mode, so it must pass through
    // this conversion. The frame rate text below is looked up with the unconverted mode.
    mContainer->FieldWriteI("TimeMode", FbxGetOldTimeModeCorrespondance(mode));
    char customRate[32];
    // Fifteen significant digits keep a rate such as 29.97 as "29.97", where seventeen would show
    // the rounding of the double. The longest result, with sign, point and a three-digit exponent,
    // has 22 characters and so fits the buffer.
    std::snprintf(customRate, sizeof customRate, "%.15g", settings.GetCustomFrameRate());
    // A custom rate above zero wins over the mode: 12.5 gives "12.5" under any mode. With a rate
    // of 0 the text formatted above is ignored and the mode's own is taken, which may be null; the
    // next write replaces a null with "0.0".
    const char* frameRate =
        settings.GetCustomFrameRate() > 0.0 ? customRate : FbxGetGlobalFrameRateString(mode);
    // A mode without a text of its own goes by its number.
    mContainer->FieldWriteS("FrameRate", frameRate ? frameRate : "0.0");
    mContainer->FieldWriteI("TimeFormat", settings.GetTimeProtocol());
    mContainer->FieldWriteI("SnapOnFrames", settings.GetSnapOnFrameMode());
    mContainer->FieldWriteI("ReferenceTimeIndex", settings.GetCurrentTimeMarker());
    // No count is written for the markers; each has a block under its own name, in the order of
    // the settings.
    for (int i = 0; i < settings.GetTimeMarkerCount(); ++i) {
        const FbxGlobalSettings::TimeMarker marker = settings.GetTimeMarker(i);
        WriteBlock(*mContainer, "TimeMarker", marker.mName, [&] {
            mContainer->FieldWriteT("Time", marker.mTime);
            mContainer->FieldWriteI("Loop", marker.mLoop);
        });
    }
}

}  // namespace fbxsdk
