/*
 * Checks how a character is bound to nodes and how the bindings come through connecting, copying,
 * cloning, resetting and the end of either side. A link is reached by its id or as a connection to
 * a property such as "HipsLink"; both ways must show the same node, and the node counts the links
 * that lead back to it. The control set adds links and effectors that are counted in the same way.
 * Further tests cover the static tables of names, the input, and the values that are inverted for
 * old versions.
 */
#include "fbxsdk/rigging/fbxcharacter.h"

#include <cstring>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxtime.h"
#include "fbxsdk/objects/fbxcloneset.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

using Id = FbxCharacter::ENodeId;

class FbxCharacterTest : public SceneTest {
protected:
    void SetUp() override {
        SceneTest::SetUp();
        mCharacter = FbxCharacter::Create(mScene, "Hero");
    }

    // Sets only the node; offsets and names keep their defaults.
    static FbxCharacterLink LinkTo(FbxNode* node) {
        FbxCharacterLink link;
        link.mNode = node;
        return link;
    }
    // Gives the tests the connection side of a link, to compare with what the character itself
    // says.
    FbxProperty LinkProperty(const char* name) { return mCharacter->RootProperty.Find(name); }
    // Null stands for two cases: there is no link, or there is one without a node, as when only a
    // template name is left.
    FbxNode* NodeOf(Id id) {
        FbxCharacterLink link;
        return mCharacter->GetCharacterLink(id, &link) ? link.mNode : nullptr;
    }

    FbxCharacter* mCharacter = nullptr;
};

TEST_F(FbxCharacterTest, NodesAreFoundByNameIdAndGroup) {
    const char* name = nullptr;
    // The ids run from 0 to 240, so 240 is the last with a name and 241 the first without.
    EXPECT_TRUE(FbxCharacter::GetCharacterNodeNameFromNodeId(Id(240), name));
    EXPECT_STREQ("LeafRightForeArmRoll5", name);
    EXPECT_FALSE(FbxCharacter::GetCharacterNodeNameFromNodeId(Id(241), name));
    for (int i = 0; i < 241; ++i) {
        // Set to -1 in each round, so that the id of the round before can't pass for a result.
        Id id = Id(-1);
        ASSERT_TRUE(FbxCharacter::GetCharacterNodeNameFromNodeId(Id(i), name));
        ASSERT_TRUE(FbxCharacter::GetCharacterNodeIdFromNodeName(name, id)) << name;
        EXPECT_EQ(i, id);
    }
    Id id = Id(-1);
    // Names must match exactly, so lower case fails, as do null and an unknown name. In ASCII "~"
    // comes after all letters, so a search through sorted names would run to its end.
    EXPECT_FALSE(FbxCharacter::GetCharacterNodeIdFromNodeName("hips", id));
    EXPECT_FALSE(FbxCharacter::GetCharacterNodeIdFromNodeName(nullptr, id));
    EXPECT_FALSE(FbxCharacter::GetCharacterNodeIdFromNodeName("~", id));

    // These add up to 240 places for 241 ids, so at least one id is in none of these thirteen
    // groups.
    constexpr int kCounts[] = {15, 9, 9, 56, 1, 30, 30, 5, 12, 9, 30, 30, 4};
    for (int group = 0; group < 13; ++group)
        EXPECT_EQ(kCounts[group], FbxCharacter::GetCharacterGroupCount(FbxCharacter::EGroupId(group)));
    // The order in the group isn't the order of the ids: 93 comes before 92, 95 before 94, and
    // then it jumps to 201. An index can't be calculated from an id.
    constexpr int kRolls[] = {88, 89, 90, 91, 93, 92, 95, 94, 201};
    for (int i = 0; i < 9; ++i)
        EXPECT_EQ(kRolls[i], FbxCharacter::GetCharacterGroupElementByIndex(FbxCharacter::eRollGroup, 8 + i));

    FbxCharacter::EGroupId group = FbxCharacter::eBaseGroup;
    int index = -1;
    // With true only the given group is searched, and the base group has no "Neck". With false the
    // other groups are searched too, and the one that has it is written back.
    EXPECT_FALSE(FbxCharacter::FindCharacterGroupIndexByName("Neck", true, group, index));
    EXPECT_TRUE(FbxCharacter::FindCharacterGroupIndexByName("Neck", false, group, index));
    EXPECT_EQ(FbxCharacter::eAuxiliaryGroup, group);
    EXPECT_EQ(4, index);
    EXPECT_FALSE(FbxCharacter::FindCharacterGroupIndexByName("Reference", false, group, index));
    int version = 0;
    EXPECT_TRUE(FbxCharacter::GetCharacterGroupVersionByElement(FbxCharacter::eReference, version));
    EXPECT_EQ(4000, version);
    EXPECT_TRUE(FbxCharacter::GetCharacterGroupVersionByElement(Id(201), version));
    EXPECT_EQ(2016500, version);
}

