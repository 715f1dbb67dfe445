// Characters, their control sets and their poses in FBX 7 files.
#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcharacterpose.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/support/recorddump.h"

namespace fbxsdk {
namespace {

using Id = FbxCharacter::ENodeId;

// Makes a rig with known numbers and helps the tests look up what came back. MakeRig fills the
// fixture's scene with a character, a control set plug and a character pose; tests export it,
// import it into another scene and follow the links there by id. A pose is a small world of its
// own: it has its own character and a scene with its own nodes, which are apart from the rig's
// even where both are called Hips.
class Fbx7CharactersTest : public Fbx7FileTest {
protected:
    // Gives null when there is no character, when the id has no link and when the link has no
    // node, so tests can pass in a lookup that may have failed. The link is a local copy; the node
    // still belongs to its scene.
    static FbxNode* NodeOf(const FbxCharacter* character, Id id) {
        FbxCharacterLink link;
        return character && character->GetCharacterLink(id, &link) ? link.mNode : nullptr;
    }
    static const char* NameOf(const FbxNode* node) { return node ? node->GetName() : "(none)"; }

    static void Bind(FbxCharacter* character, Id id, FbxNode* node, const FbxVector4& offset) {
        // The link starts with default values and gets only a node and a translation offset;
        // MakeRig adds the rest afterwards through GetCharacterLinkPtr.
        FbxCharacterLink link;
        link.mNode = node;
        link.mTranslationOffset = offset;
        character->SetCharacterLink(id, link);
    }

