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

namespace fbxsdk {

namespace {

constexpr std::uint64_t kMaxArrayBytes = std::numeric_limits<int>::max();
// No zlib stream grows by more.
constexpr std::uint64_t kHighestCompression = 1032;
// How many arrays are remembered, and the largest that is.
constexpr std::size_t kRecentArrays = 8;
constexpr std::size_t kLargestRecentArray = 1024 * 1024;

// Arrays that aren't compressed are kept beside the texts up to this size, without memory of their own.
constexpr std::size_t kLargestShortArray = 1024;

// What an array reader points to when there is nothing to read.
alignas(8) constexpr char kEmptyArray[8] = {};

// A narrower number takes the sign of the type asked for.
template <typename T, typename Narrow>
T Widen(Narrow value) {
    if constexpr (std::is_signed_v<T>) return static_cast<T>(value);
    return static_cast<T>(static_cast<std::make_unsigned_t<Narrow>>(value));
}

template <typename T>
T ParseElement(std::string_view text, const char** end) {
    if constexpr (std::is_floating_point_v<T>)
        return FlushTiny(static_cast<T>(ParseDouble(text, end)));
    else if constexpr (std::is_same_v<T, std::int64_t>)
        return ParseSigned(text, end);
    else
        return static_cast<T>(ParseUnsigned(text, end));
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
    skip(false);
    at = std::find(at, end, ':');
    if (at == end) return false;
    at++;
    for (int i = 0; i < count; i++) {
        skip(true);
        const char* after = at;
        if (at == end) return false;
        elements[i] = ParseElement<T>(std::string_view(at, static_cast<std::size_t>(end - at)), &after);
        at = after;
        // Decimals of a number read as a whole one, for instance.
        while (at != end && *at != ',' && *at != '\n' && *at != ' ' && *at != '\r' && *at != '\t') {
            if (*at == ':' || *at == '{' || *at == '"') return false;
            at++;
        }
    }
    skip(true);
    return at == end;
}

}  // namespace

FbxIOFieldList& FbxIORecordReader::PushList() {
    if (mDepth == mLists.size()) mLists.push_back(std::make_unique<FbxIOFieldList>());
    mMarks.push_back(mTexts.GetMark());
    return *mLists[mDepth++];
}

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
    if (PushList().Parse(source, start, end, true, limit)) return true;
    Close();
    return false;
}

bool FbxIORecordReader::OpenChildren(const FbxIOSource& source, const FbxIOFieldInstance& record) {
    std::uint64_t start = record.childStart;
    std::uint64_t end = record.childEnd;
    Close();
    mSource = source;
    if (PushList().Parse(source, start, end, false)) return true;
    Close();
    return false;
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

bool FbxIORecordReader::EnterBlock(bool& sound) {
    sound = true;
    const FbxIOFieldInstance* record = GetRecord();
    if (!record || !record->HasChildren()) return false;
    sound = PushList().Parse(mSource, record->childStart, record->childEnd, false);
    if (!sound) PopList();
    return sound;
}

void FbxIORecordReader::LeaveBlock() {
    if (mDepth > 1) PopList();
}

bool FbxIORecordReader::TakeValue(FbxIOValue& value) {
    FbxIOFieldInstance* record = GetRecord();
    return record && GetList()->TakeValue(*record, value);
}

template <typename T>
T FbxIORecordReader::ReadInteger() {
    FbxIOValue value;
    if (!TakeValue(value)) return 0;
    if (!mSource.binary) return ParseElement<T>(value.bytes, nullptr);
    const char* from = value.bytes.data();
    bool swap = mSource.swap;
    switch (value.code) {
        case 'C':
        case 'Z':
            return Widen<T>(LoadNumber<signed char>(from, swap));
        case 'Y':
            return Widen<T>(LoadNumber<std::int16_t>(from, swap));
        case 'I':
            return Widen<T>(LoadNumber<std::int32_t>(from, swap));
        case 'L':
            return Widen<T>(LoadNumber<std::int64_t>(from, swap));
        case 'F':
            return FbxToNearestInRange<T>(LoadNumber<float>(from, swap));
        case 'D':
            return FbxToNearestInRange<T>(LoadNumber<double>(from, swap));
        default:
            return 0;
    }
}

template signed char FbxIORecordReader::ReadInteger();
template unsigned char FbxIORecordReader::ReadInteger();
template short FbxIORecordReader::ReadInteger();
template unsigned short FbxIORecordReader::ReadInteger();
template int FbxIORecordReader::ReadInteger();
template unsigned int FbxIORecordReader::ReadInteger();
template std::int64_t FbxIORecordReader::ReadInteger();
template std::uint64_t FbxIORecordReader::ReadInteger();

template <typename T>
T FbxIORecordReader::ReadReal() {
    FbxIOValue value;
    if (!TakeValue(value)) return 0;
    if (!mSource.binary) return ParseElement<T>(value.bytes, nullptr);
    if (value.code == 'F')
        return FlushTiny(static_cast<T>(LoadNumber<float>(value.bytes.data(), mSource.swap)));
    if (value.code == 'D')
        return FlushTiny(static_cast<T>(LoadNumber<double>(value.bytes.data(), mSource.swap)));
    return 0;
}

template float FbxIORecordReader::ReadReal();
template double FbxIORecordReader::ReadReal();

char FbxIORecordReader::ReadCharacter() {
    FbxIOValue value;
    if (!TakeValue(value) || (mSource.binary && value.code != 'C') || value.bytes.empty()) return '\0';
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
    char* joined = mTexts.Allocate(text.size() + 1);
    char* end = std::copy(rest.begin(), rest.end(), joined);
    end = std::copy_n("::", 2, end);
    end = std::copy(name.begin(), name.end(), end);
    *end = '\0';
    return joined;
}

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
    int capacity = static_cast<int>(value.bytes.size());
    Buffer buffer(new char[value.bytes.size()]);
    int decoded = FbxBase64Decoder::Decode(value.bytes.data(), capacity, buffer.get(), capacity);
    if (decoded <= 0) return nullptr;
    size = decoded;
    return KeepBuffer(std::move(buffer));
}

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

