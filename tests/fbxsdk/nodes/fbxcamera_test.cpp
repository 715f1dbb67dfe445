/*
 * Checks cameras and stereo rigs, from stored settings to the matrices and directions worked out
 * from them. FbxCameraTest takes one camera through defaults, presets, limits and lens formulas,
 * then through projection, visibility and the way back from a pixel to the world. Once the camera
 * is the attribute of a node, the node's transform replaces the camera's own position.
 * FbxCameraStereoTest links a left and a right camera to a rig and checks how separation and zero
 * parallax place the eyes and shift their film.
 */
#include "fbxsdk/nodes/fbxcamera.h"

#include <cmath>
#include <utility>

#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/nodes/fbxcamerastereo.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

void ExpectNear(const FbxVector4& actual, const FbxVector4& expected) {
    for (int i = 0; i < 3; ++i)
        EXPECT_NEAR(actual[i], expected[i], 1e-9) << "component " << i;
}

class FbxCameraTest : public SceneTest {
protected:
    // The tested camera is the second one of its class here, so its values are inherited from
    // defaults that the first one set up. StartsWithItsDefaults relies on that when it expects
    // eInherit.
    void SetUp() override {
        SceneTest::SetUp();
        FbxCamera::Create(mScene, "the first one makes the class defaults");
        mCamera = FbxCamera::Create(mScene, "camera");
    }

    FbxCamera* mCamera = nullptr;
};

TEST_F(FbxCameraTest, StartsWithItsDefaults) {
    EXPECT_EQ(mCamera->FieldOfView.Get(), 25.114999771118164);
    EXPECT_EQ(mCamera->FieldOfViewX.Get(), 40.0);
    EXPECT_EQ(mCamera->FieldOfViewY.Get(), 40.0);
    // Agrees with the 25.115 degrees above: for a film of 0.816 by 0.612 inches, 2 * atan(0.612 *
    // 25.4 / 2 / 34.893) gives that angle, measured vertically as the aperture mode says.
    EXPECT_DOUBLE_EQ(mCamera->FocalLength.Get(), 34.89327621672628);
    EXPECT_EQ(mCamera->FilmAspectRatio.Get(), 1.3333333333333333);
    EXPECT_EQ(mCamera->GetApertureMode(), FbxCamera::eVertical);
    EXPECT_EQ(mCamera->GetFlatPropertyCount(), 106);
    EXPECT_EQ(mCamera->FocalLength.GetValueInheritType(), FbxPropertyFlags::eInherit);
    EXPECT_STREQ(mCamera->GetTypeName(), "Camera");
    EXPECT_EQ(mCamera->GetBackgroundFileName(), nullptr);
    EXPECT_EQ(mCamera->RootProperty.Find("2D Magnifier Zoom").Get<double>(), 100.0);
}

TEST_F(FbxCameraTest, FormatsKeepTheAspectMode) {
    constexpr double kPixelAspect = 0.99999999995625;
    struct Case {
        FbxCamera::EAspectRatioMode mode, resulting;
        double width, height;
    };
    // The mode decides what the two sizes mean. For 1920 by 1080 a fixed ratio stores about 1.778
    // to 1, a fixed width stores the height as 0.5625 of the width, and a fixed height stores the
    // width as 1.778 of the height. The window size does not survive a preset.
    const Case cases[] = {
        {FbxCamera::eWindowSize, FbxCamera::eFixedResolution, 1920.0, 1080.0},
        {FbxCamera::eFixedRatio, FbxCamera::eFixedRatio, 1920.0 / 1080.0 * kPixelAspect, 1.0},
        {FbxCamera::eFixedResolution, FbxCamera::eFixedResolution, 1920.0, 1080.0},
        {FbxCamera::eFixedWidth, FbxCamera::eFixedWidth, 1920.0, 1080.0 / 1920.0},
        {FbxCamera::eFixedHeight, FbxCamera::eFixedHeight, 1920.0 / 1080.0, 1080.0},
    };
    for (const Case& c : cases) {
        mCamera->SetAspect(c.mode, 10.0, 10.0);
        mCamera->SetFormat(FbxCamera::eHD);
        EXPECT_EQ(mCamera->GetFormat(), FbxCamera::eHD);
        EXPECT_EQ(mCamera->GetAspectRatioMode(), c.resulting) << c.mode;
        EXPECT_DOUBLE_EQ(mCamera->AspectWidth.Get(), c.width) << c.mode;
        EXPECT_DOUBLE_EQ(mCamera->AspectHeight.Get(), c.height) << c.mode;
        EXPECT_DOUBLE_EQ(mCamera->GetPixelRatio(), kPixelAspect);
    }
    // The presets end at 10. A number beyond them becomes the custom format and leaves the sizes
    // as the last case set them, hence the 1080.
    mCamera->SetFormat(static_cast<FbxCamera::EFormat>(11));
    EXPECT_EQ(mCamera->GetFormat(), FbxCamera::eCustomFormat);
    EXPECT_EQ(mCamera->AspectHeight.Get(), 1080.0);
}

