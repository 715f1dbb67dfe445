// Temporary files and folders: where they lie, names for them, and the old ones that were left behind.
// The names can't be guessed, but only openTemp of a File also makes the file. Nothing is locked.
#pragma once

#include "components/aw/os/awOSFilename.h"

namespace awOS {

// The folder for temporary files: the one set here, else that of TMPDIR, else "/tmp". An empty path ends the
// setting.
void setTempDirectory(const awString::IString& path);
Filename getTempDirectory();

// A name that nothing has yet, in the folder for temporary files or in another; empty when there is none.
// Null takes the usual prefix, a suffix comes behind a dot.
Filename createTmpFilename(const awString::IString& suffix, const wchar_t* prefix = nullptr);
Filename createNewFilenameVariant(const Filename& folder, const wchar_t* prefix,
                                  const awString::IString& suffix);

// Delete this library's own temporary files that nobody changed for seven days, and return their number: in
// one folder, or in those where they usually lie.
int cleanupTempDirectory(const awString::IString& folder);
int cleanupTempDirectory();

// `count` letters from a to y that nobody can foresee.
awString::IString RandomLetters(unsigned count);

}  // namespace awOS

// Narrow names are UTF-8. The caller releases the results with free.
extern "C" {
char* awOS_CreateTemporaryFileName(const char* suffix);
wchar_t* awOS_CreateTemporaryFileNameW(const wchar_t* suffix);
char* awOS_GetTemporaryDirectory();
wchar_t* awOS_GetTemporaryDirectoryW();
}
