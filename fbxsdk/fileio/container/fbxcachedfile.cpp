/*
 * Puts one buffer in front of FbxFile, which gathers small writes and reads ahead for small reads.
 * mPosition is the file offset of the buffer's first byte, mCount the number of bytes held and
 * mCursor the place among them, so the logical position is mPosition plus mCursor. Whatever works
 * on the file directly has to call EmptyBuffer first, which writes pending bytes or takes back the
 * read-ahead. A failed write stays on record in mShortWrite until ClearError or the next Open.
 */
#include "fbxsdk/fileio/container/fbxcachedfile.h"

#include <algorithm>
#include <cstring>

namespace fbxsdk {

namespace {

// Larger pieces are read to where they are wanted, and not into the buffer first.
constexpr std::size_t kReadAhead = 64 * 1024;

// Up to 32768 the wish is granted, and anything above gets 32 MiB: 32769 becomes 33554432. Zero or
// less means 8192.
std::size_t ToBufferSize(std::int64_t asked) {
    if (asked <= 0) return 8192;
    return asked <= 32768 ? static_cast<std::size_t>(asked) : std::size_t{32} * 1024 * 1024;
}

}  // namespace

FbxCachedFile::FbxCachedFile(std::int64_t bufferSize) : mBufferSize(ToBufferSize(bufferSize)) {}

FbxCachedFile::~FbxCachedFile() {
    // Pending bytes are still written here, but the result is lost. Who needs to know of a failure
    // must call Close first.
    FbxCachedFile::Close();
}

bool FbxCachedFile::Open(const char* path, EMode mode, bool) {
    if (mode == eAppend) return false;
    if (!FbxFile::Open(path, mode == eReadUpdate ? eRead : mode, true)) return false;
    mBuffer.reset(new char[mBufferSize]);
    mPosition = 0;
    mCount = mCursor = 0;
    mShortWrite = false;
    return true;
}

bool FbxCachedFile::Open(FbxStream*, void*, const char*) {
    return false;
}

bool FbxCachedFile::Close() {
    if (!IsOpen()) return true;
    // Must come before the buffer is released. The file is closed even when this write fails.
    bool written = !IsWriting() || EmptyBuffer();
    mBuffer.reset();
    mCount = mCursor = 0;
    bool closed = FbxFile::Close();
    return written && closed && !mShortWrite;
}

bool FbxCachedFile::WriteOut(const char* data, std::size_t size) {
    std::size_t written = FbxFile::Write(data, size);
    mPosition += static_cast<std::int64_t>(written);
    if (written == size) return true;
    mShortWrite = true;
    return false;
}

bool FbxCachedFile::EmptyBuffer() {
    // Taken before the counters are cleared, as Tell depends on them.
    std::int64_t logical = Tell();
    std::size_t pending = mCount;
    std::size_t cursor = mCursor;
    mCount = mCursor = 0;
    if (!IsWriting()) {
        // Reading ahead has left the file beyond the logical position, so it has to go back.
        if (pending) FbxFile::Seek(logical, eBegin);
        mPosition = logical;
        return true;
    }
    bool written = pending == 0 || WriteOut(mBuffer.get(), pending);
    // The cursor was moved back within the pending bytes. With 300 bytes pending at offset 1000
    // and the cursor at 100, the write ends at 1300 and the file returns to 1100.
    if (written && cursor != pending) {
        FbxFile::Seek(logical, eBegin);
        mPosition = logical;
    }
    return written;
}

void FbxCachedFile::Seek(std::int64_t offset, ESeekPos origin) {
    if (!IsOpen()) return;
    if (origin == eEnd) {
        // Pending bytes may lengthen the file, so they must be written before its end is looked
        // up.
        EmptyBuffer();
        FbxFile::Seek(offset, eEnd);
        mPosition = FbxFile::Tell();
        return;
    }
    std::int64_t target = origin == eCurrent ? Tell() + offset : offset;
    // A target within the buffer, or right behind its last byte, only moves the cursor and leaves
    // the file alone.
    if (target >= mPosition && target - mPosition <= static_cast<std::int64_t>(mCount)) {
        mCursor = static_cast<std::size_t>(target - mPosition);
        return;
    }
    EmptyBuffer();
    FbxFile::Seek(target, eBegin);
    mPosition = FbxFile::Tell();
}

std::int64_t FbxCachedFile::Tell() const {
    return IsOpen() ? mPosition + static_cast<std::int64_t>(mCursor) : 0;
}

std::size_t FbxCachedFile::Read(void* buffer, std::size_t size) {
    if (!IsOpen()) return 0;
    if (IsWriting()) {
        if (!EmptyBuffer()) return 0;
        // A seek parts the writing from the reading, and the one below parts the reading from the
        // next write, as C streams opened for update need it.
        FbxFile::Seek(mPosition, eBegin);
        std::size_t got = FbxFile::Read(buffer, size);
        mPosition += static_cast<std::int64_t>(got);
        FbxFile::Seek(mPosition, eBegin);
        return got;
    }
    char* out = static_cast<char*>(buffer);
    std::size_t copied = 0;
    while (true) {
        std::size_t part = std::min(size - copied, mCount - mCursor);
        std::memcpy(out + copied, mBuffer.get() + mCursor, part);
        copied += part;
        mCursor += part;
        if (copied == size) return copied;

        // The buffer is used up here, so the logical position is now the offset behind its last
        // byte.
        mPosition += static_cast<std::int64_t>(mCount);
        mCount = mCursor = 0;
        const std::size_t readAhead = std::min(mBufferSize, kReadAhead);
        // A large rest goes straight to the caller. Even a 32 MiB buffer is filled by only 64 KiB
        // at a time, which keeps small reads after a seek cheap.
        if (size - copied >= readAhead) {
            std::size_t got = FbxFile::Read(out + copied, size - copied);
            mPosition += static_cast<std::int64_t>(got);
            return copied + got;
        }
        mCount = FbxFile::Read(mBuffer.get(), readAhead);
        if (mCount == 0) return copied;
    }
}

char* FbxCachedFile::ReadString(char* buffer, int maximum, bool stopAtFirstWhiteSpace) {
    if (!IsOpen()) return nullptr;
    EmptyBuffer();
    char* text = FbxFile::ReadString(buffer, maximum, stopAtFirstWhiteSpace);
    // How many bytes the base class took is not known here, so the position is asked for anew.
    mPosition = FbxFile::Tell();
    return text;
}

std::size_t FbxCachedFile::Write(const void* data, std::size_t size) {
    if (!IsOpen() || !IsWriting() || !data) return 0;
    const char* from = static_cast<const char*>(data);
    std::size_t left = size;
    // With 8000 bytes in a buffer of 8192, a write of 500 adds 192, writes the full buffer out and
    // keeps the other 308. A piece at least as large as the buffer skips it when nothing is
    // pending.
    if (mCount || size < mBufferSize) {
        std::size_t part = std::min(size, mBufferSize - mCursor);
        std::memcpy(mBuffer.get() + mCursor, from, part);
        mCursor += part;
        // After a seek back, the bytes behind the cursor are still pending, so the count must not
        // shrink.
        mCount = std::max(mCount, mCursor);
        left -= part;
        if (left == 0) return size;
        if (!EmptyBuffer()) return 0;
    }
    if (left >= mBufferSize) return WriteOut(from + size - left, left) ? size : 0;
    std::memcpy(mBuffer.get(), from + size - left, left);
    mCursor = mCount = left;
    return size;
}

bool FbxCachedFile::Truncate(std::int64_t) {
    return false;
}

bool FbxCachedFile::EndOfFile() const {
    // The file itself may have reached its end while bytes read ahead still wait in the buffer.
    return mCursor >= mCount && FbxFile::EndOfFile();
}

bool FbxCachedFile::Flush() {
    if (!IsOpen()) return false;
    bool written = !IsWriting() || EmptyBuffer();
    return FbxFile::Flush() && written && !mShortWrite;
}

int FbxCachedFile::GetLastError() const {
    return mShortWrite ? 1 : FbxFile::GetLastError();
}

void FbxCachedFile::ClearError() {
    mShortWrite = false;
    FbxFile::ClearError();
}

}  // namespace fbxsdk
