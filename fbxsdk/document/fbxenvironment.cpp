/*
 * Answers from a property looked up by name at each call.
 */
#include "fbxsdk/document/fbxenvironment.h"

namespace fbxsdk {

bool FbxEnvironment::ProvidesLighting() const {
    return RootProperty.Find("ProvidesLighting").Get<bool>();
}

}  // namespace fbxsdk
