/*
 * Checks the base class of the object system: creation through a manager or a container,
 * properties with defaults kept by the class, clones, comparison, destruction, membership in
 * documents and content that can be unloaded. Small classes serve as samples: Bulb declares
 * properties, Gauge counts what it is told, Bulk has content. They need a registered ClassId,
 * which the fixture provides for Bulb and single tests for the other two. Several tests ask a
 * container for a class before they change it, so that an answer it has kept must follow the
 * change.
 */
#include "fbxsdk/objects/fbxobject.h"

#include <random>
#include <vector>

#include "fbxsdk/base/fbxstream.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxperipheral.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "fbxsdk/shading/fbxtexture.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

// A class of this test's own, with one property and one reference.
class Bulb : public FbxObject {
    FBX_OBJECT(Bulb, FbxObject);

    FbxPropertyT<double> Intensity;
    FbxPropertyT<FbxObject*> Target;

protected:
    // The base class declares its properties first. A row ties a member to its name and type and
    // may add a default, so Intensity starts at 100 and Target without a value.
    void ConstructProperties(bool forceSet) override {
        FbxObject::ConstructProperties(forceSet);
        // The rows hold the addresses of the data types and not the types themselves, which get
        // their values when a manager is created and so can't be constants.
        static constexpr FbxPropertyRow kRows[] = {
            {FbxMember<&Bulb::Intensity>, "Intensity", &FbxDoubleDT, 100.0},
            {FbxMember<&Bulb::Target>, "Target", &FbxReferenceDT},
        };
        FbxDeclareProperties(*this, forceSet, kRows);
    }
};

class FbxObjectTest : public ManagerTest {
protected:
    // The registration goes through mManager, so the base class has to be set up first. It is
    // repeated for each test because class ids turn invalid when the last manager ends.
    void SetUp() override {
        ManagerTest::SetUp();
        Bulb::ClassId = mManager->Internal_RegisterFbxClass("Bulb", FbxObject::ClassId, &Bulb::Allocate);
    }
};

// Ids aren't used again: the second object gets id + 1 although the first is already gone.
TEST_F(FbxObjectTest, TakesTheNextIdOfTheProcess) {
    FbxObject* first = FbxObject::Create(mManager, "first");
    const std::uint64_t id = first->GetUniqueID();
    first->Destroy();
    EXPECT_EQ(FbxObject::Create(mManager, "second")->GetUniqueID(), id + 1);
}

// Long lists are answered from filtered copies, short ones on the spot.
TEST_F(FbxObjectTest, GivesAllSourcesOfAClassInOrder) {
    FbxObject* container = FbxObject::Create(mManager, "container");
    // Asking while the container is empty means that an answer kept from here would be wrong
    // later.
    EXPECT_TRUE(container->GetSrcObjects<Bulb>().empty());
    std::vector<FbxObject*> all;
    std::vector<Bulb*> bulbs;
    for (int i = 0; i < 40; ++i) {
        all.push_back(FbxObject::Create(container, "plain"));
        bulbs.push_back(Bulb::Create(container, "lamp"));
        all.push_back(bulbs.back());
        // Both questions come after every round, so the lists are checked at all lengths up to 40
        // lamps among 80 sources, including the one where the way of answering changes.
        ASSERT_EQ(container->GetSrcObjects<Bulb>(), bulbs);
        ASSERT_EQ(container->GetSrcObjects(), all);
    }
}

TEST_F(FbxObjectTest, NeedsAManagerOrAContainer) {
    // The casts choose between the two overloads of Create. A null parent of either kind gives
    // null, not an object that belongs to nobody.
    EXPECT_EQ(Bulb::Create(static_cast<FbxManager*>(nullptr), "lamp"), nullptr);
    EXPECT_EQ(Bulb::Create(static_cast<FbxObject*>(nullptr), "lamp"), nullptr);
    FbxObject* container = FbxObject::Create(mManager, "container");
    Bulb* lamp = Bulb::Create(container, "lamp");
    EXPECT_EQ(container->GetSrcObject<Bulb>(), lamp);
}

