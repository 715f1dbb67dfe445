/*
 * Exercises a document as a collection with extra duties: it owns one info object, keeps take
 * infos beside its animation stacks, knows the documents around it and moves the content of its
 * members in and out of memory. Membership underlies most of this, since paths, references and
 * stacks are found through the objects a document holds. The tests also pin down what calls do
 * with output arrays and status objects that already hold something. Several start from a status
 * with an error, to tell a call that resets it from one that leaves it alone.
 */
#include "fbxsdk/document/fbxdocument.h"

#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxstatus.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxthumbnail.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxperipheral.h"
#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

using DocumentTest = ManagerTest;

TEST_F(DocumentTest, StartsEmptyWithAnInfoOfItsOwn) {
    FbxDocument* document = FbxDocument::Create(mManager, "Doc");
    EXPECT_STREQ(document->ActiveAnimStackName.Get(), "");
    EXPECT_EQ(document->GetMemberCount(), 0);
    EXPECT_EQ(document->GetRootMemberCount(), 0);
    EXPECT_EQ(document->GetPeripheral(), nullptr);
    ASSERT_NE(document->GetDocumentInfo(), nullptr);
    // The cast picks the overload that takes a container object. A null container gives no
    // document, whereas a manager always did above.
    EXPECT_EQ(FbxDocument::Create(static_cast<FbxObject*>(nullptr), "none"), nullptr);
}

TEST_F(DocumentTest, TakesAnObjectOnce) {
    FbxDocument* document = FbxDocument::Create(mManager, "Doc");
    // Creating an object inside the document already makes it a member, which is why adding it by
    // hand is refused below.
    FbxObject* object = FbxObject::Create(document, "inside");
    EXPECT_EQ(document->GetMemberCount(), 1);
    EXPECT_FALSE(document->AddMember(object));
    EXPECT_EQ(document->GetMemberCount(), 1);
    EXPECT_EQ(object->GetDocument(), document);

    // Being a member and being a root member are separate. The second needs its own connection to
    // the SourceObject property, and the object can have both.
    EXPECT_FALSE(document->IsRootMember(object));
    document->SourceObject.ConnectSrcObject(object);
    EXPECT_TRUE(document->IsRootMember(object));
    EXPECT_EQ(document->GetRootMember(0), object);
}

TEST_F(DocumentTest, OwnsTheInfoThatItIsGiven) {
    FbxDocument* document = FbxDocument::Create(mManager, "Doc");
    // Made inside the document, this info starts out as an ordinary member. Handing it over as the
    // document info has to undo that, or the document would hold it twice.
    FbxDocumentInfo* info = FbxDocumentInfo::Create(document, "made inside");
    const FbxWeakPtr<FbxDocumentInfo> former = document->GetDocumentInfo();
    document->SetDocumentInfo(info);
    // The replaced info is destroyed, so pointers to it must not be kept across SetDocumentInfo().
    EXPECT_EQ(former.Get(), nullptr);
    EXPECT_EQ(document->GetDocumentInfo(), info);
    // No longer the document's member, and not the manager's to destroy.
    EXPECT_EQ(document->GetMemberCount(), 0);
    // Giving the document the info it already has must not destroy that info, as a plain "delete
    // the old one, keep the new one" would.
    document->SetDocumentInfo(info);
    // Removing all infos from the manager must pass over this one, because the document still
    // points to it.
    mManager->RemoveObjectsOfType(FbxDocumentInfo::ClassId);
    EXPECT_EQ(document->GetDocumentInfo(), info);
    document->SetDocumentInfo(nullptr);
    EXPECT_EQ(document->GetDocumentInfo(), nullptr);
}

TEST_F(DocumentTest, ClearLetsMembersGoAndEndsTheInfo) {
    FbxDocument* document = FbxDocument::Create(mManager, "Doc");
    FbxObject* object = FbxObject::Create(document, "inside");
    EXPECT_TRUE(document->Clear());
    EXPECT_EQ(document->GetMemberCount(), 0);
    // Unlike the members, which live on, the info ends with Clear(). Code that needs one
    // afterwards has to set it anew.
    EXPECT_EQ(document->GetDocumentInfo(), nullptr);
    EXPECT_STREQ(object->GetName(), "inside");
}

