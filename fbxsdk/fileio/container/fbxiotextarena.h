// Memory for many short texts and arrays that go together: what was kept after a mark is released at once.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>
#include <string_view>
#include <vector>

namespace fbxsdk {

class FbxIOTextArena {
public:
    struct Mark {
        std::size_t chunk = 0;
        std::size_t used = 0;
    };

    Mark GetMark() const { return {mChunks.size(), mUsed}; }
    void Release(Mark mark) {
        mChunks.resize(mark.chunk);
        mUsed = mark.used;
    }

    // Room for `size` characters.
    char* Allocate(std::size_t size) {
        if (mChunks.empty() || mChunks.back().size - mUsed < size) {
            std::size_t room = size > kChunkSize ? size : kChunkSize;
            mChunks.push_back({std::unique_ptr<char[]>(new char[room]), room});
            mUsed = 0;
        }
        char* at = mChunks.back().bytes.get() + mUsed;
        mUsed += size;
        return at;
    }
    char* AllocateAligned(std::size_t size, std::size_t alignment) {
        char* at = Allocate(size + alignment - 1);
        return at + (alignment - reinterpret_cast<std::uintptr_t>(at) % alignment) % alignment;
    }
    const char* Keep(std::string_view text) {
        if (text.empty()) return "";
        char* copy = Allocate(text.size() + 1);
        std::memcpy(copy, text.data(), text.size());
        copy[text.size()] = '\0';
        return copy;
    }

private:
    static constexpr std::size_t kChunkSize = 16 * 1024;
    struct Chunk {
        std::unique_ptr<char[]> bytes;
        std::size_t size;
    };

    std::vector<Chunk> mChunks;
    // Of the last chunk.
    std::size_t mUsed = 0;
};

}  // namespace fbxsdk
