// What a file says about one take, or what a file is to say about it: names, time spans, the shift of its
// keys on import and its layers. A plain value: a copy shares nothing with its source.
#pragma once

#include <vector>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtime.h"

namespace fbxsdk {

struct FbxTakeLayerInfo {
    FbxString mName;
    int mId = 0;
};

class FbxTakeInfo {
public:
    // How the import offset applies.
    enum EImportOffsetType : int {
        eAbsolute = 0,  // the time at which the animation starts
        eRelative = 1   // added to the times of the keys
    };

    FbxTakeInfo() = default;
    FbxTakeInfo(const FbxTakeInfo&) = default;
    FbxTakeInfo& operator=(const FbxTakeInfo&) = default;
    virtual ~FbxTakeInfo() = default;

    // Replaces the layers and the current layer by copies of the other's.
    void CopyLayers(const FbxTakeInfo& other);

    FbxString mName;
    // No import looks at it: the stack is called like the take.
    FbxString mImportName;
    FbxString mDescription;
    // Whether the take is to be imported. The stacks of FBX 7 files come all the same.
    bool mSelect = true;
    FbxTimeSpan mLocalTimeSpan{FbxTime(0), FbxTime(0)};
    FbxTimeSpan mReferenceTimeSpan{FbxTime(0), FbxTime(0)};
    // For files before FBX 7.
    FbxTime mImportOffset{0};
    EImportOffsetType mImportOffsetType = eRelative;
    std::vector<FbxTakeLayerInfo> mLayerInfoList;
    // Index into the layers; -1 for none.
    int mCurrentLayer = -1;
};

}  // namespace fbxsdk
