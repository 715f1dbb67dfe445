// The records of geometries and of their layers: against their text, and through files.
#include <cmath>
#include <limits>

#include "fbxsdk/base/fbxamatrix.h"
#include "fbxsdk/base/fbxmultimap.h"
#include "fbxsdk/geometry/fbxboundary.h"
#include "fbxsdk/geometry/fbxline.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbs.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/geometry/fbxnurbssurface.h"
#include "fbxsdk/geometry/fbxpatch.h"
#include "fbxsdk/geometry/fbxtrimnurbssurface.h"
#include "fbxsdk/rigging/fbxskin.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7graphtest.h"
#include "tests/support/recorddump.h"

namespace fbxsdk {
namespace {

using Element = FbxLayerElement;

// T is deduced from the array and from the list, and both must agree. Values for an array of
// doubles are therefore written {0.0, 1.0}; {0, 1} would not compile.
template <class T>
void Fill(FbxLayerElementArrayTemplate<T>& array, std::initializer_list<T> values) {
    std::copy(values.begin(), values.end(), array.Allocate(static_cast<int>(values.size())).begin());
}

template <class T>
T* AddElement(FbxLayerContainer& geometry, int layer, Element::EType type, Element::EMappingMode mapping,
              Element::EReferenceMode reference) {
    // A layer can be set only once it exists, so those below it are created as well: layer 2 of a
    // new mesh gives it layers 0, 1 and 2. Layers that are there already are kept.
    while (geometry.GetLayerCount() <= layer)
        geometry.CreateLayer();
    T* element = T::Create(&geometry, "");
    element->SetMappingMode(mapping);
    element->SetReferenceMode(reference);
    // For a texture channel the last argument is true, which puts the element in the place of that
    // channel's UVs. Textures themselves are set with SetTextures in these tests.
    geometry.GetLayer(layer)->SetLayerElementOfType(element, type, Element::IsTextureChannel(type));
    return element;
}

// A quad and a triangle that share a side.
void BuildMesh(FbxMesh& mesh) {
    mesh.InitControlPoints(5);
    const double points[][2] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}, {2, 0.5}};
    for (int i = 0; i < 5; ++i)
        mesh.SetControlPointAt(FbxVector4(points[i][0], points[i][1], 0, 0), i);
    // A corner written as its complement ends a polygon: ~3 is -4 and ~2 is -3. This gives the
    // quad 0, 1, 2, 3 and the triangle 1, 4, 2, which share the side between 1 and 2.
    const int corners[] = {0, 1, 2, ~3, 1, 4, ~2};
    mesh.AddPolygons(corners, 7);
}

// The text of an array record, as WriteText gives it.
std::string ArrayText(const std::string& name, int count, const std::string& values) {
    // The tests compare this text exactly, so the missing space after the colon and the space
    // behind the closing brace matter. ArrayText("Hole", 2, "1,0") starts with "Hole:*2 {".
    return name + ":*" + std::to_string(count) + " {\na:" + values + "\n} \n";
}

// Checks the writer and the reader on the text of single records, without files. Record gives what
// the writer makes of a geometry, and Read runs one method of the reader on a text; many tests
// feed the one into the other to see that nothing is lost.
class Fbx7GeometryTest : public Fbx7GraphTest {
protected:
    void SetUp() override {
        Fbx7GraphTest::SetUp();
        // The form of the records depends on the version, so it is fixed here. Tests of other
        // versions set it again before they call Record.
        mWriter->SetFileExportVersion("FBX202000");
    }

    // What the writer of the geometry writes beside its properties.
    template <class T>
    std::string Record(T* geometry) {
        return Written(mScene, [&](FbxWriterFbx7_Impl& writer) { writer.WriteNodeAttribute(geometry); });
    }
    // The pointer to a member picks the reader's method, and T follows from it. The geometry is
    // returned even when the method fails, so a test can look at what was left in it.
    template <class T>
    T* Read(const std::string& records, bool (FbxReaderFbxBase::*read)(T&), bool expected = true) {
        T* geometry = T::Create(mScene, "Read");
        // Tests look at mStatus after a read, so an error left by an earlier one has to go first.
        mStatus.Clear();
        ReadFrom(records, mScene, [&](FbxReaderFbx7_Impl& reader) {
            // The expected answer is compared inside the callback, and the records are printed
            // with a failure, since many tests read several texts in a row.
            EXPECT_EQ((reader.*read)(*geometry), expected) << records;
        });
        return geometry;
    }
    FbxMesh* ReadMesh(const std::string& records) { return Read(records, &FbxReaderFbxBase::ReadMesh); }
};

TEST_F(Fbx7GeometryTest, WritesAndReadsPolygons) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    // A mesh without points or polygons leaves no records at all, not even empty arrays.
    EXPECT_EQ(Record(mesh), "");
    BuildMesh(*mesh);
    const std::string vertices = ArrayText("Vertices", 15, "0,0,0,1,0,0,1,1,0,0,1,0,2,0.5,0");
    const std::string polygons = ArrayText("PolygonVertexIndex", 7, "0,1,2,-4,1,4,-3");
    // Further records may follow these two, so only the beginning is compared. The 15 numbers are
    // five points of three coordinates, and -4 and -3 are the last corners 3 and 2.
    EXPECT_EQ(Record(mesh).substr(0, vertices.size() + polygons.size()), vertices + polygons);

    const FbxMesh* read = ReadMesh(Record(mesh));
    ASSERT_EQ(read->GetPolygonCount(), 2);
    EXPECT_EQ(read->GetPolygonSize(0), 4);
    // The triangle's last corner stands in the file as -3 and has to come back as 2.
    EXPECT_EQ(read->GetPolygonVertex(1, 2), 2);
    ASSERT_EQ(read->GetControlPointsCount(), 5);
    EXPECT_EQ(read->GetControlPointAt(4)[1], 0.5);
    // The record has no fourth coordinate, and the reader leaves it at 0.
    EXPECT_EQ(read->GetControlPointAt(4)[3], 0.0);

    // Numbers that don't go up, and a polygon without an end.
    read = ReadMesh("Vertices: *7 {\na: 1,2,3,4,5,6,7\n}\nPolygonVertexIndex: *4 {\na: 0,1,-2,1\n}\n");
    // Seven numbers make two whole points; the seventh is dropped.
    EXPECT_EQ(read->GetControlPointsCount(), 2);
    EXPECT_EQ(read->GetControlPointAt(1)[2], 6.0);
    // The -2 ends the first polygon at corner 1, so it has the corners 0, 1 and 1. The 1 that is
    // left over becomes a polygon of its own with one corner.
    ASSERT_EQ(read->GetPolygonCount(), 2);
    EXPECT_EQ(read->GetPolygonSize(1), 1);
    // Older files hold the numbers one by one.
    EXPECT_EQ(ReadMesh("Vertices: 1,2,3,4,5,6\n")->GetControlPointAt(1)[2], 6.0);
}

// Files can't hold it, and what follows it must not move.
TEST_F(Fbx7GeometryTest, LeavesOutTheDataOfAPolygonWithoutCorners) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    mesh->InitControlPoints(5);
    // The middle polygon is empty. The end of a polygon is marked on its last corner, so one
    // without corners has nothing to carry the mark and can't be told apart in the record.
    for (const auto& corners : {std::vector{0, 1, 2}, {}, {1, 4, 2}}) {
        mesh->BeginPolygon();
        for (const int corner : corners)
            mesh->AddPolygon(corner);
        mesh->EndPolygon();
    }
    Fill(AddElement<FbxLayerElementMaterial>(*mesh, 0, Element::eMaterial, Element::eByPolygon,
                                             Element::eIndexToDirect)
             ->GetIndexArray(),
         {5, 6, 7});
    Fill(AddElement<FbxLayerElementSmoothing>(*mesh, 0, Element::eSmoothing, Element::eByPolygon,
                                              Element::eDirect)
             ->GetDirectArray(),
         {1, 2, 3});
    const std::string records = Record(mesh);
    // The two remaining polygons stand side by side, with ends at -3 for corner 2 in both.
    EXPECT_NE(records.find(ArrayText("PolygonVertexIndex", 6, "0,1,-3,1,4,-3")), std::string::npos);
    // The 6 belonged to the empty polygon. If it were written, the second polygon of the file
    // would get it instead of 7.
    EXPECT_NE(records.find(ArrayText("Materials", 2, "5,7")), std::string::npos) << records;
    EXPECT_NE(records.find(ArrayText("Smoothing", 2, "1,3")), std::string::npos) << records;
    // The polygon is skipped while writing; the mesh in the scene still has all three.
    EXPECT_EQ(mesh->GetPolygonCount(), 3);
}

