// Which objects of a class are alive: a member of the class that lists its object for as long as it exists,
// so that somebody with a plain pointer can ask whether there still is an object behind it. One thread at a
// time.
#pragma once

#include <functional>
#include <unordered_set>

#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

template <class T>
class FBX_SHARED FbxLivingObjects {
public:
    explicit FbxLivingObjects(const T* object) : mObject(object) { Living().insert(object); }
    ~FbxLivingObjects() {
        Living().erase(mObject);
        ++sEndedCount;
        // The memory may belong to an allocator that goes with the last object.
        if (Living().empty()) Living() = Set();
    }
    FbxLivingObjects(const FbxLivingObjects&) = delete;
    FbxLivingObjects& operator=(const FbxLivingObjects&) = delete;

    static bool Has(const void* object) { return Living().count(object) != 0; }
    // As long as it stays, whatever was alive still is.
    static std::size_t GetEndedCount() { return sEndedCount; }

private:
    using Set = std::unordered_set<const void*, std::hash<const void*>, std::equal_to<const void*>,
                                   FbxAllocator<const void*>>;
    static Set& Living() {
        static FbxImmortal<Set> living;
        return *living;
    }

    static inline std::size_t sEndedCount = 0;
    const void* mObject;
};

}  // namespace fbxsdk
