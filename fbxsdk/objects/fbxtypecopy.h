// Conversion between stored values, as typed reads and writes of properties need it. Numbers are written and
// read in the process's numeric locale, which the file readers and writers set to "C".
#pragma once

#include "fbxsdk/base/fbxstring.h"
#include "fbxsdk/base/fbxvectortemplate.h"
#include "fbxsdk/base/fwd.h"

namespace fbxsdk {

// Converts the source into the destination; false, with the destination untouched, for a pair that doesn't
// convert.
bool FbxTypeCopy(void* destination, EFbxType destinationType, const void* source, EFbxType sourceType);

// The same for a known source type.
bool FbxTypeCopy(void* destination, EFbxType destinationType, const signed char& source);
bool FbxTypeCopy(void* destination, EFbxType destinationType, const unsigned char& source);
bool FbxTypeCopy(void* destination, EFbxType destinationType, const float& source);
bool FbxTypeCopy(void* destination, EFbxType destinationType, const FbxDouble2& source);
bool FbxTypeCopy(void* destination, EFbxType destinationType, const FbxString& source);

// Text of composed values: components as "%f", joined by ","; a distance with its unit, "2.540000 cm".
bool FbxTypeCopy(FbxString& text, const FbxDouble3& value);
bool FbxTypeCopy(FbxString& text, const FbxDouble4& value);
bool FbxTypeCopy(FbxString& text, const FbxDouble4x4& value);
bool FbxTypeCopy(FbxString& text, const FbxDistance& value);

// Values of texts. Always true: a text without digits reads as 0, any but "true" as false.
bool FbxTypeCopyStr(double& value, const FbxString& text);
bool FbxTypeCopyStr(bool& value, const FbxString& text);
bool FbxTypeCopyStr(int& value, const FbxString& text);
bool FbxTypeCopyStr(signed char& value, const FbxString& text);
bool FbxTypeCopyStr(unsigned char& value, const FbxString& text);
bool FbxTypeCopyStr(short& value, const FbxString& text);
bool FbxTypeCopyStr(unsigned short& value, const FbxString& text);
bool FbxTypeCopyStr(unsigned int& value, const FbxString& text);
bool FbxTypeCopyStr(std::int64_t& value, const FbxString& text);
bool FbxTypeCopyStr(std::uint64_t& value, const FbxString& text);
bool FbxTypeCopyStr(FbxHalfFloat& value, const FbxString& text);

}  // namespace fbxsdk
