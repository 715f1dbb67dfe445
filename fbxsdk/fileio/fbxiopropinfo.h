// The labels of an option in the seven languages of the user interface. The option tree owns one for each
// option.
#pragma once

#include "fbxsdk/base/fbxstringlist.h"

namespace fbxsdk {

class FbxIOPropInfo {
public:
    static constexpr int kLanguageCount = 7;

    FbxIOPropInfo();

    FbxStringList mLabels;
};

}  // namespace fbxsdk
