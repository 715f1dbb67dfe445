// What the component libraries answer: a code, 0 for success, and a message for people. Codes belong to
// whoever raised them. Copies own their message. Not safe on two threads at once, since reading a message
// converts it.
#pragma once

#include <cstdarg>
#include <memory>

#include "components/aw/strings/awIString.h"

namespace awUtil {

class Error {
public:
    Error() = default;
    Error(const Error& other);
    // The message is formatted from the arguments; a null or empty format gives none. Names of files and the
    // like are arguments, and go into a wide format, which takes every character whatever the locale.
    Error(int code, const char* format, ...) __attribute__((format(printf, 3, 4)));
    Error(int code, const wchar_t* format, ...);
    Error(int code, const char* format, va_list arguments) : code(code) { setMsg(format, arguments); }
    Error(int code, const wchar_t* format, va_list arguments) : code(code) { setMsg(format, arguments); }
    Error(int code, const awString::IString& message);
    virtual ~Error() = default;

    Error& operator=(const Error& other);
    void swap(Error& other);

    void setMsg(const char* format, va_list arguments);
    void setMsg(const wchar_t* format, va_list arguments);
    // In the encoding of the locale, owned by the error; empty when there is no message.
    const char* message() const;

    // Equal codes, and both without a message or with equal ones.
    bool operator==(const Error& other) const;

    int code = 0;

private:
    std::unique_ptr<awString::IString> msg;
};

}  // namespace awUtil
