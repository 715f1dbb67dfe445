// Replays the corpora of the fuzz targets, which hold an input for every fault that they found.
#include <gtest/gtest.h>

#include <filesystem>

#include "fuzz/targets.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {
namespace {

TEST(FuzzCorpus, GivesNoFault) {
    const struct {
        const char* mCorpus;
        std::string (*mTarget)(std::string_view);
    } cases[] = {{"binary", ReadBinaryContainer}, {"ascii", ReadAsciiContainer},
                 {"scenes", ImportScene},         {"scenes", RoundTripScene},
                 {"caches", ReadDescribedCache},  {"pointcaches", ReadPointCache},
                 {"archives", ReadArchive}};
    for (const auto& test : cases) {
        int count = 0;
        const std::string folder = std::string(TARNWELD_SOURCE_DIR "/fuzz/corpus/") + test.mCorpus;
        for (const auto& input : std::filesystem::directory_iterator(folder)) {
            // Imports of these files leave folders beside them.
            if (input.is_directory()) continue;
            SCOPED_TRACE(input.path());
            EXPECT_EQ(test.mTarget(TempFolder::Read(input.path())), "");
            ++count;
        }
        EXPECT_GT(count, 0) << folder;
    }
}

}  // namespace
}  // namespace fbxsdk
