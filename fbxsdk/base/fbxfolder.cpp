/*
 * Walks a folder with opendir and readdir, one entry at a time. Open already reads the first entry
 * through Next, so name, type and extension can be asked for at once, and each later Next replaces
 * them. Handle and current name sit in Data until Close, which Open and the destructor call too.
 */
#include "fbxsdk/base/fbxfolder.h"

#include <cstring>

#include <dirent.h>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"

namespace fbxsdk {

struct FbxFolder::Data {
    FbxString mPath;
    DIR* mHandle = nullptr;
    FbxString mEntryName;
    bool mIsOpen = false;
};

FbxFolder::FbxFolder() : mData(std::make_unique<Data>()) {}
FbxFolder::~FbxFolder() {
    Close();
}

bool FbxFolder::Open(const char* path) {
    Close();
    if (!path) return false;
    mData->mPath = path;
    // A drive in front of the folder is none of this system's.
    const char* colon = std::strchr(path, ':');
    // Only a path that doesn't exist as given loses its drive: "C:/models" becomes "/models", and
    // "C:" alone becomes "/".
    if (colon && !FbxFileUtils::Exist(path)) mData->mPath = colon[1] ? colon + 1 : "/";
    mData->mHandle = opendir(mData->mPath);
    mData->mIsOpen = Next();
    return mData->mIsOpen;
}

bool FbxFolder::Next() {
    const dirent* entry = mData->mHandle ? readdir(mData->mHandle) : nullptr;
    mData->mEntryName = entry ? entry->d_name : "";
    return entry != nullptr;
}

FbxString FbxFolder::GetEntryName() const {
    return mData->mEntryName;
}
FbxFolder::EEntryType FbxFolder::GetEntryType() const {
    return FbxPathUtils::Exist(mData->mPath + "/" + mData->mEntryName) ? eFolderEntry : eRegularEntry;
}
// Points into the current name, so copy it before the next Next or Open.
const char* FbxFolder::GetEntryExtension() const {
    const char* name = mData->mEntryName;
    const char* dot = std::strrchr(name, '.');
    return dot ? dot + 1 : name + std::strlen(name);
}

void FbxFolder::Close() {
    if (mData->mHandle) closedir(mData->mHandle);
    mData->mHandle = nullptr;
    mData->mIsOpen = false;
}
bool FbxFolder::IsOpen() const {
    return mData->mIsOpen;
}

}  // namespace fbxsdk