TEST_F(FbxCharacterTest, EachCharacterHasAllItsProperties) {
    // A second character shows that the properties are made for each one and not just for the
    // first.
    const FbxCharacter* second = FbxCharacter::Create(mScene, "Second");
    for (const FbxCharacter* character : {static_cast<const FbxCharacter*>(mCharacter), second}) {
        int count = 0;
        int links = 0;
        for (FbxProperty p = character->RootProperty.GetChild(); p.IsValid(); p = p.GetSibling()) {
            ++count;
            // The tags count up from 1000. A link is counted only when its tag is the next one
            // due, so 241 is reached only if all links are there and in order.
            if (p.GetUserTag() == 1000 + links) ++links;
        }
        EXPECT_EQ(3 + 320 + 241, count);
        EXPECT_EQ(241, links);
        EXPECT_EQ(1014, character->RootProperty.Find("LeftHandLink").GetUserTag());
        EXPECT_EQ(60.0, character->LeftLegRoll.Get());
        EXPECT_EQ(FbxCharacter::eOffAuto, character->OrientationDampingMode.Get());
        EXPECT_STREQ("Sticky & Spread",
                     character->RootProperty.Find("HandFingerContactMode").GetEnumValue(2));
        EXPECT_FALSE(character->IsLegacy());
    }
    // A reference clone reads what its original has.
    auto* clone = static_cast<FbxCharacter*>(mCharacter->Clone(FbxObject::eReferenceClone));
    ASSERT_NE(nullptr, clone);
    FbxNode* hips = NewNode("Hips");
    // The clone must connect its own property. Writing through to the one it reads from would bind
    // the original as well.
    clone->SetCharacterLink(FbxCharacter::eHips, LinkTo(hips));
    EXPECT_EQ(hips, clone->RootProperty.Find("HipsLink").GetSrcObject());
    EXPECT_EQ(0, LinkProperty("HipsLink").GetSrcObjectCount());
    clone->Destroy();
}

TEST_F(FbxCharacterTest, ALinkHasOneNodeOneSourceAndOneWayBack) {
    FbxNode* first = NewNode("First");
    FbxNode* second = NewNode("Second");
    FbxCharacterLink link = LinkTo(first);
    link.mTranslationOffset = FbxVector4(1, 2, 3);
    EXPECT_TRUE(mCharacter->SetCharacterLink(FbxCharacter::eHips, link));
    EXPECT_EQ(1, first->GetCharacterLinkCount());
    EXPECT_EQ(first, LinkProperty("HipsLink").GetSrcObject());

    // A new node replaces the old one in three places: the first node loses its way back, the
    // second gets one, and the property still has a single source.
    EXPECT_TRUE(mCharacter->SetCharacterLink(FbxCharacter::eHips, LinkTo(second)));
    EXPECT_EQ(0, first->GetCharacterLinkCount());
    EXPECT_EQ(1, second->GetCharacterLinkCount());
    // The last two arguments are the node id, 0 for the hips, and the sub id. The result is the
    // index among the node's links, so 0 is the first.
    EXPECT_EQ(0, second->FindCharacterLink(mCharacter, FbxNode::eCharacterLink, 0, 0));
    EXPECT_EQ(1, LinkProperty("HipsLink").GetSrcObjectCount());
    EXPECT_EQ(second, NodeOf(FbxCharacter::eHips));

    // 241 and -1 lie just outside the ids on either side and must be refused before they are used
    // as an index.
    EXPECT_FALSE(mCharacter->SetCharacterLink(Id(241), LinkTo(first)));
    EXPECT_FALSE(mCharacter->SetCharacterLink(Id(-1), LinkTo(first)));
    EXPECT_EQ(nullptr, mCharacter->GetCharacterLinkPtr(Id(241)));
}

