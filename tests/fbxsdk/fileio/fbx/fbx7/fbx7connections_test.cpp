// The links of a scene as records, written and read.
#include "fbxsdk/nodes/fbxnull.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacelambert.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7graphtest.h"

namespace fbxsdk {
namespace {

// Runs the writer and the reader on the connection records alone, as text and without a file.
// Connections returns the section that a document yields, and Read hands the reader records that
// Section has wrapped in the same way. The numbers in those records mean something only after
// AddObjectId, so objects have to be registered, by NewObject or by hand, before Read is called.
class Fbx7ConnectionsTest : public Fbx7GraphTest {
protected:
    std::string Connections(FbxDocument* document) {
        return Written(document,
                       [&](FbxWriterFbx7_Impl& writer) { writer.WriteObjectConnections(document); });
    }
    static std::string Section(const std::string& records) { return "Connections:{\n" + records + "}\n"; }
    void Read(const std::string& records, FbxDocument* document) {
        // The section has to count as read even when single records in it lead nowhere; such
        // records are passed over and are no failure.
        ReadFrom(Section(records), document,
                 [&](FbxReaderFbx7_Impl& reader) { EXPECT_TRUE(reader.ReadConnectionSection(document)); });
    }
    // A member of the scene, known to the reader under the id.
    FbxObject* NewObject(const char* name, std::int64_t id) {
        FbxObject* object = FbxObject::Create(mScene, name);
        mReaderImpl->AddObjectId(id, object);
        return object;
    }
    static FbxProperty NewProperty(FbxObject* object, const char* name) {
        return FbxProperty::Create(object, FbxDoubleDT, name);
    }
};

TEST_F(Fbx7ConnectionsTest, WritesEachKindOfLinkWhereItEnds) {
    FbxNode* parent = NewNode("Parent", mScene->GetRootNode());
    FbxNode* child = NewNode("Child", parent);
    child->SetNodeAttribute(FbxNull::Create(mScene, "Null"));
    FbxObject* other = FbxObject::Create(mScene, "Other");
    // GetFbxObject leads from the new Group back to child, so "In" becomes a property of the child
    // itself and not of Group. The next property does lie in Group and is written with its path,
    // "Group|Nested".
    FbxProperty in = NewProperty(FbxProperty::Create(child, FbxCompoundDT, "Group").GetFbxObject(), "In");
    FbxProperty nested = FbxProperty::Create(child->RootProperty.Find("Group"), FbxDoubleDT, "Nested");
    FbxProperty out = NewProperty(other, "Out");
    in.ConnectSrcObject(other);
    in.ConnectSrcProperty(out);
    nested.ConnectSrcProperty(out);
    nested.ConnectSrcObject(mScene);
    child->RootProperty.ConnectSrcProperty(out);
    // The first letter of a kind tells what the link starts from and the second where it ends, O
    // for an object and P for a property. A link from the scene to a property is "EP" and names no
    // source, and 0 is the root node. For "In" the property is written before the object, though
    // it was connected after it.
    EXPECT_EQ(Connections(mScene), Section("C:\"OO\",Parent,0\n"
                                           "C:\"OO\",Child,Parent\n"
                                           "C:\"OO\",Null,Child\n"
                                           "C:\"PP\",Other,\"Out\",Child,\"In\"\n"
                                           "C:\"OP\",Other,Child,\"In\"\n"
                                           "C:\"PP\",Other,\"Out\",Child,\"Group|Nested\"\n"
                                           "C:\"EP\",Child,\"Group|Nested\"\n"
                                           "C:\"PO\",Other,\"Out\",Child\n"));

    // What isn't in the file has no links.
    out.ModifyFlag(FbxPropertyFlags::eNotSavable, true);
    // Takes away the "EP" record, as the flag on out takes away those that start from "Out".
    // Making other unsavable removes the "OP" record that is left.
    nested.ModifyFlag(FbxPropertyFlags::eNotSavable, true);
    other->SetObjectFlags(FbxObject::eSavable, false);
    // With this option off the link from Null to Child goes, while those between the nodes stay.
    mWriterImpl->mIOSettings->SetBoolProp("Export|AdvOptGrp|Fbx|Model", false);
    EXPECT_EQ(Connections(mScene), Section("C:\"OO\",Parent,0\nC:\"OO\",Child,Parent\n"));
}

TEST_F(Fbx7ConnectionsTest, WritesLinksBetweenTheDocumentsInTheFile) {
    FbxDocument* inner = FbxDocument::Create(mScene, "Inner");
    FbxObject* a = FbxObject::Create(mScene, "A");
    FbxObject* b = FbxObject::Create(inner, "B");
    FbxObject* c = FbxObject::Create(inner, "C");
    a->ConnectSrcObject(b);
    b->ConnectSrcObject(c);
    // Closes a circle of A, B and C. Plain objects may form one, and each of its links is written
    // once.
    c->ConnectSrcObject(a);
    // The source lies in a document that isn't part of the scene, so no record is expected for it.
    a->ConnectSrcObject(FbxObject::Create(FbxDocument::Create(mManager, "Other"), "Outside"));
    NewProperty(a, "P").ConnectSrcObject(b);
    EXPECT_EQ(Connections(mScene), Section("C:\"OO\",Inner,Scene\nC:\"OO\",B,A\nC:\"OP\",B,A,\"P\"\n"
                                           "C:\"OO\",C,B\nC:\"OO\",A,C\n"));
}

TEST_F(Fbx7ConnectionsTest, ReadsEachKindOfLink) {
    FbxObject* a = NewObject("A", 11);
    FbxObject* b = NewObject("B", 12);
    FbxNode* node = NewNode("Node");
    mReaderImpl->AddObjectId(13, node);
    const FbxProperty in = NewProperty(a, "In");
    const FbxProperty out = NewProperty(b, "Out");
    // "OD" has to work like "OO", and the end 0 means the root node of the scene. "PO" links to
    // the object's root property, and "EP" makes the scene the source.
    Read(
        "C:\"OO\",13,0\nC:\"OD\",12,11\nC:\"OP\",12,11,\"In\"\nC:\"PO\",12,\"Out\",11\n"
        "C:\"PP\",12,\"Out\",11,\"In\"\nC:\"EP\",11,\"In\"\n"
        // Once more: a link is made once.
        "C:\"OO\",13,0\nC:\"OD\",12,11\nC:\"OP\",12,11,\"In\"\nC:\"PP\",12,\"Out\",11,\"In\"\n",
        mScene);
    EXPECT_EQ(mScene->GetRootNode()->GetChild(0), node);
    EXPECT_EQ(mScene->GetRootNode()->GetChildCount(), 1);
    ASSERT_EQ(a->RootProperty.GetSrcCount(), 2);
    EXPECT_EQ(a->GetSrcObject(0), b);
    EXPECT_EQ(a->RootProperty.GetSrcProperty(0), out);
    // One source each from "OP", "PP" and "EP", in the order of the records. Had the repeated
    // records counted, there would be 5.
    ASSERT_EQ(in.GetSrcCount(), 3);
    EXPECT_EQ(in.GetSrc(0).GetFbxObject(), b);
    EXPECT_EQ(in.GetSrc(1), out);
    EXPECT_EQ(in.GetSrc(2).GetFbxObject(), mScene);
}

TEST_F(Fbx7ConnectionsTest, PassesOverLinksToNothing) {
    FbxObject* a = NewObject("A", 11);
    FbxObject* b = NewObject("B", 12);
    const FbxProperty in = NewProperty(a, "In");
    // Unknown ids, an object linked to itself, kinds in lower case or unknown, missing fields and
    // names that match no property all have to be passed over. Names are compared with their case,
    // so "in" doesn't find "In". The last record is good in spite of the block after it and makes
    // the one link that is counted below.
    Read(
        "C:\"OO\",99,11\nC:\"OO\",12,99\nC:\"OO\",11,11\nC:\"oo\",12,11\nC:\"XX\",12,11\nC:5\nC: "
        "\"OO\"\n"
        "C:\"OP\",12,11,\"in\"\nC:\"OP\",12,11\nC:\"PP\",12,\"Out\",11,\"In\"\nC: "
        "\"PP\",99,\"Out\",11,\"In\"\n"
        "C:\"PO\",12,\"\",11\nC:\"OO\",-1,9223372036854775807\nC:\"OO\",12,11 {\nC:\"OO\",11,12\n}\n",
        mScene);
    EXPECT_EQ(in.GetSrcCount(), 0);
    EXPECT_EQ(a->RootProperty.GetSrcCount(), 1);
    EXPECT_EQ(a->GetSrcObject(), b);
    // The record inside the braces would have linked A to B; it must not be taken for one of the
    // section.
    EXPECT_EQ(b->RootProperty.GetSrcCount(), 0);
}

TEST_F(Fbx7ConnectionsTest, TexturesMakeTheChannelsThatAMaterialLacks) {
    FbxSurfaceMaterial* material = FbxSurfaceLambert::Create(mScene, "Cloth");
    FbxFileTexture* texture = FbxFileTexture::Create(mScene, "Wood");
    mReaderImpl->AddObjectId(11, material);
    mReaderImpl->AddObjectId(12, texture);
    const FbxObject* other = NewObject("Other", 13);
    // A missing channel is made only when the source is a texture and the end is a material. The
    // last two records each break one half of that rule, and no property may come from them.
    Read(
        "C:\"OP\",12,11,\"SpecularColor\"\nC:\"OP\",12,11,\"Shader|Base\"\nC:\"OP\",12,11,\"Opacity\"\n"
        "C:\"OP\",12,11,\"\"\nC:\"OP\",13,11,\"NoTexture\"\nC:\"OP\",12,13,\"NoMaterial\"\n",
        mScene);
    for (const char* name : {"SpecularColor", "Shader|Base", "Opacity"}) {
        const FbxProperty channel = material->RootProperty.FindHierarchical(name);
        EXPECT_EQ(channel.GetSrcObject(), texture) << name;
        // A new channel starts at 1. Opacity holds a single number, which reads as (1, 1, 1) when
        // three are asked for.
        EXPECT_EQ(channel.Get<FbxDouble3>(), FbxDouble3(1, 1, 1)) << name;
    }
    EXPECT_EQ(material->RootProperty.Find("Opacity").GetPropertyDataType(), FbxDoubleDT);
    EXPECT_FALSE(material->RootProperty.Find("NoTexture").IsValid());
    EXPECT_FALSE(other->RootProperty.Find("NoMaterial").IsValid());
}

// Documents inside one another in a circle would keep every walk over them going, and their end as well.
TEST_F(Fbx7ConnectionsTest, RefusesDocumentsInACircle) {
    std::vector<FbxDocument*> documents;
    for (int i = 0; i < 3; ++i) {
        documents.push_back(FbxDocument::Create(mManager, "Inner"));
        mReaderImpl->AddObjectId(21 + i, documents.back());
    }
    FbxObject* member = FbxObject::Create(documents[0], "Member");
    mReaderImpl->AddObjectId(31, member);
    mReaderImpl->AddObjectId(1, mScene);
    mReaderImpl->AddObjectId(24, FbxDocument::Create(mManager, "Apart"));
    // The first three records nest 21 in the scene, 22 in 21 and 23 in 22. The next would close
    // the circle, and 31 is a member of 21, so 21 can't go there either. The rest try to put the
    // scene itself somewhere, and even 24, which lies outside the circle, is refused.
    Read(
        "C:\"OO\",21,1\nC:\"OO\",22,21\nC:\"OO\",23,22\nC:\"OO\",21,23\nC:\"OO\",21,31\nC:\"OO\",1,23\n"
        "C:\"OO\",1,31\nC:\"OO\",1,0\nC:\"OO\",1,24\n",
        mScene);
    EXPECT_EQ(documents[0]->GetDocument(), mScene);
    EXPECT_EQ(documents[1]->GetDocument(), documents[0]);
    EXPECT_EQ(documents[2]->GetDocument(), documents[1]);
    EXPECT_EQ(documents[0]->GetDstObjectCount(), 1);
    EXPECT_EQ(mScene->GetDstObjectCount(), 0);
    EXPECT_EQ(mScene->GetRootNode()->GetSrcObjectCount(), 0);
}

TEST_F(Fbx7ConnectionsTest, StaysQuickWithDocumentsNestedByTheThousand) {
    std::string records;
    for (int i = 0; i < 1000; ++i) {
        mReaderImpl->AddObjectId(100 + i, FbxDocument::Create(mManager, "Inner"));
        // Puts each document into the one before it, so with every link made, id 1099 would lie
        // 999 deep.
        if (i > 0) records += "C:\"OO\"," + std::to_string(100 + i) + "," + std::to_string(99 + i) + "\n";
    }
    Read(records, mScene);
    int depth = 0;
    // Walks up from id 250 to id 100, which lies in no document: 250 - 100 = 150 steps.
    for (const FbxObject* next = mReaderImpl->FindObject(250); (next = next->GetDocument()); ++depth) {
    }
    EXPECT_EQ(depth, 150);
    for (int i = 0; i < 1000; ++i) {
        depth = 0;
        for (const FbxObject* next = mReaderImpl->FindObject(100 + i); (next = next->GetDocument());
             ++depth) {
        }
        // Nesting has a limit, and links that go beyond it aren't made. That bounds each walk
        // upwards at 200 steps, however long the chain in the file is.
        ASSERT_LE(depth, 200);
    }
}

}  // namespace
}  // namespace fbxsdk
