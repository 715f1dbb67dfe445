// A whole character on its way through files of every version and encoding: what an animator would miss.
#include <string>

#include "fbxsdk/fileio/fbxscenecheck.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/characterscene.h"

namespace fbxsdk {

namespace {

using Fbx7CharacterTest = Fbx7FileTest;

// Sends one scene through sixteen files, two encodings times eight versions, all written to the
// same path, and compares a text description of each loaded copy with that of the source.
TEST_F(Fbx7CharacterTest, ComesBackFromFilesOfEveryVersion) {
    FillCharacterScene(mScene, mFolder / "");
    // Taken once, ahead of the loops, so a change that one export leaves in the scene shows up in
    // that round and can't become the new yardstick.
    const std::string before = DescribeCharacter(mScene);
    constexpr int kAll = 15;
    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        for (const char* version : {"FBX201100", "FBX201200", "FBX201300", "FBX201400", "FBX201600",
                                    "FBX201800", "FBX201900", "FBX202000"}) {
            SCOPED_TRACE(std::string(format) + " " + version);
            const std::string path = mFolder / "character.fbx";
            const Result saved = Export(mScene, path, format, version);
            ASSERT_TRUE(saved) << saved;
            FbxScene* scene = NewScene("again");
            const Result loaded = Import(scene, path);
            ASSERT_TRUE(loaded) << loaded;
            EXPECT_EQ(DescribeCharacter(scene), before);
            FbxArray<FbxString*> faults;
            FbxSceneCheckUtility(scene, nullptr, &faults)
                .Validate(static_cast<FbxSceneCheckUtility::ECheckMode>(kAll));
            // The array holds only pointers, so each message is deleted here after it is reported.
            // ADD_FAILURE doesn't leave the loop, so later messages are still printed and freed.
            for (FbxString* fault : faults) {
                ADD_FAILURE() << fault->Buffer();
                FbxDelete(fault);
            }
            scene->Destroy();
            // The export leaves the scene as it was.
            EXPECT_EQ(DescribeCharacter(mScene), before);
        }
    }
}

}  // namespace

}  // namespace fbxsdk
