/*
 * Hands out the bytes of a blob or an open file in chunks, and collects such chunks in memory or
 * in a new file. A reader starts again when it gets null data, and otherwise goes on from its own
 * position. A target needs Initialize before AppendData, and the file target also needs Finish.
 */
#include "fbxsdk/fileio/fbx/fbxbinarydata.h"

#include <algorithm>

#include "fbxsdk/base/fbxpathutils.h"

namespace fbxsdk {

bool FbxBinaryBlobReader::GetNextChunk(const void*& data, int& size, int maxChunkSize) {
    if (!data) mPosition = 0;
    if (mPosition >= mBlob.Size()) return false;
    data = static_cast<const char*>(mBlob.Access()) + mPosition;
    size = std::min(mBlob.Size() - mPosition, maxChunkSize);
    mPosition += size;
    return true;
}

bool FbxBinaryFileReader::GetNextChunk(const void*& data, int& size, int maxChunkSize) {
    if (!data) {
        // File position and buffer must go back together, since FillBuffer takes the file's own
        // position as the place of what it reads.
        mFile.Seek(0);
        mPosition = mBufferStart = 0;
        mBuffer.clear();
    }
    if (mPosition >= mSize) return false;
    const auto countLeft = [this] { return mBufferStart + std::int64_t(mBuffer.size()) - mPosition; };
    if (countLeft() <= 0 && !FillBuffer(maxChunkSize)) return false;
    data = mBuffer.data() + (mPosition - mBufferStart);
    size = static_cast<int>(std::min<std::int64_t>({countLeft(), maxChunkSize, mSize - mPosition}));
    mPosition += size;
    return size > 0;
}

bool FbxBinaryFileReader::FillBuffer(int maxChunkSize) {
    // Chunks of 1000 bytes give a buffer of 524000. The chunk size must be above zero, as it
    // divides here.
    constexpr int kBufferSize = 524288;
    // Whole chunks, so that only the last one of the file can be short.
    const int size = maxChunkSize > kBufferSize ? kBufferSize : kBufferSize - kBufferSize % maxChunkSize;
    mBuffer.resize(std::size_t(size));
    mBufferStart = mFile.Tell();
    mBuffer.resize(mFile.Read(mBuffer.data(), mBuffer.size()));
    return !mBuffer.empty();
}

bool FbxBinaryBlobTarget::Initialize(int size) {
    if (size < 0) return false;
    // The file may hold fewer bytes than it says.
    mMaxSize = static_cast<std::size_t>(size);
    mBytes.clear();
    return true;
}

bool FbxBinaryBlobTarget::AppendData(const void* data, int size) {
    // The difference can't wrap, since no append goes beyond mMaxSize.
    if (size < 0 || std::size_t(size) > mMaxSize - mBytes.size()) return false;
    const char* bytes = static_cast<const char*>(data);
    mBytes.insert(mBytes.end(), bytes, bytes + size);
    return true;
}

bool FbxBinaryFileTarget::Initialize(int size) {
    mFile.Close();
    // Counts down to zero; surplus bytes make it negative, which Finish refuses just like missing
    // ones.
    mMissing = size;
    return size >= 0 && FbxPathUtils::Create(FbxPathUtils::GetFolderName(mPath)) &&
           mTarget.Create(mPath, 0666) && mFile.Open(mTarget.GetPath(), FbxFile::eWrite);
}

bool FbxBinaryFileTarget::AppendData(const void* data, int size) {
    if (!mFile.IsOpen() || size < 0) return false;
    mMissing -= size;
    return mFile.Write(data, std::size_t(size)) == std::size_t(size);
}

bool FbxBinaryFileTarget::Finish() {
    return mFile.IsOpen() && mFile.Close() && mMissing == 0 && mTarget.Commit();
}

}  // namespace fbxsdk
