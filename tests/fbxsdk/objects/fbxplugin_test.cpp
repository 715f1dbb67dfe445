/*
 * Follows plug-ins from start to end, first through a class defined here and then through a module
 * that the manager loads. Counters in the test class show how often the start and end hooks really
 * run. The container tests deal with registration alone, while the module tests send an event
 * through the manager and read its effect from the plug-in's settings object.
 */
#include "fbxsdk/objects/fbxplugin.h"

#include "fbxsdk/objects/fbxobject.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

// The tests keep these objects on the stack, so Destroy, which deletes the object, must not be
// reached through them.
class TestPlugin : public FbxPlugin {
public:
    TestPlugin() : FbxPlugin({"Test", "1.0"}, nullptr) {}
    void Destroy() override { delete this; }

    bool mStarts = true;
    int mStartCount = 0;
    int mEndCount = 0;

protected:
    bool SpecificInitialize() override {
        // Counted before the answer is given, so a refused start counts too.
        ++mStartCount;
        return mStarts;
    }
    bool SpecificTerminate() override {
        ++mEndCount;
        return true;
    }
};

using FbxPluginTest = ManagerTest;

TEST_F(FbxPluginTest, StartsAndEndsOnce) {
    FbxPluginContainer container;
    TestPlugin plugin;
    const FbxPluginData data{&container, mManager, &container};
    // There is nothing to end before a successful start, and the end hook must not run.
    EXPECT_FALSE(plugin.Terminate());
    plugin.mStarts = false;
    EXPECT_FALSE(plugin.Initialize(data));
    plugin.mStarts = true;
    EXPECT_TRUE(plugin.Initialize(data));
    EXPECT_TRUE(plugin.Initialize(data));
    // The refused start and the successful one make 2. The third Initialize returns true without
    // calling the hook again.
    EXPECT_EQ(plugin.mStartCount, 2);
    // A weak pointer, since the settings object goes away with Terminate and the last expectation
    // asks whether it has.
    FbxWeakPtr<FbxObject> settings = plugin.GetPluginSettings();
    EXPECT_STREQ(settings->GetName(), "PluginSettings");
    EXPECT_TRUE(plugin.Terminate());
    EXPECT_FALSE(plugin.Terminate());
    EXPECT_EQ(plugin.mEndCount, 1);
    EXPECT_FALSE(settings);
}

TEST_F(FbxPluginTest, AContainerListsItsPluginsWithoutOwningThem) {
    // Declared outside the block so that both outlive the first container.
    TestPlugin first, second;
    {
        FbxPluginContainer container;
        // Unregistering a plug-in that isn't in the list does nothing.
        container.Unregister(first);
        container.Register(first);
        container.Register(second);
        EXPECT_EQ(container.GetPlugins(), (std::vector<FbxPlugin*>{&first, &second}));
        {
            // This plug-in ends while still registered and must drop out of the list by itself, or
            // the container would keep a dangling pointer.
            TestPlugin shortLived;
            container.Register(shortLived);
        }
        container.Unregister(first);
        EXPECT_EQ(container.GetPlugins(), std::vector<FbxPlugin*>{&second});
    }
    FbxPluginContainer next;
    // The first container ended with this plug-in still listed, so registering it elsewhere must
    // not touch that container.
    next.Register(second);
}

TEST_F(FbxPluginTest, RefusesModulesThatAreNoPlugins) {
    EXPECT_EQ(mManager->GetPluginCount(), 0);
    EXPECT_FALSE(mManager->LoadPlugin("no/such/module.so"));
    // A module that is no plug-in.
    EXPECT_FALSE(mManager->LoadPlugin("libz.so.1"));
}

TEST_F(FbxPluginTest, AModuleRegistersItsPlugins) {
    EXPECT_TRUE(mManager->LoadPlugin(TARNWELD_TEST_PLUGIN));
    EXPECT_EQ(mManager->GetPluginCount(), 1);
    FbxPlugin* plugin = mManager->FindPlugin("Module", "2.0");
    ASSERT_NE(plugin, nullptr);
    EXPECT_NE(plugin->GetModuleHdl(), nullptr);
    EXPECT_EQ(plugin->GetData().mManager, mManager);
    // The name alone isn't enough: the version has to match too.
    EXPECT_EQ(mManager->FindPlugin("Module", "1.0"), nullptr);

    EXPECT_TRUE(mManager->EmitPluginsEvent(FbxObjectPropertyChanged(FbxProperty())));
    // The module's plug-in reacts to the event by selecting its settings object, which makes the
    // delivery visible from here.
    EXPECT_TRUE(plugin->GetPluginSettings()->GetSelected());
    mManager->UnloadPlugins();
    EXPECT_EQ(mManager->GetPluginCount(), 0);
}

TEST_F(FbxPluginTest, PluginsCanLoadOthersDuringAnEvent) {
    class Loader : public FbxEventHandler {
    public:
        explicit Loader(FbxManager& manager) : mManager(manager) {}
        int GetHandlerEventType() override { return FbxObjectPropertyChanged::GetStaticTypeId(); }
        void FunctionCall(const FbxEventBase&) override {
            // Loads only while there is one plug-in, so handling the event again can't add a
            // third.
            if (mManager.GetPluginCount() == 1) mManager.LoadPlugin(TARNWELD_TEST_PLUGIN);
        }
        FbxListener* GetListener() override { return nullptr; }

    private:
        FbxManager& mManager;
    };
    ASSERT_TRUE(mManager->LoadPlugin(TARNWELD_TEST_PLUGIN));
    mManager->FindPlugin("Module", "2.0")->GetData().mQueryEmitter->AddListener(*new Loader(*mManager));

    EXPECT_TRUE(mManager->EmitPluginsEvent(FbxObjectPropertyChanged(FbxProperty())));
    ASSERT_EQ(mManager->GetPluginCount(), 2);
    // The plug-in loaded in the middle of the event hears it as well, so the manager's list may
    // grow while the event is being passed on.
    EXPECT_TRUE(mManager->GetPlugins()[1]->GetPluginSettings()->GetSelected());
}

}  // namespace
}  // namespace fbxsdk
