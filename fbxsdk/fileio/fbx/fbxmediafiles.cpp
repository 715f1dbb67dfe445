#include "fbxsdk/fileio/fbx/fbxmediafiles.h"

#include <limits>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxxrefmanager.h"
#include "fbxsdk/fileio/container/fbxio.h"
#include "fbxsdk/objects/fbxmanager.h"
#include "fbxsdk/objects/fbxusernotification.h"

namespace fbxsdk {

namespace {

bool IsEmbeddable(const char* path) {
    return FbxFileUtils::IsFile(path) && FbxFileUtils::Size(path) <= std::numeric_limits<int>::max();
}

// The file on this machine; empty when there is none that a document can hold.
FbxString FindMediaFile(const FbxMediaNames& names, const FbxIO& container, const FbxXRefManager& manager,
                        FbxDocument* document) {
    if (IsEmbeddable(names.mFileName)) return names.mFileName;
    const FbxString folder = container.GetDocumentFolder();
    if (!names.mRelativeFileName.IsEmpty() && !folder.IsEmpty()) {
        const FbxString besideDocument = FbxPathUtils::Bind(folder, names.mRelativeFileName);
        if (IsEmbeddable(besideDocument)) return besideDocument;
    }
    FbxString resolved;
    return manager.GetResolvedUrl(names.mFileName, document, resolved) && IsEmbeddable(resolved)
               ? resolved
               : FbxString();
}

void ReportMissingMedia(FbxUserNotification* notification, const char* fileName) {
    constexpr int kEntry = 6;
    if (!notification) return;
    notification->AddEntry(kEntry, "Embed Media:",
                           "The following texture(s) will not be embedded in your scene, as the plug-in "
                           "cannot locate them:");
    notification->AddDetail(kEntry, fileName);
}

}  // namespace

void FbxMediaNames::UpdateRelativeFileName(const FbxIO& container) {
    const FbxString folder = container.GetDocumentFolder();
    if (mFileName.IsEmpty() || folder.IsEmpty()) return;
    const bool exists = FbxFileUtils::Exist(mFileName);
    // That of a file which isn't here may be the only name that works on another machine. It mustn't lead to
    // another file, which was in use before: readers take that one when it is there.
    const FbxString name = FbxPathUtils::GetFileName(mFileName);
    if (!exists && name.CompareNoCase(FbxPathUtils::GetFileName(mRelativeFileName)) == 0) return;
    if (!exists && FbxPathUtils::IsRelative(mFileName)) {
        mRelativeFileName = mFileName;
        return;
    }
    mRelativeFileName = FbxPathUtils::GetRelativeFilePath(folder + "/", FbxPathUtils::Resolve(mFileName));
}

bool FbxWriteMediaContent(FbxIO& container, FbxManager& manager, FbxDocument* document,
                          const FbxMediaNames& names, const FbxClassId& classId) {
    const FbxString path = FindMediaFile(names, container, manager.GetXRefManager(), document);
    bool isWritten = false;
    if (!path.IsEmpty() || container.GetHaveEmbeddedFileCallback()) {
        // Readers find a file that several clips share by the first name.
        container.FieldWriteBegin("Content");
        isWritten = container.FieldWriteEmbeddedFile(names.mFileName, path, classId);
        container.FieldWriteEnd();
    }
    if (!isWritten) ReportMissingMedia(manager.GetUserNotification(), names.mFileName);
    return isWritten;
}

}  // namespace fbxsdk
