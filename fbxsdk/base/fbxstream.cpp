/*
 * Reads byte by byte through Read, so that nothing behind the line end or the white space is taken
 * from the stream.
 */
#include "fbxsdk/base/fbxstream.h"

#include <cstring>

namespace fbxsdk {

char* FbxStream::ReadString(char* buffer, int maximum, bool stopAtFirstWhiteSpace) {
    if (maximum < 1) return nullptr;
    int length = 0;
    while (length < maximum - 1) {
        char c = 0;
        if (Read(&c, 1) != 1) {
            if (length == 0) return nullptr;
            break;
        }
        // Without the test of c, strchr would find a NUL as the set's terminator.
        if (stopAtFirstWhiteSpace && c && std::strchr("\t\n\v\f\r ", c)) break;
        buffer[length++] = c;
        if (!stopAtFirstWhiteSpace && (c == '\n' || c == '\r')) break;
    }
    buffer[length] = '\0';
    return buffer;
}

}  // namespace fbxsdk
