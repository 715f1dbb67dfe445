/*
 * Creates, flushes and closes FBX projects and keeps the settings that go with them. Each way of
 * creating first closes the previous project, then records the choices in BeginCreate and opens
 * the project's stream. A project created by path normally goes to a separate target file, which
 * ProjectClose commits only when everything was written without error; the direct, stream and
 * memory variants write to their destination at once. Closing ends by clearing the project's state
 * in mImpl, while settings such as the cache size stay.
 */
#include "fbxsdk/fileio/container/fbxio.h"

#include <strings.h>
#include <sys/stat.h>

#include <cstring>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxprintf.h"
#include "fbxsdk/fileio/container/fbxio_impl.h"

namespace fbxsdk {

namespace {

struct FileVersionName {
    const char* name;
    int number;
};

// Matched by exact text. The number doesn't always repeat the digits of the name: FBX60_MB60
// stands for 6000 and FBX200508_MB70 for 2005.
constexpr FileVersionName kFileVersionNames[] = {
    {"FBX202000", 202000}, {"FBX201900", 201900},    {"FBX201800", 201800},      {"FBX201600", 201600},
    {"FBX201400", 201400}, {"FBX201300", 201300},    {"FBX201200", 201200},      {"FBX201100", 201100},
    {"FBX201000", 201000}, {"FBX200900", 200900},    {"FBX200611", 200611},      {"FBX200608", 200608},
    {"FBX60_MB60", 6000},  {"FBX200508_MB70", 2005}, {"FBX200602_MB75", 200602},
};

// Also the result for versions that can't be written, including the 0 passed when there is no
// header information.
constexpr int kDefaultVersion = 7700;

// The version that a new file gets when this one is asked for.
int ToWritableVersion(int version) {
    // For example, 7400 stays, 7000 and 7099 become 7100, and 6000 or 0 become 7700.
    switch (version) {
        case 5800:
        case 6100:
        case 7100:
        case 7200:
        case 7300:
        case 7400:
        case 7500:
        case 7600:
        case 7700:
            return version;
        case 7000:
        case 7099:
            return 7100;
        default:
            return kDefaultVersion;
    }
}

// Appends ".fbx" to a name without that extension.
FbxString WithFbxExtension(const char* name, const char* otherExtension) {
    // Case doesn't matter, so "scene.FBX" is kept, while "scene.max" becomes "scene.max.fbx".
    FbxString extension = FbxPathUtils::GetExtensionName(name);
    bool known = strcasecmp(extension, "fbx") == 0 || strcasecmp(extension, otherExtension) == 0;
    return known ? FbxString(name) : FbxString(name) + ".fbx";
}

// Earlier versions kept a document in a folder beside where its file stands now, which is still opened in the
// file's place. Any other folder of that name is the user's.
bool IsLegacyFolder(const FbxString& folder) {
    // Callers delete what passes here, so a folder with other content and neither project file
    // must be refused.
    return FbxFileUtils::Exist(folder + "/Project.txt") || FbxFileUtils::Exist(folder + "/Project.bin") ||
           (FbxPathUtils::Exist(folder) && FbxPathUtils::IsEmpty(folder));
}

void DeleteLegacyFolder(const char* path) {
    std::string folder = path;
    // Turns "scene.fbx" into "scene.fbd". The comparison is exact, so nothing is deleted for
    // "scene.FBX".
    if (!folder.ends_with(".fbx")) return;
    folder.back() = 'd';
    struct stat status;
    // lstat doesn't follow symbolic links, so a link to a folder is left alone.
    if (lstat(folder.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && IsLegacyFolder(folder.c_str()))
        FbxPathUtils::Delete(folder.c_str());
}

}  // namespace

// A null or unknown name gives -1.
int FbxFileVersionStrToInt(const char* version) {
    for (const FileVersionName& entry : kFileVersionNames)
        if (version && std::strcmp(version, entry.name) == 0) return entry.number;
    return -1;
}

void FbxIOFileHeaderInfo::Reset() {
    mDefaultRenderResolution.Reset();
    mFileVersion = 0;
    mCreationTimeStampPresent = false;
    mCreationTimeStamp = FbxLocalTime();
    mCreator.Clear();
    mIOPlugin = mPLE = false;
}

bool FbxIOFileHeaderInfo::ReadExtendedHeaderInformation(FbxIO*) {
    return true;
}

FbxIO::InternalImpl::InternalImpl(BinaryType binaryType, FbxStatus& callersStatus)
    : type(binaryType),
      status(callersStatus),
      timeCodeDefinition(FbxTCGetDefinition()),
      output(status),
      binaryWriter(output, status, binaryType == e64Bit),
      asciiWriter(output) {}

FbxIO::InternalImpl::~InternalImpl() = default;

int FbxIO::InternalImpl::GetSectionVersion(int section) const {
    // The size is cast to int so that a negative section compares correctly; an index out of range
    // gives version 0.
    bool known = section >= 0 && section < static_cast<int>(project.sections.size());
    return known ? project.sections[static_cast<std::size_t>(section)].version : 0;
}

FbxIO::FbxIO(BinaryType type, FbxStatus& status) {
    status.Clear();
    mImpl = std::make_unique<InternalImpl>(type, status);
}

FbxIO::~FbxIO() {
    try {
        // Destroying the object also finishes a written project: its file is put in place unless
        // ProjectDiscard was called or something failed.
        ProjectClose();
    } catch (...) {
        // Nobody is left to hear of it; a file under construction is dropped with the implementation.
    }
}

FbxStatus& FbxIO::GetStatus() const {
    return mImpl->status;
}

void FbxIO::CacheSize(unsigned int kiloBytes) {
    mImpl->cacheSize = kiloBytes;
}

unsigned int FbxIO::CacheSize() const {
    return mImpl->cacheSize;
}

void FbxIO::Fbx7Support(bool support) {
    mImpl->fbx7Support = support;
    // The flag also decides how wide ASCII lines may get before they are wrapped.
    mImpl->asciiWriter.SetWrapWidth(support ? 256 : 120);
}

bool FbxIO::Fbx7Support() const {
    return mImpl->fbx7Support;
}

void FbxIO::CompressArrays(bool compress) {
    mImpl->compressArrays = compress;
}

bool FbxIO::CompressArrays() const {
    // The wish is stored apart from the FBX 7 flag, so the two setters can be called in either
    // order.
    return mImpl->fbx7Support && mImpl->compressArrays;
}

void FbxIO::CompressMinimumSize(int bytes) {
    mImpl->compressMinimumSize = bytes;
}

int FbxIO::CompressMinimumSize() const {
    return mImpl->compressMinimumSize;
}

void FbxIO::CompressLevel(int level) {
    mImpl->compressLevel = level;
}

int FbxIO::CompressLevel() const {
    return mImpl->compressLevel;
}

void FbxIO::SetIsBeforeVersion6(bool before) {
    mImpl->beforeVersion6 = before;
}

bool FbxIO::IsBeforeVersion6() const {
    return mImpl->beforeVersion6;
}

void FbxIO::ProjectSetXRefManager(FbxXRefManager* manager) {
    mImpl->xrefManager = manager;
}

FbxXRefManager* FbxIO::ProjectGetXRefManager() const {
    return mImpl->xrefManager;
}

const char* FbxIO::GetFilename() const {
    return mImpl->project.fileName;
}

void FbxIO::GetMemoryFileInfo(void*& address, std::size_t& size) {
    // Pending output must reach the block before its address and size are taken. Later writes can
    // make the block grow, so ask again after them.
    if (mImpl->IsWritten()) ProjectFlush();
    mImpl->project.stream->GetMemoryFileInfo(address, size);
}

// ---- Creating.

void FbxIO::InternalImpl::BeginCreate(FbxWriter* writer, bool binary, bool encrypted, int version) {
    project.writer = writer;
    project.openKind = eCreate;
    project.binary = binary;
    // Only binary files are encrypted; for an ASCII project the request is dropped.
    project.encrypted = encrypted && binary;
    project.fileVersion = ToWritableVersion(version);
    // Older files can't say that their times aren't in the legacy unit.
    timeCodeDefinition = project.fileVersion < 7700 ? kLegacyTicks : FbxTCGetDefinition();
}

bool FbxIO::InternalImpl::FailToCreate() {
    status.SetCode(FbxStatus::eUnknownError, "Unable to create file %s", project.fullPath.Buffer());
    return false;
}

bool FbxIO::ProjectCreateEmpty(const char* path, FbxWriter* writer, int version, bool binary,
                               bool encrypted) {
    // Closing the previous project comes first, because it still needs the state that BeginCreate
    // overwrites.
    ProjectReset();
    InternalImpl& impl = *mImpl;
    FbxGetCurrentLocalTime(impl.creationTime);
    impl.BeginCreate(writer, binary, encrypted, version);
    InternalImpl::Project& project = impl.project;
    // "tmp" is accepted as well, so that a name from GetTmpProjectName is used unchanged. A plain
    // "scene" becomes "scene.fbx", whereas fileName keeps the name as it was given.
    project.name = project.fullPath = WithFbxExtension(path, "tmp");
    project.dataDirectory = FbxPathUtils::GetFolderName(project.name);
    project.fileName = FbxPathUtils::GetFileName(path);
    // No buffer under the cipher, which goes back to read what it wrote.
    unsigned int cacheSize = project.encrypted ? 0 : impl.cacheSize;
    // The stream opens the target file's own path, not fullPath, so a file already there isn't
    // written to while the project is under construction.
    if (impl.targetFile.CreateForCaller(project.fullPath) &&
        project.stream->Open(impl.targetFile.GetPath(), FbxFile::eWriteUpdate, binary, cacheSize))
        return true;
    // Dropped at once, so that a failed creation leaves no target file waiting for ProjectClose.
    impl.targetFile.Discard();
    return impl.FailToCreate();
}

bool FbxIO::ProjectCreateEmpty(FbxStream* stream, void* streamData, FbxWriter* writer, int version,
                               bool binary, bool encrypted) {
    ProjectReset();
    FbxGetCurrentLocalTime(mImpl->creationTime);
    mImpl->BeginCreate(writer, binary, encrypted, version);
    return mImpl->project.stream->Open(stream, streamData, binary ? "w+b" : "w+t") || mImpl->FailToCreate();
}

bool FbxIO::ProjectCreate(const char* path, FbxWriter* writer, bool binary, bool encrypted,
                          FbxIOFileHeaderInfo* headerInfo) {
    // The header is written only after the stream has opened.
    return ProjectCreateEmpty(path, writer, headerInfo ? headerInfo->mFileVersion : 0, binary, encrypted) &&
           ProjectWriteHeader(headerInfo);
}

bool FbxIO::ProjectCreate(FbxStream* stream, void* streamData, FbxWriter* writer, bool binary, bool encrypted,
                          FbxIOFileHeaderInfo* headerInfo) {
    return ProjectCreateEmpty(stream, streamData, writer, headerInfo ? headerInfo->mFileVersion : 0, binary,
                              encrypted) &&
           ProjectWriteHeader(headerInfo);
}

bool FbxIO::ProjectCreate(void* address, unsigned int size, FbxWriter* writer, bool binary, bool encrypted,
                          FbxIOFileHeaderInfo* headerInfo) {
    ProjectReset();
    FbxGetCurrentLocalTime(mImpl->creationTime);
    mImpl->BeginCreate(writer, binary, encrypted, headerInfo ? headerInfo->mFileVersion : kDefaultVersion);
    // Tells the caller which version is really written: a request for 7000 comes back as 7100.
    if (headerInfo) headerInfo->mFileVersion = mImpl->project.fileVersion;
    // The block is only room: what stands in it is no part of the document.
    if (mImpl->project.stream->Open(address, std::size_t{size})) mImpl->project.stream->Truncate(0);
    return ProjectWriteHeader(headerInfo);
}

bool FbxIO::ProjectCreateDirect(const char* path, FbxWriter* writer, bool binary, bool encrypted,
                                FbxIOFileHeaderInfo* headerInfo) {
    ProjectReset();
    InternalImpl::Project& project = mImpl->project;
    mImpl->BeginCreate(writer, binary, encrypted, headerInfo ? headerInfo->mFileVersion : kDefaultVersion);
    if (headerInfo) headerInfo->mFileVersion = project.fileVersion;
    // The path is used as given, without an added extension and without a target file.
    // ProjectClose therefore has nothing to commit or drop, and ProjectDiscard can't bring back
    // what stood there.
    project.name = path;
    project.dataDirectory = FbxPathUtils::GetFolderName(path);
    project.fileName = FbxPathUtils::GetFileName(path);
    project.fullPath = FbxPathUtils::Bind(project.dataDirectory, project.fileName);
    project.stream->Open(project.fullPath, FbxFile::eWriteUpdate, binary,
                         project.encrypted ? 0 : mImpl->cacheSize);
    return ProjectWriteHeader(headerInfo);
}

// ---- Closing.

bool FbxIO::ProjectFlush() {
    InternalImpl& impl = *mImpl;
    // The order matters: the output first passes its bytes to the stream, then the stream passes
    // them on, and only then does the error state cover all of them.
    if (impl.output.Flush() && impl.project.stream->Flush() && impl.project.stream->GetLastError() == 0)
        return true;
    // An error recorded earlier is kept, as it lies closer to the cause.
    if (!impl.status.Error()) impl.status.SetCode(FbxStatus::eUnknownError, "Write error");
    return false;
}

void FbxIO::ProjectDiscard() {
    // Takes effect in ProjectClose, and only for a project with a target file, which is then
    // dropped instead of committed.
    mImpl->project.discarded = true;
}

bool FbxIO::ProjectClose(void** buffer, std::size_t* size) {
    InternalImpl& impl = *mImpl;
    InternalImpl::Project& project = impl.project;
    bool written = project.written;
    bool kept = true;
    if (impl.IsOpen()) {
        // The open section has to be finished before the flush, as finishing it can still produce
        // output.
        if (written) kept = impl.FinishSection() && ProjectFlush();
        // Taken after the flush, so the content is complete, and before the stream is closed.
        if (buffer && size) project.stream->GetMemoryFileInfo(*buffer, *size);
        kept = project.stream->Close() && kept;
    }
    if (impl.targetFile.IsActive()) {
        // A file is committed only if something was written, every step succeeded and nobody
        // discarded the project. Otherwise what stands at the final path is left as it was.
        if (written && kept && !impl.status.Error() && !project.discarded) {
            kept = impl.targetFile.Flush() && impl.targetFile.Commit();
            // The old folder goes only after the new file has been committed, so a failure before
            // that leaves the old document there.
            if (kept) DeleteLegacyFolder(project.fullPath);
        } else {
            impl.targetFile.Discard();
        }
    }
    // This message names fullPath, so it has to be set before ProjectClear empties the project.
    if (written && !kept && !impl.status.Error()) impl.FailToCreate();
    // Closing a project that wasn't written succeeds whatever the stream reports. For a written
    // one, an error in the status is enough to fail.
    bool result = !written || (kept && !impl.status.Error());
    ProjectClear();
    return result;
}

void FbxIO::ProjectReset() {
    // The result is dropped here; a caller who wants to know whether the previous project was
    // saved must call ProjectClose first.
    ProjectClose();
}

void FbxIO::ProjectClear() {
    mImpl->ClearProject();
}

void FbxIO::InternalImpl::ClearProject() {
    // The output is detached before the project, and its stream with it, is replaced below.
    output.SetStream(nullptr);
    ProjectClearSection();
    reader.ForgetDamage();
    content.Clear();
    braces = FbxIOBraces();
    project = Project();
    // ProjectClose has already committed a file worth keeping, so this only drops one left
    // unfinished.
    targetFile.Discard();
}

const char* FbxIO::GetTmpProjectName(const char* name) {
    // The path is kept in the project, so the returned text lasts only until the next call or
    // until the project is cleared. "scene" gives "scene.tmp".
    FbxString& path = mImpl->project.scratchPath;
    path = FbxPathUtils::ChangeExtension(WithFbxExtension(name, "fbx"), ".tmp");
    return path;
}

bool FbxIO::SwapFromTmpProject(const char* name, char* message, int messageSize) {
    FbxString final = WithFbxExtension(name, "fbx");
    FbxString temporary = GetTmpProjectName(name);
    // Without a positive size, the message buffer must have room for 260 characters.
    std::size_t room = messageSize > 0 ? static_cast<std::size_t>(messageSize) : 260;
    bool saved = FbxFileUtils::Exist(temporary);
    bool replaces = FbxFileUtils::Exist(final);
    if (!saved || !FbxFileUtils::Rename(temporary, final)) {
        // The read-only message is given when the temporary file exists and there was a file to
        // replace; in other cases, including a missing temporary file, the general one is used.
        if (message && saved && replaces)
            FBXSDK_sprintf(message, room, "Can't overwrite %s. File is read-only.", final.Buffer());
        else if (message)
            FBXSDK_sprintf(
                message, room,
                "Failed at renaming the new saved %s file to %s   Current saved file will be named %s",
                temporary.Buffer(), final.Buffer(), temporary.Buffer());
        return false;
    }
    FbxString folder = FbxPathUtils::ChangeExtension(temporary, ".fbd");
    // The folder is touched only when an earlier file was replaced and it passes IsLegacyFolder.
    // If deleting it fails, the result is false although the new file is already in place.
    if (!replaces || !IsLegacyFolder(folder) || FbxPathUtils::Delete(folder)) return true;
    if (message)
        FBXSDK_sprintf(message, room,
                       "Failed at remove the older version of the file %s. File will remain on disk",
                       FbxPathUtils::ChangeExtension(final, ".fbd").Buffer());
    return false;
}

}  // namespace fbxsdk
