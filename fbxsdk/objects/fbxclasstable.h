// The ids of classes that are registered by name while no C++ class stands behind them yet. Whoever writes
// the class gives it its ClassId, puts it into its row of the class table and removes the entry here.
#pragma once

#include "fbxsdk/objects/fbxclassid.h"

namespace fbxsdk {

struct FbxReservedClassIds {
    static inline FbxClassId BindingTable;
    static inline FbxClassId Implementation;
};

}  // namespace fbxsdk
