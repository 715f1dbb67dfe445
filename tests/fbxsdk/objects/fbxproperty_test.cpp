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
class Lamp : public FbxObject {
    FBX_OBJECT(Lamp, FbxObject);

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

    bool ConnectNotify(const FbxConnectEvent& event) override {
        const std::string told = "c" + std::to_string(event.GetType()) + std::to_string(event.GetDirection());
        mLog += told + " ";
        return told != mRefused;
    }
    bool PropertyNotify(EPropertyNotifyType type, FbxProperty& property) override {
        const std::string told = "p" + std::to_string(type);
        mLog += told + property.GetNameAsCStr() + " ";
        return told != mRefused;
    }

protected:
    void ConstructProperties(bool forceSet) override {
        FbxObject::ConstructProperties(forceSet);
        static constexpr FbxPropertyRow kRows[] = {
            {FbxMember<&Lamp::Position>, "Position", &FbxDouble3DT, {1, 2, 3}, FbxPropertyFlags::eAnimatable},
            {FbxMember<&Lamp::Shape>, "Shape", &FbxEnumDT, eSquare, 0, {"Round", "Square"}},
            {FbxMember<&Lamp::Angle>, "Angle", &FbxDoubleDT, 45.0, 0, {}, {0.0, 90.0}},
            {FbxMember<&Lamp::Text>, "Text", &FbxStringDT, "none"},
            {FbxMember<&Lamp::Target>, "Target", &FbxReferenceObjectDT},
            {FbxMember<&Lamp::Group>, "Group", &FbxCompoundDT},
            {FbxMember<&Lamp::Inner>, "Inner", &FbxIntDT, 7, 0, {}, {}, "Group"},
        };
        FbxDeclareProperties(*this, forceSet, kRows);
    }
};

class FbxPropertyTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        Lamp::ClassId = mManager->Internal_RegisterFbxClass("Lamp", FbxObject::ClassId, &Lamp::Allocate);
        mLamp = Lamp::Create(mManager, "lamp");
        mOther = Lamp::Create(mManager, "other");
        ASSERT_TRUE(mLamp && mOther);
    }

    Lamp* mLamp = nullptr;
    Lamp* mOther = nullptr;
};

TEST_F(FbxPropertyTest, DeclaredPropertiesAreTheClassesDefaults) {
    // The first object declared them, the second was bound to them.
    for (Lamp* lamp : {mLamp, mOther}) {
        EXPECT_EQ(lamp->Position.Get(), FbxDouble3(1, 2, 3));
        EXPECT_EQ(lamp->Position.GetFlags(), FbxPropertyFlags::eAnimatable | FbxPropertyFlags::eStatic);
        EXPECT_EQ(lamp->Shape.Get(), Lamp::eSquare);
        EXPECT_EQ(lamp->Shape.GetEnumCount(), 2);
        EXPECT_EQ(lamp->Angle.GetMaxLimit(), 90.0);
        EXPECT_EQ(lamp->Text.Get(), "none");
        EXPECT_EQ(lamp->Target.Get(), nullptr);
        EXPECT_EQ(lamp->Inner.Get(), 7);
        EXPECT_EQ(lamp->Inner.GetHierarchicalName(), "Group|Inner");
        EXPECT_EQ(lamp->Inner.GetParent(), lamp->Group);
        EXPECT_EQ(lamp->Inner, lamp->RootProperty.FindHierarchical("Group|Inner"));
        EXPECT_EQ(lamp->Inner.GetFbxObject(), lamp);
        EXPECT_FALSE(lamp->Angle.Modified());
    }
    mLamp->Angle = 10.0;
    EXPECT_TRUE(mLamp->Angle.Modified());
    EXPECT_EQ(mOther->Angle.Get(), 45.0);
    EXPECT_FALSE(FbxProperty::HasDefaultValue(mLamp->Angle));
    EXPECT_TRUE(FbxProperty::HasDefaultValue(mOther->Angle));
}

TEST_F(FbxPropertyTest, TheLastObjectTakesTheDefaultsAlong) {
    mLamp->Destroy();
    mOther->Destroy();
    mLamp = Lamp::Create(mManager, "again");
    EXPECT_EQ(mLamp->Angle.Get(), 45.0);
    EXPECT_EQ(mLamp->Shape.GetEnumCount(), 2);
}

