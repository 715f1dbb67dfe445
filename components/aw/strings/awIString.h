// The component libraries' main string: wide characters, with a copy of the text in one narrow encoding that
// is made when somebody asks for it and kept until the text changes. File names and messages are held in
// these. Most of it is Text. Reading the narrow form changes the string, so that even readers must stay on
// one thread.
#pragma once

#include <cstdarg>
#include <string>

#include "components/aw/strings/awCString.h"
#include "components/aw/strings/awText.h"

namespace awString {

enum Encoding {
    kEncodingLocale = 0,  // of the current locale
    kEncodingUTF8 = 1,
    kNothingCached = 3,  // no encoding: the mark of a string without a narrow form
};

class IString : public Text<IString, wchar_t> {
public:
    using Text::replace;

    IString() = default;
    // From bytes; null gives the empty string. *ok tells whether all of them could be converted.
    IString(const char* bytes, Encoding encoding, bool* ok = nullptr) { assign(bytes, encoding, ok); }
    IString(const CString& bytes, Encoding encoding, bool* ok = nullptr) { assign(bytes, encoding, ok); }
    IString(char byte, Encoding encoding, bool* ok = nullptr) : IString(1u, byte, encoding, ok) {}
    IString(unsigned count, char byte, Encoding encoding, bool* ok = nullptr);
    IString(const wchar_t* characters) { assign(characters); }
    // Exactly the first n characters; n isn't negative.
    IString(const wchar_t* characters, int n);
    explicit IString(wchar_t character) : Text(std::wstring(1, character)) {}
    IString(unsigned count, wchar_t character) : Text(std::wstring(count, character)) {}

    void assign(const char* bytes, Encoding encoding, bool* ok = nullptr);
    void assign(const CString& bytes, Encoding encoding, bool* ok = nullptr) {
        assign(bytes.asChar(), encoding, ok);
    }
    void assign(const wchar_t* characters);
    void assign(const IString& other) { *this = other; }

    // The position has to be below the length.
    wchar_t at(unsigned position) const { return text[position]; }
    wchar_t operator[](unsigned position) const { return text[position]; }
    const wchar_t* asWChar() const { return text.c_str(); }
    // A copy that the caller releases with free.
    wchar_t* copyAsWChar() const;

    // The narrow form, good until the text changes or another encoding is asked for, and the room that it
    // takes.
    const char* asMultibyte(Encoding encoding, bool* ok = nullptr) const;
    unsigned asMultibyteStoreSize(Encoding encoding) const;
    const char* asUTF8(bool* ok = nullptr) const { return asMultibyte(kEncodingUTF8, ok); }
    unsigned asUTF8StoreSize() const { return asMultibyteStoreSize(kEncodingUTF8); }
    // A copy that the caller releases with free.
    char* copyAsMultibyte(Encoding encoding, bool* ok = nullptr) const;
    CString convertToCString() const { return CString(asMultibyte(kEncodingLocale)); }

    // Replace every occurrence, or the first; what was put in isn't searched again.
    void replace(const IString& what, const IString& with);
    void replaceFirst(const IString& what, const IString& with);
    void replace(wchar_t from, wchar_t to);
    void replace(char from, char to);

    unsigned findAny(const IString& set, unsigned start = 0) const {
        return Position(text.find_first_of(set.text, start));
    }
    unsigned rfindAny(const IString& set, unsigned start = kNowhere) const {
        return Position(text.find_last_of(set.text, start));
    }

    // Up to `count` characters, cut at the first zero.
    IString substr(unsigned position, unsigned count) const;
    void substr(IString& out, unsigned position, unsigned count) const { out = substr(position, count); }
    void swap(IString& other);

    // As in CString. A narrow format gives a text in the encoding of the locale.
    int format(const char* format, ...) __attribute__((format(printf, 2, 3)));
    int format(const wchar_t* format, ...);
    int format(const IString* format, ...);
    int format(unsigned size, const char* format, ...) __attribute__((format(printf, 3, 4)));
    int format(unsigned size, const wchar_t* format, ...);
    int format(unsigned size, const IString* format, ...);
    int vformat(const char* format, va_list arguments);
    int vformat(const wchar_t* format, va_list arguments);

private:
    friend class Text<IString, wchar_t>;
    void TextChanged() { cacheEncoding = kNothingCached; }
    bool Encode(Encoding encoding) const;

    mutable std::string cache;
    mutable int cacheEncoding = kNothingCached;
};

}  // namespace awString
