// Files up to version 7.4 have the link to a constrained object the other way round.
#include "fbxsdk/rigging/fbxconstraintaim.h"
#include "fbxsdk/rigging/fbxconstraintsinglechainik.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/recorddump.h"

namespace fbxsdk {
namespace {

// Exports one scene with an aim and a single chain IK constraint to five file versions and checks
// both the text and what comes back. In each turn the text is searched for a property connection,
// then the file is imported into a new scene whose constraints must lead to Head and Hand again.
// The source scene is reused throughout, so the end compares it with its state before the loop.
class Fbx7ConstraintLinksTest : public Fbx7FileTest {};

TEST_F(Fbx7ConstraintLinksTest, OlderFilesHoldTheLinkTurned) {
    FbxNode* head = NewNode("Head", mScene->GetRootNode());
    FbxNode* hand = NewNode("Hand", mScene->GetRootNode());
    auto* aim = FbxConstraintAim::Create(mScene, "Aim");
    aim->SetConstrainedObject(head);
    aim->AddConstraintSource(hand, 50.0);
    auto* chain = FbxConstraintSingleChainIK::Create(mScene, "Chain");
    chain->SetFirstJointObject(head);
    chain->SetEndJointObject(hand);
    chain->SetEffectorObject(hand);
    const std::string before = ExportText(mScene);
    for (const char* version : {"FBX201100", "FBX201200", "FBX201300", "FBX201400", "FBX201600"}) {
        SCOPED_TRACE(version);
        const bool isOlder = std::string(version) != "FBX201600";
        const std::string text = ExportText(mScene, version);
        // FBX201600 is the one version here that must not contain such a connection; the four
        // before it must.
        EXPECT_EQ(isOlder, text.find("C: \"PO\"") != std::string::npos);
        FbxScene* copy = NewScene("Copy");
        ASSERT_TRUE(Import(copy, mFolder / "text.fbx"));
        const auto* readAim = copy->GetSrcObject<FbxConstraintAim>();
        ASSERT_TRUE(readAim && readAim->GetConstrainedObject() && readAim->GetConstraintSource(0));
        EXPECT_STREQ("Head", readAim->GetConstrainedObject()->GetName());
        EXPECT_STREQ("Hand", readAim->GetConstraintSource(0)->GetName());
        // The object has to be a source of the property again. A link left as the older file holds
        // it would count as a destination here.
        EXPECT_EQ(0, readAim->ConstrainedObject.GetDstObjectCount());
        const auto* readChain = copy->GetSrcObject<FbxConstraintSingleChainIK>();
        ASSERT_TRUE(readChain && readChain->GetFirstJointObject() && readChain->GetEndJointObject());
        EXPECT_STREQ("Head", readChain->GetFirstJointObject()->GetName());
        EXPECT_STREQ("Hand", readChain->GetEndJointObject()->GetName());
        EXPECT_STREQ("Hand", readChain->GetEffectorObject()->GetName());
        copy->Destroy();
    }
    EXPECT_EQ(head, aim->GetConstrainedObject());
    // Writing the older versions must leave no trace in the scene itself.
    EXPECT_EQ(RecordDump::Bytes(before), RecordDump::Bytes(ExportText(mScene)));
}

}  // namespace
}  // namespace fbxsdk
