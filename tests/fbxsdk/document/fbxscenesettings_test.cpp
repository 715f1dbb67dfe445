// The camera and light settings of a scene.
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/document/fbxglobalcamerasettings.h"
#include "fbxsdk/document/fbxgloballightsettings.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

class CameraSettingsTest : public SceneTest {
protected:
    // Returns a reference, so what a test sets here is set on the scene itself.
    FbxGlobalCameraSettings& Settings() { return mScene->GetGlobalCameraSettings(); }
};

TEST_F(CameraSettingsTest, GivesAViewerItsCameras) {
    FbxCamera* camera = Settings().GetCameraProducerPerspective();
    ASSERT_NE(camera, nullptr);
    EXPECT_EQ(camera->Position.Get(), FbxDouble3(0.0, 75.0, 300.0));
    EXPECT_EQ(camera->FieldOfView.Get(), 40.0);
    // The focal length isn't independent: it must be what the camera computes from the 40 degree
    // field of view, or the two properties would describe different lenses.
    EXPECT_EQ(camera->FocalLength.Get(), camera->ComputeFocalLength(40.0));
    EXPECT_EQ(camera->NearPlane.Get(), 0.1);
    EXPECT_EQ(camera->FarPlane.Get(), 10000.0);
    EXPECT_FALSE(camera->GetNode()->Show.Get());
    // The settings belong to the scene, but the nodes of their cameras don't, so going through the
    // scene's nodes won't meet them.
    EXPECT_EQ(camera->GetNode()->GetScene(), nullptr);
    // This camera looks along the Y axis, so its up vector has to lie off that axis.
    EXPECT_EQ(Settings().GetCameraProducerBottom()->UpVector.Get(), FbxDouble3(0.0, 0.0, -1.0));
    EXPECT_EQ(Settings().GetCameraProducerLeft()->CameraProjectionType.Get(), FbxCamera::eOrthogonal);
    EXPECT_STREQ(Settings().GetCameraProducerRight()->GetNode()->GetName(), "Producer Right");
    EXPECT_TRUE(Settings().IsProducerCamera(camera));
    // A camera from the same manager is no producer camera; what counts is being one of those that
    // the settings hold.
    EXPECT_FALSE(Settings().IsProducerCamera(FbxCamera::Create(mManager, "")));
    EXPECT_FALSE(Settings().IsProducerCamera(nullptr));
    EXPECT_EQ(Settings().GetProducerCamera(nullptr), nullptr);
}

TEST_F(CameraSettingsTest, AcceptsOnlyCamerasThatExist) {
    // The lookup goes by the name of a node, so a scene node is accepted even without a camera
    // attribute.
    FbxNode::Create(mScene, "no camera");
    FbxStatus status;
    for (const char* name : {"Producer Top", "Camera Switcher", "no camera"}) {
        EXPECT_TRUE(Settings().SetDefaultCamera(name, &status)) << name;
        EXPECT_STREQ(Settings().GetDefaultCamera(), name);
    }
    // Both refusals report through the status, one with a message and one with a code, and leave
    // the last accepted name in place.
    EXPECT_FALSE(Settings().SetDefaultCamera("unknown", &status));
    EXPECT_STREQ(status.GetErrorString(), "Unable to find specified camera");
    EXPECT_FALSE(Settings().SetDefaultCamera("", &status));
    EXPECT_EQ(status.GetCode(), FbxStatus::eInvalidParameter);
    EXPECT_STREQ(Settings().GetDefaultCamera(), "no camera");
}

TEST_F(CameraSettingsTest, CopiesACameraOfTheSameName) {
    // The copy is addressed by name, and the camera's node has to carry the name of the producer
    // camera that it replaces.
    FbxNode* node = FbxNode::Create(mScene, "Producer Front");
    FbxCamera* camera = FbxCamera::Create(mScene, "");
    FbxObject* other = FbxObject::Create(mManager, "other");
    node->SetNodeAttribute(camera);
    node->ConnectSrcObject(other);
    camera->Roll.Set(33.0);
    // SetDefaultCamera accepts this name, but no producer camera goes by it, so there is nothing
    // to copy into.
    EXPECT_FALSE(Settings().CopyProducerCamera("Camera Switcher", camera, false));
    EXPECT_FALSE(Settings().CopyProducerCamera("Producer Front", nullptr, false));
    // With true as the last argument the connections of the node come along, which is how `other`
    // reaches the producer's node.
    EXPECT_TRUE(Settings().CopyProducerCamera("Producer Front", camera, true));
    FbxCamera* producer = Settings().GetCameraProducerFront();
    EXPECT_EQ(producer->Roll.Get(), 33.0);
    EXPECT_TRUE(producer->GetNode()->IsConnectedSrcObject(other));
    // The camera is itself a source of the node, but has to be left out: the producer's node keeps
    // its own camera, which received the values.
    EXPECT_FALSE(producer->GetNode()->IsConnectedSrcObject(camera));
}

