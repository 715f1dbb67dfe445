// Gathers the objects of a document and of its sub-documents in the order in which they are written: an
// object comes after the one that it refers to.
#pragma once

#include "fbxsdk/base/fbxdynamicarray.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/fileio/fbx/ktypedefinition.h"

namespace fbxsdk {

struct KReferenceDepth {
    FbxObject* mObject;
    // The length of the object's chain of references: 0 when it refers to none.
    int mDepth;
};
using KReferenceDepths = FbxDynamicArray<KReferenceDepth>;

int ComputeReferenceDepth(const FbxObject* object);
// Puts the object behind every one of its depth or less.
void InsertByDepth(KReferenceDepths& objects, FbxObject* object);

// What a collection takes.
struct CollectAll {
    bool operator()(const FbxObject*) const { return true; }
};
struct CollectExcept {
    bool operator()(const FbxObject* object) const { return object != mExcept; }
    const FbxObject* mExcept;
};
// Savable objects of a type that has no writer of its own.
struct CollectGenericObject {
    bool operator()(const FbxObject* object) const;
    const KTypeDefinition* mDefinitions;
};

// Appends the objects of class T that the filter takes. The pointer only selects T.
template <class T, class Filter>
void CollectObjectsByDepth(const FbxDocument* document, KReferenceDepths& objects, const T* selector,
                           const Filter& filter) {
    if (!document) return;
    for (int i = 0, count = document->GetSrcObjectCount<T>(); i < count; ++i) {
        T* object = document->GetSrcObject<T>(i);
        if (filter(object)) InsertByDepth(objects, object);
    }
    for (int i = 0, count = document->GetSrcObjectCount<FbxDocument>(); i < count; ++i)
        CollectObjectsByDepth(document->GetSrcObject<FbxDocument>(i), objects, selector, filter);
}

}  // namespace fbxsdk
