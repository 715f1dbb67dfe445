// The types that an FBX 7 file lists, with their templates, and what objects take from these.
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/document/fbxaudio.h"
#include "fbxsdk/document/fbxdisplaylayer.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxobjectmetadata.h"
#include "fbxsdk/nodes/fbxcamera.h"
#include "fbxsdk/nodes/fbxskeleton.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7recordtest.h"

namespace fbxsdk {
namespace {

// Tests the section that lists a file's object types, and the templates in it that give new
// objects their property values. On the writing side a scene is counted by type and the resulting
// text or table is compared. On the reading side hand-written records go through ReadDefinitions,
// which returns the type names and fills the reader's mTemplates; objects are then made from or
// merged with these. Since mTemplates outlives a single read, MakeFromTemplate empties it first.
class Fbx7DefinitionsTest : public Fbx7RecordTest {
protected:
    // The section without the contents of its templates.
    std::string WriteDefinitions(FbxDocument* document) {
        std::string text =
            WriteText([&](FbxWriterFbx7_Impl& writer) { writer.WriteObjectDefinition(document); });
        // Cuts from the brace that opens a template to the line break after both closing ones. The
        // brace of the ObjectType then follows right after the template's name, as the expected
        // text has it.
        for (std::size_t at; (at = text.find("{\nProperties70:")) != std::string::npos;)
            text.erase(at, text.find("\n}\n}\n", at) + 5 - at);
        return text;
    }
    std::vector<std::string> ReadDefinitions(const std::string& records) {
        FbxDynamicArray<FbxString> names;
        ReadText("Definitions:  {\n" + records + "\n}\n",
                 [&](FbxReaderFbx7_Impl& reader) { reader.ReadDefinitionSection(mScene, names); });
        return {names.begin(), names.end()};
    }
    // A new node merged with a template that holds these properties.
    FbxNode* MakeFromTemplate(const std::string& properties, const char* className = "FbxNode") {
        // A template left from an earlier call would win over the new one of the same class.
        mReaderImpl->mTemplates.Clear();
        ReadDefinitions(std::string("ObjectType: \"Model\" {\nPropertyTemplate: \"") + className +
                        "\" {\nProperties70:  {\n" + properties + "\n}\n}\n}");
        return CreateOrCloneReference<FbxNode>(*mManager, "Made", nullptr, mReaderImpl->mTemplates);
    }
};

TEST_F(Fbx7DefinitionsTest, ListsTypesInTheOrderOfTheirFirstObjects) {
    FbxSkeleton::Create(mScene, "Skeleton");
    NewNode("A");
    FbxCamera::Create(mScene, "Camera");
    // Objects that aren't savable don't count: the node is missing from the number of models, and
    // as the only audio object is hidden its type isn't listed at all.
    NewNode("Hidden")->SetObjectFlags(FbxObject::eSavable, false);
    FbxAudio::Create(mScene, "Hidden")->SetObjectFlags(FbxObject::eSavable, false);
    FbxDocument* child = FbxDocument::Create(mScene, "Child");
    // Objects inside a nested document count with the others, while the document itself gets no
    // entry.
    FbxAnimStack::Create(child, "Stack");
    FbxNode::Create(child, "B");
    // Its root node has a record, unlike that of the written scene.
    FbxScene::Create(mScene, "Inner");

    // The 8 is the sum of the counts. Two global settings come from the written scene and Inner,
    // two attributes from skeleton and camera, three models from A, B and the root of Inner, and
    // one stack from Child. Skeleton and camera share an entry, whose template is that of the
    // class met first.
    const std::string expected =
        "Definitions:{\nVersion:100\nCount:8\n"
        "ObjectType:\"GlobalSettings\" {\nCount:2\n}\n"
        "ObjectType:\"NodeAttribute\" {\nCount:2\nPropertyTemplate:\"FbxSkeleton\" }\n"
        "ObjectType:\"Model\" {\nCount:3\nPropertyTemplate:\"FbxNode\" }\n"
        "ObjectType:\"AnimationStack\" {\nCount:1\nPropertyTemplate:\"FbxAnimStack\" }\n"
        "}\n";
    EXPECT_EQ(WriteDefinitions(mScene), expected);
    // A second file of the same writer counts anew.
    EXPECT_EQ(WriteDefinitions(mScene), expected);
}

TEST_F(Fbx7DefinitionsTest, KnowWhichTypesAreWrittenAndHaveATemplate) {
    FbxDisplayLayer::Create(mScene, "Layer");
    FbxObjectMetaData::Create(mScene, "MetaData");
    // No record holds such a member.
    FbxDocumentInfo::Create(mScene, "Info");
    // The types have to be collected before the second call can mark them.
    mWriterImpl->BuildObjectDefinition(mScene);
    mWriterImpl->SetObjectWriteSupport();
    const KTypeDefinition& definitions = mWriterImpl->mDefinitions;
    const auto find = [&](const FbxClassId& classId) {
        return definitions.GetDefinitionFromName(classId.GetFbxFileTypeName(true));
    };
    // The third type is that of the scene's global settings.
    ASSERT_EQ(definitions.GetDefinitionCount(), 3);
    EXPECT_TRUE(find(FbxDisplayLayer::ClassId)->mHasTemplate);
    EXPECT_TRUE(find(FbxObjectMetaData::ClassId)->mHasTemplate);
    EXPECT_FALSE(find(FbxGlobalSettings::ClassId)->mHasTemplate);
    EXPECT_EQ(find(FbxDocumentInfo::ClassId), nullptr);
    // Names are told apart by case.
    EXPECT_EQ(definitions.GetDefinitionFromName("globalsettings"), nullptr);
}

TEST_F(Fbx7DefinitionsTest, ReadsEachTypeOnce) {
    // Character is left out of the list and the second Model adds nothing. Entries without a block
    // count like the others.
    EXPECT_EQ(ReadDefinitions("ObjectType: \"Model\" {\nCount: 1\n}\nObjectType: \"Character\" {\n}\n"
                              "ObjectType: \"Constraint\"\nObjectType: \"Model\"\nObjectType: \"Audio\""),
              (std::vector<std::string>{"Model", "Constraint", "Audio"}));
}

TEST_F(Fbx7DefinitionsTest, OrdersTypesByWhatNeedsWhat) {
    FbxDynamicArray<FbxString> names;
    for (const char* name : {"Folder", "Geometry", "Constraint", "Video", "Model", "Clip", "Material", "Pose",
                             "NodeAttribute", "Texture", "TimelineX"})
        names.PushBack(name);
    // Sorts the list in place: Folder goes in first and comes out last, NodeAttribute goes in
    // ninth and comes out first, ahead of the models that use it.
    FbxReaderFbx7_Impl::OrderTypeInfoSection(names);
    EXPECT_EQ((std::vector<std::string>(names.begin(), names.end())),
              (std::vector<std::string>{"NodeAttribute", "Model", "Material", "Texture", "Video", "Geometry",
                                        "Pose", "Constraint", "TimelineX", "Clip", "Folder"}));
}

TEST_F(Fbx7DefinitionsTest, CountsTypesForTheStatistics) {
    ReadText("Definitions:  {\nObjectType: \"Model\" {\nCount: 7\n}\nObjectType: \"Character\" {\n}\n}\n",
             [](FbxReaderFbx7_Impl& reader) {
                 reader.mContainer->ProjectCloseSection();
                 reader.ReadDefinitionSectionForStats();
             });
    ASSERT_TRUE(mReaderImpl->mStatistics);
    // Character counts here, although ReadDefinitions leaves it out.
    ASSERT_EQ(mReaderImpl->mStatistics->GetNbItems(), 2);
    FbxString name;
    int count = 0;
    mReaderImpl->mStatistics->GetItemPair(0, name, count);
    EXPECT_STREQ(name, "Model");
    EXPECT_EQ(count, 7);
    mReaderImpl->mStatistics->GetItemPair(1, name, count);
    EXPECT_STREQ(name, "Character");
    // The variable still held 7, so the 0 was really set for an entry without a count.
    EXPECT_EQ(count, 0);
}

TEST_F(Fbx7DefinitionsTest, ObjectsTakeWhatTheirTemplateSets) {
    const FbxNode* node = MakeFromTemplate(
        "P: \"Lcl Scaling\", \"Lcl Scaling\", \"\", \"AH\",2,2,2\n"
        "P: \"Lcl Rotation\", \"Lcl Rotation\", \"\", \"A\",0,0,0\n"
        "P: \"group\", \"Compound\", \"\", \"\"\n"
        "P: \"group|size\", \"int\", \"Integer\", \"U\",5,1,9");
    EXPECT_STREQ(node->GetName(), "Made");
    EXPECT_EQ(node->LclScaling.Get(), FbxDouble3(2, 2, 2));
    EXPECT_TRUE(node->LclScaling.GetFlag(FbxPropertyFlags::eHidden));
    // The template's rotation equals the class default, so the property must not pass for changed.
    EXPECT_FALSE(node->LclRotation.Modified());
    // The compound comes before its member in the template, and the path finds the member below
    // it. Its numbers are the value, then the lower and upper limit.
    const FbxProperty size = node->RootProperty.FindHierarchical("group|size");
    EXPECT_EQ(size.Get<int>(), 5);
    EXPECT_EQ(size.GetMaxLimit(), 9);
    EXPECT_TRUE(size.GetFlag(FbxPropertyFlags::eUserDefined));
    // Other objects of the class have nothing to do with it.
    EXPECT_EQ(NewNode("Other")->LclScaling.Get(), FbxDouble3(1, 1, 1));
}

TEST_F(Fbx7DefinitionsTest, ATemplateServesItsOwnClassOnly) {
    const char* scaling = "P: \"Lcl Scaling\", \"Lcl Scaling\", \"\", \"A\",2,2,2";
    // FbxNode derives from FbxObject, but a template of the base class isn't passed down. An
    // unknown class name does no harm either: the node is made with its defaults.
    EXPECT_EQ(MakeFromTemplate(scaling, "FbxObject")->LclScaling.Get(), FbxDouble3(1, 1, 1));
    EXPECT_EQ(MakeFromTemplate(scaling, "FbxUnheardOf")->LclScaling.Get(), FbxDouble3(1, 1, 1));
    MakeFromTemplate(scaling);
    // The first template of a class stays.
    FbxNode* second = FbxNode::Create(mManager, "Second");
    mManager->UnregisterObject(second);
    // The answer is true although the first template is kept. The plain node below shows it: it
    // gets the 2,2,2 of the first and not the 1,1,1 of this one.
    EXPECT_TRUE(mReaderImpl->mTemplates.AddClassId(FbxNode::ClassId, second));
    FbxNode* changed = NewNode("Changed");
    changed->LclScaling.Set(FbxDouble3(3, 3, 3));
    // A value that was set on the object before goes ahead of the template.
    EXPECT_TRUE(mReaderImpl->mTemplates.MergeWithTemplate(changed));
    EXPECT_EQ(changed->LclScaling.Get(), FbxDouble3(3, 3, 3));
    FbxNode* plain = NewNode("Plain");
    EXPECT_TRUE(mReaderImpl->mTemplates.MergeWithTemplate(plain));
    EXPECT_EQ(plain->LclScaling.Get(), FbxDouble3(2, 2, 2));
}

// Files name the class, so that a document, a reader's own tool or an abstract class can come up.
TEST_F(Fbx7DefinitionsTest, AnyClassCanHaveATemplate) {
    std::string records;
    // Walks through the registered classes, starting from an invalid id and ending at the next
    // invalid one.
    for (FbxClassId classId = FbxManager::GetNextFbxClass(FbxClassId()); classId.IsValid();
         classId = FbxManager::GetNextFbxClass(classId)) {
        const std::string name = classId.GetName();
        records += "ObjectType: \"" + name + "\" {\nPropertyTemplate: \"" + name +
                   "\" {\nProperties70:  {\nP: \"x\", \"int\", \"\", \"\",1\n}\n}\n}\n";
    }
    // Makes sure that the walk found classes at all, as an empty list would pass the rest
    // unnoticed.
    EXPECT_GT(ReadDefinitions(records).size(), 40u);
    FbxNode* node = NewNode("Node");
    EXPECT_TRUE(mReaderImpl->mTemplates.MergeWithTemplate(node));
    EXPECT_EQ(node->RootProperty.Find("x").Get<int>(), 1);
    mReaderImpl->mTemplates.Clear();
    // Dropping templates of document and scene classes must leave the live scene alone.
    EXPECT_STREQ(mScene->GetRootNode()->GetName(), "RootNode");
}

TEST_F(Fbx7DefinitionsTest, AReferenceThatCannotBeLoadedIsLeftAlone) {
    FbxNode* original = NewNode("Original");
    original->LclScaling.Set(FbxDouble3(5, 5, 5));
    const auto make = [&] {
        return CreateOrCloneReference<FbxNode>(*mManager, "Copy", original, mReaderImpl->mTemplates);
    };
    FbxNode* copy = make();
    // While the original is loaded the copy refers to it and shows its values.
    EXPECT_EQ(copy->GetReferenceTo(), original);
    EXPECT_STREQ(copy->GetInitialName(), "Copy");
    EXPECT_EQ(copy->LclScaling.Get(), FbxDouble3(5, 5, 5));

    original->SetObjectFlags(FbxObject::eContentLoaded, false);
    copy = make();
    // With the content unloaded a separate object without a reference comes out. Neither may the
    // original be handed back as the copy, nor may it take over the copy's name.
    ASSERT_NE(copy, original);
    EXPECT_EQ(copy->GetReferenceTo(), nullptr);
    EXPECT_STREQ(original->GetName(), "Original");
}

}  // namespace
}  // namespace fbxsdk
