// Where the chunk library looks for files, commands and drivers, where it puts temporary files, and its
// settings. All of this is one state for the process, made when it is first asked for. Folders come from the
// environment: FLTMPDIR and TMPDIR, PATH, HOME, FLIB, PSOFT, GRAPH, PROJ.
#pragma once

#include "components/iff/flFile.h"
#include "components/iff/flNode.h"

namespace fbxsdk {

// Folders in the order in which they are searched; each name ends in "/".
struct FLpath : _FLlist {
    bool isCallers;  // else the library frees it when another takes its place
};

// A text names folders between blanks, tabs and colons.
FLpath* FLbuildpath(const char* text);
void FLaddpath(const char* text);
void FLsetpath(const char* text);
void FLswitchpath(FLpath* path);
// Returns the path that was in use.
FLpath* FLswappath(FLpath* path);
void FLfreepath(FLpath* path);

// The folder in which the file, the command or the driver is found, or null. Names are taken as they are, so
// that the folder is always the empty text.
const char* FLfindfile(const char* name, const char* mode);
const char* FLfindcmd(const char* text);
const char* FLfinddriver(const char* name);
// Writes the folders in which drivers are looked for: at most 4,096 bytes with the end, or none.
void FLmakepath(char* buffer, const char* subfolder);

// The folder for temporary files, and a name there that nothing has yet: at most 1,024 bytes, or none.
const char* FLtmpdir();
void FLtmpname(char* buffer, const char* prefix);

// The folders of the work and of the project; null leaves one as it is.
void FLsetwork(const char* work, const char* project);
const char* FLgetwork(const char** project);

// Settings. The third and fourth option of FLconfig are on unless their flag is set.
enum EFLflag : unsigned {
    kFLreorders = 0x1,
    kFLkeepsStreams = 0xF0,
    kFLmapsMemory = 0x100,
    kFLwritesZ = 0x200,
    kFLreadsCompressed = 0x400,
};
unsigned FLflags();
void FLconfig(int option, int value);
unsigned FLsetreorder(int on);

// Split "name.ext.3" or "name.3.ext" into "name", "ext" and "3"; each buffer may be null, and has to hold the
// whole name.
void FLgetext(const char* path, char* base, char* extension, char* version);
int FLcheckext(const char* name, const char* extension);
int FListty(const char* name);
int ACCESS(const char* name, int mode);
int FLcreateIFFFile(const char* path);

// The memory of a handle, or of all when it is null; see FLminfo.
int FLfminfo(const _FLfile* file, int* overhead);
int FLfminfo8(const _FLfile8* file, int* overhead);

}  // namespace fbxsdk