TEST_F(CameraSettingsTest, SurvivesTheEndOfItsCameras) {
    // This destroys the cameras behind the settings' back. The getter must then answer null
    // instead of a dangling pointer, and restoring, clearing and destroying have to get by without
    // the cameras. Those last three calls pass by not crashing.
    mManager->RemoveObjectsOfType(FbxNodeAttribute::ClassId);
    EXPECT_EQ(Settings().GetCameraProducerTop(), nullptr);
    Settings().RestoreDefaultSettings();
    mScene->Clear();
    mScene->Destroy();
}

TEST_F(CameraSettingsTest, ReplacesTheSwitcherWithItsNode) {
    FbxNode* node = FbxNode::Create(mScene, "switcher");
    FbxCameraSwitcher* switcher = FbxCameraSwitcher::Create(mScene, "");
    node->SetNodeAttribute(switcher);
    // The weak pointer turns null when the node is destroyed, so it can be checked later without
    // touching freed memory.
    const FbxWeakPtr<FbxNode> weakNode = node;
    Settings().SetCameraSwitcher(switcher);
    // Setting the current switcher again must not count as replacing it, or its own node would be
    // destroyed while in use.
    Settings().SetCameraSwitcher(switcher);
    EXPECT_EQ(Settings().GetCameraSwitcher(), switcher);
    // The root node stays even when it carries a switcher.
    FbxCameraSwitcher* onRoot = FbxCameraSwitcher::Create(mScene, "");
    mScene->GetRootNode()->SetNodeAttribute(onRoot);
    Settings().SetCameraSwitcher(onRoot);
    EXPECT_EQ(weakNode.Get(), nullptr);
    // Null drops the current switcher. Its node is the root this time, which the scene can't do
    // without.
    Settings().SetCameraSwitcher(nullptr);
    EXPECT_NE(mScene->GetRootNode(), nullptr);

    Settings().SetCameraSwitcher(onRoot);
    mScene->Clear();
    // Whether a switcher is left after Clear is open here. The settings and the root node just
    // have to agree, so that neither refers to one that the other has lost.
    EXPECT_EQ(Settings().GetCameraSwitcher() != nullptr,
              mScene->GetRootNode()->GetCameraSwitcher() != nullptr);
}

TEST(LightSettingsTest, KeepsFogAndShadowsInRange) {
    FbxGlobalLightSettings settings;
    // Values out of range are clamped, not refused: 2000 becomes 1000 and -1 becomes 0.
    settings.SetFogStart(2000.0);
    EXPECT_EQ(settings.GetFogStart(), 1000.0);
    settings.SetFogStart(-1.0);
    EXPECT_EQ(settings.GetFogStart(), 0.0);
    settings.SetFogStart(0.3);
    // The lower bound of the fog's end is its start, so 0.1 is raised to 0.3.
    settings.SetFogEnd(0.1);
    EXPECT_EQ(settings.GetFogEnd(), 0.3);
    settings.SetShadowIntensity(500.0);
    EXPECT_EQ(settings.GetShadowIntensity(), 300.0);
    settings.SetShadowIntensity(-1.0);
    EXPECT_EQ(settings.GetShadowIntensity(), 0.0);
}

TEST(LightSettingsTest, HoldsShadowPlanes) {
    FbxGlobalLightSettings settings;
    FbxStatus status;
    EXPECT_EQ(settings.GetShadowPlane(0, &status), nullptr);
    EXPECT_EQ(status.GetCode(), FbxStatus::eIndexOutOfRange);
    settings.AddShadowPlane({});
    settings.GetShadowPlane(0)->mEnable = false;
    FbxGlobalLightSettings copy;
    // The copy needs planes of its own, because the source drops its planes in the next step.
    copy = settings;
    settings.RestoreDefaultSettings();
    EXPECT_EQ(settings.GetShadowPlaneCount(), 0);
    ASSERT_EQ(copy.GetShadowPlaneCount(), 1);
    EXPECT_FALSE(copy.GetShadowPlane(0, &status)->mEnable);
    // The status still held eIndexOutOfRange from the query on the empty list, so a successful
    // query has to clear it.
    EXPECT_FALSE(status.Error());
    EXPECT_EQ(copy.GetShadowPlane(0)->mNormal[1], 1.0);
    EXPECT_EQ(settings.GetAmbientColor(), FbxColor(0.4, 0.4, 0.4, 0.0));
}

}  // namespace
}  // namespace fbxsdk
