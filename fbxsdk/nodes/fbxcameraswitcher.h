// The attribute that selects one of the scene's cameras by an animatable index into a list of names, which it
// owns. One thread at a time.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/nodes/fbxnodeattribute.h"

namespace fbxsdk {

class FbxCameraSwitcher : public FbxNodeAttribute {
    FBX_OBJECT(FbxCameraSwitcher, FbxNodeAttribute);

public:
    EType GetAttributeType() const override { return eCameraSwitcher; }
    // Takes over name, index and a copy of the list.
    FbxObject& Copy(const FbxObject& source) override;

    void SetDefaultCameraIndex(int index);
    int GetDefaultCameraIndex() const;
    void AddCameraName(const char* name);
    // An index outside the list throws.
    char* GetCameraName(unsigned int index) const;
    unsigned int GetCameraNameCount() const;
    void ClearCameraNames();

    FbxPropertyT<int> CameraIndex;

protected:
    void ConstructProperties(bool forceSet) override;
    void Destruct(bool recursive) override;

private:
    FbxArray<FbxString*> mCameraNames;
};

}  // namespace fbxsdk