TEST_F(FbxPropertyTest, AReferenceCloneReadsTheOriginal) {
    mLamp->Angle = 10.0;
    auto* clone =
        static_cast<Lamp*>(mManager->CreateNewObjectFromClassId(Lamp::ClassId, "clone", nullptr, mLamp));
    EXPECT_EQ(clone->Angle.Get(), 10.0);
    EXPECT_EQ(clone->GetReferenceTo(), mLamp);
    clone->Angle = 20.0;
    EXPECT_EQ(mLamp->Angle.Get(), 10.0);
    mLamp->Text = "changed";
    EXPECT_EQ(clone->Text.Get(), "changed");
    mLamp->Destroy();
    EXPECT_EQ(clone->Text.Get(), "changed");
    EXPECT_EQ(clone->Angle.Get(), 20.0);
}

TEST_F(FbxPropertyTest, CreateFindsWhatIsThere) {
    bool found = false;
    EXPECT_EQ(FbxProperty::Create(mLamp, FbxStringDT, "Angle", "", true, &found), mLamp->Angle);
    EXPECT_TRUE(found);
    const FbxProperty second = FbxProperty::Create(mLamp, FbxStringDT, "Angle", "Twin", false, &found);
    EXPECT_FALSE(found);
    EXPECT_NE(second, mLamp->Angle);
    EXPECT_EQ(second.GetLabel(), "Twin");
    EXPECT_EQ(mLamp->Angle.GetLabel(), "Angle");
    EXPECT_EQ(mLamp->Angle.GetLabel(false), "");
    EXPECT_FALSE(FbxProperty::Create(static_cast<FbxObject*>(nullptr), FbxIntDT, "X").IsValid());
    EXPECT_EQ(mLamp->RootProperty.GetName(), "lamp");
    EXPECT_EQ(mLamp->RootProperty.GetHierarchicalName(), "lamp");
}

TEST_F(FbxPropertyTest, CreateFromTakesTheDescription) {
    FbxProperty source = FbxProperty::Create(mLamp, FbxIntDT, "Count", "How many");
    source.SetLimits(1.0, 5.0);
    source.ModifyFlag(FbxPropertyFlags::eUserDefined | FbxPropertyFlags::eLockedAll, true);
    source.Set(3);
    const FbxProperty copy = FbxProperty::CreateFrom(mOther, source);
    EXPECT_EQ(copy.GetLabel(), "How many");
    EXPECT_EQ(copy.GetMaxLimit(), 5.0);
    EXPECT_EQ(copy.GetFlags(), FbxPropertyFlags::eUserDefined);
    EXPECT_EQ(copy.Get<int>(), 0);
    EXPECT_EQ(FbxProperty::CreateFrom(mOther, source), copy);
    const FbxProperty shape = FbxProperty::CreateFrom(copy, mLamp->Shape);
    EXPECT_STREQ(shape.GetEnumValue(1), "Square");
}

TEST_F(FbxPropertyTest, LimitsAreForNumbers) {
    EXPECT_FALSE(mLamp->Text.SetMinLimit(1.0));
    EXPECT_TRUE(mLamp->Shape.SetMinLimit(1.0));
    EXPECT_EQ(mLamp->Shape.GetMinLimit(), 1.0);
    EXPECT_EQ(mLamp->Position.GetMinLimit(), -INFINITY);
    EXPECT_EQ(mLamp->Position.GetMaxLimit(), INFINITY);
}

TEST_F(FbxPropertyTest, TheOwnerIsAskedAndTold) {
    mLamp->mLog.clear();
    mLamp->Angle = 10.0;
    mLamp->Angle.Get();
    EXPECT_EQ(mLamp->mLog, "p0Angle p1Angle p2Angle ");
    mLamp->mRefused = "p0";
    EXPECT_FALSE(mLamp->Angle.Set(20.0));
    mLamp->mRefused = "p2";
    double untouched = 1.0;
    EXPECT_FALSE(mLamp->Angle.FbxProperty::Get(&untouched, eFbxDouble));
    EXPECT_EQ(untouched, 1.0);
    mLamp->mRefused.clear();
    EXPECT_EQ(mLamp->Angle.Get(), 10.0);
}

TEST_F(FbxPropertyTest, ValuesCompareAndCopyByType) {
    mLamp->Position = FbxDouble3(1, 2, 4);
    EXPECT_FALSE(mLamp->Position.CompareValue(mOther->Position));
    EXPECT_TRUE(mOther->Position.CopyValue(mLamp->Position));
    EXPECT_TRUE(mLamp->Position.CompareValue(mOther->Position));
    EXPECT_FALSE(mLamp->Target.CompareValue(mOther->Target));
    EXPECT_FALSE(mLamp->Target.CopyValue(mOther->Target));
    FbxProperty single = FbxProperty::Create(mLamp, FbxFloatDT, "Single");
    single.Set(3.0f);
    EXPECT_FALSE(mLamp->Angle.CopyValue(single));
    EXPECT_EQ(mLamp->Angle.Get(), 45.0);
}

