/*
 * Checks single parts of what the FBX 5 writer says about a node or object: shading, targets,
 * children, limits, animated channels and properties. Each test sets up the scene, hands the
 * object to methods of the writer through WriteText() and compares the text, so the order of the
 * lines counts as much as their values. The limits tests share a helper that flattens the block
 * into one line.
 */
#include <string>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimcurvenode.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/base/fbxlimits.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxdistance.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5writertest.h"

namespace fbxsdk {
namespace {

class FbxWriterFbx5Nodes : public Fbx5WriterTest {
protected:
    // Returns what stands inside the limits block as one line, with a space behind each entry. A
    // node without limits gives "TAuto:1 RAuto:1 SAuto:1 ".
    std::string Limits(FbxNode* node) {
        std::string text = WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteNodeLimits(*node); });
        for (char& letter : text)
            if (letter == '\n') letter = ' ';
        // sizeof counts the closing null of a literal, hence the -1: the head has 9 characters and
        // the tail 2.
        constexpr std::size_t kHead = sizeof "Limits:{ " - 1, kTail = sizeof "} " - 1;
        // A text too short for both ends comes back whole. Otherwise the unsigned length could
        // wrap or substr() throw, and the failing test would not show what was written.
        return text.size() < kHead + kTail ? text : text.substr(kHead, text.size() - kHead - kTail);
    }

    // A key on the property's first channel.
    void AddKey(FbxProperty property) {
        // Each call makes a layer of its own, so two keyed properties don't share one.
        FbxAnimLayer* layer = NewLayer("Walk");
        property.GetCurveNode(layer, true)->CreateCurve(property.GetName())->KeyAdd(FbxTime(0));
    }
};

TEST_F(FbxWriterFbx5Nodes, NamesWhatNodesLookAt) {
    FbxNode* node = NewNode("Hips");
    node->SetShadingMode(FbxNode::eShadingT);
    node->mCullingType = FbxNode::eCullingOnCW;
    node->SetVisibility(false);
    node->SetTarget(NewNode("Aim"));
    // Three of the four components reach the text.
    node->SetPostTargetRotation(FbxVector4(0, 90, 0));
    node->SetTargetUp(NewNode("Up"));
    NewNode("Spine", node);
    NewNode("Tail", node);
    EXPECT_EQ(WriteText([&](FbxWriterFbx5_Impl& writer) {
                  writer.WriteNodeShading(*node);
                  writer.WriteNodeTarget(*node);
                  writer.WriteNodeChildrenList(*node);
              }),
              "Hidden:\"True\"\nShading:T\nCulling:\"CullingOnCW\"\n"
              "LookAtModel:\"Model::Aim\"\nPostTargetRotation:0,90,0\nUpVectorModel:\"Model::Up\"\n"
              "Children:\"Model::Spine\",\"Model::Tail\"\n");
}

TEST_F(FbxWriterFbx5Nodes, TellsFreeSidesOfLimitsFromLockedOnes) {
    FbxNode* node = NewNode("Knee");
    EXPECT_EQ(Limits(node), "TAuto:1 RAuto:1 SAuto:1 ");

    FbxLimits& limits = node->GetTranslationLimits();
    limits.SetActive(true);
    limits.SetMin(FbxDouble3(5, 0, 0));
    limits.SetMax(FbxDouble3(5, 0, 0));
    // No side is active yet, hence TEnable:0. Minimum and maximum of X are both 5, which also
    // appears as the default.
    EXPECT_EQ(Limits(node), "TAuto:0 RAuto:1 SAuto:1 TEnable:0 TXDefault:5 TXMin:5 TXMax:5 ");

    // X is limited above, Y locked at 0 and Z free.
    limits.SetMin(FbxDouble3(0, 0, 0));
    limits.SetMaxXActive(true);
    limits.SetMinYActive(true);
    limits.SetMaxYActive(true);
    // A free side is written as a bound of 1000000000 with the sign of its direction. TXDefault is
    // gone, since the ends of X are now 0 and 5.
    EXPECT_EQ(Limits(node),
              "TAuto:0 RAuto:1 SAuto:1 TEnable:1 TXMin:-1000000000 TYMin:0 TZMin:-1000000000 "
              "TXMax:5 TZMax:1000000000 ");
}

