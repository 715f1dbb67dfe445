// What the header of an FBX file says besides its records: readers get it filled by FbxIO when they open a
// file, writers hand it in. A reader that needs more of the header extension derives its own class.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxtimecode.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// The camera and resolution that a render of the file's scene starts from.
class FbxIODefaultRenderResolution {
public:
    void Reset() { *this = FbxIODefaultRenderResolution(); }

    bool mIsOK = false;
    FbxString mCameraName;
    FbxString mResolutionMode;
    double mResolutionW = 0;
    double mResolutionH = 0;
};

class FbxIOFileHeaderInfo {
public:
    FbxIOFileHeaderInfo() = default;
    virtual ~FbxIOFileHeaderInfo() = default;

    // Back to the state after construction.
    virtual void Reset();
    // Called at the end of the header extension while its records can still be read; false fails the opening.
    virtual bool ReadExtendedHeaderInformation(FbxIO* container);

    FbxIODefaultRenderResolution mDefaultRenderResolution;
    int mFileVersion = 0;
    bool mCreationTimeStampPresent = false;
    FbxLocalTime mCreationTimeStamp;
    FbxString mCreator;
    bool mIOPlugin = false;
    bool mPLE = false;
};

}  // namespace fbxsdk
