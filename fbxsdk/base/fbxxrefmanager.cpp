/*
 * References to other files are turned into paths that exist, by trying folders in a fixed order.
 * A property can hold several URLs in one string, from which an index picks one. The document's
 * own folders come first, then the projects, which are named folders that the manager owns and
 * deletes. Searches by exact URL go through FindIn, searches by the start of a name through
 * FindInFolder.
 */
#include "fbxsdk/base/fbxxrefmanager.h"

#include <array>
#include <cstring>

#include <strings.h>

#include "fbxsdk/base/fbxfileutils.h"
#include "fbxsdk/base/fbxfolder.h"
#include "fbxsdk/base/fbxpathutils.h"
#include "fbxsdk/document/fbxdocument.h"
#include "fbxsdk/document/fbxdocumentinfo.h"
#include "fbxsdk/objects/fbxproperty.h"

namespace fbxsdk {
namespace {

constexpr const char* kUrlSeparator = "|";
constexpr const char* kMediaExtension = ".fbm";

FbxString FolderOfFile(const FbxString& url) {
    if (url.IsEmpty()) return url;
    // A bare name such as "scene.fbx" has no folder part, so it counts as lying in the current
    // work path. An empty URL stays empty, which the searches take as no folder.
    if (url.FindOneOf("/\\") < 0) return FbxGetCurrentWorkPath();
    return FbxPathUtils::Clean(FbxPathUtils::GetFolderName(url) + "/");
}

FbxString MediaFolderOfFile(const FbxString& url) {
    if (url.IsEmpty()) return url;
    // For "dir/scene.fbx" this is "dir/scene.fbm/", the folder beside the document.
    return FbxPathUtils::Clean(FbxPathUtils::ChangeExtension(url, kMediaExtension)) + "/";
}

// The folders to search for what a document refers to, in this order; empty where the document names none.
std::array<FbxString, 5> DocumentFolders(const FbxDocument* document) {
    const FbxDocumentInfo* info = document ? document->GetDocumentInfo() : nullptr;
    // Without a document or its info all five entries are empty, so loops over them skip
    // everything.
    if (!info) return {};
    const FbxString embedded = info->DocumentEmbeddedUrl.Get();
    const FbxString lastSaved = info->DocumentUrl.Get();
    const FbxString source = info->SrcDocumentUrl.Get();
    // The test for empty keeps the slash from being added to nothing, which would name the root
    // folder.
    return {embedded.IsEmpty() ? embedded : FbxPathUtils::Clean(embedded) + "/", FolderOfFile(lastSaved),
            MediaFolderOfFile(lastSaved), FolderOfFile(source), MediaFolderOfFile(source)};
}

// What a relative URL names in the folder. URLs from other systems may separate with backslashes.
bool FindIn(const FbxString& folder, const FbxString& url, FbxString& found) {
    // The URL is tried as written before it is cleaned. `found` changes even on failure, so
    // callers pass a scratch string.
    found = FbxPathUtils::Bind(folder, url, false);
    if (FbxXRefManager::UrlExist(found)) return true;
    found = FbxPathUtils::Clean(found);
    return FbxXRefManager::UrlExist(found);
}

// The first file in the folder whose name starts with the prefix and has the extension (null: any).
bool FindInFolder(const FbxString& folder, const FbxString& prefix, const char* extension,
                  FbxString& matched) {
    FbxFolder walk;
    if (!walk.Open(folder)) return false;
    // The current entry is examined before the first step forward, so the entry that Open stands
    // on is not lost.
    do {
        const FbxString name = walk.GetEntryName();
        // Case is ignored, and an empty prefix matches any name.
        if (strncasecmp(name, prefix, prefix.GetLen()) != 0) continue;
        if (extension && strcasecmp(walk.GetEntryExtension(), extension) != 0) continue;
        if (walk.GetEntryType() == FbxFolder::eFolderEntry) continue;
        matched = FbxPathUtils::Bind(folder, name);
        return true;
    } while (walk.Next());
    return false;
}

}  // namespace

FbxXRefManager::~FbxXRefManager() {
    RemoveAllXRefProjects();
}

int FbxXRefManager::GetUrlCount(const FbxProperty& property) {
    return GetUrlCount(property.Get<FbxString>());
}
int FbxXRefManager::GetUrlCount(const FbxString& url) {
    return url.GetTokenCount(kUrlSeparator);
}
bool FbxXRefManager::IsRelativeUrl(const FbxProperty& property, int index) {
    return FbxPathUtils::IsRelative(GetUrl(property, index));
}
FbxString FbxXRefManager::GetUrl(const FbxProperty& property, int index) {
    return FbxPathUtils::Clean(property.Get<FbxString>().GetToken(index, kUrlSeparator));
}
// Rebuilds the whole list with one entry exchanged: index 1 of "a.png|b.png" set to "c.png" gives
// "a.png|c.png". An index outside the list exchanges nothing.
void FbxXRefManager::SetUrl(FbxProperty& property, int index, const FbxString& url) {
    const FbxString urls = property.Get<FbxString>();
    FbxString changed;
    for (int i = 0, count = GetUrlCount(urls); i < count; ++i) {
        if (i > 0) changed += kUrlSeparator;
        changed += i == index ? url : urls.GetToken(i, kUrlSeparator);
    }
    property.Set(changed);
}
bool FbxXRefManager::UrlExist(const char* url) {
    return FbxFileUtils::Exist(url);
}

bool FbxXRefManager::GetResolvedUrl(const FbxProperty& property, int index, FbxString& resolved) const {
    // A property without an owner is still resolved, with no document folders to search.
    const FbxObject* owner = property.GetFbxObject();
    return GetResolvedUrl(GetUrl(property, index), owner ? owner->GetDocument() : nullptr, resolved);
}

bool FbxXRefManager::GetResolvedUrl(const char* url, FbxString& resolved) const {
    if (!url) return false;
    // A copy: the URL may be the output's own text.
    const FbxString path(url);
    // An absolute path is checked where it points and is not looked for in the projects.
    if (!FbxPathUtils::IsRelative(path)) {
        resolved = FbxPathUtils::Clean(path);
        return UrlExist(resolved);
    }
    // The first project in the array that has the file wins, so their order matters.
    for (const FbxXRefManagerProject* project : mProjects) {
        FbxString candidate;
        if (!FindIn(project->mUrl, path, candidate)) continue;
        resolved = FbxPathUtils::Clean(candidate);
        return true;
    }
    // The file may have left its sub-folder.
    const FbxString name = FbxPathUtils::GetFileName(path);
    // "tex/wood.png" is tried again as "wood.png" in every project. The recursion ends there, as a
    // bare name equals its own file name. If that fails too, `resolved` holds the bare name.
    if (!name.IsEmpty() && name != path) return GetResolvedUrl(name, resolved);
    resolved = FbxPathUtils::Clean(path);
    return false;
}

bool FbxXRefManager::GetResolvedUrl(const char* url, FbxDocument* document, FbxString& resolved) const {
    const FbxString path(url);
    // Set at once, so an absolute URL that is not found comes back unchanged. The copy above is
    // needed because `url` may point into `resolved`.
    resolved = path;
    if (path.IsEmpty()) return false;
    const bool isRelative = FbxPathUtils::IsRelative(path);
    if (!isRelative && UrlExist(path)) return true;
    for (const FbxString& folder : DocumentFolders(document)) {
        if (folder.IsEmpty()) continue;
        FbxString candidate;
        if (isRelative) {
            if (!FindIn(folder, path, candidate)) continue;
        } else {
            // A project may hold the file at the same place as seen from the document.
            const FbxString root = FbxPathUtils::Bind(FbxPathUtils::Clean(folder), "", false);
            // For a document in "/old/scene/", the file "/old/scene/tex/wood.png" becomes
            // "tex/wood.png", and that is looked for in the projects.
            const FbxString relative = FbxPathUtils::GetRelativePath(root, FbxPathUtils::Clean(path));
            if (!GetResolvedUrl(relative, candidate)) continue;
        }
        resolved = candidate;
        return true;
    }
    // Projects are the last resort for a relative URL. An absolute one has already been tried
    // against them, once for each document folder.
    return isRelative && GetResolvedUrl(path, resolved);
}

bool FbxXRefManager::GetFirstMatchingUrl(const char* prefix, const char* extension,
                                         const FbxDocument* document, FbxString& matched) const {
    if (!prefix) return false;
    // Entry extensions are compared without the dot, so ".png" and "png" ask for the same.
    if (extension && *extension == '.') ++extension;
    const FbxString folderPart = FbxPathUtils::GetFolderName(prefix);
    const FbxString name = FbxPathUtils::GetFileName(prefix);
    const auto findBelow = [&](const FbxString& root) {
        // The folder part of the prefix goes below each root: "tex/wo" searches the sub-folder
        // "tex" for names that start with "wo".
        const FbxString folder = FbxPathUtils::Resolve(FbxPathUtils::Bind(root, folderPart));
        return FindInFolder(folder, name, extension, matched);
    };
    // An absolute prefix names its folder itself, so neither document folders nor projects are
    // tried.
    if (!FbxPathUtils::IsRelative(prefix)) return findBelow("/");
    for (const FbxString& folder : DocumentFolders(document)) {
        if (!folder.IsEmpty() && findBelow(folder)) return true;
    }
    for (const FbxXRefManagerProject* project : mProjects) {
        if (findBelow(project->mUrl)) return true;
    }
    return false;
}

bool FbxXRefManager::AddXRefProject(const char* name, const char* url) {
    return AddXRefProject(name, "", url);
}

bool FbxXRefManager::AddXRefProject(const char* name, const char* extension, const char* url) {
    // A known name is updated in place and keeps its position in the search order; it gets no
    // second entry.
    FbxXRefManagerProject* project = FindProject(name);
    if (!project) {
        project = FbxNew<FbxXRefManagerProject>();
        mProjects.Add(project);
    }
    project->mName = name;
    project->mExtension = extension;
    project->mUrl = FbxPathUtils::Clean(url);
    return true;
}

bool FbxXRefManager::AddXRefProject(FbxDocument* document) {
    const auto folders = DocumentFolders(document);
    // Prefers the folder of the embedded URL, and otherwise takes the media folder of the source
    // document, the last entry.
    const FbxString& url = folders.front().IsEmpty() ? folders.back() : folders.front();
    // The URL is tested before the document is used: a null document gives empty folders, so
    // GetName is not reached.
    return !url.IsEmpty() && AddXRefProject(document->GetName(), url);
}

bool FbxXRefManager::RemoveXRefProject(const char* name) {
    FbxXRefManagerProject* project = FindProject(name);
    if (!project) return false;
    // Taken out of the array before deletion, so the array holds no pointer to a deleted project.
    mProjects.RemoveIt(project);
    FbxDelete(project);
    return true;
}

bool FbxXRefManager::RemoveAllXRefProjects() {
    for (FbxXRefManagerProject* project : mProjects) {
        FbxDelete(project);
    }
    mProjects.Clear();
    return true;
}

// The text belongs to the project, so the pointer must not be used after the project is removed or
// renamed. An index out of range gives null.
const char* FbxXRefManager::GetXRefProjectName(int index) const {
    return index >= 0 && index < mProjects.GetCount() ? mProjects[index]->mName.Buffer() : nullptr;
}
const char* FbxXRefManager::GetXRefProjectUrl(int index) const {
    return index >= 0 && index < mProjects.GetCount() ? mProjects[index]->mUrl.Buffer() : nullptr;
}
const char* FbxXRefManager::GetXRefProjectUrl(const char* name) const {
    const FbxXRefManagerProject* project = FindProject(name);
    return project ? project->mUrl.Buffer() : nullptr;
}

FbxXRefManagerProject* FbxXRefManager::FindProject(const char* name) const {
    for (FbxXRefManagerProject* project : mProjects) {
        // The first match is enough, since AddXRefProject reuses an entry whose name it finds.
        if (project->mName == name) return project;
    }
    return nullptr;
}

}  // namespace fbxsdk
