// Objects that refer to objects of other documents: their order, their names in the file, and how a file
// takes in what it refers to.
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxlibrary.h"
#include "fbxsdk/fileio/fbxioevents.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7graphtest.h"

namespace fbxsdk {
namespace {

// Checks how references between objects of different documents are collected, written, read back
// and taken in for a write. Tests build reference clones with Refer, whose originals lie in
// mScene, in a document inside it, in mOther outside it, or in no document. References and Header
// turn written records into text, while Members shows the nesting of documents. The tests of
// taking in work on mWriterImpl directly and compare Members before CollapseExternalObjects, after
// it and after RemoveCollapsedExternalObjects.
class Fbx7ReferencesTest : public Fbx7GraphTest {
protected:
    void SetUp() override {
        Fbx7GraphTest::SetUp();
        mOther = FbxDocument::Create(mManager, "Other");
    }
    // The clone is made in the document "from" and refers to "to", which may itself be a clone. It
    // gets a name of its own so that the expected texts can tell it from its original.
    static FbxObject* Refer(FbxObject* to, FbxDocument* from, const char* name) {
        FbxObject* clone = to->Clone(FbxObject::eReferenceClone, from);
        clone->SetName(name);
        return clone;
    }
    std::string References(FbxDocument* document) {
        return Written(document, [&](FbxWriterFbx7_Impl& writer) {
            // A fresh table for each call, so numbering starts again at Reference_1. It has to be
            // filled before Header is asked about clones, whose records name these entries.
            writer.mReferences = std::make_unique<KTypeWriteReferences>();
            EXPECT_TRUE(writer.WriteReferenceSection(document, *writer.mReferences));
        });
    }
    std::string Header(FbxObject* object) {
        return Written(mScene, [&](FbxWriterFbx7_Impl& writer) {
            // The field is closed only when the writer reports that it opened one. For a clone
            // whose original has no entry in the reference section nothing is written, and the
            // result is an empty string.
            if (writer.WriteObjectHeaderAndReferenceIfAny(object, "Record", "Sub"))
                writer.mContainer->FieldWriteEnd();
        });
    }
    // The names of a document's members, and in brackets behind a document's name those of its own.
    static std::string Members(const FbxDocument* document) {
        std::string names;
        for (int i = 0; i < document->GetSrcObjectCount(); ++i) {
            const FbxObject* member = document->GetSrcObject(i);
            names += (names.empty() ? "" : " ") + std::string(member->GetName());
            // Goes down into each inner document without remembering where it has been, so it must
            // not be called while documents contain each other in a circle.
            if (member->Is<FbxDocument>())
                names += "(" + Members(static_cast<const FbxDocument*>(member)) + ")";
        }
        return names;
    }