TEST_F(FbxCameraTest, PixelRatiosOfThePresets) {
    const double expected[] = {0.8999999999775,  0.999999999975, 1.1368421052347366, 1.06666666664,
                               0.99999999995625, 0.999999999975, 0.8333333333124999, 0.999999999975,
                               1.3333333333,     1.06666666664};
    for (int i = 0; i < 10; ++i) {
        mCamera->SetFormat(static_cast<FbxCamera::EFormat>(i + 1));
        EXPECT_DOUBLE_EQ(mCamera->GetPixelRatio(), expected[i]) << i + 1;
    }
}

TEST_F(FbxCameraTest, ValuesAreKeptWithinTheirLimits) {
    mCamera->SetFormat(FbxCamera::eNTSC);
    // Writing back the same ratio keeps the preset. A different one makes the format custom, even
    // when it is cut down to the limit of 20.
    mCamera->SetPixelRatio(mCamera->GetPixelRatio());
    EXPECT_EQ(mCamera->GetFormat(), FbxCamera::eNTSC);
    mCamera->SetPixelRatio(25.0);
    EXPECT_EQ(mCamera->GetPixelRatio(), 20.0);
    EXPECT_EQ(mCamera->GetFormat(), FbxCamera::eCustomFormat);
    // Both sizes end at the lower limit of 1: 0.5 is raised to it, and so is NaN, which compares
    // as neither above nor below it.
    mCamera->SetAspect(FbxCamera::eFixedResolution, 0.5, std::nan(""));
    EXPECT_EQ(mCamera->AspectWidth.Get(), 1.0);
    EXPECT_EQ(mCamera->AspectHeight.Get(), 1.0);
    // A mode from a newer file is kept and leaves the sizes alone.
    mCamera->SetAspect(static_cast<FbxCamera::EAspectRatioMode>(7), 2.0, 3.0);
    EXPECT_EQ(int(mCamera->GetAspectRatioMode()), 7);
    EXPECT_EQ(mCamera->AspectWidth.Get(), 1.0);

    // Near may not pass far, so either setter pushes the other plane along: far goes out to 5000,
    // then near comes back to 1. A near plane of zero is raised to 0.001.
    mCamera->SetNearPlane(5000.0);
    EXPECT_EQ(mCamera->GetFarPlane(), 5000.0);
    mCamera->SetFarPlane(1.0);
    EXPECT_EQ(mCamera->GetNearPlane(), 1.0);
    mCamera->SetNearPlane(0.0);
    EXPECT_EQ(mCamera->GetNearPlane(), 0.001);
}

TEST_F(FbxCameraTest, FilmBackFollowsThePreset) {
    mCamera->SetApertureFormat(FbxCamera::e35mmAnamorphic);
    EXPECT_EQ(mCamera->GetApertureWidth(), 0.864);
    EXPECT_EQ(mCamera->GetSqueezeRatio(), 2.0);
    EXPECT_EQ(mCamera->FilmAspectRatio.Get(), 0.864 / 0.732);
    mCamera->SetApertureWidth(0.0);
    EXPECT_EQ(mCamera->GetApertureWidth(), 0.0001);
    EXPECT_EQ(mCamera->GetApertureFormat(), FbxCamera::eCustomAperture);
}

TEST_F(FbxCameraTest, LensConversionsAreInverse) {
    for (int mode = 0; mode < 4; ++mode) {
        mCamera->SetApertureMode(static_cast<FbxCamera::EApertureMode>(mode));
        EXPECT_NEAR(mCamera->ComputeFieldOfView(mCamera->ComputeFocalLength(50.0)), 50.0, 1e-12);
    }
    // A focal length of half the film width, 10.3632 mm, gives a half angle of atan(1) = 45
    // degrees. The loop has left mode 3 in place, in which the width counts.
    EXPECT_NEAR(mCamera->ComputeFieldOfView(0.816 * 25.4 / 2.0), 90.0, 1e-12);
    EXPECT_EQ(mCamera->ComputeFocalLength(0.0), 0.0);
    EXPECT_EQ(mCamera->ComputeFieldOfView(0.0), 0.0);
}

