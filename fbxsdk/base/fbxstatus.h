// The library's error report: a code and the text shown to the user. Whoever can fail holds one or receives
// one from its caller, sets it, and leaves reading it to the caller. Also the conversions between multibyte
// and wide text.
#pragma once

#include <cstddef>

#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

class FbxStatus {
public:
    enum EStatusCode : int {
        eOk = 0,
        eUnknownError = 1,
        eInsufficientMemory = 2,
        eInvalidParameter = 3,
        eIndexOutOfRange = 4,
        eInvalidPassword = 5,
        eUnsupportedFileVersion = 6,
        eInvalidFile = 7,
        eMalformedScene = 8
    };

    FbxStatus() = default;
    // The message stays empty until SetCode.
    explicit FbxStatus(EStatusCode code) : mCode(code) {}

    EStatusCode GetCode() const { return mCode; }
    // True after a failure.
    bool Error() const { return mCode != eOk; }
    // The message, never null.
    const char* GetErrorString() const { return mMessage.Buffer(); }

    void Clear();
    // Sets a failure with its default text; any code outside the list clears.
    void SetCode(EStatusCode code);
    // Sets any code with a text of its own, cut at 4,096 characters; a null or empty format is as above.
    void SetCode(EStatusCode code, const char* format, ...) __attribute__((format(printf, 3, 4)));

private:
    EStatusCode mCode = eOk;
    FbxString mMessage;
};

// The status of readers that have none of their own. Made at the first call, shared without locking.
FbxStatus& FbxStatusGlobal();

// Conversions in the process's character locale. The result is released with FbxFree, null for a null text,
// and ends after the last character that the locale could convert.
// count receives the text's length + 1.
void FbxUTF8ToWC(const char* text, wchar_t*& out, std::size_t* count = nullptr);
// size receives the size of the block in bytes.
void FbxWCToUTF8(const wchar_t* text, char*& out, std::size_t* size = nullptr);

}  // namespace fbxsdk
