// FBX files put together by hand.
#pragma once

#include <string>

namespace fbxsdk {

// An ASCII file of that version with these top-level records.
inline std::string MakeFbx7Text(int version, const std::string& records) {
    return "; FBX " + std::to_string(version / 1000) + "." + std::to_string(version % 1000 / 100) +
           ".0 project file\nFBXHeaderExtension:  {\n\tFBXHeaderVersion: 1004\n\tFBXVersion: " +
           std::to_string(version) + "\n}\n" + records;
}

}  // namespace fbxsdk
