// One typed value, shared by reference count: page entries hold such records, and so do evaluation results.
// The value lies inside the record, but for a matrix, which has a block of its own.
#pragma once

#include <cstddef>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxtypeof.h"

namespace fbxsdk {

class FbxPropertyValue : public FbxHeapObject {
public:
    // A new record with count 0: who keeps it calls IncRef, and DecRef in the end.
    static FbxPropertyValue* Create(const void* data, EFbxType type);

    // Takes over a copy of the value, when one is given. A reference always starts as null.
    FbxPropertyValue(const void* data, EFbxType type);
    ~FbxPropertyValue();
    FbxPropertyValue(const FbxPropertyValue&) = delete;
    FbxPropertyValue& operator=(const FbxPropertyValue&) = delete;

    // A separate record with an equal value, a null reference for a reference.
    FbxPropertyValue* Clone() const;

    EFbxType GetType() const { return mType; }
    // The stored value, null for a type without values.
    const void* GetData() const {
        if (!IsInline()) return mBlock;
        return mType == eFbxUndefined ? nullptr : mInline;
    }

    // Converts between the stored and the given type; false, and nothing changed, when that can't be done.
    bool Get(void* destination, EFbxType type) const;
    bool Set(const void* source, EFbxType type);
    template <class T>
    T Get() const {
        T value{};
        Get(&value, FbxTypeOf<T>());
        return value;
    }
    template <class T>
    bool Set(const T& value) {
        return Set(&value, FbxTypeOf<T>());
    }

    std::size_t GetSizeOf() const { return FbxTypeSizeOf(mType); }
    int GetComponentCount() const { return FbxTypeComponentCount(mType); }

    void IncRef() { ++mRefCount; }
    // Destroys the record when nobody holds it any more.
    void DecRef();
    int GetRef() const { return mRefCount; }
    // Destroys the record whatever its count.
    void Destroy() { delete this; }

private:
    static constexpr std::size_t kInlineSize = 32;

    bool IsInline() const { return mType != eFbxDouble4x4; }
    void* Data() { return const_cast<void*>(GetData()); }

    int mRefCount = 0;
    EFbxType mType;
    union {
        alignas(8) unsigned char mInline[kInlineSize];
        void* mBlock;
    };
};

}  // namespace fbxsdk
