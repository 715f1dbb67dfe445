/*
 * Keeps a text behind one pointer, whose comparison with gNullString tells whether there is a
 * buffer to free. Assigning a C string goes through AssignCopy, which reuses the buffer for a text
 * of equal length and otherwise has AllocBuffer replace it; appending goes through ConcatInPlace,
 * which grows the block. Both accept a source inside the string itself, so the old text has to
 * outlive the copying. The length isn't stored: GetLen counts it anew at each call.
 */
#include "fbxsdk/base/fbxstring.h"

#include <algorithm>
#include <cctype>
#include <cstdint>
#include <cstdio>
#include <cstring>
#include <functional>
#include <limits>

#include <strings.h>

namespace fbxsdk {
namespace {

const char* OrEmpty(const char* text) {
    return text ? text : "";
}

// The text of a number. The longest one, of the largest double, has 317 characters.
class NumberText {
public:
    explicit NumberText(int value) { std::snprintf(mText, sizeof mText, "%d", value); }
    explicit NumberText(double value) { std::snprintf(mText, sizeof mText, "%f", value); }
    operator const char*() const { return mText; }

private:
    char mText[400];
};

// ASCII letters only: other bytes are parts of longer characters.
FbxString Converted(const FbxString& text, int (*convert)(int)) {
    // An empty text ends the loop at once, so that the shared gNullString isn't written.
    FbxString result(text);
    for (char* c = result.Buffer(); *c; ++c) {
        if (static_cast<unsigned char>(*c) < 0x80) *c = static_cast<char>(convert(*c));
    }
    return result;
}

template <typename Left, typename Right>
FbxString Sum(const Left& left, const Right& right) {
    FbxString sum(left);
    sum += right;
    return sum;
}

// Looks no further than the index.
bool IsInside(const char* text, int index) {
    // The bound keeps a long text from being counted to its end. In abc, index 2 gives 3 > 2,
    // which is inside; index 3 gives 3 > 3, which is not.
    return index >= 0 && strnlen(text, std::size_t(index) + 1) > std::size_t(index);
}

int Position(const char* text, const char* found) {
    return found ? int(found - text) : -1;
}

}  // namespace

char FbxString::gNullString[8];

FbxString::FbxString(const char* text) : mData(gNullString) {
    if (text) AssignCopy(std::strlen(text), text);
}
FbxString::FbxString(const char* text, std::size_t count) : mData(gNullString) {
    if (text) AssignCopy(count, text);
}
FbxString::FbxString(char character, std::size_t count) : mData(gNullString) {
    if (AllocBuffer(count)) std::memset(mData, character, count);
}
FbxString::FbxString(int value) : FbxString(NumberText(value)) {}
FbxString::FbxString(float value) : FbxString(NumberText(double(value))) {}
FbxString::FbxString(double value) : FbxString(NumberText(value)) {}

FbxString& FbxString::operator=(const FbxString& other) {
    return *this = other.mData;
}
FbxString& FbxString::operator=(FbxString&& other) noexcept {
    Swap(other);
    return *this;
}
FbxString& FbxString::operator=(const char* text) {
    text = OrEmpty(text);
    AssignCopy(std::strlen(text), text);
    return *this;
}
FbxString& FbxString::operator=(char character) {
    AllocBuffer(1);
    mData[0] = character;
    return *this;
}
FbxString& FbxString::operator=(int value) {
    return *this = NumberText(value);
}
FbxString& FbxString::operator=(float value) {
    return *this = NumberText(double(value));
}
FbxString& FbxString::operator=(double value) {
    return *this = NumberText(value);
}

const FbxString& FbxString::Copy(const char* text, std::size_t count) {
    AssignCopy(text ? strnlen(text, count) : 0, text);
    return *this;
}

std::size_t FbxString::GetLen() const {
    return mData ? std::strlen(mData) : 0;
}

char FbxString::operator[](int index) const {
    return IsInside(mData, index) ? mData[index] : '\0';
}
char& FbxString::operator[](int index) {
    if (IsInside(mData, index)) return mData[index];
    // What is written outside the text lands here and is wiped at the next such access. Each
    // thread has its own, so that threads don't race for it.
    static thread_local char outside;
    outside = '\0';
    return outside;
}

FbxString& FbxString::operator+=(const FbxString& other) {
    return *this += other.mData;
}
FbxString& FbxString::operator+=(const char* text) {
    if (text) ConcatInPlace(std::strlen(text), text);
    return *this;
}
FbxString& FbxString::operator+=(char character) {
    ConcatInPlace(1, &character);
    return *this;
}
FbxString& FbxString::operator+=(int value) {
    return *this += NumberText(value);
}
FbxString& FbxString::operator+=(float value) {
    return *this += NumberText(double(value));
}
FbxString& FbxString::operator+=(double value) {
    return *this += NumberText(value);
}
FbxString& FbxString::Append(const char* text, std::size_t count) {
    if (text) ConcatInPlace(strnlen(text, count), text);
    return *this;
}

int FbxString::Compare(const char* text) const {
    return std::strcmp(OrEmpty(mData), OrEmpty(text));
}
int FbxString::CompareNoCase(const char* text) const {
    return strcasecmp(OrEmpty(mData), OrEmpty(text));
}

int FbxString::Find(char character, std::size_t start) const {
    // A start behind the end is moved back to the NUL, so that the search doesn't run into foreign
    // memory.
    return Position(mData, std::strchr(mData + std::min(start, GetLen()), character));
}
int FbxString::Find(const char* text, std::size_t start) const {
    return text ? Position(mData, std::strstr(mData + std::min(start, GetLen()), text)) : 0;
}
int FbxString::ReverseFind(char character) const {
    return Position(mData, std::strrchr(mData, character));
}
int FbxString::FindOneOf(const char* set, std::size_t start) const {
    return set ? Position(mData, std::strpbrk(mData + std::min(start, GetLen()), set)) : -1;
}

bool FbxString::FindAndReplace(const char* find, const char* replaceBy, std::size_t start) {
    return InternalFindAndReplace(find, replaceBy, start);
}
bool FbxString::ReplaceAll(const char* find, const char* replaceBy) {
    // Either may lie in this text, which moves.
    const FbxString searched(find), replacement(replaceBy);
    // The search goes on behind each replacement, so that its own text isn't replaced again: a by
    // aa turns aba into aaba with start 2, then into aabaa with start 5, and ends.
    std::size_t start = 0;
    while (InternalFindAndReplace(searched, replacement, start)) {
    }
    return start != 0;
}
bool FbxString::ReplaceAll(char find, char replaceBy) {
    bool replaced = false;
    for (char* c = mData; *c; ++c) {
        if (*c != find) continue;
        *c = replaceBy;
        replaced = true;
    }
    return replaced;
}

int FbxString::GetTokenCount(const char* delimiters) const {
    delimiters = OrEmpty(delimiters);
    int count = 0;
    // Skips delimiters, then a token. With a comma as delimiter, ,a,,b, counts a and b, which
    // makes 2; the last comma leads to the NUL, which ends the loop.
    for (const char* c = mData; *(c += std::strspn(c, delimiters)); c += std::strcspn(c, delimiters)) {
        ++count;
    }
    return count;
}
FbxString FbxString::GetToken(int index, const char* delimiters) const {
    delimiters = OrEmpty(delimiters);
    for (const char* c = mData; index >= 0 && *(c += std::strspn(c, delimiters)); --index) {
        const std::size_t length = std::strcspn(c, delimiters);
        if (index == 0) return FbxString(c, length);
        c += length;
    }
    return FbxString();
}

FbxString FbxString::Mid(std::size_t start, std::size_t count) const {
    FbxString copy;
    AllocCopy(copy, count, start);
    return copy;
}
FbxString FbxString::Mid(std::size_t start) const {
    return Mid(start, GetLen());
}
FbxString FbxString::Left(std::size_t count) const {
    return Mid(0, count);
}
FbxString FbxString::Right(std::size_t count) const {
    const std::size_t length = GetLen();
    // Without the minimum the difference could wrap. For abc, a count of 5 starts at 3 - 3 = 0 and
    // takes the whole text.
    return Mid(length - std::min(count, length), count);
}
FbxString FbxString::Upper() const {
    return Converted(*this, std::toupper);
}
FbxString FbxString::Lower() const {
    return Converted(*this, std::tolower);
}

FbxString FbxString::Pad(EPaddingType type, std::size_t length, char character) const {
    FbxString text = Left(length);
    const std::size_t fill = length - text.GetLen();
    if (fill == 0) return text;
    switch (type) {
        case eRightSide:
            return text + FbxString(character, fill);
        case eLeftSide:
            return FbxString(character, fill) + text;
        case eBothSides:
            // An odd remainder goes to the right: ab brought to 5 has 3 to fill, 1 before it and 2
            // behind.
            return FbxString(character, fill / 2) + text + FbxString(character, fill - fill / 2);
    }
    return text;
}

FbxString FbxString::UnPad(EPaddingType type, char character) const {
    const auto isPadding = [character](char c) {
        // The cast is needed because isspace is undefined for negative values other than EOF, and
        // bytes from 128 up are negative where char is signed.
        return character ? c == character : std::isspace(static_cast<unsigned char>(c)) != 0;
    };
    const char* first = mData;
    const char* last = mData + GetLen();
    if (type != eRightSide) first = std::find_if_not(first, last, isPadding);
    if (type != eLeftSide) {
        while (last > first && isPadding(last[-1]))
            --last;
    }
    return FbxString(first, std::size_t(last - first));
}

void FbxString::Invalidate() {
    if (mData != gNullString) FbxFree(mData);
    Init();
}

void FbxString::FreeBuffer(char*& old) {
    // gNullString isn't from the heap, so the caller receives null in its place.
    old = mData == gNullString ? nullptr : mData;
    Init();
}

bool FbxString::AllocBuffer(std::size_t length) {
    char* old = nullptr;
    const bool allocated = AllocBuffer(length, old);
    FbxFree(old);
    return allocated;
}

// Hands the old buffer to the caller, who may still need its text.
bool FbxString::AllocBuffer(std::size_t length, char*& old) {
    // Positions are returned as int, so the length has to stay below the largest one. A longer
    // text leaves the string empty and gives false.
    const bool fits = length < std::size_t(std::numeric_limits<int>::max());
    char* buffer = nullptr;
    if (length > 0 && fits) {
        // Allocated before the old buffer is let go: if this throws, the string still has its
        // text.
        buffer = static_cast<char*>(FbxMalloc(length + 1));
        buffer[length] = '\0';
    }
    FreeBuffer(old);
    if (buffer) mData = buffer;
    return fits;
}

bool FbxString::AllocCopy(FbxString& copy, std::size_t count, std::size_t start) const {
    const std::size_t length = GetLen();
    // A count below 0, such as the position of something that wasn't found, takes nothing.
    if (start > length || static_cast<std::int32_t>(count) < 0) {
        copy.Clear();
        return false;
    }
    copy.AssignCopy(std::min(count, length - start), mData + start);
    return true;
}

void FbxString::AssignCopy(std::size_t length, const char* text) {
    // This has to come first, as Copy passes a null text with length 0.
    if (length == 0) {
        Invalidate();
        return;
    }
    // An equal length means that the buffer has room and that its NUL already stands in the right
    // place. The source may overlap it, hence memmove.
    if (mData != gNullString && GetLen() == length) {
        std::memmove(mData, text, length);
        return;
    }
    // The text may lie in the old buffer.
    char* old = nullptr;
    if (AllocBuffer(length, old)) std::memcpy(mData, text, length);
    FbxFree(old);
}

void FbxString::ConcatInPlace(std::size_t length, const char* text) {
    if (length == 0) return;
    const std::size_t oldLength = GetLen();
    // The text may lie in the buffer that moves.
    const bool isOwn = std::greater_equal<>()(text, mData) && std::less_equal<>()(text, mData + oldLength);
    // An offset stays valid when FbxRealloc moves the block, a pointer doesn't. The function
    // objects above order even pointers into unrelated blocks, for which the plain operators
    // promise nothing.
    const std::size_t offset = isOwn ? std::size_t(text - mData) : 0;
    char* buffer =
        static_cast<char*>(FbxRealloc(mData == gNullString ? nullptr : mData, oldLength + length + 1));
    // When abc is appended to itself, 3 bytes go from offset 0 to offset 3 in a block of 7.
    std::memmove(buffer + oldLength, isOwn ? buffer + offset : text, length);
    // The NUL isn't copied: Append may pass a text without one, and that of an own text was
    // overwritten by the first byte appended.
    buffer[oldLength + length] = '\0';
    mData = buffer;
}

bool FbxString::InternalFindAndReplace(const char* find, const char* replaceBy, std::size_t& start) {
    // An empty text would be found again at each start, and ReplaceAll would not end.
    if (!find || !*find) return false;
    const int found = Find(find, start);
    if (found < 0) return false;
    replaceBy = OrEmpty(replaceBy);
    const std::size_t added = std::strlen(replaceBy);
    // Built apart from mData, since find and replaceBy may point into it; after Swap, result frees
    // the old text. For a-b-c with - replaced by +, found is 1, the parts are a, + and b-c, and
    // start becomes 2.
    FbxString result(mData, std::size_t(found));
    result += replaceBy;
    result += mData + found + std::strlen(find);
    Swap(result);
    start = std::size_t(found) + added;
    return true;
}

FbxString operator+(const FbxString& left, const FbxString& right) {
    return Sum(left, right);
}
FbxString operator+(const FbxString& left, const char* right) {
    return Sum(left, right);
}
FbxString operator+(const char* left, const FbxString& right) {
    return Sum(left, right);
}
FbxString operator+(const FbxString& left, char right) {
    return Sum(left, right);
}
FbxString operator+(char left, const FbxString& right) {
    // A char alone would go to the constructor for int and give its code in digits, 65 for A.
    return Sum(FbxString(left, 1), right);
}
FbxString operator+(const FbxString& left, int right) {
    return Sum(left, right);
}
FbxString operator+(const FbxString& left, float right) {
    return Sum(left, right);
}
FbxString operator+(const FbxString& left, double right) {
    return Sum(left, right);
}
FbxString operator+(int left, const FbxString& right) {
    // Sum initializes its string directly, which allows the explicit constructors for numbers: 5
    // and x give 5x.
    return Sum(left, right);
}
FbxString operator+(float left, const FbxString& right) {
    return Sum(left, right);
}

}  // namespace fbxsdk
