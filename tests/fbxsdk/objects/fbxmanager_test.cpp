/*
 * Checks what a manager owns and answers for: the registries of classes and data types that the
 * process shares, its list of documents, its scene references, its message emitter, and helpers
 * for names and notices. The fixture's manager starts with three library documents, so a document
 * that a test adds first stands at position 3. The first test goes without the fixture because it
 * needs a process in which no manager exists yet. Deletion is watched through FbxWeakPtr, which
 * turns false when its object ends, so no test has to touch a dead object.
 */
#include "fbxsdk/objects/fbxmanager.h"

#include "fbxsdk/animation/fbxanimevaluator.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/document/fbxscenereference.h"
#include "fbxsdk/fileio/fbxiosettings.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxmessage.h"
#include "fbxsdk/objects/fbxperipheral.h"
#include "fbxsdk/objects/fbxusernotification.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using FbxManagerTest = ManagerTest;

// A place in the list can be empty while documents are being destroyed in a batch. Such a place
// gives an empty string, as a std::string can't be made from a null pointer.
std::vector<std::string> DocumentNames(const FbxManager& manager) {
    std::vector<std::string> names;
    for (int i = 0; i < manager.GetDocumentCount(); ++i) {
        names.emplace_back(manager.GetDocument(i) ? manager.GetDocument(i)->GetName() : "");
    }
    return names;
}

// The registries belong to the process and live as long as some manager does. The default manager
// is the one created while there was none.
TEST(FbxManagerLife, TheFirstManagerFillsTheRegistriesAndTheLastOneEmptiesThem) {
    EXPECT_EQ(FbxManager::GetDefaultManager(), nullptr);
    FbxManager* first = FbxManager::Create();
    FbxManager* second = FbxManager::Create();
    EXPECT_EQ(FbxManager::GetDefaultManager(), first);
    first->Destroy();
    // The second manager isn't promoted when the default one ends, yet the classes and data types
    // stay valid because it is still alive.
    EXPECT_EQ(FbxManager::GetDefaultManager(), nullptr);
    EXPECT_TRUE(FbxNode::ClassId.IsValid());
    EXPECT_TRUE(FbxBoolDT.Valid());
    EXPECT_NE(FbxScene::Create(second, "scene"), nullptr);
    second->Destroy();
    EXPECT_FALSE(FbxNode::ClassId.IsValid());
    EXPECT_FALSE(FbxBoolDT.Valid());
    EXPECT_EQ(TMPFILE_PERIPHERAL, nullptr);

    // With the registries emptied, the next manager has to fill them again and becomes the
    // default.
    FbxManager* next = FbxManager::Create();
    EXPECT_EQ(FbxManager::GetDefaultManager(), next);
    EXPECT_EQ(next->GetDataTypeFromName("Bool"), FbxBoolDT);
    next->Destroy();
}

TEST_F(FbxManagerTest, TellsItsVersions) {
    int major = 0, minor = 0, revision = 0;
    FbxManager::GetFileFormatVersion(major, minor, revision);
    // One number stands for the three parts: 7, 7 and 0 give 700 + 70 + 0 = 770.
    EXPECT_EQ(major * 100 + minor * 10 + revision, 770);
    EXPECT_STREQ(FbxManager::GetVersion(), "2020.0.1 Release (a950256aa)");
    EXPECT_STREQ(FbxManager::GetVersion(false), "2020.0.1");
}

TEST_F(FbxManagerTest, BringsThreeLibraries) {
    // The root library comes first, then the two below it. The run of three spaces is part of the
    // name.
    EXPECT_EQ(DocumentNames(*mManager),
              (std::vector<std::string>{"Fbx Libraries", "Fbx System Libraries", "Fbx User   Libraries"}));
    FbxLibrary* root = mManager->GetRootLibrary();
    EXPECT_EQ(root->GetSubLibrary(0), mManager->GetSystemLibraries());
    EXPECT_EQ(root->GetSubLibrary(1), mManager->GetUserLibraries());
    EXPECT_TRUE(root->GetObjectFlags(FbxObject::eSystemObject));
    // A position outside the list, on either side, gives null. GetReference differs, as it throws.
    EXPECT_EQ(mManager->GetDocument(3), nullptr);
    EXPECT_EQ(mManager->GetDocument(-1), nullptr);
}

