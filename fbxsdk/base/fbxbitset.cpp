/*
 * Keeps bits in a byte array, bit index % 8 of byte index / 8, that grows when a bit beyond its
 * end is written. Bits past the end read as zero, so Grow clears what it adds. The searches look
 * strictly after or strictly before the given index.
 */
#include "fbxsdk/base/fbxbitset.h"

#include <algorithm>
#include <cstring>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

FbxBitSet::FbxBitSet(std::uint32_t bitCount) {
    if (bitCount > 0) Grow(bitCount / 8 + 1);
}
FbxBitSet::~FbxBitSet() {
    FbxFree(mData);
}

void FbxBitSet::Grow(std::uint32_t byteCount) {
    const std::uint32_t size = std::max(byteCount + byteCount % 4, 4u);
    if (size <= mSize) return;
    mData = static_cast<std::uint8_t*>(FbxRealloc(mData, size));
    std::memset(mData + mSize, 0, size - mSize);
    mSize = size;
}

void FbxBitSet::SetBit(std::uint32_t index) {
    if (index / 8 >= mSize) Grow(index / 8 + 1);
    mData[index / 8] |= std::uint8_t(1u << index % 8);
}
void FbxBitSet::UnsetBit(std::uint32_t index) {
    if (index / 8 >= mSize) Grow(index / 8 + 1);
    mData[index / 8] &= std::uint8_t(~(1u << index % 8));
}
bool FbxBitSet::GetBit(std::uint32_t index) const {
    return index / 8 < mSize && (mData[index / 8] >> index % 8 & 1);
}
void FbxBitSet::SetAllBits(bool value) {
    if (mData) std::memset(mData, value ? 0xFF : 0, mSize);
}

std::uint32_t FbxBitSet::GetFirstSetBitIndex() const {
    // The search starts after its index, so bit 0 is tested here.
    return GetBit(0) ? 0 : GetNextSetBitIndex(0);
}
std::uint32_t FbxBitSet::GetLastSetBitIndex() const {
    return mSize == 0 ? kNone : GetPreviousSetBitIndex(mSize * 8);
}

std::uint32_t FbxBitSet::GetNextSetBitIndex(std::uint32_t index) const {
    // Without this, index + 1 would wrap to 0 and the search would start over.
    if (index == kNone) return kNone;
    for (std::uint32_t next = index + 1; next / 8 < mSize;) {
        if (GetBit(next)) return next;
        // An empty byte is passed in one step.
        next = mData[next / 8] >> next % 8 ? next + 1 : (next / 8 + 1) * 8;
    }
    return kNone;
}
std::uint32_t FbxBitSet::GetPreviousSetBitIndex(std::uint32_t index) const {
    if (index == kNone) return kNone;
    for (std::uint32_t next = std::min(index, mSize * 8); next > 0;) {
        --next;
        if (GetBit(next)) return next;
        // Goes to the lowest bit of the empty byte, and the decrement above then enters the byte
        // before: from 15 to 8, then 7.
        if (mData[next / 8] == 0) next -= next % 8;
    }
    return kNone;
}

}  // namespace fbxsdk