TEST_F(FbxCameraTest, CopyLeavesTheForegroundNames) {
    FbxCamera* copy = FbxCamera::Create(mScene, "copy");
    mCamera->SetBackgroundFileName("back.png");
    mCamera->SetForegroundFileName("front.png");
    copy->SetForegroundFileName("own.png");
    copy->Copy(*mCamera);
    EXPECT_STREQ(copy->GetBackgroundFileName(), "back.png");
    EXPECT_STREQ(copy->GetForegroundFileName(), "own.png");
}

// ---- Projection and view

TEST_F(FbxCameraTest, UpDirectionStaysOnItsSide) {
    const FbxVector4 position(10.0, 0.0, 0.0);
    const FbxVector4 origin(0.0, 0.0, 0.0);
    mCamera->Reset();
    ExpectNear(mCamera->EvaluateUpDirection(position, origin), FbxVector4(0.0, 1.0, 0.0));
    mCamera->UpVector = FbxDouble3(0.0, -1.0, 0.0);
    ExpectNear(mCamera->EvaluateUpDirection(position, origin), FbxVector4(0.0, 1.0, 0.0));
    // At its point of interest a camera looks along X.
    ExpectNear(mCamera->EvaluateUpDirection(origin, origin), FbxVector4(0.0, 1.0, 0.0));
}

TEST_F(FbxCameraTest, RollTurnsTheUpDirection) {
    mCamera->Reset();
    // Roll turns about the axis from the target back to the camera, here +X, so 90 degrees carry
    // +Y to +Z. The later values replace this one and do not add to it.
    mCamera->Roll = 90.0;
    const FbxVector4 position(10.0, 0.0, 0.0);
    const FbxVector4 origin(0.0, 0.0, 0.0);
    ExpectNear(mCamera->EvaluateUpDirection(position, origin), FbxVector4(0.0, 0.0, 1.0));
    mCamera->Roll = 180.0;
    ExpectNear(mCamera->EvaluateUpDirection(position, origin), FbxVector4(0.0, -1.0, 0.0));
    mCamera->Roll = 0.0;
    ExpectNear(mCamera->EvaluateUpDirection(position, origin), FbxVector4(0.0, 1.0, 0.0));
}

TEST_F(FbxCameraTest, PerspectiveFollowsLensAndFilm) {
    const FbxMatrix p = mCamera->ComputeProjectionMatrix(640, 480, true);
    // The focal length in pixels: 640 pixels lie on 2.07264 cm of film, so 3.489 cm make about
    // 1077. Twice that over 480 rows is the vertical scale, about 4.489, the same as 1 /
    // tan(25.115 / 2).
    const double focalPixels = 640.0 / 2.07264 * 3.489327621672628;
    const double scale = 2.0 * focalPixels / 480.0;
    EXPECT_NEAR(p.Get(1, 1), scale, 1e-9);
    EXPECT_NEAR(p.Get(0, 0), scale / (640.0 / 480.0), 1e-9);
    // Near is 10 and far is 4000. This entry is (far + near) / (near - far), and entry (3, 2) is 2
    // * far * near / (near - far).
    EXPECT_DOUBLE_EQ(p.Get(2, 2), 4010.0 / -3990.0);
    EXPECT_EQ(p.Get(2, 3), -1.0);
    EXPECT_DOUBLE_EQ(p.Get(3, 2), 8000.0 * 10.0 / -3990.0);
    EXPECT_EQ(p.Get(3, 3), 0.0);

    mCamera->FilmOffsetX = 0.1;
    EXPECT_EQ(mCamera->ComputeProjectionMatrix(640, 480, true), p) << "an offset needs both values";
    mCamera->FilmOffsetY = 0.1;
    EXPECT_NE(mCamera->ComputeProjectionMatrix(640, 480, true), p);
}

TEST_F(FbxCameraTest, ImpossibleProjectionsAreTheIdentity) {
    EXPECT_EQ(mCamera->ComputeProjectionMatrix(0, 480), FbxMatrix());
    EXPECT_EQ(mCamera->ComputeWorldToScreen(640, 0, FbxAMatrix()), FbxMatrix());
    // Written straight to the property, so the far plane is not pushed along as it is by
    // SetNearPlane. Near then lies beyond far, 5000 against 4000, and no projection is possible.
    mCamera->NearPlane = 5000.0;
    EXPECT_EQ(mCamera->ComputeProjectionMatrix(640, 480), FbxMatrix());
}