TEST_F(FbxObjectTest, ReadsTheDefaultsOfItsClass) {
    Bulb* first = Bulb::Create(mManager, "first");
    Bulb* second = Bulb::Create(mManager, "second");
    // The value goes into the first lamp and not into the defaults that both read, so the second
    // still has 100.
    first->Intensity.Set(7.0);
    EXPECT_EQ(second->Intensity.Get(), 100.0);
    EXPECT_EQ(Bulb::ClassId.GetInstanceRef(), 2u);
    // Resetting brings the lamp back to the default of its class.
    first->ResetProperties();
    EXPECT_EQ(first->Intensity.Get(), 100.0);

    first->Destroy();
    second->Destroy();
    // The defaults live as long as the class has instances. The next lamp has to build them again,
    // and gets 100 as before.
    EXPECT_FALSE(Bulb::ClassId.GetRootClassDefaultPropertyHandle()->Valid());
    EXPECT_EQ(Bulb::Create(mManager, "third")->Intensity.Get(), 100.0);
}

TEST_F(FbxObjectTest, ClonesAreIndependentOrReadTheOriginal) {
    Bulb* original = Bulb::Create(mManager, "lamp");
    original->Intensity.Set(5.0);
    original->SetNameSpace("ns");
    auto* copy = static_cast<Bulb*>(original->Clone());
    auto* reference = static_cast<Bulb*>(original->Clone(FbxObject::eReferenceClone));
    // A value that is no clone type gives null, not a clone of some other kind.
    EXPECT_EQ(original->Clone(static_cast<FbxObject::ECloneType>(2)), nullptr);
    EXPECT_STREQ(copy->GetNameSpaceOnly(), "ns");
    EXPECT_TRUE(reference->IsAReferenceTo());
    EXPECT_EQ(reference->GetReferenceTo(), original);
    EXPECT_EQ(original->GetReferencedBy(0), reference);
    EXPECT_FALSE(copy->IsAReferenceTo());

    // The copy took the 5 when it was made and keeps it. The reference has no value of its own
    // yet, so it reads the new 6.
    original->Intensity.Set(6.0);
    EXPECT_EQ(copy->Intensity.Get(), 5.0);
    EXPECT_EQ(reference->Intensity.Get(), 6.0);
    // A value set on the reference hides that of the original, so the later 7 doesn't reach it.
    reference->Intensity.Set(1.0);
    original->Intensity.Set(7.0);
    EXPECT_EQ(reference->Intensity.Get(), 1.0);
}

TEST_F(FbxObjectTest, CopiesOnlyFromItsOwnClass) {
    Bulb* lamp = Bulb::Create(mManager, "lamp");
    // A source of another class is ignored as a whole; not even its name is taken.
    lamp->Copy(*FbxObject::Create(mManager, "other"));
    EXPECT_STREQ(lamp->GetName(), "lamp");
    Bulb* twin = Bulb::Create(mManager, "twin");
    FbxProperty added = FbxProperty::Create(twin, FbxStringDT, "Added");
    // A property below one that was added by hand has to be created in the target too. The bar
    // separates the levels of the path.
    FbxProperty::Create(added, FbxIntDT, "Below").Set(3);
    lamp->Copy(*twin);
    EXPECT_STREQ(lamp->GetName(), "twin");
    EXPECT_EQ(lamp->RootProperty.FindHierarchical("Added|Below").Get<int>(), 3);
}

