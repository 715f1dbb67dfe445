/*
 * Checks which mesh a subdivision surface hands out while its levels are set up and filled, a
 * setup that has to begin with InitSubdivLevel, since setting the finest mesh before it throws.
 */
#include "fbxsdk/geometry/fbxsubdiv.h"

#include <stdexcept>

#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

class SubDivTest : public ManagerTest {};

TEST_F(SubDivTest, PointsAtAMeshForEachLevel) {
    auto* surface = FbxSubDiv::Create(mManager, "surface");
    auto* base = FbxMesh::Create(mManager, "base");
    auto* middle = FbxMesh::Create(mManager, "middle");
    auto* finest = FbxMesh::Create(mManager, "finest");
    EXPECT_THROW(surface->SetFinestMesh(finest), std::runtime_error);
    EXPECT_THROW(surface->InitSubdivLevel(0), std::runtime_error);
    EXPECT_EQ(surface->GetCurrentMesh(), nullptr);

    EXPECT_EQ(surface->InitSubdivLevel(3), nullptr);
    EXPECT_TRUE(surface->SetBaseMesh(base));
    EXPECT_EQ(surface->GetCurrentMesh(), base);
    EXPECT_TRUE(surface->SetFinestMesh(finest));
    surface->SetSubdivLevelMesh(1, middle);
    // Three levels run from 0 to 2, so there is no level 3, and the call leaves no trace in the
    // values read below.
    surface->SetSubdivLevelMesh(3, base);
    EXPECT_EQ(surface->GetCurrentLevel(), 1);
    EXPECT_EQ(surface->GetMesh(0), nullptr);
    EXPECT_EQ(surface->GetMesh(1), middle);
    EXPECT_EQ(surface->GetMesh(2), finest);
    EXPECT_EQ(surface->GetCurrentMesh(), finest);
    // Destroying a mesh empties the level that held it.
    middle->Destroy();
    EXPECT_EQ(surface->GetMesh(1), nullptr);
}

}  // namespace
}  // namespace fbxsdk
