// Opening a project: the file header, the header extension and the way into an encrypted file. What the
// header looks like stands in fbxio_header.cpp, which writes it.
#include <strings.h>

#include <algorithm>
#include <climits>
#include <cstdio>
#include <cstring>

#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/fileio/container/fbxcrcfile.h"
#include "fbxsdk/fileio/container/fbxencryptedfile.h"
#include "fbxsdk/fileio/container/fbxio_impl.h"
#include "fbxsdk/fileio/container/fbxiobytes.h"
#include "fbxsdk/fileio/container/fbxioheader.h"

namespace fbxsdk {

namespace {

// The versions of old two-part ASCII headers.
struct OldVersion {
    // The pair as written in the header, matched exactly against what sscanf read.
    int major;
    int minor;
    // The number stored as fileVersion in place of the one MakeVersion would give: 2.7 stands for
    // 2001, not 2700.
    int version;
};
constexpr OldVersion kOldVersions[] = {{1, 5, 1000}, {2, 7, 2001}, {3, 0, 3000},
                                       {4, 0, 4000}, {4, 1, 4001}, {4, 5, 4050}};

// Packs the parts as major * 1000 + minor * 100 + revision, so 7.4.0 gives 7400. The limits keep
// the unsigned sum from wrapping: the largest is 4294965 * 1000 + 900 + 99 = 4294965999, just
// below 2^32. A minor of 12 counts as 2, and a negative part turns into some number in range.
// Whatever is above INT_MAX is cut to it, so the result is never negative.
int MakeVersion(int major, int minor, int revision) {
    auto part = [](int value, unsigned limit) { return static_cast<unsigned>(value) % limit; };
    std::uint32_t version = part(major, 4294966) * 1000 + part(minor, 10) * 100 + part(revision, 100);
    return static_cast<int>(std::min<std::uint32_t>(version, INT_MAX));
}

}  // namespace

// Returns false in every case, so a caller can set the status and leave in one statement.
bool FbxIO::InternalImpl::FailAsCorrupted(FbxStatus::EStatusCode code) {
    status.SetCode(code, "File is corrupted %s", project.fullPath.Buffer());
    return false;
}

// Bundles the bytes with the settings needed to parse them. For text, braces must have been built
// from the same bytes first, as OpenAsciiHeaderExtension does; the binary path passes it along
// without building it.
FbxIOSource FbxIO::InternalImpl::GetSource(std::string_view bytes) const {
    return {bytes, project.binary, project.swap, type == e64Bit, &braces};
}

// ---- The ways in.

bool FbxIO::ProjectOpen(const char* path, FbxReader*, bool wholeFileCheck, bool openMainSection,
                        FbxIOFileHeaderInfo* headerInfo) {
    // The reset comes first in every way in, as the lines after it fill the project anew.
    ProjectReset();
    InternalImpl::Project& project = mImpl->project;
    project.name = path;
    // A project folder wins over a plain file of the given path. A failed search leaves its last
    // attempt in fullPath, so the branch sets that again.
    if (!OpenInProjectFolder()) {
        project.fullPath = path;
        project.dataDirectory = FbxPathUtils::GetFolderName(path);
        project.fileName = FbxPathUtils::GetFileName(path);
        // The result of Open can be ignored here because FinishOpening asks IsOpen and reports the
        // failure with fullPath.
        project.stream->Open(path, FbxFile::eRead, true, mImpl->cacheSize);
    }
    return FinishOpening(true, wholeFileCheck, openMainSection, headerInfo);
}

// Looks for Project.txt and then Project.bin in the .fbd folder and stays with the first that
// opens, so the text file wins when both are there.
bool FbxIO::OpenInProjectFolder() {
    const FbxString folder = GetDirectory(false, ".fbd");
    if (folder.IsEmpty()) return false;
    InternalImpl::Project& project = mImpl->project;
    for (const char* extension : {".txt", ".bin"}) {
        // Set before the attempt and not restored on failure: after a false result it names the
        // .bin file.
        project.fullPath = FbxPathUtils::Bind(folder, "Project") + extension;
        if (!project.stream->Open(project.fullPath, FbxFile::eRead, true, mImpl->cacheSize)) continue;
        project.dataDirectory = folder;
        project.fileName = "Project";
        return true;
    }
    return false;
}

// Unlike ProjectOpen with a path, this never looks for a project folder, and it is not strict: a
// file with neither a binary nor a text header is taken as version 1000 instead of being reported
// as corrupted.
bool FbxIO::ProjectOpenDirect(const char* path, FbxReader*, bool wholeFileCheck, bool openMainSection,
                              FbxIOFileHeaderInfo* headerInfo) {
    ProjectReset();
    InternalImpl::Project& project = mImpl->project;
    project.name = project.fullPath = path;
    project.dataDirectory = FbxPathUtils::GetFolderName(path);
    project.fileName = FbxPathUtils::GetFileName(path);
    project.stream->Open(path, FbxFile::eRead, true, mImpl->cacheSize);
    return FinishOpening(false, wholeFileCheck, openMainSection, headerInfo);
}

// Works on a file the caller has already set up, so the kind of opening follows from the mode of
// that file.
bool FbxIO::ProjectOpen(FbxFile* file, FbxReader*, bool wholeFileCheck, bool openMainSection,
                        FbxIOFileHeaderInfo* headerInfo) {
    ProjectReset();
    InternalImpl::Project& project = mImpl->project;
    project.name = project.fullPath = file->GetFilePathName();
    project.dataDirectory = FbxPathUtils::GetFolderName(project.name);
    project.fileName = FbxPathUtils::GetFileName(project.name);
    switch (file->GetFileMode()) {
        // Turned down before the stream gets the file, so FinishOpening and its cleanup don't run.
        case FbxFile::eReadUpdate:
            mImpl->status.SetCode(FbxStatus::eUnknownError, "%s", "");
            return false;
        case FbxFile::eWrite:
        case FbxFile::eAppend:
            project.openKind = InternalImpl::eCreate;
            break;
        case FbxFile::eWriteUpdate:
            project.openKind = InternalImpl::eReadWrite;
            break;
        // Whatever isn't one of the writing modes above counts as reading.
        default:
            project.openKind = InternalImpl::eRead;
    }
    project.stream->Open(file);
    return FinishOpening(true, wholeFileCheck, openMainSection, headerInfo);
}

bool FbxIO::ProjectOpen(FbxStream* stream, void* streamData, FbxReader*, bool wholeFileCheck,
                        bool openMainSection, FbxIOFileHeaderInfo* headerInfo) {
    ProjectReset();
    // Checked here rather than left to FinishOpening, because the message names the stream and its
    // data, not a path. The casts match %x, so on a 64-bit platform only the low 32 bits of each
    // pointer are shown.
    if (!mImpl->project.stream->Open(stream, streamData, "rb")) {
        mImpl->status.SetCode(FbxStatus::eUnknownError, "Unable to open stream %x with data %x",
                              static_cast<unsigned>(reinterpret_cast<std::uintptr_t>(stream)),
                              static_cast<unsigned>(reinterpret_cast<std::uintptr_t>(streamData)));
        return false;
    }
    return FinishOpening(true, wholeFileCheck, openMainSection, headerInfo);
}

bool FbxIO::ProjectOpen(void* address, unsigned int size, FbxReader*, bool wholeFileCheck,
                        bool openMainSection, FbxIOFileHeaderInfo* headerInfo) {
    ProjectReset();
    // A block of memory is opened for reading and writing, while the path and stream variants
    // leave the kind as ProjectReset set it.
    mImpl->project.openKind = InternalImpl::eReadWrite;
    mImpl->project.stream->Open(address, std::size_t{size});
    return FinishOpening(true, wholeFileCheck, openMainSection, headerInfo);
}

// The common end of all the ways in. The stream must have been given its source by now. On success
// everything stays open for the caller; on failure nothing does, and the status is what
// ProjectReadHeader left, which may be no error at all when only the width was wrong.
bool FbxIO::FinishOpening(bool strict, bool wholeFileCheck, bool openMainSection,
                          FbxIOFileHeaderInfo* headerInfo) {
    InternalImpl& impl = *mImpl;
    if (!impl.IsOpen()) {
        impl.status.SetCode(FbxStatus::eUnknownError, "Unable to open file %s",
                            impl.project.fullPath.Buffer());
        return false;
    }
    if (ProjectReadHeader(strict, wholeFileCheck, openMainSection, headerInfo)) return true;
    // Closed in the reverse order of their dependence: the reader works on bytes from content, and
    // content loads from the stream.
    impl.reader.Close();
    impl.content.Clear();
    impl.project.stream->Close();
    return false;
}

// ---- The file header.

bool FbxIO::InternalImpl::BinaryReadHeader(std::uint64_t& end) {
    // Tells a binary file by one of two signatures with a zero byte after it. A file too short or
    // with other bytes gives false without setting the status, since it may still be text, and end
    // stays as it was.
    std::string_view bytes = content.Load(kBinaryHeaderSize);
    if (bytes.size() < kBinaryHeaderSize || bytes[kSignature.size()] != '\0' ||
        !(bytes.starts_with(kSignature) || bytes.starts_with(kSignatureAlternate)))
        return false;
    // The byte order must be known before the version is loaded, as LoadNumber swaps by it.
    project.swap = bytes[kByteOrderOffset] != 0;
    std::uint32_t version = LoadNumber<std::uint32_t>(bytes.data() + kVersionOffset, project.swap);
    // A stored number above INT_MAX would turn negative in an int and pass for a very old version,
    // so it is cut.
    project.fileVersion = static_cast<int>(std::min<std::uint32_t>(version, INT_MAX));
    end = kBinaryHeaderSize;
    return true;
}

bool FbxIO::InternalImpl::ASCIIReadHeader() {
    // Long enough for any header line; the words can't be longer than the line.
    constexpr std::size_t kLineSize = 64;
    // A byte-order mark and empty lines may come before it.
    std::size_t start = 0;
    // One less than kLineSize leaves room for the terminating zero of the word buffers below.
    std::string_view bytes = content.Load(kLineSize - 1);
    if (bytes.starts_with(kByteOrderMark)) start = kByteOrderMark.size();
    // Looks for the first byte that isn't blank, doubling what is loaded while there is none: 63
    // blank bytes lead to a load of 126, searched from 63 on. When a larger load brings nothing
    // new the file has ended, and there is no header. That covers an empty file too.
    while ((start = bytes.find_first_not_of(" \t\r\n", start)) == std::string_view::npos) {
        start = bytes.size();
        bytes = content.Load(2 * start);
        if (bytes.size() == start) return false;
    }
    // At most 63 characters from the first visible one, cut at the line end. This bound is what
    // keeps the unbounded %s below inside its 64-byte buffers, so the two must change together.
    bytes = content.Load(start + kLineSize - 1).substr(start);
    std::string line(bytes.substr(0, bytes.find_first_of("\r\n")));
    char marker, dot = '.', secondDot = '.';
    char product[kLineSize], first[kLineSize], second[kLineSize];
    int major, minor, revision = 0;
    // Nine conversions mean a header such as "; FBX 7.4.0 project file". A two-part number stops
    // earlier, since the character after the minor is no second dot with a number behind it.
    bool threeParts = std::sscanf(line.c_str(), "%c %s %d%c%d%c%d %s %s", &marker, product, &major, &dot,
                                  &minor, &secondDot, &revision, first, second) == 9;
    if (!threeParts) {
        // The failed attempt may have stored a blank in secondDot, which would make the check
        // below reject a good two-part header.
        revision = 0;
        secondDot = '.';
        if (std::sscanf(line.c_str(), "%c %s %d%c%d %s %s", &marker, product, &major, &dot, &minor, first,
                        second) != 7)
            return false;
    }
    // The separators were read with %c, which takes any character, so they are checked here. The
    // case of the two words doesn't matter.
    if (marker != ';' || dot != '.' || secondDot != '.' || strcasecmp(first, "project") != 0 ||
        strcasecmp(second, "file") != 0)
        return false;
    project.fileVersion = MakeVersion(major, minor, revision);
    // Only two-part numbers with this product word are looked up. 4.5 then becomes 4050 instead of
    // 4500; a pair not in the table keeps the computed number.
    if (!threeParts && product == kOldProductWord)
        for (const OldVersion& old : kOldVersions)
            if (old.major == major && old.minor == minor) project.fileVersion = old.version;
    return true;
}

// Goes from the fixed header to the header extension, then past the key if the file is encrypted,
// and last to the sections. The order matters: each step needs the position or the project
// settings left by the one before.
bool FbxIO::ProjectReadHeader(bool strict, bool wholeFileCheck, bool openMainSection,
                              FbxIOFileHeaderInfo* headerInfo) {
    InternalImpl& impl = *mImpl;
    InternalImpl::Project& project = impl.project;
    if (headerInfo) {
        // Cleared first, so that a structure used for an earlier file doesn't keep these marks
        // when this one has no such data.
        headerInfo->mCreationTimeStampPresent = false;
        headerInfo->mDefaultRenderResolution.mIsOK = false;
    }
    impl.content.SetStream(project.stream.get());
    // Unless the header extension says otherwise.
    impl.timeCodeDefinition = InternalImpl::kLegacyTicks;
    std::uint64_t position = 0;
    // Binary is tried first. On success position is just behind the header; for text it stays 0.
    project.binary = impl.BinaryReadHeader(position);
    if (!project.binary && !impl.ASCIIReadHeader()) {
        // A strict caller gets an error, the others go on with the lowest version.
        if (strict) return impl.FailAsCorrupted(FbxStatus::eUnknownError);
        project.fileVersion = 1000;
    }

    // No error: the caller may try again with the other width.
    bool wide = impl.type == e64Bit;
    // Versions up to 7400 need the 32-bit type and those from 7500 on the 64-bit one; numbers
    // between pass with either. This must come before the header extension, whose record offsets
    // are 4 or 8 bytes wide by the same type.
    if (wide ? project.fileVersion <= 7400 : project.fileVersion >= 7500) return false;
    project.embedded = project.fileVersion > 1999;

    if (!ProjectReadExtendedHeader(position, headerInfo)) return false;
    // Read only now because the FBXVersion field of the extension may have replaced the number
    // from the header.
    int version = project.fileVersion;
    // 8000 and above is refused outright, 7000 to 7999 only without fbx7Support.
    if (version >= 8000 || (version >= 7000 && !impl.fbx7Support)) {
        int major, minor, revision;
        ProjectConvertVersionNumber(version, major, minor, revision);
        impl.status.SetCode(FbxStatus::eUnsupportedFileVersion,
                            "FBX file version %d.%d.%d is not supported in this product", major, minor,
                            revision);
        // The version is still recorded as a single section, although the opening fails.
        project.sections = {{0, version}};
        return false;
    }
    // The extension itself is not enciphered: it tells whether the rest is, and position now
    // stands at the key behind it.
    if (project.encrypted && !impl.StartDeciphering(position, wholeFileCheck)) return false;
    // A binary file goes on to look up its sections from here, while a text file is treated as one
    // section.
    if (project.binary)
        impl.BinaryReadSectionPosition(static_cast<std::int64_t>(position));
    else
        project.sections = {{static_cast<std::int64_t>(position), version}};
    return !openMainSection || ProjectOpenMainSection();
}

// The key sits kKeyOffset bytes into a block of fixed size. Position moves past the whole block,
// and only when the block is complete.
bool FbxIO::InternalImpl::ReadEncryptionKey(std::uint64_t& position, FbxBlockCipher::Block& key) {
    std::string_view bytes = content.Load(position + kKeyBlockSize);
    if (bytes.size() < position + kKeyBlockSize) return false;
    std::copy_n(bytes.data() + position + kKeyOffset, key.size(), key.begin());
    position += kKeyBlockSize;
    return true;
}

bool FbxIO::InternalImpl::StartDeciphering(std::uint64_t& position, bool wholeFileCheck) {
    // The check reads project.base and must come before the stream is replaced below.
    if (wholeFileCheck) {
        FbxCRCFile check(0, project.base, FbxChainedFile::eReading);
        if (!check.CheckCrc()) {
            status.SetCode(FbxStatus::eUnknownError, "CRC check failed");
            return false;
        }
    }
    FbxBlockCipher::Block key;
    if (!ReadEncryptionKey(position, key)) return FailAsCorrupted();
    std::int64_t start = static_cast<std::int64_t>(position);
    project.stream->Seek(start);
    // The new stream reads through the old one. Because release gives the old one up, the
    // assignment to project.stream doesn't delete the file that is still needed.
    project.stream = std::make_unique<FbxEncryptedFile>(key, start, project.stream.release(),
                                                        FbxChainedFile::eReading, true);
    // Content still refers to the old stream and holds enciphered bytes, so it must start over
    // from the deciphering one.
    content.SetStream(project.stream.get(), start);
    return true;
}

// ---- The header extension.

bool FbxIO::InternalImpl::OpenHeaderExtension(std::uint64_t& position, bool& found) {
    // A result of true with found false means there is no header extension, which is no error.
    // Only the binary variant moves position.
    return project.binary ? OpenBinaryHeaderExtension(position, found) : OpenAsciiHeaderExtension(found);
}

bool FbxIO::InternalImpl::OpenBinaryHeaderExtension(std::uint64_t& position, bool& found) {
    found = false;
    std::size_t numberSize = type == e64Bit ? 8 : 4;
    // A null record is three numbers and one byte for the name length, all zero: 13 bytes with
    // 4-byte numbers, 25 with 8-byte ones.
    std::uint64_t nullSize = 3 * numberSize + 1;
    std::string_view bytes = content.Load(position + numberSize);
    if (bytes.size() < position + numberSize) return true;
    // A record starts with the offset of its own end, counted from the start of the file.
    std::uint64_t end = type == e64Bit ? LoadNumber<std::uint64_t>(bytes.data() + position, project.swap)
                                       : LoadNumber<std::uint32_t>(bytes.data() + position, project.swap);
    // An end that doesn't lie ahead, as the zero of a null record, or that isn't inside the file
    // rules out an extension. Found stays false and position unmoved.
    if (end <= position || end >= content.GetSize()) return true;
    // Loads the null record that may follow as well; at the end of the file this may bring fewer
    // bytes.
    bytes = content.Load(end + nullSize);
    // An unsound first record is no header extension; the opening of the section will tell.
    if (!reader.Open(GetSource(bytes), position, content.GetSize(), 1)) return true;
    const FbxIOFieldInstance* first = reader.GetList()->GetFirst();
    if (!first || first->name != kHeaderExtension || !first->HasChildren()) return true;

    found = true;
    position = end;
    // In an encrypted file the list ends here, with its null record.
    std::string_view next = bytes.substr(end);
    // Skipped only if complete and all zero. With 4-byte numbers and an end at 1000, position
    // becomes 1013, where the key block is expected.
    if (next.size() == nullSize && next.find_first_not_of('\0') == std::string_view::npos)
        position += nullSize;
    // From here on the FieldRead methods see the fields inside the extension, not the extension
    // itself.
    return reader.OpenChildren(GetSource(bytes), *first);
}

bool FbxIO::InternalImpl::OpenAsciiHeaderExtension(bool& found) {
    // Nothing in the text says how far the header extension goes: this is enough for most files.
    std::uint64_t loaded = 16 * 1024;
    while (true) {
        // Each round loads from the start again, 16 KB, then 64 KB, then 256 KB, and rebuilds the
        // braces, since both must cover the same text.
        std::string_view bytes = content.Load(loaded);
        braces.Build(bytes);
        reader.Open(GetSource(bytes), 0, bytes.size(), 1);
        const FbxIOFieldInstance* first = reader.GetList()->GetFirst();
        std::uint64_t end = first && first->HasChildren() ? first->childEnd : reader.GetList()->GetEnd();
        // An end short of the loaded bytes means the record is complete. One that reaches them may
        // have been cut off, so more is loaded until the whole file is there.
        if (end < bytes.size() || bytes.size() == content.GetSize()) {
            found = first && first->name == kHeaderExtension && first->HasChildren();
            return !found || reader.OpenChildren(GetSource(bytes), *first);
        }
        loaded *= 4;
    }
}

// Takes the version, the encryption type and, if asked, the details for the caller from the header
// extension. A file without one passes, keeping the version of its first header.
bool FbxIO::ProjectReadExtendedHeader(std::uint64_t& position, FbxIOFileHeaderInfo* headerInfo) {
    InternalImpl& impl = *mImpl;
    bool found;
    if (!impl.OpenHeaderExtension(position, found)) return impl.FailAsCorrupted();
    bool sound = true;
    if (found) {
        int headerVersion = FieldReadI("FBXHeaderVersion");
        impl.project.fileVersion = FieldReadI("FBXVersion", impl.project.fileVersion);
        // Text files are never taken as encrypted, whatever the field says.
        int encryption = impl.project.binary ? FieldReadI("EncryptionType") : 0;
        impl.project.encrypted = encryption == 1;
        if (encryption != 0 && encryption != 1) {
            impl.status.SetCode(FbxStatus::eUnknownError, "Encryption type is not supported");
            sound = false;
        }
        if (headerInfo) {
            headerInfo->mFileVersion = impl.project.fileVersion;
            ReadHeaderInfo(headerVersion, *headerInfo);
            // Skipped once the encryption type has been refused.
            sound = sound && headerInfo->ReadExtendedHeaderInformation(this);
        }
    }
    // Closed even after an error, so the extension's fields don't remain the current ones when the
    // sections are opened.
    impl.reader.Close();
    return sound;
}

void FbxIO::ReadHeaderInfo(int headerVersion, FbxIOFileHeaderInfo& headerInfo) {
    // If enter succeeds, leave must follow. Leave goes out of the block first, so that
    // FieldReadEnd counts off the record that held the block and not one inside it.
    auto enter = [this](const char* name) { return FieldReadBegin(name) && FieldReadBlockBegin(); };
    auto leave = [this] {
        FieldReadBlockEnd();
        FieldReadEnd();
    };
    // Each group of fields is read only from the header version that has it: 1001 the camera, 1002
    // the time stamp and creator, 1003 the flags, and above 1003 the time code.
    if (headerVersion >= 1001 && enter("CurrentCameraResolution")) {
        FbxIODefaultRenderResolution& resolution = headerInfo.mDefaultRenderResolution;
        resolution.mCameraName = FieldReadS("CameraName");
        resolution.mResolutionMode = FieldReadS("CameraResolutionMode");
        resolution.mResolutionW = FieldReadD("CameraResolutionW");
        resolution.mResolutionH = FieldReadD("CameraResolutionH");
        // Set as soon as the block is there, even if some of its fields are missing.
        resolution.mIsOK = true;
        leave();
    }
    if (headerVersion >= 1002) {
        if (enter("CreationTimeStamp")) {
            // With a lower version, or none, the time stamp is left alone and marked as not
            // present.
            if (FieldReadI("Version") >= 1000) {
                FbxLocalTime& time = headerInfo.mCreationTimeStamp;
                time.mYear = FieldReadI("Year");
                time.mMonth = FieldReadI("Month");
                time.mDay = FieldReadI("Day");
                time.mHour = FieldReadI("Hour");
                time.mMinute = FieldReadI("Minute");
                time.mSecond = FieldReadI("Second");
                time.mMillisecond = FieldReadI("Millisecond");
                headerInfo.mCreationTimeStampPresent = true;
            }
            leave();
        }
        headerInfo.mCreator = FieldReadS("Creator");
    }
    if (headerVersion >= 1003 && enter("OtherFlags")) {
        headerInfo.mPLE = FieldReadI("FlagPLE") == 1;
        headerInfo.mIOPlugin = FieldReadI("FlagIOPlugin") == 1;
        // Without the field the legacy ticks set in ProjectReadHeader stay. As this method runs
        // only when the caller passed a headerInfo, they also stay when it didn't.
        if (headerVersion > 1003)
            mImpl->timeCodeDefinition = FieldReadI("TCDefinition", mImpl->timeCodeDefinition);
        leave();
    }
}

}  // namespace fbxsdk
