/*
 * Checks the text that FbxWriterFbx5_Impl writes for node attributes: nulls, joints, markers,
 * lights, cameras and the camera switcher. A typical case sets properties on a new attribute,
 * passes it to a helper that hangs it on a node of its own, and compares the returned text with
 * the expected records. The text is compared whole where it is short, while a long camera block is
 * compared up to one record and searched after that. The switcher depends on the whole scene, so
 * its case builds nodes first and writes from the scene.
 */
#include <string>

#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxlodgroup.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxopticalreference.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5writertest.h"

namespace fbxsdk {
namespace {

class FbxWriterFbx5Attributes : public Fbx5WriterTest {
protected:
    // Makes a new node for each call, so an attribute from an earlier call keeps its own node and
    // stays usable afterwards. A null pointer leaves the node without an attribute. The node's
    // name matters to the camera case, which expects it as "Model::Node".
    std::string Attribute(FbxNodeAttribute* attribute) {
        FbxNode* node = NewNode("Node");
        if (attribute) node->SetNodeAttribute(attribute);
        return WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteNodeAttribute(*node); });
    }
    // Creating the object in the scene ties its lifetime to the scene, so the cases hold plain
    // pointers and delete nothing.
    template <class T>
    T* New() {
        return T::Create(mScene, "");
    }
};

// The size of 100 is not set by any case here; it is what comes out when there is no null
// attribute to take a size from.
constexpr char kDefaultNull[] = "Type:\"Null\"\nTypeFlags:\"Null\"\nProperties:{\nVersion:100\nSize:100\n}\n";

TEST_F(FbxWriterFbx5Attributes, HasANullForWhateverTheFormatLacks) {
    EXPECT_EQ(Attribute(nullptr), kDefaultNull);
    EXPECT_EQ(Attribute(New<FbxLODGroup>()), kDefaultNull);
    FbxNull* null = New<FbxNull>();
    // A size other than 100 shows that the number is read from the attribute when there is one.
    null->Size.Set(5.0);
    EXPECT_EQ(Attribute(null), "Type:\"Null\"\nTypeFlags:\"Null\"\nProperties:{\nVersion:100\nSize:5\n}\n");
    EXPECT_EQ(Attribute(New<FbxOpticalReference>()), "Type:\"Optical\"\nTypeFlags:\"Marker\"\n");
}

TEST_F(FbxWriterFbx5Attributes, WritesEachKindOfJoint) {
    // Sets size, limb length and color on every type alike. A record missing from an expected text
    // was therefore left out because of the type, not for want of a value.
    const auto joint = [&](FbxSkeleton::EType type) {
        FbxSkeleton* skeleton = New<FbxSkeleton>();
        skeleton->SetSkeletonType(type);
        skeleton->Size.Set(3.0);
        skeleton->LimbLength.Set(0.5);
        skeleton->SetLimbNodeColor(FbxColor(1, 0.5, 0));
        return Attribute(skeleton);
    };
    // Has no color, although the joint was given one. An effector is expected to give this very
    // text, so the two types can't be told apart in the output.
    const std::string root =
        "Type:\"Root\"\nTypeFlags:\"Null\",\"Skeleton\",\"Root\"\nProperties:{\nVersion:100\nSize:3\n}\n";
    const std::string colored = "Properties:{\nVersion:100\nSize:3\nColor:1,0.5,0\n}\n";
    EXPECT_EQ(joint(FbxSkeleton::eRoot), root);
    EXPECT_EQ(joint(FbxSkeleton::eEffector), root);
    // The limb length stands outside the Properties block and appears for this type alone; a limb
    // node with the same 0.5 set doesn't get it.
    EXPECT_EQ(joint(FbxSkeleton::eLimb), "Type:\"Limb\"\nTypeFlags:\"Skeleton\"\nLimbLength:0.5\n" + colored);
    EXPECT_EQ(joint(FbxSkeleton::eLimbNode), "Type:\"LimbNode\"\nTypeFlags:\"Skeleton\"\n" + colored);
}

TEST_F(FbxWriterFbx5Attributes, WritesMarkersWithTheirColorTwice) {
    FbxMarker* marker = New<FbxMarker>();
    marker->SetType(FbxMarker::eIKEffector);
    marker->Color.Set(FbxDouble3(0, 0.5, 1));
    marker->Size.Set(7.0);
    marker->SetDefaultIKReachTranslation(25.0);
    // The color goes into Properties as one record and again, after that block, as a Channel with
    // one nested channel per component: 0, 0.5 and 1 become the defaults of X, Y and Z. The reach
    // values also stand outside Properties.
    EXPECT_EQ(Attribute(marker),
              "Type:\"IKEffector\"\nTypeFlags:\"Marker\"\n"
              "Properties:{\nVersion:100\nLook:0\nSize:7\nColor:0,0.5,1\nShowLabel:0\n}\n"
              "IKReachTranslation:25\nIKReachRotation:0\n"
              "Channel:\"Color\" {\nChannel:\"X\" {\nDefault:0\n}\nChannel:\"Y\" {\nDefault:0.5\n}\n"
              "Channel:\"Z\" {\nDefault:1\n}\n}\n");
}