// The scene and the node end, while the evaluator, the settings and the three libraries survive
// with the manager still pointing at them.
TEST_F(FbxManagerTest, ClearKeepsOnlyItsOwnObjects) {
    FbxWeakPtr<FbxScene> scene = NewScene();
    FbxWeakPtr<FbxNode> node = FbxNode::Create(mManager, "node");
    FbxWeakPtr<FbxAnimEvaluator> evaluator = mManager->GetDefaultAnimationEvaluator();
    FbxIOSettings* settings = FbxIOSettings::Create(mManager, "IOSRoot");
    mManager->SetIOSettings(settings);
    mManager->Clear();
    EXPECT_FALSE(scene || node);
    EXPECT_TRUE(evaluator);
    EXPECT_EQ(mManager->GetDefaultAnimationEvaluator(), evaluator);
    EXPECT_EQ(mManager->GetIOSettings(), settings);
    // The same three libraries remain, but in the reverse of their first order, so positions must
    // not be remembered across Clear.
    EXPECT_EQ(DocumentNames(*mManager),
              (std::vector<std::string>{"Fbx User   Libraries", "Fbx System Libraries", "Fbx Libraries"}));
    // The manager has to forget settings that end on their own, or it would hand out a dangling
    // pointer.
    settings->Destroy();
    EXPECT_EQ(mManager->GetIOSettings(), nullptr);
}

TEST_F(FbxManagerTest, ABatchLeavesPlacesEmptyUntilItCloses) {
    FbxDocument* a = FbxDocument::Create(mManager, "a");
    FbxDocument* b = FbxDocument::Create(mManager, "b");
    // The flag is a counter. Two levels are opened here so that the first decrease happens while a
    // batch is still open.
    mManager->IncreaseDestroyingSceneFlag();
    mManager->IncreaseDestroyingSceneFlag();
    a->Destroy();
    // Three libraries and two documents make 5. The place of a, position 3, is emptied but not
    // removed, so the others keep their positions.
    EXPECT_EQ(mManager->GetDocumentCount(), 5);
    EXPECT_EQ(mManager->GetDocument(3), nullptr);
    // A decrease closes the gaps even though one level remains: 5 places become 4. Then b leaves a
    // gap of its own until the second decrease makes it 3.
    mManager->DecreaseDestroyingSceneFlag();
    EXPECT_EQ(mManager->GetDocumentCount(), 4);
    b->Destroy();
    EXPECT_EQ(mManager->GetDocumentCount(), 4);
    mManager->DecreaseDestroyingSceneFlag();
    EXPECT_EQ(mManager->GetDocumentCount(), 3);
    // Closing the gaps also leaves the documents sorted by address.
    for (int i = 1; i < 3; ++i) {
        EXPECT_LT(mManager->GetDocument(i - 1), mManager->GetDocument(i));
    }
    // This decrease has no matching increase. It must not upset the counter, so c has to leave the
    // list at once and the count stays 3.
    mManager->DecreaseDestroyingSceneFlag();
    FbxDocument::Create(mManager, "c")->Destroy();
    EXPECT_EQ(mManager->GetDocumentCount(), 3);
}

TEST_F(FbxManagerTest, LeavesTheObjectsOfAnotherManagerAlone) {
    FbxManager* other = FbxManager::Create();
    FbxDocument* document = FbxDocument::Create(other, "document");
    // The count is 3, so own takes position 3 here, the same that document has in the other
    // manager. Unregistering by position alone would drop own instead of finding that document is
    // a stranger.
    const int count = mManager->GetDocumentCount();
    FbxDocument::Create(mManager, "own");
    mManager->UnregisterObject(document);
    EXPECT_NE(mManager->GetDocument(count), nullptr);
    EXPECT_EQ(other->GetDocument(other->GetDocumentCount() - 1), document);
    other->Destroy();
}

TEST_F(FbxManagerTest, RemovesAllObjectsOfAClass) {
    FbxScene* scene = NewScene();
    FbxWeakPtr<FbxNode> node = FbxNode::Create(scene, "node");
    FbxWeakPtr<FbxNode> child = FbxNode::Create(scene, "child");
    node->AddChild(child);
    FbxWeakPtr<FbxNodeAttribute> skeleton = FbxSkeleton::Create(scene, "skeleton");
    node->SetNodeAttribute(skeleton);
    FbxWeakPtr<FbxNodeAttribute> camera = FbxCamera::Create(mManager, "camera");
    // Derived classes count too: the skeleton sits in a scene and the camera directly in the
    // manager, and both go. The nodes stay, although one of them held the skeleton.
    mManager->RemoveObjectsOfType(FbxNodeAttribute::ClassId);
    EXPECT_FALSE(skeleton || camera);
    EXPECT_TRUE(node && child);
    EXPECT_EQ(mManager->GetDocument(3), scene);

    // The end of a node is the end of its attribute, which the walk has collected as well.
    node->SetNodeAttribute(FbxNull::Create(scene, "null"));
    // Nodes derive from FbxObject, so they are collected this time.
    mManager->RemoveObjectsOfType(FbxObject::ClassId);
    EXPECT_FALSE(node || child);
}

