/*
 * Exercises property pages through handles, where a handle pairs a page with a property id. A
 * class page holds the defaults, pages created from it start out inheriting them, and the tests
 * change one page and look at the effect in another. Values and flags can be overridden for each
 * page, labels, enum lists and limits are shared between instances, and connections stay with the
 * page they were made on. Lookup, walking order, destruction and empty handles are covered too.
 */
#include "fbxsdk/objects/fbxpropertypage.h"

#include <gtest/gtest.h>

#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertyhandle.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

// Pages as the object layer makes them: the defaults of a class and two objects that inherit them.
class FbxPropertyPageTest : public ManagerTest {
protected:
    // The default of 10 is written after both instances exist, so an instance can only show it by
    // looking it up in the class page, not from a copy made at creation.
    void SetUp() override {
        ManagerTest::SetUp();
        mClass = FbxPropertyHandle::Create("Class", eFbxUndefined);
        mSize = mClass.Add("Size", FbxDoubleDT);
        mMode = mClass.Add("Mode", FbxEnumDT);
        mFirst = FbxPropertyHandle::Create(mClass);
        mSecond = FbxPropertyHandle::Create(mClass);
        SetDouble(mSize, 10.0, false);
    }
    void TearDown() override {
        // Instances go before their class. The loop takes pointers so that Destroy acts on the
        // members themselves, and since some tests have already destroyed one of these roots, a
        // second Destroy on the same handle has to be harmless.
        for (FbxPropertyHandle* root : {&mFirst, &mSecond, &mClass})
            root->Destroy();
        ManagerTest::TearDown();
    }

    // With check on, writing the value already in effect returns false and makes no override.
    static bool SetDouble(const FbxPropertyHandle& property, double value, bool check = true) {
        return property.Set(&value, eFbxDouble, check);
    }
    // Ignores the result of Get and relies on the preset -1 staying in place when nothing could be
    // read. Tests use -1 as the sign of a property that is gone, so it must not serve as a real
    // value.
    static double GetDouble(const FbxPropertyHandle& property) {
        double value = -1.0;
        property.Get(&value, eFbxDouble);
        return value;
    }
    // The same property seen through another page.
    static FbxPropertyHandle In(const FbxPropertyHandle& root, const FbxPropertyHandle& property) {
        // Works because an inherited property keeps its id in each instance, so only the page has
        // to be exchanged.
        return {root.GetPage(), property.GetId()};
    }

    // mClass, mFirst and mSecond are roots. mSize and mMode lie in the class page, so writing
    // through them changes the default and not a single object.
    FbxPropertyHandle mClass, mSize, mMode, mFirst, mSecond;
};

TEST_F(FbxPropertyPageTest, ValuesAreInheritedUntilTheyDiffer) {
    const FbxPropertyHandle size = In(mFirst, mSize);
    EXPECT_EQ(GetDouble(size), 10.0);
    EXPECT_FALSE(SetDouble(size, 10.0));
    EXPECT_EQ(size.GetValueInheritType(), FbxPropertyFlags::eInherit);
    EXPECT_TRUE(SetDouble(size, 12.0));
    EXPECT_EQ(size.GetValueInheritType(), FbxPropertyFlags::eOverride);
    EXPECT_EQ(GetDouble(In(mSecond, mSize)), 10.0);
    double classDefault = 0.0;
    // The class default stays readable as 10 while this object's own 12 is in effect.
    EXPECT_TRUE(size.GetDefaultValue(&classDefault, eFbxDouble));
    EXPECT_EQ(classDefault, 10.0);
    // Writing the default returns to inheriting: a later change of the default shows.
    EXPECT_TRUE(SetDouble(size, 10.0));
    // Had the write above stored 10 as an override, the object would still read 10 after this
    // change instead of 20.
    SetDouble(mSize, 20.0, false);
    EXPECT_EQ(GetDouble(size), 20.0);
}

