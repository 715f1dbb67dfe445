// A host that loads the library itself, and saves and ends its scene when the library's own globals are gone:
// exit handlers run in the order opposite to that of their registration.
#include <dlfcn.h>

#include <cstdio>
#include <cstdlib>

#include "interface/Tarnweld.h"

namespace {

void* library = nullptr;
const char* path = nullptr;

template <class Function>
Function* Find(const char* name) {
    return reinterpret_cast<Function*>(dlsym(library, name));
}

void End() {
    const bool isSaved = Find<decltype(ExportToFile)>("ExportToFile")(path, true, 13);
    Find<decltype(DestroyFbxSdk)>("DestroyFbxSdk")();
    if (!isSaved) std::_Exit(2);
}

}  // namespace

int main(int, char** arguments) {
    path = arguments[2];
    std::atexit(End);
    library = dlopen(arguments[1], RTLD_NOW);
    if (!library) std::puts(dlerror());
    if (!library || !Find<decltype(InitializeFbxSdk)>("InitializeFbxSdk")()) std::_Exit(1);
    return Find<decltype(AddChildNode)>("AddChildNode")("Hips", true) ? 0 : 3;
}
