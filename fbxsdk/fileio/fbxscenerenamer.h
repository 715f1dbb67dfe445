// How a writer renames objects whose names its format can't hold.
#pragma once

namespace fbxsdk {

class FbxSceneRenamer {
public:
    enum ERenamingMode { eNone };
};

}  // namespace fbxsdk
