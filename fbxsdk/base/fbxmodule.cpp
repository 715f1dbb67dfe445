#include "fbxsdk/base/fbxmodule.h"

#include <dlfcn.h>

namespace fbxsdk {

// Without a path the system would give the running program.
FbxModule FbxModuleLoad(const char* path) {
    return path && *path ? dlopen(path, RTLD_NOW | RTLD_LOCAL) : nullptr;
}
void* FbxModuleGetProc(FbxModule module, const char* name) {
    return module && name ? dlsym(module, name) : nullptr;
}
bool FbxModuleFree(FbxModule module) {
    return module && dlclose(module) == 0;
}

}  // namespace fbxsdk
