/*
 * Gathers small writes in the buffer and hands them to the stream in larger pieces. mStart is the
 * stream position of the buffer's first byte, by which Patch tells bytes still in memory from
 * those already handed over. Once a write fails, later bytes are dropped.
 */
#include "fbxsdk/fileio/container/fbxiooutput.h"

#include <algorithm>

#include "fbxsdk/fileio/container/fbxchainedfile.h"

namespace fbxsdk {

void FbxIOOutput::SetStream(FbxChainedFile* stream) {
    mStream = stream;
    mStart = stream ? stream->Tell() : 0;
    mUsed = 0;
    mFailed = false;
    if (stream && !mBuffer) mBuffer.reset(static_cast<char*>(FbxAllocateLargePages(kCapacity)));
}

void FbxIOOutput::Resume() {
    if (mStream) mStream->Seek(mStart);
}

void FbxIOOutput::Fail() {
    mFailed = true;
    if (!mStatus.Error()) mStatus.SetCode(FbxStatus::eUnknownError, "Write error");
}

bool FbxIOOutput::Flush() {
    // The position moves on even after a failure, so that Tell stays consistent for the caller.
    std::size_t size = mUsed;
    mUsed = 0;
    mStart += static_cast<std::int64_t>(size);
    if (!mFailed && size && (!mStream || mStream->Write(mBuffer.get(), size) != size)) Fail();
    return !mFailed;
}

void FbxIOOutput::Write(const void* data, std::size_t size) {
    if (size > kReserveLimit) {
        if (Flush() && (!mStream || mStream->Write(data, size) != size)) Fail();
        mStart += static_cast<std::int64_t>(size);
        return;
    }
    if (size) std::memcpy(Reserve(size), data, size);
    Commit(size);
}

void FbxIOOutput::Fill(char character, std::size_t count) {
    while (count) {
        std::size_t part = std::min(count, kReserveLimit);
        std::memset(Reserve(part), character, part);
        Commit(part);
        count -= part;
    }
}

void FbxIOOutput::Patch(std::int64_t position, const void* data, std::size_t size) {
    if (position >= mStart) {
        std::memcpy(mBuffer.get() + (position - mStart), data, size);
        return;
    }
    // The flush comes first, as it writes where the stream stands; afterwards the stream goes back
    // to its end.
    if (!Flush()) return;
    mStream->Seek(position);
    if (mStream->Write(data, size) != size) Fail();
    mStream->Seek(mStart);
}

}  // namespace fbxsdk
