#include "fbxsdk/fileio/container/fbxiocontent.h"

#include <algorithm>

#include "fbxsdk/fileio/container/fbxchainedfile.h"

namespace fbxsdk {

void FbxIOContent::SetStream(FbxChainedFile* stream) {
    Clear();
    mStream = stream;
    std::int64_t size = stream->GetSize();
    mSize = size > 0 ? static_cast<std::uint64_t>(size) : 0;
}

void FbxIOContent::SetStream(FbxChainedFile* stream, std::int64_t from) {
    if (!mStream) SetStream(stream);
    mStream = stream;
    mLoaded = std::min(mSize, static_cast<std::uint64_t>(from));
}

std::string_view FbxIOContent::Load(std::uint64_t end) {
    end = std::min(end, mSize);
    if (end > mLoaded) {
        // Not initialised: the system gives memory only to what is really read.
        if (!mBytes) mBytes = {FbxLargePageAllocator<char>().allocate(mSize), Release{mSize}};
        mStream->Seek(static_cast<std::int64_t>(mLoaded));
        // A caller's stream may hand out less at a time than it is asked for.
        while (std::size_t got = mStream->Read(mBytes.get() + mLoaded, end - mLoaded))
            mLoaded += got;
        // The file is shorter than it said.
        if (mLoaded < end) mSize = end = mLoaded;
    }
    return std::string_view(mBytes.get(), end);
}

}  // namespace fbxsdk
