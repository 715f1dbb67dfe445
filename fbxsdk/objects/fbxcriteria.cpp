/*
 * Hands out filter queries so that equal questions share one query object. The factories and
 * operators pick the slot for their question and pass it to Remembered, which makes the query on
 * first use and returns a counted copy. Combinations are keyed by their operands' query pointers,
 * so sharing among the simple queries carries over to whole expressions. The cache is made on
 * first use, and again after FreeGlobalCache.
 */
#include "fbxsdk/objects/fbxcriteria.h"

#include <map>
#include <memory>
#include <tuple>
#include <unordered_map>
#include <utility>

#include "fbxsdk/base/fbximmortal.h"
#include "fbxsdk/objects/fbxclassidinfo.h"
#include "fbxsdk/objects/fbxquery.h"

namespace fbxsdk {

namespace {

// Remembers every query that was asked for, so that each question has one query object.
struct CriteriaCache {
    FbxCriteria mNoObjectType;
    // By the class's descriptor.
    std::unordered_map<const FbxClassIdInfo*, FbxCriteria> mStrictObjectTypes;
    FbxCriteria mIsProperty;
    // By the operands' queries, which the remembered criteria keeps alive.
    std::map<std::tuple<FbxQueryOperator::EOperator, FbxQuery*, FbxQuery*>, FbxCriteria> mOperators;
    std::map<FbxQuery*, FbxCriteria> mNots;

    static CriteriaCache& Get() {
        if (!*mCache) *mCache = std::make_unique<CriteriaCache>();
        return **mCache;
    }

    static FbxImmortal<std::unique_ptr<CriteriaCache>> mCache;
};
FbxImmortal<std::unique_ptr<CriteriaCache>> CriteriaCache::mCache;

// Takes the slot by reference because a map lookup creates an empty entry, which is filled here.
// The new query's first reference ends up with the slot; the returned copy adds its own.
template <class MakeQuery>
FbxCriteria Remembered(FbxCriteria& criteria, MakeQuery makeQuery) {
    if (!criteria.GetQuery()) criteria = FbxCriteria(makeQuery());
    return criteria;
}

FbxCriteria Combined(const FbxCriteria& first, FbxQueryOperator::EOperator type, const FbxCriteria& second) {
    FbxQuery* a = first.GetQuery();
    FbxQuery* b = second.GetQuery();
    // An empty operand makes the result empty and leaves no entry in the cache.
    if (!a || !b) return {};
    // Operand order is part of the key: for different operands, a && b and b && a are two queries.
    return Remembered(CriteriaCache::Get().mOperators[{type, a, b}],
                      [=] { return new FbxQueryOperator(a, type, b); });
}

}  // namespace

FbxCriteria FbxCriteria::ObjectType(const FbxClassId& classId) {
    // This slot sits in the class's descriptor, which FreeGlobalCache doesn't touch.
    const FbxClassIdInfo* info = classId.GetInfo();
    return Remembered(info ? info->mObjectType : CriteriaCache::Get().mNoObjectType,
                      [&] { return new FbxQueryClassId(classId); });
}

FbxCriteria FbxCriteria::ObjectTypeStrict(const FbxClassId& classId) {
    return Remembered(CriteriaCache::Get().mStrictObjectTypes[classId.GetInfo()],
                      [&] { return new FbxQueryIsA(classId); });
}

FbxCriteria FbxCriteria::IsProperty() {
    return Remembered(CriteriaCache::Get().mIsProperty, [] { return new FbxQueryIsProperty; });
}

void FbxCriteria::FreeGlobalCache() {
    CriteriaCache::mCache->reset();
}

FbxCriteria::FbxCriteria(const FbxCriteria& other) : mQuery(other.mQuery) {
    if (mQuery) mQuery->Ref();
}

FbxCriteria::~FbxCriteria() {
    if (mQuery) mQuery->Unref();
}

FbxCriteria& FbxCriteria::operator=(const FbxCriteria& other) {
    // Copying first takes the new reference before the old one is dropped, so self-assignment
    // works.
    FbxCriteria copy(other);
    std::swap(mQuery, copy.mQuery);
    return *this;
}

FbxCriteria FbxCriteria::operator&&(const FbxCriteria& other) const {
    return Combined(*this, FbxQueryOperator::eAnd, other);
}

FbxCriteria FbxCriteria::operator||(const FbxCriteria& other) const {
    return Combined(*this, FbxQueryOperator::eOr, other);
}

FbxCriteria FbxCriteria::operator!() const {
    if (!mQuery) return {};
    return Remembered(CriteriaCache::Get().mNots[mQuery],
                      [this] { return new FbxQueryOperatorUnary(mQuery); });
}

}  // namespace fbxsdk
