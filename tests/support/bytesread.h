// How many bytes this process has read so far: a measure of work that no busy machine changes.
#pragma once

#include <cstdint>
#include <fstream>
#include <string>

namespace fbxsdk {

// 0 where the system doesn't count them.
inline std::uint64_t CountReadBytes() {
    std::ifstream counters("/proc/self/io");
    std::string name;
    std::uint64_t count = 0;
    counters >> name >> count;
    return count;
}

}  // namespace fbxsdk