TEST_F(FbxObjectTest, ComparesValuesWhateverTheirOrder) {
    Bulb* a = Bulb::Create(mManager, "a");
    Bulb* b = Bulb::Create(mManager, "b");
    FbxProperty::Create(a, FbxIntDT, "One").Set(1);
    FbxProperty::Create(a, FbxIntDT, "Two").Set(2);
    FbxProperty::Create(b, FbxIntDT, "Two").Set(2);
    // One is still missing in b. Once it is there, the two objects are equal although their
    // properties were added in different orders.
    EXPECT_FALSE(*a == *b);
    FbxProperty::Create(b, FbxIntDT, "One").Set(1);
    EXPECT_TRUE(*a == *b);
    // A reference takes no part in the comparison: a now has a target and b has none, yet they
    // stay equal.
    a->Target = b;
    EXPECT_TRUE(*a == *b);
    b->Intensity.Set(3.0);
    EXPECT_TRUE(*a != *b);
    // Objects of different classes are never equal, whatever their values.
    EXPECT_TRUE(*a != *FbxObject::Create(mManager, "c"));
}

TEST_F(FbxObjectTest, KeepsFlagsAndPointersOfTheCaller) {
    FbxObject* object = FbxObject::Create(mManager, "object");
    EXPECT_EQ(object->GetAllObjectFlags(),
              FbxObject::eConstructed | FbxObject::eSavable | FbxObject::eContentLoaded);
    const int before = object->GetAllObjectFlags();
    // The result is the set of flags before the change, so a caller can put them back.
    EXPECT_EQ(object->SetObjectFlags(FbxObject::eSelected, true), before);
    EXPECT_TRUE(object->GetSelected());

    int one = 1, two = 2;
    // The numbers are keys, not positions. Using 5 again replaces its pointer and leaves 6 alone,
    // and a key that was never set gives null.
    object->SetUserDataPtr(5, &one);
    object->SetUserDataPtr(6, &two);
    object->SetUserDataPtr(5, &two);
    EXPECT_EQ(object->GetUserDataPtr(5), &two);
    EXPECT_EQ(object->GetUserDataPtr(6), &two);
    EXPECT_EQ(object->GetUserDataPtr(7), nullptr);
}

TEST_F(FbxObjectTest, HasAUrlOnlyWithTheProperty) {
    FbxObject* object = FbxObject::Create(mManager, "object");
    // Nothing creates the property on demand. Without it setting fails, and reading gives an empty
    // string, not null.
    EXPECT_FALSE(object->SetUrl("a.png"));
    EXPECT_STREQ(object->GetUrl(), "");
    FbxProperty::Create(object, FbxStringDT, "Url");
    EXPECT_TRUE(object->SetUrl("a.png"));
    EXPECT_STREQ(object->GetUrl(), "a.png");
}

// Writes the name of the last changed property into a string of the test, which therefore has to
// exist for as long as events can arrive.
class ChangeHandler : public FbxEventHandler {
public:
    explicit ChangeHandler(FbxString& last) : mLast(last) {}
    int GetHandlerEventType() override { return FbxObjectPropertyChanged::GetStaticTypeId(); }
    void FunctionCall(const FbxEventBase& event) override {
        // The cast relies on GetHandlerEventType, which asks for this type of event alone.
        mLast = static_cast<const FbxObjectPropertyChanged&>(event).mProp.GetName();
    }
    FbxListener* GetListener() override { return nullptr; }

private:
    FbxString& mLast;
};

TEST_F(FbxObjectTest, TellsListenersAboutChangedProperties) {
    Bulb* lamp = Bulb::Create(mManager, "lamp");
    FbxString last;
    lamp->AddListener(*new ChangeHandler(last));
    // A read must not raise the event, so the string is still empty.
    lamp->Intensity.Get();
    EXPECT_STREQ(last, "");
    lamp->Intensity.Set(1.0);
    EXPECT_STREQ(last, "Intensity");
}

// ---- Destruction

// Sets a property while it is constructed, and counts what it is told.
class Gauge : public FbxObject {
    FBX_OBJECT(Gauge, FbxObject);

    int mHeard = 0;