TEST_F(FbxPropertyPageTest, AFailedConversionOverridesNothing) {
    const FbxPropertyHandle size = In(mFirst, mSize);
    // Both writes below name a source type that the property can't take, once with the check off
    // and once with it on. The refusal has to come before an override is created, or the object
    // would stop following its class.
    FbxDouble4x4 matrix;
    EXPECT_FALSE(mMode.Set(&matrix, eFbxBlob, false));
    EXPECT_FALSE(size.Set(&matrix, eFbxReference, true));
    EXPECT_EQ(size.GetValueInheritType(), FbxPropertyFlags::eInherit);
    EXPECT_EQ(GetDouble(size), 10.0);
}

TEST_F(FbxPropertyPageTest, ValueInheritanceCanBeSet) {
    const FbxPropertyHandle size = In(mFirst, mSize);
    // Switching to override without writing a value captures the inherited 10, which is why the
    // later default of 20 doesn't show until inheriting is switched back on.
    EXPECT_TRUE(size.SetValueInheritType(FbxPropertyFlags::eOverride));
    SetDouble(mSize, 20.0, false);
    EXPECT_EQ(GetDouble(size), 10.0);
    // Deleted is refused as a state to set, and the override stays as it was.
    EXPECT_FALSE(size.SetValueInheritType(FbxPropertyFlags::eDeleted));
    EXPECT_TRUE(size.SetValueInheritType(FbxPropertyFlags::eInherit));
    EXPECT_EQ(GetDouble(size), 20.0);
}

TEST_F(FbxPropertyPageTest, FlagsAreInheritedBitByBit) {
    mSize.ModifyFlags(FbxPropertyFlags::eAnimatable, true);
    const FbxPropertyHandle size = In(mFirst, mSize);
    EXPECT_EQ(size.GetFlags(), FbxPropertyFlags::eAnimatable);
    // Only the Hidden bit becomes the object's own. Animatable is still looked up in the class, so
    // the flags read as a mix of both pages.
    EXPECT_TRUE(size.ModifyFlags(FbxPropertyFlags::eHidden, true));
    EXPECT_EQ(size.GetFlags(), FbxPropertyFlags::eAnimatable | FbxPropertyFlags::eHidden);
    EXPECT_EQ(size.GetFlagsInheritType(FbxPropertyFlags::eHidden), FbxPropertyFlags::eOverride);
    EXPECT_EQ(size.GetFlagsInheritType(FbxPropertyFlags::eAnimatable), FbxPropertyFlags::eInherit);
    // Bits that nobody overrides follow the default.
    mSize.ModifyFlags(FbxPropertyFlags::eAnimatable, false);
    EXPECT_EQ(size.GetFlags(), FbxPropertyFlags::eHidden);
    EXPECT_TRUE(size.ModifyFlags(FbxPropertyFlags::eHidden, false));
    EXPECT_EQ(size.GetFlagsInheritType(FbxPropertyFlags::eHidden), FbxPropertyFlags::eInherit);
    // Hidden is now clear in both pages, so the plain query reports inherit. With true as second
    // argument, the query still reports the bit that the object keeps for itself.
    EXPECT_EQ(size.GetFlagsInheritType(FbxPropertyFlags::eHidden, true), FbxPropertyFlags::eOverride);
    // Clearing what the default has set is an override of its own.
    mSize.ModifyFlags(FbxPropertyFlags::eHidden, true);
    EXPECT_TRUE(size.ModifyFlags(FbxPropertyFlags::eHidden, false));
    EXPECT_EQ(size.GetFlags(), 0);
    // Giving up the override uncovers the class's Hidden. Animatable was cleared in the class
    // earlier, so Hidden is the only flag left.
    EXPECT_TRUE(size.SetFlagsInheritType(FbxPropertyFlags::eHidden, FbxPropertyFlags::eInherit));
    EXPECT_EQ(size.GetFlags(), FbxPropertyFlags::eHidden);
}