TEST_F(Fbx7GeometryTest, KeepsANegativeCornerFromEndingItsPolygon) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    mesh->InitControlPoints(3);
    mesh->BeginPolygon();
    for (const int corner : {1, -1, 2})
        mesh->AddPolygon(corner);
    // Written as it is, -1 would read as the end of the polygon at corner 0 and cut it in two. It
    // goes out as 0, so that the last number, -3 for corner 2, is the one negative number.
    EXPECT_NE(Record(mesh).find(ArrayText("PolygonVertexIndex", 3, "1,0,-3")), std::string::npos);
}

TEST_F(Fbx7GeometryTest, KeepsEdgesAndWhatStandsOnThem) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    BuildMesh(*mesh);
    // The quad has four sides and the triangle three; one is shared, which leaves six edges.
    mesh->SetMeshEdgeCount(6);
    // The edges are given out of order, because a sorted result would change which edge the data
    // by edge belongs to.
    const int edges[] = {5, 0, 1, 2, 3, 4};
    std::copy_n(edges, 6, mesh->GetMeshEdges());
    const FbxMesh* read = ReadMesh(Record(mesh));
    ASSERT_EQ(read->GetMeshEdgeCount(), 6);
    EXPECT_TRUE(std::equal(edges, edges + 6, read->GetMeshEdges()));

    const std::string polygon = "PolygonVertexIndex: *3 {\na: 0,1,-3\n}\n";
    // An edge is the number of a corner, and this polygon has the corners 0 to 2. Both -1 and 3
    // lie outside and become 0, while the count stays at three, so that data by edge keeps its
    // place.
    read = ReadMesh(polygon + "Edges: *3 {\na: 2,-1,3\n}\n");
    ASSERT_EQ(read->GetMeshEdgeCount(), 3);
    EXPECT_EQ(read->GetMeshEdges()[0], 2);
    EXPECT_EQ(read->GetMeshEdges()[1], 0);
    EXPECT_EQ(read->GetMeshEdges()[2], 0);
    // More edges than there are corners can't be right, so the whole record is dropped.
    EXPECT_EQ(ReadMesh(polygon + "Edges: *4 {\na: 0,1,2,0\n}\n")->GetMeshEdgeCount(), 0);
}

TEST_F(Fbx7GeometryTest, WritesSubdivisionSettingsOfSmoothMeshesOnly) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    BuildMesh(*mesh);
    mesh->SetMeshSmoothness(FbxMesh::ESmoothness(1));
    // With a smoothness of 1 the settings aren't written, even though the value was set.
    EXPECT_EQ(Record(mesh).find("Smoothness"), std::string::npos);
    mesh->SetMeshSmoothness(FbxMesh::ESmoothness(2));
    mesh->SetMeshRenderDivisionLevels(3);
    mesh->SetPreserveBorders(true);
    const std::string records = Record(mesh);
    // The settings come before the points, and the ones that weren't set are written too, with 0.
    EXPECT_TRUE(records.starts_with(
        "Smoothness:2\nPreviewDivisionLevels:0\nRenderDivisionLevels:3\nDisplaySubdivisions:0\n"
        "BoundaryRule:0\nPreserveBorders:1\nPreserveHardEdges:0\nPropagateEdgeHardness:0\n"))
        << records;
    const FbxMesh* read = ReadMesh(records);
    EXPECT_EQ(read->GetMeshSmoothness(), 2);
    EXPECT_EQ(read->GetMeshRenderDivisionLevels(), 3);
    EXPECT_TRUE(read->GetPreserveBorders());
    // Without a Smoothness record the other settings are ignored, so the 5 doesn't arrive.
    EXPECT_EQ(ReadMesh("RenderDivisionLevels: 5\n")->GetMeshRenderDivisionLevels(), 0);
}

// What a pivot does to the points it does to the directions that stand on them, but without moving them.
TEST_F(Fbx7GeometryTest, TurnsDirectionsWithThePivot) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    BuildMesh(*mesh);
    auto* normals = AddElement<FbxLayerElementNormal>(*mesh, 0, Element::eNormal, Element::eByPolygonVertex,
                                                      Element::eDirect);
    // The 0.5 stands out from the usual fourth components 0 and 1, so a lost value would show.
    Fill(normals->GetDirectArray(), {FbxVector4(1, 0, 0, 0.5)});
    FbxAMatrix pivot;
    // The pivot turns by 90 degrees about Z and moves by 10 along X. A point takes both, a
    // direction just the turn.
    pivot.SetT(FbxVector4(10, 0, 0));
    pivot.SetR(FbxVector4(0, 0, 90));
    mesh->SetPivot(pivot);
    const FbxMesh* read = ReadMesh(Record(mesh));
    // Point 1 is (1, 0, 0). The turn makes it (0, 1, 0), and the move takes it to (10, 1, 0).
    EXPECT_EQ(read->GetControlPointAt(1), FbxVector4(10, 1, 0));
    const FbxVector4 normal = read->GetElementNormal()->GetDirectArray().GetAt(0);
    // The normal starts as the same (1, 0, 0) but stops at (0, 1, 0), without the 10.
    EXPECT_EQ(normal, FbxVector4(0, 1, 0));
    // The fourth component takes no part in the turn and comes back unchanged.
    EXPECT_EQ(normal[3], 0.5);
}

TEST_F(Fbx7GeometryTest, WritesElementsInTheFormOfTheVersion) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    BuildMesh(*mesh);
    auto* normals = AddElement<FbxLayerElementNormal>(*mesh, 0, Element::eNormal, Element::eByPolygon,
                                                      Element::eIndexToDirect);
    normals->SetName("N");
    Fill(normals->GetDirectArray(), {FbxVector4(0, 0, 1, 1)});
    // One index for each of the two polygons, both to the same normal, so the values and the
    // indices differ in number and can't be mistaken for each other.
    Fill(normals->GetIndexArray(), {0, 0});
    // The last digit of the version is left open: the checks below complete it to 101 for
    // FBX201300 and to 102 for FBX201400.
    const std::string head = "LayerElementNormal:0 {\nVersion:10";
    const std::string modes =
        "Name:\"N\"\nMappingInformationType:\"ByPolygon\"\nReferenceInformationType:\"IndexToDirect\"\n" +
        ArrayText("Normals", 3, "0,0,1");
    const std::string index = ArrayText("NormalsIndex", 2, "0,0");
    mWriter->SetFileExportVersion("FBX201300");
    // In this form there is no NormalsW between the values and the indices; the search text would
    // not match if there were.
    EXPECT_NE(Record(mesh).find(head + "1\n" + modes + index), std::string::npos) << Record(mesh);
    // It has the newest header.
    mWriter->SetFileExportVersion("FBX201000");
    const std::string newest = Record(mesh);
    mWriter->SetFileExportVersion("FBX201400");
    const std::string records = Record(mesh);
    EXPECT_EQ(newest, records);
    // The fourth components have a record of their own, with one number for each normal, between
    // the values and the indices.
    EXPECT_NE(records.find(head + "2\n" + modes + ArrayText("NormalsW", 1, "1") + index), std::string::npos)
        << records;
    const FbxLayerElementNormal* read = ReadMesh(records)->GetElementNormal();
    EXPECT_STREQ(read->GetName(), "N");
    EXPECT_EQ(read->GetMappingMode(), Element::eByPolygon);
    // The 1 comes from NormalsW, as the Normals record holds three numbers for each direction.
    EXPECT_EQ(read->GetDirectArray().GetAt(0)[3], 1.0);
    EXPECT_EQ(read->GetIndexArray().GetCount(), 2);
}

