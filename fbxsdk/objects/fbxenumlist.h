// The texts of an enumeration. It finds out that a text is new without going through the others, so that a
// long enumeration can be made text by text.
#pragma once

#include <cstddef>
#include <cstdint>
#include <functional>
#include <string_view>

#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/base/fbxstringlist.h"

namespace fbxsdk {

class FbxEnumList : public FbxStringList {
public:
    bool Holds(const char* text) const { return mHashes.contains(Hash(text)) && FindIndex(text) >= 0; }

    // A text is counted before it comes in, since it may lie in the one that it replaces, and memory can run
    // out on the way: one counted too often does no harm.
    bool SetStringAt(int index, const char* text) override {
        if (index >= GetCount()) return false;
        const std::size_t replaced = Hash(mList[index]->mString);
        ++mHashes[Hash(text)];
        FbxStringList::SetStringAt(index, text);
        Forget(replaced);
        return true;
    }
    int InsertAt(int index, const char* text, std::uint64_t reference = 0) override {
        if (index >= 0) ++mHashes[Hash(text)];
        return FbxStringList::InsertAt(index, text, reference);
    }
    void RemoveAt(int index) override {
        Forget(Hash(mList[index]->mString));
        FbxStringList::RemoveAt(index);
    }
    void Clear() override {
        mHashes.clear();
        FbxStringList::Clear();
    }

private:
    static std::size_t Hash(const char* text) { return std::hash<std::string_view>()(text ? text : ""); }
    void Forget(std::size_t hash) {
        const auto found = mHashes.find(hash);
        if (--found->second == 0) mHashes.erase(found);
    }

    FbxHeapHashMap<std::size_t, int> mHashes;  // how many texts have each
};

}  // namespace fbxsdk
