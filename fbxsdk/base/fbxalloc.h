// Objects, strings, arrays and blocks that go to a caller are allocated by FbxMalloc, FbxCalloc, FbxRealloc
// and FbxFree, so that an embedding application can route them to its own allocator. A null result raises
// std::bad_alloc.
// Blocks belong to the caller, who gives them back to FbxFree. The handlers are plain globals: install them
// before the library makes its first allocation and leave them until the last block is released.
#pragma once

#include <cstddef>
#include <new>
#include <utility>

#include "fbxsdk/base/fbxblockpool.h"

namespace fbxsdk {

using FbxMallocProc = void* (*)(std::size_t size);
using FbxCallocProc = void* (*)(std::size_t count, std::size_t size);
using FbxReallocProc = void* (*)(void* block, std::size_t size);
using FbxFreeProc = void (*)(void* block);

// Installs a handler; null restores the C library's function.
void FbxSetMallocHandler(FbxMallocProc handler);
void FbxSetCallocHandler(FbxCallocProc handler);
void FbxSetReallocHandler(FbxReallocProc handler);
void FbxSetFreeHandler(FbxFreeProc handler);

// The installed handler, null when there is none.
FbxMallocProc FbxGetMallocHandler();
FbxCallocProc FbxGetCallocHandler();
FbxReallocProc FbxGetReallocHandler();
FbxFreeProc FbxGetFreeHandler();

// The C library's function.
FbxMallocProc FbxGetDefaultMallocHandler();
FbxCallocProc FbxGetDefaultCallocHandler();
FbxReallocProc FbxGetDefaultReallocHandler();
FbxFreeProc FbxGetDefaultFreeHandler();

void* FbxMalloc(std::size_t size);
// A zeroed block.
void* FbxCalloc(std::size_t count, std::size_t size);
// The old block stays valid when this raises.
void* FbxRealloc(void* block, std::size_t size);
void FbxFree(void* block);

// count * elementSize; raises std::bad_alloc when the product doesn't fit.
std::size_t FbxAllocSize(std::size_t count, std::size_t elementSize);

// Copies of a text, released with FbxFree; null gives null.
char* FbxStrDup(const char* text);
wchar_t* FbxStrDupWC(const wchar_t* text);

// Straight to the C library, whatever handlers are installed; the further arguments are for debuggers.
void* FbxMallocDebug(std::size_t size, int blockType, const char* file, int line);
void* FbxCallocDebug(std::size_t count, std::size_t size, int blockType, const char* file, int line);
void* FbxReallocDebug(void* block, std::size_t size, int blockType, const char* file, int line);
void FbxFreeDebug(void* block, int blockType);

// Makes an object in memory of FbxMalloc; FbxDelete destroys it.
template <typename T, typename... Args>
T* FbxNew(Args&&... args) {
    void* block = FbxMalloc(sizeof(T));
    try {
        return ::new (block) T(std::forward<Args>(args)...);
    } catch (...) {
        FbxFree(block);
        throw;
    }
}

// Destroys an object of FbxNew and releases its memory; null does nothing.
template <typename T>
void FbxDelete(T* object) {
    if (!object) return;
    object->~T();
    FbxFree(const_cast<void*>(static_cast<const void*>(object)));
}

// A base for classes whose objects come from `new`: gives them blocks of the objects' pool, on top of
// FbxMalloc. One thread at a time.
struct FbxHeapObject {
    static void* operator new(std::size_t size) { return FbxAllocateBlock(size); }
    static void operator delete(void* block, std::size_t size) { FbxReleaseBlock(block, size); }
};

// For std::unique_ptr: std::unique_ptr<T, FbxDeleter<T>>.
template <typename T>
struct FbxDeleter {
    void operator()(T* object) const { FbxDelete(object); }
};

}  // namespace fbxsdk