TEST_F(Fbx7GeometryTest, ReadsDirectionsByTheirVersion) {
    const auto read = [&](int version, const char* w) {
        // The record is numbered 7 while the layer asks for 0, and the normals must be found all
        // the same. Seven numbers give two whole normals, and the mapping has the other name that
        // files use for control points.
        return ReadMesh("LayerElementNormal: 7 {\nVersion: " + std::to_string(version) +
                        "\nName: \"Set::N\"\nMappingInformationType: \"ByVertex\"\n"
                        "Normals: *7 {\na: 1,2,3,4,5,6,7\n}\n" +
                        w +
                        "}\nLayer: 0 {\nLayerElement: {\nType: \"LayerElementNormal\"\nTypedIndex: 0\n}\n}\n")
            ->GetElementNormal();
    };
    const FbxLayerElementNormal* normals = read(100, "NormalsW: *2 {\na: 8,9\n}\n");
    // At version 100 the name isn't taken from the record.
    EXPECT_STREQ(normals->GetName(), "");
    EXPECT_EQ(normals->GetMappingMode(), Element::eByControlPoint);
    ASSERT_EQ(normals->GetDirectArray().GetCount(), 2);
    EXPECT_EQ(normals->GetDirectArray().GetAt(1)[2], 6.0);
    // Nor are the fourth components: the 9 in NormalsW is passed over without an error.
    EXPECT_EQ(normals->GetDirectArray().GetAt(1)[3], 0.0);
    EXPECT_FALSE(mStatus.Error());
    normals = read(102, "NormalsW: *3 {\na: 8,9,10\n}\n");
    // The class prefix in front of :: is cut off, so "Set::N" becomes "N".
    EXPECT_STREQ(normals->GetName(), "N");
    // Three numbers for two normals don't match. The read still succeeds and uses the first two, 8
    // and 9, but the status names the record.
    EXPECT_EQ(normals->GetDirectArray().GetAt(1)[3], 9.0);
    EXPECT_STREQ(mStatus.GetErrorString(), "Data array size mismatch (NormalsW)");
}

// These records have no room for indices.
TEST_F(Fbx7GeometryTest, WritesOneValueForEachComponent) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    BuildMesh(*mesh);
    auto* smoothing = AddElement<FbxLayerElementSmoothing>(*mesh, 0, Element::eSmoothing, Element::eByPolygon,
                                                           Element::eIndexToDirect);
    // Written out by polygon, the indices 1 and 0 pick 8 and then 4, so the record holds 8,4 and
    // claims to be direct.
    Fill(smoothing->GetDirectArray(), {4, 8});
    Fill(smoothing->GetIndexArray(), {1, 0});
    auto* holes = AddElement<FbxLayerElementHole>(*mesh, 0, Element::eHole, Element::eByPolygon,
                                                  Element::eIndexToDirect);
    Fill(holes->GetDirectArray(), {true, false});
    // The index 7 points at no value. It gives 0, no hole, instead of reading past the end.
    Fill(holes->GetIndexArray(), {0, 7});
    auto* groups = AddElement<FbxLayerElementPolygonGroup>(*mesh, 0, Element::ePolygonGroup,
                                                           Element::eByPolygon, Element::eDirect);
    // Groups go the other way: their direct values 3 and 5 are written as indices, and the reader
    // gives them back in the index array.
    Fill(groups->GetDirectArray(), {3, 5});
    const std::string records = Record(mesh);
    const std::string direct = "ReferenceInformationType:\"Direct\"\n";
    EXPECT_NE(records.find(direct + ArrayText("Smoothing", 2, "8,4")), std::string::npos) << records;
    EXPECT_NE(records.find(direct + ArrayText("Hole", 2, "1,0")), std::string::npos) << records;
    EXPECT_NE(records.find("ReferenceInformationType:\"Index\"\n" + ArrayText("PolygonGroup", 2, "3,5")),
              std::string::npos)
        << records;
    EXPECT_EQ(ReadMesh(records)->GetElementPolygonGroup()->GetIndexArray().GetAt(1), 5);

    // A mapping that the record doesn't know leaves out the whole element, not just its values.
    smoothing->SetMappingMode(Element::eByPolygonVertex);
    EXPECT_EQ(Record(mesh).find("LayerElementSmoothing:"), std::string::npos);
}

// A layer names an element without a record by 0, as if it were the first of its kind.
TEST_F(Fbx7GeometryTest, GivesEachElementToOneLayer) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    BuildMesh(*mesh);
    for (const int layer : {0, 1}) {
        auto* colors =
            AddElement<FbxLayerElementVertexColor>(*mesh, layer, Element::eVertexColor, Element::eByPolygon,
                                                   layer ? Element::eDirect : Element::eIndex);
        Fill(colors->GetDirectArray(), {FbxColor(0, 0, 1), FbxColor(1, 0, 0)});
        // A value above 1 shows that colors aren't clamped on the way, and marks the set when it
        // is read.
        colors->GetDirectArray()[0].mRed = 2.5;
    }
    const std::string records = Record(mesh);
    // The number in the record is 1, although no record with 0 comes before it.
    EXPECT_NE(records.find("LayerElementColor:1 {\n"), std::string::npos) << records;
    const FbxMesh* read = ReadMesh(records);
    // The set without a record mustn't turn into a second copy of the other one when its layer
    // asks for number 0.
    ASSERT_EQ(read->GetElementVertexColorCount(), 1);
    EXPECT_EQ(read->GetElementVertexColor()->GetDirectArray().GetAt(0).mRed, 2.5);

    // Two layers that ask for the same one.
    const std::string entry = " {\nLayerElement: {\nType: \"LayerElementUV\"\nTypedIndex: 0\n}\n}\n";
    read = ReadMesh("LayerElementUV: 0 {\nUV: *2 {\na: 1,2\n}\n}\nLayer: 0" + entry + "Layer: 1" + entry);
    // Both layers exist, but the UVs go to one of them, since the layers may not share an element.
    EXPECT_EQ(read->GetLayerCount(), 2);
    EXPECT_EQ(read->GetElementUVCount(), 1);
}