TEST_F(FbxCameraTest, SeesPointsInFrontOfIt) {
    const FbxMatrix toCamera;
    const FbxMatrix toScreen;
    const auto sees = [&](double x, double y) {
        return mCamera->IsPointInView(toScreen, toCamera, FbxVector4(x, y, 0.0));
    };
    // With two identity matrices x plays two parts: the depth, compared with the near plane, and
    // the horizontal place on the screen, limited to 1. So 0.4 is too near and 1.1 too far aside.
    mCamera->NearPlane = 0.5;
    EXPECT_TRUE(sees(0.5, 1.0));
    EXPECT_FALSE(sees(0.4, 0.0));
    EXPECT_FALSE(sees(0.5, 1.1));
    EXPECT_FALSE(sees(1.1, 0.0));

    FbxVector4 box[8];
    for (int i = 0; i < 8; ++i)
        box[i] = FbxVector4(i & 1 ? 0.9 : 9.0, i & 2 ? 0.9 : 9.0, i & 4 ? 1.0 : 2.0);
    EXPECT_TRUE(mCamera->IsBoundingBoxInView(toScreen, toCamera, box));
    for (FbxVector4& corner : box)
        corner[1] += 0.2;
    EXPECT_FALSE(mCamera->IsBoundingBoxInView(toScreen, toCamera, box));
}

// What is drawn at a place of the picture is what a click there hits.
TEST_F(FbxCameraTest, ScreenAndWorldAreInverse) {
    FbxNode* node = NewNode("node");
    node->LclTranslation = FbxDouble3(1.0, 2.0, 3.0);
    node->LclRotation = FbxDouble3(10.0, 20.0, 30.0);
    mCamera->NearPlane = 0.1;
    const FbxVector4 position(1.0, 2.0, 3.0);
    const FbxVector4 point(5.0, 4.5, 2.5);
    // Sends a world point to the screen, turns the range -1 to 1 into pixels, with rows counted
    // from the top, and goes back from that pixel. Pixels are passed as float, hence the tolerance
    // of 1e-5.
    const auto expectHit = [&](const FbxAMatrix& worldToCamera, const FbxVector4& expected) {
        for (const auto& [width, height] : {std::pair(640, 480), std::pair(480, 640)}) {
            const FbxMatrix toScreen = mCamera->ComputeWorldToScreen(width, height, worldToCamera);
            const FbxVector4 screen = toScreen.MultNormalize(point);
            const FbxVector4 hit = mCamera->ComputeScreenToWorld(float((screen[0] + 1.0) / 2.0 * width),
                                                                 float((1.0 - screen[1]) / 2.0 * height),
                                                                 float(width), float(height));
            for (int i = 0; i < 3; ++i)
                EXPECT_NEAR(hit[i], expected[i], 1e-5) << width << " component " << i;
        }
    };
    // ComputeScreenToWorld answers with a unit vector that points from the seen place back to the
    // camera.
    FbxVector4 towards = position - point;
    towards.Normalize();
    mCamera->Position = position.GetXYZ();
    mCamera->InterestPosition = FbxDouble3(2.0, 2.0, 3.0);
    // Without a node the camera's own Position counts, and an interest one unit along X means no
    // rotation.
    expectHit(FbxAMatrix(position, FbxVector4(), FbxVector4(1.0, 1.0, 1.0)).Inverse(), towards);
    node->SetNodeAttribute(mCamera);
    expectHit(node->EvaluateGlobalTransform().Inverse(), towards);
    mCamera->CameraProjectionType = FbxCamera::eOrthogonal;
    // Orthogonal rays are parallel, so the answer no longer depends on the pixel: it is the node's
    // X axis, reversed.
    expectHit(node->EvaluateGlobalTransform().Inverse(), -node->EvaluateGlobalTransform().GetRow(0));
}

TEST_F(FbxCameraTest, RollTurnsThePicture) {
    mCamera->Reset();
    mCamera->InterestPosition = FbxDouble3(1.0, 0.0, 0.0);
    mCamera->Roll = 30.0;
    const auto upInPicture = [&] {
        // Row 100 is the bottom and row 0 the top. The vectors point back to the camera, so bottom
        // minus top points up.
        FbxVector4 up =
            mCamera->ComputeScreenToWorld(50, 100, 100, 100) - mCamera->ComputeScreenToWorld(50, 0, 100, 100);
        up.Normalize();
        return up;
    };
    const FbxVector4 expected(0.0, std::sqrt(0.75), -0.5);
    ExpectNear(upInPicture(), expected);
    NewNode("node")->SetNodeAttribute(mCamera);
    ExpectNear(upInPicture(), expected);
    ExpectNear(mCamera->EvaluateUpDirection(FbxVector4(0, 0, 0), FbxVector4(1, 0, 0)), expected);
}

