// A disk file behind a buffer: small reads, writes and seeks stay in memory, large ones go straight through.
#pragma once

#include <memory>

#include "fbxsdk/base/fbxfile.h"

namespace fbxsdk {

class FbxCachedFile : public FbxFile {
public:
    // 0 gives 8 KiB, more than 32 KiB gives 32 MiB.
    explicit FbxCachedFile(std::int64_t bufferSize = 0);
    ~FbxCachedFile() override;

    // Always binary. Appending is refused, and updating only reads.
    bool Open(const char* path, EMode mode = eRead, bool binary = true) override;
    bool Open(FbxStream* stream, void* streamData, const char* mode) override;
    bool Close() override;
    void Seek(std::int64_t offset, ESeekPos origin = eBegin) override;
    std::int64_t Tell() const override;
    std::size_t Read(void* buffer, std::size_t size) override;
    char* ReadString(char* buffer, int maximum, bool stopAtFirstWhiteSpace = false) override;
    // The bytes that the buffer or the file took.
    std::size_t Write(const void* data, std::size_t size) override;
    // Not supported: false.
    bool Truncate(std::int64_t size) override;
    bool EndOfFile() const override;
    bool Flush() override;
    // Also remembers that the file took less than it was given.
    int GetLastError() const override;
    void ClearError() override;

    std::size_t GetBufferSize() const { return mBufferSize; }

private:
    bool IsWriting() const { return mMode == eWrite || mMode == eWriteUpdate; }
    // Writes out what is pending, or forgets what was read ahead, and leaves the file at the logical
    // position.
    bool EmptyBuffer();
    bool WriteOut(const char* data, std::size_t size);

    std::size_t mBufferSize;
    std::unique_ptr<char[]> mBuffer;
    // The file position of the buffer's first byte, the bytes in the buffer, and the place among them.
    std::int64_t mPosition = 0;
    std::size_t mCount = 0;
    std::size_t mCursor = 0;
    bool mShortWrite = false;
};

}  // namespace fbxsdk
