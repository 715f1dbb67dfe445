// The texts of an enumeration. It finds out that a text is new without going through the others, so that a
// long enumeration can be made text by text.
#pragma once

#include <cstddef>
#include <functional>
#include <string_view>

#include "fbxsdk/base/fbxheapcontainers.h"
#include "fbxsdk/base/fbxstringlist.h"

namespace fbxsdk {

class FbxEnumList : public FbxStringList {
public:
    bool Holds(const char* text) const { return mHashes.contains(Hash(text)) && FindIndex(text) >= 0; }

    bool SetStringAt(int index, const char* text) override {
        if (index >= GetCount()) return false;
        Forget(index);
        FbxStringList::SetStringAt(index, text);
        ++mHashes[Hash(text)];
        return true;
    }
    int InsertAt(int index, const char* text, std::uint64_t reference = 0) override {
        const int place = FbxStringList::InsertAt(index, text, reference);
        if (place >= 0) ++mHashes[Hash(text)];
        return place;
    }
    void RemoveAt(int index) override {
        Forget(index);
        FbxStringList::RemoveAt(index);
    }
    void Clear() override {
        mHashes.clear();
        FbxStringList::Clear();
    }

private:
    static std::size_t Hash(const char* text) { return std::hash<std::string_view>()(text ? text : ""); }
    void Forget(int index) {
        const auto found = mHashes.find(Hash(mList[index]->mString));
        if (--found->second == 0) mHashes.erase(found);
    }

    FbxHeapHashMap<std::size_t, int> mHashes;  // how many texts have each
};

}  // namespace fbxsdk
