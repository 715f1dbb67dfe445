// A host whose memory runs out in the middle of a load or a save: the call fails, and everything after it is
// as if it had never been made.
#include <sys/wait.h>
#include <unistd.h>

#include <cstdlib>
#include <new>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/objects/fbxblob.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "tests/interface/scenetest.h"
#include "tests/support/recorddump.h"
#include "tests/support/tempfolder.h"

namespace {

using fbxsdk::RecordDump;
using fbxsdk::TempFolder;

int gAllocationsLeft = 0;

class MemoryTest : public SceneTest {
protected:
    enum EResult { eSucceeded, eFailed, eWrong };

    void SetUp() override {
        SceneTest::SetUp();
        ASSERT_TRUE(AddChildNode("Hips", true));
        ASSERT_TRUE(SetSelectedNodePosition(0.0f, 90.0f, 0.0f, 1.0f));
        ASSERT_TRUE(AddAnimationStack("Walk"));
        ASSERT_TRUE(AddPositionKeyToSelectedNode(0, 1.0, 1.0f, 2.0f, 3.0f, 1.0f));
        ASSERT_TRUE(ExportToFile(mRig.c_str(), true, 13));
        // As a file brings the scene back.
        ASSERT_TRUE(ImportFromFile(mRig.c_str()));
        mRecords = SavedRecords();
        ASSERT_FALSE(mRecords.empty());
    }

    std::string SavedRecords() const {
        const std::string path = mFolder / "saved.fbx";
        return ExportToFile(path.c_str(), true, 13) ? RecordDump::File(path) : std::string();
    }

    // Makes the call with so many allocations.
    template <class Call>
    static bool WithAllocations(int count, Call call) {
        gAllocationsLeft = count;
        fbxsdk::FbxSetMallocHandler(
            [](std::size_t size) { return gAllocationsLeft-- > 0 ? std::malloc(size) : nullptr; });
        const bool result = call();
        fbxsdk::FbxSetMallocHandler(nullptr);
        return result;
    }

    // Gives `attempt` more and more allocations until it succeeds, each time in a process of its own.
    template <class Attempt>
    static void ExpectFailuresThenSuccess(Attempt attempt) {
        int status = W_EXITCODE(eFailed, 0);
        for (int allocations = 0; status == W_EXITCODE(eFailed, 0); allocations += 47) {
            const pid_t child = fork();
            if (child == 0) _exit(attempt(allocations));
            ASSERT_EQ(waitpid(child, &status, 0), child);
            ASSERT_TRUE(status == W_EXITCODE(eFailed, 0) || status == W_EXITCODE(eSucceeded, 0))
                << status << " with " << allocations;
        }
    }

    TempFolder mFolder;
    const std::string mRig = mFolder / "rig.fbx";
    std::string mRecords;
};

TEST_F(MemoryTest, AFailedImportLeavesTheNextOneWhole) {
    // Much is made with the first object of its kind.
    DestroyFbxSdk();
    ExpectFailuresThenSuccess([this](int allocations) {
        if (!InitializeFbxSdk()) return eWrong;
        const bool imported = WithAllocations(allocations, [this] { return ImportFromFile(mRig.c_str()); });
        if (!imported && !ImportFromFile(mRig.c_str())) return eWrong;
        if (SavedRecords() != mRecords) return eWrong;
        return imported ? eSucceeded : eFailed;
    });
}

TEST_F(MemoryTest, AFailedClearLeavesASceneThatIsSaved) {
    const auto clear = [this] { return Scene()->Clear(); };
    EXPECT_THROW(WithAllocations(0, clear), std::bad_alloc);
    fbxsdk::FbxSetMallocHandler(nullptr);
    Scene()->GetRootNode()->AddChild(fbxsdk::FbxNode::Create(Scene(), "Late"));
    ASSERT_TRUE(ExportToFile(mRig.c_str(), true, 13));
    ASSERT_TRUE(ImportFromFile(mRig.c_str()));
    EXPECT_TRUE(Scene()->GetRootNode()->FindChild("Late"));
}

TEST_F(MemoryTest, AnImportWithoutRoomForABlobFails) {
    fbxsdk::FbxProperty property = fbxsdk::FbxProperty::Create(Node("Hips"), fbxsdk::FbxBlobDT, "Data");
    property.ModifyFlag(fbxsdk::FbxPropertyFlags::eUserDefined, true);
    ASSERT_TRUE(property.Set(fbxsdk::FbxBlob(1000)));
    ASSERT_TRUE(ExportToFile(mRig.c_str(), true, 13));
    fbxsdk::FbxSetCallocHandler([](std::size_t, std::size_t) -> void* { return nullptr; });
    const bool imported = ImportFromFile(mRig.c_str());
    fbxsdk::FbxSetCallocHandler(nullptr);
    EXPECT_FALSE(imported);
    EXPECT_EQ(LastError(), "Insufficient memory");
}

TEST_F(MemoryTest, AFailedExportLeavesTheOldFileAndTheScene) {
    const std::string path = mFolder.Write("old.fbx", "old");
    ExpectFailuresThenSuccess([&](int allocations) {
        const bool exported =
            WithAllocations(allocations, [&] { return ExportToFile(path.c_str(), true, 13); });
        if (exported) return RecordDump::File(path) == mRecords ? eSucceeded : eWrong;
        return TempFolder::Read(path) == "old" && SavedRecords() == mRecords ? eFailed : eWrong;
    });
}

// There the scene is in the form of that version while it is written, and options are off for the pose.
TEST_F(MemoryTest, AFailedExportToAnOldVersionLeavesTheScene) {
    auto* light = fbxsdk::FbxLight::Create(Scene(), "Lamp");
    Node("Hips")->SetNodeAttribute(light);
    light->LightType.Set(fbxsdk::FbxLight::eArea);
    auto* layer = Scene()->GetSrcObject<fbxsdk::FbxAnimLayer>();
    light->InnerAngle.GetCurve(layer, "InnerAngle", nullptr, true)->KeyAdd(fbxsdk::FbxTime(0));
    fbxsdk::FbxCharacter::Create(Scene(), "Hero")->LeftForeArmRoll.Set(100.0);
    Scene()->CreateCharacterPose("Stance");
    mRecords = SavedRecords();
    const std::string path = mFolder / "old.fbx";
    ExpectFailuresThenSuccess([&](int allocations) {
        const bool exported =
            WithAllocations(allocations, [&] { return ExportToFile(path.c_str(), true, 6); });
        if (SavedRecords() != mRecords) return eWrong;
        return exported ? eSucceeded : eFailed;
    });
}

}  // namespace
