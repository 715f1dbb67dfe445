// Sections: the main one holds the document; extension sections are appended to binary files later. Each ends
// with a footer that gives its length, so that a reader finds them all from the end of the file.
#include <algorithm>
#include <cstring>
#include <limits>

#include "fbxsdk/fileio/container/fbxcrypto.h"
#include "fbxsdk/fileio/container/fbxio_impl.h"
#include "fbxsdk/fileio/container/fbxiosections.h"
#include "fbxsdk/fileio/container/fbxiosourcecheck.h"

namespace fbxsdk {

// Manages the main section and the extension sections of an FBX file, for both writing and
// reading. project.sections lists their starts and versions in file order with the main one at
// index 0, and project.openSection holds the index in use, or -1. FinishSection() ends a written
// section with a footer, and BinaryReadSectionPosition() later walks those footers from the end of
// the file to rebuild the list. ProjectOpenSection() and ProjectCreateExtensionSection() refuse
// while a section is open, so ProjectCloseSection() must come between them. A password belongs to
// one section: opening picks it up and closing forgets it.
bool FbxIO::InternalImpl::StartWriting() {
    if (!IsOpen()) return FailToCreate();
    output.SetStream(project.stream.get());
    content.Clear();
    binaryWriter.Reset();
    asciiWriter.Reset();
    valueIndex = 0;
    project.sectionMode = eSectionWriting;
    project.written = true;
    return true;
}

void FbxIO::InternalImpl::BinaryWriteSectionFooter(std::int64_t sectionStart, int version) {
    FbxIOSourceMark check = MakeSourceCheck(GetMangledTime().Buffer());
    output.Write(check.data(), check.size());
    std::int64_t position = output.Tell();
    // At least one zero is written, and a whole unit when the position is already aligned. If the
    // unit were 16, a check ending at 5003 would get 5 zeros and one ending at 5008 would get 16.
    std::size_t padding = kFooterAlignment - static_cast<std::size_t>(position) % kFooterAlignment;
    output.Fill('\0', padding);

    // Counts from the section's start to the numbers below, where BinaryReadExtensionCode()
    // subtracts it again: start 1000 and numbers at 5024 give 4024. Zero marks the main section.
    std::int64_t length =
        sectionStart >= 1 ? position + static_cast<std::int64_t>(padding) - sectionStart : 0;
    // The length is stored in 32 bits, so a longer section could not be found again; the status
    // makes FinishSection() return false.
    if (length > std::numeric_limits<std::uint32_t>::max())
        status.SetCode(FbxStatus::eUnknownError, "The section is too large");
    std::uint32_t numbers[] = {static_cast<std::uint32_t>(length), static_cast<std::uint32_t>(version)};
    for (std::uint32_t& number : numbers)
        if (project.swap) number = SwapBytes(number);
    output.Write(numbers, sizeof numbers);
    output.Fill('\0', kFooterBlockSize - sizeof numbers);
    output.Write(kFooterMarker.data(), kFooterMarker.size());
}

bool FbxIO::InternalImpl::FinishSection() {
    if (!IsWritten()) return true;
    // Without CanWrite() no footer is added, but the output is still flushed below.
    if (project.binary && project.openSection >= 0 && CanWrite()) {
        // Lists the caller left open are closed first. The further CloseList() at depth 0 ends the
        // section's own top list, which FieldWriteBlockEnd() refuses to close.
        while (binaryWriter.GetDepth() > 0)
            binaryWriter.CloseList();
        binaryWriter.CloseList();
        std::size_t section = static_cast<std::size_t>(project.openSection);
        // The main section doesn't start at 0 in the list, so 0 is passed explicitly to get the
        // length that marks it.
        BinaryWriteSectionFooter(section == 0 ? 0 : project.sections[section].start,
                                 project.sections[section].version);
    }
    return output.Flush() && !status.Error();
}

// The footer must come first, because ProjectClearSection() resets the open index and the writer
// depth that FinishSection() works from.
bool FbxIO::ProjectCloseSection() {
    bool written = mImpl->FinishSection();
    mImpl->ProjectClearSection();
    return written;
}

// Leaves content and the section list alone, so that another section can be opened from the bytes
// already loaded.
void FbxIO::InternalImpl::ProjectClearSection() {
    reader.Close();
    project.openSection = -1;
    project.sectionMode = eSectionReading;
    project.passwordProtected = false;
    project.password.Clear();
    binaryWriter.Reset();
    asciiWriter.Reset();
    valueIndex = 0;
}

// ---- Finding and opening sections.

bool FbxIO::InternalImpl::BinaryReadExtensionCode(std::int64_t end, std::int64_t& start, int& version) {
    constexpr std::int64_t kSize = kFooterBlockSize + kFooterMarker.size();
    std::int64_t first = project.sections.front().start;
    std::int64_t block = end - end % std::int64_t{kFooterAlignment} - kSize;
    if (block < first) return false;
    unsigned char bytes[kSize];
    project.stream->Seek(block);
    bool read = project.stream->Read(bytes, sizeof bytes) == sizeof bytes;
    // Puts the stream back at the end whatever was read, since ProjectCreateExtensionSection()
    // goes on to append there.
    project.stream->Seek(end);
    if (!read || !std::equal(kFooterMarker.begin(), kFooterMarker.end(), bytes + kFooterBlockSize))
        return false;
    const char* numbers = reinterpret_cast<const char*>(bytes);
    std::int64_t length = LoadNumber<std::uint32_t>(numbers, project.swap);
    version = LoadNumber<std::int32_t>(numbers + 4, project.swap);
    // An accepted extension starts before its own footer and after the main section's start, so
    // the search moves strictly backward and must end. On a false result the caller can't rely on
    // start or version.
    start = length ? block - length : 0;
    return length == 0 || start > first;
}

// Fills the list with the main section, then adds extensions until it meets the main footer or no
// valid footer. Extensions at 1000 and 5000 are found as 5000, 1000 and turned round at the end.
void FbxIO::InternalImpl::BinaryReadSectionPosition(std::int64_t start) {
    project.sections = {{start, project.fileVersion}};
    project.stream->Seek(0, FbxFile::eEnd);
    std::int64_t end = project.stream->Tell();
    std::int64_t sectionStart;
    int version;
    while (BinaryReadExtensionCode(end, sectionStart, version)) {
        if (sectionStart == 0) {
            // A version of 0 in the main footer keeps the file's version; in an extension's footer
            // it becomes 4000.
            if (version != 0) project.sections.front().version = version;
            break;
        }
        project.sections.push_back({sectionStart, version ? version : 4000});
        // The next footer to look for ends where this section begins.
        end = sectionStart;
    }
    // They were found from the last one on.
    std::reverse(project.sections.begin() + 1, project.sections.end());
    project.stream->Seek(start);
}

bool FbxIO::ProjectOpenMainSection() {
    return ProjectOpenSection(0);
}

// Extension 0 is section 1. The sign check keeps -1 from opening the main section.
bool FbxIO::ProjectOpenExtensionSection(int extension) {
    return extension >= 0 && ProjectOpenSection(extension + 1);
}

bool FbxIO::ProjectOpenSection(int section) {
    InternalImpl& impl = *mImpl;
    InternalImpl::Project& project = impl.project;
    if (project.openSection >= 0) return false;
    if (section < 0 || section >= static_cast<int>(project.sections.size())) {
        impl.status.SetCode(FbxStatus::eUnknownError);
        return false;
    }
    if (!impl.content.HasStream()) {
        // What was read before, if anything, is not what the file holds since it was written to.
        std::int64_t enciphered = project.encrypted ? project.sections.front().start : 0;
        impl.content.SetStream(project.stream.get(), enciphered);
        impl.braces.Clear();
    }
    std::size_t index = static_cast<std::size_t>(section);
    std::uint64_t start = static_cast<std::uint64_t>(project.sections[index].start);
    bool last = index + 1 == project.sections.size();
    std::string_view bytes = impl.content.LoadAll();
    // A section reaches to the start of the next one, or to the end of the file, so the range
    // includes its footer.
    std::uint64_t end = last ? bytes.size() : static_cast<std::uint64_t>(project.sections[index + 1].start);
    // What was read stays in memory, so another look at the document needs no new search.
    if (!project.binary && !impl.braces.IsBuilt(bytes.size())) impl.braces.Build(bytes);

    project.openSection = section;
    project.sectionMode = InternalImpl::eSectionReading;
    const bool isUnbalanced = !project.binary && impl.braces.AreUnbalanced();
    // The order matters: the bounds are checked before the reader gets them, and the header can
    // only be read once the reader is open. Any failure puts openSection back to -1.
    if (isUnbalanced || start > bytes.size() || end > bytes.size() ||
        !impl.reader.Open(impl.GetSource(bytes), start, end) ||
        (project.binary && !BinaryReadSectionHeader())) {
        impl.ProjectClearSection();
        return impl.FailAsCorrupted();
    }
    if (project.binary) {
        // Opening succeeds even with a password stored; the caller learns of it from
        // IsPasswordProtected() and answers with CheckPassword().
        project.passwordProtected = FieldReadBegin("NodeId") || FieldReadBegin("Param2a");
        if (project.passwordProtected) project.password = FieldReadS();
        FieldReadResetPosition();
    }
    return true;
}

// Takes the bytes right after the top list, where BinaryWriteSectionFooter() puts its check. If
// fewer are left, the rest of the result stays zero.
FbxIOSourceMark FbxIO::InternalImpl::BinaryReadSectionFooter() {
    std::string_view rest = content.LoadAll().substr(reader.GetList()->GetEnd());
    FbxIOSourceMark check{};
    std::copy_n(rest.begin(), std::min(rest.size(), check.size()), check.begin());
    return check;
}

bool FbxIO::BinaryReadSectionHeader() {
    InternalImpl& impl = *mImpl;
    FbxIOSourceMark identifier{};
    bool identified = false;
    if (FieldReadBegin("FileId")) {
        int size;
        const void* bytes = FieldReadR(&size);
        // A FileId of another size counts as no identifier, and Source is not tried then. Source
        // text is cut or filled with zeros to fit.
        identified = size == static_cast<int>(identifier.size());
        if (identified) std::memcpy(identifier.data(), bytes, identifier.size());
    } else if (FieldReadBegin("Source")) {
        std::string_view text = FieldReadS();
        std::copy_n(text.begin(), std::min(text.size(), identifier.size()), identifier.begin());
        identified = true;
    }
    bool dated = FieldReadBegin("CreationTime");
    if (dated) SetCreationTime(FieldReadS());
    // Other programs write what they like here, or nothing.
    if (!identified || !IsOwnIdentifier(identifier)) return true;
    // A section with its own kind of identifier must also have a date; without one
    // ProjectOpenSection() reports it as corrupted.
    if (!dated) return false;

    return IsSourceCheckValid(identifier, impl.BinaryReadSectionFooter(), impl.GetMangledTime().Buffer());
}

bool FbxIO::ProjectCreateExtensionSection(bool overwrite) {
    InternalImpl& impl = *mImpl;
    InternalImpl::Project& project = impl.project;
    // Numbers are written in this machine's order, and a file has one order for all of them.
    if (!impl.IsOpen() || project.openSection >= 0 || !project.binary || project.swap) return false;
    int version = project.fileVersion;
    if (project.openKind == InternalImpl::eCreate) {
        impl.output.Resume();
    } else if (project.openKind == InternalImpl::eReadWrite && !project.encrypted) {
        project.stream->Seek(0, FbxFile::eEnd);
        std::int64_t end = project.stream->Tell();
        std::int64_t lastStart;
        int lastVersion;
        bool footed = impl.BinaryReadExtensionCode(end, lastStart, lastVersion);
        // Only the last section can be replaced, and only if it is an extension; a main footer has
        // start 0 and is kept.
        if (footed && lastStart != 0 && overwrite) {
            // The section is made anew, so that its start and version are listed again below.
            project.stream->Seek(lastStart);
            if (!project.stream->Truncate(lastStart)) return false;
            project.sections.pop_back();
        }
        impl.output.SetStream(project.stream.get());
        // A main section without a footer gets one now, or a later search from the end would stop
        // at the new section and never learn where the main one ends.
        if (!footed) impl.BinaryWriteSectionFooter(0, version);
    } else {
        return false;
    }
    impl.content.Clear();
    // Taken before the push, the size is the new section's index: with the main section and one
    // extension listed, it is 2.
    project.openSection = static_cast<int>(project.sections.size());
    project.sections.push_back({impl.output.Tell(), version});
    project.sectionMode = InternalImpl::eSectionWriting;
    project.written = true;
    if (ProjectWriteSectionHeader()) return true;
    project.sections.pop_back();
    impl.ProjectClearSection();
    return false;
}

// ---- The password.

bool FbxIO::WritePassword(const char* password) {
    InternalImpl::Project& project = mImpl->project;
    // The password goes in at the top level of a binary section, once for each section, since
    // passwordProtected stays set until the section is closed.
    if (!password || !project.binary || project.passwordProtected || mImpl->binaryWriter.GetDepth() > 0 ||
        !mImpl->IsWritten())
        return false;
    FbxString stored = EncryptPasswordV1(password);
    if (stored.IsEmpty()) return false;
    project.passwordProtected = true;
    FieldWriteS("NodeId", stored);
    return !mImpl->status.Error();
}

// Also returns true when no password is pending. A match clears the flag, so later calls succeed
// until the section is opened again.
bool FbxIO::CheckPassword(const char* password) {
    InternalImpl::Project& project = mImpl->project;
    if (project.passwordProtected && VerifyPasswordV1(project.password, password))
        project.passwordProtected = false;
    return !project.passwordProtected;
}

bool FbxIO::IsPasswordProtected() const {
    return mImpl->project.passwordProtected;
}

// An empty list gives 0 rather than -1.
int FbxIO::ProjectGetExtensionSectionCount() const {
    std::size_t count = mImpl->project.sections.size();
    return count ? static_cast<int>(count) - 1 : 0;
}

int FbxIO::ProjectGetCurrentSection() const {
    return mImpl->project.openSection;
}

// Reading is also the mode after a close, so it doesn't show that a section is open.
int FbxIO::ProjectGetCurrentSectionMode() const {
    return mImpl->project.sectionMode;
}

int FbxIO::ProjectGetSectionVersion(int section) const {
    return mImpl->GetSectionVersion(section);
}

int FbxIO::ProjectGetCurrentSectionVersion() const {
    return mImpl->GetSectionVersion(mImpl->project.openSection);
}

}  // namespace fbxsdk
