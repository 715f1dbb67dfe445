// The narrow string of the whole library: a value that owns its characters. It holds one pointer, to a heap
// buffer of exactly length + 1 bytes or, while empty, to one shared empty text that is never written.
// The text ends at its first NUL. Distinct strings may be used from different threads.
#pragma once

#include <cstddef>
#include <utility>

#include "fbxsdk/base/fbxalloc.h"

namespace fbxsdk {

class FbxString {
public:
    // Where Pad adds and UnPad strips.
    enum EPaddingType : int { eRightSide = 0, eLeftSide = 1, eBothSides = 2 };

    FbxString() noexcept : mData(gNullString) {}
    FbxString(const FbxString& other) : FbxString(other.mData) {}
    FbxString(FbxString&& other) noexcept : mData(std::exchange(other.mData, gNullString)) {}
    // A null text gives the empty string, here and wherever a C string is taken.
    FbxString(const char* text);
    // Exactly the first count bytes, which must be readable.
    FbxString(const char* text, std::size_t count);
    FbxString(char character, std::size_t count);
    // Numbers as "%d" and "%f", in the process's numeric locale.
    explicit FbxString(int value);
    explicit FbxString(float value);
    explicit FbxString(double value);
    ~FbxString() {
        if (mData != gNullString) FbxFree(mData);
    }

    FbxString& operator=(const FbxString& other);
    FbxString& operator=(FbxString&& other) noexcept;
    FbxString& operator=(const char* text);
    FbxString& operator=(char character);
    FbxString& operator=(int value);
    FbxString& operator=(float value);
    FbxString& operator=(double value);
    // Assigns the first characters of text, at most count.
    const FbxString& Copy(const char* text, std::size_t count);
    void Swap(FbxString& other) noexcept { std::swap(mData, other.mData); }

    // The characters; never write through this while the string is empty.
    char* Buffer() { return mData; }
    const char* Buffer() const { return mData; }
    operator const char*() const { return mData; }
    std::size_t GetLen() const;
    std::size_t Size() const { return GetLen(); }
    bool IsEmpty() const { return !mData || !*mData; }
    void Clear() { Invalidate(); }

    // The character at index, NUL outside the text.
    char operator[](int index) const;
    // A reference to the character at index; outside the text it refers to a NUL that belongs to no string.
    char& operator[](int index);

    FbxString& operator+=(const FbxString& other);
    FbxString& operator+=(const char* text);
    FbxString& operator+=(char character);
    FbxString& operator+=(int value);
    FbxString& operator+=(float value);
    FbxString& operator+=(double value);
    // Appends the first characters of text, at most count.
    FbxString& Append(const char* text, std::size_t count);

    // Below, equal to or above 0, byte by byte.
    int Compare(const char* text) const;
    int CompareNoCase(const char* text) const;

    // Positions, -1 when nothing is found.
    int Find(char character, std::size_t start = 0) const;
    int Find(const char* text, std::size_t start = 0) const;
    int ReverseFind(char character) const;
    // The first character that belongs to set.
    int FindOneOf(const char* set, std::size_t start = 0) const;

    // Replaces the first occurrence at or after start; false when there is none.
    bool FindAndReplace(const char* find, const char* replaceBy, std::size_t start = 0);
    bool ReplaceAll(const char* find, const char* replaceBy);
    bool ReplaceAll(char find, char replaceBy);

    // Pieces between runs of delimiters; never empty ones.
    int GetTokenCount(const char* delimiters) const;
    FbxString GetToken(int index, const char* delimiters) const;

    FbxString Mid(std::size_t start, std::size_t count) const;
    FbxString Mid(std::size_t start) const;
    FbxString Left(std::size_t count) const;
    FbxString Right(std::size_t count) const;
    FbxString Upper() const;
    FbxString Lower() const;

    // The text brought to exactly length characters: cut, or filled up with character.
    FbxString Pad(EPaddingType type, std::size_t length, char character = ' ') const;
    // The text without the runs of character at its ends; NUL stands for white space.
    FbxString UnPad(EPaddingType type, char character = '\0') const;

private:
    static char gNullString[8];

    void Init() { mData = gNullString; }
    void Invalidate();
    void FreeBuffer(char*& old);
    bool AllocBuffer(std::size_t length);
    bool AllocBuffer(std::size_t length, char*& old);
    bool AllocCopy(FbxString& copy, std::size_t count, std::size_t start) const;
    void AssignCopy(std::size_t length, const char* text);
    void ConcatInPlace(std::size_t length, const char* text);
    bool InternalFindAndReplace(const char* find, const char* replaceBy, std::size_t& start);

    char* mData;
};

FbxString operator+(const FbxString& left, const FbxString& right);
FbxString operator+(const FbxString& left, const char* right);
FbxString operator+(const char* left, const FbxString& right);
FbxString operator+(const FbxString& left, char right);
FbxString operator+(char left, const FbxString& right);
FbxString operator+(const FbxString& left, int right);
FbxString operator+(const FbxString& left, float right);
FbxString operator+(const FbxString& left, double right);
FbxString operator+(int left, const FbxString& right);
FbxString operator+(float left, const FbxString& right);

inline bool operator==(const FbxString& a, const FbxString& b) {
    return a.Compare(b.Buffer()) == 0;
}
inline bool operator!=(const FbxString& a, const FbxString& b) {
    return a.Compare(b.Buffer()) != 0;
}
inline bool operator<(const FbxString& a, const FbxString& b) {
    return a.Compare(b.Buffer()) < 0;
}
inline bool operator<=(const FbxString& a, const FbxString& b) {
    return a.Compare(b.Buffer()) <= 0;
}
inline bool operator>(const FbxString& a, const FbxString& b) {
    return a.Compare(b.Buffer()) > 0;
}
inline bool operator>=(const FbxString& a, const FbxString& b) {
    return a.Compare(b.Buffer()) >= 0;
}
inline bool operator==(const FbxString& a, const char* b) {
    return a.Compare(b) == 0;
}
inline bool operator!=(const FbxString& a, const char* b) {
    return a.Compare(b) != 0;
}
inline bool operator<(const FbxString& a, const char* b) {
    return a.Compare(b) < 0;
}
inline bool operator<=(const FbxString& a, const char* b) {
    return a.Compare(b) <= 0;
}
inline bool operator>(const FbxString& a, const char* b) {
    return a.Compare(b) > 0;
}
inline bool operator>=(const FbxString& a, const char* b) {
    return a.Compare(b) >= 0;
}
inline bool operator==(const char* a, const FbxString& b) {
    return b.Compare(a) == 0;
}
inline bool operator!=(const char* a, const FbxString& b) {
    return b.Compare(a) != 0;
}
inline bool operator<(const char* a, const FbxString& b) {
    return b.Compare(a) > 0;
}
inline bool operator<=(const char* a, const FbxString& b) {
    return b.Compare(a) >= 0;
}
inline bool operator>(const char* a, const FbxString& b) {
    return b.Compare(a) < 0;
}
inline bool operator>=(const char* a, const FbxString& b) {
    return b.Compare(a) <= 0;
}

}  // namespace fbxsdk
