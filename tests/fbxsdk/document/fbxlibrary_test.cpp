/*
 * Tests a library as a store of assets: what counts as an asset, how assets are cloned into a
 * scene, how they are imported from another library with their files, and how texts are
 * translated. Cloning leaves the original in place and makes a reference to it, while importing
 * moves the object itself from one library to the other. Both have to follow connections, so
 * textures, deformers, clusters and joints come along. The location in a library's document info
 * decides where imported files go, and that same info holds the library's settings.
 */
#include "fbxsdk/document/fbxlibrary.h"

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxxrefmanager.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/document/fbxglobalsettings.h"
#include "fbxsdk/document/fbxvideo.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/nodes/fbxlight.h"
#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxperipheral.h"
#include "fbxsdk/shading/fbxfiletexture.h"
#include "fbxsdk/shading/fbxsurfacematerial.h"
#include "tests/support/characterscene.h"
#include "tests/support/managertest.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

using FbxLibraryTest = ManagerTest;

TEST_F(FbxLibraryTest, KeepsItsSettingsInTheDocumentInfo) {
    FbxLibrary* library = FbxLibrary::Create(mManager, "library");
    EXPECT_FALSE(library->IsSystemLibrary());
    library->SystemLibrary(true);
    EXPECT_TRUE(library->IsSystemLibrary());
    EXPECT_STREQ(library->LocalizationBaseNamePrefix(), "FBXASSET");
    library->LocalizationBaseNamePrefix("MINE");
    EXPECT_STREQ(library->LocalizationBaseNamePrefix(), "MINE");
    // An empty prefix does not stay empty. It brings back the default one.
    library->LocalizationBaseNamePrefix("");
    EXPECT_STREQ(library->LocalizationBaseNamePrefix(), "FBXASSET");
    // The settings live in the document info, so without it the setter has no effect and the
    // getters answer false and an empty text, not even the default prefix.
    library->SetDocumentInfo(nullptr);
    library->SystemLibrary(true);
    EXPECT_FALSE(library->IsSystemLibrary());
    EXPECT_STREQ(library->LocalizationBaseNamePrefix(), "");
}

TEST_F(FbxLibraryTest, HoldsLibrariesAndShadingObjects) {
    FbxLibrary* library = FbxLibrary::Create(mManager, "library");
    FbxLibrary* inner = FbxLibrary::Create(mManager, "inner");
    EXPECT_TRUE(library->AddSubLibrary(inner));
    EXPECT_EQ(inner->GetParentLibrary(), library);
    EXPECT_EQ(library->GetSubLibraryCount(), 1);

    FbxLight* light = FbxLight::Create(mManager, "light");
    // A node can be a member of a library but is no shading object, so this way of adding refuses
    // it.
    EXPECT_FALSE(library->AddShadingObject(FbxNode::Create(mManager, "node")));
    EXPECT_FALSE(library->AddShadingObject(nullptr));
    EXPECT_TRUE(library->AddShadingObject(light));
    EXPECT_EQ(library->GetShadingObjectCount(), 1);
    EXPECT_EQ(library->GetShadingObject(0), light);
    EXPECT_EQ(library->GetShadingObject(1), nullptr);
    EXPECT_TRUE(library->RemoveShadingObject(light));
    FbxNode* node = FbxNode::Create(library, "any member");
    // Removing is less strict than adding: it takes out any member, even the kind of object that
    // AddShadingObject() refuses.
    EXPECT_TRUE(library->RemoveShadingObject(node));
    EXPECT_FALSE(library->RemoveShadingObject(node));
    EXPECT_TRUE(library->RemoveSubLibrary(inner));
    // The light, the node and the inner library are all gone, so nothing may be left connected.
    EXPECT_EQ(library->GetSrcObjectCount(), 0);
}

TEST_F(FbxLibraryTest, TellsAssetsFromTheRest) {
    FbxObject* owner = FbxObject::Create(mManager, "owner");
    FbxCollection::Create(owner, "collection");
    FbxGlobalSettings::Create(owner, "settings");
    FbxNode* node = FbxNode::Create(owner, "node");
    FbxLibrary* library = FbxLibrary::Create(owner, "library");
    const FbxCriteria assets = FbxLibrary::GetAssetCriteriaFilter();
    // The owner holds four objects. The plain collection and the settings are not assets, but the
    // library is, although it is a collection too.
    ASSERT_EQ(owner->RootProperty.GetSrcCount(assets), 2);
    EXPECT_EQ(owner->RootProperty.GetSrcObject(assets, 0), node);
    EXPECT_EQ(owner->RootProperty.GetSrcObject(assets, 1), library);
    // The filter for dependents is wider and lets all four through.
    EXPECT_EQ(owner->RootProperty.GetSrcCount(FbxLibrary::GetAssetDependentsFilter()), 4);
}