TEST_F(DocumentTest, KeepsTakeInfosOfItsStacks) {
    FbxDocument* document = FbxDocument::Create(mManager, "Doc");
    FbxTakeInfo take;
    take.mName = "Take 001";
    take.mDescription = "first";
    // A take info is accepted only if the document has a stack of the same name, and a refused one
    // is not stored.
    EXPECT_FALSE(document->SetTakeInfo(take));
    EXPECT_EQ(document->GetTakeInfo("Take 001"), nullptr);

    FbxAnimStack* stack = FbxAnimStack::Create(document, "Take 001");
    EXPECT_TRUE(document->SetTakeInfo(take));
    take.mDescription = "second";
    take.mLocalTimeSpan.Set(FbxTime(5), FbxTime(9));
    // The second call for the same take replaces the first. It also passes the time span and the
    // description on to the stack itself, as the checks on the stack show.
    EXPECT_TRUE(document->SetTakeInfo(take));
    ASSERT_NE(document->GetTakeInfo("Take 001"), nullptr);
    EXPECT_STREQ(document->GetTakeInfo("Take 001")->mDescription, "second");
    // Take names are matched with their case.
    EXPECT_EQ(document->GetTakeInfo("take 001"), nullptr);
    EXPECT_EQ(stack->GetLocalTimeSpan(), take.mLocalTimeSpan);
    EXPECT_STREQ(stack->Description.Get(), "second");

    FbxDocument* copy = FbxDocument::Create(mManager, "Copy");
    document->GetDocumentInfo()->mTitle = "title";
    // The source has no author, so this text must be gone after the copy: the info is replaced as
    // a whole and not merged field by field.
    copy->GetDocumentInfo()->mAuthor = "goes";
    copy->Copy(*document);
    EXPECT_STREQ(copy->GetTakeInfo("Take 001")->mDescription, "second");
    EXPECT_STREQ(copy->GetDocumentInfo()->mTitle, "title");
    EXPECT_STREQ(copy->GetDocumentInfo()->mAuthor, "");
}

TEST_F(DocumentTest, CreatesAndRemovesStacksByName) {
    FbxDocument* document = FbxDocument::Create(mManager, "Doc");
    // Starting with an error shows that a successful call clears the status.
    FbxStatus status(FbxStatus::eInvalidFile);
    ASSERT_TRUE(document->CreateAnimStack("Walk", &status));
    EXPECT_FALSE(status.Error());
    // A new stack comes with one layer, "Layer0", which is a member of both the stack and the
    // document.
    FbxAnimLayer* layer = document->GetMember<FbxAnimLayer>();
    ASSERT_NE(layer, nullptr);
    EXPECT_STREQ(layer->GetName(), "Layer0");
    EXPECT_TRUE(document->GetMember<FbxAnimStack>()->IsMember(layer));

    EXPECT_FALSE(document->CreateAnimStack("Walk", &status));
    EXPECT_EQ(status.GetCode(), FbxStatus::eUnknownError);
    EXPECT_STREQ(status.GetErrorString(), "An AnimStack with this name already exists: Walk");

    document->CreateAnimStack("Run");
    FbxArray<FbxString*> names;
    document->FillAnimStackNameArray(names);
    // Filling the same array again replaces its contents. If the names were appended, the count
    // would be 4 instead of 2.
    document->FillAnimStackNameArray(names);
    ASSERT_EQ(names.GetCount(), 2);
    EXPECT_STREQ(*names[0], "Walk");
    EXPECT_STREQ(*names[1], "Run");
    EXPECT_TRUE(document->RemoveAnimStack("Walk"));
    EXPECT_FALSE(document->RemoveAnimStack("Walk"));
    document->RemoveAnimStack("Run");
    document->FillAnimStackNameArray(names);
    EXPECT_EQ(names.GetCount(), 0);
}

TEST_F(DocumentTest, NamesItsPathThroughTheDocumentsAroundIt) {
    FbxDocument* a = FbxDocument::Create(mManager, "A");
    FbxDocument* b = FbxDocument::Create(mManager, "B");
    b->SetDocument(a);
    EXPECT_TRUE(a->IsMember(b));
    EXPECT_STREQ(b->GetPathToRootDocument(), "A::B");
    FbxArray<FbxDocument*> path;
    // This entry must be gone afterwards: the array is emptied before the path goes in, outermost
    // document first.
    path.Add(nullptr);
    b->GetDocumentPathToRootDocument(path);
    ASSERT_EQ(path.GetCount(), 2);
    EXPECT_EQ(path[0], a);
    EXPECT_EQ(path[1], b);

    FbxDocument* c = FbxDocument::Create(mManager, "C");
    // A document sits in one parent at a time here. Setting the new one takes it out of the old
    // one.
    b->SetDocument(c);
    EXPECT_FALSE(a->IsMember(b));
    EXPECT_STREQ(b->GetPathToRootDocument(), "C::B");
    b->SetDocument(nullptr);
    EXPECT_STREQ(b->GetPathToRootDocument(), "B");
}

TEST_F(DocumentTest, WalksThroughDocumentsThatHoldEachOther) {
    FbxDocument* a = FbxDocument::Create(mManager, "A");
    FbxDocument* b = FbxDocument::Create(mManager, "B");
    // Each document now contains the other, so a walk outwards or inwards has no natural end. The
    // calls below must stop at a document they have already met. The path of A therefore names B
    // and itself once and goes no further.
    a->ConnectDstObject(b);
    b->ConnectDstObject(a);
    FbxArray<FbxDocument*> documents;
    FbxArray<FbxObject*> objects;
    EXPECT_STREQ(a->GetPathToRootDocument(), "B::A");
    EXPECT_EQ(a->GetReferencedDocuments(documents), 0);
    EXPECT_EQ(a->GetReferencingObjects(b, objects), 0);
    a->Compact();
}

