// The question behind an FbxCriteria: whether a property, or the object whose root it is, passes. Queries are
// shared by reference count; each carries the filter through which connection lists ask it.
#pragma once

#include "fbxsdk/objects/fbxclassid.h"
#include "fbxsdk/objects/fbxconnectionpoint.h"
#include "fbxsdk/objects/fbxcriteria.h"

namespace fbxsdk {

// Passes everything.
class FbxQuery {
public:
    FbxQuery() : mFilter(this) {}
    FbxQuery(const FbxQuery&) = delete;
    FbxQuery& operator=(const FbxQuery&) = delete;

    virtual int GetUniqueId() const { return 0x14000000; }
    virtual bool IsValid(const FbxProperty& property) const;
    virtual bool IsEqual(const FbxQuery* other) const;
    // Whether the answer follows from the run-time class of the object whose root it is, if any.
    virtual bool GoesByClass() const { return false; }

    FbxConnectionPointFilter* GetFilter() { return &mFilter; }
    void Ref() { ++mRefCount; }
    // Destroys the query when nobody holds it any more.
    void Unref();

protected:
    virtual ~FbxQuery() = default;

private:
    class InternalFilter : public FbxConnectionPointFilter {
    public:
        explicit InternalFilter(FbxQuery* query) : mQuery(query) {}
        FbxConnectionPointFilter* Ref() override;
        void Unref() override;
        int GetUniqueId() const override { return mQuery->GetUniqueId(); }
        bool IsValid(FbxConnectionPoint* point) const override;
        bool IsEqual(FbxConnectionPointFilter* other) const override;
        const void* GetKind(const FbxConnectionPoint* point) const override;

    private:
        FbxQuery* mQuery;
    };

    InternalFilter mFilter;
    unsigned mRefCount = 1;
};

class FbxQueryOperator : public FbxQuery {
public:
    enum EOperator : int { eAnd = 0, eOr = 1 };

    FbxQueryOperator(FbxQuery* first, EOperator type, FbxQuery* second);
    int GetUniqueId() const override { return 0x14000001; }
    // The second one is asked only when the first leaves it open.
    bool IsValid(const FbxProperty& property) const override;
    bool IsEqual(const FbxQuery* other) const override;

protected:
    ~FbxQueryOperator() override;

private:
    FbxQuery* mFirst;
    FbxQuery* mSecond;
    EOperator mType;
};

// Passes what the operand doesn't.
class FbxQueryOperatorUnary : public FbxQuery {
public:
    explicit FbxQueryOperatorUnary(FbxQuery* operand);
    int GetUniqueId() const override { return 0x14000002; }
    bool IsValid(const FbxProperty& property) const override;
    bool IsEqual(const FbxQuery* other) const override;

protected:
    ~FbxQueryOperatorUnary() override;

private:
    FbxQuery* mOperand;
};

// Passes the root property of objects whose run-time class is the class or derives from it.
class FbxQueryClassId : public FbxQuery {
public:
    explicit FbxQueryClassId(const FbxClassId& classId) : mClassId(classId) {}
    int GetUniqueId() const override { return 0x14000003; }
    bool IsValid(const FbxProperty& property) const override;
    bool IsEqual(const FbxQuery* other) const override;
    bool GoesByClass() const override { return true; }

private:
    FbxClassId mClassId;
};

// The same for exactly the class.
class FbxQueryIsA : public FbxQuery {
public:
    explicit FbxQueryIsA(const FbxClassId& classId) : mClassId(classId) {}
    int GetUniqueId() const override { return 0x14000004; }
    bool IsValid(const FbxProperty& property) const override;
    bool IsEqual(const FbxQuery* other) const override;
    bool GoesByClass() const override { return true; }

private:
    FbxClassId mClassId;
};

// Passes properties that are no object's root.
class FbxQueryIsProperty : public FbxQuery {
public:
    int GetUniqueId() const override { return 0x14000005; }
    bool IsValid(const FbxProperty& property) const override;
    bool IsEqual(const FbxQuery* other) const override;
};

}  // namespace fbxsdk
