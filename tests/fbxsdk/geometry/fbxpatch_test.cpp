/*
 * Writes a patch to a stream in memory and reads it back into a second one, then reads a shortened
 * stream to see that a failed read leaves no grid behind. Grids too large to count and the type of
 * procedural geometry are checked apart from that.
 */
#include "fbxsdk/geometry/fbxpatch.h"

#include "fbxsdk/geometry/fbxproceduralgeometry.h"
#include "tests/support/managertest.h"
#include "tests/support/memorystream.h"

namespace fbxsdk {
namespace {

class PatchTest : public ManagerTest {};

TEST_F(PatchTest, ContentGoesThroughAStream) {
    auto* patch = FbxPatch::Create(mManager, "patch");
    EXPECT_EQ(patch->GetUType(), FbxPatch::eLinear);
    patch->InitControlPoints(3, FbxPatch::eBezier, 4, FbxPatch::eBSpline);
    EXPECT_EQ(patch->GetControlPointsCount(), 12);
    // Index 11 is the last of the 3 * 4 points, so its weight arrives only if all of them do.
    patch->SetControlPointAt(FbxVector4(1, 2, 3, 4), 11);
    // The settings differ between U and V, and between the two caps, so that a swap would show.
    patch->SetStep(5, 6);
    patch->SetClosed(false, true);
    patch->SetUCapped(true, false);
    MemoryStream stream;
    stream.Open(nullptr);
    ASSERT_TRUE(patch->ContentWriteTo(stream));
    // Each of the 12 points takes four doubles, 32 bytes.
    EXPECT_EQ(stream.mBytes.size(), 34u + 4 + 12 * 32 + 4);

    auto* read = FbxPatch::Create(mManager, "read");
    // Writing left the position at the end; reading has to start at the front.
    stream.SetPosition(0);
    ASSERT_TRUE(read->ContentReadFrom(stream));
    EXPECT_EQ(read->GetVType(), FbxPatch::eBSpline);
    EXPECT_EQ(read->GetVStep(), 6);
    EXPECT_TRUE(read->GetVClosed());
    EXPECT_TRUE(read->GetUCappedBottom());
    EXPECT_FALSE(read->GetUCappedTop());
    EXPECT_EQ(read->GetControlPointAt(11)[3], 4.0);

    // Nobody may walk a grid whose points didn't come.
    stream.mBytes.resize(36);
    stream.SetPosition(0);
    auto* cut = FbxPatch::Create(mManager, "cut");
    EXPECT_FALSE(cut->ContentReadFrom(stream));
    EXPECT_EQ(cut->GetUCount(), 0);
}

TEST_F(PatchTest, AGridThatCantBeHasNoPoints) {
    auto* patch = FbxPatch::Create(mManager, "patch");
    // The product is 2^32, which wraps to 0 in 32 bits.
    patch->InitControlPoints(65536, FbxPatch::eBezier, 65536, FbxPatch::eBezier);
    EXPECT_EQ(patch->GetControlPointsCount(), 0);
    EXPECT_EQ(patch->GetVCount(), 0);
}

TEST_F(PatchTest, ProceduralGeometryIsAGeometry) {
    auto* geometry = FbxProceduralGeometry::Create(mManager, "p");
    EXPECT_EQ(geometry->GetAttributeType(), FbxNodeAttribute::eUnknown);
    EXPECT_TRUE(geometry->Is<FbxGeometry>());
}

}  // namespace
}  // namespace fbxsdk
