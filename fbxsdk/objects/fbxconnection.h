// The type of a connection between two properties, a word of bits.
#pragma once

namespace fbxsdk {

class FbxConnection {
public:
    enum EType : int {
        eNone = 0,
        // What a connection asked for with type 0 is stored as.
        eDefault = 0x6,
        // Listed by the destination only.
        eOneWay = 0x80
    };
};

}  // namespace fbxsdk
