/*
 * Exercises FbxGeometryBase through its public interface, with a fresh geometry for each test. The
 * tests start with the point array and go on to the layer elements built beside it: normals,
 * tangents, smoothing and UV sets, which take their size or their layer from what the geometry
 * already holds. The later ones cover results that concern the geometry as a whole, namely the
 * bounding box, the stream content and the copy. Within a test the order of calls matters, since
 * later expectations count what earlier calls left behind.
 */
#include "fbxsdk/geometry/fbxgeometrybase.h"

#include <stdexcept>

#include "fbxsdk/nodes/fbxnode.h"
#include "fbxsdk/shading/fbxsurfacephong.h"
#include "tests/support/managertest.h"
#include "tests/support/memorystream.h"

namespace fbxsdk {
namespace {

using Element = FbxLayerElement;

class GeometryBaseTest : public ManagerTest {
protected:
    // The base runs first so that the manager is ready when the geometry is created in it.
    void SetUp() override {
        ManagerTest::SetUp();
        mGeometry = FbxGeometryBase::Create(mManager, "geometry");
    }

    FbxGeometryBase* mGeometry = nullptr;
};

TEST_F(GeometryBaseTest, HasItsPropertiesInTheOrderOfFiles) {
    std::string names;
    // The walk ends when GetNextDescendent returns a property that isn't valid. Joining the names
    // into one string lets a single comparison catch a missing, extra or misplaced property.
    for (FbxProperty p = mGeometry->RootProperty.GetFirstDescendent(); p.IsValid();
         p = mGeometry->RootProperty.GetNextDescendent(p)) {
        names += std::string(p.GetNameAsCStr()) + ";";
    }
    EXPECT_EQ(names, "Color;BBoxMin;BBoxMax;Primary Visibility;Casts Shadows;Receive Shadows;");
    EXPECT_TRUE(mGeometry->CastsShadows.Get());
}

TEST_F(GeometryBaseTest, PointsGrowWithTheIndex) {
    mGeometry->InitControlPoints(4);
    // Writing to index 9 while there are four points enlarges the array to 9 + 1 = 10. Point 8 was
    // skipped on the way, so its fourth component must read 0 and not leftover memory.
    mGeometry->SetControlPointAt(FbxVector4(1, 2, 3, 4), 9);
    EXPECT_EQ(mGeometry->GetControlPointsCount(), 10);
    EXPECT_EQ(mGeometry->GetControlPointAt(9)[3], 4.0);
    EXPECT_EQ(mGeometry->GetControlPointAt(8)[3], 0.0);
    // Reading one past the end is tolerated and yields 0, but a negative index throws.
    EXPECT_EQ(mGeometry->GetControlPointAt(10)[3], 0.0);
    EXPECT_THROW(mGeometry->GetControlPointAt(-1), std::runtime_error);
    // A negative count is ignored and the ten points stay, while a count of zero is valid and
    // leaves no array to point to.
    mGeometry->SetControlPointCount(-3);
    EXPECT_EQ(mGeometry->GetControlPointsCount(), 10);
    mGeometry->SetControlPointCount(0);
    EXPECT_EQ(mGeometry->GetControlPoints(), nullptr);
}

TEST_F(GeometryBaseTest, NormalsAreMappedByTheirCount) {
    mGeometry->InitControlPoints(8);
    // With eight points, asking for 0 means one normal per point, so 8 are made. Asking for 24
    // differs from the point count and is taken as one normal per polygon vertex. Asking for 8
    // matches the points and goes back to mapping by control point.
    struct {
        int mAsked;
        Element::EMappingMode mMapping;
        int mCount;
    } cases[] = {{0, Element::eByControlPoint, 8},
                 {24, Element::eByPolygonVertex, 24},
                 {8, Element::eByControlPoint, 8}};
    for (const auto& c : cases) {
        mGeometry->InitNormals(c.mAsked);
        const auto* normals = mGeometry->GetElementNormal();
        ASSERT_NE(normals, nullptr);
        EXPECT_EQ(normals->GetMappingMode(), c.mMapping) << c.mAsked;
        EXPECT_EQ(normals->GetDirectArray().GetCount(), c.mCount) << c.mAsked;
    }
    // The three calls in the loop work on the same element, so repeated initialization doesn't
    // pile up normals.
    EXPECT_EQ(mGeometry->GetElementNormalCount(), 1);
}

TEST_F(GeometryBaseTest, PointsBringTheirNormals) {
    const FbxVector4 up(0, 1, 0);
    // A point given with a normal needs a layer with normals to receive it. Without one the whole
    // call has no effect, and not even the point is added.
    mGeometry->SetControlPointAt(FbxVector4(), up, 0);
    EXPECT_EQ(mGeometry->GetControlPointsCount(), 0);  // no layer

    auto* normals = mGeometry->CreateElementNormal();
    // Index 1 makes room for entries 0 and 1 among the normals, just as it does among the points.
    mGeometry->SetControlPointAt(FbxVector4(), up, 1);
    EXPECT_EQ(normals->GetDirectArray().GetCount(), 2);
    normals->Clear();
    // From here on the index array decides which direct entry a point uses. The last argument asks
    // for an equal normal to be reused: point 0 adds entry 0, point 1 finds it again, and point 2,
    // passing false, adds entry 1 although the value is the same. That gives two direct entries
    // and the indices 0, 0, 1.
    normals->SetReferenceMode(Element::eIndexToDirect);
    mGeometry->SetControlPointAt(FbxVector4(), up, 0, true);
    mGeometry->SetControlPointAt(FbxVector4(), up, 1, true);
    mGeometry->SetControlPointAt(FbxVector4(), up, 2, false);
    EXPECT_EQ(normals->GetDirectArray().GetCount(), 2);
    EXPECT_EQ(normals->GetIndexArray().GetAt(1), 0);
    EXPECT_EQ(normals->GetIndexArray().GetAt(2), 1);
    FbxLayerElementArrayTemplate<int>* indices = nullptr;
    EXPECT_TRUE(mGeometry->GetNormalsIndices(&indices));
    EXPECT_EQ(indices, &normals->GetIndexArray());
    // The pointer still holds the normals' indices from the call before, so this also shows that a
    // failed lookup resets it to null.
    EXPECT_FALSE(mGeometry->GetTangentsIndices(&indices, 0));
    EXPECT_EQ(indices, nullptr);
}

TEST_F(GeometryBaseTest, TakesOverAnothersTangents) {
    auto* source = FbxGeometryBase::Create(mManager, "source");
    source->CreateLayer();
    source->InitControlPoints(2);
    // A count of 0 follows the two points, which is why entry 1 exists and can be set below.
    source->InitTangents(0, 0, "set");
    source->GetElementTangent()->GetDirectArray().SetAt(1, FbxVector4(1, 0, 0, -1));
    // The receiving geometry has neither points nor layers, so the element, its name and its
    // values must all come from the source. The -1 in the fourth component has to survive too.
    mGeometry->InitTangents(source, 0);
    // The source has no binormals, hence none are created here.
    mGeometry->InitBinormals(source, 0);
    ASSERT_NE(mGeometry->GetElementTangent(), nullptr);
    EXPECT_STREQ(mGeometry->GetElementTangent()->GetName(), "set");
    EXPECT_EQ(mGeometry->GetElementTangent()->GetDirectArray().GetAt(1)[3], -1.0);
    EXPECT_EQ(mGeometry->GetElementBinormalCount(), 0);
}

TEST_F(GeometryBaseTest, CreatesOneElementInTheFirstLayerWithoutOne) {
    // A layer holds one UV element for this channel, so the second set needs a second layer.
    mGeometry->CreateElementUV("map");
    mGeometry->CreateElementUV("lightmap");
    EXPECT_EQ(mGeometry->GetLayerCount(), 2);
    auto* first = mGeometry->CreateElementSmoothing();
    EXPECT_EQ(mGeometry->GetLayer(0)->GetSmoothing(), first);
    EXPECT_EQ(mGeometry->GetElementSmoothingCount(), 1);
    // The second element fills the free place in layer 1, and the third finds none and adds layer
    // 2.
    mGeometry->CreateElementSmoothing();
    auto* last = mGeometry->CreateElementSmoothing();
    EXPECT_EQ(mGeometry->GetLayerCount(), 3);
    EXPECT_EQ(mGeometry->GetLayer(2)->GetSmoothing(), last);
    EXPECT_TRUE(mGeometry->RemoveElementSmoothing(first));
    EXPECT_FALSE(mGeometry->RemoveElementSmoothing(first));
    // Element indices count the elements present, not the layers. With layer 0 emptied, the
    // element of layer 1 has index 0 and that of layer 2 has index 1.
    EXPECT_EQ(mGeometry->GetElementSmoothing(1), last);
    EXPECT_EQ(mGeometry->GetElementSmoothing(2), nullptr);
    // Without a description of its data no user data element is made, and the failed call must not
    // leave a new layer behind.
    EXPECT_EQ(mGeometry->CreateElementUserData(), nullptr);
    EXPECT_EQ(mGeometry->GetLayerCount(), 3);
}

TEST_F(GeometryBaseTest, FindsUVSetsByNameAndChannel) {
    auto* map = mGeometry->CreateElementUV("map");
    // Set names are unique across channels, so "map" is refused for the bump channel as well.
    EXPECT_EQ(mGeometry->CreateElementUV("map", Element::eTextureBump), nullptr);
    auto* bump = mGeometry->CreateElementUV("bump", Element::eTextureBump);
    // eNormal is no texture channel and can't hold a UV set.
    EXPECT_EQ(mGeometry->CreateElementUV("none", Element::eNormal), nullptr);
    EXPECT_EQ(mGeometry->GetElementUVCount(), 2);
    EXPECT_EQ(mGeometry->GetElementUVCount(Element::eTextureBump), 1);
    // Without a channel the index runs over the sets of all channels, where "bump" is number 1.
    // Within its own channel it is number 0.
    EXPECT_EQ(mGeometry->GetElementUV(1), bump);
    EXPECT_EQ(mGeometry->GetElementUV(0, Element::eTextureBump), bump);
    EXPECT_EQ(mGeometry->GetElementUV("map"), map);
    EXPECT_EQ(mGeometry->GetElementUV("Map"), nullptr);
    FbxStringList names;
    mGeometry->GetUVSetNames(names);
    ASSERT_EQ(names.GetCount(), 2);
    EXPECT_STREQ(names.GetStringAt(1), "bump");
    EXPECT_TRUE(mGeometry->RemoveElementUV(map));
    EXPECT_EQ(mGeometry->GetLayer(0)->GetLayerElementOfType(Element::eUV), nullptr);
}

TEST_F(GeometryBaseTest, TheBoxFollowsThePointsWhenAsked) {
    mGeometry->InitControlPoints(2);
    mGeometry->SetControlPointAt(FbxVector4(1, -2, 3, 7), 0);
    // The box takes each axis by itself: x runs from -4 to 1, y from -2 to 5, and z is 3 at both
    // ends. The fourth component, 7 here, has no part in it.
    mGeometry->SetControlPointAt(FbxVector4(-4, 5, 3, 7), 1);
    mGeometry->ComputeBBox();
    EXPECT_EQ(mGeometry->BBoxMin.Get(), FbxDouble3(-4, -2, 3));
    EXPECT_EQ(mGeometry->BBoxMax.Get(), FbxDouble3(1, 5, 3));
    // Without points the box collapses to zero and doesn't keep the former corners.
    mGeometry->InitControlPoints(0);
    mGeometry->ComputeBBox();
    EXPECT_EQ(mGeometry->BBoxMax.Get(), FbxDouble3(0, 0, 0));
}

TEST_F(GeometryBaseTest, ContentGoesThroughAStream) {
    mGeometry->InitControlPoints(3);
    mGeometry->SetControlPointAt(FbxVector4(1, 2, 3, 4), 2);
    mGeometry->CreateElementVertexCrease()->GetDirectArray().Add(0.5);
    MemoryStream stream;
    stream.Open(nullptr);
    ASSERT_TRUE(mGeometry->ContentWriteTo(stream));
    auto* read = FbxGeometryBase::Create(mManager, "read");
    // Writing leaves the position at the end, so it must go back to 0 before the content can be
    // read.
    stream.SetPosition(0);
    ASSERT_TRUE(read->ContentReadFrom(stream));
    EXPECT_EQ(read->GetControlPointAt(2)[3], 4.0);
    EXPECT_EQ(read->GetElementVertexCrease()->GetDirectArray().GetAt(0), 0.5);

    // Three points of four doubles take 96 bytes, so 60 bytes can't hold the content and the read
    // must report failure.
    stream.mBytes.resize(60);
    stream.SetPosition(0);
    EXPECT_FALSE(read->ContentReadFrom(stream));
}

TEST_F(GeometryBaseTest, ContentWithPointersStaysInMemory) {
    MemoryStream stream;
    stream.Open(nullptr);
    auto* materials = mGeometry->CreateElementMaterial();
    materials->GetDirectArray().Add(FbxSurfacePhong::Create(mManager, "m"));
    // Material entries are pointers, which mean nothing outside this process. The refusal comes
    // before the first byte is written, so the stream stays empty.
    EXPECT_FALSE(mGeometry->ContentWriteTo(stream));
    EXPECT_TRUE(stream.mBytes.empty());

    // Those of a node come back by themselves.
    FbxNode* node = FbxNode::Create(mManager, "node");
    node->SetNodeAttribute(mGeometry);
    materials->GetDirectArray().Add(FbxSurfacePhong::Create(mManager, "n"));
    ASSERT_TRUE(mGeometry->ContentWriteTo(stream));
    stream.SetPosition(0);
    ASSERT_TRUE(mGeometry->ContentReadFrom(stream));
    // The element pointer from before the read is used again: its two materials must be neither
    // lost nor doubled.
    EXPECT_EQ(materials->GetDirectArray().GetCount(), 2);
}

TEST_F(GeometryBaseTest, CopiesPointsAndLayers) {
    mGeometry->InitControlPoints(3);
    mGeometry->CreateElementHole()->GetDirectArray().Add(true);
    mGeometry->ReceiveShadows.Set(false);
    auto* copy = FbxGeometryBase::Create(mManager, "copy");
    // The target starts empty, so the points, the layer element and the property value can only
    // have come from the copy.
    copy->Copy(*mGeometry);
    EXPECT_EQ(copy->GetControlPointsCount(), 3);
    EXPECT_TRUE(copy->GetElementHole()->GetDirectArray().GetAt(0));
    EXPECT_FALSE(copy->ReceiveShadows.Get());
}

}  // namespace
}  // namespace fbxsdk
