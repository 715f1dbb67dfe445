/*
 * Numbers pairs by map size plus one; known pairs keep their id, and null counts as "".
 */
#include "fbxsdk/objects/fbxsymbol.h"

namespace fbxsdk {

FbxImmortal<FbxSymbolTable> gSymbolTable;

unsigned FbxSymbolTable::AddSymbol(const char* name, const char* realm) {
    const auto nextId = static_cast<unsigned>(mSymbols.size() + 1);
    return mSymbols.try_emplace({name ? name : "", realm ? realm : ""}, nextId).first->second;
}

}  // namespace fbxsdk