TEST_F(FbxManagerTest, SceneReferencesLeaveTheListWhenTheyEnd) {
    FbxSceneReference* reference = FbxSceneReference::Create(mManager, "a");
    FbxSceneReference* other = FbxSceneReference::Create(mManager, "b");
    EXPECT_EQ(mManager->AddReference(reference), 0);
    EXPECT_EQ(mManager->AddReference(other), 1);
    // The same reference may be listed twice; the result is the new position, here 2.
    EXPECT_EQ(mManager->AddReference(reference), 2);
    // Clearing a reference reports success but keeps the three places.
    EXPECT_TRUE(mManager->ClearReference(reference));
    EXPECT_EQ(mManager->GetReferenceCount(), 3);
    mManager->Clear();
    // Both entries of reference are gone, and other has moved from position 1 to 0. The assertion
    // stops the test before it reads a place that may not exist.
    ASSERT_EQ(mManager->GetReferenceCount(), 1);
    EXPECT_EQ(mManager->GetReference(0), other);
    EXPECT_THROW(mManager->GetReference(1), std::runtime_error);
    EXPECT_TRUE(mManager->RemoveReference(other));
    EXPECT_FALSE(mManager->RemoveReference(other));
}

TEST_F(FbxManagerTest, PrefixesNames) {
    // The name loses what stands up to its first "::" and then gets the prefix: "A::B::C" is cut
    // to "B::C" and becomes "Model::B::C". A name with nothing behind its prefix gives an empty
    // result, not the bare prefix. A null prefix works like an empty one.
    const struct {
        const char *prefix, *name, *expected;
    } cases[] = {
        {"Model::", "Model::Hips", "Model::Hips"},
        {"Model::", "Hips", "Model::Hips"},
        {"", "Model::Hips", "Hips"},
        {"Model::", "A::B::C", "Model::B::C"},
        {"Model::", "Model::", ""},
        {nullptr, "Hips", "Hips"},
    };
    for (const auto& c : cases) {
        EXPECT_STREQ(FbxManager::PrefixName(c.prefix, c.name), c.expected) << c.name;
    }
}

// Counts what reaches it, so a test can tell whether the emitter in force still knows it.
class Listener : public FbxMessageListener {
public:
    void HandleMessage(const FbxMessage&) override { ++mCount; }
    int mCount = 0;
};

TEST_F(FbxManagerTest, ANewEmitterTakesOverTheListeners) {
    Listener listener;
    FbxObject* object = FbxObject::Create(mManager, "object");
    mManager->GetMessageEmitter().AddListener(&listener);
    object->EmitMessage(new FbxMessage);
    auto* emitter = new FbxMessageEmitter;
    auto* notification = new FbxUserNotification;
    // The notification is set before the emitter changes, so the change has to be passed on to it.
    mManager->SetUserNotification(notification);
    EXPECT_TRUE(mManager->SetMessageEmitter(emitter));
    // Setting the emitter that is already in force is refused.
    EXPECT_FALSE(mManager->SetMessageEmitter(emitter));
    EXPECT_EQ(notification->GetLogMessageEmitter(), emitter);
    object->EmitMessage(new FbxMessage);
    // Null is accepted and messages still arrive afterwards. The listener was added once and hears
    // one message under each of three emitters, which makes 3.
    EXPECT_TRUE(mManager->SetMessageEmitter(nullptr));
    object->EmitMessage(new FbxMessage);
    EXPECT_EQ(listener.mCount, 3);
}

// The part behind the colon picks the prefix. An unknown part gives null and doesn't fall back to
// "LOG".
TEST_F(FbxManagerTest, KnowsHowLogMessagesStart) {
    EXPECT_STREQ(FbxGetLogPrefix("FbxLogMsg"), "LOG");
    EXPECT_STREQ(FbxGetLogPrefix("FbxLogMsg:EndOp"), "END-OP");
    EXPECT_EQ(FbxGetLogPrefix("FbxLogMsg:Other"), nullptr);
}

TEST_F(FbxManagerTest, GathersWhatTheUserShouldKnow) {
    FbxUserNotification notification;
    notification.AddEntry(6, "Embed Media:", "Some files were not found:", 1);
    // The number 6 is taken, so this entry is dropped and the first title stays. A detail needs an
    // existing entry, which is why 7 fails below.
    notification.AddEntry(6, "again", "", 0);
    EXPECT_TRUE(notification.AddDetail(6, "a.png"));
    EXPECT_FALSE(notification.AddDetail(7, "b.png"));
    ASSERT_EQ(notification.GetEntries().size(), 1u);
    EXPECT_STREQ(notification.GetEntries()[0].mTitle, "Embed Media:");
    EXPECT_STREQ(notification.GetEntries()[0].mDetails.at(0), "a.png");
}

}  // namespace
}  // namespace fbxsdk
