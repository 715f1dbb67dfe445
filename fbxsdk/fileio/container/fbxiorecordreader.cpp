/*
 * Walks the nested records of a binary or ASCII source and gives their values as the types asked
 * for. A stack of field lists mirrors the blocks entered; texts and buffers made at one depth live
 * until PopList drops that depth. Arrays go through PeekArray, which checks the type,
 * MeasureArray, which checks the sizes, and Decode, which parses, copies, inflates or converts.
 * Costly results are remembered in mRecent, up to a size, and share their memory with the buffers
 * handed out. Damage found on the way is gathered in mHasDamage by NoteSound.
 */
#include "fbxsdk/fileio/container/fbxiorecordreader.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <type_traits>

#include "fbxsdk/base/fbxbase64.h"
#include "fbxsdk/base/fbxnumbers.h"
#include "fbxsdk/fileio/container/fbxioarrays.h"
#include "fbxsdk/fileio/container/fbxiobytes.h"
#include "fbxsdk/fileio/container/fbxioescapes.h"
#include "fbxsdk/fileio/container/fbxionumbers.h"
#include "fbxsdk/fileio/container/fbxioplainvalues.h"

namespace fbxsdk {

namespace {

constexpr std::uint64_t kMaxArrayBytes = std::numeric_limits<int>::max();
// No zlib stream grows by more.
constexpr std::uint64_t kHighestCompression = 1032;
// Nor does one for no bytes at all need as many.
constexpr std::uint64_t kLongestEmptyStream = 64;
// How many arrays are remembered, and the largest that is.
constexpr std::size_t kRecentArrays = 8;
constexpr std::size_t kLargestRecentArray = 1024 * 1024;

// Arrays that aren't compressed are kept beside the texts up to this size, without memory of their own.
constexpr std::size_t kLargestShortArray = 1024;

// What an array reader points to when there is nothing to read.
alignas(8) constexpr char kEmptyArray[8] = {};

// A binary number as the type asked for, whose sign a narrower integer takes.
template <typename T, typename Stored>
T Convert(Stored value) {
    // A stored 16-bit -1 read as int stays -1, but read as unsigned int gives 65535, since it is
    // widened without its sign. Reals go to the nearest integer in range, as a plain cast would be
    // undefined beyond it.
    if constexpr (std::is_floating_point_v<T>)
        return FlushTiny(static_cast<T>(value));
    else if constexpr (std::is_floating_point_v<Stored>)
        return FbxToNearestInRange<T>(value);
    else if constexpr (std::is_signed_v<T>)
        return static_cast<T>(value);
    else
        return static_cast<T>(static_cast<std::make_unsigned_t<Stored>>(value));
}

// For integers other than signed 64-bit ones, ParseUnsigned and the cast keep the low bits: -5
// becomes 2^64 - 5 and, as an int, -5 again; 4294967295 as an int becomes -1. An exact float skips
// FlushTiny, so that its tiny values survive.
template <typename T>
T ParseElement(std::string_view text, const char** end) {
    if constexpr (std::is_floating_point_v<T>)
        return FlushTiny(static_cast<T>(ParseDouble(text, end)));
    else if constexpr (std::is_same_v<T, FbxIOExactFloat>)
        return {static_cast<float>(ParseDouble(text, end))};
    else if constexpr (std::is_same_v<T, std::int64_t>)
        return ParseSigned(text, end);
    else
        return static_cast<T>(ParseUnsigned(text, end));
}

// Of the elements of an array with this code.
std::size_t GetElementSize(char code) {
    switch (code) {
        case 'b':
        case 'c':
            return 1;
        case 'h':
            return 2;
        case 'i':
        case 'f':
            return 4;
        default:
            return 8;
    }
}

bool IsRealCode(char code) {
    return code == 'f' || code == 'd';
}

bool IsNumberCode(char code) {
    return code == 'i' || code == 'l' || IsRealCode(code);
}

template <typename T>
constexpr bool kIsReal = std::is_floating_point_v<T> || std::is_same_v<T, FbxIOExactFloat>;

// The sign doesn't matter, so an array of code i goes straight into unsigned int as well. When
// this holds, Decode can copy or inflate right into the target.
template <typename T>
bool IsStoredAs(char code) {
    return IsRealCode(code) == kIsReal<T> && GetElementSize(code) == sizeof(T);
}

template <typename T>
void SwapElements(char* bytes, std::size_t size) {
    for (char* at = bytes; at != bytes + size; at += sizeof(T))
        std::reverse(at, at + sizeof(T));
}

// The elements of an ASCII array stand in a block of their own, as the values of its only record.
template <typename T>
bool ParseElements(std::string_view block, T* elements, int count) {
    const char* at = block.data();
    const char* end = at + block.size();
    bool lineStart = true;
    auto skip = [&](bool commas) {
        for (; at != end; at++) {
            if (*at == '\n' || *at == '\r') {
                lineStart = true;
            } else if (*at == ';' && lineStart) {
                at = std::find_if(at, end, [](char c) { return c == '\n' || c == '\r'; });
                if (at == end) break;
            } else if (*at != ' ' && *at != '\t' && !(commas && *at == ',')) {
                break;
            }
        }
        lineStart = false;
    };
    // Comment lines go first, since a colon in one would be taken for the end of the record's
    // name.
    skip(false);
    at = std::find(at, end, ':');
    if (at == end) return false;
    at++;
    for (int i = 0; i < count; i++) {
        // The quick way for packed text: at a digit or '-' there is nothing to skip. Otherwise
        // blanks, comment lines and repeated commas go, so an empty place between commas counts as
        // no element.
        const bool isNumber = at != end && (*at == '-' || (*at >= '0' && *at <= '9'));
        if (!isNumber) skip(true);
        const char* after = at;
        if (at == end) return false;
        elements[i] = ParseElement<T>(std::string_view(at, static_cast<std::size_t>(end - at)), &after);
        at = after;
        // Mostly the next number follows at once.
        if (at != end && *at == ',') {
            at++;
            continue;
        }
        // Decimals of a number read as a whole one, for instance.
        while (at != end && *at != ',' && *at != '\n' && *at != ' ' && *at != '\r' && *at != '\t') {
            // These belong to another record or to a text, so the list of numbers has ended too
            // early.
            if (*at == ':' || *at == '{' || *at == '"') return false;
            at++;
        }
    }
    skip(true);
    return at == end;
}

// Puts packed numbers into their places, as many as there are.
template <typename T>
class Scatter : public FbxIOFieldZlibConsumer {
public:
    Scatter(T* to, const FbxIONumberPlaces& places) : mItem(to), mPlaces(places) {}

