/*
 * Creates, compares, copies and destroys values known only by an untyped pointer and an EFbxType.
 * FbxVisitType turns the runtime type into the T of a lambda, so the pointer must really refer to
 * a value of that type. FbxTypeConstruct and FbxTypeDestruct work in storage that the caller
 * provides.
 */
#include "fbxsdk/objects/fbxpropertytypes.h"

#include <memory>
#include <new>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/objects/fbxtypevisit.h"

namespace fbxsdk {

void* FbxTypeAllocate(EFbxType type) {
    void* value = nullptr;
    FbxVisitType(type, [&]<class T>() { value = FbxNew<T>(); });
    return value;
}

bool FbxTypeDeallocate(EFbxType type, void* value) {
    return FbxVisitType(type, [&]<class T>() { FbxDelete(static_cast<T*>(value)); });
}

bool FbxTypeCompare(const void* a, const void* b, EFbxType type) {
    bool equal = false;
    FbxVisitType(type, [&]<class T>() { equal = *static_cast<const T*>(a) == *static_cast<const T*>(b); });
    // References never compare equal, so FbxPropertyPage::Set stores one even when it matches the
    // inherited value.
    return equal && type != eFbxReference;
}

bool FbxTypeConstruct(EFbxType type, void* place) {
    return FbxVisitType(type, [&]<class T>() { ::new (place) T(); });
}

bool FbxTypeDestruct(EFbxType type, void* value) {
    return FbxVisitType(type, [&]<class T>() { std::destroy_at(static_cast<T*>(value)); });
}

bool FbxTypeAssign(EFbxType type, void* destination, const void* source) {
    return FbxVisitType(type,
                        [&]<class T>() { *static_cast<T*>(destination) = *static_cast<const T*>(source); });
}

}  // namespace fbxsdk