    // Counting and answering are one step: after the increment the result is at least 1, so this
    // returns true.
    bool PropertyNotify(EPropertyNotifyType, FbxProperty&) override { return ++mHeard > 0; }

protected:
    // The value is set after the base class is done but before Construct returns, which is when a
    // notification would reach an unfinished object.
    void Construct(const FbxObject* from) override {
        FbxObject::Construct(from);
        FbxProperty::Create(this, FbxIntDT, "Level").Set(3);
    }
};

TEST_F(FbxObjectTest, HearsOfItsPropertiesOnlyWhenItIsConstructed) {
    Gauge::ClassId = mManager->Internal_RegisterFbxClass("Gauge", FbxObject::ClassId, &Gauge::Allocate);
    auto* gauge = Gauge::Create(mManager, "gauge");
    // The clone is constructed from the gauge, which is a second way into Construct and must be
    // just as quiet.
    auto* clone =
        static_cast<Gauge*>(mManager->CreateNewObjectFromClassId(Gauge::ClassId, "clone", nullptr, gauge));
    for (Gauge* each : {gauge, clone}) {
        EXPECT_EQ(each->mHeard, 0);
        each->RootProperty.Find("Level").Set(5);
        // How many notices one change brings is left open, as long as there is at least one.
        EXPECT_GT(each->mHeard, 0);
    }
}

TEST_F(FbxObjectTest, WeakPointersEndWithTheObject) {
    FbxWeakPtr<Bulb> pointer = Bulb::Create(mManager, "lamp");
    FbxWeakPtr<Bulb> copy = pointer;
    FbxWeakPtr<Bulb> moved = std::move(copy);
    // Moving empties the source pointer, while the other two still watch the lamp and both turn
    // false when it ends.
    EXPECT_FALSE(copy);
    EXPECT_STREQ(moved->GetName(), "lamp");
    pointer->Destroy();
    EXPECT_FALSE(pointer);
    EXPECT_FALSE(moved);
    // A pointer whose object has ended can be used again for a new one.
    moved = Bulb::Create(mManager, "next");
    EXPECT_TRUE(moved);
}

// The attribute outlives the first node in both rounds because the other node uses it. It ends
// with that second node even though Destroy isn't recursive there. The plain source goes in the
// recursive round and stays in the other.
TEST_F(FbxObjectTest, ANodeOwnsItsAttributeUnlessItIsShared) {
    for (const bool recursive : {false, true}) {
        FbxNode* node = FbxNode::Create(mManager, "node");
        FbxNode* other = FbxNode::Create(mManager, "other");
        FbxWeakPtr<FbxSkeleton> attribute = FbxSkeleton::Create(mManager, "attribute");
        FbxWeakPtr<FbxObject> source = FbxObject::Create(node, "source");
        node->ConnectSrcObject(attribute);
        other->ConnectSrcObject(attribute);
        node->Destroy(recursive);
        EXPECT_TRUE(attribute);
        // The source is expected to live exactly when the call wasn't recursive.
        EXPECT_EQ(bool(source), !recursive);
        other->Destroy();
        EXPECT_FALSE(attribute);
    }
}

// The first argument is the owner and the second the source. Between plain objects a recursive
// call is needed; a scene owns its sources either way. Null on either side means no, even for a
// recursive call.
TEST_F(FbxObjectTest, OwnsByClass) {
    const auto make = [this](const char* name, const FbxClassId& parent) {
        return mManager->CreateNewObjectFromClassId(
            mManager->Internal_RegisterFbxClass(name, parent, &FbxObject::Allocate), name);
    };
    FbxObject* plain = make("Plain", FbxObject::ClassId);
    EXPECT_FALSE(FbxManager::CanAutoDestroySrcObject(plain, plain, false));
    EXPECT_TRUE(FbxManager::CanAutoDestroySrcObject(plain, plain, true));
    EXPECT_TRUE(FbxManager::CanAutoDestroySrcObject(NewScene(), plain, false));
    EXPECT_FALSE(FbxManager::CanAutoDestroySrcObject(nullptr, plain, true));
    EXPECT_FALSE(FbxManager::CanAutoDestroySrcObject(plain, nullptr, true));
}

