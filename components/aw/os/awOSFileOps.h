// Whole files by name. Codes and texts are those of each operation, not those of File. The C functions take
// names in UTF-8, or wide ones where they end in W.
#pragma once

#include "components/aw/Base/Utility/awUtilError.h"
#include "components/aw/os/awOSFilename.h"

namespace awOS {

bool doesFileExist(const Filename& name);
bool isFileWritable(const Filename& name);

awUtil::Error fileDelete(const Filename& name);
awUtil::Error fileDelete(const char* name);
awUtil::Error fileDelete(const wchar_t* name);

// A copy that fails after it was begun leaves no destination behind.
awUtil::Error fileCopy(const Filename& source, const Filename& destination, bool overwrite);
awUtil::Error fileCopy(const char* source, const char* destination, bool overwrite);
awUtil::Error fileCopy(const wchar_t* source, const wchar_t* destination, bool overwrite);

// Copies, then deletes the source. True to its copy: a source that can't be deleted stays.
awUtil::Error fileMove(const Filename& source, const Filename& destination, bool overwrite);
awUtil::Error fileMove(const char* source, const char* destination, bool overwrite);
awUtil::Error fileMove(const wchar_t* source, const wchar_t* destination, bool overwrite);

// Moves the file when the new name lies in another folder.
awUtil::Error fileRename(const Filename& source, const Filename& destination);
awUtil::Error fileRename(const char* source, const char* destination);
awUtil::Error fileRename(const wchar_t* source, const wchar_t* destination);

}  // namespace awOS

extern "C" {
bool awOS_DoesFileExist(const char* path);
bool awOS_DoesFileExistW(const wchar_t* path);
bool awOS_IsFileWriteable(const char* path);
bool awOS_IsFileWriteableW(const wchar_t* path);
// Also true for a file.
bool awOS_DoesDirectoryExist(const char* path);
bool awOS_CopyFileTo(const char* source, const char* destination);
bool awOS_CopyFileToW(const wchar_t* source, const wchar_t* destination);
// Reads exactly `size` bytes from the file's beginning and returns their number, or -1.
int awOS_ReadHeaderFromFile(const char* path, void* buffer, int size);
int awOS_ReadHeaderFromFileW(const wchar_t* path, void* buffer, int size);
}
