// Meshes in files put together by hand, as programs of that time wrote them.
#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxcluster.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "fbxsdk/shading/fbxtexture.h"
#include "tests/fbxsdk/fileio/fbx/fbx5/fbx5filetest.h"

namespace fbxsdk {

namespace {

using Element = FbxLayerElement;

// Feeds hand-written FBX 5 records to the importer and checks the scene objects that come out of
// them. ReadModel puts a test's records into a model named "Body" and hands back its mesh, while
// surfaces and the layout with definitions go through Read directly. The bool parameter picks
// binary or ASCII, so the same text is checked in both encodings. Textures are reached as the
// scene holds them, from polygon to material index to the node's material to its diffuse property,
// which is the path that TextureOf follows. Bad input is part of the subject: several tests expect
// misfits to be dropped or reported while the rest of the model stays.
class Fbx5MeshesTest : public Fbx5FileTest, public testing::WithParamInterface<bool> {
protected:
    // Reads a model with these records.
    FbxMesh* ReadModel(const std::string& records) {
        // "Joint" is there so that a Link record in the body has a model to name. The records go
        // inside the body's braces and the closing brace follows them directly, so they have to
        // end with a newline.
        Read("Model: \"Joint\" {\n\tVersion: 232\n\tType: \"Null\"\n}\nModel: \"Body\" {\n\tVersion: 232\n" +
                 records + "}\n",
             GetParam() ? eBinary : eAscii);
        // Gives null both when there is no such node and when the node has no mesh, so callers
        // assert on the result before they use it.
        FbxNode* body = Find("Body");
        return body ? body->GetMesh() : nullptr;
    }
    // Which polygons have which texture, by the names of the materials' diffuse textures.
    static std::string TextureOf(const FbxMesh& mesh, int polygon) {
        // The index array holds one entry per polygon when mapped by polygon, but a single one
        // when all are the same; callers then have to pass 0. The entry must name a material that
        // the node really has, because it is used without another check.
        const int material = mesh.GetLayer(0)->GetMaterials()->GetIndexArray().GetAt(polygon);
        const FbxObject* texture =
            mesh.GetNode()->GetMaterial(material)->RootProperty.Find("DiffuseColor").GetSrcObject();
        // A material without a picture gives the empty name, which the tables of expected names
        // use as well.
        return texture ? texture->GetName() : "";
    }
};

// Bool() yields false and true, so each TEST_P below runs once in ASCII and once in binary.
INSTANTIATE_TEST_SUITE_P(Encodings, Fbx5MeshesTest, testing::Bool());

// Two quads side by side.
constexpr char kQuads[] = R"(	GeometryVersion: 123
	Vertices: 0.0,0.0,0.0,1.0,0.0,0.0,1.0,1.0,0.0,0.0,1.0,0.0,2.0,0.0,0.0,2.0,1.0,0.0
	PolygonVertexIndex: 0,1,2,-4,1,4,5,-3
)";

// Six normals and six colour indices stand against six control points but eight polygon corners,
// so both belong to the points. The UV indices number eight, one for each corner.
TEST_P(Fbx5MeshesTest, ReadsPolygonsWithTheirData) {
    const FbxMesh* mesh =
        ReadModel(std::string(kQuads) +
                  R"(	Normals: 0.0,0.0,1.0,0.0,0.0,1.0,0.0,0.0,1.0,0.0,1.0,0.0,0.0,0.0,1.0,0.0,0.0,1.0
	PolygonGroup: 3,5
	GeometryUVInfo: {
		Version: 240
		MappingInformationType: "ByPolygon"
		TextureUV: 0.0,0.0,1.0,0.0,1.0,1.0
		TextureUVVerticeIndex: 0,1,2,2,1,0,0,2
	}
	VertexColorInfo: {
		Version: 100
		MappingInformationType: "ByVertice"
		Colors: 1.0,0.0,0.0,1.0,0.0,1.0,0.0,0.5
		ColorIndex: 0,0,1,1,0,1
	}
)");
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh->GetControlPointsCount(), 6);
    ASSERT_EQ(mesh->GetPolygonCount(), 2);
    // The last corner of a polygon is stored as its complement: -4 is ~3 and ends 0,1,2,3, and -3
    // is ~2 and ends 1,4,5,2. Corner 3 of the second polygon is therefore point 2.
    EXPECT_EQ(mesh->GetPolygonVertex(1, 3), 2);
    EXPECT_EQ(mesh->GetPolygonGroup(1), 5);
    EXPECT_EQ(mesh->GetElementPolygonGroup()->GetIndexArray().GetAt(0), 3);
    const FbxLayerElementNormal* normals = mesh->GetElementNormal();
    EXPECT_EQ(normals->GetMappingMode(), Element::eByControlPoint);
    // Three numbers make a normal, so the fourth one starts at the tenth number: 0,1,0. It is the
    // one that differs from the others, which shows that the order is kept.
    EXPECT_EQ(normals->GetDirectArray().GetAt(3), FbxVector4(0, 1, 0, 0));
    // A mesh has UVs without a texture, too.
    FbxVector2 uv;
    bool unmapped = false;
    // Corner 2 of polygon 0 is entry 2 of the UV indices; that entry is 2 and picks the third
    // pair, 1,1. The lookup goes by the name of the UV set, so the name is taken from the element
    // itself.
    ASSERT_TRUE(mesh->GetPolygonVertexUV(0, 2, mesh->GetElementUV()->GetName(), uv, unmapped));
    EXPECT_EQ(uv, FbxVector2(1, 1));
    const FbxLayerElementVertexColor* colors = mesh->GetElementVertexColor();
    EXPECT_EQ(colors->GetMappingMode(), Element::eByControlPoint);
    EXPECT_EQ(colors->GetReferenceMode(), Element::eIndexToDirect);
    // Colours have four numbers each, so the second one is 0,1,0,0.5 and its last number is the
    // alpha.
    EXPECT_EQ(colors->GetDirectArray().GetAt(1).mAlpha, 0.5);
}