TEST_F(FbxCameraTest, SeesABoxThatReachesBehindIt) {
    const FbxMatrix toScreen = mCamera->ComputeWorldToScreen(100, 100, FbxAMatrix());
    // From the right in front to the left behind.
    FbxVector4 box[8];
    // No corner is in the picture: half of them lie about 42 degrees to the right, the others
    // behind the camera. Dividing those by their negative depth would put them on the right too,
    // yet the box crosses the line of sight about 36 units ahead.
    for (int i = 0; i < 8; ++i) {
        box[i] = i & 1 ? FbxVector4(100.0, 0.0, 90.0) : FbxVector4(-100.0, 0.0, -190.0);
        box[i][1] = i & 2 ? 1.0 : -1.0;
    }
    EXPECT_TRUE(mCamera->IsBoundingBoxInView(toScreen, FbxMatrix(), box));
}

TEST_F(FbxCameraTest, LooksAtItsTarget) {
    EXPECT_EQ(mCamera->EvaluatePosition(), FbxVector4(0.0, 0.0, 0.0));
    FbxNode* node = NewNode("node");
    FbxNode* target = NewNode("target");
    node->SetNodeAttribute(mCamera);
    node->LclTranslation = FbxDouble3(1.0, 2.0, 3.0);
    target->LclTranslation = FbxDouble3(4.0, 5.0, 6.0);
    mCamera->InterestPosition = FbxDouble3(7.0, 8.0, 9.0);
    EXPECT_EQ(mCamera->EvaluatePosition(), FbxVector4(1.0, 2.0, 3.0));
    EXPECT_EQ(mCamera->EvaluateLookAtPosition(), FbxVector4(7.0, 8.0, 9.0));
    node->SetTarget(target);
    EXPECT_EQ(mCamera->EvaluateLookAtPosition(), FbxVector4(4.0, 5.0, 6.0));
}

TEST_F(FbxCameraTest, LooksAlongAnAnimatedNode) {
    FbxNode* node = NewNode("node");
    node->SetNodeAttribute(mCamera);
    FbxAnimLayer* layer = NewLayer("stack");
    // Channel 1 is the turn about Y. 90 degrees carry the viewing axis +X to -Z, and the answer
    // lies one unit along it.
    node->LclRotation.GetCurveNode(layer, true)->GetChannel(1).Set(90.0);
    ExpectNear(mCamera->EvaluateLookAtPosition(FbxTime(0)), FbxVector4(0.0, 0.0, -1.0));
}

// ---- Stereo

class FbxCameraStereoTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        mStereo = FbxCameraStereo::Create(mScene, "stereo");
        mLeft = FbxCamera::Create(mScene, "left");
        mRight = FbxCamera::Create(mScene, "right");
        mStereo->InteraxialSeparation = 6.5;
        mStereo->ZeroParallax = 100.0;
    }

    FbxCameraStereo* mStereo = nullptr;
    FbxCamera* mLeft = nullptr;
    FbxCamera* mRight = nullptr;
};

TEST_F(FbxCameraStereoTest, LinksTellWhetherTheyHold) {
    EXPECT_EQ(mStereo->GetLeftCamera(), nullptr);
    EXPECT_TRUE(mStereo->SetLeftCamera(mLeft));
    EXPECT_EQ(mStereo->GetLeftCamera(), mLeft);
    // With one eye missing nothing is connected, not even for the eye that is there.
    EXPECT_FALSE(mStereo->ConnectProperties());
    EXPECT_EQ(mLeft->FocalLength.GetSrcPropertyCount(), 0);
    EXPECT_TRUE(mStereo->SetRightCamera(mRight));
    EXPECT_TRUE(mStereo->ConnectProperties());
    EXPECT_EQ(mRight->FilmSqueezeRatio.GetSrcProperty(), mStereo->FilmSqueezeRatio);
    EXPECT_TRUE(mStereo->SetLeftCamera(nullptr));
    EXPECT_EQ(mStereo->GetLeftCamera(), nullptr);
}

// A rig that lets nobody change its properties.
class LockedStereo : public FbxCameraStereo {
    FBX_OBJECT(LockedStereo, FbxCameraStereo);

