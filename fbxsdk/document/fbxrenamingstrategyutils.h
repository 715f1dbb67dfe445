// How names are encoded for files and for stores that can't hold them as they are, and decoded again.
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/objects/fbxobject.h"

namespace fbxsdk {

// The encoders and decoders change the name in place and answer whether it changed.
class FbxRenamingStrategyUtils {
public:
    // Appends the mark that tells equal names apart: "Cube_ncl1_2".
    static bool EncodeDuplicate(FbxString& name, int count);
    // Cuts that mark, or a number in parentheses at the end of the name: "Cube(2)".
    static bool DecodeDuplicate(FbxString& name);

    // Makes the name the form in which a store that folds letter case keeps it, with a mark of the characters
    // that differ: "CUBE_ncl2_ul15". Only when they differ in letter case alone, within the first 32.
    static bool EncodeCaseInsensitive(FbxString& name, FbxString storedForm);
    static bool DecodeCaseInsensitive(FbxString& name);

    // Replaces what is neither an ASCII letter or digit nor in `permitted`: byte by byte ("FBXASC045"), or by
    // code points ("FBXCHR000E9"), where those above FFFFF stay. With firstNotNum no digit stays in front.
    static bool EncodeNonAlpha(FbxString& name, bool firstNotNum, FbxString permitted, bool byteMode);
    static bool DecodeNonAlpha(FbxString& name);

    // The name behind its class prefix ("Model::Cube" gives "Cube"), or all of it when there is none.
    static FbxString NoPrefixName(const char* name) { return FbxObject::StripPrefix(name); }
    static FbxString NoPrefixName(const FbxString& name) { return FbxObject::StripPrefix(name.Buffer()); }
};

}  // namespace fbxsdk
