// Sources and targets of binary data blocks, the form in which FBX 7 files carry long runs of bytes.
#pragma once

#include <cstdint>
#include <vector>

#include "fbxsdk/base/fbxfile.h"
#include "fbxsdk/base/fbxiotargetfile.h"
#include "fbxsdk/objects/fbxblob.h"

namespace fbxsdk {

// Gives the bytes of a block chunk by chunk.
class FbxBinaryDataReader {
public:
    virtual ~FbxBinaryDataReader() = default;

    // The number of all bytes.
    virtual std::int64_t GetSize() const = 0;
    // The next chunk, at most `maxChunkSize` bytes; the first one when `data` is null. False at the end.
    virtual bool GetNextChunk(const void*& data, int& size, int maxChunkSize) = 0;
};

// The bytes of a blob, of which it keeps a copy.
class FbxBinaryBlobReader : public FbxBinaryDataReader {
public:
    explicit FbxBinaryBlobReader(const FbxBlob& blob) : mBlob(blob) {}

    std::int64_t GetSize() const override { return mBlob.Size(); }
    bool GetNextChunk(const void*& data, int& size, int maxChunkSize) override;

private:
    FbxBlob mBlob;
    int mPosition = 0;
};

// The bytes of an open file, which stays the caller's, through one small buffer.
class FbxBinaryFileReader : public FbxBinaryDataReader {
public:
    explicit FbxBinaryFileReader(FbxFile& file) : mFile(file), mSize(file.GetSize()) {}

    std::int64_t GetSize() const override { return mSize; }
    bool GetNextChunk(const void*& data, int& size, int maxChunkSize) override;

private:
    // False when nothing could be read.
    bool FillBuffer(int maxChunkSize);

    FbxFile& mFile;
    std::int64_t mSize;
    std::int64_t mPosition = 0;
    // Where the buffered bytes stand in the file.
    std::int64_t mBufferStart = 0;
    std::vector<char> mBuffer;
};

// Takes the bytes of a block as they come out of a file.
class FbxBinaryTarget {
public:
    virtual ~FbxBinaryTarget() = default;

    // Makes room for `size` bytes; false when it can't.
    virtual bool Initialize(int size) = 0;
    // False when the bytes don't fit.
    virtual bool AppendData(const void* data, int size) = 0;
};

class FbxBinaryBlobTarget : public FbxBinaryTarget {
public:
    bool Initialize(int size) override;
    bool AppendData(const void* data, int size) override;

    // As long as the bytes that came.
    FbxBlob GetBlob() const { return FbxBlob(mBytes.data(), static_cast<int>(mBytes.size())); }

private:
    std::vector<char> mBytes;
    std::size_t mMaxSize = 0;
};

// Makes a file of the bytes, in a folder that it makes as well. A file that is there already stays until all
// bytes have arrived.
class FbxBinaryFileTarget : public FbxBinaryTarget {
public:
    explicit FbxBinaryFileTarget(const char* path) : mPath(path) {}

    bool Initialize(int size) override;
    bool AppendData(const void* data, int size) override;
    // Puts the file in its place; false, with nothing changed, when bytes are missing.
    bool Finish();

private:
    FbxString mPath;
    FbxIOTargetFile mTarget;
    FbxFile mFile;
    int mMissing = 0;
};

}  // namespace fbxsdk
