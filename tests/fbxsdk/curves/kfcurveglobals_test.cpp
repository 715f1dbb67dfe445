/*
 * Checks the memory count behind the curves and the packing of tangent weights. The count takes in
 * blocks handed out as well as idle ones in reserve, so the fixture's tests start from 1024 bytes,
 * one idle block, and read each change against that. The last test has no fixture and therefore
 * starts and ends the globals itself.
 */
#include "fbxsdk/curves/kfcurveglobals.h"

#include <algorithm>
#include <bit>
#include <limits>

#include "fbxsdk/base/fbxalloc.h"
#include "tests/fbxsdk/curves/curvefixture.h"

namespace fbxsdk {
namespace {

class CurveGlobalsTest : public CurveTest {};

TEST_F(CurveGlobalsTest, ReserveFollowsTheThreshold) {
    EXPECT_EQ(KFCURVE_GetFCurveMemoryBlockSize(), 1024);
    EXPECT_EQ(GetRecordingMemory(), 1024u);
    KFCURVE_SetFCurveRecordMemoryBlockCount(4);
    EXPECT_EQ(GetRecordingMemory(), 4096u);
    KFCURVE_SetFCurveRecordMemoryBlockCount(1);
    EXPECT_EQ(GetRecordingMemory(), 1024u);
    KFCURVE_ClearMemoryBlockQueue();
    EXPECT_EQ(GetRecordingMemory(), 0u);
}

TEST_F(CurveGlobalsTest, RecycledBlocksComeBackZeroed) {
    for (int round = 0; round < 3; ++round) {
        auto* one = static_cast<unsigned char*>(WatchMalloc(1024));
        auto* two = static_cast<unsigned char*>(WatchMalloc(1024));
        EXPECT_EQ(GetRecordingMemory(), 2048u);
        for (unsigned char* block : {one, two}) {
            EXPECT_TRUE(std::all_of(block, block + 1024, [](unsigned char byte) { return byte == 0; }));
            // Dirties the block, so that a later round would find leftovers if a recycled block
            // were not zeroed.
            std::fill_n(block, 1024, static_cast<unsigned char>(0xAB));
        }
        WatchFree(one, 1024);
        WatchFree(two, 1024);
        // One freed block stays in reserve and the other is released, which takes 2048 down to
        // 1024.
        EXPECT_EQ(GetRecordingMemory(), 1024u);
    }
}

TEST_F(CurveGlobalsTest, OtherSizesAreCounted) {
    void* block = WatchMalloc(100);
    EXPECT_EQ(GetRecordingMemory(), 1124u);
    WatchFree(nullptr, 100);
    EXPECT_EQ(GetRecordingMemory(), 1124u);
    WatchFree(block, 100);
    EXPECT_EQ(GetRecordingMemory(), 1024u);
}

TEST_F(CurveGlobalsTest, SmallWeightsAreMadeUpForInTheSlope) {
    const float nan = std::numeric_limits<float>::quiet_NaN();
    // Weights are stored in units of 1/9999 and capped at 9899. A weight of 0.005 is 49.995 units,
    // cut to 49, and the slope rises to about 2.0406 so that slope times weight stays the same.
    const struct {
        EKFCurveDataIndex mIndex;
        float mWeight;
        std::int16_t mUnits;
        float mSlope;
    } cases[] = {
        {eKFCurveRightWeight, 1.5f, 9899, 2.0f},
        {eKFCurveNextLeftWeight, 1.0f / 3.0f, 3333, 2.0f},
        {eKFCurveRightWeight, 0.005f, 49, 2.0f * 0.005f * 9999.0f / 49.0f},
        {eKFCurveRightWeight, nan, 1, 2.0f},
        {eKFCurveRightSlope, 0.5f, 0, 2.0f},
    };
    for (const auto& c : cases) {
        float data[4] = {2.0f, 2.0f, 0.0f, 0.0f};
        TangentWeightAndAdjustTangent(c.mIndex, c.mWeight, data);
        // Both weights share data[2], the right one in the low 16 bits and the next left one in
        // the high 16. The same index picks the slope that goes with the weight.
        const int side = c.mIndex == eKFCurveNextLeftWeight;
        const std::uint32_t word = std::bit_cast<std::uint32_t>(data[2]);
        EXPECT_EQ(static_cast<std::int16_t>(word >> 16 * side), c.mUnits) << c.mWeight;
        EXPECT_NEAR(data[side], c.mSlope, 1e-6f) << c.mWeight;
        EXPECT_EQ(data[1 - side], 2.0f);
    }
}

// An application may end its last manager before the curves it still holds.
TEST(CurveLifetimeTest, OutlivesThePools) {
    KFCurve::AllocateGlobals();
    KFCurve* curve = KFCurveCreate();
    curve->KeyAppendFast(FbxTime(1), 1.0f);
    // The curve still holds a key at this point, so destroying it has to work without the pools.
    KFCurve::FreeGlobals();
    EXPECT_EQ(GetRecordingMemory(), 0u);
    curve->Destroy();
}

}  // namespace
}  // namespace fbxsdk
