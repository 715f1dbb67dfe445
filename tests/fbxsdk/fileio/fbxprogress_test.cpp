/*
 * Checks that FbxProgress sums its updates between zero and its total, reports only large enough
 * steps, and stops when the callback answers false.
 */
#include "fbxsdk/fileio/fbxprogress.h"

#include <gtest/gtest.h>

#include <vector>

namespace fbxsdk {
namespace {

struct Reports {
    std::vector<float> percentages;
    bool answer = true;
};

// The untyped pointer registered with the callback leads back to the test's own Reports.
bool Report(void* arguments, float percentage, const char*) {
    auto& reports = *static_cast<Reports*>(arguments);
    reports.percentages.push_back(percentage);
    return reports.answer;
}

TEST(FbxProgress, StaysWithinItsTotal) {
    FbxProgress progress;
    FbxString status;
    progress.Update(50.0f, "half");
    EXPECT_EQ(progress.GetProgress(&status), 50.0f);
    EXPECT_STREQ(status, "half");
    // 50 + 80 is cut to 100, and 100 - 500 is raised to 0.
    progress.Update(80.0f);
    EXPECT_EQ(progress.GetPercent(), 100.0f);
    progress.Update(-500.0f);
    EXPECT_EQ(progress.GetPercent(), 0.0f);
    // Nothing to do counts as done.
    progress.SetTotal(-3.0f);
    EXPECT_EQ(progress.GetPercent(), 100.0f);
}

TEST(FbxProgress, ReportsOnlyAdvancesAboveTheThreshold) {
    FbxProgress progress;
    Reports reports;
    progress.SetProgressCallback(Report, &reports);
    // Sums of 0.5 and 1.0 go unreported; 1.5 is far enough from the start.
    for (int i = 0; i < 3; ++i)
        progress.Update(0.5f);
    EXPECT_EQ(reports.percentages, std::vector<float>{1.5f});
    progress.Complete();
    EXPECT_EQ(reports.percentages, (std::vector<float>{1.5f, 100.0f}));
}

TEST(FbxProgress, StopsWhenTheCallbackSaysSo) {
    FbxProgress progress;
    Reports reports;
    reports.answer = false;
    progress.SetProgressCallback(Report, &reports);
    progress.Update(10.0f);
    // The answer to the first update has canceled the progress, so this one is ignored.
    progress.Update(10.0f);
    EXPECT_TRUE(progress.IsCanceled());
    EXPECT_EQ(progress.GetPercent(), 10.0f);
    // Reset lifts the cancellation and starts again from zero.
    progress.Reset();
    progress.Update(20.0f);
    EXPECT_EQ(progress.GetPercent(), 20.0f);
}

}  // namespace
}  // namespace fbxsdk
