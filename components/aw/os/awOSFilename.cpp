#include "components/aw/os/awOSFilename.h"

#include <sys/stat.h>
#include <unistd.h>

#include <string>

namespace awOS {

using awString::IString;
using awString::kNowhere;

Filename::Filename(const IString& path) {
    assign(path);
}

Filename::Filename(const IString& path, wchar_t separator) : mSeparator(separator) {
    assign(path);
}

Filename::Filename(const awString::CString& path, char separator)
    : Filename(IString(path, awString::kEncodingUTF8), static_cast<wchar_t>(separator)) {}

void Filename::assign(const IString& path) {
    deleteImpl();
    canonicalize(path, mSeparator, mName);
}

void Filename::assign(const IString& folder, const IString& name) {
    deleteImpl();
    IString joined = folder;
    if (folder.length() > 0 && name.length() > 0) joined.append(L'/');
    joined.append(name);
    canonicalize(joined, L'/', mName);
}

Filename& Filename::operator=(const IString& path) {
    assign(path);
    return *this;
}

Filename& Filename::operator=(const Filename& other) {
    deleteImpl();
    mSeparator = other.mSeparator;
    mName = other.mName;
    return *this;
}

void Filename::split() const {
    if (mParts) return;
    Impl& parts = mParts.emplace();
    const unsigned slash = mName.rfind(mSeparator);
    if (slash == kNowhere) {
        parts.basename = mName;
    } else {
        parts.dirname = mName.substr(0, slash == 0 ? 1 : slash);
        parts.basename = mName.substr(slash + 1, kNowhere);
    }
    const IString& base = parts.basename;
    if (base.length() == 0 || awString::equal(base, L".")) return;
    const unsigned dot = base.rfind(L'.');
    parts.baseTrunk = base.substr(0, dot);
    if (dot != kNowhere) parts.baseSuffix = base.substr(dot + 1, kNowhere);
}

std::vector<IString> Filename::components() const {
    return {prefix(), dirname(), basename(), baseTrunk(), baseSuffix()};
}

bool Filename::isAbsolute() const {
    return mName.length() > 0 && mName[0] == L'/';
}

void Filename::getCwd() {
    char folder[1024];
    *this = Filename(::getcwd(folder, sizeof folder) ? folder : "", '/');
}

bool Filename::setCwd() {
    return ::chdir(mName.asUTF8()) == 0;
}

bool Filename::makeDir() const {
    return ::mkdir(mName.asUTF8(), 0777) == 0;
}

IString Filename::join(const IString& a, const IString& b) {
    return Filename(a, b).name();
}

IString Filename::join(const IString& a, const IString& b, const IString& c) {
    return join(join(a, b), c);
}

IString Filename::join(const IString& a, const IString& b, const IString& c, const IString& d) {
    return join(join(a, b), join(c, d));
}

void Filename::canonicalize(const IString& input, wchar_t separator, IString& output) {
    output = input;
    removeDuplicateSeparators(output, separator);
    removeTrailingSeparators(output, separator);
    removeSlashDotDotSlash(output, separator);
}

// Only "/" and the backslash ever separate names.
void Filename::removeDuplicateSeparators(IString& path, wchar_t separator) {
    const wchar_t repeated = separator == L'\\' ? L'\\' : L'/';
    std::wstring kept;
    for (const wchar_t c : std::wstring(path.asWChar(), path.length()))
        if (c != repeated || kept.empty() || kept.back() != repeated) kept += c;
    if (kept.size() != path.length()) path = IString(kept.data(), static_cast<int>(kept.size()));
}

void Filename::removeTrailingSeparators(IString& path, wchar_t separator) {
    unsigned length = path.length();
    while (length > 1 && path[length - 1] == separator)
        --length;
    path.erase(length, kNowhere);
}

void Filename::removeSlashDotDotSlash(IString& path, wchar_t separator) {
    const wchar_t slash = separator == L'\\' ? L'\\' : L'/';
    const std::wstring pattern = {slash, L'.', L'.', slash}, here = {slash, L'.'};
    std::wstring text(path.asWChar(), path.length());
    for (std::size_t found; (found = text.find(pattern)) != std::wstring::npos;) {
        std::wstring head = text.substr(0, found);
        const std::wstring tail = text.substr(found + pattern.size());
        while (head.ends_with(here))
            head.resize(head.size() - here.size());
        const std::size_t last = head.rfind(separator);
        if (head == L"..") break;
        if (head.empty())  // the root has no folder above it
            text = slash + tail;
        else if (last != std::wstring::npos)
            text = head.substr(0, last + 1) + tail;
        else if (head == L".")
            text = std::wstring(L"..") + separator + tail;
        else
            text = tail;
    }
    if (text.size() != path.length()) path = IString(text.data(), static_cast<int>(text.size()));
}

bool isWindowsReservedDeviceName(const Filename& name) {
    IString trunk = name.baseTrunk();
    trunk.toUpperCase();
    if (trunk.length() == 3)
        for (const wchar_t* device : {L"CON", L"PRN", L"AUX", L"NUL"})
            if (awString::equal(trunk, device)) return true;
    if (trunk.length() != 4 || !awString::isDigit(trunk[3]) || trunk[3] == L'0') return false;
    const IString port = trunk.substr(0, 3);
    return awString::equal(port, L"COM") || awString::equal(port, L"LPT");
}

}  // namespace awOS