TEST_F(FbxPropertyPageTest, DescriptionsAreShared) {
    const FbxPropertyHandle first = In(mFirst, mMode), second = In(mSecond, mMode);
    EXPECT_STREQ(second.GetLabel(), "");
    first.SetLabel("How");
    EXPECT_STREQ(second.GetLabel(), "How");
    EXPECT_EQ(first.AddEnumValue("A"), 0);
    // The list is shared, so the "A" added through the first object counts as a duplicate here and
    // yields -1, while "B" gets the next index, 1.
    EXPECT_EQ(second.AddEnumValue("A"), -1);
    EXPECT_EQ(second.AddEnumValue("B"), 1);
    EXPECT_EQ(first.GetEnumCount(), 2);
    EXPECT_STREQ(first.GetEnumValue(1), "B");
    EXPECT_EQ(first.GetEnumValue(2), nullptr);
    // A property that isn't an enumeration takes no entries and answers -1 as well.
    EXPECT_EQ(In(mFirst, mSize).AddEnumValue("A"), -1);
    const FbxPropertyHandle list = mFirst.Add("List", FbxStringListDT);
    list.AddEnumValue("A");
    // A string list, unlike an enum, accepts the same text twice, hence index 1.
    EXPECT_EQ(list.AddEnumValue("A"), 1);
    // A part of the text that it replaces.
    EXPECT_TRUE(list.SetEnumValue(0, list.GetEnumValue(0) + 1));
    EXPECT_STREQ(list.GetEnumValue(0), "");
    EXPECT_TRUE(list.RemoveEnumValue(0));
    // A text that went may come back.
    EXPECT_TRUE(first.SetEnumValue(0, "C"));
    EXPECT_FALSE(first.SetEnumValue(0, "B"));
    EXPECT_TRUE(first.InsertEnumValue(0, "A"));
    EXPECT_TRUE(first.RemoveEnumValue(2));
    EXPECT_EQ(first.AddEnumValue("C"), -1);
    EXPECT_EQ(first.AddEnumValue("B"), 2);

    const int maximum = 5;
    // The limit is given as an int, converted for the double property, and seen as 5.0 through the
    // other object.
    EXPECT_TRUE(In(mFirst, mSize).SetMax(&maximum, eFbxInt));
    double read = 0.0;
    EXPECT_TRUE(In(mSecond, mSize).GetMax(&read, eFbxDouble));
    EXPECT_EQ(read, 5.0);
    // A limit that can't be converted must not leave a minimum behind.
    EXPECT_FALSE(In(mFirst, mSize).SetMin(&maximum, eFbxReference));
    EXPECT_FALSE(In(mFirst, mSize).HasMin());
}

TEST_F(FbxPropertyPageTest, IdsAreUniqueAcrossInstances) {
    // Sibling pages draw ids from common numbering, so equal names added separately never end up
    // under one id. A page without a class, like the one below, starts its own numbering at 1.
    const FbxPropertyHandle a = mFirst.Add("Own", FbxIntDT), b = mSecond.Add("Own", FbxIntDT);
    EXPECT_NE(a.GetId(), b.GetId());
    EXPECT_EQ(mFirst.Find("Own", true), a);
    EXPECT_FALSE(mClass.Find("Own", true).Valid());
    const FbxPropertyHandle alone = FbxPropertyHandle::Create();
    EXPECT_EQ(alone.Add("X", FbxIntDT).GetId(), 1);
    FbxPropertyHandle(alone).Destroy();
}

