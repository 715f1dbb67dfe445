// A stream into and out of memory. Any stream data that isn't null opens it.
#pragma once

#include <algorithm>
#include <cstring>
#include <string>

#include "fbxsdk/base/fbxstream.h"

namespace fbxsdk {

// Reading and writing share one position. Closing keeps the bytes, so the result can be fetched
// afterwards; opening goes back to the start without clearing them, so a shorter second writing
// leaves the old tail in place.
class MemoryStream : public FbxStream {
public:
    explicit MemoryStream(std::string bytes = {}) : mBytes(std::move(bytes)) {}

    const std::string& GetBytes() const { return mBytes; }

    EState GetState() override { return mIsOpen ? eOpen : eClosed; }
    bool Open(void*) override {
        mPosition = 0;
        return mIsOpen = true;
    }
    bool Close() override {
        mIsOpen = false;
        return true;
    }
    bool Flush() override { return true; }
    std::size_t Write(const void* data, std::size_t size) override {
        // Grows the bytes but never cuts them. Writing 2 bytes at position 6 of a 4-byte stream
        // makes it 8 long, with zeros at 4 and 5.
        mBytes.resize(std::max(mBytes.size(), mPosition + size));
        std::memcpy(mBytes.data() + mPosition, data, size);
        mPosition += size;
        return size;
    }
    std::size_t Read(void* buffer, std::size_t size) const override {
        // The inner std::min keeps the subtraction from wrapping when the position lies past the
        // end: with 10 bytes, position 12 leaves 0 and position 8 leaves 2.
        size = std::min(size, mBytes.size() - std::min(mPosition, mBytes.size()));
        if (size > 0) std::memcpy(buffer, mBytes.data() + mPosition, size);
        mPosition += size;
        return size;
    }
    int GetReaderID() const override { return 0; }
    int GetWriterID() const override { return 0; }
    void Seek(const std::int64_t& offset, const FbxFile::ESeekPos& origin) override {
        const std::size_t start = origin == FbxFile::eBegin     ? 0
                                  : origin == FbxFile::eCurrent ? mPosition
                                                                : mBytes.size();
        mPosition = start + static_cast<std::size_t>(offset);
    }
    std::int64_t GetPosition() const override { return static_cast<std::int64_t>(mPosition); }
    void SetPosition(std::int64_t position) override { mPosition = static_cast<std::size_t>(position); }
    int GetError() const override { return 0; }
    void ClearError() override {}

private:
    std::string mBytes;
    // Mutable because Read is const in the interface and still has to move on.
    mutable std::size_t mPosition = 0;
    bool mIsOpen = false;
};

}  // namespace fbxsdk
