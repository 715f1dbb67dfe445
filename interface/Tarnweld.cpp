#include "interface/Tarnweld.h"

#include <cstring>
#include <string_view>

namespace {

constexpr std::string_view kVersion = "1.04";

}  // namespace

bool GetVersion(char* pStr, int capacity) {
    if (!pStr || capacity <= static_cast<int>(kVersion.size())) return false;
    std::memcpy(pStr, kVersion.data(), kVersion.size() + 1);
    pStr[capacity - 1] = '\0';
    return true;
}
