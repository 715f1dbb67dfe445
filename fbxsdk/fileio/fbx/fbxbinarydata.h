// Sources and targets of binary data blocks, the form in which FBX 7 files carry long runs of bytes.
#pragma once

#include "fbxsdk/objects/fbxblob.h"

namespace fbxsdk {

// Gives the bytes of a block chunk by chunk.
class FbxBinaryDataReader {
public:
    virtual ~FbxBinaryDataReader() = default;

    // The number of all bytes.
    virtual int GetSize() const = 0;
    // The next chunk, at most `maxChunkSize` bytes; the first one when `data` is null. False at the end.
    virtual bool GetNextChunk(const void*& data, int& size, int maxChunkSize) = 0;
};

// The bytes of a blob, of which it keeps a copy.
class FbxBinaryBlobReader : public FbxBinaryDataReader {
public:
    explicit FbxBinaryBlobReader(const FbxBlob& blob) : mBlob(blob) {}

    int GetSize() const override { return mBlob.Size(); }
    bool GetNextChunk(const void*& data, int& size, int maxChunkSize) override;

private:
    FbxBlob mBlob;
    int mPosition = 0;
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

    const FbxBlob& GetBlob() const { return mBlob; }

private:
    FbxBlob mBlob;
    int mPosition = 0;
};

}  // namespace fbxsdk
