// A group of objects. An object is a member exactly when it is connected as a source of the collection's root
// property: the collection stores nothing itself and owns no member. Members stand in connection order.
// One thread at a time, like the whole object model.
#pragma once

#include "fbxsdk/objects/fbxcriteria.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class FbxCollection : public FbxObject {
    FBX_OBJECT(FbxCollection, FbxObject);

public:
    // Disconnects every member; they live on.
    virtual bool Clear();
    // Appends the object. An object that is added twice stands twice among the members.
    virtual bool AddMember(FbxObject* member);
    virtual bool RemoveMember(FbxObject* member);
    virtual bool IsMember(const FbxObject* member) const;
    // Selects or deselects every member, in member order.
    virtual void SetSelectedAll(bool selected);

    int GetMemberCount() const;
    int GetMemberCount(const FbxCriteria& criteria) const;
    // Null when the index is out of range.
    FbxObject* GetMember(int index = 0) const;
    FbxObject* GetMember(const FbxCriteria& criteria, int index = 0) const;

    // The members of one class and its derived classes.
    template <class T>
    int GetMemberCount() const {
        return GetMemberCount(FbxCriteria::ObjectType(T::ClassId));
    }
    template <class T>
    T* GetMember(int index = 0) const {
        return static_cast<T*>(GetMember(FbxCriteria::ObjectType(T::ClassId), index));
    }
};

}  // namespace fbxsdk
