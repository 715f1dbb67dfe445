/*
 * Checks how characters, their control sets, poses and constraints of a scene come out as text.
 * Each case fills the fixture's scene and then runs one writer method over it, choosing a
 * character by its index in the scene. Character blocks are long and nested, so a helper cuts out
 * the inside of one block for comparison, and can be applied again to its own result to go a level
 * deeper. Poses and constraints are short enough to compare whole.
 */
#include <string>

#include "fbxsdk/document/fbxpose.h"
#include "fbxsdk/document/fbxscene.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5writertest.h"

namespace fbxsdk {
namespace {

class FbxWriterFbx5Characters : public Fbx5WriterTest {
protected:
    // The index is the one CreateCharacter returned, which counts characters in the order of
    // creation.
    std::string Character(int index) {
        return WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteCharacter(*mScene, index); });
    }
    // What stands in the block of that record.
    static std::string BlockOf(const std::string& text, const std::string& record) {
        // The record must be given with all that stands before its brace, so named ones need the
        // space after the quote, as in LINK:"Hips" with a trailing space. The first match wins.
        const std::size_t begin = text.find(record + "{\n");
        // A missing record gives a text that can't equal a real block, and it names the record in
        // the failure message.
        if (begin == std::string::npos) return "no " + record;
        std::size_t end = begin + record.size() + 1;
        // Starts inside the opening brace at depth 1 and stops one past the brace that brings the
        // depth to 0. It counts every brace, also one within a quoted name, so it relies on
        // balanced braces in the text.
        for (int depth = 1; depth > 0; ++end)
            depth += text[end] == '{' ? 1 : text[end] == '}' ? -1 : 0;
        // Drops the opening brace with its line break and the closing brace. For the record "A:"
        // in "A:{\nB:1\n}" the loop ends at 9, and 9 - 0 - 2 - 3 = 4 characters from position 4
        // give "B:1\n".
        return text.substr(begin + record.size() + 2, end - begin - record.size() - 3);
    }
};

// The whole block of a link without a node: no MODEL record, offsets of 0, and scalings of 1
// because that is the neutral factor.
constexpr char kNoOffsets[] =
    "TOFFSETX:0\nTOFFSETY:0\nTOFFSETZ:0\nROFFSETX:0\nROFFSETY:0\nROFFSETZ:0\nSOFFSETX:1\nSOFFSETY:"
    "1\nSOFFSETZ:1\n"
    "PARENTROFFSETX:0\nPARENTROFFSETY:0\nPARENTROFFSETZ:0\n";

TEST_F(FbxWriterFbx5Characters, NamesTheNodesOfLinks) {
    FbxCharacter* hero = mScene->GetCharacter(mScene->CreateCharacter("Hero"));
    FbxCharacterLink link;
    link.mNode = NewNode("Pelvis");
    link.mTranslationOffset = FbxVector4(0, 7, 0);
    hero->SetCharacterLink(FbxCharacter::eHips, link);
    const std::string text = Character(0);
    EXPECT_TRUE(text.starts_with("CHARACTERIZE:1\nLOCK_XFORM:0\nLOCK_PICK:0\n")) << text.substr(0, 200);
    EXPECT_NE(text.find("CONSTRAINT:\"Constraint::Hero\"\n"), std::string::npos);
    EXPECT_TRUE(
        BlockOf(text, "LINK:\"Hips\" ").starts_with("MODEL:\"Model::Pelvis\"\nTOFFSETX:0\nTOFFSETY:7\n"))
        << BlockOf(text, "LINK:\"Hips\" ");
    // Nodes that the first characters had are listed without a link, the later ones aren't.
    EXPECT_EQ(BlockOf(text, "LINK:\"LeftLeg\" "), kNoOffsets);
    EXPECT_EQ(BlockOf(text, "REFERENCE:"), kNoOffsets);
    // Searches for the name with its closing quote and brace, that is, for the head of a block.
    EXPECT_EQ(text.find("LeafLeftArmRoll1\" {"), std::string::npos);
}

TEST_F(FbxWriterFbx5Characters, WritesTheSolverSettingsUnderTheirOldNames) {
    FbxCharacter* hero = mScene->GetCharacter(mScene->CreateCharacter("Hero"));
    // Value and mode are two properties of the character but end up in one block of the filter
    // set, as VALUE0 and MODE.
    hero->HipsHeightCompensation.Set(12.5);
    hero->HipsHeightCompensationMode.Set(FbxCharacter::eUser);
    const std::string filter = BlockOf(Character(0), "FILTERSET:");
    EXPECT_NE(filter.find("NAME:\"HipsHeightCompensation\"\nMODE:1\nMIN:0\nMAX:0\nVALUE0:12.5\n"),
              std::string::npos)
        << filter.substr(0, 600);
}

