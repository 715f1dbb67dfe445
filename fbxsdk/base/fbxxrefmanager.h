// Turns the URLs by which objects refer to outside files into paths that exist on this machine. It searches
// the folders tied to a document and a list of named projects, each a folder. A URL property may hold several
// URLs, separated by "|". Every manager owns one of these.
#pragma once

#include "fbxsdk/base/fbxarray.h"
#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

struct FbxXRefManagerProject {
    FbxString mName;
    FbxString mExtension;
    FbxString mUrl;
};

class FbxXRefManager {
public:
    // Well-known project names.
    static constexpr const char* sTemporaryFileProject = "TemporaryFileProject";
    static constexpr const char* sConfigurationProject = "ConfigurationProject";
    static constexpr const char* sLocalizationProject = "LocalizationProject";
    static constexpr const char* sEmbeddedFileProject = "EmbeddedFileProject";

    FbxXRefManager() = default;
    FbxXRefManager(const FbxXRefManager&) = delete;
    FbxXRefManager& operator=(const FbxXRefManager&) = delete;
    virtual ~FbxXRefManager();

    static int GetUrlCount(const FbxProperty& property);
    static int GetUrlCount(const FbxString& url);
    static bool IsRelativeUrl(const FbxProperty& property, int index);
    static FbxString GetUrl(const FbxProperty& property, int index);
    static void SetUrl(FbxProperty& property, int index, const FbxString& url);
    // True for files and folders.
    static bool UrlExist(const char* url);

    // False, with resolved holding what was searched for, when nothing exists.
    bool GetResolvedUrl(const FbxProperty& property, int index, FbxString& resolved) const;
    bool GetResolvedUrl(const char* url, FbxString& resolved) const;
    bool GetResolvedUrl(const char* url, FbxDocument* document, FbxString& resolved) const;
    // The first file whose name starts with prefix and has the extension, both without regard to case; a null
    // extension means any.
    bool GetFirstMatchingUrl(const char* prefix, const char* extension, const FbxDocument* document,
                             FbxString& matched) const;

    // Adds a project or updates the one of that name.
    bool AddXRefProject(const char* name, const char* url);
    bool AddXRefProject(const char* name, const char* extension, const char* url);
    // A project named after the document, for its embedded files; false when it has no such folder.
    bool AddXRefProject(FbxDocument* document);
    bool RemoveXRefProject(const char* name);
    bool RemoveAllXRefProjects();
    int GetXRefProjectCount() const { return mProjects.GetCount(); }
    // Null for a bad index or an unknown name.
    const char* GetXRefProjectName(int index) const;
    const char* GetXRefProjectUrl(int index) const;
    const char* GetXRefProjectUrl(const char* name) const;

private:
    FbxXRefManagerProject* FindProject(const char* name) const;

    FbxArray<FbxXRefManagerProject*> mProjects;
};

}  // namespace fbxsdk
