// Caches in a folder of a test's own.
#pragma once

#include <gtest/gtest.h>

#include <cstdlib>
#include <functional>
#include <string>
#include <vector>

#include "components/aw/awCache/awCacheFileInterface.h"
#include "tests/support/tempfolder.h"

namespace fbxsdk {

class CacheTest : public testing::Test {
protected:
    using Interface = awCacheFileInterface;

    std::string Location() const { return mFolder.Path() + "/"; }

    // Writes a cache with one channel "w" of single numbers, its first value at each time ten times the
    // time's place.
    void WriteCache(const char* name, const std::vector<int>& times, Interface::cacheFileFormat distribution,
                    const char* format = "mcc", awCacheData::awCacheDataType type = awCacheData::kFloatArray,
                    unsigned length = 2) {
        Interface cache;
        unsigned channel;
        ASSERT_TRUE(cache.initFileWrite(Location().c_str(), name, distribution, format, 250));
        ASSERT_TRUE(cache.addChannel("w", "Points", type, channel));
        for (std::size_t i = 0; i < times.size(); ++i) {
            std::vector<float> values(2, static_cast<float>(10 * i));
            values[1] += 1;
            cache.beginWriteAtTime(times[i]);
            EXPECT_TRUE(cache.addArrayData(channel, times[i], values.data(), length));
            cache.endWriteAtTime();
        }
        EXPECT_TRUE(cache.endFileWrite());
    }

    // The first of the two values at a time; -1 when there is none.
    static float ValueAt(Interface& cache, int time) {
        float values[2];
        void* data = values;
        unsigned length = 2;
        return cache.getArrayDataAtTime(0, time, data, length) ? values[0] : -1;
    }

    static std::string Take(char* text) {
        const std::string taken = text;
        std::free(text);
        return taken;
    }

    const TempFolder mFolder;
};

}  // namespace fbxsdk
