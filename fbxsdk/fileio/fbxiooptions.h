// How a format adds its options to an option tree: one constant table, walked by one function.
#pragma once

#include <initializer_list>
#include <span>

#include "fbxsdk/base/fwd.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

struct FbxIOOptionRow {
    const char* path;  // below the path that the table is added to
    const FbxDataType* dataType;
    const char* label;
    FbxPropertyDefault defaultValue = {};  // `{}` leaves the type's initial value
    int flags = FbxPropertyFlags::eNone;
    std::initializer_list<const char*> items = {};
    FbxPropertyLimits limits = {};
};

// Adds the options in order, each below its parent; one without a parent is left out. Options that exist
// already return to their defaults.
void FbxAddIOOptions(FbxIOSettings& settings, const char* topPath, std::span<const FbxIOOptionRow> rows);

}  // namespace fbxsdk
