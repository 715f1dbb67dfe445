// An interned text: each distinct text is stored once, so that equal symbols are equal pointers. The texts
// live from the first manager to the last; a symbol made while there is no manager is empty. No lock.
#pragma once

#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

class FbxStringSymbol {
public:
    // Called by the first and the last manager.
    static void AllocateGlobalStringSymbolMap();
    static void FreeGlobalStringSymbolMap();
    // The symbol of a text that is interned already, else the empty symbol.
    static FbxStringSymbol Find(const char* text);

    constexpr FbxStringSymbol() = default;
    explicit FbxStringSymbol(const char* text);
    FbxStringSymbol& operator=(const char* text) { return *this = FbxStringSymbol(text); }

    bool IsEmpty() const { return mRecord == nullptr; }
    // "" for the empty symbol.
    const char* Buffer() const { return mRecord ? mRecord->Buffer() : ""; }
    // What identifies the text.
    const void* GetRecord() const { return mRecord; }
    friend constexpr bool operator==(const FbxStringSymbol&, const FbxStringSymbol&) = default;

private:
    const FbxString* mRecord = nullptr;
};

}  // namespace fbxsdk
