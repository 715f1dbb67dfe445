// Compresses and inflates array values as zlib streams. Whole arrays take libdeflate, which is several times
// as fast; zlib does the ones that come in pieces, or are large and have gaps. One object keeps the state of
// both from array to array, which halves the cost of small ones. What a stream produces goes to a consumer,
// or straight into a buffer of the exact size. Not shared between threads.
#pragma once

#include <cstddef>
#include <memory>
#include <span>

namespace fbxsdk {

// Takes the bytes that a stream produces.
class FbxIOFieldZlibConsumer {
public:
    virtual ~FbxIOFieldZlibConsumer() = default;
    // The number of bytes taken; fewer than `length` stops the stream with a failure.
    virtual int Write(const void* data, int length) = 0;
};

// Collects the bytes in a buffer of the caller's.
class FbxFieldZlibBufferConsumer : public FbxIOFieldZlibConsumer {
public:
    explicit FbxFieldZlibBufferConsumer(std::span<char> buffer) : mBuffer(buffer) {}
    int Write(const void* data, int length) override;

private:
    std::span<char> mBuffer;
    std::size_t mUsed = 0;
};

class FbxIOFieldZlib {
public:
    FbxIOFieldZlib();
    ~FbxIOFieldZlib();

    // 0 to 9; anything else is ignored. 3 until set.
    void CompressionLevel(int level);

    // Whether the array is large enough to gain from compression.
    static bool IsCompressionRecommended(int count, int size, int elementSize);

    // Compresses `count` items of `size` elements, which start `stride` bytes apart (0: packed). The number
    // of bytes handed to the consumer, 0 or less after a failure.
    int CompressBuffer(FbxIOFieldZlibConsumer& consumer, const void* data, int count, int size, int stride,
                       int elementSize);
    // The same for data that comes in pieces. Each gives the bytes handed over, negated after a failure.
    bool StartCompressBuffer();
    int CompressBufferChunk(FbxIOFieldZlibConsumer& consumer, const void* data, int count, int size,
                            int stride, int elementSize);
    int EndCompressBuffer(FbxIOFieldZlibConsumer& consumer);
    // Gives the stream up.
    void EndCompressBuffer();

    // Inflates one complete stream that is exactly `data` and gives exactly `target.size()` bytes.
    bool DecompressBuffer(std::span<char> target, std::span<const char> data);
    // The number of input bytes that one complete stream took, or -1.
    int DecompressBuffer(FbxIOFieldZlibConsumer& consumer, const void* data, int length);
    // The same for data that comes in pieces. Each piece gives the input bytes it used up, or -1; a last
    // piece that does not end the stream is a failure.
    bool StartDecompressBuffer();
    int DecompressBufferChunk(FbxIOFieldZlibConsumer& consumer, const void* data, int length, bool lastChunk);
    void EndDecompressBuffer();

private:
    struct Impl;
    Impl& GetImpl();
    int Deflate(FbxIOFieldZlibConsumer& consumer, const void* data, std::size_t length, bool finish);
    int CompressWhole(FbxIOFieldZlibConsumer& consumer, std::span<const char> data);

    int mLevel = 3;
    std::unique_ptr<Impl> mImpl;
};

}  // namespace fbxsdk
