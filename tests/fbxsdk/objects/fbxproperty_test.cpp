/*
 * Exercises properties through an object class that declares seven of them, logs each notification
 * and can refuse a chosen one. Values are followed from the declared default through a reference
 * clone to an object's own value, and connections from either end. Other tests create properties
 * at run time and destroy them, to show what goes with them and what belongs to the class and
 * stays. Two objects of the class are made for each test, so a change to one can be checked
 * against the other.
 */
#include "fbxsdk/objects/fbxproperty.h"

#include <gtest/gtest.h>

#include <cmath>
#include <string>
#include <vector>

#include "fbxsdk/objects/fbxconnectevent.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

// An object with declared properties that writes down what it is told and can refuse it.
class Beacon : public FbxObject {
    FBX_OBJECT(Beacon, FbxObject);

public:
    enum EShape : int { eRound = 0, eSquare = 1 };

    FbxPropertyT<FbxDouble3> Position;
    FbxPropertyT<EShape> Shape;
    FbxPropertyT<double> Angle;
    FbxPropertyT<FbxString> Text;
    FbxPropertyT<FbxObject*> Target;
    FbxProperty Group;
    FbxPropertyT<int> Inner;

    std::string mLog;
    std::string mRefused;

    // Writes "c", the event type and the direction, for example "c01" for type 0 and direction 1.
    // The entry is logged before it is compared with mRefused, so a refused event is in the log as
    // well.
    bool ConnectNotify(const FbxConnectEvent& event) override {
        const std::string told = "c" + std::to_string(event.GetType()) + std::to_string(event.GetDirection());
        mLog += told + " ";
        return told != mRefused;
    }
    // The log entry includes the property's name, but the comparison with mRefused doesn't:
    // refusing "p0" refuses that step for all properties of the object.
    bool PropertyNotify(EPropertyNotifyType type, FbxProperty& property) override {
        const std::string told = "p" + std::to_string(type);
        mLog += told + property.GetNameAsCStr() + " ";
        return told != mRefused;
    }

protected:
    void ConstructProperties(bool forceSet) override {
        // The base class goes first, so its own properties are in place before those of this
        // class.
        FbxObject::ConstructProperties(forceSet);
        // Each row ties a member to its name, type and default, followed by flags, enumeration
        // items, limits and parent where they are needed. Inner names "Group" as its parent, and
        // the row for Group stands before it.
        static constexpr FbxPropertyRow kRows[] = {
            {FbxMember<&Beacon::Position>,
             "Position",
             &FbxDouble3DT,
             {1, 2, 3},
             FbxPropertyFlags::eAnimatable},
            {FbxMember<&Beacon::Shape>, "Shape", &FbxEnumDT, eSquare, 0, {"Round", "Square"}},
            {FbxMember<&Beacon::Angle>, "Angle", &FbxDoubleDT, 45.0, 0, {}, {0.0, 90.0}},
            {FbxMember<&Beacon::Text>, "Text", &FbxStringDT, "none"},
            {FbxMember<&Beacon::Target>, "Target", &FbxReferenceObjectDT},
            {FbxMember<&Beacon::Group>, "Group", &FbxCompoundDT},
            {FbxMember<&Beacon::Inner>, "Inner", &FbxIntDT, 7, 0, {}, {}, "Group"},
        };
        FbxDeclareProperties(*this, forceSet, kRows);
    }
};

class FbxPropertyTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        Beacon::ClassId =
            mManager->Internal_RegisterFbxClass("Beacon", FbxObject::ClassId, &Beacon::Allocate);
        mBeacon = Beacon::Create(mManager, "beacon");
        mOther = Beacon::Create(mManager, "other");
        // A fatal failure in SetUp keeps the test body from running, so the tests may use both
        // pointers unchecked.
        ASSERT_TRUE(mBeacon && mOther);
    }

    Beacon* mBeacon = nullptr;
    Beacon* mOther = nullptr;
};