// Every element that a layer can show finds one, however a program numbers the layers.
TEST_F(Fbx7GeometryTest, FindsALayerForEachElement) {
    // Builds the text of one layer, which lists the given UV sets in order and then the normals.
    const auto layer = [](int number, std::initializer_list<int> uvs) {
        std::string records = "Layer: " + std::to_string(number) + " {\n";
        for (const int uv : uvs)
            records +=
                "LayerElement: {\nType: \"LayerElementUV\"\nTypedIndex: " + std::to_string(uv) + "\n}\n";
        return records + "LayerElement: {\nType: \"LayerElementNormal\"\nTypedIndex: 0\n}\n}\n";
    };
    // Without layer records the sets are spread over new layers, but an empty layer record means
    // that nothing is shown. Gaps in the numbers close up: 0 and 2 become two layers. A second set
    // in one layer moves to a further layer, in the order listed, so {1, 0} gives b, a. The same
    // holds for two records with one number. In the last case no layer names a, so it is left out.
    struct Case {
        std::string mLayers;
        std::vector<std::string> mUVs;  // by layer
    } cases[] = {
        {"", {"a", "b"}},
        {"Layer: 0 {\n}\n", {}},
        {layer(0, {0}) + layer(2, {1}), {"a", "b"}},
        {layer(7, {1, 0}), {"b", "a"}},
        {layer(0, {0}) + layer(0, {1}), {"a", "b"}},
        {layer(0, {}) + layer(1, {1}), {"", "b"}},
    };
    const std::string elements =
        "LayerElementNormal: 0 {\nNormals: *3 {\na: 0,0,1\n}\n}\n"
        "LayerElementUV: 0 {\nVersion: 101\nName: \"a\"\n}\nLayerElementUV: 1 {\nVersion: 101\nName: "
        "\"b\"\n}\n";
    for (const Case& c : cases) {
        SCOPED_TRACE(c.mLayers);
        const FbxMesh* read = ReadMesh(elements + c.mLayers);
        std::vector<std::string> uvs;
        // A layer without UVs counts as an empty name, so the place of each set is compared and
        // not just the order.
        for (int i = 0; i < read->GetLayerCount(); ++i)
            uvs.emplace_back(read->GetLayer(i)->GetUVs() ? read->GetLayer(i)->GetUVs()->GetName() : "");
        EXPECT_EQ(uvs, c.mUVs);
        // The normals have to stand on the first layer, even where no layer record names them.
        EXPECT_TRUE(uvs.empty() || read->GetLayer(0)->GetNormals());
    }
}

// Their records have room for nothing else.
TEST_F(Fbx7GeometryTest, TakesDirectMaterialsAndGroupsAsIndices) {
    const FbxMesh* read = ReadMesh(
        "LayerElementMaterial: 0 {\nMappingInformationType: \"ByPolygon\"\n"
        "ReferenceInformationType: \"Direct\"\nMaterials: *2 {\na: 1,0\n}\n}\n"
        "LayerElementPolygonGroup: 0 {\nMappingInformationType: \"ByPolygon\"\n"
        "ReferenceInformationType: \"Direct\"\nPolygonGroup: *2 {\na: 4,5\n}\n}\n");
    // The mode in the file is Direct for both, but the results differ: material numbers point to
    // the node's materials, group numbers stand for themselves. No layer record is needed to find
    // either.
    EXPECT_EQ(read->GetElementMaterial()->GetReferenceMode(), Element::eIndexToDirect);
    EXPECT_EQ(read->GetElementPolygonGroup()->GetReferenceMode(), Element::eIndex);
    EXPECT_EQ(read->GetElementPolygonGroup()->GetIndexArray().GetAt(1), 5);
}

// Only as indices to values are they kept.
TEST_F(Fbx7GeometryTest, TakesIndicesToValuesAsSuch) {
    // All the elements below claim the same mode, so what they become depends on the records they
    // have.
    const std::string modes =
        "MappingInformationType: \"ByPolygonVertex\"\nReferenceInformationType: \"Index\"\n";
    const FbxMesh* read =
        ReadMesh("LayerElementUV: 0 {\n" + modes +
                 "UV: *4 {\na: 0,0,1,1\n}\nUVIndex: *3 {\na: 1,0,1\n}\n}\n" + "LayerElementColor: 0 {\n" +
                 modes + "Colors: *4 {\na: 1,0,0,1\n}\nColorIndex: *3 {\na: 0,0,0\n}\n}\n" +
                 "LayerElementColor: 1 {\n" + modes + "Colors: *4 {\na: 1,0,0,1\n}\n}\n" +
                 "LayerElementUserData: 0 {\n" + modes + "UserDataIndex: *3 {\na: 0,0,0\n}\n}\n");
    // Values together with a UVIndex record are indices to values, whatever the mode is called.
    EXPECT_EQ(read->GetElementUV()->GetReferenceMode(), Element::eIndexToDirect);
    EXPECT_EQ(read->GetElementUV()->GetIndexArray().GetAt(2), 1);
    EXPECT_EQ(read->GetElementVertexColor()->GetReferenceMode(), Element::eIndexToDirect);
    // The second color set has values but no index record, so it stays in the plain index mode.
    EXPECT_EQ(read->GetElementVertexColor(1)->GetReferenceMode(), Element::eIndex);
    // User data counts as indexed to values even without a single column.
    EXPECT_EQ(read->GetElementUserData()->GetReferenceMode(), Element::eIndexToDirect);
}

TEST_F(Fbx7GeometryTest, ListsElementsThatHaveNoRecord) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    BuildMesh(*mesh);
    // Direct materials have no record of their own, but the layer still lists them.
    AddElement<FbxLayerElementMaterial>(*mesh, 0, Element::eMaterial, Element::eByPolygon, Element::eDirect);
    mesh->CreateLayer();
    mesh->CreateLayer();
    // Layer 1 stays empty, and layer 2 gets an element of which the file holds nothing but the
    // entry in the layer.
    mesh->GetLayer(2)->SetTextures(Element::eTextureBump, FbxLayerElementTexture::Create(mesh, ""));
    const std::string records = Record(mesh);
    // The empty layer is skipped and the next one moves up, so the mesh's layer 2 is Layer 1 in
    // the file.
    EXPECT_TRUE(records.ends_with(
        "Layer:0 {\nVersion:100\nLayerElement:{\nType:\"LayerElementMaterial\"\nTypedIndex:0\n}\n}\n"
        "Layer:1 {\nVersion:100\nLayerElement:{\nType:\"LayerElementBumpTextures\"\nTypedIndex:0\n}\n}\n"))
        << records;
    const FbxMesh* read = ReadMesh(records);
    ASSERT_NE(read->GetElementMaterial(), nullptr);
    // The entry alone is enough to create an element, but its mapping is lost: by polygon comes
    // back as all the same.
    EXPECT_EQ(read->GetElementMaterial()->GetMappingMode(), Element::eAllSame);
    // The bump textures are now found on layer 1, where the file put them.
    EXPECT_NE(read->GetLayer(1)->GetTextures(Element::eTextureBump), nullptr);
}

TEST_F(Fbx7GeometryTest, WritesOneIndexForAMaterialOnAll) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    BuildMesh(*mesh);
    auto* materials = AddElement<FbxLayerElementMaterial>(*mesh, 0, Element::eMaterial, Element::eAllSame,
                                                          Element::eIndexToDirect);
    // There is no index to write yet, and an empty Materials record isn't written either.
    EXPECT_EQ(Record(mesh).find("Materials:"), std::string::npos);
    // One material for the whole mesh needs one index, so the record holds the first and drops the
    // two repeats.
    Fill(materials->GetIndexArray(), {3, 3, 3});
    EXPECT_NE(Record(mesh).find(ArrayText("Materials", 1, "3")), std::string::npos);
}

