// The marks by which a binary file shows that its sections belong together and were not cut: an identifier at
// the start of a section and a check after its last record, both made from the file's creation time. Files of
// other programs carry marks of their own, which say nothing to this library.
#pragma once

#include <array>
#include <string_view>

namespace fbxsdk {

using FbxIOSourceMark = std::array<unsigned char, 16>;

// `time` is the text of FbxIO::GetMangledCreationTime.
FbxIOSourceMark MakeFileIdentifier(std::string_view time);
FbxIOSourceMark MakeSourceCheck(std::string_view time);
// Whether this library made the identifier.
bool IsOwnIdentifier(const FbxIOSourceMark& identifier);
// True for the pair made with this time, which isn't empty.
bool IsSourceCheckValid(const FbxIOSourceMark& identifier, const FbxIOSourceMark& check,
                        std::string_view time);

}  // namespace fbxsdk
