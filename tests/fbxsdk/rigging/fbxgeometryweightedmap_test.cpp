/*
 * Checks the table of weighted relations between source and destination elements, and the scene
 * object that holds such a table between two geometries. A relation is stored on both of its
 * sides, so adding and normalizing have to keep the two halves equal. The first tests use the
 * table alone, and the last one checks how the map copies its values and when it ends.
 */
#include "fbxsdk/rigging/fbxgeometryweightedmap.h"

#include "fbxsdk/geometry/fbxmesh.h"
#include "tests/support/scenetest.h"

namespace fbxsdk {
namespace {

constexpr auto kSource = FbxWeightedMapping::eSource;
constexpr auto kDestination = FbxWeightedMapping::eDestination;

// Makes 3 source and 2 destination elements. Destination 1 gets 0.5 from source 0 and 1.5 from
// source 2, a sum of 2, while source 1 and destination 0 stay empty.
FbxWeightedMapping MakeMapping() {
    FbxWeightedMapping mapping(3, 2);
    mapping.Add(0, 1, 0.5);
    mapping.Add(2, 1, 1.5);
    return mapping;
}

TEST(FbxWeightedMappingTest, KeepsEachRelationOnBothSides) {
    const FbxWeightedMapping mapping = MakeMapping();
    EXPECT_EQ(mapping.GetRelationCount(kSource, 0), 1);
    EXPECT_EQ(mapping.GetRelationCount(kSource, 1), 0);
    ASSERT_EQ(mapping.GetRelationCount(kDestination, 1), 2);
    EXPECT_EQ(mapping.GetRelation(kDestination, 1, 1).mIndex, 2);
    EXPECT_EQ(mapping.GetRelationSum(kDestination, 1, false), 2.0);
    EXPECT_EQ(mapping.GetRelationIndex(kDestination, 1, 2), 1);
    // A relation that isn't there gives -1, whereas an element or position out of range throws.
    EXPECT_EQ(mapping.GetRelationIndex(kDestination, 1, 5), -1);
    EXPECT_THROW(mapping.GetRelationCount(kDestination, 2), std::runtime_error);
    EXPECT_THROW(mapping.GetRelation(kSource, 1, 0), std::runtime_error);
}

TEST(FbxWeightedMappingTest, ABadRelationLeavesNoHalfBehind) {
    FbxWeightedMapping mapping = MakeMapping();
    // Source 0 exists but destination 2 doesn't, so the source must not keep its half when this
    // throws.
    EXPECT_THROW(mapping.Add(0, 2, 1.0), std::runtime_error);
    EXPECT_EQ(mapping.GetRelationCount(kSource, 0), 1);
}

TEST(FbxWeightedMappingTest, NormalizesBothSides) {
    FbxWeightedMapping mapping = MakeMapping();
    mapping.Normalize(kDestination, false);
    // The weights 0.5 and 1.5 are divided by their sum of 2, and the source side has to show the
    // same results.
    EXPECT_EQ(mapping.GetRelation(kDestination, 1, 0).mWeight, 0.25);
    EXPECT_EQ(mapping.GetRelation(kSource, 2, 0).mWeight, 0.75);

    // The same pair appears twice, so its indices alone can't tell the halves apart. The weights 1
    // and 3 have to become 0.25 and 0.75 in the same order on both sides.
    FbxWeightedMapping repeated(1, 1);
    repeated.Add(0, 0, 1.0);
    repeated.Add(0, 0, 3.0);
    repeated.Normalize(kSource, false);
    for (const auto set : {kSource, kDestination}) {
        EXPECT_EQ(repeated.GetRelation(set, 0, 0).mWeight, 0.25);
        EXPECT_EQ(repeated.GetRelation(set, 0, 1).mWeight, 0.75);
    }

    FbxWeightedMapping opposite(2, 1);
    opposite.Add(0, 0, 1.0);
    opposite.Add(1, 0, -1.0);
    FbxWeightedMapping absolute = opposite;
    opposite.Normalize(kDestination, false);
    // The sum 1 - 1 is 0, and the weights become 0 instead of being divided by it.
    EXPECT_EQ(opposite.GetRelation(kSource, 1, 0).mWeight, 0.0);
    absolute.Normalize(kDestination, true);
    // With absolute values the sum is 2, and -1 becomes 0.5, so the sign is lost.
    EXPECT_EQ(absolute.GetRelation(kSource, 1, 0).mWeight, 0.5);
}

TEST(FbxWeightedMappingTest, AssignmentReplacesWhatTheOtherHasElementsFor) {
    FbxWeightedMapping larger(4, 2);
    larger.Add(0, 0, 1.0);
    larger.Add(3, 0, 1.0);
    larger = MakeMapping();
    // The target keeps its size of 4. Sources 0 to 2 are replaced, and source 3, which the other
    // table lacks, keeps its relation.
    EXPECT_EQ(larger.GetElementCount(kSource), 4);
    EXPECT_EQ(larger.GetRelation(kSource, 0, 0).mIndex, 1);
    EXPECT_EQ(larger.GetRelationCount(kSource, 3), 1);
    FbxWeightedMapping smaller(1, 1);
    EXPECT_THROW(smaller = larger, std::runtime_error);
}

class FbxGeometryWeightedMapTest : public SceneTest {};

TEST_F(FbxGeometryWeightedMapTest, HasValuesOfItsOwnBetweenTwoGeometries) {
    FbxMesh* from = FbxMesh::Create(mScene, "From");
    FbxMesh* to = FbxMesh::Create(mScene, "To");
    FbxGeometryWeightedMap* map = FbxGeometryWeightedMap::Create(mScene, "Map");
    // The map is connected between the two: the source geometry goes into the map, and the map
    // into the destination.
    map->ConnectSrcObject(from);
    to->ConnectSrcObject(map);
    EXPECT_EQ(map->GetSourceGeometry(), from);
    EXPECT_EQ(map->GetDestinationGeometry(), to);

    FbxWeightedMapping values = MakeMapping();
    map->SetValues(&values);
    // The map has taken a copy, so clearing the local table must not reach it. The weight of 1.5
    // read at the end shows this.
    values.Clear();
    FbxGeometryWeightedMap* copy = FbxGeometryWeightedMap::Create(mScene, "Copy");
    copy->Copy(*map);
    map->SetValues(nullptr);
    EXPECT_EQ(map->GetValues(), nullptr);
    ASSERT_TRUE(copy->GetValues());
    EXPECT_EQ(copy->GetValues()->GetRelation(kSource, 2, 0).mWeight, 1.5);

    to->Destroy();
    // There were two maps. The one connected to the destroyed mesh has ended, and the unconnected
    // copy remains.
    EXPECT_EQ(mScene->GetSrcObjectCount<FbxGeometryWeightedMap>(), 1) << "the map has to end with its target";
}

}  // namespace
}  // namespace fbxsdk
