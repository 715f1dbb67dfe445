#include "fbxsdk/objects/fbxblob.h"

#include <cstring>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

FbxBlob::FbxBlob(int size) {
    if (size < 1) return;
    mCount = FbxNew<std::int32_t>(1);
    try {
        mData = FbxCalloc(std::size_t(size), 1);
    } catch (...) {
        FbxFree(mCount);
        throw;
    }
    mSize = size;
}

FbxBlob::FbxBlob(const FbxBlob& other) : mCount(other.mCount), mData(other.mData), mSize(other.mSize) {
    if (mCount) ++*mCount;
}

FbxBlob& FbxBlob::operator=(const FbxBlob& other) {
    if (this == &other) return *this;
    Clear();
    mCount = other.mCount;
    mData = other.mData;
    mSize = other.mSize;
    if (mCount) ++*mCount;
    return *this;
}

void FbxBlob::Assign(const void* data, int size) {
    // The bytes may be those of this very buffer.
    FbxBlob copy(size);
    if (copy.mData && data) std::memcpy(copy.mData, data, std::size_t(size));
    *this = copy;
}

void FbxBlob::Clear() {
    if (mCount && --*mCount == 0) {
        FbxFree(mData);
        FbxFree(mCount);
    }
    mCount = nullptr;
    mData = nullptr;
    mSize = 0;
}

void* FbxBlob::Modify() {
    if (mCount && *mCount > 1) Assign(mData, mSize);
    return mData;
}

bool FbxBlob::operator==(const FbxBlob& other) const {
    if (mSize != other.mSize) return false;
    return mSize == 0 || mData == other.mData || std::memcmp(mData, other.mData, std::size_t(mSize)) == 0;
}

}  // namespace fbxsdk
