// Constraints in files: their records, and what they constrain after a load.
#include "fbxsdk/rigging/fbxconstraintaim.h"
#include "fbxsdk/rigging/fbxconstraintparent.h"
#include "fbxsdk/rigging/fbxconstraintposition.h"
#include "fbxsdk/rigging/fbxconstraintrotation.h"
#include "fbxsdk/rigging/fbxconstraintscale.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7graphtest.h"
#include "tests/support/characterscene.h"

namespace fbxsdk {
namespace {

// Checks constraint records by themselves, then whole scenes that go through files. The record
// tests feed hand-written text to the reader, or take the text of one constraint from the writer,
// and look at types, offsets and the cases where no object may come out. The file tests build
// nodes and constraints, reload them from binary and ASCII files and compare the result with what
// was set before. Nodes must exist before constraints are made, since these pick them by their
// index under the root.
class Fbx7ConstraintRecordsTest : public Fbx7GraphTest {
protected:
    // Reads constraint records; the answer is the first constraint of the scene.
    FbxConstraint* Read(const std::string& records) {
        ReadObjects("Constraint", records);
        return mScene->GetSrcObject<FbxConstraint>();
    }
};

TEST_F(Fbx7ConstraintRecordsTest, SayTheirKind) {
    FbxConstraint* aim = FbxConstraintAim::Create(mScene, "Aim");
    const std::string text = Written(mScene, [&](FbxWriterFbx7_Impl& writer) { writer.WriteFbxObject(aim); });
    EXPECT_EQ(text.find("Constraint:Aim,\"Constraint::Aim\",\"Aim\" {\nType:\"Aim\"\nMultiLayer:0\n"
                        "Properties70:"),
              0u)
        << text;
    EXPECT_EQ(text.find("Version"), std::string::npos);
}

TEST_F(Fbx7ConstraintRecordsTest, OlderParentConstraintsKeepTheOffsetsOfTheirSourcesInRecords) {
    // The properties name T before R while an Offset record holds the rotation first, so each
    // source gets 7,7,7 in both to show which numbers win.
    std::string properties = "Properties70: {\n";
    for (const std::string source : {"Hips", "Hand", "Head"}) {
        for (const char* offset : {"T", "R"})
            properties +=
                "P: \"" + source + ".Offset " + offset + "\", \"Lcl Translation\", \"\", \"A\",7,7,7\n";
    }
    properties += "}\nOffset: 1,2,3,4,5,6\nOffset: 10,20,30,40,50,60\n";
    // Both lambdas hold this by reference, so offset always looks at the constraint that read
    // fetched last.
    const FbxConstraint* constraint = nullptr;
    const auto read = [&](int version) {
        // Both reads use id 5 and Read answers with the first constraint of the scene. Without the
        // two clears the second read would meet the object of the first, or a stale entry for it.
        mScene->Clear();
        mReaderImpl->mIdToObject.clear();
        constraint = Read("Constraint: 5, \"Constraint::Parent\", \"Parent-Child\" {\nVersion: " +
                          std::to_string(version) + "\n" + properties + "}\n");
    };
    const auto offset = [&](const char* name) {
        return constraint->RootProperty.Find(name).Get<FbxDouble3>();
    };
    read(101);
    // In version 101 the first Offset record belongs to the first source: 1,2,3 is its rotation
    // and 4,5,6 its translation. The second record goes to Hand in the same way.
    EXPECT_EQ(offset("Hips.Offset R"), FbxDouble3(1, 2, 3));
    EXPECT_EQ(offset("Hips.Offset T"), FbxDouble3(4, 5, 6));
    EXPECT_EQ(offset("Hand.Offset R"), FbxDouble3(10, 20, 30));
    EXPECT_EQ(offset("Hand.Offset T"), FbxDouble3(40, 50, 60));
    // There is no record for it.
    EXPECT_EQ(offset("Head.Offset R"), FbxDouble3(7, 7, 7));
    // From version 102 on the properties count, although the same Offset records are still there.
    read(102);
    EXPECT_EQ(offset("Hips.Offset R"), FbxDouble3(7, 7, 7));
}

TEST_F(Fbx7ConstraintRecordsTest, NeedAConstraintClassAndTheOption) {
    // The file names the class of a node.
    EXPECT_EQ(Read("Constraint: 5, \"Constraint::Odd\", \"FbxNode\" {\n}\n"), nullptr);
    // The refused object must not stay behind under its id either, where connections could find
    // it.
    EXPECT_EQ(mReaderImpl->FindObject(5), nullptr);
    // A type name that no class has is no reason to refuse: a constraint is made all the same and
    // keeps the name as its type.
    const FbxConstraint* unknown = Read("Constraint: 6, \"Constraint::New\", \"Not heard of\" {\n}\n");
    ASSERT_TRUE(unknown);
    EXPECT_STREQ(unknown->GetTypeName(), "Not heard of");
    // Otherwise Read would answer with the constraint of id 6 and hide whether id 7 was skipped.
    mScene->Clear();
    mReaderImpl->mIOSettings->SetBoolProp(FbxReaderFbx7_Impl::OptionPath("Constraint"), false);
    EXPECT_EQ(Read("Constraint: 7, \"Constraint::Aim\", \"Aim\" {\n}\n"), nullptr);
}

class Fbx7ConstraintsTest : public Fbx7FileTest {
protected:
    // Adds child 2 as the first source and child 1 as the second, against the order of the nodes.
    // With Hand, Wheel and Stick under the root, Hand is constrained by Stick at 25 and Wheel at
    // 75, so a load that sorts sources by node would be noticed.
    template <class T>
    void Constrain(const char* name) {
        T* constraint = T::Create(mScene, name);
        constraint->SetConstrainedObject(mScene->GetRootNode()->GetChild(0));
        constraint->AddConstraintSource(mScene->GetRootNode()->GetChild(2), 25.0);
        constraint->AddConstraintSource(mScene->GetRootNode()->GetChild(1), 75.0);
        constraint->Lock.Set(true);
    }
};

TEST_F(Fbx7ConstraintsTest, KeepWhatTheyConstrain) {
    for (const char* name : {"Hand", "Wheel", "Stick"})
        NewNode(name, mScene->GetRootNode());
    Constrain<FbxConstraintPosition>("Position");
    Constrain<FbxConstraintRotation>("Rotation");
    Constrain<FbxConstraintScale>("Scale");
    Constrain<FbxConstraintParent>("Parent");
    Constrain<FbxConstraintAim>("Aim");
    FbxConstraintParent* parent = mScene->GetSrcObject<FbxConstraintParent>();
    // Offsets belong to a source, here Stick, and are checked apart from the loop over what all
    // five kinds share.
    parent->SetRotationOffset(parent->GetConstraintSource(0), FbxVector4(10, 20, 30));
    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        SCOPED_TRACE(format);
        FbxScene* scene = NewScene();
        ASSERT_TRUE(Export(mScene, mFolder / "file.fbx", format));
        ASSERT_TRUE(Import(scene, mFolder / "file.fbx"));
        ASSERT_EQ(scene->GetSrcObjectCount<FbxConstraint>(), 5);
        // Pairs the constraints by index, so the order in which they were made has to survive as
        // well.
        for (int i = 0; i < 5; ++i) {
            const FbxConstraint* original = mScene->GetSrcObject<FbxConstraint>(i);
            const FbxConstraint* read = scene->GetSrcObject<FbxConstraint>(i);
            SCOPED_TRACE(original->GetName());
            EXPECT_STREQ(read->GetName(), original->GetName());
            EXPECT_EQ(read->GetConstraintType(), original->GetConstraintType());
            EXPECT_TRUE(read->Lock.Get());
            ASSERT_TRUE(read->GetConstrainedObject());
            EXPECT_STREQ(read->GetConstrainedObject()->GetName(), "Hand");
            ASSERT_EQ(read->GetConstraintSourceCount(), 2);
            EXPECT_STREQ(read->GetConstraintSource(0)->GetName(), "Stick");
            EXPECT_EQ(read->GetSourceWeight(read->GetConstraintSource(0)), 25.0);
            EXPECT_EQ(read->GetSourceWeight(read->GetConstraintSource(1)), 75.0);
        }
        parent = scene->GetSrcObject<FbxConstraintParent>();
        EXPECT_EQ(parent->GetRotationOffset(parent->GetConstraintSource(0)), FbxVector4(10, 20, 30));
    }
    // With the option off the word may not turn up anywhere in the text, be it in an object record
    // or in the list of types. None of the names used here contains it.
    mSettings->SetBoolProp("Export|AdvOptGrp|Fbx|Constraint", false);
    const std::string text = ExportText(mScene);
    EXPECT_EQ(text.find("Constraint"), std::string::npos);
}

TEST_F(Fbx7ConstraintsTest, KeepWeightsNamedAfterAnyNode) {
    // As some programs name nodes that aren't the only ones of their name.
    FbxNode* hand = NewNode("Left|Hand", mScene->GetRootNode());
    // The bar in the node's name also separates the levels of a property path. Weight and offset
    // properties are named after the node, so they must not be taken for nested ones on the way
    // through a file.
    auto* constraint = FbxConstraintParent::Create(mScene, "Parent");
    constraint->AddConstraintSource(hand, 25.0);
    constraint->SetTranslationOffset(hand, FbxVector4(1, 2, 3));
    // Taken once from the original node and used again on the loaded constraint, which therefore
    // must have its weight under exactly the same name.
    const FbxString weight = GetWeightPropertyName(hand);
    FbxAnimLayer* layer = NewLayer("Take");
    AddKeys(constraint->RootProperty.Find(weight).GetCurve(layer, weight, weight, true), 75);
    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        SCOPED_TRACE(format);
        Saved(mScene, format, "");
        FbxScene* scene = Reloaded();
        constraint = scene->GetSrcObject<FbxConstraintParent>();
        FbxObject* source = constraint->GetConstraintSource(0);
        ASSERT_TRUE(source);
        EXPECT_EQ(constraint->GetSourceWeight(source), 25.0);
        EXPECT_EQ(constraint->GetTranslationOffset(source), FbxVector4(1, 2, 3));
        // The curve hangs on the weight property, so it gets lost if the property comes back under
        // another name or is made anew after the connection.
        EXPECT_TRUE(constraint->RootProperty.Find(weight).IsAnimated(scene->GetSrcObject<FbxAnimLayer>()));
    }
}

}  // namespace
}  // namespace fbxsdk
