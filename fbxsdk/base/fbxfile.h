// The library's one file: reads and writes a disk file or a caller's stream, with the same operations for
// both. The file container derives its buffered and in-memory files from it. Failures are false, 0 or null
// results. An object that is open must be closed before it is opened again; its end closes it.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstdio>

#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

class FbxStream;

class FbxFile {
public:
    enum EMode : int {
        eNone = 0,
        eRead = 1,
        eReadUpdate = 2,
        eWrite = 3,
        eWriteUpdate = 4,
        eAppend = 5,
        // The same modes under the names of what they do.
        eReadOnly = eRead,
        eReadWrite = eReadUpdate,
        eCreateWriteOnly = eWrite,
        eCreateReadWrite = eWriteUpdate,
        eCreateAppend = eAppend
    };
    enum ESeekPos : int { eBegin = 0, eCurrent = 1, eEnd = 2 };

    FbxFile() = default;
    FbxFile(const FbxFile&) = delete;
    FbxFile& operator=(const FbxFile&) = delete;
    virtual ~FbxFile();

    // Opens a disk file; false for a folder.
    virtual bool Open(const char* path, EMode mode = eReadWrite, bool binary = true);
    // Opens the stream with its data. The stream stays the caller's.
    virtual bool Open(FbxStream* stream, void* streamData, const char* mode);
    // True when the file was closed already.
    virtual bool Close();
    virtual void Seek(std::int64_t offset, ESeekPos origin = eBegin);
    virtual std::int64_t Tell() const;
    // The bytes read or written.
    virtual std::size_t Read(void* buffer, std::size_t size);
    // A line with its line end, or a word between white space, of at most maximum - 1 characters; null at the
    // end.
    virtual char* ReadString(char* buffer, int maximum, bool stopAtFirstWhiteSpace = false);
    virtual std::size_t Write(const void* data, std::size_t size);
    virtual bool WriteFormat(const char* format, ...) __attribute__((format(printf, 2, 3)));
    virtual bool Truncate(std::int64_t size);
    virtual bool EndOfFile() const;
    virtual std::int64_t GetSize();
    // The block of a file in memory; other files leave both as they are.
    virtual void GetMemoryFileInfo(void*& address, std::size_t& size);
    // Hands what was written to the system; false on an error or when the file isn't open.
    virtual bool Flush();
    // The error that the disk file or the stream remembers, 0 when there is none.
    virtual int GetLastError() const;
    virtual void ClearError();

    bool IsOpen() const { return mIsOpen; }
    bool IsStream() const { return mIsStream; }
    EMode GetFileMode() const { return mMode; }
    const char* GetFilePathName() const { return mIsOpen ? mFileName.Buffer() : ""; }

protected:
    std::FILE* mFilePtr = nullptr;
    FbxStream* mStreamPtr = nullptr;
    bool mIsOpen = false;
    // Stays set after Close.
    bool mIsStream = false;
    EMode mMode = eNone;
    FbxString mFileName;
};

}  // namespace fbxsdk