// Each record here disagrees with the others in its counts: ten coordinates are three points and
// one number left over, there are two groups for one polygon, one colour for three points, and
// indices for materials and textures that the model doesn't have.
TEST_P(Fbx5MeshesTest, LeavesOutWhatDoesNotFit) {
    const FbxMesh* mesh = ReadModel(R"(	Vertices: 0.0,0.0,0.0,1.0,0.0,0.0,1.0,1.0,0.0,7.0
	PolygonVertexIndex: 0,1,-3
	PolygonGroup: 3,5
	VertexColorInfo: {
		MappingInformationType: "ByVertice"
		Colors: 1.0,0.0,0.0,1.0
	}
	Materials: 4
	TextureId: 2000000000
)");
    ASSERT_TRUE(mesh);
    EXPECT_EQ(mesh->GetControlPointsCount(), 3);
    // Neither of the two groups is used, not even the first; the polygon keeps group 0 and no
    // element is made.
    EXPECT_EQ(mesh->GetPolygonGroup(0), 0);
    EXPECT_EQ(mesh->GetElementPolygonGroupCount(), 0);
    // The colour element itself is still there, but empty, as one colour can't serve three points.
    EXPECT_EQ(mesh->GetElementVertexColor()->GetDirectArray().GetCount(), 0);
    EXPECT_EQ(mesh->GetElementMaterialCount(), 0);
}

// Materials are named in reverse and textures in order, so the two lists can't be confused:
// polygon 0 gets Blue with Face, and polygon 1 gets Red with Hand.
TEST_P(Fbx5MeshesTest, GivesPolygonsTheirMaterialsAndTextures) {
    const FbxMesh* mesh = ReadModel(R"(	Material: "Material::Red" { Diffuse: 1.0,0.0,0.0 }
	Material: "Material::Blue" { Diffuse: 0.0,0.0,1.0 }
	Texture: "Texture::Face" { Media: "Face" }
	Texture: "Texture::Hand" { Media: "Hand" }
)" + std::string(kQuads) + R"(	MaterialAssignation: "ByPolygon"
	Materials: 1,0
	TextureMode: "ByPolygon"
	TextureId: 0,1
	GeometryUVInfo: {
		MappingInformationType: "ByVertice"
		TextureUV: 0.0,0.0,1.0,0.0,1.0,1.0,0.0,0.0,1.0,0.0,1.0,1.0
	}
)");
    ASSERT_TRUE(mesh);
    // Each material meets just one texture here, so two materials are enough to carry both
    // pictures.
    ASSERT_EQ(mesh->GetNode()->GetMaterialCount(), 2);
    EXPECT_EQ(TextureOf(*mesh, 0), "Face");
    EXPECT_EQ(TextureOf(*mesh, 1), "Hand");
    // Goes through the polygon's index instead of a fixed slot, so the check holds whatever order
    // the node has its materials in.
    const int first = mesh->GetLayer(0)->GetMaterials()->GetIndexArray().GetAt(0);
    EXPECT_STREQ(mesh->GetNode()->GetMaterial(first)->GetName(), "Blue");
}

