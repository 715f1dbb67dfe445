// The settings that scenes had before they were objects.
#include <cstdlib>

#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/fbx/fbxreaderfbxbase.h"

namespace fbxsdk {

// Fills the scene's global light, time and camera settings from the "Version5" block of older
// files. ReadOlderSettings opens that block, and the three readers it calls look up their records
// inside it through the shared container. The light settings go back to their defaults before the
// file's values are laid over them, while several time and camera values fall back on what the
// scene already has. The ambient colour and the default camera are each kept in two settings
// objects, which are set together.
void FbxReaderFbxBase::ReadOlderSettings(FbxScene& scene) {
    InBlock(*mContainer, "Version5", [&] {
        ReadGlobalLightSettings(scene);
        ReadGlobalTimeSettings(scene);
        ReadGlobalCameraSettings(scene);
    });
}

void FbxReaderFbxBase::ReadGlobalLightSettings(FbxScene& scene) {
    scene.GetGlobalLightSettings().RestoreDefaultSettings();
    ReadAmbientColor(scene);
    ReadFogOption(scene);
    ReadShadowPlane(scene);
}

void FbxReaderFbxBase::ReadAmbientColor(FbxScene& scene) {
    InRecord(*mContainer, "AmbientRenderSettings", [&] {
        double rgba[4]{};
        InBlock(*mContainer, [&] { mContainer->FieldRead4D("AmbientLightColor", rgba); });
        const FbxColor color(rgba[0], rgba[1], rgba[2], rgba[3]);
        scene.GetGlobalLightSettings().SetAmbientColor(color);
        scene.GetGlobalSettings()->SetAmbientColor(color);
    });
}

void FbxReaderFbxBase::ReadFogOption(FbxScene& scene) {
    FbxGlobalLightSettings& settings = scene.GetGlobalLightSettings();
    InBlock(*mContainer, "FogOptions", [&] {
        settings.SetFogEnable(mContainer->FieldReadB("FlogEnable"));
        const int mode = mContainer->FieldReadI("FogMode");
        if (mode >= FbxGlobalLightSettings::eLinear && mode <= FbxGlobalLightSettings::eExponentialSquareRoot)
            settings.SetFogMode(static_cast<FbxGlobalLightSettings::EFogMode>(mode));
        settings.SetFogDensity(mContainer->FieldReadD("FogDensity"));
        // Neither goes past the other: the end first.
        const double start = mContainer->FieldReadD("FogStart");
        // The start still in force would limit the new end. If it were 100 and the file had 10 and
        // 50, the end of 50 would meet that 100, so the start waits at 0 meanwhile.
        settings.SetFogStart(0.0);
        settings.SetFogEnd(mContainer->FieldReadD("FogEnd"));
        settings.SetFogStart(start);
        double rgb[3]{};
        mContainer->FieldRead3D("FogColor", rgb);
        settings.SetFogColor(FbxColor(rgb[0], rgb[1], rgb[2], 1.0));
    });
}

void FbxReaderFbxBase::ReadShadowPlane(FbxScene& scene) {
    FbxGlobalLightSettings& settings = scene.GetGlobalLightSettings();
    settings.RemoveAllShadowPlanes();
    const auto readPlane = [&] {
        FbxGlobalLightSettings::ShadowPlane plane;
        mContainer->FieldRead3D(plane.mOrigin.Buffer());
        mContainer->FieldRead3D(plane.mNormal.Buffer());
        plane.mEnable = mContainer->FieldReadB();
        settings.AddShadowPlane(plane);
    };
    InBlock(*mContainer, "ShadowPlanes", [&] {
        // Count is just an upper limit. With a Count of 5 and two "Plane" records the loop ends at
        // the third try with two planes; with a Count of 1 it takes one.
        const int count = mContainer->FieldReadI("Count");
        // This leaves the whole block, so without planes the two shadow values below aren't read
        // and stay as they are.
        if (count < 1) return;
        // The file's number may be anything: the records tell.
        for (int i = 0; i < count && InRecord(*mContainer, "Plane", readPlane); ++i) {
        }
        settings.SetShadowEnable(mContainer->FieldReadB("UseShadow"));
        settings.SetShadowIntensity(mContainer->FieldReadD("ShadowIntensity"));
    });
}

void FbxReaderFbxBase::ReadGlobalTimeSettings(FbxScene& scene) {
    InBlock(*mContainer, "Settings", [&] { ReadTimeSettings(scene); });
}

namespace {

// The comparison is of text, not of numbers: "29.97" is caught here, while "29.970" goes on to the
// general lookup.
FbxTime::EMode GetTimeMode(const FbxString& rate) {
    // Some programs don't say whether frames are dropped, or round to two digits.
    if (rate == "29.97") return FbxTime::eNTSCFullFrame;
    if (rate == "23.98") return FbxTime::eFilmFullFrame;
    return FbxGetTimeModeFromFrameRate(rate);
}

// A rate that no mode can have leaves the scene's.
void SetFrameRate(FbxGlobalSettings& settings, const FbxString& rate) {
    const FbxTime::EMode mode = GetTimeMode(rate);
    if (mode == FbxTime::eCustom) {
        // Text that isn't a number gives 0 here. A rate that is refused returns before either
        // setter has run, so the time mode stays as well.
        const double number = std::atof(rate);
        if (!FbxIsValidCustomFrameRate(number)) return;
        // It is a value of the scene, too: the process forgets it with the next one.
        settings.SetCustomFrameRate(number);
    }
    settings.SetTimeMode(mode);
}

}  // namespace

void FbxReaderFbxBase::ReadTimeSettings(FbxScene& scene) {
    FbxGlobalSettings& settings = *scene.GetGlobalSettings();
    // "0.0" stands for no rate, whether the field is missing or holds just that text. The older
    // "TimeMode" number counts in that case alone, and without it the scene keeps its mode.
    const FbxString rate = mContainer->FieldReadS("FrameRate", "0.0");
    if (rate != "0.0") {
        SetFrameRate(settings, rate);
    } else if (mContainer->FieldGetInstanceCount("TimeMode") > 0) {
        settings.SetTimeMode(FbxGetTimeModeFromOldValue(mContainer->FieldReadI("TimeMode")));
    }
    settings.SetTimeProtocol(
        static_cast<FbxTime::EProtocol>(mContainer->FieldReadI("TimeFormat", settings.GetTimeProtocol())));
    settings.SetSnapOnFrameMode(static_cast<FbxGlobalSettings::ESnapOnFrameMode>(
        mContainer->FieldReadI("SnapOnFrames", settings.GetSnapOnFrameMode())));

    // This span from 0 to one second supplies whichever end the file lacks: a stop of 4 seconds
    // without a start gives 0 to 4. With neither, a file of version 6 or later still sets the one
    // second, and an earlier one leaves the scene's span alone.
    FbxTimeSpan timeline(FbxTime(0), FbxTime(FbxTime::kTicksPerSecond));
    // Both results are stored before they are tested. With the two calls joined by || instead, a
    // start that is found would keep the stop from being read.
    const bool hasStart =
        InRecord(*mContainer, "TimeLineStartTime", [&] { timeline.SetStart(mContainer->FieldReadT()); });
    const bool hasStop =
        InRecord(*mContainer, "TimeLineStopTime", [&] { timeline.SetStop(mContainer->FieldReadT()); });
    // Files before version 6 have neither.
    if (hasStart || hasStop || !mContainer->IsBeforeVersion6()) settings.SetTimelineDefaultTimeSpan(timeline);

    settings.RemoveAllTimeMarkers();
    InRecords(*mContainer, "TimeMarker", [&] {
        FbxGlobalSettings::TimeMarker marker;
        marker.mName = FbxObject::StripPrefix(mContainer->FieldReadS());
        InBlock(*mContainer, [&] {
            marker.mTime = mContainer->FieldReadT("Time");
            marker.mLoop = mContainer->FieldReadI("Loop", marker.mLoop) != 0;
            settings.AddTimeMarker(marker);
        });
    });
    if (settings.GetTimeMarkerCount() > 0)
        settings.SetCurrentTimeMarker(
            mContainer->FieldReadI("ReferenceTimeIndex", settings.GetCurrentTimeMarker()));
}

void FbxReaderFbxBase::ReadGlobalCameraSettings(FbxScene& scene) {
    FbxGlobalCameraSettings& cameras = scene.GetGlobalCameraSettings();
    InBlock(*mContainer, "RendererSetting", [&] {
        // Starting from the scene's own camera sends a name through the conversion below even when
        // the file has no "DefaultCamera" record.
        FbxString name = scene.GetGlobalSettings()->GetDefaultCamera();
        InRecord(*mContainer, "DefaultCamera", [&] { name = StripNodeType(mContainer->FieldReadS()); });
        name = ConvertCameraName(name);
        scene.GetGlobalSettings()->SetDefaultCamera(name);
        cameras.SetDefaultCamera(name);
        const int mode = mContainer->FieldReadI("DefaultViewingMode", cameras.GetDefaultViewingMode());
        if (mode >= FbxGlobalCameraSettings::eStandard && mode <= FbxGlobalCameraSettings::eModelsOnly)
            cameras.SetDefaultViewingMode(static_cast<FbxGlobalCameraSettings::EViewingMode>(mode));
    });
}

}  // namespace fbxsdk
