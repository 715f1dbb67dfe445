#include "fbxsdk/fileio/fbx/fbxbinarydata.h"

#include <algorithm>
#include <cstring>
#include <new>

namespace fbxsdk {

bool FbxBinaryBlobReader::GetNextChunk(const void*& data, int& size, int maxChunkSize) {
    if (!data) mPosition = 0;
    if (mPosition >= mBlob.Size()) return false;
    data = static_cast<const char*>(mBlob.Access()) + mPosition;
    size = std::min(mBlob.Size() - mPosition, maxChunkSize);
    mPosition += size;
    return true;
}

bool FbxBinaryBlobTarget::Initialize(int size) {
    if (size < 0) return false;
    mPosition = 0;
    try {
        // All zeros, in case that the file holds fewer bytes than it says.
        mBlob = FbxBlob(size);
    } catch (const std::bad_alloc&) {
        return false;
    }
    return true;
}

bool FbxBinaryBlobTarget::AppendData(const void* data, int size) {
    if (size < 0 || size > mBlob.Size() - mPosition) return false;
    if (size > 0) std::memcpy(static_cast<char*>(mBlob.Modify()) + mPosition, data, std::size_t(size));
    mPosition += size;
    return true;
}

}  // namespace fbxsdk
