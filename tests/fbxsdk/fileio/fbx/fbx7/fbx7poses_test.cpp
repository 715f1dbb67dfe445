// Bind and rest poses in files.
#include "fbxsdk/document/fbxpose.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7graphtest.h"

namespace fbxsdk {
namespace {

// Has shear and a projective part: all 16 numbers count.
const FbxMatrix kMatrix(1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16.5);

// Writes a single pose as text, or reads one from text, without a whole file around it. Each
// direction is checked by itself, so an error made alike in both can't hide.
class Fbx7PoseRecordsTest : public Fbx7GraphTest {
protected:
    FbxPose* NewPose(bool isBindPose) {
        FbxPose* pose = FbxPose::Create(mScene, "Pose");
        pose->SetIsBindPose(isBindPose);
        return pose;
    }
    std::string WritePose(FbxPose* pose) {
        return Written(mScene, [&](FbxWriterFbx7_Impl& writer) { writer.WriteFbxObject(pose); });
    }
    // Id 7 is a node and id 8 an object of another class, for records to point at. The pose behind
    // id 8 belongs to the manager and not to the scene, so the search at the end finds only a pose
    // that was read.
    FbxPose* ReadPose(const std::string& subType, const std::string& records) {
        mReaderImpl->AddObjectId(7, NewNode("Node"));
        mReaderImpl->AddObjectId(8, FbxPose::Create(mManager, "Not a node"));
        ReadObjects("Pose", "Pose:5,\"Pose::Read\",\"" + subType + "\" {\n" + records + "}\n");
        return mScene->GetSrcObject<FbxPose>();
    }
};

TEST_F(Fbx7PoseRecordsTest, WritesTheNodesThatTheFileHolds) {
    const std::string matrix = "Matrix:*16 {\na:1,2,3,4,5,6,7,8,9,10,11,12,13,14,15,16.5\n} \n";
    FbxPose* rest = NewPose(false);
    FbxNode* gone = NewNode("Gone");
    // Added while it still exists and destroyed later, so the pose has to cope with losing a node
    // that it already holds.
    rest->Add(gone, kMatrix);
    rest->Add(NewNode("A"), kMatrix, true);
    FbxNode* hidden = NewNode("Hidden");
    hidden->SetObjectFlags(FbxObject::eSavable, false);
    rest->Add(hidden, kMatrix);
    rest->Add(mScene->GetRootNode(), kMatrix);
    gone->Destroy();
    // Of four nodes added, the destroyed and the unsavable one are missing, and NbPoseNodes counts
    // the two written. The root node is written as 0.
    EXPECT_EQ(WritePose(rest),
              "Pose:Pose,\"Pose::Pose\",\"RestPose\" {\nType:\"RestPose\"\nVersion:100\nNbPoseNodes:2\n"
              "PoseNode:{\nNode:A\n" +
                  matrix + "Local:1\n}\nPoseNode:{\nNode:0\n" + matrix + "Local:0\n}\n}\n");
    FbxPose* bind = NewPose(true);
    // Added as local, yet no "Local" line is expected: only rest poses write it.
    bind->Add(NewNode("B"), kMatrix, true);
    EXPECT_EQ(WritePose(bind),
              "Pose:Pose,\"Pose::Pose\",\"BindPose\" {\nType:\"BindPose\"\nVersion:100\nNbPoseNodes:1\n"
              "PoseNode:{\nNode:B\n" +
                  matrix + "}\n}\n");
}

TEST_F(Fbx7PoseRecordsTest, ReadsWhatIsThere) {
    // The stated count is far too high and must not be relied on. Ids 99 and -1 lead to nothing, 8
    // is no node, and one entry has no block. Node 7 comes twice and is kept once, which with the
    // root node makes two entries.
    const std::string records =
        "NbPoseNodes: 2000000000\n"
        "PoseNode: {\nNode: 99\n}\nPoseNode: {\nNode: 8\n}\nPoseNode: {\nNode: -1\n}\nPoseNode: 7\n"
        "PoseNode: {\nNode: 7\nLocal: 1\nMatrix: *3 {\na: 1,2,3\n}\n}\n"
        "PoseNode: {\nNode: 7\n}\nPoseNode: {\nNode: 0\n}\n";
    for (const char* subType : {"BindPose", "RestPose"}) {
        SCOPED_TRACE(subType);
        FbxPose* pose = ReadPose(subType, records);
        ASSERT_TRUE(pose);
        EXPECT_STREQ(pose->GetTypeName(), subType);
        ASSERT_EQ(pose->GetCount(), 2);
        EXPECT_STREQ(pose->GetNode(0)->GetName(), "Node");
        // Three numbers fill the start of the matrix and the rest is zero, not taken from the
        // identity.
        EXPECT_EQ(pose->GetMatrix(0), FbxMatrix(1, 2, 3, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0));
        // "Local: 1" stands in both records but counts only in the rest pose.
        EXPECT_EQ(pose->IsLocalMatrix(0), pose->IsRestPose());
        EXPECT_EQ(pose->GetNode(1), mScene->GetRootNode());
        EXPECT_EQ(pose->GetMatrix(1), FbxMatrix());
        // The next round uses ids 7 and 8 again and takes the first pose in the scene, so neither
        // may be left over.
        mScene->Clear();
        mReaderImpl->mIdToObject.clear();
    }
    // The loop left the scene empty, so a pose found here could only come from this record.
    EXPECT_EQ(ReadPose("OtherPose", records), nullptr);
}

using Fbx7PosesTest = Fbx7FileTest;

TEST_F(Fbx7PosesTest, ComeBackFromAFile) {
    FbxNode* node = NewNode("Node", mScene->GetRootNode());
    FbxPose* pose = FbxPose::Create(mScene, "Pose");
    pose->SetIsBindPose(true);
    pose->Add(node, kMatrix);
    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        // A new scene for each format, or the second import would find the pose of the first.
        FbxScene* scene = NewScene();
        ASSERT_TRUE(Export(mScene, mFolder / "pose.fbx", format));
        ASSERT_TRUE(Import(scene, mFolder / "pose.fbx"));
        ASSERT_EQ(scene->GetPoseCount(), 1);
        ASSERT_EQ(scene->GetPose(0)->GetCount(), 1);
        EXPECT_TRUE(scene->GetPose(0)->IsBindPose());
        // The pose must point at the imported node, not at the one it was exported from.
        EXPECT_EQ(scene->GetPose(0)->GetNode(0), scene->GetRootNode()->GetChild(0));
        EXPECT_EQ(scene->GetPose(0)->GetMatrix(0), kMatrix);
    }
}

}  // namespace
}  // namespace fbxsdk