TEST_F(FbxCharacterTest, ALinkFollowsItsProperty) {
    FbxNode* hand = NewNode("Hand");
    FbxProperty property = LinkProperty("LeftHandLink");
    // Connecting the property is enough to make the link, including the node's way back, without
    // SetCharacterLink.
    ASSERT_TRUE(property.ConnectSrcObject(hand));
    EXPECT_EQ(hand, NodeOf(FbxCharacter::eLeftHand));
    EXPECT_EQ(1, hand->GetCharacterLinkCount());
    FbxNode* other = NewNode("Other");
    // This node isn't connected, so the failed call must leave the link to the hand as it is.
    EXPECT_FALSE(property.DisconnectSrcObject(other));
    EXPECT_EQ(hand, NodeOf(FbxCharacter::eLeftHand));
    ASSERT_TRUE(property.ConnectSrcObject(other));
    // While two nodes were connected, the link could point to only one. Once this one is gone, it
    // must be the hand, which is still connected.
    property.DisconnectSrcObject(other);
    EXPECT_EQ(hand, NodeOf(FbxCharacter::eLeftHand));
    property.DisconnectSrcObject(hand);
    EXPECT_FALSE(mCharacter->GetCharacterLink(FbxCharacter::eLeftHand));
    EXPECT_EQ(0, hand->GetCharacterLinkCount());

    // The pointer leads to the character's own link, so the name takes effect at once. A template
    // name alone makes it count as a link, even without a node.
    mCharacter->GetCharacterLinkPtr(FbxCharacter::eLeftHand)->mTemplateName = "Template";
    EXPECT_TRUE(mCharacter->GetCharacterLink(FbxCharacter::eLeftHand));
}

TEST_F(FbxCharacterTest, ALinkedNodeEndsWithoutMemory) {
    FbxNode* hand = NewNode("Hand");
    ASSERT_TRUE(LinkProperty("LeftHandLink").ConnectSrcObject(hand));
    mCharacter->GetCharacterLinkPtr(FbxCharacter::eLeftHand)->mTemplateName = "Template";
    // From here on memory requests through this handler fail. Ending a node must therefore undo
    // its links without asking for any, even where a link stays behind for its template name.
    FbxSetMallocHandler([](std::size_t) -> void* { return nullptr; });
    hand->Destroy();
    // Null ends the refusal, before the checks and the end of the test need memory again.
    FbxSetMallocHandler(nullptr);
    EXPECT_EQ(nullptr, NodeOf(FbxCharacter::eLeftHand));
}

