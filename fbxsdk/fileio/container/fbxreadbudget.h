// What a file may make of its bytes. A few of them can stand for a list, a picture or a property that takes
// thousands, and again in every clone: far more than any honest file needs is refused before it fills the
// memory.
#pragma once

#include <algorithm>
#include <cstdint>

namespace fbxsdk {

class FbxReadBudget {
public:
    // For a file of that size.
    static std::uint64_t GetLimit(std::uint64_t fileSize) {
        constexpr std::uint64_t kAlwaysAllowed = 128 << 20;
        constexpr std::uint64_t kMostPerByte = 1000;
        return std::max(kAlwaysAllowed, fileSize * kMostPerByte);
    }

    void Start(std::uint64_t fileSize) {
        mLeft = GetLimit(fileSize);
        mIsExceeded = false;
    }
    // Whether there is room for so many more bytes. Once there was none, nothing else gets any.
    bool Take(std::uint64_t size) {
        mIsExceeded |= size > mLeft;
        if (!mIsExceeded) mLeft -= size;
        return !mIsExceeded;
    }
    bool IsExceeded() const { return mIsExceeded; }

private:
    std::uint64_t mLeft = GetLimit(0);
    bool mIsExceeded = false;
};

}  // namespace fbxsdk
