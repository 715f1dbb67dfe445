/*
 * Checks how a character's control set stores links, effectors and auxiliary effectors, and how
 * much of it survives the way through a plug. Setting a node also registers a character link on
 * the node, so both sides have to change together when a link is set or reset. ToPlug() writes the
 * set as properties with connected nodes, and FromPlug() fills another set from them. The plug
 * carries less than the set holds, and the last test pins down what is lost.
 */
#include "fbxsdk/rigging/fbxcontrolset.h"

#include "fbxsdk/rigging/fbxcharacter.h"
#include "fbxsdk/rigging/fbxcontrolsetplug.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

class FbxControlSetTest : public SceneTest {
protected:
    // The set belongs to a new character on each call, so two sets in one test share no state.
    FbxControlSet& NewControlSet() { return FbxCharacter::Create(mScene, "")->GetControlSet(); }

    // Ignores the result of GetEffector(), so an effector that isn't found comes back with its
    // default values.
    static FbxEffector EffectorOf(const FbxControlSet& controls, FbxEffector::ENodeId id) {
        FbxEffector effector;
        controls.GetEffector(id, &effector);
        return effector;
    }
};

TEST_F(FbxControlSetTest, LinksHoldANodeOrATemplateName) {
    FbxControlSet& controls = NewControlSet();
    EXPECT_EQ(FbxControlSet::eNode, controls.GetType());
    EXPECT_TRUE(controls.GetUseAxis() && !controls.GetLockTransform() && !controls.GetLock3DPick());
    EXPECT_FALSE(controls.GetControlSetLink(FbxCharacter::eNeck));
    EXPECT_TRUE(controls.SetControlSetLink(FbxCharacter::eNeck, {nullptr, "Template"}));
    EXPECT_TRUE(controls.GetControlSetLink(FbxCharacter::eNeck));
    controls.Reset();
    // Reset() leaves this link alone because it has only a template name. Further down the same
    // link has a node too, and then it is removed whole, along with the node's own link to the
    // character.
    EXPECT_TRUE(controls.GetControlSetLink(FbxCharacter::eNeck));

    FbxNode* node = NewNode("Neck");
    controls.SetControlSetLink(FbxCharacter::eNeck, {node, "Template"});
    EXPECT_EQ(1, node->GetCharacterLinkCount());
    controls.Reset();
    EXPECT_FALSE(controls.GetControlSetLink(FbxCharacter::eNeck));
    EXPECT_EQ(0, node->GetCharacterLinkCount());
    EXPECT_FALSE(controls.SetControlSetLink(FbxCharacter::ENodeId(241), {node, {}}));
}

TEST_F(FbxControlSetTest, EffectorsAreKnownByNameAndRange) {
    FbxControlSet& controls = NewControlSet();
    FbxNode* node = NewNode("Node");
    // Effector ids run from 0 to 43, so 43 is the last with a name and 44 gives null.
    EXPECT_STREQ("RightFootExtraFingerEffector",
                 FbxControlSet::GetEffectorNodeName(FbxEffector::ENodeId(43)));
    EXPECT_EQ(nullptr, FbxControlSet::GetEffectorNodeName(FbxEffector::ENodeId(44)));
    EXPECT_EQ(FbxEffector::eHips, FbxControlSet::GetEffectorNodeId("HipsEffector"));
    // Names are matched with their case, and -1 stands for no match.
    EXPECT_EQ(-1, FbxControlSet::GetEffectorNodeId("hipseffector"));

    EXPECT_FALSE(controls.SetEffector(FbxEffector::ENodeId(44), {node}));
    // Auxiliary sets are counted from 1, so 0 is refused, and so is 15, which lies past eLastSet.
    for (const int set : {0, 15})
        EXPECT_FALSE(controls.SetEffectorAux(FbxEffector::eHips, node, FbxEffector::ESetId(set)));
    EXPECT_TRUE(controls.SetEffectorAux(FbxEffector::eHips, node, FbxEffector::eLastSet));
    FbxNode* found = nullptr;
    EXPECT_TRUE(controls.GetEffectorAux(FbxEffector::eHips, &found, FbxEffector::eLastSet));
    EXPECT_EQ(node, found);
    // The result is the position of the link on the node, so 0 means that it was found first in
    // line, not that it is missing.
    EXPECT_EQ(0, node->FindCharacterLink(controls.GetCharacter(), FbxNode::eControlSetEffectorAux, 0, 13));
}

TEST_F(FbxControlSetTest, APlugCarriesNodesTypeAndAxes) {
    FbxControlSet& controls = NewControlSet();
    FbxNode* neck = NewNode("Neck");
    FbxNode* hips = NewNode("Hips");
    FbxNode* first = NewNode("First");
    FbxNode* third = NewNode("Third");
    controls.SetType(FbxControlSet::eIkOnly);
    controls.SetUseAxis(false);
    controls.SetLockTransform(true);
    controls.SetControlSetLink(FbxCharacter::eNeck, {neck, "Template"});
    controls.SetControlSetLink(FbxCharacter::eProps0, {neck, {}});
    FbxEffector effector{hips};
    effector.mRActive = true;
    controls.SetEffector(FbxEffector::eHips, effector);
    controls.SetEffectorAux(FbxEffector::eHips, first, FbxEffector::ESetId(1));
    // Set 2 stays empty on purpose, to show what the plug does with a gap.
    controls.SetEffectorAux(FbxEffector::eHips, third, FbxEffector::ESetId(3));

    for (int round = 0; round < 2; ++round) {
        FbxControlSetPlug* plug = FbxControlSetPlug::Create(mScene, "Plug");
        // The 44 matches the effector ids 0 to 43. The second round checks that a later plug gets
        // the same properties as the first one.
        EXPECT_EQ(3 + 221 + 44, plug->GetFlatPropertyCount());
        controls.ToPlug(*plug);
        // Writing twice has to replace the connections. The hips effector then has three sources,
        // its own node and the two auxiliary ones, and not six.
        controls.ToPlug(*plug);
        EXPECT_EQ(neck, plug->RootProperty.Find("Neck").GetSrcObject());
        EXPECT_EQ(3, plug->RootProperty.Find("HipsEffector").GetSrcObjectCount());

        FbxControlSet& copy = NewControlSet();
        copy.FromPlug(*plug);
        EXPECT_EQ(FbxControlSet::eIkOnly, copy.GetType());
        // The axis flag arrives, since false differs from its default of true. The transform lock
        // was set to true but isn't carried, so the copy has its default of false.
        EXPECT_FALSE(copy.GetUseAxis() || copy.GetLockTransform());
        FbxControlSetLink link;
        EXPECT_TRUE(copy.GetControlSetLink(FbxCharacter::eNeck, &link));
        EXPECT_EQ(neck, link.mNode);
        EXPECT_TRUE(link.mTemplateName.IsEmpty());
        // The props link was set with a node just like the neck, but it doesn't pass through the
        // plug. Neither do the template name and the effector's active flag.
        EXPECT_FALSE(copy.GetControlSetLink(FbxCharacter::eProps0));
        EXPECT_EQ(hips, EffectorOf(copy, FbxEffector::eHips).mNode);
        EXPECT_FALSE(EffectorOf(copy, FbxEffector::eHips).mRActive);
        // The gap between the auxiliary nodes closes.
        FbxNode* node = nullptr;
        EXPECT_TRUE(copy.GetEffectorAux(FbxEffector::eHips, &node, FbxEffector::ESetId(2)));
        EXPECT_EQ(third, node);
    }
}

}  // namespace
}  // namespace fbxsdk