// Whatever ends first, the other one lets go of it, in all four kinds of links.
TEST_F(FbxCharacterTest, EitherSideMayEndFirst) {
    for (const bool nodeFirst : {true, false}) {
        FbxCharacter* character = FbxCharacter::Create(mScene, "Short");
        FbxControlSet& controls = character->GetControlSet();
        FbxNode* node = NewNode("Node");
        const auto set = FbxEffector::ESetId(14);
        character->SetCharacterLink(FbxCharacter::eHead, LinkTo(node));
        controls.SetControlSetLink(FbxCharacter::eHead, {node, {}});
        controls.SetEffector(FbxEffector::eHead, {node});
        controls.SetEffectorAux(FbxEffector::eHead, node, set);
        // One for each kind: character link, control set link, effector and auxiliary effector.
        EXPECT_EQ(4, node->GetCharacterLinkCount());
        if (nodeFirst) {
            node->Destroy();
            // After the node has ended, each of the four is asked for once. A pointer left behind
            // here would be used when the character ends.
            EXPECT_FALSE(character->GetCharacterLink(FbxCharacter::eHead));
            EXPECT_FALSE(controls.GetControlSetLink(FbxCharacter::eHead));
            EXPECT_FALSE(controls.GetEffector(FbxEffector::eHead));
            EXPECT_FALSE(controls.GetEffectorAux(FbxEffector::eHead, nullptr, set));
            character->Destroy();
        } else {
            character->Destroy();
            // The node must have forgotten the character before it ends itself, or it would reach
            // for an object that is gone.
            EXPECT_EQ(0, node->GetCharacterLinkCount());
            node->Destroy();
        }
    }
}

// As a damaged file may link them: the plug takes the hand along while the character ends.
TEST_F(FbxCharacterTest, AnEndingCharacterPassesALinkToNoOtherNode) {
    FbxNode *root = mScene->GetRootNode(), *arm = NewNode("Arm", root), *hand = NewNode("Hand", arm);
    FbxControlSetPlug* plug = FbxControlSetPlug::Create(mScene, "Plug");
    plug->ConnectSrcObject(arm);
    // The last one ends first.
    mCharacter = FbxCharacter::Create(mScene, "Last");
    mCharacter->ConnectSrcObject(plug);
    // Two nodes are connected to one link property. As in ALinkFollowsItsProperty, losing the hand
    // would normally pass the link on to the root.
    for (FbxNode* node : {hand, root})
        LinkProperty("LeftHandLink").ConnectSrcObject(node);
    mScene->Clear();
    // The root is still there after Clear, so a link passed on to it would lead back to a
    // character that has ended.
    EXPECT_EQ(0, root->GetCharacterLinkCount());
}

TEST_F(FbxCharacterTest, AResetCharacterCanBeBoundAnew) {
    FbxNode* old = NewNode("Old");
    mCharacter->SetCharacterLink(FbxCharacter::eHips, LinkTo(old));
    // Reset has to undo the link on the character, on the node and on the property, but the
    // property itself must stay, as the next binding connects to it.
    mCharacter->Reset();
    EXPECT_STREQ("", mCharacter->GetName());
    EXPECT_EQ(0, old->GetCharacterLinkCount());
    EXPECT_EQ(0, LinkProperty("HipsLink").GetSrcObjectCount());
    FbxNode* fresh = NewNode("Fresh");
    mCharacter->SetCharacterLink(FbxCharacter::eHips, LinkTo(fresh));
    EXPECT_EQ(fresh, LinkProperty("HipsLink").GetSrcObject());
}

TEST_F(FbxCharacterTest, TheInputIsWhatWasConnected) {
    EXPECT_EQ(FbxCharacter::eNoInput, mCharacter->GetInputType());
    FbxCharacter* other = FbxCharacter::Create(mScene, "Other");
    FbxControlSetPlug* plug = FbxControlSetPlug::Create(mScene, "Controls");
    FbxNode* hips = NewNode("HipsControl");
    plug->ControlSetType.Set(FbxControlSet::eFkIk);
    // Connected before the plug is, so the character has to take over what the plug already holds.
    plug->RootProperty.Find("Hips").ConnectSrcObject(hips);

    // The object is a plug while the type says character, so nothing is connected and there is
    // still no input.
    mCharacter->SetInput(FbxCharacter::eCharacterInput, plug);
    EXPECT_EQ(nullptr, mCharacter->GetInputObject());
    EXPECT_TRUE(mCharacter->ConnectSrcObject(other));
    EXPECT_EQ(FbxCharacter::eCharacterInput, mCharacter->GetInputType());
    // The same input can't be connected twice.
    EXPECT_FALSE(mCharacter->ConnectSrcObject(other));

    // There is one input at a time: the plug replaces the other character and hands its type and
    // its nodes to the control set.
    EXPECT_TRUE(mCharacter->ConnectSrcObject(plug));
    EXPECT_EQ(FbxCharacter::ePlugInput, mCharacter->GetInputType());
    EXPECT_EQ(plug, mCharacter->GetInputObject());
    EXPECT_EQ(FbxControlSet::eFkIk, mCharacter->GetControlSet().GetType());
    FbxControlSetLink link;
    EXPECT_TRUE(mCharacter->GetControlSet().GetControlSetLink(FbxCharacter::eHips, &link));
    EXPECT_EQ(hips, link.mNode);
}

