// The property templates of a file being read: for each class an object that holds the values which the
// file's objects of that class leave out. The map owns its template objects, which belong to no document.
#pragma once

#include <unordered_map>
#include <vector>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/fileio/container/fbxreadbudget.h"
#include "fbxsdk/objects/fbxclassid.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

class ClassTemplateMap {
public:
    ClassTemplateMap() = default;
    ClassTemplateMap(const ClassTemplateMap&) = delete;
    ClassTemplateMap& operator=(const ClassTemplateMap&) = delete;
    ~ClassTemplateMap() { Clear(); }

    // Takes the template over, or destroys it when the class has one already. False for an invalid class.
    bool AddClassId(const FbxClassId& classId, FbxObject* templateObject);
    // Gives the object what the template of exactly its class sets and the object doesn't. False without one.
    bool MergeWithTemplate(FbxObject* object) const;
    // Whether the property itself sets any flag.
    static bool HasModifiedFlags(const FbxProperty& property);
    void Clear();

    // What merging and cloning may take; anything without one.
    void SetBudget(FbxReadBudget* budget) { mBudget = budget; }
    bool HasRoom(std::uint64_t size) const { return !mBudget || mBudget->Take(size); }

private:
    struct Template {
        FbxObject* mObject;
        // What it sets itself, which is mostly nothing.
        std::vector<FbxPropertyHandle> mOverridden;
        // The bytes of its texts, which each object gets a copy of.
        std::uint64_t mTextSize = 0;
    };

    std::unordered_map<const FbxClassIdInfo*, Template> mTemplates;
    FbxReadBudget* mBudget = nullptr;
};

// A new object named `name`, merged with its class's template: a reference clone of `reference`, or, without
// one or when it can't be cloned, an object of the class. Null when none can be made.
FbxObject* CreateOrCloneReference(FbxManager& manager, const char* name, FbxObject* reference,
                                  const FbxClassId& classId, const ClassTemplateMap& templates);

// The same for a fixed class, or one derived from it; a reference of another class doesn't count.
template <class T>
T* CreateOrCloneReference(FbxManager& manager, const char* name, FbxObject* reference,
                          const ClassTemplateMap& templates, const FbxClassId& classId = T::ClassId) {
    if (reference && !reference->template Is<T>()) reference = nullptr;
    FbxObject* object = CreateOrCloneReference(manager, name, reference, classId, templates);
    return object && object->template Is<T>() ? static_cast<T*>(object) : nullptr;
}

}  // namespace fbxsdk