TEST_F(FbxObjectTest, IsFoundByItsNewRunTimeClass) {
    FbxObject* container = FbxObject::Create(mManager, "container");
    // Enough for the container to keep a list for each question.
    for (int i = 0; i < 40; ++i)
        FbxObject::Create(container, "one");
    // This question makes the container keep an empty list of lamps. Changing the class of a
    // member has to bring that list up to date, and so does its end.
    EXPECT_EQ(container->GetSrcObjectCount<Bulb>(), 0);
    FbxObject* changed = container->GetSrcObject(20);
    changed->SetRuntimeClassId(Bulb::ClassId);
    EXPECT_EQ(container->GetSrcObjectCount<Bulb>(), 1);
    changed->Destroy();
    EXPECT_EQ(container->GetSrcObjectCount<Bulb>(), 0);
}

TEST_F(FbxObjectTest, IsFoundByAClassThatNobodyAskedForBefore) {
    FbxObject* container = FbxObject::Create(mManager, "container");
    for (int i = 0; i < 40; ++i)
        FbxObject::Create(container, "one");
    // Lists for two classes exist now, but none for skeletons. The late skeleton must be found
    // even though the container has kept an answer for its base class from before it came.
    EXPECT_TRUE(container->GetSrcObjects<Bulb>().empty());
    EXPECT_TRUE(container->GetSrcObjects<FbxNode>().empty());
    FbxSkeleton* skeleton = FbxSkeleton::Create(container, "late");
    EXPECT_EQ(container->GetSrcObjects<FbxSkeleton>(), std::vector<FbxSkeleton*>{skeleton});
}

// The last link closes a ring: a has b, b has c and c has a. Destruction has to end after one
// round without reaching an object twice.
TEST_F(FbxObjectTest, SurvivesLoopsOfOwnership) {
    FbxWeakPtr<FbxObject> a = FbxObject::Create(mManager, "a");
    FbxWeakPtr<FbxObject> b = FbxObject::Create(a, "b");
    FbxWeakPtr<FbxObject> c = FbxObject::Create(b, "c");
    c->ConnectSrcObject(a);
    a->Destroy(true);
    EXPECT_FALSE(a || b || c);
}

// With 50000 links, a function that calls itself for each link could run out of stack. This covers
// joining a document as well as destruction, since both walk the whole chain.
TEST_F(FbxObjectTest, LongChainsNeedNoStack) {
    constexpr int kLength = 50000;
    FbxObject* first = FbxObject::Create(mManager, "first");
    FbxWeakPtr<FbxObject> last = first;
    for (int i = 1; i < kLength; ++i) {
        last = FbxObject::Create(last, "");
    }
    FbxScene* scene = NewScene();
    first->SetDocument(scene);
    EXPECT_EQ(last->GetScene(), scene);
    first->Destroy(true);
    EXPECT_FALSE(last);
}

TEST_F(FbxObjectTest, WipeModeLeavesSourcesAlone) {
    FbxObject* owner = FbxObject::Create(mManager, "owner");
    FbxWeakPtr<FbxObject> source = FbxObject::Create(owner, "source");
    FbxObject* keeper = FbxObject::Create(mManager, "keeper");
    keeper->ConnectSrcObject(owner);
    FbxObject::SetWipeMode(true);
    owner->Destroy(true);
    // The mode is static and holds for all objects. It has to be switched off before the assertion
    // below, because a failed ASSERT leaves the function and would pass the mode on to the tests
    // that follow.
    FbxObject::SetWipeMode(false);
    ASSERT_TRUE(source);
    // The source survives even a recursive Destroy, but the links on both sides of the owner are
    // cut, so no dead object is left in a list.
    EXPECT_EQ(source->GetDstObjectCount(), 0);
    EXPECT_EQ(keeper->GetSrcObjectCount(), 0);
}