    // Takes whole elements until the places are full and gives the bytes used, so surplus numbers
    // or half an element stop the stream. With size 3 and stride 4, numbers 0 to 2 go to places 0
    // to 2, ClearGap is called for the item, and number 3 goes to place 4. The copy is bytewise
    // because the input need not be aligned.
    int Write(const void* data, int length) override {
        const char* from = static_cast<const char*>(data);
        const char* const end = from + length / static_cast<int>(sizeof(T)) * static_cast<int>(sizeof(T));
        for (; from != end && !IsFull(); from += sizeof(T)) {
            std::memcpy(mItem + mNumber, from, sizeof(T));
            if (++mNumber < mPlaces.size) continue;
            mPlaces.ClearGap(mItem);
            mNumber = 0;
            mItemCount++;
            mItem += mPlaces.stride;
        }
        return static_cast<int>(from - static_cast<const char*>(data));
    }
    bool IsFull() const { return mItemCount == mPlaces.count; }

private:
    T* mItem;
    const FbxIONumberPlaces mPlaces;
    int mItemCount = 0;
    int mNumber = 0;
};

}  // namespace

// Lists are kept after a pop and used again by the next block of that depth. The mark taken here
// lets PopList release the texts that were kept since.
FbxIOFieldList& FbxIORecordReader::PushList() {
    if (mDepth == mLists.size()) mLists.push_back(std::make_unique<FbxIOFieldList>());
    mMarks.push_back(mTexts.GetMark());
    return *mLists[mDepth++];
}

// A cut list counts as damage even when it can be read. An unreadable one is taken off again, so
// the depth is as before.
bool FbxIORecordReader::PushParsedList(std::uint64_t start, std::uint64_t end, bool outermost,
                                       std::size_t limit) {
    FbxIOFieldList& list = PushList();
    const bool isSound = list.Parse(mSource, start, end, outermost, limit);
    NoteSound(!list.IsCut());
    if (!isSound) PopList();
    return isSound;
}

// Buffers are found by their depth, so they have to go before mDepth is lowered. Pointers into the
// texts and buffers of this depth end here.
void FbxIORecordReader::PopList() {
    while (!mBuffers.empty() && mBuffers.back().depth == mDepth)
        mBuffers.pop_back();
    mTexts.Release(mMarks.back());
    mMarks.pop_back();
    mDepth--;
}

bool FbxIORecordReader::Open(const FbxIOSource& source, std::uint64_t start, std::uint64_t end,
                             std::size_t limit) {
    Close();
    mSource = source;
    return PushParsedList(start, end, true, limit);
}

bool FbxIORecordReader::OpenChildren(const FbxIOSource& source, const FbxIOFieldInstance& record) {
    // Read before Close, as the record may stand in one of this reader's own lists.
    std::uint64_t start = record.childStart;
    std::uint64_t end = record.childEnd;
    Close();
    mSource = source;
    return PushParsedList(start, end, false);
}

void FbxIORecordReader::Close() {
    while (mDepth)
        PopList();
    // They point into the source's bytes.
    mRecent.clear();
}

FbxIOFieldInstance* FbxIORecordReader::GetRecord() const {
    FbxIOFieldList* list = GetList();
    return list ? list->GetCurrentInstance() : nullptr;
}

// False with `sound` true means that there is no block to enter, false with `sound` false that it
// could not be read. In both cases no list was added, and a LeaveBlock would leave the block
// around it.
bool FbxIORecordReader::EnterBlock(bool& sound) {
    sound = true;
    const FbxIOFieldInstance* record = GetRecord();
    if (!record || !record->HasChildren()) return false;
    return sound = PushParsedList(record->childStart, record->childEnd, false);
}

// Stands for a block without records, over an empty range at the source's end, so that LeaveBlock
// has a list to take off.
void FbxIORecordReader::EnterNothing() {
    const std::uint64_t end = mSource.bytes.size();
    PushList().Parse(mSource, end, end, false);
}

void FbxIORecordReader::LeaveBlock() {
    if (mDepth > 1) PopList();
}

bool FbxIORecordReader::TakeValue(FbxIOValue& value) {
    FbxIOFieldInstance* record = GetRecord();
    return record && GetList()->TakeValue(*record, value);
}

// The value is taken before its code is looked at, so one that is no number gives 0 and the next
// read goes on behind it.
template <typename T>
T FbxIORecordReader::ReadNumber() {
    FbxIOValue value;
    if (!TakeValue(value)) return 0;
    if (!mSource.binary) return ParseElement<T>(value.bytes, nullptr);
    const char* from = value.bytes.data();
    bool swap = mSource.swap;
    switch (value.code) {
        case 'C':
        case 'Z':
            return Convert<T>(LoadNumber<signed char>(from, swap));
        case 'Y':
            return Convert<T>(LoadNumber<std::int16_t>(from, swap));
        case 'I':
            return Convert<T>(LoadNumber<std::int32_t>(from, swap));
        case 'L':
            return Convert<T>(LoadNumber<std::int64_t>(from, swap));
        case 'F':
            return Convert<T>(LoadNumber<float>(from, swap));
        case 'D':
            return Convert<T>(LoadNumber<double>(from, swap));
        default:
            return 0;
    }
}

template signed char FbxIORecordReader::ReadNumber();
template unsigned char FbxIORecordReader::ReadNumber();
template short FbxIORecordReader::ReadNumber();
template unsigned short FbxIORecordReader::ReadNumber();
template int FbxIORecordReader::ReadNumber();
template unsigned int FbxIORecordReader::ReadNumber();
template std::int64_t FbxIORecordReader::ReadNumber();
template std::uint64_t FbxIORecordReader::ReadNumber();
template float FbxIORecordReader::ReadNumber();
template double FbxIORecordReader::ReadNumber();

char FbxIORecordReader::ReadCharacter() {
    FbxIOValue value;
    if (!TakeValue(value) || value.bytes.empty()) return '\0';
    // Some programs write it as a text.
    if (mSource.binary && value.code != 'C' && value.code != 'S') return '\0';
    // It may be an escaped one.
    return mSource.binary ? value.bytes.front() : *KeepText(Unescape(value.bytes, mTexts));
}

const char* FbxIORecordReader::ReadText() {
    FbxIOValue value;
    if (!TakeValue(value)) return "";
    if (!mSource.binary) return KeepText(Unescape(value.bytes, mTexts));
    if (value.code != 'S') return "";
    std::string_view text = value.bytes;
    std::size_t zero = text.find('\0');
    if (zero == std::string_view::npos) return KeepText(text);
    std::string_view name = text.substr(0, zero);
    if (zero + 1 >= text.size() || text[zero + 1] != '\1') return KeepText(name);
    // Stored as name, 0, 1, class; read as class::name.
    std::string_view rest = text.substr(zero + 2);
    // The two bytes between name and class make room for the two colons, so the closing NUL is the
    // one byte more: Cube, 0, 1, Model takes 11 bytes and becomes Model::Cube with 12.
    char* joined = mTexts.Allocate(text.size() + 1);
    char* end = std::copy(rest.begin(), rest.end(), joined);
    end = std::copy_n("::", 2, end);
    end = std::copy(name.begin(), name.end(), end);
    *end = '\0';
    return joined;
}

// The current record keeps its last buffer, so a further array read from it gives up the one
// before, and that one's pointer with it. The depth noted here tells PopList when to drop the
// buffer.
char* FbxIORecordReader::KeepBuffer(Buffer buffer) {
    const FbxIOFieldInstance* record = GetRecord();
    if (mBuffers.empty() || mBuffers.back().depth != mDepth || mBuffers.back().record != record)
        mBuffers.push_back({mDepth, record, nullptr});
    mBuffers.back().bytes = std::move(buffer);
    return mBuffers.back().bytes.get();
}

const void* FbxIORecordReader::ReadRaw(int& size) {
    size = 0;
    FbxIOValue value;
    if (!TakeValue(value) || value.bytes.empty() || value.bytes.size() > kMaxArrayBytes) return nullptr;
    if (mSource.binary) {
        if (value.code != 'R') return nullptr;
        size = static_cast<int>(value.bytes.size());
        return value.bytes.data();
    }
    // Base64 decodes to fewer bytes than its text has, so the text's length is room enough.
    int capacity = static_cast<int>(value.bytes.size());
    Buffer buffer(new char[value.bytes.size()]);
    int decoded = FbxBase64Decoder::Decode(value.bytes.data(), capacity, buffer.get(), capacity);
    if (decoded <= 0) return nullptr;
    size = decoded;
    return KeepBuffer(std::move(buffer));
}

// Compares the encoded bytes themselves, so equal arrays in different records can share one
// result. Size and type come first as the cheap checks. A hit moves to the front, which leaves the
// least recently used at the back for RememberDecoded to drop.
FbxIORecordReader::Buffer FbxIORecordReader::FindDecoded(std::string_view encoded, char type,
                                                         std::size_t size) {
    for (auto known = mRecent.begin(); known != mRecent.end(); ++known) {
        if (known->size != size || known->type != type || known->encoded != encoded) continue;
        std::rotate(mRecent.begin(), known, known + 1);
        return mRecent.front().bytes;
    }
    return nullptr;
}

void FbxIORecordReader::RememberDecoded(std::string_view encoded, char type, std::size_t size,
                                        const Buffer& bytes) {
    if (size > kLargestRecentArray) return;
    if (mRecent.size() == kRecentArrays) mRecent.pop_back();
    mRecent.insert(mRecent.begin(), {encoded, type, size, bytes});
}

// Leaves the value in place, so that callers can still measure it or read single numbers instead.
// In ASCII files the code asked for plays no part.
bool FbxIORecordReader::PeekArray(char code, FbxIOValue& value) const {
    const FbxIOFieldInstance* record = GetRecord();
    if (!record || !GetList()->PeekValue(*record, value)) return false;
    if (!mSource.binary) return value.code == 'a';
    // A number is a number, whatever its type. Bytes may be anything.
    return value.code == code || (IsNumberCode(value.code) && (IsNumberCode(code) || code == 'b'));
}

bool FbxIORecordReader::NoteSound(bool isSound) {
    mHasDamage |= !isSound;
    return isSound;
}

template <typename T>
bool FbxIORecordReader::MeasureArray(const FbxIOValue& value, EncodedArray& array) {
    if (!mSource.binary) {
        // The count follows one leading character. Zero is no damage, though it gives false like
        // the failures.
        array.count = ParseUnsigned(value.bytes.substr(1));
        if (array.count == 0) return false;
        // A record without a block has an empty one here.
        const FbxIOFieldInstance& record = *GetRecord();
        array.payload = mSource.bytes.substr(record.childStart, record.childEnd - record.childStart);
        // Each element takes a character and, but for the last, a separator.
        return NoteSound(array.count <= array.payload.size() / 2 &&
                         array.count * sizeof(T) <= kMaxArrayBytes);
    }
    array.count = LoadNumber<std::uint32_t>(value.bytes.data(), mSource.swap);
    const char encoding = value.bytes[4];
    const std::uint64_t length = LoadNumber<std::uint32_t>(value.bytes.data() + 8, mSource.swap);
    const std::uint64_t size = array.count * GetElementSize(value.code);
    array.payload = value.bytes.substr(12);
    array.compressed = encoding == 1;
    array.code = value.code;
    // Stops a false count before memory is allocated for it. 250000 ints are 1000000 bytes, and
    // divided by 1032 that is 968, so a stream of 900 bytes can't hold them. A plain array has to
    // match exactly.
    const bool fits =
        array.compressed ? size / kHighestCompression <= length && (size > 0 || length <= kLongestEmptyStream)
                         : encoding == 0 && size == length;
    // The payload must not go on past its record.
    return NoteSound(fits && array.payload.size() == length &&
                     std::max(size, array.count * sizeof(T)) <= kMaxArrayBytes) &&
           array.count > 0;
}

// The target has to hold exactly the array's count of T. Bytes are swapped here after copying or
// inflating; the way through ConvertArray needs no swap, as its own GetDecoded call has done that
// in the stored type.
template <typename T>
bool FbxIORecordReader::Decode(const EncodedArray& array, std::span<char> target) {
    if (!mSource.binary)
        return NoteSound(
            ParseElements(array.payload, reinterpret_cast<T*>(target.data()), static_cast<int>(array.count)));
    if (!IsStoredAs<T>(array.code)) return ConvertArray(array, reinterpret_cast<T*>(target.data()));
    if (!array.compressed)
        std::memcpy(target.data(), array.payload.data(), target.size());
    else if (!NoteSound(mZlib.DecompressBuffer(target, std::span(array.payload))))
        return false;
    if (mSource.swap) SwapElements<T>(target.data(), target.size());
    return true;
}

template <typename T>
bool FbxIORecordReader::ConvertArray(const EncodedArray& array, T* target) {
    // Decodes in the stored type, then converts element by element. The inner GetDecoded meets a
    // matching type, so Decode doesn't come back here a second time.
    const auto convert = [&]<typename Stored>(Stored) {
        const Buffer buffer = GetDecoded<Stored>(array);
        if (!buffer) return false;
        const Stored* stored = reinterpret_cast<const Stored*>(buffer.get());
        std::transform(stored, stored + array.count, target, [](Stored element) {
            if constexpr (std::is_same_v<T, FbxIOExactFloat>)
                return T{static_cast<float>(element)};
            else
                return Convert<T>(element);
        });
        return true;
    };
    switch (array.code) {
        case 'i':
            return convert(std::int32_t());
        case 'l':
            return convert(std::int64_t());
        case 'f':
            return convert(float());
        default:
            return convert(double());
    }
}

// Looks the array up where parsing or inflating would have to be repeated. Compressed doubles read
// as floats aren't looked up here but in ConvertArray's call for double, so a later read as double
// finds them too. The result may be shared with mRecent, so its bytes must not be changed.
template <typename T>
FbxIORecordReader::Buffer FbxIORecordReader::GetDecoded(const EncodedArray& array) {
    const std::size_t size = array.count * sizeof(T);
    // What is converted is remembered as it was stored.
    const bool costly = !mSource.binary || (array.compressed && IsStoredAs<T>(array.code));
    Buffer buffer = costly ? FindDecoded(array.payload, kFbxIOTypeMark<T>, size) : nullptr;
    if (buffer) return buffer;
    buffer.reset(new char[size]);
    if (!Decode<T>(array, std::span(buffer.get(), size))) return nullptr;
    if (costly) RememberDecoded(array.payload, kFbxIOTypeMark<T>, size, buffer);
    return buffer;
}

// Null means a compressed array that is empty or unreadable; other failures give kEmptyArray, and
// the count is 0 in both cases. An array of an unfit type is left in place, while a damaged one is
// taken, so that the next read goes on behind it.
template <typename T>
const T* FbxIORecordReader::ReadArray(char code, int& count) {
    count = 0;
    const T* empty = reinterpret_cast<const T*>(kEmptyArray);
    FbxIOValue value;
    if (!PeekArray(code, value)) return empty;
    EncodedArray array;
    const bool sound = MeasureArray<T>(value, array);
    TakeValue(value);
    const std::size_t size = array.count * sizeof(T);
    const T* elements = nullptr;
    if (sound && mSource.binary && !array.compressed && size <= kLargestShortArray) {
        char* copy = mTexts.AllocateAligned(size, alignof(T));
        Decode<T>(array, std::span(copy, size));
        elements = reinterpret_cast<const T*>(copy);
    } else if (Buffer buffer = sound ? GetDecoded<T>(array) : nullptr) {
        elements = reinterpret_cast<const T*>(KeepBuffer(std::move(buffer)));
    }
    if (!elements) return array.compressed ? nullptr : empty;
    count = static_cast<int>(array.count);
    return elements;
}

template const signed char* FbxIORecordReader::ReadArray(char, int&);
template const unsigned char* FbxIORecordReader::ReadArray(char, int&);
template const short* FbxIORecordReader::ReadArray(char, int&);
template const unsigned short* FbxIORecordReader::ReadArray(char, int&);
template const int* FbxIORecordReader::ReadArray(char, int&);
template const unsigned int* FbxIORecordReader::ReadArray(char, int&);
template const std::int64_t* FbxIORecordReader::ReadArray(char, int&);
template const std::uint64_t* FbxIORecordReader::ReadArray(char, int&);
template const float* FbxIORecordReader::ReadArray(char, int&);
template const double* FbxIORecordReader::ReadArray(char, int&);
template const FbxIOExactFloat* FbxIORecordReader::ReadArray(char, int&);

// The numbers left to read: for single values those from valueIndex on, for an array its count,
// and 0 when its type or size is unfit.
template <typename T>
int FbxIORecordReader::CountNumbers(char code) {
    const FbxIOFieldInstance* record = GetRecord();
    FbxIOValue value;
    if (!record || !GetList()->PeekValue(*record, value)) return 0;
    const bool isArray = mSource.binary ? value.code >= 'a' : value.code == 'a';
    if (!isArray) return record->valueCount - record->valueIndex;
    EncodedArray array;
    if (!PeekArray(code, value) || !MeasureArray<T>(value, array)) return 0;
    return static_cast<int>(array.count);
}

template int FbxIORecordReader::CountNumbers<unsigned char>(char);
template int FbxIORecordReader::CountNumbers<int>(char);
template int FbxIORecordReader::CountNumbers<float>(char);
template int FbxIORecordReader::CountNumbers<double>(char);

template <typename T>
T FbxIORecordReader::ReadSingle() {
    if constexpr (std::is_same_v<T, bool>)
        return ReadNumber<int>() != 0;
    else
        return ReadNumber<T>();
}

template <typename T>
void FbxIORecordReader::ReadRun(T* to, const FbxIONumberPlaces& places) {
    const auto readAll = [&](auto readNext) {
        for (int i = 0; i < places.count; i++) {
            T* item = places.GetItem(to, i);
            std::generate_n(item, places.size, readNext);
            places.ClearGap(item);
        }
    };
    FbxIOFieldInstance& record = *GetRecord();
    if (mSource.binary || record.values.empty()) return readAll([this] { return ReadSingle<T>(); });
    // Without looking for the end of a value before it is converted.
    using Element = std::conditional_t<std::is_same_v<T, bool>, int, T>;
    // Parses the run in place from where the last read stopped. ParseElement stops at what the
    // type can't take, such as the .5 of 1.5 read as int; FindValueEnd steps over that, and
    // FindNextValue over commas and blanks.
    const char* at = record.values.data() + record.valueOffset;
    const char* const end = record.values.data() + record.values.size();
    readAll([&at, end] {
        const char* after = at;
        const Element element =
            ParseElement<Element>(std::string_view(at, static_cast<std::size_t>(end - at)), &after);
        at = FindNextValue(FindValueEnd(after, end), end);
        return static_cast<T>(element);
    });
    // TakeValue was bypassed, so the record's place is moved on by hand for later reads.
    record.valueIndex += places.count * places.size;
    record.valueOffset = static_cast<std::uint64_t>(at - record.values.data());
}

template <typename T>
bool FbxIORecordReader::ReadArrayInto(const EncodedArray& array, T* to, const FbxIONumberPlaces& places) {
    const std::size_t wanted = static_cast<std::size_t>(places.count) * static_cast<std::size_t>(places.size);
    // Decodes into the end of the target's own memory, then spreads forwards. With 2 items of 3
    // and a stride of 4 the packed numbers lie at 2 to 7; item 0 moves 2 to 4 into 0 to 2, item 1
    // moves 5 to 7 into 4 to 6. This writes over the gaps, so it needs clearGaps or no gaps at
    // all.
    if (array.count == wanted && (places.clearGaps || places.stride == places.size)) {
        // At the far end of their memory the packed numbers are never overtaken by the ones that are spread.
        const T* packed = places.GetItem(to, places.count) - wanted;
        if (!Decode<T>(array, std::span(reinterpret_cast<char*>(const_cast<T*>(packed)), wanted * sizeof(T))))
            return false;
        if (places.stride == places.size) return true;
        for (int i = 0; i < places.count; i++, packed += places.size) {
            T* item = places.GetItem(to, i);
            std::copy_n(packed, places.size, item);
            places.ClearGap(item);
        }
        return true;
    }
    Scatter<T> scatter(to, places);
    // Gaps that must be kept: the stream is spread while it inflates, without a buffer for the
    // whole array.
    if (array.count == wanted && array.compressed && !mSource.swap && IsStoredAs<T>(array.code)) {
        const int length = static_cast<int>(array.payload.size());
        return NoteSound(mZlib.DecompressBuffer(scatter, array.payload.data(), length) == length &&
                         scatter.IsFull());
    }
    // What remains is decoded whole first. An array longer than wanted gives its first numbers,
    // and the surplus is ignored.
    const Buffer buffer = GetDecoded<T>(array);
    if (!buffer) return false;
    scatter.Write(buffer.get(), static_cast<int>(array.count * sizeof(T)));
    return scatter.IsFull();
}

// Wanting nothing succeeds and a negative number fails; with too few numbers the target stays
// untouched and the value in place. Once an array is tried it is taken even when it fails, and the
// target may then be partly written.
template <typename T>
bool FbxIORecordReader::ReadNumbers(char code, T* to, const FbxIONumberPlaces& places) {
    using Element = std::conditional_t<std::is_same_v<T, bool>, unsigned char, T>;
    const std::int64_t wanted = std::int64_t{places.count} * places.size;
    if (wanted <= 0 || CountNumbers<Element>(code) < wanted) return wanted == 0;
    FbxIOValue value;
    if (PeekArray(code, value)) {
        EncodedArray array;
        const bool read = MeasureArray<Element>(value, array) &&
                          ReadArrayInto(array, reinterpret_cast<Element*>(to), places);
        TakeValue(value);
        return read;
    }
    ReadRun(to, places);
    return true;
}

template bool FbxIORecordReader::ReadNumbers(char, bool*, const FbxIONumberPlaces&);
template bool FbxIORecordReader::ReadNumbers(char, int*, const FbxIONumberPlaces&);
template bool FbxIORecordReader::ReadNumbers(char, float*, const FbxIONumberPlaces&);
template bool FbxIORecordReader::ReadNumbers(char, double*, const FbxIONumberPlaces&);

}  // namespace fbxsdk