// Not every file says what its materials and textures are for, and some have more or fewer indices than that.
TEST_P(Fbx5MeshesTest, GivesTexturesToPolygonsAllTheSame) {
    // With no records, both polygons get the first material and the first texture. Index lists
    // without a mode count by polygon. Of 1,0,7,-3 the first two serve the two polygons and the
    // rest is ignored. A list with a single entry leaves polygon 1 without a material, and 2 is
    // out of range for two materials, so polygon 0 has none while polygon 1 still gets Blue.
    const struct {
        const char* mRecords;
        const char* mTextures[2];
        const char* mMaterials[2];
    } cases[] = {
        {"", {"Face", "Face"}, {"Red", "Red"}},
        {"Materials: 1,0\nTextureId: 1,0\n", {"Hand", "Face"}, {"Blue", "Red"}},
        {"MaterialAssignation: \"ByPolygon\"\nMaterials: 1,0,7,-3\n", {"Face", "Face"}, {"Blue", "Red"}},
        {"MaterialAssignation: \"ByPolygon\"\nMaterials: 1\n", {"Face", ""}, {"Blue", ""}},
        {"MaterialAssignation: \"ByPolygon\"\nMaterials: 2,1\n", {"", "Face"}, {"", "Blue"}},
    };
    for (const auto& expected : cases) {
        // Names the records in a failure message; otherwise the five cases would fail at the same
        // lines and look alike.
        SCOPED_TRACE(expected.mRecords);
        const FbxMesh* mesh = ReadModel(R"(	Material: "Material::Red" { Diffuse: 1.0,0.0,0.0 }
	Material: "Material::Blue" { Diffuse: 0.0,0.0,1.0 }
	Texture: "Texture::Face" { Media: "Face" }
	Texture: "Texture::Hand" { Media: "Hand" }
)" + std::string(kQuads) + expected.mRecords);
        ASSERT_TRUE(mesh);
        const FbxLayerElementMaterial& materials = *mesh->GetLayer(0)->GetMaterials();
        for (int polygon = 0; polygon < 2; ++polygon) {
            // Either mapping is accepted for polygons that agree, but with eAllSame the array has
            // one entry for all of them, so entry 0 stands in for the polygon's own.
            const bool isAllSame = materials.GetMappingMode() == Element::eAllSame;
            const int index = materials.GetIndexArray().GetAt(isAllSame ? 0 : polygon);
            const FbxSurfaceMaterial* material = mesh->GetNode()->GetMaterial(index);
            EXPECT_STREQ(material ? material->GetName() : "", expected.mMaterials[polygon]);
            // The sign has to be checked first: TextureOf uses the material without asking whether
            // there is one, and a polygon without a material has a negative index.
            EXPECT_EQ(index < 0 ? "" : TextureOf(*mesh, isAllSame ? 0 : polygon),
                      expected.mTextures[polygon]);
        }
    }
}

