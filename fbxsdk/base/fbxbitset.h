// A growable set of bits. One thread at a time.
#pragma once

#include <cstdint>

namespace fbxsdk {

class FbxBitSet {
public:
    // What the searches return when there is no such bit.
    static constexpr std::uint32_t kNone = 0xFFFFFFFF;

    explicit FbxBitSet(std::uint32_t bitCount = 0);
    FbxBitSet(const FbxBitSet&) = delete;
    FbxBitSet& operator=(const FbxBitSet&) = delete;
    virtual ~FbxBitSet();

    // Makes room for byteCount bytes; never shrinks.
    void Grow(std::uint32_t byteCount);
    std::uint32_t GetByteCount() const { return mSize; }

    // Both grow the set up to the bit.
    void SetBit(std::uint32_t index);
    void UnsetBit(std::uint32_t index);
    // False beyond the set.
    bool GetBit(std::uint32_t index) const;
    void SetAllBits(bool value);

    std::uint32_t GetFirstSetBitIndex() const;
    std::uint32_t GetLastSetBitIndex() const;
    std::uint32_t GetNextSetBitIndex(std::uint32_t index) const;
    std::uint32_t GetPreviousSetBitIndex(std::uint32_t index) const;

private:
    std::uint8_t* mData = nullptr;
    std::uint32_t mSize = 0;
};

}  // namespace fbxsdk