template <typename T>
const T* FbxIORecordReader::ReadShortArray(std::string_view value, int& count) {
    const std::string_view payload = value.substr(12);
    const std::size_t elements = LoadNumber<std::uint32_t>(value.data(), mSource.swap);
    const std::size_t length = LoadNumber<std::uint32_t>(value.data() + 8, mSource.swap);
    const bool isPlain = value[4] == 0 && elements > 0 && payload.size() == length &&
                         length <= kLargestShortArray && elements * sizeof(T) == length;
    if (!isPlain) return nullptr;
    T* copy = reinterpret_cast<T*>(mTexts.AllocateAligned(length, alignof(T)));
    std::memcpy(copy, payload.data(), length);
    if (mSource.swap) SwapElements<T>(reinterpret_cast<char*>(copy), length);
    count = static_cast<int>(elements);
    return copy;
}

template <typename T>
FbxIORecordReader::Buffer FbxIORecordReader::GetBinaryArrayValue(std::string_view value, int& count) {
    std::uint64_t elements = LoadNumber<std::uint32_t>(value.data(), mSource.swap);
    unsigned char encoding = static_cast<unsigned char>(value[4]);
    std::uint64_t length = LoadNumber<std::uint32_t>(value.data() + 8, mSource.swap);
    std::uint64_t size = elements * sizeof(T);
    std::string_view payload = value.substr(12);
    // A payload that goes on past its record is no array.
    if (elements == 0 || size > kMaxArrayBytes || payload.size() != length) return nullptr;
    bool packed = encoding == 1 && size / kHighestCompression <= length;
    bool plain = encoding == 0 && size == length;
    if (!packed && !plain) return nullptr;

    Buffer buffer = packed ? FindDecoded(payload, kFbxIOTypeMark<T>, size) : nullptr;
    if (!buffer) {
        buffer.reset(new char[size]);
        if (plain)
            std::copy(payload.begin(), payload.end(), buffer.get());
        else if (!mZlib.DecompressBuffer(std::span(buffer.get(), size),
                                         std::span(payload.data(), payload.size())))
            return nullptr;
        if (mSource.swap) SwapElements<T>(buffer.get(), size);
        if (packed) RememberDecoded(payload, kFbxIOTypeMark<T>, size, buffer);
    }
    count = static_cast<int>(elements);
    return buffer;
}

template <typename T>
FbxIORecordReader::Buffer FbxIORecordReader::GetASCIIArrayValue(std::string_view value,
                                                                const FbxIOFieldInstance& record,
                                                                int& count) {
    if (!record.HasChildren()) return nullptr;
    std::string_view block = mSource.bytes.substr(record.childStart, record.childEnd - record.childStart);
    std::uint64_t elements = ParseUnsigned(value.substr(1));
    // Each element takes a character and, but for the last, a separator.
    if (elements == 0 || elements > block.size() / 2 || elements * sizeof(T) > kMaxArrayBytes) return nullptr;
    std::size_t size = elements * sizeof(T);
    Buffer buffer = FindDecoded(block, kFbxIOTypeMark<T>, size);
    if (!buffer) {
        buffer.reset(new char[size]);
        if (!ParseElements(block, reinterpret_cast<T*>(buffer.get()), static_cast<int>(elements)))
            return nullptr;
        RememberDecoded(block, kFbxIOTypeMark<T>, size, buffer);
    }
    count = static_cast<int>(elements);
    return buffer;
}

template <typename T>
const T* FbxIORecordReader::ReadArray(char code, int& count) {
    count = 0;
    const T* empty = reinterpret_cast<const T*>(kEmptyArray);
    FbxIOFieldInstance* record = GetRecord();
    FbxIOValue value;
    if (!record || !GetList()->PeekValue(*record, value) || value.code != (mSource.binary ? code : 'a'))
        return empty;
    GetList()->TakeValue(*record, value);
    if (mSource.binary) {
        if (const T* elements = ReadShortArray<T>(value.bytes, count)) return elements;
    }
    Buffer buffer = mSource.binary ? GetBinaryArrayValue<T>(value.bytes, count)
                                   : GetASCIIArrayValue<T>(value.bytes, *record, count);
    if (buffer) return reinterpret_cast<const T*>(KeepBuffer(std::move(buffer)));
    bool compressed = mSource.binary && value.bytes[4] == 1;
    return compressed ? nullptr : empty;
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

}  // namespace fbxsdk
