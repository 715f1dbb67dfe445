// Gathers the objects of a document and of its sub-documents in the order in which they are written: an
// object comes after the one that it refers to.
#pragma once

#include <vector>

#include "fbxsdk/base/fbxdynamicarray.h"
#include "fbxsdk/base/fwd.h"
#include "fbxsdk/document/fbxdocument.h"

namespace fbxsdk {

struct KReferenceDepth {
    FbxObject* mObject;
    // The length of the object's chain of references: 0 when it refers to none.
    int mDepth;
};
using KReferenceDepths = FbxDynamicArray<KReferenceDepth>;

int ComputeReferenceDepth(const FbxObject* object);
// Puts the deeper objects behind the others and leaves the order alone otherwise.
void SortByReferenceDepth(KReferenceDepths& objects);

// The document and those inside it, each once and before its own. Documents that a file or a host nested in a
// circle, or by the thousand, do no harm.
std::vector<FbxDocument*> GetDocumentHierarchy(const FbxDocument* document);

// Adds the objects of class T that the filter takes. The pointer only selects T.
template <class T, class Filter>
void CollectObjectsByDepth(const FbxDocument* document, KReferenceDepths& objects, const T*,
                           const Filter& filter) {
    for (const FbxDocument* visited : GetDocumentHierarchy(document)) {
        for (T* object : visited->GetSrcObjects<T>()) {
            if (filter(object)) objects.PushBack({object, ComputeReferenceDepth(object)});
        }
    }
    SortByReferenceDepth(objects);
}

}  // namespace fbxsdk