TEST_F(Fbx7GeometryTest, KeepsUserData) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Mesh");
    BuildMesh(*mesh);
    FbxArray<FbxDataType> types;
    types.Add(FbxFloatDT), types.Add(FbxBoolDT);
    FbxArray<const char*> names;
    names.Add("Heat"), names.Add("Wet");
    // Types and names go together by place: column 0 is the float Heat, column 1 the bool Wet.
    auto* data = FbxLayerElementUserData::Create(mesh, "", 42, types, names);
    mesh->GetLayer(0)->SetUserData(data);
    // The columns need their length before SetAt can reach an entry.
    data->ResizeAllDirectArrays(2);
    data->GetColumn<float>(0)->SetAt(1, 1.5f);
    data->GetColumn<bool>(1)->SetAt(0, true);
    const std::string records = Record(mesh);
    // The entry that wasn't set is written as 0, so Heat reads 0,1.5. The types are written by
    // name, which is how the reader chooses a column.
    EXPECT_NE(records.find("UserDataId:42\nUserDataArray:{\nUserDataType:\"Float\"\nUserDataName:\"Heat\"\n" +
                           ArrayText("UserData", 2, "0,1.5") + "}\nUserDataArray:{\nUserDataType:\"Bool\"\n"),
              std::string::npos)
        << records;
    const FbxLayerElementUserData* read = ReadMesh(records)->GetElementUserData();
    ASSERT_NE(read, nullptr);
    EXPECT_EQ(read->GetId(), 42);
    EXPECT_STREQ(read->GetDataName(1), "Wet");
    EXPECT_EQ(read->GetColumn<float>(0)->GetAt(1), 1.5f);
    EXPECT_TRUE(read->GetColumn<bool>(1)->GetAt(0));

    // A column that isn't known leaves out its record; columns get the last one's length.
    const auto column = [](const char* type, const std::string& values) {
        return std::string("UserDataArray: {\nUserDataType: \"") + type + "\"\n" + values + "}\n";
    };
    const std::string layer =
        "Layer: 0 {\nLayerElement: {\nType: \"LayerElementUserData\"\nTypedIndex: 0\n}\n}\n";
    // The first record has the unknown type Vector and is left out, so the layer's index 0 now
    // means the record numbered 1.
    read = ReadMesh("LayerElementUserData: 0 {\n" + column("Vector", "") + "}\nLayerElementUserData: 1 {\n" +
                    column("Integer", "UserData: *3 {\na: 1,2,3\n}\n") +
                    column("Number", "UserData: *1 {\na: 4\n}\n") + "}\n" + layer)
               ->GetElementUserData();
    ASSERT_NE(read, nullptr);
    // The first column had three values and the second one; the whole set is cut to the length 1
    // of the second.
    EXPECT_EQ(read->GetArrayCount(0), 1);
    EXPECT_EQ(read->GetColumn<double>(1)->GetAt(0), 4.0);
}

TEST_F(Fbx7GeometryTest, PadsUserDataByLittle) {
    // A list of 2000 zeros, of which just the last of the 21 columns gets any.
    std::string values = "0";
    for (int i = 1; i < 2000; ++i)
        values += ",0";
    std::string records = "LayerElementUserData: 0 {\n";
    for (int i = 0; i < 20; ++i)
        records += "UserDataArray: {\nUserDataType: \"Number\"\n}\n";
    records += "UserDataArray: {\nUserDataType: \"Number\"\nUserData: *2000 {\na: " + values + "\n}\n}\n}\n" +
               "Layer: 0 {\nLayerElement: {\nType: \"LayerElementUserData\"\nTypedIndex: 0\n}\n}\n";
    const FbxLayerElementUserData* read = ReadMesh(records)->GetElementUserData();
    ASSERT_NE(read, nullptr);
    // Giving all columns the last one's length would take 42000 values for a file that lists 2000.
    // Such columns stay empty instead, which keeps a small file from taking up a lot of memory.
    EXPECT_EQ(read->GetArrayCount(0), 0);
    // The column that has the data keeps all of it.
    EXPECT_EQ(read->GetArrayCount(20), 2000);
}

// A small surface whose two directions differ in order, count, type, knots and step, so that a
// swap of U and V shows up in the records.
void BuildSurface(FbxNurbsGrid& surface) {
    surface.SetOrder(2, 3);
    // Two points by three make the six that are filled below.
    surface.InitControlPoints(2, FbxNurbsGrid::eOpen, 3, FbxNurbsGrid::ePeriodic);
    for (int i = 0; i < 6; ++i)
        surface.GetControlPoints()[i] = FbxVector4(i, i * 0.5, 1, 2);
    for (int i = 0; i < surface.GetUKnotCount(); ++i)
        surface.GetUKnotVector()[i] = i;
    for (int i = 0; i < surface.GetVKnotCount(); ++i)
        surface.GetVKnotVector()[i] = i;
    surface.SetStep(4, 5);
}

TEST_F(Fbx7GeometryTest, WritesAndReadsSurfaces) {
    FbxNurbsSurface* surface = FbxNurbsSurface::Create(mScene, "Surface");
    BuildSurface(*surface);
    surface->SetFlipNormals(true);
    // The part that both classes of surface write in the same words. The 24 numbers are six points
    // of four, as the weight 2 is written too.
    const std::string grid = "Dimensions:2,3\nStep:4,5\nForm:\"Open\",\"Periodic\"\n" +
                             ArrayText("Points", 24, "0,0,1,2,1,0.5,1,2,2,1,1,2,3,1.5,1,2,4,2,1,2,5,2.5,1,2");
    const std::string knots =
        ArrayText("KnotVectorU", 4, "0,1,2,3") + ArrayText("KnotVectorV", 8, "0,1,2,3,4,5,6,7");
    const std::string records = Record(surface);
    // The whole text is compared here, so a new or moved record fails the test.
    EXPECT_EQ(
        records,
        "Type:\"NurbsSurface\"\nNurbsSurfaceVersion:100\nSurfaceDisplay:4,4,5\nNurbsSurfaceOrder:2,3\n" +
            grid + knots + "GeometryVersion:124\nFlipNormals:1\n");
    // Writing what was read must give the same text, which checks all the fields of the surface
    // without asking for them one by one.
    EXPECT_EQ(Record(Read(records, &FbxReaderFbxBase::ReadNurbsSurface)), records);

    FbxNurbs* nurbs = FbxNurbs::Create(mScene, "Nurbs");
    BuildSurface(*nurbs);
    // One multiplicity differs from the rest, so the record can't come from defaults.
    nurbs->GetVMultiplicityVector()[2] = 3;
    const std::string nurbsRecords = Record(nurbs);
    // This class has its multiplicities ahead of the knots and no FlipNormals record.
    EXPECT_EQ(nurbsRecords, "NurbVersion:200\nSurfaceDisplay:4,4,5\nNurbOrder:2,3\n" + grid +
                                ArrayText("MultiplicityU", 2, "1,1") +
                                ArrayText("MultiplicityV", 3, "1,1,3") + knots + "GeometryVersion:124\n");
    EXPECT_EQ(Record(Read(nurbsRecords, &FbxReaderFbxBase::ReadNurb)), nurbsRecords);
}

TEST_F(Fbx7GeometryTest, WritesAFlippedCopyWhereAsked) {
    FbxNurbs* nurbs = FbxNurbs::Create(mScene, "Nurbs");
    FbxNurbsSurface* surface = FbxNurbsSurface::Create(mScene, "Surface");
    BuildSurface(*nurbs);
    BuildSurface(*surface);
    // The flipped form must not leave extra objects in the scene; the count is compared once both
    // surfaces are written.
    const int memberCount = mScene->GetSrcObjectCount();
    for (FbxNurbsGrid* grid : {static_cast<FbxNurbsGrid*>(nurbs), static_cast<FbxNurbsGrid*>(surface)}) {
        grid->SetApplyFlipUV(true);
        const std::string records = Record(grid);
        // U and V change places in all that belongs to a direction: 2,3 becomes 3,2, and the steps
        // and types follow.
        EXPECT_NE(records.find("Dimensions:3,2\nStep:5,4\nForm:\"Periodic\",\"Open\"\n"), std::string::npos);
        // The four knots of U are now found under V.
        EXPECT_NE(records.find(ArrayText("KnotVectorV", 4, "0,1,2,3")), std::string::npos) << records;
        // The surface in the scene isn't turned; what is written is a flipped form of it.
        EXPECT_EQ(grid->GetUCount(), 2);
    }
    EXPECT_EQ(mScene->GetSrcObjectCount(), memberCount);
    // The records of skins and curves name its own points and parameters.
    nurbs->AddDeformer(FbxSkin::Create(mScene, "Skin"));
    // The flag is still set, but a skin is attached, so the surface goes out unflipped and the
    // skin's point numbers remain right.
    EXPECT_NE(Record(nurbs).find("Dimensions:2,3\n"), std::string::npos);
    FbxNode* curve = NewNode("Curve");
    surface->AddCurveOnSurface(curve);
    // The same holds for a curve on the surface, whose points are parameters in U and V.
    EXPECT_NE(Record(surface).find("Dimensions:2,3\n"), std::string::npos);
    // The curve has to go, or the next check would pass because of it and not because of the
    // order.
    surface->RemoveCurveOnSurface(curve);
    // One that can't be flipped goes out as it is, and without knots that nobody can use.
    surface->SetOrder(5000, 3);
    const std::string records = Record(surface);
    EXPECT_NE(records.find("Dimensions:2,3\n"), std::string::npos) << records;
    // The order of 5000 is far above the two points in U, so the knots are left out while the
    // points are still written.
    EXPECT_EQ(records.find("KnotVectorU"), std::string::npos) << records;
}

