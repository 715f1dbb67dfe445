// Set-up, tear-down and the rules that all functions share.
#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <string>

#include "interface/Tarnweld.h"
#include "tests/interface/lasterror.h"

namespace {

// Learns the version's length from a call with ample room, then tries the two capacities around
// the limit, so the test holds for any version shorter than 16 characters.
TEST(Version, NeedsRoomForItsEnd) {
    char version[16];
    ASSERT_TRUE(GetVersion(version, 16));
    // strlen leaves out the closing zero, so as a capacity this is one too few: for "1.04" it is
    // 4, where 5 are needed.
    const int length = static_cast<int>(std::strlen(version));
    // Marks that show a write: a refused call must leave them alone, not put a cut version there.
    char text[16] = "#####";
    EXPECT_FALSE(GetVersion(text, length));
    EXPECT_EQ(LastError(), "Version string exceeds capacity.");
    EXPECT_STREQ(text, "#####");
    ASSERT_TRUE(GetVersion(text, length + 1));
    EXPECT_STREQ(text, version);
    EXPECT_FALSE(GetVersion(nullptr, 5));
    EXPECT_EQ(LastError(), "Parameter \"pStr\" is null.");
}

// The first call fails on purpose. Its message is then fetched twice: with too little room and,
// after a call that succeeds, with just enough.
TEST(LastErrorMessage, IsNeverCutAndOutlivesSuccess) {
    GetVersion(nullptr, 0);
    const std::string message = "Parameter \"pStr\" is null.";
    // One character more than the message, for its closing zero: 26 for these 25.
    std::string buffer(message.size() + 1, '#');
    // Offers 25, one too few. Nothing at all may be written, as a cut message could pass for a
    // whole one.
    GetLastErrorMessage(buffer.data(), static_cast<int>(message.size()));
    EXPECT_EQ(buffer, std::string(message.size() + 1, '#'));
    char text[8];
    // A success in between must not clear the message of the earlier failure.
    ASSERT_TRUE(GetVersion(text, 8));
    GetLastErrorMessage(buffer.data(), static_cast<int>(buffer.size()));
    // c_str() ends the comparison at the closing zero. The string itself holds that zero as a
    // character and would not equal the message.
    EXPECT_EQ(buffer.c_str(), message);
    // There is no result to check here; the call only has to return.
    GetLastErrorMessage(nullptr, 10);
}

// One row of the tables below. The name merely labels a failed check, the call fixes the
// arguments, and the message must match the last error exactly.
struct Call {
    const char* name;
    std::function<bool()> call;
    const char* message;
};

// Targets for the results of the calls. They stand outside any function so that the lambdas in the
// tables reach them without a capture.
int number = 0;
bool flag = false;
float scale = 0.0f;
char text[64];

// What each function answers while there is no scene.
const Call kCallsWithoutScene[] = {
    {"SelectRootNode", [] { return SelectRootNode(); }, "Scene is not loaded."},
    {"GetNumChildNodes", [] { return GetNumChildNodes(&number); }, "Current node is null."},
    {"SelectChildNode", [] { return SelectChildNode(0); }, "Current node is null."},
    {"SelectParentNode", [] { return SelectParentNode(); }, "Current node is null."},
    {"SelectNodeByPath", [] { return SelectNodeByPath("Hips", &flag); }, "Scene is not loaded."},
    {"GetNameOfSelectedNode", [] { return GetNameOfSelectedNode(text, 64); }, "Current node is null."},
    {"GetRotationOrder", [] { return GetRotationOrderOfSelectedNode(&number); }, "Current node is null."},
    {"AddChildNode", [] { return AddChildNode("Hips", true); }, "SDK is not initialized."},
    {"SetPosition", [] { return SetSelectedNodePosition(1, 2, 3, 1); }, "Current node is null."},
    {"SetRotation", [] { return SetSelectedNodeRotation(0, 0, 0, 1); }, "Current node is null."},
    {"SetScale", [] { return SetSelectedNodeScale(1, 1, 1); }, "Current node is null."},
    {"GetNumAnimationStacks", [] { return GetNumAnimationStacks(&number); }, "Scene is null."},
    {"GetAnimationStackName", [] { return GetAnimationStackName(0, text, 64); }, "Scene is null."},
    {"RemoveAnimationStack", [] { return RemoveAnimationStack(&flag, "Walk"); }, "Scene is null."},
    {"AddAnimationStack", [] { return AddAnimationStack("Walk"); }, "Scene is null."},
    {"SetStopFrame", [] { return SetCurrentAnimationStackStopFrame(9); },
     "There is no current animation stack."},
    {"AddPositionKey", [] { return AddPositionKeyToSelectedNode(0, 0, 0, 0, 0, 1); },
     "Current node is null."},
    {"AddRotationKey", [] { return AddRotationKeyToSelectedNode(0, 0, 0, 0, 0, 1); },
     "Current node is null."},
    {"AddScaleKey", [] { return AddScaleKeyToSelectedNode(0, 0, 1, 1, 1); }, "Current node is null."},
    {"EulerContinuity", [] { return EnsureEulerContinuityOnSelectedNode(); }, "Current node is null."},
    {"Unroll", [] { return ApplyRotationUnrollFilterOnSelectedNode(); }, "Current node is null."},
    {"ReducePosition", [] { return ReducePositionKeysOnSelectedNode(true, 1, 1); }, "Current node is null."},
    {"ReduceRotation", [] { return ReduceRotationKeysOnSelectedNode(true, 1, 1); }, "Current node is null."},
    {"ReduceScale", [] { return ReduceScaleKeysOnSelectedNode(true, 1, 1); }, "Current node is null."},
    {"ImportFromFile", [] { return ImportFromFile("walk.fbx"); }, "SDK is not initialized."},
    {"ExportToFile", [] { return ExportToFile("walk.fbx", true, 13); }, "SDK is not initialized."},
    {"SetGlobalFramerate", [] { return SetGlobalFramerate(0); }, "Scene is null."},
    {"GetGlobalFramerate", [] { return GetGlobalFramerate(&number); }, "Scene is null."},
    {"SetGlobalFileScale", [] { return SetGlobalFileScale(1); }, "Scene is null."},
    {"GetGlobalFileScale", [] { return GetGlobalFileScale(&scale); }, "Scene is null."},
};

// What each function that takes a pointer says to null, scene or not.
const Call kCallsWithNull[] = {
    {"SelectNodeByPath found", [] { return SelectNodeByPath("Hips", nullptr); },
     "Parameter \"found\" is null."},
    {"SelectNodeByPath path", [] { return SelectNodeByPath(nullptr, &flag); }, "Parameter \"path\" is null."},
    {"GetNameOfSelectedNode", [] { return GetNameOfSelectedNode(nullptr, 64); },
     "Parameter \"pStr\" is null."},
    {"GetRotationOrder", [] { return GetRotationOrderOfSelectedNode(nullptr); },
     "Parameter \"pRotationOrder\" is null."},
    {"AddChildNode", [] { return AddChildNode(nullptr, true); }, "Name is null."},
    {"GetNumAnimationStacks", [] { return GetNumAnimationStacks(nullptr); },
     "Parameter \"pNumAnimationStacks\" is null."},
    {"GetAnimationStackName", [] { return GetAnimationStackName(0, nullptr, 9); },
     "Parameter \"pName\" is null."},
    {"RemoveAnimationStack removed", [] { return RemoveAnimationStack(nullptr, "Walk"); },
     "Parameter \"removed\" is null."},
    {"RemoveAnimationStack name", [] { return RemoveAnimationStack(&flag, nullptr); },
     "Parameter \"pName\" is null."},
    {"AddAnimationStack", [] { return AddAnimationStack(nullptr); }, "Passed name null."},
    {"ImportFromFile", [] { return ImportFromFile(nullptr); }, "Passed file name is null."},
    {"ExportToFile", [] { return ExportToFile(nullptr, true, 13); }, "File name string is null."},
    {"TryConvert index", [] { return TryConvertToFbxFramerate(30, nullptr, &flag); },
     "fbxFramerate is null."},
    {"TryConvert flag", [] { return TryConvertToFbxFramerate(30, &number, nullptr); },
     "convertedSuccessfully is null."},
    {"GetGlobalFramerate", [] { return GetGlobalFramerate(nullptr); }, "Framerate is null."},
    {"GetGlobalFileScale", [] { return GetGlobalFileScale(nullptr); }, "fileScale is null."},
};

// Takes the table by reference to keep its length in the type, so that rows can be added without a
// count to adjust.
template <std::size_t Count>
void ExpectFailures(const Call (&calls)[Count]) {
    // The message is read right after its call, since the next failure replaces it. EXPECT lets
    // the remaining rows run after a wrong answer.
    for (const Call& call : calls) {
        EXPECT_FALSE(call.call()) << call.name;
        EXPECT_EQ(LastError(), call.message) << call.name;
    }
}

// Goes through three states: no scene, a fresh one, and none again. The null table runs in the
// first two, so a null pointer has to be noticed before a missing scene: without a scene,
// GetGlobalFramerate answers "Framerate is null." to null, but "Scene is null." to a valid
// pointer.
TEST(Setup, EveryFunctionSaysWhatIsMissing) {
    DestroyFbxSdk();
    ExpectFailures(kCallsWithoutScene);
    ExpectFailures(kCallsWithNull);
    ASSERT_TRUE(InitializeFbxSdk());
    ExpectFailures(kCallsWithNull);
    // Stands apart from the null table, whose rows must hold without a scene as well.
    EXPECT_FALSE(GetNumChildNodes(nullptr));
    EXPECT_EQ(LastError(), "Parameter \"pNumChildNodes\" is null.");
    // Without a scene this call failed for want of a node. Set-up has selected one by now, so it
    // gets as far as the layer, and none has been added.
    EXPECT_FALSE(AddScaleKeyToSelectedNode(0, 0, 1, 1, 1));
    EXPECT_EQ(LastError(), "Animation layer is null.");
    DestroyFbxSdk();
    // A second tear-down finds nothing left and must do no harm; the answers after it are those of
    // the start.
    DestroyFbxSdk();
    ExpectFailures(kCallsWithoutScene);
}

// Sets up twice with no tear-down between, so the second call itself has to replace the old scene.
TEST(Setup, StartsAgainWithAnEmptyScene) {
    ASSERT_TRUE(InitializeFbxSdk());
    ASSERT_TRUE(AddChildNode("Hips", true));
    ASSERT_TRUE(AddAnimationStack("Walk"));
    ASSERT_TRUE(InitializeFbxSdk());
    // Succeeds only with a current node, so the restart must have selected one again.
    ASSERT_TRUE(GetNumChildNodes(&number));
    EXPECT_EQ(number, 0);
    // The old scene would still give 1 here, for "Walk".
    ASSERT_TRUE(GetNumAnimationStacks(&number));
    EXPECT_EQ(number, 0);
    EXPECT_FALSE(SetCurrentAnimationStackStopFrame(9));
    DestroyFbxSdk();
}

}  // namespace
