// What groups objects: selections, layers, containers, and references to other scenes.
#include "fbxsdk/document/fbxcontainer.h"
#include "fbxsdk/document/fbxcontainertemplate.h"
#include "fbxsdk/document/fbxdisplaylayer.h"
#include "fbxsdk/document/fbxobjectmetadata.h"
#include "fbxsdk/document/fbxscenereference.h"
#include "fbxsdk/document/fbxselectionnode.h"
#include "fbxsdk/document/fbxselectionset.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7graphtest.h"

namespace fbxsdk {
namespace {

// Copies the array into a vector, which the test macros can compare as a whole and print when it
// differs.
std::vector<int> Values(const FbxArray<int>& array) {
    return {array.begin(), array.end()};
}

class Fbx7CollectionRecordsTest : public Fbx7GraphTest {};

TEST_F(Fbx7CollectionRecordsTest, WritesSelections) {
    FbxSelectionSet* set = FbxSelectionSet::Create(mScene, "Set");
    FbxSelectionNode* points = FbxSelectionNode::Create(mScene, "Points");
    // The whole node is added before the selection node, yet the record expected below lists the
    // selection node first: members are not written in the order of adding here.
    set->AddMember(NewNode("Whole"));
    set->AddMember(points);
    points->SetSelectionObject(NewNode("Part"));
    points->mIsTheNodeInSet = true;
    // Out of order on purpose: the record has to keep 3,1,4 as added and not sort it.
    for (const int index : {3, 1, 4})
        points->mVertexIndexArray.Add(index);
    // Calls the writer for one object, without a file. The edge and polygon arrays are empty and
    // so have no line in the record.
    EXPECT_EQ(Written(mScene, [&](FbxWriterFbx7_Impl& writer) { writer.WriteFbxObject(points); }),
              "SelectionNode:Points,\"SelectionNode::Points\",\"\" {\nSelectionNode:100\n"
              "Node:\"Model::Part\"\nIsTheNodeInSet:1\nVertexIndexArray:3,1,4\n}\n");
    // NbMembers counts both kinds of member, the partly selected and the whole, so it is 2. The
    // annotation was never set and is still written, with an empty value.
    EXPECT_EQ(Written(mScene, [&](FbxWriterFbx7_Impl& writer) { writer.WriteFbxObject(set); }),
              "Collection:Set,\"SelectionSet::Set\",\"SelectionSet\" {\nVersion:100\n"
              "Properties70:{\nP:\"SelectionSetAnnotation\",\"KString\",\"\",\"\",\"\"\n}\nNbMembers:2\n"
              "Member:\"SelectionNode::Points\"\nMember:\"Model::Whole\"\n}\n");
}

TEST_F(Fbx7CollectionRecordsTest, ReadsSelectedParts) {
    // Holds both forms in which a list of numbers can stand: the edges directly after the name,
    // the polygons as a counted array with its values under "a". The vertices are left out and
    // have to stay empty.
    ReadObjects("SelectionNode",
                "SelectionNode:5,\"SelectionNode::Parts\",\"\" {\nIsTheNodeInSet:1\n"
                "EdgeIndexArray:7,8\nPolygonIndexArray: *2 {\na: 2,6\n}\n}\n");
    const FbxSelectionNode* node = mScene->GetSrcObject<FbxSelectionNode>();
    ASSERT_TRUE(node);
    EXPECT_TRUE(node->mIsTheNodeInSet);
    EXPECT_EQ(Values(node->mVertexIndexArray), std::vector<int>());
    EXPECT_EQ(Values(node->mEdgeIndexArray), (std::vector<int>{7, 8}));
    EXPECT_EQ(Values(node->mPolygonIndexArray), (std::vector<int>{2, 6}));
}

class Fbx7CollectionsTest : public Fbx7FileTest {
protected:
    // The document after a save and a load, twice.
    template <class T>
    T* Reload(T* document, const char* format) {
        // The second round saves what the first one loaded, so it also shows whether a loaded
        // document is complete enough to be written again. Each round loads into a new document,
        // and the caller's original stays as it was.
        for (int i = 0; i < 2; ++i) {
            const Result exported = Export(document, mFolder / "file.fbx", format);
            // EXPECT and not ASSERT, since a fatal assertion can't be used in a function that
            // returns a value.
            EXPECT_TRUE(exported) << exported;
            document = T::Create(mManager, "Reloaded");
            const Result imported = Import(document, mFolder / "file.fbx");
            EXPECT_TRUE(imported) << imported;
        }
        return document;
    }
};

TEST_F(Fbx7CollectionsTest, GroupsKeepTheirMembers) {
    FbxNode* node = NewNode("Node", mScene->GetRootNode());
    FbxDisplayLayer* layer = FbxDisplayLayer::Create(mScene, "Layer");
    layer->Color.Set(FbxDouble3(1, 0, 0));
    layer->Show.Set(false);
    // The same node goes into the layer, the selection node and the container, and gets the
    // metadata. After loading, all of them have to lead to one object again, which is why the
    // checks below compare with the layer's member.
    layer->AddMember(node);
    FbxSelectionSet* set = FbxSelectionSet::Create(mScene, "Set");
    set->SelectionSetAnnotation.Set("notes");
    FbxSelectionNode* part = FbxSelectionNode::Create(mScene, "Part");
    part->SetSelectionObject(node);
    part->mPolygonIndexArray.Add(9);
    set->AddMember(NewNode("Other", mScene->GetRootNode()));
    set->AddMember(part);
    FbxContainer* container = FbxContainer::Create(mScene, "Container");
    container->ViewName.Set("view");
    container->ConnectSrcObject(node);
    FbxSceneReference::Create(mScene, "Reference")->ReferenceFilePath.Set("other.fbx");
    // The link is made from the other side, with the node as its end, so the metadata is later
    // found among the sources of the node.
    FbxObjectMetaData::Create(mScene, "MetaData")->ConnectDstObject(node);

    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        SCOPED_TRACE(format);
        // Each format starts again from mScene. The pointers from the setup are then turned to the
        // loaded objects, so from here on they no longer show the originals.
        const FbxScene* scene = Reload(mScene, format);
        layer = scene->GetSrcObject<FbxDisplayLayer>();
        ASSERT_TRUE(layer);
        EXPECT_EQ(layer->Color.Get(), FbxDouble3(1, 0, 0));
        EXPECT_FALSE(layer->Show.Get());
        ASSERT_TRUE(layer->GetMember());
        EXPECT_STREQ(layer->GetMember()->GetName(), "Node");

        set = scene->GetSrcObject<FbxSelectionSet>();
        ASSERT_TRUE(set);
        EXPECT_STREQ(set->SelectionSetAnnotation.Get(), "notes");
        // Stops the test if a member is missing, because the next lines take members 0 and 1
        // without a further check.
        ASSERT_EQ(set->GetMemberCount(), 2);
        EXPECT_STREQ(set->GetMember(0)->GetName(), "Other");
        ASSERT_TRUE(set->GetMember(1)->Is<FbxSelectionNode>());
        part = static_cast<FbxSelectionNode*>(set->GetMember(1));
        EXPECT_EQ(part->GetSelectionObject(), layer->GetMember());
        EXPECT_EQ(Values(part->mPolygonIndexArray), std::vector<int>{9});

        container = scene->GetSrcObject<FbxContainer>();
        ASSERT_TRUE(container);
        EXPECT_STREQ(container->ViewName.Get(), "view");
        EXPECT_EQ(container->GetSrcObject(), layer->GetMember());
        ASSERT_TRUE(scene->GetSrcObject<FbxSceneReference>());
        EXPECT_STREQ(scene->GetSrcObject<FbxSceneReference>()->ReferenceFilePath.Get(), "other.fbx");
        EXPECT_TRUE(layer->GetMember()->GetSrcObject<FbxObjectMetaData>());
    }
}

TEST_F(Fbx7CollectionsTest, DocumentsThatAreNoScenesKeepTheirCollections) {
    FbxDocument* document = FbxDocument::Create(mManager, "Document");
    FbxCollection* collection = FbxCollection::Create(document, "Collection");
    collection->AddMember(FbxNode::Create(document, "Node"));
    FbxDisplayLayer::Create(document, "Layer");
    const FbxDocument* reloaded = Reload(document, kBinaryFbx);
    EXPECT_TRUE(reloaded->GetSrcObject<FbxDisplayLayer>());
    collection = reloaded->GetSrcObject<FbxCollection>();
    ASSERT_TRUE(collection);
    // A display layer is a collection too and would also match the search above, so the class id
    // has to show that the plain collection was found.
    EXPECT_EQ(collection->GetRuntimeClassId(), FbxCollection::ClassId);
    ASSERT_TRUE(collection->GetMember());
    EXPECT_STREQ(collection->GetMember()->GetName(), "Node");
}

TEST_F(Fbx7CollectionsTest, ContainersTakeTheirTemplatesAlong) {
    const auto makeContainer = [&](const char* templateName) {
        // Clearing first leaves one container in the scene, so the search by class in reload can't
        // find the one from the call before.
        mScene->Clear();
        FbxContainer* container = FbxContainer::Create(mScene, "Container");
        container->TemplateName.Set(templateName);
        container->TemplatePath.Set(
            mFolder
                .Write("main.xml",
                       "<templates><template><extends template=\"rigs.base\"/></template></templates>")
                .c_str());
        // The main template names rigs.base as one that it extends; this gives the file for it,
        // which has to travel along with the main one.
        container->GetContainerTemplate()->AddExtendTemplatePath(
            mFolder.Write("base.xml", "<base/>").c_str());
    };
    mSettings->SetBoolProp("Export|AdvOptGrp|Fbx|EMBEDDED", true);
    makeContainer("rigs.human");
    const auto reload = [&](const char* name) {
        FbxScene* scene = NewScene();
        EXPECT_TRUE(Export(mScene, mFolder / name));
        EXPECT_TRUE(Import(scene, mFolder / name));
        return scene->GetSrcObject<FbxContainer>()->GetContainerTemplate();
    };
    const FbxContainerTemplate* read = reload("first.fbx");
    const std::string path = read->ContainerTemplatePath.Get().Buffer();
    // The template is unpacked beside the file, in a folder named after it. The dot in the name
    // parts folders, so "rigs.human" becomes rigs/human.template.
    EXPECT_EQ(path, mFolder / "first.fbm/templates/rigs/human.template");
    ASSERT_EQ(read->GetExtendTemplateCount(), 1);
    // Compares the content and not the path, since the file read here has to be a copy of base.xml
    // wherever it was put.
    EXPECT_EQ(TempFolder::Read(read->GetExtendTemplatePathAt(0).Buffer()), "<base/>");

    // A name that leads elsewhere.
    makeContainer("../../outside.human");
    // Another file name gives another .fbm folder, so the check that no templates folder exists
    // isn't upset by what the first round unpacked.
    read = reload("second.fbx");
    EXPECT_STREQ(read->ContainerTemplatePath.Get(), "");
    EXPECT_EQ(read->GetExtendTemplateCount(), 0);
    EXPECT_FALSE(std::filesystem::exists(mFolder / "second.fbm/templates"));
}

}  // namespace
}  // namespace fbxsdk
