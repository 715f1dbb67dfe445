/*
 * Answers whether a property passes a tree of reference-counted queries, and lets connection lists
 * ask the same through the filter inside each query. The filter turns a connection point into a
 * property and hands it to its query. Class queries look at the object behind a root property,
 * while operators combine the answers of the operands they hold. Equality compares the unique ids
 * first, since the casts after that rely on them.
 */
#include "fbxsdk/objects/fbxquery.h"

#include "fbxsdk/objects/fbxobject.h"
#include "fbxsdk/objects/fbxpropertypage.h"

namespace fbxsdk {

namespace {

// Gives an invalid property for a null point or one without user data, which the filter then
// rejects.
FbxProperty PropertyOf(const FbxConnectionPoint* point) {
    const auto* connect = static_cast<const FbxPropertyConnect*>(point ? point->GetUserData() : nullptr);
    return connect ? FbxProperty(FbxPropertyHandle(connect->mPage, connect->mId)) : FbxProperty();
}

// The object whose root the property is, or null.
const FbxObject* ObjectOf(const FbxProperty& property) {
    return property.IsRoot() ? property.GetFbxObject() : nullptr;
}

}  // namespace

// ---- The filter of the connection lists

FbxConnectionPointFilter* FbxQuery::InternalFilter::Ref() {
    // The filter is a member of its query and has no count of its own, so holding the filter has
    // to hold the query.
    mQuery->Ref();
    return this;
}

void FbxQuery::InternalFilter::Unref() {
    mQuery->Unref();
}

bool FbxQuery::InternalFilter::IsValid(FbxConnectionPoint* point) const {
    const FbxProperty property = PropertyOf(point);
    return property.IsValid() && mQuery->IsValid(property);
}

// Null means that the class doesn't settle the answer. Otherwise the kind is the address of the
// class's info, or of kNoObject for a point that is no object's root, which keeps that case apart
// from null.
const void* FbxQuery::InternalFilter::GetKind(const FbxConnectionPoint* point) const {
    static constexpr char kNoObject = 0;
    if (!mQuery->GoesByClass()) return nullptr;
    const FbxObject* object = ObjectOf(PropertyOf(point));
    return object ? static_cast<const void*>(object->GetRuntimeClassId().GetInfo()) : &kNoObject;
}

bool FbxQuery::InternalFilter::IsEqual(FbxConnectionPointFilter* other) const {
    // Only queries have ids of their own, so the cast holds for equal ones.
    return other && GetUniqueId() == other->GetUniqueId() &&
           mQuery->IsEqual(static_cast<const InternalFilter*>(other)->mQuery);
}

// ---- Queries

bool FbxQuery::IsValid(const FbxProperty&) const {
    return true;
}

bool FbxQuery::IsEqual(const FbxQuery*) const {
    return false;
}

// The count starts at 1 for the creator, who therefore owes one Unref besides those matching later
// Ref calls.
void FbxQuery::Unref() {
    if (--mRefCount == 0) delete this;
}

// Adds its own hold on both operands; the caller's holds stay with the caller.
FbxQueryOperator::FbxQueryOperator(FbxQuery* first, EOperator type, FbxQuery* second)
    : mFirst(first), mSecond(second), mType(type) {
    mFirst->Ref();
    mSecond->Ref();
}

FbxQueryOperator::~FbxQueryOperator() {
    mFirst->Unref();
    mSecond->Unref();
}

bool FbxQueryOperator::IsValid(const FbxProperty& property) const {
    if (mType == eAnd) return mFirst->IsValid(property) && mSecond->IsValid(property);
    return mFirst->IsValid(property) || mSecond->IsValid(property);
}

// Operands are compared in order, so "a and b" doesn't equal "b and a".
bool FbxQueryOperator::IsEqual(const FbxQuery* other) const {
    if (other->GetUniqueId() != GetUniqueId()) return false;
    const auto* same = static_cast<const FbxQueryOperator*>(other);
    return mType == same->mType && mFirst->IsEqual(same->mFirst) && mSecond->IsEqual(same->mSecond);
}

FbxQueryOperatorUnary::FbxQueryOperatorUnary(FbxQuery* operand) : mOperand(operand) {
    mOperand->Ref();
}

FbxQueryOperatorUnary::~FbxQueryOperatorUnary() {
    mOperand->Unref();
}

// A negated class query also passes properties that are no root, since the class query refuses
// those.
bool FbxQueryOperatorUnary::IsValid(const FbxProperty& property) const {
    return !mOperand->IsValid(property);
}

bool FbxQueryOperatorUnary::IsEqual(const FbxQuery* other) const {
    return other->GetUniqueId() == GetUniqueId() &&
           mOperand->IsEqual(static_cast<const FbxQueryOperatorUnary*>(other)->mOperand);
}

bool FbxQueryClassId::IsValid(const FbxProperty& property) const {
    const FbxObject* object = ObjectOf(property);
    return object && object->IsRuntime(mClassId);
}

bool FbxQueryClassId::IsEqual(const FbxQuery* other) const {
    return other->GetUniqueId() == GetUniqueId() &&
           mClassId == static_cast<const FbxQueryClassId*>(other)->mClassId;
}

bool FbxQueryIsA::IsValid(const FbxProperty& property) const {
    const FbxObject* object = ObjectOf(property);
    return object && object->GetRuntimeClassId() == mClassId;
}

bool FbxQueryIsA::IsEqual(const FbxQuery* other) const {
    return other->GetUniqueId() == GetUniqueId() &&
           mClassId == static_cast<const FbxQueryIsA*>(other)->mClassId;
}

bool FbxQueryIsProperty::IsValid(const FbxProperty& property) const {
    return !property.IsRoot();
}

bool FbxQueryIsProperty::IsEqual(const FbxQuery* other) const {
    return other->GetUniqueId() == GetUniqueId();
}

}  // namespace fbxsdk
