// Object records: what is made of each kind, and how they find one another.
#include "fbxsdk/document/fbxdisplaylayer.h"
#include "fbxsdk/document/fbxselectionset.h"
#include "fbxsdk/fileio/fbx/fbxruntimeclass.h"
#include "fbxsdk/fileio/fbxprogress.h"
#include "fbxsdk/nodes/fbxgenericnode.h"
#include "fbxsdk/nodes/fbxnull.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7graphtest.h"

namespace fbxsdk {
namespace {

// Wraps records in an "Objects" section, runs ReadObjectSection over it and then looks the results
// up by the ids that the records gave. The ids stay in mReaderImpl after a read, so a test that
// uses an id again has to clear mIdToObject first.
class Fbx7ObjectsTest : public Fbx7GraphTest {
protected:
    // Whether the section was read to its end.
    bool Read(const std::string& records, FbxDocument* document,
              std::initializer_list<const char*> typeNames) {
        // Stays false if ReadFrom never gets as far as calling the function.
        bool isRead = false;
        ReadFrom("Objects:{\n" + records + "}\n", document, [&](FbxReaderFbx7_Impl& reader) {
            FbxDynamicArray<FbxString> names;
            for (const char* name : typeNames)
                names.PushBack(name);
            // Set inside the callback, just before the section is read, so that it is the reading
            // of objects that meets the failed status and not the steps before it.
            if (mStatusBefore != FbxStatus::eOk) mStatus.SetCode(mStatusBefore);
            isRead = reader.ReadObjectSection(document, names, mReferences);
        });
        return isRead;
    }
    FbxObject* Find(std::int64_t id) { return mReaderImpl->FindObject(id); }
    // An id without an object gives an empty text, so one comparison covers both the class and the
    // absence of an object.
    std::string ClassOf(std::int64_t id) { return Find(id) ? Find(id)->GetRuntimeClassId().GetName() : ""; }