TEST_F(FbxPropertyPageTest, TheTreeIsWalkedInOrderOfCreation) {
    const FbxPropertyHandle group = mFirst.Add("Group", FbxCompoundDT);
    const FbxPropertyHandle inner = group.Add("Inner", FbxCompoundDT);
    const FbxPropertyHandle last = mFirst.Add("Last", FbxIntDT);
    // Leaf is created after Last although it lies deeper. A depth-first walk would give "Leaf
    // Last", so the expected "Last Leaf" pins the order to creation.
    const FbxPropertyHandle leaf = inner.Add("Leaf", FbxIntDT);

    std::string names;
    // Child and sibling steps visit direct children only, and those inherited from the class come
    // before the object's own.
    for (FbxPropertyHandle p = mFirst.GetChild(); p.Valid(); p = p.GetSibling())
        names += p.GetName() + std::string(" ");
    EXPECT_EQ(names, "Size Mode Group Last ");
    names.clear();
    // The next descendant is asked of the root where the walk began, because that root decides
    // where it ends. The walk under group below skips Last and stops after Leaf.
    for (FbxPropertyHandle p = mFirst.GetFirstDescendent(); p.Valid(); p = mFirst.GetNextDescendent(p))
        names += p.GetName() + std::string(" ");
    EXPECT_EQ(names, "Size Mode Group Inner Last Leaf ");
    EXPECT_EQ(group.GetFirstDescendent(), inner);
    EXPECT_EQ(group.GetNextDescendent(inner), leaf);
    EXPECT_FALSE(group.GetNextDescendent(leaf).Valid());
    EXPECT_FALSE(leaf.GetChild().Valid());
    EXPECT_FALSE(mFirst.GetSibling().Valid());
    EXPECT_TRUE(leaf.IsDescendentOf(group));
    EXPECT_TRUE(leaf.IsDescendentOf(mFirst));
    EXPECT_FALSE(last.IsDescendentOf(group));
    EXPECT_FALSE(leaf.IsDescendentOf(mSecond));
    EXPECT_TRUE(inner.IsChildOf(group));
    EXPECT_EQ(mFirst.Find("Group|Inner|Leaf", "|", true), leaf);
    EXPECT_EQ(mFirst.Find("group|INNER|leaf", "|", false), leaf);
    EXPECT_FALSE(mFirst.Find("Group|inner|Leaf", "|", true).Valid());
    // Each part of the path must be a direct child of the part before it, so leaving out Inner
    // finds nothing.
    EXPECT_FALSE(mFirst.Find("Group|Leaf", "|", true).Valid());
    // With a type given, the name alone isn't enough and the type has to match too.
    EXPECT_FALSE(mFirst.Find("Group|Inner|Leaf", "|", FbxDoubleDT, true).Valid());
    EXPECT_EQ(mFirst.Find("Group|Inner|Leaf", "|", FbxIntDT, true), leaf);
}

TEST_F(FbxPropertyPageTest, ABatchLooksForTheExactCase) {
    EXPECT_EQ(mFirst.Find("size", false).GetId(), mSize.GetId());
    mFirst.BeginCreateOrFindProperty();
    // Begin doesn't nest: after two calls a single End brings back the search that ignores case.
    mFirst.BeginCreateOrFindProperty();
    EXPECT_FALSE(mFirst.Find("size", false).Valid());
    EXPECT_TRUE(mFirst.Find("Size", false).Valid());
    mFirst.EndCreateOrFindProperty();
    EXPECT_TRUE(mFirst.Find("size", false).Valid());
}

TEST_F(FbxPropertyPageTest, LargePagesAreSearchedAlike) {
    const FbxPropertyHandle group = mFirst.Add("Group", FbxCompoundDT);
    std::vector<FbxPropertyHandle> properties;
    // The last ten names repeat P0 to P9, so "P5" belongs to both index 5 and index 95. A search
    // must give the older one, and the younger one once the older is destroyed.
    for (int i = 0; i < 100; ++i)
        properties.push_back(group.Add(("P" + std::to_string(i % 90)).c_str(), FbxIntDT));
    EXPECT_EQ(group.Find("P5", true), properties[5]);
    EXPECT_EQ(group.Find("p5", false), properties[5]);
    // All of them lie under group, and a search by name looks at direct children only.
    EXPECT_FALSE(mFirst.Find("P5", true).Valid());
    EXPECT_TRUE(properties[5].Destroy());
    EXPECT_EQ(group.Find("P5", true), properties[95]);
    EXPECT_TRUE(properties[95].Destroy());
    EXPECT_FALSE(group.Find("P5", true).Valid());
    // The name can be used again with another type, and a search for the former type must not
    // bring up the destroyed properties.
    const FbxPropertyHandle again = group.Add("P5", FbxDoubleDT);
    EXPECT_EQ(group.Find("P5", true), again);
    EXPECT_FALSE(group.Find("P5", FbxIntDT, true).Valid());
}

