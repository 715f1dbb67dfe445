// A pointer to an object that somebody else may destroy: it reads as null from the moment the object's
// destruction starts. Copy it and keep it as a plain member. Objects that nobody refers to pay nothing.
// Not for FbxArray, which moves its elements byte by byte.
#pragma once

#include <utility>

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// What an object and the weak pointers to it share. The object drops its hold when it dies.
struct FbxWeakRecord {
    int users = 0;
    bool alive = true;
};

// The object's record with one more user; made on first use. Null for a null object.
FbxWeakRecord* FbxAcquireWeakRecord(const FbxObject* object);
void FbxReleaseWeakRecord(FbxWeakRecord* record);

template <class T>
class FbxWeakPtr {
public:
    FbxWeakPtr() = default;
    FbxWeakPtr(T* object) : mObject(object), mRecord(FbxAcquireWeakRecord(object)) {}
    FbxWeakPtr(const FbxWeakPtr& other) : mObject(other.mObject), mRecord(other.mRecord) {
        if (mRecord) ++mRecord->users;
    }
    FbxWeakPtr(FbxWeakPtr&& other) noexcept
        : mObject(std::exchange(other.mObject, nullptr)), mRecord(std::exchange(other.mRecord, nullptr)) {}
    ~FbxWeakPtr() { FbxReleaseWeakRecord(mRecord); }

    FbxWeakPtr& operator=(FbxWeakPtr other) noexcept {
        std::swap(mObject, other.mObject);
        std::swap(mRecord, other.mRecord);
        return *this;
    }

    // The object, or null when there is none or it is gone.
    T* Get() const { return mRecord && mRecord->alive ? mObject : nullptr; }
    operator T*() const { return Get(); }
    T* operator->() const { return Get(); }
    T& operator*() const { return *Get(); }

private:
    T* mObject = nullptr;
    FbxWeakRecord* mRecord = nullptr;
};

}  // namespace fbxsdk
