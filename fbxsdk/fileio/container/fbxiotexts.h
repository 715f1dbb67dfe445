// Texts that many records hold side by side. They are encoded once and cost a copy of their bytes each time.
#pragma once

#include <initializer_list>
#include <string>
#include <vector>

namespace fbxsdk {

class FbxIOTexts {
public:
    FbxIOTexts(std::initializer_list<const char*> texts);

    const std::vector<std::string>& Get() const { return mTexts; }
    // As values of a binary file.
    const std::string& GetBytes() const { return mBytes; }

private:
    std::vector<std::string> mTexts;
    std::string mBytes;
};

}  // namespace fbxsdk