TEST_F(FbxLibraryTest, TakesOverAssetsWithTheirFiles) {
    const TempFolder folder;
    const std::string picture = folder.Write("red.png", "picture");
    FbxLibrary *library = FbxLibrary::Create(mManager, "mine"),
               *source = FbxLibrary::Create(mManager, "theirs");
    // This need not exist as a file. Its folder and name decide where imported files go:
    // "mine.fbx" leads to a folder "mine.fbm" beside it.
    library->GetDocumentInfo()->SrcDocumentUrl.Set((folder / "mine.fbx").c_str());
    FbxSurfaceMaterial* material = FbxSurfaceMaterial::Create(source, "red");
    FbxObject* texture = FbxObject::Create(source, "texture");
    material->ConnectSrcObject(texture);
    // The property's type marks its text as the path of a file, which is how the import finds the
    // picture on a texture that is only a generic object.
    FbxProperty::Create(texture, FbxXRefUrlDT, "Path").Set(FbxString(picture.c_str()));
    // A plain collection is no asset according to the filter tested above.
    FbxCollection::Create(source, "stays");
    FbxLibrary* inner = FbxLibrary::Create(source, "inner");
    FbxSurfaceMaterial* blue = FbxSurfaceMaterial::Create(inner, "blue");

    auto* clone = static_cast<FbxObject*>(library->CloneAsset(material, library));
    ASSERT_TRUE(clone);
    EXPECT_EQ(clone->GetReferenceTo(), material);
    // The texture hangs on the material, so it has been cloned along with it, and the cloned
    // material is connected to the cloned texture.
    EXPECT_EQ(clone->GetSrcObject()->GetReferenceTo(), texture);

    EXPECT_TRUE(library->ImportAssets(source));
    // These are the original objects, now members of this library and no longer of the source.
    EXPECT_TRUE(library->IsMember(material) && library->IsMember(texture));
    EXPECT_FALSE(source->IsMember(material) || source->IsMember(texture));
    EXPECT_EQ(inner->GetParentLibrary(), library);
    // The inner library moves as one piece. Its material stays inside it and is not spread into
    // the outer library.
    EXPECT_TRUE(inner->IsMember(blue) && !library->IsMember(blue));
    EXPECT_EQ(TempFolder::Read(folder / "mine.fbm/red.png"), "picture");
    // A second import, when the assets have already moved, still counts as success.
    EXPECT_TRUE(library->ImportAssets(source));
}

TEST_F(FbxLibraryTest, TakesOverWhatIsOutOfMemory) {
    // The source keeps unloaded content in a temporary file. In the second round the library uses
    // the same peripheral, in the first a null one that could not bring the content back.
    for (FbxPeripheral* peripheral : {NULL_PERIPHERAL, TMPFILE_PERIPHERAL}) {
        FbxLibrary *library = FbxLibrary::Create(mManager, "mine"),
                   *source = FbxLibrary::Create(mManager, "theirs");
        library->SetPeripheral(peripheral);
        source->SetPeripheral(TMPFILE_PERIPHERAL);
        FbxMesh *unloaded = FbxMesh::Create(source, "unloaded"), *loaded = FbxMesh::Create(source, "loaded");
        unloaded->InitControlPoints(3);
        // The mesh is out of memory when the import begins, so its three control points exist only
        // with the source's peripheral.
        ASSERT_EQ(unloaded->ContentUnload(), 1);
        EXPECT_TRUE(library->ImportAssets(source));
        // It only comes back where it has to.
        EXPECT_EQ(unloaded->ContentIsLoaded(), peripheral != TMPFILE_PERIPHERAL);
        // With a shared peripheral the content stays unloaded through the import and can still be
        // loaded now, through the new library. In the other case it had to return before the mesh
        // changed hands.
        if (!unloaded->ContentIsLoaded()) unloaded->ContentLoad();
        EXPECT_EQ(unloaded->GetControlPointsCount(), 3);
        // The mesh that was in memory all along must work with its new library's peripheral as
        // well.
        EXPECT_EQ(loaded->ContentUnload(), 1);
    }
}