TEST_F(FbxPropertyTest, DeclaredPropertiesAreTheClassesDefaults) {
    // The first object declared them, the second was bound to them.
    for (Beacon* beacon : {mBeacon, mOther}) {
        EXPECT_EQ(beacon->Position.Get(), FbxDouble3(1, 2, 3));
        // The row asks for eAnimatable alone; eStatic comes from being declared.
        EXPECT_EQ(beacon->Position.GetFlags(), FbxPropertyFlags::eAnimatable | FbxPropertyFlags::eStatic);
        EXPECT_EQ(beacon->Shape.Get(), Beacon::eSquare);
        EXPECT_EQ(beacon->Shape.GetEnumCount(), 2);
        EXPECT_EQ(beacon->Angle.GetMaxLimit(), 90.0);
        EXPECT_EQ(beacon->Text.Get(), "none");
        EXPECT_EQ(beacon->Target.Get(), nullptr);
        EXPECT_EQ(beacon->Inner.Get(), 7);
        EXPECT_EQ(beacon->Inner.GetHierarchicalName(), "Group|Inner");
        EXPECT_EQ(beacon->Inner.GetParent(), beacon->Group);
        EXPECT_EQ(beacon->Inner, beacon->RootProperty.FindHierarchical("Group|Inner"));
        EXPECT_EQ(beacon->Inner.GetFbxObject(), beacon);
        EXPECT_FALSE(beacon->Angle.Modified());
    }
    mBeacon->Angle = 10.0;
    EXPECT_TRUE(mBeacon->Angle.Modified());
    // The new value is stored for the one object only, and the default of 45 that both started
    // from is unchanged.
    EXPECT_EQ(mOther->Angle.Get(), 45.0);
    EXPECT_FALSE(FbxProperty::HasDefaultValue(mBeacon->Angle));
    EXPECT_TRUE(FbxProperty::HasDefaultValue(mOther->Angle));
}

TEST_F(FbxPropertyTest, TheLastObjectTakesTheDefaultsAlong) {
    mBeacon->Destroy();
    mOther->Destroy();
    // With both objects gone nothing holds the declared defaults any more. A new object has to
    // declare them again in full, including the items of the enumeration.
    mBeacon = Beacon::Create(mManager, "again");
    EXPECT_EQ(mBeacon->Angle.Get(), 45.0);
    EXPECT_EQ(mBeacon->Shape.GetEnumCount(), 2);
}

TEST_F(FbxPropertyTest, AReferenceCloneReadsTheOriginal) {
    mBeacon->Angle = 10.0;
    // The last argument makes the clone refer to mBeacon: it reads values from there until it gets
    // its own.
    auto* clone = static_cast<Beacon*>(
        mManager->CreateNewObjectFromClassId(Beacon::ClassId, "clone", nullptr, mBeacon));
    EXPECT_EQ(clone->Angle.Get(), 10.0);
    EXPECT_EQ(clone->GetReferenceTo(), mBeacon);
    clone->Angle = 20.0;
    EXPECT_EQ(mBeacon->Angle.Get(), 10.0);
    mBeacon->Text = "changed";
    // The clone has no text of its own, so a change made to the original after cloning still
    // shows.
    EXPECT_EQ(clone->Text.Get(), "changed");
    mBeacon->Destroy();
    // Destroying the original must not take away what the clone inherits. The text stays as it
    // last was, next to the angle that the clone set itself.
    EXPECT_EQ(clone->Text.Get(), "changed");
    EXPECT_EQ(clone->Angle.Get(), 20.0);
}

TEST_F(FbxPropertyTest, AValueOfAnotherTypeIsSetWhole) {
    mBeacon->Angle = 1.5;
    auto* clone = static_cast<Beacon*>(
        mManager->CreateNewObjectFromClassId(Beacon::ClassId, "clone", nullptr, mBeacon));
    // The plain FbxProperty reference matters: its Set takes the type of the argument, while the
    // typed member would turn the argument into a double first.
    FbxProperty& angle = clone->Angle;
    // The int has to be converted, since its bytes copied into a double wouldn't read as 1.0.
    EXPECT_TRUE(angle.Set(1));
    EXPECT_EQ(clone->Angle.Get(), 1.0);
    EXPECT_TRUE(angle.Set(2.0));
    EXPECT_TRUE(angle.Set("1.5"));
    // What it inherits isn't stored.
    EXPECT_FALSE(angle.Set(1.5f));
    // The text "1.5" brought the value back to the 1.5 of the original, so the clone inherits
    // again. Setting 1.5f then changes nothing, which is why Set returns false.
    EXPECT_EQ(angle.GetValueInheritType(), FbxPropertyFlags::eInherit);

    char text[] = "written";
    // The cast makes the argument a char* instead of an array of eight characters, so that the
    // non-const pointer type is the one tested.
    EXPECT_TRUE(mBeacon->Text.Set(static_cast<char*>(text)));
    EXPECT_EQ(mBeacon->Text.Get(), "written");
}

