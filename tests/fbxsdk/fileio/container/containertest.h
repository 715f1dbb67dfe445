// What the container's tests share: projects written to and read from strings.
#pragma once

#include <gtest/gtest.h>

#include <cstring>
#include <functional>
#include <string>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/fileio/container/fbxio.h"

namespace fbxsdk {

struct ProjectKind {
    const char* name;
    int version;
    bool binary;
    bool encrypted = false;

    FbxIO::BinaryType GetType() const { return version >= 7500 ? FbxIO::e64Bit : FbxIO::e32Bit; }
};

// Every encoding and header width.
inline constexpr ProjectKind kProjectKinds[] = {
    {"binary 7400", 7400, true}, {"binary 7700", 7700, true},          {"ascii 7400", 7400, false},
    {"ascii 7700", 7700, false}, {"encrypted 7400", 7400, true, true}, {"encrypted 7700", 7700, true, true},
};

inline void SetUp7(FbxIO& io) {
    io.Fbx7Support(true);
    io.CompressArrays(true);
    io.CompressLevel(1);
}

// The bytes of a project that holds the records written by `write`.
inline std::string WriteProject(const ProjectKind& kind, const std::function<void(FbxIO&)>& write) {
    FbxStatus status;
    FbxIO io(kind.GetType(), status);
    SetUp7(io);
    FbxIOFileHeaderInfo info;
    info.mFileVersion = kind.version;
    EXPECT_TRUE(io.ProjectCreate(FbxMalloc(1), 0, nullptr, kind.binary, kind.encrypted, &info));
    write(io);
    void* block = nullptr;
    std::size_t size = 0;
    EXPECT_TRUE(io.ProjectClose(&block, &size)) << status.GetErrorString();
    std::string bytes(static_cast<char*>(block), size);
    FbxFree(block);
    return bytes;
}

// Opens a project that a string holds. The copy that it reads from ends where the string does, so that the
// sanitizers see every byte read too many.
class OpenedProject {
public:
    OpenedProject(const std::string& bytes, FbxIO::BinaryType type, bool openMainSection = true,
                  FbxIOFileHeaderInfo* info = nullptr)
        : io(type, status), mBytes(static_cast<char*>(FbxMalloc(bytes.size() + 1))) {
        std::memcpy(mBytes, bytes.data(), bytes.size());
        SetUp7(io);
        opened = io.ProjectOpen(mBytes, static_cast<unsigned>(bytes.size()), nullptr, false, openMainSection,
                                info);
    }
    ~OpenedProject() {
        io.ProjectClose();
        FbxFree(mBytes);
    }

    FbxStatus status;
    FbxIO io;
    bool opened;

private:
    char* mBytes;
};

}  // namespace fbxsdk