TEST_F(FbxCharacterTest, OldVersionsHaveFourRollsInverted) {
    FbxAnimLayer* layer = NewLayer("Take");
    FbxAnimCurve* curve = mCharacter->RightLegRoll.GetCurve(layer, "RightLegRoll", nullptr, true);
    ASSERT_NE(nullptr, curve);
    curve->KeyModifyBegin();
    curve->KeySet(curve->KeyAdd(FbxTime(0)), FbxTime(0), 10.0f);
    const FbxTime second(FbxTime::GetOneFrameValue(FbxTime::eFrames30) * 30);
    curve->KeySet(curve->KeyAdd(second), second, 75.0f);
    // A slope set by hand on one side makes the curve uneven, so that turning only the values of
    // the keys would show between them.
    curve->KeySetTangentMode(0, FbxAnimCurveDef::eTangentUser);
    curve->KeySetRightDerivative(0, 8.0f);
    curve->KeyModifyEnd();
    // A third of the way, where the slope of the first key has a clear effect.
    const FbxTime middle(second.Get() / 3);
    const float before = curve->Evaluate(middle);
    const FbxProperty still = mCharacter->LeftLegRoll.GetCurveNode(layer, true)->GetChannel(0);

    // Inverting means 100 minus the value: the left leg goes from 60 to 40, the left forearm from
    // 0 to 100, and the keys from 10 and 75 to 90 and 25. The upper leg isn't among the four and
    // stays at 0.
    mCharacter->SetValuesForLegacySave(0);
    EXPECT_EQ(40.0, still.Get<double>()) << "a channel without keys";
    EXPECT_TRUE(mCharacter->IsLegacy());
    EXPECT_EQ(40.0, mCharacter->LeftLegRoll.Get());
    EXPECT_EQ(100.0, mCharacter->LeftForeArmRoll.Get());
    EXPECT_EQ(0.0, mCharacter->LeftUpLegRoll.Get());
    EXPECT_EQ(90.0f, curve->KeyGetValue(0));
    EXPECT_EQ(25.0f, curve->KeyGetValue(1));
    // Holds only if the slopes changed their sign together with the values.
    EXPECT_NEAR(100.0f - before, curve->Evaluate(middle), 1e-4f);

    mCharacter->RestoreValuesFromLegacySave();
    EXPECT_EQ(60.0, mCharacter->LeftLegRoll.Get());
    EXPECT_EQ(0.0, mCharacter->LeftForeArmRoll.Get());
    EXPECT_EQ(10.0f, curve->KeyGetValue(0));
    EXPECT_NEAR(before, curve->Evaluate(middle), 1e-4f);
    EXPECT_EQ(201650, mCharacter->GetVersion());

    // Loading with this version inverts nothing, as 60 would otherwise have become 40.
    mCharacter->SetVersion(460);
    mCharacter->SetValuesFromLegacyLoad();
    EXPECT_EQ(60.0, mCharacter->LeftLegRoll.Get());

    // Inverting works on a bool as well, which reads true afterwards. An invalid property is
    // refused.
    EXPECT_TRUE(mCharacter->InverseProperty(mCharacter->ApplyLimits));
    EXPECT_TRUE(mCharacter->ApplyLimits.Get());
    EXPECT_FALSE(mCharacter->InverseProperty(FbxProperty()));
}