TEST_F(FbxPropertyTest, TheTextOfAnItemSetsAnEnumeration) {
    FbxProperty level = FbxProperty::Create(mBeacon, FbxEnumDT, "Level");
    // The items get the values 0 to 3 in this order, so the item with the text "0" has the value
    // 3.
    for (const char* text : {"low", "mid", "high", "0"})
        level.AddEnumValue(text);
    // The text of an item comes before its reading as a number: "0" gives 3, while "1" is no
    // item's text and gives 1. A number needn't belong to an item, as "-5" shows, but it must be
    // the whole text, so "2x" fails. The cases depend on their order, because a failed set leaves
    // the 3 from before.
    const struct {
        const char* mText;
        bool mIsSet;
        int mValue;
    } kCases[] = {{"high", true, 2}, {"1", true, 1},   {"0", true, 3},  {"top", false, 3},
                  {"", false, 3},    {"2x", false, 3}, {"-5", true, -5}};
    for (const auto& [text, isSet, value] : kCases) {
        EXPECT_EQ(level.Set(text), isSet) << text;
        EXPECT_EQ(level.Get<int>(), value) << text;
    }
}

TEST_F(FbxPropertyTest, CreateFindsWhatIsThere) {
    bool found = false;
    // An existing property is found by name alone: the string type asked for here doesn't matter,
    // and Angle stays a double.
    EXPECT_EQ(FbxProperty::Create(mBeacon, FbxStringDT, "Angle", "", true, &found), mBeacon->Angle);
    EXPECT_TRUE(found);
    // With the check for existing properties off, a second property with the same name is made.
    const FbxProperty second = FbxProperty::Create(mBeacon, FbxStringDT, "Angle", "Twin", false, &found);
    EXPECT_FALSE(found);
    EXPECT_NE(second, mBeacon->Angle);
    EXPECT_EQ(second.GetLabel(), "Twin");
    EXPECT_EQ(mBeacon->Angle.GetLabel(), "Angle");
    // Without a label of its own a property shows its name instead; passing false turns that off
    // and gives the empty label.
    EXPECT_EQ(mBeacon->Angle.GetLabel(false), "");
    EXPECT_FALSE(FbxProperty::Create(static_cast<FbxObject*>(nullptr), FbxIntDT, "X").IsValid());
    EXPECT_EQ(mBeacon->RootProperty.GetName(), "beacon");
    EXPECT_EQ(mBeacon->RootProperty.GetHierarchicalName(), "beacon");
}

TEST_F(FbxPropertyTest, CreateFromTakesTheDescription) {
    FbxProperty source = FbxProperty::Create(mBeacon, FbxIntDT, "Count", "How many");
    source.SetLimits(1.0, 5.0);
    source.ModifyFlag(FbxPropertyFlags::eUserDefined | FbxPropertyFlags::eLockedAll, true);
    source.Set(3);
    const FbxProperty copy = FbxProperty::CreateFrom(mOther, source);
    EXPECT_EQ(copy.GetLabel(), "How many");
    EXPECT_EQ(copy.GetMaxLimit(), 5.0);
    // Of the two flags only eUserDefined is carried over; the locks stay with the source.
    EXPECT_EQ(copy.GetFlags(), FbxPropertyFlags::eUserDefined);
    // The description is copied but not the value, so the 3 of the source becomes the default of
    // 0.
    EXPECT_EQ(copy.Get<int>(), 0);
    // What is there already keeps its own description.
    FbxProperty::Create(mOther, FbxIntDT, "Count").SetLabel("How few");
    EXPECT_EQ(FbxProperty::CreateFrom(mOther, source), copy);
    EXPECT_EQ(copy.GetLabel(), "How few");
    // The parent may be a property instead of an object, and the items of an enumeration belong to
    // the description.
    const FbxProperty shape = FbxProperty::CreateFrom(copy, mBeacon->Shape);
    EXPECT_STREQ(shape.GetEnumValue(1), "Square");
}

TEST_F(FbxPropertyTest, LimitsAreForNumbers) {
    EXPECT_FALSE(mBeacon->Text.SetMinLimit(1.0));
    // An enumeration counts as a number and a text doesn't. Position was never given limits, so
    // its range is infinite at both ends.
    EXPECT_TRUE(mBeacon->Shape.SetMinLimit(1.0));
    EXPECT_EQ(mBeacon->Shape.GetMinLimit(), 1.0);
    EXPECT_EQ(mBeacon->Position.GetMinLimit(), -INFINITY);
    EXPECT_EQ(mBeacon->Position.GetMaxLimit(), INFINITY);
}

