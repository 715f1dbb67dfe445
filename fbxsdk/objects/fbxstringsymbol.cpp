/*
 * Interns texts in one global set and hands out the address of the stored text as the symbol's
 * identity. Find only looks a text up, while the constructor adds it when it is missing. Both
 * treat null as "" and give the empty symbol while there is no set.
 */
#include "fbxsdk/objects/fbxstringsymbol.h"

#include <functional>
#include <memory>
#include <string_view>
#include <unordered_set>

#include "fbxsdk/base/fbximmortal.h"

namespace fbxsdk {

namespace {

std::string_view View(const char* text) {
    return text;
}
std::string_view View(const FbxString& text) {
    return {text.Buffer(), text.GetLen()};
}

// Hashes a C string and an FbxString through the same view, so that a lookup by C string needs no
// temporary FbxString.
struct TextHash {
    using is_transparent = void;
    template <class Text>
    std::size_t operator()(const Text& text) const {
        return std::hash<std::string_view>()(View(text));
    }
};
struct TextEqual {
    using is_transparent = void;
    template <class A, class B>
    bool operator()(const A& a, const B& b) const {
        return View(a) == View(b);
    }
};

// The texts of a set never move.
using Texts = std::unordered_set<FbxString, TextHash, TextEqual>;
FbxImmortal<std::unique_ptr<Texts>> gStringSymbolMap;

}  // namespace

void FbxStringSymbol::AllocateGlobalStringSymbolMap() {
    if (!*gStringSymbolMap) *gStringSymbolMap = std::make_unique<Texts>();
}

// Symbols made earlier point into the set, so their texts must not be read after this.
void FbxStringSymbol::FreeGlobalStringSymbolMap() {
    gStringSymbolMap->reset();
}

FbxStringSymbol FbxStringSymbol::Find(const char* text) {
    FbxStringSymbol symbol;
    const Texts* texts = gStringSymbolMap->get();
    if (!texts) return symbol;
    const auto found = texts->find(text ? text : "");
    if (found != texts->end()) symbol.mRecord = &*found;
    return symbol;
}

FbxStringSymbol::FbxStringSymbol(const char* text) : FbxStringSymbol(Find(text)) {
    if (!mRecord && *gStringSymbolMap) mRecord = &*(*gStringSymbolMap)->emplace(text ? text : "").first;
}

}  // namespace fbxsdk