// The clone shows what the original has, and that turned already.
TEST_F(FbxCharacterTest, AReferenceCloneTurnsWithItsOriginal) {
    // The clone has no value of its own here and shows the original's 33, while its right leg gets
    // its own 10.
    mCharacter->LeftLegRoll.Set(33.0);
    auto* clone = static_cast<FbxCharacter*>(mCharacter->Clone(FbxObject::eReferenceClone, mScene));
    clone->RightLegRoll.Set(10.0);
    // The original turns first, from 33 to 67. If the clone turned the value it only shows, it
    // would be back at 33. Its own 10 has to become 90.
    for (FbxCharacter* character : {mCharacter, clone})
        character->SetValuesForLegacySave(0);
    EXPECT_EQ(67.0, clone->LeftLegRoll.Get());
    EXPECT_EQ(90.0, clone->RightLegRoll.Get());
    for (FbxCharacter* character : {mCharacter, clone})
        character->RestoreValuesFromLegacySave();
    EXPECT_EQ(33.0, clone->LeftLegRoll.Get());
    EXPECT_EQ(10.0, clone->RightLegRoll.Get());
    // The clone still follows, so neither turning nor restoring has left it a value of its own.
    mCharacter->LeftLegRoll.Set(50.0);
    EXPECT_EQ(50.0, clone->LeftLegRoll.Get());
}

TEST_F(FbxCharacterTest, TheSolverHasItsOwnNames) {
    // The question marks tell an output that wasn't touched from one that was set to null.
    const char* property = "?";
    const char* mode = "?";
    const char* solver = nullptr;
    const char* solverMode = nullptr;
    FbxCharacter::EPropertyUnit unit = FbxCharacter::eNoUnit;
    int component = -1;
    const auto find = [&](const char* name) {
        FbxCharacter::GetFbxCharacterPropertyFromHIKProperty(property, mode, unit, component, name);
    };
    // An unknown name must leave the outputs as they are.
    find("Stranger");
    EXPECT_STREQ("?", property);
    // The last letter picks the component: X is 0, so Y is 1. There is no mode for this name, and
    // that is told by null.
    find("HipsTOffsetY");
    EXPECT_STREQ("HipsTOffset", property);
    EXPECT_EQ(nullptr, mode);
    EXPECT_EQ(1, component);
    EXPECT_EQ(FbxCharacter::eCentimeters, unit);
    find("ShoulderCorrection");
    EXPECT_STREQ("ShoulderCorrection", property);

    // Every name leads to a property that characters have.
    ASSERT_EQ(243, FbxCharacter::GetPropertyInfoCount());
    for (int row = 0; row < 243; ++row) {
        FbxCharacter::GetPropertyInfo(property, mode, unit, component, solver, solverMode, row);
        SCOPED_TRACE(solver);
        // A row may lack the property or the mode, but not both.
        EXPECT_TRUE(property || mode);
        EXPECT_TRUE(!property || mCharacter->RootProperty.Find(property).IsValid());
        EXPECT_TRUE(!mode || mCharacter->RootProperty.Find(mode).IsValid());
        // Compares addresses and not characters, so both must be the same string or both null.
        EXPECT_EQ(mode, solverMode);
    }
}

TEST_F(FbxCharacterTest, ACopyTakesEverythingButNodes) {
    FbxNode* hips = NewNode("Hips");
    FbxCharacterLink link = LinkTo(hips);
    link.mRotationOffset = FbxVector4(10, 0, 0);
    mCharacter->SetCharacterLink(FbxCharacter::eHips, link);
    mCharacter->ApplyLimits.Set(true);
    mCharacter->GetControlSet().SetType(FbxControlSet::eIkOnly);
    FbxCharacter* copy = FbxCharacter::Create(mScene, "Copy");
    copy->Copy(*mCharacter);
    EXPECT_TRUE(copy->ApplyLimits.Get());
    // The link itself is copied with its offset, but its node is left out, so the node still
    // counts one link.
    EXPECT_EQ(FbxVector4(10, 0, 0), copy->GetCharacterLinkPtr(FbxCharacter::eHips)->mRotationOffset);
    EXPECT_EQ(nullptr, copy->GetCharacterLinkPtr(FbxCharacter::eHips)->mNode);
    EXPECT_EQ(FbxControlSet::eIkOnly, copy->GetControlSet().GetType());
    EXPECT_EQ(1, hips->GetCharacterLinkCount());
}