    // A character with two links, a control set and a pose.
    FbxCharacter* MakeRig() {
        FbxNode* root = mScene->GetRootNode();
        FbxNode* hips = NewNode("Hips", root);
        auto* character = FbxCharacter::Create(mScene, "Hero");
        Bind(character, FbxCharacter::eHips, hips, FbxVector4(1, 2, 3));
        // The reference is the scene's root itself, which has to be found again as the root of the
        // loaded scene.
        Bind(character, FbxCharacter::eReference, root, FbxVector4(0, 0, 4));
        FbxCharacterLink& link = *character->GetCharacterLinkPtr(FbxCharacter::eHips);
        link.mHasRotationSpace = true;
        link.mPreRotation = FbxVector4(10, 20, 30);
        link.mRotationOrder = 3;
        link.mRotationLimits.SetMinActive(true, false, true);
        link.mRotationLimits.SetMax(FbxDouble3(7, 8, 9));
        // The neck gets a template name but no node, to see that a link without a node is kept as
        // well.
        character->GetCharacterLinkPtr(FbxCharacter::eNeck)->mTemplateName = "Template";
        character->LeftLegRoll.Set(35.0);
        character->Posture.Set(FbxCharacter::eQuadruped);

        auto* plug = FbxControlSetPlug::Create(mScene, "Controls");
        plug->ControlSetType.Set(FbxControlSet::eFkIk);
        plug->RootProperty.Find("Hips").ConnectSrcObject(NewNode("HipsControl", root));
        plug->RootProperty.Find("HipsEffector").ConnectSrcObject(NewNode("HipsEffector", root));
        character->ConnectSrcObject(plug);

        mScene->CreateCharacterPose("Stance");
        FbxCharacterPose* pose = mScene->GetCharacterPose(0);
        FbxNode* poseHips = FbxNode::Create(pose->GetPoseScene(), "Hips");
        FbxNode* poseSpine = FbxNode::Create(pose->GetPoseScene(), "Spine");
        // The spine hangs 10 above hips that stand at 90, so its global height is 90 + 10 = 100.
        // The offset of 5 given below belongs to the link and doesn't move the node.
        pose->GetRootNode()->AddChild(poseHips);
        poseHips->AddChild(poseSpine);
        poseHips->LclTranslation.Set(FbxDouble3(0, 90, 0));
        poseSpine->LclTranslation.Set(FbxDouble3(0, 10, 0));
        Bind(pose->GetCharacter(), FbxCharacter::eHips, poseHips, FbxVector4(0, 0, 0));
        Bind(pose->GetCharacter(), FbxCharacter::eSpine, poseSpine, FbxVector4(5, 0, 0));
        return character;
    }
};

// Three files are written in turn to one path: from the source, from the copy loaded from it, and
// from that copy loaded once more. The last two must have equal records. What is read from the
// copy afterwards has therefore been through two files.
TEST_F(Fbx7CharactersTest, ARigComesBackAndIsWrittenTheSameAgain) {
    MakeRig();
    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        SCOPED_TRACE(format);
        // A file lists constraints last, so only the second one has the order that all others keep.
        const std::string path = mFolder / "rig.fbx";
        ASSERT_TRUE(Export(mScene, path, format));
        FbxScene* copy = NewScene("Copy");
        ASSERT_TRUE(Import(copy, path));
        ASSERT_TRUE(Export(copy, path, format));
        const std::string second = RecordDump::File(path);
        ASSERT_TRUE(Import(copy, path));
        ASSERT_TRUE(Export(copy, path, format));
        EXPECT_EQ(second, RecordDump::File(path));

        const FbxCharacter* character = copy->GetCharacter(0);
        ASSERT_TRUE(character);
        EXPECT_STREQ("Hips", NameOf(NodeOf(character, FbxCharacter::eHips)));
        EXPECT_EQ(copy->GetRootNode(), NodeOf(character, FbxCharacter::eReference));
        FbxCharacterLink link;
        EXPECT_TRUE(character->GetCharacterLink(FbxCharacter::eHips, &link));
        EXPECT_EQ(FbxVector4(1, 2, 3), link.mTranslationOffset);
        EXPECT_EQ(FbxVector4(10, 20, 30), link.mPreRotation);
        EXPECT_TRUE(link.mRotationLimits.GetMinZActive() && !link.mRotationLimits.GetMinYActive());
        EXPECT_TRUE(character->GetCharacterLink(FbxCharacter::eNeck, &link));
        EXPECT_STREQ("Template", link.mTemplateName);
        EXPECT_EQ(35.0, character->LeftLegRoll.Get());

        EXPECT_EQ(FbxCharacter::ePlugInput, character->GetInputType());
        const FbxControlSet& controls = character->GetControlSet();
        EXPECT_EQ(FbxControlSet::eFkIk, controls.GetType());
        FbxControlSetLink control;
        EXPECT_TRUE(controls.GetControlSetLink(FbxCharacter::eHips, &control));
        EXPECT_STREQ("HipsControl", NameOf(control.mNode));

        const FbxCharacterPose* pose = copy->GetCharacterPose(0);
        ASSERT_TRUE(pose);
        FbxAMatrix matrix;
        ASSERT_TRUE(pose->GetGlobalPosition(FbxCharacter::eSpine, matrix));
        EXPECT_EQ(FbxVector4(0, 100, 0), matrix.GetT());
        ASSERT_TRUE(pose->GetOffset(FbxCharacter::eSpine, matrix));
        EXPECT_EQ(FbxVector4(5, 0, 0), matrix.GetT());
        copy->Destroy();
    }
}

// Older files can hold a value in another form, such as the roll that LinksAreFoundByNameOrByPlace
// reads as 60 or 40. The export must leave no such conversion in the scene, so the roll is checked
// and a full export is compared with the one made at the start.
TEST_F(Fbx7CharactersTest, AnOldVersionLeavesTheSceneAsItWas) {
    FbxCharacter* character = MakeRig();
    const std::string before = ExportText(mScene);
    for (const char* version : {"FBX201100", "FBX201200", "FBX201300", "FBX201400", "FBX201900"}) {
        SCOPED_TRACE(version);
        const std::string path = mFolder / "old.fbx";
        ASSERT_TRUE(Export(mScene, path, kBinaryFbx, version));
        EXPECT_EQ(35.0, character->LeftLegRoll.Get());
        EXPECT_EQ(RecordDump::Bytes(before), RecordDump::Bytes(ExportText(mScene)));

        FbxScene* copy = NewScene("Copy");
        ASSERT_TRUE(Import(copy, path));
        ASSERT_TRUE(copy->GetCharacter(0));
        EXPECT_EQ(35.0, copy->GetCharacter(0)->LeftLegRoll.Get());
        EXPECT_FALSE(copy->GetCharacter(0)->IsLegacy());
        copy->Destroy();
    }
}

TEST_F(Fbx7CharactersTest, PosesKeepTheOrientationOfTheirJoints) {
    MakeRig();
    const FbxCharacterPose* pose = mScene->GetCharacterPose(0);
    FbxNode* hips = NodeOf(pose->GetCharacter(), FbxCharacter::eHips);
    // Without this switch the pre-rotation and the rotation order of the joint are ignored.
    hips->SetRotationActive(true);
    hips->SetPreRotation(FbxNode::eSourcePivot, FbxVector4(0, 0, 90));
    hips->SetRotationPivot(FbxNode::eSourcePivot, FbxVector4(0, 4, 0));
    hips->SetRotationOrder(FbxNode::eSourcePivot, FbxEuler::eEulerZYX);
    hips->LclRotation.Set(FbxDouble3(30, 40, 50));
    FbxAMatrix before, after;
    ASSERT_TRUE(pose->GetGlobalPosition(FbxCharacter::eSpine, before));
    for (const char* version : {"", "FBX201300"}) {
        Saved(mScene, kAsciiFbx, version);
        ASSERT_TRUE(Reloaded()->GetCharacterPose(0)->GetGlobalPosition(FbxCharacter::eSpine, after));
        // The first three rows are the axes and the last is the translation. The numbers have gone
        // through text and angles, so they are compared with a small tolerance.
        for (int i = 0; i < 4; ++i)
            EXPECT_LT((before.GetRow(i) - after.GetRow(i)).Length(), 1e-6) << version;
    }
}

// These versions hold the scene of a pose as a document in the layout of FBX 5.
TEST_F(Fbx7CharactersTest, APoseSurvivesVersionsWithOldPoseScenes) {
    MakeRig();
    // A pose with no nodes and no links must come through too, which makes two poses in the copy.
    mScene->CreateCharacterPose("Unposed");
    for (const char* version : {"FBX201100", "FBX201200"}) {
        for (const char* format : {kBinaryFbx, kAsciiFbx}) {
            SCOPED_TRACE(std::string(version) + format);
            const std::string path = mFolder / "old.fbx";
            ASSERT_TRUE(Export(mScene, path, format, version));
            FbxScene* copy = NewScene("Copy");
            ASSERT_TRUE(Import(copy, path));
            EXPECT_EQ(2, copy->GetCharacterPoseCount());
            const FbxCharacterPose* pose = copy->GetCharacterPose(0);
            ASSERT_TRUE(pose && pose->GetCharacter());
            // The count goes down the whole tree: exactly the hips and the spine, with nothing
            // added by the nested document.
            EXPECT_EQ(2, pose->GetRootNode()->GetChildCount(true));
            FbxAMatrix matrix;
            ASSERT_TRUE(pose->GetGlobalPosition(FbxCharacter::eSpine, matrix));
            EXPECT_EQ(FbxVector4(0, 100, 0), matrix.GetT());
            ASSERT_TRUE(pose->GetOffset(FbxCharacter::eSpine, matrix));
            EXPECT_EQ(FbxVector4(5, 0, 0), matrix.GetT());
            copy->Destroy();
        }
    }
}

// A pose has a scene, and that scene can have poses again. In this version a pose scene is a
// document inside the file, so the writer has to stop at some depth: eight levels are written, and
// the ninth makes the export fail instead of going on.
TEST_F(Fbx7CharactersTest, PosesInsidePosesEndSomewhere) {
    FbxScene* scene = mScene;
    // Captured by reference, scene stays at the innermost level, so goDown(1) after goDown(8)
    // makes the ninth level.
    const auto goDown = [&](int levels) {
        for (int i = 0; i < levels; ++i) {
            scene->CreateCharacterPose("Pose");
            scene = scene->GetCharacterPose(0)->GetPoseScene();
        }
    };
    const std::string path = mFolder / "old.fbx";
    goDown(8);
    EXPECT_TRUE(Export(mScene, path, kBinaryFbx, "FBX201200"));
    goDown(1);
    EXPECT_FALSE(Export(mScene, path, kBinaryFbx, "FBX201200"));
}

constexpr char kHead[] =
    "Definitions: {\n\tObjectType: \"Model\" {\n\t}\n\tObjectType: \"Character\" {\n\t}\n"
    "\tObjectType: \"Pose\" {\n\t}\n}\n";

// Names pick the links of Hips and Spine1, the latter with its Character:: prefix taken off; Tail
// fits no link and is passed over. Without names the place in the group counts, so the 7 goes to
// eHipsTranslation, the first of SPECIAL. The node isn't in the link's record at all but comes
// from the connection to HipsLink. The same records are read as two versions, and only the roll
// may differ.
TEST_F(Fbx7CharactersTest, LinksAreFoundByNameOrByPlace) {
    const std::string records =
        std::string(kHead) +
        "Objects: {\n\tModel: 10, \"Model::Pelvis\", \"Null\" {\n\t}\n"
        "\tConstraint: 20, \"Constraint::Hero\", \"Character\" {\n"
        "\t\tProperties70: {\n\t\t\tP: \"LeftLegRoll\", \"Number\", \"\", \"A\",40\n\t\t}\n"
        // The older form has no names. One more than the group has is of no use.
        "\t\tSPECIAL: {\n\t\t\tLINK: \"\" {\n\t\t\t\tTOFFSETX: 7\n\t\t\t}\n\t\t\tLINK: \"\" "
        "{\n\t\t\t}\n\t\t}\n"
        // A name of a group before this one doesn't hide those behind it.
        "\t\tSPINE: {\n\t\t\tLINK: \"Hips\" {\n\t\t\t\tTOFFSETX: 1\n\t\t\t\tNAME: \"A\"\n\t\t\t}\n"
        "\t\t\tLINK: \"Character::Spine1\" {\n\t\t\t\tNAME: \"B\"\n\t\t\t\tTOFFSETY: 2\n\t\t\t}\n"
        "\t\t\tLINK: \"Tail\" {\n\t\t\t\tNAME: \"C\"\n\t\t\t}\n\t\t}\n\t}\n}\n"
        "Connections: {\n\tC: \"OO\",10,0\n\tC: \"OO\",20,0\n\tC: \"OP\",10,20, \"HipsLink\"\n}\n";
    for (const int version : {7200, 7700}) {
        SCOPED_TRACE(version);
        ASSERT_TRUE(ImportText(mScene, version, records));
        FbxCharacter* character = mScene->GetCharacter(0);
        ASSERT_TRUE(character);
        // Files up to 7200 have this roll the other way round.
        EXPECT_EQ(version == 7200 ? 60.0 : 40.0, character->LeftLegRoll.Get());
        EXPECT_STREQ("Pelvis", NameOf(NodeOf(character, FbxCharacter::eHips)));
        const FbxCharacterLink& hips = *character->GetCharacterLinkPtr(FbxCharacter::eHips);
        EXPECT_EQ(FbxVector4(1, 0, 0), hips.mTranslationOffset);
        EXPECT_EQ(FbxVector4(1, 1, 1), hips.mScalingOffset);
        EXPECT_STREQ("B", character->GetCharacterLinkPtr(FbxCharacter::eSpine1)->mTemplateName);
        EXPECT_EQ(7.0, character->GetCharacterLinkPtr(FbxCharacter::eHipsTranslation)->mTranslationOffset[0]);
    }
}

// Other programs connect the plug to the character before the nodes to the plug.
TEST_F(Fbx7CharactersTest, ControlsAreFoundInAnyOrder) {
    // When the plug is connected to the character it has no nodes yet. The head's control comes
    // with the second connection and must still reach the character's control set.
    ASSERT_TRUE(
        ImportText(mScene, 7700,
                   "Definitions: {\n\tObjectType: \"Model\" {\n\t}\n\tObjectType: \"Constraint\" {\n\t}\n"
                   "\tObjectType: \"ControlSetPlug\" {\n\t}\n}\n"
                   "Objects: {\n\tModel: 10, \"Model::HeadControl\", \"Null\" {\n\t}\n"
                   "\tControlSetPlug: 20, \"ControlSetPlug::Controls\", \"ControlSetPlug\" {\n\t}\n"
                   "\tConstraint: 30, \"Constraint::Hero\", \"Character\" {\n\t}\n}\n"
                   "Connections: {\n\tC: \"OO\",20,30\n\tC: \"OP\",10,20, \"Head\"\n}\n"));
    ASSERT_TRUE(mScene->GetCharacter(0));
    FbxControlSetLink control;
    EXPECT_TRUE(mScene->GetCharacter(0)->GetControlSet().GetControlSetLink(FbxCharacter::eHead, &control));
    EXPECT_STREQ("HeadControl", NameOf(control.mNode));
}

// Other programs' poses name no nodes: their offsets stay. Numbers and names can be anything.
TEST_F(Fbx7CharactersTest, APoseKeepsWhatItCan) {
    // The count of two billion is followed by just two nodes, so the reader must go by the records
    // and not by the number. The first Hips names a parent that doesn't exist and goes under the
    // root; the second goes under the first. The pose without a PoseScene doesn't appear in the
    // scene.
    const std::string records =
        std::string(kHead) +
        "Objects: {\n\tPose: 1, \"Pose::Empty\", \"CharacterPose\" {\n\t}\n"
        "\tPose: 2, \"Pose::Stance\", \"CharacterPose\" {\n\t\tPoseScene: {\n\t\t\tNbPoseNodes: 2000000000\n"
        "\t\t\tPoseNode: {\n\t\t\t\tNode: \"Hips\"\n\t\t\t\tParent: \"Nobody\"\n"
        "\t\t\t\tP: \"Lcl Translation\", \"Lcl Translation\", \"\", \"A\",0,90,0\n\t\t\t}\n"
        "\t\t\tPoseNode: {\n\t\t\t\tNode: \"Hips\"\n\t\t\t\tParent: \"Hips\"\n\t\t\t}\n"
        "\t\t\tBASE: {\n\t\t\t\tLINK: \"Hips\" {\n\t\t\t\t\tROFFSETX: 45\n\t\t\t\t}\n"
        "\t\t\t\tLINK: \"Head\" {\n\t\t\t\t\tMODEL: \"Hips\"\n\t\t\t\t}\n"
        "\t\t\t\tLINK: \"Spine\" {\n\t\t\t\t\tMODEL: \"Nobody\"\n\t\t\t\t}\n\t\t\t}\n\t\t}\n\t}\n}\n";
    ASSERT_TRUE(ImportText(mScene, 7700, records));
    ASSERT_EQ(1, mScene->GetCharacterPoseCount());
    const FbxCharacterPose* pose = mScene->GetCharacterPose(0);
    ASSERT_EQ(1, pose->GetRootNode()->GetChildCount());
    const FbxNode* hips = pose->GetRootNode()->GetChild(0);
    EXPECT_EQ(FbxDouble3(0, 90, 0), hips->LclTranslation.Get());
    EXPECT_EQ(1, hips->GetChildCount());
    // Two nodes are called Hips, and the link of the head gets the one read last, the child.
    EXPECT_EQ(hips->GetChild(0), NodeOf(pose->GetCharacter(), FbxCharacter::eHead));
    EXPECT_EQ(nullptr, NodeOf(pose->GetCharacter(), FbxCharacter::eSpine));

    const std::string text = ExportText(mScene);
    // The hips' link has an offset but no node and is written all the same, while the spine's
    // link, whose node wasn't found, is left out.
    EXPECT_NE(std::string::npos, text.find("ROFFSETX: 45"));
    EXPECT_NE(std::string::npos, text.find("MODEL: \"Hips\""));
    EXPECT_EQ(std::string::npos, text.find("LINK: \"Spine\""));
}

// A rig may call both hands "Hand", and the root node has a name that others can have.
TEST_F(Fbx7CharactersTest, APoseTellsNodesOfOneNameApart) {
    // The order matters: hips and spine go under the root, then the parent becomes the root's
    // first child, the hips, and the head goes there.
    constexpr FbxCharacter::ENodeId kIds[] = {FbxCharacter::eHips, FbxCharacter::eSpine, FbxCharacter::eHead};
    for (const char* name : {"Hand", "", "RootNode"}) {
        FbxCharacterPose::Create(mScene, name);
        const FbxCharacterPose* pose = mScene->GetCharacterPose(mScene->GetCharacterPoseCount() - 1);
        FbxNode* parent = pose->GetRootNode();
        for (const FbxCharacter::ENodeId id : kIds) {
            FbxCharacterLink link;
            link.mNode = FbxNode::Create(pose->GetPoseScene(), name);
            // The three nodes of a pose have one name, so each carries its id as its X position;
            // after loading, that number shows whether a link found the right node.
            link.mNode->LclTranslation.Set(FbxDouble3(id, 0, 0));
            parent->AddChild(link.mNode);
            // The third one hangs below the first.
            if (id == FbxCharacter::eSpine) parent = parent->GetChild(0);
            pose->GetCharacter()->SetCharacterLink(id, link);
        }
    }
    Saved(mScene, kBinaryFbx, "");
    const FbxScene* copy = Reloaded();
    ASSERT_EQ(3, copy->GetCharacterPoseCount());
    for (int i = 0; i < 3; ++i) {
        const FbxCharacterPose* pose = copy->GetCharacterPose(i);
        SCOPED_TRACE(pose->GetName());
        for (const FbxCharacter::ENodeId id : kIds) {
            const FbxNode* node = NodeOf(pose->GetCharacter(), id);
            ASSERT_TRUE(node);
            EXPECT_EQ(id, node->LclTranslation.Get()[0]);
            EXPECT_STREQ(pose->GetName(), node->GetName());
        }
        EXPECT_EQ(2, pose->GetRootNode()->GetChildCount());
        EXPECT_EQ(NodeOf(pose->GetCharacter(), FbxCharacter::eHips),
                  NodeOf(pose->GetCharacter(), FbxCharacter::eHead)->GetParent());
    }
}

// The option covers the character, its pose and its plug together. MakeRig puts all of them into
// the scene, so a word found in the text means that one was still written.
TEST_F(Fbx7CharactersTest, OptionsLeaveThemOut) {
    MakeRig();
    mSettings->SetBoolProp("Export|AdvOptGrp|Fbx|Character", false);
    const std::string text = ExportText(mScene);
    for (const char* word : {"CHARACTERIZE", "PoseScene", "ControlSetPlug"})
        EXPECT_EQ(std::string::npos, text.find(word)) << word;
}

}  // namespace
}  // namespace fbxsdk
