// Translations of a library's texts, read from the files "<prefix>-<locale>.xlf" (XLIFF) of one folder.
#pragma once

#include <map>
#include <string>

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// The texts of one locale, by message id.
class FbxLocalization {
public:
    // Adds the texts of a file; false when it isn't one of its kind.
    bool Load(const char* fileName);
    bool HasMessage(const char* id) const;
    // Null when there is none.
    const char* GetMessage(const char* id) const;

private:
    std::map<std::string, std::string> mMessages;
};

class FbxLocalizationManager {
public:
    const char* GetBaseNamePrefix() const { return mBaseNamePrefix.Buffer(); }
    void SetBaseNamePrefix(const char* prefix) { mBaseNamePrefix = prefix; }
    const char* GetRepositoryPath() const { return mRepositoryPath.Buffer(); }
    void SetRepositoryPath(const char* path) { mRepositoryPath = path; }

    // Reads the files of every locale in the folder.
    void LoadKnownLocales();
    // False, and no change, for an unknown locale.
    bool SwitchToLocale(const char* locale);
    // Null until a locale is chosen: texts are their defaults then.
    const FbxLocalization* GetCurrentLocalization() const { return mCurrent; }

private:
    FbxString mBaseNamePrefix;
    FbxString mRepositoryPath;
    std::map<std::string, FbxLocalization> mLocales;
    const FbxLocalization* mCurrent = nullptr;
};

}  // namespace fbxsdk