TEST_F(FbxCharacterTest, ACloneHasTheClonesOfTheSet) {
    FbxNode* known = NewNode("Known");
    FbxNode* stranger = NewNode("Stranger");
    FbxControlSet& controls = mCharacter->GetControlSet();
    controls.SetControlSetLink(FbxCharacter::eHips, {known, {}});
    // This node is left out of the set below, so there will be no clone to link to.
    controls.SetControlSetLink(FbxCharacter::eHead, {stranger, {}});
    controls.SetEffectorAux(FbxEffector::eHips, known, FbxEffector::ESetId(2));

    FbxCloneSet set;
    const FbxCloneSetElement element(0, 0, FbxObject::eDeepClone);
    set.Insert(mCharacter, element);
    set.Insert(known, element);
    auto* clone = static_cast<FbxCharacter*>(mCharacter->Clone(FbxObject::eDeepClone, mScene, &set));
    ASSERT_TRUE(clone);
    // The set remembers the clone it has made, so asking again gives the same object.
    EXPECT_EQ(clone, mCharacter->Clone(FbxObject::eDeepClone, mScene, &set));
    FbxControlSetLink link;
    ASSERT_TRUE(clone->GetControlSet().GetControlSetLink(FbxCharacter::eHips, &link));
    // The link must lead to the node's clone, known by its name, and the auxiliary effector to
    // that same clone.
    EXPECT_NE(known, link.mNode);
    EXPECT_STREQ("Known", link.mNode->GetName());
    FbxNode* auxiliary = nullptr;
    EXPECT_TRUE(
        clone->GetControlSet().GetEffectorAux(FbxEffector::eHips, &auxiliary, FbxEffector::ESetId(2)));
    EXPECT_EQ(link.mNode, auxiliary);
    // Without a clone the link is dropped; keeping it would tie the new character to a node of the
    // old one.
    EXPECT_FALSE(clone->GetControlSet().GetControlSetLink(FbxCharacter::eHead));
}

TEST_F(FbxCharacterTest, ACloneAloneBringsItsControlsAlong) {
    FbxNode *hips = NewNode("Hips"), *head = NewNode("Head", hips);
    FbxControlSet& controls = mCharacter->GetControlSet();
    controls.SetControlSetLink(FbxCharacter::eHips, {hips, {}});
    controls.SetControlSetLink(FbxCharacter::eHead, {head, {}});
    FbxCharacterLink characterLink;
    characterLink.mNode = hips;
    mCharacter->SetCharacterLink(FbxCharacter::eHips, characterLink);
    // Without a set the clone has to collect its nodes itself. The hips are linked twice and the
    // head hangs below them, so both must be cloned together to keep the parent among the clones.
    auto* clone = static_cast<FbxCharacter*>(mCharacter->Clone(FbxObject::eDeepClone, mScene));
    ASSERT_TRUE(clone);
    FbxControlSetLink clonedHips, clonedHead;
    ASSERT_TRUE(clone->GetControlSet().GetControlSetLink(FbxCharacter::eHips, &clonedHips));
    ASSERT_TRUE(clone->GetControlSet().GetControlSetLink(FbxCharacter::eHead, &clonedHead));
    EXPECT_NE(clonedHips.mNode, hips);
    EXPECT_EQ(clonedHead.mNode->GetParent(), clonedHips.mNode);
    // The original and one clone; the nodes brought along must not bring a further character.
    EXPECT_EQ(mScene->GetCharacterCount(), 2);
}

}  // namespace
}  // namespace fbxsdk
