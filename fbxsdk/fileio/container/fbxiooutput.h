// Where the container's encoders put their bytes: a buffer in front of the stream, so that small writes and
// the later completion of record headers stay in memory. A stream that takes less than it is given sets the
// status.
#pragma once

#include <cstddef>
#include <cstdint>
#include <cstring>
#include <memory>

#include "fbxsdk/base/fbxlargepages.h"
#include "fbxsdk/base/fbxstatus.h"

namespace fbxsdk {

class FbxChainedFile;

class FbxIOOutput {
public:
    explicit FbxIOOutput(FbxStatus& status) : mStatus(status) {}

    // Goes on where the stream stands; null for no stream. What the last one did not get yet is lost.
    void SetStream(FbxChainedFile* stream);

    // Goes on where this output stood, after the stream was used for something else.
    void Resume();

    // The position in the stream of the next byte written.
    std::int64_t Tell() const { return mStart + static_cast<std::int64_t>(mUsed); }

    void Write(const void* data, std::size_t size);
    void Write(char character) { *Reserve(1) = character, Commit(1); }
    void Fill(char character, std::size_t count);

    // Room for `size` bytes, at most kReserveLimit, of which Commit takes what was really written.
    static constexpr std::size_t kReserveLimit = 64 * 1024;
    char* Reserve(std::size_t size) {
        if (kCapacity - mUsed < size) Flush();
        return mBuffer.get() + mUsed;
    }
    void Commit(std::size_t size) { mUsed += size; }

    // Replaces bytes written earlier.
    void Patch(std::int64_t position, const void* data, std::size_t size);

    // Hands everything to the stream; false when it failed now or before.
    bool Flush();

private:
    static constexpr std::size_t kCapacity = 1024 * 1024;

    struct ReleasePages {
        void operator()(char* pages) const { FbxReleaseLargePages(pages); }
    };

    void Fail();

    FbxStatus& mStatus;
    FbxChainedFile* mStream = nullptr;
    // Allocated with the first stream, in a large page: new small ones would cost more than what they hold.
    std::unique_ptr<char[], ReleasePages> mBuffer;
    std::int64_t mStart = 0;
    std::size_t mUsed = 0;
    bool mFailed = false;
};

}  // namespace fbxsdk
