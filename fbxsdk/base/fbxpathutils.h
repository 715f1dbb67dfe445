// Paths, folders and the environment. Paths may use "/" and "\" and come out with "/"; an absolute one starts
// with "/". Failures are false or the empty text. The temporary-folder override is shared without locking.
#pragma once

#include <cstddef>

#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

// A variable of the environment; empty when unset.
FbxString FbxGetEnv(const char* name);
// The folder for temporary files: the override as it was given, or, ending with "/", TMPDIR or "/tmp/".
FbxString FbxGetSystemTempPath();
// Overrides the temporary folder; null or empty ends that. False for more than 259 characters.
bool FbxSetSystemTempPath(const char* path);
FbxString FbxGetCurrentWorkPath();
void FbxSetCurrentWorkPath(const char* path);
// The folder of the running application.
FbxString FbxGetApplicationDirectory();
// Writes TMPDIR with a "/" at its end, or "/tmp/", when it fits into size bytes; the length written or 0.
std::size_t GetTempPath(std::size_t size, char* buffer);

class FbxPathUtils {
public:
    // Joins a folder and a path; an absolute path stands alone.
    static FbxString Bind(const char* root, const char* path, bool clean = true);
    // Resolves "." and ".." and drops empty components and the separator at the end.
    static FbxString Clean(const char* path);
    static FbxString GetFolderName(const char* path);
    static FbxString GetFileName(const char* path, bool withExtension = true);
    // Without its dot.
    static FbxString GetExtensionName(const char* path);
    // The new extension comes with its dot.
    static FbxString ChangeExtension(const char* path, const char* extension);
    static bool IsRelative(const char* path);
    // path as seen from the folder of the file root: a folder as root needs a separator at its end.
    static FbxString GetRelativePath(const char* root, const char* path);
    static FbxString GetRelativeFilePath(const char* root, const char* path);
    // The absolute, clean path.
    static FbxString Resolve(const char* path);
    // Makes an empty file of a new name in the folder (null: the temporary folder), readable by its owner
    // only, and returns its path; empty on failure.
    static FbxString GenerateFileName(const char* folder, const char* prefix);

    // True for folders only.
    static bool Exist(const char* path);
    // Makes a folder with all its parents.
    static bool Create(const char* path);
    // Deletes a file, or a folder with everything inside; links go, what they point to stays.
    static bool Delete(const char* path);
    // True also for a folder that can't be opened.
    static bool IsEmpty(const char* path);
};

}  // namespace fbxsdk
