// Sections: the main one holds the document; extension sections are appended to binary files later. Each ends
// with a footer that gives its length, so that a reader finds them all from the end of the file.
#include <limits>

#include "fbxsdk/fileio/container/fbxio_impl.h"
#include "fbxsdk/fileio/container/fbxiosections.h"
#include "fbxsdk/fileio/container/fbxiosourcecheck.h"

namespace fbxsdk {

bool FbxIO::InternalImpl::StartWriting() {
    if (!IsOpen()) return FailToCreate();
    output.SetStream(project.stream.get());
    binaryWriter.Reset();
    asciiWriter.Reset();
    valueIndex = 0;
    project.sectionMode = eSectionWriting;
    return true;
}

void FbxIO::InternalImpl::WriteSectionFooter(std::int64_t sectionStart, int version) {
    FbxIOSourceMark check = MakeSourceCheck(GetMangledTime().Buffer());
    output.Write(check.data(), check.size());
    std::int64_t position = output.Tell();
    std::size_t padding = kFooterAlignment - static_cast<std::size_t>(position) % kFooterAlignment;
    output.Fill('\0', padding);

    std::int64_t length =
        sectionStart >= 1 ? position + static_cast<std::int64_t>(padding) - sectionStart : 0;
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
    if (project.binary && project.openSection >= 0 && CanWrite()) {
        while (binaryWriter.GetDepth() > 0)
            binaryWriter.CloseList();
        binaryWriter.CloseList();
        std::size_t section = static_cast<std::size_t>(project.openSection);
        WriteSectionFooter(section == 0 ? 0 : project.sections[section].start,
                           project.sections[section].version);
    }
    return output.Flush() && !status.Error();
}

bool FbxIO::ProjectCloseSection() {
    bool written = mImpl->FinishSection();
    mImpl->ClearSection();
    return written;
}

int FbxIO::ProjectGetExtensionSectionCount() const {
    std::size_t count = mImpl->project.sections.size();
    return count ? static_cast<int>(count) - 1 : 0;
}

int FbxIO::ProjectGetCurrentSection() const {
    return mImpl->project.openSection;
}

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
