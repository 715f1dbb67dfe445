/*
 * Checks how the FBX 5 writer puts the settings of a whole scene into text: ambient light, fog,
 * shadow planes, the viewer's cameras and the time. The tests change the scene's global settings,
 * run one writer method and compare the text, in part piece by piece where it is long.
 */
#include <string>

#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5writertest.h"

namespace fbxsdk {
namespace {

using FbxWriterFbx5Settings = Fbx5WriterTest;

TEST_F(FbxWriterFbx5Settings, WritesFogAndShadowPlanes) {
    const auto write = [&] {
        return WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteGlobalLightSettings(*mScene); });
    };
    mScene->GetGlobalSettings()->SetAmbientColor(FbxColor(0.1, 0.2, 0.3, 1));
    FbxGlobalLightSettings& lights = mScene->GetGlobalLightSettings();
    lights.SetFogEnable(true);
    lights.SetFogColor(FbxColor(0.2, 0.3, 0.4, 0.5));
    // Mode, density, start and end of the fog are the defaults. The alpha of its color is written
    // as 1, not as the 0.5 set above.
    std::string expected =
        "AmbientRenderSettings:{\nVersion:101\nAmbientLightColor:0.1,0.2,0.3,1\n}\n"
        "FogOptions:{\nFlogEnable:1\nFogMode:0\nFogDensity:0.002\nFogStart:0.3\nFogEnd:1000\n"
        "FogColor:0.2,0.3,0.4,1\n}\n";
    EXPECT_EQ(write(), expected);

    FbxGlobalLightSettings::ShadowPlane plane;
    plane.mOrigin = FbxVector4(1, 2, 3);
    lights.AddShadowPlane(plane);
    lights.SetShadowEnable(true);
    lights.SetShadowIntensity(50.0);
    // Only the origin was set, so the last four numbers of the plane are defaults. The block is
    // absent from the first text, before there was a plane.
    EXPECT_EQ(write(), expected +
                           "ShadowPlanes:{\nVersion:108\nCount:1\nPlane:1,2,3,0,1,0,1\nUseShadow:1\n"
                           "ShadowIntensity:50\n}\n");
}

TEST_F(FbxWriterFbx5Settings, WritesTheViewersCamerasAndTheTime) {
    FbxGlobalSettings* settings = mScene->GetGlobalSettings();
    settings->SetDefaultCamera("Producer Top");
    settings->SetTimeMode(FbxTime::ePAL);
    settings->AddTimeMarker({"Jump", FbxTime(FbxTime::kTicksPerSecond), true});
    settings->SetCurrentTimeMarker(0);
    const std::string text =
        WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteGlobalCameraAndTimeSettings(*mScene); });
    EXPECT_EQ(text.substr(0, text.find("AnimatedProperty")),
              "RendererSetting:{\nDefaultCamera:\"Producer Top\"\nDefaultViewingMode:0\n}\n"
              "Settings:{\nCamera:\"Producer Perspective\" {\nVersion:194\nMultiLayer:0\nMultiTake:0\n"
              "Hidden:\"True\"\nShading:W\nCulling:\"CullingOff\"\nLimits:{\nTAuto:1\nRAuto:1\nSAuto:1\n}\n");
    std::string cameras;
    // The line break in front keeps the DefaultCamera entry, which also ends in Camera, from being
    // counted.
    const std::string record = "\nCamera:\"Producer ";
    for (std::size_t at = 0; (at = text.find(record, at)) != std::string::npos; ++at)
        cameras += text[at + record.size()];
    // Perspective, Top, Front, Right, Left, Back, Bottom.
    EXPECT_EQ(cameras, "PTFRLBB");
    // One second is 46186158000 ticks. The last brace closes the Settings block.
    EXPECT_EQ(text.substr(text.find("TimeMode")),
              "TimeMode:2\nFrameRate:\"25\"\nTimeFormat:1\nSnapOnFrames:0\nReferenceTimeIndex:0\n"
              "TimeMarker:\"Jump\" {\nTime:46186158000\nLoop:1\n}\n}\n");

    settings->SetTimeMode(FbxTime::eFrames30Drop);
    const std::string drop =
        WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteTimeSettings(*settings); });
    // This mode gets neither a number nor a rate of its own: both are written as zero.
    EXPECT_EQ(drop.find("TimeMode:0\nFrameRate:\"0.0\"\n"), 0u) << drop;
}

}  // namespace
}  // namespace fbxsdk