// ---- Documents

TEST_F(FbxObjectTest, BringsItsDependentsIntoTheDocument) {
    FbxScene* scene = NewScene();
    FbxScene* other = NewScene("other");
    Bulb* lamp = Bulb::Create(mManager, "lamp");
    FbxObject* source = FbxObject::Create(lamp, "source");
    FbxObject* below = FbxObject::Create(source, "below");
    FbxObject* target = FbxObject::Create(mManager, "target");
    lamp->Target = target;
    FbxObject* elsewhere = FbxObject::Create(other, "elsewhere");
    lamp->ConnectSrcObject(elsewhere);

    const int before = scene->GetSrcObjectCount();
    lamp->SetDocument(scene);
    for (const FbxObject* object : std::initializer_list<FbxObject*>{lamp, source, below, target}) {
        EXPECT_EQ(object->GetScene(), scene) << object->GetName();
    }
    // Members stand in the order in which they were met.
    EXPECT_EQ(scene->GetSrcObject(before), lamp);
    EXPECT_EQ(scene->GetSrcObject(before + 1), source);
    EXPECT_EQ(scene->GetSrcObject(before + 2), below);
    EXPECT_EQ(scene->GetSrcObject(before + 3), target);
    // What already belongs to another document isn't pulled out of it.
    EXPECT_EQ(elsewhere->GetScene(), other);

    // A change straight from one document to another has no effect. The lamp has to leave its
    // document by way of null first.
    lamp->SetDocument(other);
    EXPECT_EQ(lamp->GetScene(), scene);
    lamp->SetDocument(nullptr);
    EXPECT_EQ(lamp->GetScene(), nullptr);
}

TEST_F(FbxObjectTest, JoinsTheDocumentOfWhatItIsConnectedTo) {
    FbxScene* scene = NewScene();
    FbxObject* member = FbxObject::Create(scene, "member");
    FbxObject* joining = FbxObject::Create(mManager, "joining");
    FbxObject* staying = FbxObject::Create(mManager, "staying");
    // The member already belongs to the scene, and what becomes its source follows it there.
    member->ConnectSrcObject(joining);
    // Asked from the source's side, the same link brings nobody along.
    staying->ConnectDstObject(member);
    EXPECT_EQ(joining->GetScene(), scene);
    EXPECT_EQ(staying->GetScene(), nullptr);
}

// The whole chain is built before any of it has a document, so adding the node at the top must
// reach child, mesh and skin.
TEST_F(FbxObjectTest, BringsItsPartsWhenItIsAddedToADocument) {
    FbxNode* node = FbxNode::Create(mManager, "node");
    FbxNode* child = FbxNode::Create(mManager, "child");
    node->AddChild(child);
    FbxMesh* mesh = FbxMesh::Create(mManager, "mesh");
    child->SetNodeAttribute(mesh);
    FbxSkin* skin = FbxSkin::Create(mManager, "skin");
    mesh->AddDeformer(skin);
    FbxScene* scene = NewScene();
    scene->AddMember(node);
    for (const FbxObject* part : std::initializer_list<FbxObject*>{node, child, mesh, skin})
        EXPECT_EQ(part->GetScene(), scene) << part->GetName();

    // The same has to work when the part added isn't a node.
    FbxMesh* loneMesh = FbxMesh::Create(mManager, "lone mesh");
    FbxSkin* loneSkin = FbxSkin::Create(mManager, "lone skin");
    loneMesh->AddDeformer(loneSkin);
    scene->AddMember(loneMesh);
    EXPECT_EQ(loneSkin->GetScene(), scene);

    FbxSurfacePhong* material = FbxSurfacePhong::Create(scene, "material");
    FbxTexture* texture = FbxTexture::Create(mManager, "texture");
    // The link ends at a property and not at the material itself, and still brings the texture
    // along.
    material->Diffuse.ConnectSrcObject(texture);
    EXPECT_EQ(texture->GetScene(), scene);
}

