// The stream that the container reads and writes through: a chain of links, of which callers see the top one.
// The bottom link holds the file, its own or one lent by the caller; each link above changes the bytes on
// their way, and owns the link below unless told otherwise. The links report no errors of their own: ask
// GetLastError, and look at the bytes moved.
#pragma once

#include <cstddef>
#include <cstdint>
#include <memory>

#include "fbxsdk/base/fbxfile.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxChainedFile {
public:
    enum EState { eClosed, eReading, eStreamWriting, eWriting };

    // A link over `next`, or the bottom link. `start` is the position where the link's work begins.
    explicit FbxChainedFile(std::int64_t start = 0, FbxChainedFile* next = nullptr, EState state = eClosed,
                            bool ownsNext = false);
    virtual ~FbxChainedFile();
    FbxChainedFile(const FbxChainedFile&) = delete;
    FbxChainedFile& operator=(const FbxChainedFile&) = delete;

    // Each replaces the file of the bottom link. The cache size is in KiB, 0 for none.
    virtual bool Open(const char* path, FbxFile::EMode mode, bool binary, unsigned int cacheSize);
    bool Open(FbxStream* stream, void* streamData, const char* mode);
    // The block grows when written past its end, so it must come from FbxMalloc then.
    bool Open(void* address, std::size_t size);
    // The file stays the caller's: it is used from its start and never closed here.
    bool Open(FbxFile* file);
    // False when the file could not take all that was written.
    virtual bool Close();
    // Hands everything written to the system; false when it did not take it.
    virtual bool Flush();

    bool IsOpen() const;
    const char* GetFilePathName() const;
    FbxFile::EMode GetFileMode() const;
    int GetLastError() const;
    void ClearError();
    EState GetState() const { return mState; }

    virtual void Seek(std::int64_t offset, FbxFile::ESeekPos origin = FbxFile::eBegin);
    virtual std::int64_t Tell() const;
    virtual std::size_t Read(void* buffer, std::size_t size);
    virtual char* ReadString(char* buffer, int maximum, bool stopAtFirstWhiteSpace = false);
    virtual std::size_t Write(const void* data, std::size_t size);
    bool WriteFormat(const char* format, ...) __attribute__((format(printf, 2, 3)));
    virtual bool Truncate(std::int64_t size);
    virtual bool EndOfFile() const;
    virtual std::int64_t GetSize();
    void GetMemoryFileInfo(void*& address, std::size_t& size);

protected:
    // The file of the bottom link, null before the first opening.
    FbxFile* GetFile() const;

    std::int64_t mStart;
    FbxChainedFile* mNext;
    EState mState;

private:
    bool SetOwnFile(std::unique_ptr<FbxFile> file, bool opened, EState state);

    std::unique_ptr<FbxChainedFile> mOwnedNext;
    FbxFile* mFile = nullptr;
    std::unique_ptr<FbxFile> mOwnedFile;
};

}  // namespace fbxsdk