TEST_F(DocumentTest, FindsReferencesBetweenDocuments) {
    FbxDocument* asset = FbxDocument::Create(mManager, "Asset");
    FbxDocument* user = FbxDocument::Create(mManager, "User");
    FbxDocument* inner = FbxDocument::Create(mManager, "Inner");
    // Inner lies within User, so what its members refer to counts as a reference of User as well.
    inner->SetDocument(user);
    FbxNode* original = FbxNode::Create(asset, "original");
    FbxObject* clone = original->Clone(FbxObject::eReferenceClone, inner);
    FbxObject* second = original->Clone(FbxObject::eReferenceClone, user);
    ASSERT_EQ(clone->GetReferenceTo(), original);

    FbxArray<FbxDocument*> documents;
    // Two clones refer to the asset, one of them through Inner, yet it is listed once.
    EXPECT_EQ(user->GetReferencedDocuments(documents), 1);
    EXPECT_EQ(documents[0], asset);
    // Seen from the asset, Inner and User are counted separately, as each holds a clone of its
    // own.
    EXPECT_EQ(asset->GetReferencingDocuments(documents), 2);
    FbxArray<FbxObject*> objects;
    // Both clones have the same original, so it too is listed once, while the opposite direction
    // below gives both clones.
    EXPECT_EQ(user->GetReferencedObjects(asset, objects), 1);
    EXPECT_EQ(objects[0], original);
    ASSERT_EQ(asset->GetReferencingObjects(user, objects), 2);
    // The clone in the inner document comes before the one that User holds directly.
    EXPECT_EQ(objects[0], clone);
    EXPECT_EQ(objects[1], second);
    // Without a document to look at there is nothing to find, and the results of the previous call
    // are cleared.
    EXPECT_EQ(user->GetReferencedObjects(nullptr, objects), 0);
    EXPECT_EQ(objects.GetCount(), 0);
}

TEST_F(DocumentTest, MovesTheContentOfItsMembers) {
    FbxDocument* document = FbxDocument::Create(mManager, "Doc");
    FbxStatus status(FbxStatus::eInvalidFile);
    EXPECT_EQ(document->UnloadContent(&status), 0);
    // With no members there is no work, so the call returns 0 and leaves the status as it was.
    EXPECT_EQ(status.GetCode(), FbxStatus::eInvalidFile);

    FbxObject* object = FbxObject::Create(document, "member");
    // With a member to unload, the missing peripheral is reported. The count of 0 is the same as
    // for an empty document, so only the status tells the two apart.
    EXPECT_EQ(document->UnloadContent(&status), 0);
    EXPECT_STREQ(status.GetErrorString(), "There is no Off-load peripheral associated to the Document");

    NullPeripheral peripheral;
    document->SetPeripheral(&peripheral);
    EXPECT_EQ(document->UnloadContent(&status), 1);
    EXPECT_FALSE(status.Error());
    EXPECT_FALSE(object->ContentIsLoaded());
    // The null peripheral lets go of content without keeping it, so unloading succeeds with a
    // count of 1 but nothing can be brought back.
    EXPECT_EQ(document->LoadContent(&status), 0);
    EXPECT_STREQ(status.GetErrorString(), "Failed to off-load one or more objects");
}

TEST_F(DocumentTest, TakesOverTheInfoAndThumbnailOfItsModel) {
    FbxDocument* model = FbxDocument::Create(mManager, "Model");
    FbxThumbnail* thumbnail = FbxThumbnail::Create(mManager, "");
    model->GetDocumentInfo()->mTitle = "title";
    model->GetDocumentInfo()->SetSceneThumbnail(thumbnail);
    auto* clone = static_cast<FbxDocument*>(
        mManager->CreateNewObjectFromClassId(FbxDocument::ClassId, "Clone", nullptr, model));
    EXPECT_STREQ(clone->GetDocumentInfo()->mTitle, "title");
    // The same thumbnail object is expected, not a copy of it, while the texts of the info are
    // copied.
    EXPECT_EQ(clone->GetDocumentInfo()->GetSceneThumbnail(), thumbnail);
}

TEST_F(DocumentTest, HasAMemberOnceFromEitherSide) {
    FbxDocument* document = FbxDocument::Create(mManager, "Doc");
    FbxNode* node = FbxNode::Create(document, "node");
    // The document refuses a second connection whichever object starts it, so the rule does not
    // depend on going through AddMember().
    EXPECT_FALSE(node->ConnectDstObject(document));
    EXPECT_FALSE(document->ConnectSrcObject(node));
    EXPECT_EQ(document->GetMemberCount(), 1);
}

}  // namespace
}  // namespace fbxsdk
