/*
 * Reads single values out of text with the C library's number parsers, one overload for each
 * target type. The parsers skip leading spaces and stop at the first character that doesn't fit,
 * so "12abc" gives 12. Integers are parsed in base 10 at a width no smaller than the target's and
 * then cast to it.
 */
#include <cstdlib>

#include "fbxsdk/objects/fbxhalffloat.h"
#include "fbxsdk/objects/fbxtypecopy.h"

namespace fbxsdk {

bool FbxTypeCopyStr(double& value, const FbxString& text) {
    value = std::atof(text);
    return true;
}

bool FbxTypeCopyStr(bool& value, const FbxString& text) {
    // The whole text has to match, so "1" or " true" gives false.
    value = text == "true";
    return true;
}

bool FbxTypeCopyStr(int& value, const FbxString& text) {
    value = static_cast<int>(std::strtol(text, nullptr, 10));
    return true;
}

bool FbxTypeCopyStr(signed char& value, const FbxString& text) {
    // The cast keeps the low 8 bits: "200" comes out as -56.
    value = static_cast<signed char>(std::strtol(text, nullptr, 10));
    return true;
}

bool FbxTypeCopyStr(unsigned char& value, const FbxString& text) {
    value = static_cast<unsigned char>(std::strtol(text, nullptr, 10));
    return true;
}

bool FbxTypeCopyStr(short& value, const FbxString& text) {
    value = static_cast<short>(std::strtol(text, nullptr, 10));
    return true;
}

bool FbxTypeCopyStr(unsigned short& value, const FbxString& text) {
    value = static_cast<unsigned short>(std::strtol(text, nullptr, 10));
    return true;
}

bool FbxTypeCopyStr(unsigned int& value, const FbxString& text) {
    value = static_cast<unsigned int>(std::strtoul(text, nullptr, 10));
    return true;
}

bool FbxTypeCopyStr(std::int64_t& value, const FbxString& text) {
    value = std::strtoll(text, nullptr, 10);
    return true;
}

bool FbxTypeCopyStr(std::uint64_t& value, const FbxString& text) {
    value = std::strtoull(text, nullptr, 10);
    return true;
}

bool FbxTypeCopyStr(FbxHalfFloat& value, const FbxString& text) {
    value = FbxHalfFloat(static_cast<float>(std::atof(text)));
    return true;
}

}  // namespace fbxsdk