TEST_F(FbxWriterFbx5Nodes, KeepsTheFrameOfRotationLimits) {
    FbxNode* node = NewNode("Knee");
    node->SetRotationActive(true);
    node->SetPreRotation(FbxNode::eSourcePivot, FbxVector4(0, 0, 90));
    node->SetPostRotation(FbxNode::eSourcePivot, FbxVector4(10, 0, 0));
    node->SetRotationOrder(FbxNode::eSourcePivot, FbxEuler::eSphericalXYZ);
    FbxLimits& limits = node->GetRotationLimits();
    // The minimums stay at 0 and don't appear in the text, although they are active.
    limits.SetMinActive(true, true, true);
    limits.SetMaxActive(true, true, true);
    limits.SetMax(FbxDouble3(45, 30, 20));
    // The pre-rotation comes out as the default of Z and the post-rotation as the axis of X. The
    // spherical order shows in RClampType:1, beside an RType of 0.
    EXPECT_EQ(Limits(node),
              "TAuto:1 RAuto:0 SAuto:1 REnable:1 RZDefault:90 RXMax:45 RYMax:30 RZMax:20 "
              "RType:0 RClampType:1 RXAxis:10 ");
}

TEST_F(FbxWriterFbx5Nodes, ListsAnimatedChannelsOfTheAttribute) {
    FbxNode* node = NewNode("Lamp");
    FbxLight* light = FbxLight::Create(mScene, "");
    node->SetNodeAttribute(light);
    AddKey(light->OuterAngle);
    AddKey(node->Visibility);
    // Both lists run in parallel, so a name and its label must keep the same position. The three
    // transform channels are listed without any key, while the visibility and the cone angle have
    // one each.
    EXPECT_EQ(
        WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteNodeAnimatedProperties(*node); }),
        "AnimatedProperty:\"mTranslationProperty\",\"mRotationProperty\",\"mScalingProperty\","
        "\"mVisibilityProperty\",\"mConeAngle\"\n"
        "Animated:\"Lcl Translation\",\"Lcl Rotation\",\"Lcl Scaling\",\"Visibility\",\"Cone angle\"\n");
}

TEST_F(FbxWriterFbx5Nodes, WritesUserPropertiesWithTheirValues) {
    FbxNode* node = NewNode("Hips");
    // Returns the property, so that a limit can be set on it in the same statement.
    const auto add = [&](const FbxDataType& type, const char* name, auto value) {
        FbxProperty property = FbxProperty::Create(node, type, name);
        property.ModifyFlag(FbxPropertyFlags::eUserDefined, true);
        property.Set(value);
        return property;
    };
    add(FbxDoubleDT, "Twist (Number)", 0.5).SetMinLimit(-1.0);
    add(FbxDouble3DT, "Offset", FbxDouble3(1, 2, 3));
    // As it is called when it comes from a file.
    add(FbxStringDT, "Note (KString)", "ignored");
    const std::string text =
        WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteNodeAnimatedProperties(*node); });
    // Skips the lists of animated channels in front. The type in brackets is cut from the names,
    // only the limit that was set is written, and the string property has no value line.
    EXPECT_EQ(text.substr(text.find("UserProperty")),
              "UserProperty:{\nName:\"Twist\"\nType:\"Number\"\nLabel:\"\"\nValue:0.5\nMin:-1\n}\n"
              "UserProperty:{\nName:\"Offset\"\nType:\"Vector\"\nLabel:\"\"\nValue:1,2,3\n}\n"
              "UserProperty:{\nName:\"Note\"\nType:\"KString\"\nLabel:\"\"\n}\n");
}

TEST_F(FbxWriterFbx5Nodes, PutsOtherPropertiesIntoABlock) {
    FbxObject* object = FbxObject::Create(mScene, "");
    const auto add = [&](const FbxDataType& type, const char* name) {
        return FbxProperty::Create(object->RootProperty, type, name);
    };
    add(FbxBoolDT, "On").Set(true);
    add(FbxDouble2DT, "Pair").Set(FbxDouble2(1, 2));
    add(FbxDistanceDT, "Far").Set(FbxDistance(2.5f, "m"));
    add(FbxDoubleDT, "Moving").ModifyFlag(FbxPropertyFlags::eAnimatable, true);
    // The pair keeps its name but gets no value, the distance is followed by its unit, and the
    // animatable property is left out.
    EXPECT_EQ(WriteText([&](FbxWriterFbx5_Impl& writer) { writer.WriteProperties(*object); }),
              "Properties:{\nVersion:100\nOn:1\nPair:\nFar:2.5,\"m\"\n}\n");
}

}  // namespace
}  // namespace fbxsdk