TEST_P(Fbx5MeshesTest, StacksTextureLayers) {
    // The base texture comes from TextureMode "ByModel" without an index, which means the first
    // one, Face; the layer names texture 1, Dirt. The layer's UVCount is far larger than the four
    // numbers that follow, and the last UVId, 7, points past the two pairs. Neither may keep the
    // textures from being read.
    const FbxMesh* mesh = ReadModel(R"(	Texture: "Texture::Face" { Media: "Face" }
	Texture: "Texture::Dirt" { Media: "Dirt" }
	GeometryLayer: {
		LayerIndex: 0
		LayerTextureInfo: {
			TextureBlendMode: 1
			TextureMode: 2
			TextureIdCount: 1
			TextureId: 1
			UVMode: 8
			UVCount: 1000000000
			UV: 0.0,0.0,0.5,0.5
			UVIdCount: 8
			UVId: 0,1,0,1,0,1,0,7
		}
	}
)" + std::string(kQuads) + R"(	TextureMode: "ByModel"
	GeometryUVInfo: { MappingInformationType: "NoMappingInformation" }
)");
    ASSERT_TRUE(mesh);
    // There is no Material record, so this one exists to carry the textures.
    ASSERT_EQ(mesh->GetNode()->GetMaterialCount(), 1);
    const FbxProperty diffuse = mesh->GetNode()->GetMaterial(0)->RootProperty.Find("DiffuseColor");
    // Two textures on one property are held by an object between them, whose sources are the
    // layers from the bottom up: the model's own texture first, then that of the layer.
    const FbxObject* layered = diffuse.GetSrcObject();
    ASSERT_TRUE(layered);
    ASSERT_EQ(layered->GetSrcObjectCount<FbxTexture>(), 2);
    EXPECT_STREQ(layered->GetSrcObject<FbxTexture>(0)->GetName(), "Face");
    EXPECT_STREQ(layered->GetSrcObject<FbxTexture>(1)->GetName(), "Dirt");
}

TEST_P(Fbx5MeshesTest, BindsPointsToJoints) {
    // There are three weights for two indexes, so the 9.0 belongs to no point. The second link
    // names a model that the file doesn't have.
    const FbxMesh* mesh = ReadModel(std::string(kQuads) + R"(	Link: "Joint" {
		Mode: "total1"
		Indexes: 0,2
		Weights: 1.0,0.5,9.0
		Transform: 1.0,0.0,0.0,0.0,0.0,1.0,0.0,0.0,0.0,0.0,1.0,0.0,-1.0,-2.0,-3.0,1.0
		TransformLink: 1.0,0.5,0.0,0.0,0.0,1.0,0.0,0.0,0.0,0.0,1.0,0.0,1.0,2.0,3.0,1.0
	}
	Link: "Nobody" { Indexes: 1 }
)");
    ASSERT_TRUE(mesh);
    // The cast relies on the type passed to GetDeformer, which counts deformers of that type
    // alone.
    const auto* skin = static_cast<FbxSkin*>(mesh->GetDeformer(0, FbxDeformer::eSkin));
    ASSERT_TRUE(skin);
    // The link to "Nobody" is kept as a cluster too, although there is no node for it.
    ASSERT_EQ(skin->GetClusterCount(), 2);
    const FbxCluster* cluster = skin->GetCluster(0);
    EXPECT_EQ(cluster->GetLink(), Find("Joint"));
    EXPECT_EQ(cluster->GetLinkMode(), FbxCluster::eTotal1);
    ASSERT_EQ(cluster->GetControlPointIndicesCount(), 2);
    EXPECT_EQ(cluster->GetControlPointWeights()[1], 0.5);
    // Files hold the matrix relative to the joint's, whose shear stays.
    FbxMatrix matrix;
    EXPECT_EQ(cluster->GetTransformLinkMatrix(matrix).Get(0, 1), 0.5);
    EXPECT_EQ(cluster->GetTransformMatrix(matrix).Get(3, 0), 0.0);
    // The mesh's matrix is the file's Transform times TransformLink. Its last row is -1 times
    // (1,0.5,0), -2 times (0,1,0) and -3 times (0,0,1), plus (1,2,3), which makes (0,-0.5,0). A
    // shear lost on the way would make the -0.5 a 0.
    EXPECT_EQ(cluster->GetTransformMatrix(matrix).Get(3, 1), -0.5);
}

