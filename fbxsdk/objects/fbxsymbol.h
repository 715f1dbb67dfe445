// Numeric ids for pairs of a name and a realm. The table lives as long as the process, and ids are never
// reused.
#pragma once

#include <map>
#include <string>
#include <utility>

#include "fbxsdk/base/fbximmortal.h"

namespace fbxsdk {

class FbxSymbolTable {
public:
    // The pair's id; a new pair gets the next one, from 1 on.
    unsigned AddSymbol(const char* name, const char* realm);

private:
    std::map<std::pair<std::string, std::string>, unsigned> mSymbols;
};
extern FbxImmortal<FbxSymbolTable> gSymbolTable;

class FbxSymbol {
public:
    FbxSymbol(const char* name, const char* realm) : mId(gSymbolTable->AddSymbol(name, realm)) {}
    unsigned GetID() const { return mId; }
    friend bool operator==(const FbxSymbol&, const FbxSymbol&) = default;

private:
    unsigned mId;
};

}  // namespace fbxsdk
