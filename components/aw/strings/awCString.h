// The component libraries' string of bytes: a value that owns its text, which may hold any byte, zeros
// included. Most of it is Text. Not safe on two threads at once.
#pragma once

#include <cstdarg>
#include <string>

#include "components/aw/strings/awText.h"

namespace awString {

class CString : public Text<CString, char> {
public:
    CString() = default;
    // Null gives the empty string.
    CString(const char* characters) { assign(characters); }
    // Exactly the first n bytes; n isn't negative.
    CString(const char* characters, int n);
    explicit CString(char character) : Text(std::string(1, character)) {}
    CString(unsigned count, char character) : Text(std::string(count, character)) {}

    void assign(const CString& other) { text = other.text; }
    void assign(const char* characters) { text = characters ? characters : ""; }

    // The position has to be below the length.
    char& at(unsigned position) { return text[position]; }
    char at(unsigned position) const { return text[position]; }
    char& operator[](unsigned position) { return text[position]; }
    char operator[](unsigned position) const { return text[position]; }

    // The text with its terminator, owned by the string, and the room that it takes.
    const char* asMultibyte() const { return text.c_str(); }
    const char* asChar() const { return text.c_str(); }
    unsigned asMultibyteStoreSize() const { return length() + 1; }
    unsigned asCharStoreSize() const { return length() + 1; }
    // A copy that the caller releases with free.
    char* copyAsMultibyte() const;
    char* copyAsChar() const { return copyAsMultibyte(); }

    CString substr(unsigned position, unsigned count) const;
    void swap(CString& other) { text.swap(other.text); }

    // Replace the text by a formatted one and answer its length. When formatting fails or gives no text: -1,
    // and the string stays. The size is that of a first buffer; any will do.
    int format(const char* format, ...) __attribute__((format(printf, 2, 3)));
    int format(const CString* format, ...);
    int format(unsigned size, const char* format, ...) __attribute__((format(printf, 3, 4)));
    int format(unsigned size, const CString* format, ...);
    int vformat(const char* format, va_list arguments);

private:
    friend class Text<CString, char>;
    void TextChanged() {}
};

}  // namespace awString
