// The buffered mode of chunk files: a group's chunks wait in memory, so that its size is known when it is
// written.
#include <cstring>

#include "components/iff/awIffFile.h"

namespace fbxsdk {

// One switch for all file objects, not one for each.
bool awIffFile::fsNeedToBufferData = false;
// The slot of the newest waiting chunk; -1 when none waits.
int awIffBuffer::fsIndex = -1;
unsigned awIffBuffer::fsTotalSize = 0;
FbxImmortal<std::vector<awIffBuffer>> awIffBuffer::fBuffers;

namespace {

constexpr unsigned kMostData = 65536;

// A reference, so that the methods below can move the index through it.
int& Newest() {
    return awIffBuffer::fsIndex;
}

}  // namespace

// Meant for when no chunk waits, because the index isn't reset here.
void awIffFile::freeBuffers() {
    awIffBuffer::fBuffers->clear();
    awIffBuffer::fsTotalSize = 0;
}

int awIffFileOfChunks::beginWriteGroup(const awIffTag& id, const awIffTag& type) {
    if (!fsNeedToBufferData) return fl::BeginWriteGroup(mFile, id.value(), static_cast<int>(type.value()));
    // A buffered group can't hold another one, nor begin while a chunk outside a group is waiting.
    if (mGroup.fInGroup || Newest() >= 0) return -1;
    mGroup = {true, id, type};
    awIffBuffer::fsTotalSize = 0;
    return 0;
}

int awIffFileOfChunks::beginPut(const awIffTag& id) {
    return fsNeedToBufferData ? beginPut(id, 0) : fl::BeginPut(mFile, id.value(), fl::kUnsized);
}

// While buffering, the size isn't needed: the slot grows with the data, and its final length is
// what gets written.
int awIffFileOfChunks::beginPut(const awIffTag& id, unsigned size) {
    if (!fsNeedToBufferData) return fl::BeginPut(mFile, id.value(), Size(size));
    const std::size_t index = static_cast<std::size_t>(++Newest());
    if (index >= awIffBuffer::fBuffers->size()) awIffBuffer::fBuffers->resize(index + 1);
    (*awIffBuffer::fBuffers)[index] = {id, {}};
    return 0;
}

unsigned awIffFileOfChunks::copyToBuffer(const void* data, unsigned count) {
    if (Newest() < 0) return 0;
    // The total never passes the limit, so the subtraction can't wrap. With 65000 bytes taken, 536
    // more still fit and 537 don't.
    if (count > kMostData - awIffBuffer::fsTotalSize) {
        // Too much to wait: the group goes out, and the rest follows as it comes.
        setBufferingMode(false);
        mGroup.fInGroup = false;
        return flushBuffers(true) == 0 ? static_cast<unsigned>(fl::Put(mFile, data, count)) : 0;
    }
    const char* bytes = static_cast<const char*>(data);
    std::vector<char>& newest = (*awIffBuffer::fBuffers)[static_cast<std::size_t>(Newest())].data;
    newest.insert(newest.end(), bytes, bytes + count);
    awIffBuffer::fsTotalSize += count;
    return count;
}

int awIffFileOfChunks::endPut() {
    if (!fsNeedToBufferData) return fl::EndPut(mFile);
    if (Newest() < 0) return -1;
    // Inside a group the chunk keeps its slot until the group is written. Outside one it goes out
    // at once; it was the first to wait, so it is in slot 0.
    if (mGroup.fInGroup) return 0;
    const int error = flushBuffer(0, false);
    --Newest();
    return error;
}

int awIffFileOfChunks::endWriteGroup() {
    if (!fsNeedToBufferData) return fl::EndWriteGroup(mFile);
    if (!mGroup.fInGroup) return -1;
    mGroup.fInGroup = false;
    return flushBuffers(false);
}

// Moves the data out, so the slot is empty whether or not writing succeeds. An open chunk is begun
// without a size and not ended, so that more data can follow.
int awIffFileOfChunks::flushBuffer(int index, bool open) {
    awIffBuffer& buffer = (*awIffBuffer::fBuffers)[static_cast<std::size_t>(index)];
    const std::vector<char> data = std::move(buffer.data);
    buffer.data.clear();
    if (!open)
        return fl::PutChunk(mFile, buffer.tag.value(), static_cast<std::int64_t>(data.size()), data.data(),
                            nullptr);
    if (const int error = fl::BeginPut(mFile, buffer.tag.value(), fl::kUnsized)) return error;
    return fl::Put(mFile, data.data(), data.size()) == data.size() ? 0 : static_cast<int>(FLerror());
}

// The chunks of the group, in their order; after an overflow group and last chunk stay open.
int awIffFileOfChunks::flushBuffers(bool overflow) {
    setBufferingMode(false);
    // The shared state is reset before the first write, so a failure leaves no chunks counted as
    // waiting. If the third chunk overflows, last is 2: chunks 0 and 1 are written whole and 2
    // stays open.
    const int last = Newest();
    Newest() = -1;
    awIffBuffer::fsTotalSize = 0;
    int error =
        fl::BeginWriteGroup(mFile, mGroup.fGroupId.value(), static_cast<int>(mGroup.fGroupType.value()));
    for (int i = 0; i <= last && error == 0; ++i)
        error = flushBuffer(i, overflow && i == last);
    return error == 0 && !overflow ? fl::EndWriteGroup(mFile) : error;
}

}  // namespace fbxsdk
