#include "fbxsdk/base/fbxlargepages.h"

#include <sys/mman.h>

namespace fbxsdk {

void FbxPreferLargePages(void* block, std::size_t size) {
    madvise(block, size, MADV_HUGEPAGE);
}

}  // namespace fbxsdk
