/*
 * Keeps one function for each direction, reading and writing, and calls it with the host's user
 * data. Registering stores both as integers under an index, and Trigger looks them up by that
 * index and casts them back to their types before the call. The two Trigger overloads stand for
 * the two directions: one passes bytes to the read function, the other passes pointers for the
 * write function to fill.
 */
#include "fbxsdk/fileio/fbxembeddedfilecallback.h"

namespace fbxsdk {

int FbxEmbeddedFileCallback::Register(int& id, std::uint64_t function, void* userData) {
    if (!function) return -1;
    const auto data = reinterpret_cast<std::uint64_t>(userData);
    // A negative id means that this direction has no function yet. Otherwise the slot is
    // overwritten in place, so the index that the host received earlier stays valid.
    if (id < 0) {
        id = AddCallback(function, data);
    } else {
        mFunctions[id] = function;
        mUserData[id] = data;
    }
    return id;
}

int FbxEmbeddedFileCallback::RegisterReadFunction(ReadFunction function, void* userData) {
    return Register(mReadId, reinterpret_cast<std::uint64_t>(function), userData);
}

int FbxEmbeddedFileCallback::RegisterWriteFunction(WriteFunction function, void* userData) {
    return Register(mWriteId, reinterpret_cast<std::uint64_t>(function), userData);
}

FbxCallback::State FbxEmbeddedFileCallback::Trigger(const char* fileName, const void* data,
                                                    std::size_t size) {
    std::uint64_t function = 0;
    std::uint64_t userData = 0;
    if (!GetCallback(mReadId, function, userData) || !function) return 0;
    return reinterpret_cast<ReadFunction>(function)(reinterpret_cast<void*>(userData), mDataHint, fileName,
                                                    data, size);
}

FbxCallback::State FbxEmbeddedFileCallback::Trigger(const char* fileName, const void** data,
                                                    std::size_t* size) {
    std::uint64_t function = 0;
    std::uint64_t userData = 0;
    if (!GetCallback(mWriteId, function, userData) || !function) return 0;
    return reinterpret_cast<WriteFunction>(function)(reinterpret_cast<void*>(userData), mDataHint, fileName,
                                                     data, size);
}

FbxObject& FbxEmbeddedFileCallback::Copy(const FbxObject& other) {
    if (!Copyable(other)) return *this;
    FbxCallback::Copy(other);
    const auto& source = static_cast<const FbxEmbeddedFileCallback&>(other);
    // The ids are indexes into the two arrays, so they must be copied together with them.
    mReadId = source.mReadId;
    mWriteId = source.mWriteId;
    mFunctions = source.mFunctions;
    mUserData = source.mUserData;
    return *this;
}

}  // namespace fbxsdk
