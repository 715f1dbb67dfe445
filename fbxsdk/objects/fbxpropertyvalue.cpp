/*
 * Stores, converts and frees one typed value, with FbxTypeCopy doing the conversions for Get and
 * Set. The type is settled before storage is made, because construction, destruction and access
 * all ask IsInline() which union member is in use.
 */
#include "fbxsdk/objects/fbxpropertyvalue.h"

#include "fbxsdk/objects/fbxpropertytypes.h"
#include "fbxsdk/objects/fbxtypecopy.h"

namespace fbxsdk {

FbxPropertyValue* FbxPropertyValue::Create(const void* data, EFbxType type) {
    return new FbxPropertyValue(data, type);
}

FbxPropertyValue::FbxPropertyValue(const void* data, EFbxType type)
    : mType(FbxTypeSizeOf(type) > 0 ? type : eFbxUndefined) {
    if (IsInline()) {
        FbxTypeConstruct(type, mInline);
    } else {
        mBlock = FbxTypeAllocate(type);
    }
    if (data && type != eFbxReference) FbxTypeAssign(type, Data(), data);
}

FbxPropertyValue::~FbxPropertyValue() {
    if (IsInline()) {
        FbxTypeDestruct(mType, mInline);
    } else {
        FbxTypeDeallocate(mType, mBlock);
    }
}

FbxPropertyValue* FbxPropertyValue::Clone() const {
    return Create(GetData(), mType);
}

bool FbxPropertyValue::Get(void* destination, EFbxType type) const {
    return GetData() && FbxTypeCopy(destination, type, GetData(), mType);
}

bool FbxPropertyValue::Set(const void* source, EFbxType type) {
    return GetData() && FbxTypeCopy(Data(), mType, source, type);
}

// A fresh record that nobody held is destroyed here too, as its count falls from 0 to -1.
void FbxPropertyValue::DecRef() {
    if (--mRefCount <= 0) Destroy();
}

}  // namespace fbxsdk
