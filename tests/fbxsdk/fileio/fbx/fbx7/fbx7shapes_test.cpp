// Target shapes: what files hold of them, and the whole geometries that come of it.
#include <array>
#include <cmath>

#include "fbxsdk/animation/fbxanimcurve.h"
#include "fbxsdk/animation/fbxanimlayer.h"
#include "fbxsdk/animation/fbxanimstack.h"
#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxscopeguard.h"
#include "fbxsdk/fileio/fbx/fbx7shapebase.h"
#include "fbxsdk/geometry/fbxmesh.h"
#include "fbxsdk/geometry/fbxnurbscurve.h"
#include "fbxsdk/objects/fbxperipheral.h"
#include "fbxsdk/rigging/fbxblendshape.h"
#include "fbxsdk/rigging/fbxblendshapechannel.h"
#include "fbxsdk/rigging/fbxshape.h"
#include "tests/fbxsdk/fileio/fbx/fbx7/fbx7filetest.h"

namespace fbxsdk {
namespace {

// Saves scenes with blend shape targets, loads them again and compares what comes back: points,
// normals, colours, weights, names and curves. NewSheet makes a mesh, NewChannel gives it a
// channel, and AddTarget finds the base points through that channel, so they are called in this
// order. Saved writes the file that Reloaded or Import then reads, so a later save replaces what
// can still be read. Near the end, one test asks Fbx7ShapeBase directly for sizes, and two load
// hand-written text, one with shapes inside their mesh and one with damaged shapes.
class Fbx7ShapesTest : public Fbx7FileTest {
protected:
    // A flat sheet of 3 x 3 points.
    FbxMesh* NewSheet(const char* name) {
        FbxMesh* mesh = FbxMesh::Create(mScene, name);
        mesh->InitControlPoints(9);
        for (int i = 0; i < 9; ++i)
            mesh->GetControlPoints()[i] = FbxVector4(i % 3, i / 3, 0, 0);
        // The square that starts at 4 joins points 4, 5, 8 and 7. All four run counter-clockwise
        // in x and y, so the flat sheet's normals point along +z. They have 16 corners together,
        // and point 4 belongs to each square.
        for (const int first : {0, 1, 3, 4}) {
            mesh->BeginPolygon();
            for (const int corner : {0, 1, 4, 3})
                mesh->AddPolygon(first + corner);
            mesh->EndPolygon();
        }
        NewNode(name, mScene->GetRootNode())->AddNodeAttribute(mesh);
        return mesh;
    }
    FbxBlendShapeChannel* NewChannel(FbxGeometry& mesh, const char* name) {
        // A mesh gets one blend shape, which later channels join, so calling this twice for a mesh
        // gives two channels of the same deformer.
        FbxBlendShape* blendShape = mesh.GetSrcObject<FbxBlendShape>();
        if (!blendShape) mesh.AddDeformer(blendShape = FbxBlendShape::Create(mScene, "Shapes"));
        FbxBlendShapeChannel* channel = FbxBlendShapeChannel::Create(mScene, name);
        blendShape->AddBlendShapeChannel(channel);
        return channel;
    }
    // A target like the mesh with the middle point lifted.
    FbxShape* AddTarget(FbxBlendShapeChannel& channel, const char* name, double height) {
        // The base is reached through the deformer, so the channel must already belong to a blend
        // shape that is on a geometry, as NewChannel leaves it.
        const FbxGeometry& mesh = *channel.GetBlendShapeDeformer()->GetGeometry();
        FbxShape* shape = FbxShape::Create(mScene, name);
        shape->InitControlPoints(mesh.GetControlPointsCount());
        std::copy_n(mesh.GetControlPoints(), mesh.GetControlPointsCount(), shape->GetControlPoints());
        // Index 4 is the middle of a sheet, but the last point of a curve with five points.
        shape->GetControlPoints()[4][2] = height;
        // The height is also the target's full weight: 2.5 lifts the point to 2.5 and is reached
        // at weight 2.5. A height of 0 leaves a sheet as it is, for tests that move the points
        // themselves.
        channel.AddTargetShape(shape, height);
        return shape;
    }
};

// Saves two targets that each move one point of nine, and expects all nine points and normals
// back.
TEST_F(Fbx7ShapesTest, TargetsComeBackWhole) {
    FbxMesh* mesh = NewSheet("Sheet");
    mesh->GenerateNormals(true, true);
    FbxBlendShapeChannel* channel = NewChannel(*mesh, "Bump");
    channel->DeformPercent.Set(30.0);
    AddTarget(*channel, "Low", 1.0);
    AddTarget(*channel, "High", 2.5);
    const std::string dump = Saved(mScene, kBinaryFbx, "");
    // Eight of the nine points are where the mesh has them, so the index list in the file names
    // the middle one alone.
    EXPECT_NE(dump.find("Indexes: [4]\n"), std::string::npos) << dump.substr(dump.find("Indexes"), 50);

    FbxScene* scene = Reloaded();
    const FbxMesh* read = scene->GetSrcObject<FbxMesh>();
    ASSERT_TRUE(read && read->GetSrcObject<FbxBlendShape>());
    const FbxBlendShapeChannel* bump = read->GetSrcObject<FbxBlendShape>()->GetBlendShapeChannel(0);
    ASSERT_TRUE(bump);
    EXPECT_EQ(bump->DeformPercent.Get(), 30.0);
    ASSERT_EQ(bump->GetTargetShapeCount(), 2);
    EXPECT_EQ(bump->GetFullWeight(1), 2.5);
    const FbxShape* high = bump->GetTargetShape(1);
    ASSERT_EQ(high->GetControlPointsCount(), 9);
    EXPECT_EQ(high->GetControlPointAt(4), FbxVector4(1, 1, 2.5));
    // Point 8 isn't in the file's list, so its place has to come from the mesh.
    EXPECT_EQ(high->GetControlPointAt(8), FbxVector4(2, 2, 0));
    ASSERT_TRUE(high->GetElementNormal());
    const auto normals = high->GetElementNormal()->GetDirectArray().Values();
    ASSERT_EQ(normals.size(), 9u);
    // Point 1 lies at (1, 0), below the lifted middle at (1, 1, 2.5). The sheet rises towards +y
    // there, so its normal leans to -y. A normal copied from the flat mesh would have 0 here.
    EXPECT_LT(normals[1][1], -0.5) << "the file says nothing about normals: they follow the points";
}

// Files of that version know no channels: each weight is a property of the mesh, named like the target.
TEST_F(Fbx7ShapesTest, WeightsSurviveAnyNameInTheOldestVersion) {
    FbxMesh* mesh = NewSheet("Sheet");
    FbxAnimLayer* layer = NewLayer("Talk");
    // Each name is awkward as that of a property: equal ones, empty ones, one with a namespace,
    // one that a mesh has as a property already (Color), one that looks like a numbered double of
    // Smile, and one with a bar.
    const std::string names[] = {"Smile", "Smile", "", "", "rig::Smile", "Color", "Smile_2", "head|smile"};
    float percent = 0;
    for (const std::string& name : names) {
        FbxBlendShapeChannel* channel = NewChannel(*mesh, "");
        AddTarget(*channel, name.c_str(), 1.0);
        // The channels get 1 to 8 in order, so a weight that ends up at another channel's target
        // shows by its number.
        channel->DeformPercent.Set(++percent);
        FbxAnimCurve* curve = channel->DeformPercent.GetCurve(layer, "DeformPercent", "DeformPercent", true);
        // The key holds the same number as the property, so the loop below can check both against
        // i + 1.
        curve->KeySetValue(curve->KeyAdd(FbxTime(0)), percent);
    }
    for (const char* format : {kBinaryFbx, kAsciiFbx}) {
        Saved(mScene, format, "FBX201100");
        FbxScene* copy = Reloaded();
        const FbxBlendShape* read = copy->GetSrcObject<FbxBlendShape>();
        ASSERT_EQ(read->GetBlendShapeChannelCount(), 8);
        for (int i = 0; i < 8; ++i) {
            FbxBlendShapeChannel* channel = const_cast<FbxBlendShapeChannel*>(read->GetBlendShapeChannel(i));
            SCOPED_TRACE(channel->GetTargetShape(0)->GetName());
            EXPECT_EQ(channel->DeformPercent.Get(), i + 1);
            // The last argument is false, so that a curve lost in the file gives null here and
            // isn't made anew by the question.
            const FbxAnimCurve* curve = channel->DeformPercent.GetCurve(
                copy->GetSrcObject<FbxAnimLayer>(), "DeformPercent", "DeformPercent", false);
            ASSERT_TRUE(curve);
            EXPECT_EQ(curve->KeyGetValue(0), float(i + 1));
        }
        // Channel 4 has the fifth name. Its double colon must not be taken for a prefix and cut
        // off.
        EXPECT_STREQ(read->GetBlendShapeChannel(4)->GetTargetShape(0)->GetName(), "rig::Smile");
        for (int i = 0; i < 8; ++i)
            EXPECT_EQ(mScene->GetSrcObject<FbxShape>(i)->GetName(), names[i]) << "the scene is as it was";
    }
}

// One shape serves at two weights of a channel: Low at 20, High at 60, and Low again at 100.
TEST_F(Fbx7ShapesTest, AChannelPassesATargetAgain) {
    FbxBlendShapeChannel* channel = NewChannel(*NewSheet("Sheet"), "Breath");
    FbxShape* low = AddTarget(*channel, "Low", 20.0);
    AddTarget(*channel, "High", 60.0);
    channel->AddTargetShape(low, 100.0);
    Saved(mScene, kBinaryFbx, "");
    const FbxBlendShapeChannel* read = Reloaded()->GetSrcObject<FbxBlendShapeChannel>();
    ASSERT_EQ(read->GetTargetShapeCount(), 3);
    // The same pointer is expected, not an equal copy: the shape is loaded once and linked twice.
    EXPECT_EQ(read->GetTargetShape(2), read->GetTargetShape(0));
    EXPECT_STREQ(read->GetTargetShape(1)->GetName(), "High");
    // The weight belongs to the place in the channel and not to the shape, so the second use of
    // Low keeps 100 beside the 20 of the first.
    EXPECT_EQ(read->GetFullWeight(2), 100.0);
}

// The geometry, its deformer and its shapes all belong to a scene that is itself an object of the
// saved one.
TEST_F(Fbx7ShapesTest, TargetsInAnInnerSceneComeBackWhole) {
    AddTarget(*NewChannel(*NewSheet("Sheet"), "Bump"), "High", 2.5);
    FbxScene* outer = NewScene("Outer");
    outer->ConnectSrcObject(mScene);
    // Both ways of storing targets are tried, since version 2011 writes no blend shape objects and
    // has to find the shapes from the mesh.
    for (const char* version : {"", "FBX201100"}) {
        Saved(outer, kBinaryFbx, version);
        const FbxScene* inner = Reloaded()->GetSrcObject<FbxScene>();
        ASSERT_TRUE(inner && inner->GetSrcObject<FbxShape>()) << version;
        ASSERT_EQ(inner->GetSrcObject<FbxShape>()->GetControlPointsCount(), 9);
        EXPECT_EQ(inner->GetSrcObject<FbxShape>()->GetControlPointAt(4), FbxVector4(1, 1, 2.5));
    }
}

// Where a channel has several targets, only the one with the largest full weight is kept in this
// version.
TEST_F(Fbx7ShapesTest, Version2011HoldsTheFullShapeOfAChannel) {
    FbxBlendShapeChannel* channel = NewChannel(*NewSheet("Sheet"), "Bump");
    // The heights are the full weights, 10 and 1. The larger one is added first, so a writer that
    // took the last target would save Half and fail below.
    AddTarget(*channel, "Full", 10.0);
    AddTarget(*channel, "Half", 1.0);
    channel->DeformPercent.Set(40.0);
    Saved(mScene, kBinaryFbx, "FBX201100");
    const FbxBlendShapeChannel* read = Reloaded()->GetSrcObject<FbxBlendShapeChannel>();
    ASSERT_TRUE(read);
    ASSERT_EQ(read->GetTargetShapeCount(), 1);
    EXPECT_STREQ(read->GetTargetShape(0)->GetName(), "Full");
    EXPECT_EQ(read->GetTargetShape(0)->GetControlPointAt(4)[2], 10.0);
    // The weight of the channel is kept as it is and not rescaled for the target that was dropped.
    EXPECT_EQ(read->DeformPercent.Get(), 40.0);
}

// Loads one file twice into the same document, so the second load meets objects of the same names
// and contents.
TEST_F(Fbx7ShapesTest, AnotherFileInTheSameDocumentLeavesTargetsAlone) {
    AddTarget(*NewChannel(*NewSheet("Sheet"), "Bump"), "High", 2.5);
    FbxScene* outer = NewScene("Outer");
    outer->ConnectSrcObject(mScene);
    Saved(outer, kBinaryFbx, "");
    FbxDocument* library = FbxDocument::Create(mManager, "Library");
    for (const int count : {1, 2}) {
        ASSERT_TRUE(Import(library, mFolder / "saved.fbx"));
        ASSERT_EQ(library->GetSrcObjectCount<FbxScene>(), count);
        // This is the scene of the first load in both rounds. In the second round it shows whether
        // the later load moved or emptied its targets.
        const FbxShape* first = library->GetSrcObject<FbxScene>()->GetSrcObject<FbxShape>();
        ASSERT_TRUE(first && first->GetControlPointsCount() == 9);
        EXPECT_EQ(first->GetControlPointAt(4), FbxVector4(1, 1, 2.5));
    }
}

// The shape's normals have the direction of the mesh's but another length, which must not count as
// a difference.
TEST_F(Fbx7ShapesTest, NormalsAlongThoseOfTheBaseSayNothing) {
    for (const bool isByPoint : {true, false}) {
        FbxMesh* mesh = NewSheet("Sheet");
        mesh->GenerateNormals(true, isByPoint);
        FbxShape* shape = AddTarget(*NewChannel(*mesh, "Bump"), "Bump", 1.0);
        // A corner is lifted as well as the middle, so normals worked out from the points would
        // differ clearly from the ones set below.
        shape->GetControlPoints()[0][2] = 1.0;
        shape->CopyLayers(mesh);
        FbxLayerElementNormal* normals = shape->GetElementNormal();
        // The mesh has (0, 0, 1). Subtracting it from (0, 0, 2) leaves (0, 0, 1), so a plain test
        // for a zero difference would take each of these normals for a changed one.
        for (int i = 0; i < normals->GetDirectArray().GetCount(); ++i)
            normals->GetDirectArray().SetAt(i, FbxVector4(0, 0, 2));
    }
    // Otherwise they would be zero after one load, and follow the points after two.
    ExpectSameAfterLoads(kBinaryFbx, "");
}

// Files often say nothing of a shape's normals.
TEST_F(Fbx7ShapesTest, ALiftedTopKeepsItsHardEdges) {
    // A box with two squares along each edge.
    FbxMesh* mesh = FbxMesh::Create(mScene, "Box");
    // Point i lies at x = i % 3, y = i / 3 % 3 and z = i / 9, so steps of 1, 3 and 9 go along the
    // three axes. Point 13, in the middle of the box, is in no polygon.
    mesh->InitControlPoints(27);
    for (int i = 0; i < 27; ++i)
        mesh->GetControlPoints()[i] = FbxVector4(i % 3, i / 3 % 3, i / 9);
    NewNode("Box", mScene->GetRootNode())->AddNodeAttribute(mesh);
    std::vector<int> corners;
    // Each triple holds the index steps along two axes of a side and the step to the opposite
    // side. With 1, 3 and 18 the squares lie at z = 0 and, 18 points further, at z = 2.
    for (const auto& [along, up, side] : {std::array{1, 3, 18}, {3, 9, 2}, {9, 1, 6}}) {
        // These are the first points of a side's four squares. Three pairs of sides with eight
        // squares each give 24 polygons and 96 corners.
        for (const int first : {0, along, up, along + up}) {
            for (const int corner : {0, up, along + up, along})
                corners.push_back(first + corner);
            // The opposite side runs the other way round, so that the normals of both sides point
            // out of the box.
            for (const int corner : {0, along, along + up, up})
                corners.push_back(side + first + corner);
        }
    }
    // A polygon's last corner is stored as its bitwise complement, which marks the end: the first
    // square 0, 3, 4, 1 becomes 0, 3, 4, -2.
    for (std::size_t i = 3; i < corners.size(); i += 4)
        corners[i] = ~corners[i];
    mesh->AddPolygons(corners.data(), int(corners.size()));
    // Normals are made for each corner here. With one for each point, the three sides that meet at
    // a corner of the box would have to share it.
    mesh->GenerateNormals(true, false);
    FbxShape* shape = AddTarget(*NewChannel(*mesh, "Taller"), "Taller", 0.0);
    // The top layer goes from 2 to 2.02. The sides stay flat and upright, so no polygon turns
    // although its points move.
    for (int i = 18; i < 27; ++i)
        shape->GetControlPoints()[i][2] = 2.02;
    Saved(mScene, kBinaryFbx, "");
    const FbxShape* read = Reloaded()->GetSrcObject<FbxShape>();
    const auto own = mesh->GetElementNormal()->GetDirectArray().Values();
    const auto normals = read->GetElementNormal()->GetDirectArray().Values();
    ASSERT_EQ(normals.size(), 96u);
    // As no side has turned, each corner keeps the normal of its own side. Normals smoothed over
    // the points would lean outwards along the edges.
    for (std::size_t i = 0; i < 96; ++i)
        EXPECT_EQ(normals[i], own[i]) << i;
}

// Where a shape turns the surface, the mesh's own normals turn with it, even if they were never
// what the points would give. Each row maps the sheet's x and y axes and names the normal expected
// for it.
TEST_F(Fbx7ShapesTest, TurnTheNormalsOfTheirBase) {
    // Where x, y and z of a sheet's points go, whose own normals the points don't give.
    const struct {
        const char* mName;
        // Point i goes to mX * (i % 3) + mY * (i / 3). With (1, 0, 0) and (0, 0, 1), point 5 at
        // (2, 1, 0) goes to (2, 0, 1).
        FbxVector4 mX, mY;
        // Upright, z turns to -y, so (0.6, 0, 0.8) becomes (0.6, -0.8, 0), and a turned (3, 0, 4)
        // comes back with length 1. A turn within the plane leaves the surface normal alone, so
        // (3, 0, 4) stays unturned and at its length. Folded up, the squares have no area and the
        // own normal stays. A zero normal gives way to that of the shape's surface.
        FbxVector4 mOwn, mTurned;
    } kCases[] = {
        {"upright", {1, 0, 0}, {0, 0, 1}, {0.6, 0, 0.8}, {0.6, -0.8, 0}},
        {"upright, another length", {1, 0, 0}, {0, 0, 1}, {3, 0, 4}, {0.6, -0.8, 0}},
        {"turned in its plane", {0, 1, 0}, {-1, 0, 0}, {3, 0, 4}, {3, 0, 4}},
        {"turned over", {1, 0, 0}, {0, -1, 0}, {0.6, 0, 0.8}, {0.6, 0, -0.8}},
        {"nearly turned over", {1, 0, 0}, {0, -1, 1e-4}, {0, 0.6, 0.8}, {0, -0.60008, -0.79994}},
        {"folded up", {1, 0, 0}, {0, 0, 0}, {0.6, 0, 0.8}, {0.6, 0, 0.8}},
        {"without own ones", {1, 0, 0}, {0, 0, 1}, {0, 0, 0}, {0, -1, 0}},
    };
    // Shapes that move few of many points take another way.
    for (const int count : {9, 300}) {
        // By point there are as many normals as points, 9 or 300. By corner there are 16, however
        // many points the mesh has.
        for (const bool isByPoint : {true, false}) {
            for (const auto& row : kCases) {
                FbxMesh* mesh = NewSheet(row.mName);
                // With 300, the points from 9 on are in no polygon, and the target moves at most
                // nine of them.
                mesh->SetControlPointCount(count);
                mesh->GenerateNormals(true, isByPoint);
                auto& normals = mesh->GetElementNormal()->GetDirectArray();
                for (int i = 0; i < normals.GetCount(); ++i)
                    normals.SetAt(i, row.mOwn);
                // The height of 0 changes nothing yet. The loop below places the nine points of
                // the sheet, and points beyond them stay where the mesh has them.
                FbxShape* shape = AddTarget(*NewChannel(*mesh, ""), row.mName, 0.0);
                for (int i = 0; i < 9; ++i)
                    shape->GetControlPoints()[i] = row.mX * (i % 3) + row.mY * (i / 3);
            }
        }
    }
    Saved(mScene, kBinaryFbx, "");
    const std::vector<FbxShape*> shapes = Reloaded()->GetSrcObjects<FbxShape>();
    // Two point counts and two mappings make four rounds over the rows, in the order of creation.
    // Shape 9 of the file is therefore row 2 of the second round.
    ASSERT_EQ(shapes.size(), 4 * std::size(kCases));
    for (std::size_t i = 0; i < shapes.size(); ++i) {
        const auto& row = kCases[i % std::size(kCases)];
        SCOPED_TRACE(std::string(row.mName) + " " + std::to_string(i));
        auto normals = shapes[i]->GetElementNormal()->GetDirectArray().Values();
        // Only the shapes with 300 points and normals by point have this size. Their last normal
        // belongs to a point without polygons, where no surface can turn it, so the mesh's must
        // still be there.
        if (normals.size() == 300) {
            EXPECT_EQ(normals.back(), row.mOwn) << "of a point in no polygon";
            normals = normals.first(9);
        }
        // The expected values are rounded to five digits, as -0.60008 in the row that is nearly
        // turned over, so they are compared with a tolerance.
        for (const FbxVector4& normal : normals)
            EXPECT_EQ(normal.Compare(row.mTurned, 1e-5), 0)
                << normal[0] << " " << normal[1] << " " << normal[2];
    }
}

// The first load's differences are in the file of the second.
TEST_F(Fbx7ShapesTest, KeepTheNormalsOfPointsThatStayWhenSavedAgain) {
    for (const bool isByPoint : {true, false}) {
        FbxMesh* mesh = NewSheet("Sheet");
        mesh->GenerateNormals(true, isByPoint);
        auto& normals = mesh->GetElementNormal()->GetDirectArray();
        // The flat sheet would give (0, 0, 1). With these normals it shows whether one was kept or
        // worked out anew from the points.
        for (int i = 0; i < normals.GetCount(); ++i)
            normals.SetAt(i, FbxVector4(0.6, 0, 0.8));
        // The height of 0 leaves the middle alone and only corner point 0 rises. It belongs to the
        // first square, so the other three don't turn.
        AddTarget(*NewChannel(*mesh, "Bump"), "Bump", 0.0)->GetControlPoints()[0][2] = 1.0;
    }
    Saved(mScene, kBinaryFbx, "");
    FbxScene* first = Reloaded();
    Saved(first, kBinaryFbx, "");
    FbxScene* second = Reloaded();
    // Shape 0 has normals by point, shape 1 by corner.
    for (int i = 0; i < 2; ++i) {
        const auto before = first->GetSrcObject<FbxShape>(i)->GetElementNormal()->GetDirectArray().Values();
        const auto after = second->GetSrcObject<FbxShape>(i)->GetElementNormal()->GetDirectArray().Values();
        // The last normal is that of point 8, or of the last corner of the last square, point 7.
        // Neither touches the square that moved.
        EXPECT_EQ(before.back(), FbxVector4(0.6, 0, 0.8));
        ASSERT_EQ(before.size(), after.size());
        for (std::size_t at = 0; at < before.size(); ++at)
            EXPECT_EQ(after[at], before[at]) << i << " " << at;
    }
}

// Puts the three styles of targets side by side, with normals and colours, and expects no change
// through repeated loads in each version and format.
TEST_F(Fbx7ShapesTest, StayTheSameThroughLoadsAndSaves) {
    FbxMesh* mesh = NewSheet("Sheet");
    mesh->GenerateNormals(true, false);
    // As in many files: few values, chosen by an index for each corner.
    FbxLayerElementNormal& normals = *mesh->GetElementNormal();
    normals.GetDirectArray().SetCount(1);
    normals.SetReferenceMode(FbxLayerElement::eIndexToDirect);
    // One index for each corner of the four squares.
    normals.GetIndexArray().SetCount(16);
    FbxBlendShapeChannel* channel = NewChannel(*mesh, "Bump");
    // Low keeps the style that a new shape has. High is then made a relative shape with layers,
    // and the third target an absolute one.
    AddTarget(*channel, "Low", 1.0);
    FbxShape* extended = AddTarget(*channel, "High", 2.0);
    extended->SetLegacyStyle(false);
    AddTarget(*channel, "Absolute", 3.0)->SetLegacyStyle(false);
    channel->GetTargetShape(2)->SetAbsoluteMode(true);
    for (FbxShape* shape : {extended, channel->GetTargetShape(2)}) {
        shape->CopyLayers(mesh);
        shape->GetElementNormal()->GetDirectArray().Add(FbxVector4(0, 0.6, 0.8));
        // Corner 5 is the second one of the second square, at point 2. It alone takes the added
        // normal, so the shape differs from the mesh in one corner of 16.
        shape->GetElementNormal()->GetIndexArray().SetAt(5, 1);
        FbxLayerElementVertexColor* colors = shape->CreateElementVertexColor();
        colors->SetMappingMode(FbxLayerElement::eByControlPoint);
        for (int i = 0; i < 9; ++i)
            colors->GetDirectArray().Add(FbxColor(i == 4, 0.25, 0, 1));
    }
    // The mesh gets its colours only after the shapes have copied its layers. Made earlier, they
    // would have been copied too, and the shapes would hold a second set beside their own.
    FbxLayerElementVertexColor* colors = mesh->CreateElementVertexColor();
    colors->SetMappingMode(FbxLayerElement::eByControlPoint);
    for (int i = 0; i < 9; ++i)
        colors->GetDirectArray().Add(FbxColor(0.5, 0.25, 0, 1));
    // Equal in size, and with other normals.
    FbxMesh* other = NewSheet("Other");
    other->GetControlPoints()[0][2] = 5.0;
    AddTarget(*NewChannel(*other, "Elsewhere"), "Elsewhere", 1.0);

    for (const char* version : {"", "FBX201800", "FBX201200", "FBX201100"}) {
        ExpectSameAfterLoads(kBinaryFbx, version);
        ExpectSameAfterLoads(kAsciiFbx, version);
    }
}

TEST_F(Fbx7ShapesTest, ValuesForAWholeMeshAreNoDifferences) {
    FbxMesh* mesh = NewSheet("Sheet");
    FbxShape* shape = AddTarget(*NewChannel(*mesh, "Blush"), "Blush", 1.0);
    shape->SetLegacyStyle(false);
    // Mesh and shape get the same sets. If the mesh's red of 0.25 were added to the shape's, it
    // would be 0.5 after one load and 0.75 after two.
    for (FbxGeometryBase* geometry :
         {static_cast<FbxGeometryBase*>(mesh), static_cast<FbxGeometryBase*>(shape)}) {
        FbxLayerElementVertexColor* colors = geometry->CreateElementVertexColor();
        // One colour holds for the whole geometry, so there is no point or corner by which a
        // difference could be listed.
        colors->SetMappingMode(FbxLayerElement::eAllSame);
        colors->SetReferenceMode(FbxLayerElement::eIndexToDirect);
        colors->GetDirectArray().Add(FbxColor(0.25, 0, 0, 1));
        colors->GetIndexArray().Add(0);
        // Behind such a set, no other is written as differences.
        FbxLayerElementVertexColor* more = geometry->CreateElementVertexColor();
        more->SetMappingMode(FbxLayerElement::eByControlPoint);
        more->SetReferenceMode(FbxLayerElement::eIndexToDirect);
        more->GetDirectArray().Add(FbxColor(0.125, 0, 0, 1));
        more->GetIndexArray().SetCount(9);
    }
    // The mesh's colours would be added with each load.
    ExpectSameAfterLoads(kBinaryFbx, "");
}

// An absolute shape's colours are whole values, so a point that equals the mesh must come back
// with the mesh's colour and not with zero.
TEST_F(Fbx7ShapesTest, AbsoluteShapesKeepTheColoursOfTheirBase) {
    FbxMesh* mesh = NewSheet("Sheet");
    FbxShape* shape = AddTarget(*NewChannel(*mesh, "Blush"), "Blush", 1.0);
    shape->SetLegacyStyle(false);
    shape->SetAbsoluteMode(true);
    FbxLayerElementVertexColor* colors = mesh->CreateElementVertexColor();
    colors->SetMappingMode(FbxLayerElement::eByControlPoint);
    for (int i = 0; i < 9; ++i)
        colors->GetDirectArray().Add(FbxColor(0.25, 0.5, 0, 1));
    shape->CopyLayers(mesh);
    // Of the nine copied colours only the middle one now differs from the mesh.
    shape->GetElementVertexColor()->GetDirectArray().SetAt(4, FbxColor(1, 0, 0, 1));
    Saved(mScene, kBinaryFbx, "");
    const FbxShape* read = Reloaded()->GetSrcObject<FbxShape>();
    ASSERT_TRUE(read && read->GetElementVertexColor());
    const auto values = read->GetElementVertexColor()->GetDirectArray().Values();
    ASSERT_EQ(values.size(), 9u);
    EXPECT_EQ(values[4], FbxColor(1, 0, 0, 1));
    EXPECT_EQ(values[5], FbxColor(0.25, 0.5, 0, 1)) << "a black one would be black in the next file, too";
}

// The base goes through its pivot as it is written, and takes its shapes along.
TEST_F(Fbx7ShapesTest, FollowThePivotOfTheirBase) {
    FbxMesh* mesh = NewSheet("Sheet");
    mesh->GenerateNormals(true, false);
    FbxBlendShapeChannel* channel = NewChannel(*mesh, "Bump");
    for (const char* name : {"Legacy", "Relative", "Absolute"}) {
        FbxShape* shape = AddTarget(*channel, name, 1.0);
        shape->SetLegacyStyle(name == std::string_view("Legacy"));
        shape->SetAbsoluteMode(name == std::string_view("Absolute"));
        shape->CopyLayers(mesh);
        // Like a tangent of the other hand.
        shape->GetElementNormal()->GetDirectArray().SetAt(2, FbxVector4(0.6, 0, 0.8, -1));
    }
    FbxAMatrix pivot;
    // The pivot doubles, then turns by 90 degrees about z, then moves by 10. The lifted middle (1,
    // 1, 1) becomes (2, 2, 2), then (-2, 2, 2), and ends at (8, 2, 2).
    pivot.SetTRS(FbxVector4(10, 0, 0), FbxVector4(0, 0, 90), FbxVector4(2, 2, 2));
    mesh->SetPivot(pivot);
    Saved(mScene, kBinaryFbx, "");
    // The pivot is applied in memory only after the save, so that the file is written with it
    // still set. What comes back must match the mesh that has it applied.
    mesh->ApplyPivot();
    FbxMesh* read = Reloaded()->GetSrcObject<FbxMesh>();
    for (int i = 0; i < 3; ++i) {
        const FbxShape* shape = read->GetShape(0, 0, i);
        const FbxShape* expected = mesh->GetShape(0, 0, i);
        for (int point = 0; point < 9; ++point)
            EXPECT_EQ(shape->GetControlPointAt(point), expected->GetControlPointAt(point)) << i;
        // The legacy shape is compared by its points alone.
        if (shape->IsLegacyStyle()) continue;
        const FbxVector4 normal = shape->GetElementNormal()->GetDirectArray().GetAt(2);
        // The quarter turn takes x to y, so (0.6, 0, 0.8) becomes (0, 0.6, 0.8). Doubling all axes
        // and moving don't change a direction.
        EXPECT_EQ(normal, FbxVector4(0, 0.6, 0.8)) << i;
        // The sign in the fourth value is checked apart, as the vector above doesn't name it. The
        // pivot must pass it through unchanged.
        EXPECT_EQ(normal[3], -1.0) << i;
    }
}

// With a scale that differs by axis, normals are divided by it where points are multiplied, and
// then brought back to length 1.
TEST_F(Fbx7ShapesTest, KeepTheirNormalsOnAStretchedBase) {
    FbxMesh* mesh = NewSheet("Sheet");
    FbxShape* shape = AddTarget(*NewChannel(*mesh, "Bump"), "Bump", 1.0);
    shape->SetLegacyStyle(false);
    for (FbxGeometryBase* geometry :
         {static_cast<FbxGeometryBase*>(mesh), static_cast<FbxGeometryBase*>(shape)})
        geometry->InitNormals();
    // Divided by (0.75, 3, 1), this gives (0.8, 0, 0.8). The quarter turn makes it (0, 0.8, 0.8),
    // and at length 1 both values are the square root of 0.5.
    mesh->GetElementNormal()->GetDirectArray().SetAt(2, FbxVector4(0.6, 0, 0.8));
    shape->GetElementNormal()->GetDirectArray().SetAt(2, FbxVector4(0, 0.8, -0.6));
    mesh->SetPivot(FbxAMatrix(FbxVector4(), FbxVector4(0, 0, 90), FbxVector4(0.75, 3, 1)));
    Saved(mScene, kBinaryFbx, "");
    const FbxMesh* read = Reloaded()->GetSrcObject<FbxMesh>();
    EXPECT_EQ(read->GetElementNormal()->GetDirectArray().GetAt(2),
              FbxVector4(0, std::sqrt(0.5), std::sqrt(0.5)));
    // The shape's (0, 0.8, -0.6) is divided the same way to (0, 0.8 / 3, -0.6), and the quarter
    // turn takes y to -x.
    FbxVector4 expected(-0.8 / 3, 0, -0.6);
    expected.Normalize();
    EXPECT_EQ(read->GetShapes()[0]->GetElementNormal()->GetDirectArray().GetAt(2), expected);
}

TEST_F(Fbx7ShapesTest, Version2011KeepsWeightsAndLeavesTheSceneAlone) {
    FbxMesh* mesh = NewSheet("Sheet");
    FbxBlendShapeChannel* channel = NewChannel(*mesh, "Smile");
    AddTarget(*channel, "Smile", 1.0);
    channel->DeformPercent.Set(20.0);
    mScene->CreateAnimStack("Take");
    FbxAnimLayer* layer = mScene->GetSrcObject<FbxAnimLayer>();
    FbxAnimCurve* curve = channel->DeformPercent.GetCurve(layer, "DeformPercent", nullptr, true);
    ASSERT_TRUE(curve);
    curve->KeyModifyBegin();
    // The key has 75 and the property 20, so the checks below can tell which of the two came back.
    curve->KeySetValue(curve->KeyAdd(FbxTime(0)), 75.0f);
    curve->KeyModifyEnd();
    // The rigger's own attribute, and one that the class has.
    FbxProperty own = FbxProperty::Create(mesh, FbxDoubleDT, "Frown");
    own.ModifyFlag(FbxPropertyFlags::eUserDefined, true);
    own.Set(5.0);
    // Both names are already taken on the mesh, Frown by the attribute above and Color by the
    // class, so their weights can't simply be written under them.
    AddTarget(*NewChannel(*mesh, "Frown"), "Frown", 1.0);
    AddTarget(*NewChannel(*mesh, "Color"), "Color", 1.0);

    // This save is the measure for the one after the old version's export: both must give the same
    // dump.
    const std::string before = Saved(mScene, kBinaryFbx, "");
    const std::string old = Saved(mScene, kBinaryFbx, "FBX201100");
    EXPECT_EQ(old.find("BlendShape"), std::string::npos);
    EXPECT_NE(old.find("Shape: \"Smile\"\n"), std::string::npos);
    // Loaded now, since the save in the next line writes a new file.
    FbxScene* scene = Reloaded();
    EXPECT_TRUE(Saved(mScene, kBinaryFbx, "") == before) << "the export changed the scene";

    const FbxMesh* read = scene->GetSrcObject<FbxMesh>();
    ASSERT_TRUE(read && read->GetSrcObject<FbxBlendShape>());
    FbxBlendShapeChannel* smile = read->GetSrcObject<FbxBlendShape>()->GetBlendShapeChannel(0);
    ASSERT_TRUE(smile);
    EXPECT_STREQ(smile->GetName(), "Smile");
    EXPECT_EQ(smile->DeformPercent.Get(), 20.0);
    FbxAnimCurve* readCurve =
        smile->DeformPercent.GetCurve(scene->GetSrcObject<FbxAnimLayer>(), "DeformPercent", nullptr, false);
    ASSERT_TRUE(readCurve);
    ASSERT_EQ(readCurve->KeyGetCount(), 1);
    EXPECT_EQ(readCurve->KeyGetValue(0), 75.0f);
    // The property that carried the weight in the file has become the channel's and must not stay
    // on the mesh as an attribute. Color is the mesh's own and stays.
    EXPECT_FALSE(read->RootProperty.Find("Smile").IsValid());
    EXPECT_TRUE(read->RootProperty.Find("Color").IsValid());
}

// In this version the shapes are stored with their geometry, and that has to work for geometries
// other than meshes.
TEST_F(Fbx7ShapesTest, Version2011KeepsTheShapesOfCurves) {
    FbxNurbsCurve* curve = FbxNurbsCurve::Create(mScene, "Curve");
    curve->SetOrder(2);
    curve->InitControlPoints(5, FbxNurbsCurve::eOpen);
    for (int i = 0; i < 5; ++i)
        curve->GetControlPoints()[i] = FbxVector4(i, 0, 0, 1);
    NewNode("Curve", mScene->GetRootNode())->SetNodeAttribute(curve);
    AddTarget(*NewChannel(*curve, "Bent"), "Bent", 1.0);
    Saved(mScene, kBinaryFbx, "FBX201100");
    FbxNurbsCurve* read = Reloaded()->GetSrcObject<FbxNurbsCurve>();
    ASSERT_TRUE(read);
    ASSERT_EQ(read->GetShapeCount(), 1);
    // AddTarget lifts index 4, here the curve's last point.
    EXPECT_EQ(read->GetShape(0, 0, 0)->GetControlPointAt(4)[2], 1.0);
}

// They are saved as what differs from their base.
TEST_F(Fbx7ShapesTest, ShapesAndBasesOutOfMemoryAreWritten) {
    TempFilePeripheral peripheral;
    mScene->SetPeripheral(&peripheral);
    FbxMesh* mesh = NewSheet("Sheet");
    FbxShape* shape = AddTarget(*NewChannel(*mesh, "Bump"), "Bump", 2.0);
    // Both are put out of memory, because writing the difference needs the points of the shape and
    // those of its base.
    ASSERT_TRUE(shape->ContentUnload());
    ASSERT_TRUE(mesh->ContentUnload());
    for (const char* version : {"", "FBX201100"}) {
        Saved(mScene, kBinaryFbx, version);
        // The export may bring them in for its work, but has to leave them unloaded as it found
        // them.
        EXPECT_FALSE(shape->ContentIsLoaded() || mesh->ContentIsLoaded());
        FbxMesh* read = Reloaded()->GetSrcObject<FbxMesh>();
        ASSERT_TRUE(read && read->GetShape(0, 0, 0)) << version;
        EXPECT_EQ(read->GetShape(0, 0, 0)->GetControlPointAt(4)[2], 2.0) << version;
    }
    // What is lost isn't saved as a mesh without points.
    peripheral.Reset();
    // With the stored contents gone, the export has to fail as a whole. A file without the points
    // would look like a good one.
    EXPECT_FALSE(Export(mScene, mFolder / "lost.fbx", kBinaryFbx, ""));
    // The peripheral is a local of this test while the scene belongs to the fixture, so the scene
    // must let go of it before it ends.
    mScene->SetPeripheral(nullptr);
}

// In this version weights belong to channels, so a property of the mesh with a channel's name is
// just a property.
TEST_F(Fbx7ShapesTest, ARiggersAttributeIsNoWeight) {
    FbxMesh* mesh = NewSheet("Sheet");
    AddTarget(*NewChannel(*mesh, "Smile"), "Smile", 1.0);
    AddTarget(*NewChannel(*mesh, "Visibility"), "Visibility", 1.0);
    FbxProperty own = FbxProperty::Create(mesh, FbxDoubleDT, "Smile");
    own.ModifyFlag(FbxPropertyFlags::eUserDefined, true);
    own.Set(5.0);
    Saved(mScene, kBinaryFbx, "");
    const FbxMesh* read = Reloaded()->GetSrcObject<FbxMesh>();
    ASSERT_TRUE(read);
    EXPECT_EQ(read->RootProperty.Find("Smile").Get<double>(), 5.0);
    EXPECT_TRUE(read->GetNode()->Visibility.IsValid());
    // The channel's weight was never set. A 5 here would mean that the attribute was taken for it.
    EXPECT_EQ(read->GetSrcObject<FbxBlendShape>()->GetBlendShapeChannel(0)->DeformPercent.Get(), 0.0);
}

// They share what they have in common.
TEST_F(Fbx7ShapesTest, WritingToOneOfManyLargeTargetsChangesNoOther) {
    constexpr int kCount = 5000;
    FbxMesh* mesh = FbxMesh::Create(mScene, "Large");
    mesh->InitControlPoints(kCount);
    for (int i = 0; i < kCount; ++i)
        mesh->GetControlPoints()[i] = FbxVector4(i % 2, i, 0);
    // The points zigzag in a strip, and each three in a row make a triangle: 4998 triangles with
    // 14994 corners.
    for (int i = 0; i + 2 < kCount; ++i) {
        mesh->BeginPolygon();
        for (const int corner : {i, i + 1, i + 2})
            mesh->AddPolygon(corner);
        mesh->EndPolygon();
    }
    NewNode("Large", mScene->GetRootNode())->SetNodeAttribute(mesh);
    FbxBlendShapeChannel* channel = NewChannel(*mesh, "Channel");
    for (int i = 0; i < 5; ++i)
        AddTarget(*channel, "Target", i + 1);
    for (const bool isByPoint : {true, false}) {
        mesh->GenerateNormals(true, isByPoint);
        Saved(mScene, kBinaryFbx, "");
        const std::vector<FbxShape*> shapes = Reloaded()->GetSrcObjects<FbxShape>();
        ASSERT_EQ(shapes.size(), 5u);
        // One point and one normal of shape 3 are changed, far from the lifted point 4. Shared
        // memory has to be copied for it first, or the other four would show -1 as well.
        shapes[3]->GetControlPoints()[2500][1] = -1;
        shapes[3]->GetElementNormal()->GetDirectArray()[2500][1] = -1;
        for (int i = 0; i < 5; ++i) {
            EXPECT_EQ(shapes[std::size_t(i)]->GetControlPointAt(4)[2], i + 1);
            EXPECT_EQ(shapes[std::size_t(i)]->GetControlPointAt(2500)[1], i == 3 ? -1 : 2500);
            const auto normals = shapes[std::size_t(i)]->GetElementNormal()->GetDirectArray().Values();
            EXPECT_EQ(normals.size(), isByPoint ? kCount : 3 * (kCount - 2));
            EXPECT_EQ(normals[2500][1], i == 3 ? -1 : 0);
            // Normal 6 belongs to point 6, or by corner to the first corner of triangle 2, 3, 4.
            // Either way a triangle with the lifted point 4 has a part in it, so it must differ
            // from the mesh's.
            EXPECT_NE(normals[6][2], mesh->GetElementNormal()->GetDirectArray().GetAt(6)[2]) << "beside 4";
        }
        // Shape 2 is one that nothing was written to, so its points should still lie in shared
        // memory.
        const auto* block = reinterpret_cast<const std::byte*>(shapes[2]->GetControlPoints()) - 16;
        EXPECT_GT(FbxFindSharedBlock(block), 0u) << "the shapes take many times the memory of their file";
    }
}

TEST_F(Fbx7ShapesTest, AFewBytesCantAskForGigabytes) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Large");
    mesh->InitControlPoints(200'000);
    FbxBlendShapeChannel* channel = NewChannel(*mesh, "Channel");
    // The targets hold no points of their own, so each adds very little to the file. Loaded
    // without sharing, each needs 200,000 points of 32 bytes, 6.4 MB, and all of them 1.28 GB.
    for (int i = 0; i < 200; ++i)
        channel->AddTargetShape(FbxShape::Create(mScene, "Target"));
    Saved(mScene, kBinaryFbx, "");
    // They share what they have in common, which a host's own allocator can't do.
    EXPECT_TRUE(Import(NewScene(), mFolder / "saved.fbx"));
    FbxSetFreeHandler(std::free);
    // The handler holds for the whole process, and a failing ASSERT leaves the test at once, so a
    // guard puts it back on each way out.
    const FbxScopeGuard reset([] { FbxSetFreeHandler(nullptr); });
    FbxScene* scene = NewScene();
    const Result result = Import(scene, mFolder / "saved.fbx");
    EXPECT_FALSE(result);
    EXPECT_EQ(result.mCode, FbxStatus::eInsufficientMemory);
    ASSERT_EQ(scene->GetSrcObjectCount<FbxShape>(), 200);
    // The objects are there, but even the first has no points yet: the load has to refuse before
    // it starts to fill shapes, not when memory runs out halfway.
    EXPECT_LT(scene->GetSrcObject<FbxShape>(0)->GetControlPointsCount(), 2) << "refused too late";
}

// What is stored for many to share is real memory, once for each base.
TEST_F(Fbx7ShapesTest, TheFirstTargetThatSharesCountsWhole) {
    FbxMesh* mesh = FbxMesh::Create(mScene, "Large");
    mesh->InitControlPoints(10'000);
    Fbx7ShapeBase base(*mesh);
    // Each call rebuilds one more target on the same base and returns what it counts for it.
    std::uint64_t sizes[4];
    for (std::uint64_t& size : sizes)
        size = base.Rebuild(*FbxShape::Create(mScene, "Target"));
    // The third target is the one that begins to share: it counts at least as much as the first,
    // since the common block is made for it. The fourth only uses that block and counts less than
    // a tenth.
    EXPECT_GE(sizes[2], sizes[0]);
    EXPECT_LT(sizes[3], sizes[0] / 10);
}

// ---- Files of other programs

constexpr char kDefinitions[] =
    "Definitions:  {\n\tObjectType: \"Geometry\" {\n\t}\n\tObjectType: \"Deformer\" {\n\t}\n}\n";

// Here the shapes stand inside the mesh with no deformer, channel or link in the file, so the
// loader has to make these itself.
TEST_F(Fbx7ShapesTest, ReadsShapesInsideTheirBase) {
    const Result result = ImportText(mScene, 7100,
                                     std::string(kDefinitions) +
                                         "Objects:  {\n"
                                         "\tGeometry: 11, \"Geometry::Head\", \"Mesh\" {\n"
                                         "\t\tVertices: *9 {\n\t\t\ta: 0,0,0,1,0,0,0,1,0\n\t\t}\n"
                                         "\t\tPolygonVertexIndex: *3 {\n\t\t\ta: 0,1,-3\n\t\t}\n"
                                         "\t\tShape: \"Head.smile\" {\n\t\t\tIndexes: 1,7\n"
                                         "\t\t\tVertices: 0,0,3,9,9,9\n\t\t}\n"
                                         "\t\tShape: \"Head.frown\" {\n\t\t}\n"
                                         "\t}\n}\n");
    ASSERT_TRUE(result) << result;
    const FbxBlendShape* blendShape = mScene->GetSrcObject<FbxBlendShape>();
    ASSERT_TRUE(blendShape);
    EXPECT_STREQ(blendShape->GetName(), "Head");
    ASSERT_EQ(blendShape->GetBlendShapeChannelCount(), 2);
    // The channel takes the part after the dot, while the shape keeps the whole name. A shape
    // without any data still gets its channel.
    EXPECT_STREQ(blendShape->GetBlendShapeChannel(1)->GetName(), "frown");
    const FbxShape* smile = blendShape->GetBlendShapeChannel(0)->GetTargetShape(0);
    EXPECT_STREQ(smile->GetName(), "Head.smile");
    // The list names points 1 and 7, but the mesh has three points. The entry for 7 is dropped
    // together with its difference (9, 9, 9).
    ASSERT_EQ(smile->GetControlPointsCount(), 3) << "an index beyond the base made the shape grow";
    // The file holds differences: point 1 at (1, 0, 0) plus (0, 0, 3).
    EXPECT_EQ(smile->GetControlPointAt(1), FbxVector4(1, 0, 3));
    EXPECT_EQ(smile->GetControlPointIndicesCount(), 1);
}

// The objects and the links of a mesh of three points with that shape.
std::string OneShape(const std::string& shape) {
    // The links run upwards: shape 12 to channel 14, channel 14 to blend shape 13, and that to
    // mesh 11. The shape's text goes in as it is, so it must bring its own tabs and line ends.
    return std::string(kDefinitions) +
           "Objects:  {\n"
           "\tGeometry: 11, \"Geometry::Base\", \"Mesh\" {\n\t\tVertices: *9 {\n\t\t\ta: "
           "0,0,0,1,0,0,0,1,0\n\t\t}\n"
           "\t\tPolygonVertexIndex: *3 {\n\t\t\ta: 0,1,-3\n\t\t}\n\t}\n"
           "\tGeometry: 12, \"Geometry::Target\", \"Shape\" {\n" +
           shape +
           "\t}\n\tDeformer: 13, \"Deformer::\", \"BlendShape\" {\n\t\tVersion: 100\n\t}\n"
           "\tDeformer: 14, \"SubDeformer::\", \"BlendShapeChannel\" {\n\t\tVersion: 100\n\t}\n}\n"
           "Connections:  {\n\tC: \"OO\",13,11\n\tC: \"OO\",14,13\n\tC: \"OO\",12,14\n}\n";
}

// A shape with bad lists is repaired or left out, and the mesh loads in any case.
TEST_F(Fbx7ShapesTest, DamagedShapesCostNothingElse) {
    const struct {
        const char* mShape;
        // -1 for a shape that is left out.
        int mPointCount;
        // Where point 0 ends up. It starts at the origin, so this is also its difference. In the
        // row with indices -5, 0 and 2000000000 only the middle entry is in range, which gives (2,
        // 2, 2). In the last row, four numbers hold one whole vector, (1, 1, 1), for the first of
        // two indices.
        FbxVector4 mFirst;
    } kCases[] = {
        {"\t\tIndexes: *1 {\n\t\t\ta: 0\n\t\t}\n\t\tVertices: *3 {\n\t\t\ta: 0,0,0\n\t\t}\n", 3, {0, 0, 0}},
        {"\t\tIndexes: *3 {\n\t\t\ta: -5,0,2000000000\n\t\t}\n\t\tVertices: *9 {\n\t\t\ta: "
         "1,1,1,2,2,2,3,3,3\n\t\t}\n",
         3,
         {2, 2, 2}},
        {"\t\tIndexes: *1 {\n\t\t\ta: 0\n\t\t}\n\t\tVertices: *9 {\n\t\t\ta: 1,1,1,2,2,2,3,3,3\n\t\t}\n",
         -1,
         {}},
        {"\t\tIndexes: *2 {\n\t\t\ta: 0,1\n\t\t}\n\t\tVertices: *4 {\n\t\t\ta: 1,1,1,2\n\t\t}\n"
         "\t\tNormals: *3 {\n\t\t\ta: 1,0,0\n\t\t}\n",
         3,
         {1, 1, 1}},
    };
    for (const auto& row : kCases) {
        FbxScene* scene = NewScene();
        // The result isn't looked at, since the test asks only what the scene holds afterwards.
        ImportText(scene, 7400, OneShape(row.mShape));
        ASSERT_EQ(scene->GetSrcObjectCount<FbxMesh>(), 1) << row.mShape;
        const FbxShape* shape = scene->GetSrcObject<FbxShape>();
        // Only the row with one index and three whole vectors expects no shape, as nothing tells
        // which vector belongs to the index.
        ASSERT_EQ(shape != nullptr, row.mPointCount >= 0) << row.mShape;
        if (!shape) continue;
        EXPECT_EQ(shape->GetControlPointsCount(), row.mPointCount) << row.mShape;
        EXPECT_EQ(shape->GetControlPointAt(0), row.mFirst) << row.mShape;
    }
}

}  // namespace
}  // namespace fbxsdk
