/*
 * Tests what the writers share, through an FBX 7 writer held as FbxWriter: finding the selected
 * node and listing node names with blanks. A second fixture takes a plug-in's parameters through
 * rounds of export and import, with the plug-in loaded and without it.
 */
#include "fbxsdk/fileio/fbxwriter.h"

#include "fbxsdk/fileio/fbx/fbx7/fbxwriterfbx7.h"
#include "fbxsdk/fileio/fbxexporter.h"
#include "fbxsdk/objects/fbxplugin.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"

namespace fbxsdk {
namespace {

class FbxWriterTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        FbxExporter* exporter = FbxExporter::Create(mManager, "");
        mWriter = std::make_unique<FbxWriterFbx7>(*mManager, *exporter, 0, exporter->GetStatus());
        mRoot = mScene->GetRootNode();
    }
    void TearDown() override {
        // The writer was built on references to the manager and the exporter, so it goes before
        // the base class cleans up.
        mWriter.reset();
        SceneTest::TearDown();
    }

    std::unique_ptr<FbxWriter> mWriter;
    FbxNode* mRoot = nullptr;
};

TEST_F(FbxWriterTest, FindsTheOneNodeThatIsSelected) {
    EXPECT_EQ(mWriter->FindRootNode(*mScene), nullptr);
    FbxNode* a = NewNode("A", mRoot);
    FbxNode* b = NewNode("B", a);
    EXPECT_EQ(mWriter->FindRootNode(*mScene), nullptr);
    b->SetSelected(true);
    EXPECT_EQ(mWriter->FindRootNode(*mScene), b);
    a->SetSelected(true);
    EXPECT_EQ(mWriter->FindRootNode(*mScene), a);
    // A and B are still selected, but a second child of the root is enough to leave no single
    // answer.
    NewNode("C", mRoot);
    EXPECT_EQ(mWriter->FindRootNode(*mScene), nullptr);
}

TEST_F(FbxWriterTest, ListsNamesWithBlanksFromTheTop) {
    FbxNode* arm = NewNode("Left arm", mRoot);
    NewNode("Hand", arm);
    NewNode("Little\tfinger", arm->GetChild(0));
    FbxString message("Names:");
    EXPECT_TRUE(mWriter->CheckSpaceInNodeNameRecursive(NewNode("Leg", mRoot), message));
    EXPECT_STREQ(message, "Names:");
    // The message is added to, not replaced, with parents before children, and a tab counts as a
    // blank.
    EXPECT_FALSE(mWriter->CheckSpaceInNodeNameRecursive(mRoot, message));
    EXPECT_STREQ(message, "Names:\n    Left arm\n    Little\tfinger");
}

// Files decide how deep a scene is, and the stack is not for them to use up.
TEST_F(FbxWriterTest, ChecksScenesOfAnyDepth) {
    FbxNode* node = mRoot;
    for (int i = 0; i < 20000; ++i)
        node = NewNode("Node", node);
    // Only the deepest name has a blank, so the walk has to get through all 20000 levels to find
    // it.
    node->SetName("The last");
    FbxString message;
    EXPECT_FALSE(mWriter->CheckSpaceInNodeNameRecursive(mRoot, message));
    EXPECT_STREQ(message, "\n    The last");
}

using PluginParametersTest = Fbx7FileTest;

TEST_F(PluginParametersTest, ComeBackToThePlugin) {
    // The file has them once, whether the plug-in or the scene kept them.
    const auto save = [this] {
        const std::string text = ExportText(mScene);
        const std::size_t record = text.find("PluginParameters: ");
        // Without a record the search starts at npos and finds nothing, so this covers a missing
        // record too.
        ASSERT_NE(text.find("silk", record), std::string::npos);
        EXPECT_EQ(text.find("PluginParameters: ", record + 1), std::string::npos);
    };
    const auto load = [this] {
        ASSERT_TRUE(Import(mScene, mFolder / "text.fbx"));
        const FbxPlugin* plugin = mManager->FindPlugin("Module", "2.0");
        if (!plugin) return;
        EXPECT_STREQ(plugin->GetPluginSettings()->GetName(), "silk");
    };
    ASSERT_TRUE(mManager->LoadPlugin(TARNWELD_TEST_PLUGIN));
    for (int i = 0; i < 2; ++i) {
        save();
        load();
    }
    save();
    // From here the scene has to keep the parameters by itself, and the last import gives them
    // back to the plug-in.
    mManager->UnloadPlugins();
    load();
    save();
    ASSERT_TRUE(mManager->LoadPlugin(TARNWELD_TEST_PLUGIN));
    load();
    mManager->UnloadPlugins();
}

}  // namespace
}  // namespace fbxsdk
