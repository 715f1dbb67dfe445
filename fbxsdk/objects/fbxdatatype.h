// A named type over a base value type: a property handle on the root of a page of its own. Two data types are
// equal when they designate the same page. Copies share the page and never free it; Destroy does. The
// registry is process-wide, lives from the first manager to the last and is used by one thread at a time. The
// built-in types are in fbxdatatypes.h.
#pragma once

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxpropertyhandle.h"

namespace fbxsdk {

class FbxDataType : public FbxPropertyHandle {
public:
    // An invalid data type.
    constexpr FbxDataType() = default;
    explicit FbxDataType(const FbxPropertyHandle& typeInfo) : FbxPropertyHandle(typeInfo) {}

    // A new data type that nobody has registered; the second form inherits from another one's page.
    static FbxDataType Create(const char* name, EFbxType type);
    static FbxDataType Create(const char* name, const FbxDataType& parent);

    // eFbxUndefined for an invalid data type.
    EFbxType GetType() const { return FbxPropertyHandle::GetType(); }
    // The type's own name, which is the name in files only for some (see FbxGetDataTypeNameForIO).
    const char* GetName() const { return FbxPropertyHandle::GetName(); }
};

// The data type that stands for a base value type; FbxUndefinedDT for a code without one.
const FbxDataType& FbxGetDataTypeFromEnum(EFbxType type);
// The type name that files store for a property of this data type: its own row, else that of the first data
// type with the same base, else "unknown".
const char* FbxGetDataTypeNameForIO(const FbxDataType& dataType);

// Does nothing: the last manager's DataTypeRelease frees the data types.
void FbxDataTypeUninitialize(FbxManager& manager);

}  // namespace fbxsdk