TEST_F(FbxPropertyTest, TheOwnerIsAskedAndTold) {
    mBeacon->mLog.clear();
    mBeacon->Angle = 10.0;
    mBeacon->Angle.Get();
    // Setting gives p0, which can refuse, and p1; reading gives p2.
    EXPECT_EQ(mBeacon->mLog, "p0Angle p1Angle p2Angle ");
    mBeacon->mRefused = "p0";
    EXPECT_FALSE(mBeacon->Angle.Set(20.0));
    mBeacon->mRefused = "p2";
    double untouched = 1.0;
    // The qualified call goes past the typed Get to the one that reports failure. A refused read
    // must leave the caller's variable as it was.
    EXPECT_FALSE(mBeacon->Angle.FbxProperty::Get(&untouched, eFbxDouble));
    EXPECT_EQ(untouched, 1.0);
    mBeacon->mRefused.clear();
    // Still 10, because the 20 was refused before it was stored.
    EXPECT_EQ(mBeacon->Angle.Get(), 10.0);
}

TEST_F(FbxPropertyTest, ValuesCompareAndCopyByType) {
    mBeacon->Position = FbxDouble3(1, 2, 4);
    EXPECT_FALSE(mBeacon->Position.CompareValue(mOther->Position));
    EXPECT_TRUE(mOther->Position.CopyValue(mBeacon->Position));
    EXPECT_TRUE(mBeacon->Position.CompareValue(mOther->Position));
    // A reference keeps its object as a connection, so there is no value to compare or copy.
    EXPECT_FALSE(mBeacon->Target.CompareValue(mOther->Target));
    EXPECT_FALSE(mBeacon->Target.CopyValue(mOther->Target));
    FbxProperty single = FbxProperty::Create(mBeacon, FbxFloatDT, "Single");
    single.Set(3.0f);
    // Copying needs the same type on both sides. It doesn't convert as Set does, so the 45 stays.
    EXPECT_FALSE(mBeacon->Angle.CopyValue(single));
    EXPECT_EQ(mBeacon->Angle.Get(), 45.0);
}

TEST_F(FbxPropertyTest, DestroyingTakesConnectionsAndLeavesTheClassAlone) {
    FbxProperty group = FbxProperty::Create(mBeacon, FbxCompoundDT, "Own");
    const FbxProperty child = FbxProperty::Create(group, FbxIntDT, "Child");
    FbxProperty::Create(child, FbxIntDT, "Grandchild");
    ASSERT_TRUE(group.ConnectSrcObject(mOther));
    group.DestroyRecursively();
    // The connection went to the group that was destroyed, so the object at its other end must
    // lose it too.
    EXPECT_EQ(mOther->RootProperty.GetDstCount(), 0);
    EXPECT_FALSE(mBeacon->RootProperty.Find("Own").IsValid());
    // What remains are the seven declared properties; group, child and grandchild are gone.
    EXPECT_EQ(mBeacon->GetFlatPropertyCount(), 7);

    ASSERT_TRUE(mBeacon->Group.ConnectSrcObject(mOther));
    const FbxProperty added = FbxProperty::Create(mBeacon->Group, FbxIntDT, "Added");
    // Group is declared by the class, so it survives with its connection and with Inner. Only the
    // property added to it at run time is destroyed.
    mBeacon->Group.DestroyRecursively();
    EXPECT_EQ(mBeacon->Group.GetSrcCount(), 1);
    EXPECT_EQ(mBeacon->Inner.Get(), 7);
    // A handle to a destroyed property can still be asked for its name and gives an empty one.
    EXPECT_EQ(added.GetNameAsCStr(), std::string());
}

TEST_F(FbxPropertyTest, BothOwnersHearOfConnections) {
    mBeacon->mLog.clear();
    mOther->mLog.clear();
    EXPECT_TRUE(mBeacon->RootProperty.ConnectSrcObject(mOther));
    // One connection sends each owner the types 0, 1 and 2. The second digit is 0 because the call
    // was made from the destination; the disconnection below is made from the source, so its types
    // 3 to 5 end in 1.
    EXPECT_EQ(mBeacon->mLog, "c00 c10 c20 ");
    EXPECT_EQ(mOther->mLog, mBeacon->mLog);
    EXPECT_TRUE(mOther->RootProperty.DisconnectDstObject(mBeacon));
    EXPECT_EQ(mOther->mLog, "c00 c10 c20 c31 c41 c51 ");
    for (Beacon* refusing : {mBeacon, mOther}) {
        // "c01" is the first event of a connection made from the source's end, as in the call
        // below. Either owner can stop it, and then no half of a connection may remain.
        refusing->mRefused = "c01";
        EXPECT_FALSE(mOther->RootProperty.ConnectDstObject(mBeacon));
        EXPECT_EQ(mBeacon->RootProperty.GetSrcCount(), 0);
        refusing->mRefused.clear();
    }
    EXPECT_FALSE(mBeacon->RootProperty.ConnectSrcObject(nullptr));
    // An object can't be a source of itself.
    EXPECT_FALSE(mBeacon->RootProperty.ConnectSrcObject(mBeacon));
}