    FbxDocument* mOther = nullptr;
};

TEST_F(Fbx7ReferencesTest, CollectsAnObjectAfterTheOneThatItRefersTo) {
    FbxDocument* inner = FbxDocument::Create(mScene, "Inner");
    FbxObject* original = FbxNode::Create(inner, "Original");
    FbxObject* first = Refer(original, mScene, "First");
    // A clone of a clone, so it lies two steps from Original and gets depth 2.
    Refer(first, mScene, "Second");
    // Objects that aren't savable are collected all the same: Plain is in the expected list.
    FbxNode::Create(mScene, "Plain")->SetObjectFlags(FbxObject::eSavable, false);
    // Made last, but its depth of 1 puts it before Second.
    Refer(original, inner, "Third");
    // Two documents in a circle.
    inner->ConnectSrcObject(mScene);

    KReferenceDepths objects;
    FbxNode* root = mScene->GetRootNode();
    // The filter only leaves out the root node. Inner itself isn't listed either, though what it
    // holds is.
    CollectObjectsByDepth(mScene, objects, static_cast<FbxNode*>(nullptr),
                          [&](const FbxObject* object) { return object != root; });
    std::string names;
    for (const KReferenceDepth& entry : objects)
        names += entry.mObject->GetName() + std::to_string(entry.mDepth) + " ";
    // Depth decides first. At equal depth the scene's own objects come before those of Inner:
    // Plain before Original, First before Third.
    EXPECT_EQ(names, "Plain0 Original0 First1 Third1 Second2 ");
    // Opens the circle again before the documents are torn down.
    inner->DisconnectSrcObject(mScene);
}

TEST_F(Fbx7ReferencesTest, NamesWhatObjectsReferTo) {
    FbxDocument* inner = FbxDocument::Create(mScene, "Inner");
    FbxLibrary* library = FbxLibrary::Create(mOther, "Library");
    library->GetDocumentInfo()->SrcDocumentUrl.Set("sub/../library.fbx");
    FbxNode* inside = FbxNode::Create(inner, "Inside");
    FbxNode* outside = FbxNode::Create(library, "Outside");
    FbxObject* toInside = Refer(inside, mScene, "ToInside");
    FbxObject* toOutside = Refer(outside, mScene, "ToOutside");
    // A second clone of the same original, from another document. It adds no entry: the section
    // has one for each original, not one for each clone.
    Refer(outside, inner, "ToOutside2");
    FbxObject* toRoot = Refer(mScene->GetRootNode(), mScene, "ToRoot");
    // The original belongs to the manager but to no document, so there is no path to write for it.
    // It gets no entry, and its clone no header.
    FbxObject* homeless = Refer(FbxObject::Create(mManager, "Homeless"), mScene, "ToHomeless");

    const std::string text = References(mScene);
    EXPECT_NE(text.find("FilePathUrl:\""), std::string::npos) << text;
    // Only the end of the path is compared, because what stands before the file name depends on
    // where the test runs.
    EXPECT_NE(text.find("library.fbx\" {\nObjectType:\"Library\"\nDocumentPath:\"Other\",\"Library\"\n}\n"),
              std::string::npos)
        << text;
    // The external entry comes first and names its object without an id. The internal ones carry
    // the id as well, which is 0 for the root node, and their path starts at the scene itself.
    EXPECT_EQ(text.substr(text.find("Reference:")),
              "Reference:\"Reference_1\",\"External\" {\n"
              "Object:\"Model::Outside\"\n"
              "DocumentPath:\"Other\",\"Library\"\n}\n"
              "Reference:\"Reference_2\",\"Internal\" {\n"
              "Object:Inside,\"Model::Inside\"\n"
              "DocumentPath:\"Scene\",\"Inner\"\n}\n"
              "Reference:\"Reference_3\",\"Internal\" {\n"
              "Object:0,\"Model::RootNode\"\n"
              "DocumentPath:\"Scene\"\n}\n}\n");

    EXPECT_EQ(Header(mScene->GetRootNode()), "Record:0,\"Model::RootNode\",\"Sub\"\n");
    // An object of an inner document also names that document behind "Doc"; those directly in the
    // scene don't.
    EXPECT_EQ(Header(inside), "Record:Inside,\"Model::Inside\",\"Sub\",\"Doc\",Inner\n");
    EXPECT_EQ(Header(toInside),
              "Record:ToInside,\"Model::ToInside\",\"Sub\",\"ReferenceTo\",\"Reference_2\"\n");
    EXPECT_EQ(Header(toOutside),
              "Record:ToOutside,\"Model::ToOutside\",\"Sub\",\"ReferenceTo\",\"Reference_1\"\n");
    EXPECT_EQ(Header(toRoot), "Record:ToRoot,\"Model::ToRoot\",\"Sub\",\"ReferenceTo\",\"Reference_3\"\n");
    EXPECT_EQ(Header(homeless), "");

    // What was written finds its objects again.
    ReadFrom(text, mScene, [&](FbxReaderFbx7_Impl& reader) {
        KTypeReadReferences references;
        EXPECT_TRUE(reader.ReadReferenceSection(mScene, references));
        EXPECT_FALSE(references.AreAllExternalReferencesResolved());
        // The external entry stays open until a document is offered in which its path can be
        // followed. Here mOther holds Library, and that holds Outside.
        references.ResolveForDocument(mScene, mOther, false);
        EXPECT_TRUE(references.AreAllExternalReferencesResolved());
        EXPECT_EQ(reader.FindReference("Reference_1", references), outside);
        EXPECT_EQ(reader.FindReference("Reference_3", references), mScene->GetRootNode());
        // A name that the section doesn't hold gives null.
        EXPECT_EQ(reader.FindReference("Reference_4", references), nullptr);
    });
}

TEST_F(Fbx7ReferencesTest, ReadsDocumentPathsInBothForms) {
    struct Handler : FbxEventHandler {
        int GetHandlerEventType() override { return FbxEventReferencedDocument::GetStaticTypeId(); }
        void FunctionCall(const FbxEventBase& base) override {
            const auto& event = static_cast<const FbxEventReferencedDocument&>(base);
            // One line for each event: file, object type, parent path and document name, with a
            // bar between them.
            mSeen += std::string(event.mFilePathUrl) + "|" + event.mObjectType.Buffer() + "|" +
                     event.mParentPath.Buffer() + "|" + event.mDocumentName.Buffer() + "\n";
        }
        FbxListener* GetListener() override { return nullptr; }
        std::string& mSeen;
        explicit Handler(std::string& seen) : mSeen(seen) {}
    };
    std::string seen;
    mScene->AddListener(*new Handler(seen));
    // The first reference gives its path as nested Document blocks, the second in a single
    // DocumentPath record. Both are called R, to show which one is kept. Two records lack a block.
    const std::string text =
        "References:{\n"
        "Reference:\"R\",\"External\" {\nObject:\"Model::A\"\nDocument:\"X\" {\nDocument:\"Y\" "
        "{\nDocument: "
        "\"Z\" {\n}\n}\n}\n}\n"
        "Reference:\"R\",\"External\" {\nObject:\"Model::B\"\nDocumentPath:\"X\"\n}\n"
        "Reference:\"NoBlock\",\"External\"\n"
        "FilePathUrl:\"z.fbx\" {\nObjectType:\"Scene\"\nDocumentPath:\"X\",\"Y\",\"Z\"\n}\n"
        "FilePathUrl:\"x.fbx\" {\nDocumentPath:\"X\"\n}\n"
        "FilePathUrl:\"y.fbx\" {\nDocumentPath:\"X\",\"Y\"\n}\n"
        "FilePathUrl:\"none.fbx\"\n"
        "}\n";
    ReadFrom(text, mScene, [&](FbxReaderFbx7_Impl& reader) {
        KTypeReadReferences references;
        reader.ReadReferenceSection(mScene, references);
        FbxString name;
        // These start with values other than those expected below, so the checks show that the
        // call has set each of them.
        std::int64_t id = 0;
        bool isExternal = false;
        FbxObject* object = mScene;
        ASSERT_TRUE(references.GetReferenceResolution("R", name, id, isExternal, object));
        // The first entry named R stays; the second, for Model::B, doesn't replace it.
        EXPECT_STREQ(name, "Model::A");
        EXPECT_EQ(id, -1);
        EXPECT_TRUE(isExternal);
        EXPECT_EQ(object, nullptr);
        // A reference without a block leaves no entry.
        EXPECT_FALSE(references.GetReferenceResolution("NoBlock", name, id, isExternal, object));
    });
    // The last part of a path is the document's name, and those before it are joined to the parent
    // path: X, Y, Z gives "X::Y" and "Z", while X alone has an empty parent. No line is expected
    // for y.fbx, whose path X, Y is the full path of no reference above, nor for none.fbx, which
    // has no block.
    EXPECT_EQ(seen, "z.fbx|Scene|X::Y|Z\nx.fbx|||X\n");
}

TEST_F(Fbx7ReferencesTest, FindsInternalObjectsOnlyInTheFile) {
    FbxDocument* namesake = FbxDocument::Create(mManager, "Scene");
    // Same document name and same node name as the entry below, so a search by name would find
    // this node.
    FbxNode::Create(namesake, "A");
    KTypeReadReferences references;
    references.AddReference(false, "Reference_1", "Model::A", "Scene", "Scene", 5);
    references.ResolveForDocument(mScene, namesake, false);
    // Made only after the resolving, so it can be found through its id 5 alone.
    FbxNode* own = NewNode("A");
    mReaderImpl->AddObjectId(5, own);
    EXPECT_EQ(mReaderImpl->FindReference("Reference_1", references), own);
}

TEST_F(Fbx7ReferencesTest, TakesExternalObjectsInForTheTimeOfAWrite) {
    FbxDocument* library = FbxDocument::Create(mOther, "Library");
    FbxObject* material = FbxObject::Create(library, "Material");
    FbxObject* texture = FbxObject::Create(library, "Texture");
    FbxObject* image = FbxObject::Create(mManager, "Image");
    // Texture hangs on a property of Material, not on the object itself. Both kinds of connection
    // have to be followed for Texture and Image to come along.
    FbxProperty::Create(material, FbxDoubleDT, "Color").ConnectSrcObject(texture);
    texture->ConnectSrcObject(image);
    // Makes sure that Image belongs to no document, whatever the connection did, as the end of the
    // test expects it to be so again.
    image->SetDocument(nullptr);
    image->ConnectSrcObject(material);  // a circle
    // Nothing connects this one to Material, so it has to stay in its library.
    FbxObject::Create(library, "Unused");
    Refer(material, mScene, "Clone");
    const std::string scene = Members(mScene);

    mWriterImpl->SetDocument(mScene);
    ASSERT_TRUE(mWriterImpl->CollapseExternalObjects(mScene));
    // The objects themselves move. The documents around them are made anew under Externals with
    // the same names, while the real Other and Library stay in place with what wasn't needed.
    EXPECT_EQ(Members(mScene), scene + " Externals(Other(Library(Material Texture Image)))");
    EXPECT_EQ(Members(mOther), "Library(Unused)");
    // Material now lies in the new Library, whose info keeps the address of the original document
    // in a property.
    FbxDocumentInfo* info = material->GetDocument()->GetDocumentInfo();
    EXPECT_TRUE(info->RootProperty.Find("Original_SrcDocumentUrl").IsValid());
    // Refused as long as the objects of the first call haven't been put back.
    EXPECT_FALSE(mWriterImpl->CollapseExternalObjects(mScene));

    mWriterImpl->RemoveCollapsedExternalObjects();
    EXPECT_EQ(Members(mScene), scene);
    // Objects return to the end of their document: Library began as Material, Texture, Unused.
    EXPECT_EQ(Members(mOther), "Library(Unused Material Texture)");
    EXPECT_EQ(image->GetDocument(), nullptr);
    // Moving there and back leaves the connections between the objects alone.
    EXPECT_EQ(texture->GetSrcObject(), image);
}

TEST_F(Fbx7ReferencesTest, TakesInWhatBelongsToNoDocument) {
    FbxObject* original = FbxObject::Create(mManager, "Original");
    Refer(original, mScene, "Clone");
    const std::string scene = Members(mScene);
    mWriterImpl->SetDocument(mScene);
    ASSERT_TRUE(mWriterImpl->CollapseExternalObjects(mScene));
    // Without a document there is no path to rebuild, so the object lies directly under Externals.
    EXPECT_EQ(Members(mScene), scene + " Externals(Original)");
    mWriterImpl->RemoveCollapsedExternalObjects();
    EXPECT_EQ(Members(mScene), scene);
    EXPECT_EQ(original->GetDocument(), nullptr);
}

TEST_F(Fbx7ReferencesTest, LeavesInternalObjectsWhereTheyAre) {
    FbxDocument* inner = FbxDocument::Create(mScene, "Inner");
    // References in both directions, from the scene into its inner document and from there out to
    // the scene. Neither leaves the scene, so nothing is taken in and Externals isn't made.
    Refer(FbxObject::Create(inner, "Inside"), mScene, "Clone");
    Refer(FbxObject::Create(mScene, "Around"), inner, "Clone");
    const std::string scene = Members(mScene);
    mWriterImpl->SetDocument(mScene);
    ASSERT_TRUE(mWriterImpl->CollapseExternalObjects(mScene));
    EXPECT_EQ(Members(mScene), scene);

    // Also those that an external one draws on, and the document itself.
    FbxObject* outside = FbxObject::Create(mOther, "Outside");
    // Outside is external but leads back to an object of the scene and, through a property, to the
    // scene itself. Following connections must stop at both.
    outside->ConnectSrcObject(mScene->RootProperty.FindSrcObject("Around"));
    FbxProperty::Create(outside, FbxDoubleDT, "P").ConnectSrcObject(mScene);
    Refer(outside, inner, "Clone");
    const std::string before = Members(mScene);
    // Allowed without a removal in between, since the call above took nothing in.
    ASSERT_TRUE(mWriterImpl->CollapseExternalObjects(mScene));
    EXPECT_EQ(Members(mScene), before + " Externals(Other(Outside))");
    // Had the scene been moved as well, it would now have a document around it.
    EXPECT_EQ(mScene->GetDocument(), nullptr);
    mWriterImpl->RemoveCollapsedExternalObjects();
    EXPECT_EQ(Members(mScene), before);
}

}  // namespace
}  // namespace fbxsdk