    // Empty unless a test fills it before calling Read.
    KTypeReadReferences mReferences;
    FbxStatus::EStatusCode mStatusBefore = FbxStatus::eOk;
};

// An empty mClass means that the record is passed over: the read still succeeds, but no object is
// made and the document gains nothing.
TEST_F(Fbx7ObjectsTest, MakesEachKindOfObject) {
    const struct {
        const char* mType;
        const char* mSubType;
        const char* mClass;
    } cases[] = {
        {"Model", "Null", "FbxNode"},
        {"NodeAttribute", "Null", "FbxNull"},
        {"GenericNode", "", "FbxGenericNode"},
        {"Collection", "SelectionSet", "FbxSelectionSet"},
        {"Collection", "Other", "FbxCollection"},
        {"CollectionExclusive", "DisplayLayer", "FbxDisplayLayer"},
        {"Document", "", "FbxDocument"},
        {"ObjectMetaData", "", "FbxObjectMetaData"},
        {"AnimationStack", "", "FbxAnimStack"},
        {"AnimationLayer", "", "FbxAnimLayer"},
        {"AnimationCurveNode", "", "FbxAnimCurveNode"},
        {"AnimationCurve", "", "FbxAnimCurve"},
        {"Audio", "", "FbxAudio"},
        {"AudioLayer", "", "FbxAudioLayer"},
        {"Geometry", "Mesh", "FbxMesh"},
        {"Geometry", "Subdiv", "FbxSubDiv"},
        // No class knows these.
        {"Thing", "Odd", "Thing_Odd"},
        {"Thing", "", "Thing_"},
        // Kinds that have no readers.
        {"SceneInfo", "UserData", ""},
    };
    // Every kind is read into a scene and into a plain document, since either can own objects.
    for (FbxDocument* document :
         {static_cast<FbxDocument*>(mScene), FbxDocument::Create(mManager, "Plain")}) {
        std::int64_t id = 100;
        for (const auto& expected : cases) {
            SCOPED_TRACE(std::string(expected.mType) + " " + expected.mSubType);
            // The numbers start again at 101 for the second document, and a table still holding
            // the first one's objects would answer for them.
            mReaderImpl->mIdToObject.clear();
            // The first case gives Model: 101,"Prefix::Some name","Null" with an empty block. The
            // prefix is deliberately not the type's name: whatever stands before the "::" must be
            // cut off.
            const std::string record = std::string(expected.mType) + ": " + std::to_string(++id) +
                                       ",\"Prefix::Some name\",\"" + expected.mSubType + "\" {\n}\n";
            const int count = document->GetSrcObjectCount();
            EXPECT_TRUE(Read(record, document, {expected.mType}));
            EXPECT_EQ(ClassOf(id), expected.mClass);
            if (!Find(id)) {
                EXPECT_EQ(document->GetSrcObjectCount(), count);
                continue;
            }
            EXPECT_STREQ(Find(id)->GetName(), "Some name");
            EXPECT_EQ(Find(id)->GetDocument(), document);
        }
    }
}

TEST_F(Fbx7ObjectsTest, RegistersAnUnknownClassOnce) {
    // The null pointer only carries a type: it tells CheckRuntimeClass which class to build on
    // when neither name is known.
    const auto find = [&](const char* type, const char* subType) {
        return CheckRuntimeClass(static_cast<FbxNodeAttribute*>(nullptr), type, subType, *mManager);
    };
    const FbxClassId made = find("NodeAttribute", "Odd");
    EXPECT_STREQ(made.GetName(), "NodeAttribute_Odd");
    EXPECT_TRUE(made.Is(FbxNodeAttribute::ClassId));
    // Asking again must give the class made before, or two objects of one kind in a file would
    // differ in class.
    EXPECT_EQ(find("NodeAttribute", "Odd"), made);
    // One known name is enough, whether it stands as the type or as the subtype.
    EXPECT_EQ(find("Any", "FbxNull"), FbxNull::ClassId);
    EXPECT_EQ(find("FbxNull", "Any"), FbxNull::ClassId);
}

TEST_F(Fbx7ObjectsTest, ReadsTypeByTypeAndKeepsTheFirstOfAnId) {
    // Record 4 has no block, 8 has neither a block nor a type name without spaces, and the last
    // one has no values at all. None of them may make the read fail.
    const std::string records =
        "Unlisted:1,\"A\",\"\" {\n}\n"
        "GenericNode:2,\"A::First\",\"\" {\n}\n"
        "Document:3,\"Document::Inner\",\"\" {\n}\n"
        "GenericNode:2,\"A::Second\",\"\" {\n}\n"
        "GenericNode:4,\"A::NoBlock\",\"\"\n"
        "Rest of a text:8,\"A\",\"\"\n"
        "GenericNode:5,\"A::InDocument\",\"\",\"Doc\", 3 {\n}\n"
        "GenericNode:6,\"A::NotInNode\",\"\",\"Doc\", 2 {\n}\n"
        "GenericNode:7,\"A::Odd\",\"\",\"What\",\"Doc\", 3 {\n}\n"
        "GenericNode:{\n}\n";
    EXPECT_TRUE(Read(records, mScene, {"Document", "GenericNode"}));
    EXPECT_TRUE(Find(1)) << "not every program lists its types";
    // The second record with id 2 doesn't replace the object of the first.
    EXPECT_STREQ(Find(2)->GetName(), "First");
    EXPECT_TRUE(Find(4)) << "nor writes blocks without content";
    EXPECT_FALSE(Find(8));
    EXPECT_EQ(Find(5)->GetDocument(), Find(3));
    // Id 2 exists but is no document, so the object goes to the document being read.
    EXPECT_EQ(Find(6)->GetDocument(), mScene);
    // The unknown word "What" is stepped over, and the "Doc" pair after it still counts.
    EXPECT_EQ(Find(7)->GetDocument(), Find(3));
    // Index 1 asks for a second one, so at least two generic nodes have to hang on the scene
    // itself.
    EXPECT_TRUE(mScene->GetSrcObject<FbxGenericNode>(1));
    EXPECT_TRUE(Read("", mScene, {"GenericNode"}));
}

TEST_F(Fbx7ObjectsTest, ClonesWhatARecordRefersTo) {
    FbxNode* outside = FbxNode::Create(FbxDocument::Create(mManager, "Library"), "Outside");
    // Differs from a new node's translation, so that the clone can be seen to take its values from
    // here.
    outside->LclTranslation.Set(FbxDouble3(1, 2, 3));
    mReferences.AddReference(true, "R1", "Model::Outside", "Library", "Library", -1);
    mReferences.AddReference(false, "R2", "Model::Inside", "Scene", "Scene", 1);
    mReferences.AddReference(false, "R3", "Model::RootNode", "Scene", "Scene", 0);
    // Has to come after the references are added and before the read, which looks up R1 to R3 by
    // name.
    mReferences.ResolveForDocument(mScene, outside->GetDocument(), false);
    EXPECT_TRUE(
        Read("Model:1,\"Model::Inside\",\"Null\" {\n}\n"
             "Model:2,\"Model::A\",\"Null\",\"ReferenceTo\",\"R1\" {\n}\n"
             "Model:3,\"Model::B\",\"Null\",\"ReferenceTo\",\"R2\",\"Doc\", 0 {\n}\n"
             "Model:4,\"Model::C\",\"Null\",\"ReferenceTo\",\"R3\" {\n}\n"
             "Model:5,\"Model::D\",\"Null\",\"ReferenceTo\",\"Missing\" {\n}\n",
             mScene, {"Model"}));
    EXPECT_EQ(Find(2)->GetReferenceTo(), outside);
    // The name comes from the record while the values come from the original.
    EXPECT_STREQ(Find(2)->GetName(), "A");
    EXPECT_EQ(static_cast<FbxNode*>(Find(2))->LclTranslation.Get(), FbxDouble3(1, 2, 3));
    EXPECT_EQ(Find(3)->GetReferenceTo(), Find(1));
    EXPECT_EQ(Find(4)->GetReferenceTo(), mScene->GetRootNode());
    // A reference that can't be found costs only the link: the node itself is still made.
    EXPECT_EQ(Find(5)->GetReferenceTo(), nullptr);
    EXPECT_STREQ(outside->GetName(), "Outside");
}

TEST_F(Fbx7ObjectsTest, StopsWhenCancelledOrDamaged) {
    const std::string two = "GenericNode:1,\"A\",\"\" {\n}\nGenericNode:2,\"B\",\"\" {\n}\n";
    FbxProgress progress;
    progress.Cancel();
    mReaderImpl->mProgress = &progress;
    EXPECT_FALSE(Read(two, mScene, {"GenericNode"}));
    // The cancelled read still made the first object and stopped before the second.
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxGenericNode>(), 1);
    // Takes back both traces of the cancelled read, so that only the status can stop the next one.
    mReaderImpl->mProgress = nullptr;
    mReaderImpl->mStop = false;
    mStatusBefore = FbxStatus::eInvalidFile;
    EXPECT_FALSE(Read(two, mScene, {"GenericNode"}));
    // One node is left from the cancelled read, so this read also added just one before it
    // stopped.
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxGenericNode>(), 2);
}

}  // namespace
}  // namespace fbxsdk