TEST_F(FbxObjectTest, FindsTheOutermostDocument) {
    FbxDocument* outer = FbxDocument::Create(mManager, "outer");
    FbxDocument* inner = FbxDocument::Create(outer, "inner");
    FbxObject* object = FbxObject::Create(inner, "object");
    EXPECT_EQ(object->GetRootDocument(), outer);
    // A document with nothing around it is its own root, while an object without a document has
    // none.
    EXPECT_EQ(outer->GetRootDocument(), outer);
    EXPECT_EQ(FbxObject::Create(mManager, "free")->GetRootDocument(), nullptr);
    // Files can put documents into each other.
    ASSERT_TRUE(inner->ConnectSrcObject(outer));
    EXPECT_NE(object->GetRootDocument(), nullptr);
}

// ---- Content

class Bulk : public FbxObject {
    FBX_OBJECT(Bulk, FbxObject);

    int mContent = 0;

    // Content isn't a property, so the base class wouldn't copy it. The cast requires that other
    // is a Bulk too.
    FbxObject& Copy(const FbxObject& other) override {
        mContent = static_cast<const Bulk&>(other).mContent;
        return FbxObject::Copy(other);
    }
    // A short write counts as a failure, and reading follows the same rule.
    bool ContentWriteTo(FbxStream& stream) const override {
        return stream.Write(&mContent, sizeof(mContent)) == sizeof(mContent);
    }
    bool ContentReadFrom(FbxStream& stream) override {
        return stream.Read(&mContent, sizeof(mContent)) == sizeof(mContent);
    }

protected:
    void ContentClear() override { mContent = 0; }
};

TEST_F(FbxObjectTest, PutsItsContentOnThePeripheralOfItsDocument) {
    Bulk::ClassId = mManager->Internal_RegisterFbxClass("Bulk", FbxObject::ClassId, &Bulk::Allocate);
    FbxScene* scene = NewScene();
    Bulk* bulk = Bulk::Create(scene, "bulk");
    bulk->mContent = 42;
    EXPECT_EQ(bulk->ContentUnload(), 0);  // nowhere to put it
    scene->SetPeripheral(TMPFILE_PERIPHERAL);
    bulk->ContentIncrementLockCount();
    // The refused call uses up the lock, so the next one goes through. The results are 0 for
    // refused, 1 for done and 2 for nothing to do.
    EXPECT_EQ(bulk->ContentUnload(), 0);  // locked
    EXPECT_EQ(bulk->mContent, 42);
    EXPECT_EQ(bulk->ContentUnload(), 1);
    EXPECT_EQ(bulk->mContent, 0);
    EXPECT_EQ(bulk->ContentUnload(), 2);
    // Cloning needs the content, so the clone has the 42 although the memory of the original is
    // cleared. The original must be unloaded again afterwards.
    EXPECT_EQ(static_cast<Bulk*>(bulk->Clone())->mContent, 42);
    EXPECT_FALSE(bulk->ContentIsLoaded());
    EXPECT_EQ(bulk->ContentLoad(), 1);
    EXPECT_EQ(bulk->mContent, 42);
    EXPECT_EQ(bulk->ContentLoad(), 2);
    // Loading locks the content, just as unloading takes a lock away.
    EXPECT_TRUE(bulk->ContentIsLocked());
}

// The two nodes differ in nothing but a value inside a compound. A comparison that stopped at the
// compound, which has no value of its own, would call them equal.
TEST_F(FbxObjectTest, ComparesPastCompounds) {
    FbxNode* nodes[2];
    for (FbxNode*& node : nodes) {
        node = FbxNode::Create(mManager, "node");
        FbxProperty::Create(FbxProperty::Create(node, FbxCompoundDT, "group"), FbxDoubleDT, "value").Set(1.0);
    }
    EXPECT_TRUE(*nodes[0] == *nodes[1]);
    nodes[1]->RootProperty.FindHierarchical("group|value").Set(2.0);
    EXPECT_FALSE(*nodes[0] == *nodes[1]);
}