TEST_F(Fbx7GeometryTest, RefusesSurfacesWhoseNumbersDontFit) {
    // All cases share the order 2 in both directions and, but for one, a single valid point with
    // the weight 1.
    const std::string order = "NurbsSurfaceOrder: 2,2\n";
    const std::string points = "Points: *4 {\na: 0,0,0,1\n}\n";
    const struct {
        std::string mRecords;
        const char* mMessage;
    } cases[] = {
        {"Form: \"Spline\",\"Open\"\n", "Type of nurb unknown (invalid data)"},
        {"Dimensions: 1,2\n" + points, "Control point definition error (wrong number of data)"},
        {"Dimensions: -1,-1\n" + points, "Control point definition error (wrong number of data)"},
        {"Dimensions: 1,1\nPoints: *4 {\na: 0,0,0,0\n}\n", "Weight must be greater than 0 (invalid data)"},
        {"Dimensions: 1,1\n" + points + "KnotVectorU: *4 {\na: 0,0,0,0\n}\n",
         "U knot vector definition error (wrong number of data)"},
        {"Dimensions: 1,1\n" + points + "KnotVectorV: *2 {\na: 0,0\n}\n",
         "V knot vector definition error (wrong number of data)"},
    };
    // The four numbers of one point don't suffice for 1 by 2. For -1 by -1 the product is 1 and
    // would fit them, so the signs must be looked at as well. With one point and the order 2, an
    // open direction takes three knots, so neither four nor two will do.
    for (const auto& expected : cases) {
        Read(order + expected.mRecords, &FbxReaderFbxBase::ReadNurbsSurface, false);
        EXPECT_STREQ(mStatus.GetErrorString(), expected.mMessage);
        EXPECT_EQ(mStatus.GetCode(), FbxStatus::eUnknownError);
    }
    // Nothing is sized by what a file only says.
    const FbxNurbsSurface* surface = Read("Dimensions: 65536,65535\n", &FbxReaderFbxBase::ReadNurbsSurface);
    // 65536 times 65535 is more than a signed 32-bit number can hold. There are no points in the
    // file, so the read succeeds with an empty surface.
    EXPECT_EQ(surface->GetControlPointsCount(), 0);
    EXPECT_EQ(surface->GetUCount(), 0);
    const FbxPatch* patch = Read("Dimensions: 60000,30000\n" + points, &FbxReaderFbxBase::ReadPatch);
    // 60000 times 30000 fits in 32 bits but would ask for 1.8 billion points, while the file has
    // four numbers. A patch ends up empty here without an error.
    EXPECT_EQ(patch->GetControlPointsCount(), 0);
    EXPECT_EQ(patch->GetUCount(), 0);
}

TEST_F(Fbx7GeometryTest, ReadsTheFormsOfOlderSurfaces) {
    const std::string records =
        "NurbOrder: 2,2\nForm: \"closed\",\"Open\"\nDimensions: 1,1\nPoints: *4 {\na: 0,0,0,1\n}\n";
    for (const int version : {100, 200}) {
        const FbxNurbs* nurbs =
            Read("NurbVersion: " + std::to_string(version) + "\n" + records, &FbxReaderFbxBase::ReadNurb);
        // The same word means different things by version: "closed" is periodic at 100 and closed
        // at 200. It is also accepted in small letters.
        EXPECT_EQ(nurbs->GetUType(), version == 100 ? FbxNurbs::ePeriodic : FbxNurbs::eClosed);
        EXPECT_EQ(nurbs->GetVType(), FbxNurbs::eOpen);
    }
}

TEST_F(Fbx7GeometryTest, WritesAndReadsPatches) {
    FbxPatch* patch = FbxPatch::Create(mScene, "Patch");
    // The type 7 in V has no name in the file.
    patch->InitControlPoints(2, FbxPatch::eLinear, 1, FbxPatch::EType(7));
    // Closed and capped are set on one side each, so a mix-up of U and V or of bottom and top
    // would show.
    patch->SetClosed(false, true);
    patch->SetUCapped(true, false);
    const std::string records = Record(patch);
    // The unnamed type is left out, so PatchType has one entry where there are usually two. The
    // two points have three numbers each, without a weight.
    EXPECT_EQ(
        records,
        "PatchVersion:100\nSurfaceDisplay:4,0,0\nPatchType:\"Linear\"\nDimensions:2,1\nStep:0,0\nClosed:0,1\n"
        "UCapped:1,0\nVCapped:0,0\n" +
            ArrayText("Points", 6, "0,0,0,0,0,0") + "GeometryVersion:124\n");
    const FbxPatch* read = Read(records, &FbxReaderFbxBase::ReadPatch);
    // The one closed direction and the one capped end come back on the side where they were set.
    EXPECT_TRUE(read->GetVClosed());
    EXPECT_TRUE(read->GetUCappedBottom());

    // The names are matched without regard to case.
    read = Read("PatchType: \"Linear\",\"bezier\"\nDimensions: 2,2\nPoints: *9 {\na: 1,2,3,4,5,6,7,8,9\n}\n",
                &FbxReaderFbxBase::ReadPatch);
    EXPECT_EQ(read->GetUType(), FbxPatch::eLinear);
    EXPECT_EQ(read->GetVType(), FbxPatch::eBezier);
    // Nine numbers fill three of the four points. A patch of 2 by 2 keeps its size, and the last
    // point gets (0, 0, 0) with the weight 1.
    ASSERT_EQ(read->GetControlPointsCount(), 4);
    EXPECT_EQ(read->GetControlPointAt(2)[2], 9.0);
    EXPECT_EQ(read->GetControlPointAt(3)[0], 0.0);
    EXPECT_EQ(read->GetControlPointAt(3)[3], 1.0);
}

TEST_F(Fbx7GeometryTest, WritesAndReadsCurvesAndLines) {
    FbxNurbsCurve* curve = FbxNurbsCurve::Create(mScene, "Curve");
    curve->SetOrder(2);
    curve->SetDimension(2);
    curve->InitControlPoints(2, FbxNurbsCurve::ePeriodic);
    curve->GetControlPoints()[0] = curve->GetControlPoints()[1] = FbxVector4(1, 2, 3, 4);
    // A periodic curve with two points and the order 2 has 2 + 2 * 2 - 1 knots, which makes five.
    std::fill_n(curve->GetKnotVector(), 5, 0.5);
    // GeometryVersion comes first for curves, while the surfaces have it at the end.
    const std::string records =
        "GeometryVersion:124\nType:\"NurbsCurve\"\nNurbsCurveVersion:100\nOrder:2\nDimension:2\nForm:"
        "\"Periodic\"\n"
        "Rational:1\n" +
        ArrayText("Points", 8, "1,2,3,4,1,2,3,4") + ArrayText("KnotVector", 5, "0.5,0.5,0.5,0.5,0.5");
    EXPECT_EQ(Record(curve), records);
    // As with the surfaces, writing the curve that was read checks all its fields at once.
    EXPECT_EQ(Record(Read(records, &FbxReaderFbxBase::ReadNurbsCurve)), records);
    Read("Order: 2\nForm: \"Spline\"\n", &FbxReaderFbxBase::ReadNurbsCurve, false);
    EXPECT_STREQ(mStatus.GetErrorString(), "Type of nurbs curve unknown (invalid data)");

    FbxLine* line = FbxLine::Create(mScene, "Line");
    line->InitControlPoints(4);
    // The points 1 and 3 end a segment. They are written as complements, as in polygons: -2 and
    // -4.
    for (int i = 0; i < 4; ++i)
        line->AddPointIndex(i, i % 2 == 1);
    const std::string lineRecords = Record(line);
    EXPECT_TRUE(lineRecords.ends_with(ArrayText("PointsIndex", 4, "0,-2,2,-4"))) << lineRecords;
    const FbxLine* read = Read(lineRecords, &FbxReaderFbxBase::ReadLine);
    // The -4 is turned back into 3 and counted as an end point.
    EXPECT_EQ(read->GetPointIndexAt(3), 3);
    EXPECT_EQ(read->GetEndPointCount(), 2);
    // An end point may be left behind the end.
    line->SetIndexArraySize(3);
    EXPECT_TRUE(Record(line).ends_with(ArrayText("PointsIndex", 3, "0,-2,2")));
    // Four numbers aren't whole points. A line refuses them, while a mesh drops what is left over.
    Read("Points: *4 {\na: 1,2,3,4\n}\n", &FbxReaderFbxBase::ReadLine, false);
}

