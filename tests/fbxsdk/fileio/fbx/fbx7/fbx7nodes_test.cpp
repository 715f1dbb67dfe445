// The records of nodes, of their attributes and of thumbnails.
#include <cmath>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/nodes/fbxcamerastereo.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxmarker.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7graphtest.h"
#include "tests/support/changecounter.h"

namespace fbxsdk {
namespace {

// Writes single objects as text and compares it with the expected records, then reads such text
// into objects of the scene and checks their values. Record goes through Written, which puts names
// in place of ids, so the expected text does not depend on addresses. ReadNode and ReadAttribute
// call one method of the reader directly, without the sections of a whole file around the records.
// All of them work on mScene, where objects made earlier in a test stay and can affect later
// steps, as the cameras do in the test of the switcher.
class Fbx7NodesTest : public Fbx7GraphTest {
protected:
    // The record of an object without its properties.
    template <class T>
    std::string Record(T* object) {
        std::string text =
            Written(mScene, [&](FbxWriterFbx7_Impl& writer) { writer.WriteFbxObject(object); });
        const std::string properties = "Properties70:{\n";
        const std::size_t first = text.find(properties);
        // The cut ends at the first closing brace that ends a line after the start of the
        // properties, so it fits only as long as no property has a block of its own.
        if (first != std::string::npos) text.erase(first, text.find("}\n", first) + 2 - first);
        return text;
    }
    template <class T>
    T* NewAttribute(const char* name) {
        T* attribute = T::Create(mScene, name);
        // The node matters: a camera without one is written with an empty record, as
        // WritesEachKindOfAttribute shows.
        NewNode("Node", mScene->GetRootNode())->SetNodeAttribute(attribute);
        return attribute;
    }
    FbxNode* ReadNode(const std::string& records) {
        // Each call reads into a new node, so nothing from an earlier record can pass for a value
        // that was read.
        FbxNode* node = NewNode("Read");
        ReadFrom(records, mScene,
                 [&](FbxReaderFbx7_Impl& reader) { reader.ReadNode(node, "Read", KTypeReadReferences()); });
        return node;
    }
    // Gives null both when the reader makes nothing and when it makes an object of another class
    // than T. The id must not be 0, for which the reader makes no attribute. A reference is the
    // object whose values stand in for those missing from the records.
    template <class T>
    T* ReadAttribute(const char* subType, const std::string& records, std::int64_t id = 1,
                     FbxObject* reference = nullptr) {
        FbxNodeAttribute* attribute = nullptr;
        ReadFrom(records, mScene, [&](FbxReaderFbx7_Impl& reader) {
            attribute = reader.ReadNodeAttribute(subType, "Read", id, reference);
        });
        return attribute && attribute->Is<T>() ? static_cast<T*>(attribute) : nullptr;
    }
};

TEST_F(Fbx7NodesTest, WritesAndReadsShadingAndCulling) {
    // No shading is written as no Shading record at all, while culling is always written, even
    // when it is off.
    const struct {
        int mShading, mCulling;
        const char* mRecords;
    } cases[] = {
        {FbxNode::eShadingNone, 0, "Culling:\"CullingOff\"\n"},
        {FbxNode::eShadingW, 1, "Shading:W\nCulling:\"CullingOnCCW\"\n"},
        {FbxNode::eShadingF, 2, "Shading:F\nCulling:\"CullingOnCW\"\n"},
        {FbxNode::eShadingY, 0, "Shading:Y\nCulling:\"CullingOff\"\n"},
        {FbxNode::eShadingT, 0, "Shading:T\nCulling:\"CullingOff\"\n"},
        {FbxNode::eShadingU, 0, "Shading:U\nCulling:\"CullingOff\"\n"},
    };
    FbxNode* node = NewNode("Node");
    for (const auto& expected : cases) {
        node->SetShadingMode(static_cast<FbxNode::EShadingMode>(expected.mShading));
        node->mCullingType = static_cast<FbxNode::ECullingType>(expected.mCulling);
        EXPECT_EQ(Record(node), "Model:Node,\"Model::Node\",\"Null\" {\nVersion:232\n" +
                                    std::string(expected.mRecords) + "}\n");
        // A new node has shading Y, so the first case passes only if reading a record without
        // Shading clears it.
        const FbxNode* read = ReadNode(expected.mRecords);
        EXPECT_EQ(read->GetShadingMode(), expected.mShading);
        EXPECT_EQ(read->mCullingType, expected.mCulling);
    }
    // An unknown letter counts as no shading and does not keep the Y of the new node.
    EXPECT_EQ(ReadNode("Shading:V\nCulling:\"cullingonccw\"\n")->GetShadingMode(), FbxNode::eShadingNone);
}

TEST_F(Fbx7NodesTest, ChangesNothingThatListenersHearOf) {
    int count = 0;
    FbxNode* node = NewNode("Node");
    // The rotation is set on the pivot before the listener is added, so it is not counted. The
    // record has to show it as a property all the same, without the writer setting that property
    // on the node.
    node->SetPreRotation(FbxNode::eSourcePivot, FbxVector4(0.0, 90.0, 0.0));
    node->AddListener(*new ChangeCounter(count));
    const std::string record =
        Written(mScene, [&](FbxWriterFbx7_Impl& writer) { writer.WriteFbxObject(node); });
    EXPECT_NE(record.find("P:\"PreRotation\",\"Vector3D\",\"Vector\",\"\",0,90,0\n"), std::string::npos)
        << record;
    // A node without scaling limits has another largest scaling in files than in its class.
    EXPECT_NE(record.find("P:\"ScalingMax\",\"Vector3D\",\"Vector\",\"\",0,0,0\n"), std::string::npos)
        << record;
    // The zeros belong to the file alone: the node still has its ones after writing.
    EXPECT_EQ(node->ScalingMax.Get(), FbxDouble3(1.0, 1.0, 1.0));
    EXPECT_EQ(count, 0);
}

TEST_F(Fbx7NodesTest, KeepsHowANodeStandsToItsTarget) {
    FbxNode* node = NewNode("Node");
    node->SetPostTargetRotation(FbxVector4(0.0, 90.0, 0.0));
    node->SetTargetUpVector(FbxVector4(0.0, 0.0, 1.0));
    // The up vector goes by the name UpTargetRotation in files. Shading:Y is only in the expected
    // text because it comes from the new node and not from the values set here.
    const std::string records = "Culling:\"CullingOff\"\nPostTargetRotation:0,90,0\nUpTargetRotation:0,0,1\n";
    EXPECT_EQ(Record(node),
              "Model:Node,\"Model::Node\",\"Null\" {\nVersion:232\nShading:Y\n" + records + "}\n");
    const FbxNode* read = ReadNode(records);
    EXPECT_EQ(read->GetPostTargetRotation(), FbxVector4(0.0, 90.0, 0.0));
    EXPECT_EQ(read->GetTargetUpVector(), FbxVector4(0.0, 0.0, 1.0));
}

TEST_F(Fbx7NodesTest, MarksNodesOfOlderFiles) {
    // A missing version counts as an old one. The limit is the 232 that the writer itself puts
    // into records, so nodes written by it are not marked.
    EXPECT_TRUE(ReadNode("")->mNeedsInheritTypeFix);
    EXPECT_TRUE(ReadNode("Version:231\n")->mNeedsInheritTypeFix);
    EXPECT_FALSE(ReadNode("Version:232\n")->mNeedsInheritTypeFix);
}

TEST_F(Fbx7NodesTest, WritesEachKindOfAttribute) {
    FbxSkeleton* skeleton = NewAttribute<FbxSkeleton>("A");
    const struct {
        FbxSkeleton::EType mType;
        const char* mName;
        const char* mFlags;
    } skeletons[] = {
        {FbxSkeleton::eRoot, "Root", "\"Null\",\"Skeleton\",\"Root\""},
        {FbxSkeleton::eLimb, "Limb", "\"Skeleton\""},
        {FbxSkeleton::eLimbNode, "LimbNode", "\"Skeleton\""},
        {FbxSkeleton::eEffector, "Root", "\"Null\",\"Skeleton\",\"Root\""},
    };
    for (const auto& expected : skeletons) {
        skeleton->SetSkeletonType(expected.mType);
        EXPECT_EQ(Record(skeleton), std::string("NodeAttribute:A,\"NodeAttribute::A\",\"") + expected.mName +
                                        "\" {\nTypeFlags:" + expected.mFlags + "\n}\n");
    }
    EXPECT_EQ(Record(NewAttribute<FbxNull>("A")),
              "NodeAttribute:A,\"NodeAttribute::A\",\"Null\" {\nTypeFlags:\"Null\"\n}\n");
    EXPECT_EQ(Record(NewAttribute<FbxLight>("A")),
              "NodeAttribute:A,\"NodeAttribute::A\",\"Light\" {\nTypeFlags:\"Light\"\n"
              "GeometryVersion:124\n}\n");
    // A generic node has its own type of record, its name has no class in front, and it needs no
    // node to be written in full.
    EXPECT_EQ(Record(FbxGenericNode::Create(mScene, "A")),
              "GenericNode:A,\"A\",\"GenericNode\" {\nVersion:100\n}\n");

    FbxCamera* camera = NewAttribute<FbxCamera>("A");
    camera->Position.Set(FbxDouble3(1.5, 0, -2));
    const std::string cameraRecords =
        "TypeFlags:\"Camera\"\nGeometryVersion:124\nPosition:1.5,0,-2\nUp:0,1,0\nLookAt:"
        "0,0,0\n"
        "ShowInfoOnMoving:1\nShowAudio:0\nAudioColor:0,1,0\nCameraOrthoZoom:1\n";
    EXPECT_EQ(Record(camera), "NodeAttribute:A,\"NodeAttribute::A\",\"Camera\" {\n" + cameraRecords + "}\n");
    FbxCameraStereo* stereo = NewAttribute<FbxCameraStereo>("A");
    // The stereo camera gets no position of its own here. The 1.5,0,-2 in its expected record is
    // that of the right camera.
    stereo->SetRightCamera(camera);
    EXPECT_EQ(Record(stereo),
              "NodeAttribute:A,\"NodeAttribute::A\",\"CameraStereo\" {\nTypeFlags:\"CameraStereo\"\n"
              "Version:100\n" +
                  cameraRecords + "}\n");
    // Without a node, even the type flags are left out.
    EXPECT_EQ(Record(FbxCamera::Create(mScene, "A")),
              "NodeAttribute:A,\"NodeAttribute::A\",\"Camera\" {\n}\n");

    FbxCameraSwitcher* switcher = NewAttribute<FbxCameraSwitcher>("A");
    // The index goes out as CameraId without change. The Name record is fixed text and does not
    // follow the name "A" of the object.
    switcher->SetDefaultCameraIndex(2);
    switcher->AddCameraName("Left");
    switcher->AddCameraName("Right");
    EXPECT_EQ(Record(switcher),
              "NodeAttribute:A,\"NodeAttribute::A\",\"CameraSwitcher\" {\nVersion:101\n"
              "Name:\"Model::Camera Switcher\"\nCameraId:2\nCameraName:100\n"
              "CameraIndexName:\"Left\",\"Right\"\n}\n");
}

TEST_F(Fbx7NodesTest, ReadsAttributesInTheirOlderForms) {
    // Older files keep plain fields in a Properties block instead of typed entries in
    // Properties70.
    const std::string properties = "Properties:{\nSize:7\nColor:0.5,0.25,1\n}\n";
    EXPECT_EQ(ReadAttribute<FbxNull>("Null", properties)->Size.Get(), 7.0);
    EXPECT_EQ(ReadAttribute<FbxSkeleton>("Root", properties)->Size.Get(), 7.0);
    EXPECT_EQ(ReadAttribute<FbxSkeleton>("Effector", "")->GetSkeletonType(), FbxSkeleton::eEffector);
    const FbxSkeleton* limb = ReadAttribute<FbxSkeleton>("Limb", "LimbLength:3\n" + properties);
    EXPECT_EQ(limb->LimbLength.Get(), 3.0);
    EXPECT_EQ(limb->GetLimbNodeColor().mGreen, 0.25);
    EXPECT_EQ(ReadAttribute<FbxSkeleton>("LimbNode", properties)->Size.Get(), 7.0);
    // A Size outside the block is a factor of 100, so 0.5 becomes 50 and a missing one counts as 1
    // and gives 100. The 7 inside the block above is taken as it is.
    EXPECT_EQ(ReadAttribute<FbxSkeleton>("LimbNode", "Size:0.5\n")->Size.Get(), 50.0);
    EXPECT_EQ(ReadAttribute<FbxSkeleton>("LimbNode", "")->Size.Get(), 100.0);

    const FbxCamera* camera = ReadAttribute<FbxCamera>("Camera", "Position:1,2,3\nShowAudio:1\n");
    EXPECT_EQ(camera->Position.Get(), FbxDouble3(1, 2, 3));
    EXPECT_TRUE(camera->ShowAudio.Get());
    // What the record lacks gets the values that a new camera is written with.
    EXPECT_TRUE(camera->ShowInfoOnMoving.Get());
    EXPECT_EQ(camera->AudioColor.Get(), FbxDouble3(0, 1, 0));
    EXPECT_EQ(camera->OrthoZoom.Get(), 1.0);

    const FbxMarker* marker = ReadAttribute<FbxMarker>(
        "IKEffector",
        "IKReachRotation:4\nProperties:{\nLook:3\nShowLabel:1\nIKPivot:1,0,0\nColor:0,0,1\n}\n");
    EXPECT_EQ(marker->GetType(), FbxMarker::eIKEffector);
    EXPECT_EQ(marker->Look.Get(), FbxMarker::eSphere);
    EXPECT_TRUE(marker->ShowLabel.Get());
    EXPECT_EQ(marker->Color.Get(), FbxDouble3(0, 0, 1));
    EXPECT_EQ(marker->GetDefaultIKReachRotation(), 4.0);
    // A missing pull becomes 0, but its property has to exist and be animatable.
    EXPECT_EQ(marker->GetDefaultIKPull(), 0.0);
    EXPECT_TRUE(marker->GetIKPull().GetFlag(FbxPropertyFlags::eAnimatable));
    // In a third form values stand in nested channels. Z sets blue to 0.5, W has no place in a
    // color, X has no Default and leaves red alone, and the 9 under Transform must not reach the
    // color.
    const std::string channels =
        "Channel:\"Transform\" {\nChannel:\"X\" {\nDefault:9\n}\n}\n"
        "Channel:\"Model::Color\" {\nChannel:\"Z\" {\nDefault:0.5\n}\nChannel:\"W\" {\n}\nChannel:\"X\" "
        "{\n}\n}\n";
    // A marker read from an empty record supplies the red and green that have to stay.
    const FbxDouble3 color = ReadAttribute<FbxMarker>("Marker", "")->Color.Get();
    EXPECT_EQ(ReadAttribute<FbxMarker>("Marker", channels)->Color.Get(), FbxDouble3(color[0], color[1], 0.5));
}

// A file leaves out what equals the values of the object referred to.
TEST_F(Fbx7NodesTest, LeavesReferencesTheValuesThatTheirRecordsLack) {
    auto* marker = NewAttribute<FbxMarker>("Marker");
    marker->SetType(FbxMarker::eIKEffector);
    // None of these is 0, which the pull gets without a reference, so a value that was not taken
    // over shows up.
    marker->SetDefaultIKReachTranslation(0.25);
    marker->SetDefaultIKReachRotation(0.5);
    marker->SetDefaultIKPull(0.75);
    marker->SetDefaultIKPullHips(1.0);
    const auto* effector = ReadAttribute<FbxMarker>("IKEffector", "", 1, marker);
    ASSERT_TRUE(effector);
    EXPECT_EQ(effector->GetDefaultIKReachTranslation(), 0.25);
    EXPECT_EQ(effector->GetDefaultIKReachRotation(), 0.5);
    EXPECT_EQ(effector->GetDefaultIKPull(), 0.75);
    EXPECT_EQ(effector->GetDefaultIKPullHips(), 1.0);

    auto* original = NewAttribute<FbxCamera>("Camera");
    // All four values differ from those of a new camera, which are true, false, 0,1,0 and 1.
    // Falling back to the defaults would therefore fail the checks below.
    original->ShowInfoOnMoving.Set(false);
    original->ShowAudio.Set(true);
    original->AudioColor.Set(FbxDouble3(1.0, 2.0, 3.0));
    original->OrthoZoom.Set(2.5);
    const auto* camera = ReadAttribute<FbxCamera>("Camera", "", 1, original);
    ASSERT_TRUE(camera);
    EXPECT_FALSE(camera->ShowInfoOnMoving.Get());
    EXPECT_TRUE(camera->ShowAudio.Get());
    EXPECT_EQ(camera->AudioColor.Get(), FbxDouble3(1.0, 2.0, 3.0));
    EXPECT_EQ(camera->OrthoZoom.Get(), 2.5);
}

TEST_F(Fbx7NodesTest, TakesThePivotsOfTheOriginalOffReferencesWithoutAny) {
    const auto set = FbxNode::eSourcePivot;
    FbxNode* original = NewNode("Original");
    original->SetPreRotation(set, FbxVector4(30.0, 0.0, 0.0));
    original->SetRotationActive(true);
    // The pivots are brought into the properties before the clone is made, so that original and
    // reference start from the same 30 degrees.
    original->UpdatePropertiesFromPivotsAndLimits();
    FbxNode* reference = static_cast<FbxNode*>(original->Clone(FbxObject::eReferenceClone, mScene));
    // Without this 30 the zero expected after reading would prove nothing.
    ASSERT_EQ(reference->GetPreRotation(set)[0], 30.0);
    // The record gives the rotation as zero. Reading has to bring this into the pivot of the
    // reference too, and must leave the original as it is.
    ReadFrom("Properties70:{\nP:\"PreRotation\",\"Vector3D\",\"Vector\",\"\",0,0,0\n}\n", mScene,
             [&](FbxReaderFbx7_Impl& reader) { reader.ReadNode(reference, "Read", KTypeReadReferences()); });
    EXPECT_EQ(reference->GetPreRotation(set)[0], 0.0);
    EXPECT_EQ(reference->EvaluateLocalTransform(), FbxAMatrix());
    EXPECT_EQ(original->GetPreRotation(set)[0], 30.0);
}

// The file names the class: it must be one of attributes.
TEST_F(Fbx7NodesTest, MakesNothingButAttributes) {
    // A scene or document made and then dropped would return null here as well; only the count of
    // documents gives it away.
    const int count = mManager->GetDocumentCount();
    for (const char* subType : {"FbxScene", "FbxNode", "FbxDocument", "FbxObject"})
        EXPECT_FALSE(ReadAttribute<FbxObject>(subType, "")) << subType;
    EXPECT_EQ(mManager->GetDocumentCount(), count);
    EXPECT_FALSE(ReadAttribute<FbxNull>("Null", "", 0));
    // An unknown type still gives a plain attribute, which keeps the name "Odd" and writes it out
    // again.
    FbxNodeAttribute* unknown = ReadAttribute<FbxNodeAttribute>("Odd", "");
    ASSERT_TRUE(unknown);
    mScene->ConnectSrcObject(unknown);
    EXPECT_EQ(Record(unknown), "NodeAttribute:Read,\"NodeAttribute::Read\",\"Odd\" {\n}\n");
}

TEST_F(Fbx7NodesTest, TurnsSwitcherIndicesIntoThoseOfTheScene) {
    // The order of creation sets the indices in the scene: B is 1 and A is 2. The file below lists
    // A first, so the two have to be swapped.
    for (const char* name : {"B", "A"})
        FbxCamera::Create(mScene, name);
    FbxCameraSwitcher* switcher = ReadAttribute<FbxCameraSwitcher>(
        "CameraSwitcher", "CameraId:1\nCameraIndexName:\"Model::A\",\"B\",\"rig::Gone\"\n");
    // Reading takes "Model::" off a name but keeps "rig::", and it keeps a camera that the scene
    // does not have.
    ASSERT_EQ(switcher->GetCameraNameCount(), 3u);
    EXPECT_STREQ(switcher->GetCameraName(0), "A");
    EXPECT_STREQ(switcher->GetCameraName(2), "rig::Gone");
    NewNode("Switcher", mScene->GetRootNode())->SetNodeAttribute(switcher);
    mScene->GetGlobalCameraSettings().SetCameraSwitcher(switcher);
    mScene->CreateAnimStack("Take");
    FbxAnimLayer* layer = mScene->GetSrcObject<FbxAnimStack>()->GetSrcObject<FbxAnimLayer>();
    FbxAnimCurve* curve = switcher->CameraIndex.GetCurve(layer, "Camera Index", nullptr, true);
    ASSERT_TRUE(curve);
    // Each pair is a key before and after. 1 is A in the file and becomes 2; 2.9 is cut to 2,
    // which is B, and becomes 1. 3 names the missing camera, and 0.5 and 4 lie outside the list,
    // so they stay. The two huge values do not fit an int, and converting them would be undefined,
    // so the range has to be checked first.
    const float values[][2] = {{1, 2}, {2.9f, 1},        {3, 3},        {0.5f, 0.5f},
                               {4, 4}, {-1e30f, -1e30f}, {1e30f, 1e30f}};
    for (int i = 0; i < 7; ++i)
        curve->KeySetValue(curve->KeyAdd(FbxTime(1000 * i)), values[i][0]);
    // Once the indices are those of the scene, another save and read leaves them alone.
    for (int time = 0; time < 2; ++time) {
        // The first round also replaces the names by B and A. In the second, 1 and 2 therefore map
        // to themselves, and 3 now lies outside the list.
        mReaderImpl->ReorderCameraSwitcherIndices(mScene);
        for (int i = 0; i < 7; ++i)
            EXPECT_EQ(curve->KeyGetValue(i), values[i][1]) << values[i][0];
        EXPECT_EQ(switcher->GetDefaultCameraIndex(), 2);
        ASSERT_EQ(switcher->GetCameraNameCount(), 2u);
        EXPECT_STREQ(switcher->GetCameraName(1), "A");
    }
}

TEST_F(Fbx7NodesTest, BringsThumbnailsBackWithTheirPicture) {
    const auto read = [&](const std::string& records) {
        FbxThumbnail* thumbnail = nullptr;
        ReadFrom(records, mScene, [&](FbxReaderFbx7_Impl& reader) { thumbnail = reader.ReadThumbnail(); });
        return thumbnail;
    };
    FbxThumbnail* thumbnail = FbxThumbnail::Create(mManager, "");
    const auto write = [&] {
        return Written(mScene, [&](FbxWriterFbx7_Impl& writer) { writer.WriteThumbnail(thumbnail); });
    };
    // A thumbnail without a picture writes no record at all.
    EXPECT_EQ(write(), "");
    // Width and height have to be known before the custom size is chosen below, since the number
    // of bytes follows from them.
    thumbnail->CustomWidth.Set(300);
    thumbnail->CustomHeight.Set(200);
    for (const FbxThumbnail::EImageSize size : {FbxThumbnail::e64x64, FbxThumbnail::eCustomSize}) {
        thumbnail->SetDataFormat(FbxThumbnail::eRGBA_32);
        thumbnail->SetSize(size);
        const int count = thumbnail->GetSizeInBytes();
        // The last byte is marked because a picture cut short on either way would lose it first.
        thumbnail->GetThumbnailImage()[count - 1] = 201;
        const FbxThumbnail* back = read(write());
        ASSERT_TRUE(back);
        EXPECT_EQ(back->GetDataFormat(), FbxThumbnail::eRGBA_32);
        EXPECT_EQ(back->GetSize(), size);
        ASSERT_EQ(back->GetSizeInBytes(), count);
        EXPECT_EQ(back->GetThumbnailImage()[count - 1], 201);
    }

    // Without a format a pixel has three bytes, so the picture takes 12288. The two given bytes
    // fill its start and the rest is zero.
    const FbxThumbnail* small = read("Thumbnail:{\nSize:64\nImageData:*2 {\na:5,6\n}\n}\n");
    ASSERT_TRUE(small);
    EXPECT_EQ(small->GetSizeInBytes(), 64 * 64 * 3);
    EXPECT_EQ(small->GetThumbnailImage()[1], 6);
    EXPECT_EQ(small->GetThumbnailImage()[2], 0);
    // None of these gives a thumbnail: the record, its block or its size is missing, 65 is no
    // known size, or the encoding is not accepted. In the last one 2000000000 squared is 4e18
    // pixels, which still fits 64 bits, but three bytes for each do not, so the product has to be
    // checked before anything is allocated.
    for (const char* records :
         {"", "Thumbnail:1\n", "Thumbnail:{\n}\n", "Thumbnail:{\nSize:65\n}\n",
          "Thumbnail:{\nSize:64\nImageEncoding:1\n}\n",
          "Thumbnail:{\nSize:-1\nProperties70:{\nP:\"CustomWidth\",\"int\",\"\",\"\",2000000000\n"
          "P:\"CustomHeight\",\"int\",\"\",\"\",2000000000\n}\n}\n"})
        EXPECT_FALSE(read(records)) << records;
}

}  // namespace
}  // namespace fbxsdk