TEST_P(Fbx5MeshesTest, MakesShapesWhole) {
    // Shapes in these files list just the points that move, as offsets from the mesh. "Smile" has
    // three offsets for two indexes, and the third is ignored.
    const FbxMesh* mesh =
        ReadModel(std::string(kQuads) +
                  R"(	Normals: 0.0,0.0,1.0,0.0,0.0,1.0,0.0,0.0,1.0,0.0,1.0,0.0,0.0,0.0,1.0,0.0,0.0,1.0
	Shape: "Smile" {
		Indexes: 1,4
		Vertices: 0.0,0.0,5.0,0.0,0.5,0.0,9.0,9.0,9.0
		Normals: 0.0,0.0,0.0,0.0,1.0,-1.0
	}
	Shape: "Bad" {
		Indexes: 6
		Vertices: 1.0,1.0,1.0
	}
)");
    ASSERT_TRUE(mesh);
    const auto* shapes = static_cast<FbxBlendShape*>(mesh->GetDeformer(0, FbxDeformer::eBlendShape));
    ASSERT_TRUE(shapes);
    // "Bad" moves point 6 of a mesh whose points end at 5, so it gets no channel at all.
    ASSERT_EQ(shapes->GetBlendShapeChannelCount(), 1);
    const FbxShape* smile = shapes->GetBlendShapeChannel(0)->GetTargetShape(0);
    EXPECT_STREQ(smile->GetName(), "Smile");
    ASSERT_EQ(smile->GetControlPointsCount(), 6);
    // Point 1 is (1,0,0) and moves by (0,0,5); point 4 is (2,0,0) and moves by (0,0.5,0). Point 5
    // isn't listed and has to equal the mesh's.
    EXPECT_EQ(smile->GetControlPointAt(1), FbxVector4(1, 0, 5, 0));
    EXPECT_EQ(smile->GetControlPointAt(4), FbxVector4(2, 0.5, 0, 0));
    EXPECT_EQ(smile->GetControlPointAt(5), mesh->GetControlPointAt(5));
    ASSERT_TRUE(smile->GetElementNormal());
    // Normals are offsets as well. Point 3 isn't listed and keeps the mesh's (0,1,0), while point
    // 4 has (0,0,1) plus (0,1,-1), which is the same vector by another way.
    EXPECT_EQ(smile->GetElementNormal()->GetDirectArray().GetAt(3), FbxVector4(0, 1, 0, 0));
    EXPECT_EQ(smile->GetElementNormal()->GetDirectArray().GetAt(4), FbxVector4(0, 1, 0, 0));
}

