/*
 * Carries a code and an optional message that is formatted when the error is made. A null msg
 * stands for no message, and copying, comparing and reading all respect that difference. The
 * constructors with variable arguments hand over to setMsg, and assignment goes through a copy and
 * swap.
 */
#include "components/aw/Base/Utility/awUtilError.h"

#include <utility>

namespace awUtil {

using awString::IString;

namespace {

// Uses up the arguments, so the caller can't read them again without a new va_start.
template <typename Char>
std::unique_ptr<IString> FormatMessage(const Char* format, va_list arguments) {
    if (!format || !*format) return nullptr;
    auto message = std::make_unique<IString>();
    message->vformat(format, arguments);
    return message;
}

}  // namespace

Error::Error(const Error& other) : code(other.code) {
    if (other.msg) msg = std::make_unique<IString>(*other.msg);
}

Error::Error(int code, const char* format, ...) : code(code) {
    va_list arguments;
    va_start(arguments, format);
    setMsg(format, arguments);
    va_end(arguments);
}

Error::Error(int code, const wchar_t* format, ...) : code(code) {
    va_list arguments;
    va_start(arguments, format);
    setMsg(format, arguments);
    va_end(arguments);
}

// Even an empty string makes a message here, so such an error differs from one made with an empty
// format.
Error::Error(int code, const IString& message) : code(code), msg(std::make_unique<IString>(message)) {}

Error& Error::operator=(const Error& other) {
    // If copying throws, this error is still unchanged; assigning an error to itself works too.
    Error copy(other);
    swap(copy);
    return *this;
}

void Error::swap(Error& other) {
    std::swap(code, other.code);
    msg.swap(other.msg);
}

// The old message may be among the arguments.
void Error::setMsg(const char* format, va_list arguments) {
    msg = FormatMessage(format, arguments);
}
void Error::setMsg(const wchar_t* format, va_list arguments) {
    msg = FormatMessage(format, arguments);
}

const char* Error::message() const {
    return msg ? msg->asMultibyte(awString::kEncodingLocale) : "";
}

bool Error::operator==(const Error& other) const {
    // The negations compare presence alone, so below either both messages exist or neither does.
    if (code != other.code || !msg != !other.msg) return false;
    return !msg || awString::equal(*msg, *other.msg);
}

}  // namespace awUtil
