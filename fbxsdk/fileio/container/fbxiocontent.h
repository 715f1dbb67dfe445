// The bytes of a file being read, in memory at their own positions. They are loaded from the start as far as
// somebody asks, so that looking at a header doesn't read the whole file.
#pragma once

#include <cstdint>
#include <memory>
#include <string_view>

#include "fbxsdk/base/fbxlargepages.h"

namespace fbxsdk {

class FbxChainedFile;

class FbxIOContent {
public:
    // Nothing is read yet. The stream must outlive its use here.
    void SetStream(FbxChainedFile* stream);
    // Reads everything from a position on again, through a stream that starts there: the part before stays.
    void SetStream(FbxChainedFile* stream, std::int64_t from);
    void Clear() { *this = FbxIOContent(); }

    bool HasStream() const { return mStream != nullptr; }
    std::uint64_t GetSize() const { return mSize; }
    // Everything up to `end`, or less when the file is shorter.
    std::string_view Load(std::uint64_t end);
    std::string_view LoadAll() { return Load(mSize); }

private:
    struct Release {
        std::uint64_t mSize;
        void operator()(char* bytes) const { FbxLargePageAllocator<char>().deallocate(bytes, mSize); }
    };

    FbxChainedFile* mStream = nullptr;
    std::unique_ptr<char[], Release> mBytes{nullptr, Release{0}};
    std::uint64_t mSize = 0;
    std::uint64_t mLoaded = 0;
};

}  // namespace fbxsdk