// Each shape becomes as large as its mesh.
TEST_F(Fbx5FileTest, AFewBytesCantAskForGigabytes) {
    // One zero and 119,999 more make 40,000 control points. At 32 bytes for each point, a thousand
    // whole shapes would take about 1.28 GB, asked for by a file of some 250 KB.
    std::string records = "Model: \"Body\" {\nVertices: 0";
    for (int i = 1; i < 3 * 40'000; ++i)
        records += ",0";
    records += "\n";
    for (int i = 0; i < 1000; ++i)
        records += "Shape: \"S\" { }\n";
    // Without memory that they share.
    FbxSetFreeHandler(std::free);
    // The handler is global, so it has to be put back however the test ends. The guard stands
    // before the result and is therefore destroyed after it.
    const FbxScopeGuard reset([] { FbxSetFreeHandler(nullptr); });
    const Result result = ReadOld(MakeFile(records + "}\n"));
    EXPECT_FALSE(result);
    EXPECT_EQ(result.mCode, FbxStatus::eInsufficientMemory);
    // Reading stops part of the way through instead of making all the shapes and failing later.
    EXPECT_LT(mScene->GetSrcObjectCount<FbxShape>(), 1000);
}

TEST_P(Fbx5MeshesTest, ReadsSurfaces) {
    // Points of the NURBS have four numbers with the weight last, so 2 by 2 points are sixteen
    // numbers; points of the patch have three, so 2 by 1 are six. The sheet has a material of its
    // own and the quilt has none, while both name a texture in their layer.
    Read(R"(Model: "Sheet" {
	Type: "Nurb"
	NurbVersion: 100
	SurfaceDisplay: 4,1,1
	NurbOrder: 2,2
	Dimensions: 2,2
	Step: 3,4
	Form: "Closed","open"
	Points: 0.0,0.0,0.0,1.0,1.0,0.0,0.0,1.0,0.0,1.0,0.0,1.0,1.0,1.0,0.0,2.0
	MultiplicityU: 1,1
	MultiplicityV: 1,1
	KnotVectorU: 0.0,0.25,0.5,0.75,1.0
	KnotVectorV: 0.0,0.0,1.0,1.0
	Material: "Material::Red" { Diffuse: 1.0,0.0,0.0 }
	Texture: "Texture::Cloth" { Media: "Cloth" }
	GeometryLayer: {
		LayerTextureInfo: {
			TextureMode: 2
			TextureId: 0
		}
	}
}
Model: "Quilt" {
	Type: "Patch"
	PatchType: "bspline","Unheard"
	Dimensions: 2,1
	Closed: 1,0
	Points: 0.0,0.0,0.0,1.0,2.0,3.0
	Texture: "Texture::Wool" { Media: "Wool" }
	GeometryLayer: {
		LayerTextureInfo: {
			TextureMode: 2
			TextureId: 0
		}
	}
}
)",
         GetParam() ? eBinary : eAscii);
    FbxNode *sheet = Find("Sheet"), *quilt = Find("Quilt");
    // Everything below dereferences these four, so a missing one ends the test here.
    ASSERT_TRUE(sheet && sheet->GetNurbs() && quilt && quilt->GetPatch());
    const FbxNurbs& nurbs = *sheet->GetNurbs();
    // The first version of the record says closed for periodic.
    EXPECT_EQ(nurbs.GetUType(), FbxNurbs::ePeriodic);
    EXPECT_EQ(nurbs.GetVType(), FbxNurbs::eOpen);
    EXPECT_EQ(nurbs.GetVStep(), 4);
    EXPECT_EQ(nurbs.GetControlPointAt(3)[3], 2.0);
    // An open direction with two points of order 2 has 2 + 2 = 4 knots: 0,0,1,1.
    EXPECT_EQ(nurbs.GetVKnotVector()[2], 1.0);
    EXPECT_EQ(sheet->GetMaterialCount(), 1);
    const FbxPatch& patch = *quilt->GetPatch();
    EXPECT_EQ(patch.GetUType(), FbxPatch::eBSpline);
    // A type name that isn't known falls back to linear without an error, unlike an unknown form
    // of a NURBS.
    EXPECT_EQ(patch.GetVType(), FbxPatch::eLinear);
    EXPECT_TRUE(patch.GetUClosed());
    EXPECT_EQ(patch.GetControlPointAt(1), FbxVector4(1, 2, 3));

    // Newer files have no other place for the pictures.
    Saved(mScene, kBinaryFbx, "");
    // Loads what the line above has just saved, so no other save may come between the two.
    FbxScene* copy = Reloaded();
    for (const auto& [name, picture] : {std::pair("Sheet", "Cloth"), std::pair("Quilt", "Wool")}) {
        FbxNode* node = copy->GetRootNode()->FindChild(name);
        // The quilt came without a material, so its count of one means that a material was made
        // for the picture.
        ASSERT_TRUE(node && node->GetMaterialCount() == 1) << name;
        const FbxObject* texture = node->GetMaterial(0)->RootProperty.Find("DiffuseColor").GetSrcObject();
        EXPECT_STREQ(texture ? texture->GetName() : "", picture);
    }
}

// What is wrong in a surface is reported; nothing is sized by numbers that the file doesn't bear out.
TEST_P(Fbx5MeshesTest, ReportsBadSurfaces) {
    struct Case {
        const char* mRecords;
        FbxStatus::EStatusCode mCode;
        const char* mMessage;
    };
    // 50000 times 40000 still fits an int, but four numbers for each of those points don't, and
    // the file has just four in all. -1 times -1 is 1, which would agree with the single point
    // given, so the product alone proves nothing. A weight of 0.00001 is above zero and still
    // counts as none.
    constexpr Case kCases[] = {
        {"Dimensions: 50000,40000\nPoints: 0.0,0.0,0.0,1.0\n", FbxStatus::eUnknownError,
         "Control point definition error (wrong number of data)"},
        {"Dimensions: -1,-1\nPoints: 0.0,0.0,0.0,1.0\n", FbxStatus::eUnknownError,
         "Control point definition error (wrong number of data)"},
        {"Dimensions: 1,1\nPoints: 0.0,0.0,0.0,0.00001\n", FbxStatus::eUnknownError,
         "Weight must be greater than 0 (invalid data)"},
        {"Form: \"Knotted\",\"Open\"\n", FbxStatus::eInvalidParameter, "Type of nurb unknown"},
    };
    for (const Case& entry : kCases) {
        const std::string records =
            "Model: \"Sheet\" {\nType: \"Nurb\"\n" + std::string(entry.mRecords) + "}\n";
        const Result result = ReadOld(MakeFile(records, GetParam() ? eBinary : eAscii));
        EXPECT_EQ(result.mCode, entry.mCode) << entry.mRecords;
        EXPECT_EQ(result.mMessage, entry.mMessage) << entry.mRecords;
        // An error in its records doesn't remove the surface: the node and its attribute are there
        // all the same.
        ASSERT_TRUE(Find("Sheet"));
        EXPECT_TRUE(Find("Sheet")->GetNurbs());
    }
}

