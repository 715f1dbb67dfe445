// A shared filter for the far ends of connections: objects of a class, plain properties, or a combination.
// The same question always gives the same query object (a process-wide cache keeps them), so that connection
// lists recognise it and can keep what it selected. One thread at a time.
#pragma once

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

class FbxQuery;

class FbxCriteria {
public:
    // Objects of the class and of classes derived from it.
    static FbxCriteria ObjectType(const FbxClassId& classId);
    // Objects of exactly the class.
    static FbxCriteria ObjectTypeStrict(const FbxClassId& classId);
    // Properties that are no object's root.
    static FbxCriteria IsProperty();
    // Empties the cache; criteria that others still hold stay usable.
    static void FreeGlobalCache();

    FbxCriteria() = default;
    // Takes over the caller's reference.
    explicit FbxCriteria(FbxQuery* query) : mQuery(query) {}
    FbxCriteria(const FbxCriteria& other);
    FbxCriteria(FbxCriteria&& other) noexcept : mQuery(other.mQuery) { other.mQuery = nullptr; }
    ~FbxCriteria();
    FbxCriteria& operator=(const FbxCriteria& other);

    FbxCriteria operator&&(const FbxCriteria& other) const;
    FbxCriteria operator||(const FbxCriteria& other) const;
    FbxCriteria operator!() const;

    FbxQuery* GetQuery() const { return mQuery; }

private:
    FbxQuery* mQuery = nullptr;
};

}  // namespace fbxsdk
