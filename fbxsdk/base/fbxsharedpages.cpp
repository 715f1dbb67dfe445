#include "fbxsdk/base/fbxsharedpages.h"

#include <sys/mman.h>
#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <iterator>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

// ---- The blocks in use

namespace {

// Any thread may look for a block, also one of a process that was forked meanwhile, which would wait for a
// lock forever. So each block has its slot within a few of the one that its address gives.
struct Slot {
    std::atomic<const void*> mBlock;
    std::size_t mSize;
};
constexpr std::size_t kSlotCount = 1 << 16;
constexpr std::size_t kReach = 32;
constinit Slot gSlots[kSlotCount + kReach] = {};
constinit std::atomic<int> gCount = 0;

std::span<Slot> GetSlots(const void* block) {
    constexpr std::uint64_t kSpread = 0x9E3779B97F4A7C15;
    const std::uint64_t page = reinterpret_cast<std::uintptr_t>(block) / 4096;
    return {gSlots + page * kSpread / (std::uint64_t{1} << 48), kReach};
}

Slot* FindSlot(const void* block) {
    // An empty slot has no block.
    if (!block || gCount == 0) return nullptr;
    for (Slot& slot : GetSlots(block)) {
        if (slot.mBlock == block) return &slot;
    }
    return nullptr;
}

bool Register(const void* block, std::size_t size) {
    if (++gCount <= FbxSharedPages::kMostBlocks) {
        for (Slot& slot : GetSlots(block)) {
            const void* none = nullptr;
            if (!slot.mBlock.compare_exchange_strong(none, block)) continue;
            slot.mSize = size;
            return true;
        }
    }
    --gCount;
    return false;
}

// A process with the most mappings that the system allows gets no more memory, nor threads. So half of them
// are left to the host.
bool LeavesMappings() {
    // Counting them takes longer than copying an array.
    constexpr unsigned kCallsForEachLook = 256;
    static std::atomic<unsigned> calls = 0;
    static std::atomic<bool> leavesHalf = false;
    if (calls++ % kCallsForEachLook == 0) {
        std::ptrdiff_t most = 0;
        std::ifstream("/proc/sys/vm/max_map_count") >> most;
        std::ifstream maps("/proc/self/maps");
        leavesHalf = std::count(std::istreambuf_iterator<char>(maps), {}, '\n') < most / 2;
    }
    return leavesHalf;
}

}  // namespace

std::size_t FbxFindSharedBlock(const void* block) {
    const Slot* slot = FindSlot(block);
    return slot ? slot->mSize : 0;
}

void FbxReleaseSharedBlock(void* block) {
    Slot* slot = FindSlot(block);
    const std::size_t size = slot->mSize;
    // Before somebody else gets the address.
    slot->mBlock = nullptr;
    --gCount;
    munmap(block, size);
}

// ---- The file

bool FbxSharedPages::IsPossible() {
    return !FbxGetMallocHandler() && !FbxGetCallocHandler() && !FbxGetReallocHandler() &&
           !FbxGetFreeHandler();
}

FbxSharedPages::~FbxSharedPages() {
    if (mFile >= 0) close(mFile);
}

void* FbxSharedPages::Copy(std::span<const std::byte> original, std::size_t front, std::size_t size) {
    if (size < kSmallestBlock || !IsPossible() || !LeavesMappings()) return nullptr;
    const std::int64_t place = FindPlace(original, front, size);
    if (place < 0) return nullptr;
    void* block = mmap(nullptr, size, PROT_READ | PROT_WRITE, MAP_PRIVATE, mFile, place);
    if (block == MAP_FAILED) return nullptr;
    if (Register(block, size)) return block;
    munmap(block, size);
    return nullptr;
}

std::int64_t FbxSharedPages::FindPlace(std::span<const std::byte> original, std::size_t front,
                                       std::size_t size) {
    const auto found = std::find_if(mOriginals.begin(), mOriginals.end(), [&](const Original& candidate) {
        return candidate.mBytes == original.data() && candidate.mSize == size;
    });
    if (found != mOriginals.end()) return found->mPlace;
    const std::int64_t place = mEnd;
    mOriginals.push_back({original.data(), size, Store(original, front, size) ? place : -1});
    return mOriginals.back().mPlace;
}

// Each page gets some bytes now: the system can refuse a write, but not an access to a mapping.
bool FbxSharedPages::Store(std::span<const std::byte> original, std::size_t front, std::size_t size) {
    if (mFile < 0) mFile = memfd_create("shapes", MFD_CLOEXEC);
    // Whoever prints would write there when the host has closed its standard streams.
    if (mFile <= STDERR_FILENO) return false;
    const std::int64_t end = mEnd + std::int64_t(size);
    // Going beyond it would end the process.
    rlimit limit{};
    if (getrlimit(RLIMIT_FSIZE, &limit) != 0 || limit.rlim_cur < std::uint64_t(end)) return false;
    std::int64_t to = mEnd + std::int64_t(front);
    while (!original.empty()) {
        const ssize_t written = pwrite(mFile, original.data(), original.size(), to);
        if (written <= 0) return false;
        original = original.subspan(std::size_t(written));
        to += written;
    }
    if (to < end && pwrite(mFile, "", 1, end - 1) != 1) return false;
    constexpr std::int64_t kLargestPage = 64 * 1024;
    mEnd = (end + kLargestPage - 1) / kLargestPage * kLargestPage;
    return true;
}

}  // namespace fbxsdk
