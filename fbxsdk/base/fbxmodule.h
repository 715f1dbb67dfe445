// Loading of plug-in modules that the caller names.
#pragma once

namespace fbxsdk {

using FbxModule = void*;

// Null when the module can't be loaded.
FbxModule FbxModuleLoad(const char* path);
// The address of an exported function, or null.
void* FbxModuleGetProc(FbxModule module, const char* name);
// False when the module can't be released.
bool FbxModuleFree(FbxModule module);

}  // namespace fbxsdk