// ---- Through whole files

class Fbx7GeometryFileTest : public Fbx7FileTest {
protected:
    // Covers the kinds of layer elements at once, over two layers and with different mapping
    // modes, so that one file shows whether they get in each other's way.
    void AddMesh() {
        FbxMesh* mesh = NewOnNode<FbxMesh>("Mesh");
        BuildMesh(*mesh);
        // The edges have to be built first, since the elements by edge below are as long as their
        // count.
        mesh->BuildMeshEdgeArray();
        const int edgeCount = mesh->GetMeshEdgeCount();
        for (const Element::EType type : {Element::eNormal, Element::eBinormal, Element::eTangent}) {
            // The type goes into X, so the three sets of directions have different values. There
            // is one for each of the seven corners.
            auto* element = AddElement<FbxLayerElementNormal>(*mesh, 0, type, Element::eByPolygonVertex,
                                                              Element::eDirect);
            for (int i = 0; i < 7; ++i)
                element->GetDirectArray().Add(FbxVector4(type, i, 0.1 * i, 1));
        }
        for (const int layer : {0, 1}) {
            auto* uvs = AddElement<FbxLayerElementUV>(*mesh, layer, Element::eTextureDiffuse,
                                                      Element::eByPolygonVertex, Element::eIndexToDirect);
            Fill(uvs->GetDirectArray(), {FbxVector2(0, 0.25), FbxVector2(layer, 1)});
            // The indices alternate between the two values, and the last corner has -1, which
            // points at none.
            Fill(uvs->GetIndexArray(), {0, 1, 0, 1, 0, 1, -1});
            mesh->GetLayer(layer)->SetUVs(uvs);
        }
        auto* bump = AddElement<FbxLayerElementUV>(*mesh, 1, Element::eTextureBump, Element::eByControlPoint,
                                                   Element::eDirect);
        for (int i = 0; i < 5; ++i)
            bump->GetDirectArray().Add(FbxVector2(i, -i));
        auto* colors = AddElement<FbxLayerElementVertexColor>(*mesh, 0, Element::eVertexColor,
                                                              Element::eByPolygon, Element::eDirect);
        Fill(colors->GetDirectArray(), {FbxColor(0, 0.5, 1), FbxColor(1, 0, 0, 0.5)});
        auto* groups = AddElement<FbxLayerElementPolygonGroup>(*mesh, 0, Element::ePolygonGroup,
                                                               Element::eByPolygon, Element::eIndex);
        Fill(groups->GetIndexArray(), {7, 8});
        auto* materials = AddElement<FbxLayerElementMaterial>(*mesh, 0, Element::eMaterial,
                                                              Element::eByPolygon, Element::eIndexToDirect);
        Fill(materials->GetIndexArray(), {1, 0});
        auto* smoothing = AddElement<FbxLayerElementSmoothing>(*mesh, 0, Element::eSmoothing,
                                                               Element::eByEdge, Element::eDirect);
        auto* edgeCrease = AddElement<FbxLayerElementCrease>(*mesh, 0, Element::eEdgeCrease, Element::eByEdge,
                                                             Element::eDirect);
        // Smoothing and crease are filled together, one value for each edge that was built.
        for (int i = 0; i < edgeCount; ++i) {
            smoothing->GetDirectArray().Add(i % 2);
            edgeCrease->GetDirectArray().Add(0.1 * i);
        }
        auto* crease = AddElement<FbxLayerElementCrease>(*mesh, 0, Element::eVertexCrease,
                                                         Element::eByControlPoint, Element::eDirect);
        Fill(crease->GetDirectArray(), {0.0, 1.0, 2.0, 3.0, 4.5});
        auto* holes =
            AddElement<FbxLayerElementHole>(*mesh, 0, Element::eHole, Element::eByPolygon, Element::eDirect);
        Fill(holes->GetDirectArray(), {false, true});
        auto* visibility = AddElement<FbxLayerElementVisibility>(*mesh, 0, Element::eVisibility,
                                                                 Element::eByEdge, Element::eDirect);
        Fill(visibility->GetDirectArray(), {true, false, true});
        // The texture element has nothing in it; the layer just lists it.
        mesh->GetLayer(0)->SetTextures(Element::eTextureDiffuse, FbxLayerElementTexture::Create(mesh, ""));
        FbxArray<FbxDataType> types;
        FbxArray<const char*> names;
        types.Add(FbxIntDT), names.Add("Age");
        auto* data = FbxLayerElementUserData::Create(mesh, "Data", 1, types, names);
        // The column has three entries that keep their initial value.
        data->ResizeAllDirectArrays(3);
        mesh->GetLayer(0)->SetUserData(data);
    }

    void AddTrimmedSurface() {
        FbxTrimNurbsSurface* trimmed = NewOnNode<FbxTrimNurbsSurface>("Trimmed");
        // The inner surface is in the scene but on no node, and is reached through the trimmed
        // one.
        FbxNurbsSurface* surface = FbxNurbsSurface::Create(mScene, "Inner");
        BuildSurface(*surface);
        trimmed->SetNurbsSurface(surface);
        for (int region = 0; region < 2; ++region) {
            // The boundaries that follow belong to this region until the next call, so the surface
            // ends with two regions of two boundaries.
            trimmed->BeginTrimRegion();
            for (int i = 0; i < 2; ++i) {
                FbxBoundary* boundary = FbxBoundary::Create(mScene, "Boundary");
                // A boundary gets a curve of its own, so no two share one.
                boundary->AddCurve(NewCurve());
                trimmed->AddBoundary(boundary);
            }
        }
    }
    FbxNurbsCurve* NewCurve() {
        FbxNurbsCurve* curve = FbxNurbsCurve::Create(mScene, "Curve");
        curve->SetOrder(2);
        // Three points, closed, lie on the parabola (0, 0), (1, 1), (2, 4). The caller has to
        // attach the curve to something.
        curve->InitControlPoints(3, FbxNurbsCurve::eClosed);
        for (int i = 0; i < 3; ++i)
            curve->GetControlPoints()[i] = FbxVector4(i, i * i, 0, 1);
        return curve;
    }

