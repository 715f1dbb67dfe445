// Files in a block of memory: one that is only read, and one that grows when it is written past its end.
#pragma once

#include "fbxsdk/base/fbxfile.h"

namespace fbxsdk {

// Reads a block of the caller's, who keeps it as long as the file is open.
class FbxReadOnlyMemoryFile : public FbxFile {
public:
    ~FbxReadOnlyMemoryFile() override;

    // False for a null address.
    virtual bool Open(const void* address, std::size_t size);
    // These two don't apply: false.
    bool Open(const char* path, EMode mode = eRead, bool binary = true) override;
    bool Open(FbxStream* stream, void* streamData, const char* mode) override;
    // Forgets the block.
    bool Close() override;
    void Seek(std::int64_t offset, ESeekPos origin = eBegin) override;
    std::int64_t Tell() const override;
    std::size_t Read(void* buffer, std::size_t size) override;
    // Stops after a line feed, or before a blank when asked to.
    char* ReadString(char* buffer, int maximum, bool stopAtBlank = false) override;
    std::size_t Write(const void* data, std::size_t size) override;
    bool Truncate(std::int64_t size) override;
    bool EndOfFile() const override;
    std::int64_t GetSize() override;
    bool Flush() override;
    int GetLastError() const override { return 0; }
    void ClearError() override {}

protected:
    const char* mData = nullptr;
    std::size_t mSize = 0;
    std::size_t mPosition = 0;
};

// The block must come from FbxMalloc. Closing leaves it to the caller, who asks for it with
// GetMemoryFileInfo.
class FbxMemoryFile : public FbxReadOnlyMemoryFile {
public:
    using FbxReadOnlyMemoryFile::Open;

    bool Open(void* address, std::size_t size);
    // A block that may not be changed: false.
    bool Open(const void* address, std::size_t size) override;
    bool Close() override;
    std::size_t Write(const void* data, std::size_t size) override;
    // Shortens the file; the block keeps its room.
    bool Truncate(std::int64_t size) override;
    void GetMemoryFileInfo(void*& address, std::size_t& size) override;

private:
    char* mBlock = nullptr;
    std::size_t mCapacity = 0;
};

}  // namespace fbxsdk
