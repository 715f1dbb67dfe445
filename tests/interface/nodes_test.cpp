#include <cmath>
#include <limits>

#include "fbxsdk/nodes/fbxskeleton.h"
#include "tests/interface/scenetest.h"

using namespace fbxsdk;

namespace {

class Nodes : public SceneTest {
protected:
    std::string SelectedName() const {
        char name[64] = "";
        GetNameOfSelectedNode(name, sizeof name);
        return name;
    }
    bool Found(const char* path) {
        bool found = true;
        EXPECT_TRUE(SelectNodeByPath(path, &found)) << path;
        return found;
    }
};

TEST_F(Nodes, BuildASkeletonFromTheTop) {
    ASSERT_TRUE(AddChildNode("Hips", true));
    ASSERT_TRUE(AddChildNode("Spine", true));
    ASSERT_TRUE(AddChildNode("Prop", false));
    ASSERT_TRUE(AddChildNode("Handle", true));
    EXPECT_EQ(Node("Hips")->GetSkeleton()->GetSkeletonType(), FbxSkeleton::eRoot);
    EXPECT_EQ(Node("Spine")->GetSkeleton()->GetSkeletonType(), FbxSkeleton::eLimbNode);
    EXPECT_EQ(Node("Prop")->GetSkeleton(), nullptr);
    EXPECT_EQ(Node("Handle")->GetSkeleton()->GetSkeletonType(), FbxSkeleton::eRoot);
    EXPECT_EQ(Node("Handle")->GetParent(), Node("Prop"));
}

TEST_F(Nodes, AreSelectedStepByStep) {
    ASSERT_TRUE(AddChildNode("A", false));
    ASSERT_TRUE(SelectParentNode());
    ASSERT_TRUE(AddChildNode("B", false));
    ASSERT_TRUE(SelectRootNode());
    EXPECT_FALSE(SelectParentNode());
    EXPECT_EQ(LastError(), "Current node has no parent.");
    EXPECT_FALSE(SelectChildNode(-1));
    EXPECT_EQ(LastError(), "Child node with index -1 doesn't exist");
    EXPECT_FALSE(SelectChildNode(2));
    int children = 0;
    ASSERT_TRUE(GetNumChildNodes(&children));
    EXPECT_EQ(children, 2);
    ASSERT_TRUE(SelectChildNode(1));
    EXPECT_EQ(SelectedName(), "B");
    char name[2] = "#";
    EXPECT_FALSE(GetNameOfSelectedNode(name, 1));
    EXPECT_EQ(LastError(), "Current name exceeds capacity.");
    EXPECT_TRUE(GetNameOfSelectedNode(name, 2));
}

TEST_F(Nodes, AreFoundByPath) {
    ASSERT_TRUE(AddChildNode("Hips", true));
    ASSERT_TRUE(AddChildNode("Spine", true));
    EXPECT_TRUE(Found(""));
    EXPECT_EQ(Scene()->GetRootNode()->GetName(), SelectedName());
    EXPECT_TRUE(Found("Hips/Spine"));
    EXPECT_EQ(SelectedName(), "Spine");
    EXPECT_FALSE(Found("hips"));
    EXPECT_FALSE(Found("Spine"));
    EXPECT_FALSE(Found("Legs//Knee"));
    EXPECT_EQ(SelectedName(), "Spine");
    for (const std::string path : {"/Hips", "Hips/", "/", "Hips//Spine"}) {
        bool found = true;
        EXPECT_FALSE(SelectNodeByPath(path.c_str(), &found));
        EXPECT_FALSE(found);
        EXPECT_EQ(LastError(), "Invalid path: " + path);
    }
}

void ExpectNear(const FbxDouble3& actual, double x, double y, double z, double tolerance = 1e-4) {
    EXPECT_NEAR(actual[0], x, tolerance);
    EXPECT_NEAR(actual[1], y, tolerance);
    EXPECT_NEAR(actual[2], z, tolerance);
}

TEST_F(Nodes, TakeTransformsFromAMirroredWorld) {
    ASSERT_TRUE(AddChildNode("Hips", true));
    ASSERT_TRUE(SetSelectedNodePosition(1, 2, 3, 0.01f));
    ExpectNear(Node("Hips")->LclTranslation.Get(), -100, 200, 300);
    ASSERT_TRUE(SetSelectedNodePosition(1, 2, 3, -1));
    ExpectNear(Node("Hips")->LclTranslation.Get(), -1, 2, 3);
    ASSERT_TRUE(SetSelectedNodeScale(1, 2, 3));
    ExpectNear(Node("Hips")->LclScaling.Get(), 1, 2, 3);
    ASSERT_TRUE(SetSelectedNodeRotation(0, std::sqrt(0.5f), 0, std::sqrt(0.5f)));
    ExpectNear(Node("Hips")->LclRotation.Get(), 0, -90, 0);
}

TEST_F(Nodes, RefuseWhatIsNoNumber) {
    const float infinity = std::numeric_limits<float>::infinity();
    const float nan = std::numeric_limits<float>::quiet_NaN();
    ASSERT_TRUE(AddChildNode("Hips", true));
    ASSERT_TRUE(SetSelectedNodePosition(1, 2, 3, 1));
    ASSERT_TRUE(SetGlobalFileScale(1));
    EXPECT_FALSE(SetSelectedNodePosition(1, nan, 3, 1));
    EXPECT_FALSE(SetSelectedNodePosition(infinity, 2, 3, 1));
    EXPECT_FALSE(SetSelectedNodeRotation(0, nan, 0, 1));
    EXPECT_FALSE(SetSelectedNodeScale(1, 1, -infinity));
    for (const float scale : {nan, infinity, 1e38f})
        EXPECT_FALSE(SetGlobalFileScale(scale));
    EXPECT_EQ(LastError(), "Value is not finite.");
    ExpectNear(Node("Hips")->LclTranslation.Get(), -1, 2, 3);
    ExpectNear(Node("Hips")->LclRotation.Get(), 0, 0, 0);
    ExpectNear(Node("Hips")->LclScaling.Get(), 1, 1, 1);
    float scale = 0;
    ASSERT_TRUE(GetGlobalFileScale(&scale));
    EXPECT_FLOAT_EQ(scale, 10000.0f);
}

// The rotation of a node, turned back by the mirror, is the rotation that the host gave.
TEST_F(Nodes, KeepTheirRotationUnderEveryOrder) {
    ASSERT_TRUE(AddChildNode("Joint", true));
    FbxNode* joint = Node("Joint");
    joint->SetRotationActive(true);
    const double given[4] = {0.36, -0.48, 0.64, 0.48};
    for (int order = FbxEuler::eEulerXYZ; order <= FbxEuler::eEulerZYX; ++order) {
        joint->SetRotationOrder(FbxNode::eSourcePivot, static_cast<FbxEuler::EOrder>(order));
        ASSERT_TRUE(SetSelectedNodeRotation(0.36f, -0.48f, 0.64f, 0.48f));
        const FbxQuaternion turned = joint->EvaluateLocalTransform(FbxTime(order + 1)).GetQ();
        const double mirrored[4] = {given[0], -given[1], -given[2], given[3]};
        double sameness = 0.0;
        for (int i = 0; i < 4; ++i)
            sameness += turned[i] * mirrored[i];
        EXPECT_NEAR(std::abs(sameness), 1.0, 1e-6) << "order " << order;
        int reported = -1;
        ASSERT_TRUE(GetRotationOrderOfSelectedNode(&reported));
        EXPECT_EQ(reported, order);
    }
}

TEST_F(Nodes, ChooseTheSolutionWithAPositiveLastAngle) {
    ASSERT_TRUE(AddChildNode("Joint", true));
    const float s = std::sin(15 * M_PI / 180);
    const float c = std::cos(15 * M_PI / 180);
    // The mirror turns +30 degrees about Z into -30.
    ASSERT_TRUE(SetSelectedNodeRotation(0, 0, -s, c));
    const FbxDouble3 angles = Node("Joint")->LclRotation.Get();
    EXPECT_NEAR(std::abs(angles[0]), 180, 1e-4);
    EXPECT_NEAR(std::abs(angles[1]), 180, 1e-4);
    EXPECT_NEAR(angles[2], -150, 1e-4);
}

TEST_F(Nodes, ReportFrameRateAndScaleTheirOwnWay) {
    int index = -1;
    bool converted = true;
    ASSERT_TRUE(TryConvertToFbxFramerate(25, &index, &converted));
    EXPECT_EQ(index, 7);
    EXPECT_FALSE(converted);
    const int rates[] = {120, 100, 96, 72, 60, 50, 48, 30, 24};
    for (int i = 0; i < 9; ++i) {
        ASSERT_TRUE(TryConvertToFbxFramerate(rates[i], &index, &converted));
        EXPECT_EQ(index, i);
        EXPECT_TRUE(converted);
        ASSERT_TRUE(SetGlobalFramerate(index));
        int read = 0;
        ASSERT_TRUE(GetGlobalFramerate(&read));
        EXPECT_EQ(read, rates[i]);
    }
    EXPECT_FALSE(SetGlobalFramerate(9));
    EXPECT_FALSE(SetGlobalFramerate(-1));
    EXPECT_EQ(LastError(), "Framerate out of range.");
    float scale = 0;
    ASSERT_TRUE(SetGlobalFileScale(0.01f));
    ASSERT_TRUE(GetGlobalFileScale(&scale));
    EXPECT_FLOAT_EQ(scale, 100.0f);
}

}  // namespace