TEST_F(FbxLibraryTest, AClonedCharacterHangsOnItsOwnJoints) {
    FbxLibrary* library = FbxLibrary::Create(mManager, "library");
    FbxScene *source = NewScene("source"), *scene = NewScene("scene");
    FillCharacterScene(source, "textures");
    FbxNode* body = source->GetRootNode()->FindChild("Body");
    FbxMesh* mesh = static_cast<FbxNode*>(library->CloneAsset(body, scene))->GetMesh();
    // A reference to the original mesh shows that the body's mesh was cloned too and is not shared
    // between the scenes.
    EXPECT_EQ(mesh->GetReferenceTo(), body->GetMesh());
    EXPECT_EQ(scene->GetSrcObjectCount<FbxSkin>(), 1);
    EXPECT_EQ(scene->GetSrcObjectCount<FbxCluster>(), 2);
    // The link must be the joint in the target scene. If the cluster still pointed at the source's
    // joint, moving the cloned skeleton would not move the mesh.
    EXPECT_EQ(mesh->GetClusters().at(1)->GetLink(), scene->FindNodeByName("Spine"));
    // Parts can be assets, too.
    FbxObject* skin = body->GetMesh()->GetDeformer(0);
    EXPECT_EQ(library->CloneAsset(skin, scene)->GetReferenceTo(), skin);
}

TEST_F(FbxLibraryTest, ClonedDeformersComeWithTheirPartsOnceAndLeaveTheLibraryAlone) {
    // The deformers are cloned once on their own and once while a mesh in the library uses them.
    // The expected results are the same.
    for (const bool onMesh : {false, true}) {
        FbxLibrary* library = FbxLibrary::Create(mManager, "library");
        FbxScene* scene = NewScene("scene");
        FbxBlendShape* smile = FbxBlendShape::Create(library, "smile");
        FbxBlendShapeChannel* mouth = FbxBlendShapeChannel::Create(library, "mouth");
        smile->AddBlendShapeChannel(mouth);
        // The numbers 40 and 100 are the full weights of the two shapes. They belong to the
        // channel and not to the shapes, so the clone has to carry them over.
        mouth->AddTargetShape(FbxShape::Create(library, "half"), 40);
        mouth->AddTargetShape(FbxShape::Create(library, "full"), 100);
        FbxSkin* skin = FbxSkin::Create(library, "skin");
        FbxCluster* cluster = FbxCluster::Create(library, "jaw");
        // The joint has the same name as the cluster, but the lookup by name in the scene further
        // down searches nodes.
        cluster->SetLink(FbxNode::Create(library, "jaw"));
        skin->AddCluster(cluster);
        if (onMesh) {
            FbxMesh* face = FbxMesh::Create(library, "face");
            face->AddDeformer(smile);
            face->AddDeformer(skin);
        }

        const auto* smileClone = static_cast<FbxBlendShape*>(library->CloneAsset(smile, scene));
        ASSERT_EQ(smileClone->GetBlendShapeChannelCount(), 1);
        FbxBlendShapeChannel* mouthClone = smileClone->GetBlendShapeChannel(0);
        EXPECT_EQ(mouthClone->GetReferenceTo(), mouth);
        // The original channel is checked next to its clone, because cloning must neither take its
        // shapes away nor add the cloned ones to it.
        for (const FbxBlendShapeChannel* channel : {mouth, mouthClone}) {
            ASSERT_EQ(channel->GetTargetShapeCount(), 2);
            EXPECT_STREQ(channel->GetTargetShape(0)->GetName(), "half");
            EXPECT_EQ(channel->GetFullWeight(0), 40);
        }
        const auto* skinClone = static_cast<FbxSkin*>(library->CloneAsset(skin, scene));
        ASSERT_EQ(skinClone->GetClusterCount(), 1);
        EXPECT_EQ(skinClone->GetCluster(0)->GetLink(), scene->FindNodeByName("jaw"));
        // Cloning follows the connections between the parts. Two shapes and one cluster mean that
        // no part was reached and cloned twice.
        EXPECT_EQ(scene->GetSrcObjectCount<FbxShape>(), 2);
        EXPECT_EQ(scene->GetSrcObjectCount<FbxCluster>(), 1);
    }
}