TEST_F(FbxPropertyPageTest, WhatTheClassHoldsCanNotBeDestroyedThroughAnObject) {
    FbxPropertyHandle size = In(mFirst, mSize);
    SetDouble(size, 3.0);
    // The refused call must not drop the object's own 3 either.
    EXPECT_FALSE(size.Destroy());
    EXPECT_EQ(GetDouble(size), 3.0);
    EXPECT_EQ(GetDouble(In(mSecond, mSize)), 10.0);
    // Through the class it can, and nothing of it is left in the objects.
    EXPECT_TRUE(mSize.Destroy());
    EXPECT_FALSE(mFirst.Find("Size", true).Valid());
    // The old handle still names the page and id, but the override of 3 went with the class
    // property, so nothing is read.
    EXPECT_EQ(GetDouble(size), -1.0);
}

TEST_F(FbxPropertyPageTest, ADestroyedPropertyLeavesNothingInClonesOfClones) {
    FbxPropertyHandle own = mFirst.Add("Own", FbxDoubleDT);
    FbxPropertyHandle clone = FbxPropertyHandle::Create(mFirst);
    FbxPropertyHandle second = FbxPropertyHandle::Create(clone);
    // The override sits two levels below the page that owns the property. Destroying it must reach
    // through clone, which has no value of its own, into second.
    EXPECT_TRUE(SetDouble(In(second, own), 3.0));
    EXPECT_TRUE(own.Destroy());
    EXPECT_EQ(GetDouble(In(second, own)), -1.0);
    // Descendants go first, since TearDown destroys mFirst, on which both are based.
    second.Destroy();
    clone.Destroy();
}

TEST_F(FbxPropertyPageTest, TheFirstObjectsPropertiesBecomeTheDefaults) {
    FbxPropertyHandle defaults = FbxPropertyHandle::Create("Class", eFbxUndefined);
    FbxPropertyHandle object = FbxPropertyHandle::Create(defaults);
    const FbxPropertyHandle size = object.Add("Size", FbxDoubleDT);
    SetDouble(size, 4.0, false);
    size.ModifyFlags(FbxPropertyFlags::eAnimatable, true);
    // Pushing works on a whole page through its root and is refused on a single property.
    EXPECT_FALSE(size.PushPropertiesToParentInstance());
    EXPECT_TRUE(object.PushPropertiesToParentInstance());
    EXPECT_EQ(GetDouble(defaults.Find("Size", true)), 4.0);
    // After the push the class owns the value and the flag, and the object's handle stays usable
    // because the id hasn't changed. It now reads both by inheriting.
    EXPECT_EQ(GetDouble(size), 4.0);
    EXPECT_EQ(size.GetValueInheritType(), FbxPropertyFlags::eInherit);
    EXPECT_EQ(size.GetFlags(), FbxPropertyFlags::eAnimatable);
    object.Destroy();
    defaults.Destroy();
}

TEST_F(FbxPropertyPageTest, InstancesOutliveTheirPage) {
    const FbxPropertyHandle size = In(mFirst, mSize);
    // The flag and the label are set on the class alone, so the surviving object can only have
    // them if they are handed over when the class page goes.
    mSize.ModifyFlags(FbxPropertyFlags::eAnimatable, true);
    mSize.SetLabel("Big");
    int owner = 0;
    mClass.SetPageDataPtr(&owner);
    EXPECT_EQ(mFirst.GetReferenceTo(), &owner);
    EXPECT_EQ(mClass.GetReferencedByCount(), 2);
    mSecond.Destroy();
    EXPECT_EQ(mClass.GetReferencedByCount(), 1);
    mClass.Destroy();
    EXPECT_FALSE(mFirst.IsAReferenceTo());
    EXPECT_EQ(GetDouble(size), 10.0);
    EXPECT_STREQ(size.GetName(), "Size");
    EXPECT_STREQ(size.GetLabel(), "Big");
    EXPECT_EQ(size.GetFlags(), FbxPropertyFlags::eAnimatable);
    EXPECT_EQ(size.GetTypeInfo(), FbxDoubleDT);
}

