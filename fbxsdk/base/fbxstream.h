// The byte stream through which callers hand files to the library and objects write and read their content.
#pragma once

#include <cstddef>
#include <cstdint>

#include "fbxsdk/base/fbxfile.h"

namespace fbxsdk {

class FbxStream {
public:
    enum EState : int { eClosed = 0, eOpen = 1, eEmpty = 2 };

    virtual EState GetState() = 0;
    virtual bool Open(void* streamData) = 0;
    virtual bool Close() = 0;
    virtual bool Flush() = 0;
    // The bytes written or read.
    virtual std::size_t Write(const void* data, std::size_t size) = 0;
    virtual std::size_t Read(void* buffer, std::size_t size) const = 0;
    // A line with its line end, or a text up to white space, which is dropped; null at the end of the stream.
    virtual char* ReadString(char* buffer, int maximum, bool stopAtFirstWhiteSpace = false);
    // The format that the stream holds, by its reader's or writer's registry id; -1 when unknown.
    virtual int GetReaderID() const = 0;
    virtual int GetWriterID() const = 0;
    virtual void Seek(const std::int64_t& offset, const FbxFile::ESeekPos& origin) = 0;
    virtual std::int64_t GetPosition() const = 0;
    virtual void SetPosition(std::int64_t position) = 0;
    virtual int GetError() const = 0;
    virtual void ClearError() = 0;
    virtual ~FbxStream() = default;
};

}  // namespace fbxsdk