// Some files list their objects like newer ones.
TEST_P(Fbx5MeshesTest, ReadsMeshesInTheLayoutWithDefinitions) {
    // Here the objects stand side by side with a class before their names, and the connections say
    // what belongs to what, the child first and its owner second. The joint is connected twice, to
    // the scene as a node and to the cluster as its link.
    Read(R"(Definitions: {
	ObjectType: "Model" { Count: 2 }
	ObjectType: "Material" { Count: 1 }
	ObjectType: "Deformer" { Count: 2 }
}
Objects: {
	Model: "Model::Joint","Null" { Type: "Null" }
	Model: "Model::Body","Mesh" {
)" + std::string(kQuads) +
             R"(		LayerElementMaterial: 0 {
			Version: 101
			Name: "LayerElement::Cloth"
			MappingInformationType: "ByPolygon"
			ReferenceInformationType: "IndexToDirect"
			Materials: 0,0
		}
		LayerElementUV: 0 {
			MappingInformationType: "ByVertice"
			ReferenceInformationType: "Direct"
			UV: 0.0,0.0,1.0,0.0,1.0,1.0,0.0,0.0,1.0,0.0,1.0,1.0
		}
		Layer: 0 {
			LayerElement: {
				Type: "LayerElementMaterial"
				TypedIndex: 0
			}
			LayerElement: {
				Type: "LayerElementUV"
				TypedIndex: 0
			}
		}
	}
	Material: "Material::Red","" { ShadingModel: "Phong" }
	Deformer: "Deformer::Skin","Skin" {
		MultiLayer: 1
		Link_DeformAcuracy: 25.0
	}
	Deformer: "SubDeformer::Cluster","Cluster" {
		Indexes: 4
		Weights: 0.5
		Transform: 1.0,0.0,0.0,0.0,0.0,1.0,0.0,0.0,0.0,0.0,1.0,0.0,0.0,0.0,0.0,1.0
	}
}
Connections: {
	Connect: "OO","Model::Joint","Model::Scene"
	Connect: "OO","Model::Body","Model::Scene"
	Connect: "OO","Material::Red","Model::Body"
	Connect: "OO","Deformer::Skin","Model::Body"
	Connect: "OO","SubDeformer::Cluster","Deformer::Skin"
	Connect: "OO","Model::Joint","SubDeformer::Cluster"
}
)",
         GetParam() ? eBinary : eAscii);
    FbxNode* body = Find("Body");
    ASSERT_TRUE(body && body->GetMesh());
    const FbxMesh& mesh = *body->GetMesh();
    EXPECT_EQ(mesh.GetPolygonCount(), 2);
    EXPECT_EQ(body->GetMaterialCount(), 1);
    ASSERT_TRUE(mesh.GetElementMaterial() && mesh.GetElementUV());
    // The part before the double colon is the class and doesn't become part of the name.
    EXPECT_STREQ(mesh.GetElementMaterial()->GetName(), "Cloth");
    EXPECT_EQ(mesh.GetElementUV()->GetDirectArray().GetCount(), 6);
    const auto* skin = static_cast<FbxSkin*>(mesh.GetDeformer(0, FbxDeformer::eSkin));
    ASSERT_TRUE(skin);
    EXPECT_TRUE(skin->GetMultiLayer());
    EXPECT_EQ(skin->GetDeformAccuracy(), 25);
    ASSERT_EQ(skin->GetClusterCount(), 1);
    // Nothing in the cluster's own record names the joint; the link comes from the last
    // connection.
    EXPECT_EQ(skin->GetCluster(0)->GetLink(), Find("Joint"));
    EXPECT_EQ(skin->GetCluster(0)->GetControlPointWeights()[0], 0.5);
}

}  // namespace

}  // namespace fbxsdk
