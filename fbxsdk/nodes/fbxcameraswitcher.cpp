/*
 * Keeps an animatable camera index next to a list of separately allocated names. The list holds
 * raw pointers that belong to this object, so adding allocates, and clearing frees. Copying and
 * destruction both go through the same clearing step.
 */
#include "fbxsdk/nodes/fbxcameraswitcher.h"

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/objects/fbxdatatypes.h"
#include "fbxsdk/objects/fbxpropertydeclare.h"

namespace fbxsdk {

void FbxCameraSwitcher::ConstructProperties(bool forceSet) {
    FbxNodeAttribute::ConstructProperties(forceSet);
    static constexpr FbxPropertyRow kRows[] = {{FbxMember<&FbxCameraSwitcher::CameraIndex>, "Camera Index",
                                                &FbxIntDT, 1, FbxPropertyFlags::eAnimatable}};
    FbxDeclareProperties(*this, forceSet, kRows);
}

void FbxCameraSwitcher::Destruct(bool recursive) {
    // Frees the names while the object is still intact, before the base class takes it down.
    ClearCameraNames();
    FbxNodeAttribute::Destruct(recursive);
}

FbxObject& FbxCameraSwitcher::Copy(const FbxObject& source) {
    // Comes before the clearing, so a refused source leaves the list as it was.
    if (!Copyable(source)) return *this;
    ClearCameraNames();
    FbxNodeAttribute::Copy(source);
    for (const FbxString* name : static_cast<const FbxCameraSwitcher&>(source).mCameraNames) {
        // Allocates a new string for each name; shared pointers would be deleted by both
        // switchers.
        AddCameraName(name->Buffer());
    }
    return *this;
}

void FbxCameraSwitcher::SetDefaultCameraIndex(int index) {
    CameraIndex.Set(index);
}

int FbxCameraSwitcher::GetDefaultCameraIndex() const {
    return CameraIndex.Get();
}

void FbxCameraSwitcher::AddCameraName(const char* name) {
    mCameraNames.Add(FbxNew<FbxString>(name));
}

char* FbxCameraSwitcher::GetCameraName(unsigned int index) const {
    // Points into the stored string, so it is valid only until the names are cleared, copied over
    // or destroyed.
    return mCameraNames[static_cast<int>(index)]->Buffer();
}

unsigned int FbxCameraSwitcher::GetCameraNameCount() const {
    return static_cast<unsigned int>(mCameraNames.GetCount());
}

void FbxCameraSwitcher::ClearCameraNames() {
    for (FbxString* name : mCameraNames) {
        FbxDelete(name);
    }
    mCameraNames.Clear();
}

}  // namespace fbxsdk
