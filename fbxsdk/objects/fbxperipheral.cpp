/*
 * Moves the bulk content of objects into a temporary file and reads it back on request. Unloading
 * appends a marker byte and whatever the object writes, then keeps the block's offset under the
 * object's unique id; loading looks that offset up, checks the marker and lets the object read on
 * from there. Offsets hold only for the file that is open now, so Reset drops file and records
 * together.
 */
#include "fbxsdk/objects/fbxperipheral.h"

#include <stdio_ext.h>
#include <unistd.h>

#include <array>

#include "fbxsdk/base/fbxalloc.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

FbxPeripheral* NULL_PERIPHERAL = nullptr;
FbxPeripheral* TMPFILE_PERIPHERAL = nullptr;

void AllocateGlobalPeripherals() {
    if (!TMPFILE_PERIPHERAL) TMPFILE_PERIPHERAL = FbxNew<TempFilePeripheral>();
    if (!NULL_PERIPHERAL) NULL_PERIPHERAL = FbxNew<NullPeripheral>();
}

void FreeGlobalPeripherals() {
    for (FbxPeripheral** peripheral : {&NULL_PERIPHERAL, &TMPFILE_PERIPHERAL}) {
        FbxDelete(*peripheral);
        *peripheral = nullptr;
    }
}

// ---- The temporary file

FbxTempFileStream::~FbxTempFileStream() {
    Flush();
}

FbxStream::EState FbxTempFileStream::GetState() {
    if (mFile) return eOpen;
    return mFlushed ? eEmpty : eClosed;
}

bool FbxTempFileStream::Open(void*) {
    if (mFile) return true;
    // Nobody else would delete a file that was only closed.
    if (!mFileName.IsEmpty()) Flush();
    // Each opening gets a new name and an empty file, so what was written before a Close can't be
    // reached again.
    mFileName = FbxPathUtils::GenerateFileName(nullptr, "tolp");
    if (!mFileName.IsEmpty()) mFile = std::fopen(mFileName.Buffer(), "wb+");
    if (mFile) mFlushed = false;
    return mFile != nullptr;
}

bool FbxTempFileStream::Close() {
    if (!mFile) return true;
    const bool closed = std::fclose(mFile) == 0;
    mFile = nullptr;
    return closed;
}

bool FbxTempFileStream::Flush() {
    const bool closed = Close();
    if (!mFileName.IsEmpty()) std::remove(mFileName.Buffer());
    mFileName.Clear();
    mFlushed = true;
    return closed;
}

bool FbxTempFileStream::FlushToDisk() {
    if (!mFile) return false;
    // An earlier write may have failed while emptying the buffer; ferror still knows of it even if
    // this fflush succeeds.
    const bool written = std::fflush(mFile) == 0 && !std::ferror(mFile);
    // What the system refuses would wait, and keep the file from being read or written elsewhere.
    if (!written) __fpurge(mFile);
    std::clearerr(mFile);
    return written;
}

bool FbxTempFileStream::Cut(std::int64_t position) {
    // Seeking first pushes out buffered bytes, which could otherwise land behind the cut later.
    SetPosition(position);
    return mFile && ::ftruncate(::fileno(mFile), position) == 0;
}

std::size_t FbxTempFileStream::Write(const void* data, std::size_t size) {
    return mFile && size > 0 ? std::fwrite(data, 1, size, mFile) : 0;
}

std::size_t FbxTempFileStream::Read(void* buffer, std::size_t size) const {
    return mFile && size > 0 ? std::fread(buffer, 1, size, mFile) : 0;
}

void FbxTempFileStream::Seek(const std::int64_t& offset, const FbxFile::ESeekPos& origin) {
    // Indexed by ESeekPos, whose values must therefore run begin, current, end from zero.
    constexpr std::array kOrigins{SEEK_SET, SEEK_CUR, SEEK_END};
    if (mFile) fseeko(mFile, offset, kOrigins[std::size_t(origin)]);
}

std::int64_t FbxTempFileStream::GetPosition() const {
    return mFile ? std::int64_t(ftello(mFile)) : 0;
}

void FbxTempFileStream::SetPosition(std::int64_t position) {
    Seek(position, FbxFile::eBegin);
}

// ---- Blocks in the temporary file

namespace {
constexpr unsigned char kLiveBlock = 0xFF;
constexpr unsigned char kObsoleteBlock = 0xFE;
}  // namespace

void TempFilePeripheral::Reset() {
    mStream.Flush();
    mRecords.clear();
    mStream.Open(nullptr);
}

bool TempFilePeripheral::UnloadContentOf(FbxObject* object) {
    if (!object || !object->ContentIsLoaded() || !mStream.Open(nullptr)) return false;
    // A load or a marker update may have left the position in the middle of the file.
    mStream.Seek(0, FbxFile::eEnd);
    FbxOffloadRecord record;
    const bool isComplete = WriteBlock(record, *object);
    // Only what the system has taken can be read back.
    if (!mStream.FlushToDisk() || !isComplete) {
        // Drops the partial block. An earlier block of the object and its record are still
        // untouched and can be loaded.
        mStream.Cut(record.mOffset);
        return false;
    }
    const auto [kept, isFirst] = mRecords.try_emplace(object->GetUniqueID(), record);
    if (!isFirst) {
        // Needs the old offset, so it runs before the record is replaced. With the old block at 0
        // and the new one at 500, byte 0 turns to 0xFE and the record then says 500.
        InvalidateRecord(&kept->second);
        kept->second = record;
    }
    return true;
}

bool TempFilePeripheral::LoadContentOf(FbxObject* object) {
    if (!object || !mStream.Open(nullptr)) return false;
    const auto record = mRecords.find(object->GetUniqueID());
    return record != mRecords.end() && ReadBlock(record->second, *object);
}

bool TempFilePeripheral::InvalidateRecord(FbxOffloadRecord* record) {
    if (!record) return true;
    unsigned char marker = 0;
    mStream.SetPosition(record->mOffset);
    if (mStream.Read(&marker, 1) != 1 || marker < kObsoleteBlock) return false;
    // Reading moved the position on by one, and a C stream needs a seek between a read and a write
    // anyway.
    mStream.SetPosition(record->mOffset);
    if (mStream.Write(&kObsoleteBlock, 1) != 1 || !mStream.FlushToDisk()) return false;
    record->mOffset = -1;
    return true;
}

bool TempFilePeripheral::WriteBlock(FbxOffloadRecord& record, FbxObject& object) {
    // Set before anything is written, so that the caller knows where to cut if writing fails.
    record.mOffset = mStream.GetPosition();
    return mStream.Write(&kLiveBlock, 1) == 1 && object.ContentWriteTo(mStream);
}

// No length is kept with the block, so ContentReadFrom has to find the end of its content itself.
bool TempFilePeripheral::ReadBlock(const FbxOffloadRecord& record, FbxObject& object) {
    unsigned char marker = 0;
    mStream.SetPosition(record.mOffset);
    return mStream.Read(&marker, 1) == 1 && marker == kLiveBlock && object.ContentReadFrom(mStream);
}

}  // namespace fbxsdk
