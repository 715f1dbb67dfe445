// The records of skins, clusters, caches and weighted maps, and what a skin is after a load.
#include <filesystem>

#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcache.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxgeometryweightedmap.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/rigging/fbxvertexcachedeformer.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7graphtest.h"

namespace fbxsdk {
namespace {

// Tests that need no whole file. Record writes one object with the FBX 7 writer and returns the
// text, and Read fills a new object from record text through one method of the reader. The
// expected strings are literal, so a changed order, name or number format in the writer shows up
// here at once.
class Fbx7DeformersTest : public Fbx7GraphTest {
protected:
    template <class T>
    std::string Record(T* object) {
        // WriteFbxObject runs for this one object, so the text that comes back holds its record
        // without the sections of a file around it.
        return Written(mScene, [&](FbxWriterFbx7_Impl& writer) { writer.WriteFbxObject(object); });
    }
    // The method pointer is of the base class, though an FBX 7 reader calls it. A test can so pick
    // one record type, and an override in the derived reader is still the one that runs.
    template <class T>
    T* Read(const std::string& records, bool (FbxReaderFbxBase::*read)(T&)) {
        // The object is returned whether or not the method succeeded, because its result is
        // dropped. A test therefore has to look at what the object holds.
        T* object = T::Create(mScene, "Read");
        ReadFrom(records, mScene, [&](FbxReaderFbx7_Impl& reader) { (reader.*read)(*object); });
        return object;
    }
};

// A skin's record grows with what it holds: a fresh one has just the head, dual quaternions add
// the type and the indexes, and blending adds the weights as well.
TEST_F(Fbx7DeformersTest, WritesOnlyWhatASkinUses) {
    FbxSkin* skin = FbxSkin::Create(mScene, "Skin");
    const std::string head =
        "Deformer:Skin,\"Deformer::Skin\",\"Skin\" {\nVersion:101\nLink_DeformAcuracy:50\n";
    EXPECT_EQ(Record(skin), head + "}\n");
    skin->AddControlPointIndex(2, 0.25);
    skin->SetSkinningType(FbxSkin::eDualQuaternion);
    // Point 2 also has the weight 0.25, but with dual quaternions no weights are expected beside
    // the indexes.
    const std::string indexes = "Indexes:*1 {\na:2\n} \n";
    EXPECT_EQ(Record(skin), head + "SkinningType:\"DualQuaternion\"\n" + indexes + "}\n");
    skin->SetSkinningType(FbxSkin::eBlend);
    EXPECT_EQ(Record(skin),
              head + "SkinningType:\"Blend\"\n" + indexes + "BlendWeights:*1 {\na:0.25\n} \n}\n");
    // The file version decides too. FBX201200 keeps the type and the indexes, while FBX201100
    // drops both, although the skin isn't changed between the last two checks.
    mWriter->SetFileExportVersion("FBX201200");
    skin->SetSkinningType(FbxSkin::eDualQuaternion);
    EXPECT_EQ(Record(skin), head + "SkinningType:\"DualQuaternion\"\n" + indexes + "}\n");
    mWriter->SetFileExportVersion("FBX201100");
    EXPECT_EQ(Record(skin), head + "}\n");
}

TEST_F(Fbx7DeformersTest, LeavesOutWeightsOfPointsThatAreGone) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    mesh->InitControlPoints(4);
    FbxSkin* skin = FbxSkin::Create(mScene, "Skin");
    FbxCluster* cluster = FbxCluster::Create(mScene, "Cluster");
    // The cluster reaches the mesh by way of the skin. Both connections are needed before its
    // record can depend on the number of control points.
    mesh->AddDeformer(skin);
    skin->AddCluster(cluster);
    skin->SetSkinningType(FbxSkin::eBlend);
    // Skin and cluster get the same points and weights, so that one pair of expected arrays fits
    // both records.
    const auto add = [&](int point) {
        skin->AddControlPointIndex(point, 0.5);
        cluster->AddControlPointIndex(point, 0.5);
    };
    // The arrays differ in the name of the weights alone: BlendWeights in a skin, Weights in a
    // cluster. The skin has them because its type is eBlend.
    const auto expect = [&](const std::string& indexes, const std::string& weights) {
        EXPECT_NE(Record(skin).find("Indexes:" + indexes + "BlendWeights:" + weights), std::string::npos);
        EXPECT_NE(Record(cluster).find("Indexes:" + indexes + "Weights:" + weights), std::string::npos);
    };
    add(3);
    add(1);
    // Points 0 and 1 remain, so index 3, added while there were four points, has to go from the
    // records along with its weight. Index 2, added after the cut, is still written.
    mesh->SetControlPointCount(2);
    // For a point that is still to come.
    add(2);
    expect("*2 {\na:1,2\n} \n", "*2 {\na:0.5,0.5\n} \n");
    EXPECT_EQ(cluster->GetControlPointIndicesCount(), 3) << "the scene has to stay as it is";
    // With no control points at all nothing is filtered, and all three indexes come out in the
    // order they were added: 3, 1, 2.
    mesh->SetControlPointCount(0);
    expect("*3 {\na:3,1,2\n} \n", "*3 {\na:0.5,0.5,0.5\n} \n");
}

TEST_F(Fbx7DeformersTest, ReadsSkinsThatLackSomething) {
    // The type's name is in odd case and has to be recognised all the same. There are three
    // indexes but two weights, so the arrays don't match in length.
    const std::string blend =
        "SkinningType: \"bLEND\"\nIndexes: *3 {\na: 4,5,6\n}\nBlendWeights: *2 {\na: 0.5,1\n}\n";
    const FbxSkin* skin = Read<FbxSkin>("Version: 101\n" + blend, &FbxReaderFbxBase::ReadSkin);
    EXPECT_EQ(skin->GetSkinningType(), FbxSkin::eBlend);
    ASSERT_EQ(skin->GetControlPointIndicesCount(), 3);
    EXPECT_EQ(skin->GetControlPointIndices()[2], 6);
    EXPECT_EQ(skin->GetControlPointBlendWeights()[1], 1.0);
    // The indexes set the number of points. Weights 0.5 and 1 go to points 4 and 5, and point 6,
    // which has none in the file, gets 0.
    EXPECT_EQ(skin->GetControlPointBlendWeights()[2], 0.0);
    // The same records under version 100 leave the type at 0, so the reader has to look at the
    // version before it takes the skinning type.
    EXPECT_EQ(Read<FbxSkin>("Version: 100\n" + blend, &FbxReaderFbxBase::ReadSkin)->GetSkinningType(), 0);
}

// A channel's full weights are matched to its shapes by position. The array must therefore have
// one entry for each target that is saved, and no more.
TEST_F(Fbx7DeformersTest, WritesFullWeightsForTheTargetsInTheFile) {
    FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(mScene, "Blink");
    FbxShape* draft = FbxShape::Create(mScene, "Draft");
    channel->AddTargetShape(draft, 25);
    channel->AddTargetShape(FbxShape::Create(mScene, "Closed"), 80);
    EXPECT_NE(Record(channel).find("FullWeights:*2 {\na:25,80\n}"), std::string::npos);
    // The draft stays connected to the channel but won't be in the file. Its 25 has to go with it,
    // or the remaining shape would be given 25 in place of 80.
    draft->SetObjectFlags(FbxObject::eSavable, false);
    EXPECT_NE(Record(channel).find("FullWeights:*1 {\na:80\n}"), std::string::npos);
}

TEST_F(Fbx7DeformersTest, HoldsTheMatricesRelativeToTheLink) {
    // A link that is turned, scaled and moved, so that no matrix can stand for another one.
    const FbxMatrix link(0, 2, 0, 0, -2, 0, 0, 0, 0, 0, 2, 0, 1, 2, 3, 1);
    // The record's Transform is this matrix times the inverse of the link's. The mesh's x axis
    // (1,0,0) is -0.5 times the link's y axis (-2,0,0), which gives the first row 0,-0.5,0.
    const FbxMatrix mesh(1, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1, 0, 1, 4, 3, 1);
    FbxCluster* cluster = FbxCluster::Create(mScene, "C");
    cluster->SetTransformLinkMatrix(link);
    cluster->SetTransformMatrix(mesh);
    cluster->SetUserData("Id", "");
    // The search includes the comma, so that it finds a negative zero but leaves a value such as
    // -0.5 as it is.
    std::string record = Record(cluster);
    // The sign of a zero doesn't matter.
    for (std::size_t at; (at = record.find("-0,")) != std::string::npos;)
        record.erase(at, 1);
    // The mesh's origin is at 1 on the link's x axis.
    EXPECT_NE(record.find("Mode:\"Additive\"\nUserData:\"Id\",\"\"\n"
                          "Transform:*16 {\na:0,-0.5,0,0,0.5,0,0,0,0,0,0.5,0,1,0,0,1\n} \n"
                          "TransformLink:*16 {\na:0,2,0,0,-2,0,0,0,0,0,2,0,1,2,3,1\n} \n}\n"),
              std::string::npos)
        << record;

    // Reading goes the other way: Transform times TransformLink gives the mesh's own matrix again.
    // Transform comes first in the text, so the product can't be made until the second matrix is
    // known.
    const FbxCluster* read = Read<FbxCluster>(
        "Mode: \"TOTAL1\"\n"
        "Transform: *16 {\na: 0,-0.5,0,0,0.5,0,0,0,0,0,0.5,0,1,0,0,1\n}\n"
        "TransformLink: *16 {\na: 0,2,0,0,-2,0,0,0,0,0,2,0,1,2,3,1\n}\n"
        "TransformParent: *3 {\na: 1,2,3\n}\n",
        &FbxReaderFbxBase::ReadCluster);
    FbxMatrix matrix;
    EXPECT_EQ(read->GetTransformMatrix(matrix), mesh);
    EXPECT_EQ(read->GetTransformLinkMatrix(matrix), link);
    EXPECT_EQ(read->GetLinkMode(), FbxCluster::eTotal1);
    EXPECT_TRUE(read->IsTransformParentSet());
    // Three values stand for sixteen here. The rest is filled with zeros and not taken from an
    // identity matrix, whose last element would be 1.
    EXPECT_EQ(read->GetTransformParentMatrix(matrix)[3][3], 0.0) << "what a short array lacks is 0";
}

// An IndexMapping record holds a source index, the number of its relations and then pairs of
// destination and weight. In 2,2,1,1.5,0,0.25 source 2 has two relations: to 1 with 1.5 and to 0
// with 0.25. Source 1 has none and gets no record.
TEST_F(Fbx7DeformersTest, WritesAndReadsWeightedMaps) {
    FbxWeightedMapping values(3, 2);
    values.Add(0, 1, 0.5);
    values.Add(2, 1, 1.5);
    values.Add(2, 0, 0.25);
    FbxGeometryWeightedMap* map = FbxGeometryWeightedMap::Create(mScene, "M");
    map->SetValues(&values);
    const std::string records =
        "SourceCount:3\nDestinationCount:2\n"
        "IndexMapping:0,1,1,0.5\nIndexMapping:2,2,1,1.5,0,0.25\n";
    EXPECT_EQ(Record(map),
              "GeometryWeightedMap:M,\"GeometryWeightedMap::M\",\"\" {\nVersion:100\n" + records + "}\n");
    map = Read<FbxGeometryWeightedMap>(records, &FbxReaderFbxBase::ReadGeometryWeightedMap);
    ASSERT_TRUE(map->GetValues());
    // Relation 1 is the second pair of source 2, so this also checks that the pairs keep their
    // order.
    EXPECT_EQ(map->GetValues()->GetRelation(FbxWeightedMapping::eSource, 2, 1).mWeight, 0.25);
}

// Source 5 claims two billion relations but lists three pairs. Destinations 7 and -1 lie outside
// the two there are, which leaves the pair 1,0.5 and a count of 1. Source -3 is skipped whole, and
// the record for source 9 after it must still be read.
TEST_F(Fbx7DeformersTest, ABadRelationCostsNothingElse) {
    // Two billion elements, relations outside them, and more relations than there are values.
    const FbxGeometryWeightedMap* map = Read<FbxGeometryWeightedMap>(
        "SourceCount: 2000000000\nDestinationCount: 2\nIndexMapping: 5,2000000000,7,1,-1,1,1,0.5\n"
        "IndexMapping: -3,1,0,1\nIndexMapping: 9,1,0,0.75\n",
        &FbxReaderFbxBase::ReadGeometryWeightedMap);
    ASSERT_TRUE(map->GetValues());
    EXPECT_EQ(map->GetValues()->GetRelationCount(FbxWeightedMapping::eSource, 5), 1);
    EXPECT_EQ(map->GetValues()->GetRelation(FbxWeightedMapping::eSource, 9, 0).mWeight, 0.75);
}

// The percentage stands here as a plain record of the channel and not among its properties. The
// reader has to carry it over into the DeformPercent property.
TEST_F(Fbx7DeformersTest, ReadsAChannelsWeightWhereThePropertyIsMissing) {
    const FbxBlendShapeChannel* channel = Read<FbxBlendShapeChannel>(
        "DeformPercent: 30\nFullWeights: *2 {\na: 50,100\n}\n", &FbxReaderFbxBase::ReadBlendShapeChannel);
    EXPECT_EQ(channel->DeformPercent.Get(), 30.0);
    ASSERT_EQ(channel->GetFullWeightsCount(), 2);
    EXPECT_EQ(channel->GetFullWeight(0), 50.0);
}

TEST_F(Fbx7DeformersTest, AReferenceToADeformerBringsNoParts) {
    FbxSkin* skin = FbxSkin::Create(mScene, "Skin");
    skin->AddCluster(FbxCluster::Create(mScene, "Cluster"));
    // The clone refers to the skin but must not get clusters of its own. A reader connects the
    // clusters that the file lists, and copies made here would then stand beside them.
    const FbxSkin* read = CreateOrCloneReference<FbxSkin>(*mManager, "Read", skin, ClassTemplateMap());
    ASSERT_TRUE(read);
    EXPECT_EQ(read->GetReferenceTo(), skin);
    EXPECT_EQ(read->GetClusterCount(), 0) << "the file has them as well";
}

// ---- Whole files

class Fbx7SkinFileTest : public Fbx7FileTest {
protected:
    // Makes a square with four control points and one polygon, on a node of the same name below
    // the root. The indexes 1 and 3 that the skin test weights are thus valid points.
    FbxMesh* NewMesh(const char* name) {
        FbxMesh* mesh = FbxMesh::Create(mScene, name);
        mesh->InitControlPoints(4);
        mesh->BeginPolygon();
        for (int i = 0; i < 4; ++i)
            mesh->AddPolygon(i);
        mesh->EndPolygon();
        NewNode(name, mScene->GetRootNode())->AddNodeAttribute(mesh);
        return mesh;
    }
};

// The joint is turned below a node scaled by 3 along y alone, so the axes of its global matrix are
// no longer at right angles. Such a matrix can't be rebuilt from a translation, a rotation and a
// scaling, so it has to pass through the file as a whole.
TEST_F(Fbx7SkinFileTest, ASkinSurvivesLoadsAndSaves) {
    FbxMesh* mesh = NewMesh("Body");
    FbxSkin* skin = FbxSkin::Create(mScene, "Skin");
    skin->SetGeometry(mesh);
    FbxNode* squashed = NewNode("Squashed", mScene->GetRootNode());
    squashed->LclScaling.Set(FbxDouble3(1, 3, 1));
    FbxNode* joint = NewNode("Joint", squashed);
    joint->LclRotation.Set(FbxDouble3(10, 20, 30));
    FbxCluster* cluster = FbxCluster::Create(mScene, "Cluster");
    cluster->SetLink(joint);
    // The matrix is taken after the scaling and the rotation are set; before that it would hold no
    // shear to lose.
    cluster->SetTransformLinkMatrix(joint->EvaluateGlobalTransform());
    cluster->AddControlPointIndex(1, 0.5);
    cluster->AddControlPointIndex(3, 1.0);
    skin->AddCluster(cluster);

    FbxScene* loaded = NewScene();
    ASSERT_TRUE(Export(mScene, mFolder / "skin.fbx"));
    ASSERT_TRUE(Import(loaded, mFolder / "skin.fbx"));
    const FbxMesh* body = loaded->GetSrcObject<FbxMesh>();
    ASSERT_TRUE(body && body->GetSrcObject<FbxSkin>());
    const FbxCluster* read = body->GetSrcObject<FbxSkin>()->GetCluster(0);
    // The link is a connection to a node and not part of the cluster's own values, so it is
    // checked for itself before its name is used.
    ASSERT_TRUE(read && read->GetLink());
    EXPECT_STREQ(read->GetLink()->GetName(), "Joint");
    EXPECT_EQ(read->GetControlPointWeights()[1], 1.0);
    FbxMatrix expected, matrix;
    EXPECT_EQ(read->GetTransformLinkMatrix(matrix), cluster->GetTransformLinkMatrix(expected))
        << "the shear below the scaled node is lost";
    // Repeats the round trip for both encodings, the text one with an older file version, in which
    // a skin's record is shorter.
    ExpectSameAfterLoads(kBinaryFbx, "");
    ExpectSameAfterLoads(kAsciiFbx, "FBX201100");
}

// Files hold the mesh's place relative to the joint's; one that is scaled flat has no inverse.
TEST_F(Fbx7SkinFileTest, FlatJointsDontMoveTheMesh) {
    FbxSkin* skin = FbxSkin::Create(mScene, "Skin");
    skin->SetGeometry(NewMesh("Body"));
    FbxCluster* cluster = FbxCluster::Create(mScene, "Cluster");
    cluster->SetLink(NewNode("Joint", mScene->GetRootNode()));
    // The scaling by 0 along y stands between two turns, so no row or column of the product is
    // simply zero. Rounding can leave a determinant that is tiny but not 0, and a comparison with
    // exactly 0 could miss it.
    const FbxVector4 turn(10, 20, 30), all(1, 1, 1);
    // But for rounding.
    const FbxAMatrix flat =
        FbxAMatrix(FbxVector4(5, 0, 0), turn, FbxVector4(1, 0, 1)) * FbxAMatrix(FbxVector4(), turn, all);
    const FbxAMatrix place(FbxVector4(1, 2, 3), FbxVector4(), FbxVector4(2, 2, 2));
    cluster->SetTransformLinkMatrix(flat);
    // Both matrices must come back as they were set. A relative matrix made with a useless inverse
    // would throw the mesh far from its place (1,2,3).
    cluster->SetTransformMatrix(place);
    skin->AddCluster(cluster);

    FbxScene* loaded = NewScene();
    ASSERT_TRUE(Export(mScene, mFolder / "flat.fbx"));
    ASSERT_TRUE(Import(loaded, mFolder / "flat.fbx"));
    FbxMatrix matrix;
    EXPECT_EQ(loaded->GetSrcObject<FbxCluster>()->GetTransformMatrix(matrix), FbxMatrix(place));
    EXPECT_EQ(loaded->GetSrcObject<FbxCluster>()->GetTransformLinkMatrix(matrix), FbxMatrix(flat));
}

TEST_F(Fbx7SkinFileTest, OldLinksFindTheirNodesByName) {
    // The links are records inside the geometry and name their nodes instead of using ids. They
    // stand before the model in the text, so a name can't be resolved until the models are read.
    // In the polygon, -3 is point 2 marked as the last corner, since -3 = -2 - 1.
    const Result result =
        ImportText(mScene, 7100,
                   "Definitions:  {\n\tObjectType: \"Geometry\" {\n\t}\n\tObjectType: \"Model\" {\n\t}\n}\n"
                   "Objects:  {\n"
                   "\tGeometry: 11, \"Geometry::Body\", \"Mesh\" {\n"
                   "\t\tVertices: *9 {\n\t\t\ta: 0,0,0,1,0,0,0,1,0\n\t\t}\n"
                   "\t\tPolygonVertexIndex: *3 {\n\t\t\ta: 0,1,-3\n\t\t}\n"
                   "\t\tLink: \"Model::Joint\" {\n\t\t\tIndexes: 1,2\n\t\t\tWeights: 0.5,1\n\t\t}\n"
                   "\t\tLink: \"Model::joint\" {\n\t\t}\n"
                   "\t}\n"
                   "\tModel: 12, \"Model::Joint\", \"LimbNode\" {\n\t\tVersion: 232\n\t}\n"
                   "}\nConnections:  {\n\tC: \"OO\",12,0\n}\n");
    ASSERT_TRUE(result) << result;
    const FbxSkin* skin = mScene->GetSrcObject<FbxSkin>();
    ASSERT_TRUE(skin);
    // A link whose node isn't found still becomes a cluster. Leaving it out would lose its weights
    // and shift the clusters after it.
    ASSERT_EQ(skin->GetClusterCount(), 2);
    ASSERT_TRUE(skin->GetCluster(0)->GetLink());
    EXPECT_STREQ(skin->GetCluster(0)->GetLink()->GetName(), "Joint");
    ASSERT_EQ(skin->GetCluster(0)->GetControlPointIndicesCount(), 2);
    EXPECT_EQ(skin->GetCluster(0)->GetControlPointWeights()[0], 0.5);
    // Letter case counts.
    EXPECT_EQ(skin->GetCluster(1)->GetLink(), nullptr);
}

TEST_F(Fbx7SkinFileTest, AWeightedMapKeepsItsGeometriesAndValues) {
    FbxGeometryWeightedMap* map = FbxGeometryWeightedMap::Create(mScene, "Map");
    // The direction of the connections tells the two meshes apart: the source geometry is
    // connected to the map, and the map to the destination geometry.
    map->ConnectSrcObject(NewMesh("From"));
    NewMesh("To")->ConnectSrcObject(map);
    FbxWeightedMapping values(4, 4);
    values.Add(3, 0, 0.5);
    map->SetValues(&values);

    FbxScene* loaded = NewScene();
    ASSERT_TRUE(Export(mScene, mFolder / "map.fbx"));
    ASSERT_TRUE(Import(loaded, mFolder / "map.fbx"));
    const auto* read = loaded->GetSrcObject<FbxGeometryWeightedMap>();
    ASSERT_TRUE(read && read->GetValues() && read->GetSourceGeometry() && read->GetDestinationGeometry());
    EXPECT_STREQ(read->GetSourceGeometry()->GetName(), "From");
    EXPECT_STREQ(read->GetDestinationGeometry()->GetName(), "To");
    EXPECT_EQ(read->GetValues()->GetRelation(FbxWeightedMapping::eSource, 3, 0).mWeight, 0.5);
}

TEST_F(Fbx7SkinFileTest, ACacheIsFoundBesideItsDocument) {
    const FbxString path = FbxString((mFolder / "clothes.xml").c_str());
    // The file lies in the folder the scene is exported to, while the absolute path set below
    // leads nowhere. Only the relative name can lead to it.
    mFolder.Write("clothes.xml", "<cache/>");
    FbxVertexCacheDeformer* deformer = FbxVertexCacheDeformer::Create(mScene, "Cloth");
    deformer->ChannelName.Set("shirt");
    NewMesh("Shirt")->AddDeformer(deformer);
    FbxCache* cache = FbxCache::Create(mScene, "Cache");
    cache->SetCacheFileName("clothes.xml", "/nowhere/clothes.xml");
    deformer->SetCache(cache);

    FbxScene* loaded = NewScene();
    ASSERT_TRUE(Export(mScene, mFolder / "cloth.fbx"));
    ASSERT_TRUE(Import(loaded, mFolder / "cloth.fbx"));
    const auto* read = loaded->GetSrcObject<FbxVertexCacheDeformer>();
    ASSERT_TRUE(read && read->GetCache());
    EXPECT_STREQ(FbxString(read->ChannelName.Get()), "shirt");
    // The absolute name has to be the path where the file was found, not the one that was saved.
    EXPECT_STREQ(FbxString(read->GetCache()->CacheAbsoluteFileName.Get()), path);
}

// The cache is found beside its document, wherever both were moved. One that can't be read says nothing.
TEST_F(Fbx7SkinFileTest, ACacheTellsWhatItsChannelHolds) {
    // The cache is written and the scene exported in one folder, which is then renamed. The
    // absolute path in the file is stale by the time of the import, so the cache has to be found
    // by its relative name.
    const std::string made = mFolder / "made", moved = mFolder / "moved";
    std::filesystem::create_directory(made);
    FbxCache* cache = FbxCache::Create(mScene, "Cache");
    cache->SetCacheFileFormat(FbxCache::eDescribedCache);
    cache->SetCacheFileName("cloth.xml", (made + "/cloth.xml").c_str());
    // The last argument says what the vectors mean. It is stored with the channel "shirt", which
    // is how the deformer named below can learn its type from the cache.
    ASSERT_TRUE(cache->OpenFileForWrite(FbxCache::eMCOneFile, 24, "shirt", FbxCache::eMCC,
                                        FbxCache::eFloatVectorArray, "Vertex BiNormals"));
    ASSERT_TRUE(cache->CloseFile());
    FbxVertexCacheDeformer* deformer = FbxVertexCacheDeformer::Create(mScene, "Cloth");
    deformer->ChannelName.Set("shirt");
    deformer->SetCache(cache);
    NewMesh("Shirt")->AddDeformer(deformer);
    ASSERT_TRUE(Export(mScene, made + "/cloth.fbx"));
    std::filesystem::rename(made, moved);

    // Gives -1 when no deformer was loaded, so that a failed import isn't taken for a channel
    // type.
    const auto importType = [&] {
        FbxScene* loaded = NewScene();
        EXPECT_TRUE(Import(loaded, moved + "/cloth.fbx"));
        const auto* read = loaded->GetSrcObject<FbxVertexCacheDeformer>();
        return read ? static_cast<int>(read->ChannelType.Get()) : -1;
    };
    // This is the type that the scene was exported with. An import replaces it when the cache
    // describes the channel and otherwise has to keep it.
    const int before = deformer->ChannelType.Get();
    EXPECT_EQ(importType(), FbxVertexCacheDeformer::eBinormals);
    // From here on the description is spoilt in three ways: without channels, missing, and a
    // folder in place of a file. The import has to succeed each time. The file must be removed
    // before a folder can take its name.
    mFolder.Write("moved/cloth.xml", "<cache/>");
    EXPECT_EQ(importType(), before);
    std::filesystem::remove(moved + "/cloth.xml");
    EXPECT_EQ(importType(), before);
    std::filesystem::create_directory(moved + "/cloth.xml");
    EXPECT_EQ(importType(), before);
}

}  // namespace
}  // namespace fbxsdk