TEST_F(FbxLibraryTest, KeepsItsPicturesWhenAssetsBringOthersOfTheSameName) {
    const TempFolder folder;
    const std::string picture = folder.Write("red.png", "theirs");
    FbxLibrary* library = FbxLibrary::Create(mManager, "mine");
    library->GetDocumentInfo()->SrcDocumentUrl.Set((folder / "mine.fbx").c_str());
    ASSERT_TRUE(FbxPathUtils::Create((folder / "mine.fbm").c_str()));
    // This picture has the very name the imported one would get, but other content, so overwriting
    // it would lose a picture of the library.
    const std::string own = folder.Write("mine.fbm/red.png", "mine");
    // The imported picture gets a number before its extension instead.
    const std::string copy = folder / "mine.fbm/red_1.png";
    // The second time, the copy is there.
    for (int i = 0; i < 2; ++i) {
        // A new source brings the same picture in each round. In the second, "red_1.png" already
        // has that content, so it is used again and no further number is needed.
        FbxLibrary* source = FbxLibrary::Create(mManager, "theirs");
        source->GetDocumentInfo()->SrcDocumentUrl.Set((folder / "theirs.fbx").c_str());
        FbxVideo* video = FbxVideo::Create(source, "red");
        video->SetFileName(picture.c_str());
        video->SetRelativeFileName("red.png");
        FbxFileTexture* texture = FbxFileTexture::Create(source, "red");
        texture->ConnectSrcObject(video);
        EXPECT_TRUE(library->ImportAssets(source));
        EXPECT_EQ(TempFolder::Read(own), "mine");
        EXPECT_EQ(TempFolder::Read(copy), "theirs");
        EXPECT_STREQ(video->GetFileName(), copy.c_str());
        // The relative name starts at the folder of "mine.fbx", not inside the "mine.fbm" folder.
        EXPECT_STREQ(video->GetRelativeFileName(), "mine.fbm/red_1.png");
        // The texture was never given a file name here. It ends up at the same copy as the video
        // connected to it.
        EXPECT_STREQ(texture->GetFileName(), copy.c_str());
    }
}

TEST_F(FbxLibraryTest, TranslatesFromTheFilesBesideIt) {
    const TempFolder folder;
    // Wraps the given units in the XLIFF frame, so each file below shows only its own texts. The
    // file name carries the prefix and the language.
    const auto write = [&](const char* name, const std::string& texts) {
        folder.Write(name, "<?xml version=\"1.0\"?><xliff version=\"1.2\"><file><body>" + texts +
                               "</body></file></xliff>");
    };
    // The second unit has no target, which is the case of a text that nobody has translated yet.
    write("FBXASSET-de.xlf",
          "<trans-unit id=\"lamp\"><source>Lamp</source><target>Lampe</target></trans-unit>"
          "<trans-unit id=\"new\"><source>New</source></trans-unit>");
    write("FBXASSET-fr.xlf", "<trans-unit id=\"lamp\"><target>Lampadaire</target></trans-unit>");
    // This name does not start with the library's default prefix, so its text must not be found
    // below.
    write("OTHER-de.xlf", "<trans-unit id=\"other\"><target>x</target></trans-unit>");

    // The project tells the manager in which folder to look, as this library has no location of
    // its own.
    mManager->GetXRefManager().AddXRefProject("Texts", folder.Path().c_str());
    FbxLibrary* library = FbxLibrary::Create(mManager, "library");
    // The order matters: the same call fails here and succeeds two lines further down. Between
    // them lies only the library's first Localize(), which still gives the default text.
    EXPECT_FALSE(mManager->SetLocale("de"));
    EXPECT_STREQ(library->Localize("lamp", "Lamp"), "Lamp");
    EXPECT_TRUE(mManager->SetLocale("de"));
    EXPECT_STREQ(library->Localize("lamp"), "Lampe");
    // Without a translation the source text is used.
    EXPECT_STREQ(library->Localize("new"), "New");
    // The id is unknown and no default is given, so the id itself comes back.
    EXPECT_STREQ(library->Localize("other"), "other");
    // The manager finds the text through the library, as it has no files of its own here.
    EXPECT_STREQ(mManager->Localize("lamp"), "Lampe");
    EXPECT_TRUE(mManager->SetLocale("fr"));
    EXPECT_STREQ(library->Localize("lamp"), "Lampadaire");
    EXPECT_FALSE(mManager->SetLocale("it"));

    library->Destroy();
    // The library's texts go with it, so the manager is left with the default it is given.
    EXPECT_STREQ(mManager->Localize("lamp", "Lamp"), "Lamp");
}

}  // namespace
}  // namespace fbxsdk