TEST_F(FbxPropertyTest, ConnectionsAreFoundByKindAndName) {
    FbxObject* plain = FbxObject::Create(mManager, "plain");
    FbxProperty& root = mBeacon->RootProperty;
    ASSERT_TRUE(root.ConnectSrcObject(plain));
    // The property is connected between the two objects on purpose, so an index among all sources
    // differs from one among objects: mOther is the third source but has object index 1.
    ASSERT_TRUE(root.ConnectSrcProperty(mOther->Angle));
    ASSERT_TRUE(root.ConnectSrcObject(mOther));
    EXPECT_EQ(root.GetSrcCount(), 3);
    EXPECT_EQ(root.GetSrcObjectCount(), 2);
    EXPECT_EQ(root.GetSrcObject(1), mOther);
    EXPECT_EQ(root.GetSrcObject(2), nullptr);
    EXPECT_EQ(root.GetSrcObject<Beacon>(), mOther);
    // The strict criterion leaves out derived classes, so only the plain object counts.
    EXPECT_EQ(root.GetSrcObjectCount(FbxCriteria::ObjectTypeStrict(FbxObject::ClassId)), 1);
    EXPECT_EQ(root.GetSrcPropertyCount(), 1);
    EXPECT_EQ(root.GetSrcProperty(), mOther->Angle);
    EXPECT_EQ(root.FindSrcObject("other"), mOther);
    // The search starts at index 1, past the only object with that name.
    EXPECT_EQ(root.FindSrcObject("plain", 1), nullptr);
    EXPECT_EQ(root.FindSrcProperty("Angle"), mOther->Angle);
    // The connection was made to the root property, which stands for its object, so the object is
    // what the other end sees.
    EXPECT_EQ(mOther->Angle.GetDstObject(), mBeacon);
    EXPECT_TRUE(root.DisconnectAllSrcObject());
    // Only the connection to the property is left once those to objects are removed.
    EXPECT_EQ(root.GetSrcCount(), 1);
    EXPECT_TRUE(root.DisconnectAllSrc());
    EXPECT_EQ(mOther->Angle.GetDstCount(), 0);
}

TEST_F(FbxPropertyTest, AReferenceHoldsOneObject) {
    FbxObject* plain = FbxObject::Create(mManager, "plain");
    mBeacon->Target = plain;
    // A second assignment replaces the first connection instead of adding to it, hence the source
    // count of 1.
    mBeacon->Target = mOther;
    EXPECT_EQ(mBeacon->Target.Get(), mOther);
    EXPECT_EQ(mBeacon->Target.GetSrcCount(), 1);
    mOther->Destroy();
    // Destroying the object removes the connection, so the reference becomes null rather than
    // dangling.
    EXPECT_EQ(mBeacon->Target.Get(), nullptr);
    mBeacon->Target = plain;
    mBeacon->Target = nullptr;
    EXPECT_EQ(plain->RootProperty.GetDstCount(), 0);
}

// Below a parent that is gone they would be lost on the way through a file.
TEST_F(FbxPropertyTest, DestroyingTakesTheChildrenAlong) {
    FbxObject* object = FbxObject::Create(mManager, "object");
    const int before = object->GetFlatPropertyCount();
    // As many as need an index.
    std::vector<FbxProperty> groups;
    for (int i = 0; i < 20; ++i) {
        FbxProperty group = FbxProperty::Create(object, FbxCompoundDT, ("group" + std::to_string(i)).c_str());
        FbxProperty child = FbxProperty::Create(group, FbxCompoundDT, "child");
        FbxProperty::Create(child, FbxDoubleDT, "grandchild");
        groups.push_back(group);
    }
    groups[3].Destroy();
    // Each group counts three properties, itself and two below it: of 20 groups 19 are left, which
    // makes 57 above the starting count.
    EXPECT_EQ(object->GetFlatPropertyCount(), before + 19 * 3);
    // The neighbour of the destroyed group must still be found by its path, so removing one entry
    // mustn't upset the lookup of the others.
    EXPECT_TRUE(object->RootProperty.FindHierarchical("group4|child|grandchild").IsValid());
    // The list still has the group destroyed above, so this also destroys one a second time, which
    // must do nothing.
    for (FbxProperty& group : groups)
        group.Destroy();
    EXPECT_EQ(object->GetFlatPropertyCount(), before);
}

}  // namespace
}  // namespace fbxsdk
