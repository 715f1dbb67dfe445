// The run-time class of an object: its name, parent, creator and the type names under which files store it.
// An FbxClassId is a plain pointer to a descriptor that the class registry owns (see FbxManager); it is valid
// only while a manager lives. Nothing here is guarded by a lock.
#pragma once

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

struct FbxClassIdInfo;

// Makes an object of a class; `from` is the object whose values the new one inherits, or null.
using FbxObjectCreator = FbxObject* (*)(FbxManager& manager, const char* name, const FbxObject* from);

class FbxClassId {
public:
    constexpr FbxClassId() = default;
    constexpr explicit FbxClassId(FbxClassIdInfo* info) : mInfo(info) {}
    // Allocates a new descriptor; it lives until Destroy.
    FbxClassId(const char* name, const FbxClassId& parent, FbxObjectCreator creator, const char* fileTypeName,
               const char* fileSubTypeName);

    // Releases the descriptor that all copies share, and makes this id null.
    void Destroy();

    bool IsValid() const { return mInfo != nullptr; }
    // What identifies the class.
    const FbxClassIdInfo* GetInfo() const { return mInfo; }
    // The class name, "" for the null id.
    const char* GetName() const;
    FbxClassId GetParent() const;
    // Whether this class is the other one or derives from it.
    bool Is(const FbxClassId& other) const;

    // Calls the creator; null without one.
    FbxObject* Create(FbxManager& manager, const char* name, const FbxObject* from) const;
    // Replaces the creator.
    bool Override(FbxObjectCreator creator);

    // The type name in files; with `askAncestors` the first non-empty one from this class upwards.
    const char* GetFbxFileTypeName(bool askAncestors = false) const;
    const char* GetFbxFileSubTypeName() const;
    bool SetFbxFileTypeName(const char* name);
    bool SetFbxFileSubTypeName(const char* name);
    // The prefix of object names in older file layouts ("Model::"), from the nearest class that has one.
    const char* GetObjectTypePrefix() const;
    void SetObjectTypePrefix(const char* prefix);

    // Where the root of the class's default values is kept; null for the null id.
    FbxPropertyHandle* GetRootClassDefaultPropertyHandle() const;

    // The number of living objects of the class; each returns the resulting count.
    unsigned ClassInstanceIncRef() const;
    unsigned ClassInstanceDecRef() const;
    unsigned GetInstanceRef() const;

    friend constexpr bool operator==(const FbxClassId& a, const FbxClassId& b) { return a.mInfo == b.mInfo; }
    friend constexpr bool operator!=(const FbxClassId& a, const FbxClassId& b) { return a.mInfo != b.mInfo; }

private:
    FbxClassIdInfo* mInfo = nullptr;
};

// Orders classes by name, byte by byte.
struct FbxClassIdCompareName {
    using is_transparent = void;
    bool operator()(const FbxClassId& a, const FbxClassId& b) const { return (*this)(a.GetName(), b); }
    bool operator()(const char* a, const FbxClassId& b) const;
    bool operator()(const FbxClassId& a, const char* b) const;
};

// The pair of names under which files store a class.
struct FbxFileTypeKey {
    FbxFileTypeKey(const char* typeName, const char* subTypeName)
        : mTypeName(typeName), mSubTypeName(subTypeName) {}
    FbxFileTypeKey(const FbxClassId& id)
        : mTypeName(id.GetFbxFileTypeName()), mSubTypeName(id.GetFbxFileSubTypeName()) {}

    const char* mTypeName;
    const char* mSubTypeName;
};

// Orders classes by their own file type name, then by their own sub-type name.
struct FbxClassIdCompareTypeName {
    using is_transparent = void;
    bool operator()(const FbxFileTypeKey& a, const FbxFileTypeKey& b) const;
};

}  // namespace fbxsdk
