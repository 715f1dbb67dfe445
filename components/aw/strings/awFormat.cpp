/*
 * Formats text as printf does, into a growing string or a caller's array of fixed size. Narrow
 * formats go straight to the formatter. Wide ones take a detour: the format is turned into UTF-8,
 * formatted as narrow text, and the result widened again, while the thread has a UTF-8 locale. A
 * caller's string changes after everything has succeeded, but an array may be left with a cut
 * text.
 */
#include "components/aw/strings/awFormat.h"

#include <locale.h>

#include <algorithm>
#include <cerrno>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <memory>

#include "fbxsdk/base/fbxwriteformatted.h"

namespace awString {

namespace {

// Gives this thread a locale whose multibyte texts are UTF-8, as long as it lives. The host's stays as it is.
class Utf8Thread {
public:
    // When neither locale can be made, mBefore stays null: the conversions run under the thread's
    // present locale and the destructor has nothing to put back.
    Utf8Thread() : mBefore(Locale() ? uselocale(Locale()) : nullptr) {}
    ~Utf8Thread() {
        if (mBefore) uselocale(mBefore);
    }
    Utf8Thread(const Utf8Thread&) = delete;
    Utf8Thread& operator=(const Utf8Thread&) = delete;

private:
    static locale_t Locale() {
        static const locale_t locale = [] {
            const locale_t american = newlocale(LC_CTYPE_MASK, "en_US.UTF-8", nullptr);
            return american ? american : newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
        }();
        return locale;
    }

    locale_t mBefore;
};

bool FormatNarrow(std::string& text, const char* format, va_list arguments) {
    return fbxsdk::WriteFormatted(
        [&](const char* bytes, std::size_t length) {
            text.assign(bytes, length);
            return length;
        },
        format, arguments);
}

bool FormatWide(std::wstring& text, const wchar_t* format, va_list arguments) {
    const Utf8Thread thread;
    std::mbstate_t state{};
    const wchar_t* from = format;
    // This pass just counts: L"é%d" has 3 characters but needs 4 bytes. A character that can't be
    // converted gives -1, and the arguments stay unread.
    const std::size_t size = std::wcsrtombs(nullptr, &from, 0, &state);
    if (size == static_cast<std::size_t>(-1)) return false;
    std::string narrowFormat(size, '\0');
    std::wcsrtombs(narrowFormat.data(), &from, size, &state);

    std::string narrow;
    if (!FormatNarrow(narrow, narrowFormat.c_str(), arguments)) return false;
    // Read up to the first zero, so a zero made by %c ends the wide text there.
    const char* bytes = narrow.c_str();
    const std::size_t length = std::mbsrtowcs(nullptr, &bytes, 0, &state);
    if (length == static_cast<std::size_t>(-1)) return false;
    text.resize(length);
    std::mbsrtowcs(text.data(), &bytes, length, &state);
    return true;
}

template <class String>
bool TakeText(String& target, String&& text, bool formatted) {
    if (!formatted || text.empty()) return false;
    target = std::move(text);
    return true;
}

}  // namespace

bool doFormat(std::string& target, const char* format, va_list arguments) {
    std::string text;
    // std::move makes just a reference, so the formatting may be evaluated before or after it. The
    // target is whole until then, and arguments may point into it.
    return TakeText(target, std::move(text), format && FormatNarrow(text, format, arguments));
}

bool doFormat(std::wstring& target, const wchar_t* format, va_list arguments) {
    std::wstring text;
    return TakeText(target, std::move(text), format && FormatWide(text, format, arguments));
}

}  // namespace awString

int AL_vsnprintf(char* destination, std::size_t size, const char* format, va_list arguments) {
    const int length = std::vsnprintf(destination, size, format, arguments);
    // With a size of 10, a text of 8 gives 8; one of 9 still fits with its terminator but gives
    // -1.
    return length >= 0 && static_cast<std::size_t>(length) + 1 < size ? length : -1;
}

int AL_snprintf(char* destination, std::size_t size, const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = AL_vsnprintf(destination, size, format, arguments);
    va_end(arguments);
    return length;
}

int AL_vswprintf(wchar_t* destination, std::size_t size, const wchar_t* format, va_list arguments) {
    // Without this, size - 1 below would wrap around.
    if (size == 0) return -1;
    std::wstring text;
    try {
        if (!awString::FormatWide(text, format, arguments)) return -1;
    } catch (const std::bad_alloc&) {
        return -1;
    }
    const std::size_t copied = std::min(text.size(), size - 1);
    std::wmemcpy(destination, text.data(), copied);
    destination[copied] = L'\0';
    // With a size of 5, 3 characters return 3; 4 are stored whole but return -1 and leave errno
    // alone; 5 are cut to 4 and set it.
    if (text.size() >= size) errno = EOVERFLOW;
    return text.size() + 1 < size ? static_cast<int>(text.size()) : -1;
}

int AL_swprintf(wchar_t* destination, std::size_t size, const wchar_t* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    const int length = AL_vswprintf(destination, size, format, arguments);
    va_end(arguments);
    return length;
}

wchar_t* AL_convert_string_format(const wchar_t* format) {
    return wcsdup(format);
}
