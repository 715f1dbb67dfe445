/*
 * Reads and writes cache data as groups of tagged chunks. A writer opens a group, puts a name, an
 * element count and an array for each channel, and ends the group; write errors pass through
 * Written, which keeps them in failed. A reader goes through the header once, then BuildIndex
 * lists the sample groups with their times, and findTime and findChannelAtTime jump by that list.
 * Behind a channel's name, readArraySize has to come before readArray, since the chunks are taken
 * in the order in which they were written.
 */
#include "components/aw/awCache/awCacheFileIffIO.h"

#include <algorithm>
#include <cstdio>
#include <cstring>

#include "components/iff/flEnvironment.h"
#include "fbxsdk/base/fbxscopeguard.h"

namespace fbxsdk {

using awString::equal;
using awString::IString;

namespace {

// These tags stand in the files, so with a changed one existing files can't be read any more.
constexpr awIffTag awCacheTag("CACH"), awVersionTag("VRSN"), awStartTimeTag("STIM"), awEndTimeTag("ETIM");
constexpr awIffTag awChunkTag("MYCH"), awTimeTag("TIME"), awChannelNameTag("CHNM"), awSizeTag("SIZE");
constexpr awIffTag awInt32Tag("INT3"), awBoolTag("BOOL");

// A smaller file's group has to say its size in 31 bits.
constexpr std::uint64_t kMostInGroup = 0x7FFFFFFF, kMostInArray = 0xFFFFFFFF;
// Headers, the element count and the padding around an array.
constexpr std::uint64_t kAroundArray = 64;

// Swaps the bytes of each number in place, so the same call serves reading and writing. The 32-bit
// number 1 is 00 00 00 01 in a file and 01 00 00 00 in memory.
template <typename Number>
void TurnNumbers(void* data, std::uint64_t size) {
    using Raw [[gnu::may_alias]] = Number;
    // The memory may hold floats or doubles. Without may_alias the compiler could assume that
    // integers never overlap them, and reorder the accesses.
    Raw* numbers = static_cast<Raw*>(data);
    for (std::uint64_t i = 0; i < size / sizeof(Number); ++i)
        numbers[i] = sizeof(Number) == 8
                         ? static_cast<Number>(__builtin_bswap64(numbers[i]))
                         : static_cast<Number>(__builtin_bswap32(static_cast<std::uint32_t>(numbers[i])));
}

// Between the byte order of files and this machine's.
void Turn(const awCacheDataKind& kind, void* data, std::uint64_t size) {
    kind.mNumberSize == 8 ? TurnNumbers<std::uint64_t>(data, size) : TurnNumbers<std::uint32_t>(data, size);
}

}  // namespace

awCacheFileIffIO::awCacheFileIffIO(awCacheFileAccess access, const IString& format)
    : awCacheFileIO(access), format(format) {
    // With another format, file stays null until open looks at the file itself.
    if (equal(format, L"mcc")) file = _iffWrapper(awIffTag::kFOR4, false);
    if (equal(format, L"mcx")) file = _iffWrapper(awIffTag::kFOR8, false);
}

awCacheFileIffIO::~awCacheFileIffIO() = default;

std::unique_ptr<awIffFileOfChunks> awCacheFileIffIO::_iffWrapper(const awIffTag& form, bool allowEmpty) {
    if (form == awIffTag::kFOR4) return std::make_unique<awIffFile4>();
    if (form == awIffTag::kFOR8 || (allowEmpty && form == awIffTag::kZERO))
        return std::make_unique<awIffFile8>();
    return nullptr;
}

// A file that is missing, shorter than four bytes or begins with another tag gets the larger kind.
// The fifth byte of first stays zero and ends the text.
std::unique_ptr<awIffFileOfChunks> awCacheFileIffIO::ChooseFile() const {
    char first[5] = "";
    if (std::FILE* stream = std::fopen(fileName.asUTF8(), "rb")) {
        if (std::fread(first, 1, 4, stream) != 4) first[0] = '\0';
        std::fclose(stream);
    }
    auto chosen = _iffWrapper(awIffTag(first), false);
    return chosen ? std::move(chosen) : _iffWrapper(awIffTag::kZERO, true);
}

bool awCacheFileIffIO::open(const IString& name) {
    if (name.length() == 0) return false;
    // Also drops the index, whose positions belong to the file that was open before.
    close();
    fileName = name;
    // The kind is chosen once and stays for later calls of open.
    if (!file) file = ChooseFile();
    // A cache may have any name.
    const bool tested = (FLflags() & kFLwritesZ) == 0;
    FLconfig(3, 0);
    file->open(fileName.asUTF8(), access == kReadAccess ? "r" : access == kWriteAccess ? "w" : "r+");
    // Puts the library's setting back as it was found, or the change would outlast this call.
    FLconfig(3, tested);
    if (!isValid()) return false;
    // "r+" keeps what the file holds, so without this step new groups would overwrite its
    // beginning.
    if (access == kAppendAccess) file->seek(0, 2);
    return access != kReadAccess || readHeader();
}

void awCacheFileIffIO::close() {
    mGroups.clear();
    mIndexed = false;
    mIndexEnd = 0;
    // A reader loses nothing when closing fails, so only the other kinds of access remember it.
    if (isValid() && file->close() != 0 && access != kReadAccess) failed = true;
}

// Nothing here clears failed again, so one lost write still shows after later ones succeed. The
// file's own error state counts too, even if the last call reported success.
bool awCacheFileIffIO::Written(bool written) {
    if (!written || file->fileError()) failed = true;
    return written && !file->fileError();
}

bool awCacheFileIffIO::flush() {
    return isValid() && (file->flush(), fl::Flush(file->handle()) == 0) && Written(true);
}

bool awCacheFileIffIO::readHeader() {
    awIffTag id, type;
    if (access == kWriteAccess || !isValid() || file->beginReadGroup(id, type) != 0) return false;
    // Leaves the header group on the failing paths too. After a good header the file stands before
    // the first sample.
    const FbxScopeGuard leave([this] { endReadChunk(); });
    if (type != awCacheTag) return false;
    // A version chunk without text is no error, but start and end must both be there.
    if (!readIstring(awVersionTag, version)) version = IString();
    return readInt32WithTag(awStartTimeTag, startTime) && readInt32WithTag(awEndTimeTag, endTime);
}

bool awCacheFileIffIO::writeHeader(IString text, int start, int end) {
    const bool written = writeTag(awCacheTag) && writeIstring(awVersionTag, text) &&
                         writeInt32WithTag(awStartTimeTag, start) && writeInt32WithTag(awEndTimeTag, end);
    endWriteChunk();
    // endWriteChunk returns nothing, so its failure shows only in failed.
    return written && !failed;
}

// -- Groups --

bool awCacheFileIffIO::writeTag(const awIffTag& type) {
    // The file names the group tag that suits its kind, so the same code writes both sizes.
    return isValid() && Written(file->beginWriteGroup(file->getTag(awIffFile::kForm), type) == 0);
}

void awCacheFileIffIO::beginWriteChunk() {
    writeTag(awChunkTag);
}

void awCacheFileIffIO::endWriteChunk() {
    if (isValid()) Written(file->endWriteGroup() == 0);
}

bool awCacheFileIffIO::nextTag() {
    awIffTag id, type;
    return isValid() && file->beginReadGroup(id, type) == 0;
}

// Only looks forward. On true the group is open, and the caller has to leave it with endReadChunk.
bool awCacheFileIffIO::findTag(const awIffTag& wanted) {
    awIffTag id, type;
    while (isValid() && file->beginReadGroup(id, type) == 0) {
        if (type == wanted) return true;
        if (file->endReadGroup() != 0) return false;
    }
    return false;
}

bool awCacheFileIffIO::beginReadChunk() {
    return findTag(awChunkTag);
}

void awCacheFileIffIO::endReadChunk() {
    if (isValid()) file->endReadGroup();
}

bool awCacheFileIffIO::rewind() {
    return access != kWriteAccess && isValid() && file->restartAt(0) && readHeader();
}

// -- Times --

bool awCacheFileIffIO::writeTime(int time) {
    return writeInt32WithTag(awTimeTag, time);
}
// Looks at the next chunk only, so the file has to stand at the beginning of a group.
bool awCacheFileIffIO::readTime(int& time) {
    return readInt32WithTag(awTimeTag, time);
}

// Groups without a time, such as those in a frame's own file, are not listed.
void awCacheFileIffIO::BuildIndex() {
    if (mIndexed || !rewind()) return;
    mIndexed = true;
    // Set by takeIndex: the search goes on behind the last whole group instead of at the header.
    if (mIndexEnd > 0 && !file->restartAt(mIndexEnd)) return;
    const auto known = static_cast<std::ptrdiff_t>(mGroups.size());
    while (true) {
        // Taken before the group is entered, because EnterGroupAt enters it again from here.
        const std::int64_t position = file->position();
        awIffTag id, type;
        int time;
        if (file->beginReadGroup(id, type) != 0) break;
        // The group that is being written doesn't say its size yet.
        const bool isWhole = fl::Enclosing(file->handle())->size >= 0;
        if (type == awChunkTag && readTime(time)) mGroups.emplace_back(time, position);
        if (file->endReadGroup() != 0) break;
        // With whole groups at 100 and 300 and an unfinished one at 500, this stays at 500, and a
        // later reader looks at the last one again.
        if (isWhole) mIndexEnd = file->position();
    }
    const auto isEarlier = [](const auto& a, const auto& b) { return a.first < b.first; };
    // Groups of the same time stay in file order. Times 20, 10, 20 at positions 100, 200, 300
    // become 10 at 200, 20 at 100, 20 at 300, so a search for 20 meets the earlier group first.
    // The groups that were taken over are sorted already and only need merging.
    std::stable_sort(mGroups.begin() + known, mGroups.end(), isEarlier);
    std::inplace_merge(mGroups.begin(), mGroups.begin() + known, mGroups.end(), isEarlier);
}

// Has to come after open, which clears the index, and before the first search, which builds it.
// The older reader's index is moved away.
void awCacheFileIffIO::takeIndex(awCacheFileIffIO& older) {
    mIndexEnd = older.mIndexEnd;
    mGroups = std::move(older.mGroups);
    // BuildIndex will come upon these again and would list them twice.
    std::erase_if(mGroups, [this](const auto& group) { return group.second >= mIndexEnd; });
    mPlaces = std::move(older.mPlaces);
}

bool awCacheFileIffIO::EnterGroupAt(std::int64_t position) {
    return file->restartAt(position) && nextTag();
}

bool awCacheFileIffIO::findTime(int time, int& foundTime) {
    BuildIndex();
    // Position 0 sorts before the samples, so this is the first group of the time, if there is
    // one.
    const auto found = std::lower_bound(mGroups.begin(), mGroups.end(), std::pair(time, std::int64_t{0}));
    if (found == mGroups.end() || found->first != time || !EnterGroupAt(found->second)) return false;
    return readTime(foundTime);
}

// The channels of one time may be spread over several groups, so a group without the name doesn't
// end the search.
bool awCacheFileIffIO::findChannelAtTime(int time, const IString& name) {
    BuildIndex();
    auto group = std::lower_bound(mGroups.begin(), mGroups.end(), std::pair(time, std::int64_t{0}));
    for (; group != mGroups.end() && group->first == time; ++group)
        if (EnterGroupAt(group->second) && findChannel(name)) return true;
    return false;
}

// -- Single values and texts --

bool awCacheFileIffIO::writeInt32WithTag(const awIffTag& tag, int value) {
    TurnNumbers<std::uint32_t>(&value, 4);
    return isValid() && Written(file->putChunk(tag, 4, &value) == 0);
}

bool awCacheFileIffIO::readInt32WithTag(const awIffTag& tag, int& value) {
    awIffTag id;
    unsigned size;
    const void* data = isValid() ? file->getChunk(id, &size) : nullptr;
    // On failure value keeps what it had.
    if (!data || id != tag || size != 4) return false;
    std::memcpy(&value, data, 4);
    TurnNumbers<std::uint32_t>(&value, 4);
    return true;
}

bool awCacheFileIffIO::writeInt32(int value) {
    return writeInt32WithTag(awInt32Tag, value);
}

// A stored 0 and a failure look alike here; readInt32WithTag tells them apart.
int awCacheFileIffIO::readInt32() {
    int value = 0;
    return readInt32WithTag(awInt32Tag, value) ? value : 0;
}

bool awCacheFileIffIO::writebool(bool value) {
    return isValid() && Written(file->putChunk(awBoolTag, 1, value ? "T" : "F") == 0);
}

bool awCacheFileIffIO::readbool(bool& value) {
    awIffTag id;
    unsigned size;
    const char* data = isValid() ? static_cast<char*>(file->getChunk(id, &size)) : nullptr;
    if (!data || id != awBoolTag || size != 1 || (*data != 'T' && *data != 'F')) return false;
    value = *data == 'T';
    return true;
}

bool awCacheFileIffIO::writeIstring(const awIffTag& tag, const IString& text) {
    if (!isValid() || !Written(file->beginPut(tag) == 0)) return false;
    const bool written = file->putString(text.asUTF8()) == 0;
    // The chunk is ended even when the text failed, or the next one would begin inside it.
    return Written(file->endPut() == 0 && written);
}

bool awCacheFileIffIO::readIstring(const awIffTag& tag, IString& text) {
    awIffTag id;
    unsigned size;
    if (!isValid() || file->beginGet(id, &size) != 0) return false;
    const bool found = id == tag && size > 0;
    if (found) {
        std::vector<char> buffer(std::size_t{size} + 1);
        // For a chunk with nothing but its end there is no text to give.
        const char* read = file->getString(buffer.data(), static_cast<int>(size));
        text = read ? IString(read, awString::kEncodingUTF8) : IString();
    }
    // Ends a chunk with another tag as well, so that chunk is passed over.
    file->endGet();
    return found;
}

// -- Channels --

bool awCacheFileIffIO::writeChannelName(const IString& name) {
    return writeIstring(awChannelNameTag, name);
}
bool awCacheFileIffIO::readChannelName(IString& name) {
    awIffTag id;
    // Arrays that nobody read stand before the next name.
    while (isValid() && file->beginGet(id, nullptr) == 0 && id != awChannelNameTag)
        if (file->endGet() != 0) return false;
    // The loop only looked at the tag. This relies on beginGet giving the same chunk again until
    // endGet.
    return readIstring(awChannelNameTag, name);
}

// Searches from where the file stands; names further ahead in the group are not found.
bool awCacheFileIffIO::findChannelName(const IString& name) {
    IString found;
    while (readChannelName(found))
        if (equal(found, name)) return true;
    return false;
}

// Tries the remembered place first and checks the name there, so an outdated place costs a new
// scan but never gives the wrong channel.
bool awCacheFileIffIO::findChannel(const IString& name) {
    const FLcontext* group = isValid() ? fl::Enclosing(file->handle()) : nullptr;
    if (!group) return false;
    const std::int64_t begin = group->pos;
    IString found;
    const auto readNameAt = [&](std::int64_t place) {
        // A chunk header that was already read would otherwise be taken for the one at the new
        // position.
        fl::ClearHeader(file->handle());
        return fl::Seek(file->handle(), begin + place, 0) == 0 && readChannelName(found);
    };
    const auto isKnown = [&] {
        const auto known = mPlaces.find(name.asUTF8());
        return known != mPlaces.end() && readNameAt(known->second) && equal(found, name);
    };
    if (isKnown()) return true;
    mPlaces.clear();
    // A place is where the search for a name began, not the name itself. Place 0 finds the first
    // channel although the time stands before it, and the next place, right behind that name,
    // passes over its array. Of equal names the first stays.
    for (std::int64_t place = 0; readNameAt(place); place = file->position() - begin)
        mPlaces.emplace(found.asUTF8(), place);
    // The scan ended behind the last name, so this goes back to the wanted one.
    return isKnown();
}

// The array's chunk is begun but not ended, so that readArray can take it next.
unsigned awCacheFileIffIO::readArraySize() {
    awIffTag id;
    int count;
    unsigned size;
    if (!isValid() || file->beginGet(id, &size) != 0 || id != awSizeTag) return 0;
    if (!readInt32WithTag(awSizeTag, count) || file->beginGet(id, nullptr) != 0) return 0;
    for (const awCacheDataKind& kind : kCacheDataKinds) {
        if (kind.mNumbers == 0 || awIffTag(kind.mTag) != id) continue;
        // A count of -1 becomes 4294967295 and is then turned down, unless the chunk really has
        // that many bytes.
        const unsigned elements = static_cast<unsigned>(count);
        return static_cast<std::uint64_t>(file->handle()->context->size) == kind.ByteCount(elements)
                   ? elements
                   : 0;
    }
    return 0;
}

bool awCacheFileIffIO::HasRoomFor(std::uint64_t size) const {
    if (file->getTag(awIffFile::kForm) == awIffTag::kFOR8) return size <= kMostInArray;
    const FLcontext* group = fl::Enclosing(file->handle());
    const std::int64_t written = group ? file->position() - group->pos : 0;
    // With 1000000000 bytes already in the group, an array may have up to 1147483583.
    return size + kAroundArray + static_cast<std::uint64_t>(written) <= kMostInGroup;
}

bool awCacheFileIffIO::writeArray(const awCacheDataKind& kind, const void* data, unsigned count) {
    const std::uint64_t size = kind.ByteCount(count);
    if (!isValid() || kind.mNumbers == 0 || !HasRoomFor(size)) return false;
    // The caller's data mustn't change, so the bytes are turned in a copy. The buffer only grows
    // and is used again.
    if (mTurned.size() < size) mTurned.resize(size);
    if (size > 0) std::memcpy(mTurned.data(), data, size);
    Turn(kind, mTurned.data(), size);
    return writeInt32WithTag(awSizeTag, static_cast<int>(count)) &&
           Written(fl::PutChunk(file->handle(), awIffTag(kind.mTag).value(), static_cast<std::int64_t>(size),
                                mTurned.data(), nullptr) == 0);
}

bool awCacheFileIffIO::readArray(const awCacheDataKind& kind, void* data, unsigned count) {
    awIffTag id;
    const std::uint64_t size = kind.ByteCount(count);
    if (!isValid() || kind.mNumbers == 0 || file->beginGet(id, nullptr) != 0) return false;
    // The count must be exactly the stored one; a smaller one doesn't read a part.
    bool read =
        id == awIffTag(kind.mTag) && static_cast<std::uint64_t>(file->handle()->context->size) == size;
    if (read && size > 0) {
        read = fl::Get(file->handle(), data, size) == size;
        Turn(kind, data, size);
    }
    // Ended in either case, so reading goes on behind the array.
    file->endGet();
    return read;
}

// Goes by the format text alone, not by the kind that open chose.
IString awCacheFileIffIO::extension() {
    return equal(format, L"mcx") ? L"mcx" : L"mc";
}

}  // namespace fbxsdk
