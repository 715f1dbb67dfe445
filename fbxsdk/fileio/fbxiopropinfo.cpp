/*
 * Starts with an empty label per language, so that each index exists.
 */
#include "fbxsdk/fileio/fbxiopropinfo.h"

namespace fbxsdk {

FbxIOPropInfo::FbxIOPropInfo() {
    for (int i = 0; i < kLanguageCount; ++i)
        mLabels.Add("");
}

}  // namespace fbxsdk
