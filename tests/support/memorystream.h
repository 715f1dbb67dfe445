// A caller's stream over bytes in memory, which notes how it is used.
#pragma once

#include <algorithm>
#include <cstring>
#include <string>
#include <utility>

#include "fbxsdk/base/fbxstream.h"

namespace fbxsdk {

// Reading and writing share one position. The public members let a test choose the ids, refuse to
// open or shorten reads, and look at the bytes afterwards.
class MemoryStream : public FbxStream {
public:
    MemoryStream() = default;
    explicit MemoryStream(std::string bytes) : mBytes(std::move(bytes)) {}

    EState GetState() override { return mIsOpen ? eOpen : eClosed; }
    // The caller's data is noted even when opening fails, which it does for a stream already open.
    // The bytes are kept and only the position returns to the start, so what was written can be
    // read after reopening.
    bool Open(void* streamData) override {
        mStreamData = streamData;
        if (mIsOpen || mRefuses) return false;
        mPosition = 0;
        return mIsOpen = true;
    }
    // Returns whether it was open until now, so a second Close gives false.
    bool Close() override { return std::exchange(mIsOpen, false); }
    bool Flush() override { return mIsOpen; }
    std::size_t Write(const void* data, std::size_t size) override {
        if (!mIsOpen) return 0;
        // Grows but never shrinks: with 10 bytes, writing 3 at position 4 leaves 10, and at
        // position 9 makes 12. A gap left by seeking past the end fills with zeros.
        mBytes.resize(std::max(mBytes.size(), mPosition + size));
        std::memcpy(mBytes.data() + mPosition, data, size);
        mPosition += size;
        return size;
    }
    std::size_t Read(void* buffer, std::size_t size) const override {
        // A position past the end must stop here, or the subtraction below would wrap to a huge
        // number.
        if (!mIsOpen || mPosition >= mBytes.size()) return 0;
        const std::size_t part = std::min({size, mBytes.size() - mPosition, mLargestRead});
        std::memcpy(buffer, mBytes.data() + mPosition, part);
        mPosition += part;
        return part;
    }
    int GetReaderID() const override { return mReaderId; }
    int GetWriterID() const override { return mWriterId; }
    void Seek(const std::int64_t& offset, const FbxFile::ESeekPos& origin) override {
        const std::size_t from = origin == FbxFile::eBegin     ? 0
                                 : origin == FbxFile::eCurrent ? mPosition
                                                               : mBytes.size();
        // A negative offset works through unsigned wrap-around: 10 bytes and -4 from the end give
        // 6.
        mPosition = from + static_cast<std::size_t>(offset);
    }
    std::int64_t GetPosition() const override { return static_cast<std::int64_t>(mPosition); }
    void SetPosition(std::int64_t position) override { mPosition = static_cast<std::size_t>(position); }
    int GetError() const override { return 0; }
    void ClearError() override {}

    std::string mBytes;
    int mReaderId = 0;
    int mWriterId = 0;
    // Whether it can't be opened.
    bool mRefuses = false;
    // A small value makes Read return less than asked for even before the end.
    std::size_t mLargestRead = std::string::npos;
    // What it was opened with last.
    void* mStreamData = nullptr;

private:
    // Mutable because Read is const and still has to advance it.
    mutable std::size_t mPosition = 0;
    bool mIsOpen = false;
};

}  // namespace fbxsdk
