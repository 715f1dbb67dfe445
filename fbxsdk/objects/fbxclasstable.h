// The classes that come with the library, beside those that programs and files add to the registry.
#pragma once

#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// Whether everybody who loads a file has the class.
bool IsBuiltInClass(const FbxClassId& classId);

}  // namespace fbxsdk
