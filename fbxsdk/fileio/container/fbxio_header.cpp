// Writing the file header and the header extension; reading them stands in fbxio_open.cpp.
#include <algorithm>
#include <climits>
#include <cstdio>

#include "fbxsdk/base/fbxprintf.h"
#include "fbxsdk/base/storedbytes.h"
#include "fbxsdk/fileio/container/fbxencryptedfile.h"
#include "fbxsdk/fileio/container/fbxio_impl.h"
#include "fbxsdk/fileio/container/fbxioheader.h"
#include "fbxsdk/fileio/container/fbxiorecords.h"
#include "fbxsdk/fileio/container/fbxiosourcecheck.h"
#include "fbxsdk/fileio/fbxwriter.h"

namespace fbxsdk {

namespace {

// Writes the start of a container: a signature and version number in a binary project or comment
// lines in a text one, then the header extension, then the opening of the main section.
// ProjectWriteHeader chains these steps, and since each gives false once the shared status holds
// an error, the ones after it don't run. The creation time in mImpl links the parts: it goes out
// as numbers in the extension, and in a binary project also as text and, mangled, as the source of
// the section's FileId.
constexpr char kCreator[] = "FBX SDK/FBX Plugins version 2020.0.1";
constexpr char kSectionCreator[] = "FBX SDK/FBX Plugins version 2020.0.1 build=a950256aa";

// Made non-negative, then brought into the range.
int Clamp(int value, int lowest, int highest) {
    // INT_MIN has no positive counterpart in an int, so negating it would overflow; it becomes
    // INT_MAX instead. A month of -5 ends as 5, one of -20 as 12.
    int magnitude = value == INT_MIN ? INT_MAX : value < 0 ? -value : value;
    return std::clamp(magnitude, lowest, highest);
}

// Each field is limited by itself, so 31 February passes. What the callers rely on is the number
// of digits: four for the year, three for the milliseconds and two for the rest, which keeps their
// texts at a fixed length within 32 bytes.
FbxLocalTime Clamp(const FbxLocalTime& time) {
    FbxLocalTime result;
    result.mYear = Clamp(time.mYear, 0, 9999);
    result.mMonth = Clamp(time.mMonth, 1, 12);
    result.mDay = Clamp(time.mDay, 1, 31);
    result.mHour = Clamp(time.mHour, 0, 23);
    result.mMinute = Clamp(time.mMinute, 0, 59);
    result.mSecond = Clamp(time.mSecond, 0, 59);
    result.mMillisecond = Clamp(time.mMillisecond, 0, 999);
    return result;
}

}  // namespace

FbxString FbxIO::GetCreationTime() const {
    FbxLocalTime time = Clamp(mImpl->creationTime);
    char text[32];
    FBXSDK_sprintf(text, sizeof text, "%04d-%02d-%02d %02d:%02d:%02d:%03d", time.mYear, time.mMonth,
                   time.mDay, time.mHour, time.mMinute, time.mSecond, time.mMillisecond);
    return text;
}

void FbxIO::SetCreationTime(const FbxString& time) {
    FbxLocalTime& to = mImpl->creationTime;
    // Reading stops at the first part that doesn't match, and the fields after it keep their
    // former values: "2020-05" sets the year and the month only. Values are stored as they come;
    // the methods that make texts clamp a copy.
    std::sscanf(time, "%d-%d-%d %d:%d:%d:%d", &to.mYear, &to.mMonth, &to.mDay, &to.mHour, &to.mMinute,
                &to.mSecond, &to.mMillisecond);
}

FbxString FbxIO::GetMangledCreationTime() const {
    return mImpl->GetMangledTime();
}

FbxString FbxIO::InternalImpl::GetMangledTime() const {
    FbxLocalTime time = Clamp(creationTime);
    char text[32];
    // Gives 16 digits in the order second, month, hour, day, year, hundredths, minute. 2020-03-04
    // 05:06:07:089 becomes 0703050420200806. Dividing the milliseconds by 10 keeps them at two
    // digits, as 999 gives 99.
    FBXSDK_sprintf(text, sizeof text, "%02d%02d%02d%02d%04d%02d%02d", time.mSecond, time.mMonth, time.mHour,
                   time.mDay, time.mYear, time.mMillisecond / 10, time.mMinute);
    return text;
}

void FbxIO::ProjectConvertVersionNumber(int version, int& major, int& minor, int& revision) {
    // 7550 gives 7, 5 and 50: the revision takes the last two digits together.
    major = version / 1000;
    minor = version % 1000 / 100;
    revision = version % 100;
}

bool FbxIO::IsBinary() const {
    return mImpl->project.binary;
}

bool FbxIO::IsEncrypted() const {
    return mImpl->project.encrypted;
}

bool FbxIO::IsEmbedded() const {
    return mImpl->project.embedded;
}

void FbxIO::SetEmbedded(bool embedded) {
    mImpl->project.embedded = embedded;
}

int FbxIO::GetFileVersionNumber() const {
    return mImpl->project.fileVersion;
}

int FbxIO::GetTCDefinition() const {
    return mImpl->timeCodeDefinition;
}

bool FbxIO::NeedTCConversion() const {
    return mImpl->project.fileVersion != 7600 && mImpl->timeCodeDefinition == InternalImpl::kLegacyTicks;
}

bool FbxIO::ProjectWriteHeader(FbxIOFileHeaderInfo* headerInfo) {
    return ProjectWrite_BeginFileHeader() && ProjectWriteExtendedHeader(headerInfo) &&
           ProjectWrite_EndFileHeader();
}

bool FbxIO::ProjectWriteExtendedHeader(FbxIOFileHeaderInfo* headerInfo) {
    return ProjectWrite_BeginExtendedHeader() && ProjectWrite_WriteExtendedHeader(headerInfo) &&
           ProjectWrite_EndExtendedHeader();
}

bool FbxIO::ProjectWrite_BeginFileHeader() {
    InternalImpl& impl = *mImpl;
    // Connects the writers to the stream, so it has to come before the first output in either
    // format.
    if (!impl.StartWriting()) return false;
    int version = impl.project.fileVersion;
    if (impl.project.binary) {
        // An array of single characters has no terminator, so sizeof gives exactly the three bytes
        // to write.
        constexpr char kFixed[] = {0x00, 0x1A, 0x00};
        // Versions before 6000 stand in the header extension only.
        std::uint32_t number = version > 5999 ? static_cast<std::uint32_t>(version) : 3000;
        impl.output.Write(kSignature.data(), kSignature.size());
        impl.output.Write(kFixed, sizeof kFixed);
        // 6100 is written as it is, 5800 as 3000; the extension's FBXVersion holds 5800 in that
        // case.
        impl.output.Write(&number, sizeof number);
        return !impl.status.Error();
    }
    int major, minor, revision;
    ProjectConvertVersionNumber(version, major, minor, revision);
    char text[64];
    FBXSDK_sprintf(text, sizeof text, " FBX %d.%d.%d project file", major, minor, revision);
    WriteComments(text);
    WriteComments(" ----------------------------------------------------");
    WriteComments("");
    return !impl.status.Error();
}

bool FbxIO::ProjectWrite_BeginExtendedHeader() {
    // The record and its block stay open for the fields that follow;
    // ProjectWrite_EndExtendedHeader closes them in reverse order, block first.
    FieldWriteBegin(kHeaderExtension);
    FieldWriteBlockBegin();
    return !mImpl->status.Error();
}

bool FbxIO::ProjectWrite_WriteExtendedHeader(const FbxIOFileHeaderInfo* headerInfo) {
    InternalImpl::Project& project = mImpl->project;
    bool current = project.fileVersion >= 7700;
    FieldWriteI("FBXHeaderVersion", current ? 1004 : 1003);
    FieldWriteI("FBXVersion", project.fileVersion);
    if (project.binary) FieldWriteI("EncryptionType", project.encrypted);

    const FbxIODefaultRenderResolution* resolution =
        headerInfo ? &headerInfo->mDefaultRenderResolution : nullptr;
    // The block is optional: it needs a caller's header info that is marked as valid and names a
    // resolution mode.
    if (resolution && resolution->mIsOK && !resolution->mResolutionMode.IsEmpty()) {
        WriteBlock(*this, "CurrentCameraResolution", [&] {
            FieldWriteS("CameraName", resolution->mCameraName);
            FieldWriteS("CameraResolutionMode", resolution->mResolutionMode);
            FieldWriteD("CameraResolutionW", resolution->mResolutionW);
            FieldWriteD("CameraResolutionH", resolution->mResolutionH);
        });
    }

    // These are the stored numbers, not clamped ones, unlike the CreationTime text of the section
    // header.
    const FbxLocalTime& time = mImpl->creationTime;
    WriteBlock(*this, "CreationTimeStamp", [&] {
        FieldWriteI("Version", 1000);
        FieldWriteI("Year", time.mYear);
        FieldWriteI("Month", time.mMonth);
        FieldWriteI("Day", time.mDay);
        FieldWriteI("Hour", time.mHour);
        FieldWriteI("Minute", time.mMinute);
        FieldWriteI("Second", time.mSecond);
        FieldWriteI("Millisecond", time.mMillisecond);
    });

    FieldWriteC("Creator", kCreator);

    bool foreign = project.writer && !project.writer->IsGenuine();
    // The block is left out when it would be empty. Without a writer there is none, even for
    // version 7700 and later.
    if (project.writer && (current || foreign)) {
        WriteBlock(*this, "OtherFlags", [&] {
            if (current) FieldWriteI("TCDefinition", mImpl->timeCodeDefinition);
            if (foreign) FieldWriteI("FlagIOPlugin", 1);
        });
    }
    return !mImpl->status.Error();
}

bool FbxIO::ProjectWrite_EndExtendedHeader() {
    FieldWriteBlockEnd();
    FieldWriteEnd();
    return !mImpl->status.Error();
}

FbxBlockCipher::Block FbxIO::InternalImpl::WriteEncryptionKey() {
    unsigned char keyBlock[kKeyBlockSize];
    FbxFillWithRandomBytes(keyBlock);
    output.Write(keyBlock, sizeof keyBlock);
    FbxBlockCipher::Block key;
    // The key is a slice of the random block, and the whole block goes to the file, so a reader
    // can take the same slice again. The slice has to lie within kKeyBlockSize.
    std::copy_n(keyBlock + kKeyOffset, key.size(), key.begin());
    return key;
}

bool FbxIO::ProjectWrite_EndFileHeader() {
    InternalImpl& impl = *mImpl;
    InternalImpl::Project& project = impl.project;
    if (!impl.CanWrite()) return false;
    if (project.encrypted) {
        impl.binaryWriter.CloseList();
        const FbxBlockCipher::Block key = impl.WriteEncryptionKey();
        // What is still buffered, key block included, must reach the plain stream before the
        // encrypting one takes over; otherwise it would be enciphered with the key it carries.
        if (!impl.output.Flush()) return false;
        // Released first, because assigning to project.stream would otherwise destroy the stream
        // that the new link writes through. After the flush, Tell() gives the position right
        // behind the key block, where the enciphered part starts.
        FbxChainedFile* below = project.stream.release();
        project.stream =
            std::make_unique<FbxEncryptedFile>(key, below->Tell(), below, FbxChainedFile::eWriting, true);
        impl.output.SetStream(project.stream.get());
    }
    // The index is taken before the entry is added, so the first section is 0. Its start is
    // measured behind the key block and through the new stream.
    project.openSection = static_cast<int>(project.sections.size());
    project.sections.push_back({impl.output.Tell(), project.fileVersion});
    return ProjectWriteSectionHeader();
}

bool FbxIO::ProjectWriteSectionHeader() {
    if (mImpl->project.binary) {
        // FileId and CreationTime come from the same clamped time and so agree with each other. A
        // change to the mangled text changes the identifier, too.
        FbxIOSourceMark identifier = MakeFileIdentifier(mImpl->GetMangledTime().Buffer());
        FieldWriteR("FileId", identifier.data(), static_cast<int>(identifier.size()));
        FieldWriteS("CreationTime", GetCreationTime());
        FieldWriteC("Creator", kSectionCreator);
    }
    return !mImpl->status.Error();
}

}  // namespace fbxsdk
