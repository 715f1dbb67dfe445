// What the reader makes of whole documents: the document tree, damaged and circular content, and what older
// files hold in another form.
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxglobalcamerasettings.h"
#include "fbxsdk/fileio/fbxscenecheck.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxcameraswitcher.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"

namespace fbxsdk {
namespace {

// Records for objects of these types, with what connects them.
std::string Content(const std::string& types, const std::string& objects, const std::string& connections) {
    // The types are separated by single spaces, and each gets a count of 1 however many objects
    // follow. The objects and connections must be whole records that end with a newline; either
    // may be empty, and their sections are still written.
    std::string text = "Definitions: {\n\tVersion: 100\n";
    for (std::size_t begin = 0; begin < types.size();) {
        // After the last space find() returns npos, which min() brings down to the length. For
        // "Model NodeAttribute" the words are 0 to 5 and 6 to 19; begin then becomes 20 and the
        // loop ends. An empty list doesn't enter it.
        const std::size_t end = std::min(types.find(' ', begin), types.size());
        text += "\tObjectType: \"" + types.substr(begin, end - begin) + "\" {\n\t\tCount: 1\n\t}\n";
        begin = end + 1;
    }
    return text + "}\nObjects: {\n" + objects + "}\nConnections: {\n" + connections + "}\n";
}

std::string Link(int source, int destination) {
    // The source goes below the destination or into it, so a child comes first and its parent
    // second. In the scene, 0 as a destination is the root node.
    return "\tC: \"OO\"," + std::to_string(source) + "," + std::to_string(destination) + "\n";
}

std::string Node(int id, const std::string& name) {
    // The name follows "Model::" as it is, so it may hold a prefix of its own, as "Child::Leg"
    // does.
    return "\tModel: " + std::to_string(id) + ", \"Model::" + name +
           "\", \"Null\" {\n\t\tVersion: 232\n\t}\n";
}

using FbxReaderFbx7ReadTest = Fbx7FileTest;

TEST_F(FbxReaderFbx7ReadTest, DocumentsNestAndTheirPrefixesGo) {
    // The second document has 3 as its root node, and Link(2, 1) below puts it into the first.
    const std::string documents =
        "Documents: {\n\tCount: 1\n"
        "\tDocument: 1, \"Main\", \"Scene\" {\n\t\tRootNode: 0\n\t}\n"
        "\tDocument: 2, \"Child\", \"Document\" {\n\t\tRootNode: 3\n\t}\n}\n";
    // The arm names document 2 as its owner and carries that document's name twice. The leg names
    // no owner and so stays in the main scene, although its name starts the same way.
    const std::string objects =
        "\tModel: 4, \"Model::Child::Child::Arm\", \"Null\", \"Doc\",2 {\n\t}\n" + Node(5, "Child::Leg");
    ASSERT_TRUE(ImportText(mScene, 7700, documents + Content("Model", objects, Link(2, 1) + Link(4, 3))));
    EXPECT_STREQ(mScene->GetName(), "Main");
    ASSERT_EQ(mScene->GetSrcObjectCount<FbxDocument>(), 1);
    FbxDocument* child = mScene->GetSrcObject<FbxDocument>();
    // The child's own root node and the arm. The leg would make three.
    ASSERT_EQ(child->GetSrcObjectCount<FbxNode>(), 2);
    EXPECT_STREQ(child->GetSrcObject<FbxNode>(0)->GetName(), "RootNode");
    // One "Child::" goes and the second is kept as part of the name. Removing prefixes until none
    // is left would give "Arm".
    EXPECT_STREQ(child->GetSrcObject<FbxNode>(0)->GetChild(0)->GetName(), "Child::Arm");
    // The prefix stays here, since the leg isn't in the child document.
    EXPECT_TRUE(mScene->FindNodeByName("Child::Leg"));
}

TEST_F(FbxReaderFbx7ReadTest, DocumentsNeedNoCount) {
    // Without a Count the Document record itself has to be enough, and its name still reaches the
    // scene.
    EXPECT_TRUE(ImportText(mScene, 7700, "Documents: {\n\tDocument: 1, \"Main\", \"Scene\" {\n\t}\n}\n"));
    EXPECT_STREQ(mScene->GetName(), "Main");
}

TEST_F(FbxReaderFbx7ReadTest, DocumentsThatCannotBeFailTheRead) {
    // A Count of 0 leaves no document to read into, which is an error, unlike the missing Count in
    // the test before.
    const Result empty = ImportText(mScene, 7700, "Documents: {\n\tCount: 0\n}\n");
    EXPECT_FALSE(empty);
    EXPECT_EQ(empty.mCode, FbxStatus::eInvalidFile);
    // "Model" is no kind of document, so the second entry spoils the read although the first is in
    // order.
    EXPECT_FALSE(ImportText(mScene, 7700,
                            "Documents: {\n\tCount: 2\n\tDocument: 1, \"Main\", \"Scene\" {\n\t}\n"
                            "\tDocument: 2, \"Odd\", \"Model\" {\n\t}\n}\n"));
}

TEST_F(FbxReaderFbx7ReadTest, CountsOfObjectsAreOnlyAHint) {
    // The largest 32-bit int, for types of which no object follows. A reader that made room for
    // that many, or insisted on finding them, couldn't succeed. The text begins with the quote
    // that closes the type's name.
    const std::string type = "\" {\n\t\tCount: 2147483647\n\t}\n";
    EXPECT_TRUE(ImportText(
        mScene, 7700,
        "Definitions: {\n\tObjectType: \"Model" + type + "\tObjectType: \"NodeAttribute" + type + "}\n"));
}

// A file can say that a node is above itself, below the root node or away from it. The import fails when the
// scene shows it, and in any case the scene can be cleared and destroyed.
TEST_F(FbxReaderFbx7ReadTest, CutsCirclesOfNodes) {
    // The first circle hangs from the root through node 1, which has both 0 and 3 as parents. The
    // second never touches the root, so the check doesn't see it. In the last, node 3 has two
    // parents, 1 and 2, but no path leads back to itself, so this must not be taken for a circle.
    // mIsRefused holds for the strict setting.
    struct {
        const char* mWhat;
        std::string mLinks;
        bool mIsRefused;
    } const cases[] = {{"below the root", Link(1, 0) + Link(2, 1) + Link(3, 2) + Link(1, 3), true},
                       {"away from the root", Link(2, 1) + Link(1, 2), false},
                       {"through the root", Link(1, 0) + Link(0, 1), true},
                       {"none", Link(1, 0) + Link(2, 0) + Link(3, 1) + Link(3, 2), false}};
    for (const auto& [what, links, isRefused] : cases) {
        for (const bool relaxed : {false, true}) {
            SCOPED_TRACE(std::string(what) + (relaxed ? ", relaxed" : ""));
            mSettings->SetBoolProp("Import|AdvOptGrp|FileFormat|Fbx|RelaxedFbxCheck", relaxed);
            // Each round needs its own scene because it ends by destroying it.
            FbxScene* scene = NewScene();
            const Result result =
                ImportText(scene, 7700, Content("Model", Node(1, "A") + Node(2, "B") + Node(3, "C"), links));
            // The relaxed setting lets everything through; otherwise the case decides.
            EXPECT_EQ(result.mIsDone, relaxed || !isRefused) << result;
            if (!result) {
                EXPECT_EQ(result.mCode, FbxStatus::eMalformedScene);
                EXPECT_EQ(result.mMessage, "Cycle(s) detected in the scene graph");
            }
            // The root node and A, B and C, after a refused import as well.
            EXPECT_EQ(scene->GetNodeCount(), 4) << "the scene keeps what was read";
            // Circles are gone even where the import was accepted, so relaxed reading cuts them as
            // well and merely doesn't complain.
            EXPECT_FALSE(FbxSceneCheckUtility(scene).HaveCycles());
            EXPECT_TRUE(scene->Clear());
            scene->Destroy();
        }
    }
}

TEST_F(FbxReaderFbx7ReadTest, DeepChainsOfNodesAreRead) {
    // Node 1 hangs from the root and each later one from the node before it. Code that called
    // itself once per level would need 20000 nested calls here.
    constexpr int kDepth = 20000;
    std::string objects, links;
    for (int i = 1; i <= kDepth; ++i) {
        objects += Node(i, "N");
        links += Link(i, i - 1);
    }
    EXPECT_TRUE(ImportText(mScene, 7700, Content("Model", objects, links)));
    EXPECT_EQ(mScene->GetNodeCount(), kDepth + 1);
}

TEST_F(FbxReaderFbx7ReadTest, OlderLightsGetTheirConeAngles) {
    // Each light has a HotSpot of 30; the argument adds further property records behind it, or
    // nothing.
    const auto light = [](const char* properties) {
        return Content(
            "NodeAttribute",
            std::string("\tNodeAttribute: 1, \"NodeAttribute::L\", \"Light\" {\n\t\tProperties70: {\n") +
                "\t\t\tP: \"HotSpot\", \"Number\", \"\", \"A\",30\n" + properties + "\t\t}\n\t}\n",
            "");
    };
    const auto innerAngle = [this] { return mScene->GetSrcObject<FbxLight>()->InnerAngle.Get(); };
    // A version 7200 light without an InnerAngle takes the HotSpot for it.
    ASSERT_TRUE(ImportText(mScene, 7200, light("")));
    EXPECT_EQ(innerAngle(), 30.0);
    // An InnerAngle in the file wins over the HotSpot, even at the older version.
    ASSERT_TRUE(ImportText(mScene, 7200, light("\t\t\tP: \"InnerAngle\", \"Number\", \"\", \"A\",12\n")));
    EXPECT_EQ(innerAngle(), 12.0);
    // From 7300 on the HotSpot no longer stands in, so the same text gives another angle.
    ASSERT_TRUE(ImportText(mScene, 7300, light("")));
    EXPECT_NE(innerAngle(), 30.0);
}

TEST_F(FbxReaderFbx7ReadTest, StacksGetABaseLayer) {
    // The stack is alone in the file, with no layer and no connection, so the layer found below
    // was added by the reader.
    ASSERT_TRUE(
        ImportText(mScene, 7700,
                   Content("AnimationStack", "\tAnimationStack: 1, \"AnimStack::Walk\", \"\" {\n\t}\n", "")));
    const FbxAnimStack* stack = mScene->GetSrcObject<FbxAnimStack>();
    ASSERT_EQ(stack->GetSrcObjectCount<FbxAnimLayer>(), 1);
    EXPECT_STREQ(stack->GetSrcObject<FbxAnimLayer>()->GetName(), "Base Layer");
}

// A viewer's cameras are in the file as nodes without a parent. They go into the scene's own ones.
TEST_F(FbxReaderFbx7ReadTest, TakesOutTheCamerasOfTheViewer) {
    // Neither node has a parent, so that alone doesn't decide which one is taken out: "Producer
    // Top" goes and "Kept" stays. The camera attribute 1 is joined to its node by Link(1, 2).
    const std::string objects =
        "\tNodeAttribute: 1, \"NodeAttribute::Top\", \"Camera\" {\n\t\tPosition: 1,2,3\n\t\tLookAt: "
        "4,5,6\n\t}\n"
        "\tModel: 2, \"Model::Producer Top\", \"Camera\" {\n\t\tProperties70: {\n"
        "\t\t\tP: \"DefaultAttributeIndex\", \"int\", \"Integer\", \"\",0\n\t\t}\n\t}\n" +
        Node(3, "Kept");
    ASSERT_TRUE(ImportText(mScene, 7700, Content("Model NodeAttribute", objects, Link(1, 2))));
    EXPECT_FALSE(mScene->FindNodeByName("Producer Top"));
    EXPECT_TRUE(mScene->FindNodeByName("Kept"));
    FbxCamera* top = mScene->GetGlobalCameraSettings().GetCameraProducerTop();
    ASSERT_TRUE(top);
    // The camera's LookAt record arrives as its interest position.
    EXPECT_EQ(top->InterestPosition.Get(), FbxDouble3(4, 5, 6));
    // The import gave the node the translation 1,2,3. Moving the camera attribute afterwards shows
    // that the two are separate values and don't follow each other.
    top->Position.Set(FbxDouble3(7, 8, 9));
    EXPECT_EQ(top->GetNode()->LclTranslation.Get(), FbxDouble3(1, 2, 3)) << "the node has its own position";
}

// Files may keep the switcher's state apart from their objects, for a scene that has a switcher of its own.
TEST_F(FbxReaderFbx7ReadTest, SetsTheSwitcherThatTheSceneHas) {
    // The switcher has to be in the settings before the import, because the file has no switcher
    // object and its section can just fill one that exists.
    FbxCameraSwitcher* switcher = FbxCameraSwitcher::Create(mManager, "Switcher");
    mScene->GetGlobalCameraSettings().SetCameraSwitcher(switcher);
    ASSERT_TRUE(ImportText(mScene, 7700,
                           "Switcher: {\n\tCameraId: 4\n\tCameraIndexName: \"Top\"\n}\n"
                           "Definitions: {\n}\n"));
    EXPECT_EQ(switcher->GetDefaultCameraIndex(), 4);
    // One CameraIndexName record makes one name; the id 4 doesn't call for four.
    EXPECT_EQ(switcher->GetCameraNameCount(), 1u);
}

// The first attribute counts when a file doesn't say which one does, unless the node shows that none does.
TEST_F(FbxReaderFbx7ReadTest, NodesShowTheAttributeOfTheirKind) {
    // Both nodes share attribute 1 and neither says which attribute is its default. They differ in
    // their sub-type: "LimbNode" agrees with the attribute, "Null" doesn't.
    const std::string objects =
        "\tNodeAttribute: 1, \"NodeAttribute::\", \"LimbNode\" {\n\t}\n"
        "\tModel: 2, \"Model::Joint\", \"LimbNode\" {\n\t}\n" +
        Node(3, "Plain");
    ASSERT_TRUE(ImportText(
        mScene, 7400,
        Content("Model NodeAttribute", objects, Link(2, 0) + Link(3, 0) + Link(1, 2) + Link(1, 3))));
    EXPECT_TRUE(mScene->FindNodeByName("Joint")->GetSkeleton());
    // The attribute is still connected to the plain node; it just isn't made the current one, so
    // the count is 1 while GetNodeAttribute() gives null.
    EXPECT_EQ(mScene->FindNodeByName("Plain")->GetNodeAttributeCount(), 1);
    EXPECT_FALSE(mScene->FindNodeByName("Plain")->GetNodeAttribute());
}

}  // namespace
}  // namespace fbxsdk