TEST_F(FbxPropertyTest, DestroyingTakesConnectionsAndLeavesTheClassAlone) {
    FbxProperty group = FbxProperty::Create(mLamp, FbxCompoundDT, "Own");
    const FbxProperty child = FbxProperty::Create(group, FbxIntDT, "Child");
    FbxProperty::Create(child, FbxIntDT, "Grandchild");
    ASSERT_TRUE(group.ConnectSrcObject(mOther));
    group.DestroyRecursively();
    EXPECT_EQ(mOther->RootProperty.GetDstCount(), 0);
    EXPECT_FALSE(mLamp->RootProperty.Find("Own").IsValid());
    EXPECT_EQ(mLamp->GetFlatPropertyCount(), 7);

    ASSERT_TRUE(mLamp->Group.ConnectSrcObject(mOther));
    const FbxProperty added = FbxProperty::Create(mLamp->Group, FbxIntDT, "Added");
    mLamp->Group.DestroyRecursively();
    EXPECT_EQ(mLamp->Group.GetSrcCount(), 1);
    EXPECT_EQ(mLamp->Inner.Get(), 7);
    EXPECT_EQ(added.GetNameAsCStr(), std::string());
}

TEST_F(FbxPropertyTest, BothOwnersHearOfConnections) {
    mLamp->mLog.clear();
    mOther->mLog.clear();
    EXPECT_TRUE(mLamp->RootProperty.ConnectSrcObject(mOther));
    EXPECT_EQ(mLamp->mLog, "c00 c10 c20 ");
    EXPECT_EQ(mOther->mLog, mLamp->mLog);
    EXPECT_TRUE(mOther->RootProperty.DisconnectDstObject(mLamp));
    EXPECT_EQ(mOther->mLog, "c00 c10 c20 c31 c41 c51 ");
    for (Lamp* refusing : {mLamp, mOther}) {
        refusing->mRefused = "c01";
        EXPECT_FALSE(mOther->RootProperty.ConnectDstObject(mLamp));
        EXPECT_EQ(mLamp->RootProperty.GetSrcCount(), 0);
        refusing->mRefused.clear();
    }
    EXPECT_FALSE(mLamp->RootProperty.ConnectSrcObject(nullptr));
    EXPECT_FALSE(mLamp->RootProperty.ConnectSrcObject(mLamp));
}

TEST_F(FbxPropertyTest, ConnectionsAreFoundByKindAndName) {
    FbxObject* plain = FbxObject::Create(mManager, "plain");
    FbxProperty& root = mLamp->RootProperty;
    ASSERT_TRUE(root.ConnectSrcObject(plain));
    ASSERT_TRUE(root.ConnectSrcProperty(mOther->Angle));
    ASSERT_TRUE(root.ConnectSrcObject(mOther));
    EXPECT_EQ(root.GetSrcCount(), 3);
    EXPECT_EQ(root.GetSrcObjectCount(), 2);
    EXPECT_EQ(root.GetSrcObject(1), mOther);
    EXPECT_EQ(root.GetSrcObject(2), nullptr);
    EXPECT_EQ(root.GetSrcObject<Lamp>(), mOther);
    EXPECT_EQ(root.GetSrcObjectCount(FbxCriteria::ObjectTypeStrict(FbxObject::ClassId)), 1);
    EXPECT_EQ(root.GetSrcPropertyCount(), 1);
    EXPECT_EQ(root.GetSrcProperty(), mOther->Angle);
    EXPECT_EQ(root.FindSrcObject("other"), mOther);
    EXPECT_EQ(root.FindSrcObject("plain", 1), nullptr);
    EXPECT_EQ(root.FindSrcProperty("Angle"), mOther->Angle);
    EXPECT_EQ(mOther->Angle.GetDstObject(), mLamp);
    EXPECT_TRUE(root.DisconnectAllSrcObject());
    EXPECT_EQ(root.GetSrcCount(), 1);
    EXPECT_TRUE(root.DisconnectAllSrc());
    EXPECT_EQ(mOther->Angle.GetDstCount(), 0);
}

TEST_F(FbxPropertyTest, AReferenceHoldsOneObject) {
    FbxObject* plain = FbxObject::Create(mManager, "plain");
    mLamp->Target = plain;
    mLamp->Target = mOther;
    EXPECT_EQ(mLamp->Target.Get(), mOther);
    EXPECT_EQ(mLamp->Target.GetSrcCount(), 1);
    mOther->Destroy();
    EXPECT_EQ(mLamp->Target.Get(), nullptr);
    mLamp->Target = plain;
    mLamp->Target = nullptr;
    EXPECT_EQ(plain->RootProperty.GetDstCount(), 0);
}

}  // namespace
}  // namespace fbxsdk