TEST_F(FbxWriterFbx5Attributes, WritesLights) {
    FbxLight* light = New<FbxLight>();
    light->LightType.Set(FbxLight::eSpot);
    light->CastLightOnObject.Set(false);
    light->Color.Set(FbxDouble3(1, 0.5, 0));
    light->Intensity.Set(80.0);
    // The outer angle is the one that is written as ConeAngle.
    light->OuterAngle.Set(30.0);
    light->Fog.Set(12.0);
    EXPECT_EQ(Attribute(light),
              "Type:\"Light\"\nTypeFlags:\"Light\"\nGeometryVersion:123\nLightTypeVersion:202\nLightType:2\n"
              "CastLight:0\nColor:1,0.5,0\nIntensity:80\nConeAngle:30\nFog:12\n");
}

TEST_F(FbxWriterFbx5Attributes, WritesCameras) {
    FbxCamera* camera = New<FbxCamera>();
    camera->Position.Set(FbxDouble3(1, 2, 3));
    camera->CameraProjectionType.Set(FbxCamera::eOrthogonal);
    camera->SetFormat(FbxCamera::ePAL);
    camera->SetApertureFormat(FbxCamera::eIMax);
    camera->SetBackgroundMediaName("Plate");
    // These four switches have no records of their own among those checked; fit and crop on with
    // center and keep ratio off are expected as the single number DisplayMode:9.
    camera->BackPlateFitImage.Set(true);
    camera->BackPlateCenter.Set(false);
    camera->BackPlateKeepRatio.Set(false);
    camera->BackPlateCrop.Set(true);
    camera->FocusAngle.Set(1.5);
    camera->FocusDistance.Set(250.0);
    camera->UseRealTimeDOFAndAA.Set(true);
    const std::string text = Attribute(camera);
    // Compares exactly everything before AspectType; the records after it are looked up one by
    // one.
    EXPECT_EQ(text.substr(0, text.find("AspectType")),
              "Type:\"Camera\"\nTypeFlags:\"Camera\"\nVersion:220\nName:\"Model::Node\"\nPosition:1,2,3\n"
              "Up:0,1,0\nLookAt:0,0,0\nRoll:0\nTurnTable:0\nType:1\nFormatName:\"PAL\"\n");
    // The leading line break ties each match to the start of a record, so the tail of a longer
    // record name can't match. The aperture size was never set directly: it follows from the Imax
    // format.
    for (const char* record : {"\nApertureFormat:\"Imax\"\n", "\nCameraAperture:2.772,2.072\n",
                               "\nDisplayMode:9\n", "\nMedia:\"Plate\"\n", "\nDepthOfField:0,0,1.5,250\n"})
        EXPECT_NE(text.find(record), std::string::npos) << record << text;
    // The format has this one the other way round.
    EXPECT_NE(text.find("\nUseOverSamplingTime:0\n"), std::string::npos);

    // This format is expected under the name "Custom", unlike PAL above.
    camera->SetFormat(FbxCamera::e128x128);
    const std::string producer =
        WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteCamera(*camera, true); });
    // Finding TypeFlags at position 0 proves that the Type record, which comes first for a camera
    // on a node, is left out when the second argument is true.
    EXPECT_EQ(producer.find("TypeFlags:\"Camera\"\n"), 0u);
    EXPECT_NE(producer.find("\nFormatName:\"Custom\"\n"), std::string::npos);
}

TEST_F(FbxWriterFbx5Attributes, ListsCamerasForTheSwitcherByTheirNodes) {
    const auto write = [&] {
        return WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteCameraSwitcher(*mScene); });
    };
    FbxCameraSwitcher* switcher = New<FbxCameraSwitcher>();
    NewNode("Camera Switcher")->SetNodeAttribute(switcher);
    switcher->SetDefaultCameraIndex(2);
    mScene->GetGlobalCameraSettings().SetCameraSwitcher(switcher);
    // A switcher alone, even one registered with the scene, writes nothing; there must be a camera
    // to list.
    EXPECT_EQ(write(), "");
    // Both cameras are called Lens, so only the node names can tell them apart in the expected
    // CameraIndexName.
    for (const char* name : {"Left", "Right"})
        NewNode(name)->SetNodeAttribute(FbxCamera::Create(mScene, "Lens"));
    const std::string text = write();
    EXPECT_NE(text.find("\nAnimationMode:\"Global\"\nVersion:100\nName:\"Camera Switcher\"\nCameraId:2\n"
                        "CameraName:100\nCameraIndexName:\"Model::Left\",\"Model::Right\"\n}\n"),
              std::string::npos)
        << text;
}

}  // namespace
}  // namespace fbxsdk