    bool PropertyNotify(EPropertyNotifyType type, FbxProperty&) override {
        return type != ePropertySetRequest;
    }
};

TEST_F(FbxCameraStereoTest, RefusedLinksAreReported) {
    LockedStereo::ClassId = mManager->Internal_RegisterFbxClass("LockedStereo", FbxCameraStereo::ClassId,
                                                                &LockedStereo::Allocate);
    LockedStereo* locked = LockedStereo::Create(mScene, "locked");
    EXPECT_FALSE(locked->SetLeftCamera(mLeft));
    EXPECT_EQ(locked->GetLeftCamera(), nullptr);
    // Connects at the property itself, past SetRightCamera, so that there is a link whose removal
    // can be refused.
    locked->RightCamera.ConnectSrcObject(mRight);
    EXPECT_FALSE(locked->SetRightCamera(nullptr));
    EXPECT_EQ(locked->GetRightCamera(), mRight);
}

TEST_F(FbxCameraStereoTest, EyesStandApartAndTurnIn) {
    struct Case {
        FbxCameraStereo::EStereoType type;
        double x, turn;
    };
    const double converged = std::atan(0.0325) * 57.29577951308232;
    mStereo->ToeInAdjust = 2.0;
    // An eye stands 3.25 from the middle, and converged it turns by atan(3.25 / 100), about 1.861
    // degrees. The toe-in of 2 degrees adds to that and is the whole turn off axis, while parallel
    // eyes ignore it.
    for (const Case& c :
         {Case{FbxCameraStereo::eNone, 0.0, 0.0}, Case{FbxCameraStereo::eConverged, 3.25, converged + 2.0},
          Case{FbxCameraStereo::eOffAxis, 3.25, 2.0}, Case{FbxCameraStereo::eParallel, 3.25, 0.0}}) {
        mStereo->Stereo = c.type;
        ExpectNear(mStereo->GetLeftCameraLocalMatrix().GetT(), FbxVector4(-c.x, 0.0, 0.0));
        ExpectNear(mStereo->GetRightCameraLocalMatrix().GetT(), FbxVector4(c.x, 0.0, 0.0));
        ExpectNear(mStereo->GetLeftCameraLocalMatrix().GetR(), FbxVector4(0.0, -c.turn, 0.0));
        ExpectNear(mStereo->GetRightCameraLocalMatrix().GetR(), FbxVector4(0.0, c.turn, 0.0));
    }
}

TEST_F(FbxCameraStereoTest, OffAxisShiftsTheFilm) {
    mStereo->Stereo = FbxCameraStereo::eOffAxis;
    mStereo->FocalLength = 35.0;
    mStereo->FilmOffsetLeftCam = 0.5;
    EXPECT_EQ(mStereo->ReevaluateLeftCameraFilmOffsetX(), 0.0) << "without that eye";
    mStereo->SetLeftCamera(mLeft);
    mStereo->SetRightCamera(mRight);
    // Half the separation times the focal length over the zero parallax, in inches: 3.25 * 35 /
    // (100 * 25.4) equals 6.5 * 35 / 5080, about 0.0448. The left eye adds its own offset, and the
    // right one is shifted the other way.
    EXPECT_DOUBLE_EQ(mStereo->ReevaluateLeftCameraFilmOffsetX(), 6.5 * 35.0 / 5080.0 + 0.5);
    EXPECT_DOUBLE_EQ(mStereo->ReevaluateRightCameraFilmOffsetX(), -6.5 * 35.0 / 5080.0);
}

// A rig that was only switched on must not hand out NaN.
TEST_F(FbxCameraStereoTest, DefaultsGiveUsableNumbers) {
    mStereo->InteraxialSeparation = 0.0;
    // With both values at zero, the film shift and the angle would divide 0 by 0.
    mStereo->ZeroParallax = 0.0;
    mStereo->SetLeftCamera(mLeft);
    mStereo->Stereo = FbxCameraStereo::eOffAxis;
    EXPECT_EQ(mStereo->ReevaluateLeftCameraFilmOffsetX(), 0.0);
    mStereo->Stereo = FbxCameraStereo::eConverged;
    EXPECT_TRUE(mStereo->GetLeftCameraLocalMatrix().IsIdentity());
    NewNode("node")->SetNodeAttribute(mStereo);
    EXPECT_TRUE(mStereo->GetRightCameraGlobalMatrix().IsIdentity());
}

}  // namespace
}  // namespace fbxsdk