    // One object of each class.
    void AddAll() {
        AddMesh();
        BuildSurface(*NewOnNode<FbxNurbs>("Nurbs"));
        BuildSurface(*NewOnNode<FbxNurbsSurface>("Surface"));
        FbxPatch* patch = NewOnNode<FbxPatch>("Patch");
        patch->InitControlPoints(2, FbxPatch::eBezier, 2, FbxPatch::eCardinal);
        // NewCurve doesn't make a node, so this one gets its curve afterwards.
        NewNode("Curve", mScene->GetRootNode())->SetNodeAttribute(NewCurve());
        FbxLine* line = NewOnNode<FbxLine>("Line");
        line->InitControlPoints(3);
        // The line skips point 1 and ends at point 2, so its indices differ from the order of its
        // points.
        line->AddPointIndex(0), line->AddPointIndex(2, true);
        AddTrimmedSurface();
    }
};

TEST_F(Fbx7GeometryFileTest, KeepsEveryKindOfGeometry) {
    AddAll();
    for (const char* version : {"FBX201100", "FBX201200", "FBX201300", "FBX201400", "FBX201600", "FBX201800",
                                "FBX201900", "FBX202000"}) {
        for (const char* format : {kBinaryFbx, kAsciiFbx}) {
            SCOPED_TRACE(std::string(version) + ", " + format);
            const std::string path = mFolder / "geometry.fbx";
            ASSERT_TRUE(Export(mScene, path, format, version));
            // The oldest version knows no lines.
            const int lineCount = version == std::string_view("FBX201100") ? 1 : 0;
            // The count is taken from the scene that was written, less the line where the version
            // can't hold it, so every other geometry must come back.
            const int count = mScene->GetSrcObjectCount<FbxGeometry>() - lineCount;
            std::string dumps[2];
            // The first round loads the original's file, the second one what the first has saved.
            // Equal dumps mean that the form is settled after one load; the first export itself
            // isn't compared.
            for (std::string& dump : dumps) {
                // A new scene for every round keeps the counts apart from what was loaded before.
                FbxScene* read = FbxScene::Create(mManager, "Read");
                const Result result = Import(read, path);
                ASSERT_TRUE(result) << result;
                EXPECT_EQ(read->GetSrcObjectCount<FbxGeometry>(), count);
                // This overwrites the file that was just loaded, which hands the result on to the
                // next round.
                ASSERT_TRUE(Export(read, path, format, version));
                dump = RecordDump::File(path);
                read->Destroy();
            }
            EXPECT_EQ(dumps[0], dumps[1]);
        }
    }
}

TEST_F(Fbx7GeometryFileTest, RebuildsTrimRegions) {
    AddTrimmedSurface();
    // The copy stands in the same scene, so the file is written with both surfaces present.
    FbxTrimNurbsSurface* copy = FbxTrimNurbsSurface::Create(mScene, "Copy");
    copy->Copy(*mScene->GetSrcObject<FbxTrimNurbsSurface>());
    ASSERT_TRUE(Export(mScene, mFolder / "trim.fbx"));
    FbxScene* read = FbxScene::Create(mManager, "Read");
    ASSERT_TRUE(Import(read, mFolder / "trim.fbx"));
    const FbxTrimNurbsSurface* trimmed = read->GetSrcObject<FbxTrimNurbsSurface>();
    ASSERT_NE(trimmed, nullptr);
    // The grouping of the boundaries has to survive: two regions with two each, not one with four.
    EXPECT_EQ(trimmed->GetTrimRegionCount(), 2);
    EXPECT_EQ(trimmed->GetBoundaryCount(1), 2);
    // One without boundaries has no content, and doesn't come back.
    EXPECT_EQ(read->GetSrcObjectCount<FbxTrimNurbsSurface>(), 1);
}

TEST_F(Fbx7GeometryFileTest, LeavesTheSceneAsItWas) {
    AddAll();
    const int memberCount = mScene->GetSrcObjectCount();
    std::string dumps[2];
    // Saving twice shows whether the first save changed something: it would appear in the second
    // dump.
    for (std::string& dump : dumps) {
        ASSERT_TRUE(Export(mScene, mFolder / "saved.fbx"));
        dump = RecordDump::File(mFolder / "saved.fbx");
    }
    EXPECT_EQ(dumps[0], dumps[1]);
    // Objects made just for writing would raise the count if they stayed in the scene.
    EXPECT_EQ(mScene->GetSrcObjectCount(), memberCount);
}

// Files have one element for each place.
TEST_F(Fbx7GeometryFileTest, KeepsAnElementInEveryPlace) {
    FbxMesh* mesh = NewOnNode<FbxMesh>("Mesh");
    BuildMesh(*mesh);
    auto* crease = AddElement<FbxLayerElementCrease>(*mesh, 0, Element::eVertexCrease,
                                                     Element::eByControlPoint, Element::eDirect);
    Fill(crease->GetDirectArray(), {0.5});
    auto* uvs = AddElement<FbxLayerElementUV>(*mesh, 1, Element::eTextureDiffuse, Element::eByControlPoint,
                                              Element::eDirect);
    uvs->SetName("own");
    uvs = AddElement<FbxLayerElementUV>(*mesh, 2, Element::eTextureDiffuse, Element::eByControlPoint,
                                        Element::eDirect);
    uvs->SetName("shared");
    // The crease now stands on layers 0 and 2, as one object in two places.
    mesh->GetLayer(2)->SetVertexCrease(crease);
    // The set "shared" is placed on layer 0 and, as bump UVs, on layer 2, where it already is the
    // diffuse set.
    mesh->GetLayer(0)->SetUVs(uvs);
    mesh->GetLayer(2)->SetUVs(uvs, Element::eTextureBump);
    Saved(mScene, kBinaryFbx, "");
    FbxMesh* read = Reloaded()->GetSrcObject<FbxMesh>();
    ASSERT_EQ(read->GetLayerCount(), 3);
    // Both layers must have the crease after loading, though the mesh had one object for the two.
    for (const int layer : {0, 2}) {
        ASSERT_NE(read->GetLayer(layer)->GetVertexCrease(), nullptr) << layer;
        EXPECT_EQ(read->GetLayer(layer)->GetVertexCrease()->GetDirectArray().GetAt(0), 0.5);
    }
    FbxStringList names;
    read->GetUVSetNames(names);
    // Three places of "shared" and one of "own" make four. Layer 1 holds "own", which is therefore
    // second.
    ASSERT_EQ(names.GetCount(), 4);
    EXPECT_STREQ(names.GetStringAt(1), "own");
    ASSERT_NE(read->GetLayer(2)->GetUVs(Element::eTextureBump), nullptr);
    EXPECT_STREQ(read->GetLayer(2)->GetUVs(Element::eTextureBump)->GetName(), "shared");
}

// Whatever refers to another geometry of the file inherits its properties; polygons come from its own record.
TEST_F(Fbx7GeometryFileTest, ReadsReferencesWithoutTheOriginalsContent) {
    FbxMesh* original = NewOnNode<FbxMesh>("Original");
    BuildMesh(*original);
    original->Color.Set(FbxDouble3(0.25, 0.5, 1));
    // The clone refers to the original and belongs to the same scene, so both go into one file.
    FbxObject* reference = original->Clone(FbxObject::eReferenceClone, mScene);
    reference->SetName("Reference");
    ASSERT_TRUE(Export(mScene, mFolder / "reference.fbx"));
    FbxScene* read = FbxScene::Create(mManager, "Read");
    ASSERT_TRUE(Import(read, mFolder / "reference.fbx"));
    ASSERT_EQ(read->GetSrcObjectCount<FbxMesh>(), 2);
    // The original was created first, so the reference is the second mesh.
    const FbxMesh* mesh = read->GetSrcObject<FbxMesh>(1);
    EXPECT_NE(mesh->GetReferenceTo(), nullptr);
    // Two and not four: polygons taken over from the original would be added to those of the
    // reference's own record.
    EXPECT_EQ(mesh->GetPolygonCount(), 2);
    // The color was set on the original alone, so it arrives here through the reference.
    EXPECT_EQ(mesh->Color.Get()[0], 0.25);
}

}  // namespace
}  // namespace fbxsdk
