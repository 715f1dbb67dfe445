// Media files within a document, and the folders and paths around it. Names that stand in a file are not
// trusted: only their last part counts, and nothing is written outside the folder chosen here.
#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>
#include <climits>
#include <cstdio>
#include <vector>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxiotargetfile.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/base/fbxprintf.h"
#include "fbxsdk/base/fbxxrefmanager.h"
#include "fbxsdk/fileio/container/fbxio_impl.h"
#include "fbxsdk/fileio/fbxembeddedfilecallback.h"

namespace fbxsdk {

namespace {

// Chooses and makes the folders for a document's media, converts paths to and from its data
// directory, and writes embedded files to disk. FieldReadEmbeddedFile leads the work: it looks for
// a file it has already dealt with, offers the content to the callback, extracts it to the media
// folder or else to a temporary one, and at last looks for an existing file under the recorded
// names. The project keeps the chosen media folder, the names met and the paths taken, so repeated
// requests get the same answer and different files don't share a path. The embedded record must
// stay the current one throughout, as its values are read several times.
FbxString WithSlash(const FbxString& folder) {
    std::string_view text = folder.Buffer();
    return text.ends_with('/') || text.ends_with('\\') ? folder : folder + "/";
}

// Both kinds of slash are refused on every platform, and "." and ".." because they mean folders. A
// name such as "..a" is accepted.
bool IsPlainName(const FbxString& name) {
    return !name.IsEmpty() && name != "." && name != ".." && name.FindOneOf("/\\") < 0;
}

// Whether a folder is nobody else's and no link: in a folder that others can write to, anything may stand
// there.
bool IsOwnFolder(const char* path) {
    std::string name = path;
    // With a slash at the end, lstat would follow a link to the folder behind it, and the test for
    // a link would be lost. "/" alone is kept.
    while (name.size() > 1 && name.ends_with('/'))
        name.pop_back();
    struct stat status;
    return lstat(name.c_str(), &status) == 0 && S_ISDIR(status.st_mode) && status.st_uid == geteuid();
}

// Makes a folder and gives its name with a "/"; false for an empty path.
bool MakeFolder(const FbxString& path, FbxString& folder) {
    // On failure `folder` keeps what it had, so callers can try one place after another.
    if (path.IsEmpty() || !FbxPathUtils::Create(path)) return false;
    folder = WithSlash(path);
    return true;
}

}  // namespace

// ---- Paths.

const char* FbxIO::GetRelativePath(const char* path) {
    // The pointer given back points into scratchPath, which all four path methods share: the next
    // call of any of them replaces the text. Copy it to keep it.
    return mImpl->project.scratchPath = FbxPathUtils::GetRelativePath(mImpl->project.dataDirectory, path);
}

const char* FbxIO::GetRelativeFilePath(const char* path) {
    return mImpl->project.scratchPath =
               FbxPathUtils::GetRelativeFilePath(mImpl->project.dataDirectory + "/", path);
}

const char* FbxIO::GetFullPath(const char* path) {
    return mImpl->project.scratchPath = FbxPathUtils::Bind(mImpl->project.dataDirectory, path);
}

const char* FbxIO::GetFullFilePath(const char* path) {
    return GetFullPath(path);
}

FbxString FbxIO::GetDocumentFolder() const {
    const InternalImpl::Project& project = mImpl->project;
    return project.name.IsEmpty() ? FbxString() : FbxPathUtils::Resolve(project.dataDirectory);
}

// ---- Folders.

FbxString FbxIO::GetDirectory(bool create, const char* extension) {
    if (mImpl->project.name.IsEmpty()) return FbxString();
    // "/a/scene.fbx" with ".fbm" gives "/a/scene.fbm/", a folder beside the document.
    FbxString folder = WithSlash(FbxPathUtils::ChangeExtension(mImpl->project.name, extension));
    if (FbxPathUtils::Exist(folder)) return folder;
    if (!create) return FbxString();
    // The name is given back even when the folder could not be made; only the status tells of the
    // failure.
    if (!FbxPathUtils::Create(folder))
        mImpl->status.SetCode(FbxStatus::eUnknownError, "Unable to create directory %s", folder.Buffer());
    return folder;
}

FbxString FbxIO::GetDataDirectory(bool create) {
    return GetDirectory(create, ".fbd");
}

FbxString FbxIO::GetMediaDirectory(bool create, const char* folderHint) {
    InternalImpl::Project& project = mImpl->project;
    // The hint is kept even when nothing is made now, so a later call without one still follows
    // it. Null leaves the earlier hint in place.
    if (folderHint) project.mediaFolderHint = folderHint;
    if (create && project.mediaFolder.IsEmpty()) {
        FbxString folder;
        // With a manager, its list of places is tried. Without one, only a document without a name
        // goes to the temporary folder; a named one gets the folder beside it, which is also the
        // last resort when the manager's places all fail.
        const bool isMade =
            mImpl->xrefManager
                ? ProjectCreateEmbeddedFolder(*mImpl->xrefManager, folder, project.mediaFolderHint)
                : project.name.IsEmpty() && MakeTemporaryFolder(".fbm", folder);
        project.mediaFolder = isMade ? folder : GetDirectory(true, ".fbm");
    }
    return project.mediaFolder;
}

namespace {

// With zlib's `adler32` or `crc32`.
FbxString ChecksumAsHex(uLong (*sum)(uLong, const Bytef*, uInt), uLong start, std::string_view bytes) {
    // Two digits for each byte and the terminator: 17 characters where uLong has 8 bytes.
    char hex[2 * sizeof(uLong) + 1];
    FBXSDK_sprintf(hex, sizeof hex, "%lX",
                   sum(start, reinterpret_cast<const Bytef*>(bytes.data()), static_cast<uInt>(bytes.size())));
    return hex;
}

}  // namespace

FbxString FbxIO::ComputeCRC32AsHex(const char* text) {
    // This is Adler-32, which starts from 1, and not CRC-32. The result names folders in
    // MakeUniqueFolder, so with another checksum documents would no longer find the ones they
    // have.
    return ChecksumAsHex(adler32, 1, text ? text : "");
}

bool FbxIO::MakeUniqueFolder(const char* projectFolder, FbxString& folder) {
    if (!projectFolder || !MakeFolder(projectFolder, folder)) return false;
    const FbxString& name = mImpl->project.name;
    // Without a document name there is nothing to tell documents apart by, and the project folder
    // itself is the answer.
    if (name.IsEmpty()) return true;
    // A document gets the same folder each time, in whatever letter case it is named.
    FbxString documentFolder = FbxPathUtils::Bind(projectFolder, ComputeCRC32AsHex(name.Lower()));
    // "/a/Scene.fbx" under "/p" gives "/p/", the checksum, then "/Scene.fbm/". The second call
    // replaces the outer folder in `folder` with the inner one.
    return MakeFolder(documentFolder, folder) &&
           MakeFolder(FbxPathUtils::Bind(documentFolder, FbxPathUtils::ChangeExtension(
                                                             FbxPathUtils::GetFileName(name), ".fbm")),
                      folder);
}

bool FbxIO::MakeTemporaryFolder(const char* base, FbxString& folder) {
    // A reference, so the path worked out below stays with the project and later calls skip the
    // checksum.
    FbxString& parent = mImpl->project.temporaryFolder;
    // Every picture asks again while there is no folder, and the checksum of a large document takes long.
    if (parent.IsEmpty()) {
        const FbxString name = mImpl->project.name.Lower();
        // Documents of one name, from different folders, must not share one here, nor those without a name.
        // Adler-32 is often the same for paths that differ in a few digits.
        const FbxString checksum = ChecksumAsHex(
            crc32, 0, name.IsEmpty() ? mImpl->content.LoadAll() : std::string_view(name.Buffer()));
        parent = FbxPathUtils::Bind(FbxGetSystemTempPath(), checksum);
    }
    // The parent is checked before anything is made in it: whoever owns it could exchange what
    // lies inside. The inner folder gets the same check, as it may have been there before.
    return MakeFolder(parent, folder) && IsOwnFolder(folder) &&
           MakeFolder(FbxPathUtils::Bind(parent, base), folder) && IsOwnFolder(folder);
}

bool FbxIO::ProjectCreateEmbeddedFolder(const FbxXRefManager& manager, FbxString& folder,
                                        const char* folderHint) {
    InternalImpl::Project& project = mImpl->project;
    // The first folder chosen stays for the whole project; a later hint or another manager doesn't
    // move it.
    if (!project.mediaFolder.IsEmpty()) {
        folder = project.mediaFolder;
        return true;
    }
    FbxString base = FbxPathUtils::ChangeExtension(project.fileName, ".fbm");
    bool hinted = folderHint && *folderHint;
    // The places are tried in this order until one can be made: the caller's hint, the manager's
    // folder for embedded files, the folder beside a named document, the manager's temporary
    // folder, and the system's. Each success overwrites `folder`, so it holds the place that
    // worked.
    bool made = (hinted && MakeFolder(FbxPathUtils::Bind(FbxPathUtils::Clean(folderHint), base), folder)) ||
                MakeUniqueFolder(manager.GetXRefProjectUrl(FbxXRefManager::sEmbeddedFileProject), folder) ||
                (!project.name.IsEmpty() &&
                 MakeFolder(FbxPathUtils::ChangeExtension(project.name, ".fbm"), folder)) ||
                MakeUniqueFolder(manager.GetXRefProjectUrl(FbxXRefManager::sTemporaryFileProject), folder) ||
                MakeTemporaryFolder(base, folder);
    if (made) project.mediaFolder = folder;
    return made;
}

FbxString FbxIO::GetContainerTemplateDirectory(const char* templateName, bool create) {
    std::string_view name = templateName ? templateName : "";
    // Such a name could lead anywhere.
    if (name.find_first_of("/\\") != std::string_view::npos) return FbxString();
    FbxString folder = GetMediaDirectory(create);
    if (folder.IsEmpty()) return folder;
    folder.ReplaceAll('\\', '/');
    folder = FbxPathUtils::Bind(folder, "templates");
    FbxPathUtils::Create(folder);
    // Each dot ends the name of one folder, and what follows the last dot makes none: "a.b.c"
    // leads to "templates/a/b".
    for (std::size_t dot = name.find('.'); dot != std::string_view::npos; dot = name.find('.')) {
        // Dots at the start or next to each other would give empty parts; they are skipped. As the
        // parts hold no dots, none of them can be "..".
        if (dot > 0) {
            folder = FbxPathUtils::Bind(folder, FbxString(name.data(), dot));
            FbxPathUtils::Create(folder);
        }
        name.remove_prefix(dot + 1);
    }
    return folder;
}

void FbxIO::SetEmbeddingExtractionFolder(const char* folder) {
    // Takes the place of any folder chosen before. GetMediaDirectory and
    // ProjectCreateEmbeddedFolder then give it back as it is, without making it.
    mImpl->project.mediaFolder = folder;
}

const char* FbxIO::GetEmbeddingExtractionFolder() const {
    return mImpl->project.mediaFolder;
}

// ---- Embedded files.

void FbxIO::SetEmbeddedFileCallback(FbxEmbeddedFileCallback* callback) {
    mImpl->embeddedFileCallback = callback;
}

bool FbxIO::GetHaveEmbeddedFileCallback() const {
    return mImpl->embeddedFileCallback != nullptr;
}

bool FbxIO::GetHaveLoadedEmbededFile() const {
    return mImpl->project.haveLoadedEmbeddedFile;
}

bool FbxIO::FieldReadHasContent() {
    // The callback refuses the first value that isn't empty, so a false from ForEachRawValue means
    // that there is content. The record is rewound at each such pass, so asking uses nothing up.
    return !mImpl->ForEachRawValue([](const char*, std::size_t) { return false; });
}

void FbxIO::GetUnusedEmbeddedName(const FbxString& folder, const FbxString& name, FbxString& result,
                                  bool createFolder) {
    // Only paths handed out in this project count. A file that merely exists on disk doesn't make
    // the name a used one.
    const auto& taken = mImpl->project.takenPaths;
    result = folder + name;
    if (!taken.contains(result.Buffer())) return;
    // Thousands of folders may each have a picture of that name.
    int& number = mImpl->project.firstFreeNumbers.try_emplace(result.Buffer(), 1).first->second;
    FbxString numbered = folder + number + "/";
    while (taken.contains((numbered + name).Buffer()))
        numbered = folder + ++number + "/";
    result = numbered + name;
    if (createFolder) FbxPathUtils::Create(numbered);
}

void FbxIO::InternalImpl::EnterEmbedded(const FbxString& name, EEmbeddedState state, const FbxString& path) {
    project.embeddedNames.try_emplace(name.Buffer(), EmbeddedFile{state, path});
}

FbxString FbxIO::InternalImpl::GetEmbeddedKey(const FbxString& name) {
    const auto first = project.embeddedNames.find(name.Buffer());
    // What the callback took is known by its name alone, so its content need not be read again.
    const bool isTaken = first != project.embeddedNames.end() && first->second.state == eEmbeddedTaken;
    // Programs that keep no folders call different files alike.
    if (isTaken || name.FindOneOf("/\\") >= 0) return name;
    std::size_t total = 0;
    uLong checksum = 0;
    ForEachRawValue([&](const char* bytes, std::size_t size) {
        total += size;
        // The sum so far is passed on, so content split over several values gives the same
        // checksum as in one piece. "a.png" with 10 bytes and checksum 99 gets the key
        // "a.png/10/99".
        checksum = crc32(checksum, reinterpret_cast<const Bytef*>(bytes), static_cast<uInt>(size));
        return true;
    });
    // A record without content keeps the bare name and so finds the first file that was entered
    // under it.
    if (total == 0) return name;
    return name + ("/" + std::to_string(total) + "/" + std::to_string(checksum)).c_str();
}

int FbxIO::InternalImpl::OfferEmbedded(const FbxString& name, FbxClassId dataHint) {
    // Without a callback the answer is "on disk", which sends the caller on to extraction.
    if (!embeddedFileCallback) return eEmbeddedOnDisk;
    const FbxIOFieldInstance* record = reader.GetRecord();
    const bool isWhole = record && record->valueCount == 1;
    // A file may be large: one value is handed on from where it lies.
    std::string_view content;
    std::vector<char> joined;
    // The callback takes one continuous range. A single value is passed by pointer without a copy;
    // several are joined in `joined`, which has to live until Trigger returns.
    ForEachRawValue([&](const char* bytes, std::size_t size) {
        if (isWhole)
            content = {bytes, size};
        else
            joined.insert(joined.end(), bytes, bytes + size);
        return true;
    });
    if (!isWhole) content = {joined.data(), joined.size()};
    embeddedFileCallback->SetDataHint(dataHint);
    return embeddedFileCallback->Trigger(name, content.data(), content.size());
}

FbxIO::InternalImpl::EExtraction FbxIO::InternalImpl::ExtractTo(const FbxString& target,
                                                                unsigned int permissions) {
    FbxIOTargetFile newFile;
    // A refused place and a failed write are told apart because only the first is worth another
    // try elsewhere.
    if (!newFile.Create(target, permissions)) return EExtraction::ePlaceRefused;
    FbxFile file;
    bool written = file.Open(newFile.GetPath(), FbxFile::eWrite, true) &&
                   ForEachRawValue([&file](const char* bytes, std::size_t size) {
                       return file.Write(bytes, size) == size;
                   });
    // Close stands first so that it runs even after a failed write, and its own failure counts
    // too, since an error may show up only then. Leaving before Commit keeps the target as it was.
    if (!file.Close() || !written) return EExtraction::eNotWritten;
    return newFile.Commit() ? EExtraction::eExtracted : EExtraction::ePlaceRefused;
}

bool FbxIO::ExtractToTemporaryFolder(const FbxString& name, FbxString& target) {
    // No folder takes so long a name, and each attempt would leave an empty one.
    if (name.GetLen() > NAME_MAX) return false;
    FbxString folder = WithSlash(FbxGetSystemTempPath());
    // A file of that name may be somebody else's. Then its place is taken, and the next one is tried.
    for (int attempt = 0; attempt < 100; attempt++) {
        GetUnusedEmbeddedName(folder, name, target, true);
        FbxString targetFolder = WithSlash(FbxPathUtils::GetFolderName(target));
        // The system's temporary folder belongs to others as well and is exempt; a numbered folder
        // inside it must be the user's own, or nothing is written there.
        if (targetFolder == folder || IsOwnFolder(targetFolder)) {
            using EExtraction = InternalImpl::EExtraction;
            // Readable by the owner only, because the folder is shared with other users.
            EExtraction result = mImpl->ExtractTo(target, 0600);
            // Success and a failed write both end the search. Only a refused place moves on to the
            // next number.
            if (result != EExtraction::ePlaceRefused) return result == EExtraction::eExtracted;
        }
        // Marking the path as taken is what makes GetUnusedEmbeddedName give another one; without
        // it each attempt would return to the same place.
        mImpl->project.takenPaths.insert(target.Buffer());
    }
    return false;
}

bool FbxIO::ExtractEmbeddedFile(const FbxString& name, const char* mediaFolder, FbxString& target,
                                bool& created) {
    InternalImpl& impl = *mImpl;
    FbxString folder;
    // The caller's folder goes first, then the media folder of a named document. If neither gives
    // a folder, the file goes straight to the temporary one.
    if (mediaFolder && *mediaFolder)
        MakeFolder(mediaFolder, folder);
    else if (!impl.project.name.IsEmpty())
        folder = GetMediaDirectory(true);
    GetUnusedEmbeddedName(folder, name, target, true);
    if (!folder.IsEmpty()) {
        // A file that exists but can't be written to is used as it stands: the result is true
        // while `created` stays false.
        if (FbxFileUtils::IsFile(target) && access(target, W_OK) != 0) return true;
        created = impl.ExtractTo(target, 0666) == InternalImpl::EExtraction::eExtracted;
        if (created) return true;
    }
    // A failure to make or fill the media folder is no error yet, as the temporary folder is still
    // to be tried. An invalid file is about the document itself, so that status stays.
    if (impl.status.GetCode() != FbxStatus::eInvalidFile) impl.status.Clear();
    return created = ExtractToTemporaryFolder(name, target);
}

bool FbxIO::FieldReadEmbeddedFile(FbxString& fileName, FbxString& relativeFileName, const char* mediaFolder,
                                  bool* fileCreated, FbxClassId dataHint) {
    InternalImpl& impl = *mImpl;
    InternalImpl::Project& project = impl.project;
    project.haveLoadedEmbeddedFile = true;
    if (fileCreated) *fileCreated = false;
    auto accept = [&](const FbxString& target) {
        relativeFileName = GetRelativeFilePath(target);
        fileName = target;
        return true;
    };
    // Worked out before `accept` can change fileName, since both the key and the entries below
    // depend on the name as recorded.
    const FbxString key = impl.GetEmbeddedKey(fileName);
    // A file met before isn't extracted again. If the callback took it, both names stay unchanged;
    // if it is on disk, they are set to its place. fileCreated stays false either way.
    if (auto known = project.embeddedNames.find(key.Buffer()); known != project.embeddedNames.end())
        return known->second.state == InternalImpl::eEmbeddedTaken || accept(FbxString(known->second.path));
    const auto enter = [&](InternalImpl::EEmbeddedState entered, const FbxString& path) {
        impl.EnterEmbedded(key, entered, path);
        // Records without content mean the first file of their name.
        impl.EnterEmbedded(fileName, entered, path);
    };

    int state = impl.OfferEmbedded(fileName, dataHint);
    // A file the callback took counts as created. With any state other than "on disk" the work
    // ends here, and 0 gives false.
    bool taken = state == InternalImpl::eEmbeddedTaken;
    if (taken) enter(InternalImpl::eEmbeddedTaken, FbxString());
    if (fileCreated) *fileCreated = taken;
    if (state != InternalImpl::eEmbeddedOnDisk) return taken;

    // Nothing is touched for a record without content or a name that is none.
    FbxString name = FbxPathUtils::GetFileName(fileName);
    FbxString target;
    bool created = false;
    // The order matters: content and name are tested first, because ExtractEmbeddedFile may make
    // folders.
    if (FieldReadHasContent() && IsPlainName(name) &&
        ExtractEmbeddedFile(name, mediaFolder, target, created)) {
        enter(InternalImpl::eEmbeddedOnDisk, target);
        // Also when it was there already: its place isn't free for another file of that name.
        project.takenPaths.insert(target.Buffer());
        if (fileCreated) *fileCreated = created;
        return accept(target);
    }
    // Nobody looks for an empty folder among the temporary files.
    if (!project.temporaryFolder.IsEmpty() && rmdir(project.mediaFolder) == 0) {
        rmdir(project.temporaryFolder);
        project.mediaFolder.Clear();
    }
    // Both paths are copied into the list before `accept` runs, which overwrites fileName and the
    // scratch path behind GetFullFilePath. The document's folder goes before the name as recorded;
    // the relative name, taken from the working directory, comes last.
    for (const FbxString& path : {FbxString(GetFullFilePath(fileName)), FbxString(fileName)})
        if (FbxFileUtils::IsFile(path)) return accept(path);
    FbxString relative = FbxPathUtils::Bind(FbxGetCurrentWorkPath(), relativeFileName);
    return FbxFileUtils::IsFile(relative) && accept(relative);
}

}  // namespace fbxsdk
