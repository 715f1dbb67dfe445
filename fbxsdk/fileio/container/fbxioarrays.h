// An array to be written, and the last ones that were, with what they were encoded to. Curves share their key
// times, so that much of a file's work is done once.
#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <cstring>
#include <type_traits>
#include <utility>
#include <vector>

#include "fbxsdk/fileio/container/fbxionumbers.h"

namespace fbxsdk {

// Tells the element types of arrays apart; less than 64.
template <class T>
inline constexpr char kFbxIOTypeMark = static_cast<char>(sizeof(T) * 4 + std::is_floating_point_v<T> * 2 +
                                                         std::is_signed_v<T>);

template <>
inline constexpr char kFbxIOTypeMark<FbxIOExactFloat> = 1;

// `count` items of `size` elements of `elementSize` bytes; the items start `stride` bytes apart.
struct FbxIOArrayData {
    const void* data;
    int count;
    int size;
    int stride;
    int elementSize;

    std::uint32_t GetElementCount() const {
        return static_cast<std::uint32_t>(count) * static_cast<std::uint32_t>(size);
    }
    std::size_t GetByteCount() const {
        return std::size_t{GetElementCount()} * static_cast<unsigned>(elementSize);
    }
    bool IsPacked() const { return stride == size * elementSize; }
};

class FbxIORecentArrays {
public:
    struct Entry {
        std::vector<char> raw;
        // Tells apart what the same bytes can be encoded to.
        std::uint64_t form = 0;
        std::vector<char> encoded;
    };

    // Whether an array is worth the memory.
    static bool IsRemembered(const FbxIOArrayData& array) {
        return array.IsPacked() && array.GetByteCount() > 0 && array.GetByteCount() <= kLargestArray;
    }

    // What the array was encoded to in this form; null when it is none of the last ones.
    const std::vector<char>* Find(const FbxIOArrayData& array, std::uint64_t form) {
        std::size_t size = array.GetByteCount();
        for (auto entry = mEntries.begin(); entry != mEntries.end(); ++entry) {
            if (entry->form != form || entry->raw.size() != size ||
                std::memcmp(entry->raw.data(), array.data, size) != 0)
                continue;
            std::rotate(mEntries.begin(), entry, entry + 1);
            return &mEntries.front().encoded;
        }
        return nullptr;
    }

    // An empty entry, which takes the memory of the oldest one.
    Entry Take() {
        if (mEntries.size() < kCount) return Entry();
        Entry entry = std::move(mEntries.back());
        mEntries.pop_back();
        entry.encoded.clear();
        return entry;
    }
    void Add(Entry entry, const FbxIOArrayData& array, std::uint64_t form) {
        const char* raw = static_cast<const char*>(array.data);
        entry.raw.assign(raw, raw + array.GetByteCount());
        entry.form = form;
        mEntries.insert(mEntries.begin(), std::move(entry));
    }

private:
    static constexpr std::size_t kCount = 8;
    static constexpr std::size_t kLargestArray = 1024 * 1024;

    // Newest first.
    std::vector<Entry> mEntries;
};

}  // namespace fbxsdk
