// A path in canonical form, split into its parts when somebody asks for them. Names reach the system as
// UTF-8. The parts are kept until the name changes, so that even readers must stay on one thread.
#pragma once

#include <optional>
#include <vector>

#include "components/aw/strings/awIString.h"

namespace awOS {

class Filename {
public:
    using IString = awString::IString;

    Filename() = default;
    Filename(const IString& path);
    Filename(const wchar_t* path) : Filename(IString(path)) {}
    Filename(const IString& path, wchar_t separator);
    // In UTF-8; a text that isn't is taken in the encoding of the locale.
    Filename(const awString::CString& path, char separator);
    Filename(const char* path, char separator) : Filename(awString::CString(path), separator) {}
    // A copy has the separator "/"; only an assignment takes the other's.
    Filename(const Filename& other) : mName(other.mName) {}
    Filename(const Filename& folder, const Filename& name) { assign(folder.mName, name.mName); }
    Filename(const IString& folder, const IString& name) { assign(folder, name); }
    virtual ~Filename() = default;

    void assign(const IString& path);
    // Joins the two with "/", whatever the object's separator.
    void assign(const IString& folder, const IString& name);
    Filename& operator=(const IString& path);
    Filename& operator=(const Filename& other);

    // The path itself.
    const IString& name() const { return mName; }

    // -- Parts of "/usr/lib/x.tar.gz", good until the name changes --

    void split() const;
    const IString& prefix() const { return Parts().prefix; }          // always empty
    const IString& dirname() const { return Parts().dirname; }        // "/usr/lib"
    const IString& basename() const { return Parts().basename; }      // "x.tar.gz"
    const IString& baseTrunk() const { return Parts().baseTrunk; }    // "x.tar"
    const IString& baseSuffix() const { return Parts().baseSuffix; }  // "gz"
    // All five in this order.
    std::vector<IString> components() const;
    // True when the name begins with "/".
    bool isAbsolute() const;

    // Takes the process's working folder; the empty name when there is none to read.
    void getCwd();
    bool setCwd();
    // Makes the folder, but none above it.
    bool makeDir() const;
    void deleteImpl() { mParts.reset(); }

    static wchar_t separator() { return L'/'; }
    static wchar_t pathSeparator() { return L':'; }
    static int maxLength() { return 1024; }
    static IString join(const IString& a, const IString& b);
    static IString join(const IString& a, const IString& b, const IString& c);
    static IString join(const IString& a, const IString& b, const IString& c, const IString& d);

    // Double separators, those at the end and the way to a folder and back ("a/../") go.
    static void canonicalize(const IString& input, wchar_t separator, IString& output);
    static void removeDuplicateSeparators(IString& path, wchar_t separator);
    static void removeTrailingSeparators(IString& path, wchar_t separator);
    static void removeSlashDotDotSlash(IString& path, wchar_t separator);

private:
    struct Impl {
        IString prefix, dirname, basename, baseTrunk, baseSuffix;
    };
    const Impl& Parts() const {
        split();
        return *mParts;
    }

    wchar_t mSeparator = L'/';
    IString mName;
    mutable std::optional<Impl> mParts;
};

// True for names that some systems keep for devices, such as "aux" or "com1.log".
bool isWindowsReservedDeviceName(const Filename& name);

}  // namespace awOS
