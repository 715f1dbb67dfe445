// The samples of a vertex cache: what kinds there are, and one sample in memory.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

namespace fbxsdk {

class awCacheData {
public:
    // A vector counts as one element of its array.
    enum awCacheDataType {
        kUnknownData,
        kDouble,  // one value; not an array
        kDoubleArray,
        kDoubleVectorArray,
        kInt32Array,
        kFloatArray,
        kFloatVectorArray
    };

    awCacheData() = default;
    explicit awCacheData(int time) : time(time) {}
    virtual ~awCacheData() = default;
    virtual void* cacheData() = 0;
    virtual double cacheValue() = 0;
    virtual unsigned cacheLength() { return 0; }

    int time = 0;
};

class awNumericCacheData : public awCacheData {
public:
    awNumericCacheData(double value, int time) : awCacheData(time), value(value) {}
    void* cacheData() override { return nullptr; }
    double cacheValue() override { return value; }

    double value;
};

// An array, which is the caller's or was copied for this sample.
class awPtrCacheData : public awCacheData {
public:
    awPtrCacheData(void* data, unsigned length, int time) : awCacheData(time), data(data), length(length) {}
    awPtrCacheData(std::unique_ptr<std::byte[]> copy, unsigned length, int time)
        : awCacheData(time), data(copy.get()), length(length), mCopy(std::move(copy)) {}
    void* cacheData() override { return data; }
    double cacheValue() override { return 0.0; }
    unsigned cacheLength() override { return length; }

    void* data;
    unsigned length;

private:
    std::unique_ptr<std::byte[]> mCopy;
};

// How files hold a type.
struct awCacheDataKind {
    awCacheData::awCacheDataType mType;
    const char* mWord;      // in the description
    const char (&mTag)[5];  // of the chunk
    unsigned mNumberSize;
    unsigned mNumbers;  // in an element; 0 when the type is no array

    unsigned ElementSize() const { return mNumberSize * mNumbers; }
    std::uint64_t ByteCount(unsigned elements) const { return std::uint64_t{elements} * ElementSize(); }
};

inline constexpr awCacheDataKind kCacheDataKinds[] = {
    {awCacheData::kUnknownData, "UnknownData", "\0\0\0\0", 0, 0},
    {awCacheData::kDouble, "Double", "\0\0\0\0", 8, 0},
    {awCacheData::kDoubleArray, "DoubleArray", "DBLA", 8, 1},
    {awCacheData::kDoubleVectorArray, "DoubleVectorArray", "DVCA", 8, 3},
    {awCacheData::kInt32Array, "Int32Array", "INTA", 4, 1},
    {awCacheData::kFloatArray, "FloatArray", "FBCA", 4, 1},
    {awCacheData::kFloatVectorArray, "FloatVectorArray", "FVCA", 4, 3},
};

// Any other value is an unknown type.
constexpr const awCacheDataKind& CacheDataKind(awCacheData::awCacheDataType type) {
    return kCacheDataKinds[type >= awCacheData::kDouble && type <= awCacheData::kFloatVectorArray ? type : 0];
}

}  // namespace fbxsdk