TEST_F(FbxPropertyPageTest, DataTypesBringTheirChildren) {
    FbxDataType type = FbxDataType::Create("Group", eFbxUndefined);
    const FbxPropertyHandle text = type.Add("Text", FbxStringDT);
    const FbxString value = "abc";
    text.Set(&value, eFbxString, false);
    const FbxPropertyHandle property = mFirst.Add("Mine", type);
    FbxString read;
    EXPECT_TRUE(property.Find("Text", true).Get(&read, eFbxString));
    EXPECT_STREQ(read, "abc");
    const FbxString changed = "changed";
    // The child got its own copy of the type's value, so changing it must leave "abc" in the type
    // for later properties.
    property.Find("Text", true).Set(&changed, eFbxString, false);
    text.Get(&read, eFbxString);
    EXPECT_STREQ(read, "abc");
    EXPECT_EQ(property.Find("Text", true).GetTypeInfo(), FbxStringDT);
    // A type may contain itself once.
    type.Add("Self", type);
    const FbxPropertyHandle again = mFirst.Add("Again", type);
    EXPECT_TRUE(again.Find("Self", true).Valid());
    // mFirst holds properties made from the type, so it is destroyed before the type.
    mFirst.Destroy();
    type.Destroy();
}

TEST_F(FbxPropertyPageTest, ConnectionsAreNotInherited) {
    const FbxPropertyHandle size = In(mFirst, mSize), mode = In(mSecond, mMode);
    // The connection is made on the class page, and the object's count of 0 shows that it isn't
    // passed on.
    EXPECT_TRUE(mSize.ConnectSrc(mode, FbxConnection::eDefault));
    EXPECT_EQ(size.GetSrcCount(), 0);
    // A property can't be its own source.
    EXPECT_FALSE(size.ConnectSrc(size, FbxConnection::eDefault));
    EXPECT_TRUE(size.ConnectSrc(mode, FbxConnection::eDefault));
    EXPECT_EQ(size.GetSrc(nullptr, 0), mode);
    // The two destinations are the class's Size and the object's Size. Wiping the object's
    // connections below must also remove its end here, leaving 1.
    EXPECT_EQ(mode.GetDstCount(), 2);
    std::vector<FbxPropertyHandle> connected;
    mFirst.GetConnected(connected);
    EXPECT_EQ(connected, std::vector<FbxPropertyHandle>{size});
    size.WipeAllConnections();
    EXPECT_EQ(mode.GetDstCount(), 1);
}

TEST(FbxPropertyHandleTest, AHandleOfNothingAnswersNeutrally) {
    FbxPropertyHandle none;
    EXPECT_FALSE(none.Valid());
    EXPECT_FALSE(none.Destroy());
    EXPECT_FALSE(none.Add("X", none).Valid());
    EXPECT_FALSE(none.GetChild().Valid() || none.GetSibling().Valid() || none.GetFirstDescendent().Valid());
    EXPECT_STREQ(none.GetName(), "");
    // The sum puts four neutral answers into one check: each count and the flags must be 0.
    EXPECT_EQ(none.GetFlags() + none.GetEnumCount() + none.GetSrcCount() + none.GetReferencedByCount(), 0);
    EXPECT_EQ(none.GetEnumValue(0), nullptr);
    double value = 1.0;
    EXPECT_FALSE(none.Get(&value, eFbxDouble) || none.Set(&value, eFbxDouble, true) ||
                 none.ConnectSrc(none, {}));
}

}  // namespace
}  // namespace fbxsdk
