/*
 * Checks that a line with four control points takes only indices of points that are there, and end
 * points only in rising order, and that a copy carries both lists.
 */
#include "fbxsdk/geometry/fbxline.h"

#include "tests/support/managertest.h"

namespace fbxsdk {
namespace {

class LineTest : public ManagerTest {
protected:
    void SetUp() override {
        ManagerTest::SetUp();
        mLine = FbxLine::Create(mManager, "line");
        mLine->InitControlPoints(4);
    }

    FbxLine* mLine = nullptr;
};

TEST_F(LineTest, TakesOnlyPointsThatAreThere) {
    EXPECT_FALSE(mLine->AddPointIndex(4, false));
    EXPECT_FALSE(mLine->AddPointIndex(-1, false));
    EXPECT_EQ(mLine->GetIndexArraySize(), 0);
    EXPECT_TRUE(mLine->AddPointIndex(3, true));
    EXPECT_EQ(mLine->GetEndPointAt(0), 0);
    mLine->SetIndexArraySize(-1);
    EXPECT_EQ(mLine->GetIndexArraySize(), 1);
    EXPECT_EQ(mLine->GetPointIndexAt(1), -1);
    EXPECT_FALSE(mLine->Renderable.Get());
}

TEST_F(LineTest, EndPointsRise) {
    mLine->SetIndexArraySize(9);
    EXPECT_TRUE(mLine->AddEndPoint(7));
    EXPECT_FALSE(mLine->AddEndPoint(7));
    EXPECT_FALSE(mLine->AddEndPoint(9));
    // Position 5 lies before the last end point 7, so the call fails and adds no end point, yet
    // the index 2 is stored: the result tells only about the end.
    EXPECT_FALSE(mLine->SetPointIndexAt(2, 5, true));
    EXPECT_EQ(mLine->GetPointIndexAt(5), 2);
    EXPECT_EQ(mLine->GetEndPointCount(), 1);

    auto* copy = FbxLine::Create(mManager, "copy");
    copy->Copy(*mLine);
    EXPECT_EQ(copy->GetPointIndexAt(5), 2);
    EXPECT_EQ(copy->GetEndPointAt(0), 7);
}

}  // namespace
}  // namespace fbxsdk