// A read goes through everything that a clone refers to.
TEST_F(FbxObjectTest, LongChainsOfClonesAreCut) {
    FbxNode* first = FbxNode::Create(mManager, "first");
    first->LclTranslation.Set(FbxDouble3(1, 2, 3));
    FbxProperty::Create(first, FbxDoubleDT, "own").Set(5.0);
    std::vector<FbxNode*> chain{first};
    for (int i = 0; i < 100; ++i) {
        chain.push_back(static_cast<FbxNode*>(chain.back()->Clone(FbxObject::eReferenceClone)));
        // If each clone just referred to the one before, the last would be 100 steps from the
        // first. The limit of 16 keeps a read short.
        ASSERT_LE(chain.back()->RootProperty.GetHandle().GetReferenceDepth(), 16);
    }
    EXPECT_EQ(chain[1]->GetReferenceTo(), first);
    EXPECT_EQ(chain.back()->LclTranslation.Get(), FbxDouble3(1, 2, 3));
    // A property added by hand is not in the defaults of the class, so it shows that cutting the
    // chain loses nothing.
    EXPECT_EQ(chain.back()->RootProperty.Find("own").Get<double>(), 5.0);
    // A clone close to the original still follows its changes. The far end isn't asked, as it may
    // have been cut off by then.
    first->LclTranslation.Set(FbxDouble3(4, 5, 6));
    EXPECT_EQ(chain[1]->LclTranslation.Get(), FbxDouble3(4, 5, 6));
}

// A long list closes up only when somebody asks for a position in it.
TEST_F(FbxObjectTest, LongListsKeepTheirOrderWhateverLeaves) {
    FbxObject* owner = FbxObject::Create(mManager, "owner");
    std::vector<FbxObject*> expected;
    for (int i = 0; i < 3000; ++i) {
        // Every third object is a node, which makes 1000 of 3000.
        const bool isNode = i % 3 == 0;
        expected.push_back(isNode ? FbxNode::Create(mManager, "") : FbxObject::Create(mManager, ""));
        owner->ConnectSrcObject(expected.back());
    }
    // The count is asked before anything leaves, so that a list of nodes kept from here has to
    // shrink along with the full one.
    EXPECT_EQ(owner->GetSrcObjectCount<FbxNode>(), 1000);
    // A fixed seed gives the same order in each run, so a failure can be repeated.
    std::mt19937 random(1);
    // The rounds range from a single gap to most of the list. No position is asked for inside a
    // round, so the gaps pile up until the comparison.
    for (const int removed : {1, 700, 700, 1400, 199}) {
        for (int i = 0; i < removed; ++i) {
            const auto one = expected.begin() + std::ptrdiff_t(random() % expected.size());
            // Odd rounds end the object, even ones just cut the link, as both ways out must leave
            // the same kind of gap.
            if (i % 2)
                (*one)->Destroy();
            else
                EXPECT_TRUE(owner->DisconnectSrcObject(*one));
            expected.erase(one);
        }
        // Something is added while the gaps are still open, and it has to end up last.
        expected.push_back(FbxNode::Create(mManager, ""));
        owner->ConnectSrcObject(expected.back());
        EXPECT_EQ(owner->GetSrcObjects(), expected);
        std::vector<FbxNode*> nodes;
        for (FbxObject* object : expected)
            if (object->Is<FbxNode>()) nodes.push_back(static_cast<FbxNode*>(object));
        EXPECT_EQ(owner->GetSrcObjects<FbxNode>(), nodes);
    }
    // The rounds remove 1 + 700 + 700 + 1400 + 199 = 3000 objects and add 5, so 3000 + 5 - 3000 =
    // 5 are left.
    EXPECT_EQ(expected.size(), 5u);
}

}  // namespace
}  // namespace fbxsdk
