// Base64 text with the standard alphabet and padding, without line breaks.
#pragma once

#include "fbxsdk/base/fbxstring.h"

namespace fbxsdk {

class FbxBase64Encoder {
public:
    // Writes the text of size bytes, without a terminator, and returns its length; -1 without data or room.
    static int Encode(const void* data, int size, char* buffer, int capacity);
    static int Encode(const void* data, int size, FbxString& text);
};

class FbxBase64Decoder {
public:
    // Writes the bytes of a text and returns their count; -1 for a text that isn't Base64 or lack of room.
    static int Decode(const char* text, int length, void* buffer, int capacity);
    static int Decode(const char* text, void* buffer, int capacity);
};

}  // namespace fbxsdk
