/*
 * Keeps a wide text as the one source of truth and derives a narrow form from it on demand. Encode
 * fills the cache and marks it with its encoding; whatever edits the text calls TextChanged, which
 * drops the mark and leaves the old bytes until the next Encode. Bytes coming in are decoded into
 * a separate text first. The format methods all end in one of the two vformat methods, which
 * replace the text when there is something to put in.
 */
#include "components/aw/strings/awIString.h"

#include <cstdlib>
#include <new>

#include "components/aw/strings/awConvert.h"
#include "components/aw/strings/awFormat.h"

namespace awString {

namespace {

unsigned DecodeBytes(const std::string_view bytes, Encoding encoding, wchar_t* destination, unsigned capacity,
                     bool* ok) {
    const unsigned length = static_cast<unsigned>(bytes.size());
    return encoding == kEncodingUTF8 ? UTF8toWCS(bytes.data(), length, destination, capacity, false, ok)
                                     : MBStoWCS(bytes.data(), length, destination, capacity, ok);
}

unsigned EncodeText(const std::wstring& text, Encoding encoding, char* destination, unsigned capacity,
                    bool* ok) {
    const unsigned length = static_cast<unsigned>(text.size());
    return encoding == kEncodingUTF8 ? WCStoUTF8(text.c_str(), length, destination, capacity, ok)
                                     : WCStoMBS(text.c_str(), length, destination, capacity, ok);
}

// Converts into a string of the exact size. No result, or no memory for one, leaves it empty.
template <class String, class Convert>
bool ConvertInto(String& target, Convert convert) {
    // Two calls of the same converter: one without a destination to learn the size, one to write.
    // A size of 3 makes room for 4, so that a terminator fits, and the second resize cuts back to
    // what was written. A false result can still leave a text in the target, namely one with
    // losses.
    bool ok = false;
    target.clear();
    try {
        const unsigned size = convert(nullptr, 0u, &ok);
        if (size == 0) return false;
        target.resize(std::size_t{size} + 1);
        target.resize(convert(target.data(), size + 1, &ok));
    } catch (const std::bad_alloc&) {
        target.clear();
        ok = false;
    }
    return ok;
}

}  // namespace

IString::IString(unsigned count, char byte, Encoding encoding, bool* ok) {
    assign(CString(count, byte), encoding, ok);
}

// Zeros among the n characters are kept. A new string has no narrow form yet, so TextChanged isn't
// needed.
IString::IString(const wchar_t* characters, int n) {
    if (characters) text.assign(characters, static_cast<std::size_t>(n));
}

void IString::assign(const char* bytes, Encoding encoding, bool* ok) {
    const std::string_view source = bytes ? bytes : "";
    // The bytes may be this string's own narrow form: nothing of it changes before they are read.
    std::wstring decoded;
    // Empty input has to be answered here, because ConvertInto reports a size of 0 as a failure.
    const bool converted =
        source.empty() || ConvertInto(decoded, [&](wchar_t* destination, unsigned capacity, bool* exact) {
            return DecodeBytes(source, encoding, destination, capacity, exact);
        });
    // The old text goes even when the conversion failed; what is left then is empty or has losses.
    text = std::move(decoded);
    TextChanged();
    if (ok) *ok = converted;
}

void IString::assign(const wchar_t* characters) {
    text = characters ? characters : L"";
    TextChanged();
}

// The size is in bytes: 3 characters and the terminator take 16 where wchar_t has 4 bytes. Null
// when there is no memory.
wchar_t* IString::copyAsWChar() const {
    const std::size_t size = (text.size() + 1) * sizeof(wchar_t);
    wchar_t* copy = static_cast<wchar_t*>(std::malloc(size));
    if (copy) std::memcpy(copy, text.c_str(), size);
    return copy;
}

// Brings the narrow form up to date. A form with losses serves the caller, but the next one gets it made
// again.
bool IString::Encode(Encoding encoding) const {
    if (cacheEncoding == encoding) return true;
    const bool ok =
        text.empty() || ConvertInto(cache, [&](char* destination, unsigned capacity, bool* exact) {
            return EncodeText(text, encoding, destination, capacity, exact);
        });
    // ConvertInto didn't run for an empty text, so the bytes of an earlier text would still be
    // here.
    if (text.empty()) cache.clear();
    // A matching mark makes the next call return true at once, so a form with losses must not get
    // one: its caller would take it for exact.
    cacheEncoding = ok ? encoding : kNothingCached;
    return ok;
}

const char* IString::asMultibyte(Encoding encoding, bool* ok) const {
    const bool exact = Encode(encoding);
    if (ok) *ok = exact;
    return cache.c_str();
}

// Counts the terminator, so an empty text gives 1. A form with losses is measured as it is.
unsigned IString::asMultibyteStoreSize(Encoding encoding) const {
    Encode(encoding);
    return static_cast<unsigned>(cache.size()) + 1;
}

char* IString::copyAsMultibyte(Encoding encoding, bool* ok) const {
    // This has to come before cache.size() is read, since it may make the cache anew.
    const char* bytes = asMultibyte(encoding, ok);
    char* copy = static_cast<char*>(std::malloc(cache.size() + 1));
    if (copy) std::memcpy(copy, bytes, cache.size() + 1);
    return copy;
}

void IString::replace(const IString& what, const IString& with) {
    // An empty text is found at every position, and the loop would never end.
    if (what.text.empty()) return;
    // Copies, because either argument may be this very string, which changes in the loop.
    const std::wstring search = what.text, put = with.text;
    std::size_t found = text.find(search);
    while (found != std::wstring::npos) {
        text.replace(found, search.size(), put);
        TextChanged();
        // Goes on behind what was put in: "a" to "aa" in "aba" gives "aaba", then searches from 2,
        // finds 3 and ends with "aabaa".
        found = text.find(search, found + put.size());
    }
}

void IString::replaceFirst(const IString& what, const IString& with) {
    const unsigned found = find(what);
    if (found != kNowhere) replace(found, what.length(), with);
}

void IString::replace(wchar_t from, wchar_t to) {
    std::replace(text.begin(), text.end(), from, to);
    TextChanged();
}

void IString::replace(char from, char to) {
    wchar_t wideFrom, wideTo;
    std::mbstate_t state{};
    // mbrtowc reports an invalid or unfinished character with huge values, so "> 1" catches both.
    // The lone first byte of a UTF-8 character therefore changes nothing.
    if (std::mbrtowc(&wideFrom, &from, 1, &state) > 1 || std::mbrtowc(&wideTo, &to, 1, &state) > 1) return;
    replace(wideFrom, wideTo);
}

IString IString::substr(unsigned position, unsigned count) const {
    return IString(text.substr(position, Count(count)).c_str());
}

// The narrow forms aren't exchanged; both strings lose their marks and encode again when asked.
void IString::swap(IString& other) {
    text.swap(other.text);
    TextChanged();
    other.TextChanged();
}

// Returns the length in wide characters, not bytes: "é" from a UTF-8 locale takes 2 bytes and
// gives 1.
int IString::vformat(const char* format, va_list arguments) {
    std::string narrow;
    if (!doFormat(narrow, format, arguments)) return -1;
    assign(narrow.c_str(), kEncodingLocale);
    return static_cast<int>(text.size());
}

int IString::vformat(const wchar_t* format, va_list arguments) {
    // On failure the text is unchanged, so the narrow form stays valid and keeps its mark.
    if (!doFormat(text, format, arguments)) return -1;
    TextChanged();
    return static_cast<int>(text.size());
}

int IString::format(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = vformat(format, arguments);
    va_end(arguments);
    return length;
}

int IString::format(const wchar_t* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = vformat(format, arguments);
    va_end(arguments);
    return length;
}

// The format comes as a pointer because va_start must not follow a reference. A null one gives -1.
int IString::format(const IString* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = vformat(format ? format->asWChar() : nullptr, arguments);
    va_end(arguments);
    return length;
}

int IString::format(unsigned, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = vformat(format, arguments);
    va_end(arguments);
    return length;
}

int IString::format(unsigned, const wchar_t* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = vformat(format, arguments);
    va_end(arguments);
    return length;
}

int IString::format(unsigned, const IString* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = vformat(format ? format->asWChar() : nullptr, arguments);
    va_end(arguments);
    return length;
}

}  // namespace awString
