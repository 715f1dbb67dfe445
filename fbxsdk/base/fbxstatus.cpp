/*
 * Keeps a failure as a code and a text, which comes from a table or from the caller's format, and
 * converts text between multibyte and wide. Both forms of SetCode store the code before the text,
 * whose allocation may fail.
 */
#include "fbxsdk/base/fbxstatus.h"

#include <cstdarg>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <cwchar>
#include <new>

#include "fbxsdk/base/fbximmortal.h"

namespace fbxsdk {
namespace {

// The code is the index, so the order has to follow EStatusCode. The entry for eOk isn't used as a
// text: SetCode returns before the lookup.
constexpr const char* kDefaultTexts[] = {nullptr,
                                         "Unknown error",
                                         "Insufficient memory",
                                         "Invalid parameter",
                                         "Index out of range",
                                         "Invalid password",
                                         "Unsupported file version",
                                         "Invalid file",
                                         "Malformed scene"};

// The conversions stop at a bad character, so that a zeroed block ends after the last good one.
void* AllocZeroed(std::size_t size) {
    return std::memset(FbxMalloc(size), 0, size);
}

// That memory is short has to be told without any: then the code stands alone.
void SetText(FbxString& message, const char* text) {
    try {
        message = text;
    } catch (const std::bad_alloc&) {
        message.Clear();
    }
}

}  // namespace

void FbxStatus::Clear() {
    mCode = eOk;
    mMessage.Clear();
}

void FbxStatus::SetCode(EStatusCode code) {
    Clear();
    if (code < eUnknownError || code > eMalformedScene) return;
    mCode = code;
    SetText(mMessage, kDefaultTexts[code]);
}

void FbxStatus::SetCode(EStatusCode code, const char* format, ...) {
    if (!format || !*format) {
        SetCode(code);
        return;
    }
    char text[4097];
    va_list arguments;
    va_start(arguments, format);
    // Formatted into a separate buffer first, since an argument may point into the present
    // message.
    std::vsnprintf(text, sizeof text, format, arguments);
    va_end(arguments);
    mCode = code;
    SetText(mMessage, text);
}

FbxStatus& FbxStatusGlobal() {
    static FbxImmortal<FbxStatus> status;
    return *status;
}

void FbxUTF8ToWC(const char* text, wchar_t*& out, std::size_t* count) {
    out = nullptr;
    if (!text) return;
    const std::size_t length = std::strlen(text) + 1;
    if (count) *count = length;
    out = static_cast<wchar_t*>(AllocZeroed(FbxAllocSize(length, sizeof(wchar_t))));
    [[maybe_unused]] const std::size_t converted = std::mbstowcs(out, text, length);
}

void FbxWCToUTF8(const wchar_t* text, char*& out, std::size_t* size) {
    out = nullptr;
    if (!text) return;
    // Eight bytes for each wide character and for the NUL: abc gives (3 + 1) x 8 = 32. The
    // caller's size receives these 32, not the length of the converted text.
    const std::size_t bytes = FbxAllocSize(std::wcslen(text) + 1, 8);
    out = static_cast<char*>(AllocZeroed(bytes));
    if (size) *size = bytes;
    [[maybe_unused]] const std::size_t converted = std::wcstombs(out, text, bytes);
}

}  // namespace fbxsdk