TEST_F(FbxWriterFbx5Characters, WritesControlsAndInputs) {
    // Must come first: it takes index 0, which the input below refers to and which is expected as
    // CHARACTERINDEX:0. Double gets index 1.
    mScene->CreateCharacter("Hero");
    FbxCharacter* double_ = mScene->GetCharacter(mScene->CreateCharacter("Double"));
    double_->SetInput(FbxCharacter::eCharacterInput, mScene->GetCharacter(0));
    FbxControlSet& controls = double_->GetControlSet();
    controls.SetType(FbxControlSet::eFkIk);
    controls.SetLockTransform(true);
    controls.SetControlSetLink(FbxCharacter::eHips, {NewNode("HipsCtrl"), "hip"});
    FbxEffector effector;
    effector.mNode = NewNode("Hand");
    effector.mRActive = true;
    controls.SetEffector(FbxEffector::eLeftWrist, effector);
    controls.SetEffectorAux(FbxEffector::eLeftWrist, NewNode("Helper"), FbxEffector::eFirstSet);

    const std::string text = Character(1);
    EXPECT_NE(text.find("INPUTOUTPUTTYPE:1\nACTORINDEX:-1\nCHARACTERINDEX:0\n"), std::string::npos);
    // The character's own links use the same LINK records as the control set, so the set is cut
    // out first and searched alone.
    const std::string set = BlockOf(text, "MB_CONTROLSET:");
    EXPECT_TRUE(set.starts_with("TYPE:1\nLOCK_XFORM:1\nLOCK_PICK:0\n")) << set.substr(0, 200);
    EXPECT_EQ(BlockOf(set, "LINK:\"Hips\" "), "MODEL:\"Model::HipsCtrl\"\nNAME:\"hip\"\n");
    // One effector has a node, and the block holds just that one. Comparing it whole proves that
    // effectors without nodes are left out.
    EXPECT_EQ(BlockOf(set, "EFFECTOR:"),
              "LINK:{\nNAME:\"LeftWristEffector\"\nMODEL:\"Model::Hand\"\nSHOW:1\nTACTIVE:0\nRACTIVE:1\n"
              "CANDIDATE_TACTIVE:0\nCANDIDATE_RACTIVE:0\n}\n");
    // The first auxiliary set has a block of its own, where an effector is reduced to its name and
    // node, without the activity records.
    EXPECT_EQ(BlockOf(set, "EFFECTOR_AUX1:"),
              "LINK:{\nNAME:\"LeftWristEffector\"\nMODEL:\"Model::Helper\"\n}\n");
    EXPECT_EQ(set.find("PROPS"), std::string::npos);
}

TEST_F(FbxWriterFbx5Characters, WritesPosesOfTheScenesOwnNodes) {
    FbxNode* hips = NewNode("Hips");
    FbxMatrix matrix;
    // Row 3 holds the translation, so 1,2,3,1 must appear as the last four numbers of the matrix
    // written row by row.
    matrix.SetRow(3, FbxVector4(1, 2, 3, 1));
    for (const bool isBindPose : {true, false}) {
        FbxPose* pose = FbxPose::Create(mScene, isBindPose ? "Bind" : "Rest");
        pose->SetIsBindPose(isBindPose);
        pose->Add(hips, matrix, !isBindPose);
        // Created in the manager and not in the scene. Each pose holds two nodes, yet the expected
        // count is 1, so the count must cover the nodes written, not those stored.
        pose->Add(FbxNode::Create(mManager, "Elsewhere"), matrix);
    }
    // Left without its closing brace, so that the rest pose can add Local:1 inside the block. The
    // bind pose adds its node as not local and gets no such record.
    const std::string node = "PoseNode:{\nNode:\"Model::Hips\"\nMatrix:1,0,0,0,0,1,0,0,0,0,1,0,1,2,3,1\n";
    EXPECT_EQ(WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WritePose(*mScene); }),
              "Pose:\"Pose::Bind\" {\nType:\"BindPose\"\nNbPoseNodes:1\n" + node +
                  "}\n}\nPose:\"Pose::Rest\" {\nType:\"RestPose\"\nNbPoseNodes:1\n" + node +
                  "Local:1\n}\n}\n");
}

TEST_F(FbxWriterFbx5Characters, ListsCharactersAmongTheConstraints) {
    const auto list = [this] {
        return WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteConstraint(*mScene); });
    };
    // Without a character even the enclosing Constraints block is absent, not just empty.
    EXPECT_EQ(list(), "");
    mScene->CreateCharacter("Hero");
    EXPECT_EQ(list(),
              "Constraints:{\nVersion:4\nGroup:\"Constraint Group\" {\nConstraint:\"Constraint::Hero\" {\n"
              "Type:\"Character\"\nMultiLayer:1\nFlags:\"Active\"\nDescription:\"Character\"\n}\n}\n}\n");
}

}  // namespace
}  // namespace fbxsdk
